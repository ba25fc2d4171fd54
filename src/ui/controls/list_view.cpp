/*
 * Keeps the columns, rows and icons in a Qt model and lets the native view read from it. The model
 * exists from construction, so the list can be filled before it has a view; OnCreate then attaches
 * it and applies the column widths. Changes to rows and cells go through the model's methods or
 * ChangeItem, which notify the view. The selection lives in the view alone, so without one nothing
 * is selected. Clicks and selections by the user come back as signals and leave as events.
 */
#include "ui/controls/list_view.h"

#include <QAbstractTableModel>
#include <QHeaderView>
#include <algorithm>

#include "ui/native/control_impl.h"
#include "ui/native/icon_image.h"
#include "ui/native/row_views.h"

class JOV_ControlListView::Model : public QAbstractTableModel {
 public:
  struct Row {
    // Columns beyond the stored cells read as blank, so a long list with few texts stays small.
    // The first cell has to exist, since the check mark is read from it without a test.
    std::vector<QV_LVITEM> cells;  // as far as they were set, at least one
  };

  std::vector<QV_LVCOLUMN> columns;
  std::vector<Row> rows;
  std::vector<QIcon> icons;

  int rowCount(const QModelIndex& parent = {}) const override {
    return parent.isValid() ? 0 : int(rows.size());
  }
  int columnCount(const QModelIndex& parent = {}) const override {
    return parent.isValid() ? 0 : int(columns.size());
  }

  Qt::ItemFlags flags(const QModelIndex& index) const override {
    Qt::ItemFlags flags = Qt::ItemIsEnabled | Qt::ItemIsSelectable | Qt::ItemNeverHasChildren;
    if (columns[index.column()].nKind == QV_LVCOLUMN::kCheckBox) flags |= Qt::ItemIsUserCheckable;
    return flags;
  }

  QVariant data(const QModelIndex& index, int role) const override {
    const auto& cells = rows[index.row()].cells;
    const QV_LVCOLUMN& column = columns[index.column()];
    // Comes before the test of the cell count: the mark is in the first cell, so a check box
    // column shows it even where the row has no cell of its own.
    if (column.nKind == QV_LVCOLUMN::kCheckBox && role == Qt::CheckStateRole)
      return cells[0].bChecked ? Qt::Checked : Qt::Unchecked;
    if (size_t(index.column()) >= cells.size()) return {};

    const QV_LVITEM& cell = cells[index.column()];
    switch (role) {
      case Qt::DisplayRole:
      case Qt::AccessibleTextRole:
        if (column.nKind == QV_LVCOLUMN::kProgress) return QString::number(cell.nProgress) + u'%';
        return ToQString(cell.strText);
      case Qt::DecorationRole:
        // A number without an icon shows none, which is what cells are left with after ClearIcons.
        if (cell.nImage >= 0 && size_t(cell.nImage) < icons.size()) return icons[cell.nImage];
        return {};
      case kProgressRole:
        if (column.nKind == QV_LVCOLUMN::kProgress) return int(cell.nProgress);
        return {};
      default:
        return {};
    }
  }

  // The view calls this when the user ticks a box. The whole row is announced, as more than one
  // column may show the same mark.
  bool setData(const QModelIndex& index, const QVariant& value, int role) override {
    if (role != Qt::CheckStateRole) return false;
    rows[index.row()].cells[0].bChecked = value.toInt() == Qt::Checked;
    ShowRow(index.row());
    return true;
  }

  QVariant headerData(int section, Qt::Orientation orientation, int role) const override {
    if (orientation != Qt::Horizontal || role != Qt::DisplayRole) return {};
    return QString::fromStdString(columns[section].strTitle.Std());
  }

  // Has to follow each change made directly in the cells, or the view goes on showing the old
  // content.
  void ShowRow(long row) {
    Q_EMIT dataChanged(index(int(row), 0), index(int(row), int(columns.size()) - 1));
  }

  // Only rows that reach past the place get a blank cell, to keep their later cells under the
  // right columns. With a new column at 1, a row of two cells grows to three and a row of one
  // stays as it is.
  void InsertColumn(long place, QV_LVCOLUMN column) {
    beginInsertColumns({}, int(place), int(place));
    for (Row& row : rows)
      if (size_t(place) < row.cells.size())
        row.cells.insert(row.cells.begin() + place, QV_LVITEM{});
    columns.insert(columns.begin() + place, std::move(column));
    endInsertColumns();
  }

  // Qt requires the begin and end calls around the change itself; with them the view moves its
  // selection along with the rows.
  void InsertRow(long place, QV_LVITEM item) {
    beginInsertRows({}, int(place), int(place));
    Row row;
    row.cells.push_back(std::move(item));
    rows.insert(rows.begin() + place, std::move(row));
    endInsertRows();
  }

  // The reset makes the view forget its selection too. Columns and icons stay.
  void DeleteRows() {
    beginResetModel();
    rows.clear();
    endResetModel();
  }
};

JOV_ControlListView::JOV_ControlListView() : m_pModel(std::make_unique<Model>()) {}

JOV_ControlListView::JOV_ControlListView(JOV_Dialog* dialog, long id)
    : JOV_Control(dialog, id), m_pModel(std::make_unique<Model>()) {}

JOV_ControlListView::~JOV_ControlListView() {
  // The view must let go of the model while that still exists; the member is destroyed right after
  // this body.
  if (auto* view = NativeView<JOVNS_NSListView>(*this)) view->setModel(nullptr);
}

void JOV_ControlListView::OnCreate() {
  auto* view = NativeView<JOVNS_NSListView>(*this);
  if (!view) return;
  view->setModel(m_pModel.get());
  // Columns added before there was a view could not set their widths then.
  for (size_t i = 0; i < m_pModel->columns.size(); ++i) ShowColumn(long(i));

  // The model is the receiver, so the connection ends together with this object, even if the view
  // lives on.
  QObject::connect(view, &JOVNS_NSTreeView::SelectedByUser, m_pModel.get(), [this](bool byMouse) {
    // The handler may destroy the list, and the model with it; the source is only put back when
    // the model is still there.
    const QPointer<Model> alive = m_pModel.get();
    m_nSource = byMouse ? Source::kMouse : Source::kKeyboard;
    m_EventSelChanged.Fire(GetSelectedItem());
    if (alive) m_nSource = Source::kProgram;
  });
  QObject::connect(view, &JOVNS_NSTreeView::RowClicked, m_pModel.get(),
                   [this](const QModelIndex& row) { m_EventClicked.Fire(row.row()); });
}

void JOV_ControlListView::ShowColumn(long index) {
  auto* view = NativeView<JOVNS_NSListView>(*this);
  if (!view) return;
  const auto& columns = m_pModel->columns;
  view->setColumnWidth(int(index), int(columns[index].nWidth));
  // The header appears as soon as one column has a title, and so has to be looked at again for
  // every new column.
  view->setHeaderHidden(std::all_of(columns.begin(), columns.end(), [](const QV_LVCOLUMN& column) {
    return column.strTitle.IsEmpty();
  }));
}

long JOV_ControlListView::InsertColumn(long index, QV_LVCOLUMN column) {
  // A place equal to the count is valid and means the end, where any place out of range goes as
  // well.
  if (index < 0 || index > GetColumnCount()) index = GetColumnCount();
  m_pModel->InsertColumn(index, std::move(column));
  ShowColumn(index);
  return index;
}

long JOV_ControlListView::AppendColumn(QV_LVCOLUMN column) {
  return InsertColumn(GetColumnCount(), std::move(column));
}

long JOV_ControlListView::GetColumnCount() const { return long(m_pModel->columns.size()); }

void JOV_ControlListView::FitColumns() {
  auto* view = NativeView<JOVNS_NSListView>(*this);
  if (!view) return;
  // Begins with what the columns can't use, the scroll bar and both edges of the frame. With 16
  // for these and columns of 100 and 140, the list needs 256.
  int all = view->style()->pixelMetric(QStyle::PM_ScrollBarExtent) + 2 * view->frameWidth();
  for (int i = 0; i < int(GetColumnCount()); ++i) {
    const int width = std::max({int(m_pModel->columns[size_t(i)].nWidth),
                                static_cast<QAbstractItemView*>(view)->sizeHintForColumn(i),
                                view->header()->sectionSizeHint(i)});
    view->setColumnWidth(i, width);
    all += width;
  }
  // Only ever raised, so a larger minimum set elsewhere is kept.
  view->setMinimumWidth(std::max(view->minimumWidth(), all));
}

long JOV_ControlListView::InsertItem(long row, QV_LVITEM item) {
  if (row < 0 || row > GetItemCount()) row = GetItemCount();
  m_pModel->InsertRow(row, std::move(item));
  return row;
}

long JOV_ControlListView::AppendItem(QV_LVITEM item) {
  return InsertItem(GetItemCount(), std::move(item));
}

void JOV_ControlListView::DeleteAllItems() { m_pModel->DeleteRows(); }

long JOV_ControlListView::GetItemCount() const { return long(m_pModel->rows.size()); }

// Null means outside the list, while a cell that was never set gives a shared blank one. Column 0
// is valid even before there are columns, so a row's data can be read then. The pointer goes into
// the row's storage: don't keep it across changes to the list.
const QV_LVITEM* JOV_ControlListView::GetItem(long row, long column) const {
  static const QV_LVITEM empty;
  if (row < 0 || row >= GetItemCount() || column < 0 || column >= std::max(GetColumnCount(), 1L))
    return nullptr;
  const auto& cells = m_pModel->rows[row].cells;
  return size_t(column) < cells.size() ? &cells[column] : &empty;
}

JOV_String JOV_ControlListView::GetItemText(long row, long column) const {
  const QV_LVITEM* item = GetItem(row, column);
  return item ? item->strText : JOV_String();
}

template <class Change>
bool JOV_ControlListView::ChangeItem(long row, long column, Change change) {
  if (!GetItem(row, column)) return false;
  auto& cells = m_pModel->rows[row].cells;
  // Fills up the row as far as the column: setting column 2 of a row with one cell makes three,
  // the middle one blank.
  if (size_t(column) >= cells.size()) cells.resize(column + 1);
  change(cells[column]);
  m_pModel->ShowRow(row);
  return true;
}

bool JOV_ControlListView::SetItem(long row, long column, QV_LVITEM item) {
  return ChangeItem(row, column, [&](QV_LVITEM& cell) { cell = std::move(item); });
}

bool JOV_ControlListView::SetItemText(long row, long column, const JOV_String& text) {
  return ChangeItem(row, column, [&](QV_LVITEM& cell) { cell.strText = text; });
}

bool JOV_ControlListView::SetItemProgress(long row, long column, long percent) {
  return ChangeItem(row, column, [&](QV_LVITEM& cell) { cell.nProgress = percent; });
}

bool JOV_ControlListView::SetItemChecked(long row, bool bChecked) {
  return ChangeItem(row, 0, [&](QV_LVITEM& cell) { cell.bChecked = bChecked; });
}

// The place returned is what a cell's `nImage` has to hold. After ClearIcons the count starts at 0
// again, so cells that kept their old numbers will show the new icons.
long JOV_ControlListView::AddIcon(const JOV_Icon& icon) {
  m_pModel->icons.push_back(ToQIcon(icon));
  return long(m_pModel->icons.size()) - 1;
}

void JOV_ControlListView::ClearIcons() { m_pModel->icons.clear(); }

long JOV_ControlListView::GetSelectedItem() const {
  // The topmost one where several rows are selected.
  const std::vector<long> rows = GetSelectedItems();
  return rows.empty() ? -1 : rows.front();
}

std::vector<long> JOV_ControlListView::GetSelectedItems() const {
  std::vector<long> rows;
  if (const auto* view = NativeView<JOVNS_NSListView>(*this))
    for (const QItemSelectionRange& range : view->selectionModel()->selection())
      for (int row = range.top(); row <= range.bottom(); ++row) rows.push_back(row);
  std::sort(rows.begin(), rows.end());
  // A row in which a column was added has two ranges.
  rows.erase(std::unique(rows.begin(), rows.end()), rows.end());
  return rows;
}

bool JOV_ControlListView::SelectItem(long row, bool bSelect) {
  auto* view = NativeView<JOVNS_NSListView>(*this);
  if (!view || row < 0 || row >= GetItemCount()) return false;
  const QModelIndex index = m_pModel->index(int(row), 0);
  auto* selection = view->selectionModel();
  // Selecting also makes the row the current one, from which the arrow keys go on. Taking a row
  // out leaves the current one and the other selected rows alone.
  if (bSelect)
    selection->setCurrentIndex(index,
                               QItemSelectionModel::ClearAndSelect | QItemSelectionModel::Rows);
  else
    selection->select(index, QItemSelectionModel::Deselect | QItemSelectionModel::Rows);
  return true;
}

void JOV_ControlListView::DeselectAll() {
  if (auto* view = NativeView<JOVNS_NSListView>(*this)) view->clearSelection();
}

void JOV_ControlListView::EnsureVisible(long row) {
  // Puts the row before it at the top: for row 10 that is row 9. Row 0 has none before it and
  // comes first itself. The end of the list can stop the scrolling earlier.
  if (auto* view = NativeView<JOVNS_NSListView>(*this))
    view->scrollTo(m_pModel->index(int(std::max(row - 1, 0L)), 0), QTreeView::PositionAtTop);
}

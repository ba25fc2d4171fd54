/*
 * Keeps a tree of items and shows it through a Qt item model. Each item owns its children, and a
 * hidden root owns the top level, whose items have a null pParent. The control's methods add, move
 * and delete through the model, which announces the change to the view before and after it. Model
 * indexes carry raw item pointers, and nIndex must equal an item's place among its siblings, since
 * rows and neighbours are found by it. The view's signals are translated back from index to item
 * and fired as events.
 */
#include "ui/controls/tree.h"

#include <QAbstractItemModel>
#include <algorithm>
#include <map>

#include "ui/native/control_impl.h"
#include "ui/native/icon_image.h"
#include "ui/native/row_views.h"

class JOV_ControlTree::Model : public QAbstractItemModel {
 public:
  QV_TVITEM root;  // never shown; its children are the top level
  std::vector<QIcon> icons;
  long nextId = 1;

  QV_TVITEM& ItemAt(const QModelIndex& index) const {
    return index.isValid() ? *static_cast<QV_TVITEM*>(index.internalPointer())
                           : const_cast<QV_TVITEM&>(root);
  }
  QModelIndex IndexOf(const QV_TVITEM& item) const {
    return &item == &root ? QModelIndex() : createIndex(int(item.nIndex), 0, &item);
  }
  /// The list that an item stands in.
  std::vector<std::unique_ptr<QV_TVITEM>>& Siblings(const QV_TVITEM& item) {
    return (item.pParent ? *item.pParent : root).vChildren;
  }

  int rowCount(const QModelIndex& parent) const override {
    return int(ItemAt(parent).vChildren.size());
  }
  int columnCount(const QModelIndex&) const override { return 1; }
  QModelIndex index(int row, int column, const QModelIndex& parent) const override {
    const auto& children = ItemAt(parent).vChildren;
    if (column != 0 || row < 0 || size_t(row) >= children.size()) return {};
    return createIndex(row, 0, children[row].get());
  }
  QModelIndex parent(const QModelIndex& child) const override {
    const QV_TVITEM* parent = ItemAt(child).pParent;
    return parent ? IndexOf(*parent) : QModelIndex();
  }
  QVariant data(const QModelIndex& index, int role) const override {
    const QV_TVITEM& item = ItemAt(index);
    if (role == Qt::DisplayRole) return ToQString(item.strText);
    if (role == Qt::DecorationRole) return Icon(item.nImage);
    if (role == kSelectedIconRole) return Icon(item.nSelectedImage);
    return {};
  }
  // A number outside the list, such as -1, means no icon.
  QVariant Icon(long image) const {
    return image >= 0 && size_t(image) < icons.size() ? QVariant(icons[image]) : QVariant();
  }

  QV_TVITEM& Insert(std::unique_ptr<QV_TVITEM> item) {
    // Stays valid after the move below, which hands over the pointer and not the object.
    QV_TVITEM& added = *item;
    auto& siblings = Siblings(added);
    added.nId = nextId++;
    added.nIndex = long(siblings.size());
    beginInsertRows(added.pParent ? IndexOf(*added.pParent) : QModelIndex(), int(added.nIndex),
                    int(added.nIndex));
    siblings.push_back(std::move(item));
    endInsertRows();
    return added;
  }

  // Moves an item towards the front only, so place must not lie behind nIndex. C moved to 1 in A,
  // B, C, D gives A, C, B, D, and all from that place on are renumbered. Qt refuses a move onto
  // the same row, hence the early return.
  void MoveUp(QV_TVITEM& item, long place) {
    if (place == item.nIndex) return;
    auto& siblings = Siblings(item);
    const auto moved = siblings.begin() + item.nIndex;
    const QModelIndex above = parent(IndexOf(item));
    beginMoveRows(above, int(item.nIndex), int(item.nIndex), above, int(place));
    std::rotate(siblings.begin() + place, moved, moved + 1);
    for (size_t i = place; i < siblings.size(); ++i) siblings[i]->nIndex = long(i);
    endMoveRows();
  }

  void Delete(QV_TVITEM& item) {
    auto& siblings = Siblings(item);
    // Copied because the erase destroys the item, along with everything below it.
    const long place = item.nIndex;
    beginRemoveRows(item.pParent ? IndexOf(*item.pParent) : QModelIndex(), int(place), int(place));
    siblings.erase(siblings.begin() + place);
    for (size_t i = place; i < siblings.size(); ++i) siblings[i]->nIndex = long(i);
    endRemoveRows();
  }

  void DeleteAll() {
    beginResetModel();
    root.vChildren.clear();
    nextId = 1;
    endResetModel();
  }

  void ShowItem(const QV_TVITEM& item) { Q_EMIT dataChanged(IndexOf(item), IndexOf(item)); }
};

JOV_ControlTree::JOV_ControlTree() : m_pModel(std::make_unique<Model>()) {}

JOV_ControlTree::JOV_ControlTree(JOV_Dialog* dialog, long id)
    : JOV_Control(dialog, id), m_pModel(std::make_unique<Model>()) {}

JOV_ControlTree::~JOV_ControlTree() {
  // The view doesn't own the model, which is destroyed with this control right after, so the view
  // must let go of it first.
  if (auto* view = NativeView<JOVNS_NSTreeView>(*this)) view->setModel(nullptr);
}

void JOV_ControlTree::OnCreate() {
  auto* view = NativeView<JOVNS_NSTreeView>(*this);
  if (!view) return;
  view->setModel(m_pModel.get());
  // The model is the context object of these connections, so they end when it is destroyed with
  // the control that the lambdas use.
  QObject::connect(view, &JOVNS_NSTreeView::SelectedByUser, m_pModel.get(),
                   [this] { m_EventSelChanged.Fire(GetSelectedItem()); });
  QObject::connect(view, &JOVNS_NSTreeView::MenuWanted, m_pModel.get(),
                   [this](const QModelIndex& row, QPoint point) {
                     m_EventContextMenu.Fire({&m_pModel->ItemAt(row), point.x(), point.y()});
                   });
  QObject::connect(view, &QTreeView::clicked, m_pModel.get(),
                   [this](const QModelIndex& row) { m_EventClicked.Fire(&m_pModel->ItemAt(row)); });
}

QV_TVITEM* JOV_ControlTree::AddItem(const JOV_String& text, QV_TVITEM* parent, void* data,
                                    long image, long selectedImage) {
  auto item = std::make_unique<QV_TVITEM>();
  item->strText = text;
  item->pParent = parent;
  item->pData = data;
  item->nImage = image;
  item->nSelectedImage = selectedImage;
  return &m_pModel->Insert(std::move(item));
}

// Makes the tree match the rows but keeps items that still fit, with their ids and data. A
// parent's row must come before those of its children. With A, B, C present and A, C, D wanted, C
// is moved to place 1, D is added and moved to 2, and B, left at 3, is deleted.
std::vector<QV_TVITEM*> JOV_ControlTree::SetItems(const std::vector<JOV_TreeRow>& rows) {
  auto* view = NativeView<JOVNS_NSTreeView>(*this);
  std::vector<QV_TVITEM*> items;
  std::map<QV_TVITEM*, long> counts;  // of the children that stand in their places
  for (const JOV_TreeRow& row : rows) {
    QV_TVITEM* parent = row.nParent < 0 ? nullptr : items[size_t(row.nParent)];
    const auto& siblings = (parent ? *parent : m_pModel->root).vChildren;
    const bool wasEmpty = siblings.empty();
    const long place = counts[parent]++;
    // Places before this one are already taken, so equal rows are matched to different items.
    const auto same = std::find_if(siblings.begin() + place, siblings.end(), [&](auto& item) {
      return item->strText == row.strText && item->nImage == row.nImage;
    });
    items.push_back(same != siblings.end() ? same->get()
                                           : AddItem(row.strText, parent, nullptr, row.nImage));
    m_pModel->MoveUp(*items.back(), place);
    // A top level item is opened when it gets its first child, and otherwise left open or closed
    // as it is.
    if (wasEmpty && view && parent && !parent->pParent) view->expand(m_pModel->IndexOf(*parent));
  }
  // By now each list begins with its wanted items, so what lies behind the count is surplus. None
  // of the items returned is among it.
  const auto deleteRest = [this](const QV_TVITEM& parent, long count) {
    while (std::ssize(parent.vChildren) > count) DeleteItem(*parent.vChildren.back());
  };
  deleteRest(m_pModel->root, counts[nullptr]);
  for (QV_TVITEM* item : items) deleteRest(*item, counts[item]);
  return items;
}

void JOV_ControlTree::SetItemText(QV_TVITEM& item, const JOV_String& text) {
  item.strText = text;
  m_pModel->ShowItem(item);
}

// Looks from the selected item upwards, since deleting an item takes its descendants along. The
// selection must be cleared while the pointers still hold.
void JOV_ControlTree::DeleteItem(QV_TVITEM& item) {
  // Else the view would select a neighbour on its own.
  for (const QV_TVITEM* selected = GetSelectedItem(); selected; selected = selected->pParent)
    if (selected == &item) SelectItem(nullptr);
  m_pModel->Delete(item);
}

// The model reset makes the view drop its selection, so it isn't cleared first. The icons stay.
void JOV_ControlTree::DeleteAllItems() { m_pModel->DeleteAll(); }

QV_TVITEM* JOV_ControlTree::GetChildItem(const QV_TVITEM* item) const {
  const auto& children = (item ? *item : m_pModel->root).vChildren;
  return children.empty() ? nullptr : children.front().get();
}

QV_TVITEM* JOV_ControlTree::GetNextSiblingItem(const QV_TVITEM& item) const {
  const auto& siblings = m_pModel->Siblings(item);
  return item.nIndex + 1 < long(siblings.size()) ? siblings[item.nIndex + 1].get() : nullptr;
}

QV_TVITEM* JOV_ControlTree::GetPrevSiblingItem(const QV_TVITEM& item) const {
  return item.nIndex > 0 ? m_pModel->Siblings(item)[item.nIndex - 1].get() : nullptr;
}

long JOV_ControlTree::GetTopLevelCount() const { return long(m_pModel->root.vChildren.size()); }

// The number returned is what nImage and nSelectedImage refer to.
long JOV_ControlTree::AddIcon(const JOV_Icon& icon) {
  m_pModel->icons.push_back(ToQIcon(icon));
  return long(m_pModel->icons.size()) - 1;
}

void JOV_ControlTree::SelectItem(QV_TVITEM* item) {
  auto* view = NativeView<JOVNS_NSTreeView>(*this);
  if (!view) return;
  if (!item) return view->selectionModel()->clear();
  for (const QV_TVITEM* parent = item->pParent; parent; parent = parent->pParent)
    view->expand(m_pModel->IndexOf(*parent));
  // Keeps the view from scrolling on its own as the current row changes; scrollTo does it once
  // below.
  view->setAutoScroll(false);
  view->selectionModel()->setCurrentIndex(m_pModel->IndexOf(*item),
                                          QItemSelectionModel::ClearAndSelect);
  view->setAutoScroll(true);
  view->scrollTo(m_pModel->IndexOf(*item));
}

QV_TVITEM* JOV_ControlTree::GetSelectedItem() const {
  const auto* view = NativeView<JOVNS_NSTreeView>(*this);
  if (!view || !view->selectionModel()->hasSelection()) return nullptr;
  return &m_pModel->ItemAt(view->selectionModel()->selectedIndexes().front());
}

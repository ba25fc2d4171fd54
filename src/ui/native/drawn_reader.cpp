/*
 * Lets screen readers see the rows of a drawn list, which are no widgets, as items of a list. Qt
 * asks the installed factory for a view's reader, and that one makes a reader for a row when the
 * row is first asked for. A row's reader keeps just the view and a number and reads the row anew
 * for each question. Changes are announced on the view with the row's index, which leads Qt back
 * to the list's child().
 */
#include <QAccessibleWidget>
#include <map>

#include "ui/native/drawn_view.h"

namespace {

JOV_DrawnControl* ListIn(const JOVNS_DrawnView* view) {
  JOV_DrawnControl* control = view ? view->Control() : nullptr;
  // Tests whether there is a count, not how large it is: a list with zero rows is still a list.
  return control && control->CountRows() ? control : nullptr;
}

class RowReader : public QAccessibleInterface {
 public:
  RowReader(JOVNS_DrawnView* list, int row) : m_pList(list), m_nRow(row) {}

  bool isValid() const override {
    // The view may be gone or the list have shrunk since this reader was made: with 5 rows, row 4
    // is valid and row 5 is not.
    return ListIn(m_pList) && m_nRow < *ListIn(m_pList)->CountRows();
  }
  QObject* object() const override { return nullptr; }
  QAccessibleInterface* parent() const override {
    return QAccessible::queryAccessibleInterface(m_pList);
  }
  QAccessibleInterface* child(int) const override { return nullptr; }
  QAccessibleInterface* childAt(int, int) const override { return nullptr; }
  int childCount() const override { return 0; }
  int indexOfChild(const QAccessibleInterface*) const override { return -1; }
  QAccessible::Role role() const override { return QAccessible::ListItem; }
  void setText(QAccessible::Text, const QString&) override {}

  QString text(QAccessible::Text kind) const override {
    return kind == QAccessible::Name ? ToQString(Get().sText) : QString();
  }

  QRect rect() const override {
    if (!isValid()) return {};
    const JOV_Rect<long> rect = Get().rect;
    // Rows are placed within the view, but accessibility works in screen coordinates.
    return {m_pList->mapToGlobal(QPoint(int(rect.left), int(rect.top))),
            QSize(int(rect.Width()), int(rect.Height()))};
  }

  QAccessible::State state() const override {
    QAccessible::State state;
    state.invalid = !isValid();
    if (state.invalid) return state;
    const JOV_DrawnRow row = Get();
    state.selectable = state.focusable = true;
    state.selected = row.bSelected;
    state.focused = m_pList->hasFocus() && ListIn(m_pList)->GetCurrentRow() == m_nRow;
    // No tick value means that the row has no box; false means an empty box.
    state.checkable = row.bTicked.has_value();
    state.checked = row.bTicked.value_or(false);
    state.disabled = !m_pList->isEnabled();
    // A row that is partly in sight is not offscreen: with height 20, top -19 still shows a pixel
    // and top -20 none.
    state.offscreen = !rect().intersects({m_pList->mapToGlobal(QPoint()), m_pList->size()});
    return state;
  }

 private:
  JOV_DrawnRow Get() const { return isValid() ? ListIn(m_pList)->ReadRow(m_nRow) : JOV_DrawnRow(); }

  const QPointer<JOVNS_DrawnView> m_pList;
  const int m_nRow;
};

// Made before the view has its control.
class ListReader : public QAccessibleWidget {
 public:
  explicit ListReader(JOVNS_DrawnView* view) : QAccessibleWidget(view) {}
  ~ListReader() override {
    // Qt holds the registered readers by id, and with no QObject behind them nothing else here
    // would end them.
    for (const auto& [row, id] : m_Rows) QAccessible::deleteAccessibleInterface(id);
  }

  QAccessible::Role role() const override {
    return List() ? QAccessible::List : QAccessibleWidget::role();
  }

  int childCount() const override { return List() ? int(*List()->CountRows()) : 0; }

  QAccessibleInterface* child(int row) const override {
    if (row < 0 || row >= childCount()) return nullptr;
    QAccessible::Id& id = m_Rows[row];
    // A new map entry starts as id 0, which means not registered yet. Later calls get the same
    // reader, also after the list has shrunk and grown again.
    if (!id) id = QAccessible::registerAccessibleInterface(new RowReader(View(), row));
    return QAccessible::accessibleInterface(id);
  }

  int indexOfChild(const QAccessibleInterface* child) const override {
    for (const auto& [row, id] : m_Rows)
      if (QAccessible::accessibleInterface(id) == child) return row;
    return -1;
  }

  QAccessibleInterface* childAt(int x, int y) const override {
    for (int row = 0; row < childCount(); ++row)
      if (QAccessibleInterface* reader = child(row); reader->rect().contains(x, y)) return reader;
    return nullptr;
  }

  QAccessibleInterface* focusChild() const override {
    // A negative current row gives null, because child() checks the range.
    return List() && View()->hasFocus() ? child(int(List()->GetCurrentRow())) : nullptr;
  }

 private:
  JOVNS_DrawnView* View() const { return static_cast<JOVNS_DrawnView*>(widget()); }
  JOV_DrawnControl* List() const { return ListIn(View()); }

  mutable std::map<int, QAccessible::Id> m_Rows;  // those that were asked for
};

}  // namespace

void JOVNS_DrawnView::OfferToReaders() {
  QAccessible::installFactory([](const QString&, QObject* object) -> QAccessibleInterface* {
    auto* view = qobject_cast<JOVNS_DrawnView*>(object);
    return view ? new ListReader(view) : nullptr;
  });
}

void JOVNS_DrawnView::TellReader() {
  // Without the focus or an active reader the row becomes -1, which is remembered too, so the
  // current row is told again when the focus returns.
  const JOV_DrawnControl* list = QAccessible::isActive() && hasFocus() ? ListIn(this) : nullptr;
  const long row = list ? list->GetCurrentRow() : -1;
  const std::optional<bool> ticked = row >= 0 ? list->ReadRow(row).bTicked : std::nullopt;
  const bool moved = std::exchange(m_nToldRow, row) != row;
  const bool turned = std::exchange(m_bToldTick, ticked) != ticked;
  if (row < 0 || !(moved || turned)) return;
  // In this event the state names the flag that changed, not its new value.
  QAccessible::State checked;
  checked.checked = true;
  QAccessibleEvent focus(this, QAccessible::Focus);
  QAccessibleStateChangeEvent tick(this, checked);
  // A move wins over a tick: going from unticked row 2 to ticked row 3 sends only the focus event,
  // and unticking row 3 later sends the state change.
  QAccessibleEvent& event = moved ? focus : tick;
  event.setChild(int(row));
  QAccessible::updateAccessibility(&event);
}

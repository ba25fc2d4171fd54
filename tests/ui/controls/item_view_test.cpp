/*
 * Sends mouse and key events to an item view and checks what it selects, uses, draws and tells
 * accessibility. Pens makes up its items from a count and records each draw and use; PenDialog
 * puts it into a scroll view and notes the selection whenever the command 'cont' arrives. Tests
 * alter the count or width directly, and ItemsChanged makes the view lay itself out again.
 */
#include "ui/controls/item_view.h"

#include <QAccessible>

#include <gmock/gmock.h>

#include "ui/user.h"

using testing::ElementsAre;

namespace {

class Pens : public JOV_ControlItemView {
 public:
  using JOV_ControlItemView::GetItemRect;
  using JOV_ControlItemView::JOV_ControlItemView;

  long GetItemCount() const override { return count; }
  JOV_String GetItemName(long item) const override { return "Pen " + std::to_string(item); }
  long GetItemHeight() const override { return 24; }
  long GetItemWidth() const override { return width; }
  void DrawItem(const QV_DRAWITEM& item) override { drawn.push_back(item.nItem); }
  bool UseItem(long item) override {
    used.push_back(item);
    return true;
  }

  long count = 1000;
  long width = 0;
  std::vector<long> drawn;
  std::vector<long> used;
};

struct PenDialog : JOV_Dialog {
  PenDialog() {
    CreateModeless(TEST_FORM("lists"));
    pens->SetScrollView(&scroll);
    Show(true);
    // The first paint has to be over before a test counts what was drawn.
    QApplication::processEvents();
  }
  bool OnCommand(long id) override {
    if (id != 'cont') return false;
    // Read before the callback runs, since that may delete the view.
    selected.push_back(pens->GetSelectedItem());
    if (onSelect) onSelect();
    return true;
  }
  void ClickItem(long item) {
    const JOV_Rect<long> rect = pens->GetItemRect(item);
    QTest::mouseClick(ViewOf(*this, 'cont'), Qt::LeftButton, {},
                      QPoint(int(rect.left) + 5, int(rect.top) + 5));
  }
  void Press(Qt::Key key) { QTest::keyClick(ViewOf(*this, 'cont'), key); }

  JOV_ControlScrollView scroll{this, 'scro'};
  // Held by pointer so that a test can delete the view while its window lives on.
  std::unique_ptr<Pens> pens = std::make_unique<Pens>(this, 'cont');
  std::vector<long> selected;
  std::function<void()> onSelect;
};

}  // namespace

TEST(ItemView, SelectsByMouseAndKeysAndKeepsTheItemInSight) {
  PenDialog dialog;
  Pens& pens = *dialog.pens;
  const long visible = pens.GetHeight() / 24;
  // Rounded up, as a row cut off at the bottom is drawn too: 100 pixels give (100 + 23) / 24 = 5
  // rows, though only 4 are whole.
  EXPECT_EQ(long(pens.drawn.size()), (pens.GetHeight() + 23) / 24) << "only what is in sight";

  dialog.ClickItem(2);
  dialog.Press(Qt::Key_Down);
  dialog.Press(Qt::Key_PageDown);
  dialog.Press(Qt::Key_End);
  // A second End changes nothing and so isn't reported; Return then uses the item without
  // selecting it anew.
  dialog.Press(Qt::Key_End);
  dialog.Press(Qt::Key_Return);
  EXPECT_THAT(dialog.selected, ElementsAre(2, 3, 3 + visible, 999));
  EXPECT_THAT(pens.used, ElementsAre(2, 999));
  EXPECT_EQ(pens.GetItemRect(999).bottom, pens.GetHeight());

  pens.SelectItem(0);
  EXPECT_EQ(pens.GetItemRect(0).top, 0);
  EXPECT_EQ(dialog.selected.size(), 4u) << "the program's choices are not reported";
  pens.SelectItem(1000);
  EXPECT_EQ(pens.GetSelectedItem(), -1);
}

TEST(ItemView, IsReadAsAListOfItsItems) {
  PenDialog dialog;
  dialog.ClickItem(2);
  QAccessibleInterface* list = QAccessible::queryAccessibleInterface(ViewOf(dialog, 'cont'));
  ASSERT_TRUE(list);
  EXPECT_EQ(list->role(), QAccessible::List);
  ASSERT_EQ(list->childCount(), 1000);
  QAccessibleInterface* pen = list->child(2);
  EXPECT_EQ(pen->text(QAccessible::Name), "Pen 2");
  EXPECT_TRUE(pen->state().selected && pen->state().focused && !pen->state().checkable);
  EXPECT_FALSE(list->child(1)->state().selected);
  EXPECT_TRUE(list->child(999)->state().offscreen);
  EXPECT_EQ(list->childAt(pen->rect().center().x(), pen->rect().center().y()), pen);
  EXPECT_EQ(list->indexOfChild(pen), 2);

  // ItemsChanged isn't called: item 2 has to find itself out of range from the count alone.
  dialog.pens->count = 1;
  EXPECT_FALSE(pen->isValid());
  dialog.pens.reset();
  EXPECT_EQ(list->childCount(), 0);
}

TEST(ItemView, LaysItemsOutInAGrid) {
  PenDialog dialog;
  Pens& pens = *dialog.pens;
  pens.width = 100;
  pens.count = 7;
  pens.ItemsChanged();
  const long columns = pens.GetWidth() / 100;
  // With 350 pixels there are 3 columns, so item 3 begins the second row, Up leads to 0 and Right
  // to 1.
  ASSERT_GT(columns, 2);
  ASSERT_LT(columns, 7);
  dialog.ClickItem(columns);
  EXPECT_EQ(pens.GetItemRect(columns).left, 0);
  dialog.Press(Qt::Key_Up);
  dialog.Press(Qt::Key_Right);
  EXPECT_THAT(dialog.selected, ElementsAre(columns, 0, 1));
  dialog.ClickItem(7);
  EXPECT_EQ(pens.GetSelectedItem(), 1) << "behind the last one";
}

TEST(ItemView, MayBeChangedOrDeletedByWhatItReports) {
  PenDialog dialog;
  dialog.onSelect = [&] {
    dialog.pens->count = 1;
    dialog.pens->ItemsChanged();
  };
  // The click selects item 3, the callback cuts the list to one item, and the use that would
  // follow is dropped.
  dialog.ClickItem(3);
  EXPECT_THAT(dialog.pens->used, ElementsAre()) << "it is gone";

  dialog.onSelect = [&] { dialog.pens.reset(); };
  dialog.ClickItem(0);
  EXPECT_THAT(dialog.selected, ElementsAre(3, 0));
  // Resizing and painting must no longer reach the deleted view.
  dialog.SetSize(dialog.GetWidth() + 50, dialog.GetHeight() + 50);
  QApplication::processEvents();
}

/*
 * Checks a list view's rows, columns, selection and check boxes, first as bare data without a
 * window and then through clicks and keys on its native Qt view. FontsDialog fills three rows and
 * notes each selection and click that the list reports. Changes by the program have to stay
 * silent, so the recorded vectors tell the user's actions from the test's own.
 */
#include "ui/controls/list_view.h"

#include <QHeaderView>
#include <chrono>

#include <gmock/gmock.h>

#include "ui/native/row_views.h"
#include "ui/user.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// A window with a list of three fonts.
class FontsDialog : public JOV_Dialog {
 public:
  FontsDialog() {
    CreateModeless(TEST_FORM("lists"));
    fonts.AppendColumn({.strTitle = "Font", .nWidth = 120});
    for (const char* name : {"Gothic", "Roman", "Script"})
      fonts.AppendItem({.strText = name, .pData = this});
    fonts.m_EventSelChanged.Attach([this](long row) {
      selected.push_back(row);
      // The source holds only during the report; asked later it is kProgram again.
      source = fonts.GetSelectionSource();
    });
    fonts.m_EventClicked.Attach([this](long row) { clicked.push_back(row); });
    Show(true);
  }

  JOVNS_NSListView* View() const { return NativeView<JOVNS_NSListView>(fonts); }
  QPoint At(long row, long column = 0) const {
    // visualRect counts from the viewport's corner, so clicks at this point have to go to the
    // viewport, not to the view.
    return View()->visualRect(View()->model()->index(int(row), int(column))).center();
  }
  void ClickRow(long row, Qt::KeyboardModifiers modifiers = {}) {
    QTest::mouseClick(View()->viewport(), Qt::LeftButton, modifiers, At(row));
  }

  JOV_ControlListView fonts{this, 'list'};
  std::vector<long> selected;
  std::vector<long> clicked;
  JOV_ControlListView::Source source = JOV_ControlListView::Source::kProgram;
};

}  // namespace

TEST(ListView, KeepsItsRowsAndCells) {
  JOV_ControlListView list;
  int data = 0;
  EXPECT_EQ(list.AppendColumn({.strTitle = "Name"}), 0);
  EXPECT_EQ(list.AppendItem({.strText = "b", .pData = &data}), 0);
  EXPECT_EQ(list.InsertItem(0, {.strText = "a"}), 0);
  // Two rows exist, so 99 is cut down to 2.
  EXPECT_EQ(list.InsertItem(99, {.strText = "c"}), 2) << "behind the last one";
  EXPECT_EQ(list.GetItemText(1), "b");
  EXPECT_EQ(list.GetItemData<int>(1), &data);

  EXPECT_EQ(list.AppendColumn({.strTitle = "Size"}), 1);
  EXPECT_TRUE(list.SetItemText(1, 1, "12"));
  EXPECT_EQ(list.InsertColumn(1, {.strTitle = "Kind"}), 1);
  EXPECT_EQ(list.GetItemText(1, 1), "") << "the new column's cell";
  EXPECT_EQ(list.GetItemText(1, 2), "12");

  // Three rows and three columns make 3 the first index out of range in both directions.
  EXPECT_FALSE(list.SetItemText(3, 0, "x"));
  EXPECT_FALSE(list.SetItemText(0, 3, "x"));
  EXPECT_EQ(list.GetItem(-1), nullptr);
  EXPECT_EQ(list.GetItemData(3), nullptr);
  EXPECT_EQ(list.GetSelectedItem(), -1) << "without a window";

  list.DeleteAllItems();
  EXPECT_EQ(list.GetItemCount(), 0);
}

TEST(ListView, ReportsWhatTheUserSelectsAndNothingElse) {
  FontsDialog dialog;
  dialog.fonts.AppendColumn({.strTitle = "Size"});
  EXPECT_TRUE(dialog.fonts.SelectItem(0));
  EXPECT_EQ(dialog.fonts.GetSelectedItem(), 0);
  dialog.fonts.DeselectAll();
  EXPECT_EQ(dialog.fonts.GetSelectedItem(), -1);
  EXPECT_THAT(dialog.selected, IsEmpty());

  dialog.ClickRow(1);
  EXPECT_THAT(dialog.selected, ElementsAre(1));
  EXPECT_EQ(dialog.source, JOV_ControlListView::Source::kMouse);
  QTest::keyClick(dialog.View(), Qt::Key_Down);
  EXPECT_THAT(dialog.selected, ElementsAre(1, 2));
  EXPECT_EQ(dialog.source, JOV_ControlListView::Source::kKeyboard);
  EXPECT_EQ(dialog.fonts.GetSelectionSource(), JOV_ControlListView::Source::kProgram);

  // Control adds row 0 to the selected row 2, and both have to stay selected when a column comes
  // in between.
  dialog.ClickRow(0, Qt::ControlModifier);
  dialog.fonts.InsertColumn(1, {.strTitle = "Kind"});
  EXPECT_THAT(dialog.fonts.GetSelectedItems(), ElementsAre(0, 2));

  // The three rows end above this point, so the click hits none: it is reported as -1 and clears
  // the selection.
  const QPoint below(20, dialog.View()->viewport()->height() - 5);
  QTest::mouseClick(dialog.View()->viewport(), Qt::LeftButton, {}, below);
  EXPECT_THAT(dialog.clicked, ElementsAre(1, 0, -1));
  EXPECT_EQ(dialog.selected.back(), -1);

  dialog.selected.clear();
  dialog.fonts.SelectItem(2);
  dialog.fonts.DeleteAllItems();
  EXPECT_EQ(dialog.fonts.GetSelectedItem(), -1);
  EXPECT_THAT(dialog.selected, IsEmpty());
}

TEST(ListView, ChecksRowsByMouseAndSpaceBar) {
  FontsDialog dialog;
  dialog.fonts.AppendColumn({.strTitle = "Use", .nWidth = 60, .nKind = QV_LVCOLUMN::kCheckBox});
  dialog.fonts.SetItemChecked(2, true);
  // The style decides where in the cell the box lies, so it is asked for the centre; the feature
  // flag tells it that the cell has a box.
  QTest::mouseClick(dialog.View()->viewport(), Qt::LeftButton, {}, [&] {
    QStyleOptionViewItem option;
    option.rect = dialog.View()->visualRect(dialog.View()->model()->index(1, 1));
    option.features = QStyleOptionViewItem::HasCheckIndicator;
    return dialog.View()
        ->style()
        ->subElementRect(QStyle::SE_ItemViewItemCheckIndicator, &option, dialog.View())
        .center();
  }());
  EXPECT_TRUE(dialog.fonts.GetItem(1)->bChecked);
  // Space acts on the selected row; row 2 starts checked, so the key has to clear it.
  dialog.fonts.SelectItem(2);
  QTest::keyClick(dialog.View(), Qt::Key_Space);
  EXPECT_FALSE(dialog.fonts.GetItem(2)->bChecked);
}

TEST(ListView, MayBeDeletedByWhatItReports) {
  auto* dialog = new FontsDialog;
  // The recorder from the constructor goes first, leaving the deleting handler as the sole one.
  // That destroys the list and the event while both are still at work, and nothing may touch the
  // dialog after the click.
  dialog->fonts.m_EventSelChanged.Clear();
  dialog->fonts.m_EventSelChanged.Attach([dialog](long) { delete dialog; });
  dialog->ClickRow(1);
}

TEST(ListView, HoldsAHundredThousandRows) {
  FontsDialog dialog;
  dialog.fonts.AppendColumn({.strTitle = "Size"});
  const auto begin = std::chrono::steady_clock::now();
  for (long row = 0; row < 100'000; ++row) {
    const long added = dialog.fonts.AppendItem({.strText = std::to_string(row)});
    dialog.fonts.SetItemText(added, 1, "12");
  }
  // Work put off during the filling belongs to the measured time.
  QApplication::processEvents();
  const std::chrono::duration<double> filled = std::chrono::steady_clock::now() - begin;
  EXPECT_LT(filled.count(), 8) << "generous: this build is slow";

  // One row stays in sight above the wanted one, so the top row is 50'002.
  dialog.fonts.EnsureVisible(50'003);
  EXPECT_EQ(dialog.View()->indexAt({5, 5}).row(), 50'002);
}

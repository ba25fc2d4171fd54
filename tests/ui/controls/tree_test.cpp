/*
 * Checks a tree's items, selection, wholesale replacement and context menus. FoldersDialog keeps
 * pointers to its four items, which identify them until they are deleted, and notes each selection
 * that the tree reports. Native rows are looked up through the model, where an index counts only
 * among siblings.
 */
#include "ui/controls/tree.h"

#include <gmock/gmock.h>

#include "ui/native/row_views.h"
#include "ui/user.h"

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// A window with the folders Animals (with Cats and Dogs) and Letters.
class FoldersDialog : public JOV_Dialog {
 public:
  FoldersDialog() {
    CreateModeless(TEST_FORM("lists"));
    // The order of these calls gives the items the ids 1 to 4.
    animals = tree.AddItem("Animals", nullptr, this, 0, 1);
    cats = tree.AddItem("Cats", animals);
    dogs = tree.AddItem("Dogs", animals);
    letters = tree.AddItem("Letters");
    // A cleared selection arrives as null and is noted as "-".
    tree.m_EventSelChanged.Attach(
        [this](QV_TVITEM* item) { selected.push_back(item ? item->strText.Std() : "-"); });
    Show(true);
  }

  JOVNS_NSTreeView* View() const { return NativeView<JOVNS_NSTreeView>(tree); }
  QPoint At(int row) const { return View()->visualRect(View()->model()->index(row, 0)).center(); }

  JOV_ControlTree tree{this, 'tree'};
  QV_TVITEM* animals;
  QV_TVITEM* cats;
  QV_TVITEM* dogs;
  QV_TVITEM* letters;
  std::vector<std::string> selected;
};

}  // namespace

TEST(Tree, KnowsItsItems) {
  FoldersDialog dialog;
  EXPECT_EQ(dialog.animals->nId, 1);
  EXPECT_EQ(dialog.animals->pData, &dialog);
  EXPECT_EQ(dialog.tree.GetTopLevelCount(), 2);
  EXPECT_EQ(dialog.tree.GetChildItem(), dialog.animals);
  EXPECT_EQ(dialog.tree.GetChildItem(dialog.animals), dialog.cats);
  EXPECT_EQ(dialog.tree.GetNextSiblingItem(*dialog.cats), dialog.dogs);
  EXPECT_EQ(dialog.tree.GetNextSiblingItem(*dialog.dogs), nullptr);
  // Siblings lie on one level, so the item before Letters is Animals and not Dogs inside it.
  EXPECT_EQ(dialog.tree.GetPrevSiblingItem(*dialog.letters), dialog.animals);
  EXPECT_EQ(dialog.tree.GetPrevSiblingItem(*dialog.cats), nullptr);

  // The pointer dialog.cats must not be used from here on.
  dialog.tree.DeleteItem(*dialog.cats);
  EXPECT_EQ(dialog.tree.GetPrevSiblingItem(*dialog.dogs), nullptr);
  // Four ids are given out, and the freed 2 stays unused; emptying the tree starts again at 1.
  EXPECT_EQ(dialog.tree.AddItem("Birds", dialog.animals)->nId, 5) << "ids are not used again";
  dialog.tree.DeleteAllItems();
  EXPECT_EQ(dialog.tree.GetChildItem(), nullptr);
  EXPECT_EQ(dialog.tree.AddItem("New")->nId, 1);
}

TEST(Tree, SelectsHiddenItemsAndReportsOnlyTheUser) {
  FoldersDialog dialog;
  // Dogs lies in a closed folder, which has to open to show it.
  dialog.tree.SelectItem(dialog.dogs);
  EXPECT_EQ(dialog.tree.GetSelectedItem(), dialog.dogs);
  EXPECT_TRUE(dialog.View()->isExpanded(dialog.View()->model()->index(0, 0)));
  dialog.tree.DeleteItem(*dialog.animals);
  EXPECT_EQ(dialog.tree.GetSelectedItem(), nullptr) << "no neighbour takes its place";
  EXPECT_THAT(dialog.selected, IsEmpty());

  // With Animals gone, Letters has moved up to row 0.
  QTest::mouseClick(dialog.View()->viewport(), Qt::LeftButton, {}, dialog.At(0));
  EXPECT_THAT(dialog.selected, ElementsAre("Letters"));
  dialog.tree.SelectItem(nullptr);
  EXPECT_EQ(dialog.tree.GetSelectedItem(), nullptr);
}

TEST(Tree, NewRowsLeaveWhatIsThereAlreadyAsItIs) {
  FoldersDialog dialog;
  QV_TVITEM* lions = dialog.tree.AddItem("Lions", dialog.dogs);
  dialog.tree.SelectItem(lions);
  // The number behind a name is the index of its parent in this list: Lions lies in 4, Dogs, and
  // Dogs in 3, Animals; -1 means the top level. A row with the name and parent of an existing item
  // keeps that item, here Letters, Animals and Lions, although the order changes.
  const std::vector<JOV_TreeRow> rows = {{"Birds"},          {"Letters"}, {"Capitals", 1},
                                         {"Animals", -1, 0}, {"Dogs", 3}, {"Lions", 4},
                                         {"Ants", 3}};
  const std::vector<QV_TVITEM*> items = dialog.tree.SetItems(rows);
  EXPECT_EQ(items[1], dialog.letters);
  EXPECT_EQ(items[3], dialog.animals);
  EXPECT_EQ(items[5], lions);
  EXPECT_EQ(dialog.tree.GetSelectedItem(), lions);
  const QAbstractItemModel& model = *dialog.View()->model();
  // The top level is now Birds, Letters, Animals.
  const QModelIndex animals = model.index(2, 0);
  EXPECT_TRUE(dialog.View()->isExpanded(animals));
  EXPECT_TRUE(dialog.View()->isExpanded(model.index(0, 0, animals)));
  EXPECT_TRUE(dialog.View()->isExpanded(model.index(1, 0))) << "the capitals are its first child";
  EXPECT_EQ(model.rowCount(animals), 2) << "the cats are gone";
  EXPECT_THAT(dialog.selected, IsEmpty());
}

TEST(Tree, AsksForAnItemsMenuByMouseAndKeyboard) {
  FoldersDialog dialog;
  std::vector<std::pair<QV_TVITEM*, QPoint>> wanted;
  dialog.tree.m_EventContextMenu.Attach([&](const JOV_TreeMenuPoint& menu) {
    wanted.emplace_back(menu.pItem, QPoint(int(menu.x), int(menu.y)));
  });
  const QPoint letters = dialog.At(1);
  // Qt wants the point twice, counted from the viewport's corner and from the screen's.
  const auto ask = [&](QContextMenuEvent::Reason reason, QPoint point) {
    QContextMenuEvent event(reason, point, dialog.View()->viewport()->mapToGlobal(point));
    QApplication::sendEvent(dialog.View()->viewport(), &event);
  };
  ask(QContextMenuEvent::Mouse, letters);
  ask(QContextMenuEvent::Mouse, {5, dialog.View()->height() - 20});  // below the items
  dialog.tree.SelectItem(dialog.animals);
  // The keyboard has no point to offer, so the selected item is meant.
  ask(QContextMenuEvent::Keyboard, {});
  // The click below the items asked for nothing, which leaves two of three.
  ASSERT_EQ(wanted.size(), 2u);
  EXPECT_EQ(wanted[0].first, dialog.letters);
  // The menu's point counts from the view's corner, not the viewport's.
  EXPECT_EQ(wanted[0].second, dialog.View()->viewport()->mapTo(dialog.View(), letters));
  EXPECT_EQ(wanted[1].first, dialog.animals);
}

/*
 * Drives the editor's object commands through their menu codes and dialogs, then checks where
 * objects lie, how they are stacked and what can be undone. A typical test puts boxes on the
 * current page, selects some, runs a command and compares the outcome with worked positions. Page,
 * selection, clipboard and undo history carry over from one step to the next within a test, so the
 * order of calls matters. A command that returns false had nothing it could do, and several tests
 * rely on that answer.
 */
#include <QAbstractItemView>
#include <QClipboard>
#include <QComboBox>
#include <QLineEdit>
#include <QMimeData>
#include <QUrl>

#include "app/tools/page_state.h"
#include "document/attachments/settings.h"
#include "document/objects/clip_groups.h"
#include "document/objects/folder.h"
#include "document/text/text_object.h"
#include "editing/commands/object_clipboard.h"
#include "editing/commands/placing.h"
#include "editing/text/text_defaults.h"
#include "geometry/plane.h"
#include "support/test_home.h"
#include "support/test_window.h"

namespace {

class ObjectCommandTest : public testing::Test, public TestWindow {
 protected:
  // Counts the root's direct children from the bottom, so a group or layer takes one index here,
  // while Names() goes down into it.
  JOV_VektObject& At(size_t index) { return *Page().GetRoot().GetChildren().at(index); }
  JOV_VektObject* AddNamed(const char* name, double x) {
    JOV_VektObject* box = AddBox(x, 1, 1, 1);
    box->SetName(name);
    return box;
  }
  /// Of the leaves, from the bottom up.
  std::string Names() {
    std::string names;
    Page().GetRoot().VisitLeaves([&](auto& leaf) { names += leaf.GetName().Std() + ";"; });
    return names;
  }
  // setCurrentIndex() alone doesn't emit activated(), which Qt keeps for a user's choice, so the
  // signal is sent by hand. The cast is unchecked: the tag must belong to a combo box in the open
  // dialog.
  void Choose(long tag, int index) {
    auto* list = static_cast<QComboBox*>(Find(tag, QApplication::activeModalWidget()));
    list->setCurrentIndex(index);
    Q_EMIT list->activated(index);
  }
  /// Opens a dialog, works in it and presses a button.
  void RunDialog(long code, std::function<void()> work, long button = 'ok  ') {
    // Queued beforehand because the menu command doesn't return while the modal dialog is open.
    // The lambda refers to this call's parameters, so it has to run before RunDialog() returns. A
    // button of 0 means that the work closes the dialog itself.
    Later([&] {
      work();
      if (button) ClickOn(button);
    });
    ASSERT_TRUE(ChooseMenuItem(code));
  }
};

TEST_F(ObjectCommandTest, ObjectsGoToAnotherPageInTheirPlace) {
  JOV_VektPage& first = Page();
  Select({AddBox(1, 2, 3, 1)});
  JOV_VektPage& second = Data().AppendNewPage();
  // With true the original stays and with false it leaves its page, so the second page receives
  // two objects. The next call has nothing left to move and fails.
  ASSERT_TRUE(CopyToPage(first, second, true) && CopyToPage(first, second, false));
  EXPECT_FALSE(CopyToPage(first, second, false));
  EXPECT_TRUE(first.GetRoot().GetChildren().empty());
  ASSERT_EQ(second.GetRoot().GetChildren().size(), 2u);
  EXPECT_THAT(*second.GetRoot().GetChild(1), LiesAt(1, 2, 3, 1));
}

TEST_F(ObjectCommandTest, PastedObjectsAreNewStepAsideAndKeepTheirStacking) {
  JOV_VektObject *a = AddNamed("a", 1), *b = AddNamed("b", 1.5);
  // Selected in reverse on purpose: the copies must follow the stacking on the page, not the order
  // of selection.
  Select({b, a});
  ChooseMenuItem('copy');
  // Only a moves away. b still lies where it was copied, so the pasted pair has to step aside as a
  // whole.
  a->Move(3, 0);
  for (const long code : {'past', 'past', 'mPst'}) ASSERT_TRUE(ChooseMenuItem(code));
  EXPECT_EQ(Names(), "a;b;a (1);b (1);a (2);b (2);a (3);b (3);");
  // Indices 2, 4 and 6 are the three copies of a. Each 'past' goes 0.25 further, from 1 to 1.25 to
  // 1.5, while 'mPst' puts its copy exactly at 1.
  EXPECT_THAT(At(2), LiesAt(1.25, 1.25, 1, 1));
  EXPECT_THAT(At(4), LiesAt(1.5, 1.5, 1, 1));
  EXPECT_THAT(At(6), LiesAt(1, 1, 1, 1));
  EXPECT_GT(At(2).GetObjectId(), b->GetObjectId());

  // Cutting one of the eight objects leaves seven, so the fill that follows gets index 7.
  Select({&At(6)});
  ChooseMenuItem('cut ');
  Data().SetOrientation(JOV_VektData::kHorizontal, false);
  Data().SetMatSize(10, 5);
  const JOV_Rect<double> area = Data().GetCutAreaOriented();
  ChooseMenuItem('mPsf');
  EXPECT_EQ(At(7).GetName(), "<Fill>");
  // The area is read after the mat has changed. Were it 10 wide, int(9.901 / 1.1) would give 9
  // columns, and 4 rows of them make 36 boxes.
  EXPECT_EQ(At(7).GetChildren().size(), int((area.Width() - 0.099) / 1.1) * 4);
}

TEST_F(ObjectCommandTest, WhatIsPastedStaysInItsPlaceWhereThatIsFree) {
  Select({AddNamed("sheet", 1)});
  // Cutting frees the place, so the first paste returns to 1 and only the second has something to
  // avoid.
  ChooseMenuItem('cut ');
  for (int i = 0; i < 2; ++i) ChooseMenuItem('past');
  EXPECT_THAT(At(0), LiesAt(1, 1, 1, 1));
  EXPECT_THAT(At(1), LiesAt(1.25, 1.25, 1, 1));
  Data().SetCurrentPage(&Data().AppendNewPage());
  // The steps are counted by what lies on the page: on an empty one the same clipboard starts at 1
  // again.
  for (int i = 0; i < 2; ++i) ChooseMenuItem('past');
  EXPECT_THAT(At(0), LiesAt(1, 1, 1, 1));
  EXPECT_THAT(At(1), LiesAt(1.25, 1.25, 1, 1));
}

TEST_F(ObjectCommandTest, WhatIsPastedStepsAsideOfAnOriginalThatWasChangedSince) {
  // Returns the x at which the copy of a box from x = 1 lands, after the original has been
  // changed. It empties the page at the end so that the next call finds no leftovers.
  const auto pasteAfter = [&](std::function<void(JOV_VektObject&)> change) {
    JOV_VektObject* original = AddNamed("a", 1);
    Select({original});
    ChooseMenuItem('copy');
    change(*original);
    ChooseMenuItem('past');
    const JOV_Point<double> place = Selection().GetPosition();
    ChooseMenuItem('sall');
    Page().DeleteSelection();
    return place.x;
  };
  const auto enlarge = [](auto& box) { return box.SetSize(2, 3) && box.SetPosition(1, 1); };
  EXPECT_NEAR(pasteAfter(enlarge), 1.25, 1e-9);
  EXPECT_NEAR(pasteAfter([](auto& box) { box.Rotate(10, 10, box.GetCenter()); }), 1.25, 1e-9);
  // A shift of 0.1 still counts as lying in the old place, one of 0.5 no longer does.
  EXPECT_NEAR(pasteAfter([](auto& box) { box.Move(0.1, 0.1); }), 1.25, 1e-9);
  EXPECT_NEAR(pasteAfter([](auto& box) { box.Move(0.5, 0); }), 1, 1e-9);

  // In another project something else may have its id.
  const auto switchTo = [&](JOV_VektObject& box) {
    // Cloned before the new document opens, because Page() then means the new one. The clone
    // covers the old place just as in the first case, yet the copy must stay at 1.
    std::unique_ptr<JOV_VektObject> other = box.Clone(true);
    enlarge(*other);
    workspace.NewDocument();
    Page().AddObject(std::move(other));
  };
  EXPECT_NEAR(pasteAfter(switchTo), 1, 1e-9);
}

TEST_F(ObjectCommandTest, WhatWouldLieBesideAnotherProjectsMatIsPastedOntoIt) {
  Data().SetMatSize(24, 24);
  JOV_VektPage& from = Page();
  JOV_VektObject *left = AddNamed("left", 20), *right = AddNamed("right", 21.5);
  workspace.NewDocument().SetMatSize(12, 12);
  Settle();  // the view shows the new mat
  const auto paste = [&](JOV_VektObject* object, long code = 'past') -> JOV_VektObject& {
    // Copies straight from the first project's page, since the menu commands work on the project
    // that is now open.
    from.GetSelection().Select({object});
    workspace.Get<JOV_VektObjectClipboard>().CopySelection(from);
    EXPECT_TRUE(ChooseMenuItem(code));
    return *Selection().GetObjects().front();
  };
  // left and right together span 20 to 22.5, hence 2.5 by 1. They lie wholly beyond the new mat's
  // 12, so room is sought for the pair, and right keeps its distance of 21.5 - 20 = 1.5 from left.
  const JOV_Point<double> both = FindPlace(workspace, {2.5, 1});
  EXPECT_THAT(paste(right), LiesAt(both.x + 1.5, both.y, 1, 1));
  EXPECT_THAT(paste(left), LiesAt(both.x, both.y, 1, 1)) << "as they lay";
  EXPECT_THAT(paste(left), LiesAt(both.x + 0.25, both.y + 0.25, 1, 1)) << "not on the first";
  EXPECT_THAT(paste(left, 'mPst'), LiesAt(20, 1, 1, 1));

  // What is copied from all over a larger mat can't lie as it did.
  JOV_VektObject *low = from.AddObject(TestWorkspace::MakeBox(3, 19, 2, 2)),
                 *edge = from.AddObject(TestWorkspace::MakeBox(11, 1, 2, 2));
  // The source page now reaches from 3 to 22.5 across and from 1 to 21 down, more than 12 either
  // way. So low is placed by its own size, here two steps of 0.25 aside.
  const JOV_Point<double> alone = FindPlace(workspace, {2, 2});
  EXPECT_THAT(paste(low), LiesAt(alone.x + 0.5, alone.y + 0.5, 2, 2)) << "not on the others";
  // edge spans 11 to 13 and so overlaps the mat's border at 12, which is enough for it to stay.
  EXPECT_THAT(paste(edge), LiesAt(11, 1, 2, 2)) << "it touches the mat";
}

TEST_F(ObjectCommandTest, WhatIsPastedIntoAnotherProjectKeepsItsPlaceInTheWhole) {
  JOV_VektPage& from = Page();
  // Pastes the boxes one by one into a new project and returns how far each was shifted. The boxes
  // remain on the source page, so later runs see those of earlier ones as well.
  const auto pasteInto = [&](double mat, std::vector<JOV_Rect<double>> boxes) {
    workspace.NewDocument().SetMatSize(mat, mat);
    Settle();
    std::vector<JOV_Point<double>> ways;
    for (const JOV_Rect<double>& box : boxes) {
      from.GetSelection().Select(
          {from.AddObject(TestWorkspace::MakeBox(box.left, box.top, box.Width(), box.Height()))});
      workspace.Get<JOV_VektObjectClipboard>().CopySelection(from);
      EXPECT_TRUE(ChooseMenuItem('past'));
      ways.push_back(Selection().GetPosition() - JOV_Point(box.left, box.top));
    }
    return ways;
  };
  from.GetData()->SetMatSize(24, 24);
  const JOV_Point<double> none(0.0, 0.0);
  using Rects = std::vector<JOV_Rect<double>>;
  EXPECT_TRUE(IsNear(pasteInto(24, {{60, 2, 63, 4}})[0], none, 1e-6)) << "a banner's end";
  // The plate spans 2 to 20 and reaches onto the mat of 12, while the star at 16 to 19 lies beyond
  // it. Judged singly they could part, so both must shift equally, whichever is pasted first.
  for (const Rects& sign :
       {Rects{{2, 2, 20, 8}, {16, 3, 19, 6}}, {{16, 3, 19, 6}, {2, 2, 20, 8}}}) {
    const auto ways = pasteInto(12, sign);
    EXPECT_TRUE(IsNear(ways[0], ways[1], 1e-6)) << "a plate and the star on it";
  }
}

TEST_F(ObjectCommandTest, PasteToFillTakesTheOriginalForOneOfTheCopies) {
  JOV_VektObject *moved = AddNamed("moved", 1), *hidden = AddNamed("hidden", 2);
  Select({AddNamed("a", 3), moved, hidden});
  ChooseMenuItem('copy');
  // After this, only a is still visible where it was copied. The fill therefore replaces a,
  // leaving three children: moved, hidden and the fill, whose first leaf is a copy of moved.
  moved->Move(0.1, 0);
  hidden->SetVisible(false);
  // The second round checks that the original brought back by undo is recognised again.
  for (int time = 0; time < 2; ++time) {
    ASSERT_TRUE(ChooseMenuItem('mPsf'));
    EXPECT_TRUE(Names().starts_with("moved;hidden;moved;"));
    EXPECT_EQ(Page().GetRoot().GetChildren().size(), 3u);
    ASSERT_TRUE(workspace.Run('undV'));
    EXPECT_EQ(Names(), "moved;hidden;a;");
  }
}

TEST_F(ObjectCommandTest, TextsAndPicturesOfOtherProgramsArePasted) {
  QApplication::clipboard()->setText("Hi");
  ChooseMenuItem('past');
  EXPECT_EQ(AsText(&At(0))->GetText(), "Hi");
  QImage picture(20, 10, QImage::Format_RGB32);
  picture.fill(Qt::red);
  QApplication::clipboard()->setImage(picture);
  ChooseMenuItem('past');
  EXPECT_EQ(At(1).GetKind(), JOV_VektObject::kImage);

  Select({AddBox(6, 4, 0.5, 0.5)});
  ChooseTool(ToolId::kEyeDropper);
  ClickAt(At(1).GetCenter());
  // The mask drops the top byte. Pure red comes out as 0x0000FF, so the packed colour holds red in
  // its lowest byte.
  EXPECT_EQ(At(2).GetAppearance().fillColor.GetPacked() & 0xFFFFFF, 0x0000FF);
}

TEST_F(ObjectCommandTest, FilesCopiedInAFileManagerAreOpenedAndTheirPathsAreNoLettering) {
  // Umlauts, a space and a percent sign are characters that a URL has to encode, so the path must
  // survive the way there and back.
  const std::string path = MakeTestFolder() + "/Grüße 100%.svg";
  ASSERT_TRUE(JOV_Path(path).WriteFile(
      "<svg width='1in' height='1in' viewBox='0 0 9 9'><path d='M0 0h9v9z'/></svg>", true));
  auto files = std::make_unique<QMimeData>();
  files->setUrls({QUrl::fromLocalFile(QString::fromStdString(path))});
  // The clipboard offers the path as text too. The URL has to win, or the path would be pasted as
  // lettering.
  files->setText(QString::fromStdString(path));
  // The clipboard takes ownership of the data, hence release().
  QApplication::clipboard()->setMimeData(files.release());
  ChooseMenuItem('past');
  ASSERT_EQ(Page().GetRoot().GetChildren().size(), 1u);
  EXPECT_EQ(AsText(&At(0)), nullptr);
  // The path fills the 9 units of the view box, which the file declares to be 1 inch wide.
  EXPECT_NEAR(At(0).GetSize().x, 1, 1e-3);
}

TEST_F(ObjectCommandTest, OldObjectsAreNotPastedForWhatAnotherProgramHasCopied) {
  Select({AddNamed("a", 1)});
  ChooseMenuItem('copy');
  auto foreign = std::make_unique<QMimeData>();
  // The editor still holds its own copy of a, but the system clipboard now has newer content that
  // it can't read, so nothing may be pasted.
  foreign->setData("application/x-unknown", "?");
  QApplication::clipboard()->setMimeData(foreign.release());
  ChooseMenuItem('past');
  EXPECT_EQ(Names(), "a;");
}

TEST_F(ObjectCommandTest, GroupingAndUngroupingChangeNeitherPlacesNorStacking) {
  AddNamed("a", 0);
  JOV_VektObject *b = AddNamed("b", 1), *c = AddNamed("c", 2);
  AddNamed("d", 3);
  Select({c, b});
  ChooseMenuItem('mObg');
  EXPECT_EQ(Names(), "a;b;c;d;");
  EXPECT_EQ(Selection().GetAt(0), &At(1));
  EXPECT_FALSE(ChooseMenuItem('mObg')) << "one object would only be wrapped";
  ChooseMenuItem('mOth');
  ChooseMenuItem('mObu');
  EXPECT_EQ(Names(), "a;b;c;d;");
  // 'mOth' mirrored the group about its centre at x = 2, taking b from 1 to 2. Ungrouping must
  // keep that place.
  EXPECT_THAT(At(1), LiesAt(2, 1, 1, 1));
  EXPECT_FALSE(ChooseMenuItem('mObu'));
  ChooseMenuItem('mOaf');
  EXPECT_EQ(Names(), "a;d;b;c;");

  ChooseMenuItem('mCPm');
  EXPECT_EQ(At(2).GetClipType(), JOV_VektObject::kClipPath);
  EXPECT_FALSE(ChooseMenuItem('mObu'));
  ChooseMenuItem('mCPr');
  const JOV_String step = History().GetUndoName();
  ChooseMenuItem('mObl');
  EXPECT_TRUE(At(2).IsLocked() && Selection().IsEmpty());
  // The undo name is unchanged, so locking has put no step of its own on top.
  EXPECT_EQ(History().GetUndoName(), step);
}

TEST_F(ObjectCommandTest, AnUngroupedTextLeavesItsLettersWhereTheyWere) {
  PasteTextAsObject(workspace, "A B");
  At(0).Rotate(30, 30, {1, 1});
  const JOV_VektObject& last = *At(0).GetChild(2);
  // Taken as values beforehand, because ungrouping may do away with the letter that last refers
  // to.
  const Point place = last.GetPosition(), size = last.GetSize();
  ChooseMenuItem('mObu');
  ASSERT_TRUE(At(0).IsLayer());
  // Child 2 was the B, with the space before it. Only the two visible letters become objects.
  ASSERT_EQ(At(0).GetChildren().size(), 2);
  JOV_VektObjectGroupText& letter = *AsText(At(0).GetChild(1));
  // Laying the letter out afresh would reveal a place that was merely carried over and not stored
  // in the new text.
  letter.Relayout();
  EXPECT_EQ(letter.GetText(), "B");
  EXPECT_THAT(letter, LiesAt(place.x, place.y, size.x, size.y));
  EXPECT_FALSE(ChooseMenuItem('mObu')) << "a letter would only be wrapped once more";
}

TEST_F(ObjectCommandTest, TheGroupThatATextBecomesIsNamedByIt) {
  PasteTextAsObject(workspace, "Blue moon");
  ASSERT_TRUE(ChooseMenuItem('mO2P'));
  EXPECT_EQ(At(0).GetName(), "Blue moon");
}

TEST_F(ObjectCommandTest, ALayerThatIsAllThatIsSelectedStandsForWhatIsInIt) {
  auto import = std::make_unique<JOV_VektObjectGroupFolder>();
  for (const double x : {0, 1, 2, 5}) import->AddChild(TestWorkspace::MakeBox(x, x, 1, 1));
  JOV_VektObject& layer = *Page().AddObject(std::move(import));
  MakeClipPath({layer.GetChild(0), layer.GetChild(1)});
  Select({&layer});
  // Releasing the clip path leaves a group behind, which is why ungrouping then works once and
  // restores four children.
  EXPECT_TRUE(ChooseMenuItem('mCPr'));
  EXPECT_FALSE(ChooseMenuItem('mCPr'));
  EXPECT_TRUE(ChooseMenuItem('mObu'));
  EXPECT_FALSE(ChooseMenuItem('mObu'));
  ASSERT_EQ(layer.GetChildren().size(), 4);

  ChooseMenuItem('sall');
  EXPECT_TRUE(ChooseMenuItem('mOlB'));
  const double bottom = Data().GetCutAreaOriented().bottom;
  // The layer spans 0 to 6, so it moves by bottom - 6 as a whole, and the box at 1 ends at bottom
  // - 5.
  EXPECT_THAT(*layer.GetChild(1), LiesAt(1, bottom - 5, 1, 1)) << "for the mat it is one thing";
  ChooseMenuItem('undV');
  ChooseMenuItem('mOlS');
  EXPECT_TRUE(ChooseMenuItem('mOlT'));
  ChooseMenuItem('mODs');
  EXPECT_TRUE(ChooseMenuItem('mODx'));
  // Against the selection the boxes count singly: their left edges 0 to 5 make three steps of 5 /
  // 3.
  EXPECT_THAT(*layer.GetChild(1), LiesAt(5 / 3.0, 0, 1, 1));

  // Beside other things it is one of them.
  AddBox(2, 3, 1, 1);
  ChooseMenuItem('sall');
  EXPECT_TRUE(ChooseMenuItem('mOlB'));
  EXPECT_TRUE(ChooseMenuItem('mOlR'));
  EXPECT_FALSE(ChooseMenuItem('mODx'));
  // Now the layer is one of two things, too few to distribute. It drops to y = 3 as a unit, and
  // its inner spacing of 5 / 3 stays.
  EXPECT_THAT(*layer.GetChild(1), LiesAt(5 / 3.0, 3, 1, 1));
  EXPECT_THAT(At(1), LiesAt(5, 3, 1, 1));

  // In a layer that is all that is selected, too.
  auto outer = std::make_unique<JOV_VektObjectGroupFolder>();
  // Ownership passes to the outer layer but the objects themselves stay put in memory, so the
  // reference layer remains usable below.
  for (auto& object : JOV_VektObject::RemoveFromParents({&layer, &At(1)}))
    outer->AddChild(std::move(object));
  const JOV_VektObject& box = *Page().AddObject(std::move(outer))->GetChild(1);
  ChooseMenuItem('sall');
  EXPECT_TRUE(ChooseMenuItem('mOlL'));
  EXPECT_FALSE(ChooseMenuItem('mODx'));
  EXPECT_THAT(*layer.GetChild(1), LiesAt(5 / 3.0, 3, 1, 1));
  EXPECT_THAT(box, LiesAt(0, 3, 1, 1));
}

TEST_F(ObjectCommandTest, OneThingIsAlignedToTheMat) {
  const JOV_Rect<double> area = Data().GetCutAreaOriented();
  // With a single object selected both references must give the same result, as it can't be
  // aligned to itself.
  for (const long reference : {'mOlP', 'mOlS'}) {
    ChooseMenuItem(reference);
    Select({AddBox(3, 2, 2, 1)});
    EXPECT_TRUE(ChooseMenuItem('mOlR'));
    EXPECT_THAT(Selection(), LiesAt(area.right - 2, 2, 2, 1));
    EXPECT_TRUE(ChooseMenuItem('mOlC'));
    EXPECT_THAT(Selection(), LiesAt(area.Center().x - 1, area.Center().y - 0.5, 2, 1));
    EXPECT_FALSE(ChooseMenuItem('mODl'));
  }
  // Stones on its outline take room, too.
  const JOV_VektRhinestoneSettings stones;
  JOV_VektObject* shape = AddBox(3, 2, 2, 1);
  shape->SetRhinestoneSettings(&stones);
  Select({shape});
  EXPECT_TRUE(ChooseMenuItem('mOlR'));
  // The output bounds count 96 to one unit of the cut area.
  EXPECT_NEAR(shape->GetOutputBounds().right / 96, area.right, 1e-6);
}

TEST_F(ObjectCommandTest, AligningDistributingAndFitting) {
  // Braces evaluate from left to right, so the boxes get indices 0, 1 and 2 as written.
  Select({AddBox(0, 1, 1, 1), AddBox(5, 2, 1, 1), AddBox(1, 3, 2, 2)});
  ChooseMenuItem('mODs');
  ChooseMenuItem('mODl');
  ChooseMenuItem('mOlB');
  EXPECT_THAT(At(0), LiesAt(0, 4, 1, 1));
  // The left edges 0, 1 and 5 become 0, 2.5 and 5. The lowest edge is 5, so the box of height 2
  // stays at y = 3.
  EXPECT_THAT(At(2), LiesAt(2.5, 3, 2, 2));
  ChooseMenuItem('mODp');
  ChooseMenuItem('mODx');
  EXPECT_THAT(At(2), LiesAt(5, 3, 2, 2));

  Data().SetOrientation(JOV_VektData::kHorizontal, false);
  Data().SetMaterialSizeRaw(8500, 12000);
  const JOV_Rect<double> area = Data().GetCutAreaOriented();
  ChooseMenuItem('mOtF');
  // In an area of 12 by 8.5 both sides come to 8.375, a square like each box and unlike the row
  // they formed. Height is the limit, with 0.0625 kept free above and below.
  EXPECT_THAT(Selection(), LiesAt(area.left + 0.0625, area.top + 0.0625, area.Width() - 3.625,
                                  area.Height() - 0.125));
}

TEST_F(ObjectCommandTest, NothingIsSpreadOverAnEmptyLayer) {
  JOV_VektObject* layer = Page().AddObject(std::make_unique<JOV_VektObjectGroupFolder>());
  Select({layer, AddBox(1, 6, 9, 1), AddBox(0, 0, 1, 1), AddBox(2, 0, 1, 1), AddBox(3, 0, 1, 1)});
  ChooseMenuItem('mODB');
  ChooseMenuItem('mODl');
  EXPECT_THAT(At(2), LiesAt(1, 0, 1, 1));
  // The spread runs over the wide box, 1 to 10, so the outer small boxes start at 1 and 9. The
  // empty layer has no extent to offer.
  EXPECT_THAT(At(4), LiesAt(9, 0, 1, 1));
}

TEST_F(ObjectCommandTest, TheDialogsPreviewAndOnlyOkKeeps) {
  Select({AddBox(1.00004, 1, 2, 1)});
  const std::string before = DescribePage(Page());
  RunDialog('mOtm', [] {});
  RunDialog(
      'mOtr',
      [this] {
        TypeInto('eOra', "90");
        ClickOn('bOra');
        ClickOn('bOra');
        // Two clicks still show one quarter turn about the centre (2.00004, 1.5). Were previews
        // added up, the box would be 2 by 1 again.
        EXPECT_THAT(At(0), LiesAt(1.50004, 0.5, 1, 2));
        Choose('mOrt', 1);
        TypeInto('eOrs', "0");
        Answer('ok  ');
        ClickOn('ok  ');  // refused, and stays open
        ClickOn('not!');
      },
      0);
  RunDialog(
      'mOts',
      [this] {
        TypeInto('eOsw', "4 in");
        ClickOn('bOsa');
        EXPECT_THAT(At(0), LiesAt(1.00004, 1, 4, 2));
        QApplication::activeModalWidget()->close();
      },
      0);
  RunDialog('mOts', [this] { TypeInto('eOsw', "0"); });
  RunDialog('mOts', [this] {
    TypeInto('eOsw', "20+5");
    ClickOn('ok  ');
    EXPECT_TRUE(QApplication::activeModalWidget()) << "it can't be read";
  });
  EXPECT_EQ(DescribePage(Page()), before);
  // Previews that were dropped must leave no trace in the history either.
  EXPECT_FALSE(History().CanUndo());

  RunDialog('mOtm', [this] {
    Choose('mOmt', 1);
    TypeInto('eOmx', "1 in");
    ClickOn('bOma');
    EXPECT_EQ(qobject_cast<QLineEdit*>(Find('eOmx', QApplication::activeModalWidget()))->text(),
              "25.400 mm");
  });
  // The preview button and OK together move the box by 1 inch once, not twice.
  EXPECT_THAT(At(0), LiesAt(2.00004, 1, 2, 1));
}

TEST_F(ObjectCommandTest, ScalingReachesEachObjectAndEveryPageInOneStep) {
  JOV_VektPage& other = Page();
  AddBox(2, 2, 4, 4);
  Data().AppendNewPage();
  Select({AddBox(1, 1, 1, 1), AddBox(3, 3, 2, 2)});
  RunDialog('mOts', [this] {
    Choose('mOst', 1);
    TypeInto('eOsh', "50");
    ClickOn('cInd');
    ClickOn('cAll');
  });
  // Each box keeps its own corner. Scaled as a whole from (1, 1), this one would have gone to 2.
  EXPECT_THAT(At(1), LiesAt(3, 3, 1, 1));
  EXPECT_THAT(other.GetRoot(), LiesAt(2, 2, 2, 2));
  // One undo must also restore the page that isn't shown.
  ChooseMenuItem('undV');
  EXPECT_THAT(other.GetRoot(), LiesAt(2, 2, 4, 4));
}

TEST_F(ObjectCommandTest, ScalingEachObjectByItselfReachesThoseOfAnImportOnEveryPage) {
  const auto import = [this] {
    auto layer = std::make_unique<JOV_VektObjectGroupFolder>();
    for (const double x : {1, 5}) layer->AddChild(TestWorkspace::MakeBox(x, x, 2, 2));
    return Page().AddObject(std::move(layer));
  };
  const JOV_VektObject* other = import();
  Data().AppendNewPage();
  const JOV_VektObject* layer = import();
  ChooseMenuItem('sall');
  RunDialog('mOts', [this] {
    Choose('mOst', 1);
    TypeInto('eOsh', "50");
    ClickOn('cInd');
    ClickOn('cAll');
  });
  // Taken as one thing, the layer would have drawn this box from 5 to 3.
  EXPECT_THAT(*layer->GetChild(1), LiesAt(5, 5, 1, 1));
  EXPECT_THAT(*other->GetChild(1), LiesAt(5, 5, 1, 1));
}

TEST_F(ObjectCommandTest, PathDetailsListTheOutline) {
  Select({AddBox(1, 1, 2, 1)});
  RunDialog('mNdt', [this] {
    auto* list = static_cast<QAbstractItemView*>(Find('lvFl', QApplication::activeModalWidget()));
    const auto row = [list](int index) { return list->model()->index(index, 0); };
    EXPECT_EQ(row(0).data().toString(), "M (1.0000, 1.0000)");
    // Row 0 is the starting point and four lines follow, the last leading back to it.
    EXPECT_EQ(row(4).data().toString(), "L (1.0000, 1.0000) close");
    list->setCurrentIndex(row(1));
  });
}

}  // namespace

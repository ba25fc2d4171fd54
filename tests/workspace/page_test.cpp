/*
 * Exercises pages of a design through a workspace that supplies the data, the current page and its
 * selection. Objects get one-letter names, so a whole tree can be set up, selected and compared as
 * a short string. The tests cover mat sizes and turning, restacking, layers, what locking and
 * hiding exclude, common properties, sizing, searching and guides. Many of them run several steps
 * on one page, so each step depends on the state that the one before has left.
 */
#include <gmock/gmock.h>

#include "document/current_cutter.h"
#include "document/objects/canvas_object.h"
#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/pages/object_search.h"
#include "geometry/plane.h"
#include "support/test_workspace.h"

namespace {

using Object = JOV_VektObject;
using Box = JOV_Rect<double>;
using Point = JOV_Point<double>;
using testing::ElementsAre;

// Names must be unique within a test, since SelectNamed adds every object that carries the letter.
// GetStacking writes a container before its contents and lower objects before higher ones:
// "PKabLcMd" is P holding K with a and b and L with c, followed by M with d.
class Pages : public testing::Test, public TestWorkspace {
 protected:
  /// Boxes named by the letters, from the bottom up.
  void AddNamed(std::string_view names) {
    for (const char name : names) AddBox(0, 0, 1, 1)->SetName(std::string(1, name));
  }
  void SelectNamed(std::string_view names) {
    Selection().Clear();
    for (const char name : names)
      Page().GetRoot().VisitTree([&](Object& object) {
        if (object.GetName().Std() == std::string(1, name)) Selection().Add(&object);
      });
  }
  std::string GetStacking() {
    std::string names;
    Page().GetRoot().VisitTree([&](const Object& object) { names += object.GetName().Std(); });
    return names;
  }
};

TEST_F(Pages, MatAndMaterialRefuseSizesOutOfRange) {
  EXPECT_TRUE(Data().SetMatSizeRaw(1000, 1200000));
  EXPECT_FALSE(Data().SetMatSizeRaw(999, 12000));
  EXPECT_FALSE(Data().SetMatSizeRaw(12000, 1200001));
  EXPECT_FALSE(Data().SetMatSize(std::nan(""), 1e300));
  // In doubles 1.005 times 1000 falls just short of 1005, so cutting off the fraction would give
  // 1004; the value has to be rounded.
  EXPECT_TRUE(Data().SetMatSize(1.005, 24));
  EXPECT_EQ(Data().GetMaterialSizeRaw(), JOV_Point<int64_t>(1005, 24000));
  // The material may not exceed the mat: 1006 is within the general limits but wider than the 1005
  // set above.
  EXPECT_FALSE(Data().SetMaterialSizeRaw(1006, 1000));
  EXPECT_FALSE(Data().SetZoom(100) || Data().SetZoom(0.01) || Data().SetZoom(std::nan("")));
}

TEST_F(Pages, ObjectsCutAreaAndOriginTurnWithTheMat) {
  struct Cutter : CurrentCutter {
    JOV_String GetName() const override { return "Test"; }
    // On the 12 by 24 mat these margins leave an area from (1, 2) to (12 - 8, 24 - 18) = (4, 6),
    // which is exactly the first box.
    Box GetMargins() const override { return {1, 2, 8, 18}; }
    int GetOriginConvention() const override { return 2; }
  } cutter;
  SetCurrentCutter(&cutter);
  Data().SetOrientation(JOV_VektData::kHorizontal, false);
  Data().SetMatSize(12, 24);
  Selection().Add(AddBox(1, 2, 3, 4));
  const Object& print = *AddBox(1, 2, 0.3, 0.4);
  auto shirt = std::make_unique<JOV_VektObjectCanvas>();
  // The second child is a tenth of the first, so on a shirt of 3 by 4 at (1, 2) it covers 0.3 by
  // 0.4 at the same corner, just like the separate box. Their centres part as soon as one of them
  // turns differently.
  for (const double side : {1.0, 0.1}) shirt->AddChild(MakeBox(0, 0, side, side));
  shirt->ApplySettings({.x = 1, .y = 2, .width = 3, .height = 4});
  Page().SetCanvasObject(std::move(shirt));
  const auto isOnTheShirt = [&] {
    const Object& pocket = *Page().GetCanvasObject()->GetChild(1);
    return IsNear(pocket.GetBounds().Center(), print.GetBounds().Center(), 1e-6);
  };
  EXPECT_TRUE(isOnTheShirt());
  EXPECT_EQ(Data().GetCutAreaOriented(), Selection().GetBoundsInUnits());
  EXPECT_EQ(Data().GetCutterOriginPoint(), Point(12, 24));

  Data().SetOrientation(JOV_VektData::kVertical, true);
  // The quarter turn takes (x, y) to (24 - y, x): y from 2 to 6 becomes x from 18 to 22, and x
  // from 1 to 4 becomes y.
  EXPECT_EQ(Selection().GetBoundsInUnits(), Box(18, 1, 22, 4));
  EXPECT_TRUE(isOnTheShirt());
  EXPECT_EQ(Data().GetCutAreaOriented(), Box(18, 1, 22, 4));
  EXPECT_EQ(Data().GetCutterOriginPoint(), Point(0, 12));
  Data().SetOrientation(JOV_VektData::kHorizontal, true);
  EXPECT_EQ(Selection().GetBoundsInUnits(), Box(1, 2, 4, 6));
  EXPECT_TRUE(isOnTheShirt());
  // The cutter is a local variable, so the pointer to it is withdrawn before it goes out of scope.
  SetCurrentCutter(nullptr);
}

TEST_F(Pages, TheirMarksTurnWithTheDesign) {
  Data().SetOrientation(JOV_VektData::kHorizontal, false);
  Data().SetMatSize(12, 24);
  using Area = JOV_VektRegistrationArea;
  // A rectangle holds margins, which move round by one side: the bottom 4 becomes the left one.
  // Corners hold positions, which turn as points do, (2, 6) becoming (24 - 6, 2) = (18, 2). They
  // are also renumbered, so that the old fourth corner comes first.
  for (const auto& [flat, upright] :
       {std::pair(Area{Area::kRectangle, {1, 2, 3, 4}}, Area{Area::kRectangle, {4, 1, 2, 3}}),
        {{Area::kCorners, {1, 2, 5, 7}, {1, 2}, {5, 3}, {4, 7}, {2, 6}, {0, 1, 6, 9}},
         {Area::kCorners, {17, 1, 22, 5}, {18, 2}, {22, 1}, {21, 5}, {17, 4}, {15, 0, 23, 6}}}}) {
    Page().GetRegistration() = flat;
    Data().SetOrientation(JOV_VektData::kVertical, true);
    EXPECT_EQ(Page().GetRegistration(), upright);
    Data().SetOrientation(JOV_VektData::kHorizontal, true);
    EXPECT_EQ(Page().GetRegistration(), flat);
  }
}

TEST_F(Pages, AreMovedDeletedAndCloned) {
  Data().AppendNewPage();
  Data().AppendNewPage();
  // The target counts places before the move: page 1 lands in front of what was at 2, giving the
  // order 2, 1, 3.
  EXPECT_TRUE(Data().MovePage(0, 2));
  EXPECT_EQ(Data().GetPage(1)->GetName(), "Page 1");
  Selection().Add(AddBox(0, 0, 1, 1));
  const auto copy = Data().Clone();
  EXPECT_EQ(copy->GetCurrentPage()->GetPageId(), Page().GetPageId());
  EXPECT_EQ(copy->GetCurrentPage()->GetSelection().GetIds(), Selection().GetIds());

  // Page 3 is current and goes first, then its neighbours. Deleting the last page left creates a
  // new one, and its number goes on to 4 instead of starting over.
  for (const char* next : {"Page 1", "Page 2", "Page 4"}) {
    EXPECT_TRUE(Data().DeletePage(&Page()));
    EXPECT_EQ(Page().GetName(), next);
  }
}

TEST_F(Pages, RestackingKeepsTheOrderOfWhatIsSelected) {
  // The selection is given out of order on purpose, as in "ca", yet a stays below c. Moving "abe"
  // forward takes a and b past c while e, already on top, stays; "de" has no room at all and
  // nothing changes.
  const std::tuple<void (JOV_VektPage::*)(), const char*, const char*> cases[] = {
      {&JOV_VektPage::BringSelectionToFront, "ca", "bdeac"},
      {&JOV_VektPage::BringSelectionForward, "abe", "cabde"},
      {&JOV_VektPage::BringSelectionForward, "de", "abcde"},
      {&JOV_VektPage::SendSelectionBackward, "dca", "acdbe"},
      {&JOV_VektPage::SendSelectionToBack, "ce", "ceabd"}};
  for (const auto& [restack, selected, expected] : cases) {
    Page().RemoveAllObjects();
    AddNamed("abcde");
    SelectNamed(selected);
    (Page().*restack)();
    EXPECT_EQ(GetStacking(), expected);
  }
}

TEST_F(Pages, AnImportThatIsSelectedWholeIsRestackedWithItsLayerAndAProjectWithAllItsImports) {
  AddNamed("abcd");
  // K and L have to exist before P, which takes both of them in.
  for (const auto& [name, content, label] : {std::tuple("K", "ab", "two.svg"),
                                             {"L", "c", "one.svg"},
                                             {"P", "KL", "card.mlu5"},
                                             {"M", "d", ""}}) {
    Object* layer = Page().AddObject(std::make_unique<JOV_VektObjectGroupFolder>());
    layer->SetName(name);
    layer->SetLabel(label);
    SelectNamed(content);
    Page().MoveSelectionInto(layer);
  }
  ASSERT_EQ(GetStacking(), "PKabLcMd");
  // These steps build on each other. Selecting a and b covers all of K, so K moves, but only
  // within P; a alone moves inside K. With a, b and c the whole project P is covered and passes M.
  // M has no label and so is no import: d moves by itself and, being alone there, changes nothing.
  const std::tuple<void (JOV_VektPage::*)(), const char*, const char*> steps[] = {
      {&JOV_VektPage::BringSelectionToFront, "ab", "PLcKabMd"},
      {&JOV_VektPage::BringSelectionForward, "c", "PKabLcMd"},
      {&JOV_VektPage::BringSelectionForward, "a", "PKbaLcMd"},
      {&JOV_VektPage::SendSelectionToBack, "a", "PKabLcMd"},
      {&JOV_VektPage::BringSelectionToFront, "abc", "MdPKabLc"},
      {&JOV_VektPage::BringSelectionToFront, "d", "MdPKabLc"}};
  for (const auto& [restack, selected, expected] : steps) {
    SelectNamed(selected);
    (Page().*restack)();
    EXPECT_EQ(GetStacking(), expected);
  }
}

TEST_F(Pages, LayersTakeTheSelectionButNotThemselvesAndGoWhenEmptied) {
  AddNamed("abc");
  Object* layer = Page().AddObject(std::make_unique<JOV_VektObjectGroupFolder>());
  layer->SetName("L");
  SelectNamed("bLa");
  // The layer is part of the selection but cannot go into itself and is skipped. The others arrive
  // in tree order, a before b, though b was selected first.
  EXPECT_TRUE(Page().MoveSelectionInto(layer));
  EXPECT_EQ(GetStacking(), "cLab");

  SelectNamed("b");
  // 0 steps downwards and 1 upwards. The step also selects what it finds, so the deletion below
  // removes a, not b.
  EXPECT_EQ(Page().SelectNextObject(0)->GetName(), "a");
  Page().DeleteSelection();
  SelectNamed("b");
  // Going up from the topmost object wraps round to the lowest.
  EXPECT_EQ(Page().SelectNextObject(1)->GetName(), "c");
  SelectNamed("b");
  Page().DeleteSelection();
  // Deleting b empties L, and the layer disappears with it.
  EXPECT_EQ(GetStacking(), "c");
}

TEST_F(Pages, WithNothingSelectedTheTopmostObjectThatCanBeIsNext) {
  Object* wanted = AddBox(0, 0, 1, 1);
  AddBox(0, 0, 1, 1)->SetLocked(true);
  AddBox(0, 0, 1, 1)->SetVisible(false);
  EXPECT_EQ(Page().SelectNextObject(1), wanted);
  EXPECT_THAT(Selection().GetObjects(), ElementsAre(wanted));
}

TEST_F(Pages, TheSelectionHoldsNoObjectTwiceAndFollowsTheTree) {
  Object* group = Page().AddObject(std::make_unique<JOV_VektObjectGroup>());
  Object *a = group->AddChild(MakeBox(0, 0, 1, 1)), *b = group->AddChild(MakeBox(2, 0, 1, 1));
  Object* locked = AddBox(4, 0, 1, 1);
  locked->SetLocked(true);
  // The locked box and the null pointer are dropped, and a and b are covered by their group, even
  // though a comes before it in the list.
  Selection().Select({a, locked, group, b, nullptr});
  EXPECT_THAT(Selection().GetObjects(), ElementsAre(group));
  // With true, Add toggles. Here a was selected through its group, so taking it out breaks the
  // group up into what remains, b.
  Selection().Add(a, true);
  EXPECT_THAT(Selection().GetObjects(), ElementsAre(b));
  EXPECT_TRUE(b->IsSelected() && !a->IsSelected() && !group->IsSelected());

  JOV_VektSelection detached;
  detached.Select({a, b});
  detached.Remove(b);
  // A selection that belongs to no page must not alter the marks on the objects, so b still counts
  // as selected after being removed there.
  EXPECT_TRUE(b->IsSelected() && !a->IsSelected());

  // The page's selection moves over to the replacement, and empties when the group is deleted;
  // otherwise it would hold pointers to dead objects.
  group->ReplaceChild(b, b->Clone(true));
  EXPECT_THAT(Selection().GetObjects(), ElementsAre(group->GetChild(1)));
  Page().GetRoot().DeleteChild(group);
  EXPECT_TRUE(Selection().IsEmpty());
}

TEST_F(Pages, SelectAllPassesOverLayersInWhichAllThatIsSeenIsLocked) {
  AddNamed("abcdefgh");
  for (const auto& [name, content] :
       {std::pair("T", "ab"), {"P", "cd"}, {"N", "e"}, {"L", "N"}, {"E", ""}, {"H", "h"}}) {
    Object* layer = Page().AddObject(std::make_unique<JOV_VektObjectGroupFolder>());
    layer->SetName(name);
    SelectNamed(content);
    Page().MoveSelectionInto(layer);
  }
  const auto selectAll = [this] {
    Page().SelectAll();
    std::string names;
    for (const Object* object : Selection().GetObjects()) names += object->GetName().Std();
    return names;
  };
  const auto change = [this](std::string_view names, void (Object::*set)(bool), bool value) {
    SelectNamed(names);
    Selection().Set(set, value);
  };
  // Layers are selected as one object, so their contents do not appear, and the list runs from the
  // top down.
  EXPECT_EQ(selectAll(), "HELPTgf");
  change("ace", &Object::SetLocked, true);
  change("bfh", &Object::SetVisible, false);
  // In T only the locked a is visible, and in L the nested e is locked, so both are passed over. P
  // still has the free d. H and the empty E contain nothing locked and are taken, while f is
  // hidden itself.
  EXPECT_EQ(selectAll(), "HEPg") << "without templates, and with a colour that is hidden";
  Page().DeleteSelection();
  // The selected P outlives the deletion because its locked c stays; only d goes from it.
  EXPECT_EQ(GetStacking(), "fTabPcLNe");
}

TEST_F(Pages, WhatIsLockedOrHiddenInAGroupKeepsItsLookAndWhatIsLockedStays) {
  AddNamed("abcd");
  const JOV_Color red(255, 0, 0), green(0, 255, 0);
  for (const auto& object : Page().GetRoot().GetChildren()) object->SetFillColor(green);
  Object* layer = Page().AddObject(std::make_unique<JOV_VektObjectGroupFolder>());
  layer->SetName("L");
  Object* group = layer->AddChild(std::make_unique<JOV_VektObjectGroup>());
  group->SetName("G");
  SelectNamed("ab");
  Page().MoveSelectionInto(group);
  SelectNamed("cd");
  Page().MoveSelectionInto(layer);
  SelectNamed("b");
  Selection().Set(&Object::SetVisible, false);
  SelectNamed("ac");
  Selection().Set(&Object::SetLocked, true);

  const auto countRed = [&](Object& in) {
    int count = 0;
    in.VisitLeaves([&](const Object& leaf) { count += leaf.GetAppearance().fillColor == red; });
    return count;
  };
  SelectNamed("L");
  Selection().Set(&Object::SetFillColor, red);
  // Only d turns red: a and c are locked and b is hidden. The common colour asked for next leaves
  // those three out as well, or green would make it mixed.
  EXPECT_EQ(countRed(*layer), 1);
  JOV_Color color;
  EXPECT_EQ(layer->GetFillColor(color), Common::kSame);
  EXPECT_EQ(color, red);
  group->SetVisible(false);
  group->SetFillColor(red);
  // The group is hidden itself now, so being hidden no longer protects what is in it, while being
  // locked still does.
  EXPECT_EQ(countRed(*group), 1) << "all that is hidden, when that itself was chosen";

  Page().DeleteSelection();
  // Deleting takes the hidden b along with d. The locked a and c remain, and so do the containers
  // that hold them.
  EXPECT_EQ(GetStacking(), "LcGa") << "no ghosts stay behind";
}

TEST_F(Pages, TheSelectionTellsWhatItsObjectsHaveInCommon) {
  FillType type = FillType::kNone;
  EXPECT_EQ(Selection().GetCommon(&Object::GetFillType, type), Common::kNone);
  Object *a = AddBox(0, 0, 1, 1), *b = AddBox(2, 0, 1, 1);
  Page().SelectAll();
  Selection().Set(&Object::SetFillType, FillType::kNone);
  EXPECT_EQ(Selection().GetCommon(&Object::GetFillType, type), Common::kSame);
  a->SetFillType(FillType::kColor);
  EXPECT_EQ(Selection().GetCommon(&Object::GetFillType, type), Common::kMixed);
  EXPECT_EQ(type, FillType::kMixed);
  // Drops the objects whose value differs from the one given, which leaves b.
  Selection().KeepSame(&Object::GetFillType, FillType::kNone);
  EXPECT_THAT(Selection().GetObjects(), ElementsAre(b));
  EXPECT_FALSE(a->IsSelected());
}

TEST_F(Pages, TheSelectionIsSizedAlignedAndDistributed) {
  Object *a = AddBox(1, 1, 1, 1), *b = AddBox(2, 1, 2, 1), *c = AddBox(4, 2, 1, 1);
  Page().SelectAll();
  using S = JOV_VektSelection;
  // The boxes are 1, 2 and 1 wide in a span of 10, so the outer two sit at 0 and 9. Even left
  // edges put b at 4.5; even centres (0.5, 5, 9.5) at 4; even right edges (1, 5.5, 10) at 3.5. For
  // even gaps, the remaining 6 splits into 3 and 3, which gives 4 again.
  for (const auto& [edge, middle] : {std::pair(S::kStart, 4.5), std::pair(S::kCenter, 4.0),
                                     std::pair(S::kEnd, 3.5), std::pair(S::kSpace, 4.0)}) {
    Selection().Distribute(S::kHorizontal, edge, {0, 0, 10, 10});
    EXPECT_NEAR(a->GetPosition().x, 0, 1e-9);
    EXPECT_NEAR(b->GetPosition().x, middle, 1e-9);
    EXPECT_NEAR(c->GetPosition().x, 9, 1e-9);
  }
  Selection().Align(S::kVertical, S::kCenter, {0, 0, 10, 10});
  // The row measures 10 by 1. Only the height changes, by a factor of 3, and with proportions kept
  // the width follows to 30; the second flag scales the outline along.
  EXPECT_TRUE(Selection().SetSize(true, true, 10, 3));
  EXPECT_NEAR(Selection().GetSize().x, 30, 1e-9);
  EXPECT_NEAR(Selection().GetPosition().y, 4.5, 1e-9);
  EXPECT_EQ(a->GetAppearance().strokeWidth, 3);
  EXPECT_FALSE(Selection().SetSize(false, false, 0, 3));
}

TEST_F(Pages, AShapeWithAShadowGetsTheSizeThatIsAsked) {
  Object* box = AddBox(1, 1, 2, 1);
  box->SetStyle(ObjectStyle::kShadow);
  Selection().Add(box);
  const JOV_Point<double> corner = Selection().GetPosition();
  EXPECT_TRUE(Selection().SetSize(true, false, 18, Selection().GetSize().y));
  EXPECT_NEAR(Selection().GetSize().x, 18, 0.002);
  // The shadow adds a fixed 0.1 that does not scale: the shape itself becomes 17.9 wide and half
  // as high, and 0.1 is added to each.
  EXPECT_NEAR(Selection().GetSize().y, 17.9 / 2 + 0.1, 0.002);
  EXPECT_TRUE(Selection().SetSize(false, false, 1, 3));
  EXPECT_NEAR(Selection().GetSize().x, 1, 0.002);
  EXPECT_NEAR(Selection().GetSize().y, 3, 0.002);
  EXPECT_NEAR(Selection().GetPosition().x, corner.x, 0.002);
  EXPECT_TRUE(Selection().SetSize(false, false, 0.05, 3)) << "less than the shadow alone";
  // No shape can make the total 0.05 when the shadow takes 0.1, so the call succeeds with a size
  // as small as it gets.
  EXPECT_LT(Selection().GetSize().x, 0.2);
}

TEST_F(Pages, SearchesFindWhatCanBePickedFromTheTop) {
  Object* lower = AddBox(1, 1, 2, 2);
  Object* layer = Page().AddObject(std::make_unique<JOV_VektObjectGroupFolder>());
  Object* upper = layer->AddChild(MakeBox(2, 2, 2, 2));
  AddBox(0, 0, 9, 9)->SetVisible(false);
  Object& root = Page().GetRoot();
  EXPECT_EQ(FindTopmostAt(root, &Selection(), {2.5, 2.5}, 0.01), upper);
  upper->SetFillType(FillType::kNone);
  // Without a fill the upper box is hit on its outline only, so its middle lets the filled lower
  // one through. Adding kSearchFill makes the inside count anyway.
  EXPECT_EQ(FindTopmostAt(root, nullptr, {2.5, 2.5}, 0.01, kSearchOutline), lower);
  EXPECT_EQ(FindTopmostAt(root, nullptr, {2.5, 2.5}, 0.01, kSearchOutline | kSearchFill), upper);
  // The first search put the upper box into the selection, so toggling at the same point takes it
  // out.
  FindTopmostAt(root, &Selection(), {2.5, 2.5}, 0.01, kSearchToggle);
  EXPECT_TRUE(Selection().IsEmpty());

  // The corners may come in reverse order. The lower box ends at 3 and lies wholly inside; the
  // upper one reaches 4 and counts only when touching is enough.
  EXPECT_EQ(SelectInRect(root, nullptr, {3.5, 3.5, 0, 0}), 1);
  EXPECT_EQ(SelectInBox(root, nullptr, {0, 0, 3.5, 3.5}, kSearchTouched), 2);
  EXPECT_EQ(SelectAlongLine(root, nullptr, {1.2, 1.2}, {1.4, 1.3}), 1);
  // This diagonal passes the corner at (1, 1) without touching the box, although the line's
  // bounding rectangle overlaps it.
  EXPECT_EQ(SelectAlongLine(root, nullptr, {0, 1.5}, {1.5, 0}), 0);
  layer->SetLocked(true);
  EXPECT_EQ(FindTopmostAt(root, nullptr, {2.5, 2.5}, 0.01), lower);
  upper->SetLocked(false);
  EXPECT_EQ(SelectInRect(root, nullptr, {3.5, 3.5, 0, 0}), 1) << "it can be picked on its own";
}

TEST_F(Pages, GuidesAreFoundWithinTwoPixelsUnlessLocked) {
  JOV_VektGuidelineList& guides = Page().GetGuides();
  const JOV_VektGuideline* guide = guides.Add({.y = 1});
  // A second guide of the same kind at the same place is refused, even if its lock differs; a
  // vertical one with the same number is no duplicate.
  EXPECT_FALSE(guides.Add({.y = 1, .locked = true}));
  EXPECT_TRUE(guides.Add({.kind = JOV_VektGuideline::kVertical, .y = 1}));
  // The reach here is 0.01, limit included. In doubles 1.01 - 1 comes out slightly above 0.01, so
  // a bare comparison could miss the guide.
  EXPECT_EQ(guides.FindHorizontalAt(1.01, 2), guide);
  EXPECT_FALSE(guides.FindHorizontalAt(1.011, 2));
  guides.SetAllLocked(true);
  EXPECT_FALSE(guides.FindHorizontalAt(1, 2));
}

}  // namespace

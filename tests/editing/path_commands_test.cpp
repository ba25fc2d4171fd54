/*
 * Builds small drawings on a test page, runs path commands on the selection by their
 * four-character codes and checks what then stands on the page. The fixture adds helpers for
 * selecting lines and collecting outlines to the test workspace; the tests reach the result
 * through the page's root and look at the order, identity and nodes of the objects. Undo and redo
 * serve as a further check: a change has to be one step, and a command without work has to leave
 * none. Boxes are given in inches, points of lines and paths in document units, 96 to the inch.
 */
#include <gtest/gtest.h>

#include "document/attachments/settings.h"
#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/paths/path_polygons.h"
#include "document/text/text_on_path.h"
#include "support/test_workspace.h"
#include "workspace/apply.h"
#include "workspace/tables/command_table.h"

namespace {

struct PathCommands : testing::Test, TestWorkspace {
  using TestWorkspace::Run;

  JOV_VektObject& Root() { return Page().GetRoot(); }
  // Adds an open line and selects it beside what is selected already, so two calls give a
  // selection of two. The page owns the object.
  JOV_VektObject* SelectLine(const Polygon& points) {
    auto line = std::make_unique<JOV_VektObjectShape>();
    AddPolygon(line->GetOwnPaths(), points, false);
    JOV_VektObject* added = Page().AddObject(std::move(line));
    Selection().Add(added);
    return added;
  }
  /// All nodes of the page, shape by shape.
  std::vector<Polygons> Outlines() {
    // A leaf gets its entry even if it puts out no path, so the size of the result is the number
    // of leaves. Comparing two results compares geometry alone; a changed colour or name goes
    // unnoticed.
    std::vector<Polygons> outlines;
    Root().VisitLeaves([&](const JOV_VektObject& leaf) {
      outlines.emplace_back();
      leaf.VisitOutputPaths(
          [&](const auto& path) { outlines.back().push_back(PathToPolyline(path)); });
    });
    return outlines;
  }
};

TEST_F(PathCommands, WeldLeavesOneSelectedShape) {
  Selection().Add(AddBox(1, 1, 2, 2));
  // A single shape has nothing to be welded with, so the command refuses.
  EXPECT_FALSE(Run('mNun'));
  Selection().Add(AddBox(2, 2, 2, 2));
  ASSERT_TRUE(Run('mNun'));
  ASSERT_EQ(Selection().GetCount(), 1u);
  EXPECT_EQ(Selection().GetObjects()[0]->GetName(), "<Union>");
  // Squares from 1 to 3 and from 2 to 4 inches overlap at a corner, which gives an outline with
  // eight corners; the count is one more than that.
  EXPECT_EQ(Root().GetNodeCount(), 9u);
}

TEST_F(PathCommands, NamesOnTagsAreWeldedAndMergedWhereTheyAreSeen) {
  for (const long command : {'mNun', 'mOmg'})
    for (const bool hasHeart : {false, true}) {
      Root().DeleteAllChildren();
      std::vector<JOV_VektObject*> names;
      for (const double x : {1, 4}) {
        AddBox(x, 1, 2, 2);
        names.push_back(AddBox(x + 0.5, 1.5, 1, 1));
      }
      // On one name: nowhere would all be seen.
      if (hasHeart) AddBox(1.7, 1.7, 0.5, 0.5)->MoveToIndex(2);
      Selection().Select(names);
      ASSERT_TRUE(Run(command));
      // The names go and the result stands above what remains: two tags give index 2, two tags and
      // the heart give 3. Any lower place would put a tag over part of it.
      EXPECT_EQ(Selection().GetObjects()[0]->GetIndexInParent(), hasHeart ? 3 : 2);
    }
}

TEST_F(PathCommands, AnOutlineThatIsFilledAfterWeldingCoversNothing) {
  AddBox(1, 1, 2, 2)->SetFillType(FillType::kColor);
  AddBox(1.5, 1.5, 1, 1)->SetFillType(FillType::kColor);
  AddBox(1, 1, 2, 2)->SetFillType(FillType::kNone);
  Selection().Select({Root().GetChild(2), Root().GetChild(0)});
  ASSERT_TRUE(Run('mNun'));
  // The outline was topmost, yet the weld takes the lowest place of the two: at the outline's, a
  // filled weld would hide the small box.
  EXPECT_EQ(Selection().GetObjects()[0]->GetIndexInParent(), 0);
}

TEST_F(PathCommands, WeldLeavesAShapeInItsLayerAndWritingInSight) {
  JOV_VektObject* layer = Page().AddObject(std::make_unique<JOV_VektObjectGroupFolder>());
  JOV_VektObject* card = layer->AddChild(MakeBox(1, 1, 2, 2));
  JOV_VektObject* writing = layer->AddChild(MakeBox(1.5, 1.5, 1, 1));
  writing->SetFillType(FillType::kNone);
  writing->SetCutDrawType(CutDrawType::kDraw);
  for (const bool isNewFirst : {true, false}) {
    JOV_VektObject* added = AddBox(2, 2, 2, 2);
    // The new box stands on the page, outside the layer. The weld has to end up in the layer
    // whether that box is selected first or last.
    Selection().Select(isNewFirst ? JOV_VektSelection::Objects{added, writing, card}
                                  : JOV_VektSelection::Objects{writing, card, added});
    ASSERT_TRUE(Run('mNun'));
    ASSERT_EQ(Root().GetChildren().size(), 1u);
    ASSERT_EQ(layer->GetChildren().size(), 2u);
    // The same pointer: the writing was selected too, but it is drawn and not cut, so it is
    // neither welded nor replaced and stays above the card.
    EXPECT_EQ(layer->GetChild(1), writing);
    // The weld took the card's place, so the next round has to go on with the new object.
    card = layer->GetChild(0);
  }
}

TEST_F(PathCommands, AllStaysSelectedWhenOnlyAPartIsReplaced) {
  JOV_VektObject *plain = AddBox(1, 1, 1, 1), *stroked = AddBox(2, 1, 1, 1);
  JOV_VektObject* group = Page().AddObject(std::make_unique<JOV_VektObjectGroup>());
  for (const double x : {3, 4}) group->AddChild(MakeBox(x, 1, 1, 1));
  // One loose box and one child of the group lose their strokes, which leaves one object to
  // replace on the page and one inside the group.
  for (JOV_VektObject* object : {plain, group->GetChildren()[1].get()})
    object->SetStrokeType(StrokeType::kNone);
  Selection().Select({plain, stroked, group});
  ASSERT_TRUE(Run('mN2p'));
  EXPECT_EQ(Selection().GetCount(), 3u);
  EXPECT_TRUE(Selection().Contains(plain));
  // Only a child of the group is exchanged, so the group stays the same object, while the stroked
  // box gives way to a new one that keeps the count at three.
  EXPECT_TRUE(Selection().Contains(group));
  EXPECT_FALSE(Selection().Contains(stroked));
}

TEST_F(PathCommands, ATextKeepsItsLineWhateverIsMadeOfThat) {
  JOV_VektObject* line = SelectLine({{0, 0}, {200, 50}, {400, 0}});
  const int64_t lineId = line->GetObjectId();
  const int64_t pairId = JOV_VektObjectGroupPath::CreateAround(*line, {})->GetObjectId();
  // Looked up by id each time, as a change may put another object in the pair's place.
  const auto getPair = [&] {
    return static_cast<JOV_VektObjectGroupPath*>(Page().FindObjectById(pairId));
  };
  getPair()->GetTextChild()->InsertText("Hi", {});
  const auto isWhole = [&] { return getPair() && getPair()->GetPathChild(); };

  line->GetOwnPaths().GetPath(0)->SelectNode(1, true);
  Selection().Select({line});
  ASSERT_TRUE(Run('mNsp'));
  ASSERT_TRUE(isWhole());
  // The pair with its line, and the two halves of the line split at its middle node.
  EXPECT_EQ(Root().GetChildren().size(), 3u);

  // As a worker answers, whose copy of the line knows of no text.
  ObjectChange weld;
  weld.Replace(*Root().GetChild(1), Root().GetChild(1)->Clone());
  // Deletes the very line the text runs on and adds a copy of it elsewhere. The pair must still
  // have its line, under the same id.
  weld.Delete(*line);
  weld.Add(ObjectChange::kAboveSource, line, line->Clone());
  ASSERT_TRUE(Apply(workspace, 4017, std::move(weld)));
  ASSERT_TRUE(isWhole());
  EXPECT_EQ(getPair()->GetPathChild()->GetObjectId(), lineId);

  ObjectChange simplify;
  // The replacement is one of the halves, which has two nodes where the line had three. Finding
  // two in the pair shows that the change reached the line inside it.
  simplify.Replace(*line, Root().GetChild(2)->Clone());
  ASSERT_TRUE(Apply(workspace, 4017, std::move(simplify)));
  ASSERT_TRUE(isWhole());
  EXPECT_EQ(getPair()->GetPathChild()->GetNodeCount(), 2u);
}

TEST_F(PathCommands, TheNodesOfAShadowChangeTheirKindToo) {
  JOV_VektObject* box = AddBox(1, 1, 2, 2);
  box->SetStyle(ObjectStyle::kShadow);
  Selection().Add(box);
  box->GetPathList().GetPath(0)->SelectNode(0, true);
  ASSERT_TRUE(Run('mN2E'));
  EXPECT_EQ(Root().GetChild(0)->GetPathList().GetPath(0)->GetNodes()[0].m_nKind,
            JOV_VektPoint::kSymmetric);
  EXPECT_TRUE(Undo());
  // The style and the selected node were set on the object directly, which records no step, so a
  // single undo empties the history.
  EXPECT_FALSE(Undo());
}

TEST_F(PathCommands, EachIsOneStepThatUndoesAndRedoes) {
  const JOV_VektPierceData pierce;
  const JOV_VektLatticeSettings lattice;
  for (const long code : {'mNun', 'mNin', 'mNex', 'mNab', 'mNba', 'mNrv', 'mNcl', 'mNjn', 'mNsp',
                          'mN2p', 'mN2S', 'mO2P', 'mObb', 'mOmg', 'mOrx'}) {
    // The code's four bytes, highest first, spell the command in a failure message. The extra
    // parentheses keep the macro from splitting its argument at the commas in the braces.
    SCOPED_TRACE((std::string{char(code >> 24), char(code >> 16), char(code >> 8), char(code)}));
    workspace.NewDocument();
    const bool wantsLines = code == 'mNcl' || code == 'mNjn' || code == 'mNsp' || code == 'mN2S';
    for (const double x : {0.0, 100.0}) {
      if (wantsLines) {
        // The lines run from 0 to 100 and from 100 to 200, so they touch at one end and can be
        // joined; the selected middle node is where a split can cut.
        SelectLine({{x, 0}, {x + 50, 50}, {x + 100, 0}})
            ->GetOwnPaths()
            .GetPath(0)
            ->SelectNode(1, true);
        continue;
      }
      // The boxes begin at 1 and 2 inches and overlap by one. The square of ten units lies inside
      // its box: 120 to 130 within 96 to 288, and 220 to 230 within 192 to 384.
      JOV_VektObject* box = AddBox(1 + x / 100, 1, 2, 2);
      box->GetOwnPaths().AddRect({x + 120, 120, x + 130, 130});
      if (code == 'mOrx') box->SetPierceSettings(&pierce);
      if (code == 'mO2P') box->SetLatticeSettings(&lattice);
      Selection().Add(box);
    }
    const auto before = Outlines();
    ASSERT_TRUE(Run(code));
    EXPECT_FALSE(Root().HasAttachments());
    const auto after = Outlines();
    // Outlines are taken from what is put out, the lattice included. Turning the lattice into
    // plain paths therefore has to look the same before and after, unlike the other commands.
    EXPECT_EQ(after == before, code == 'mO2P');
    ASSERT_TRUE(Undo());
    EXPECT_EQ(Outlines(), before);
    EXPECT_FALSE(Undo());
    ASSERT_TRUE(Redo());
    EXPECT_EQ(Outlines(), after);
  }
}

TEST_F(PathCommands, UnjoinLeavesSingleSegmentsThatJoinPutsTogetherAgain) {
  JOV_VektObject* box = AddBox(1, 1, 2, 2);
  box->GetOwnPaths().AddOval({400, 100, 500, 200});
  box->SetStrokeType(StrokeType::kNone);
  Selection().Add(box);
  const size_t nodes = box->GetNodeCount();
  ASSERT_TRUE(Run('mNuj'));
  EXPECT_EQ(Root().GetPathCount(), 8u);
  // An open segment has no inside for a fill to show, so the pieces need a stroke although the box
  // had none.
  EXPECT_TRUE(Root().GetChild(0)->HasStroke());
  const int64_t id = Root().GetChild(0)->GetObjectId();
  Run('mNuj');
  // The four sides and four curves are single segments already; the unchanged id shows that the
  // second run replaced nothing.
  EXPECT_EQ(Root().GetChild(0)->GetObjectId(), id);
  ASSERT_TRUE(Run('mNjn'));
  ASSERT_EQ(Root().GetPathCount(), 2u);
  EXPECT_EQ(Root().GetNodeCount(), nodes);
  EXPECT_TRUE(Root().GetChild(0)->GetOwnPaths().GetPath(1)->IsClosed());
}

TEST_F(PathCommands, UnjoinOpensTheOneOutlineOfWhatIsMarkedToBeWelded) {
  for (const double at : {1.0, 1.5, 4.0}) {
    JOV_VektObject* box = AddBox(at, at, 1, 1);
    // The boxes at 1 and 1.5 are marked and overlap by half an inch. Their common outline has
    // eight sides, and the unmarked box at 4 adds its own four.
    box->SetWeld(at < 4);
    Selection().Add(box);
  }
  ASSERT_TRUE(Run('mNuj'));
  EXPECT_EQ(Root().GetPathCount(), 8u + 4u) << "no line where two overlap";
  ASSERT_TRUE(Undo());
  EXPECT_EQ(Root().GetPathCount(), 3u);
  EXPECT_FALSE(Undo());
}

TEST_F(PathCommands, SplitFindsTheNodesWhereverTheyAre) {
  // Two that are welded, the group of another one, and one without selected nodes.
  for (const double at : {1.0, 1.5, 4.0, 6.0}) {
    JOV_VektObject* box = AddBox(at, at, 1, 1);
    box->SetWeld(at < 4);
    if (at < 6) box->GetOwnPaths().GetPath(0)->SelectNode(1, true);
  }
  auto group = std::make_unique<JOV_VektObjectGroup>();
  // Child 2 is the box at 4. In the group its selected node lies a level deeper, where the command
  // has to find it too.
  group->AddChild(Root().GetChild(2)->RemoveFromParent());
  Page().AddObject(std::move(group));
  Page().SelectAll();
  ASSERT_TRUE(Run('mNsp'));
  double length = 0;
  Root().VisitLeaves([&length](const JOV_VektObject& leaf) {
    leaf.VisitOutputPaths([&length](const JOV_VektPath& path) { length += path.GetLength(); });
  });
  // Two unit squares shifted by half an inch share an outline of 6 inches, and the other two boxes
  // have 4 each: 14 inches, or 1344 units. Splitting may neither add nor lose length.
  EXPECT_NEAR(length, (6 + 4 + 4) * 96, 1) << "no line where two overlap";
  EXPECT_EQ(Outlines().size(), 2u + 2u + 1u);
  ASSERT_TRUE(Undo());
  EXPECT_EQ(Root().GetPathCount(), 4u);
}

TEST_F(PathCommands, CloseLeavesAStraightLineAlone) {
  SelectLine({{0, 0}, {50, 50}, {100, 100}});
  // Passes if the command refuses and also if it runs without making a step; only a step that can
  // be undone fails.
  EXPECT_FALSE(Run('mNcl') && Undo());
  // This line has a corner. It joins the straight one in the selection, so a single run meets both
  // cases.
  SelectLine({{0, 0}, {50, 0}, {100, 100}});
  ASSERT_TRUE(Run('mNcl'));
  EXPECT_TRUE(Root().GetChild(1)->GetOwnPaths().GetPath(0)->IsClosed());
  EXPECT_FALSE(Root().GetChild(0)->GetOwnPaths().GetPath(0)->IsClosed());
}

TEST_F(PathCommands, ANodeGetsTheHandlesOfTheKindThatItHas) {
  JOV_VektObject* box = AddBox(1, 1, 2, 2);
  Selection().Add(box);
  JOV_VektPath& path = *box->GetOwnPaths().GetPath(0);
  path.SelectNode(1, true);
  ASSERT_EQ(path.GetNodes()[1].m_nKind, JOV_VektPoint::kCusp);
  // The node is a cusp already. Giving it that kind again still adds handles, as the count shows,
  // and makes a step.
  ASSERT_TRUE(Run('mN2P'));
  EXPECT_EQ(path.GetNodeCount(), 9u);
  EXPECT_TRUE(Undo());
}

TEST_F(PathCommands, TheTextMenuConvertsWhereThereIsText) {
  const auto addText = [this] {
    auto text = std::make_unique<JOV_VektObjectGroupText>();
    text->InsertText("Text", {.size = 1});
    return Page().AddObject(std::move(text));
  };
  const auto canConvert = [this](const JOV_VektSelection::Objects& objects) {
    Selection().Select(objects);
    return CommandRows::Find('mNtx')->IsEnabled(workspace);
  };
  JOV_VektObject *box = AddBox(1, 1, 2, 2), *text = addText();
  EXPECT_FALSE(canConvert({}));
  EXPECT_FALSE(canConvert({box}));
  EXPECT_TRUE(canConvert({box, text}));
  EXPECT_TRUE(canConvert({text, addText()}));
  JOV_VektObject* layer = Page().AddObject(std::make_unique<JOV_VektObjectGroupFolder>());
  layer->AddChild(text->RemoveFromParent());
  // The layer is selected, not the text in it, so the search has to go down into children.
  EXPECT_TRUE(canConvert({layer}));
  auto* pair = JOV_VektObjectGroupPath::CreateAround(*box, {96, 96});
  ASSERT_TRUE(pair);
  pair->GetTextChild()->InsertText("Text", {.size = 1});
  EXPECT_TRUE(canConvert({pair}));
}

TEST_F(PathCommands, NothingToDoMakesNoStep) {
  Selection().Add(AddBox(1, 1, 2, 2));
  // The answers don't matter here: a closed box without attachments leaves nothing to change, so
  // the history has to stay empty.
  for (const long code : {'mNcl', 'mNjn', 'mO2P', 'mN2C'}) Run(code);
  EXPECT_FALSE(Undo());
}

}  // namespace

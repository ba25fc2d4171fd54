/*
 * Plays gestures on a canvas with simulated mouse, keys, menus and option fields, and compares
 * what the tools leave in the page, the selection and the undo history with worked-out values. The
 * tests share one fixture, which joins a test window with short helpers for objects, nodes and
 * drags. Gestures are given in inches while stored geometry is in document units, so results are
 * divided by k before comparing. Boxes put in by the helpers make no undo step, so a history that
 * can't undo proves that a gesture left nothing behind. Some tests of freehand lines and brushes
 * skip the window and feed points straight to a stroke.
 */
#include <QLabel>
#include <QLineEdit>
#include <numbers>
#include <random>

#include "app/projects/project_files.h"
#include "app/tools/page_state.h"
#include "document/appearance/line_styles.h"
#include "document/objects/folder.h"
#include "document/text/text_on_path.h"
#include "editing/text/text_defaults.h"
#include "editing/tools/drawing/freehand_stroke.h"
#include "editing/tools/nodes/node_selection.h"
#include "foundation/limits.h"
#include "geometry/plane.h"
#include "support/test_home.h"
#include "support/test_shapes.h"
#include "support/test_window.h"
#include "workspace/tools/tool.h"
#include "workspace/tools/tool_table.h"

namespace {

// Converts inches to document units. Its value shows in a later test: a node at 3 inches nudged by
// one unit is expected at 289 / k, so an inch is 96 units.
constexpr double k = kDocumentUnitsPerInch;
// The inches that one screen pixel covers at zoom 1. At another zoom it has to be divided by that
// zoom, or distances meant as "two pixels" grow or shrink on the screen.
constexpr double kPixel = 1 / k;

// The fixture gets its window, workspace and input helpers from its base. Indices used by its
// helpers follow the order of the root's children, where a later one lies on top, and they shift
// as soon as objects are grouped, clipped or deleted.
class ToolTest : public testing::Test, public TestWindow {
 protected:
  // With snapping to objects on, a dragged box could jump to a neighbour's edge and the exact
  // positions below would not hold. Tests about snapping turn it on again themselves.
  ToolTest() { settings.snap_obj = false; }

  // Only direct children of the root are counted, so a group or a layer is one, whatever it holds.
  size_t Count() { return Page().GetRoot().GetChildren().size(); }
  // Goes through at(), so an index past the end throws and fails the test instead of reading stray
  // memory.
  JOV_VektObject& At(size_t index) { return *Page().GetRoot().GetChildren().at(index); }
  const JOV_VektPath& PathAt(size_t index) { return TestShapes::PathOf(At(index)); }
  void Undo() { Press(Qt::Key_Z, Qt::ControlModifier); }
  // The key goes down before the mouse button and up after it, so the tool sees it during the
  // whole gesture. With both points the same this is a click with the key held, which many tests
  // use.
  void DragHolding(Qt::Key key, Point from, Point to) {
    Hold(key);
    Drag(from, to);
    LetGo(key);
  }
  // Return is what commits the typed text as a value. Focus may stay in the field afterwards,
  // which is why some tests hand it back to the canvas or undo through the menu.
  void SetOption(long tag, const char* text) {
    TypeInto(tag, text);
    Press(Qt::Key_Return);
  }
  // The page takes ownership and the returned pointer is only borrowed, so it must not be used
  // once the object has been deleted. The position is the upper left corner in inches.
  JOV_VektObjectGroupText* AddText(const char* letters, double size, Point at) {
    auto text = std::make_unique<JOV_VektObjectGroupText>();
    text->InsertText(letters, {.size = size});
    text->SetPosition(at.x, at.y);
    return static_cast<JOV_VektObjectGroupText*>(Page().AddObject(std::move(text)));
  }
  // Spaces have an entry among the glyphs, too: in "O O" the second O is number 2, not 1.
  static JOV_Rect<double> BoxOf(const JOV_VektObjectGroupText* text, size_t letter) {
    return text->GetGlyphs().at(letter)->GetBounds() / k;
  }
  /// With nothing selected before.
  JOV_VektObject* Pick(Point point) {
    // Clearing comes first because a selected object is hit more easily, for instance by the
    // middle of a hollow box. Without it the result would depend on the pick before.
    Select({});
    ClickAt(point);
    return Selection().GetAt(0);
  }
  /// The on-curve nodes, in inches.
  Polygon NodesAt(size_t index) {
    // Rounding to whole units before dividing lets tests compare with ==. A closed path repeats
    // its first node at the end, so a rectangle gives 5 points and a star of 5 corners gives 2 * 5
    // + 1 = 11.
    Polygon points;
    for (const JOV_VektPoint& node : PathAt(index).GetNodes())
      if (!node.IsControlPoint())
        points.push_back({std::round(node.m_dX) / k, std::round(node.m_dY) / k});
    return points;
  }

  // A reference to the live settings, bound once the base has been built. What a test writes here
  // is what the tools read, and it ends with the fixture.
  JOV_VektAppSettings& settings = workspace.GetSettings();
};

TEST_F(ToolTest, TheArrowSelectsByClicksAndRectangles) {
  using testing::UnorderedElementsAre;
  JOV_VektObject *left = AddBox(1, 1, 1, 1), *right = AddBox(4, 1, 1, 1);
  // The locked box lies inside the later rectangles as well, so they prove along with the click
  // that it is passed over.
  AddBox(1, 3, 1, 1)->SetLocked(true);
  ClickAt({1.5, 1.5});
  EXPECT_THAT(Selection().GetObjects(), UnorderedElementsAre(left));
  // A click with Shift adds to the selection, where a plain one would replace it.
  DragHolding(Qt::Key_Shift, {4.5, 1.5}, {4.5, 1.5});
  EXPECT_THAT(Selection().GetObjects(), UnorderedElementsAre(left, right));
  ClickAt({1.5, 3.5});
  EXPECT_TRUE(Selection().IsEmpty());
  // The rectangle ends at 4.5 while the right box spans 4 to 5. Without Shift only what lies
  // wholly inside is taken, so the right one is left out and dropped from the selection.
  Drag({0.25, 0.25}, {4.5, 4.5});
  EXPECT_THAT(Selection().GetObjects(), UnorderedElementsAre(left));
  // The same rectangle with Shift also takes what it merely touches, which brings in the right
  // box.
  DragHolding(Qt::Key_Shift, {0.25, 0.25}, {4.5, 4.5});
  EXPECT_THAT(Selection().GetObjects(), UnorderedElementsAre(left, right));

  ChooseTool(ToolId::kSelectLasso);
  // The tip of the lasso at (1.5, 1.75) reaches into the left box without enclosing it, and the
  // right box lies wholly inside. Only the enclosed one may be selected.
  Drag({{3, 0.5}, {6, 0.5}, {6, 3}, {1.5, 1.75}});
  EXPECT_THAT(Selection().GetObjects(), UnorderedElementsAre(right));
  EXPECT_FALSE(History().CanUndo());
}

TEST_F(ToolTest, TheArrowPicksWhatASearchOfEveryObjectFinds) {
  // A fixed seed keeps the run repeatable with one standard library. What the distribution makes
  // of it may differ with another, so the test must hold for whatever boxes come out.
  std::mt19937 random(7);
  const auto between = [&](double from, double to) {
    return std::uniform_real_distribution(from, to)(random);
  };
  for (int i = 0; i < 40; ++i) {
    JOV_VektObject* box = AddBox(between(0, 4), between(0, 3), between(0.2, 1), between(0.2, 1));
    // Of the 40 boxes, 6 are locked and 8 are hidden, two of them both, which leaves 28 that may
    // be picked.
    box->SetLocked(i % 7 == 0);
    box->SetVisible(i % 5 != 0);
  }
  for (const double zoom : {0.2, 1.0, 12.0})
    for (int i = 0; i < 15; ++i) {
      const Point wanted(between(0, 5), between(0, 4));
      Canvas().ZoomAt(zoom, wanted);
      Select({});
      const QPoint pixel = Pixel(wanted);
      // The pointer can only stand on whole pixels, so the point that counts is worked back from
      // the pixel. At zoom 0.2 a pixel is 5 units wide, and comparing with the wanted point itself
      // would give wrong answers near edges.
      const Point point = Canvas().ViewToDocument({double(pixel.x()), double(pixel.y())}) * k;
      // The loop doesn't stop at the first match: later children lie on top, so the last one that
      // fits is the right one.
      JOV_VektObject* topmost = nullptr;
      for (const auto& box : Page().GetRoot().GetChildren())
        if (box->IsVisible() && !box->IsLocked() && box->GetBounds().Contains(point))
          topmost = box.get();
      // Only when no box contains the point do outlines nearby count. The reach is 5 pixels on the
      // screen, so in units it is 25 at zoom 0.2 and about 0.42 at zoom 12.
      if (!topmost)
        for (const auto& box : Page().GetRoot().GetChildren())
          if (box->IsVisible() && !box->IsLocked() &&
              box->GetPathList().HitTestOutline(point, 5 / zoom))
            topmost = box.get();
      ClickAt(wanted);
      EXPECT_EQ(Selection().GetAt(0), topmost) << zoom;
    }
}

TEST_F(ToolTest, TheArrowTakesWhatHasNoFillByItsOutline) {
  const auto pick = [this](Point point) {
    ClickAt(point);
    // Null when nothing is selected, which is how a miss is told from a hit.
    return Selection().GetAt(0);
  };
  JOV_VektObject* box = AddBox(2, 2, 1, 1);
  JOV_VektObject* frame = AddBox(1, 1, 6, 3);
  frame->SetFillType(FillType::kNone);
  EXPECT_EQ(pick({2.5, 2.5}), box);
  EXPECT_EQ(pick({5, 2.5}), nullptr);
  // Shift with a move of one pixel is still a click, and the empty middle of the frame gives it
  // nothing to take.
  DragHolding(Qt::Key_Shift, {5, 2.5}, {5 + kPixel, 2.5});
  EXPECT_TRUE(Selection().IsEmpty());
  // Two pixels inside the upper edge is near enough to the outline.
  EXPECT_EQ(pick({5, 1 + 2 * kPixel}), frame);
  EXPECT_EQ(pick({5, 2.5}), frame) << "a selected one is dragged by its box";
  EXPECT_EQ(pick({2.5, 2.5}), box);
  // A stroke half an inch wide reaches a quarter of an inch to both sides of the edge at y = 1, so
  // from 0.75 to 1.25, and 1.2 lies on it.
  frame->SetStrokeWidth(0.5 * k);
  EXPECT_EQ(pick({5, 1.2}), frame);

  Select({box, frame});
  ChooseMenuItem('mObg');
  JOV_VektObject* group = Selection().GetAt(0);
  Select({});
  // Grouping doesn't fill the frame: the group is hit where one of its parts is, and its hollow
  // room stays open to what lies below.
  EXPECT_EQ(pick({5, 2.5}), nullptr);
  EXPECT_EQ(pick({2.5, 2.5}), group);
  Select({});
  // The distort tool is laxer than the arrow and takes the same group at a point where the arrow
  // finds nothing.
  ChooseTool(ToolId::kDistort);
  EXPECT_EQ(pick({5, 2.5}), group);
}

TEST_F(ToolTest, AClickPicksOnlyWhatLiesOnTop) {
  using testing::ElementsAre, testing::UnorderedElementsAre;
  JOV_VektObject *lower = AddBox(1, 1, 3, 3), *upper = AddBox(2, 2, 1, 1),
                 *other = AddBox(5, 1, 1, 1);
  const Point onBoth(2.5, 2.5);
  for (const ToolId tool : {ToolId::kDistort, ToolId::kArrow}) {
    ChooseTool(tool);
    Select({lower, upper, other});
    // With all three selected already, a click with Shift on one of them removes nothing.
    DragHolding(Qt::Key_Shift, onBoth, onBoth);
    EXPECT_EQ(Selection().GetCount(), 3);
    ClickAt(onBoth);
    EXPECT_THAT(Selection().GetObjects(), ElementsAre(upper));
    Select({lower});
    Drag(onBoth, {2.5 + kPixel, 2.5});  // no hand is quite still
    EXPECT_THAT(Selection().GetObjects(), ElementsAre(upper));
    Select({lower});
    DragHolding(Qt::Key_Shift, onBoth, onBoth);
    EXPECT_THAT(Selection().GetObjects(), UnorderedElementsAre(lower, upper));
  }
  EXPECT_FALSE(History().CanUndo());

  // A drag moves all that is selected, from under another thing too.
  Select({lower, other});
  // Going away and coming back to the start must leave no move behind. The next drag shows it: the
  // lower box ends at 1 + 0.5, not farther.
  Drag({onBoth, {4, 4}, onBoth});
  Drag(onBoth, {3, 2.5});
  EXPECT_THAT(Selection().GetObjects(), ElementsAre(lower, other));
  EXPECT_EQ(lower->GetPosition().x, 1.5);
  EXPECT_EQ(upper->GetPosition().x, 2);
  EXPECT_EQ(other->GetPosition().x, 5.5);

  // Part of a group is selected in the list of layers.
  Select({lower, upper});
  ChooseMenuItem('mObg');
  JOV_VektObject* group = Selection().GetAt(0);
  // A part of the group is selected directly here. A click on that part keeps it, while a click
  // elsewhere in the group, at (3.5, 3.5) where only the lower box is, goes back to the group as a
  // whole.
  Select({upper, other});
  ClickAt(onBoth);
  EXPECT_THAT(Selection().GetObjects(), ElementsAre(upper));
  ClickAt({3.5, 3.5});
  EXPECT_THAT(Selection().GetObjects(), ElementsAre(group));
}

TEST_F(ToolTest, SmallLettersArePickedBetweenTheirStrokes) {
  JOV_VektObject *plate = AddBox(1, 1, 6, 3), *leaf = AddBox(0, 0, 0.3, 0.3),
                 *frame = AddBox(0, 0, 1, 1);
  frame->SetFillType(FillType::kNone);
  auto *small = AddText("O O", 0.4, {1.5, 1.5}), *large = AddText("O", 1.4, {3, 1.5}),
       *turned = AddText("L", 0.4, {5, 1.5}), *alone = AddText("O", 0.4, {1.5, 4.2});
  turned->RotateAboutCenter(45);
  // The middle of an O is a place without ink, so whatever picks the text there does so by the
  // room around its strokes.
  const Point hole = BoxOf(small, 0).Center();
  const JOV_Rect<double> tilted = BoxOf(turned, 0);
  struct Case {
    const char* place;
    Point point;
    JOV_VektObject* hit;
  };
  // The room that counts as letter is small: holes and near margins of small letters belong to the
  // text, but a space between words, a large hole and the empty corner of a turned letter's box
  // let the click through to the plate.
  for (const auto& [place, point, hit] : std::initializer_list<Case>{
           {"a hole", hole, small},
           {"close beside a letter", {BoxOf(small, 0).right + 0.03, hole.y}, small},
           {"a hole over nothing", BoxOf(alone, 0).Center(), alone},
           {"a space", {(BoxOf(small, 0).right + BoxOf(small, 2).left) / 2, hole.y}, plate},
           {"a large hole", BoxOf(large, 0).Center(), plate},
           {"beside a turned letter", {tilted.left + 0.02, tilted.bottom - 0.02}, plate}})
    EXPECT_EQ(Pick(point), hit) << place;
  const JOV_Rect<double> last = BoxOf(small, 2);
  // The leaf was added before the text and so lies under it. It reaches from 0.25 before the last
  // O to 0.05 into it, so the point 0.03 before the letter is on the leaf and only beside the ink.
  leaf->SetPosition(last.left - 0.25, last.top);
  EXPECT_EQ(Pick({last.left - 0.03, hole.y}), leaf) << "it only reaches under a letter";
  leaf->SetVisible(false);
  const JOV_Rect<double> first = BoxOf(small, 0);
  // The frame is an inch wide, so taking off 1 puts its right edge exactly 0.03 beside the first
  // letter, where the next click lands. A hollow object's line wins over the margin of a letter.
  frame->SetPosition(first.right + 0.03 - 1, first.Center().y - 0.5);
  EXPECT_EQ(Pick({first.right + 0.03, hole.y}), frame) << "a line around a letter";
  frame->SetVisible(false);

  // What lies on top comes first, and so do another letter's strokes.
  const JOV_Rect<double> stroke = BoxOf(small, 0);
  // The larger O covers the stroke of the smaller one with its hole. Ink that is really under the
  // pointer beats the room of a letter, even of one that lies higher.
  auto* above = AddText("O", 0.5, {stroke.left - 0.2, stroke.top - 0.05});
  EXPECT_EQ(Pick({stroke.left + 0.02, hole.y}), small);
  above->SetLocked(true);
  JOV_VektObject* dot = AddBox(hole.x - 0.03, hole.y - 0.03, 0.06, 0.06);
  EXPECT_EQ(Pick(hole), dot);
  Select({small});
  // Though the small text is selected, the dot on top of its hole is what the drag takes. The text
  // must not move along, which the comparison of its letter's box proves.
  Drag(hole, {hole.x, hole.y + 1});
  EXPECT_THAT(Selection().GetObjects(), testing::ElementsAre(dot));
  EXPECT_EQ(BoxOf(small, 0), stroke);
  Undo();
  dot->SetVisible(false);
  EXPECT_EQ(Pick(hole), small);
  Select({plate, small});
  // A click without Shift narrows the selection to the text, so the drag that follows moves the
  // text by an inch and leaves the plate at 1.
  ClickAt(hole);
  EXPECT_THAT(Selection().GetObjects(), testing::ElementsAre(small));
  Drag(hole, {hole.x, hole.y + 1});
  EXPECT_NEAR(BoxOf(small, 0).Center().y, hole.y + 1, 1e-6);
  EXPECT_EQ(plate->GetPosition().y, 1);
}

TEST_F(ToolTest, SmallLettersLeaveWhatIsMeantBetweenTheirStrokes) {
  using testing::ElementsAre;
  JOV_VektObject* plate = AddBox(1, 1, 6, 3);
  const Point middle(4, 2);
  JOV_VektObject *disc = AddBox(middle.x - 0.3, middle.y - 0.3, 0.6, 0.6),
                 *heart = AddBox(middle.x - 0.03, middle.y - 0.03, 0.06, 0.06),
                 *line = AddBox(2, middle.y + 0.08, 4, 0.015);
  JOV_VektObjectGroupText* text = AddText("O", 0.5, {});
  text->SetPosition(middle.x - text->GetSize().x / 2, middle.y - text->GetSize().y / 2);
  Point hole;
  for (const double angle : {30, -30}) {
    // The four objects are turned together about one centre, so they keep their places to each
    // other. The second pass turns what the first one left.
    Select({disc, heart, line, text});
    Selection().Rotate(angle, angle, middle);
    const Point onLine = line->GetBounds().Center() * kPixel;
    // Mirrors the line's centre at the middle of the letter. The point is just as far inside the
    // hole, but off the line and off the heart, whose sides are only 0.03 away from the middle.
    hole = middle * 2 - onLine;
    EXPECT_EQ(Pick(hole), text) << angle;
    EXPECT_EQ(Pick(middle), heart) << angle;
    EXPECT_EQ(Pick(onLine), line) << angle;
  }
  line->SetStrokeWidth(0.3 * k);  // what carries the text isn't thin
  // Mirroring the hole once more gives back the point on the line. The line is hit there now as
  // before, but being broad it counts as background and the text wins.
  EXPECT_EQ(Pick(middle * 2 - hole), text);

  // What is selected and hollow is dragged by its middle; a click there takes the text.
  JOV_VektObject* frame = AddBox(0.5, 0.5, 7, 4);
  frame->SetFillType(FillType::kNone);
  for (JOV_VektObject* object : {plate, disc, heart, line}) object->SetVisible(false);
  Select({frame});
  ClickAt(hole);
  EXPECT_THAT(Selection().GetObjects(), ElementsAre(text));
  Select({frame});
  // A press that becomes a drag keeps the selected frame and moves it by half an inch, from 0.5 to
  // 1, although the click at the same point took the text.
  Drag(hole, {hole.x, hole.y + 0.5});
  EXPECT_THAT(Selection().GetObjects(), ElementsAre(frame));
  EXPECT_EQ(frame->GetPosition().y, 1);
  // The wide space between the two letters lies over the hole and this text is on top. Whether it
  // is selected or not, its empty room must not catch the drag meant for the O.
  JOV_VektObject* beside = AddText("I           I", 0.6, {middle.x - 0.8, middle.y - 0.3});
  for (const JOV_VektSelection::Objects& selected : {JOV_VektSelection::Objects{}, {beside}}) {
    Select(selected);
    Drag(hole, {hole.x, hole.y + 0.5});
    EXPECT_THAT(Selection().GetObjects(), ElementsAre(text));
    Undo();
  }
  Canvas().ZoomAt(0.4, middle);  // now nobody aims between strokes
  Select({frame});
  Drag(hole, {hole.x, hole.y + 0.5});
  EXPECT_THAT(Selection().GetObjects(), ElementsAre(text));
  Undo();

  // Nodes are those of outlines.
  frame->SetVisible(false);
  plate->SetVisible(true);
  // The node tool works on outlines only, so the text is passed over and the plate below is
  // picked.
  ChooseTool(ToolId::kArrowNode);
  EXPECT_EQ(Pick(middle), plate);
}

TEST_F(ToolTest, AClickTakesWhatIsCloseByAndADragFromThereSelectsByARectangle) {
  using testing::ElementsAre, testing::UnorderedElementsAre;
  JOV_VektObject *left = AddBox(1, 1, 1, 1), *right = AddBox(4, 1, 1, 1);
  // One point 4 pixels and one 7 pixels left of the box: the first is within reach of a click and
  // the second is not.
  const Point beside(4 - 4 * kPixel, 1.5), farther(4 - 7 * kPixel, 1.5);
  Select({left});
  DragHolding(Qt::Key_Shift, beside, beside);
  EXPECT_THAT(Selection().GetObjects(), UnorderedElementsAre(left, right));
  Select({left});
  ClickAt(beside);
  EXPECT_THAT(Selection().GetObjects(), ElementsAre(right));
  Select({left});
  ClickAt(farther);
  EXPECT_TRUE(Selection().IsEmpty());

  const QColor plain = ColorAt({4, 1.5});
  MoveTo(beside);
  // The edge changes colour while the pointer is near enough, which tells the user what a click
  // would take.
  EXPECT_NE(ColorAt({4, 1.5}), plain);

  Select({left});
  // Near isn't on: a drag from there draws a selecting rectangle instead of moving the box. This
  // one encloses nothing and so empties the selection, even when it comes back to where it began
  // and would look like a click.
  Drag(beside, {3, 3});
  EXPECT_TRUE(Selection().IsEmpty());
  Drag({beside, {3, 3}, beside});
  EXPECT_TRUE(Selection().IsEmpty());
  EXPECT_FALSE(History().CanUndo());
}

TEST_F(ToolTest, AClickOnAHandleTakesTheNeighbourThatItCovers) {
  using testing::ElementsAre, testing::UnorderedElementsAre;
  JOV_VektObject* plate = AddBox(0.5, 0.5, 6, 3);
  // They touch, as labels on a sheet do.
  JOV_VektObject *left = AddBox(2, 2, 0.4, 0.4), *name = AddBox(2.4, 2, 0.4, 0.4);
  const Point onLeft(2.2, 2.2), onName(2.6, 2.2);
  // In this mode the handles stand 16 pixels outside the box. The left one of the second box is
  // then at about 2.4 - 0.167 = 2.233, over its neighbour and some 3 pixels from the point that is
  // clicked.
  settings.grip_mode = 0;
  Select({name});
  Drag(onLeft, onLeft + Point(2, -1) * kPixel);
  EXPECT_THAT(Selection().GetObjects(), ElementsAre(left));
  DragHolding(Qt::Key_Shift, onName, onName);
  EXPECT_THAT(Selection().GetObjects(), UnorderedElementsAre(left, name));
  // This is the place of the lower handle, with the plate behind it. The plate also lies under the
  // selected box, so a click there isn't taken as meant for it.
  const Point below(2.6, 2.4 + 16 * kPixel);
  Select({name});
  ClickAt(below);
  EXPECT_THAT(Selection().GetObjects(), ElementsAre(name)) << "not what it lies upon";
  EXPECT_FALSE(History().CanUndo());
  // Far enough to be a drag, the same press works the handle: the box moves an inch to the left
  // and keeps its height and place across.
  Drag(onLeft, onLeft + Point(-1, 0));
  EXPECT_THAT(*name, LiesAt(1.4, 2, 0.4, 0.4)) << "the handle is dragged";
  Undo();
  // Escape while the button is down ends the gesture for good, so letting go afterwards must not
  // count as a click on the neighbour.
  MouseDown(onLeft);
  Press(Qt::Key_Escape);
  MouseUp(onLeft);
  EXPECT_THAT(Selection().GetObjects(), ElementsAre(name));

  Select({plate, name});
  ChooseMenuItem('mObg');
  Select({name});
  ClickAt(below);
  EXPECT_THAT(Selection().GetObjects(), ElementsAre(name)) << "nor its group";
}

TEST_F(ToolTest, ADoubleClickEditsTheTextAboveWhatIsSelected) {
  JOV_VektObject* box = AddBox(1, 1, 4, 3);
  ChooseTool(ToolId::kText);
  ClickAt({2, 3});
  TypeText("I");
  // Taken while the letter that was just typed is the selection, so it is the text's centre and
  // not the box's.
  const Point letter = Selection().GetCenter();
  ChooseTool(ToolId::kArrow);
  Select({box});
  DoubleClickAt(letter);
  EXPECT_EQ(workspace.GetTool(), ToolId::kText);
  // The key shows where editing takes place: it has to remove the letter. Were the box still the
  // target, it would be gone or empty, which the next two checks rule out.
  Press(Qt::Key_Backspace);
  EXPECT_FALSE(box->GetPathList().IsEmpty());
  EXPECT_TRUE(box->GetParent());
}

TEST_F(ToolTest, ARightPressPicksForItsMenuAndDragsNothing) {
  using testing::ElementsAre;
  JOV_VektObject *left = AddBox(1, 1, 1, 1), *right = AddBox(4, 1, 1, 1);
  // Presses the right button, moves away before releasing and returns what is selected then. The
  // move is there to prove that the right button drags nothing.
  const auto press = [this](Point point) {
    MouseAt(Pixel(point), QEvent::MouseButtonPress, Qt::RightButton);
    MoveTo({0.5, 3});
    MouseAt(Pixel({0.5, 3}), QEvent::MouseButtonRelease, Qt::RightButton);
    return Selection().GetObjects();
  };
  for (const ToolInfo& tool : ToolRow::GetAll()) {
    SCOPED_TRACE(int(tool.id));
    ChooseTool(tool.id);
    Select({left});
    EXPECT_THAT(press({4.5, 1.5}), ElementsAre(right));
    EXPECT_EQ(right->GetPosition().x, 4);
    // A right press on one of several selected objects keeps them together, so that the menu is
    // for both, while one on empty ground clears the selection.
    Select({left, right});
    EXPECT_EQ(press({4.5, 1.5}).size(), 2u);
    EXPECT_TRUE(press({6, 0.5}).empty());
  }
  // A handle of the selection lies beside it, also where something else is.
  ChooseTool(ToolId::kArrow);
  Select({left});
  // The point is the lower handle's place, 16 pixels under the box. With nothing behind it the
  // press keeps the selection, but once another box is there, that one is picked.
  EXPECT_THAT(press({1.5, 2 + 16 * kPixel}), ElementsAre(left));
  JOV_VektObject* below = AddBox(1, 2, 1, 1);
  EXPECT_THAT(press({1.5, 2 + 16 * kPixel}), ElementsAre(below));
  Select({below});
  JOV_VektObject* above = AddBox(1, 2, 0.5, 0.5);
  EXPECT_THAT(press({1.25, 2.25}), ElementsAre(above));
}

TEST_F(ToolTest, DeleteInTheMenuOfARightClickIsForWhatThatHasPicked) {
  const auto deleteAt = [this](Point point) {
    MouseAt(Pixel(point), QEvent::MouseButtonPress, Qt::RightButton);
    // Queued before the menu is asked for, so that it can run while the menu is open. It waits for
    // the popup and clicks the entry for deleting. If there is no such entry it closes the menu,
    // or the test would be left with an open popup.
    platform::PostToMain([] {
      ASSERT_TRUE(QTest::qWaitFor([] { return QApplication::activePopupWidget(); }));
      auto* menu = qobject_cast<QMenu*>(QApplication::activePopupWidget());
      for (QAction* item : menu->actions())
        if (GetViewId(item) == 'mOxx')
          return QTest::mouseClick(menu, Qt::LeftButton, {}, menu->actionGeometry(item).center());
      menu->close();
    });
    QContextMenuEvent menu(QContextMenuEvent::Mouse, Pixel(point),
                           CanvasView()->mapToGlobal(Pixel(point)));
    QApplication::sendEvent(CanvasView(), &menu);
    MouseAt(Pixel(point), QEvent::MouseButtonRelease, Qt::RightButton);
  };
  for (const ToolInfo& tool : ToolRow::GetAll()) {
    SCOPED_TRACE(int(tool.id));
    // The selected box is not the one under the pointer. Only the one that is clicked may go, and
    // the remaining box is known by its place at 4.
    Select({AddBox(4, 1, 1, 1)});
    AddBox(1, 1, 1, 1);
    ChooseTool(tool.id);
    deleteAt({1.5, 1.5});
    ASSERT_EQ(Count(), 1u);
    EXPECT_EQ(At(0).GetPosition().x, 4);
    Select({&At(0)});
    deleteAt({4.5, 1.5});
    // With the other tools the menu deletes the selected box as well. The node tool keeps the
    // object, so one is left.
    EXPECT_EQ(Count(), tool.id == ToolId::kArrowNode ? 1u : 0u)
        << "its nodes are for the node tool";
    while (Count() > 0) Page().DeleteObject(&At(0));
  }

  // Between the letters that are typed, and beside them where the caret stands, it is for them.
  AddBox(1, 1, 4, 3);
  ChooseTool(ToolId::kText);
  ClickAt({2, 3});
  TypeText("I   I");
  const Point between = Selection().GetCenter();
  ASSERT_EQ(Count(), 2u);
  // With the caret at the start, deleting takes the letter behind it: "I   I" becomes "   I" and
  // then "  I". The count stays 2, since neither the text nor the box is deleted.
  Press(Qt::Key_Home);
  deleteAt(between);
  EXPECT_EQ(Count(), 2u);
  EXPECT_EQ(GetSelectedText(workspace)->GetText().Std(), "   I");
  deleteAt({Selection().GetBoundsInUnits().right + 5 * kPixel, between.y});
  EXPECT_EQ(GetSelectedText(workspace)->GetText().Std(), "  I");
}

TEST_F(ToolTest, EachHandleDoesItsOwn) {
  struct Case {
    int style;
    Point from, to;
    Qt::Key held;
    double x, y, width, height;
  };
  // The distances of the handles from the box: 16 pixels in the first style, and in the second,
  // where they sit on the box itself, 8 pixels off a corner to turn it.
  constexpr double out = 16 * kPixel, band = 8 * kPixel;
  // A key that holds no modifier down, so that a case without one can go through the same helper.
  constexpr Qt::Key none = Qt::Key_CapsLock;
  // The box is 2 by 1 at (2, 2). With Shift a corner is projected onto the diagonal: moving by (2,
  // 0) gives (2 * 2 + 0 * 1) / 5 = 0.8, hence 1.8 times the size, 3.6 by 1.8. Alt moves the
  // opposite side as well, so half an inch makes it 3 wide. A side pulled past the other one stops
  // at 0.005 instead of turning the box over, and a quarter turn makes it 1 by 2 about (3, 2.5).
  const Case cases[] = {
      {0, {3, 2.5}, {4, 3}, none, 3, 2.5, 2, 1},
      {0, {3, 2.5}, {3.75, 2.5 + 1 / 6.0}, Qt::Key_Shift, 2 + std::hypot(0.75, 1 / 6.0), 2, 2, 1},
      {0, {3, 2 - out}, {4, 1 - out}, none, 2, 1, 2, 1},
      {0, {2 - out, 2.5}, {1 - out, 4}, none, 1, 2, 2, 1},
      {0, {4 + out, 3 + out}, {5 + out, 4 + out}, none, 2, 2, 3, 2},
      {0, {4 + out, 3 + out}, {6 + out, 4 + out}, Qt::Key_Shift, 2, 2, 4, 2},
      {0, {4 + out, 3 + out}, {6 + out, 3 + out}, Qt::Key_Shift, 2, 2, 3.6, 1.8},
      {0, {4 + out, 3 + out}, {4 + out, 4 + out}, Qt::Key_Shift, 2, 2, 2.4, 1.2},
      {0, {4 + out, 2 - out}, {3.5 + out, 3.5 + out}, none, 2.5, 1.5, 1, 2},
      {1, {2, 2}, {1, 1.5}, none, 1, 1.5, 3, 1.5},
      {1, {4, 2.5}, {4.5, 1}, Qt::Key_Alt, 1.5, 2, 3, 1},
      {1, {4, 2.5}, {1, 2.5}, none, 2, 2, 0.005, 1},
      {1, {4, 2.5}, {3, 2.5}, Qt::Key_Shift, 2, 2, 1, 0.5},
      {1, {4 + band, 2 - band}, {3.4, 3.6}, Qt::Key_Shift, 2.5, 1.5, 1, 2},
  };
  Select({AddBox(2, 2, 2, 1)});
  // Otherwise a corner dragged without a key could keep the proportions, and the free cases would
  // not give the sizes in the table.
  At(0).SetKeepAspectRatio(false);
  const std::string before = DescribePage(Page());
  for (const Case& test : cases) {
    SCOPED_TRACE(&test - cases);
    settings.grip_mode = test.style;
    DragHolding(test.held, test.from, test.to);
    EXPECT_THAT(At(0), LiesAt(test.x, test.y, test.width, test.height));
    // The cases share one box, so each must be taken back exactly before the next. Comparing the
    // whole page also catches changes in what the size and place don't show.
    Undo();
    ASSERT_EQ(DescribePage(Page()), before);
    EXPECT_FALSE(History().CanUndo());
  }
}

TEST_F(ToolTest, ShiftTurnsByHalfAsWell) {
  Select({AddBox(2, 2, 2, 1)});
  settings.grip_mode = 0;
  constexpr double out = 16 * kPixel;
  for (const double side : {1, -1}) {
    Hold(Qt::Key_Shift);
    // The pointer goes round the centre above the box and then below it. It ends about 184 degrees
    // on in one direction and 188 in the other, and Shift brings both to a half turn: the corner
    // from (2, 2) comes to (4, 3).
    Drag({{4 + out, 2 - out}, {3, 2.5 - side}, {2, 2.5 - side}, {1.5, 3.3 + side / 5}});
    LetGo(Qt::Key_Shift);
    EXPECT_EQ(NodesAt(0), Polygon({{4, 3}, {2, 3}, {2, 2}, {4, 2}, {4, 3}}));
    Undo();
  }
}

TEST_F(ToolTest, AnEmptyLayerHasNoHandles) {
  JOV_VektObject* box = AddBox(1, 1, 1, 1);
  Select({Page().AddObject(std::make_unique<JOV_VektObjectGroupFolder>())});
  // Starts where a corner handle would be if the empty layer had a box at the origin. As there is
  // none, this is a selecting rectangle and takes the box.
  Drag({16 * kPixel, 16 * kPixel}, {3, 3});
  EXPECT_TRUE(box->IsSelected());
}

TEST_F(ToolTest, TheHandIsNotStillInAClick) {
  settings.snap_obj = settings.snap_guide = true;
  // Its left edge is about 2 pixels from that of the other box. If a click that wavers were
  // treated as a move, snapping would pull the box over and the page would differ.
  AddBox(0.98, 1, 3, 2);
  JOV_VektObject* box = AddBox(1, 1.5, 1, 1);
  const std::string before = DescribePage(Page());
  for (const ToolId tool : {ToolId::kArrow, ToolId::kDistort, ToolId::kArrowNode, ToolId::kCut,
                            ToolId::kGradient, ToolId::kShapeRect}) {
    ChooseTool(tool);
    for (const double zoom : {0.5, 3.0}) {
      Canvas().ZoomAt(zoom, {1, 1.5});
      // Handles and the slack of a click are measured on the screen, so both are divided by the
      // zoom.
      const Point grip = Point(16, 16) * (kPixel / zoom);
      for (const Point press : {Point(1.5, 2), Point(1, 1.5), Point(2, 2), Point(2, 2.5) + grip}) {
        Select({box});
        Drag({press, press + Point(2, -2) * (kPixel / zoom)});
        EXPECT_EQ(DescribePage(Page()), before) << tool << " at " << press.x << ", " << press.y;
        EXPECT_FALSE(History().CanUndo());
      }
    }
  }

  settings.snap_obj = settings.snap_guide = false;
  ChooseTool(ToolId::kArrow);
  Canvas().ZoomAt(1, {1, 1.5});
  Select({box});
  // The pointer has been 3 pixels away, so this is a drag and stays one: coming back to within a
  // pixel of the start leaves the box moved by that pixel.
  Drag({{1.5, 2}, {1.5 + 3 * kPixel, 2}, {1.5 + kPixel, 2}});
  EXPECT_THAT(*box, LiesAt(1 + kPixel, 1.5, 1, 1));
}

TEST_F(ToolTest, TwoFingersScaleOrTurnTheSelection) {
  // As Qt tells of them, the turn first.
  const auto move = [this](int steps, double degrees, double spread) {
    const auto send = [this](Qt::NativeGestureType type, double value = 0) {
      QNativeGestureEvent event(type, QPointingDevice::primaryPointingDevice(), 2, {300, 200},
                                {300, 200}, {300, 200}, value, {});
      QApplication::sendEvent(CanvasView(), &event);
    };
    send(Qt::BeginNativeGesture);
    for (int i = 0; i < steps; ++i) {
      send(Qt::RotateNativeGesture, degrees / steps);
      // Each event carries a relative change and they multiply up, so the wanted factor is split
      // by its root: after all steps the product is the spread again.
      send(Qt::ZoomNativeGesture, std::pow(spread, 1.0 / steps) - 1);
    }
    send(Qt::EndNativeGesture);
    Settle();
  };
  Select({AddBox(2, 2, 2, 1)});
  // So slight a movement is taken for resting fingers: it changes neither the box nor the zoom of
  // the canvas.
  move(20, 2.5, 1.04);
  EXPECT_FALSE(History().CanUndo());
  EXPECT_EQ(Canvas().GetZoom(), 1);
  // One gesture does one thing. Here the size doubles about the centre (3, 2.5) and the 6 degrees
  // are ignored; in the next one the quarter turn counts and the factor 1.2 is ignored.
  move(50, -6, 2);
  EXPECT_THAT(At(0), LiesAt(1, 1.5, 4, 2));
  move(50, 90, 1.2);
  EXPECT_THAT(At(0), LiesAt(2, 0.5, 2, 4));
  // The many small events of a gesture are one step, so a single undo returns to the size before
  // the turn.
  Undo();
  EXPECT_THAT(At(0), LiesAt(1, 1.5, 4, 2));
}

TEST_F(ToolTest, AMoveCanBeAbandonedOrLeaveACopy) {
  Select({AddBox(1, 1, 1, 1)});
  const std::string before = DescribePage(Page());
  Drag({{1.5, 1.5}, {3.3, 2.7}, {1.5, 1.5}});
  Hold(Qt::Key_Alt);
  // Alt copies on a drag only; a mere click with it must not leave a second box on top of the
  // first.
  ClickAt({1.5, 1.5});
  MouseDown({1.5, 1.5});
  MoveTo({3, 3});
  // After Escape neither the held Alt nor the release at another place may bring the drag back.
  Press(Qt::Key_Escape);
  Hold(Qt::Key_Alt);
  MouseUp({4, 3});
  EXPECT_EQ(DescribePage(Page()), before);
  EXPECT_FALSE(History().CanUndo());

  DragHolding(Qt::Key_Alt, {1.5, 1.5}, {3.5, 1.5});
  // The arrow key moves the copy by a tenth of an inch and not the original, which shows that the
  // copy is what is selected after the drag.
  Press(Qt::Key_Down);
  ASSERT_EQ(Count(), 2);
  EXPECT_THAT(At(0), LiesAt(1, 1, 1, 1));
  EXPECT_THAT(At(1), LiesAt(3, 1.1, 1, 1));
}

TEST_F(ToolTest, ADragSnapsToObjectsGuidesAndTheGrid) {
  AddBox(4.123, 3.5, 1, 1);
  AddBox(1, 1, 0.5, 0.5);
  Page().GetGuides().Add({.kind = JOV_VektGuideline::kVertical, .x = 4.17});
  const auto dragNear = [this] {
    // Moves the box by 3.0625, so without snapping it would stand at 4.0625. The other box's edge
    // at 4.123 is about 6 pixels off and the guide at 4.17 about 10.
    Drag({1.25, 1.25}, {4.3125, 1.5});
    const double x = At(1).GetPosition().x;
    Undo();
    return x;
  };
  settings.snap_obj = true;
  EXPECT_NEAR(dragNear(), 4.123, 1e-9);
  settings.snap_guide = true;
  // Hidden guides must not attract, so the object's edge is expected as before.
  Page().SetGuidesVisible(false);
  EXPECT_NEAR(dragNear(), 4.123, 1e-9);
  Page().SetGuidesVisible(true);
  // Without snapping the box would come to 4.125, only 0.002 from the object's edge. The guide,
  // which is 0.045 away, is still preferred.
  Drag({1.25, 1.25}, {4.375, 1.5});
  EXPECT_THAT(At(1), LiesAt(4.17, 1.25, 0.5, 0.5));
  Undo();
  // The grid comes before objects, too: the same drag now ends at 4 instead of 4.123.
  settings.snap_grid = true;
  EXPECT_NEAR(dragNear(), 4, 1e-9);
  Drag({1.25, 1.25}, {3.1875, 1.5});  // from the other side
  EXPECT_THAT(At(1), LiesAt(3, 1.25, 0.5, 0.5));
  Undo();
  // Makes one grid step an inch across. The drag brings the box to about (2.06, 3.56): x goes to
  // the grid line at 2, while the nearest one down the page would be too far, so y goes to the
  // other box at 3.5.
  settings.user_grid_hdistance = settings.user_grid_hsubdivisions;  // an inch
  Drag({1.25, 1.25}, {2.3125, 3.8125});
  EXPECT_THAT(At(1), LiesAt(2, 3.5, 0.5, 0.5)) << "on the grid across, and level with the other";
}

TEST_F(ToolTest, ACopySnapsToItsOriginalButNotOntoIt) {
  settings.snap_obj = true;
  AddBox(1, 1, 1, 1);
  // A sixteenth of an inch is near enough to snap back onto the original, which would hide the
  // copy exactly behind it. That position is left out, so the copy stays where it was dropped.
  DragHolding(Qt::Key_Alt, {1.5, 1.5}, {1.5625, 1.5});
  ASSERT_EQ(Count(), 2);
  EXPECT_THAT(At(1), LiesAt(1.0625, 1, 1, 1));
  Undo();
  // Here the copy's left edge goes to the original's right edge at 2, and its top becomes level
  // with the original's at 1.
  DragHolding(Qt::Key_Alt, {1.5, 1.5}, {2.5625, 1.5625});
  EXPECT_THAT(At(1), LiesAt(2, 1, 1, 1));
}

TEST_F(ToolTest, ADragShowsWhatItWillLeave) {
  workspace.ApplyPreferences();  // fills in full strength
  const auto add = [this](Point at, double size, const JOV_Color& color) {
    JOV_VektObject* box = AddBox(at.x, at.y, size, size);
    box->SetFillColor(color);
    box->SetStrokeType(StrokeType::kNone);
    return box;
  };
  const JOV_VektObject* panel = add({1, 1}, 2, {0, 0, 255});
  add({2, 2}, 0.5, {255, 0, 0});
  // The last two boxes become one clip: child 0 is the large green one that is clipped and child 1
  // the small frame that shows a part of it.
  Select({add({4, 1}, 2, {0, 255, 0}), add({4.5, 1.5}, 0.5, {0, 0, 0})});
  ASSERT_TRUE(ChooseMenuItem('mCPm'));
  // Reads five places as one string: the panel, the small box on it, the empty room beside it,
  // inside the frame and beside the frame. One comparison then covers moving, stacking and
  // clipping.
  const auto see = [this] {
    std::string colors;
    for (const Point at : {Point(1.1, 2.75), {2.25, 2.25}, {3.5, 2.75}, {4.75, 1.75}, {5.5, 1.75}})
      colors += ColorAt(at).name().toStdString() + " ";
    return colors;
  };
  const auto drag = [&](Point from, Point to) {
    MouseDown(from);
    MoveTo((from + to) * 0.5);
    // The picture is read while the button is still down, after a step halfway so that the press
    // has become a drag. It must be the same once the drag is dropped and nothing is selected.
    MoveTo(to);
    const std::string during = see();
    MouseUp(to);
    Select({});
    EXPECT_EQ(during, see());
    return during;
  };
  Select({});
  EXPECT_EQ(see(), "#0000ff #ff0000 #ffffff #00ff00 #ffffff ");
  // The panel moves from 1..3 to 2..4: its old place is white, the room beside it blue, and the
  // red box still covers it. It keeps its place in the stack during the drag.
  EXPECT_EQ(drag({1.5, 1.5}, {2.5, 1.5}), "#ffffff #ff0000 #0000ff #00ff00 #ffffff ");
  Undo();
  Select({At(2).GetChild(0)});
  // Only the clipped box moves, by a quarter of an inch, and it still fills the frame. So the
  // colours stay as they were.
  EXPECT_EQ(drag({4.75, 1.75}, {4.5, 1.75}), "#0000ff #ff0000 #ffffff #00ff00 #ffffff ");
  Hold(Qt::Key_Alt);
  // A copy comes on top, so this time the red box is covered and the panel is seen at its old
  // place as well.
  EXPECT_EQ(drag({1.5, 1.5}, {2.5, 1.5}), "#0000ff #0000ff #0000ff #00ff00 #ffffff ");
  EXPECT_THAT(*panel, LiesAt(1, 1, 2, 2));

  Select({At(2).GetChild(1)});  // the frame takes along what it clips
  drag({4.75, 1.75}, {4.75, 3.75});
  LetGo(Qt::Key_Alt);
  EXPECT_THAT(*At(2).GetChild(0), LiesAt(3.75, 1, 2, 2));
  // Number 3 is the copied panel, so the copied clip is number 4. Its content has moved down by 2
  // together with the frame, while the first clip is unchanged.
  EXPECT_THAT(*At(4).GetChild(0), LiesAt(3.75, 3, 2, 2));
}

TEST_F(ToolTest, BarsOfAlmostOneLengthAreAlignedAtEitherEnd) {
  settings.snap_obj = true;
  AddBox(3, 3, 2.44, 0.4);
  AddBox(1, 1, 2.4, 0.4);
  Page().GetGuides().Add({.kind = JOV_VektGuideline::kHorizontal, .y = 1});
  // Taken back through the menu and not by Ctrl+Z, because Shift is held in some of the calls and
  // would change the key combination.
  const auto dragBy = [this](Point way) {
    Drag({1.5, 1.25}, Point(1.5, 1.25) + way);
    const Point at = At(1).GetPosition();
    ChooseMenuItem('undV');
    return at;
  };
  for (const bool straight : {false, true}) {
    if (straight) Hold(Qt::Key_Shift);
    settings.snap_guide = straight;  // it lies on one, which mustn't count
    // The bars are 2.44 and 2.4 long. This move brings the left ends within 0.031 but the right
    // ends within 0.009, and the nearer pair wins: 5.44 - 2.4 = 3.04. In the next one the left
    // ends are nearer and it stands at 3.
    EXPECT_NEAR(dragBy({2.03125, 0.25}).x, 3.04, 1e-9);
    EXPECT_NEAR(dragBy({1.984375, 0.25}).x, 3, 1e-9);
  }
  EXPECT_EQ(dragBy({2.03125, 0.25}).y, 1);
  // With Shift the way is held to a diagonal, and snapping may not bend it: both coordinates
  // change by exactly 2.
  const Point diagonal = dragBy({1.96875, 1.875});
  EXPECT_NEAR(diagonal.x, 3, 1e-9);
  EXPECT_NEAR(diagonal.y, 3, 1e-9);
  LetGo(Qt::Key_Shift);

  // On the grid things of any length stand at equal distances.
  settings.snap_grid = true;
  // A grid of a fifth of an inch. The right ends would be near each other here as well, but the
  // left edge has to come to a grid line, whatever the bar's length.
  settings.user_grid_hdistance = 0.2 * settings.user_grid_hsubdivisions;
  EXPECT_NEAR(dragBy({2.0625, 1}).x, 3, 1e-9);
  At(1).SetSize(2.44, 0.4);
  EXPECT_NEAR(dragBy({1.96875, 1}).x, 3, 1e-9);
}

TEST_F(ToolTest, ALongThingInProportionDoesNotJumpToALineAcrossIt) {
  settings.snap_obj = true;
  settings.grip_mode = 1;
  AddBox(2, 1.5625, 1, 1);
  Select({AddBox(1, 1, 4, 0.4)});
  // The corner follows the diagonal to a quarter more, so 5 by 0.5 with its lower edge at 1.5. The
  // other box's edge is 6 pixels below, and reaching it in proportion would make the bar 5.625
  // wide, a jump of more than half an inch.
  DragHolding(Qt::Key_Shift, {5, 1.4}, {6, 1.5});
  EXPECT_NEAR(At(1).GetSize().x, 5, 2 * kPixel);
}

TEST_F(ToolTest, ShapesAreAsLargeAsTheirDragAndAClickDrawsNone) {
  using enum JOV_VektToolData::VEKT_TOOL_TYPE;
  for (const ToolId id : {kShapeRect, kShapeRectRounded, kShapeCircle, kShapeTriangle}) {
    ChooseTool(id);
    ClickAt({2, 2});
    // The drag first goes straight down, where the shape has no width, and then ends up and to the
    // left of its start. The shape must survive the first and be right way round after the second.
    Drag({{3, 2}, {3, 3}, {1, 1}});
    ASSERT_EQ(Count(), 1) << id;
    EXPECT_THAT(At(0), LiesAt(1, 1, 2, 1));
    EXPECT_TRUE(At(0).IsSelected() && PathAt(0).IsClosed());
    Undo();
  }
  DragHolding(Qt::Key_Shift, {1, 1}, {3, 1.5});
  EXPECT_THAT(At(0), LiesAt(1, 1, 2, 2));
  ChooseTool(kShapeArrow);
  // An arrow starts on its axis, so it lies evenly on both sides of x = 4. It is an inch wide and
  // 2 long, and of that box half is covered.
  Drag({4, 1}, {5, 3});
  EXPECT_THAT(At(1), LiesAt(3.5, 1, 1, 2));
  EXPECT_NEAR(TestShapes::Area(At(1)) / k / k, 0.3 + 0.7, 1e-3);
}

TEST_F(ToolTest, TheFooterReshapesTheLastShapeAndRefusesAbsurdValues) {
  ChooseTool(ToolId::kShapeStar);
  Drag({3, 2}, {3, 1});
  EXPECT_EQ(NodesAt(0).size(), 11);
  EXPECT_EQ(NodesAt(0)[0], Point(3, 1));
  SetOption('eCrn', "8");
  EXPECT_THAT(At(0), LiesAt(2, 1, 2, 2));
  // Refused entries leave the shape alone and the field goes back to the last good value. They
  // make no undo steps either, since one undo below returns to 5 corners.
  for (const char* absurd : {"0", "999999999", ""}) SetOption('eCrn', absurd);
  EXPECT_EQ(NodesAt(0).size(), 17);
  EXPECT_EQ(static_cast<QLineEdit*>(Find('eCrn'))->text(), "8");
  // The field had the focus after Return, and Ctrl+Z has to reach the canvas to undo the change of
  // the shape.
  CanvasView()->setFocus();
  Undo();
  EXPECT_EQ(NodesAt(0).size(), 11);

  Data().SetUnits(DocumentUnits::kMillimeter);
  ChooseTool(ToolId::kDrawBrush);
  for (const char* size : {"10", "0", "-3"}) SetOption('eRad', size);
  // The field is read in the document's unit but the setting is kept in inches, so 10 mm become 10
  // / 25.4. Zero and a negative size leave it there.
  EXPECT_DOUBLE_EQ(settings.brush_thick, 10 / 25.4);

  ChooseTool(ToolId::kShapeSpiral);
  Drag({3, 2.5}, {5, 2.5});
  EXPECT_FALSE(PathAt(1).IsClosed() || At(1).HasFill());
  // Three turns out to a radius of 2 have a mean radius of 1, so about 2 * pi * 1 * 3 = 18.8
  // inches. The limit on nodes guards against a curve made of tiny pieces.
  EXPECT_NEAR(PathAt(1).GetLength() / k, std::numbers::pi * 2 * 3, 0.3);
  EXPECT_LT(PathAt(1).GetNodeCount(), 200);
  // An inner radius of 100 mm is more than the 2 inches of the drag. There is no room for a
  // spiral, so none is added.
  SetOption('eIrd', "100");
  Drag({3, 2.5}, {5, 2.5});
  EXPECT_EQ(Count(), 2);
}

TEST_F(ToolTest, ASpiralEndsAtThePointerHoweverItGrowsAndWinds) {
  constexpr double kOneStep = 0.05;  // of a degree, at 2 inches
  ChooseTool(ToolId::kShapeSpiral);
  for (const double growth : {1.0, 2.0, 40.0})
    for (const bool isClockwise : {true, false}) {
      settings.m_dSpiralDivergence = growth;
      settings.m_bSpiralClockwise = isClockwise;
      Drag({3, 2.5}, {5, 2.5});
      // The last on-curve node must be at the pointer whatever the growth and direction, or the
      // outer end would seem to slip away from the hand.
      EXPECT_LT(GetPointDistance(NodesAt(Count() - 1).back(), {5, 2.5}), kOneStep)
          << growth << isClockwise;
    }
}

TEST_F(ToolTest, TheLastShapeIsReshapedInANewColourButNotOnceItWasTurnedOver) {
  ChooseTool(ToolId::kShapeStar);
  Drag({3, 2}, {3, 1});
  // Ends the tool's own step first, so that the colour is recorded as a separate one. The test
  // then finds three: drawing, colouring and reshaping.
  workspace.GetWindow().EndToolAction();
  UndoScope step(workspace, JOV_String("Colour"));
  At(0).SetFillColor(JOV_Color::kRed);
  step.Commit();
  SetOption('eCrn', "8");
  EXPECT_EQ(NodesAt(0).size(), 17);
  EXPECT_EQ(History().GetStepCount(), 3);
  Undo();
  // Undoing brings back the shape as it was drawn, and the tool still knows it for its own and can
  // give it 6 corners.
  SetOption('eCrn', "6");
  EXPECT_EQ(NodesAt(0).size(), 13) << "what it was before is its shape as well";
  SetOption('eCrn', "8");
  ChooseMenuItem('mOtv');
  // Once mirrored, the outline is no longer what the tool would make from its values. Rebuilding
  // it would lose the mirroring, so the entry changes nothing and 8 corners remain.
  SetOption('eCrn', "5");
  EXPECT_EQ(NodesAt(0).size(), 17);
}

TEST_F(ToolTest, TheLastShapeIsReshapedWhereItWasMovedAndAsLargeAsItWasMade) {
  constexpr double mm = 1 / 25.4;
  Data().SetUnits(DocumentUnits::kMillimeter);
  workspace.GetWindow().ShowSection(SectionType::kPosition);
  // Width and height are set one after the other below, and with proportions kept the second would
  // change the first.
  settings.keep_proportions_by_default = false;
  ChooseTool(ToolId::kShapeRectRounded);
  DragHolding(Qt::Key_Shift, {1, 1}, {3, 2});
  SetOption('ePsw', "44");
  SetOption('ePsh', "67");
  // A rounded rectangle lacks four corners, each a square less a quarter circle, so its area is w
  // * h - (4 - pi) * r * r. For 44 by 67 with a radius of 10 that is 2948 - 85.8 square
  // millimetres.
  const auto expectCard = [&](double x, const char* radius) {
    SetOption('eRad', radius);
    const double r = std::stod(radius);
    EXPECT_THAT(At(0), LiesAt(x, 1, 44 * mm, 67 * mm));
    EXPECT_NEAR(TestShapes::Area(At(0)) / k / k / mm / mm, 44 * 67 - (4 - std::numbers::pi) * r * r,
                0.1);
  };
  expectCard(1, "10");
  SetOption('ePsx', "50.8");
  expectCard(2, "5");
  // Takes back the radius of 5 and then the move to 50.8 mm, so the next reshaping must find the
  // card at x = 1 again.
  for (int i = 0; i < 2; ++i) ChooseMenuItem('undV');
  expectCard(1, "8");

  settings.keep_proportions_by_default = true;
  ChooseTool(ToolId::kShapePolygon);
  SetOption('eCrn', "4");
  Drag({3, 2}, {4, 2});
  // 101.6 mm are 4 inches. The polygon was drawn 2 inches wide, so this shows that new corners are
  // laid into the size it has now and not into that of the drag.
  SetOption('ePsw', "101.6");
  SetOption('eCrn', "8");
  EXPECT_THAT(At(1), LiesAt(2, 1, 4, 4));
  Canvas().ZoomAt(0.5, {});
  ChooseMenuItem('mOth');
  SetOption('eCrn', "4");
  EXPECT_EQ(NodesAt(1).size(), 9) << "turned over, it stays as it is";

  ChooseTool(ToolId::kShapeStar);
  SetOption('eCrn', "2");
  Drag({3, 2}, {4, 2});
  // An inner radius of 20 percent on an outer one of 1 makes this flat star 0.4 high. Each entry
  // is worked out from the shape itself and not from the last result, or the 80 in between would
  // leave its mark.
  for (const char* radius : {"30", "80", "20"}) SetOption('eIrd', radius);
  EXPECT_THAT(At(2), LiesAt(2, 1.8, 2, 0.4));

  ChooseTool(ToolId::kShapeSpiral);
  Drag({3, 2}, {4, 2});
  SetOption('ePsw', "100");
  SetOption('eIrd', "20");
  EXPECT_NEAR(GetPointDistance(NodesAt(3).front(), At(3).GetCenter()), 20 * mm, 4 * mm);
}

TEST_F(ToolTest, ThePenDrawsClosesAndGoesOn) {
  ChooseTool(ToolId::kDraw);
  // One point is no path yet, so Escape drops it without a trace in the history.
  ClickAt({5, 4});
  Press(Qt::Key_Escape);
  EXPECT_FALSE(History().CanUndo());

  ClickAt({1, 1});
  ClickAt({3, 1});
  // Where the pointer waits is only a preview of the next piece. Return ends the line with the two
  // points that were clicked.
  MoveTo({4, 4});
  Press(Qt::Key_Return);
  EXPECT_EQ(PathAt(0).GetNodeCount(), 2);
  // A click on the line puts a node there and a click on that node takes it out again.
  ClickAt({2, 1});
  EXPECT_EQ(NodesAt(0), Polygon({{1, 1}, {2, 1}, {3, 1}}));
  ClickAt({2, 1});
  EXPECT_EQ(NodesAt(0), Polygon({{1, 1}, {3, 1}}));

  At(0).SetFillColor(JOV_Color::kRed);
  // Taking the path up at its start turns it round, so that new points are added at the end. This
  // is why it begins with (3, 1) afterwards.
  ClickAt({1, 1});
  Drag({2, 3}, {2.5, 3});
  // Dragging while setting a node pulls out a pair of handles. The pointer has the outgoing one at
  // 2.5, so the incoming one is mirrored to 1.5 on the other side of the node.
  EXPECT_EQ(PathAt(0).GetNodes()[3].Position(), Point(1.5, 3) * k);
  // Control lends the node tool for a moment: the node moves down by an inch with its handles, and
  // the pen then goes on and closes the path.
  DragHolding(Qt::Key_Control, {2, 3}, {2, 4});
  ClickAt({3, 1});
  EXPECT_EQ(NodesAt(0), Polygon({{3, 1}, {1, 1}, {2, 4}, {3, 1}}));
  EXPECT_EQ(PathAt(0).GetNodes()[5].Position(), Point(2.5, 4) * k);
  EXPECT_TRUE(PathAt(0).IsClosed());
  EXPECT_EQ(At(0).GetAppearance().fillColor, JOV_Color(JOV_Color::kRed));
  EXPECT_EQ(Count(), 1);
}

TEST_F(ToolTest, DeleteEndsALineOfThePenAndThenDeletesIt) {
  ChooseTool(ToolId::kDraw);
  for (const Point point : {Point(1, 1), {3, 1}, {3, 3}}) ClickAt(point);
  Press(Qt::Key_Delete);
  ASSERT_EQ(Count(), 1);
  // The rectangle lies around the last node alone, so the first Delete takes just that node. With
  // no node marked any more, the next one takes the whole line.
  DragHolding(Qt::Key_Control, {2.9, 2.9}, {3.1, 3.1});  // marks a node
  Press(Qt::Key_Delete);
  EXPECT_EQ(NodesAt(0), Polygon({{1, 1}, {3, 1}}));
  Press(Qt::Key_Delete);
  EXPECT_EQ(Count(), 0);
}

TEST_F(ToolTest, ThePenGoesOnFromWhereUndoAndRedoLeaveThePath) {
  AddBox(5, 3, 1, 1);
  Select({&At(0)});
  // Gives the history a step that isn't the pen's, to see that undoing the pen's points ends
  // exactly there.
  Press(Qt::Key_Right);
  const std::string before = DescribePage(Page());
  const auto redo = [this] { Press(Qt::Key_Y, Qt::ControlModifier); };

  ChooseTool(ToolId::kDraw);
  Drag({1, 1}, {1, 0.5});
  ClickAt({3, 1});
  const std::string curve = DescribePage(Page());
  ClickAt({3, 3});
  // After an undo the pen has to go on from (3, 1), the last point that is left, and not from the
  // one taken back.
  Undo();
  ClickAt({4, 2});
  EXPECT_EQ(NodesAt(1), Polygon({{1, 1}, {3, 1}, {4, 2}}));
  // The second and first undo take off (4, 2) and then the whole path, as its first two points
  // make up one path that can't exist with less.
  Undo();
  Undo();
  EXPECT_EQ(DescribePage(Page()), before);
  redo();
  redo();
  ClickAt({4, 3});
  EXPECT_EQ(NodesAt(1), Polygon({{1, 1}, {3, 1}, {4, 2}, {4, 3}}));
  for (int i = 0; i < 3; ++i) Undo();
  // Although the path is gone, its first point with its handle is still pending, so one click
  // makes a curve from it again.
  ClickAt({3, 1});
  EXPECT_EQ(PathAt(1).GetNodes()[1].Position(), Point(1, 0.5) * k) << "the first point's handle";

  // Without its last point the path is gone, and then comes what was done before it.
  Undo();
  Undo();
  EXPECT_EQ(DescribePage(Page()), before);
  EXPECT_EQ(History().GetStepCount(), 2);
  Undo();
  EXPECT_FALSE(History().CanUndo());
  EXPECT_FALSE(Find('undV')->isEnabled());
  // A single pending point isn't in the page, yet it can be undone, and the button has to say so.
  // Undoing it here must also make the pen forget it, or the next click would draw from (1, 3).
  ClickAt({1, 3});
  EXPECT_TRUE(Find('undV')->isEnabled());
  ClickOn('undV');
  EXPECT_FALSE(Find('undV')->isEnabled());
  ClickAt({1, 4});
  ClickAt({2, 4});
  EXPECT_EQ(NodesAt(1), Polygon({{1, 4}, {2, 4}}));
}

TEST_F(ToolTest, ThePenGoesOnWithAPathWhoseClosingIsUndone) {
  ChooseTool(ToolId::kDraw);
  Drag({1, 1}, {1, 0.5});
  for (const Point& point : {Point(3, 1), Point(3, 3), Point(1, 1)}) ClickAt(point);
  ASSERT_TRUE(PathAt(0).IsClosed());
  const std::string closed = DescribePage(Page());
  for (int time = 0; time < 2; ++time) {
    Undo();
    EXPECT_FALSE(PathAt(0).IsClosed());
    Press(Qt::Key_Y, Qt::ControlModifier);
    EXPECT_EQ(DescribePage(Page()), closed);
  }
  Undo();
  // With the closing undone the path is open again at (3, 3), and the next click goes on from
  // there instead of beginning a new one.
  ClickAt({2, 4});
  EXPECT_EQ(NodesAt(0), Polygon({{1, 1}, {3, 1}, {3, 3}, {2, 4}}));
  Undo();
  ClickAt({1, 1});
  EXPECT_EQ(DescribePage(Page()), closed);

  // After closing, the pen is done with the path: these clicks make a second one.
  for (const Point& point : {Point(5, 1), Point(6, 1)}) ClickAt(point);
  EXPECT_EQ(Count(), 2);
  EXPECT_TRUE(PathAt(0).IsClosed());
  while (workspace.Run('undV')) continue;
  EXPECT_EQ(Count(), 0);
}

TEST_F(ToolTest, ThePenGoesOnWithAPathThatIsSavedOnTheWay) {
  ASSERT_TRUE(SaveDocument(workspace, MakeTestFolder() + "/sign.mlu5"));
  ChooseTool(ToolId::kDraw);
  for (const Point& point : {Point(1, 1), Point(3, 1), Point(3, 3), Point(1, 1)}) {
    ClickAt(point);
    // Saving between two points must neither end the path nor leave the document marked as changed
    // by what the pen still holds.
    Press(Qt::Key_S, Qt::ControlModifier);
    EXPECT_FALSE(History().IsModified());
  }
  ASSERT_EQ(Count(), 1);
  EXPECT_EQ(NodesAt(0).size(), 4);
  EXPECT_TRUE(PathAt(0).IsClosed());
}

TEST_F(ToolTest, WhatThePenClosesLooksAsAnyNewShape) {
  JOV_VektAppearance& defaults = workspace.GetDefaultAppearance();
  defaults.fillType = FillType::kGradient;
  defaults.strokeType = StrokeType::kNone;
  ChooseTool(ToolId::kDraw);
  ClickAt({1, 1});
  ClickAt({2, 1});
  // The default has no stroke, but an open line has no area to fill and would be invisible, so it
  // gets one until it is closed.
  EXPECT_TRUE(At(0).HasStroke()) << "a line would be nothing";
  ClickAt({4, 4});
  // Leads the pen through undo and redo before closing. The borrowed stroke has to be known as
  // such afterwards, or it would stay on the closed shape.
  Undo();
  Undo();
  Press(Qt::Key_Y, Qt::ControlModifier);
  ClickAt({4, 4});
  ClickAt({1, 1});
  ASSERT_TRUE(PathAt(0).IsClosed());
  EXPECT_FALSE(At(0).HasStroke());
  EXPECT_EQ(defaults.strokeType, StrokeType::kNone);
  ChooseTool(ToolId::kShapeTriangle);
  Drag({1, 1}, {4, 4});
  const auto getEnds = [this](size_t index) {
    const JOV_VektGradient& gradient = *At(index).GetAppearance().gradient;
    return gradient.GetPlacedPoints();
  };
  // The triangle fills the same box from (1, 1) to (4, 4), so a gradient laid over the closed
  // shape as a whole has the same ends. One laid over the first short line would not.
  EXPECT_EQ(getEnds(0), getEnds(1));

  ChooseTool(ToolId::kDraw);
  ClickAt({5, 1});
  ClickAt({6, 1});
  At(2).SetFillType(FillType::kColor);
  // The fill was set directly on the object, so the workspace is told before the pen goes on with
  // it.
  workspace.Notify(Workspace::kObjects | Workspace::kSelection);
  Settle();
  ClickAt({6, 2});
  EXPECT_EQ(At(2).GetAppearance().fillType, FillType::kColor) << "the user's own";
}

TEST_F(ToolTest, ShapesStayWithoutAStrokeAfterAnOpenLineOfThePenHasGotOne) {
  workspace.GetDefaultAppearance().strokeType = StrokeType::kNone;
  ChooseTool(ToolId::kDraw);
  ClickAt({1, 1});
  ClickAt({2, 1});
  Press(Qt::Key_Escape);
  EXPECT_TRUE(At(0).HasStroke());
  ChooseTool(ToolId::kShapeRect);
  Drag({3, 1}, {4, 4});
  // The stroke that the open line was given belongs to that line only and may not get into the
  // defaults.
  EXPECT_FALSE(At(1).HasStroke());
}

TEST_F(ToolTest, ANodeOfThePenIsSmoothedTowardsTheNextOne) {
  ChooseTool(ToolId::kDraw);
  ClickAt({1, 1});
  ClickAt({3, 1});
  MoveTo({4, 4.5});  // on the way to the button
  // The node is made smooth while there is no next one, so its direction can only be settled by
  // the click that follows.
  ClickOn('mN2S');
  EXPECT_EQ(PathAt(0).GetNodeCount(), 2);
  ClickAt({3, 3});
  // The way comes in to the right and goes on downwards, so the tangent is the diagonal between
  // the two and the incoming handle points up and to the left by equal amounts.
  const Point handle = PathAt(0).GetNodes().at(2).Position() - Point(3, 1) * k;
  EXPECT_LT(handle.x, -1);
  EXPECT_NEAR(handle.x, handle.y, 1e-9);
  ClickAt({1, 3});
  // Two curves and one straight piece: 1 + 3 + 3 + 1 = 8 points, so the last node has stayed a
  // corner.
  EXPECT_EQ(PathAt(0).GetNodeCount(), 8) << "and no other";
}

TEST_F(ToolTest, UndoLeavesAPathThatThePenTookUpAsItWas) {
  // Once from the first end and once from the last, because taking it up at the first turns the
  // path round and undo has to turn it back.
  for (const Point end : {Point(1, 1), Point(3, 2)}) {
    ChooseTool(ToolId::kDraw);
    for (const Point& point : {Point(1, 1), Point(3, 1), Point(3, 2)}) ClickAt(point);
    Press(Qt::Key_Escape);
    const std::string before = DescribePage(Page());
    ClickAt(end);
    ClickAt({1, 3});
    ClickAt({2, 4});
    const std::string after = DescribePage(Page());
    Undo();
    Undo();
    EXPECT_EQ(DescribePage(Page()), before);
    ClickAt({1, 3});
    ClickAt({2, 4});
    EXPECT_EQ(DescribePage(Page()), after);
    // Two of these take back the new points and the third only lets go of the path. It must not go
    // on into the steps that drew it.
    for (int i = 0; i < 3; ++i) Undo();
    EXPECT_EQ(DescribePage(Page()), before);
    MoveTo({2, 3});
    ClickAt({4, 4});
    ClickAt({5, 4});
    // The pen has let go, so the two clicks make an object of their own and the old path keeps its
    // three nodes.
    EXPECT_EQ(Count(), 2);
    EXPECT_EQ(NodesAt(0).size(), 3);
    Press(Qt::Key_Escape);
    while (workspace.Run('undV')) continue;
    EXPECT_EQ(Count(), 0);
  }
}

TEST_F(ToolTest, WhatIsHeldIsOneStep) {
  workspace.GetWindow().ShowSection(SectionType::kPosition);
  Select({AddBox(1, 1, 1, 1)});
  const auto repeat = [this](QWidget* view, int times) {
    for (int i = 0; i < times; ++i) {
      // The last argument marks the event as a repeat of a held key. Plain presses would make
      // steps of their own.
      QKeyEvent event(QEvent::KeyPress, Qt::Key_Up, Qt::NoModifier, QString(), true);
      QApplication::sendEvent(view, &event);
      Settle();
    }
  };
  const auto hold = [&](QWidget* view) {
    view->setFocus();
    Hold(Qt::Key_Up);
    repeat(view, 9);
  };
  const auto getPlace = [this] { return At(0).GetPosition().y; };
  std::vector<double> places{getPlace()};
  // Twice on the canvas and twice in the field, so that two holds in the same place also stay two
  // steps. Each is one press with nine repeats.
  for (QWidget* view : {CanvasView(), CanvasView(), Find('ePsy'), Find('ePsy')}) {
    ASSERT_TRUE(view);
    hold(view);
    LetGo(Qt::Key_Up);
    places.push_back(getPlace());
  }
  EXPECT_EQ(History().GetStepCount(), 4);
  hold(CanvasView());
  // Saving in the middle of a hold splits it. Were the later repeats merged into the saved step,
  // the document would pass for saved though it has changed.
  History().SetSaved();
  places.push_back(getPlace());
  repeat(CanvasView(), 5);
  EXPECT_TRUE(History().IsModified());
  // There are six steps, four holds and the two halves of the last one, and six places to come
  // back to, so each undo must land on the place noted before its step.
  for (; !places.empty(); places.pop_back()) {
    workspace.Run('undV');
    EXPECT_NEAR(getPlace(), places.back(), 1e-9);
  }
}

TEST_F(ToolTest, NodesAreDraggedNudgedAndDeleted) {
  AddBox(1, 1, 2, 2);
  ChooseTool(ToolId::kArrowNode);
  Drag({1, 1}, {0.5, 0.5});
  EXPECT_EQ(NodesAt(0), Polygon({{0.5, 0.5}, {3, 1}, {3, 3}, {1, 3}, {0.5, 0.5}}));
  // Pressing on a straight side moves the whole side, so both its nodes go an inch to the right.
  Drag({3, 2}, {4, 2});
  EXPECT_EQ(NodesAt(0), Polygon({{0.5, 0.5}, {4, 1}, {4, 3}, {1, 3}, {0.5, 0.5}}));
  Drag({0.25, 0.25}, {2, 4});
  // The rectangle has marked two nodes, and the key moves them by one unit: 3 inches are 288
  // units, so the lower one is at 289.
  Press(Qt::Key_Down);
  EXPECT_EQ(NodesAt(0)[3], Point(1, 289 / k));
  ClickAt({4, 1});
  ClickAt({0.5, 0.5});
  Press(Qt::Key_Delete);
  EXPECT_EQ(NodesAt(0), Polygon({{4, 1}, {4, 3}, {1, 289 / k}, {4, 1}}));
  Press(Qt::Key_A, Qt::ControlModifier);
  // A path without nodes can't stay, so the object goes with its last node.
  Press(Qt::Key_Delete);
  EXPECT_EQ(Count(), 0);
}

TEST_F(ToolTest, HandlesKeepTheirNodesKindAndCurvesFollowThePointer) {
  ChooseTool(ToolId::kShapeCircle);
  Drag({1, 1}, {3, 3});
  ChooseTool(ToolId::kArrowNode);
  const auto node = [this](size_t i) { return PathAt(0).GetNodes()[i].Position() * (1 / k); };
  ClickAt(node(0));
  ClickOn('mN2E');
  Drag(node(1), node(1) + Point(0.5, 0));
  // Handle 1 and handle 11 belong to the same node, which is stored as both first and last. Their
  // mean is the node as long as they mirror each other.
  EXPECT_NEAR((node(1) + node(11)).x, 2 * node(0).x, 1e-9);  // across the path's seam
  const Point opposite = node(11);
  DragHolding(Qt::Key_Alt, node(1), node(1) + Point(-0.25, 0));
  EXPECT_EQ(node(11), opposite);

  const Point on = JOV_BezierCurve{node(6), node(7), node(8), node(9)}.GetPointAtTFrom(0.4);
  // The pulled point isn't the middle of the curve, and the bent curve still has to run through
  // the place where the pointer ends.
  Drag(on, on + Point(0.5, 0.5));
  const JOV_BezierCurve bent{node(6), node(7), node(8), node(9)};
  EXPECT_NEAR(bent.GetNearestPoint(on + Point(0.5, 0.5)).point.x, on.x + 0.5, kPixel);

  // Puts the handle a quarter of a pixel from its node, so that both are under the pointer. The
  // node must win, or it could no longer be moved.
  At(0).GetOwnPaths().GetPath(0)->MoveHandleMirrored(7, (node(6) + Point(kPixel / 4, 0)) * k);
  const Point corner = node(6);
  ClickAt(corner);
  Drag(corner + Point(kPixel, 0), corner + Point(1 + kPixel, 0));
  EXPECT_NEAR(node(6).x, corner.x + 1, 1e-9);
}

TEST_F(ToolTest, ArrowKeysMoveTheHandleThatWasClickedUntilSomethingElseIs) {
  ChooseTool(ToolId::kShapeCircle);
  Drag({1, 1}, {3, 3});
  ChooseTool(ToolId::kArrowNode);
  const auto node = [this](size_t i) { return PathAt(0).GetNodes()[i].Position() * (1 / k); };
  // Presses the key and returns how far the node went, in units. Rounding removes the noise of
  // converting to inches and back, so that the result can be compared with ==.
  const auto getWay = [&](size_t i, Qt::Key key) {  // of a node at the key
    const Point before = node(i);
    Press(key);
    const Point way = (node(i) - before) * k;
    return Point(std::round(way.x * 1e6) / 1e6, std::round(way.y * 1e6) / 1e6);
  };
  const Point right(1, 0), still;
  // Each handle with its node and the one across it, also where the path is closed.
  for (const auto& [handle, anchor, other] : {std::tuple(1, 0, 11), {11, 12, 1}, {4, 3, 2}}) {
    ClickAt(node(anchor));
    EXPECT_EQ(getWay(anchor, Qt::Key_Right), right);
    EXPECT_EQ(node(0), node(12));
    ClickOn('mN2E');
    ClickAt(node(handle));
    EXPECT_EQ(getWay(anchor, Qt::Key_Right), still);
    EXPECT_EQ(getWay(handle, Qt::Key_Right), right);
    // Undo puts the handle back but doesn't change what the keys are for.
    Undo();
    EXPECT_EQ(getWay(handle, Qt::Key_Right), right);
    EXPECT_EQ(getWay(other, Qt::Key_Right), right * -1);
    Press(Qt::Key_A, Qt::ControlModifier);
    EXPECT_EQ(getWay(6, Qt::Key_Right), right);
    ClickAt(node(anchor));
    ClickAt(node(handle));
    DragHolding(Qt::Key_Shift, node(6), node(6));
    EXPECT_EQ(getWay(anchor, Qt::Key_Right), right);
  }

  // A click beside a node isn't meant for a handle that is hardly seen, but a drag is.
  At(0).GetOwnPaths().GetPath(0)->MoveHandleMirrored(7, (node(6) + Point(6 * kPixel, 0)) * k);
  ClickAt(node(6));
  ClickAt(node(7));
  EXPECT_EQ(getWay(6, Qt::Key_Right), right);
  Drag(node(7), node(7) + Point(0.5, 0));
  EXPECT_EQ(getWay(6, Qt::Key_Right), still);
  for (const long kind : {'mN2P', 'mN2C'}) {
    Drag(node(7), node(7) + Point(0.1, 0));
    ClickOn(kind);
    EXPECT_EQ(getWay(6, Qt::Key_Right), right) << "its handles may be gone";
  }

  // The nodes of a shadow are those of the outline that it becomes.
  ChooseTool(ToolId::kShapeCircle);
  Drag({4, 1}, {6, 3});
  At(1).SetStyle(ObjectStyle::kShadow);
  ChooseTool(ToolId::kArrowNode);
  const auto shown = [this](size_t i) {
    return At(1).GetPathList().GetPath(0)->GetNodes()[i].Position() * (1 / k);
  };
  // The shown outline is read from what is displayed, since the shadow's nodes aren't those of the
  // circle's own path. Moving one turns the shadow into a plain object whose node must not have
  // shifted.
  const Point anchor = shown(3), handle = shown(4);
  ClickAt(anchor);
  ClickAt(handle);
  Press(Qt::Key_Right);
  EXPECT_EQ(At(1).GetAppearance().style, ObjectStyle::kNormal);
  EXPECT_EQ(shown(3), anchor);
  EXPECT_NEAR(shown(4).x, handle.x + kPixel, 1e-9);
}

TEST_F(ToolTest, ACurvePulledByItsOutlineKeepsTheKindsOfItsNodes) {
  ChooseTool(ToolId::kShapeCircle);
  Drag({1, 1}, {3, 3});
  ChooseTool(ToolId::kArrowNode);
  const auto node = [this](size_t i) { return PathAt(0).GetNodes()[i].Position() * (1 / k); };
  const auto pull = [&](Point way) {
    const Point on = JOV_BezierCurve{node(3), node(4), node(5), node(6)}.GetPointAtTFrom(0.5);
    Drag(on, on + way);
  };
  ClickAt(node(3));
  ClickOn('mN2S');
  ClickAt(node(6));
  ClickOn('mN2C');
  // The handle on the far side of the smooth node. It has to swing round when the curve is pulled,
  // so that both handles stay on one line, which a product of -1 of their directions says.
  const Point before = node(2);
  pull({0.5, 0.5});
  EXPECT_NE(node(2), before);
  EXPECT_NEAR(Dot(Unit(node(2) - node(3)), Unit(node(4) - node(3))), -1, 1e-9);
  EXPECT_EQ(PathAt(0).GetNodes()[3].m_nKind, JOV_VektPoint::kSmooth);
  EXPECT_EQ(PathAt(0).GetNodes()[6].m_nKind, JOV_VektPoint::kCusp);
  // The corner has no handle on its other side and must not get one from the pull.
  EXPECT_EQ(node(7), node(6));
  const Point handle = node(5);
  Drag(handle, handle + Point(0.25, 0));
  EXPECT_NEAR(node(5).x, handle.x + 0.25, kPixel) << "it can be grabbed";
}

TEST_F(ToolTest, ACircleThatIsPulledByItsOutlineStaysSmooth) {
  ChooseTool(ToolId::kShapeCircle);
  Drag({1, 1}, {3, 3});
  ChooseTool(ToolId::kArrowNode);
  const auto node = [this](size_t i) { return PathAt(0).GetNodes()[i].Position() * (1 / k); };
  // The cosine between the directions into and out of a node: 1 means that the line runs on
  // without a bend. The first node's incoming handle is number 11, beyond the seam.
  const auto getTurns = [&] {  // of the first curve's ends, across the path's seam
    return std::pair(Dot(Unit(node(0) - node(11)), Unit(node(1) - node(0))),
                     Dot(Unit(node(3) - node(2)), Unit(node(4) - node(3))));
  };
  const auto getMiddle = [&] {
    return JOV_BezierCurve{node(0), node(1), node(2), node(3)}.GetPointAtTFrom(0.5);
  };
  ClickAt(getMiddle());
  Drag(getMiddle(), getMiddle() + Point(-0.4, 0.1));
  EXPECT_NEAR(getTurns().first, 1, 1e-6);
  EXPECT_NEAR(getTurns().second, 1, 1e-6);
  // With Alt the neighbours are left as they are, so both ends of the pulled curve become corners.
  DragHolding(Qt::Key_Alt, getMiddle(), getMiddle() + Point(0.4, 0.3));
  EXPECT_LT(getTurns().first, 0.99);
  EXPECT_LT(getTurns().second, 0.99);
}

TEST_F(ToolTest, ACornerOfThePenStaysWhereACurveBesideItIsPulled) {
  ChooseTool(ToolId::kDraw);
  ClickAt({3, 2});
  Drag({2, 1}, {1, 1});
  ClickAt({3, 4});
  Drag({4, 1}, {3, 1});
  ClickAt({3, 2});
  ASSERT_TRUE(PathAt(0).IsClosed());
  ChooseTool(ToolId::kArrowNode);
  const auto getCurve = [this](size_t i) {
    const auto& nodes = PathAt(0).GetNodes();
    return JOV_BezierCurve{nodes[i].Position(), nodes[i + 1].Position(), nodes[i + 2].Position(),
                           nodes[i + 3].Position()};
  };
  // The last of four curves, ending in the corner where the first one begins. They meet there
  // without being smooth, so a pull on the first must leave this one exactly as it was.
  const JOV_BezierCurve lobe = getCurve(9);
  const Point on = getCurve(0).GetPointAtTFrom(0.5) * (1 / k);
  Drag(on, on + Point(0, -0.5));
  EXPECT_NEAR((getCurve(0).GetNearestPoint((on + Point(0, -0.5)) * k).point.y) / k, on.y - 0.5,
              0.02);
  EXPECT_EQ(getCurve(9), lobe) << "on the other side of the dip";
}

// As those of colours that were traced in layers.
TEST_F(ToolTest, OfNodesThatLieOnEachOtherAMarkedOneIsDraggedOrElseTheTopmost) {
  JOV_VektObject* below = AddBox(1, 1, 3, 3);
  Select({AddBox(2, 1, 2, 1), below});
  ChooseTool(ToolId::kArrowNode);
  // Both boxes have a corner at (4, 1) and neither is marked, so the one on top is dragged.
  Drag({4, 1}, {5, 0.5});
  EXPECT_EQ(NodesAt(0)[1], Point(4, 1));
  EXPECT_EQ(NodesAt(1)[1], Point(5, 0.5));
  Undo();

  // Marks the corner of the lower box while it alone is selected, then selects both. The mark has
  // to outlast that and decide which corner is dragged.
  Select({below});
  ClickAt({4, 1});
  Select({below, &At(1)});
  DragHolding(Qt::Key_Shift, {1.9, 1.9}, {2.1, 2.1});  // marks one of the box above, too
  Drag({4, 1}, {4.5, 1});
  EXPECT_EQ(NodesAt(0)[1], Point(4.5, 1));
  EXPECT_EQ(NodesAt(1)[1], Point(4, 1));
  // The other marked node goes along by the same half inch, from 2 to 2.5, although it belongs to
  // the box above.
  EXPECT_EQ(NodesAt(1)[3], Point(2.5, 2));
  Undo();

  Press(Qt::Key_A, Qt::ControlModifier);
  DragHolding(Qt::Key_Shift, {4, 1}, {4, 1});
  MoveTo({6, 4});
  EXPECT_EQ(ColorAt({4, 1}), QColor(0x55, 0x55, 0xFF)) << "that of the box below is still marked";

  JOV_VektObject* clip = Page().AddObject(std::make_unique<JOV_VektObjectGroup>());
  // Taking out the first child moves the other to its place, so index 0 is right both times. The
  // removed object is handed over and owned by the clip from then on.
  for (int i = 0; i < 2; ++i) clip->AddChild(At(0).RemoveFromParent());
  clip->AddChild(TestWorkspace::MakeBox(1, 1, 3, 3));
  clip->SetClipType(JOV_VektObject::kClipPath);
  ClickAt({6, 4});
  Select({clip});
  Drag({4, 1}, {5, 0.5});
  EXPECT_EQ(TestShapes::PathOf(*clip->GetChild(1)).GetNodes()[1].Position(), Point(5, 0.5) * k);
}

TEST_F(ToolTest, TheNodeUnderThePointerIsBlueOnlyWhileItIsMarked) {
  const QColor blue(0x1E, 0x7A, 0xE0), grey(0x88, 0x88, 0x88);
  AddBox(1, 1, 1, 1);
  ChooseTool(ToolId::kArrowNode);
  const auto pointAt = [this](Point node) {
    MoveTo(node);
    return ColorAt(node);
  };
  ClickAt({1, 1});
  EXPECT_EQ(pointAt({1, 1}), blue);
  EXPECT_EQ(pointAt({2, 1}), grey);
  DragHolding(Qt::Key_Shift, {1, 1}, {1, 1});
  EXPECT_EQ(pointAt({1, 1}), grey);

  ChooseTool(ToolId::kDraw);
  EXPECT_EQ(pointAt({2, 1}), grey) << "a click removes it";
  // Lending the node tool and giving it back makes what the pen knew about the pointer stale, so
  // the highlight goes and only returns with the next move.
  Hold(Qt::Key_Control);
  LetGo(Qt::Key_Control);
  EXPECT_NE(ColorAt({2, 1}), grey) << "the node tool may have moved it";
  EXPECT_EQ(pointAt({2, 1}), grey);
  Select({&At(0)});
  Press(Qt::Key_Delete);
  EXPECT_NE(ColorAt({2, 1}), grey);
}

TEST_F(ToolTest, TheNodeToolSelectsNothingUnseen) {
  AddBox(1, 1, 2, 2);
  JOV_VektObject* text = AddText("Text", 40, {5, 1});
  Select({text});
  ChooseTool(ToolId::kArrowNode);
  ClickAt({1, 1});
  EXPECT_EQ(Selection().GetObjects(), JOV_VektSelection::Objects{&At(0)});
  // The rectangle lies over the text as well, but the node tool has no nodes to show for it and so
  // doesn't select it.
  Drag({0.5, 0.5}, {7, 4});
  EXPECT_EQ(Selection().GetObjects(), JOV_VektSelection::Objects{&At(0)});
}

TEST_F(ToolTest, MarkedNodesStaySoThroughABandWithShiftAndUndo) {
  JOV_VektObject* plate = AddBox(1, 1, 4, 3);
  plate->GetOwnPaths().AddRect(JOV_Rect<double>(2, 2, 3, 3) * k);
  ChooseTool(ToolId::kArrowNode);
  const auto count = [this] { return JOV_VektNodeSelection(Page()).GetCount(); };
  Drag({1.75, 1.75}, {3.25, 3.25});
  EXPECT_EQ(count(), 4) << "around the hole";
  MouseDown({0.5, 0.5});
  MoveTo({1.25, 1.25});
  // While the rectangle is being drawn the old marks stay. Only the release replaces them, here by
  // the one corner at (1, 1).
  EXPECT_EQ(count(), 4);
  MouseUp({1.25, 1.25});
  EXPECT_EQ(count(), 1);
  DragHolding(Qt::Key_Shift, {0.5, 3.5}, {1.5, 4.5});
  EXPECT_EQ(count(), 2);
  Press(Qt::Key_Right);
  ClickAt({5, 1});
  Press(Qt::Key_Right);
  // Undo brings back the marks that belonged to the step: first the single corner, then the two
  // that had been moved together.
  Undo();
  EXPECT_EQ(count(), 1);
  Undo();
  EXPECT_EQ(count(), 2);
  Press(Qt::Key_Delete);
  // Two of four corners are gone. The other two and the repeated closing point make 3.
  EXPECT_EQ(PathAt(0).GetNodeCount(), 3);

  JOV_VektObject* layer = Page().GetRoot().AddChild(std::make_unique<JOV_VektObjectGroupFolder>());
  layer->AddChild(At(0).RemoveFromParent());
  Select({layer});
  Drag({1.75, 1.75}, {3.25, 3.25});
  EXPECT_EQ(count(), 4) << "in a layer that was selected";
}

TEST_F(ToolTest, OnlyNodesThatAreMeantAreMarked) {
  const auto count = [this] { return JOV_VektNodeSelection(Page()).GetCount(); };
  AddBox(1, 1, 4, 3);
  AddBox(6, 1, 1, 1);
  At(0).GetOwnPaths().AddRect(JOV_Rect<double>(2, 2, 3, 3) * k);
  ChooseTool(ToolId::kArrowNode);
  ClickAt({1, 1});
  Press(Qt::Key_A, Qt::ControlModifier);
  // The outline and the hole have 4 nodes each. The other box isn't open for editing, so its nodes
  // are left out.
  EXPECT_EQ(count(), 8) << "of the shape that is open";
  EXPECT_FALSE(At(1).IsSelected());
  Drag({5, 1}, {5, 1.5});
  EXPECT_EQ(count(), 8);
  Undo();
  // A move of one pixel is a click, so this reduces the marks to one, while the real drag before
  // kept them.
  Drag({5, 1}, {5 + kPixel, 1});
  EXPECT_EQ(count(), 1) << "that of a click";
  DragHolding(Qt::Key_Shift, {1, 1}, {1, 1});
  EXPECT_EQ(count(), 2);

  JOV_VektObject* inside = AddBox(2.25, 2.25, 0.5, 0.5);
  Drag({1.75, 1.75}, {3.25, 3.25});
  // The rectangle holds 4 nodes of the opening and 4 of the small box in it but none of the outer
  // outline, and both shapes are selected.
  EXPECT_EQ(count(), 8) << "around an opening and what lies in it";
  EXPECT_EQ(Selection().GetCount(), 2u);
  Drag({2.125, 2.125}, {2.875, 2.875});
  EXPECT_EQ(Selection().GetObjects(), JOV_VektSelection::Objects{inside});
  ClickAt({7.5, 3});
  Press(Qt::Key_A, Qt::ControlModifier);
  // With nothing selected the key marks 8 + 4 + 4 nodes of the three shapes.
  EXPECT_EQ(count(), 16) << "with no shape open, of all";
}

TEST_F(ToolTest, ATextFollowsItsLineWhileThatIsReshaped) {
  auto* pair = JOV_VektObjectGroupPath::CreateAround(*AddBox(2, 2, 2, 2), Point(2, 2) * k);
  ASSERT_TRUE(pair);
  pair->GetTextChild()->InsertText("Text", {.size = 30});
  workspace.Notify(Workspace::kObjects);
  const auto getTop = [this] {
    return static_cast<JOV_VektObjectGroupPath&>(At(0)).GetTextChild()->GetBounds().top / k;
  };
  ChooseTool(ToolId::kArrowNode);
  const double before = getTop();
  MouseDown({3, 2});
  MoveTo({3, 1.5});
  MoveTo({3, 1});
  // Checked before the button is released: the text is laid out again at each move and not only at
  // the end, and has gone up by the same inch as its line.
  EXPECT_NEAR(getTop(), before - 1, 0.01);
  MouseUp({3, 1});
  EXPECT_NEAR(getTop(), before - 1, 0.01);
  Undo();
  EXPECT_NEAR(getTop(), before, 1e-6);
  EXPECT_FALSE(History().CanUndo());
}

TEST_F(ToolTest, ABrushStrokeIsTheOffsetOfItsLine) {
  ChooseTool(ToolId::kDrawBrush);
  const Polygon line{Point(1, 1) * k, Point(4, 1) * k, Point(2, 3) * k, Point(2, 0.5) * k};
  Drag({{1, 1}, {4, 1}, {2, 3}, {2, 0.5}});
  // The brush is a quarter of an inch wide, so half of it is 12 units. The two areas may differ by
  // 0.3 percent, which leaves room for the smoothing.
  const Polygons wanted = polygons::Offset({line}, 12, {.end = polygons::End::kRound});
  EXPECT_LT(polygons::GetArea(
                polygons::Combine(GetShownArea(At(0)), wanted, polygons::Operation::kExclusiveOr)),
            polygons::GetArea(wanted) * 0.003);
  settings.brush_shape = 1;
  ClickAt({5, 1});
  EXPECT_THAT(At(1), LiesAt(4.875, 0.875, 0.25, 0.25));
  Drag({{5, 4}, {6, 3}, {5, 4}});
  // A square tip of 0.25 that goes an inch across and an inch up covers 0.25 * 0.25 for itself and
  // 0.25 for each direction. The way back adds nothing.
  EXPECT_NEAR(TestShapes::Area(At(2)) / k / k, 0.25 * 0.25 + 2 * 0.25, 1e-3);

  ChooseTool(ToolId::kDrawFreehand);
  ClickAt({7, 1});
  // Neither a click nor two pixels make a freehand line, so the count below is three brush strokes
  // and one line.
  Drag({7, 1}, {7 + 2 * kPixel, 1});
  workspace.GetDefaultAppearance().fillType = FillType::kGradient;
  Drag({{7, 1}, {7, 2}, {7, 3}, {7, 1}});
  ASSERT_EQ(Count(), 4);
  EXPECT_GT(At(3).GetSize().y, 1.9);
  EXPECT_FALSE(At(3).HasFill());
  EXPECT_FALSE(At(3).GetAppearance().gradient);
  // The point (15, 1.1) is about 2.6 off the line between the ends and stays. The other two are
  // then within 1 of the line that leads to it and are dropped.
  EXPECT_EQ(SimplifyPolyline(Polygon{{0, 0}, {5, 1}, {10, 0}, {15, 1.1}, {20, -2}}, 1).size(), 3);
}

TEST_F(ToolTest, ABrushStrokeHasNoTeethWhereThePointerWentFromPixelToPixel) {
  constexpr double kPixelWidth = 2.5;
  JOV_VektObjectShapeFreehand stroke;
  for (double angle = 0; angle < 2 * std::numbers::pi; angle += 0.01)
    stroke.AddPoint(
        Point(std::round(100 + 50 * std::cos(angle)), std::round(100 + 50 * std::sin(angle))) *
        (kPixelWidth / k));
  // The circle closes, so the stroke is a ring with an outer and an inner outline, and both are
  // checked for teeth.
  const auto ring = stroke.ConvertToShape({.size = 0.25}, kPixelWidth);
  ASSERT_EQ(ring->GetPathCount(), 2);
  for (const auto& path : ring->GetOwnPaths().GetPaths()) {
    const Polygon points = PathToPolyline(*path, 0.1);
    for (size_t i = 2; i < points.size(); ++i)
      EXPECT_GT(Dot(Unit(points[i] - points[i - 1]), Unit(points[i - 1] - points[i - 2])), 0.95);
  }
}

/// A slow hand, as a pointer reports it that goes from pixel to pixel.
JOV_VektObjectShapeFreehand DrawSlowly(const Polygon& pixels, double pixel) {
  JOV_VektObjectShapeFreehand stroke;
  // Walks along the polygon in half pixels and rounds to whole ones, which gives the staircase of
  // a slow mouse, with points that occur twice. The corners are in pixels, and the second argument
  // says how many units a pixel is.
  for (size_t i = 1; i < pixels.size(); ++i)
    for (double t = 0; t <= 1; t += 0.5 / GetPointDistance(pixels[i - 1], pixels[i])) {
      const JOV_Point<double> at = Interpolate(pixels[i - 1], pixels[i], t);
      stroke.AddPoint(JOV_Point<double>(std::round(at.x), std::round(at.y)) * (pixel / k));
    }
  return stroke;
}

TEST_F(ToolTest, ABrushStrokeHasFewNodes) {
  for (const double tip : {0.05, 0.25, 0.5, 2.0}) {
    SCOPED_TRACE(tip);
    JOV_VektObjectShapeFreehand stroke;
    for (double angle = 0; angle < 0.6; angle += 0.01)
      stroke.AddPoint(Point(std::cos(angle), std::sin(angle)) * 20);
    EXPECT_LT(stroke.ConvertToShape({.size = tip}, 1)->GetNodeCount(), 40);
  }
}

TEST_F(ToolTest, ABrushIsAsRoundAsItsTipAtEveryZoom) {
  for (const double pixel : {2.44, 1.0, 0.25, 0.06}) {
    SCOPED_TRACE(pixel);
    JOV_VektObjectShapeFreehand stroke;
    stroke.AddPoint({1, 1});
    // The tip is 20 pixels wide at each zoom, so the outline must keep 10 pixels from the centre
    // within 0.7. A fixed tolerance in units would make it angular when zoomed in.
    const auto dot = stroke.ConvertToShape({.size = 20 * pixel / k}, pixel);
    for (const JOV_Point<double> point : PathToPolyline(TestShapes::PathOf(*dot), pixel / 10))
      EXPECT_NEAR(GetPointDistance(point, Point(1, 1) * k), 10 * pixel, 0.7 * pixel);
  }
}

TEST_F(ToolTest, RubbingWithABroadTipIsQuick) {
  JOV_VektObjectShapeFreehand stroke;
  // Sixty rounds that drift slowly outwards give nearly 1900 points whose strokes overlap almost
  // entirely, which is the costly case for joining them.
  for (double angle = 0; angle < 60 * 2 * std::numbers::pi; angle += 0.2)
    stroke.AddPoint(Point(2 + angle / 400 + std::cos(angle) / 4, 2 + std::sin(angle) / 4));
  const auto rub = [&stroke] {
    for (const bool bSquare : {false, true}) EXPECT_TRUE(stroke.ConvertToShape({1, bSquare}, 1));
  };
  EXPECT_EQ(limits::Run({.seconds = 10}, rub), limits::Outcome::kDone);
}

TEST_F(ToolTest, ASlowFreehandLineIsSmoothAndKeepsItsCorners) {
  for (const double pixel : {2.44, 1.0, 0.25}) {
    SCOPED_TRACE(pixel);
    Polygon arc, loop;
    for (double angle = 0; angle < 5.5; angle += 0.1) {
      arc.push_back(Point(std::cos(angle), std::sin(angle)) * 90);
      loop.push_back(Point(std::cos(angle), std::sin(angle)) * 8);
    }
    for (const Polygon& way : {arc, loop})
      for (const double smoothing : {0.0, 20.0}) {
        const auto line = DrawSlowly(way, pixel).ConvertToShape(smoothing, pixel);
        const JOV_VektPath& path = TestShapes::PathOf(*line);
        EXPECT_LT(path.GetNodeCount(), 90);
        const Polygon points = PathToPolyline(path, pixel / 20);
        // At angle 0 a circle runs straight along y, and the smoothed line has to start that way
        // instead of with a step of the staircase. The small loop bends sooner, so it is given
        // more room.
        EXPECT_GT(Unit(points[1] - points[0]).y, way == arc ? 0.98 : 0.8);
        for (size_t i = 2; i < points.size(); ++i)
          EXPECT_GT(Dot(Unit(points[i] - points[i - 1]), Unit(points[i - 1] - points[i - 2])), 0.8);
      }

    const Polygon square{{0, 0}, {80, 7}, {73, 87}, {-7, 80}, {0, 3}};
    const auto line = DrawSlowly(square, pixel).ConvertToShape(20, pixel);
    const auto& nodes = TestShapes::PathOf(*line).GetNodes();
    ASSERT_EQ(nodes.size(), 5);
    // Smoothing must not round off real corners: five nodes remain, each within 1.5 pixels of
    // where it was drawn.
    for (size_t i = 0; i < 5; ++i)
      EXPECT_LT(GetPointDistance(nodes[i].Position(), square[i] * pixel), 1.5 * pixel);
  }
}

/// The sharpest turn of a closed path, as a cosine.
double GetSharpestTurn(const JOV_VektPath& path) {
  const Polygon points = PathToPolyline(path, 0.02);
  double sharpest = 1;
  for (size_t i = 1; i < points.size(); ++i) {
    // The last point repeats the first, so what follows it is point 1. Going on with point 0 would
    // give a piece of no length and miss a corner at the seam.
    const auto next = points[i + 1 < points.size() ? i + 1 : 1];
    sharpest = std::min(sharpest, Dot(Unit(points[i] - points[i - 1]), Unit(next - points[i])));
  }
  return sharpest;
}

TEST_F(ToolTest, ARingDrawnByHandIsSmoothAllAround) {
  for (const double pixel : {2.44, 1.0, 0.3})
    for (const double radius : {8.0, 15.0, 40.0})
      for (double start = 0; start < 6; start += 0.7) {
        SCOPED_TRACE(testing::Message() << pixel << " " << radius << " " << start);
        Polygon ring;
        for (int i = 0; i <= 60; ++i) {
          const double angle = start + 2 * std::numbers::pi * i / 60;
          ring.push_back(Point(std::cos(angle), std::sin(angle)) * radius);
        }
        auto stroke = DrawSlowly(ring, pixel);
        // For some of the rings the end misses the start by a pixel each way. The path must still
        // close, and without a kink where the ends meet.
        const Point beside = start > 3 ? Point(pixel, -pixel) : Point();  // a hand misses the start
        stroke.AddPoint((stroke.GetPoints()[0] + beside) * (1 / k));
        const auto line = stroke.ConvertToShape(20, pixel);
        ASSERT_TRUE(TestShapes::PathOf(*line).IsClosed());
        EXPECT_GT(GetSharpestTurn(TestShapes::PathOf(*line)), 0.95);
        const auto brush = stroke.ConvertToShape({.size = 4 * pixel / k}, pixel);
        for (const auto& path : brush->GetOwnPaths().GetPaths())
          EXPECT_GT(GetSharpestTurn(*path), 0.95);
      }
  // A drop that begins at its tip keeps it.
  Polygon drop;
  for (double t = 0; t <= 1; t += 0.02)
    drop.push_back(Point(std::sin(2 * std::numbers::pi * t), 3 * std::sin(std::numbers::pi * t)) *
                   10);
  drop.push_back(drop[0]);
  const auto line = DrawSlowly(drop, 2.44).ConvertToShape(20, 2.44);
  // The drop leaves its tip along (2, 3) and returns along (2, -3), which is a cosine of (4 - 9) /
  // 13, about -0.38. Smoothing may soften that a little, but not as far as 0.4.
  EXPECT_LT(GetSharpestTurn(TestShapes::PathOf(*line)), 0.4);
}

TEST_F(ToolTest, ASmallFreehandLoopKeepsItsSize) {
  Polygon loop;
  for (double angle = 0; angle < 2 * std::numbers::pi; angle += 0.1)
    loop.push_back(Point(std::cos(angle), std::sin(angle)) * 5);
  const auto line = DrawSlowly(loop, 1).ConvertToShape(0, 1);
  const double area =
      std::abs(polygons::GetArea({PathToPolyline(TestShapes::PathOf(*line), 0.05)}));
  // A radius of 5 gives an area of about 78.5. Smoothing that cuts across the bends would make so
  // small a loop visibly smaller.
  EXPECT_NEAR(area, 25 * std::numbers::pi, 4);
}

TEST_F(ToolTest, ALassoOfSomePixelsIsWhatWasDrawn) {
  const JOV_VektObjectShapeFreehand stroke =
      DrawSlowly({{0, 0}, {30, 0}, {30, 30}, {0, 30}, {0, 1}}, 0.02);
  // At this zoom 30 pixels are only 0.6 units, so a tolerance fixed in units would swallow the
  // lasso.
  EXPECT_NEAR(stroke.ConvertToLoop(0.02).GetCurveBounds().Width(), 0.6, 1e-9);
}

TEST_F(ToolTest, WhatLiesUnderTheDesignIsSeenWhereItIsBeingErased) {
  settings.show_grid = false;
  settings.m_bShowPageColor = true;
  Page().SetColor(JOV_Color::kBlue);
  workspace.Notify(Workspace::kSettings);
  AddBox(1, 1, 4, 2)->SetFillType(FillType::kColor);
  ChooseTool(ToolId::kErase);
  for (const QColor under : {Qt::blue, Qt::red}) {
    EXPECT_NE(ColorAt({2.5, 2}), under);
    MouseDown({2, 2});
    MoveTo({3, 2});
    // Read with the button down: the preview has to show what is behind the design, first the page
    // colour and, in the second pass, the photo that is set below.
    EXPECT_EQ(ColorAt({2.5, 2}), under);
    MouseUp({3, 2});
    Undo();
    auto photo = TestWorkspace::MakeBox(0, 0, 5, 5);
    photo->SetFillType(FillType::kColor);
    photo->SetFillColor(JOV_Color::kRed);
    Page().SetScanImage(std::move(photo));
  }
}

TEST_F(ToolTest, TheKnifesLineIsSeenOnRed) {
  JOV_VektObject* box = AddBox(1, 1, 4, 2);
  box->SetFillType(FillType::kColor);
  box->SetFillColor(JOV_Color::kRed);
  ChooseTool(ToolId::kCut);
  MouseDown({0.5, 2});
  MoveTo({5, 2});
  bool isSeen = false;
  // Four neighbouring pixels are looked at because the line need not be white at each of them; one
  // is enough to be seen on red.
  for (int i = 0; i < 4; ++i) isSeen |= ColorAt({2 + i * kPixel, 2}) == QColor(Qt::white);
  EXPECT_TRUE(isSeen);
  MouseUp({5, 2});
}

TEST_F(ToolTest, TheInvertedEraserAddsToWhatIsCut) {
  AddBox(1, 1, 2, 2)->SetCutDrawType(CutDrawType::kPrintCutPrint);
  AddBox(1, 1, 2, 2);
  ChooseTool(ToolId::kErase);
  ClickOn('cInv');
  // Only the cut box on top may grow. It was 2 high, and the stroke goes down to 4.
  Drag({2, 2}, {2, 4});
  EXPECT_GT(At(1).GetSize().y, 3);

  JOV_VektObject* layer = Page().AddObject(std::make_unique<JOV_VektObjectGroupFolder>());
  layer->AddChild(TestWorkspace::MakeBox(4, 1, 3, 3));
  layer->AddChild(TestWorkspace::MakeBox(5, 2, 1, 1));
  Drag({5.5, 2.5}, {5.5, 3.5});
  EXPECT_GT(layer->GetChild(1)->GetSize().y, 1.5) << "to the letter and not its plate";
}

TEST_F(ToolTest, AClickOnLettersEditsTheirTextWhateverRoomOthersHaveThere) {
  auto *year = AddText("2024", 0.3, {4, 2}), *card = AddText("Happy Birthday\nAnna", 0.8, {1, 1});
  ASSERT_TRUE(card->GetBounds().Contains(year->GetBounds().Center()));
  ChooseTool(ToolId::kText);
  ClickAt(year->GetCenter());
  EXPECT_EQ(GetSelectedText(workspace), year);
  // Letter 16 is in the second line, "Anna", away from the year.
  ClickAt(BoxOf(card, 16).Center());
  EXPECT_EQ(GetSelectedText(workspace), card);

  // Two words over each other, and one whose upright box has empty corners.
  auto* other = AddText("2025", 0.3, year->GetPosition());
  ClickAt(year->GetCenter());
  EXPECT_EQ(GetSelectedText(workspace), other);
  // With two words on each other, a click takes the upper one, unless the lower one is selected
  // already.
  Select({year});
  ClickAt(year->GetCenter());
  EXPECT_EQ(GetSelectedText(workspace), year);
  auto* slanted = AddText("WWWWWWWW", 0.4, {1, 4});
  slanted->RotateAboutCenter(45);
  // Near the ends of the upright box of a text turned by 45 degrees there are no letters, so the
  // click is on empty ground and no text is edited.
  ClickAt(slanted->GetPosition() + Point(0.2, 0.2));
  EXPECT_EQ(GetSelectedText(workspace), nullptr);
  ClickAt(slanted->GetPosition() + slanted->GetSize() - Point(0.2, 0.2));
  EXPECT_EQ(GetSelectedText(workspace), nullptr);
  ClickAt(slanted->GetCenter());
  EXPECT_EQ(GetSelectedText(workspace), slanted);
}

TEST_F(ToolTest, AClickOnASmallNameEditsItAlsoInTheRoomThatALargeNumberHas) {
  const auto edits = [this](Point point) {
    ClickAt(point);
    return GetSelectedText(workspace);
  };
  auto *below = AddText("Anna", 0.5, {1.5, 2.6}), *number = AddText("35", 3, {1, 0.3});
  auto* onIt = AddText("Tom", 0.4, number->GetCenter());
  // Makes sure that the small name really lies in the room of a digit, or the clicks below would
  // prove nothing.
  ASSERT_TRUE(number->FindGlyphAt(below->GetCenter() * k));
  DoubleClickAt(BoxOf(number, 0).Center());
  ASSERT_EQ(GetSelectedText(workspace), number);
  EXPECT_EQ(edits(below->GetCenter()), below);
  EXPECT_EQ(edits(onIt->GetCenter()), onIt);
  EXPECT_EQ(edits(BoxOf(number, 0).Center()), number);

  // The letters of a bent text have their boxes, too.
  ChooseTool(ToolId::kTextArch);
  ClickAt({6, 4});
  TypeText("Eva");
  JOV_VektObjectGroupText* arched = GetSelectedText(workspace);
  AddText("II", 3, {5, 2.5});
  EXPECT_EQ(edits(BoxOf(arched, 1).Center()), arched);
}

TEST_F(ToolTest, AClickJustBelowTheEditedLettersStaysInThemAlsoOverTheirShadow) {
  auto *shadow = AddText("Anna", 1, {1.1, 1.1}), *name = AddText("Anna", 1, {1, 1});
  ChooseTool(ToolId::kText);
  ClickAt(BoxOf(name, 1).Center());
  ASSERT_EQ(GetSelectedText(workspace), name);
  const Point below{name->GetCenter().x, name->GetBounds().bottom / k + 0.05};
  // The click has to be over the shadow and just outside the edited text, so that there is a
  // choice to get wrong.
  ASSERT_TRUE(shadow->GetBounds().Contains(below * k));
  ClickAt(below);
  EXPECT_EQ(GetSelectedText(workspace), name);
}

TEST_F(ToolTest, AClickOnTheLettersOfASelectedShadowStaysInThemAlsoWhereItIsTheLargerOne) {
  auto *shadow = AddText("Anna", 1.1, {1, 1}), *name = AddText("Anna", 1, {1, 1});
  ChooseTool(ToolId::kText);
  for (auto* text : {shadow, name}) {
    Select({text});
    ClickAt(BoxOf(name, 1).Center());
    EXPECT_EQ(GetSelectedText(workspace), text);
  }
}

TEST_F(ToolTest, ADoubleClickEditsTheTextThatTheArrowPicksAlsoOverASmallerOne) {
  auto *name = AddText("Anna", 0.5, {2, 2}), *bar = AddText("I", 3, {2, 1});
  const Point both{bar->GetCenter().x, name->GetCenter().y};
  ASSERT_TRUE(name->GetBounds().Contains(both * k));
  // Both texts have their box here, but the double click comes from the arrow, which goes by the
  // ink on top. The text tool by itself would prefer the smaller text.
  DoubleClickAt(both);
  EXPECT_EQ(GetSelectedText(workspace), bar);
  EXPECT_TRUE(Selection().HasTextCursor());
}

TEST_F(ToolTest, DeleteInTheEditMenuIsForTheCaretOrElseForWhatIsSelected) {
  for (const ToolId tool :
       {ToolId::kText, ToolId::kTextVert, ToolId::kTextPath, ToolId::kTextArch}) {
    SCOPED_TRACE(int(tool));
    Select({AddBox(1, 1, 1, 1)});
    ChooseTool(tool);
    // While a text tool is chosen, Delete is for letters and doesn't touch a selected box. The
    // menu entry does, as long as there is no caret.
    Press(Qt::Key_Delete);
    EXPECT_EQ(Count(), 1u) << "the key is the letters'";
    EXPECT_TRUE(ChooseMenuItem('mOxx'));
    EXPECT_EQ(Count(), 0u);
  }
  ChooseTool(ToolId::kText);
  ClickAt({2, 2});
  TypeText("Anna");
  Press(Qt::Key_Home);
  EXPECT_TRUE(ChooseMenuItem('mOxx'));
  EXPECT_EQ(GetSelectedText(workspace)->GetText(), "nna");
}

TEST_F(ToolTest, LettersOfAnotherVisitAreAnUndoStepOfTheirOwn) {
  ChooseTool(ToolId::kText);
  ClickAt({1, 2});
  TypeText("Ann");
  ChooseTool(ToolId::kArrow);
  ChooseTool(ToolId::kText);
  TypeText("a");
  ASSERT_EQ(GetSelectedText(workspace)->GetText().Std(), "Anna");
  // Letters typed without a pause are one step, but leaving the tool ends it, so this undo takes
  // back the "a" alone.
  Undo();
  EXPECT_EQ(GetSelectedText(workspace)->GetText().Std(), "Ann");
}

TEST_F(ToolTest, LettersDeletedInARowAreUndoneTogether) {
  const auto erase = [this](std::initializer_list<Qt::Key> keys) {
    for (const Qt::Key key : keys) Press(key);
  };
  ChooseTool(ToolId::kText);
  ClickAt({1, 2});
  TypeText("Bethany");
  // Keys of the same run make one step: "Bethany" to "Betha", then to "tha". After typing "Ma",
  // Backspace and Delete together lead from "Matha" to "Mha". Removing the selected "h" is a step
  // of its own, and the Backspace after it another, from "Ma" to "a".
  erase({Qt::Key_Backspace, Qt::Key_Backspace});
  Press(Qt::Key_Home);
  erase({Qt::Key_Delete, Qt::Key_Delete});
  TypeText("Ma");
  erase({Qt::Key_Backspace, Qt::Key_Delete});
  Press(Qt::Key_Right, Qt::ShiftModifier);
  erase({Qt::Key_Backspace, Qt::Key_Backspace});
  EXPECT_EQ(GetSelectedText(workspace)->GetText(), "a");
  for (const char* before : {"Ma", "Mha", "Matha", "tha", "Betha", "Bethany"}) {
    Undo();
    ASSERT_TRUE(GetSelectedText(workspace));
    EXPECT_EQ(GetSelectedText(workspace)->GetText().Std(), before);
  }
}

TEST_F(ToolTest, TheTextToolPassesOverWhatAClipHides) {
  ChooseTool(ToolId::kText);
  ClickAt({1, 2});
  TypeText("WWWW");
  ChooseTool(ToolId::kArrow);
  const JOV_Point<double> corner = At(0).GetPosition(), size = At(0).GetSize();
  // The box covers only the left third of the word, and the click at four fifths of its width hits
  // letters that the clip hides. A new text has to begin there.
  Select({&At(0), AddBox(corner.x, corner.y, size.x / 3, size.y)});
  ChooseMenuItem('mCPm');
  ChooseTool(ToolId::kText);
  ClickAt(corner + size * 0.8);
  TypeText("A");
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), 2);
}

TEST_F(ToolTest, AWordThatFramesAPictureIsTypedAnewAndEmptiedLetsItGo) {
  AddBox(0.5, 0.5, 5, 3);
  JOV_VektObjectGroupText* word = AddText("HH", 2, {1, 1});
  Select({&At(0), word});
  ChooseMenuItem('mCPm');
  ASSERT_EQ(Count(), 1);
  const auto type = [&](const char* text) {
    TypeText(text);
    ChooseTool(ToolId::kArrow);
    EXPECT_EQ(Selection().GetAt(0), &At(0)) << "it is moved with its picture";
  };
  ChooseTool(ToolId::kText);
  Select({word});  // as in the list of layers
  type("a");
  EXPECT_EQ(word->GetText(), "HHa");
  ChooseTool(ToolId::kText);
  ClickAt(BoxOf(word, 0).Center());
  Press(Qt::Key_End);
  type("b");
  EXPECT_EQ(word->GetText(), "HHab");

  ChooseTool(ToolId::kText);
  ClickAt(BoxOf(word, 0).Center());
  Press(Qt::Key_A, Qt::ControlModifier);
  workspace.Run('sall');
  Press(Qt::Key_Delete);
  ChooseTool(ToolId::kArrow);
  ASSERT_EQ(Count(), 1);
  EXPECT_EQ(At(0).GetClipType(), JOV_VektObject::kNoClip);
  // An emptied word can't frame anything, so the clip is undone and the picture's single outline
  // is left.
  EXPECT_EQ(At(0).GetPathCount(), 1);
  Undo();
  EXPECT_EQ(At(0).GetClipType(), JOV_VektObject::kClipPath);
  // The picture has 1 outline, the two H one each, and "a" and "b" two each with their holes: 1 +
  // 2 + 4 = 7.
  EXPECT_EQ(At(0).GetPathCount(), 7);
  EXPECT_EQ(Selection().GetAt(0), &At(0)) << "with its picture";
}

TEST_F(ToolTest, WhatKnifeEraserAndBridgeLeaveAddsUp) {
  AddBox(1, 1, 2, 2);
  AddBox(4, 1, 1, 2)->SetLocked(true);
  const auto area = [this] { return TestShapes::Area(At(0)) / k / k; };
  ChooseTool(ToolId::kErase);
  Drag({0.5, 2}, {6, 2});
  EXPECT_NEAR(area(), 4 - 2 * 0.25, 1e-3);
  EXPECT_EQ(At(1).GetPathCount(), 1);
  Undo();
  ClickOn('cCls');
  // With this box ticked the outline stays open where it was erased, so length is measured: a
  // perimeter of 8 less two gaps as wide as the eraser.
  Drag({0.5, 2}, {6, 2});
  EXPECT_NEAR(TestShapes::Length(At(0)) / k, 8 - 2 * 0.25, 1e-3);
  Undo();
  ClickOn('cInv');
  Drag({2, 2}, {2, 4});
  // Below the box the stroke adds an inch by 0.25 and a half circle of radius 0.125, whose area is
  // pi / 128.
  EXPECT_NEAR(area(), 4 + 0.25 + std::numbers::pi / 128, 2e-3);
  Undo();

  ChooseTool(ToolId::kStencilBridge);
  Drag({2, 0.5}, {2, 3.5});
  EXPECT_NEAR(area(), 4 - 2 * 0.1, 1e-3);
  Undo();

  Select({&At(0), AddBox(1, 4, 1, 0.5)});
  ChooseMenuItem('mObg');
  ChooseTool(ToolId::kCut);
  Drag({0.5, 0.5}, {3.5, 3.5});  // through two nodes
  ASSERT_TRUE(At(1).IsLayer());
  const JOV_VektObject& pieces = *At(1).GetChild(0);
  ASSERT_EQ(pieces.GetChildren().size(), 2);
  // Cut from corner to corner, the pieces are two open halves of the outline with two sides of 2
  // inches each. The cut itself adds no length.
  for (const auto& piece : pieces.GetChildren())
    EXPECT_NEAR(TestShapes::Length(*piece), 4 * k, 1e-6);
  // Cutting through empty ground leaves no step, so the name on top is still that of the cut
  // before, and one undo brings up the grouping.
  Drag({6, 1}, {6, 3});
  EXPECT_EQ(History().GetUndoName(), JOV_String(4092));
  Undo();
  EXPECT_EQ(History().GetUndoName(), JOV_String(4002));
}

TEST_F(ToolTest, WhatIsMarkedToBeWeldedIsOneOutlineOnceItIsOpened) {
  for (const double at : {1.0, 1.5}) AddBox(at, at, 1, 1)->SetWeld(true);
  const auto getLength = [this] { return TestShapes::Length(Page().GetRoot()) / k; };
  ChooseTool(ToolId::kCut);
  Drag({0.5, 1.75}, {3, 1.75});
  // Two squares of perimeter 4 overlap in one of perimeter 2, so their joined outline is 4 + 4 - 2
  // = 6 long. Undo must bring back two separate boxes.
  EXPECT_NEAR(getLength(), 6, 1e-2);
  Undo();
  EXPECT_EQ(Count(), 2);
  ChooseTool(ToolId::kErase);
  settings.erase_keep_closed = false;
  Drag({0.5, 1.25}, {3, 1.25});
  EXPECT_NEAR(getLength(), 6 - 2 * 0.25, 1e-2);
  Undo();
  EXPECT_EQ(Count(), 2);
}

TEST_F(ToolTest, CroppingKeepsWhatIsInsideAndAMissDeletesNothing) {
  AddBox(1, 1, 2, 2);
  AddBox(5, 1, 1, 1);
  ChooseTool(ToolId::kCrop);
  Drag({4, 3}, {5, 4});
  platform::Timer reader;  // of the message, which may come after a progress window
  // The message is modal and holds up the key press below until it is answered, so a timer looks
  // for its button and clicks it.
  reader.Start(5, [this] {
    if (Find('btn3', QApplication::activeModalWidget())) ClickOn('ok  ');
  });
  Press(Qt::Key_Return);
  EXPECT_EQ(Count(), 2);
  Drag({1, 1}, {2.5, 2.5});
  // Dragging inside the frame moves it by an inch to 2..3.5, and the next drag takes its corner to
  // (2.5, 1.5). Then 2 pixels are ignored and 3 count, so what is left of the box begins at 2.5
  // plus 3 pixels.
  Drag({2, 2}, {3, 3});
  Drag({2, 2}, {2.5, 1.5});
  Drag({3, 2}, {3 + 2 * kPixel, 2});
  Drag({3, 2}, {3 + 3 * kPixel, 2});
  Press(Qt::Key_Return);
  ASSERT_EQ(Count(), 1);
  EXPECT_THAT(At(0), LiesAt(2.5 + 3 * kPixel, 1.5, 0.5 - 3 * kPixel, 1.5));
}

TEST_F(ToolTest, DistortingMapsTheBoxOntoItsCornersInOneStep) {
  Select({AddBox(1, 1, 2, 2)});
  const std::string before = DescribePage(Page());
  ChooseTool(ToolId::kDistort);
  ClickAt({3, 1});
  EXPECT_FALSE(History().CanUndo());
  Drag({3, 1}, {4, 0.5});
  Drag({1, 3}, {0.5, 4});
  EXPECT_EQ(NodesAt(0), Polygon({{1, 1}, {4, 0.5}, {3, 3}, {0.5, 4}, {1, 1}}));
  // The neighbouring corners are at (4, 0.5) and (0.5, 4), so their diagonal crosses the way at
  // 2.25. Beyond it the shape would fold over.
  Drag({1, 1}, {4, 4});  // stops short of the diagonal
  EXPECT_THAT(NodesAt(0)[0].x, testing::AllOf(testing::Gt(2.15), testing::Lt(2.25)));
  // Three corners dragged one after the other are a single step, and one undo returns to the plain
  // box.
  Undo();
  EXPECT_EQ(DescribePage(Page()), before);

  Drag({3, 1}, {4, 0.5});
  settings.arrow_key_increment = 1;
  // The arrow key moves the distorted box down by an inch and so ends the run of corner drags. The
  // next drag starts a new step, which makes three to undo.
  Press(Qt::Key_Down);
  Drag({4, 1.5}, {3, 2});
  EXPECT_EQ(NodesAt(0), Polygon({{1, 2}, {3, 2}, {3, 4}, {1, 4}, {1, 2}}));
  for (int i = 0; i < 3; ++i) Undo();
  EXPECT_EQ(DescribePage(Page()), before);
}

TEST_F(ToolTest, EyedropperAndGradientChangeTheSelectionsLook) {
  const JOV_VektGradient gradient;
  JOV_VektObject* source = AddBox(1, 1, 1, 1);
  source->SetGradient(&gradient);
  source->SetFillType(FillType::kGradient);
  source->SetStrokeColor(JOV_Color::kBlue);
  Select({AddBox(3, 1, 1, 1)});
  ChooseTool(ToolId::kEyeDropper);
  // With 2 only the stroke is taken over and with 0 the whole look, which the fill that is still
  // no gradient after the first click shows.
  settings.dropper_sample = 2;
  ClickAt({1.5, 1.5});
  EXPECT_EQ(At(1).GetAppearance().strokeColor, JOV_Color(JOV_Color::kBlue));
  EXPECT_NE(At(1).GetAppearance().fillType, FillType::kGradient);
  settings.dropper_sample = 0;
  ClickAt({1.5, 1.5});

  ChooseTool(ToolId::kGradient);
  Drag({3, 1}, {4, 2});
  // A click without a drag leaves the gradient as it is and adds no step, or the undo below would
  // take back the wrong thing.
  ClickAt({3, 3});
  EXPECT_EQ(At(1).GetAppearance().gradient->GetPoints().end, Point(4, 2) * k);
  Undo();
  EXPECT_EQ(History().GetUndoName(), JOV_String(4091));
}

TEST_F(ToolTest, TheEyedropperShowsOnlyWhatItTakes) {
  JOV_VektObject* source = AddBox(1, 1, 1, 1);
  source->SetFillType(FillType::kColor);
  source->SetFillColor(JOV_Color::kRed);
  source->SetStrokeType(StrokeType::kColor);
  source->SetStrokeColor(JOV_Color::kBlue);
  ChooseTool(ToolId::kEyeDropper);
  for (const auto& [sample, hasFill, hasStroke] :
       {std::tuple(0, true, true), {1, true, false}, {2, false, true}}) {
    settings.dropper_sample = sample;
    MouseDown({1.5, 1.5});
    // While the button is down, samples of the colours are shown beside the pointer. These two
    // places are in the one for the fill and the one for the stroke.
    EXPECT_EQ(ColorAt(Point(1.5, 1.5) + Point(28, 22) * kPixel) == QColor(Qt::red), hasFill);
    EXPECT_EQ(ColorAt(Point(1.5, 1.5) + Point(14, 22) * kPixel) == QColor(Qt::blue), hasStroke);
    MouseUp({1.5, 1.5});
  }
}

TEST_F(ToolTest, TheEyedropperTakesWhatIsPaintedThereBeforeAFillThatEndsNearby) {
  const JOV_Color card(10, 20, 30), label(40, 50, 60), beside(70, 80, 90);
  const auto add = [this](JOV_Rect<double> box, const JOV_Color& color) {
    JOV_VektObject* shape = AddBox(box.left, box.top, box.Width(), box.Height());
    shape->SetFillType(FillType::kColor);
    shape->SetFillColor(color);
    shape->SetStrokeType(StrokeType::kNone);
  };
  add({1, 1, 5, 4}, card);
  add({2, 2, 3, 3}, label);
  add({6, 1, 7, 2}, beside);
  ChooseTool(ToolId::kEyeDropper);
  const auto take = [this](Point point) {
    ClickAt(point);
    return workspace.GetDefaultAppearance().fillColor;
  };
  EXPECT_EQ(take({2.5, 2.5}), label);
  // Two pixels beside the label is near enough to hit its outline, but the card is painted at that
  // very place and comes first.
  EXPECT_EQ(take({3 + 2 * kPixel, 2.5}), card);
  EXPECT_EQ(take({7 + 2 * kPixel, 1.5}), beside) << "nothing else is there";
}

TEST_F(ToolTest, TheEyedropperTakesDashesWhereTheyHideNoFill) {
  const JOV_VektStrokeDash dashes = GetLineStyles().GetStyles().at(1);
  AddBox(1, 1, 1, 1)->SetDashSettings(&dashes);
  AddBox(3, 1, 1, 1)->SetFillType(FillType::kNone);
  AddBox(5, 1, 1, 1)->SetFillType(FillType::kColor);
  AddBox(7, 1, 1, 1);
  for (int i = 0; i < 4; ++i) At(i).SetStrokeType(StrokeType::kColor);
  Select({&At(1), &At(2)});
  ChooseTool(ToolId::kEyeDropper);
  settings.dropper_sample = 2;
  // Just inside the upper edge, so on the stroke of the dashed box. The selected box without a
  // fill gets the dashes and the filled one does not.
  ClickAt({1, 1.02});
  ASSERT_TRUE(At(1).GetDashSettings());
  EXPECT_TRUE(At(1).GetDashSettings()->Equals(dashes));
  EXPECT_FALSE(At(2).GetDashSettings());
  ClickAt({7, 1.02});
  EXPECT_TRUE(At(1).GetDashSettings()) << "a solid line leaves dashes alone";
  settings.dropper_sample = 0;
  ClickAt({1, 1.02});
  EXPECT_TRUE(At(2).GetDashSettings()) << "it looks like the first box now";
  ChooseTool(ToolId::kShapeRect);
  Drag({1, 4}, {2, 5});
  EXPECT_FALSE(At(4).GetDashSettings()) << "what is drawn next would be cut in dashes, too";
}

TEST_F(ToolTest, ZoomHandAndRulerOnlyLook) {
  ChooseTool(ToolId::kRuler);
  Drag({1, 1}, {4, 5});
  // The way of 3 across and 4 down is 5 inches long, and 5 * 25.4 = 127.
  EXPECT_EQ(static_cast<QLabel*>(Find('sDis'))->text(), "127.00 mm");
  DragHolding(Qt::Key_Shift, {1, 3}, {3, 2});
  EXPECT_EQ(static_cast<QLabel*>(Find('sAng'))->text(), "-45.00");

  Press(Qt::Key_Z);
  const QPoint fixed = Pixel({2, 2});
  ClickAt({2, 2});
  EXPECT_DOUBLE_EQ(Canvas().GetZoom(), 1.2);
  EXPECT_LE((Pixel({2, 2}) - fixed).manhattanLength(), 2);
  Hold(Qt::Key_Alt);
  // More clicks than needed, as nine steps of 1.2 already go below 0.2, to see that the zoom stops
  // at its lower limit.
  for (int i = 0; i < 10; ++i) ClickAt({2, 2});
  LetGo(Qt::Key_Alt);
  EXPECT_DOUBLE_EQ(Canvas().GetZoom(), 0.2);
  SetOption('eZmm', "200");
  EXPECT_DOUBLE_EQ(Canvas().GetZoom(), 2);

  ChooseTool(ToolId::kHand);
  Canvas().ZoomAt(1, {5, 5});
  const QPoint before = Pixel({});
  MouseAt({200, 200}, QEvent::MouseButtonPress);
  MouseAt({170, 160}, QEvent::MouseMove);
  MouseAt({170, 160}, QEvent::MouseButtonRelease);
  EXPECT_EQ(Pixel({}) - before, QPoint(-30, -40));

  ChooseTool(ToolId::kArrow);
  Hold(Qt::Key_Space);
  Hold(Qt::Key_Control);
  Drag({4, 4}, {6, 5});
  EXPECT_GT(Canvas().GetZoom(), 3) << "on the rectangle";
}

TEST_F(ToolTest, ADoubleClickOnATextEditsIt) {
  PasteTextAsObject(workspace, "H");
  At(0).SetPosition(2, 2);
  // The first click was for the project on the welcome screen.
  MouseAt(Pixel(At(0).GetCenter()), QEvent::MouseButtonDblClick);
  MouseAt(Pixel(At(0).GetCenter()), QEvent::MouseButtonRelease);
  EXPECT_FALSE(Selection().HasTextCursor());
  DoubleClickAt(At(0).GetCenter());
  EXPECT_EQ(Canvas().GetToolType(), ToolId::kText);
  EXPECT_TRUE(Selection().HasTextCursor());
}

TEST_F(ToolTest, ADoubleClickInTheBoxOfASelectedTextEditsIt) {
  for (const bool isOnLabel : {false, true}) {
    JOV_VektObject* label = isOnLabel ? AddBox(0.1, 0.1, 7, 4.8) : nullptr;
    ChooseTool(ToolId::kTextArch);
    ClickAt({3, 3});
    TypeText("Birthday");
    ChooseTool(ToolId::kArrow);
    JOV_VektObject* text = Selection().GetAt(0);
    const JOV_Rect<double> box = Selection().GetBoundsInUnits();
    // A point in the box of the bent text but under its letters. It opens the text only if that is
    // selected; otherwise the double click goes to the label, if there is one, and nothing is
    // edited.
    const Point beside{box.Center().x, box.bottom - 0.2};
    DoubleClickAt(beside);
    EXPECT_EQ(Canvas().GetToolType(), ToolId::kTextArch);
    EXPECT_THAT(Selection().GetObjects(), testing::ElementsAre(text)) << isOnLabel;

    ChooseTool(ToolId::kArrow);
    Select({});
    DoubleClickAt(beside);
    EXPECT_EQ(Canvas().GetToolType(), ToolId::kArrow);
    EXPECT_EQ(Selection().GetAt(0), label);
    Select({text});
    Press(Qt::Key_Delete);
  }
}

TEST_F(ToolTest, RandomGesturesAreOneStepEachAndCanAllBeUndone) {
  settings.snap_obj = true;
  for (int i = 0; i < 6; ++i) AddBox(0.5 + i, 0.5 + i % 3, 1.5, 1.5);
  At(0).SetStyle(ObjectStyle::kShadow);
  Select({&At(1), &At(2)});
  ChooseMenuItem('mObg');
  Selection().Rotate(90, 90, {3, 2.5});
  PasteTextAsObject(workspace, "Ok");
  // The objects are prepared with commands that can be undone, so the history is emptied for the
  // last undo to end at this state.
  History().Clear();
  std::vector<ToolId> tools;
  for (const ToolInfo& row : ToolRow::GetAll())
    if (!IsTextTool(row.id) && row.id != ToolId::kCrop && row.hintPage < 5) tools.push_back(row.id);
  // Those that have most to get wrong.
  for (int i = 0; i < 5; ++i)
    tools.insert(tools.end(), {ToolId::kArrow, ToolId::kArrowNode, ToolId::kDraw});
  std::mt19937 random(18);
  const auto pick = [&](const auto& all) { return all[random() % std::size(all)]; };
  // On a coarse grid, so that nodes and handles are hit.
  const auto place = [&] { return Point(double(random() % 13) / 2, double(random() % 9) / 2); };
  constexpr Qt::Key kHeld[] = {Qt::Key_Shift, Qt::Key_Alt, Qt::Key_Control, Qt::Key_CapsLock,
                               Qt::Key_CapsLock};
  constexpr Qt::Key kKeys[] = {Qt::Key_Escape, Qt::Key_Delete, Qt::Key_Left, Qt::Key_Return};

  History().SetSaved();
  const std::string first = DescribePage(Page());
  for (int gesture = 0; gesture < 150; ++gesture) {
    if (gesture % 3 == 0) ChooseTool(pick(tools));
    SCOPED_TRACE(testing::Message() << gesture << " with tool " << Canvas().GetToolType());
    const int64_t revision = History().GetRevision();
    const std::string before = DescribePage(Page());
    const Qt::Key held = pick(kHeld);
    Hold(held);
    // One gesture in four ends where it began, so that clicks come up as well as drags.
    const Point from = place(), to = random() % 4 ? place() : from;
    MouseDown(from);
    MoveTo(to);
    // In a quarter of the cases something breaks in while the button is down: a key, another tool
    // or the loss of the focus. A half-finished gesture must still end as one step or none.
    switch (random() % 12) {
      case 0:
        Press(pick(kKeys));
        break;
      case 1:
        ChooseTool(pick(tools));
        break;
      case 2:
        CanvasView()->clearFocus();
        break;
    }
    MouseUp(to);
    LetGo(held);
    // If the gesture has changed the page, one undo must bring back exactly the page before it,
    // and redo then lets the run go on from the changed one.
    if (History().GetRevision() - revision > 1) {  // taking a drag back counts too
      workspace.Run('undV');
      ASSERT_EQ(DescribePage(Page()), before);
      workspace.Run('redV');
    }
    if (random() % 6 == 0) Press(pick(kKeys));
  }
  const std::string last = DescribePage(Page());
  // Guards against a run in which the gestures did nothing, where undoing and redoing the whole
  // history would succeed without proving anything.
  ASSERT_NE(last, first);
  while (workspace.Run('undV')) continue;
  EXPECT_EQ(DescribePage(Page()), first);
  while (workspace.Run('redV')) continue;
  EXPECT_EQ(DescribePage(Page()), last);
}

}  // namespace

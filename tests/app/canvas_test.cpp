/*
 * Drives the canvas with mouse, key, wheel and drop events in a test window, then checks what the
 * tool hears, what happens to the page and which colours appear on screen. Static rows make two
 * tools, a footer section and a file opener known to the program before a test starts. The fixture
 * chooses the first tool, which notes what it is told in a shared list that the tests compare.
 * Notifications arrive at a later turn of the main queue, so tests let events settle before they
 * look. Points are in inches, but paths and Counted take 96 units to the inch.
 */
#include <QAbstractScrollArea>
#include <QMimeData>
#include <QScrollBar>

#include <gmock/gmock.h>

#include "document/objects/group.h"
#include "support/test_window.h"
#include "workspace/canvas/page_previews.h"
#include "workspace/file_openers.h"
#include "workspace/tools/footer_section.h"
#include "workspace/tools/tool_table.h"

using testing::ElementsAre;

namespace {

// Two numbers that no real tool has.
constexpr auto kProbe = ToolId(12), kLent = ToolId(5);

// It outlives each test, so the fixture empties it. A test whose own preparation may reach the
// tool clears it once more before the part that counts.
std::vector<std::string> s_heard;

class Probe : public JOV_VektToolUI {
 public:
  using JOV_VektToolUI::JOV_VektToolUI;

  void OnMouseDown(const ToolMouse& mouse) override {
    s_heard.push_back("down");
    pressed = mouse.point;
  }
  void OnMouseMove(const ToolMouse& mouse) override {
    // A plain move leaves only its point and no entry, so the lists compared below don't depend on
    // how many such moves arrive.
    if (mouse.HasShift()) s_heard.push_back("shifted move");
    pointer = mouse.point;
  }
  void OnMouseUp(const ToolMouse&) override { s_heard.push_back("up"); }
  void OnSuspend() override { s_heard.push_back("suspend"); }
  void OnResume() override { s_heard.push_back("resume"); }
  void CancelAction() override { s_heard.push_back("cancel"); }
  // The comma operator drops the void result of push_back and returns true, so the key counts as
  // taken by the tool.
  bool OnKeyEscape() override { return s_heard.push_back("escape"), true; }
  void OnModifiersChanged(unsigned modifiers) override {
    // Lays the second tool over this one. Nothing here takes it off again: the test of lending
    // relies on the canvas for that.
    if (modifiers & kModifierAlt) m_Canvas.PushTool(kLent);
  }

  JOV_Point<double> pressed, pointer;
};
// The key is what the fixture types to choose this tool. Both rows name the same button, so
// holding that button lists both, and this one stands before the lent one because 8 is less than
// 9.
const ToolRow s_probe({.id = kProbe,
                       .make = Make<Probe>,
                       .button = 'bHnd',
                       .place = 8,
                       .icon = "tool_hand32",
                       .key = 'q'});
const ToolRow s_lent({.id = kLent,
                      .make = Make<JOV_VektToolUI>,
                      .button = 'bHnd',
                      .place = 9,
                      .icon = "tool_hand32"});
// Ties the form to the lent tool alone. Tests look for its control 'mCev' to learn whether the
// footer has followed a change of tool.
const FooterSectionRow s_footer({kLent, "JOVNS_VektOptionsCutterViewController",
                                 Make<JOV_VektFooterSectionUI>});

/// Counts how often it is drawn.
class Counted : public JOV_VektObjectShape {
 public:
  // The counter belongs to the test and is only referred to, so it can still be read after the
  // page has taken the object over.
  Counted(int& count, double x, double y) : m_nCount(count) {
    GetOwnPaths().AddRect({x, y, x + 96, y + 96});
  }
  // The incremented count turns into the result, which is true from the first call on. Nothing is
  // painted, so a test must judge by the count and not by a colour.
  bool Draw(JOV_GfxContext2d&, unsigned, const JOV_Color*, const JOV_Color*) const override {
    return ++m_nCount;
  }

 private:
  int& m_nCount;
};

std::vector<std::pair<std::string, JOV_Point<double>>> s_dropped;
// The opener dereferences the point without asking, so a file of this kind has to come with one,
// as a drop on the canvas does.
const FileOpenerRow kProbeFiles(
    {.takes = [](const JOV_Path& file) { return file.GetExtension() == "probe"; },
     .open = [](Workspace&, const JOV_Path& file,
                auto point) { s_dropped.emplace_back(file.GetFileName(), *point); }});

class CanvasTest : public testing::Test, public TestWindow {
 protected:
  // Typing the key makes the probe the current tool. Whatever that caused in the list is dropped,
  // so a test sees only its own events.
  CanvasTest() {
    TypeText("q");
    s_heard.clear();
  }
  void AddRedBox(double x, double y, double width, double height) {
    workspace.ApplyPreferences();  // as the start does: fills in full strength
    JOV_VektObject* box = AddBox(x, y, width, height);
    box->SetFillType(FillType::kColor);
    box->SetFillColor(JOV_Color::kRed);
    // Without a stroke the red begins exactly at the given edge, on which the search for the
    // object's edge at every zoom depends.
    box->SetStrokeType(StrokeType::kNone);
  }
};

TEST_F(CanvasTest, AToolHearsTheMouseInInchesAndOnlyEscapeWhileItDrags) {
  Select({AddBox(1, 1, 1, 1)});
  MouseDown({2, 1.5});
  EXPECT_EQ(static_cast<Probe*>(Canvas().GetCurrentTool())->pressed, Point(2, 1.5));
  // The button is still down, so this must not delete the selected box, and the Alt that follows
  // must not lend the other tool: "suspend" would show up in the list. Only after the button is up
  // does Backspace empty the page.
  Press(Qt::Key_Delete);
  Hold(Qt::Key_Alt);
  LetGo(Qt::Key_Alt);
  Hold(Qt::Key_Shift);
  LetGo(Qt::Key_Shift);
  Press(Qt::Key_Escape);
  MouseUp({3, 3});
  EXPECT_THAT(s_heard, ElementsAre("down", "shifted move", "escape", "up"));
  EXPECT_FALSE(Page().IsEmpty());
  Press(Qt::Key_Backspace);
  EXPECT_TRUE(Page().IsEmpty());
}

TEST_F(CanvasTest, AToolIsLentAsLongAsTheKeyIsHeld) {
  Hold(Qt::Key_Alt);
  ClickAt({1, 1});
  EXPECT_EQ(Canvas().GetToolType(), kLent);
  EXPECT_EQ(Canvas().GetBaseToolType(), kProbe);
  // The key is still held, and its release would go elsewhere once the focus has left. Losing the
  // focus must therefore end the loan too, and the probe hears "resume" last.
  CanvasView()->clearFocus();
  EXPECT_EQ(Canvas().GetToolType(), kProbe);
  EXPECT_EQ(s_heard.front(), "suspend");
  EXPECT_EQ(s_heard.back(), "resume");
}

TEST_F(CanvasTest, AHeldButtonListsItsToolsAndTheFooterFollowsTheChoice) {
  auto* button = qobject_cast<QAbstractButton*>(Find('bHnd'));
  EXPECT_TRUE(button->isChecked());
  EXPECT_FALSE(Find('mCev'));
  platform::Timer user;
  // The list opens while the button is held, so the keys have to come from a timer that is already
  // running. End goes to the last entry, which is the lent tool, and Return takes it.
  user.Start(5, [] {
    if (QWidget* list = QApplication::activePopupWidget())
      for (const Qt::Key key : {Qt::Key_End, Qt::Key_Return}) QTest::keyClick(list, key);
  });
  // The screen may be lower than the window, and below it there is no room for a list.
  Native()->move(Native()->pos() - button->mapToGlobal(QPoint()));
  QTest::mousePress(button, Qt::LeftButton);
  ASSERT_TRUE(QTest::qWaitFor([&] { return Canvas().GetToolType() == kLent; }));
  QTest::mouseRelease(button, Qt::LeftButton);
  Settle();
  EXPECT_TRUE(Find('mCev'));

  // Each document has its own tool, so the new one shows neither the checked button nor the footer
  // of the lent tool. The button itself remembers the last choice from its list: a plain click
  // brings the lent tool and not the probe.
  workspace.NewDocument();
  Settle();
  EXPECT_FALSE(button->isChecked() || Find('mCev'));
  ClickOn('bHnd');
  EXPECT_EQ(Canvas().GetToolType(), kLent);
}

TEST_F(CanvasTest, ZoomingLeavesTheToolAloneAndOtherCommandsEndItsAction) {
  // Commands normally end the tool's action before they run. Zooming is the exception, so that one
  // can zoom in the middle of a drag; Select All then gives exactly one "cancel".
  ChooseMenuItem('mZmi');
  EXPECT_THAT(s_heard, testing::IsEmpty());
  ChooseMenuItem('sall');
  EXPECT_THAT(s_heard, ElementsAre("cancel"));
}

TEST_F(CanvasTest, TheMatFitsTheWindowUntilTheUserZooms) {
  Press(Qt::Key_0, Qt::ControlModifier);
  const double fit = Canvas().GetZoom();
  EXPECT_TRUE(
      Canvas().GetViewRect().Contains(Canvas().DocumentRectToView({-0.5, -0.5, 12.5, 12.5})));
  // After Ctrl+0 the fit stays in force, so a larger window raises the zoom without another
  // command.
  Native()->resize(1280, 900);
  Settle();
  EXPECT_GT(Canvas().GetZoom(), fit);

  // From 1.0, the Equal and Plus keys each add 0.1, giving 1.2, and the new window size no longer
  // matters. Of the 13 steps down, 11 reach 0.1 and the last two must change nothing, as that is
  // the lower limit.
  Press(Qt::Key_1, Qt::ControlModifier);
  Press(Qt::Key_Equal, Qt::ControlModifier);
  Press(Qt::Key_Plus, Qt::ControlModifier);
  Native()->resize(1280, 720);
  Settle();
  EXPECT_NEAR(Canvas().GetZoom(), 1.2, 1e-9);
  for (int i = 0; i < 13; ++i) Press(Qt::Key_Minus, Qt::ControlModifier);
  EXPECT_NEAR(Canvas().GetZoom(), 0.1, 1e-9);
}

TEST_F(CanvasTest, TheWheelZoomsAtThePointerAndScrollsAsTheBarsDo) {
  const QPoint pixel = Pixel({3, 2});
  Hold(Qt::Key_Control);
  Wheel({3, 2}, 3);
  LetGo(Qt::Key_Control);
  EXPECT_GT(Canvas().GetZoom(), 1.5);
  // The point under the pointer may shift by one pixel at most over all three notches, since
  // scroll positions are whole pixels.
  EXPECT_LE((Pixel({3, 2}) - pixel).manhattanLength(), 1);

  QScrollBar* bar = qobject_cast<QAbstractScrollArea*>(Find('uPgs'))->verticalScrollBar();
  const int before = bar->value();
  const QPoint corner = Pixel({});
  Wheel({3, 2}, -1);
  // Scrolling down moves the page up by just as much as the bar's value grows. The tool must also
  // hear a new point although the mouse stood still, for another part of the page now lies beneath
  // it.
  EXPECT_EQ(corner - Pixel({}), QPoint(0, bar->value() - before));
  EXPECT_GT(bar->value(), before);
  EXPECT_GT(static_cast<Probe*>(Canvas().GetCurrentTool())->pointer.y, 2.1);  // what lies there now
  bar->setValue(before);
  EXPECT_EQ(Pixel({}), corner);
  // Far more notches than the page is long: some of the mat still has to be in view at the end.
  Wheel({3, 2}, -1000);
  EXPECT_TRUE(Canvas().GetViewRect().Touches(Canvas().DocumentRectToView({0, 0, 12, 12})));
}

TEST_F(CanvasTest, RulerGridGuideAndObjectAgreeAtEveryZoomInEveryUnit) {
  workspace.GetSettings().user_grid_hsubdivisions = 1;
  Data().SetOrientation(JOV_VektData::kHorizontal, false);
  for (const auto& [length, units, unit] : {std::tuple(12.0, DocumentUnits::kInch, 1.0),
                                            {1200.0, DocumentUnits::kInch, 1.0},
                                            {1200.0, DocumentUnits::kMillimeter, 1 / 2.54},
                                            {12.0, DocumentUnits::kCentimeter, 1 / 2.54}}) {
    // The mark lies on a grid line in every row. With centimetres, unit is 1 / 2.54, so 1100 of
    // them are about 433.07 inches, which is the 110th line at a distance of 10 centimetres; on
    // the short mat it is the first line.
    const double x = unit * (length > 12 ? 1100 : 10);
    Data().SetMatSize(length, 12);
    Data().SetUnits(units);
    Page().RemoveAllObjects();
    Page().GetGuides().Clear();
    workspace.GetSettings().user_grid_hdistance = unit * 10;
    workspace.Notify(Workspace::kEverything);
    Settle();
    for (const double zoom : {0.1, 0.37, 1.0, 16.0, 99.0}) {
      SCOPED_TRACE(testing::Message() << length << " inches, zoom " << zoom);
      Canvas().ZoomAt(zoom, {x, 5.3});
      const QPoint at = Pixel({x, 5.3});
      // The first pixel of a row around the mark that differs from what is left of it.
      const auto findEdge = [&](int y) {
        Settle();
        const QImage picture = CanvasView()->grab().toImage();
        // The picture has device pixels while the mark is in logical ones. At a ratio of 2 and a
        // mark at 200, columns 394 to 407 are searched, and a change at column 401 gives 200.5.
        // Without a change the result is -1, which fails the comparison.
        const double scale = picture.devicePixelRatio();
        for (int pixel = int((at.x() - 3) * scale); pixel < (at.x() + 4) * scale; ++pixel)
          for (int row = int(y * scale); row < (y + 4) * scale; ++row)
            if (picture.pixel(pixel, row) != picture.pixel(pixel - 1, row)) return pixel / scale;
        return -1.0;
      };
      EXPECT_NEAR(findEdge(12), at.x(), 1) << "ruler";
      EXPECT_NEAR(findEdge(at.y()), at.x(), 1) << "grid";
      // Switches the grid off, since its line at the same place would otherwise be found instead
      // of the guide or the object. The same command at the end of the round switches it on again
      // for the next zoom.
      ChooseMenuItem('mGrd');
      Page().GetGuides().Add({.kind = JOV_VektGuideline::kVertical, .x = x});
      workspace.Notify(Workspace::kView);
      EXPECT_NEAR(findEdge(at.y()), at.x(), 1) << "guide";
      Page().GetGuides().Clear();
      AddRedBox(x, 4, 1, 3);
      EXPECT_NEAR(findEdge(at.y()), at.x(), 1) << "object";
      Page().RemoveAllObjects();
      ChooseMenuItem('mGrd');
    }
  }
}

TEST_F(CanvasTest, GuidesArePulledOutPickedUpAndThrownBack) {
  const auto drag = [&](QPoint from, QPoint to) {
    MouseAt(from, QEvent::MouseButtonPress);
    MouseAt(to, QEvent::MouseMove);
    MouseAt(to, QEvent::MouseButtonRelease);
  };
  // A reference to the page's own list, so the checks below see each later change without asking
  // again.
  const JOV_VektGuidelineList::Guides& guides = Page().GetGuides().GetHorizontals();
  drag({200, 18}, {200, 20});
  EXPECT_TRUE(guides.empty());
  EXPECT_FALSE(History().IsModified());
  drag({200, 10}, Pixel({2, 1}));
  ASSERT_EQ(guides.size(), 1u);
  EXPECT_DOUBLE_EQ(guides[0]->y, 1);
  EXPECT_TRUE(History().IsModified());

  // A guide is picked up at the left edge of the view, at its own height. All these drags belong
  // to the guides, so the tool hears nothing of them.
  drag({10, Pixel({0, 1}).y()}, {10, Pixel({0, 2}).y()});
  ASSERT_EQ(guides.size(), 1u);
  EXPECT_DOUBLE_EQ(guides[0]->y, 2);
  drag({10, Pixel({0, 2}).y()}, {10, Pixel({0, 2}).y() - 2});
  EXPECT_DOUBLE_EQ(guides[0]->y, 2) << "the hand isn't still in a click";
  EXPECT_THAT(s_heard, testing::IsEmpty());
  // After this command the same pull to the top leaves the guide where it is; after 'mVGu' it
  // removes it.
  ChooseMenuItem('mVGl');
  drag({10, Pixel({0, 2}).y()}, {10, 5});
  EXPECT_EQ(guides.size(), 1u);
  ChooseMenuItem('mVGu');
  drag({10, Pixel({0, 2}).y()}, {10, 5});
  EXPECT_TRUE(guides.empty());
}

TEST_F(CanvasTest, ReturnAddsTheGuideThatWasTypedAndShowsIt) {
  Page().SetGuidesVisible(false);
  // Run doesn't return until the window is closed, so the typing is arranged beforehand. Return
  // adds a guide and leaves the window open for the next one, and closing it with 'not!' keeps
  // both.
  Later([this] {
    TypeText("2 in");  // which is the height of a horizontal one
    Press(Qt::Key_Return);
    TypeInto('eGly', "3 in");
    Press(Qt::Key_Return);
    ClickOn('not!');
  });
  EXPECT_TRUE(workspace.Run('mVGe'));
  const JOV_VektGuidelineList::Guides& guides = Page().GetGuides().GetHorizontals();
  ASSERT_EQ(guides.size(), 2u);
  EXPECT_DOUBLE_EQ(guides[1]->y, 3);
  EXPECT_TRUE(Page().AreGuidesVisible());
}

TEST_F(CanvasTest, OnlyWhatIsInSightIsDrawnAndNeverForTheOverlay) {
  workspace.ApplyPreferences();                            // fills at full strength
  workspace.GetWindow().ShowSection(SectionType::kHints);  // the layers draw objects too
  int seen = 0, unseen = 0;
  Page().AddObject(std::make_unique<Counted>(seen, 96, 96));
  // Its top is at 1100 / 96, about 11.5 inches, which is below what the window shows.
  Page().AddObject(std::make_unique<Counted>(unseen, 96, 1100));
  JOV_VektObject* box = AddBox(3, 1, 1, 1);
  ColorAt({});
  EXPECT_EQ(std::pair(seen, unseen), std::pair(1, 0));

  // Handles, pointer and text cursor change only the overlay, so the page's objects must not be
  // drawn again and the count stays at 1.
  Select({box});
  MoveTo({1.5, 1.5});
  Canvas().ShowTextCursor({1, 1}, {1, 2});
  ColorAt({});
  EXPECT_EQ(seen, 1);

  // Lifting costs one more drawing of the page, now without the box, and that is the second count.
  // The three moves after it reuse that picture, and the box's old place at 3.7, 1.7 is no longer
  // red.
  Canvas().LiftSelection(true);
  box->SetFillType(FillType::kColor);
  box->SetFillColor(JOV_Color::kRed);
  for (int i = 0; i < 3; ++i) {
    box->Move(0, 0.75);
    workspace.Notify(Workspace::kObjects);
    EXPECT_EQ(ColorAt(box->GetCenter() + Point(0.2, 0.2)), QColor(Qt::red));
  }
  EXPECT_NE(ColorAt({3.7, 1.7}), QColor(Qt::red));
  EXPECT_EQ(seen, 2);
}

TEST_F(CanvasTest, WhatIsDraggedLooksAsItIsHoweverManyNodesItHas) {
  AddRedBox(1, 1, 2, 2);
  JOV_VektObject* box = Page().GetRoot().GetChild(0);
  // The points swing between 100 and 101 units, about 1.04 inches, inside the box. They make it
  // costly to draw without changing its outline.
  for (int i = 0; i < 30'000; ++i) box->GetOwnPaths().LineTo(100 + i % 2, 100);
  box->GetOwnPaths().EndPath();
  AddRedBox(2, 2, 2, 2);
  JOV_VektObject* above = Page().GetRoot().GetChild(1);
  above->SetFillColor(JOV_Color::kBlue);
  Select({box});
  Canvas().LiftSelection(true);
  box->Move(0.5, 0);
  workspace.Notify(Workspace::kObjects);
  // The box now spans 1.5 to 3.5 inches. At 1.8 it lies alone, and at 2.8 the blue box still
  // covers it, so dragging keeps the order of the layers.
  EXPECT_EQ(ColorAt({1.8, 1.8}), QColor(Qt::red));
  EXPECT_EQ(ColorAt({2.8, 2.8}), QColor(Qt::blue));
}

TEST_F(CanvasTest, ALargeMapIsntDrawnAnewWhileOneOfItsPartsIsDragged) {
  workspace.GetWindow().ShowSection(SectionType::kHints);  // the layers draw objects too
  int drawn = 0;
  JOV_VektObject* clip = Page().AddObject(std::make_unique<JOV_VektObjectGroup>());
  JOV_VektObject* map = clip->AddChild(std::make_unique<Counted>(drawn, 96, 96));
  for (int i = 0; i < 30'000; ++i) map->GetOwnPaths().LineTo(100 + i % 2, 100);
  map->GetOwnPaths().EndPath();
  JOV_VektObject* part = clip->AddChild(TestWorkspace::MakeBox(1, 1, 0.5, 0.5));
  clip->AddChild(TestWorkspace::MakeBox(1, 1, 2, 2));
  clip->SetClipType(JOV_VektObject::kClipPath);
  Select({part});
  Canvas().LiftSelection(true);
  ColorAt({});
  // The first picture after lifting may draw the map. From here on only the move counts, and it
  // must not touch the map although both sit in the same clipped group.
  drawn = 0;
  part->Move(0.5, 0);
  workspace.Notify(Workspace::kObjects);
  ColorAt({});
  EXPECT_EQ(drawn, 0);
}

TEST_F(CanvasTest, TheHandlesOfALargeSelectionAreInSight) {
  Data().SetMatSize(300, 12);
  Select({AddBox(1, 1, 250, 2)});
  ChooseMenuItem('mZms');
  const JOV_Rect<double> room = Canvas().GetViewRect();
  const JOV_Rect<double> box = Canvas().DocumentRectToView(Selection().GetBoundsInUnits());
  // 30 pixels stay free on either side. In a view 1000 pixels wide, the 250 inches would thus take
  // 940 pixels, or 3.76 to the inch.
  EXPECT_NEAR(box.left - room.left, 30, 1);
  EXPECT_NEAR(room.right - box.right, 30, 1);
}

TEST_F(CanvasTest, APreviewHidesThePageAndKeepsToolsAwayUntilOneIsChosen) {
  AddRedBox(1, 1, 1, 1);
  bool ended = false;
  ToolCanvas::Preview preview =
      MakeCutPreview(workspace, {.cut = {TestWorkspace::MakeBox(3, 1, 1, 1)}});
  preview.onEnd = [&] { ended = true; };
  Canvas().ShowPreview(preview);
  // Showing the preview may itself tell the tool something; only the click below is to be judged.
  s_heard.clear();
  EXPECT_EQ(ColorAt({1.5, 1.5}), QColor(Qt::white));
  EXPECT_EQ(ColorAt({3, 1.5}), QColor(Qt::red));
  EXPECT_FALSE(Find('mImp')->isEnabled());
  ClickAt({1.5, 1.5});
  EXPECT_THAT(s_heard, testing::IsEmpty());
  // The probe is already the current tool, yet choosing it must end the preview, call onEnd and
  // bring the page back.
  ChooseTool(kProbe);
  EXPECT_TRUE(ended);
  EXPECT_EQ(ColorAt({1.5, 1.5}), QColor(Qt::red));
}

TEST_F(CanvasTest, WhatTheCameraSawStaysUnderAPreview) {
  AddRedBox(1, 1, 1, 1);
  // The box leaves the page's objects and becomes its scan image, so the red below can only come
  // from there, as the preview itself is empty.
  Page().SetScanImage(Page().GetRoot().GetChild(0)->RemoveFromParent());
  Settle();
  Canvas().ShowPreview(MakeCutPreview(workspace, {}));
  EXPECT_EQ(ColorAt({1.5, 1.5}), QColor(Qt::red));
}

TEST_F(CanvasTest, APreviewOfPrintedPartsShowsCutLinesOnlyWhereTheyAreTicked) {
  JOV_VektAppSettings& settings = workspace.GetSettings();
  settings.show_preview_print = true;
  for (const bool bCut : {true, false}) {
    settings.show_preview_cut = bCut;
    Canvas().ShowPreview(MakeCutPreview(workspace, {.cut = {TestWorkspace::MakeBox(3, 1, 1, 1)}}));
    // Looks at the left edge of the box to be cut, where its line runs.
    EXPECT_EQ(ColorAt({3, 1.5}) == QColor(Qt::red), bCut);
  }
}

TEST_F(CanvasTest, TheOverviewShowsAllPagesAndThePrintPreviewOnlyTheCurrentOne) {
  AddBox(1, 1, 1, 1);
  Data().AppendNewPage();
  AddBox(3, 1, 1, 1);
  Settle();
  // The pages lie over one another at their own coordinates, so the left edges of both boxes are
  // found where they were drawn.
  Canvas().ShowPreview(MakePagesOverview(workspace));
  EXPECT_EQ(ColorAt({1, 1.5}), QColor(Qt::red));
  EXPECT_EQ(ColorAt({3, 1.5}), QColor(Qt::red));
  Canvas().ShowPreview(MakePrintPreview(workspace, false));
  EXPECT_EQ(ColorAt({1, 1.5}), QColor(Qt::white));
  EXPECT_EQ(ColorAt({3, 1.5}), QColor(Qt::red));
}

TEST_F(CanvasTest, DroppedFilesGoToTheirOpenerWithThePoint) {
  // Both names have the extension that the opener takes; only the local file may reach it.
  DropFiles(CanvasView(), Pixel({2, 1}),
            {QUrl::fromLocalFile("/a/one.probe"), QUrl("https://example.org/two.probe")});
  Settle();
  EXPECT_THAT(s_dropped, ElementsAre(std::pair(std::string("one.probe"), Point(2, 1))));
}

TEST_F(CanvasTest, WhatIsDraggedInStaysWhereItComesFrom) {
  QMimeData picture;
  picture.setImageData(QImage(8, 8, QImage::Format_RGB32));
  const auto drop = [&](Qt::DropActions offered) {
    return DropOn(CanvasView(), Pixel({2, 1}), picture, offered, Qt::ShiftModifier);
  };
  // Shift asks for a move, but the source would delete its picture if told that one took place. So
  // the answer is a copy or, where only a move is offered, nothing done; the picture comes in both
  // times, hence two objects.
  EXPECT_EQ(drop(Qt::CopyAction | Qt::MoveAction), Qt::CopyAction);
  EXPECT_EQ(drop(Qt::MoveAction), Qt::IgnoreAction);
  Settle();
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), 2);
}

}  // namespace

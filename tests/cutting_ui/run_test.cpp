// From the Cut command to the machine.

#include <QAccessible>
#include <QLineEdit>
#include <QPushButton>
#include <QSlider>
#include <QTabBar>
#include <QTabWidget>
#include <QThread>
#include <set>

#include "app/sidebar/side_bar.h"
#include "cutting/ui/run/job_loop.h"
#include "cutting/ui/run/machine_windows.h"
#include "cutting/ui/run/progress_dialog.h"
#include "cutting/ui/window/cut_dialog.h"
#include "cutting/ui/window/job_dialog.h"
#include "cutting/ui/window/order_dialog.h"
#include "cutting/ui/window/save_dialog.h"
#include "cutting_ui/cut_test.h"
#include "cutting_ui/terminal.h"
#include "document/appearance/pen_set.h"
#include "document/objects/folder.h"
#include "document/output/printed_sheet.h"
#include "foundation/settings.h"
#include "imaging/gradient.h"
#include "online/cut_server.h"

namespace {

using Box = JOV_Rect<double>;
using CutRunTest = CutTest;

/// The boxes of what a machine cuts for some bytes, on the page.
std::vector<Box> ReadBack(const std::string& bytes, const JOV_VektCutter& cutter,
                          const JOV_VektData& document) {
  // The placement is worked out from the cutter's settings and the document as they are now, so
  // call this before either changes. There is one box for each stroke, in the order in which the
  // machine gets them.
  const JobPlacement placement(cutter, CutLayout::Of(document));
  std::vector<Box> boxes;
  for (const auto& stroke : Decode(bytes, cutter.GetProfile().driver).vStrokes) {
    // Starts inside out, so that the first point sets all four sides.
    Box& box = boxes.emplace_back(1e9, 1e9, -1e9, -1e9);
    for (const Point point : stroke) {
      const auto [x, y] = placement.ToPage(point);
      box = {std::min(box.left, x), std::min(box.top, y), std::max(box.right, x),
             std::max(box.bottom, y)};
    }
  }
  return boxes;
}

// The boxes of what the preview shows, in page units like those of ReadBack. Each outline counts
// once for each place of its part: two outlines at three places give six boxes.
std::vector<Box> GetShown(const JOV_VektControlCutPreviewData& data) {
  std::vector<Box> boxes;
  for (const auto& part : data.vParts)
    for (const Matrix3x3& place : part.vPlaces)
      for (CutOutline outline : part.vOutlines) {
        // Works on a copy, as the same outline is needed unmoved for the next place.
        outline.path.TransformAndBake(place);
        boxes.push_back(outline.path.GetCurveBounds());
      }
  return boxes;
}

bool IsNear(const Box& a, const Box& b) {
  return std::max({std::abs(a.left - b.left), std::abs(a.top - b.top), std::abs(a.right - b.right),
                   std::abs(a.bottom - b.bottom)}) < 0.3;
}

// As in the tests below, the windows are announced with Expect and ExpectMessage in the order in
// which they will open, and only then does Run start the command. With no cutter set up yet,
// Manage Cutters comes before the Cut window.
TEST_F(CutRunTest, AFirstCutAsksForTheCutterAndReachesItsPort) {
  AddBox(1, 1, 2, 2);
  Terminal machine;
  m_Clock.bWithRealTime = true;
  workspace.GetSettings().show_cut_data_sent_window = true;
  Expect("Manage Cutters", [&] {
    EXPECT_FALSE(Shown('bAdd')->isEnabled());
    Choose('mCmp', "Plotter Generic");
    ClickOn('ok  ');
  });
  Expect("Cut", [&] {
    // The cutter exists only since the window before, so its port cannot be set any earlier.
    PlugIn(*GetUserCutters().GetCurrent(), ConnectionType::kSerial, machine.path);
    TypeInto('eOvr', "0");
    Press(Qt::Key_Return);
    ASSERT_TRUE(Front()) << "Return in a field has started the cut";
    ClickOn('bCut');
  });
  ExpectMessage("has been sent");
  Run('mCut');
  const Box cut = Decode(machine.Read()).GetBounds();
  // 2 inches at 1016 machine steps each make 2032.
  EXPECT_NEAR(cut.Width(), 2032, 30);
  EXPECT_NEAR(cut.Height(), 2032, 30);
  EXPECT_TRUE(machine.IsFree());
}

// Opens the window directly on a session instead of through the command, once for each different
// set of driver and capabilities. A cutter whose set was seen before is skipped, because emplace
// then reports that nothing was added.
TEST_F(CutRunTest, EveryKindOfCutterGetsTheWindow) {
  AddBox(1, 1, 1, 1);
  std::set<std::tuple<Driver, uint64_t, uint64_t>> seen;  // all that the window goes by
  for (JOV_VektCutter* cutter : GetCutterCatalogue().GetCutters()) {
    const Profile& profile = cutter->GetProfile();
    if (profile.driver == Driver::kNone ||
        !seen.emplace(profile.driver, profile.capabilities, profile.capabilities2).second)
      continue;
    SCOPED_TRACE(cutter->GetCompanyName().Std());
    CutSession session(workspace, *cutter);
    Expect("Cut", [&] {
      EXPECT_TRUE(Shown('mMat'));
      // A machine with CAP2_NO_CUT has a button to save where the others have one to cut.
      EXPECT_TRUE(Shown(cutter->GetSettings().Has2(CAP2_NO_CUT) ? 'bSav' : 'bCut'));
      EXPECT_EQ(GetShown(FrontDialog<JOV_VektCutSettings2Dialog>().GetPreview().GetData()).size(),
                1);
      Front()->close();
    });
    // Closing the window counts as cancelling.
    EXPECT_EQ(JOV_VektCutSettings2Dialog(session).Run(&window), 'not!');
  }
}

// Compares the preview with the bytes sent, for six mixtures of orientation, origin, mirroring,
// copies and tiles. ReadBack undoes the placement, so both sides are in page units.
TEST_F(CutRunTest, TheKnifeGoesWhereThePreviewShows) {
  AddBox(1, 2, 0.75, 2);
  AddBox(2.5, 2.25, 0.5, 0.5);
  Data().SetMatSize(16, 12);
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  // Fields left out of a case are false or 0, which means no mirroring, copies or tiles.
  struct Case {
    bool bVertical, bAtOrigin;
    long mirror;
    bool bCopies, bTiles;
  };
  for (const Case c : {Case{false, false},
                       {true, false, 'cMrh'},
                       {false, true, 'cMrv'},
                       {true, true, 'cMrh', true},
                       {false, true, 0, true},
                       {true, true, 'cMrv', false, true}}) {
    SCOPED_TRACE(testing::Message()
                 << c.bVertical << c.bAtOrigin << c.mirror << c.bCopies << c.bTiles);
    Data().SetOrientation(JOV_VektData::Orientation(c.bVertical), false);
    // Settings outlive a case. A mirror left on from an earlier one would be turned off by the
    // click meant to turn it on.
    cutter.GetSettings().m_bCutMirrorH = cutter.GetSettings().m_bCutMirrorV = false;
    Page().GetTilingData().SetColumns({.nEven = 2});
    std::vector<Box> shown;
    Expect("Cut", [&] {
      Choose('mCmd', c.bAtOrigin);
      if (c.mirror) ClickOn(c.mirror);
      if (c.bCopies) {
        OpenTab(4);
        ClickOn('cCop');
        // 3 columns by 2 rows of the two boxes give the 12 expected below.
        TypeInto('eCol', "3");
        TypeInto('eRow', "2");
        Press(Qt::Key_Return);
      }
      if (c.bTiles) {
        OpenTab(3);
        ClickOn('cTil');
        QTest::mouseClick(Shown('uTlv'), Qt::LeftButton, {}, {15, 20});  // the first is left out
      }
      shown = GetShown(FrontDialog<JOV_VektCutSettings2Dialog>().GetPreview().GetData());
      ClickOn('bCut');
    });
    Run('mCut');
    const std::vector<Box> cut = ReadBack(TakeSent(), cutter, Data());
    // With the first of the two tiles left out, one of the two boxes remains.
    EXPECT_EQ(shown.size(), c.bTiles ? 1 : c.bCopies ? 12 : 2);
    ASSERT_EQ(cut.size(), shown.size());
    // The counts are equal and each shown box has exactly one partner, so the two sets match
    // whatever the order of cutting.
    for (const Box& box : shown)
      EXPECT_EQ(std::ranges::count_if(cut, [&](const Box& other) { return IsNear(box, other); }),
                1);
  }
}

// Both Cut Order windows open from inside the Cut handler, at its two clicks on 'bPrv', although
// they are announced after it.
TEST_F(CutRunTest, TheRowsOfTheOrderAreWhatIsSent) {
  for (const double x : {5, 1, 7, 3}) AddBox(x, 9 - x, 1, 1);
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  cutter.GetSettings().m_nCutMode = CutMode::kWysiwyg;
  std::vector<Box> rows;
  Expect("Cut", [&] {
    ClickOn('bPrv');
    // The first Cut Order window applied a sorting but was then closed without OK, so the document
    // must still have the default options.
    EXPECT_EQ(Data().GetCutOrderOptions(), JOV_VektCutOrderOptions());
    ClickOn('bPrv');
    ClickOn('bCut');
  });
  Expect("Cut Order", [&] {
    Choose('mSrt', 1);
    ClickOn('bPly');
    Front()->close();
  });
  Expect("Cut Order", [&] {
    Choose('mSrt', 3);
    ClickOn('cRmv');
    // The rows are read before OK closes the window, to be compared with the sent strokes one by
    // one and in order.
    for (const CutOutline* row : FrontDialog<JOV_VektCutPathSorterDialog>().GetRows())
      rows.push_back(row->path.GetCurveBounds());
    ClickOn('ok  ');
  });
  Run('mCut');
  ASSERT_EQ(rows.size(), 4);
  // Neither the first box added nor the leftmost one leads, so the chosen sorting has really been
  // at work.
  EXPECT_EQ(rows[0].left, 3 * 96);
  EXPECT_TRUE(std::ranges::equal(rows, ReadBack(TakeSent(), cutter, Data()), IsNear));
}

// The four colours lie at 1, 3, 5 and 7 inches. With the second unticked and the third dragged to
// the top, three jobs remain: the third is cut twice, the next is skipped, and Escape ends the run
// at the last.
TEST_F(CutRunTest, ColoursWaitForTheUserInTheOrderOfTheList) {
  for (int i = 0; i < 4; ++i) AddColored(1 + 2 * i, 1, 0x10u << (2 * i));
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  cutter.GetSettings().m_nCutMode = CutMode::kWysiwyg;
  // A copy, to be compared with the cutter's own values after the run.
  const auto tool = cutter.GetSettings().GetToolData(0);
  Expect("Cut", [&] {
    OpenTab(2);
    Choose('mCtC', 0);
    QWidget* list = Shown('uClv');
    QTest::mouseClick(list, Qt::LeftButton, {}, {15, 60});  // the second is left out
    QTest::mousePress(list, Qt::LeftButton, {}, {200, 100});
    QTest::mouseMove(list, {200, 5});  // the third goes first
    QTest::mouseRelease(list, Qt::LeftButton, {}, {200, 5});
    ClickOn('bCut');
  });
  Expect("Next Job", [&] {
    EXPECT_EQ(Shown<QLabel>('sJob')->text(), "Job 1 of 3");
    Choose('mMul', 1);
    ClickOn('bCut');
  });
  Expect("Next Job", 'bSkp');
  Expect("Next Job", [&] { Press(Qt::Key_Escape); });
  Run('mCut');
  const std::string bytes = TakeSent();
  const std::vector<Box> cut = ReadBack(bytes, cutter, Data());
  ASSERT_FALSE(cut.empty());
  // The third box begins at 5 * 96 = 480, and nothing else may have been sent.
  for (const Box& box : cut) EXPECT_TRUE(IsNear(box, {480, 96, 576, 192}));
  size_t points = 0;
  for (const auto& stroke : Decode(bytes).vStrokes) points += stroke.size();
  // One pass round a box takes 5 points and a second adds at least 4 more.
  EXPECT_GE(points, 9) << "two passes";
  EXPECT_EQ(cutter.GetSettings().GetToolData(0), tool) << "a job's values are its own";
}

// Values set in a Next Job window belong to the colour, so the second colour is offered its 3
// passes again in the next run while its neighbours keep 1. That lasts until the values in the Cut
// window change.
TEST_F(CutRunTest, AColourIsOfferedItsOwnValuesAgainUntilTheWindowSaysOthers) {
  for (int i = 0; i < 3; ++i) AddColored(1 + 2 * i, 1, 0x10u << (2 * i));
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  workspace.GetSettings().cutcolor_j = 1;
  // The list of passes counts from 0, so 3 passes are index 2. The handler runs after this lambda
  // has returned, hence the copies of its arguments.
  const auto expectPasses = [&](int passes, long answer) {
    Expect("Next Job", [=, this] {
      EXPECT_EQ(Shown<QComboBox>('mMul')->currentIndex(), passes - 1);
      ClickOn(answer);
    });
  };
  // Rows are 40 pixels high, so the tick boxes lie at 20, 60 and 100.
  const auto clickColour = [&](int row) {
    QTest::mouseClick(Shown('uClv'), Qt::LeftButton, {}, {15, 20 + 40 * row});
  };
  Expect("Cut", 'bCut');
  expectPasses(1, 'bCut');
  Expect("Next Job", [&] {
    Choose('mMul', 2);
    ClickOn('bCut');
  });
  expectPasses(1, 'bStp');
  Run('mCut');
  JOV_String jobs;
  EXPECT_TRUE(JOV_Settings().GetString("cutcolor_j", jobs) && jobs == "m") << "lost by a crash";

  Expect("Cut", 'bCut');
  expectPasses(1, 'bSkp');
  expectPasses(3, 'bSkp');
  expectPasses(1, 'bStp');
  Run('mCut');

  // Drops the bytes of the runs before, so that the points counted below come from one run.
  TakeSent();
  Expect("Cut", [&] {
    OpenTab(2);
    clickColour(0);
    clickColour(2);
    ClickOn('bCut');
  });
  expectPasses(3, 'bCut');
  Run('mCut');
  size_t points = 0;
  for (const auto& stroke : Decode(TakeSent()).vStrokes) points += stroke.size();
  // 5 points for the first pass and at least 4 for each of the other two.
  EXPECT_GE(points, 13) << "three passes";

  // With a new value from the cutter itself the colour's 3 passes no longer count. One job is left
  // and it has nothing of its own, so no Next Job window is expected.
  cutter.GetSettings().GetToolData(0).m_nPasses = 2;
  Expect("Cut", 'bCut');
  Run('mCut');
}

// The first colour is unticked, then the run fails for want of a port. The Cut window that comes
// back must have kept the tick, and so must a later run.
TEST_F(CutRunTest, WhatIsUntickedStaysSoAfterAFailureAndForTheNextRuns) {
  JOV_VektObject* left = AddColored(1, 1, 0x0000FF);
  AddColored(3, 1, 0xFF0000);
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  cutter.GetSettings().m_nCutMode = CutMode::kWysiwyg;
  PlugIn(cutter, ConnectionType::kSerial, InFolder("nowhere"));
  Expect("Cut", [&] {
    OpenTab(2);
    QTest::mouseClick(Shown('uClv'), Qt::LeftButton, {}, {15, 20});
    ClickOn('bCut');
  });
  Expect("Cutter Not Found", 'ok  ');
  Expect("Cut", [&] {
    EXPECT_TRUE(Shown('uClv')) << "it comes back as it was";
    // Only the port is changed here; the list is left alone, so a lost tick would show as a second
    // box.
    PlugIn(cutter, ConnectionType::kFile, InFolder("machine"));
    ClickOn('bCut');
  });
  Run('mCut');
  const auto expectOneCut = [&] {
    const std::vector<Box> cut = ReadBack(TakeSent(), cutter, Data());
    ASSERT_EQ(cut.size(), 1);
    // The box of the second colour, 3 inches from the left.
    EXPECT_TRUE(IsNear(cut[0], {288, 96, 384, 192}));
  };
  expectOneCut();

  // Deleting and undoing puts the object back, and its colour must still count as unticked.
  Select({left});
  CanvasView()->setFocus();
  Press(Qt::Key_Delete);
  ASSERT_NE(History().Undo(), 0u);
  Expect("Cut", 'bCut');
  Run('mCut');
  expectOneCut();
}

// Welding joins only what is cut from the same sheet. The black box reaches from 96 to 192 and the
// red ones from 120 to 264, so apart they give `shadow` and `letters`, and together the one
// outline `all`.
TEST_F(CutRunTest, OnlyWhatSharesASheetIsWelded) {
  const uint32_t kBlack = 0, kRed = 0x0000FF;
  for (const auto& [x, color] : {std::pair(1.0, kBlack), {1.25, kRed}, {1.75, kRed}}) {
    JOV_VektObject* box = AddColored(x, 1, color);
    box->SetWeld(true);
    // All three share a stroke colour, so sorting by stroke puts them on one sheet where sorting
    // by fill makes two.
    box->SetStrokeColor(JOV_Color(kBlack));
  }
  const Box shadow{96, 96, 192, 192}, letters{120, 96, 264, 192}, all{96, 96, 264, 192};
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  cutter.GetSettings().m_nCutMode = CutMode::kWysiwyg;
  workspace.GetSettings().cutcolor_j = 1;
  const auto expectShown = [&](const std::vector<Box>& boxes) {
    const auto shown = GetShown(FrontDialog<JOV_VektCutSettings2Dialog>().GetPreview().GetData());
    EXPECT_TRUE(std::ranges::equal(shown, boxes, IsNear)) << shown.size();
  };
  const auto tickShadow = [&] { QTest::mouseClick(Shown('uClv'), Qt::LeftButton, {}, {15, 20}); };
  Expect("Cut", [&] {
    expectShown({shadow, letters});
    OpenTab(2);
    tickShadow();
    expectShown({letters});
    // A tick leaves out a colour only where each has a job of its own. In one job all three are
    // welded again, and the tick is back in force when the jobs are.
    Choose('mCtC', "All colours in one job");
    expectShown({all});
    Choose('mCtC', "A job for each colour");
    expectShown({letters});
    Choose('mCtU', "Stroke Colour");
    expectShown({all});
    Choose('mCtU', "Fill Colour");
    expectShown({letters});
    tickShadow();
    ClickOn('bCut');
  });
  // Both colours are ticked again, so there are two jobs. The first is skipped and the red outline
  // is all that may be sent.
  Expect("Next Job", 'bSkp');
  Expect("Next Job", 'bCut');
  Run('mCut');
  const std::vector<Box> cut = ReadBack(TakeSent(), cutter, Data());
  ASSERT_EQ(cut.size(), 1);
  EXPECT_TRUE(IsNear(cut[0], letters));

  // A cut to printed marks has one sheet for all colours, so the choice of a job for each colour
  // does not divide the weld.
  CutSession aroundAPrint(workspace, cutter);
  aroundAPrint.bToMarks = true;
  ASSERT_TRUE(aroundAPrint.BuildJobs());
  EXPECT_TRUE(IsNear(aroundAPrint.jobs.GetBounds(), all));
  EXPECT_EQ(aroundAPrint.jobs.GetJobs()[0].m_vObjects.size(), 1);
}

// The boxes begin at 1, 1.5 and 2 inches. Welded, all three end at 3 * 96 = 288, but the two that
// are selected end at 2.5 * 96 = 240, and the preview has to follow each click on 'cSel'.
TEST_F(CutRunTest, WhatIsNotSelectedIsNotWeldedToASelectionThatIsCutAlone) {
  std::vector<JOV_VektObject*> boxes;
  for (const double x : {1.0, 1.5, 2.0}) boxes.push_back(AddBox(x, 1, 1, 1));
  for (JOV_VektObject* box : boxes) box->SetWeld(true);
  Select({boxes[0], boxes[1]});
  Use(Driver::kPlotterGeneric).GetSettings().m_nCutMode = CutMode::kWysiwyg;
  const auto expectShown = [&](const Box& box) {
    const auto shown = GetShown(FrontDialog<JOV_VektCutSettings2Dialog>().GetPreview().GetData());
    ASSERT_EQ(shown.size(), 1u);
    EXPECT_TRUE(IsNear(shown[0], box)) << shown[0].right;
  };
  Expect("Cut", [&] {
    expectShown({96, 96, 288, 192});
    Shown<QAbstractButton>('cSel')->click();
    expectShown({96, 96, 240, 192});
    Shown<QAbstractButton>('cSel')->click();
    expectShown({96, 96, 288, 192});
    ClickOn('not!');
  });
  Run('mCut');
}

// Three overlapping pairs: Paper and Vinyl in the first holder, Paper and Vinyl in different
// holders, and two drawn boxes with different pens. Counting the outlines in the preview tells
// which pairs were welded.
TEST_F(CutRunTest, OnlyOneMaterialIsWeldedWhereEachHasASheetOfItsOwn) {
  JOV_VektCutter& cutter = Use(Driver::kKnkForce);
  auto& materials = cutter.GetSettings().GetMaterialPresets(0);
  const auto addBox = [&](double x, double y, const char* material) {
    JOV_VektObject* box = AddBox(x, y, 1, 1);
    box->SetWeld(true);
    box->SetCutMaterialPreset(materials.FindByName(material, true));
    return box;
  };
  addBox(1, 1, "Paper");
  addBox(1.5, 1.5, "Vinyl");
  addBox(4, 1, "Paper");
  addBox(4.5, 1.5, "Vinyl")->SetTool(1);
  for (const double x : {7.0, 7.5}) {
    JOV_VektObject* drawn = addBox(x, x - 6, "Paper");
    drawn->SetCutDrawType(CutDrawType::kDraw);
    // The name is made from the position, so the two drawn boxes never share a preset.
    const JOV_VektCutMaterialPreset pen(std::to_string(x), 3, 9, kDrawTool);
    drawn->SetCutMaterialPreset(&pen);
  }
  workspace.GetSettings().cutmpreset = true;
  const auto countShown = [] {
    return GetShown(FrontDialog<JOV_VektCutSettings2Dialog>().GetPreview().GetData()).size();
  };
  Expect("Cut", [&] {
    // One for the first pair, two for the pair in two holders, one for the drawn pair.
    EXPECT_EQ(countShown(), 4) << "what the second holder has is never one with the rest";
    OpenTab(1);
    Choose('mLlv', "A job for each material");
    // A job for each material parts the first pair as well: 2 + 2 + 1.
    EXPECT_EQ(countShown(), 5) << "pens are changed on one sheet";
    QAccessibleInterface* list = QAccessible::queryAccessibleInterface(Shown('uLlv'));
    // The rows are read through the accessibility interface, by their position in the list.
    const auto getName = [list](int row) { return list->child(row)->text(QAccessible::Name); };
    const QString first = getName(0), second = getName(1);
    QTest::mouseClick(Shown('uLlv'), Qt::LeftButton, {}, {40, 20});
    // Unfolding the first row puts one row beneath it, which moves the former second from index 1
    // to 2.
    EXPECT_EQ(getName(2), second) << "it is unfolded";
    // Ctrl with an arrow moves the chosen row: down brings the second to the top, up restores the
    // first.
    for (const auto& [key, top] : {std::pair(Qt::Key_Down, second), {Qt::Key_Up, first}}) {
      QTest::keyClick(Shown('uLlv'), key, Qt::ControlModifier);
      EXPECT_EQ(getName(0), top);
    }
    QTest::mouseClick(Shown('uLlv'), Qt::LeftButton, {}, {40, 20});
    QTest::mouseClick(Shown('uLlv'), Qt::LeftButton, {}, {200, 60});
    Choose('mLps', "Vinyl");
    EXPECT_EQ(countShown(), 4) << "they have one sheet now";
    ClickOn('not!');
  });
  Run('mCut');
}

// What is shown depends on the tool as well as on the lines. A blade takes the cut box and a pen
// the drawn one. With "All lines" each takes both, and the action is that of the tool, whatever
// type the line has.
TEST_F(CutRunTest, ThePreviewTellsWhatTheToolDoesWithEachLine) {
  AddBox(1, 1, 1, 1);
  AddBox(3, 1, 1, 1)->SetCutDrawType(CutDrawType::kDraw);
  Use(Driver::kPlotterGeneric);
  const auto expectShown = [&](const std::vector<CutAction>& actions) {
    std::vector<CutAction> shown;
    for (const auto& part : FrontDialog<JOV_VektCutSettings2Dialog>().GetPreview().GetData().vParts)
      for (const CutOutline& outline : part.vOutlines) shown.push_back(outline.nAction);
    EXPECT_EQ(shown, actions);
  };
  Expect("Cut", [&] {
    expectShown({CutAction::kCut});
    Choose('mAut', "All lines");
    expectShown({CutAction::kCut, CutAction::kCut});
    // Another tool also ends the choice of "All lines", which is why only the drawn box is left
    // and the choice has to be made again.
    Choose('mClt', 1);
    expectShown({CutAction::kDraw});
    Choose('mAut', "All lines");
    expectShown({CutAction::kDraw, CutAction::kDraw});
    ClickOn('not!');
  });
  Run('mCut');
}

// A line without a fill and with a wide stroke brings up the note, but only for a blade.
TEST_F(CutRunTest, ThickLinesAreToldWhereABladeFollowsThem) {
  JOV_VektObject* line = AddBox(1, 1, 4, 4);
  line->SetFillType(FillType::kNone);
  line->SetStrokeWidth(40);
  Use(Driver::kPlotterGeneric);
  const auto isTold = [&] {
    // The label is looked up first, since it is not shown at all when there is nothing to tell.
    return Shown('sFit') && Shown<QLabel>('sFit')->text().contains("Thick lines are cut");
  };
  Expect("Cut", [&] {
    EXPECT_TRUE(isTold());
    Choose('mClt', 1);
    // The box is a cut line, so the pen takes it only with all lines; without this the note could
    // be gone merely because there is nothing to draw.
    Choose('mAut', "All lines");
    EXPECT_FALSE(isTold()) << "a pen draws them";
    Choose('mClt', 0);
    EXPECT_TRUE(isTold());
    ClickOn('not!');
  });
  Run('mCut');
  // The same stroke round a filled shape no longer brings up the note.
  line->SetFillType(FillType::kColor);
  Expect("Cut", [&] {
    EXPECT_FALSE(isTold());
    ClickOn('not!');
  });
  Run('mCut');
}

// The object's own material is the first preset. As long as the window has the same values there
// is nothing to tell; once one of them differs, the object's own material is not used and the note
// says so.
TEST_F(CutRunTest, TheNotesFollowEachValueOfTheTool) {
  JOV_VektCutterSettings& settings = Use(Driver::kBrenmoor).GetSettings();
  settings.m_bUseSoftwareSpeedForce = true;
  AddBox(1, 1, 1, 1)->SetCutMaterialPreset(settings.GetMaterialPresets(0).GetPresetAt(0));
  const auto isTold = [&] {
    return Shown('sFit') && Shown<QLabel>('sFit')->text().contains("own materials are not used");
  };
  Expect("Cut", [&] {
    Choose('mMat', 0);
    EXPECT_FALSE(isTold());
    Choose('mMul', 3);
    EXPECT_TRUE(isTold());
    Choose('mMat', 0);
    EXPECT_FALSE(isTold());
    auto* slider = Shown<QSlider>('slPr');
    // Small steps, as when the slider is dragged. The note waits until the slider has come to
    // rest, so it is absent at once and there after 400 ms.
    for (int step = 0; step < 3; ++step) slider->setValue(slider->value() + 1);
    EXPECT_FALSE(isTold()) << "it is still on its way";
    QTest::qWait(400);
    EXPECT_TRUE(isTold());
    ClickOn('not!');
  });
  Run('mCut');
}

// The cutter remembers the second holder, but the box is for the first, so the window opens on
// that one.
TEST_F(CutRunTest, EachRunBeginsOnTheFirstHolderThatTheDesignUses) {
  JOV_VektObject* box = AddBox(1, 1, 1, 1);
  JOV_VektCutter& cutter = Use(Driver::kKnkForce);
  cutter.GetSettings().SetCurrentTool(1);
  const auto getHolder = [&] { return Shown<QComboBox>('mTol')->currentIndex(); };
  Expect("Cut", [&] {
    EXPECT_EQ(getHolder(), 0);
    Choose('mTol', 1);
    ClickOn('bSet');
  });
  // The settings window carries the cutter's name as its title. It opens from 'bSet', and the Cut
  // window comes back after it with the holder that the user chose.
  Expect(cutter.GetCompanyName().Std() + " " + cutter.GetModelName().Std(), 'ok  ');
  Expect("Cut", [&] {
    EXPECT_EQ(getHolder(), 1) << "the user has chosen it";
    ClickOn('not!');
  });
  Run('mCut');
  // Now the other way round: the box moves to the second holder while the cutter remembers the
  // first.
  box->SetTool(1);
  cutter.GetSettings().SetCurrentTool(0);
  Expect("Cut", [&] {
    EXPECT_EQ(getHolder(), 1);
    ClickOn('not!');
  });
  Run('mCut');
}

// The selected box is for the first holder and the other box for the second. A click on 'cSel' may
// change the holder to one that has lines, but a choice made by hand stands, even when nothing
// goes there.
TEST_F(CutRunTest, WhoChoosesAHolderWithoutLinesIsToldThatEachLineHasItsOwn) {
  Select({AddBox(1, 1, 1, 1)});
  AddBox(3, 1, 1, 1)->SetTool(1);
  Use(Driver::kKnkForce).GetSettings().SetToolKind(1, kCutTool);
  const auto expect = [&](int holder, const char* note) {
    EXPECT_EQ(Shown<QComboBox>('mTol')->currentIndex(), holder);
    // Only the text before the first colon is compared, and a label that is not shown counts as
    // empty.
    EXPECT_EQ(Shown('sFit') ? Shown<QLabel>('sFit')->text().section(':', 0, 0) : "", note);
  };
  constexpr char kSelection[] = "Only the selection will be cut";
  constexpr char kNone[] =
      "Only the selection will be cut\nNothing goes to the holder that is chosen here";
  Expect("Cut", [&] {
    Choose('mTol', 1);
    expect(1, "");
    ClickOn('cSel');
    expect(0, kSelection);
    ClickOn('cSel');
    expect(0, "");
    ClickOn('cSel');
    Choose('mTol', 1);
    expect(1, kNone);
    // Nothing would be cut, so the message announced below comes up. It is answered with no, and
    // the window must still be as it was.
    ClickOn('bCut');
    expect(1, kNone);
    Choose('mTol', 0);
    expect(0, kSelection);
    ClickOn('bCut');
  });
  ExpectMessage("choose it in the side bar", 'No!!');
  Run('mCut');
  EXPECT_FALSE(TakeSent().empty());
}

// A box lying wholly beside the mat is left out without a question. Grouped with one on the mat it
// becomes part of an object that reaches over the edge, and then the user is asked, with tiles or
// without.
TEST_F(CutRunTest, WhatReachesOffTheMatIsAskedAboutOnceButNotWhatIsParkedBesideIt) {
  JOV_VektObject *box = AddBox(2, 3, 1, 1), *parked = AddBox(-3, 1, 1, 1);
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  cutter.GetSettings().m_nCutMode = CutMode::kWysiwyg;
  workspace.GetSettings().cuttiles = true;
  Expect("Cut", 'bCut');
  Run('mCut');
  const std::vector<Box> cut = ReadBack(TakeSent(), cutter, Data());
  ASSERT_EQ(cut.size(), 1);
  // Only the box at 2 and 3 inches: 2 * 96 = 192 and 3 * 96 = 288.
  EXPECT_TRUE(IsNear(cut[0], {192, 288, 288, 384}));

  Select({box, parked});
  Run('mObg');
  for (const bool bTiles : {true, false}) {
    workspace.GetSettings().cuttiles = bTiles;
    Expect("Cut", [&] {
      ClickOn('bCut');
      ClickOn('not!');
    });
    ExpectMessage("off the mat", 'No!!');
    Run('mCut');
  }
  // The question is answered with yes, but the port cannot be found. The second try in the same
  // run goes straight to the port without asking again.
  PlugIn(cutter, ConnectionType::kSerial, InFolder("nowhere"));
  Expect("Cut", 'bCut');
  ExpectMessage("off the mat");
  Expect("Cutter Not Found", 'ok  ');
  Expect("Cut", 'bCut');
  Expect("Cutter Not Found", 'ok  ');
  Expect("Cut", 'not!');
  Run('mCut');
}

// One part of the layer lies beside the mat and one on it. With tiles wanted the user is asked;
// without them the part outside counts as parked and the cut goes ahead.
TEST_F(CutRunTest, WhoWantsTilesIsAskedAboutALayerWhosePartsLieBesideTheMat) {
  JOV_VektObject* layer = Page().AddObject(std::make_unique<JOV_VektObjectGroupFolder>());
  // AddBox has already put the box on the page, so it is taken from its parent before the layer
  // gets it.
  for (const double x : {-3, 2}) layer->AddChild(AddBox(x, 3, 1, 1)->RemoveFromParent());
  Use(Driver::kPlotterGeneric);
  workspace.GetSettings().cuttiles = true;
  Expect("Cut", [&] {
    ClickOn('bCut');
    ClickOn('not!');
  });
  ExpectMessage("off the mat", 'No!!');
  Run('mCut');
  workspace.GetSettings().cuttiles = false;
  Expect("Cut", 'bCut');
  Run('mCut');
}

// Two tiles with two pens each make four jobs, so job 2 is the first one on the second tile. The
// note belongs there alone, and only if the machine goes back after the first tile instead of
// feeding on.
TEST_F(CutRunTest, ATileThatBeginsInTheOneBeforeIsToldOf) {
  for (const double x : {1, 6})
    for (const uint32_t color : {0x0000ff, 0xff0000}) {
      JOV_VektObject* box = AddBox(x, 1, 1, 1);
      box->SetCutDrawType(CutDrawType::kDraw);
      box->SetStrokeColor(JOV_Color(color));
    }
  Page().GetTilingData().SetColumns({.nEven = 2});
  workspace.GetSettings().cuttiles = true;
  JOV_VektCutterSettings& settings = Use(Driver::kPlotterGeneric).GetSettings();
  settings.SetToolKind(0, kDrawTool);
  for (const AfterCut after : {AfterCut::kRewind, AfterCut::kAdvance}) {
    settings.m_nAfterCut = after;
    Expect("Cut", 'bCut');
    for (int job = 0; job < 4; ++job)  // two pens on each tile
      Expect("Next Job", [=, this] {
        EXPECT_EQ(Shown<QLabel>('sSet')->text().contains("begins where the last one did"),
                  job == 2 && after == AfterCut::kRewind)
            << job;
        ClickOn('bCut');
      });
    Run('mCut');
  }
}

// The feed after a sheet waits for its last pen. When that pen is skipped the feed still has to
// come, so the head must end where it does after a full run.
TEST_F(CutRunTest, ASheetWhoseLastPenIsSkippedIsFedOnAllTheSame) {
  for (const uint32_t color : {0x0000ff, 0x00ff00, 0xff0000}) {
    JOV_VektPen pen;
    pen.color = JOV_Color(color);
    JOV_VektObject* box = AddBox(1, 1, 1, 1);
    box->SetCutDrawType(CutDrawType::kDraw);
    box->SetPen(&pen);
  }
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  cutter.GetSettings().SetToolKind(0, kDrawTool);
  cutter.GetSettings().m_nCommandLanguage = CommandLanguage::kHpgl;
  cutter.GetSettings().m_nAfterCut = AfterCut::kAdvance;
  const Terminal machine;
  m_Clock.bWithRealTime = true;
  PlugIn(cutter, ConnectionType::kSerial, machine.path);
  // One run with the given answers to the Next Job windows; gives back what the machine got from
  // it.
  const auto run = [&](std::initializer_list<long> answers) {
    Expect("Cut", 'bCut');
    for (const long answer : answers) Expect("Next Job", answer);
    Run('mCut');
    return machine.Read();
  };
  const Plot whole = Decode(run({'bCut', 'bCut', 'bCut'}));
  const Plot skipped = Decode(run({'bCut', 'bSkp', 'bSkp'}));
  EXPECT_EQ(skipped.vStrokes.size(), 1u);
  // The head ends to the right of the drawing, so the sheet has been fed past it.
  EXPECT_GT(skipped.last.x, skipped.GetBounds().right);
  EXPECT_EQ(skipped.last, whole.last);
  // Where nothing was drawn there is nothing to feed, and not a single byte is sent.
  EXPECT_EQ(run({'bSkp', 'bSkp', 'bSkp'}), "");
}

// Stopping in the second Next Job window happens while no job is running, so the closing commands
// have to be sent by the loop itself.
TEST_F(CutRunTest, TheEclipsParksWhenItsRunIsStoppedBetweenTwoJobs) {
  AddColored(1, 1, 0x0000FF);
  AddColored(3, 1, 0xFF0000);
  JOV_VektCutter& cutter = Use(Driver::kSizzixEclips);
  PlugIn(cutter, ConnectionType::kSerial, "none");
  workspace.GetSettings().cutcolor_j = 1;
  CutSession session(workspace, cutter);
  ScriptedMachine machine{.bSpooled = true};
  for (const long answer : {'bCut', 'bStp'})
    Expect("Next Job", [&, answer] {
      // Done in each window, so that the scripted machine is on the device before the answer lets
      // the job begin.
      machine.PlugInto(session.GetDevice());
      ClickOn(answer);
    });
  EXPECT_EQ(RunJobs(session, {}), JobLoopEnd::kStopped);
  // PU0,0 lifts the tool and takes it to the origin.
  EXPECT_TRUE(machine.sReceived.ends_with("!ASP80,55;PU0,0;PG;")) << machine.sReceived;
}

// A job's title lists the materials of both holders. Holders count from 0 in the code and from 1
// in the text, so the one with index 1 reads "Holder 2", while the first is not named.
TEST_F(CutRunTest, AJobNamesAllThatTheUserPutsInForIt) {
  JOV_VektCutter& cutter = Use(Driver::kKnkForce);
  cutter.GetSettings().m_nAfterCut = AfterCut::kAdvance;
  const auto& materials = cutter.GetSettings().GetMaterialPresets(0);
  for (const int holder : {0, 1}) {
    JOV_VektObject* box = AddColored(1 + 2 * holder, 1, 0x0000FF);
    box->SetTool(holder);
    box->SetCutMaterialPreset(materials.FindByName(holder ? "Vinyl" : "Paper", true));
  }
  CutSession session(workspace, cutter);
  workspace.GetSettings().cutmpreset = true;
  ASSERT_TRUE(session.BuildJobs());
  EXPECT_STREQ(GetJobTitle(session, 0).GetString(), "Paper, Vinyl (Holder 2)");

  // A pen for another colour is also for another sheet, so this one is fed on before.
  workspace.GetSettings().cutmpreset = false;
  workspace.GetSettings().cutcolor_j = 1;
  cutter.GetSettings().SetToolKind(0, kDrawTool);
  JOV_VektGradient gradient;
  for (const int pen : {0, 1, 2}) {
    JOV_VektObject* box = AddColored(1 + 2 * pen, 3, 0x00FF00);
    box->SetCutDrawType(CutDrawType::kDraw);
    JOV_VektPen own;
    own.name = std::to_string(pen);
    box->SetPen(&own);
    // The first two boxes differ only in their pens. The third also gets a gradient, which puts it
    // on a sheet of its own.
    if (pen < 2) continue;
    box->SetGradient(&gradient);
    box->SetFillType(FillType::kGradient);
  }
  CutSession byColor(workspace, cutter);
  ASSERT_TRUE(byColor.BuildJobs());
  const size_t last = byColor.jobs.GetJobs().size() - 1;
  EXPECT_STREQ(GetJobTitle(byColor, last - 1).GetString(), "Colour #00ff00");
  EXPECT_STREQ(GetJobTitle(byColor, last).GetString(), "Gradient");
  // The next job draws on the same green sheet with another pen, so the feed is put off. After
  // that one comes the gradient's sheet, so the feed is due.
  EXPECT_TRUE(byColor.MakeTask(last - 2).bFeedPutOff);
  EXPECT_FALSE(byColor.MakeTask(last - 1).bFeedPutOff);
}

// Although each colour would have its own job, no Next Job window is expected: the pointer goes
// round both boxes in one run with the tool up, which is why no strokes are decoded.
TEST_F(CutRunTest, ThePointerTracesAllColoursInOneGoAndComesBack) {
  AddColored(1, 1, 0x0000ff);
  AddColored(3, 1, 0xff0000);
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  cutter.GetSettings().m_nCutMode = CutMode::kWysiwyg;
  cutter.GetSettings().m_nAfterCut = AfterCut::kAdvance;
  cutter.GetSettings().m_nCommandLanguage = CommandLanguage::kDmpl;
  workspace.GetSettings().cutcolor_j = 1;
  Run('mClz');
  const std::string bytes = TakeSent();
  EXPECT_TRUE(Decode(bytes).vStrokes.empty());
  // Each position has one comma: 5 for each of the two boxes and 1 for the way back to 0,0. The
  // advance set above must not take its place.
  EXPECT_EQ(std::ranges::count(bytes, ','), 2 * 5 + 1) << bytes;
  EXPECT_TRUE(bytes.ends_with(" U0,0 U F @ ")) << bytes;
}

// The second request is the only one answered with busy. Two jobs therefore need three requests,
// of which two are taken, and the message in between leads to another try with the same job.
TEST_F(CutRunTest, ABusyComputerThatLendsItsCutterIsAskedAgain) {
  AddColored(1, 1, 0x0000FF);
  AddColored(3, 1, 0xFF0000);
  m_Clock.bWithRealTime = true;
  // Atomic, because the server's handler need not run on the thread of the test.
  std::atomic<int> asked = 0, taken = 0;
  CutServer server;
  ASSERT_TRUE(server.Start({.bLoopbackOnly = true}, [&](const auto&, const auto& reply) {
    const bool bBusy = ++asked == 2;
    taken += !bBusy;
    reply(bBusy ? peer::kBusy : "");
  }));
  PlugIn(Use(Driver::kPlotterGeneric), ConnectionType::kLocalNetwork,
         "127.0.0.1:" + std::to_string(server.GetPort()));
  workspace.GetSettings().cutcolor_j = 1;
  Expect("Cut", 'bCut');
  Expect("Next Job", 'bCut');
  Expect("Next Job", 'bCut');
  ExpectMessage("busy with another one");
  Run('mCut');
  EXPECT_EQ(std::pair(asked.load(), taken.load()), std::pair(3, 2));

  // Who refuses a password was found.
  ASSERT_TRUE(server.Start({.sPassword = "secret", .bLoopbackOnly = true}, {}));
  // The server was started anew, so its port is asked for again.
  PlugIn(*GetUserCutters().GetCurrent(), ConnectionType::kLocalNetwork,
         "127.0.0.1:" + std::to_string(server.GetPort()));
  Expect("Cut", 'bCut');
  Expect("Next Job", 'bCut');
  // A refused password has a message of its own instead of "Cutter Not Found", and the Cut window
  // comes back after it.
  ExpectMessage("password");
  Expect("Cut", 'not!');
  Run('mCut');
}

// By the time the message about the sent data is open the cutter has been released, so a cut for
// someone else can start while the user is still reading it.
TEST_F(CutRunTest, ACutterIsFreeForOthersWhileAMessageTellsOfTheLastJob) {
  AddBox(1, 1, 1, 1);
  workspace.GetSettings().show_cut_data_sent_window = true;
  const JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  std::vector<std::string> answers;
  const auto lend = [&] {
    workspace.Get<JOV_VektCutUI>().StartCut(cutter, {.vBlocks = {"PU;"}}, [&](auto refusal) {
      // An empty refusal means that the cut was taken.
      answers.emplace_back(refusal);
      return true;
    });
  };
  const auto expectOneMessage = [&] {
    Expect(kMessage, [&] {
      EXPECT_TRUE(ReadFront().contains("has been sent"));
      lend();
      ClickOn('ok  ');
    });
  };
  expectOneMessage();
  lend();
  Expect("Cut", 'bCut');
  expectOneMessage();
  Run('mCut');
  // Three cuts were lent: one directly and one from within each of the two messages. All must have
  // been taken.
  EXPECT_EQ(answers, std::vector<std::string>(3));
}

// Two colours make two files, numbered J1 and J2. Only the second exists beforehand, and that is
// enough for the question.
TEST_F(CutRunTest, SavingReachesNoMachineAndReplacesNothingUnasked) {
  AddColored(1, 1, 0x0000FF);
  AddColored(3, 1, 0xFF0000);
  Use(Driver::kTovak);
  workspace.GetSettings().cutcolor_j = 1;
  JOV_VektCutterSaveCutDialog::s_Folder = m_Folder;
  // Colours have red in their lowest byte, so 0xFF0000 is #0000FF in the file name.
  const JOV_Path second = InFolder("sign_J2 Color #0000FF.plt");
  second.WriteFile("old", false);
  Expect("Cut", 'bSav');
  Expect("Save Cut to a File", [&] {
    // A name with a slash is refused and the window stays open for another. The second OK is
    // answered with no, which must leave the old file alone, and the third replaces it.
    TypeInto('eNam', "../sign.plt");
    ClickOn('ok  ');
    TypeInto('eNam', "sign.plt");
    ClickOn('ok  ');
    EXPECT_EQ(second.ReadFile(), "old");
    ClickOn('ok  ');
  });
  ExpectMessage("without any /");
  ExpectMessage("exists already", 'No!!');
  ExpectMessage("exists already");
  ExpectMessage("has been saved");
  Run('mCut');
  for (const JOV_Path& file : {InFolder("sign_J1 Color #FF0000.plt"), second})
    EXPECT_EQ(Decode(file.ReadFile().value_or(""), Driver::kTovak).vStrokes.size(), 1);
  EXPECT_EQ(TakeSent(), "");
}

// Each refused click on 'bCut' brings up one of the four messages announced below, in that order,
// and the window stays open after each.
TEST_F(CutRunTest, WhatCannotBeCutIsSaidBeforeAnythingMoves) {
  AddBox(1, 1, 5, 5);
  Use(Driver::kPlotterGeneric);
  Expect("Cut", [&] {
    // Nothing is selected, so a cut of the selection alone has nothing to cut.
    ClickOn('cSel');
    ClickOn('bCut');
    ClickOn('cSel');
    // A value out of range must stop the cut, not merely be dropped in favour of the one before.
    TypeInto('eBof', "70");
    ClickOn('bCut');
    ASSERT_TRUE(Front()) << "the cut went on with the old value";
    OpenTab(4);
    ClickOn('cCop');
    EXPECT_FALSE(Shown('sFit'));
    // Three boxes of 5 inches side by side need at least 15 inches, which is too wide; two need 10
    // and pass this check, only to run off the material further down.
    TypeInto('eCol', "3");
    ClickOn('bCut');
    EXPECT_TRUE(Shown<QLabel>('sFit')->text().contains("wider than the material"));
    TypeInto('eCol', "2");
    OpenTab(0);
    Choose('mCmd', 0);
    ClickOn('bCut');
    ClickOn('not!');
  });
  ExpectMessage("nothing to cut");
  ExpectMessage("between 0 and 5");
  ExpectMessage("wider than the material");
  ExpectMessage("run off the material");
  Run('mCut');
  EXPECT_EQ(TakeSent(), "");
}

// Goes through stopping, closing, unplugging, a missing port and a pause. After each of the first
// ones the same cutter has to be usable again at once, as a port still held would fail the next
// cut.
TEST_F(CutRunTest, EveryWayOutFreesThePortAndTheNextCutWorks) {
  for (int i = 0; i < 3000; ++i)
    AddBox(1 + i % 50 * 0.2, 1 + i / 50 * 0.15, 0.1, 0.1);  // more than a line holds
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  m_Clock.bWithRealTime = true;
  // Starts a cut that cannot finish unread, waits until it is under way and then calls `then`.
  // That is copied into the handler, which runs after this lambda has returned.
  const auto stall = [&](const Terminal& machine, std::function<void()> then) {
    PlugIn(cutter, ConnectionType::kSerial, machine.path);
    Expect("Cut", 'bCut');
    Expect("Cutting", [&, then] {
      // The pause button is enabled only once the cut has begun.
      ASSERT_TRUE(QTest::qWaitFor([&] { return Shown('bPau')->isEnabled(); }, 60'000));
      EXPECT_FALSE(workspace.Get<JOV_VektCutUI>().Cut(cutter)) << "one run at a time";
      then();
    });
  };
  for (const bool bCloseBox : {false, true}) {
    const Terminal machine;
    stall(machine, [&] { bCloseBox ? void(Front()->close()) : ClickOn('bStp'); });
    ExpectMessage("cancelled");
    Run('mCut');
    EXPECT_TRUE(machine.IsFree());
  }

  Terminal unplugged;
  stall(unplugged, [&] { unplugged.Unplug(); });
  // Any text will do here; what counts is that a message comes and the Cut window after it.
  ExpectMessage("");
  Expect("Cut", 'not!');
  Run('mCut');

  Expect("Cut", 'bCut');
  Expect("Cutter Not Found", 'ok  ');
  Expect("Cut", 'not!');
  Run('mCut');
  // A port that is not found stays set, ready for when the machine is plugged in again.
  EXPECT_EQ(cutter.GetSettings().GetConnectionPort().sPath.Std(), unplugged.path);

  const Terminal machine;
  std::string bytes;
  stall(machine, [&] {
    ClickOn('bPau');
    EXPECT_EQ(Shown<QAbstractButton>('bPau')->text(), "Resume");
    const auto& progress = FrontDialog<JOV_VektProgressDialog>();
    // The machine has to be read while waiting: the sender is stuck on a full line and cannot get
    // to the pause otherwise.
    EXPECT_TRUE(QTest::qWaitFor(
        [&] { return bytes += machine.Read(), progress.IsPauseAcknowledged(); }, 60'000));
    ClickOn('bPau');
    EXPECT_TRUE(QTest::qWaitFor([&] { return bytes += machine.Read(), !Front(); }, 60'000));
  });
  Run('mCut');
  // All boxes arrive exactly once, so the pause has neither lost nor repeated any.
  EXPECT_EQ(Decode(bytes + machine.Read()).vStrokes.size(), 3000);
}

TEST_F(CutRunTest, AWizardsCorrectionHoldsForItsOwnCutAlone) {
  // Static, so this row lives on through the later tests. `offered` limits it to cutters whose
  // surface height is 1, a number used only as a mark; the next test marks its own with 2.
  static const MachineWindowRow kWizard({.code = MachineWindow::kPrintAndCut,
                                         .offered =
                                             [](const JOV_VektCutter& cutter) {
                                               return cutter.GetSettings().m_nToolSurfaceHeight ==
                                                      1;
                                             },
                                         .show = [](CutSession& session, JOV_Dialog*) -> long {
                                           session.correction.offset = {0.5, 0};
                                           return 'ok  ';
                                         }});
  AddBox(2, 2, 1, 1);
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  cutter.GetSettings().m_nToolSurfaceHeight = 1;
  cutter.GetSettings().m_nCutMode = CutMode::kWysiwyg;
  Run('mP2c');
  // The box lies at 2 * 96 = 192, and the wizard's half inch adds 48.
  EXPECT_NEAR(ReadBack(TakeSent(), cutter, Data()).at(0).left, 240, 0.3);
  // A cut without the wizard must be back at 192, so the correction was not kept in the cutter.
  workspace.Get<JOV_VektCutUI>().Cut(cutter, JOV_VektCutUI::kAtOnce);
  EXPECT_NEAR(ReadBack(TakeSent(), cutter, Data()).at(0).left, 192, 0.3);
}

// Copies, tiles, mirroring, the origin, jobs for colours and materials are all switched on, and a
// cut round a print must take no notice of them. Each box is cut once, where it was printed.
TEST_F(CutRunTest, APrintIsCutOnceWholeAndUnmirrored) {
  static const MachineWindowRow kWizard(
      {.code = MachineWindow::kPrintAndCut,
       .offered =
           [](const JOV_VektCutter& cutter) {
             return cutter.GetSettings().m_nToolSurfaceHeight == 2;
           },
       .show = [](CutSession&, JOV_Dialog*) -> long { return 'ok  '; }});
  AddColored(1, 2, 0x0000FF);
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  JOV_VektCutMaterialPreset card("card", 3, 99, kCutTool);
  card.m_bLocked = false;
  AddColored(4, 2, 0xFF0000)
      ->SetCutMaterialPreset(&cutter.GetSettings().GetMaterialPresets(0).AddUserPreset(card));
  cutter.GetSettings().m_nToolSurfaceHeight = 2;
  cutter.GetSettings().m_nCutMode = CutMode::kOrigin;
  cutter.GetSettings().m_bCutMirrorH = true;
  workspace.GetSettings().cutcolor_j = 1;
  workspace.GetSettings().cutmpreset = true;
  workspace.GetSettings().cuttiles = true;
  Page().GetTilingData().SetRows({.nEven = 2});
  Expect("Cut", [&] {
    EXPECT_FALSE(Shown('sFit'));
    OpenTab(4);
    ClickOn('cCop');
    TypeInto('eRow', "2");
    ClickOn('bPct');
  });
  // The window had no note at first; starting a print and cut tells what it will leave aside.
  ExpectMessage("own materials are not used\nPrint and Cut makes no copies");
  Run('mCut');
  const std::vector<Box> printed{{96, 192, 192, 288}, {384, 192, 480, 288}};
  EXPECT_TRUE(std::ranges::is_permutation(ReadBack(TakeSent(), cutter, Data()), printed, IsNear));
}

// Closing the Print and Cut window cancels just that step, not the whole command.
TEST_F(CutRunTest, WhoDoesNotAlignTheSheetIsBackInTheCutWindow) {
  AddBox(1, 1, 1, 1);
  Use(Driver::kPlotterGeneric);
  Expect("Cut", 'bPct');
  Expect("Print and Cut", [] { Front()->close(); });
  Expect("Cut", 'not!');
  Run('mCut');
}

// The advice in the Next Job window depends on what each holder needs and what is already in it.
// It is compared as a whole, so a line too many fails as well.
TEST_F(CutRunTest, EachPenAndBladeIsAskedForInItsOwnHolder) {
  const auto add = [&](double x, int holder, CutDrawType type, uint32_t color) {
    JOV_VektObject* box = AddBox(x, 1, 1, 1);
    box->SetTool(holder);
    box->SetCutDrawType(type);
    box->SetStrokeColor(JOV_Color(color));
    return box;
  };
  const auto expect = [&](const char* advice, const char* button, long answer = 'bCut') {
    Expect("Next Job", [=, this] {
      EXPECT_EQ(Shown<QLabel>('sSet')->text().toStdString(),
                std::string(advice) +
                    "Make sure that the material for this job is in, then press " + button + ".");
      // The button's text may hold an & for its shortcut key, which is not part of the word.
      EXPECT_EQ(Shown<QPushButton>('bCut')->text().remove('&').toStdString(), button);
      ClickOn(answer);
    });
  };
  // The blade has a holder of its own, so its lines go along with the last pen. That makes two
  // jobs instead of three, and the second has "Cut" on its button.
  JOV_VektObject* frame = add(1, 0, CutDrawType::kCut, 0);
  add(3, 1, CutDrawType::kDraw, 0x0000ff);
  add(5, 1, CutDrawType::kDraw, 0xff0000);
  JOV_VektCutter& two = Use(Driver::kKnkForce);
  two.GetSettings().SetToolKind(0, kCutTool);
  two.GetSettings().SetToolKind(1, kDrawTool);
  Expect("Cut", 'bCut');
  expect("Put this pen into holder 2 (right).\n", "Draw");
  expect("Put this pen into holder 2 (right).\n", "Cut");
  Run('mCut');
  // Lines to be creased name no pen.
  frame->SetCutDrawType(CutDrawType::kCreasing);
  two.GetSettings().SetToolKind(0, kDrawTool);
  Expect("Cut", 'bCut');
  expect("Put this pen into holder 2 (right).\n", "Draw");
  expect("Put the pen into holder 1 (left).\nPut this pen into holder 2 (right).\n", "Draw");
  Run('mCut');
  frame->SetCutDrawType(CutDrawType::kCut);

  JOV_VektCutter& one = Use(Driver::kPlotterGeneric);
  workspace.GetSettings().cutmpreset = true;
  workspace.GetSettings().cutmpreset_j = 1;
  for (const bool bSkips : {false, true}) {
    Expect("Cut", 'bCut');
    for (int pen = 0; pen < 2; ++pen)
      expect("Put this pen into the holder.\n", "Draw", bSkips ? 'bSkp' : 'bCut');
    // After two skipped pens the blade from the run before is still in the holder, so there is
    // nothing to advise.
    expect(bSkips ? "" : "Put the blade into the holder.\n", "Cut");
    Run('mCut');
  }

  // Without a stop for each pen.
  one.GetSettings().m_bPenJobs = false;
  Expect("Cut", 'bCut');
  expect("Put the pen into the holder.\n", "Draw");
  // The run is stopped in the blade's window. The next one asks for the pen again and, although
  // that job is skipped, for the blade as well.
  expect("Put the blade into the holder.\n", "Cut", 'bStp');
  Run('mCut');
  Expect("Cut", 'bCut');
  expect("Put the pen into the holder.\n", "Draw", 'bSkp');
  expect("Put the blade into the holder.\n", "Cut");
  Run('mCut');
  workspace.GetSettings().cutmpreset = false;
  workspace.GetSettings().cutcolor_j = 1;
  workspace.GetSettings().cutcolor_c = 1;
  one.GetSettings().SetToolKind(0, kDrawTool);
  // The second run finds the pen still in the holder from the first, so it asks for none.
  for (const char* advice : {"Put the pen into the holder.\n", ""}) {
    Expect("Cut", 'bCut');
    expect(advice, "Draw");
    expect("", "Draw");
    Run('mCut');
  }
  one.GetSettings().SetToolKind(0, kCutTool);
  add(7, 0, CutDrawType::kCut, 0x00ff00);
  Expect("Cut", 'bCut');
  expect("Put the blade into the holder.\n", "Cut");
  expect("", "Cut");
  Run('mCut');
}

// Each card has a line lying on it. As long as a pen in the second holder draws the line, it
// belongs to the card's own job. Once it is scored with the first holder it becomes a job before
// the card's, and has to say which card it lies on.
TEST_F(CutRunTest, WhoDrawsOrFoldsOnACardIsToldWhatColourThatHas) {
  std::vector<JOV_VektObject*> lines;
  for (const uint32_t color : {0x00dcffu, 0xffdc00u}) {
    // Gives 1 and 3 inches, as one line is added in each round.
    const double x = 1 + 2.0 * lines.size();
    AddColored(x, 1, color);
    lines.push_back(AddBox(x + 0.25, 1.25, 0.5, 0.25));
    lines.back()->SetCutDrawType(CutDrawType::kDraw);
    lines.back()->SetTool(1);
  }
  JOV_VektCutter& cutter = Use(Driver::kKnkForce);
  cutter.GetSettings().SetToolKind(0, kCutTool);
  cutter.GetSettings().SetToolKind(1, kDrawTool);
  workspace.GetSettings().cutcolor_j = 1;
  Expect("Cut", 'bCut');
  for (const char* card : {"Colour #ffdc00", "Colour #00dcff"})
    Expect("Next Job", [=, this] {
      EXPECT_EQ(Shown<QLabel>('sJbt')->text(), card) << "a pen works beside the blade";
      ClickOn('bCut');
    });
  Run('mCut');

  for (JOV_VektObject* line : lines) {
    line->SetCutDrawType(CutDrawType::kScore);
    line->SetTool(0);
  }
  Expect("Cut", [&] {
    ClickOn('bPrv');
    ClickOn('bCut');
  });
  Expect("Cut Order", [&] {
    const auto* jobs = Shown<QComboBox>('mJob');
    // The line's own colour comes first and the card's in brackets.
    EXPECT_EQ(jobs->itemText(0), "1. Colour #888888 (#ffdc00)");
    EXPECT_EQ(jobs->itemText(1), "2. Colour #ffdc00");
    EXPECT_EQ(jobs->itemText(2), "3. Colour #888888 (#00dcff)");
    ClickOn('ok  ');
  });
  // The only tool in that holder is a blade, so the user has to agree before scoring with it.
  ExpectMessage("score lines would be cut");
  for (const char* card : {"#ffdc00", "", "#00dcff", ""})
    Expect("Next Job", [=, this] {
      const QString advice = Shown<QLabel>('sSet')->text();
      // An empty text stands for the card's own job, which needs no such advice.
      EXPECT_EQ(advice.contains("lies on the material for"), *card != 0);
      EXPECT_TRUE(advice.contains(card));
      ClickOn('bCut');
    });
  Run('mCut');
}

// The same for materials: with a single card there is no doubt where a line lies, so nothing is
// said. A second card makes four jobs, and each one for lines names its card.
TEST_F(CutRunTest, WhoDrawsOrFoldsWithAMaterialForEachLayerIsToldOnWhichCard) {
  const auto add = [&](double x, const char* card, CutDrawType type) {
    const JOV_VektCutMaterialPreset material(card, 3, 9, kCutTool);
    AddBox(x, 1, 2, 2)->SetCutMaterialPreset(&material);
    JOV_VektObject* line = AddBox(x + 0.5, 1.5, 1, 0.5);
    line->SetCutDrawType(type);
    return line;
  };
  add(1, "Cardstock", CutDrawType::kDraw);
  Use(Driver::kPlotterGeneric);
  workspace.GetSettings().cutmpreset = true;
  workspace.GetSettings().cutmpreset_j = 1;
  const auto expect = [&](const QString& advice) {
    Expect("Next Job", [=, this] {
      const QString shown = Shown<QLabel>('sSet')->text();
      const QString start = "What is drawn or folded here lies on ";
      EXPECT_EQ(shown.contains(start), !advice.isEmpty()) << shown.toStdString();
      EXPECT_TRUE(advice.isEmpty() || shown.contains(start + advice + ".")) << shown.toStdString();
      ClickOn('bCut');
    });
  };
  // There is no other card.
  Expect("Cut", 'bCut');
  for (int job = 0; job < 2; ++job) expect("");
  Run('mCut');
  add(4, "Foil", CutDrawType::kDraw);
  Expect("Cut", 'bCut');
  for (const char* advice : {"Cardstock", "", "Foil", ""}) expect(advice);
  Run('mCut');
}

// The pens in the second holder make two jobs, and the blade in the first goes along with the
// last. The window opens on the pen's holder while that works alone, and on the blade's where both
// work.
TEST_F(CutRunTest, TheNextJobShowsTheBladeWhereOneCutsBesideAPen) {
  AddBox(1, 1, 1, 1);
  for (const auto& [x, color] : {std::pair(3, 0x0000ffu), {5, 0xff0000u}}) {
    JOV_VektObject* drawn = AddBox(x, 1, 1, 1);
    drawn->SetStrokeColor(JOV_Color(color));
    drawn->SetCutDrawType(CutDrawType::kDraw);
    drawn->SetTool(1);
  }
  JOV_VektCutter& cutter = Use(Driver::kKnkForce);
  cutter.GetSettings().SetToolKind(0, kCutTool);
  cutter.GetSettings().SetToolKind(1, kDrawTool);
  Expect("Cut", 'bCut');
  for (const int holder : {1, 0})
    Expect("Next Job", [=, this] {
      EXPECT_EQ(Shown<QComboBox>('mTol')->currentIndex(), holder);
      ClickOn('bCut');
    });
  Run('mCut');
}

// The boxes use the pens in reverse and with ids that the set does not know. The jobs must
// nevertheless follow the order of the set, Blue before Green, and show its name beside the pen's.
TEST_F(CutRunTest, PensKeepTheirOrderInAReopenedProjectAndTheirNamesInTheCutOrder) {
  JOV_VektPenSet& set = GetPenSets().AddSet(JOV_VektPenSet("Gel"));
  std::vector<JOV_VektPen> pens;
  for (const auto& [name, color] : {std::pair("Blue", 0xff0000u), {"Green", 0x00ff00u}}) {
    JOV_VektPen pen;
    pen.name = name;
    pen.color = JOV_Color(color);
    pens.push_back(set.AddPen(pen));
  }
  for (int i = 0; i < 2; ++i) {
    JOV_VektObject* drawn = AddBox(1 + 2 * i, 1, 1, 1);
    drawn->SetCutDrawType(CutDrawType::kDraw);
    drawn->SetStrokeType(StrokeType::kPen);
    // As a project brings them: with new ids, the last pen first.
    pens[1 - i].id = JOV_VektPen().id;
    drawn->SetPen(&pens[1 - i]);
  }
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  cutter.GetSettings().SetToolKind(0, kDrawTool);
  Expect("Cut", 'bPrv');
  Expect("Cut Order", [&] {
    EXPECT_EQ(Shown<QComboBox>('mJob')->itemText(0), "1. <Default>, Blue / Gel");
    EXPECT_EQ(Shown<QComboBox>('mJob')->itemText(1), "2. <Default>, Green / Gel");
    ClickOn('ok  ');
  });
  Expect("Cut", 'not!');
  Run('mCut');
  // The pen sets are shared by the whole program, so they are emptied for the tests that follow.
  GetPenSets() = {};
}

// Each card has a fold line of half its brightness on it: 0x0000ff & 0x7f7f7f is 0x00007f, listed
// as #7f0000. The two rows move together, and the chosen row stays chosen on its way.
TEST_F(CutRunTest, ACardIsMovedWithItsLinesAndStaysChosen) {
  for (const auto& [x, color] : {std::pair(1, 0x0000ffu), {3, 0x00ff00}, {5, 0xff0000}}) {
    AddColored(x, 1, color);
    JOV_VektObject* fold = AddColored(x, 1, color & 0x7f7f7f);
    fold->SetCutDrawType(CutDrawType::kScore);
  }
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  workspace.GetSettings().cutcolor_j = 1;
  // Builds the jobs afresh and writes the rows as one text, with a minus after each unticked
  // colour.
  const auto expectRows = [&](const std::string& expected) {
    CutSession session(workspace, cutter);
    ASSERT_TRUE(session.BuildJobs());
    std::string rows;
    for (const auto& color : session.jobs.GetColorGroups().GetGroups())
      rows += FormatColorHex(color.Color.GetPacked()) + (color.bEnabled ? " " : "- ");
    EXPECT_EQ(rows, expected);
  };
  const auto press = [&](int row, std::initializer_list<Qt::Key> keys) {
    Expect("Cut", [&, row, keys = std::vector(keys)] {
      OpenTab(2);
      // Home makes the first row the starting point, so `row` counts from 0 whatever was chosen
      // before.
      QTest::keyClick(Shown('uClv'), Qt::Key_Home);
      for (int i = 0; i < row; ++i) QTest::keyClick(Shown('uClv'), Qt::Key_Down);
      for (const Qt::Key key : keys) QTest::keyClick(Shown('uClv'), key, Qt::ControlModifier);
      ClickOn('not!');
    });
    Run('mCut');
  };
  expectRows("#7f0000 #ff0000 #007f00 #00ff00 #00007f #0000ff ");
  press(5, {Qt::Key_Up});
  expectRows("#7f0000 #ff0000 #00007f #0000ff #007f00 #00ff00 ");
  // Row 5 is #00ff00 by now. Two moves take it to the top with its fold, and the space bar then
  // unticks that card alone, which shows that it is still the chosen one.
  press(5, {Qt::Key_Up, Qt::Key_Up, Qt::Key_Space});
  expectRows("#007f00 #00ff00- #7f0000 #ff0000 #00007f #0000ff ");
  // Three presses come to the same as one, and the card below keeps its own state.
  press(0, {Qt::Key_Space, Qt::Key_Space, Qt::Key_Space});
  expectRows("#007f00- #00ff00- #7f0000 #ff0000 #00007f #0000ff ");
}

// The blade and the pen have a holder each, so the cut boxes and the drawn one fit into one job.
// That must hold whichever of the two holders has the pen.
TEST_F(CutRunTest, AllMaterialsAreCutAsTheyLieWithAPenBesideTheBlade) {
  const JOV_VektCutMaterialPreset card("card", 3, 99, kCutTool);
  AddBox(1, 1, 4, 4)->SetCutMaterialPreset(&card);
  AddBox(2, 2, 1, 1);
  AddBox(3, 3, 1, 1)->SetCutDrawType(CutDrawType::kDraw);
  JOV_VektCutter& cutter = Use(Driver::kKnkForce);
  cutter.GetSettings().m_bUseSoftwareSpeedForce = true;
  workspace.GetSettings().cutmpreset = true;
  workspace.GetSettings().cutmpreset_jo = 0;
  for (const int pen : {0, 1}) {
    // Drawn lines go to the holder with the pen and all others to the one beside it.
    for (const auto& box : Page().GetRoot().GetChildren())
      box->SetTool(box->GetAppearance().cutDrawType == CutDrawType::kDraw ? pen : 1 - pen);
    cutter.GetSettings().SetToolKind(pen, kDrawTool);
    cutter.GetSettings().SetToolKind(1 - pen, kCutTool);
    CutSession session(workspace, cutter);
    ASSERT_TRUE(session.BuildJobs());
    EXPECT_EQ(session.jobs.GetJobs().size(), 1) << "pen in holder " << pen;
  }
}

// A job that uses two holders lets the user set both in the same window, one after the other. The
// blue box makes a second job, which is not looked at here.
TEST_F(CutRunTest, BothHoldersOfAJobAreSetInItsWindow) {
  AddColored(1, 1, 0x0000FF);
  AddColored(3, 1, 0x0000FF)->SetTool(1);
  AddColored(5, 1, 0xFF0000);
  JOV_VektCutter& cutter = Use(Driver::kKnkForce);
  for (const int holder : {1, 0}) cutter.GetSettings().SetToolKind(holder, kCutTool);
  workspace.GetSettings().cutcolor_j = 1;
  CutSession session(workspace, cutter);
  Expect("Cut", [&] {
    // Counts the outlines shown faintly, which are those of the holder that is not chosen: one
    // while the first is, and two with the second.
    const auto countFaint = [&] {
      size_t count = 0;
      for (const auto& part :
           FrontDialog<JOV_VektCutSettings2Dialog>().GetPreview().GetData().vParts)
        count += part.bFaint ? part.vOutlines.size() : 0;
      return count;
    };
    EXPECT_EQ(countFaint(), 1);
    Choose('mTol', 1);
    EXPECT_EQ(countFaint(), 2);
    ClickOn('bCut');
  });
  JOV_VektCutSettings2Dialog(session).Run(&window);
  Expect("Next Job", [&] {
    EXPECT_FALSE(Shown('mHol')->isEnabled());
    ASSERT_TRUE(Shown('mTol')->isEnabled());
    // Sets 2 passes for the first holder, changes over and sets 3 for the second. Changing the
    // holder must not lose what was set before.
    Choose('mMul', 1);
    Choose('mTol', 1);
    Choose('mMul', 2);
    ClickOn('bCut');
  });
  JOV_VektCutColorJobDialog4(session, 0).Run(&window);
  const CutTask task = session.MakeTask(0);
  ASSERT_EQ(task.vTools.size(), 2);
  // 2 passes for holder 0 and 3 for holder 1.
  for (const auto& tool : task.vTools) EXPECT_EQ(tool.m_nPasses, 2 + tool.m_nToolIndex);
}

// The work inside Run plays the machine: it names its state, allows one button and then waits
// until a click takes that permission back or the run is cancelled.
TEST_F(CutRunTest, AMachineThatReportsItsStateWaitsForRefreshAndCut) {
  JOV_VektProgressDialog progress(&window);
  const auto offer = [&](const char* mat, auto allow, auto isAllowed) {
    progress.SetDetail(JOV_VektProgress::Detail::kMat, mat);
    (progress.*allow)(true);
    while ((progress.*isAllowed)() && !progress.IsCancelled()) QThread::msleep(2);
  };
  Expect("Cutting", [&] {
    for (const auto& [button, mat] : {std::pair('bRef', "No mat"), {'bCut', "Mat loaded"}}) {
      const auto isOffered = [&] {
        return Shown(button) && Shown('sMat') && Shown<QLabel>('sMat')->text() == mat;
      };
      // Waits for the button together with its text, so that a click cannot answer the state
      // before.
      ASSERT_TRUE(QTest::qWaitFor(isOffered, 60'000)) << mat;
      ClickOn(button);
    }
  });
  EXPECT_EQ(progress.Run([&] {
    offer("No mat", &JOV_VektProgress::SetCanRefresh, &JOV_VektProgress::CanRefresh);
    offer("Mat loaded", &JOV_VektProgress::SetCanStart, &JOV_VektProgress::CanStart);
  }),
            'ok  ');
}

// Pausing is allowed before the window opens. The Return that may still come from the window
// before must not press the button, whereas Tab and Space, meant for it, must.
TEST_F(CutRunTest, AKeyTooManyPausesNothingEvenIfTheCutBeganBeforeItsWindowCame) {
  JOV_VektProgressDialog progress(&window);
  progress.SetCanPause(true);
  Expect("Cutting", [&] {
    Press(Qt::Key_Return);
    EXPECT_FALSE(progress.IsPaused() || progress.IsCancelled());
    progress.SetPaused(false);
    Press(Qt::Key_Tab);
    Press(Qt::Key_Space);
    EXPECT_TRUE(progress.IsPaused()) << "the keys still reach the button";
    // Cancels, which is what ends the loop in Run below.
    Press(Qt::Key_Escape);
  });
  progress.Run([&] {
    while (!progress.IsCancelled()) QThread::msleep(2);
  });
}

// Follows the focus chain once round from the tab bar and counts the steps. The last stop on the
// open page has to come before the button that starts the cut.
TEST_F(CutRunTest, TabGoesThroughThePageBeforeItComesToTheButtons) {
  AddBox(0.5, 0.5, 1, 1);
  Use(Driver::kPlotterGeneric);
  Expect("Cut", [&] {
    QWidget* cut = Shown<QWidget>('bCut');
    const auto* tabs = cut->window()->findChild<QTabWidget*>();
    int lastOnPage = 0, button = 0, step = 0;
    for (QWidget* view = tabs->tabBar()->nextInFocusChain(); view != tabs->tabBar();
         view = view->nextInFocusChain(), ++step) {
      if (view == cut) button = step;
      // A view with a focus proxy hands the focus on, so it is no stop of its own.
      const bool isStop = (view->focusPolicy() & Qt::TabFocus) && !view->focusProxy();
      if (isStop && tabs->currentWidget()->isAncestorOf(view)) lastOnPage = step;
    }
    EXPECT_GT(lastOnPage, 0);
    EXPECT_LT(lastOnPage, button);
    Press(Qt::Key_Escape);
  });
  Run('mCut');
}

// The cut box is 1 inch high, but with the drawn one the design reaches from 0.5 to 2.75, so each
// copy needs 2.25 inches. The 50 copies allow for that, although each sends a single stroke.
TEST_F(CutRunTest, CopiesAreAsLargeAsTheDesignWithWhatAnotherRunDraws) {
  AddBox(0.5, 0.5, 1, 1);
  AddBox(0.75, 1.75, 0.5, 1)->SetCutDrawType(CutDrawType::kDraw);
  Use(Driver::kPlotterGeneric).GetSettings().m_nCutMode = CutMode::kOrigin;
  Expect("Cut", [&] {
    OpenTab(4);
    ClickOn('cCop');
    ClickOn('cFit');
    EXPECT_EQ(Shown<QLabel>('sTot')->text(), "50");
    ClickOn('bCut');
  });
  Run('mCut');
  EXPECT_EQ(Decode(TakeSent()).vStrokes.size(), 50);
}

// Copies are off again at the start of each run, but their numbers stay. A typed width of the
// material lasts until the mat changes; then it follows the mat while the columns remain.
TEST_F(CutRunTest, CopiesKeepTheirNumbersFromRunToRunAndTheirMaterialWithTheMat) {
  AddBox(0.5, 0.5, 1, 1);
  Use(Driver::kPlotterGeneric).GetSettings().m_nCutMode = CutMode::kOrigin;
  const auto read = [this](long field) {
    // Cuts off the unit after the blank.
    return Shown<QLineEdit>(field)->text().section(' ', 0, 0).toDouble();
  };
  const auto look = [&](double columns, double width, const char* typed = nullptr) {
    Expect("Cut", [=, this] {
      OpenTab(4);
      EXPECT_FALSE(Shown<QAbstractButton>('cCop')->isChecked());
      ClickOn('cCop');
      EXPECT_EQ(read('eCol'), columns);
      EXPECT_EQ(read('eMtw'), width);
      if (typed) {
        TypeInto('eMtw', typed);
        TypeInto('eCol', "3");
        Press(Qt::Key_Tab);
      }
      ClickOn('not!');
    });
    Run('mCut');
  };
  look(1, 304.8, "200");
  look(3, 200);
  Data().SetMatSize(24, 24);
  // 24 inches are 609.6 mm, in place of the 200 typed for the old mat.
  look(3, 609.6);
}

// Floating panels are hidden during the preview and come back after it. Its options can be changed
// while it is on, but closing their window ends it.
TEST_F(CutRunTest, TheCanvasPreviewEndsWithItsWindowOrAChange) {
  AddBox(1, 1, 2, 2);
  JOV_VektPropSideBarUI::Find(workspace)->SetFloating(SectionType::kPosition, true);
  ASSERT_TRUE(ChooseMenuItem('mPrv'));
  EXPECT_TRUE(Canvas().IsPreviewing());
  const auto windows = QApplication::topLevelWidgets();
  QWidget* position = *std::ranges::find(windows, "Position and Size", &QWidget::windowTitle);
  EXPECT_FALSE(position->isVisible());
  QWidget* options = *std::ranges::find(windows, "Preview", &QWidget::windowTitle);
  qobject_cast<QAbstractButton*>(Find('cShc', options))->click();
  EXPECT_FALSE(workspace.GetSettings().show_preview_cut);
  EXPECT_TRUE(Canvas().IsPreviewing());
  options->close();
  EXPECT_FALSE(Canvas().IsPreviewing());
  // The panel comes back only once pending events have been handled.
  Settle();
  EXPECT_TRUE(position->isVisible());

  SetPaper({{1, 1}});  // the first drawing of the margins asks for the printer's
  workspace.GetSettings().show_preview_print_margins = true;
  ChooseMenuItem('mPrv');
  // Drawing the margins for the first time must not count as a change of the document, or the
  // preview would end itself.
  CanvasView()->grab();
  Settle();
  EXPECT_TRUE(Canvas().IsPreviewing());
  // A real change ends the preview and closes the window with its options too.
  AddBox(4, 1, 1, 1);
  Settle();
  EXPECT_FALSE(Canvas().IsPreviewing());
  EXPECT_FALSE(options->isVisible());
}

}  // namespace

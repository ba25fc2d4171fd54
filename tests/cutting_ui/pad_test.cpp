#include "cutting/ui/machine/head_session.h"
#include "cutting/ui/machine/jog_pad.h"
#include "cutting/ui/window/placement_pad.h"
#include "cutting_ui/cut_test.h"
#include "cutting_ui/terminal.h"
#include "geometry/plane.h"

namespace {

class JogPadTest : public CutTest {
 protected:
  struct Window : JOV_Dialog {
    JOV_VektControlBladeMover pad{this, 'uDir'};
  };

  // The order matters: the machine is plugged in before the job begins, and the pad's window is
  // active before the pad takes the focus, since keys go to the focused widget of the active
  // window. The ASSERT leaves only this helper, not the test that called it.
  void Start(Driver driver) {
    m_pDevice = CreateDevice(MakeCutter(driver));
    m_Machine.answer = [](const std::string& received) {
      return received.ends_with("?;") ? "0\r" : "";
    };
    m_Machine.PlugInto(*m_pDevice);
    ASSERT_TRUE(m_pDevice->BeginJob());
    m_Frame.CreateWindow({0, 0, 500, 200}, JOV_Dialog::kShown);
    m_Window.CreateChild(PlacementPad::kForm, &m_Frame);
    QApplication::setActiveWindow(Pad()->window());
    m_pHead = std::make_unique<HeadSession>(*m_pDevice);
    m_pHead->Connect(m_Window.pad);
    Settle();
    Pad()->setFocus();
  }
  QWidget* Pad() const { return ViewOf(m_Window, 'uDir'); }
  // Posts a job that does nothing and serves the main loop until it is reported done. This rests
  // on the session doing its work in the order it was posted, so that earlier presses are then
  // through.
  void Wait() {
    bool bDone = false;
    m_pHead->Post([](JOV_VektDevice&) { return true; }, [&](bool) { bDone = true; });
    platform::ServeMainUntil([&] { return bDone; });
  }

  ScriptedMachine m_Machine;
  std::unique_ptr<JOV_VektDevice> m_pDevice;
  JOV_Dialog m_Frame;
  Window m_Window;
  std::unique_ptr<HeadSession> m_pHead;
};

TEST_F(JogPadTest, EachPressIsAStepOfTheSizeThatTheKeysAskFor) {
  Start(Driver::kPlotterGeneric);
  QTest::mouseClick(Pad(), Qt::LeftButton, {}, {64, 15});
  QTest::mouseClick(Pad(), Qt::LeftButton, Qt::ShiftModifier, {64, 15});
  QTest::mouseClick(Pad(), Qt::LeftButton, {}, {2, 2});
  QTest::keyClick(Pad(), Qt::Key_Left, Qt::ControlModifier);
  Wait();
  // The position is the sum of all the steps, so one of a wrong size or along a wrong axis shows
  // here. The 10 in y is the Left key with Ctrl, the same step that AimAt counts on.
  EXPECT_EQ(m_pDevice->GetHeadPosition(), JOV_VektDevice::Position(350, 10));
}

TEST_F(JogPadTest, AHeadThatRunsStopsWhenThePadIsLeft) {
  Start(Driver::kSizzixEclips);
  const auto countStops = [&] {
    return QString::fromStdString(m_Machine.sReceived).count("!MST;");
  };
  // Disabling the pad has to be the last way, because the loop doesn't enable it again; that is
  // done after the loop.
  const std::function<void()> ways[] = {[&] { QApplication::setActiveWindow(Native()); },
                                        [&] { m_Window.pad.Enable(false); }};
  for (const auto& leave : ways) {
    QApplication::setActiveWindow(Pad()->window());
    Pad()->setFocus();
    const auto before = countStops();
    QTest::keyPress(Pad(), Qt::Key_Left);
    // The start must have gone out before the stops are counted, or a stop that came too early
    // would be missed.
    Wait();
    EXPECT_EQ(countStops(), before);
    leave();
    Settle();
    Wait();
    EXPECT_EQ(countStops(), before + 1);
  }
  m_Window.pad.Enable(true);
  const auto before = countStops();
  QTest::mousePress(Pad(), Qt::LeftButton, {}, {15, 64});
  // The button is still down here, so the further stop can only come from taking the session down.
  // The release follows when there is no session left to send anything.
  m_pHead.reset();
  EXPECT_EQ(countStops(), before + 1);
  QTest::mouseRelease(Pad(), Qt::LeftButton);
}

TEST_F(JogPadTest, AScrapIsCutWhereTheHeadWasMoved) {
  AddBox(3, 3, 1, 1);
  // Returns the middle of the cut in inches on the page, of which 96 units make an inch. The
  // emptied machine state is what brings up the question about the mat.
  const auto cut = [&](JOV_VektCutter& cutter, int presses) {
    cutter.GetSettings().m_nCutMode = CutMode::kWysiwyg;
    cutter.GetMachineState() = {};
    Expect("Cut", [&] { Choose('mCmd', 1); });
    ExpectMessage("detect a mat");
    Expect("Cut", [&] {
      for (int i = 0; i < presses; ++i)
        QTest::keyClick(Shown('uDir'), Qt::Key_Right, Qt::ShiftModifier);
      ClickOn('bCut');
    });
    Run('mCut');
    const JOV_Rect<double> box = Decode(TakeSent(), cutter.GetProfile().driver).GetBounds();
    return JobPlacement(cutter, CutLayout::Of(Data())).ToPage(box.Center()) * (1 / 96.0);
  };
  for (const Driver driver : {Driver::kSizzixEclips2, Driver::kSizzixEclips2Zagg}) {
    JOV_VektCutter& cutter = Use(driver);
    // Taking the cut without presses from the one with two cancels whatever both have in common,
    // such as the place of the box, and leaves just the way the head was moved.
    const Point moved = cut(cutter, 2) - cut(cutter, 0);
    const JOV_VektCutterSettings& settings = cutter.GetSettings();
    EXPECT_NEAR(moved.x, 2.0 * settings.m_nJogFast / settings.m_nUnitsPerInch, 0.01);
    EXPECT_NEAR(moved.y, 0, 0.01);
  }
}

TEST_F(JogPadTest, WhatIsCentredOnThePointerIsCutWhereTheTargetWas) {
  m_Frame.CreateWindow({0, 0, 500, 200}, JOV_Dialog::kShown);
  for (const Driver driver : {Driver::kSizzixEclips, Driver::kSizzixEclips2}) {
    JOV_VektCutter& cutter = Use(driver);
    cutter.GetSettings().m_nCutMode = CutMode::kCenter;
    cutter.GetMachineState() = {.bMatLoaded = true};
    CutSession session(workspace, cutter);
    PlacementPad pad(session);
    pad.CreateChild(pad.kForm, &m_Frame);
    constexpr Point kTarget = {480, 384};
    Point shown;
    pad.m_EventMoved.Attach([&](Point head) { shown = head; });
    pad.MoveHeadTo(kTarget);
    // The head is reported while it is on its way, so this waits until it is less than one page
    // unit from the target, which is 5 by 4 inches at 96 units an inch.
    platform::ServeMainUntil([&] { return GetPointDistance(shown, kTarget) < 1; });
    pad.Pause();
    EXPECT_TRUE(session.GetDevice().Open(MakeTask(cutter, {MakeF()}), nullptr));
    const JOV_Rect<double> cut = Decode(TakeSent(), driver).GetBounds();
    // The job carries the origin offset in machine units, which must be off before the point is
    // turned back into a place on the page.
    const Point centre =
        cut.Center() - cutter.GetSettings().GetOriginOffset(JOV_VektCutterSettings::Unit::kMachine);
    const JobPlacement placement(cutter, CutLayout::Of(Data()));
    EXPECT_LT(GetPointDistance(placement.ToPage(centre), kTarget), 2) << int(driver);
  }
}

TEST_F(JogPadTest, TheFirstPressConnectsAndMoves) {
  AddBox(3, 3, 1, 1);
  Use(Driver::kSizzixEclips).GetSettings().m_nCutMode = CutMode::kOrigin;
  Expect("Cut", [&] {
    // A key click is a press and a release, so the stop follows the start at once, and both must
    // come after the connection that this very press makes.
    QTest::keyClick(Shown('uDir'), Qt::Key_Up);
    ClickOn('not!');
  });
  Run('mCut');
  EXPECT_TRUE(TakeSent().starts_with("!ASP0,0;!MD;!MST;"));
}

TEST_F(JogPadTest, MovesTheHeadAgainOnceTheCutterWasSwitchedOffAndOn) {
  JOV_VektCutter& cutter = Use(Driver::kSizzixEclips2);
  cutter.GetSettings().m_nCutMode = CutMode::kOrigin;
  cutter.GetMachineState() = {.bMatLoaded = true};
  m_Clock.bWithRealTime = true;
  Terminal before;
  PlugIn(cutter, ConnectionType::kSerial, before.path);
  Expect("Cut", [&] {
    const auto press = [&](const Terminal& machine) {
      QTest::keyClick(Shown('uDir'), Qt::Key_Right);
      std::string got;
      // A command may arrive in pieces, so the bytes are gathered until the pen-up move is in
      // them, for 20 seconds at most.
      return QTest::qWaitFor([&] { return (got += machine.Read()).find("PU") != got.npos; },
                             20'000);
    };
    EXPECT_TRUE(press(before));
    QTest::qWait(100);
    before.Unplug();
    const Terminal after;
    // The cutter's settings still name the old path. Renaming the new terminal to it makes the
    // same port lead to the machine that was switched on again.
    std::filesystem::rename(after.path, before.path);
    EXPECT_TRUE(press(after)) << "it is reached again";
    QTest::qWait(100);
    // Throws away what is left of the second press, so that the third is judged by its own bytes.
    after.Read();
    EXPECT_TRUE(press(after));
    ClickOn('not!');
  });
  Run('mCut');

  before.Unplug();
  std::filesystem::remove(before.path);
  Expect("Cut", [&] { QTest::keyClick(Shown('uDir'), Qt::Key_Right); });
  Expect("Cutter Not Found", 'ok  ');
  Expect("Cut", 'not!');
  Run('mCut');
}

TEST_F(JogPadTest, AMachineThatCannotBeReachedPutsTheCutModeBack) {
  JOV_VektCutter& cutter = Use(Driver::kSizzixEclips2);
  PlugIn(cutter, ConnectionType::kSerial, InFolder("nothing"));
  cutter.GetSettings().m_nCutMode = CutMode::kWysiwyg;
  Expect("Cut", [&] {
    EXPECT_FALSE(Shown('uDir'));
    // This mode needs the head, so choosing it tries to connect. The path leads nowhere, and the
    // dialog must come back without the pad and with the earlier mode in the settings.
    Choose('mCmd', 1);
  });
  Expect("Cutter Not Found", 'ok  ');
  Expect("Cut", [&] {
    EXPECT_FALSE(Shown('uDir'));
    ClickOn('not!');
  });
  Run('mCut');
  EXPECT_EQ(cutter.GetSettings().m_nCutMode, CutMode::kWysiwyg);
}

}  // namespace

#include <QFileDialog>
#include <QLineEdit>

#include "cutting_ui/wizard_test.h"

namespace {

using Position = JOV_VektDevice::Position;
using enum MachineWindow::Code;

// The offset as it is stored, which isn't the same as GetPointerWay for every driver.
Position GetOffset(const JOV_VektCutter& cutter) {
  return {cutter.GetSettings().m_nLaserOffsetX, cutter.GetSettings().m_nLaserOffsetY};
}

class MachineWizards : public WizardTest {
 protected:
  /// The machine says this once it has got that.
  void AnswerWith(std::string command, std::string reply) {
    // The comparison is with the end of all that has arrived so far, so the reply is given when
    // the command has just come in. The strings are copied, as the function outlives this call.
    m_Machine.answer = [=](const std::string& got) { return got.ends_with(command) ? reply : ""; };
  }
  bool HasGot(const char* bytes) const {
    return m_Machine.sReceived.find(bytes) != std::string::npos;
  }
};

TEST_F(MachineWizards, CalibratingStoresTheWayFromTheCrossToThePointer) {
  // The user moves the head by 50 along x and by -50 along y from where the wizard has put it.
  for (const auto& [driver, way] : {std::pair(Driver::kPlotterGeneric, Position{50, -50}),
                                    {Driver::kKnk, {50, -50}},
                                    {Driver::kJanome, {50 + 8, -50 - 6}}}) {
    JOV_VektCutter& cutter = Use(driver);
    cutter.GetSettings().m_nLaserOffsetX = 8;
    cutter.GetSettings().m_nLaserOffsetY = 6;
    // One press of an arrow key without Shift moves by this much.
    cutter.GetSettings().m_nJogNormal = 50;
    cutter.GetSettings().SetPrintCutRegMarks(MarkLayout::kThreeTop);
    Expect("Calibrate", [&] {
      Next();
      // These moves choose where the cross is cut. They come before it, so they must not show in
      // the result.
      PressOnPad(Qt::Key_Up, Qt::ShiftModifier);
      PressOnPad(Qt::Key_Left, Qt::ShiftModifier);
      Next();
      EXPECT_EQ(GetPage(), "movelaser");
      // Up adds to x and Right takes from y, which makes the 50 and -50 expected above.
      PressOnPad(Qt::Key_Up);
      PressOnPad(Qt::Key_Right);
      PressOnPad(Qt::Key_Return);
    });
    EXPECT_EQ(Show(kCalibrate, cutter), 'ok  ');
    EXPECT_EQ(cutter.GetSettings().GetPointerWay(), way) << int(driver);
    // The two strokes are the cross itself, and nothing else may have been cut.
    EXPECT_EQ(Decode(m_Machine.sReceived).vStrokes.size(), 2u);
    EXPECT_FALSE(m_Machine.bOpen);
  }
}

TEST_F(MachineWizards, AQueueIsNotCalibratedButItsOffsetCanBeTyped) {
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  cutter.GetSettings().SetPrintCutRegMarks(MarkLayout::kThreeTop);
  // A connection that takes whole jobs can't be steered by hand, so the wizard has to stay on its
  // first page.
  cutter.GetSettings().m_nConnectionType = ConnectionType::kLocalNetwork;
  Expect("Calibrate", [&] {
    ClickOn('bNxt');
    EXPECT_EQ(GetPage(), "intro");
    ClickOn('bEdt');
  });
  // Brought up by 'bNxt' while the action above is still running, so it is queued before the
  // Offset window that 'bEdt' opens.
  ExpectMessage("direct connection");
  Expect("Offset", 'not!');
  Show(kCalibrate, cutter);
  EXPECT_EQ(m_Machine.sReceived, "");
}

TEST_F(MachineWizards, ACrossThatWasNotCutOrASilentSensorStoresNothing) {
  JOV_VektCutter& eclips = Use(Driver::kSizzixEclips2);
  eclips.GetMachineState().bMatLoaded = true;
  Expect("Calibrate", [&] {
    Next();
    // Queued inside the action, because the next click brings the message up before that click
    // returns.
    ExpectMessage("edge");
    Next();
    WaitFor([&] { return Shown('bNxt'); });
    EXPECT_EQ(GetPage(), "moveblade");
    ClickOn('not!');
  });
  EXPECT_EQ(Show(kCalibrate, eclips), 'not!');
  // The pair that this cutter had from the start: neither the message nor Cancel may have changed
  // it.
  EXPECT_EQ(GetOffset(eclips), Position(-20, 892));

  JOV_VektCutter& orbit = Use(Driver::kKnkOrbit);
  orbit.GetSettings().m_nLaserOffsetX = 7;
  Expect("Calibrate", [&] {
    Next();
    Next();
    EXPECT_FALSE(Shown('uDir')->isEnabled());
    ExpectMessage("answer");
    Next();
    WaitFor([&] { return Shown('bNxt'); });
    // Without a reply from the sensor the old offset has to stay.
    EXPECT_EQ(GetOffset(orbit).x, 7);
    // From here on the sensor answers, and the same page can be tried again without starting over.
    AnswerWith("CMD:20;", "RCMD=20,230,-1600;");
    ClickOn('bNxt');
  });
  EXPECT_EQ(Show(kCalibrate, orbit), 'ok  ');
  EXPECT_TRUE(HasGot("CHECK;"));
  // On success the result goes elsewhere: the offset of 7 is cleared, and the reply's last number,
  // -1600, is kept in m_nZoCalXA.
  EXPECT_EQ(GetOffset(orbit), Position{});
  EXPECT_EQ(orbit.GetSettings().m_nZoCalXA, -1600);
}

TEST_F(MachineWizards, ATypedOffsetIsCheckedRoundedAndKeptWhereTheFieldIsEmpty) {
  JOV_VektCutter& force = Use(Driver::kKnkForce);
  EXPECT_FALSE(FindMachineWindow(kCalibrate, force)) << "by hand the blade is aimed";
  force.GetSettings().SetPrintCutRegMarks(MarkLayout::kThreeAutomatic);
  Expect("Offset", [&] {
    TypeInto('eOfx', "1.5");
    Choose('mUni', "mm");
    // The value is converted with the unit: 1.5 inches are 38.1 mm.
    EXPECT_EQ(Shown<QLineEdit>('eOfx')->text(), "38.100");
    Choose('mUni', "HP-GL");
    // One beyond the limit. The window must stay open after the message, so that -4000 can be
    // typed into it.
    TypeInto('eOfy', "-4001");
    ExpectMessage("offset Y can be 4000");
    ClickOn('ok  ');
    TypeInto('eOfy', "-4000");
    ClickOn('ok  ');
  });
  Run('mClb');
  // 1.5 inches at 1016 units to the inch are 1524, even though the unit was changed twice in
  // between.
  EXPECT_EQ(GetOffset(force), Position(1524, -4000));
  Expect("Offset", [&] {
    // The defaults are only put into the fields, so Cancel must leave the stored pair alone.
    ClickOn('bDef');
    ClickOn('not!');
  });
  Run('mClb');
  EXPECT_EQ(GetOffset(force), Position(1524, -4000));

  JOV_VektCutter& eclips = Use(Driver::kSizzixEclips2);
  Expect("Calibrate", 'bEdt');
  Expect("Offset", [&] {
    TypeInto('eOfy', "");
    TypeInto('eOfx', "1");
    ClickOn('ok  ');
  });
  Show(kCalibrate, eclips);
  // For this cutter the first field ends up in the stored y and the second in x. So 1 inch becomes
  // m_nUnitsPerInchY, and the empty field keeps -20.
  EXPECT_EQ(GetOffset(eclips), Position(-20, eclips.GetSettings().m_nUnitsPerInchY));

  JOV_VektCutter& off = *GetCutterCatalogue().FindByCompany("ulgrove");
  AddUserCutter(off, 1);
  // No machine is there, and none is needed to type an offset.
  PlugIn(off, ConnectionType::kSerial, InFolder("nothing"));
  Expect("Offset", [&] {
    TypeInto('eOfx', "0.5");
    ClickOn('ok  ');
  });
  Run('mClb');
  // Half an inch at 1016 units to the inch.
  EXPECT_EQ(GetOffset(off).x, 508);
}

TEST_F(MachineWizards, TheOriginIsSetUnderThePointerAndOnlyByOk) {
  JOV_VektCutter& cutter = Use(Driver::kKnk);
  ASSERT_TRUE(cutter.SelectModelByName("Zing"));
  // Next leaves the head at the place that was chosen. Cancel sends it back to 0,0, so the old
  // origin stays.
  for (const auto& [button, end] :
       {std::pair<long, const char*>('bNxt', "U260,910;SLF; !PG;"), {'not!', "SLF;U0,0; !PG;"}}) {
    Expect("Set Origin", [&] {
      PressOnPad(Qt::Key_Up, Qt::ShiftModifier);
      ClickOn(button);
    });
    Show(kSetOrigin, cutter);
    EXPECT_TRUE(m_Machine.sReceived.ends_with(end)) << m_Machine.sReceived;
    EXPECT_FALSE(m_Machine.bOpen);
  }
}

TEST_F(MachineWizards, TheForceMovesOnFromWhereItsLastOriginWasSet) {
  JOV_VektCutter& cutter = Use(Driver::kKnkForce);
  cutter.GetSettings().m_nOriginOffsetX = 1016;
  m_Machine.answer = [](const std::string& got) {
    // Where the machine says it is when asked: one inch along x and half an inch along y.
    return got.ends_with("cx;") ? "cx=1016;" : got.ends_with("cy;") ? "cy=508;" : "";
  };
  Expect("Set Origin", [&] {
    WaitForMachine();
    // The stored origin of 1016 units is shown as 25.40 mm. The 508 that the machine reports for y
    // doesn't appear in it.
    EXPECT_TRUE(ReadFront().contains("(25.40, 0.00)"));
    PressOnPad(Qt::Key_Up, Qt::ShiftModifier);
    ClickOn('not!');
  });
  Show(kSetOrigin, cutter);
  // The move adds 300 to the reported y of 508, and Cancel goes back to the place reported at the
  // start rather than to zero.
  EXPECT_TRUE(m_Machine.sReceived.ends_with("U 1016,808;U 1016,508;")) << m_Machine.sReceived;
}

TEST_F(MachineWizards, TheOriginsPageNamesWhatIsCutThere) {
  JOV_VektCutter& force = Use(Driver::kKnkForce);
  for (const auto& [mode, page] : {std::pair(CutMode::kWysiwyg, "intro_mat"),
                                   {CutMode::kOrigin, "intro"},
                                   {CutMode::kCenter, "intro_centre"}}) {
    force.GetSettings().m_nCutMode = mode;
    Expect("Set Origin", [&, page = page] {
      EXPECT_EQ(GetPage(), page);
      ClickOn('not!');
    });
    Show(kSetOrigin, force);
  }
  // The pages speak of these corners.
  for (const JOV_VektCutter* cutter : GetCutterCatalogue().GetCutters()) {
    // Only cutters that have this window are held to the corners.
    if (!FindMachineWindow(kSetOrigin, *cutter)) continue;
    for (const bool bVertical : {false, true}) {
      const CutLayout mat{.matSize = {24, 12}, .bVertical = bVertical};
      const JOV_Rect<double> sheet = mat.GetMatRect();
      const Position origin = RoundPosition(JobPlacement(*cutter, mat).ToPage({}));
      // The origin is at the right edge of the mat: at the top when the mat lies horizontally, at
      // the bottom when it is vertical.
      EXPECT_EQ(origin, Position(sheet.right, bVertical ? sheet.bottom : 0))
          << cutter->GetCompanyName().Std();
    }
  }
}

TEST_F(MachineWizards, NeitherAHeldReturnNorASecondClickConfirmsAPlace) {
  JOV_VektCutter& cutter = Use(Driver::kKnk);
  ASSERT_TRUE(cutter.SelectModelByName("Zing"));
  Expect("Set Origin", [&] {
    PressOnPad(Qt::Key_Up, Qt::ShiftModifier);
    WaitForMachine();
    // The last argument marks the key as repeating, as when it is held down.
    QKeyEvent held(QEvent::KeyPress, Qt::Key_Return, {}, {}, true);
    QApplication::sendEvent(Shown('uDir'), &held);
    WaitForMachine();
    // The button may be gone by now, and then there is nothing to click twice.
    if (QWidget* next = Shown('bNxt')) {
      QTest::mouseDClick(next, Qt::LeftButton);
      QTest::mouseRelease(next, Qt::LeftButton);
    }
    WaitForMachine();
    ClickOn('not!');
  });
  Show(kSetOrigin, cutter);
  // Had either of them confirmed the place, Cancel could no longer have sent the head back to 0,0.
  EXPECT_TRUE(m_Machine.sReceived.ends_with("SLF;U0,0; !PG;")) << m_Machine.sReceived;
}

TEST_F(MachineWizards, AToolIsReplacedStepByStepAndNotWithoutAMachine) {
  JOV_VektCutter& cutter = Use(Driver::kKnkForce);
  cutter.GetSettings().SetCurrentTool(1);
  cutter.GetSettings().m_nOriginOffsetX = 1000;
  std::atomic<bool> bHeld = true;
  // Holds the machine back until the key has been pressed, so that it meets the window while it is
  // still waiting.
  m_Machine.holdsLine = [&] { return bHeld.load(); };
  Expect("Replace Tool", [&] {
    QTest::keyClick(QApplication::focusWidget(), Qt::Key_Return);  // which is not for Cancel
    bHeld = false;
    WaitForMachine();
    EXPECT_EQ(GetPage(), "intro_right");
    PressOnPad(Qt::Key_Return);
    Next();
  });
  EXPECT_EQ(Show(kReplaceTool, cutter), 'ok  ');
  // The tool is chosen before the head moves, and at the end the head returns to 0,0.
  EXPECT_TRUE(HasGot("tool=1;U 2000,0;ps=20;DP 300;U 0,0;")) << m_Machine.sReceived;
  EXPECT_EQ(cutter.GetSettings().m_nOriginOffsetX, 1000) << "where the user has set it";

  m_bPluggedIn = false;
  PlugIn(cutter, ConnectionType::kSerial, InFolder("nothing"));
  // The message comes first, and the wizard still opens after it, with its buttons and pad
  // disabled.
  Expect("Cutter Not Found", 'ok  ');
  Expect("Replace Tool", [&] {
    EXPECT_FALSE(Shown('bNxt')->isEnabled() || Shown('uDir')->isEnabled());
    ClickOn('not!');
  });
  EXPECT_EQ(Show(kReplaceTool, cutter), 'not!');
}

TEST_F(MachineWizards, TheHeadIsTriedOutByNumbers) {
  JOV_VektCutter& cutter = Use(Driver::kSizzixEclips);
  // Replies to the version and to each axis: 1016 and 2032 units are the 25.40 and 50.80 mm shown
  // below.
  m_Machine.answer = [](const std::string& got) {
    return got.ends_with("!V;")                             ? "!2.20;"
           : got.ends_with("!GBY;")                         ? "!2032;"
           : got.ends_with("!GBX;") || got.ends_with("PG;") ? "!1016;"
                                                            : "";
  };
  Expect("Move the Head", [&] {
    WaitForMachine();
    EXPECT_EQ(Shown<QLabel>('sVer')->text(), "2.20");
    EXPECT_EQ(Shown<QLabel>('sPos')->text(), "(25.40, 50.80)");
    TypeInto('ePnx', "500");
    ClickOn('bPdd');
    Next();
  });
  Show(kMoveHead, cutter);
  // Only x was typed, so y is sent as 0. The position is asked for again after the move.
  EXPECT_TRUE(HasGot("IN;SP1;PD500,0;PG;!GBX;!GBY;")) << m_Machine.sReceived;
}

TEST_F(MachineWizards, FirmwareIsCheckedBeforeItIsSentAndAFailureIsNoSuccess) {
  JOV_VektCutter& cutter = Use(Driver::kKnkOrbit);
  // Kept for comparison, as the serial settings must be the same after the update.
  const JOV_DeviceSettings line = cutter.GetSettings().m_SerialSettings;
  InFolder("good.bin").WriteFile("PGZINGA1.2;;;Pbody", true);
  InFolder("bad.bin").WriteFile("a letter", true);
  const auto choose = [&](const char* name) {
    // Has to be scheduled beforehand, because the click on 'bBin' doesn't return until the file
    // dialog is closed.
    Later([&] {
      Front()
          ->findChild<QLineEdit*>("fileNameEdit")
          ->setText(QString::fromStdString(InFolder(name).GetPathText()));
      // QFileDialog makes accept protected, so it is called through the base class, where it is
      // public.
      static_cast<QDialog*>(Front())->accept();
    });
    ClickOn('bBin');
  };
  Expect("Update Firmware", [&] {
    ExpectMessage("isn't a firmware file");
    choose("bad.bin");
    EXPECT_FALSE(Shown('bUpd')->isEnabled());
    EXPECT_EQ(m_Machine.sReceived, "");
    choose("good.bin");
    ExpectMessage("didn't reach the cutter");
    ClickOn('bUpd');
    m_Machine.answer = [](const std::string& got) {
      // The header of good.bin brings the signal to go on, and the end of its body brings the
      // confirmation. Success may be reported only after the second.
      return got.ends_with("body") ? "PGOK;" : got.ends_with("1.2;") ? "\x11\x60PGREADY;" : "";
    };
    m_Machine.PlugInto(m_pSession->GetDevice());
    ExpectMessage("has its new firmware");
    ClickOn('bUpd');
  });
  EXPECT_EQ(Show(kFirmware, cutter), 'ok  ');
  EXPECT_EQ(cutter.GetSettings().m_SerialSettings, line);
  EXPECT_FALSE(m_Machine.bOpen);
}

}  // namespace

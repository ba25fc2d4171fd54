// The windows that change a cutter, its tools and its presets.

#include <QLineEdit>
#include <QSlider>
#include <set>

#include "cutting/ui/cutters/cutter_manager.h"
#include "cutting/ui/machine/connection_pane.h"
#include "cutting/ui/machine/machine_prompts.h"
#include "cutting/ui/machine/settings_dialog.h"
#include "cutting/ui/tools/edit_preset_dialog.h"
#include "cutting/ui/tools/test_cut_dialog.h"
#include "cutting_ui/cut_test.h"
#include "document/pages/page_tiles.h"

namespace {

using Material = JOV_VektCutMaterialPreset;

// A test tells with Expect, by window title, what is to be done in a window, and only then runs
// the command that opens it. Windows that come up one after another are told in that order. The
// steps run later than the line that registers them, so what they capture by reference must live
// until the command has returned.
class CutSettingsTest : public CutTest {
 protected:
  // Saving first makes the text show the settings as they are in memory now. Two calls therefore
  // compare states of the settings, even if no window has written the file in between.
  std::string GetFile(JOV_VektCutter& cutter) {
    EXPECT_TRUE(cutter.Save(GetCutterFolders()));
    return InFolder(cutter.GetSettingsFile().Std()).ReadFile().value();
  }
  static std::string GetTitle(const JOV_VektCutter& cutter) {
    return cutter.GetCompanyName().Std() + " " + cutter.GetModelName().Std();
  }
  // Moves the slider from where it stands, so the outcome depends on the value shown before. Qt
  // holds the value within the slider's range, so a step past the end is cut short.
  void Slide(long tag, int steps) {
    Shown<QSlider>(tag)->setValue(Shown<QSlider>(tag)->value() + steps);
  }
  // Only registers the answer, so it is called before the command that leads to the window. The
  // name is captured as a pointer and its text must live until then.
  void AddMaterial(const char* name) {
    Expect("New Material", [=, this] {
      TypeInto('eNam', name);
      ClickOn('ok  ');
      // A name that was refused leaves the window open, and it has to be cancelled so that the
      // steps of the window beneath can go on.
      if (Shown('eNam')) ClickOn('not!');
    });
  }
};

TEST_F(CutSettingsTest, OkAloneAndCancelAfterEditsLeaveTheFileAsItWas) {
  std::set<uint64_t> seen;
  for (JOV_VektCutter* cutter : GetCutterCatalogue().GetCutters()) {
    // One cutter is tried for each set of device flags. Those without a driver are passed over
    // before the insert, so they do not use up a set of flags that a real one may share.
    if (cutter->GetProfile().driver == Driver::kNone ||
        !seen.insert(cutter->GetProfile().deviceFlags).second)
      continue;
    SCOPED_TRACE(GetTitle(*cutter));
    AddUserCutter(*cutter);
    PlugIn(*cutter, ConnectionType::kUsb, "usb:1234:5678:gone");
    cutter->GetSettings().m_SerialSettings.nBaudRate = 2400;  // not in the list
    // An odd number of units and an odd jog distance, like the baud rate above, would show it if a
    // window rounded a value or moved it to the nearest entry of a list. The file's text is taken
    // after these changes.
    cutter->GetSettings().m_nUnitsPerInchX += 7;
    cutter->GetSettings().m_nJogNormal = 49;
    const std::string before = GetFile(*cutter);
    Expect(GetTitle(*cutter), [&] {
      // Another unit changes only how the values are shown, so OK after it must still store the
      // old ones to the last digit.
      if (Shown('mUni')) Choose('mUni', 1);
      ClickOn('ok  ');
    });
    Run('mCtS');
    Expect(GetTitle(*cutter), [&] {
      if (Shown('eMks')) TypeInto('eMks', "10");
      // Restoring the defaults is an edit like the others: closing the window without OK has to
      // drop it too.
      ClickOn('bDef');
      Front()->close();
    });
    Run('mCtS');
    Expect("Cut", [&] {
      // Each tab is opened, since filling its controls could already write a value back into the
      // settings.
      for (int tab = 0; tab < 5; ++tab) OpenTab(tab);
      ClickOn('not!');
    });
    Run('mCut');
    EXPECT_EQ(GetFile(*cutter), before);
  }
}

TEST_F(CutSettingsTest, ABadNumberKeepsTheWindowOpenAndAGoodOneIsStored) {
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  Expect(GetTitle(cutter), [&] {
    Choose('mUni', 2);
    TypeInto('eRsx', "3001");
    // 3001 is one above the limit, so the message comes and the window stays. The lines that
    // follow correct the number in the same window, and the second OK closes it.
    ClickOn('ok  ');
    ASSERT_TRUE(Front());
    TypeInto('eRsx', "3000");
    Choose('mUni', 1);
    TypeInto('eRsy', "25");
    TypeInto('eMko', "25.4");
    Choose('mBrt', "38400");
    ClickOn('ok  ');
  });
  // Registered after the window, though it comes up while the window's steps are still running.
  ExpectMessage("between 10 and 3000");
  Run('mCtS');
  const JOV_VektCutterSettings& settings = cutter.GetSettings();
  EXPECT_EQ(settings.m_nUnitsPerInchX, 3000);
  EXPECT_EQ(settings.m_nUnitsPerInchY, 1000);
  EXPECT_EQ(settings.m_SerialSettings.nBaudRate, 38400);
  // The 25.4 typed for the offset comes back as 1, as 25.4 mm make an inch.
  EXPECT_DOUBLE_EQ(settings.GetRegMarks()->GetSettings().offset, 1);
}

TEST_F(CutSettingsTest, ACommandSetBringsItsUsualSteps) {
  JOV_VektCutter& cutter = Use(Driver::kGraphtec);
  JOV_VektCutterSettings& settings = cutter.GetSettings();
  // The offset is set in millimetres before the steps change, to be compared after the window has
  // stored the new ones. 0.5 mm is 5 steps at 254 to the inch and 20 at 1016, whole numbers both,
  // so rounding cannot blur the result.
  settings.SetBladeOffsetMm(settings.GetCutTool(0), 0.5);
  const auto expectSteps = [&](const char* text) {
    EXPECT_TRUE(Shown<QComboBox>('mStp')->currentText().startsWith(text)) << text;
  };
  Expect(GetTitle(cutter), [&] {
    Choose('mLng', "HPGL");
    expectSteps("1016");
    // A choice of steps by hand lasts only until the defaults or another command set are picked:
    // 508 goes back to 1016, and the other language brings 254.
    Choose('mStp', 1);
    expectSteps("508");
    ClickOn('bDef');
    expectSteps("1016");
    Choose('mLng', "GPGL");
    expectSteps("254");
    Choose('mLng', "HPGL");
    ClickOn('ok  ');
  });
  Run('mCtS');
  EXPECT_EQ(settings.m_nUnitsPerInchY, 1016);
  EXPECT_NEAR(settings.GetBladeOffsetMm(settings.GetCutTool(0)), 0.5, 1e-9);
}

TEST_F(CutSettingsTest, AllLengthsOfACutterAreInTheProjectsUnits) {
  JOV_VektCutter& cutter = Use(Driver::kSizzixEclips2);
  const JOV_VektCutterSettings& settings = cutter.GetSettings();
  Data().SetUnits(DocumentUnits::kInch);
  Expect(GetTitle(cutter), [&] {
    for (const long field : {'eMko', 'eMks', 'eMkt', 'eBlX', 'eJg1'})
      EXPECT_TRUE(Shown<QLineEdit>(field)->text().endsWith(" in"));
    TypeInto('eMks', "0.5");
    // 1.6 in is 40.64 mm and lies just over the limit of 40 mm. Leaving the field with Tab is what
    // brings the message, before OK is clicked.
    TypeInto('eBlX', "1.6");
    Press(Qt::Key_Tab);
    TypeInto('eBlY', "-1.5748");  // the limit, as it is told
    ClickOn('ok  ');
  });
  ExpectMessage("between -1.5748 and 1.5748 in");
  Run('mClo');
  // Half an inch is 12.7 mm, so the size is kept in millimetres whatever unit the project shows.
  EXPECT_DOUBLE_EQ(settings.GetRegMarks()->GetSettings().size, 12.7);
  EXPECT_NEAR(settings.GetOriginOffset(JOV_VektCutterSettings::Unit::kMillimetres).y, -40, 0.1);

  Use(Driver::kSizzixEclips);
  // No window is registered for this cutter, only the message.
  ExpectMessage("eclips2 only");
  Run('mClo');
}

TEST_F(CutSettingsTest, TwoValuesMakeAMaterial) {
  JOV_VektCutter& cutter = Use(Driver::kBrenmoor);
  JOV_VektCutSettingsMaterialControls4 controls(workspace, cutter);
  controls.CreateChild(controls.kForm);
  EXPECT_TRUE(controls.AddMaterialPresetByValues("Felt", 3, 40, false));
  // Names are compared without regard to case, so this one is taken already. The last argument
  // says whether a material of that name may be replaced; with false the call fails and the
  // pressure stays at 40.
  EXPECT_FALSE(controls.AddMaterialPresetByValues("FELT", 4, 50, false));
  EXPECT_EQ(controls.GetTool().m_nPressure, 40);
  // The preset file is read without saving the cutter first, so adding a material must have
  // written it by itself.
  const auto saved = InFolder(cutter.GetSettings().GetMaterialPresetFile().Std()).ReadFile();
  EXPECT_NE(saved.value_or("").find("Felt"), std::string::npos);
  EXPECT_TRUE(controls.AddMaterialPresetByValues("Felt", 4, 50, true));
  EXPECT_EQ(controls.GetTool().m_nPressure, 50);
}

TEST_F(CutSettingsTest, AValueSetByHandLeavesThePresetAndCanBeKeptReplacedAndRemoved) {
  JOV_VektObject* box = AddBox(1, 1, 1, 1);
  JOV_VektCutterSettings& settings = Use(Driver::kBrenmoor).GetSettings();
  settings.m_bUseSoftwareSpeedForce = true;
  const auto chosen = [&] { return settings.GetMaterialPreset(settings.GetToolData(0)); };
  const auto saved = [&] {
    return InFolder(settings.GetMaterialPresetFile().Std()).ReadFile().value_or("");
  };
  // A copy, not a reference, so that the check after the slider has moved can tell whether the
  // built-in preset itself was changed.
  const Material builtIn = *settings.GetMaterialPresets(0).GetPresetAt(0);
  Expect("Cut", [&] {
    Choose('mMat', 0);
    EXPECT_FALSE(Shown('bRem'));
    Slide('slPr', 3);
    EXPECT_TRUE(chosen().m_bCustom);
    EXPECT_EQ(chosen().m_nPressure, builtIn.m_nPressure + 3);
    EXPECT_EQ(chosen().m_nSpeed, builtIn.m_nSpeed);
    EXPECT_EQ(*settings.GetMaterialPresets(0).GetPresetAt(0), builtIn);

    // The first click is answered with the name of a built-in material, which is refused, and the
    // second with a name of its own. The answers stand in this order below the window's steps.
    ClickOn('bAdd');  // a built-in name
    ClickOn('bAdd');
    const Material felt = chosen();
    EXPECT_EQ(felt.m_sName, "Felt é");
    EXPECT_TRUE(saved().find("Felt é") != std::string::npos);
    // The box now carries the preset as a shape's own material, so the replacement further down
    // can be seen to reach it.
    box->SetCutMaterialPreset(&felt);

    Slide('slPr', 2);
    ClickOn('bAdd');
    // The third answer is written with a small letter. It replaces the material and leaves the
    // name as it was first written, with the pressure now 3 + 2 = 5 above the built-in one.
    EXPECT_EQ(chosen().m_sName, "Felt é");
    EXPECT_EQ(box->GetCutMaterialPreset()->m_nPressure, builtIn.m_nPressure + 5);

    ClickOn('bRem');
    EXPECT_TRUE(chosen().m_bCustom);
    // Removing the material takes away its name and its entry in the file, but the tool keeps the
    // values it had.
    EXPECT_EQ(settings.GetToolData(0).m_nPressure, builtIn.m_nPressure + 5);
    EXPECT_FALSE(saved().find("Felt") != std::string::npos);

    TypeInto('eBof', "0.75");
    ClickOn('bAdH');
    EXPECT_EQ(settings.GetBladePreset(settings.GetToolData(0)).m_sName, "Thick");
    // Another blade is chosen and then the last in the list, where the new one stands, so the
    // offset must come from the stored preset and not from what was typed.
    Choose('mHol', 0);
    Choose('mHol', Shown<QComboBox>('mHol')->count() - 1);
    EXPECT_NEAR(settings.GetBladeOffsetMm(settings.GetToolData(0)), 0.75, 0.03);
    ClickOn('not!');
  });
  AddMaterial(builtIn.m_sName.GetString());
  ExpectMessage("built-in");
  AddMaterial("Felt é");
  AddMaterial("felt é");
  ExpectMessage("Replace it");
  ExpectMessage("Remove");
  Expect("New Blade or Pen", [&] {
    TypeInto('eNam', "Thick");
    ClickOn('ok  ');
  });
  Run('mCut');
}

TEST_F(CutSettingsTest, WhatIsSavedAsAMaterialOrABladeHasTheValuesThatWereShown) {
  AddBox(1, 1, 1, 1);
  // A pointer, because it is set anew for each of the three cutters.
  JOV_VektCutterSettings* settings = &Use(Driver::kSilhouetteCameo).GetSettings();
  const auto type = [&](long field, const char* text) {
    TypeInto(field, text);
    Press(Qt::Key_Return);
  };
  Expect("Cut", [&] {
    type('eOvr', "0.5");
    ClickOn('bAdd');
    // The window is cancelled, yet the overcut is still there afterwards, since it was saved with
    // the material.
    ClickOn('not!');
  });
  AddMaterial("Foil");
  Run('mCut');
  EXPECT_NEAR(settings->GetOvercutMm(settings->GetToolData(0)), 0.5, 1e-6);

  settings = &Use(Driver::kSilhouetteCameo3).GetSettings();
  Expect("Cut", [&] {
    Choose('mHol', "Auto Blade");
    for (const char* overcut : {"0.5", "0"}) type('eOvr', overcut);
    ClickOn('not!');
  });
  Run('mCut');
  EXPECT_EQ(settings->GetBladePreset(settings->GetToolData(0)).m_sName, "Auto Blade");

  settings = &Use(Driver::kPrimera).GetSettings();
  Expect("Cut", [&] {
    type('eBof', "0.295");
    ClickOn('bAdH');
    ClickOn('not!');
  });
  Expect("New Blade or Pen", [&] {
    TypeInto('eNam', "Fine");
    ClickOn('ok  ');
  });
  Run('mCut');
  // This driver counts 40 steps to the millimetre, as 0.75 mm gives 30 in a later test. 0.295 mm
  // is 11.8 steps and must be rounded to 12, not cut off to 11.
  EXPECT_EQ(settings->GetToolData(0).m_fBladeOffset, 12);
}

TEST_F(CutSettingsTest, TheBladeThatIsShownIsTheOneInUse) {
  AddBox(1, 1, 1, 1);
  JOV_VektCutterSettings* settings = &Use(Driver::kTovak).GetSettings();
  // Reads the settings and not the control, so it tells which blade would be used.
  const auto shown = [&] { return settings->GetBladePreset(settings->GetToolData(0)).m_sName; };
  Expect("Cut", [&] {
    Choose('mMat', "Heaviest material, broad blade");
    EXPECT_EQ(shown(), "Broad blade");
    Choose('mMat', "Vinyl");
    EXPECT_EQ(shown(), "Fine blade");
    ClickOn('bAdH');
    ClickOn('not!');
  });
  Expect("New Blade or Pen", [&] {
    EXPECT_TRUE(ReadFront().contains("0.25 mm"));
    // A pen has no blade offset, so the description loses the length as soon as the kind is
    // changed, before OK.
    Choose('mTyp', "Draw");
    EXPECT_FALSE(ReadFront().contains("0.25 mm"));
    TypeInto('eNam', "Gel pen");
    ClickOn('ok  ');
  });
  Run('mCut');
  EXPECT_EQ(shown(), "Gel pen");
  EXPECT_EQ(settings->GetToolData(0).m_nKind, kDrawTool);
  EXPECT_EQ(settings->GetToolData(0).m_nBladeOffsetIndex, 0);

  settings = &Use(Driver::kPlotterGeneric).GetSettings();
  const auto offset = [&] { return settings->GetBladeOffsetMm(settings->GetToolData(0)); };
  Expect("Cut", [&] {
    TypeInto('eBof', "0.7");
    ClickOn('bAdd');
    Choose('mHol', 0);
    // Noted so that the last choice of this blade can be compared with it, after the material's
    // own offset of 0.7 mm has been in use.
    const double ofBlade = offset();
    Choose('mMat', "Foil");
    EXPECT_EQ(Shown<QComboBox>('mHol')->currentText(), "Own values (cut)");
    Choose('mHol', "Own values (cut)");
    EXPECT_NEAR(offset(), 0.7, 0.03);
    Choose('mHol', 0);
    EXPECT_EQ(offset(), ofBlade);
    ClickOn('not!');
  });
  AddMaterial("Foil");
  Run('mCut');
}

TEST_F(CutSettingsTest, NoMaterialLooksLikeASuppliedOneInTheUsersLanguage) {
  AddBox(1, 1, 1, 1);
  Use(Driver::kSilhouetteCameo);
  Expect("Cut", [&] {
    ClickOn('bAdd');
    ClickOn('not!');
  });
  Expect("New Material", [&] {
    // The language is loaded only while the name is entered, so the supplied name is looked up in
    // translation. It is unloaded before the window closes, or the texts expected later would no
    // longer match.
    LoadLanguageModule(InSourceTree("resources/de.lproj"));
    TypeInto('eNam', "Kopierpapier");
    ClickOn('ok  ');
    EXPECT_TRUE(Shown('eNam'));
    UnloadLanguageModule();
    ClickOn('not!');
  });
  ExpectMessage("Kopierpapier");
  Run('mCut');
}

TEST_F(CutSettingsTest, ACornerIsNamedWhereItGetsAMark) {
  // The same layout of three marks is shown as a bare number for one driver and with its corners
  // named for the other.
  for (const auto& [driver, marks] :
       {std::pair(Driver::kSilhouetteCameo, "3"), {Driver::kPlotterGeneric, "3 (TL,TR,BR)"}}) {
    JOV_VektCutter& cutter = Use(driver);
    cutter.GetSettings().SetPrintCutRegMarks(MarkLayout::kThreeTop);
    Expect(GetTitle(cutter), [&, marks = marks] {
      EXPECT_EQ(Shown<QComboBox>('mP2m')->currentText(), marks);
      ClickOn('not!');
    });
    Run('mCtS');
  }
}

TEST_F(CutSettingsTest, ADepthIsSetWhereTheMachineMovesTheBlade) {
  AddBox(1, 1, 1, 1);
  for (const Driver driver : {Driver::kSilhouetteCameo3, Driver::kSilhouettePortrait2}) {
    Use(driver);
    Expect("Cut", [&] {
      EXPECT_TRUE(Shown('mBlD')->isEnabled());
      // The blade chosen at first has a depth that the machine sets; with this one the control
      // must be disabled.
      Choose('mHol', "Blade");
      EXPECT_FALSE(Shown('mBlD')->isEnabled());
      ClickOn('not!');
    });
    Run('mCut');
  }
}

TEST_F(CutSettingsTest, AMaterialThatIsReplacedOrRemovedForAShapeIsSoForTheCutter) {
  Select({AddBox(1, 1, 1, 1)});
  JOV_VektCutter& cutter = Use(Driver::kGraphtec);
  JOV_VektCutterSettings& settings = cutter.GetSettings();
  JOV_VektCutSettingsMaterialControls4 general(workspace, cutter);
  // These controls stay open beside the window of the shape, so they can show whether a change
  // made there reaches the cutter's own tool.
  general.CreateModeless(general.kForm, &window);
  general.AddMaterialPresetByValues("Foil", 4, 7, false);
  // A copy of the material with a pressure of 7, before it is replaced by one of 7 + 5 = 12. It
  // stands for a preset that an older state of a shape still carries.
  const Material before = settings.GetMaterialPreset(general.GetTool());
  Expect("Material", [&] {
    Choose('mMat', "Foil");
    Slide('slPr', 5);
    ClickOn('bAdd');
    EXPECT_EQ(general.GetTool().m_nPressure, 12);
    auto tool = settings.GetCutTool(0);
    settings.ApplyObjectPreset(tool, before);
    EXPECT_EQ(tool.m_nPressure, 12) << "for a shape that Undo has brought back";
    ClickOn('bRem');
    // Cancel gives up what was meant for the shape, but replacing and removing the material have
    // already changed the cutter's list.
    ClickOn('not!');
  });
  AddMaterial("Foil");
  ExpectMessage("Replace it");
  ExpectMessage("Remove");
  EditMaterialOfSelection(workspace);
  EXPECT_EQ(settings.GetMaterialPresets(0).GetLastOfKind(kCutTool).m_nPressure, 12);
}

TEST_F(CutSettingsTest, AShapeKeepsAllThatWasSetForItByHandThroughAFile) {
  JOV_VektObject* box = AddBox(1, 1, 1, 1);
  Select({box});
  const auto setAndReopen = [&](Driver driver, std::function<void()> set) {
    const JOV_VektCutterSettings& settings = Use(driver).GetSettings();
    Expect("Material", [&] {
      set();
      ClickOn('ok  ');
    });
    EXPECT_TRUE(EditMaterialOfSelection(workspace));
    // Copied, so that the flag can be cleared without touching the shape. The preset is then
    // applied to a fresh tool, which shows whether its values hold without that flag.
    Material read = *Selection().GetObjects()[0]->GetCutMaterialPreset();
    read.m_bCustom = false;  // no file tells it
    auto tool = settings.GetCutTool(0);
    EXPECT_TRUE(settings.ApplyObjectPreset(tool, read));
    return tool;
  };
  // 0.75 mm at 40 steps to the millimetre is 30.
  EXPECT_EQ(setAndReopen(Driver::kPrimera, [&] { TypeInto('eBof', "0.75"); }).m_fBladeOffset, 30);
  EXPECT_EQ(setAndReopen(Driver::kTovak, [&] { Choose('mQul', 1); }).m_nQualityIndex, 1);
}

TEST_F(CutSettingsTest, AnotherMachinesBladeDoesNotTakeThePlaceOfTheAutoBlade) {
  Select({AddBox(1, 1, 1, 1)});
  Use(Driver::kPrimera);
  Expect("Material", [&] {
    TypeInto('eBof', "0.75");
    ClickOn('ok  ');
  });
  ASSERT_TRUE(EditMaterialOfSelection(workspace));
  const JOV_VektCutterSettings& settings = Use(Driver::kSilhouetteCameo3).GetSettings();
  // The tool as it is without a preset. Applying the foreign one must succeed and still leave the
  // blade's kind, offset and overcut equal to this.
  const auto usual = settings.GetCutTool(0);
  auto tool = usual;
  EXPECT_TRUE(
      settings.ApplyObjectPreset(tool, *Selection().GetObjects()[0]->GetCutMaterialPreset()));
  EXPECT_TRUE(tool.m_bAutoBlade);
  EXPECT_EQ(tool.m_fBladeOffset, usual.m_fBladeOffset);
  EXPECT_EQ(tool.m_fOvercut, usual.m_fOvercut);
}

TEST_F(CutSettingsTest, APressureSetByHandBringsNoLengthsInAnotherMachinesSteps) {
  Select({AddBox(1, 1, 1, 1)});
  Use(Driver::kPrimera);
  // Sets a value for the selected shape on the cutter in use, then applies the shape's preset to a
  // fresh tool of each driver and expects the lengths of that driver's default blade. The loop
  // leaves the last driver in use, so the caller must choose the cutter again before the next
  // call.
  const auto expectOwnBlades = [&](std::function<void()> set, std::vector<Driver> drivers) {
    Expect("Material", [&] {
      set();
      ClickOn('ok  ');
    });
    // In a lambda a failed ASSERT leaves only the lambda, and the test goes on with the next call.
    ASSERT_TRUE(EditMaterialOfSelection(workspace));
    for (const Driver driver : drivers) {
      const JOV_VektCutterSettings& settings = Use(driver).GetSettings();
      auto tool = settings.GetCutTool(0);
      settings.ApplyObjectPreset(tool, *Selection().GetObjects()[0]->GetCutMaterialPreset());
      const auto& blade = settings.GetBladePresets(0).GetDefault(kCutTool);
      EXPECT_EQ(tool.m_bAutoBlade, blade.Has(blade.kAutoBlade)) << int(driver);
      EXPECT_EQ(tool.m_fBladeOffset, blade.m_nBladeOffset) << int(driver);
      EXPECT_EQ(tool.m_fOvercut, blade.m_nOvercut) << int(driver);
    }
  };
  expectOwnBlades([&] { Slide('slPr', 5); }, {Driver::kGraphtec, Driver::kSilhouetteCameo,
                                              Driver::kPazzles, Driver::kPrimera});
  Use(Driver::kSilhouetteCameo);
  expectOwnBlades([&] { Slide('slPr', 5); }, {Driver::kSilhouetteCameo3});
  Use(Driver::kPrimera);
  expectOwnBlades([&] { TypeInto('eBof', "0.75"); }, {Driver::kSumma, Driver::kBrother});
}

TEST_F(CutSettingsTest, ATestCutUsesValuesThatOnlyOkKeeps) {
  JOV_VektCutter& cutter = Use(Driver::kTovakWolvit);
  const int64_t passes = cutter.GetSettings().GetToolData(0).m_nPasses;
  // Four windows follow in turn, as the cut window is there again each time the test cut has
  // closed. The first test cut is closed without OK and the second is confirmed.
  Expect("Cut", 'bTct');
  Expect("Test Cut", [&] {
    Choose('mMul', 4);
    ClickOn('bCut');
    // The list counts from a single pass, so index 4 asks for five. The values must reach the
    // machine at once, without having been stored.
    EXPECT_GE(Decode(TakeSent(), Driver::kTovakWolvit).vStrokes.size(), 2);
    Front()->close();
  });
  Expect("Cut", [&] {
    EXPECT_EQ(cutter.GetSettings().GetToolData(0).m_nPasses, passes);
    ClickOn('bTct');
  });
  Expect("Test Cut", [&] {
    Choose('mMul', 2);
    ClickOn('ok  ');
  });
  Expect("Cut", 'not!');
  Run('mCut');
  // Index 2 is three passes. They hold although the cut window itself was cancelled, because OK in
  // the test cut has stored them.
  EXPECT_EQ(cutter.GetSettings().GetToolData(0).m_nPasses, 3);
}

TEST_F(CutSettingsTest, AMaterialThatIsReplacedInATestCutHoldsAfterCancelToo) {
  JOV_VektCutter& cutter = Use(Driver::kSilhouetteCameo);
  JOV_VektCutSettingsMaterialControls4 general(workspace, cutter);
  general.CreateModeless(general.kForm, &window);
  general.AddMaterialPresetByValues("Foil", 4, 7, false);
  Expect("Cut", 'bTct');
  Expect("Test Cut", [&] {
    Slide('slPr', 5);
    ClickOn('bAdd');
    // Closed without OK, which would drop the slider's value alone; the material replaced under
    // its name stays at 7 + 5 = 12.
    Front()->close();
  });
  AddMaterial("Foil");
  ExpectMessage("Replace it");
  Expect("Cut", 'not!');
  Run('mCut');
  EXPECT_EQ(general.GetTool().m_nPressure, 12);
}

TEST_F(CutSettingsTest, AMaterialThatIsReplacedBeforeOneJobHoldsForTheNext) {
  AddColored(1, 1, 0x0000FF);
  AddColored(3, 1, 0xFF0000);
  // Two colours now give two jobs, and so two windows in a row.
  workspace.GetSettings().cutcolor_j = 1;
  JOV_VektCutSettingsMaterialControls4 general(workspace, Use(Driver::kSilhouetteCameo));
  general.CreateModeless(general.kForm, &window);
  general.AddMaterialPresetByValues("Foil", 4, 7, false);
  Expect("Cut", 'bCut');
  Expect("Next Job", [&] {
    Slide('slPr', 5);
    ClickOn('bAdd');
    // The job is skipped, but the replaced material belongs to the cutter, so the second window
    // must begin with 12 and not with 7.
    ClickOn('bSkp');
  });
  AddMaterial("Foil");
  ExpectMessage("Replace it");
  Expect("Next Job", [&] {
    EXPECT_EQ(Shown<QSlider>('slPr')->value(), 12);
    ClickOn('bStp');
  });
  Run('mCut');
}

TEST_F(CutSettingsTest, MoreForceForOneColourHoldsForItsOtherTilesAndNoOtherColour) {
  for (const auto& [y, color] : {std::pair(1, 0x0000FFu), {3, 0xFF0000u}})
    AddColored(1, y, color)->SetSize(6, 1);
  FitTilesToPage(Page().GetTilingData(), Page());
  // Three columns and two colours make the six jobs of the loop below.
  Page().GetTilingData().SetColumns({.nEven = 3});
  workspace.GetSettings().cuttiles = true;
  workspace.GetSettings().cutcolor_j = 1;
  Use(Driver::kSilhouetteCameo);
  Expect("Cut", 'bCut');
  std::map<std::string, int> forces;  // by colour
  // The job number is captured by value, since the steps run after the loop has ended. The map is
  // captured by reference and carries each colour's force from one window to the next.
  for (int job = 0; job < 6; ++job)
    Expect("Next Job", [&, job] {
      const std::string color = Shown<QLabel>('sJbt')->text().section(',', 0, 0).toStdString();
      // The first job of a colour has nothing to be compared with and only records its force.
      if (const auto known = forces.find(color); known != forces.end()) {
        EXPECT_EQ(Shown<QSlider>('slPr')->value(), known->second) << "job " << job;
      }
      // Job 2 leaves the slider alone, to show that a force also lasts through a job in which
      // nothing is set.
      if (job != 2) Slide('slPr', job == 0 ? 5 : 1);
      // What is set for a job that is passed over is given up with it.
      const bool bSkips = job == 3;
      // A skipped job does not enter its force, so the next tile of that colour must show the
      // value from before the skip.
      if (!bSkips) forces[color] = Shown<QSlider>('slPr')->value();
      ClickOn(bSkips ? 'bSkp' : 'bCut');
    });
  Run('mCut');
  EXPECT_EQ(forces.size(), 2);
}

TEST_F(CutSettingsTest, ObjectsGetTheirOwnMaterialInOneUndoStep) {
  // The id is kept in place of the pointer, and the box is looked up anew for each check, also
  // after the undo.
  const int64_t id = AddBox(1, 1, 1, 1)->GetObjectId();
  JOV_VektObject* other = AddBox(3, 1, 1, 1);
  Select({Page().FindObjectById(id)});
  JOV_VektCutter& cutter = Use(Driver::kBrenmoor);
  const std::string before = GetFile(cutter);
  const auto carried = [&] { return Page().FindObjectById(id)->GetCutMaterialPreset(); };
  for (const long button : {'not!', 'ok  '}) {
    Expect("Material", [&] {
      Choose('mMul', 2);
      ClickOn(button);
    });
    EXPECT_EQ(EditMaterialOfSelection(workspace), button == 'ok  ');
    // The material belongs to the shape, so neither Cancel nor OK may change the cutter's file.
    EXPECT_EQ(GetFile(cutter), before);
  }
  ASSERT_TRUE(carried());
  EXPECT_EQ(carried()->m_nPasses, 3);

  // Objects whose materials differ start from none of them.
  Select({Page().FindObjectById(id), other});
  Expect("Material", [&] {
    EXPECT_EQ(Shown<QComboBox>('mMul')->currentIndex(), 0);
    ClickOn('not!');
  });
  EditMaterialOfSelection(workspace);

  Expect("Cut", [&] {
    OpenTab(1);
    ClickOn('cLps');
    Choose('mLlv', 0);
    ClickOn('bCut');
  });
  for (int job = 0; job < 2; ++job)
    Expect("Next Job", [&] {
      // Jobs that are split by their lines' properties take their material from there, so it
      // cannot be chosen in the window.
      EXPECT_FALSE(Shown('mMat')->isEnabled());
      ClickOn('bSkp');
    });
  Run('mCut');
  // One undo has to take the whole material away again, not just the passes.
  Run('undV');
  EXPECT_FALSE(carried());
}

TEST_F(CutSettingsTest, TheManagerSavesHoweverItEnds) {
  Expect("Manage Cutters", [&] {
    for (const char* company : {"Plotter Generic", "HalcyraCut"}) {
      Choose('mCmp', GetCutterCatalogue().FindByCompanyKey(company)->GetCompanyName().GetString());
      ClickOn('bAdd');
    }
    // Closing the window without OK must still keep both cutters that were added.
    Front()->close();
  });
  Run('mMgC');
  ASSERT_EQ(GetUserCutters().GetCutters().size(), 2);
  EXPECT_EQ(Data().GetMatSize(), Point(15, 15));
  EXPECT_TRUE(InFolder(GetUserCutters().GetCurrent()->GetSettingsFile().Std()).FileExists());

  // Without a project, the next one gets the cutter's mat.
  GetUserCutters().Remove(GetUserCutters().GetCurrent());
  workspace.CloseDocument(Data());
  Expect("Manage Cutters", [&] {
    Choose('mCmp', "HalcyraCut");
    ClickOn('ok  ');
  });
  Run('mMgC');
  EXPECT_EQ(workspace.NewDocument().GetMatSize(), Point(15, 15));

  Expect("Manage Cutters", [&] {
    Choose('mCmp', "Ambrey");
    ClickOn('bAdd');
    // This company is picked without clicking Add, and OK has to add it. The other was added
    // before it, so after removing the current cutter that one must become current.
    Choose('mCmp', "Secabo");
    ClickOn('ok  ');
  });
  Run('mMgC');
  for (const char* company : {"Secabo", "Ambrey"}) {
    EXPECT_EQ(GetUserCutters().GetCurrent()->GetCompanyName(), company) << "picked and not added";
    GetUserCutters().Remove(GetUserCutters().GetCurrent());
  }

  GetUserCutters().SetCurrent(nullptr);
  Expect("Choose a Cutter", [&] {
    // The entry at index 2 is the cutter at index 1, so the list begins with an entry that is no
    // cutter of the user.
    Choose('mMac', 2);
    ClickOn('ok  ');
  });
  Expect("Cut", 'not!');
  Run('mCut');
  EXPECT_EQ(GetUserCutters().GetCurrent(), GetUserCutters().GetAt(1));
  EXPECT_EQ(MenuItem('mCut')->text().toStdString(), "Cut with Plotter Generic…");
  EXPECT_EQ(Find('mCut')->toolTip(), MenuItem('mCut')->text());

  Expect("Add a Cutter", [&] {
    // OK before a company is chosen must leave the window open, as the next line still uses it.
    ClickOn('ok  ');
    Choose('mCmp', 1);
    ClickOn('ok  ');
  });
  EXPECT_EQ(JOV_VektCutterChooseDialog(workspace).Run(&window), 'ok  ');
  // Two cutters were left once the pair picked above had been removed, and this one makes three.
  EXPECT_EQ(GetUserCutters().GetCutters().size(), 3);
}

TEST_F(CutSettingsTest, SmallWindowsStoreOnlyWhenConfirmed) {
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  PlugIn(cutter, ConnectionType::kUsb, "usb:1234:5678:gone");
  CutSession session(workspace, cutter);
  for (const long button : {'not!', 'ok  '}) {
    Expect("Connection", [&] {
      // The entry for the missing device may appear some time after the window, so the test waits
      // for it before it chooses another.
      EXPECT_TRUE(QTest::qWaitFor(
          [&] { return Shown<QComboBox>('mPrt')->currentText().contains("not connected"); },
          60'000));
      Choose('mPrt', 0);
      ClickOn(button);
    });
    JOV_VektCutterPortDialog(session).Run(&window);
    // Entry 0 stands for no port: after Cancel the old path is still there, after OK it is gone.
    EXPECT_EQ(cutter.GetSettings().GetConnectionPort().HasPath(), button == 'not!');
  }
  // This server is always listed.
  for (const char* chosen : {"127.0.0.1", ""}) {
    PlugIn(cutter, ConnectionType::kArmsServer, chosen);
    Expect("Connection", [&] {
      const auto* ports = Shown<QComboBox>('mPrt');
      EXPECT_TRUE(QTest::qWaitFor([&] { return Shown('bRfh')->isEnabled(); }, 60'000));
      EXPECT_EQ(ports->itemText(1), "127.0.0.1");
      // An empty string means that no server was chosen, so the list stands on its first entry,
      // though the server is listed below it.
      EXPECT_EQ(ports->currentIndex(), *chosen ? 1 : 0);
      ClickOn('not!');
    });
    JOV_VektCutterPortDialog(session).Run(&window);
  }
  for (const long button : {'not!', 'bCut'}) {
    Expect("Paper and Mode", [&] {
      Choose('mPap', 1);
      ClickOn(button);
    });
    JOV_VektEcraftPaperModeDialog(cutter.GetSettings()).Run(&window);
    // The mode is compared with a truth value: 0 after Cancel and 1, the index chosen, after the
    // job is confirmed.
    EXPECT_EQ(cutter.GetSettings().m_nPaperMode, button == 'bCut');
  }
  AddBox(1, 1, 1, 1);
  PlugIn(cutter, ConnectionType::kFile, InFolder("machine"));
  Expect("Cut", [&] {
    Choose('mAut', 0);
    ClickOn('bCut');
  });
  Expect("Insert the Blade", 'not!');
  Run('mCut');
  // The cut was started, but cancelling the prompt for the blade must stop it before a byte goes
  // out.
  EXPECT_EQ(TakeSent(), "");
}

}  // namespace

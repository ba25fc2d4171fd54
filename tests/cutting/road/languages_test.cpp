#include <algorithm>
#include <numbers>

#include <gtest/gtest.h>

#include "cutting/road/stand_ins.h"
#include "foundation/binary/xxtea.h"
#include "support/test_home.h"

namespace {

using namespace std::string_literals;
using enum Driver;

/// "|" stands for the byte 0x03.
std::string Readable(std::string bytes) {
  std::ranges::replace(bytes, '\x03', '|');
  return bytes;
}

std::string Hex(std::string_view bytes) {
  JOV_String text;
  for (const uint8_t byte : bytes) text.Format("%s%02X", JOV_String(text).GetString(), byte);
  return text.Std();
}

TEST(Languages, TheUpSpeedIsSentWhereTheUserCanSetIt) {
  for (const Driver driver : {kKnk, kKnkOrbit, kSkyCut, kRoland}) {
    CutTask task = MakeSmallTask(MakeCutter(driver));
    task.cutter.GetSettings().GetCutTool(0).m_nMoveSpeed = 9;
    task = MakeTask(task.cutter, {MakePolygon({{1, 1}, {2, 1}}, false)});
    const std::string bytes = GetBytes(task);
    EXPECT_TRUE(bytes.find(driver == kRoland ? "US5;VS5;" : "US9;VS5;") != bytes.npos) << bytes;
  }
}

TEST(Languages, ASmallJobHasTheseBytes) {
  const std::string dmpl = ";:H A L0 ECN U ", values = "US5;VS5;!FS15;";
  const std::string hpglMoves = "PU100,200;PD400,200;PD400,600;PU0,0;";
  const std::string shortMoves = "U100,200;D400,200;D400,600;U0,0;";
  const std::string wholeMoves = "PA;PU100,200;PA;PD400,200;PA;PD400,600;PA;PU0,0;!PG;PA;PU0,0;";
  const std::string gpglMoves = "L0|M200,100|D200,400,600,400", gpglEnd = "|&1,1,1|TB50,0|FO0.H||";
  const std::string gpglStart = "|FC18|TB99|FM1|TB50,0|FO6096|&100,100,100|";
  const std::string gpglValues = "FX15,0|!5,0|", selected = "J1|FC18|" + gpglValues + "FC18|";
  const struct {
    Driver driver;
    const char* model;
    std::optional<CommandLanguage> language;
    std::string bytes;
  } kRows[] = {
      {kPlotterGeneric, "HPGL", CommandLanguage::kHpgl, "IN;PA;" + values + hpglMoves + "!PG;"},
      {kPlotterGeneric, "HPGL", CommandLanguage::kDmpl,
       dmpl + "P1;" + values + " U100,200 D400,200 ,400,600 U0,0 U F @ "},
      {kRoland, "", {}, "IN;SP1;US5;VS5;" + wholeMoves},
      {kRolandStika,
       "",
       {},
       "IN;SP1;US5;VS5;PA;PU200,100;PA;PD200,400;PA;PD600,400;PA;PU0,0;!PG;PA;PU0,0;"},
      {kBrenmoor, "", {}, dmpl + "PA;P1;" + values + shortMoves + "!PG;"},
      {kBrother, "", {}, ";:H A L0 ECN U;" + shortMoves + " U @;"},
      {kKnk, "MaxxAir", {}, "MX;PN1;PA;SLF;P1;" + values + shortMoves + " !PG;"},
      {kKnk, "XL", {}, "IN;PA;" + hpglMoves + "@;"},
      {kKnk, "Zing", {}, "ZG;PN1;PA;SLF;P1;" + values + shortMoves + " !PG;"},
      {kKnkOrbit, "", {}, "MODE1;MEN1;US5;VS5;FS15;US5;VS5;FS15;" + shortMoves + "@;"},
      {kWembry, "", {}, dmpl + "P1;" + values + "U100,200;D400,200 ,400,600 U0,0;!PG;"},
      {kJanome, "", {}, dmpl + "P1;" + values + "U-100,200;D-400,200 ,-400,600 U0,0;!PG;"},
      {kSizzixEclips2Zagg,
       "",
       {},
       dmpl + "P1;" + values + "U100,200 D400,200 ,400,600 PU0,0; !PG;"},
      {kBrenmoorPrinter,
       "",
       {},
       dmpl + "P1;" + values + "U100,200;D400,200 ,400,600 SP1;U0,0;!PG;"},
      {kSizzixEclips2,
       "",
       {},
       dmpl + "P1;US8;" + values + "VS5;!FS15;;PU100,200;PD400,200;PD400,600;PU0,0;!PG;"},
      {kSizzixEclips,
       "",
       {},
       "!SBP0,0;!ASP5,15;!POF;IN;SP1;!ASP150,15;PU100,200;PD400,200;ASP5,15;PD400,600;PG;"
       "IN;SP1;!ASP80,55;PU0,0;PG;"},
      {kSaga, "", {}, ";:H A L0 ECN;" + hpglMoves + "!PG;"},
      {kSumma, "", CommandLanguage::kHpgl, "IN;PA;P0;VS5;FS15;" + hpglMoves + " PG;"},
      {kSumma, "", CommandLanguage::kDmpl,
       ";: ECN A P0 V5;BP15;U100,200 D400,200 D400,600 U0,0 U @ "},
      {kSkyCut, "", {}, "IN;P0;" + values + shortMoves + "@;"},
      {kVinylExpress, "Lynx", {}, "IN;PA;" + hpglMoves + "PG;"},
      {kPazzlesMighty, "", {}, dmpl + "U100,200 D400,200 D400,600 U0,0 U F @ "},
      {kGraphtec, "", CommandLanguage::kHpgl,
       "IN;LT;SP1;VS5;FS15;PA;PU200,100;PD200,400;PD600,400;PU0,0;"},
      {kGraphtec, "", CommandLanguage::kGpgl,
       "TC1,50|TC29,0|TC3,15|&100,100,100,^0,0,\\0,0,M200,100|D200,400|D600,400|\x1b.C10:L0|M0,0|"},
      {kSilhouette,
       "SD",
       {},
       gpglStart + "\\29,29|Z6065,4876|" + gpglValues + "L0|" + gpglMoves + gpglEnd},
      {kSilhouetteCurio,
       "",
       {},
       gpglStart + "\\29,29|Z6065,4876|" + gpglValues + "L0|" + selected + gpglMoves + gpglEnd},
      {kSilhouettePortrait,
       "",
       {},
       "FN0|FC18|TB50,0|\\30,0|Z6065,4876|" + gpglValues + "L0|L0|M240,100|D240,400,640,400" +
           gpglEnd},
      {kSilhouetteCameo3,
       "",
       {},
       "|TG2|FN0|FC18|TB50,0|\\0,0|Z6096,5080|J1|" + gpglValues + "L0|" + selected + gpglMoves +
           gpglEnd},
  };
  for (const auto& row : kRows) {
    JOV_VektCutter cutter = MakeCutter(row.driver, row.model);
    cutter.GetSettings().m_nCommandLanguage = row.language.value_or(cutter.GetProfile().language);
    cutter.GetSettings().m_bEnableMotor = true;
    cutter.GetSettings().GetCutTool(0).m_bAutoBlade = false;
    EXPECT_EQ(Readable(GetBytes(MakeSmallTask(cutter))), row.bytes) << cutter.GetModelName().Std();
  }
}

TEST(Languages, BinaryOnesHaveTheseBytes) {
  EXPECT_EQ(Hex(GetBytes(MakeSmallTask(MakeCutter(kPazzles)))), Hex("IN;PZINSPV1.0;BJ") +
                                                                    "01280F00"
                                                                    "01200500"
                                                                    "02106400C800"
                                                                    "04189001C80090015802"
                                                                    "021000000000"
                                                                    "0038");

  // 96 units are 25.4 mm of 31.64 steps: 100 are 837, and the feed of 9.65 inches 7755.
  const std::string ecraft = Hex(GetBytes(MakeSmallTask(MakeCutter(kEcraft))));
  EXPECT_TRUE(
      ecraft.ends_with("FEFEFE68"
                       "004B1E000000000000"
                       "6916"
                       "FEFEFE68"
                       "0C0C16"
                       "FEFEFE68"
                       "00450300008A060000"
                       "D816"
                       "FEFEFE68"
                       "01450300008A060000"
                       "D916"
                       "FEFEFE68"
                       "01150D00008A060000"
                       "B316"
                       "FEFEFE68"
                       "01150D00009F130000"
                       "D516"
                       "FEFEFE68"
                       "000F0000005E000000"
                       "6D16"))
      << ecraft;

  const std::string keyed = GetBytes(MakeSmallTask(MakeCutter(kKeyedCutter)));
  EXPECT_TRUE(
      Hex(keyed).starts_with("0422000000"
                             "0421000000"
                             "0D40"));
  EXPECT_TRUE(Hex(keyed).ends_with("0422000000"));
  EXPECT_EQ(Decode(keyed, kKeyedCutter).vStrokes,
            (std::vector<Polyline>{{{100, 200}, {400, 200}, {400, 600}}}));
}

TEST(Languages, TheCipherIsThePublishedOne) {
  const uint32_t zeros[4] = {};
  uint32_t two[2] = {}, three[] = {1, 2, 3, 4};
  XxteaCrypt(two, 2, zeros);
  EXPECT_EQ(two[0], 0x053704abu);
  EXPECT_EQ(two[1], 0x575d8c80u);
  XxteaCrypt(three, 3, zeros);
  EXPECT_NE(three[0], 1u);
  XxteaCrypt(three, -3, zeros);
  EXPECT_EQ(std::vector(three, three + 4), (std::vector<uint32_t>{1, 2, 3, 4}));
}

TEST(Languages, AdvancingFeedsJustSoFarBeyondTheJob) {
  for (const auto& [driver, last] : {std::pair(kPlotterGeneric, Point{400 + 508, 0}),
                                     {kSaga, {400 + 508, 0}},
                                     {kRolandStika, {0, 0}},
                                     {kGraphtec, {600 + 508, 0}}}) {
    CutTask task = MakeSmallTask(MakeCutter(driver));
    JOV_VektCutterSettings& settings = task.cutter.GetSettings();
    settings.m_nAfterCut = AfterCut::kAdvance;
    settings.m_fAfterCutAdvance = 508.0 / settings.m_nUnitsPerInchY;
    const std::string bytes = GetBytes(task);
    EXPECT_EQ(Decode(bytes).last, last) << bytes;
    if (driver == kRolandStika) {
      EXPECT_TRUE(bytes.ends_with("PU1108,0;!PG;PA;PU0,0;")) << bytes;
    }
  }
}

TEST(Languages, SmallCurvesGetOnlyTheChordsThatTheyNeed) {
  // A circle of 6 mm in 48 curves, as traced lettering has them.
  constexpr int kCurves = 48;
  constexpr double kRadius = 3 / 25.4 * 96, kStep = 2 * std::numbers::pi / kCurves;
  JOV_VektPath circle;
  const auto at = [](double angle, double along) {
    const Point spoke{std::cos(angle), std::sin(angle)};
    return Point{100, 100} + (spoke + Point{-spoke.y, spoke.x} * along) * kRadius;
  };
  circle.MoveTo(at(0, 0).x, at(0, 0).y);
  const double reach = 4. / 3 * std::tan(kStep / 4);
  for (int i = 0; i < kCurves; ++i) {
    const Point a = at(i * kStep, reach), b = at((i + 1) * kStep, -reach),
                end = at((i + 1) * kStep, 0);
    circle.CurveTo(a.x, a.y, b.x, b.y, end.x, end.y);
  }
  circle.Close();
  for (const Driver driver : {kGraphtec, kSilhouette}) {
    const CutTask task = MakeTask(MakeCutter(driver), {circle, MakeCircle({2, 2}, 3 / 25.4)});
    const Plot plot = Decode(GetBytes(task), driver);
    ASSERT_EQ(plot.vStrokes.size(), 2u);
    for (const Polyline& stroke : plot.vStrokes) {
      // No sharp turn, and yet a circle.
      EXPECT_GT(stroke.size(), 15u);
      EXPECT_LT(stroke.size(), kCurves + 10u);
    }
  }
}

TEST(Languages, TheKnifeIsChosenAgainAfterAFlexCut) {
  CutTask task = MakeSmallTask(MakeCutter(kSumma));
  task.cutter.GetSettings().m_nCommandLanguage = CommandLanguage::kHpgl;
  task.vParts[0].push_back(task.vParts[0][0]);
  task.vParts[0][0].nAction = CutAction::kFlexCut;
  task.layout.copies.nAlongLength = 2;
  const std::string bytes = GetBytes(task);
  const size_t flex = bytes.find("PD400,600;P6;PU100,200;");
  ASSERT_NE(flex, bytes.npos) << bytes;
  EXPECT_EQ(bytes.find("PD400,600;P0;PU", flex), flex + 33) << bytes;
}

TEST(Languages, AMachineThatCompensatesGetsTheOutlineItselfAndItsOvercut) {
  JOV_VektCutter cutter = MakeCutter(kTovak);
  JOV_VektCutterSettings& settings = cutter.GetSettings();
  settings.m_nCutMode = CutMode::kOrigin;
  settings.GetCutTool(0).m_nOvercutIndex = 2;
  CutTask task = MakeTask(cutter, {MakePolygon({{1, 1}, {2, 1}, {2, 2}, {1, 2}})});
  task.dOvercutMm = settings.GetOvercutMm(task.vTools[0]);
  const std::string bytes = GetBytes(task);
  EXPECT_NE(bytes.find("SP0;"s + settings.GetQualityCommand(task.vTools[0]) +
                       settings.GetBladeOffsetCommand(task.vTools[0]) + "PA;PU"),
            bytes.npos);
  // The two ends cross in the first corner, for which there is room at the origin.
  const double over = std::round(task.dOvercutMm * 40), far = over + 1016;
  ASSERT_GT(over, 0);
  EXPECT_EQ(Decode(bytes).vStrokes.at(0),
            (Polyline{{over, 0}, {over, far}, {far, far}, {far, over}, {0, over}}));
}

TEST(Languages, EqualSlotsAreCutAlikeThoughTheirEdgesLieBetweenTwoSteps) {
  // As a file has them in pixels with four decimals.
  const auto read = [](double mm) { return std::round(mm / 25.4 * 96 * 1e4) / 1e4 / 96; };
  JOV_VektCutter cutter = MakeCutter(kSilhouette);
  ASSERT_EQ(cutter.GetSettings().m_nUnitsPerInch, 508);
  TakeOutKnife(cutter);
  std::vector<JOV_VektPath> slots;
  for (int i = 0; i < 48; ++i) {
    const double from = read(10.025 + 1.15 * i), to = read(10.225 + 1.15 * i);
    slots.push_back(MakePolygon({{from, 1}, {to, 1}, {to, 2}, {from, 2}}));
  }
  const Plot plot = Decode(GetBytes(MakeTask(cutter, slots)), kSilhouette);
  EXPECT_EQ(plot.vStrokes.size(), 48u);
  for (const Polyline& stroke : plot.vStrokes) {
    const JOV_Rect<double> slot = Plot{{stroke}}.GetBounds();
    EXPECT_EQ(std::min(slot.Width(), slot.Height()), 4);
  }
}

TEST(Languages, EachPassGoesDeeper) {
  CutTask task = MakeSmallTask(MakeCutter(kKnkForce));
  task.vTools[0] = {.m_nSpeed = 5,
                    .m_nPasses = 3,
                    .m_nStartDepth = 10,
                    .m_nEndDepth = 40,
                    .m_nPlungeSpeed = 7,
                    .m_nLiftSpeed = 8};
  const std::string pass = "U 100,200;D 400,200;D 400,600;";
  EXPECT_EQ(GetBytes(task), "LED 255,255,255;tool=0; us=25; ds=5; ps=7; ls=8;dp=310;" + pass +
                                "dp=325;" + pass + "dp=340;" + pass + "U 0,0;");
  task.vParts[0][0].path.Close();
  const std::string closed = GetBytes(task);
  EXPECT_EQ(Decode(closed).vStrokes.size(), 1u);
  EXPECT_LT(closed.find("dp=325;D"), closed.find("dp=340;D"));
  EXPECT_NE(closed.find("dp=340;D"), closed.npos);

  task.cutter.GetSettings().m_nToolSurfaceHeight = 650;
  EXPECT_NE(GetBytes(task).find("dp=660;U"), closed.npos);
  EXPECT_NE(GetBytes(task).find("dp=670;D"), closed.npos) << "no deeper than it can";
}

TEST(Languages, AFeedMovesTheOriginAlongTheMaterialOnly) {
  CutTask task = MakeSmallTask(MakeCutter(kKnkForce));
  JOV_VektCutterSettings& settings = task.cutter.GetSettings();
  settings.m_nOriginOffsetX = 600;
  settings.m_nOriginOffsetY = 300;
  settings.m_nAfterCut = AfterCut::kAdvance;
  SkippingClock clock;
  ScriptedMachine machine;
  const auto device = CreateDevice(task.cutter);
  machine.PlugInto(*device);
  ASSERT_TRUE(device->Open(task, nullptr));
  device->StoreSettings(settings);
  EXPECT_EQ(settings.m_nOriginOffsetX, 600);
  EXPECT_EQ(settings.m_nOriginOffsetY, 300 + 600 + 1016);
}

TEST(Languages, OnlyPrintedSheetsAreCutOneAfterTheOther) {
  CutTask task = MakeSmallTask(MakeCutter(kBrenmoorPrinter, "Tarsk2"));
  task.cutter.GetSettings().m_nPageCount = 3;
  EXPECT_EQ(Decode(GetBytes(task)).vStrokes.size(), 1u);
}

TEST(Languages, ARotaryAttachmentTurnsByTheArc) {
  CutTask task = MakeSmallTask(MakeCutter(kKnkOrbit));
  task.cutter.GetSettings().m_nOrbitMode = JOV_VektCutterSettings::kCircularOrbit;
  task.cutter.GetSettings().m_fOrbitDiameter = 2;
  EXPECT_NE(GetBytes(task).find("U191,200;D764,200;"), std::string::npos);
  task.cutter.GetSettings().m_fOrbitDiameter = 0;
  ScriptedMachine machine{.bSpooled = true};
  const auto device = CreateDevice(task.cutter);
  machine.PlugInto(*device);
  EXPECT_FALSE(device->Open(task, nullptr));
  EXPECT_EQ(device->GetLastError(), CutError::kNoDiameter);
}

TEST(Languages, WhatIsTooWideForTheEllipseIsRefusedBeforeTheFirstByte) {
  JOV_VektCutter cutter = MakeCutter(kKnkOrbit);
  cutter.GetSettings().m_nOrbitMode = JOV_VektCutterSettings::kEllipticOrbit;
  for (const auto& [radius, copies, bFits] :
       {std::tuple(0.85, 1, true), {0.9, 1, false}, {0.5, 2, false}}) {
    CutTask task = MakeTask(cutter, {MakeCircle({5, 5}, 0.3)});
    // What the other jobs of the run have counts too.
    task.layout.bounds = MakeTask(cutter, {MakeCircle({5, 5}, radius)}).layout.bounds;
    task.layout.copies.nAlongLength = task.layout.copies.nAlongWidth = copies;
    ScriptedMachine machine{.bSpooled = true};
    const auto device = CreateDevice(cutter);
    machine.PlugInto(*device);
    device->Open(task, nullptr);
    EXPECT_EQ(device->GetLastError(), bFits ? CutError::kNone : CutError::kTooWideForEllipse);
    EXPECT_EQ(machine.sReceived.empty(), !bFits);
  }
}

TEST(Languages, WhatIsLongerThanTheWayRoundIsNotCutOverItsOwnStart) {
  JOV_VektCutter cutter = MakeCutter(kKnkOrbit);
  cutter.GetSettings().m_nOrbitMode = JOV_VektCutterSettings::kCircularOrbit;
  for (const auto& [diameter, copies, error] : {std::tuple(1.0, 1, CutError::kNone),
                                                {0.95, 1, CutError::kLongerThanRound},
                                                {1.0, 2, CutError::kLongerThanRound},
                                                {2.0, 2, CutError::kNone}}) {
    cutter.GetSettings().m_fOrbitDiameter = diameter;
    CutTask task = MakeTask(cutter, {MakeCircle({5, 5}, std::numbers::pi / 2)});
    task.layout.copies = {copies, copies, 0, 0};
    ScriptedMachine machine{.bSpooled = true};
    const auto device = CreateDevice(cutter);
    machine.PlugInto(*device);
    device->Open(task, nullptr);
    EXPECT_EQ(device->GetLastError(), error) << diameter << " " << copies;
  }
}

TEST(Languages, TheEclipsTurnsItsBladeLightlyButNotTheFirstSideAfterThat) {
  const CutTask task = MakeTask(MakeCutter(kSizzixEclips), {MakePolygon({{1, 1}, {2, 1}}, false),
                                                            MakePolygon({{1, 2}, {1, 3}}, false)});
  const auto& tool = task.vTools[0];
  const std::string bytes = GetBytes(task), values = "ASP" + std::to_string(tool.m_nSpeed) + "," +
                                                     std::to_string(tool.m_nPressure) + ";";
  EXPECT_NE(bytes.find("ASP12,55;PD"), bytes.npos) << bytes;
  EXPECT_TRUE(bytes.substr(0, bytes.rfind("PD")).ends_with(values)) << bytes;
}

TEST(Languages, TheEclipsParksAfterALastJobThatIsSkipped) {
  CutTask task = MakeSmallTask(MakeCutter(kSizzixEclips));
  task.nJobCount = 2;
  EXPECT_TRUE(CreateDevice(task.cutter)->PutsOffLastMove(task));
  task.nJobNumber = 2;
  task.bSkipped = true;
  EXPECT_EQ(GetBytes(task), "!SBP0,0;!ASP5,15;!POF;IN;SP1;!ASP80,55;PU0,0;PG;");

  // Its next job begins where it parks.
  task.cutter.GetSettings().m_nCutMode = CutMode::kOrigin;
  EXPECT_TRUE(GetBytes(task).ends_with("PU363,0;PG;"));
  task.bCutsWait = true;
  EXPECT_TRUE(GetBytes(task).ends_with("PU0,0;PG;"));
}

TEST(Languages, TheEcraftCutsOnByLessThanAUnit) {
  CutTask task = MakeTask(MakeCutter(kEcraft), {MakePolygon({{1, 1}, {2, 1}, {2, 2}})});
  const auto measure = [&](double overcutMm) {
    task.cutter.GetSettings().SetOvercutMm(task.vTools[0], overcutMm);
    return GetBytes(task).size();
  };
  EXPECT_GT(measure(0.25), measure(0));
}

TEST(Languages, APointerTracesWithTheToolUp) {
  CutTask task = MakeTask(MakeCutter(kKnk, "Zing"), {MakeF(), MakeCircle({2.1, 4.5}, 0.05)});
  ScriptedMachine machine{.bSpooled = true};
  const auto device = CreateDevice(task.cutter);
  machine.PlugInto(*device);
  device->SetLaserMode(true);
  EXPECT_TRUE(device->Open(task, nullptr));
  EXPECT_TRUE(Decode(machine.sReceived).vStrokes.empty());
  EXPECT_NE(machine.sReceived.find("SLN;"), std::string::npos);
  EXPECT_EQ(machine.sReceived.find("SLN;"), machine.sReceived.rfind("SLN;")) << "not the inner one";
}

TEST(Languages, TheEclipsStaysWhereTheTraceOfAPrintEnds) {
  const CutTask task = MakeSmallTask(MakeCutter(kSizzixEclips));
  for (const bool bPrintAndCut : {false, true}) {
    ScriptedMachine machine{.bSpooled = true};
    const auto device = CreateDevice(task.cutter);
    machine.PlugInto(*device);
    device->SetLaserMode(true);
    device->SetPrintAndCut(bPrintAndCut);
    EXPECT_TRUE(device->Open(task, nullptr));
    EXPECT_EQ(machine.sReceived.ends_with("!ASP80,55;PG;"), bPrintAndCut) << machine.sReceived;
  }
}

TEST(Languages, AFileForTheMemoryStickHasTheCurves) {
  CutTask task = MakeTask(MakeCutter(kBrother), {MakeCircle({1, 1}, 0.5)});
  task.cutter.GetSettings().m_nCutMode = CutMode::kOrigin;
  const auto device = CreateDevice(task.cutter);
  const JOV_Path named(MakeTestFolder() + "/ring");
  device->SetDumpPath(&named);
  ASSERT_TRUE(device->Open(task, nullptr));
  const std::string file = JOV_Path(named.GetPathText() + ".fcm").ReadFile().value_or("");
  EXPECT_TRUE(file.starts_with("#FCM0100"));
  EXPECT_NE(Hex(file).find("E3730000B8740000"), std::string::npos) << "the size of the short mat";
  // A closed cut of one run of four curves.
  EXPECT_NE(Hex(file).find("04000000"
                           "02000000"
                           "01000000"
                           "00000000"
                           "0000003F"),
            std::string::npos);
  EXPECT_EQ(Hex(file.substr(file.size() - 4 * 24 - 8, 8)),
            "01000000"
            "04000000");
}

}  // namespace

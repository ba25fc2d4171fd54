#include "cutting/plotter/dialect.h"

#include "cutting/models/cutter.h"

namespace {

using Cutter = JOV_VektCutter;

const std::string kDmplStart = ";:H A L0 ECN U ";
constexpr Dialect::Values kSpeedAndForce{"", "US%d;VS%d;", "!FS%d;"};
constexpr Dialect::Values kPenSpeedAndForce{"P1;", "US%d;VS%d;", "!FS%d;"};

/// With the same number for every "%d".
std::string Fill(std::string pattern, int64_t number) {
  for (size_t place; (place = pattern.find("%d")) != pattern.npos;)
    pattern.replace(place, 2, std::to_string(number));
  return pattern;
}

int64_t GetManualSpeed(const Cutter& cutter) { return cutter.SpeedFromMmPerSec(500); }

bool SpeaksDmpl(const Cutter& cutter) {
  return cutter.GetSettings().m_nCommandLanguage == CommandLanguage::kDmpl;
}

Dialect GenericHpgl() {
  return {.header = "IN;PA;",
          .headerValues = kSpeedAndForce,
          .selectHolder = "SP%d;",
          .firstHolder = 1,
          .manualHeader = "IN;PA;PU;",
          .manualHome = "PU0,0;",
          .manualEnd = "!PG; ",
          .test = "IN;PA;PU0,500;PU0,0;PG;",
          .keepAlive = ";",
          .afterCross = "PU0,0;PG;",
          .clamps = true};
}

Dialect GenericDmpl(const Cutter& cutter) {
  // "ECN" selects steps of 0.025 mm, and "EC1" thousandths of an inch.
  const std::string start =
      cutter.GetProfile().unitsPerInch == 1000 ? ";:H A L0 EC1 U " : kDmplStart;
  return {.header = start,
          .headerValues = kPenSpeedAndForce,
          .selectHolder = " P%d ",
          .firstHolder = 1,
          .up = " U%d,%d",
          .down = " D%d,%d",
          .furtherDown = " ,%d,%d",
          .end = " U F @ ",
          .manualHeader = start,
          .manualHome = " U0,0",
          .manualEnd = " U F @ ",
          .test = start + "U0,500 U0,0 U F @ U ",
          .keepAlive = ";",
          .afterCross = " U0,0 U F @ ",
          .clamps = true};
}

/// The sign plotters, of which no more is known than their language.
Dialect Generic(const Cutter& cutter) {
  Dialect row = SpeaksDmpl(cutter) ? GenericDmpl(cutter) : GenericHpgl();
  if (cutter.GetSettings().GetToolCount() < 2) row.selectHolder = "";
  const JOV_VektRegMarks* marks = cutter.GetSettings().GetRegMarks();
  const MarkStyle style = marks ? marks->GetStyle() : MarkStyle::kStandard;
  if (style == MarkStyle::kAutoScanUlgrove || style == MarkStyle::kAutoScanCircleUlgrove) {
    row.marks = MarkProtocol::kTb26;
    row.originAtMark = true;
    // No command is known that tells them where their sensor is.
    row.markShift = {-cutter.GetSettings().m_nLaserOffsetX, -cutter.GetSettings().m_nLaserOffsetY};
  }
  return row;
}

Dialect WholeJob() {
  return {.header = "IN;SP1;",
          .headerValues = {"", "US%d;VS%d;", "FS%d;"},
          .up = "PA;PU%d,%d;",
          .down = "PA;PD%d,%d;",
          .end = "!PG;PA;PU0,0;",
          .manualHeader = "IN;PA;PU;",
          .manualHome = "PA;PU0,0;",
          .manualEnd = "!PG;",
          .keptEnd = "!PG;",
          .manualEndMs = 2000,
          .clamps = true,
          .pacing = {256, 0},
          .startMs = 1000,
          .endMs = 500};
}

Dialect Tovak() {
  Dialect row = WholeJob();
  row.selectHolder = "SP%d;";
  row.sendsChoices = true;
  return row;
}

Dialect YFirst(Dialect row) {
  row.yFirst = true;
  row.test.clear();
  return row;
}

Dialect Brother() {
  return {.header = ";:H A L0 ECN U;",
          .up = "U%d,%d;",
          .down = "D%d,%d;",
          .end = " U @;",
          .manualHeader = ";:H A L0 ECN U;",
          .manualHome = " U0,0",
          .manualEnd = " U @;",
          .test = ";:H A L0 ECN U;U0,500;U0,0;U @;",
          .shortestCut = 2,
          .marks = MarkProtocol::kTb26,
          .originAtMark = true,
          .pacing = {64, 20},
          .flushing = Dialect::kAtPenUp};
}

Dialect Brenmoor(const Cutter& cutter) {
  const std::string header = kDmplStart + "PA;";
  return {.header = header,
          .headerValues = kPenSpeedAndForce,
          .up = "U%d,%d;",
          .down = "D%d,%d;",
          .manualHeader = header + Fill("P1;US%d;", GetManualSpeed(cutter)),
          .manualHome = "U0,0;",
          .manualEnd = "!PG; ",
          .test = header + "PU0,500;PU0,0; !PG;",
          .keepAlive = ";",
          .afterCross = "U0,0;!PG;",
          .crossWaitMs = 2000,
          .afterCrossWait = header,
          .shortestCut = 2,
          .marks = MarkProtocol::kTbOz,
          .flushing = Dialect::kAtEveryMove};
}

Dialect BrenmoorOwn(const Cutter& cutter) {
  Dialect row = Brenmoor(cutter);
  const JOV_VektCutterSettings& settings = cutter.GetSettings();
  constexpr int kKeltPro = 1;
  if (cutter.GetDriverModel() == kKeltPro)
    row.markShift = {settings.m_nLaserOffsetY, -settings.m_nLaserOffsetX};
  return row;
}

Dialect Knk(const Cutter& cutter) {
  enum { kMaxxAir = 2, kXl, kZing, kZingAir };
  const int model = cutter.GetDriverModel();
  Dialect row = Brenmoor(cutter);
  row.shortestCut = 0;
  row.end = row.manualEnd = " !PG;";
  row.afterCross = "U0,0; !PG;";
  row.crossWaitMs = 4000;
  if (model == kMaxxAir) row.header = "MX;PN1;PA;SLF;";
  if (model == kXl) {
    row.header = "IN;PA;";
    row.headerValues = {};
    row.up = "PU%d,%d;";
    row.down = "PD%d,%d;";
    row.end = row.manualEnd = "@;";
    row.manualHome = "PU0,0;";
    row.afterCross = "PU0,0;@;";
  }
  if (model == kZing || model == kZingAir) {
    row.header = "ZG;PN1;PA;SLF;";
    row.laserOn = "SLN;";
    row.laserOff = "SLF;";
  }
  const std::string speed = Fill("US%d;VS%d;", model == kZing      ? 11
                                               : model == kZingAir ? 17
                                                                   : GetManualSpeed(cutter));
  row.manualHeader = row.header + "P1;" + speed + row.laserOn;
  row.afterCrossWait = row.header + (model == kXl ? "" : speed) + row.laserOn;
  row.test = row.header + "US14;PU0,500;PU0,0;" + row.end;
  return row;
}

Dialect KnkOrbit(const Cutter& cutter) {
  const JOV_VektCutterSettings& settings = cutter.GetSettings();
  return {.header =
              std::string(settings.m_nOrbitMode == settings.kCircularOrbit ? "MODE2;" : "MODE1;") +
              (settings.m_bEnableMotor ? "MEN1;" : "MEN0;"),
          .headerValues = {"", "US%d;VS%d;", "FS%d;"},
          .pathValues = {"", "US%d;VS%d;", "FS%d;"},
          .up = "U%d,%d;",
          .down = "D%d,%d;",
          .end = "@;",
          .manualHeader = Fill("US%d;VS%d;", GetManualSpeed(cutter)),
          .manualHome = "U0,0;",
          .manualEnd = "@;",
          .test = "US14;U0,500;U0,0;@;@;",
          .keepAlive = ";",
          .ownCross = "CHECK;",
          .marks = MarkProtocol::kMarkA,
          .marksAfterHeader = true,
          .originAtMark = true,
          .flushing = Dialect::kAtPenUp};
}

Dialect KnkForce() {
  return {.header = "LED 255,255,255;",
          .up = "U %d,%d;",
          .down = "D %d,%d;",
          .end = "",
          .manualHome = "U 0,0;",
          .test = "UP;M 2032,0; U 0,0;",
          .crossArm = 0,
          .pacing = {64, 20},
          .flushing = Dialect::kAtPenUp};
}

Dialect Wembry(const Cutter& cutter) {
  return {.header = kDmplStart,
          .headerValues = kPenSpeedAndForce,
          .up = "U%d,%d;",
          .down = "D%d,%d ",
          .furtherDown = ",%d,%d ",
          .manualHeader = kDmplStart + Fill("P1;US%d;VS%d;", GetManualSpeed(cutter)),
          .manualHome = "U0,0;",
          .manualEnd = "!PG; ",
          .test = kDmplStart + "PU0,500;PU0,0; !PG;",
          .crossArm = 100,
          .shortestCut = 2,
          .marks = MarkProtocol::kTbOz,
          .pacing = {32, 0},
          .flushing = Dialect::kAtPenUp};
}

Dialect Janome(const Cutter& cutter) {
  Dialect row = Wembry(cutter);
  row.negatesX = true;
  return row;
}

Dialect Eclips2Zagg(const Cutter& cutter) {
  Dialect row = Wembry(cutter);
  row.up = "U%d,%d ";
  row.movesAfterCut = false;
  row.end = "PU0,0; !PG;";
  row.flushing = Dialect::kAtEveryMove;
  return row;
}

Dialect Eclips2(const Cutter& cutter) {
  const bool bBluetooth = cutter.GetSettings().m_nConnectionType == ConnectionType::kBluetooth;
  return {.pathValues = {"", "VS%d;", "!FS%d;"},
          .up = ";PU%d,%d;",
          .laserOn = "!LON;",
          .laserOff = "!LOF;",
          .shortestCut = 2,
          .marks = MarkProtocol::kTbOz,
          .pacing = bBluetooth ? Wire::Pacing{48, 50} : Wire::Pacing{64, 10},
          .flushing = Dialect::kAtPenUp};
}

Dialect PrinterCutter(const Cutter& cutter) {
  Dialect row = Wembry(cutter);
  row.beforeLastMove = "SP1;";
  row.marks = MarkProtocol::kNb;
  if (!cutter.GetSettings().SendsSpeed()) row.manualHeader = kDmplStart + "P1;";
  if (cutter.GetDriverModel() == 1) {
    row.header = "IN;PA;";
    row.headerValues = kSpeedAndForce;
    row.marks = MarkProtocol::kTb28;
    row.originAtMark = true;
  }
  return row;
}

Dialect Saga(const Cutter& cutter) {
  const JOV_VektCutterSettings& settings = cutter.GetSettings();
  const bool bArms = cutter.GetDriverModel() == 1;
  const std::string header = bArms ? "IN;" : ";:H A L0 ECN;";
  const JOV_Point<int64_t> pointer{settings.m_nLaserOffsetX, settings.m_nLaserOffsetY};
  return {.header = header,
          .manualHeader = header + Fill("P1;US%d;", GetManualSpeed(cutter)),
          .manualHome = "U0,0;",
          .manualEnd = "!PG; ",
          .keptEnd = "!PG;",
          .manualEndMs = 1000,
          .test = header + "PU0,500;PU0,0; !PG;",
          .afterCross = "U0,0;!PG;",
          .crossWaitMs = 2000,
          .afterCrossWait = header,
          .shortestCut = 1,
          .marks = MarkProtocol::kTb24,
          .originAtMark = bArms,
          .markShift = (bArms ? JOV_Point<int64_t>{pointer.y, pointer.x} : pointer) * -1};
}

Dialect Summa(const Cutter& cutter) {
  Dialect row{.header = "IN;PA;P0;",
              .pathValues = {"", "VS%d;", "FS%d;"},
              .flexCut = "P6;",
              .afterFlexCut = "P0;",
              .end = " PG;",
              .manualHeader = "IN;PA;",
              .manualHome = " PU0,0;PG;",
              .manualEnd = " PG;",
              .homeEnds = true,
              .test = "IN;PA;SP0;PU0,100;PD0,101;PU0,0; PG;",
              .shortestCut = 2,
              .marks = MarkProtocol::kOpos,
              .originAtMark = true,
              .pacing = {64, 20},
              .flushing = Dialect::kAtPenUp};
  if (!SpeaksDmpl(cutter)) return row;
  row.header = ";: ECN A P0 ";
  row.pathValues = {"", "V%d;", "BP%d;"};
  row.flexCut = "P6 ";
  row.afterFlexCut = "P0 ";
  row.up = "U%d,%d ";
  row.down = "D%d,%d ";
  row.end = "U @ ";
  row.manualHeader = ";:ECN A U ";
  row.manualHome = " U0,0 U @;";
  row.manualEnd = " U e @";
  row.test = ";:ECN A U0,100 D0,101 U0,0 U e ";
  return row;
}

Dialect SkyCut() {
  return {.header = "IN;",
          .pathValues = kSpeedAndForce,
          .selectHolder = "P%d;",
          .up = "U%d,%d;",
          .down = "D%d,%d;",
          .end = "@;",
          .manualHeader = "IN;",
          .manualHome = "U0,0;",
          .manualEnd = "@;",
          .test = "IN;US8;U0,500;U0,0;@;@;",
          .ownCross = "CHECK;",
          .marks = MarkProtocol::kTb25,
          .marksAfterHeader = true,
          .originAtMark = true,
          .flushing = Dialect::kAtPenUp};
}

Dialect VinylExpress(const Cutter& cutter) {
  const bool bLynx = cutter.GetDriverModel() == 4;
  const char* end = bLynx ? "PG;" : "!PG;";
  return {.header = "IN;PA;",
          .end = end,
          .manualHeader = "IN;PA;PU;",
          .manualHome = "PU0,0;",
          .manualEnd = end,
          .manualEndMs = 2000,
          .test = bLynx ? "IN;VS10;PA;PU0,500;PU500,500;PU0,0;PG;" : "IN;PA;PU0,2500;PU0,0; !PG;",
          .shortestCut = 2,
          .flushing = Dialect::kAtEveryMove};
}

Dialect PazzlesMighty(const Cutter& cutter) {
  const JOV_VektCutterSettings& settings = cutter.GetSettings();
  return {.header = kDmplStart,
          .up = "U%d,%d ",
          .down = "D%d,%d ",
          .movesAfterCut = false,
          .end = settings.m_nAfterCut == AfterCut::kNothing ? " U F @ " : "U0,0 U F @ ",
          .manualHeader = kDmplStart,
          .manualHome = "U0,0 ",
          .manualEnd = "U F @ ",
          .manualEndMs = 2000,
          .test = kDmplStart + "V10 U0,500 U0,0 U F @ U ",
          .crossOffset = 500,
          .markShift = {-settings.m_nLaserOffsetX, -settings.m_nLaserOffsetY},
          .pacing = {64, 0},
          .flushing = Dialect::kAtEveryMove};
}

}  // namespace

Dialect GetDialect(const JOV_VektCutter& cutter) {
  switch (cutter.GetProfile().driver) {
    case Driver::kPrimera:
      return YFirst(Generic(cutter));
    case Driver::kTovak:
    case Driver::kTovakWolvit:
      return Tovak();
    case Driver::kRoland:
      return WholeJob();
    case Driver::kRolandStika:
      return YFirst(WholeJob());
    case Driver::kBrenmoor:
      return BrenmoorOwn(cutter);
    case Driver::kBrenmoorPrinter:
      return PrinterCutter(cutter);
    case Driver::kBrother:
      return Brother();
    case Driver::kJanome:
      return Janome(cutter);
    case Driver::kKnk:
      return Knk(cutter);
    case Driver::kKnkForce:
      return KnkForce();
    case Driver::kKnkOrbit:
      return KnkOrbit(cutter);
    case Driver::kPazzlesMighty:
      return PazzlesMighty(cutter);
    case Driver::kSaga:
      return Saga(cutter);
    case Driver::kSizzixEclips2:
      return Eclips2(cutter);
    case Driver::kSizzixEclips2Zagg:
      return Eclips2Zagg(cutter);
    case Driver::kSkyCut:
      return SkyCut();
    case Driver::kSumma:
      return Summa(cutter);
    case Driver::kVinylExpress:
      return VinylExpress(cutter);
    case Driver::kWembry:
      return Wembry(cutter);
    default:
      return Generic(cutter);
  }
}

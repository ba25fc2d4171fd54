/*
 * Builds the command strings, waits and position rules with which the HP-GL device talks to each
 * driver's machines. A function takes the cutter and returns a Dialect by value, often by changing
 * a few fields of another's. The table at the end ties the functions to drivers, and GetDialect
 * calls the one that fits. Results depend on the model and settings at that moment, so they have
 * to be built again when those change.
 */
#include "cutting/plotter/driver_table.h"

namespace {

using Cutter = JOV_VektCutter;

const std::string kDmplStart = ";:H A L0 ECN U ";
// The "P1;" goes out ahead of the header's values. That it isn't empty also makes SetToolData
// start later changes with a blank.
constexpr Dialect::Values kPenSpeedAndForce{"P1;", "US%d;VS%d;", "!FS%d;"};

// The language is a setting of the cutter, so one driver can speak either.
bool SpeaksDmpl(const Cutter& cutter) {
  return cutter.GetSettings().m_nCommandLanguage == CommandLanguage::kDmpl;
}

// Moves and the end of a job are the defaults of Dialect. Holders count from 1 here: tool index 0
// is written as "SP1;".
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
  // Moves start with a blank and end in a digit, so the next command's blank ends the number.
  // Further cuts continue the first: (10, 20) and (30, 40) give " D10,20 ,30,40".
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
  // With an empty pattern a change of holder writes nothing.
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

// The cutter isn't used, but the parameter lets the function stand in the table. `keptEnd` reads
// like `manualEnd`; that it isn't null is what lets SendJobTrailer keep the head's position as the
// new origin.
Dialect WholeJob(const Cutter&) {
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

Dialect Tovak(const Cutter& cutter) {
  Dialect row = WholeJob(cutter);
  // `firstHolder` stays 0, so the tool index is written as it is: 1 gives "SP1;".
  row.selectHolder = "SP%d;";
  row.sendsChoices = true;
  return row;
}

Dialect YFirst(Dialect row) {
  row.yFirst = true;
  // A fixed test string would have X first. Without one, WriteTest makes the moves itself, and
  // ToWire swaps them: (0, 500) is written as 500,0.
  row.test.clear();
  return row;
}

// The end after a calibration cross closes the session, so the header is sent again once the wait
// for the way home is over.
Dialect Brenmoor(const Cutter& cutter) {
  const std::string header = kDmplStart + "PA;";
  return {.header = header,
          .headerValues = kPenSpeedAndForce,
          .up = "U%d,%d;",
          .down = "D%d,%d;",
          .manualHeader = header + "P1;US" + GetManualSpeed(cutter) + ";",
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
  // This model has its offsets a quarter turn round: offsets of (3, 5) shift the job by (5, -3).
  if (cutter.GetDriverModel() == kKeltPro)
    row.markShift = {settings.m_nLaserOffsetY, -settings.m_nLaserOffsetX};
  return row;
}

// Starts from Brenmoor and replaces what differs by model. The header, the end and the laser
// commands must be final before the last lines, which copy them into longer strings.
Dialect Knk(const Cutter& cutter) {
  // These are the numbers that GetDriverModel returns, so kXl is 3, kZing 4 and kZingAir 5.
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
    // With these empty and no `pathValues`, a job on this model carries neither speed nor force.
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
  // Two models have a fixed speed by hand. For kZing the header becomes
  // "ZG;PN1;PA;SLF;P1;US11;VS11;SLN;".
  const std::string value = model == kZing      ? "11"
                            : model == kZingAir ? "17"
                                                : GetManualSpeed(cutter);
  const std::string speed = "US" + value + ";VS" + value + ";";
  row.manualHeader = row.header + "P1;" + speed + row.laserOn;
  row.afterCrossWait = row.header + (model == kXl ? "" : speed) + row.laserOn;
  row.test = row.header + "US14;PU0,500;PU0,0;" + row.end;
  return row;
}

Dialect Janome(const Cutter& cutter) {
  Dialect row = Wembry(cutter);
  // ToWire mirrors what is written, and ReadRegMarkReply tells the mark frame, so that both
  // directions agree.
  row.negatesX = true;
  return row;
}

// Speed and force stand in `pathValues`, so they go out before the first path and not with the
// header. `manualHome` already contains the end, hence `homeEnds`: SendJobTrailer would otherwise
// write a second one.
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
  // For DMPL only the strings are replaced; marks, pacing, flushing and the shortest cut hold for
  // both languages.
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

Dialect VinylExpress(const Cutter& cutter) {
  const bool bLynx = cutter.GetDriverModel() == 4;
  // A pointer to a literal, which outlives the Dialect that stores it.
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

// FinishCommand makes no last move here: `end` goes home itself, unless nothing is to happen after
// the cut. Without value patterns, a job carries no speed or force.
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

// Machines that differ in nothing else.
const DriverRow kRows{
    {.driver = Driver::kPlotterGeneric, .dialect = Generic},
    {.driver = Driver::kPrimera,
     .dialect = [](const Cutter& cutter) { return YFirst(Generic(cutter)); }},
    {.driver = Driver::kTovak, .dialect = Tovak},
    {.driver = Driver::kTovakWolvit, .dialect = Tovak},
    {.driver = Driver::kRoland, .dialect = WholeJob},
    {.driver = Driver::kRolandStika,
     .dialect = [](const Cutter& cutter) { return YFirst(WholeJob(cutter)); }},
    {.driver = Driver::kBrenmoor, .dialect = BrenmoorOwn},
    {.driver = Driver::kJanome, .dialect = Janome},
    {.driver = Driver::kKnk, .dialect = Knk},
    {.driver = Driver::kPazzlesMighty, .dialect = PazzlesMighty},
    {.driver = Driver::kSumma, .dialect = Summa},
    {.driver = Driver::kVinylExpress, .dialect = VinylExpress},
    {.driver = Driver::kWembry, .dialect = Wembry},
};

}  // namespace

// 500 mm/s in the machine's own speed units, as text to be joined into a command.
std::string GetManualSpeed(const Cutter& cutter) {
  return std::to_string(cutter.SpeedFromMmPerSec(500));
}

// A run of cuts is one "D" with more pairs behind it: (10, 20) and (30, 40) give "D10,20 ,30,40 ".
// The blank after each pair ends its last number.
Dialect Wembry(const Cutter& cutter) {
  const std::string speed = GetManualSpeed(cutter);
  return {.header = kDmplStart,
          .headerValues = kPenSpeedAndForce,
          .up = "U%d,%d;",
          .down = "D%d,%d ",
          .furtherDown = ",%d,%d ",
          .manualHeader = kDmplStart + "P1;US" + speed + ";VS" + speed + ";",
          .manualHome = "U0,0;",
          .manualEnd = "!PG; ",
          .test = kDmplStart + "PU0,500;PU0,0; !PG;",
          .crossArm = 100,
          .shortestCut = 2,
          .marks = MarkProtocol::kTbOz,
          .pacing = {32, 0},
          .flushing = Dialect::kAtPenUp};
}

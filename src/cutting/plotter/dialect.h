#pragma once

#include <string>

#include "cutting/driver/wire.h"
#include "foundation/point.h"

class JOV_VektCutter;

/// How a machine is told to look for the marks of print and cut (plotter/mark_protocols.cpp).
enum class MarkProtocol { kNone, kTbOz, kNb, kTb24, kTb25, kTb26, kTb28, kMarkA, kOpos };
/// With where it found them; the others correct the job by themselves.
constexpr bool IsAnswered(MarkProtocol protocol) {
  return protocol == MarkProtocol::kTbOz || protocol == MarkProtocol::kNb;
}

/// All in which one plotter language differs from the next. Each "%d" of a move takes a
/// coordinate; each of a speed or a force takes that value, but "US" the speed between the cuts.
struct Dialect {
  struct Values {
    const char* before = "";
    const char* speed = "";
    const char* force = "";
  };
  /// When what was written goes out, if it doesn't fill a packet before.
  enum Flushing { kInPackets, kAtPenUp, kAtEveryMove };

  // A job.
  std::string header;
  Values headerValues;
  Values pathValues;  // before the first path too; without them a change repeats the header's
  const char* selectHolder = "";
  int firstHolder = 0;
  bool sendsChoices = false;  // the quality and the blade offset, from the model's lists
  const char* flexCut = "";
  const char* afterFlexCut = "";
  const char* up = "PU%d,%d;";
  const char* down = "PD%d,%d;";
  const char* furtherDown = nullptr;  // where that differs
  const char* beforeLastMove = "";
  bool movesAfterCut = true;  // else the end sees to it
  const char* end = "!PG;";

  // By hand.
  std::string manualHeader;
  const char* manualHome = "";
  const char* manualEnd = "";
  const char* keptEnd = nullptr;  // of those that can keep the position
  bool homeEnds = false;          // the end is part of the way home
  int manualEndMs = 0;
  std::string test;
  const char* keepAlive = "";
  const char* laserOn = "";
  const char* laserOff = "";
  int crossArm = 200;
  int crossOffset = 0;          // on both axes
  const char* ownCross = "";    // the machine draws its own
  const char* afterCross = "";  // home, and the end
  int crossWaitMs = 0;          // beyond the way home; `afterCrossWait` follows
  std::string afterCrossWait;

  // Positions.
  int shortestCut = 0;
  bool clamps = false;
  bool yFirst = false;
  bool negatesX = false;

  // Print and cut.
  MarkProtocol marks = MarkProtocol::kNone;
  bool marksAfterHeader = false;
  bool originAtMark = false;
  JOV_Point<int64_t> markShift;

  // The line.
  Wire::Pacing pacing;
  Flushing flushing = kInPackets;
  int startMs = 0;
  int endMs = 2000;
};

/// That of the chosen model, with its settings as they are.
Dialect GetDialect(const JOV_VektCutter& cutter);

// What several are made of.

inline constexpr Dialect::Values kSpeedAndForce{"", "US%d;VS%d;", "!FS%d;"};
Dialect Wembry(const JOV_VektCutter& cutter);
/// That of moves by hand, as it is written.
std::string GetManualSpeed(const JOV_VektCutter& cutter);

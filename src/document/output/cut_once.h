#pragma once

#include <optional>
#include <span>
#include <vector>

#include "document/paths/path.h"

/// A blade comes round within so much, also where nobody knows its offset. Document units.
inline constexpr double kLeastRunOn = 2;

/// An outline that a tool is to follow.
struct CutLine {
  const JOV_VektPath* pPath = nullptr;
  size_t nWork = 0;   // only lines with one tool and one use can stand for each other
  double dRunOn = 0;  // how far an end goes on along the line that has the rest
  // A dash gives way to whole lines and to the denser dashes of others, and keeps out of the gaps
  // between those.
  double dDensity = 1;                 // the share of its outline that is cut
  const JOV_VektPath* pGap = nullptr;  // the way to the next one
  size_t nPlace = 0;                   // those of one outline follow each other
  uint32_t nPen = 0;                   // dashes of two pens are a line of two colours
};

/// What is left of a line that others cut in part. A joined end lies on one of them.
struct CutStretch {
  JOV_VektPath path;
  bool bStartJoined = false;
  bool bEndJoined = false;
};

/// Whatever several lines have in common is cut with the last of them alone: a second pass would
/// tear the material, and an earlier one would free a piece too soon. The lines come in the order
/// of cutting. Answers what is left of each, and nothing for one that stays as it is.
std::vector<std::optional<std::vector<CutStretch>>> CutOnce(std::span<const CutLine> lines);

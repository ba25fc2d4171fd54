#pragma once

#include <optional>

#include "document/registration.h"
#include "geometry/matrix.h"

/// How found marks become a correction.
enum class MarkMethod {
  kNone,         // the machine corrects by itself
  kThreeMarks,   // shift, turn, and a stretch along the top and the right edge
  kFourMarks,    // the same, the stretch taken from the box around all four
  kTwoMarks,     // shift, turn and one stretch
  kFourCorners,  // perspective
  kOffsetOnly,   // the machine has its origin at a mark
};

/// The marks that were found, by corner.
using MeasuredMarks = std::array<std::optional<JOV_Point<double>>, 4>;

/// Where a printed sheet really lies in the machine. The run of a print and cut holds one, and its
/// driver maps every point through it; a new one changes nothing. Lengths are inches.
struct MarkCorrection {
  JOV_Point<double> offset;
  JOV_Point<double> stretch = {1, 1};
  double rotation = 0;  // degrees
  JOV_Point<double> pivot;
  /// Of MarkMethod::kFourCorners; it then stands in for the values above.
  std::optional<Matrix3x3> perspective;

  bool IsAtRest() const {
    return !perspective && rotation == 0 && offset == JOV_Point<double>{} && stretch.x == 1 &&
           stretch.y == 1;
  }
  /// From the page to the sheet.
  JOV_Point<double> Map(JOV_Point<double> point) const;
};

/// A corner that wasn't measured is completed from the other three; two marks give kTwoMarks.
/// Nothing for marks that can't be right: too few, mirrored, or with a distance under half or over
/// twice its design.
std::optional<MarkCorrection> ComputeMarkCorrection(MarkMethod method, const MarkPoints& expected,
                                                    const MeasuredMarks& measured);

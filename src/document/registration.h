#pragma once

#include <array>

#include "foundation/point.h"
#include "foundation/rect.h"
#include "geometry/matrix.h"

// What pages, projects and cutters keep about the registration marks of print and cut. The marks
// themselves are laid out in cutting/printcut.

/// The corners of the rectangle that carries the marks.
enum MarkCorner : int { kTopLeftMark, kTopRightMark, kBottomLeftMark, kBottomRightMark };
/// A point for each, in that order.
using MarkPoints = std::array<JOV_Point<double>, 4>;

/// Where the registration marks of a printed sheet lie on a page. Inches.
struct JOV_VektRegistrationArea {
  enum Mode : int {
    kNone = 0,
    kRectangle = 1,  // an imported file has named the area: `rect` is its margins
    kCorners = 2,    // a scan has found the marks
  };

  Mode mode = kNone;
  JOV_Rect<double> rect;
  JOV_Point<double> topLeft, topRight, bottomRight, bottomLeft;
  JOV_Rect<double> photo = {};  // where that of the scan lay; all zeros when it isn't known

  /// The box around the corners.
  JOV_Rect<double> GetBounds() const;
  /// With the design, by a quarter of a turn in inches.
  void Turn(const Matrix3x3& turn);
  bool operator==(const JOV_VektRegistrationArea&) const = default;
};

/// Where the printed parts of a page lay between the marks: sums in inches, in which each part has
/// another weight, so that whatever is moved, added or left out shows. All zeros for never printed.
struct PrintedLayout {
  JOV_Point<double> places;  // from the middle of the marks
  double size = 0;
  bool isLatest = true;  // nothing was printed without marks since then

  bool IsLike(const PrintedLayout& other) const;
  bool operator==(const PrintedLayout&) const = default;
};

/// Which marks are printed. The numbers are stored in settings files.
enum class MarkLayout : int {
  kTwo = 0,
  kThreeTop = 1,     // without a bottom corner
  kThreeBottom = 2,  // without a top corner
  kFour = 3,
  kOneTopLeft = 4,
  kOneTopRight = 5,
  kOneBottomLeft = 6,
  kOneBottomRight = 7,
  kPaper = 8,
  kOther = 9,
  kTwoAutomatic = 10,
  kThreeAutomatic = 11,
  kOposXY = 12,
  kThreeTopReversed = 13,  // numbered the other way round
  kThreeBottomReversed = 14,
};

/// What the marks are laid out around or within.
enum class MarkPlacement : int { kAroundDesign = 0, kInPrintableArea = 1, kInMat = 2 };

/// What the user chooses about the marks.
struct RegMarkSettings {
  MarkLayout kind = MarkLayout::kThreeTop;
  MarkPlacement offsetType = MarkPlacement::kAroundDesign;
  bool show = false;        // on the canvas and in print
  double thickness = 0.25;  // millimetres
  double size = 20;         // millimetres
  double offset = 0.25;     // inches between the design, or the edge, and the marks
  JOV_Rect<double> margins = {0.625, 0.625, 0.625, 0.625};  // inches
  int sensitivity = 19;                                     // of the sensor
  bool segmentsX = false;  // further marks along the edges of long jobs
  bool segmentsY = false;
  double segmentStepX = 500;  // millimetres
  double segmentStepY = 500;

  friend bool operator==(const RegMarkSettings&, const RegMarkSettings&) = default;
};

#pragma once

#include "cutting/printcut/mark_correction.h"
#include "document/registration.h"

/// The look of registration marks, which each machine's sensor or user expects.
enum class MarkStyle {
  // Aimed at by hand.
  kStandard,
  kKnkForce,
  kSizzixEclips,
  // Found by the machine.
  kSilhouette,  // a square and two corners
  kSilhouetteSd,
  kRoland,
  kSkyCut,
  kGraphtec,
  kAutoScan,
  kAutoScanBrightel3,
  kAutoScanUlgrove,
  kAutoScanCircleUlgrove,
  kAutoScanOrvane3,
  kAutoScanHefeiKaxing,
  kAutoScanKnkForce,
  kAutoScanTovak,
  kAutoScanTovak2,
  kAutoScanTovakWolvit,
  kAutoScanMutoh,
  kAutoScanSumma,
  kAutoScanSummaOposXY,
  kAutoScanPazzles,
  kWembry,
  kKnkOrbit,
  kBrenmoorPrinter,
};

/// What is drawn at a corner.
enum class MarkShape {
  kNone,
  kL,
  kCross,          // an L whose arms overshoot the corner
  kBracketAcross,  // an L whose upright arm ends in a third one
  kBracketUpright,
  kGappedL,  // with a dot in the corner
  kCrossHair,
  kSquare,
  kSmallSquare,  // 5 mm whatever the size
  kCircleInside,
  kCircle,        // around the corner
  kDoubleCircle,  // with another that tells the direction
};

/// A style as data; mark_styles.cpp has a row for each.
struct MarkStyleRow {
  struct Range {
    double standard;
    double min;
    double max;
  };
  /// The shapes and the printed numbers (0 for none) of the four corners.
  struct Corners {
    MarkShape shapes[4] = {MarkShape::kL, MarkShape::kL, MarkShape::kL, MarkShape::kL};
    int numbers[4] = {};
  };
  /// What the layout does to the corners.
  enum LayoutRule {
    kAlwaysFour,
    kThreeByHand,
    kThreeUnnumbered,
    kEclips,
    kRoland,
    kTwoOfFour,
    kOne
  };
  /// How the size adds to the distance from the design or the edge.
  enum Distance { kOffset, kOffsetAndSize, kSizeAroundDesign, kTovak };
  /// What becomes of the marks that Scan to Cut has found on a sheet.
  enum Scan {
    kScanIgnored,    // the style's own are laid out, and have to be printed
    kScanTaken,      // they stand for the style's
    kScanFourMarks,  // the same, and MarkMethod::kFourMarks corrects by them
  };
  enum Segments { kNoSegments, kEven, kEvenCircles, kFromTopLeft, kFromFirstMark };

  Range thickness = {0.25, 0.1, 5};  // millimetres
  Range size = {20, 2, 100};         // millimetres
  Range offset = {0.25, 0.01, 10};   // inches
  bool clamps = false;  // a value out of range becomes the nearest one, else is refused
  bool offsetIsSize = false;
  Corners landscape;
  Corners portrait;
  LayoutRule layoutRule = kAlwaysFour;
  Distance distance = kOffset;
  bool usesWholePaper = false;  // where others stay within the printable area
  bool hasCameraMat = false;    // with marks of its own
  Scan scan = kScanTaken;
  Segments segments = kNoSegments;
  bool arrow = false;
  bool bar = false;
  bool boundsCuts = false;     // the machine goes no further than its marks
  bool readWithinJob = false;  // the driver has the marks read as a part of the job
  MarkMethod method = MarkMethod::kThreeMarks;
};

/// Inches that MarkStyleRow::kTovak leaves free where the mat goes into the machine.
inline constexpr double kLeadingEdgeOfMat = 30 / 25.4;

const MarkStyleRow& GetMarkStyleRow(MarkStyle style);

#pragma once

#include <cmath>
#include <numbers>

// Lengths inside a document: coordinates of nodes, boxes and matrices are doubles in document
// units.

/// Document units per inch; what objects and dialogs exchange is inches.
inline constexpr double kDocumentUnitsPerInch = 96.0;

/// Coordinates beyond this, 250 kilometres from the page, come from damaged data.
inline constexpr double kFarthest = 1e9;

/// In radians.
inline constexpr double kDegree = std::numbers::pi / 180;

// The tolerances of the curve and polygon code, in document units: 1 is a quarter of a millimetre.

/// Two points this close in x and in y are the same point: where outlines close.
inline constexpr double kSamePoint = 0.00001;
/// A curve whose handles lie this close to its chord is written as a straight line.
inline constexpr double kStraight = 0.01;
/// How closely a polyline follows its curves where the result is cut.
inline constexpr double kFineTolerance = 0.03;
/// How closely fitted curves follow the points they replace.
inline constexpr double kFitTolerance = 0.2;

/// Half a thousandth of an inch: so far off are sizes that are kept in thousandths, as the mat's,
/// or come from a file with few decimals.
inline constexpr double kSizeSlack = 0.05;

/// How often a step goes into a length. What fits exactly is not lost to rounding.
inline double CountSteps(double length, double step) {
  return std::floor((length + kSizeSlack) / step);
}

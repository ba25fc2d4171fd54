#pragma once

#include <array>
#include <optional>
#include <utility>
#include <vector>

#include "foundation/point.h"
#include "foundation/rect.h"

/// One cubic Bézier segment: what every curved piece of an outline is measured, cut and found with.
///
/// Places on the curve are parameters t from 0 at its start to 1 at its end. Where an operation
/// takes fromEnd, the curve is walked from its end to its start, and t is counted that way too.
struct JOV_BezierCurve {
  JOV_Point<double> start;
  JOV_Point<double> control1;
  JOV_Point<double> control2;
  JOV_Point<double> end;

  struct PointAndTangent {
    JOV_Point<double> point;
    JOV_Point<double> tangent;  // the derivative, not brought to a length
  };
  struct Place {
    JOV_Point<double> point;
    double t = 0;
  };

  void Clear() { *this = {}; }
  void Set(double x0, double y0, double x1, double y1, double x2, double y2, double x3, double y3) {
    *this = {{x0, y0}, {x1, y1}, {x2, y2}, {x3, y3}};
  }
  JOV_BezierCurve Reversed() const { return {end, control2, control1, start}; }

  /// The length, measured along fifty chords.
  double ComputeLength() const;
  /// The place where this length along the curve ends; nothing when the curve isn't longer than it.
  std::optional<double> FindTAtLength(double length, bool fromEnd = false) const;

  JOV_Point<double> GetPointAtTFrom(double t, bool fromEnd = false) const;
  PointAndTangent GetPointAndTangent(double t, bool fromEnd = false) const;

  /// The two parts before and after t.
  std::pair<JOV_BezierCurve, JOV_BezierCurve> Split(double t) const;
  /// The parts before t0, between t0 and t1, and after t1; t0 is the smaller one.
  std::array<JOV_BezierCurve, 3> GetSegment(double t0, double t1) const;

  /// The smallest rectangle around the curve itself, handles left out.
  JOV_Rect<double> GetBounds() const;
  /// Both control points lie within the tolerance of the straight line from start to end.
  bool IsFlat(double tolerance) const;

  /// Where the curve meets the straight segment from a to b, in order along the curve.
  std::vector<Place> IntersectLine(JOV_Point<double> a, JOV_Point<double> b) const;
  /// The place of the curve that is nearest to a point.
  Place GetNearestPoint(JOV_Point<double> point) const;
  /// One Newton step from t towards the place nearest to a point. It may leave the range 0 to 1.
  double NewtonRefine(JOV_Point<double> point, double t) const;

  friend bool operator==(const JOV_BezierCurve&, const JOV_BezierCurve&) = default;
};

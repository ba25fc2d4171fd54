#pragma once

#include <random>
#include <vector>

#include "geometry/bezier_curve.h"

/// Curves as they occur in drawings and as they shouldn't: from tight loops and cusps to straight
/// ones, raised quadratics, and control points that coincide. The same ones in every run.
inline std::vector<JOV_BezierCurve> RandomCurves(int count, double size = 1000) {
  std::mt19937 random(4);
  std::uniform_real_distribution<double> coordinate(-size, size);
  const auto point = [&] { return JOV_Point<double>{coordinate(random), coordinate(random)}; };
  std::vector<JOV_BezierCurve> curves;
  for (int i = 0; i < count; ++i) {
    JOV_BezierCurve curve{point(), point(), point(), point()};
    const JOV_Point<double> chord = curve.end - curve.start;
    switch (i % 8) {
      case 0:  // a raised quadratic, as TrueType outlines have them
        curve.control2 = curve.end + (curve.control1 - curve.end) * (2.0 / 3);
        curve.control1 = curve.start + (curve.control1 - curve.start) * (2.0 / 3);
        break;
      case 1:  // nearly straight
        curve.control1 = curve.start + chord * 0.3 + point() * 1e-4;
        curve.control2 = curve.start + chord * 0.7 + point() * 1e-4;
        break;
      case 2:  // a straight line
        curve.control1 = curve.start + chord * (1.0 / 3);
        curve.control2 = curve.start + chord * (2.0 / 3);
        break;
      case 3:
        curve.control1 = curve.start;
        break;
      case 4:
        curve.end = curve.start;
        break;
      case 5:  // parallel to an axis
        curve.control1.y = curve.start.y;
        curve.control2.x = curve.end.x;
        break;
      default:
        break;
    }
    curves.push_back(curve);
  }
  return curves;
}

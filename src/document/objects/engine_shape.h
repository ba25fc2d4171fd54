#pragma once

#include "document/objects/shape.h"

class CurvePath;
class Shape;

/// A shape whose outline comes out of the polygon engine: cleaned or smoothed outlines of other
/// objects, and what operations on regions have made. It adds to what the shape has already.
class JOV_VektObjectEngineShape : public JOV_VektObjectShape {
 public:
  /// The area that the other object covers, with outlines that neither cross nor overlap.
  void SetFromObject(const JOV_VektObject& source);
  /// Each path of the other object on its own, in few smooth curves that stay within the tolerance.
  /// 0 asks for the finest one.
  void SetSourceObject(const JOV_VektObject& source, double tolerance);
  /// With a tolerance the region's edges become smooth curves.
  void SetFromShape(const Shape& region, double tolerance = 0);
  void SetFromCurvePath(const CurvePath& path);

  std::unique_ptr<JOV_VektObject> CreateInstance() const override {
    return std::make_unique<JOV_VektObjectEngineShape>();
  }
};

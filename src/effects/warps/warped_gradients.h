#pragma once

#include <array>
#include <map>

#include "effects/warps/translate_curve.h"

/// Takes gradients along with what is warped: each turns and grows as the part of the source does
/// that lies on it, so that shapes which share one go on sharing it.
class WarpedGradients {
 public:
  /// Tells of a shape and its image, which has to last until Follow.
  void Add(const JOV_VektObject& leaf, JOV_VektObject& image);
  void Follow(const JOV_VektTranslateCurve& mapping) const;

 private:
  struct Part {
    Matrix3x3 frame;  // along the gradient
    JOV_Rect<double> box;
    std::vector<JOV_VektObject*> images;
  };
  std::map<std::array<double, 4>, Part> m_mapParts;  // by where the gradient begins and ends
};

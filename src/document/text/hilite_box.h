#pragma once

#include <array>

#include "foundation/rect.h"
#include "geometry/matrix.h"

/// The cell of a glyph, turned and skewed with it: what is marked when the glyph is selected, and
/// on whose edges the caret stands.
struct JOV_VektObjectHiliteBox {
  struct Edge {
    JOV_Point<double> from, to;
  };

  JOV_Rect<double> rect;
  Matrix3x3 matrix;  // from there to the page

  std::array<JOV_Point<double>, 4> GetCorners() const {
    const Edge top = GetTopEdge(), bottom = GetBottomEdge();
    return {top.from, top.to, bottom.to, bottom.from};
  }
  Edge GetLeftEdge() const { return Map(rect.left, rect.top, rect.left, rect.bottom); }
  Edge GetRightEdge() const { return Map(rect.right, rect.top, rect.right, rect.bottom); }
  Edge GetTopEdge() const { return Map(rect.left, rect.top, rect.right, rect.top); }
  Edge GetBottomEdge() const { return Map(rect.left, rect.bottom, rect.right, rect.bottom); }

 private:
  Edge Map(double x1, double y1, double x2, double y2) const {
    return {matrix.Map({x1, y1}), matrix.Map({x2, y2})};
  }
};

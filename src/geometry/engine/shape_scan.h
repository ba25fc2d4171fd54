#pragma once

#include <vector>

#include "geometry/engine/scan_lines.h"
#include "geometry/engine/shape.h"

/// Turns a shape into rows of pixels: a horizontal line moves down over it slice by slice and tells
/// each row what the shape covers of the slice. Several thin slices may go into one row.
///
/// Runs and alpha take a prepared shape; a mask applies a fill rule itself.
class ShapeScan {
 public:
  /// Starts above the shape, which must outlive the scan unchanged.
  explicit ShapeScan(const Shape& shape);

  /// Moves the line without drawing, up or down.
  void ScanTo(double y);

  // Each of these draws the slice from where the line is to a place further down, and moves the
  // line there. One further up does nothing.
  void ScanToRuns(double y, RunLine& line);
  void ScanToAlpha(double y, AlphaLine& line);
  void ScanToMask(double y, FillRule rule, MaskLine& line);

 private:
  /// An edge, or the part of it within a slice.
  struct Edge {
    Shape::Point top;
    Shape::Point bottom;
    int weight;  // 1 when it runs down, else -1
  };

  /// Moves the line and returns what lies in between.
  std::vector<Edge> TakeSlice(double y);
  template <class Line>
  void AddSteps(double y, Line& line);

  std::vector<Edge> m_edges;  // by their tops
  std::size_t m_next = 0;
  std::vector<std::size_t> m_active;
  double m_y;
};

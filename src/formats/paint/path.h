#pragma once

#include <optional>
#include <vector>

#include "foundation/rect.h"
#include "geometry/matrix.h"

namespace paint {

using Point = JOV_Point<double>;

/// The path that a program is building, on the page: its points have been through the matrix.
class Path {
 public:
  enum Kind : uint8_t { kMove, kLine, kControl, kCurve, kClose };
  /// A curve is two controls and its end. A close has the point where its subpath began.
  struct Node {
    Kind kind;
    Point point;
  };

  // Without a current point a line or curve begins at its own first point.
  void MoveTo(Point to);
  void LineTo(Point to);
  void CurveTo(Point control1, Point control2, Point to);
  void Close();
  void AddRect(double x, double y, double width, double height, const Matrix3x3& matrix);
  void Append(const Path& other);
  void Clear() { m_nodes.clear(); }

  const std::vector<Node>& GetNodes() const { return m_nodes; }
  std::optional<Point> GetCurrentPoint() const;
  /// Of the nodes and controls, seen through a matrix.
  JOV_Rect<double> GetBounds(const Matrix3x3& matrix = {}) const;
  /// With so many lines for each curve.
  Path Flattened(int chords = 16) const;
  Path Reversed() const;

 private:
  void Continue(Point first);

  std::vector<Node> m_nodes;
  Point m_start;
};

}  // namespace paint

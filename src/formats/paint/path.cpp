/*
 * Keeps a path as one list of nodes, in which a curve takes three and a close repeats the start of
 * its subpath. The building methods see to it that each line and curve has a node before it to
 * begin at; GetBounds, Flattened and Reversed rely on that when they look back in the list.
 */
#include "formats/paint/path.h"

#include "geometry/bezier_curve.h"
#include "geometry/plane.h"

namespace paint {

void Path::MoveTo(Point to) {
  // Of several moves in a row the last one counts.
  if (!m_nodes.empty() && m_nodes.back().kind == kMove) m_nodes.pop_back();
  m_nodes.push_back({kMove, m_start = to});
}

void Path::Continue(Point first) {
  // After a close the next subpath begins where the closed one did, as the close node holds that
  // point.
  if (m_nodes.empty() || m_nodes.back().kind == kClose) MoveTo(GetCurrentPoint().value_or(first));
}

void Path::LineTo(Point to) {
  if (m_nodes.empty()) return MoveTo(to);
  Continue(to);
  m_nodes.push_back({kLine, to});
}

void Path::CurveTo(Point control1, Point control2, Point to) {
  Continue(control1);
  // Added together, so that a curve's end has its controls at i - 1 and i - 2 and its beginning at
  // i - 3.
  m_nodes.insert(m_nodes.end(), {{kControl, control1}, {kControl, control2}, {kCurve, to}});
}

void Path::Close() {
  if (!m_nodes.empty() && m_nodes.back().kind != kClose) m_nodes.push_back({kClose, m_start});
}

void Path::AddRect(double x, double y, double width, double height, const Matrix3x3& matrix) {
  MoveTo(matrix.Map({x, y}));
  LineTo(matrix.Map({x + width, y}));
  LineTo(matrix.Map({x + width, y + height}));
  LineTo(matrix.Map({x, y + height}));
  Close();
}

void Path::Append(const Path& other) {
  m_nodes.insert(m_nodes.end(), other.m_nodes.begin(), other.m_nodes.end());
  m_start = other.m_start;
}

std::optional<Point> Path::GetCurrentPoint() const {
  if (m_nodes.empty()) return {};
  return m_nodes.back().point;
}

JOV_Rect<double> Path::GetBounds(const Matrix3x3& matrix) const {
  if (m_nodes.empty()) return {};
  const Point first = matrix.Map(m_nodes[0].point);
  JOV_Rect<double> box = BoxBetween(first, first);
  for (const Node& node : m_nodes) {
    // A move at the end draws nothing and mustn't widen the box. If it is the sole node, the box
    // is already that point.
    if (&node == &m_nodes.back() && node.kind == kMove) break;
    box = Enclose(box, matrix.Map(node.point));
  }
  return box;
}

Path Path::Flattened(int chords) const {
  Path flat;
  flat.m_start = m_start;
  for (size_t i = 0; i < m_nodes.size(); ++i) {
    if (m_nodes[i].kind == kCurve) {
      const JOV_BezierCurve curve{m_nodes[i - 3].point, m_nodes[i - 2].point, m_nodes[i - 1].point,
                                  m_nodes[i].point};
      // With 16 chords, t runs from 1/16 to 1; the point at 0 is the node before.
      for (int chord = 1; chord <= chords; ++chord)
        flat.m_nodes.push_back({kLine, curve.GetPointAtTFrom(double(chord) / chords)});
    } else if (m_nodes[i].kind != kControl) {
      flat.m_nodes.push_back(m_nodes[i]);
    }
  }
  return flat;
}

Path Path::Reversed() const {
  Path reversed;
  for (size_t first = 0, end; first < m_nodes.size(); first = end) {
    for (end = first + 1; end < m_nodes.size() && m_nodes[end].kind != kMove;) ++end;
    const bool isClosed = m_nodes[end - 1].kind == kClose;
    // The last node that isn't the close.
    size_t i = end - 1 - isClosed;
    // Move A, line B, curve C1 C2 D becomes move D, curve C2 C1 B, line A. The subpaths keep their
    // order.
    for (reversed.MoveTo(m_nodes[i].point); i > first; i -= m_nodes[i].kind == kCurve ? 3 : 1) {
      if (m_nodes[i].kind == kCurve)
        reversed.CurveTo(m_nodes[i - 1].point, m_nodes[i - 2].point, m_nodes[i - 3].point);
      else
        reversed.LineTo(m_nodes[i - 1].point);
    }
    if (isClosed) reversed.Close();
  }
  return reversed;
}

}  // namespace paint

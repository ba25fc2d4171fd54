/*
 * Builds and changes the node row of one outline and measures it. A change calls BeforeEdit while
 * the old nodes still stand, then OnChanged, which drops the cached boxes and tells the owning
 * list; a path without a list has nobody to tell. Boxes are measured when asked for and kept until
 * the next change. ApplyTransform stands apart: it rewrites the current positions from the base
 * ones and calls neither.
 */
#include "document/paths/path.h"

#include <algorithm>
#include <cmath>

#include "document/paths/path_list.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;

// NaN fails this comparison as well, so one test keeps out both numbers too far away and ones that
// are no numbers.
bool IsUsable(double coordinate) { return std::abs(coordinate) <= kFarthest; }
bool IsUsable(const JOV_VektPoint& node) {
  return IsUsable(node.m_dX) && IsUsable(node.m_dY) && IsUsable(node.m_dBaseX) &&
         IsUsable(node.m_dBaseY);
}

}  // namespace

// The parameter is a copy, so a path can be assigned to itself. In a list the current positions
// become the base ones, and a later ApplyTransform starts from them.
JOV_VektPath& JOV_VektPath::operator=(JOV_VektPath other) {
  BeforeEdit();
  m_vNodes = std::move(other.m_vNodes);
  m_nPlace = other.m_nPlace;
  m_bClosed = other.m_bClosed;
  m_bPierce = other.m_bPierce;
  if (m_pList.pointer) BakePositions();
  OnChanged();
  return *this;
}

void JOV_VektPath::BeforeEdit() {
  if (m_pList.pointer) m_pList.pointer->BeforeEdit();
}

void JOV_VektPath::OnChanged() {
  m_bBoundsValid = false;
  if (m_pList.pointer) m_pList.pointer->OnPathChanged();
}

// OnChanged runs before the caller has written anything. Asking for a box between this call and
// the last write would cache the old measure, and nothing would drop it.
std::vector<JOV_VektPoint>& JOV_VektPath::EditNodes() {
  BeforeEdit();
  OnChanged();
  return m_vNodes;
}

void JOV_VektPath::ClearNodeMarks() {
  for (JOV_VektPoint& node : m_vNodes) node.m_bMarked = false;
}

size_t JOV_VektPath::CountOnCurveNodes() const {
  const size_t count = std::ranges::count(m_vNodes, false, &JOV_VektPoint::IsControlPoint);
  // A closed outline of three lines stores four on-curve nodes and counts 3. The test for 0 keeps
  // the unsigned count from wrapping.
  return count > 0 && m_bClosed ? count - 1 : count;
}

bool JOV_VektPath::IsFilled() const { return m_pList.pointer && m_pList.pointer->IsFilled(); }

void JOV_VektPath::LineTo(double x, double y) { AddNode({x, y}); }

void JOV_VektPath::CurveTo(double x1, double y1, double x2, double y2, double x3, double y3) {
  CurveToNodes({x1, y1, JOV_VektPoint::kControl}, {x2, y2, JOV_VektPoint::kControl}, {x3, y3});
}

void JOV_VektPath::CurveToNodes(const JOV_VektPoint& control1, const JOV_VektPoint& control2,
                                const JOV_VektPoint& end) {
  // All three nodes go in or none, since half a curve would shift how the rest of the row is read.
  if (IsEmpty() || !IsUsable(control1) || !IsUsable(control2) || !IsUsable(end)) return;
  BeforeEdit();
  m_vNodes.insert(m_vNodes.end(), {control1, control2, end});
  OnChanged();
}

// Gives the same curve as a cubic, whose handles reach two thirds of the way to the one control
// point. From (0,0) by (3,3) to (6,0) they lie at (2,2) and (4,2).
void JOV_VektPath::QuadTo(double cx, double cy, double x, double y) {
  if (IsEmpty()) return;
  const Point start = m_vNodes.back().Position(), control{cx, cy}, end{x, y};
  const Point control1 = start + (control - start) * (2.0 / 3);
  const Point control2 = end + (control - end) * (2.0 / 3);
  CurveTo(control1.x, control1.y, control2.x, control2.y, x, y);
}

void JOV_VektPath::AddNode(const JOV_VektPoint& node) {
  if (!IsUsable(node)) return;
  BeforeEdit();
  m_vNodes.push_back(node);
  OnChanged();
}

void JOV_VektPath::Close() {
  if (m_bClosed || CountOnCurveNodes() < 2) return;
  BeforeEdit();
  const auto onCurve = [](const JOV_VektPoint& node) { return !node.IsControlPoint(); };
  // A copy, because adding a node below may move the whole row in memory.
  const JOV_VektPoint first = *std::ranges::find_if(m_vNodes, onCurve);
  JOV_VektPoint& last = *std::find_if(m_vNodes.rbegin(), m_vNodes.rend(), onCurve);
  if (GetPointDistance(first.Position(), last.Position()) > 0.01)
    m_vNodes.emplace_back(first.m_dX, first.m_dY).PutOnto(first);
  else
    last.PutOnto(first);
  m_bClosed = true;
  OnChanged();
}

bool JOV_VektPath::CloseIfEndsMeet() {
  constexpr double kMeeting = 0.5;
  constexpr double kTiny = 0.1;
  BeforeEdit();
  m_bClosed =
      !IsEmpty() && IsNear(m_vNodes.front().Position(), m_vNodes.back().Position(), kMeeting);
  if (m_bClosed) {
    const JOV_VektPoint end = m_vNodes.back();
    const auto isAtEnd = [&](const JOV_VektPoint& node) {
      return IsNear(node.Position(), end.Position(), kTiny);
    };
    // Lines that lead nowhere go, then such a curve.
    size_t count = m_vNodes.size();
    // With nodes (0,0), (10,0), (0,0.05), (0,0), the third is within 0.1 of the last: the count
    // drops to 3, and the third node is then put onto the old end.
    while (count > 1 && !m_vNodes[count - 2].IsControlPoint() && isAtEnd(m_vNodes[count - 2]))
      --count;
    // A curve goes only if its start and both control points are all near the end; one that loops
    // out and returns stays.
    if (count > 3 && m_vNodes[count - 2].IsControlPoint() && m_vNodes[count - 3].IsControlPoint() &&
        !m_vNodes[count - 4].IsControlPoint() &&
        std::all_of(m_vNodes.begin() + (count - 4), m_vNodes.begin() + (count - 1), isAtEnd))
      count -= 3;
    m_vNodes.resize(count);
    m_vNodes.back().PutOnto(end);
  }
  OnChanged();
  return m_bClosed;
}

// Start, control, control, end reads backwards as a curve again, so turning the row round is
// enough.
void JOV_VektPath::Reverse() {
  BeforeEdit();
  std::ranges::reverse(m_vNodes);
  OnChanged();
}

void JOV_VektPath::UpdateBounds() const {
  if (m_bBoundsValid) return;
  m_bBoundsValid = true;
  m_rcNodeBounds = m_rcCurveBounds = {};
  const auto start =
      std::ranges::find_if(m_vNodes, [](const auto& node) { return !node.IsControlPoint(); });
  if (start == m_vNodes.end()) return;
  // Starting from a real node instead of a zero box keeps the origin out of the result.
  JOV_Rect<double> ends(start->m_dX, start->m_dY, start->m_dX, start->m_dY), controls = ends;
  VisitSegments([&](const Segment& segment) {
    ends = Enclose(ends, segment.end->Position());
    if (!segment.IsCurve()) return;
    controls = Enclose(controls, segment.control1->Position());
    controls = Enclose(controls, segment.control2->Position());
  });
  controls = Enclose(controls, ends);
  m_rcNodeBounds = controls;
  m_rcCurveBounds = ends;
  // Letters and most drawings have a node at each extreme: then no curve leaves the nodes' box.
  if (controls == ends) return;
  // For a curve from (0,0) by (0,10) and (10,10) to (10,0), the node box reaches y 10 but the
  // outline only 7.5, so curves are measured one by one.
  VisitSegments([&](const Segment& segment) {
    if (segment.IsCurve())
      m_rcCurveBounds = Enclose(m_rcCurveBounds, segment.GetCurve().GetBounds());
  });
}

const JOV_Rect<double>& JOV_VektPath::GetNodeBounds() const {
  UpdateBounds();
  return m_rcNodeBounds;
}

const JOV_Rect<double>& JOV_VektPath::GetCurveBounds() const {
  UpdateBounds();
  return m_rcCurveBounds;
}

// Maps the points and measures each segment anew, because the box of a turned box would be too
// large. The cached boxes stay as they are.
JOV_Rect<double> JOV_VektPath::GetCurveBounds(const Matrix3x3& next) const {
  JOV_Rect<double> bounds;
  VisitSegments([&](const Segment& segment) {
    const auto get = [&next](const JOV_VektPoint* node) { return next.Map(node->Position()); };
    const Point start = get(segment.start), end = get(segment.end);
    bounds = Unite(
        bounds,
        segment.IsCurve()
            ? JOV_BezierCurve{start, get(segment.control1), get(segment.control2), end}.GetBounds()
            : BoxBetween(start, end));
  });
  return bounds;
}

void JOV_VektPath::ApplyTransform(const Matrix3x3& transform) {
  const Matrix3x3 matrix = transform;  // which no node can overlap, so that it is read once
  const bool wasMeasured = std::exchange(m_bBoundsValid, false);
  if (m_pList.pointer) m_pList.pointer->m_bBoundsValid = false;
  const bool affine = matrix.IsAffine();
  // Starting from the base position keeps calls from adding up: a base x of 10 under a doubling
  // matrix gives 20 however often it is applied.
  for (JOV_VektPoint& node : m_vNodes) {
    Point p = node.BasePosition();
    if (affine)
      p = matrix.Map(p);
    else
      matrix.Transform(p);
    node.m_dX = p.x;
    node.m_dY = p.y;
  }
  if (wasMeasured) UpdateBounds();  // it will be asked again, and the nodes are at hand now
}

void JOV_VektPath::BakePositions() {
  for (JOV_VektPoint& node : m_vNodes) node.SetPosition(node.m_dX, node.m_dY);
}

// The first bake makes the matrix act on what is current: with base x 10, current x 20 and a shift
// of 5 the result is 25, not 15. The second makes that the new base.
void JOV_VektPath::TransformAndBake(const Matrix3x3& matrix) {
  BeforeEdit();
  BakePositions();
  ApplyTransform(matrix);
  BakePositions();
  OnChanged();
}

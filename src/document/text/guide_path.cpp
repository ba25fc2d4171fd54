/*
 * Turns the single outline of an object into straight pieces with running distances, so that a
 * length gives a place and a place gives a length. The constructor does all the flattening;
 * m_vPoints and m_vDistances grow together there and are only read afterwards. With fewer than two
 * points the line counts as empty, and no distance is found on it.
 */
#include "document/text/guide_path.h"

#include "document/operations/sources.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

/// The outline that is seen under any attachment, or else the one under a style of several paths.
const JOV_VektPath* FindSinglePath(const JOV_VektObject& object) {
  if (object.IsContainer()) return nullptr;
  if (const auto paths = GetOperandPaths(object, false); paths.size() == 1) return paths[0];
  return object.GetOwnPaths().GetPathCount() == 1 ? object.GetOwnPaths().GetPath(0) : nullptr;
}

}  // namespace

bool HasSinglePath(const JOV_VektObject& object) { return FindSinglePath(object) != nullptr; }

JOV_VektObjectPath::JOV_VektObjectPath(const JOV_VektObject& source, const Matrix3x3& transform) {
  const JOV_VektPath* single = FindSinglePath(source);
  if (!single) return;
  JOV_VektPath path = *single;
  // A path of the object's own list is still untransformed. One from elsewhere has the full
  // transform in it already, which must be undone before the new one is applied.
  if (single->GetList() == &source.GetOwnPaths())
    path.ApplyTransform(transform);
  else
    path.TransformAndBake(source.GetFullTransform().Inverse() * transform);
  m_bClosed = path.IsClosed();
  // Letters take the direction of the piece they stand on: long pieces would make them stagger.
  const double step = std::max(0.5, path.GetLength() / 20'000);
  // The step is 0.5 up to a length of 10,000; a path of 30,000 gets 1.5.
  for (const JOV_Point<double> point : path.BuildFlattenedNodes(step)) {
    const double piece = m_vPoints.empty() ? 0 : GetPointDistance(m_vPoints.back(), point);
    // Without points that coincide, each piece has a length and so a direction.
    if (!m_vPoints.empty() && piece < kSamePoint) continue;
    m_vDistances.push_back(m_vPoints.empty() ? 0 : m_vDistances.back() + piece);
    m_vPoints.push_back(point);
  }
}

JOV_VektObjectPath::Place JOV_VektObjectPath::GetPointAtDistance(double distance) const {
  if (IsEmpty()) return {m_vPoints.empty() ? JOV_Point<double>{} : m_vPoints.front()};
  const double length = GetLength();
  // On a closed path of length 100, -10 becomes 90 and 250 becomes 50. On an open one 100 and more
  // become 99, while a negative distance runs straight back from the first piece.
  if (m_bClosed)
    distance -= length * std::floor(distance / length);
  else if (distance >= length)
    distance = std::max(length - 1, 0.0);
  // The first and last entries are left out of the search, so `end` always has a point before it
  // and stays within the list. With distances 0, 10 and 25, a distance of 4 gives 1 and one of 10
  // gives 2.
  const size_t end =
      size_t(std::upper_bound(m_vDistances.begin() + 1, m_vDistances.end() - 1, distance) -
             m_vDistances.begin());
  const JOV_Point<double> direction = Unit(m_vPoints[end] - m_vPoints[end - 1]);
  return {m_vPoints[end - 1] + direction * (distance - m_vDistances[end - 1]), direction};
}

std::optional<double> JOV_VektObjectPath::GetDistanceAtPoint(JOV_Point<double> point,
                                                             double reach) const {
  std::optional<double> found, corner;
  double nearest = reach, nearestCorner = reach;
  for (size_t i = 0; i + 1 < m_vPoints.size(); ++i) {
    JOV_Point<double> foot;
    const double away = GetPointSegmentDistance(point, m_vPoints[i], m_vPoints[i + 1], &foot);
    if (away < nearest) {
      nearest = away;
      found = m_vDistances[i] + GetPointDistance(m_vPoints[i], foot);
    }
    const double toStart = GetPointDistance(point, m_vPoints[i]);
    // Corners are kept apart from the nearest foot, so one within reach wins even where the line
    // passes closer.
    if (toStart >= nearestCorner || !IsCorner(i)) continue;
    nearestCorner = toStart;
    corner = m_vDistances[i];
  }
  return corner ? corner : found;
}

// A turn of more than 30 degrees, where the cosine falls below about 0.87. The point mustn't be
// the last, since the one after it is read. At the start of a closed path the piece before is the
// final one, which counts on the last point repeating the first.
bool JOV_VektObjectPath::IsCorner(size_t point) const {
  constexpr double kSmallestTurn = 30 * kDegree;
  if (point == 0 && !m_bClosed) return false;
  const JOV_Point<double> at = m_vPoints[point];
  const JOV_Point<double> before = m_vPoints[point > 0 ? point - 1 : m_vPoints.size() - 2];
  return Dot(Unit(at - before), Unit(m_vPoints[point + 1] - at)) < std::cos(kSmallestTurn);
}

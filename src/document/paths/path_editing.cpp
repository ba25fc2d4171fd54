/*
 * Changes kinds, handles and nodes by their index in the row. The index steps rest on a curve
 * being stored as start, control, control, end, so a neighbour across a curve is three places
 * away. In a closed path the first and last node are one point, and GetEnds says on which copy to
 * look for each side. Refused edits return before the list is told, and indices held by a caller
 * may be stale after a node is added or removed.
 */
#include <algorithm>

#include "document/paths/path.h"
#include "geometry/plane.h"
#include "geometry/units.h"

// What the node editor does to a path, one node at a time.

namespace {

using Point = JOV_Point<double>;

JOV_VektPoint Control(Point p) { return {p.x, p.y, JOV_VektPoint::kControl}; }

/// One curve in the place of two. Where they run on smoothly it has longer handles, as it had
/// before a new node shortened them: such that it passes through the node, or, where both ends go
/// the same way, as long as those of both curves, unless that leaves it farther from the node. They
/// don't shoot out beyond both chords.
JOV_BezierCurve JoinCurves(const JOV_BezierCurve& first, const JOV_BezierCurve& second) {
  constexpr double kInLine = 0.999;  // the cosine of a turn that nobody sees
  const JOV_BezierCurve plain{first.start, first.control1, second.control2, second.end};
  const Point node = first.end, in = node - first.control2, out = second.control1 - node;
  // The cosine allows a turn of about 2.5 degrees; beyond that the node is a real corner and the
  // outer handles stay as they are.
  if (Dot(Unit(in), Unit(out)) < kInLine) return plain;
  const double most = GetPointDistance(plain.start, node) + GetPointDistance(node, plain.end);

  // A curve without a handle at its end sets out for the other one.
  const auto getWay = [](Point end, Point handle, Point other) {
    // A handle lying on its end has no direction of its own, so the other handle gives it.
    return Unit((IsNear(end, handle, 1e-6) ? other : handle) - end);
  };
  const Point there = getWay(first.start, first.control1, first.control2);
  const Point back = getWay(second.end, second.control2, second.control1);
  // Splitting a curve at t leaves handles beside the new node in the ratio t to 1 - t. Lengths of
  // 1 and 3 therefore mean that the node was at t = 0.25.
  const double t = Length(in) / (Length(in) + Length(out)), rest = 1 - t;
  // What the two handles still have to add for the curve to be at the node at t, once the share of
  // both ends is taken off.
  const Point missing =
      node - plain.start * (rest * rest * (rest + 3 * t)) - plain.end * (t * t * (t + 3 * rest));
  // Two equations, x and y, solved for the two handle lengths. Where the end directions are
  // parallel this is 0, the divisions give infinity or NaN, and the range test below fails.
  const double turn = 3 * t * rest * Cross(there, back);
  const double length1 = Cross(missing, back) / (turn * rest);
  const double length2 = Cross(there, missing) / (turn * t);
  if (length1 > 0 && length1 < most && length2 > 0 && length2 < most)
    return {plain.start, plain.start + there * length1, plain.end + back * length2, plain.end};

  // Undoes the shortening of a split: with 1 and 3 beside the node, the start handle grows 4 times
  // and the end handle 4/3 times. The limit never makes a handle shorter than it was.
  const auto lengthen = [&](Point end, Point handle, Point part) {
    const Point way = handle - end;
    const double times = (Length(in) + Length(out)) / Length(part);
    return end + way * std::max(1.0, std::min(times, most / Length(way)));
  };
  const JOV_BezierCurve longer{plain.start, lengthen(plain.start, plain.control1, in),
                               lengthen(plain.end, plain.control2, out), plain.end};
  // On a tie std::min returns its first argument, so the longer handles win.
  return std::min(longer, plain, [node](const auto& one, const auto& other) {
    return GetPointDistance(one.GetNearestPoint(node).point, node) <
           GetPointDistance(other.GetNearestPoint(node).point, node);
  });
}

}  // namespace

// An index past the end gives false here and in IsControl, so callers can ask about the next node
// without checking the size.
bool JOV_VektPath::IsOnCurve(size_t index) const {
  return index < m_vNodes.size() && !m_vNodes[index].IsControlPoint();
}

bool JOV_VektPath::IsControl(size_t index) const {
  return index < m_vNodes.size() && m_vNodes[index].IsControlPoint();
}

// In a closed path of 7 nodes both 0 and 6 give {6, 0}, while 3 gives {3, 3}. The path must not be
// empty, or the last index wraps; callers check the node first.
JOV_VektPath::Ends JOV_VektPath::GetEnds(size_t index) const {
  const size_t last = m_vNodes.size() - 1;
  if (m_bClosed && (index == 0 || index == last)) return {last, 0};
  return {index, index};
}

// In a row of node, control, control, node, index 2 belongs to 3, the node after it, and index 1
// falls back to 0.
std::optional<size_t> JOV_VektPath::GetAnchor(size_t index) const {
  if (!IsControl(index)) return std::nullopt;
  if (IsOnCurve(index + 1)) return index + 1;
  if (index > 0 && IsOnCurve(index - 1)) return index - 1;
  return std::nullopt;
}

bool JOV_VektPath::IsCurveNode(size_t index) const {
  if (!IsOnCurve(index)) return false;
  const Ends ends = GetEnds(index);
  return (ends.incoming > 0 && IsControl(ends.incoming - 1)) || IsControl(ends.outgoing + 1);
}

// Writes the kind to both copies of a closed path's joint, so that they can't disagree. Only the
// control points right beside the node are shown or hidden.
void JOV_VektPath::SetKind(Ends node, JOV_VektPoint::Kind kind) {
  const bool bVisible = kind != JOV_VektPoint::kCorner;
  m_vNodes[node.incoming].m_nKind = m_vNodes[node.outgoing].m_nKind = kind;
  if (node.incoming > 0 && IsControl(node.incoming - 1))
    m_vNodes[node.incoming - 1].m_bVisible = bVisible;
  if (IsControl(node.outgoing + 1)) m_vNodes[node.outgoing + 1].m_bVisible = bVisible;
}

bool JOV_VektPath::ResetNodeKind(size_t index) {
  if (!IsOnCurve(index) || m_vNodes.size() < 3) return false;
  SetKind(GetEnds(index), JOV_VektPoint::kCusp);
  OnChanged();
  return true;
}

// Works in three steps: read both sides, work out the new handles, then write them. Nothing is
// inserted before the last step, so the indices in `ends` hold until then.
bool JOV_VektPath::SetNodeType(size_t index, JOV_VektPoint::Kind kind) {
  if (!IsOnCurve(index) || m_vNodes.size() < 3) return false;
  BeforeEdit();
  const Ends ends = GetEnds(index);
  SetKind(ends, kind);

  // A side is a curve with a handle at the node, a line, or missing at the end of an open path.
  struct Side {
    bool exists = false;
    bool isCurve = false;
    Point handle;
    Point neighbour;  // the next on-curve node
  };
  const Point node = m_vNodes[index].Position();
  const auto look = [&](bool exists, size_t next, size_t afterCurve) {
    if (!exists) return Side{};
    const bool isCurve = IsControl(next);
    return Side{true, isCurve, m_vNodes[next].Position(),
                m_vNodes[isCurve ? afterCurve : next].Position()};
  };
  const size_t size = m_vNodes.size();
  // The index across the curve is worked out even for a line, so it is held at 0 or above: with an
  // incoming index of 1 it is 3 - 3 = 0 rather than a wrapped number.
  const Side in =
      look(ends.incoming > 0, ends.incoming - 1, std::max<size_t>(ends.incoming, 3) - 3);
  const Side out =
      look(ends.outgoing + 1 < size, ends.outgoing + 1, std::min(ends.outgoing + 3, size - 1));

  // The new handles at the node, and for a line that becomes a curve the ones at its other end.
  struct Handles {
    // Empty when this side stays as it is. `far` is used only where a line becomes a curve.
    std::optional<Point> near;
    Point far;
  };
  Handles newIn, newOut;
  // The handles lie on the line itself, at 2 and 6 for one from 0 to 8, so its shape doesn't
  // change.
  const auto bend = [&](const Side& side, Handles& handles) {
    if (side.exists && !side.isCurve)
      handles = {Interpolate(node, side.neighbour, 0.25), Interpolate(node, side.neighbour, 0.75)};
  };
  const auto hasHandle = [&](const Side& side) {
    return side.isCurve && GetPointDistance(side.handle, node) > kSamePoint;
  };
  if (kind == JOV_VektPoint::kCorner) {
    // A handle drawn into the node no longer bends the curve there; lines stay lines.
    if (in.isCurve) newIn.near = node;
    if (out.isCurve) newOut.near = node;
  } else if (kind == JOV_VektPoint::kCusp) {
    bend(in, newIn);
    bend(out, newOut);
    if (out.isCurve) newOut.near = node;
  } else if (!in.exists || !out.exists) {
    // At the end of an open path there is no other side to line up with.
    bend(in, newIn);
    bend(out, newOut);
  } else if (hasHandle(in)) {
    // The incoming handle leads. With the node at (0,0), that handle at (-3,0) and the outgoing
    // one at (0,5), a smooth node gets (5,0) and a symmetric one (3,0).
    const Point opposite = node - in.handle;
    const bool keepsLength = kind == JOV_VektPoint::kSmooth && hasHandle(out);
    newOut = {
        keepsLength ? node + Unit(opposite) * GetPointDistance(node, out.handle) : node + opposite,
        out.neighbour};
  } else if (!in.isCurve && hasHandle(out)) {
    newIn = {node + (node - out.handle), in.neighbour};
  } else {
    // Along the line between the neighbours.
    const Point back = Unit(in.neighbour - out.neighbour);
    // Neighbours 6 and 3 away give handles of 2 and 1, or 2 on both sides for a symmetric node.
    const double length = GetPointDistance(in.neighbour, node) / 3;
    const double lengthOut =
        kind == JOV_VektPoint::kSymmetric ? length : GetPointDistance(out.neighbour, node) / 3;
    newIn = {node + back * length, in.neighbour};
    newOut = {node - back * lengthOut, out.neighbour};
  }

  const auto applyIn = [&] {
    if (!newIn.near) return;
    if (in.isCurve)
      m_vNodes[ends.incoming - 1].SetPosition(*newIn.near);
    else
      m_vNodes.insert(m_vNodes.begin() + ends.incoming, {Control(newIn.far), Control(*newIn.near)});
  };
  const auto applyOut = [&] {
    if (!newOut.near) return;
    if (out.isCurve)
      m_vNodes[ends.outgoing + 1].SetPosition(*newOut.near);
    else
      m_vNodes.insert(m_vNodes.begin() + ends.outgoing + 1,
                      {Control(*newOut.near), Control(newOut.far)});
  };
  // The later place first, so that the other one's index still holds.
  if (ends.outgoing < ends.incoming) {
    // At the joint of a closed path the incoming side is at the end of the row, so inserting there
    // leaves index 0 in place.
    applyIn();
    applyOut();
  } else {
    applyOut();
    applyIn();
  }
  OnChanged();
  return true;
}

bool JOV_VektPath::DeleteNode(size_t index) {
  if (!IsOnCurve(index) || CountOnCurveNodes() < 2) return false;
  BeforeEdit();
  if (m_bClosed && (index == 0 || index + 1 == m_vNodes.size())) {
    // The path starts at its next node instead, so that this one has both its neighbours.
    size_t next = 1;
    while (IsControl(next)) ++next;
    // For A B C A this gives 2. The row becomes B C A, then B C A B, and index 2 is A with a
    // neighbour on either side.
    index = m_vNodes.size() - 1 - next;
    m_vNodes.erase(m_vNodes.begin());
    std::rotate(m_vNodes.begin(), m_vNodes.begin() + (next - 1), m_vNodes.end());
    m_vNodes.push_back(JOV_VektPoint(m_vNodes.front()));
  }
  // Two curves keep their outer handles, a curve beside a line or an end goes with both of its own.
  const bool curveIn = index > 0 && IsControl(index - 1), curveOut = IsControl(index + 1);
  // Both curves must have all four of their nodes, since the reads below go three places each way.
  if (curveIn && curveOut && index > 2 && index + 3 < m_vNodes.size()) {
    const auto at = [node = m_vNodes.begin() + index](int way) { return node[way].Position(); };
    const JOV_BezierCurve joined =
        JoinCurves({at(-3), at(-2), at(-1), at(0)}, {at(0), at(1), at(2), at(3)});
    m_vNodes[index - 2].SetPosition(joined.control1);
    m_vNodes[index + 2].SetPosition(joined.control2);
  }
  // Between two curves P a b N c d Q becomes P a d Q. With a line after the node, P a b N Q
  // becomes P Q. The minimum keeps the range inside the row.
  const size_t before = !curveIn ? 0 : curveOut ? 1 : std::min<size_t>(index, 2);
  const size_t after = !curveOut ? 0
                       : curveIn ? 1
                                 : std::min(m_vNodes.size() - 1 - index, size_t{2});
  m_vNodes.erase(m_vNodes.begin() + (index - before), m_vNodes.begin() + (index + 1 + after));
  OnChanged();
  return true;
}

std::optional<size_t> JOV_VektPath::InsertNodeOnSegment(size_t startIndex, Point near) {
  if (!IsOnCurve(startIndex) || startIndex + 1 >= m_vNodes.size()) return std::nullopt;
  const auto start = m_vNodes.begin() + startIndex;
  if (IsOnCurve(startIndex + 1)) {
    BeforeEdit();
    Point foot;
    // The foot of the perpendicular, held within the line, so the new node lies on the outline
    // even when the point asked for doesn't.
    GetPointSegmentDistance(near, start[0].Position(), start[1].Position(), &foot);
    m_vNodes.insert(start + 1, JOV_VektPoint(foot.x, foot.y));
    OnChanged();
    return startIndex + 1;
  }
  if (startIndex + 3 >= m_vNodes.size()) return std::nullopt;
  BeforeEdit();
  const JOV_BezierCurve curve{start[0].Position(), start[1].Position(), start[2].Position(),
                              start[3].Position()};
  // The halves trace the old curve exactly. S a b E becomes S a' x N y b' E: the outer handles are
  // rewritten in place, three nodes go in between them, and N is at startIndex + 3.
  const auto [first, second] = curve.Split(curve.GetNearestPoint(near).t);
  start[1].SetPosition(first.control1);
  start[2].SetPosition(second.control2);
  m_vNodes.insert(start + 2, {Control(first.control2), JOV_VektPoint(first.end.x, first.end.y),
                              Control(second.control1)});
  OnChanged();
  return startIndex + 3;
}

bool JOV_VektPath::RemoveLastSegment() {
  const size_t size = m_vNodes.size();
  if (size < 2) return false;
  const bool isCurve = IsControl(size - 2);
  // A curve needs its start and both control points; a row that ends otherwise is refused rather
  // than cut in the middle. After either cut at least one node is left.
  if (isCurve && (size < 4 || !IsControl(size - 3))) return false;
  BeforeEdit();
  m_vNodes.resize(size - (isCurve ? 3 : 1));
  m_bClosed = false;
  OnChanged();
  return true;
}

void JOV_VektPath::MoveHandleMirrored(size_t index, Point to) {
  if (!IsControl(index)) return;
  BeforeEdit();
  m_vNodes[index].SetPosition(to);
  OnChanged();

  // A control point right after an on-curve node leads out of it; otherwise the node is looked for
  // behind it.
  const bool isOutgoing = index > 0 && IsOnCurve(index - 1);
  const size_t anchor = isOutgoing ? index - 1 : index + 1;
  if (!IsOnCurve(anchor)) return;
  const Ends ends = GetEnds(anchor);
  // The first node of an open path has nothing before it, and the step back would wrap.
  if (isOutgoing && ends.incoming == 0) return;
  const size_t opposite = isOutgoing ? ends.incoming - 1 : ends.outgoing + 1;
  if (!IsControl(opposite)) return;

  // With the node at (0,0), the handle moved to (3,4) and the opposite one 10 long, symmetric puts
  // that one at (-3,-4) and smooth at (-6,-8). A handle dropped onto its node gives no direction,
  // so a smooth node then leaves the other alone.
  const Point node = m_vNodes[anchor].Position(), away = node - to;
  JOV_VektPoint& handle = m_vNodes[opposite];
  if (m_vNodes[anchor].m_nKind == JOV_VektPoint::kSymmetric)
    handle.SetPosition(node + away);
  else if (m_vNodes[anchor].m_nKind == JOV_VektPoint::kSmooth && Length(away) > kSamePoint)
    handle.SetPosition(node + Unit(away) * GetPointDistance(node, handle.Position()));
}

/*
 * Finds, selects, moves and deletes the nodes and curve handles of the shapes under the page's
 * selection. The selection has no list of its own: it is the m_bSelected flag on the nodes, which
 * VisitSelected collects afresh from the shapes of GetShapes. A curve takes four entries in a
 * path, a node, two control points and a node, so a node's handles are its neighbours. A closed
 * path has its first node again at the end, and this seam is treated as one node. Edits call
 * ApplyStyles first, so that they work on a shape's own paths.
 */
#include "editing/tools/nodes/node_selection.h"

#include <ranges>
#include <set>

#include "document/objects/artwork.h"
#include "document/pages/page.h"
#include "document/paths/path_polygons.h"
#include "geometry/plane.h"

using Point = JOV_Point<double>;

namespace {

constexpr double kNodeReach = 4, kSegmentReach = 3;  // pixels

// False for an index past the end as well. Callers rely on this: index - 1 wraps round to a huge
// number at node 0, and is refused here.
bool IsControl(const JOV_VektPath& path, size_t index) {
  return index < path.GetNodeCount() && path.GetNodes()[index].IsControlPoint();
}

bool IsSeam(const JOV_VektPath& path, size_t index) {
  return path.IsClosed() && (index == 0 || index + 1 == path.GetNodeCount());
}

/// The handle on the other side of a node, where there is a curve.
std::optional<size_t> FindOtherHandle(const JOV_VektPath& path, size_t node, size_t handle) {
  // Handles lie on both sides of their node: for node 3 and handle 4, the other is 2 * 3 - 4 = 2.
  // At the seam of a closed path with 7 entries, handle 1 pairs with 5. At node 0 of an open path
  // the subtraction wraps, and IsControl refuses the result.
  const bool isNext = handle > node;
  const size_t other = !IsSeam(path, node) ? 2 * node - handle
                       : isNext            ? path.GetNodeCount() - 2
                                           : 1;
  return IsControl(path, other) ? std::optional(other) : std::nullopt;
}

/// The same, where the outline is smooth.
std::optional<size_t> FindHandleInLine(const JOV_VektPath& path, size_t node, size_t handle) {
  constexpr double kInLine = 0.999;  // the cosine of a turn that nobody sees
  const std::optional<size_t> other = FindOtherHandle(path, node, handle);
  if (!other) return {};
  const auto getWay = [&](size_t from, size_t to) {
    return Unit(path.GetNodes()[to].Position() - path.GetNodes()[from].Position());
  };
  // Both ways run in the same direction, through the node, so a straight passage has a cosine of
  // 1. The limit of 0.999 lets a turn of about 2.5 degrees pass.
  return Dot(getWay(*other, node), getWay(node, handle)) < kInLine ? std::nullopt : other;
}

void HitTestPath(JOV_VektPath& path, Point point, double reach, std::optional<NODE_HIT>& best) {
  const auto tryNode = [&](NODE_HIT::Kind kind, size_t index) {
    const JOV_VektPoint& node = path.GetNodes()[index];
    const double distance = GetPointDistance(node.Position(), point);
    // A handle has to be more than a pixel nearer than the best so far: against a node at 1.5
    // pixels it must lie within 0.5.
    const double lead = kind == NODE_HIT::kHandle ? reach / kNodeReach : 0;  // a pixel
    if (node.m_bVisible && distance < (best ? best->distance - lead : reach))
      best = NODE_HIT{kind, nullptr, &path, index, distance};
  };
  // Nodes first: a handle that lies on its node, but for a rounding, doesn't hide it.
  for (size_t i = 0; i < path.GetNodeCount(); ++i)
    if (!IsControl(path, i)) tryNode(NODE_HIT::kNode, i);
  path.VisitSegments([&](const JOV_VektPath::Segment& segment) {
    // Handles can be hit only on curves with a selected end.
    if (!segment.IsCurve() || !(JOV_VektNodeSelection::IsSelected(path, segment.startIndex) ||
                                JOV_VektNodeSelection::IsSelected(path, segment.endIndex)))
      return;
    tryNode(NODE_HIT::kHandle, segment.startIndex + 1);
    tryNode(NODE_HIT::kHandle, segment.startIndex + 2);
  });
}

bool IsAround(const JOV_Rect<double>& box, Point point, double reach) {
  return Grown(box, reach).Touches(BoxBetween(point, point));
}

std::optional<NODE_HIT> HitTestShape(JOV_VektObject& shape, Point point, double zoom) {
  // HitTestNodes knows paths but no objects, so the owner is filled in here.
  std::optional<NODE_HIT> hit = HitTestNodes(shape.GetPathList(), point, zoom);
  if (hit) hit->object = &shape;
  return hit;
}

bool IsNodeShape(const JOV_VektObject& object) {
  return object.GetKind() == JOV_VektObject::kShape && object.IsVisible() && !object.IsLocked();
}

std::optional<NODE_HIT> HitTestTopmost(JOV_VektObject& object, Point point, double zoom) {
  // Grown by the larger of the two reaches, so that no segment near the edge is missed.
  if (object.IsHiddenWithChildren() || !IsAround(object.GetControlBox(), point, kNodeReach / zoom))
    return {};
  if (IsNodeShape(object)) return HitTestShape(object, point, zoom);
  // From the last child to the first, ending at the first hit, however much nearer a lower object
  // may be.
  for (const auto& child : object.GetChildren() | std::views::reverse)
    if (auto hit = HitTestTopmost(*child, point, zoom)) return hit;
  return {};
}

}  // namespace

std::optional<NODE_HIT> HitTestNodes(const JOV_VektPathList& paths, Point point, double zoom) {
  std::optional<NODE_HIT> best;
  for (const auto& path : paths.GetPaths())
    if (IsAround(path->GetNodeBounds(), point, kNodeReach / zoom))
      HitTestPath(*path, point, kNodeReach / zoom, best);
  // A node or handle within its 4 pixels wins over a segment, even one right under the point.
  // Reaches are divided by the zoom to get document units: at a zoom of 2 they are 2 units for
  // nodes and 1.5 for segments.
  if (best) return best;
  const auto segment = paths.FindNearestSegment(point, paths.kEverything, kSegmentReach / zoom);
  if (!segment) return {};
  return NODE_HIT{NODE_HIT::kSegment, nullptr, segment->path, segment->startIndex,
                  segment->distance};
}

void CollectNodeShapes(JOV_VektObject& object, std::vector<JOV_VektObject*>& shapes) {
  // A locked object is left out, yet its children are still visited; only IsHiddenWithChildren
  // ends the walk.
  if (IsNodeShape(object)) shapes.push_back(&object);
  if (object.IsHiddenWithChildren()) return;
  for (const auto& child : object.GetChildren()) CollectNodeShapes(*child, shapes);
}

std::vector<JOV_VektObject*> JOV_VektNodeSelection::GetShapes() const {
  std::vector<JOV_VektObject*> shapes;
  for (JOV_VektObject* object : m_Page.GetSelection().GetObjectsInTreeOrder())
    CollectNodeShapes(*object, shapes);
  // HitTest goes through the list backwards, so shapes moved to the front here are tried last and
  // lose a tie. The partition is stable to keep the tree order within both groups.
  std::ranges::stable_partition(
      shapes, [](const auto* shape) { return OnlyServes(*shape) || IsInClipFrame(*shape); });
  return shapes;
}

std::optional<NODE_HIT> JOV_VektNodeSelection::HitTest(Point point, double zoom) const {
  // Nodes and handles sort before segments, and then the nearer before the farther.
  const auto rank = [](const NODE_HIT& hit) {
    return std::pair(hit.kind == NODE_HIT::kSegment, hit.distance);
  };
  std::vector<NODE_HIT> hits;  // the topmost first
  for (JOV_VektObject* shape : GetShapes() | std::views::reverse)
    if (const auto hit = HitTestShape(*shape, point, zoom)) hits.push_back(*hit);
  if (hits.empty()) return HitTestTopmost(m_Page.GetRoot(), point, zoom);
  // Colours that were traced in layers have the same nodes where they meet.
  const auto [isSegment, distance] = rank(*std::ranges::min_element(hits, {}, rank));
  // Keeps what is within a pixel of the best: with a node at 1 pixel, nodes up to 2 pixels stay
  // and all segments go.
  std::erase_if(hits, [&](const NODE_HIT& hit) {
    return rank(hit) > std::pair(isSegment, distance + 1 / zoom);
  });
  // Among those left, a handle or something already selected is preferred. max_element returns the
  // first of equals, which is the topmost.
  return *std::ranges::max_element(hits, {}, [](const NODE_HIT& hit) {
    return hit.kind == NODE_HIT::kHandle || IsSelected(*hit.path, hit.index);
  });
}

bool JOV_VektNodeSelection::IsSelected(const JOV_VektPath& path, size_t index) {
  // Either end of the seam may carry the flag, so both are asked.
  const auto& nodes = path.GetNodes();
  return IsSeam(path, index) ? nodes.front().m_bSelected || nodes.back().m_bSelected
                             : nodes[index].m_bSelected;
}

void JOV_VektNodeSelection::Select(JOV_VektPath& path, size_t index, bool bSelected) {
  // The seam's flag is kept on the last entry alone. Clearing the first one too makes sure that
  // deselecting leaves no flag behind, as IsSelected accepts either.
  if (IsSeam(path, index)) {
    path.SelectNode(0, false);
    index = path.GetNodeCount() - 1;
  }
  path.SelectNode(index, bSelected);
}

void JOV_VektNodeSelection::ClearNodesOf(JOV_VektObject& object) {
  object.VisitLeaves([](const JOV_VektObject& leaf) {
    for (const JOV_VektPathList* paths : {&leaf.GetOwnPaths(), &leaf.GetPathList()})
      for (const auto& path : paths->GetPaths())
        for (size_t i = 0; i < path->GetNodeCount(); ++i) path->SelectNode(i, false);
  });
}

void JOV_VektNodeSelection::Clear() {
  for (JOV_VektObject* object : m_Page.GetSelection().GetObjects()) ClearNodesOf(*object);
}

void JOV_VektNodeSelection::DropHandle() {
  // Takes the flag from control points only, so the nodes stay selected.
  for (const JOV_VektObject* shape : GetShapes())
    for (const auto& path : shape->GetPathList().GetPaths())
      for (size_t i = 0; i < path->GetNodeCount(); ++i)
        if (IsControl(*path, i)) path->SelectNode(i, false);
}

void JOV_VektNodeSelection::SelectNodesInRect(const JOV_Rect<double>& rect) {
  // Adds to what is selected. If both ends of a seam are collected, Select turns them into the
  // same entry.
  for (const JOV_VektObject* shape : GetShapes())
    for (const JOV_VektNodeRef node :
         shape->GetPathList().CollectNodesInRect(rect, JOV_VektPathList::kSkipControls))
      Select(*node.path, node.index, true);
}

// A closed path's two ends are both visited.
template <class Visit>
void JOV_VektNodeSelection::VisitSelected(Visit&& visit) const {
  for (JOV_VektObject* shape : GetShapes())
    for (const auto& path : shape->GetPathList().GetPaths())
      for (size_t i = 0; i < path->GetNodeCount(); ++i)
        if (!IsControl(*path, i) && IsSelected(*path, i)) visit(*shape, *path, i);
}

std::optional<JOV_VektNodeRef> JOV_VektNodeSelection::FindPickedHandle() const {
  // A handle counts as picked when it is visible and flagged and its node is selected. If there
  // are several, the last one visited is returned. A seam is visited at both ends, which brings up
  // the handles on both of its sides.
  std::optional<JOV_VektNodeRef> picked;
  VisitSelected([&picked](auto&, JOV_VektPath& path, size_t index) {
    for (const size_t i : {index - 1, index + 1})
      if (IsControl(path, i) && path.GetNodes()[i].m_bSelected && path.GetNodes()[i].m_bVisible)
        picked = {&path, i};
  });
  return picked;
}

size_t JOV_VektNodeSelection::GetCount() const {
  size_t count = 0;
  // Leaves out entry 0 of a closed path, since its last entry is visited as well: a selected
  // square has 5 entries and counts 4 nodes.
  VisitSelected([&](auto&, const JOV_VektPath& path, size_t i) { count += i || !path.IsClosed(); });
  return count;
}

std::vector<Point> JOV_VektNodeSelection::GetPlaces() const {
  std::vector<Point> places;
  VisitSelected([&places](auto&, const JOV_VektPath& path, size_t i) {
    // A selected seam gives its place twice; selecting it twice in SelectNodesAt changes nothing.
    places.push_back(path.GetNodes()[i].Position());
  });
  return places;
}

bool JOV_VektNodeSelection::SelectNodesAt(JOV_VektObject& shape, const std::vector<Point>& places) {
  constexpr double kSamePlace = 2 * kRefitTolerance;
  const JOV_VektPathList& paths = shape.GetOwnPaths();
  bool isMet = false;
  for (const Point place : places) {
    const auto segment = paths.FindNearestSegment(place, paths.kEverything, kSamePlace);
    // The result tells whether the shape is met at one of the places at least, not whether a node
    // was selected: a place can count through HitTest without an outline near it.
    isMet |= segment || paths.HitTest(place, 0);
    if (!segment) continue;
    std::optional<size_t> node;
    // An existing node at the place is taken before a new one is inserted, or repeated calls would
    // pile up nodes there.
    for (const size_t end : {segment->startIndex, segment->endIndex})
      if (GetPointDistance(segment->path->GetNodes()[end].Position(), place) < kSamePlace)
        node = end;
    if (!node) node = segment->path->InsertNodeOnSegment(segment->startIndex, place);
    if (node) Select(*segment->path, *node, true);
  }
  return isMet;
}

void JOV_VektNodeSelection::ApplyStyles() {
  // Shapes are collected first and changed after the walk, so that ApplyStyle doesn't alter paths
  // that are still being visited.
  std::set<JOV_VektObject*> styled;
  std::set<std::tuple<double, double, bool>> marked;
  const auto describe = [](const JOV_VektPoint& node) {
    // Indices and pointers may not outlast ApplyStyle, so nodes are recognised by their exact
    // coordinates. The flag tells a handle from a node that it lies on.
    return std::tuple(node.m_dX, node.m_dY, node.IsControlPoint());
  };
  VisitSelected([&](JOV_VektObject& shape, const JOV_VektPath& path, size_t index) {
    if (shape.GetAppearance().style == ObjectStyle::kNormal) return;
    styled.insert(&shape);
    // The neighbours are included to keep a picked handle selected.
    for (const size_t i : {index - 1, index, index + 1})
      if (i < path.GetNodeCount() && path.GetNodes()[i].m_bSelected)
        marked.insert(describe(path.GetNodes()[i]));
  });
  for (JOV_VektObject* shape : styled) {
    shape->ApplyStyle();
    for (const auto& path : shape->GetOwnPaths().GetPaths())
      for (size_t i = 0; i < path->GetNodeCount(); ++i)
        Select(*path, i, marked.contains(describe(path->GetNodes()[i])));
  }
}

void JOV_VektNodeSelection::MoveNodes(Point way) {
  ApplyStyles();
  // A picked handle moves alone, while its node stays. The node's kind is fitted first, so that
  // the mirroring starts from how the handles really lie.
  if (const auto handle = FindPickedHandle()) {
    FitKindToHandles(*handle->path, handle->index);
    return handle->path->MoveHandleMirrored(
        handle->index, handle->path->GetNodes()[handle->index].Position() + way);
  }
  VisitSelected([way](auto&, JOV_VektPath& path, size_t index) {
    std::vector<JOV_VektPoint>& nodes = path.EditNodes();
    // A node takes its own handles along. The two control points of a curve belong to different
    // nodes, so none is moved twice when both ends are selected.
    for (const size_t i : {index - 1, index, index + 1})
      if (i == index || IsControl(path, i)) nodes[i].SetPosition(nodes[i].Position() + way);
  });
}

void JOV_VektNodeSelection::BreakNodes() {
  ApplyStyles();
  VisitSelected([](auto&, JOV_VektPath& path, size_t index) { path.ResetNodeKind(index); });
}

void JOV_VektNodeSelection::DeleteNodes() {
  ApplyStyles();
  // A set, because VisitSelected reports a path once for each selected node. Deleting during that
  // walk would shift the indices under it.
  std::set<std::pair<JOV_VektObject*, JOV_VektPath*>> touched;
  VisitSelected(
      [&](JOV_VektObject& shape, JOV_VektPath& path, size_t) { touched.emplace(&shape, &path); });
  std::vector<JOV_VektObject*> emptied;
  for (const auto& [shape, path] : touched) {
    // From the back, so that those to come keep their places; a closed path's seam last.
    for (size_t i = path->GetNodeCount() - (path->IsClosed() ? 1 : 0); i-- > 0;) {
      // The count is read again each time because the path shrinks, and i may lie past its end.
      // For a closed path the loop leaves out the last entry; the seam comes up at 0, where
      // IsSelected sees the flag of both ends.
      if (i >= path->GetNodeCount() || IsControl(*path, i) || !IsSelected(*path, i)) continue;
      path->DeleteNode(i);
    }
    if (path->CountOnCurveNodes() < 2) shape->GetOwnPaths().RemovePath(path);
    if (shape->GetOwnPaths().IsEmpty()) emptied.push_back(shape);
  }
  // Objects go after the loop, since touched still points to them.
  m_Page.DeleteObjects(emptied);
}

void FitKindToHandles(JOV_VektPath& path, size_t handle) {
  // The handle must be a control point that has an anchor, as the result is used unchecked.
  const size_t node = *path.GetAnchor(handle);
  const JOV_VektPoint::Kind kind = path.GetNodes()[node].m_nKind;
  // Nothing to fit for a kind below kSmooth, or where the node has no second handle.
  if (kind < JOV_VektPoint::kSmooth || !FindOtherHandle(path, node, handle)) return;
  const auto getLength = [&](size_t at) {
    return GetPointDistance(path.GetNodes()[node].Position(), path.GetNodes()[at].Position());
  };
  // Handles out of line reset the kind. In line, lengths that differ by more than a hundredth make
  // the node kSmooth: 100 against 98 does, 100 against 99.5 leaves the kind as it is.
  const std::optional<size_t> other = FindHandleInLine(path, node, handle);
  if (!other)
    path.ResetNodeKind(node);
  else if (std::abs(getLength(handle) - getLength(*other)) > 0.01 * getLength(handle))
    path.SetNodeType(node, JOV_VektPoint::kSmooth);
}

SegmentDrag::SegmentDrag(const JOV_VektPath& path, size_t start, Point point, bool bKeepSmooth)
    : m_nStart(start) {
  path.VisitSegments([&](const JOV_VektPath::Segment& segment) {
    if (segment.startIndex == start && segment.IsCurve()) m_Curve = segment.GetCurve();
  });
  // A straight segment leaves m_Curve empty, and DragSegment must not be called then.
  if (!m_Curve) return;
  // At its very ends no handle could make it follow.
  m_fPlace = std::clamp(m_Curve->GetNearestPoint(point).t, 0.02, 0.98);
  if (!bKeepSmooth) return;
  // Noted once at the start, before the drag moves the handles.
  m_Before = FindHandleInLine(path, start, start + 1);
  m_After = FindHandleInLine(path, start + 3, start + 2);
}

void SegmentDrag::DragSegment(JOV_VektPath& path, Point way) const {
  const double t = m_fPlace, rest = 1 - t;
  // The share of the second handle: 0 up to a sixth of the curve, 0.5 in the middle, and 1 from
  // five sixths on. A grab near one end thus moves only the handle there.
  const auto ease = [](double from) { return std::pow(std::max(0.0, 3 * from - 0.5), 3) / 2; };
  const double weight = t <= 0.5 ? ease(t) : 1 - ease(rest);
  const auto move = [&path](size_t handle, size_t node, Point to, std::optional<size_t> beyond) {
    const auto at = [&path](size_t index) { return path.GetNodes()[index].Position(); };
    // A handle without a share stays put, and its node keeps its kind.
    if (at(handle) == to) return;
    if (path.GetNodes()[node].m_nKind == JOV_VektPoint::kCorner) path.ResetNodeKind(node);
    path.MoveHandleMirrored(handle, to);
    // At a cusp that was smooth before the drag, the handle beyond is turned to stay in line and
    // keeps its length. With the node at (0, 0), the handle at (3, 4) and a length of 10 beyond,
    // it goes to (-6, -8). A handle on its node gives no direction, hence the last test.
    if (beyond && path.GetNodes()[node].m_nKind == JOV_VektPoint::kCusp && at(node) != to)
      path.MoveHandleMirrored(
          *beyond, at(node) + Unit(at(node) - to) * GetPointDistance(at(node), at(*beyond)));
  };
  // The way counts from the start of the drag, as it is added to the original curve. A handle's
  // shift reaches the curve at t by its Bézier weight, so it is divided by that: at 0.5 both
  // weights are 0.375, both handles move by 4/3 of the way, and the grabbed point moves by exactly
  // the way.
  move(m_nStart + 1, m_nStart, m_Curve->control1 + way * ((1 - weight) / (3 * t * rest * rest)),
       m_Before);
  move(m_nStart + 2, m_nStart + 3, m_Curve->control2 + way * (weight / (3 * t * t * rest)),
       m_After);
}

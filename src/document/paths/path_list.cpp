/*
 * Owns a list of paths and builds new ones point by point. The drawing calls fill m_pCurrentPath
 * until EndPath closes it as asked and passes it to AddPath, which stores it and links it back to
 * the list; AddRect and the other shapes go the same way. BeforeEdit and OnPathChanged report
 * changes to the owner, if there is one. The latter also drops the classification and the cached
 * bounds, which are worked out again at the next request.
 */
#include "document/paths/path_list.h"

#include <algorithm>

namespace {

/// How far the control points of a quarter circle lie from its ends, as a part of the radius.
constexpr double kQuarterCircle = 0.5522847498;

/// From the left edge over the top, in four quarters.
void AddEllipseTo(JOV_VektPath& path, const JOV_Rect<double>& rect) {
  const auto [left, top, right, bottom] = rect;
  const auto [cx, cy] = rect.Center();
  // For a rectangle 200 wide the radius is 100 and kx about 55.2.
  const double kx = kQuarterCircle * (cx - left), ky = kQuarterCircle * (cy - top);
  path.MoveTo(left, cy);
  path.CurveTo(left, cy - ky, cx - kx, top, cx, top);
  path.CurveTo(cx + kx, top, right, cy - ky, right, cy);
  path.CurveTo(right, cy + ky, cx + kx, bottom, cx, bottom);
  path.CurveTo(cx - kx, bottom, left, cy + ky, left, cy);
}

}  // namespace

void JOV_VektPathList::BeforeEdit() {
  if (m_pOwner) m_pOwner->BeforePathsEdited();
}

void JOV_VektPathList::OnPathChanged() {
  // Reset before the owner is told, so that an owner asking for the bounds during that call gets
  // new ones.
  m_bClassified = false;
  m_bBoundsValid = false;
  if (m_pOwner) m_pOwner->OnPathsChanged();
}

JOV_VektPath* JOV_VektPathList::GetPath(size_t index) const {
  return index < m_vPaths.size() ? m_vPaths[index].get() : nullptr;
}

size_t JOV_VektPathList::TotalNodeCount() const {
  size_t count = 0;
  for (const auto& path : m_vPaths) count += path->GetNodeCount();
  return count;
}

JOV_VektPath* JOV_VektPathList::AddPath(std::unique_ptr<JOV_VektPath> path) {
  if (!path) return nullptr;
  BeforeEdit();
  auto& nodes = path->EditNodes();
  // Control points before the first real node belong to no segment. A path of nothing else ends up
  // empty but is still added.
  nodes.erase(nodes.begin(), std::ranges::find(nodes, false, &JOV_VektPoint::IsControlPoint));
  path->BakePositions();
  path->m_pList.pointer = this;
  m_vPaths.push_back(std::move(path));
  OnPathChanged();
  // Stays valid while the list grows, because the vector moves only the owning pointers, not the
  // paths.
  return m_vPaths.back().get();
}

std::unique_ptr<JOV_VektPath> JOV_VektPathList::TakePath(const JOV_VektPath* path) {
  const auto at = std::ranges::find(m_vPaths, path, &std::unique_ptr<JOV_VektPath>::get);
  if (at == m_vPaths.end()) return nullptr;
  if (path == m_pDrawnPath) m_pDrawnPath = nullptr;
  // Moved out before the erase, which would otherwise destroy the path.
  std::unique_ptr<JOV_VektPath> taken = std::move(*at);
  taken->m_pList.pointer = nullptr;
  m_vPaths.erase(at);
  OnPathChanged();
  return taken;
}

void JOV_VektPathList::Clear() {
  m_pCurrentPath.reset();
  m_pDrawnPath = nullptr;
  m_vPaths.clear();
  OnPathChanged();
}

void JOV_VektPathList::CopyFrom(const JOV_VektPathList& other) {
  // Copying onto itself would clear the source first.
  if (&other == this) return;
  m_pCurrentPath.reset();
  m_pDrawnPath = nullptr;
  m_vPaths.clear();
  m_vPaths.reserve(other.m_vPaths.size());
  for (const auto& path : other.m_vPaths) {
    m_vPaths.push_back(std::make_unique<JOV_VektPath>(*path));
    m_vPaths.back()->m_pList.pointer = this;
  }
  OnPathChanged();
  // OnPathChanged has just reset this flag, so it has to be set last.
  m_bClassified = other.m_bClassified;
}

void JOV_VektPathList::AppendCopies(const JOV_VektPathList& other) {
  // Counted beforehand so that a list appended to itself comes to an end: 3 paths become 6. An
  // index is used because adding may move the vector's storage.
  const size_t count = other.m_vPaths.size();
  for (size_t i = 0; i < count; ++i) AddPath(std::make_unique<JOV_VektPath>(*other.m_vPaths[i]));
}

void JOV_VektPathList::BeginPathFromPoint(const JOV_VektPoint& node, End previous) {
  const JOV_VektPoint first = node;  // it may be one of the path that ends
  EndPath(previous);
  m_pCurrentPath = std::make_unique<JOV_VektPath>();
  m_pCurrentPath->AddNode(first);
}

void JOV_VektPathList::LineTo(double x, double y) { AddNode({x, y}); }

void JOV_VektPathList::CurveTo(double x1, double y1, double x2, double y2, double x3, double y3) {
  // Ignored when no path is started, since a curve needs a point to leave from; LineTo starts a
  // path instead.
  if (m_pCurrentPath) m_pCurrentPath->CurveTo(x1, y1, x2, y2, x3, y3);
}

void JOV_VektPathList::CurveToNodes(const JOV_VektPoint& control1, const JOV_VektPoint& control2,
                                    const JOV_VektPoint& end) {
  if (m_pCurrentPath) m_pCurrentPath->CurveToNodes(control1, control2, end);
}

void JOV_VektPathList::QuadTo(double cx, double cy, double x, double y) {
  if (m_pCurrentPath) m_pCurrentPath->QuadTo(cx, cy, x, y);
}

void JOV_VektPathList::AddNode(const JOV_VektPoint& node) {
  if (!m_pCurrentPath) m_pCurrentPath = std::make_unique<JOV_VektPath>();
  m_pCurrentPath->AddNode(node);
}

JOV_Point<double> JOV_VektPathList::GetCurrentPoint() const {
  if (!m_pCurrentPath || m_pCurrentPath->IsEmpty()) return {};
  return m_pCurrentPath->GetNodes().back().Position();
}

JOV_VektPath* JOV_VektPathList::EndPath(End end) {
  if (!m_pCurrentPath) return nullptr;
  if (end == kClosed) m_pCurrentPath->Close();
  if (end == kClosedIfEndsMeet) m_pCurrentPath->CloseIfEndsMeet();
  // The move leaves m_pCurrentPath null, so the next LineTo starts a new path.
  return AddPath(std::move(m_pCurrentPath));
}

JOV_VektPath* JOV_VektPathList::AddRect(const JOV_Rect<double>& rect) {
  MoveTo(rect.left, rect.top);
  LineTo(rect.right, rect.top);
  LineTo(rect.right, rect.bottom);
  LineTo(rect.left, rect.bottom);
  return EndPath(kClosed);
}

JOV_VektPath* JOV_VektPathList::AddRoundedRect(const JOV_Rect<double>& rect, double radius) {
  const auto [left, top, right, bottom] = rect;
  // Each axis is limited on its own: radius 30 in a rectangle of 100 by 20 gives rx 30 and ry 10,
  // so the corners become elliptical.
  const double rx = std::min(rect.Width() / 2, radius), ry = std::min(rect.Height() / 2, radius);
  // From a corner of the rectangle to the control points beside it.
  const double cx = rx - kQuarterCircle * rx, cy = ry - kQuarterCircle * ry;
  MoveTo(left, top + ry);
  CurveTo(left, top + cy, left + cx, top, left + rx, top);
  LineTo(right - rx, top);
  CurveTo(right - cx, top, right, top + cy, right, top + ry);
  LineTo(right, bottom - ry);
  CurveTo(right, bottom - cy, right - cx, bottom, right - rx, bottom);
  LineTo(left + rx, bottom);
  CurveTo(left + cx, bottom, left, bottom - cy, left, bottom - ry);
  // The left side has no LineTo of its own; closing the path supplies it.
  return EndPath(kClosed);
}

JOV_VektPath* JOV_VektPathList::AddCircle(const JOV_Rect<double>& rect) {
  const double radius = rect.Width() / 2, cy = rect.Center().y;
  EndPath(kClosedIfEndsMeet);
  m_pCurrentPath = std::make_unique<JOV_VektPath>();
  // The width alone sets the size: a rectangle 20 wide that reaches from 0 to 40 in height gives a
  // circle from 10 to 30.
  AddEllipseTo(*m_pCurrentPath, {rect.left, cy - radius, rect.right, cy + radius});
  return EndPath(kClosed);
}

JOV_VektPath* JOV_VektPathList::AddOval(const JOV_Rect<double>& rect) {
  EndPath(kClosed);
  m_pCurrentPath = std::make_unique<JOV_VektPath>();
  AddEllipseTo(*m_pCurrentPath, rect);
  return EndPath(kClosed);
}

void JOV_VektPathList::UpdateBounds() const {
  if (m_bBoundsValid) return;
  m_bBoundsValid = true;
  m_rcNodeBounds = m_rcCurveBounds = {};
  for (const auto& path : m_vPaths) {
    m_rcNodeBounds = Unite(m_rcNodeBounds, path->GetNodeBounds());
    m_rcCurveBounds = Unite(m_rcCurveBounds, path->GetCurveBounds());
  }
}

// The reference is to the cached member, so its values change when the bounds are worked out
// again.
const JOV_Rect<double>& JOV_VektPathList::GetNodeBounds() const {
  UpdateBounds();
  return m_rcNodeBounds;
}

const JOV_Rect<double>& JOV_VektPathList::GetCurveBounds() const {
  UpdateBounds();
  return m_rcCurveBounds;
}

void JOV_VektPathList::ApplyTransform(const Matrix3x3& matrix) {
  for (const auto& path : m_vPaths) path->ApplyTransform(matrix);
}

void JOV_VektPathList::BakePositions() {
  for (const auto& path : m_vPaths) path->BakePositions();
}

void JOV_VektPathList::TransformAndBake(const Matrix3x3& matrix) {
  BeforeEdit();
  // Baked first so that the matrix acts on baked positions, and once more after it for its own
  // result.
  BakePositions();
  ApplyTransform(matrix);
  BakePositions();
  OnPathChanged();
}

void JOV_VektPathList::RemoveContainedPaths() {
  ClassifyPaths();
  // Has to come before the erase, after which the pointer would refer to a destroyed path.
  if (m_pDrawnPath && m_pDrawnPath->GetPlace() == JOV_VektPath::kInner) m_pDrawnPath = nullptr;
  if (std::erase_if(m_vPaths,
                    [](const auto& path) { return path->GetPlace() == JOV_VektPath::kInner; }))
    OnPathChanged();
}

void JOV_VektPathList::CloseAll() {
  for (const auto& path : m_vPaths) path->Close();
}

void JOV_VektPathList::CloseAllIfEndsMeet() {
  for (const auto& path : m_vPaths) path->CloseIfEndsMeet();
}

void JOV_VektPathList::ReverseAll() {
  for (const auto& path : m_vPaths) path->Reverse();
}

void JOV_VektPathList::SmoothAll() {
  // Each path reports its own change, and one that can't be fitted stays as it is.
  for (const auto& path : m_vPaths) path->Smooth();
}

void JOV_VektPathList::Flatten(double step, bool bSubdivideLines) {
  // The step is limited for each path alone, so a very long one may come out coarser than the
  // rest.
  for (const auto& path : m_vPaths) path->Flatten(step, bSubdivideLines);
}

void JOV_VektPathList::ClearNodeMarks() {
  for (const auto& path : m_vPaths) path->ClearNodeMarks();
}

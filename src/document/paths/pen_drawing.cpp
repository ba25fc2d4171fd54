/*
 * Draws one path of the list node by node. While m_bFollowing is set, the path ends in three
 * provisional nodes, two control points and an end, behind the active node. AddDrawnNode makes
 * that end the active node and appends the next three, MoveDrawnHandles moves them with the
 * pointer, and CommitDrawnNode settles the segment before them. Starting, resuming and suspending
 * all go through FinishDrawnPath, which cuts the provisional nodes off. m_pDrawnPath merely points
 * to a path that the list owns.
 */
#include "document/paths/path_list.h"
#include "geometry/plane.h"

// The pen tool's side of an outline: the path that it draws, one node after the other.

std::optional<JOV_VektNodeRef> JOV_VektPathList::GetActiveNode() const {
  if (!m_pDrawnPath || m_pDrawnPath->IsEmpty()) return std::nullopt;
  const size_t size = m_pDrawnPath->GetNodeCount();
  // With seven nodes, of which 4 to 6 follow the pointer, node 3 is active. When nothing follows,
  // it is the last node.
  return JOV_VektNodeRef{m_pDrawnPath, m_bFollowing && size > 3 ? size - 4 : size - 1};
}

JOV_VektPath* JOV_VektPathList::StartDrawing(double x, double y) {
  FinishDrawnPath(false);
  auto path = std::make_unique<JOV_VektPath>();
  path->AddNode({x, y, JOV_VektPoint::kOnCurve, JOV_VektPoint::kSymmetric});
  m_pDrawnPath = AddPath(std::move(path));
  return m_pDrawnPath;
}

bool JOV_VektPathList::ResumePath(JOV_VektNodeRef node) {
  FinishDrawnPath(false);
  if (!node.path || node.path->GetList() != this || node.path->IsClosed()) return false;
  // Counted only after FinishDrawnPath, which may just have shortened this very path.
  const size_t count = node.path->GetNodeCount();
  if (count == 0 || (node.index != 0 && node.index != count - 1)) return false;
  // Nodes are appended only at the back, so the end to go on from has to be the last one.
  if (node.index == 0) node.path->Reverse();
  m_pDrawnPath = node.path;
  return true;
}

void JOV_VektPathList::AddDrawnNode(double x, double y, bool bRestart) {
  const auto previous = GetActiveNode();
  if (!previous) return;
  auto& nodes = m_pDrawnPath->EditNodes();
  nodes[previous->index].m_bSelected = false;
  if (bRestart) {
    // Cutting off the provisional nodes makes the active node the last again, so that the code
    // below takes it up once more.
    nodes.resize(previous->index + 1);
    nodes.back().m_nKind = JOV_VektPoint::kCusp;
  }
  // Without a restart this is the end that followed the pointer, or the first node of a new path.
  // It stays where it is; x and y serve only the segment behind it.
  JOV_VektPoint& active = nodes.back();
  active.m_bSelected = true;
  JOV_Point<double> handle{x, y};
  // A symmetric node continues its incoming handle on the other side: for a node at (10, 10) with
  // its handle at (6, 10) the new one starts at (14, 10). Otherwise the handle starts at the given
  // point.
  if (active.m_nKind == JOV_VektPoint::kSymmetric && nodes.size() > 1 &&
      nodes[nodes.size() - 2].IsControlPoint())
    handle = active.Position() * 2 - nodes[nodes.size() - 2].Position();
  AppendFollowingSegment({handle, {x, y}, {x, y}});
}

// Needs a drawn path. The three points come in the order control, control, end, as SuspendDrawing
// hands them out.
void JOV_VektPathList::AppendFollowingSegment(const std::array<JOV_Point<double>, 3>& segment) {
  auto& nodes = m_pDrawnPath->EditNodes();
  const auto& [control1, control2, end] = segment;
  nodes.emplace_back(control1.x, control1.y, JOV_VektPoint::kControl);
  nodes.emplace_back(control2.x, control2.y, JOV_VektPoint::kControl);
  nodes.emplace_back(end.x, end.y, JOV_VektPoint::kOnCurve, JOV_VektPoint::kSymmetric);
  m_bFollowing = true;
}

void JOV_VektPathList::MoveDrawnHandles(double x, double y, bool bWithHandle) {
  if (!m_pDrawnPath || !m_bFollowing || m_pDrawnPath->GetNodeCount() < 4) return;
  auto& nodes = m_pDrawnPath->EditNodes();
  const size_t last = nodes.size() - 1;
  nodes[last].SetPosition(x, y);
  // The second control point lies on the end, so the segment arrives there without a handle of its
  // own.
  nodes[last - 1].SetPosition(x, y);
  // Node last - 2 is the control point that leaves the active node, which is last - 3.
  if (bWithHandle) m_pDrawnPath->MoveHandleMirrored(last - 2, {x, y});
}

void JOV_VektPathList::MoveActiveNode(double dx, double dy) {
  const auto active = GetActiveNode();
  if (!active) return;
  auto& nodes = m_pDrawnPath->EditNodes();
  const auto move = [&](JOV_VektPoint& node) {
    node.SetPosition(node.Position() + JOV_Point<double>{dx, dy});
  };
  const size_t index = active->index;
  move(nodes[index]);
  // The adjoining control points go along, so that the handles keep their direction and length.
  if (index > 0 && nodes[index - 1].IsControlPoint()) move(nodes[index - 1]);
  if (index + 1 < nodes.size() && nodes[index + 1].IsControlPoint()) move(nodes[index + 1]);
}

bool JOV_VektPathList::ApplyToCurrentPath(JOV_VektPoint::Kind kind) {
  const auto active = GetActiveNode();
  return active && m_pDrawnPath->SetNodeType(active->index, kind);
}

bool JOV_VektPathList::CommitDrawnNode(bool bKeepCurve, bool bAllowClose) {
  const auto active = GetActiveNode();
  if (!active || !m_bFollowing) return false;
  auto& nodes = m_pDrawnPath->EditNodes();
  const size_t size = nodes.size(), index = active->index;
  // Decided before the erase below changes the nodes. After the first click there are 1 + 3 = 4
  // nodes and the active one is the start itself, which would always be near; a first curve placed
  // behind it makes 7.
  const bool closes =
      bAllowClose && size > 6 && IsNear(nodes[0].Position(), nodes[index].Position(), 10);
  // A curve whose handles still lie on its ends is the line that it looks like.
  if (!bKeepCurve && index >= 3 && nodes[index - 1].IsControlPoint() &&
      nodes[index - 2].IsControlPoint() &&
      IsNear(nodes[index - 3].Position(), nodes[index - 2].Position(), 1) &&
      IsNear(nodes[index].Position(), nodes[index - 1].Position(), 1))
    nodes.erase(nodes.begin() + (index - 2), nodes.begin() + index);
  // After an erase, size and index are out of date. FinishDrawnPath finds the active node anew,
  // counting from the end.
  if (!closes) return false;

  // Kept because FinishDrawnPath clears m_pDrawnPath.
  JOV_VektPath* path = m_pDrawnPath;
  FinishDrawnPath(false);
  auto& closed = path->EditNodes();
  // The active node was only near the start. A closed path has its first and last node in one
  // place, so it is moved there before the flag is set.
  closed.back().PutOnto(closed.front());
  path->m_bClosed = true;
  return true;
}

void JOV_VektPathList::FinishDrawnPath(bool bClose) {
  const auto active = GetActiveNode();
  if (active) {
    auto& nodes = m_pDrawnPath->EditNodes();
    // Drops the provisional nodes; when none follow, the size stays the same. A path with only its
    // first node remains in the list.
    nodes.resize(active->index + 1);
    nodes.back().m_bSelected = false;
    if (bClose) m_pDrawnPath->Close();
  }
  m_pDrawnPath = nullptr;
  m_bFollowing = false;
}

std::optional<std::array<JOV_Point<double>, 3>> JOV_VektPathList::SuspendDrawing() {
  std::optional<std::array<JOV_Point<double>, 3>> segment;
  if (m_pDrawnPath && m_bFollowing && m_pDrawnPath->GetNodeCount() > 3) {
    const auto last = m_pDrawnPath->GetNodes().end();
    // Copied before FinishDrawnPath removes these three nodes.
    segment = {last[-3].Position(), last[-2].Position(), last[-1].Position()};
  }
  FinishDrawnPath(false);
  return segment;
}

bool JOV_VektPathList::ResumeDrawing(JOV_VektPath* path,
                                     const std::array<JOV_Point<double>, 3>& segment) {
  // Comes before the checks, so a path being drawn is finished even when the answer is false.
  FinishDrawnPath(false);
  if (!path || path->GetList() != this || path->IsClosed() || path->IsEmpty()) return false;
  m_pDrawnPath = path;
  // Has to precede the append, while the last node is still the one that becomes active.
  path->SelectNode(path->GetNodeCount() - 1, true);
  AppendFollowingSegment(segment);
  return true;
}

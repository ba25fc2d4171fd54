/*
 * Divides each source that has selected nodes into two new shapes. The nodes are looked up path by
 * path, and the stretches between them are dealt out to the two halves. The change is collected
 * for all sources first, so that a refusal at a later one discards the earlier splits too.
 */
#include "editing/operations/split_path.h"

#include <algorithm>

#include "document/operations/results.h"
#include "document/paths/path_polygons.h"

namespace {

enum SplitTexts { kTooManyNodes = 3129, kNoNodes = 3130 };

// Gives the indices in rising order. Control points don't count, and of two selected neighbours at
// the same place only the first does.
std::vector<size_t> FindSplitNodes(const JOV_VektPath& path) {
  const auto& nodes = path.GetNodes();
  std::vector<size_t> found;
  for (size_t i = 0; i < nodes.size(); ++i) {
    if (!nodes[i].m_bSelected || nodes[i].IsControlPoint()) continue;
    if (!found.empty() && found.back() + 1 == i && nodes[i - 1].Position() == nodes[i].Position())
      continue;
    found.push_back(i);
  }
  // The two ends of a closed path are one node.
  if (path.IsClosed() && !found.empty() && found.back() + 1 == nodes.size()) {
    // The last node stands for node 0, which must be listed once and first: in a closed path of 5
    // nodes, 2 and 4 become 0 and 2.
    found.pop_back();
    if (found.empty() || found[0] != 0) found.insert(found.begin(), 0);
  }
  return found;
}

// Both end nodes are included, so neighbouring parts each get a copy of the node where they part.
// A stretch from a node to itself gives nothing.
void AddPart(JOV_VektObject& shape, const JOV_VektPath& path, size_t first, size_t last) {
  if (first == last) return;
  auto part = std::make_unique<JOV_VektPath>();
  part->EditNodes().assign(path.GetNodes().begin() + first, path.GetNodes().begin() + last + 1);
  for (JOV_VektPoint& node : part->EditNodes()) node.m_bSelected = false;
  shape.GetOwnPaths().AddPath(std::move(part));
}

}  // namespace

OperationResult SplitPathObject(Sources sources) {
  ObjectChange change;
  for (const JOV_VektObject* source : sources) {
    const std::vector<const JOV_VektPath*> paths = GetOperandPaths(*source, false);
    if (std::ranges::all_of(paths, [](auto* path) { return FindSplitNodes(*path).empty(); }))
      continue;
    ObjectChange::Objects halves;
    for (const char* suffix : {" (Split 1)", " (Split 2)"}) {
      JOV_VektObject& half = *halves.emplace_back(MakeShapeLike(*source));
      half.SetName(source->GetName().Std() + suffix);
      if (source->GetRhinestoneSettings()) KeepAttachment(half, *source);
    }
    for (const JOV_VektPath* path : paths) {
      const std::vector<size_t> at = FindSplitNodes(*path);
      if (at.size() > 2) return OperationResult::Refuse(kTooManyNodes);
      // A path without split nodes stays whole in the first half.
      if (at.empty()) {
        AddCopy(halves[0]->GetOwnPaths(), *path);
        continue;
      }
      // With 10 nodes and splits at 3 and 7, the second half gets 3 to 7 and the first 0 to 3 and
      // 7 to 9. With a split at 3 only, the second half gets 3 to 9 and the last call adds
      // nothing.
      const size_t end = path->GetNodeCount() - 1, second = at.size() == 2 ? at[1] : end;
      AddPart(*halves[0], *path, 0, at[0]);
      AddPart(*halves[1], *path, at[0], second);
      AddPart(*halves[0], *path, second, end);
    }
    // An open path that is split only at its first node leaves the first half empty, unless
    // another path fills it.
    if (halves[0]->GetPathCount() == 0 || halves[1]->GetPathCount() == 0)
      return OperationResult::Refuse(kNoNodes);
    change.Replace(*source, std::move(halves));
  }
  return change.IsEmpty() ? OperationResult::Refuse(kNoNodes) : std::move(change);
}

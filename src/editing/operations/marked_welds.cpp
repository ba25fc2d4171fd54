/*
 * Runs the objects through the same preparation as a cut job and takes the welded outlines back
 * into the design. The caller's test chooses among the welds, and the chosen ones are matched to
 * the leaves by object id. One leaf of each weld is exchanged for the outline and the other
 * members are dropped.
 */
#include "editing/operations/marked_welds.h"

#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "document/operations/results.h"
#include "document/operations/sources.h"
#include "document/output/cut_job_objects.h"

ObjectChange MakeMarkedWelds(JOV_VektObject& root,
                             const std::function<bool(JOV_VektObject& weld)>& isOpened) {
  const ObjectList leaves = GetLeaves(root);
  const auto isMarked = [](const JOV_VektObject* leaf) { return leaf->GetAppearance().weld; };
  if (std::ranges::none_of(leaves, isMarked)) return {};
  // A weld with a member outside these leaves is passed over, since that member couldn't be
  // removed here.
  const std::unordered_set<const JOV_VektObject*> editable(leaves.begin(), leaves.end());

  JOV_VektCutJobObjects objects;
  objects.AddCuttableObjects(root);
  objects.SetUp({.bFitCurves = true,
                 .bClipToArea = false,
                 .bDashes = false,
                 .shareASheet = [](auto& a, auto& b) { return !IsFoldOf(a, b); }});
  std::unordered_map<int64_t, const JOV_VektObject*> welds;  // by member: one has it, others null
  for (JOV_VektObject* output : objects.FilterObjects(0)) {
    const JOV_VektObject* source = objects.GetSource(output);
    const std::vector<JOV_VektObject*> members = objects.GetSources(output);
    const auto isEditable = [&](const JOV_VektObject* member) { return editable.contains(member); };
    // An output that is its own source was not welded. The caller's test comes last, so it sees
    // and marks only welds that could be used.
    if (output == source || !isMarked(source) || !std::ranges::all_of(members, isEditable) ||
        !isOpened(*output))
      continue;
    // The source is entered last, or a null could overwrite it if it is a member too. With members
    // 4, 7 and 9 and source 7, the leaves 4 and 9 go and 7 becomes the weld.
    for (const JOV_VektObject* member : members) welds[member->GetObjectId()] = nullptr;
    welds[source->GetObjectId()] = output;
  }
  if (welds.empty()) return {};
  return RewriteLeaves(ObjectList{&root}, [&](const JOV_VektObject& leaf) -> Rewritten {
    const auto found = welds.find(leaf.GetObjectId());
    if (found == welds.end()) return std::nullopt;
    // Null removes a leaf, whereas no value, as above, leaves it alone.
    return found->second ? found->second->Clone() : nullptr;
  });
}

#include "effects/fills/attachment_dialog.h"

#include <set>

#include "document/attachments/attachment.h"
#include "document/operations/results.h"
#include "document/output/cut_once.h"
#include "document/paths/path_polygons.h"

namespace {

/// `editable` is sorted.
bool Takes(const JOV_VektObject& leaf, const JOV_VektAttachment& attachment,
           const ObjectList& editable) {
  // Blanks have no outline, but what is typed behind them takes after them.
  if (leaf.GetKind() == JOV_VektObject::kGlyph && leaf.GetPathCount() == 0)
    return leaf.IsVisible() && !leaf.IsLocked();
  // A line has no area to fill, and would no longer be cut.
  const auto* stones = attachment.Get<JOV_VektRhinestoneSettings>();
  const bool fills = stones ? stones->bFillShape : !attachment.Get<JOV_VektPierceData>();
  return std::ranges::binary_search(editable, &leaf) && !(fills && GetShownArea(leaf).empty());
}

/// A copy as it is seen. Of the frames that were cut it has only what the shapes beside them leave,
/// so that no edge gets two rows of holes.
ObjectPointer CopyWithTrimmedFrames(const JOV_VektObject& clip) {
  ObjectPointer seen = CopyAsSeen(clip);
  if (!seen) return seen;
  std::set<int64_t> ids;
  clip.VisitLeaves([&ids](const JOV_VektObject& leaf) { ids.insert(leaf.GetObjectId()); });
  std::vector<JOV_VektObject*> frames;  // only these are new
  std::vector<CutLine> lines, others;
  VisitSeen(*seen, kCollectVisible, [&](const auto& part) {
    if (!part.leaf.CanBeCut()) return;
    const bool isFrame = !ids.contains(part.leaf.GetObjectId());
    if (isFrame) frames.push_back(&part.leaf);
    part.leaf.VisitShownPaths(
        [&](const JOV_VektPath& path) { (isFrame ? lines : others).push_back({&path}); });
  });
  if (frames.empty()) return seen;
  lines.insert(lines.end(), others.begin(), others.end());
  const auto rests = CutOnce(lines);
  size_t next = 0;
  for (JOV_VektObject* frame : frames) {
    JOV_VektPathList kept;
    frame->VisitShownPaths([&](const JOV_VektPath& path) {
      const auto& rest = rests[next++];
      if (!rest) return AddCopy(kept, path);
      for (const CutStretch& stretch : *rest) AddCopy(kept, stretch.path);
    });
    frame->SetPathsFrom(kept);
    if (kept.IsEmpty()) (void)frame->RemoveFromParent();
  }
  return seen;
}

/// What is replaced as a whole: texts, clipping groups and single shapes.
void AddUnits(const JOV_VektObject& object, ObjectList& units) {
  if (!object.IsGroupKind() || IsLettering(object) ||
      object.GetClipType() == JOV_VektObject::kClipPath)
    return units.push_back(&object);
  for (const auto& child : object.GetChildren())
    if (!IsLeftOut(*child) && !IsClipFrame(*child)) AddUnits(*child, units);
}

}  // namespace

OperationResult Attach(Sources sources, const JOV_VektAttachment& attachment,
                       const Cancel& cancel) {
  const bool isAlongOutlines =
      attachment.Get<JOV_VektPierceData>() || attachment.Get<JOV_VektRhinestoneSettings>();
  ObjectList units;
  for (const JOV_VektObject* source : sources) AddUnits(*source, units);
  ObjectChange change;
  for (const JOV_VektObject* unit : units) {
    // Holes and stones lie along the edge that a clip gives its shapes, too, and there it would
    // hide half of them: what is seen in it becomes a plain group.
    const bool isReleased = isAlongOutlines && unit->GetClipType() == JOV_VektObject::kClipPath &&
                            !GetSeenLeaves(*unit).empty();
    ObjectPointer copy = isReleased ? CopyWithTrimmedFrames(*unit) : unit->Clone(true);
    const int64_t before = copy->GetChangeNumber();
    ObjectList leaves = GetLeaves(*copy);
    std::ranges::sort(leaves);
    int refusal = 0;
    copy->VisitLeaves([&](JOV_VektObject& leaf) {
      if (refusal || cancel.IsCancelled() || !Takes(leaf, attachment, leaves)) return;
      refusal = CheckAttachment(leaf, attachment);
      leaf.SetAttachment(&attachment);
    });
    if (refusal) return OperationResult::Refuse(refusal);
    if (cancel.IsCancelled()) return {};
    if (copy->GetChangeNumber() != before) change.Replace(*unit, std::move(copy));
  }
  return change;
}

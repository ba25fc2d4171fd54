#include "effects/fills/attachment_dialog.h"

#include "document/attachments/attachment.h"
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

}  // namespace

OperationResult Attach(Sources sources, const JOV_VektAttachment& attachment,
                       const Cancel& cancel) {
  ObjectChange change;
  for (const JOV_VektObject* source : sources) {
    ObjectPointer copy = source->Clone(true);
    const int64_t before = copy->GetChangeNumber();
    ObjectList leaves = GetLeaves(*copy);
    std::ranges::sort(leaves);
    int refusal = 0;
    copy->VisitLeaves([&](JOV_VektObject& leaf) {
      if (refusal || cancel.IsCancelled() || !Takes(leaf, attachment, leaves)) return;
      refusal = CheckAttachment(leaf, attachment);
      leaf.SetAttachment(&attachment);
      if (attachment.Get<JOV_VektLineFillSettings>()) PrepareForLineFill(leaf);
    });
    if (refusal) return OperationResult::Refuse(refusal);
    if (cancel.IsCancelled()) return {};
    if (copy->GetChangeNumber() != before) change.Replace(*source, std::move(copy));
  }
  return change;
}

#include "effects/fills/attachment_dialog.h"

#include "document/attachments/attachment.h"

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
      // Blanks have no outline, but what is typed behind them takes after them.
      const bool isLetter =
          leaf.GetKind() == JOV_VektObject::kGlyph && leaf.IsVisible() && !leaf.IsLocked();
      if (refusal || cancel.IsCancelled()) return;
      if (!std::ranges::binary_search(leaves, &leaf) && !(isLetter && leaf.GetPathCount() == 0))
        return;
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

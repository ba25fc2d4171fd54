/*
 * Rewrites artwork as plain shapes, either in place or as a separate copy. MakeCompound hands
 * RewriteLeaves a callback that leaves plain shapes alone and sends the others through
 * ConvertShape. Copy first takes each source as it is seen, then CopyInto rebuilds its groups as
 * folders below a new group.
 */
#include "document/operations/convert.h"

#include "document/objects/artwork.h"
#include "document/objects/dash_object.h"
#include "document/objects/group.h"
#include "document/operations/results.h"

namespace {

bool IsPlain(const JOV_VektObject& leaf) {
  ObjectStyle style = ObjectStyle::kNormal;
  leaf.GetStyle(style);
  return leaf.GetKind() == JOV_VektObject::kShape && style == ObjectStyle::kNormal &&
         !leaf.GetDashSettings() && (!leaf.GetAttachment() || leaf.GetPierceSettings());
}

void CopyInto(JOV_VektObject& target, const JOV_VektObject& object,
              const JOV_VektShapeCopySettings& settings) {
  const SeenLeaves leaves = GetSeenLeaves(object, kCollectVisible);
  // Checked before the folder is made, so that a group with nothing visible leaves no empty one.
  if (leaves.empty()) return;
  const bool hasFolder = settings.bFolderPerGroup && object.IsContainer();
  JOV_VektObject& holder = hasFolder ? *target.AddChild(MakeHolder(object, true)) : target;
  if (hasFolder && !IsLettering(object) && !GetClipFrame(object)) {
    for (const auto& child : object.GetChildren()) CopyInto(holder, *child, settings);
    return;
  }
  // Lettering and clipping groups are not split by child but come as one folder of all their
  // leaves. Without folders everything goes straight into the target.
  for (const JOV_VektObject* leaf : leaves) {
    ObjectPointer copy = MakePlainCopy(*leaf);
    if (settings.bFlatten) copy->GetOwnPaths().Flatten(settings.fStep, settings.bSubdivideLines);
    holder.AddChild(std::move(copy));
  }
}

}  // namespace

ObjectPointer JOV_VektObjectUtilsPath::ConvertShape(const JOV_VektObject& leaf) {
  ObjectPointer shape = MakePlainCopy(leaf);
  if (JOV_VektObjectDash dashes; dashes.Build(leaf)) {
    shape->SetPathsFrom(dashes.GetOwnPaths());
    // The dashes are the paths now; settings left on the shape would dash them again.
    shape->SetDashSettings(nullptr);
  }
  return shape;
}

OperationResult JOV_VektObjectUtilsPath::MakeCompound(Sources sources, bool bTextAsFolder) {
  const auto convert = [](const JOV_VektObject& leaf) -> Rewritten {
    if (IsPlain(leaf)) return std::nullopt;
    return ConvertShape(leaf);
  };
  return RewriteLeaves(sources, convert, {}, Clipped::kInPlace, bTextAsFolder);
}

ObjectPointer JOV_VektObjectUtilsShapeCopy::Copy(Sources sources,
                                                 const JOV_VektShapeCopySettings& settings) {
  auto group = std::make_unique<JOV_VektObjectGroup>();
  for (const JOV_VektObject* source : sources)
    if (const ObjectPointer seen = CopyAsSeen(*source)) CopyInto(*group, *seen, settings);
  const size_t count = group->GetChildren().size();
  if (count == 0) return nullptr;
  // A lone folder counts as one object too, so it comes out without the extra group around it.
  if (count == 1 && !settings.bKeepSingleGroup) return group->RemoveChild(group->GetChild(0));
  return group;
}

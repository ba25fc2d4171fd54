#include "document/operations/sources.h"

#include <array>
#include <tuple>

#include "document/attachments/rhinestones.h"
#include "document/attachments/settings.h"
#include "document/objects/clip_area.h"
#include "document/operations/results.h"

namespace {

using Object = JOV_VektObject;

bool IsExcluded(const Object& object, unsigned flags) {
  if ((flags & kCollectVisible) && object.IsHiddenWithChildren()) return true;
  // What is clipped can't be taken without its frame.
  const Object* frame = GetClipFrame(object);
  return (flags & kCollectUnlocked) &&
         ((object.IsLocked() && !object.IsLayer()) || (frame && frame->IsLocked()));
}

void AddLeaves(const Object& object, unsigned flags, ObjectList& leaves) {
  if (IsLeftOut(object, flags)) return;
  for (const auto& child : object.GetChildren())
    if (!IsClipFrame(*child)) AddLeaves(*child, flags, leaves);
  if (!object.IsContainer() && !object.GetOwnPaths().IsEmpty()) leaves.push_back(&object);
}

void AddMembers(const Object& object, ObjectList& members) {
  if (!object.IsLayer()) return members.push_back(&object);
  for (const auto& child : object.GetChildren()) AddMembers(*child, members);
}

}  // namespace

bool IsLeftOut(const Object& object, unsigned flags) {
  return IsExcluded(object, flags) || (OnlyServes(object) && !IsClipFrame(object)) ||
         (object.GetKind() == Object::kImage && !(flags & kWithPictures));
}

ObjectList CollectMembers(Sources sources) {
  ObjectList members;
  for (const Object* source : sources) AddMembers(*source, members);
  return members;
}

ObjectList GetLeaves(Sources sources, unsigned flags) {
  ObjectList leaves;
  for (const Object* source : sources) AddLeaves(*source, flags, leaves);
  return leaves;
}

ObjectList GetLeaves(const Object& source, unsigned flags) {
  return GetLeaves(std::array{&source}, flags);
}

void SeenLeaves::Add(const Object& leaf, const ClipArea& area) {
  if (leaf.GetOwnPaths().IsEmpty()) return;
  auto part = MakeSeenPart(leaf, area);
  if (!part) return m_vLeaves.push_back(&leaf);
  if (*part) m_vLeaves.push_back(m_vParts.emplace_back(std::move(*part)).get());
}

void SeenLeaves::AddAll(const Object& object, unsigned flags, const ClipArea& area) {
  if (IsLeftOut(object, flags)) return;
  if (!object.IsContainer()) return Add(object, area);
  const Object* frame = GetClipFrame(object);
  // No blade has to follow the mask of a picture, so that can stand for it.
  if ((flags & kWithPictures) && frame && object.GetClipType() == Object::kClipMask &&
      GetLeaves(object, kCollectAll).empty())
    return AddAll(*frame, flags, area);
  const ClipArea inner = area.Within(object, !(flags & kCollectVisible));
  for (const auto& child : object.GetChildren())
    if (child.get() != frame) AddAll(*child, flags, inner);
  if ((flags & kWithCutFrames) && frame && IsCutFrame(*frame)) AddAll(*frame, flags, area);
}

SeenLeaves GetSeenLeaves(Sources sources, unsigned flags) {
  SeenLeaves leaves;
  for (const Object* source : sources) leaves.AddAll(*source, flags, {});
  return leaves;
}

SeenLeaves GetSeenLeaves(const Object& source, unsigned flags) {
  return GetSeenLeaves(std::array{&source}, flags);
}

JOV_Rect<double> GetArtworkBounds(Sources sources) {
  JOV_Rect<double> box;
  for (const Object* leaf :
       GetSeenLeaves(sources, kCollectVisible | kWithPictures | kWithCutFrames))
    box = Unite(box, Unite(leaf->GetBounds(), leaf->GetOutputBounds()));
  return box;
}

bool IsLettering(const Object& object) {
  return object.IsTextGroup() || object.GetKind() == Object::kGroupPath;
}

JOV_Rect<double> ComputeBounds(Sources sources) {
  JOV_Rect<double> box;
  for (const Object* source : sources) box = Unite(box, source->GetBounds());
  return box;
}

std::vector<const JOV_VektPath*> GetOperandPaths(const Object& leaf, bool bWithAttachment) {
  std::vector<const JOV_VektPath*> paths;
  const auto add = [&paths](const JOV_VektPath& path) {
    if (path.GetNodeCount() >= 2) paths.push_back(&path);
  };
  if (bWithAttachment && !leaf.GetPierceSettings()) leaf.VisitOutputPaths(add);
  if (paths.empty() && !(bWithAttachment && IsCrowdedOut(leaf))) leaf.VisitShownPaths(add);
  return paths;
}

bool AreWorkedAlike(const Object& first, const Object& second) {
  const auto getWork = [](const Object& object) {
    const LineType line = object.GetAppearance().GetLineType();
    return std::tuple(line.work, line.isKey, object.GetDashSettings() != nullptr);
  };
  const JOV_VektPierceData *a = first.GetPierceSettings(), *b = second.GetPierceSettings();
  return getWork(first) == getWork(second) && (a && b ? *a == *b : a == b);
}

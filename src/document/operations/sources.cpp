/*
 * Turns the objects that an operation is given into flat lists of leaves, measures them and tells
 * whether two leaves can be treated as one. GetLeaves and GetSeenLeaves both walk their sources
 * with VisitSeen, but the second hands its finds to SeenLeaves::Add, which may put a clipped part
 * in a leaf's place. Such parts belong to the SeenLeaves, so pointers taken from it mustn't
 * outlive it. The comparisons build on each other: AreCutAlike on AreWorkedAlike, IsFoldOf on
 * IsOpenLine and that on GetOperandPaths.
 */
#include "document/operations/sources.h"

#include <array>
#include <tuple>

#include "document/attachments/rhinestones.h"
#include "document/attachments/settings.h"
#include "document/operations/results.h"

namespace {

using Object = JOV_VektObject;

void AddMembers(const Object& object, ObjectList& members) {
  if (!object.IsLayer()) return members.push_back(&object);
  for (const auto& child : object.GetChildren()) AddMembers(*child, members);
}

}  // namespace

ObjectList CollectMembers(Sources sources) {
  ObjectList members;
  for (const Object* source : sources) AddMembers(*source, members);
  return members;
}

ObjectList GetLeaves(Sources sources, unsigned flags) {
  ObjectList leaves;
  for (const Object* source : sources)
    VisitSeen(*source, flags, [&leaves](const auto& seen) {
      if (!seen.leaf.GetOwnPaths().IsEmpty()) leaves.push_back(&seen.leaf);
    });
  return leaves;
}

ObjectList GetLeaves(const Object& source, unsigned flags) {
  return GetLeaves(std::array{&source}, flags);
}

void SeenLeaves::Add(const Object& leaf, const ClipArea& area) {
  if (leaf.GetOwnPaths().IsEmpty()) return;
  auto part = MakeSeenPart(leaf, area);
  // No result means that the leaf can stand for itself; a result that holds null means that
  // nothing of it is seen, and the leaf is left out.
  if (!part) return m_vLeaves.push_back(&leaf);
  if (*part) m_vLeaves.push_back(m_vParts.emplace_back(std::move(*part)).get());
}

SeenLeaves GetSeenLeaves(Sources sources, unsigned flags) {
  if (flags & kWithPictures) flags |= kMasksForPictures;
  // Whoever asks for pictures alone wants what all of it looks like from afar.
  if ((flags & (kWithPictures | kWithCutFrames)) == kWithPictures) flags |= kFramesForPaint;
  SeenLeaves leaves;
  for (const Object* source : sources)
    VisitSeen(*source, flags, [&leaves](const auto& seen) { leaves.Add(seen.leaf, seen.area); });
  return leaves;
}

SeenLeaves GetSeenLeaves(const Object& source, unsigned flags) {
  return GetSeenLeaves(std::array{&source}, flags);
}

JOV_Rect<double> GetArtworkBounds(Sources sources) {
  JOV_Rect<double> box;
  // The temporary list lives until the loop ends, and with it the parts that its pointers lead to.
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
  // A crowded-out leaf brings nothing, rather than the outline that its attachment would have
  // covered.
  if (paths.empty() && !(bWithAttachment && IsCrowdedOut(leaf))) leaf.VisitShownPaths(add);
  return paths;
}

bool AreWorkedAlike(const Object& first, const Object& second) {
  const auto getWork = [](const Object& object) {
    const LineType line = object.GetAppearance().GetLineType();
    return std::tuple(line.work, line.isKey, object.GetDashSettings() != nullptr);
  };
  const JOV_VektPierceData *a = first.GetPierceSettings(), *b = second.GetPierceSettings();
  // Settings are compared by value if both have them; otherwise the pointers are equal only when
  // both are null.
  return getWork(first) == getWork(second) && (a && b ? *a == *b : a == b);
}

bool IsOpenLine(const Object& leaf) {
  // True as well for a leaf without operand paths.
  return std::ranges::none_of(GetOperandPaths(leaf), &JOV_VektPath::IsClosed);
}

bool IsFoldOf(const Object& first, const Object& second) {
  return first.GetAppearance().tool != second.GetAppearance().tool &&
         (IsOpenLine(first) || IsOpenLine(second));
}

bool AreCutAlike(const Object& first, const Object& second) {
  const JOV_VektAppearance &a = first.GetAppearance(), &b = second.GetAppearance();
  const JOV_VektStrokeDash *dash = first.GetDashSettings(), *other = second.GetDashSettings();
  // AreWorkedAlike has to come first: it ensures that both have dashes or neither, so other isn't
  // null where it is dereferenced.
  return AreWorkedAlike(first, second) && a.tool == b.tool &&
         a.materialPreset == b.materialPreset && (!dash || dash->Equals(*other));
}

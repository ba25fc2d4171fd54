#include "document/operations/sources.h"

#include <algorithm>
#include <unordered_set>

#include "document/attachments/rhinestones.h"
#include "document/attachments/settings.h"
#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/objects/shape.h"
#include "document/paths/path_polygons.h"

namespace {

using Object = JOV_VektObject;

bool HoldsPicture(const Object& object) {
  bool found = false;
  object.VisitLeaves([&found](const Object& leaf) { found |= leaf.GetKind() == Object::kImage; });
  return found;
}

bool IsLeftOut(const Object& object, unsigned flags) {
  if ((flags & kCollectVisible) && object.IsHiddenWithChildren()) return true;
  if ((flags & kCollectUnlocked) && object.IsLocked() && !object.IsLayer()) return true;
  const Object* parent = object.GetParent();
  if (parent && parent->GetKind() == Object::kGroupPath && !object.IsTextGroup() &&
      std::ranges::any_of(parent->GetChildren(), &Object::IsTextGroup))
    return true;
  return object.GetKind() == Object::kImage || object.GetKind() == Object::kPathObject ||
         object.GetKind() == Object::kClipping ||
         (object.GetClipType() != Object::kNoClip && HoldsPicture(object));
}

void AddLeaves(const Object& object, unsigned flags, ObjectList& leaves) {
  if (IsLeftOut(object, flags)) return;
  for (const auto& child : object.GetChildren()) AddLeaves(*child, flags, leaves);
  if (!object.IsContainer() && !object.GetOwnPaths().IsEmpty()) leaves.push_back(&object);
}

void AddMembers(const Object& object, ObjectList& members) {
  if (!object.IsLayer()) return members.push_back(&object);
  for (const auto& child : object.GetChildren()) AddMembers(*child, members);
}

void RewriteLettering(const Object& lettering, const Rewrite& rewrite, bool bAsFolder,
                      ObjectChange& change) {
  const ObjectList glyphs = GetLeaves(lettering, kCollectAll);
  std::vector<Rewritten> results;
  for (const Object* glyph : glyphs)
    results.push_back(IsLeftOut(*glyph, kCollectEditable) ? std::nullopt : rewrite(*glyph));
  if (std::ranges::none_of(results, &Rewritten::has_value)) return;
  ObjectPointer group = MakeHolder(lettering, bAsFolder);
  for (size_t i = 0; i < glyphs.size(); ++i) {
    ObjectPointer shape = results[i] ? std::move(*results[i]) : MakeLoneLetter(*glyphs[i]);
    if (shape && shape->GetPathCount() > 0) group->AddChild(std::move(shape));
  }
  change.Replace(lettering, std::move(group));
}

void RewriteTree(const Object& object, const Rewrite& rewrite, const Cancel& cancel,
                 bool bTextAsFolder, ObjectChange& change) {
  if (IsLeftOut(object, kCollectEditable) || cancel.IsCancelled()) return;
  if (IsLettering(object)) return RewriteLettering(object, rewrite, bTextAsFolder, change);
  for (const auto& child : object.GetChildren())
    RewriteTree(*child, rewrite, cancel, bTextAsFolder, change);
  if (object.IsContainer() || object.GetOwnPaths().IsEmpty()) return;
  if (Rewritten result = rewrite(object)) change.Replace(object, std::move(*result));
}

/// Lists the largest subtrees that hold nothing but editable leaves. True when that is the object.
bool AddUsedUp(const Object& object, bool bMayGo, ObjectList& used) {
  if (IsLeftOut(object, kCollectEditable)) return false;
  const size_t before = used.size();
  if (!IsLettering(object))
    for (const auto& child : object.GetChildren()) bMayGo &= AddUsedUp(*child, true, used);
  if (!bMayGo) return false;
  used.resize(before);
  used.push_back(&object);
  return true;
}

}  // namespace

ObjectList CollectMembers(Sources sources) {
  ObjectList members;
  for (const Object* source : sources) AddMembers(*source, members);
  return members;
}

ObjectList GetLeaves(Sources sources, unsigned flags) {
  ObjectList leaves;
  for (const Object* source : sources) AddLeaves(*source, flags, leaves);
  std::unordered_set<const Object*> seen;
  std::erase_if(leaves, [&seen](const Object* leaf) { return !seen.insert(leaf).second; });
  return leaves;
}

ObjectList GetLeaves(const Object& source, unsigned flags) {
  ObjectList leaves;
  AddLeaves(source, flags, leaves);
  return leaves;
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

bool ArePiercedAlike(const Object& first, const Object& second) {
  const JOV_VektPierceData *a = first.GetPierceSettings(), *b = second.GetPierceSettings();
  return a && b ? *a == *b : a == b;
}

ObjectPointer MakeShapeLike(const Object& source, bool bWithName) {
  auto shape = std::make_unique<JOV_VektObjectShape>();
  source.CopyAppearanceTo(*shape, Object::kCopyStroke | Object::kCopyFill | Object::kCopyState |
                                      Object::kCopyMaterialPreset |
                                      (bWithName ? unsigned(Object::kCopyNames) : 0));
  shape->SetClipType(Object::kNoClip);
  shape->MergeZList(source);
  shape->SetPierceSettings(source.GetPierceSettings());
  // Stones are never dashed, whatever their shape's stroke was.
  if (source.GetRhinestoneSettings()) shape->SetDashSettings(nullptr);
  // The letters of a single-line font are never filled, whatever their look says.
  if (source.GetKind() == Object::kGlyph && source.IsVisible() && !source.HasFill())
    shape->SetFillType(FillType::kNone);
  return shape;
}

ObjectPointer MakePlainCopy(const Object& leaf) {
  ObjectPointer shape = MakeShapeLike(leaf);
  for (const JOV_VektPath* path : GetOperandPaths(leaf)) AddCopy(shape->GetOwnPaths(), *path);
  return shape;
}

ObjectPointer MakeReworked(const Object& leaf) {
  if (leaf.GetKind() != Object::kShape) {
    ObjectPointer shape = MakeShapeLike(leaf);
    leaf.CopyAppearanceTo(*shape, Object::kCopyAttachment);
    return shape;
  }
  ObjectPointer same = leaf.Clone(true);
  same->GetOwnPaths().Clear();
  same->SetStyle(ObjectStyle::kNormal);
  return same;
}

ObjectPointer MakeLoneLetter(const Object& glyph) {
  ObjectPointer shape = MakeReworked(glyph);
  glyph.VisitShownPaths([&](const JOV_VektPath& path) { AddCopy(shape->GetOwnPaths(), path); });
  // Where stones gave way to a neighbour's, only their outlines can say so.
  const bool isAlike =
      shape->GetOutputPathList().GetPathCount() == glyph.GetOutputPathList().GetPathCount();
  return isAlike || !glyph.GetRhinestoneSettings() ? std::move(shape) : MakePlainCopy(glyph);
}

ObjectPointer MakeHolder(const Object& source, bool bFolder) {
  ObjectPointer holder = bFolder ? ObjectPointer(std::make_unique<JOV_VektObjectGroupFolder>())
                                 : std::make_unique<JOV_VektObjectGroup>();
  source.CopyAppearanceTo(*holder, Object::kCopyNames | Object::kCopyState);
  holder->SetClipType(Object::kNoClip);
  return holder;
}

ObjectChange RewriteLeaves(Sources sources, const Rewrite& rewrite, const Cancel& cancel,
                           bool bTextAsFolder) {
  ObjectChange change;
  for (const Object* source : sources) RewriteTree(*source, rewrite, cancel, bTextAsFolder, change);
  return cancel.IsCancelled() ? ObjectChange{} : std::move(change);
}

ObjectChange ReplaceLeaves(Sources sources, const Object& anchor, ObjectPointer result) {
  ObjectChange change;
  for (const Object* source : sources) {
    // A layer of the page itself stays, to hold the result.
    const bool isPageLayer = source->IsLayer() && source->GetDepth() == 0;
    ObjectList used;
    AddUsedUp(*source, !isPageLayer || source != &anchor, used);
    for (const Object* object : used)
      change.Replace(*object, source == &anchor ? std::move(result) : nullptr);
  }
  return change;
}

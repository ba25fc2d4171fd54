#include "document/operations/sources.h"

#include <algorithm>
#include <unordered_set>

#include "document/attachments/rhinestones.h"
#include "document/attachments/settings.h"
#include "document/objects/clip_area.h"
#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/objects/shape.h"
#include "document/output/shared_edges.h"
#include "document/paths/path_polygons.h"
#include "document/pictures/pattern_fill.h"

namespace {

using Object = JOV_VektObject;

bool IsExcluded(const Object& object, unsigned flags) {
  if ((flags & kCollectVisible) && object.IsHiddenWithChildren()) return true;
  // What is clipped can't be taken without its frame.
  const Object* frame = GetClipFrame(object);
  return (flags & kCollectUnlocked) &&
         ((object.IsLocked() && !object.IsLayer()) || (frame && frame->IsLocked()));
}

/// A frame is meant when it is a source itself, so walks pass over it as a child.
bool IsLeftOut(const Object& object, unsigned flags) {
  return IsExcluded(object, flags) || (OnlyServes(object) && !IsClipFrame(object)) ||
         (object.GetKind() == Object::kImage && !(flags & kWithPictures));
}

void AddLeaves(const Object& object, unsigned flags, ObjectList& leaves) {
  if (IsLeftOut(object, flags)) return;
  for (const auto& child : object.GetChildren())
    if (!IsClipFrame(*child)) AddLeaves(*child, flags, leaves);
  if (!object.IsContainer() && !object.GetOwnPaths().IsEmpty()) leaves.push_back(&object);
}

/// Nothing when all of it is seen, null when nothing is.
Rewritten MakeSeenPart(const Object& leaf, const ClipArea& area) {
  if (area.IsEverywhere()) return std::nullopt;
  const auto paths = area.Clip(leaf, GetOperandPaths(leaf, false));
  if (!paths) return std::nullopt;
  if (paths->empty()) return nullptr;
  ObjectPointer part = MakeReworked(leaf);
  part->SetObjectId(leaf.GetObjectId());
  for (const JOV_VektPath& path : *paths) AddCopy(part->GetOwnPaths(), path);
  KeepPattern(*part, leaf);
  return part;
}

void AddSeen(const Object& object, unsigned flags, const ClipArea& area, SeenLeaves& leaves) {
  if (IsLeftOut(object, flags)) return;
  if (!object.IsContainer()) return leaves.Add(object, area);
  const Object* frame = GetClipFrame(object);
  // No blade has to follow the mask of a picture, so that can stand for it.
  if ((flags & kWithPictures) && frame && object.GetClipType() == Object::kClipMask &&
      GetLeaves(object, kCollectAll).empty())
    return AddSeen(*frame, flags, area, leaves);
  const ClipArea inner = area.Within(object, !(flags & kCollectVisible));
  for (const auto& child : object.GetChildren())
    if (child.get() != frame) AddSeen(*child, flags, inner, leaves);
  if ((flags & kWithCutFrames) && frame && IsCutFrame(*frame)) AddSeen(*frame, flags, area, leaves);
}

/// Unfilled, and seen in the colour by which it is cut.
ObjectPointer MakeLine(const Object& leaf) {
  ObjectPointer line = MakePlainCopy(leaf);
  if (line->HasFill() && line->GetAppearance().strokeType != StrokeType::kPen) {
    JOV_VektAppearance look;
    look.strokeColor = leaf.GetAppearance().fillColor;
    look.ApplyStrokeTo(*line);
  }
  line->SetFillType(FillType::kNone);
  line->SetWeld(false);  // it would swallow what lies in it
  return line;
}

/// What has to stand for a group's frame when that goes, so that no cut is lost or made twice.
void AddFrameLines(const Object& group, const ClipArea& area, ObjectChange::Objects& lines) {
  const Object* frame = GetClipFrame(group);
  if (!frame || !IsCutFrame(*frame)) return;
  const ClipArea inner = area.Within(group);
  SeenLeaves own, content;
  AddSeen(*frame, kCollectVisible, area, own);
  for (const auto& child : group.GetChildren())
    if (child.get() != frame) AddSeen(*child, kCollectVisible | kWithCutFrames, inner, content);
  ObjectList all(own.begin(), own.end());
  all.insert(all.end(), content.begin(), content.end());
  const SharedEdges edges(all, inner);
  for (const Object* leaf : own) {
    if (!IsCutFrame(*leaf)) continue;
    ObjectPointer line = MakeLine(*leaf);
    if (!leaf->GetPierceSettings()) {
      line->GetOwnPaths().Clear();
      edges.VisitPaths(*leaf,
                       [&](const JOV_VektPath& path) { AddCopy(line->GetOwnPaths(), path); });
    }
    if (line->GetPathCount() > 0) lines.push_back(std::move(line));
  }
}

void AddAllFrameLines(const Object& tree, const ClipArea& area, ObjectChange::Objects& lines) {
  const ClipArea inner = area.Within(tree);
  for (const auto& child : tree.GetChildren())
    if (!OnlyServes(*child)) AddAllFrameLines(*child, inner, lines);
  AddFrameLines(tree, area, lines);
}

ObjectPointer CopyWithin(const Object& object, const ClipArea& area, bool bKeepCutFrames) {
  if (object.GetKind() == Object::kImage) {
    const auto frame = area.Clip(object, GetOperandPaths(object, false));
    if (!frame) return object.Clone(true);
    return frame->empty() ? nullptr : PutIntoFrame(object.Clone(true), *frame);
  }
  if (!object.IsContainer()) {
    Rewritten part = MakeSeenPart(object, area);
    if (part) return std::move(*part);
    if (object.GetKind() != Object::kGlyph) return object.Clone(true);
    ObjectPointer letter = MakeLoneLetter(object);
    letter->SetObjectId(object.GetObjectId());
    return letter;
  }
  if (IsLettering(object) && area.Judge(object.GetBounds()) == ClipArea::kSeen)
    return object.Clone(true);
  ObjectPointer holder = MakeHolder(object, object.IsLayer());
  const ClipArea inner = area.Within(object);
  for (const auto& child : object.GetChildren())
    if (ObjectPointer copy =
            OnlyServes(*child) ? nullptr : CopyWithin(*child, inner, bKeepCutFrames);
        copy && copy->GetPathCount() > 0)
      holder->AddChild(std::move(copy));
  const Object* frame = GetClipFrame(object);
  if (!holder->GetChildren().empty() && frame &&
      (object.GetClipType() == Object::kClipMask || (bKeepCutFrames && IsCutFrame(*frame)))) {
    holder->AddChild(frame->Clone(true));
    holder->SetClipType(object.GetClipType());
    return holder;
  }
  ObjectChange::Objects lines;
  AddFrameLines(object, area, lines);
  for (ObjectPointer& line : lines) holder->AddChild(std::move(line));
  if (object.GetName() == "<ClipPath>") holder->SetName("<Group>");
  return holder->GetChildren().empty() ? nullptr : std::move(holder);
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

struct Rewriting {
  const Rewrite& rewrite;
  const Cancel& cancel;
  bool bTextAsFolder;
  Clipped clipped;
  bool bWithCutFrames = false;
};

void RewriteTree(const Object& object, const Rewriting& how, ObjectChange& change);

void RewriteAsSeen(const Object& group, const Rewriting& how, ObjectChange& change) {
  const bool asAreas = how.clipped == Clipped::kAsAreas;
  ObjectPointer seen = GetLeaves(group).empty() ? nullptr : CopyWithin(group, {}, asAreas);
  if (!seen) return;
  ObjectChange inner;
  RewriteTree(*seen, {how.rewrite, how.cancel, how.bTextAsFolder, Clipped::kInPlace, asAreas},
              inner);
  if (inner.IsEmpty()) return;
  ApplyToTree(*seen, std::move(inner));
  change.Replace(group, std::move(seen));
}

void RewriteTree(const Object& object, const Rewriting& how, ObjectChange& change) {
  if (IsLeftOut(object, kCollectEditable) || how.cancel.IsCancelled()) return;
  if (GetClipFrame(object) && how.clipped == Clipped::kLeftAlone) return;
  if (object.GetClipType() == Object::kClipPath && object.IsContainer() &&
      (how.clipped == Clipped::kAsSeen || how.clipped == Clipped::kAsAreas))
    return RewriteAsSeen(object, how, change);
  if (IsLettering(object)) return RewriteLettering(object, how.rewrite, how.bTextAsFolder, change);
  for (const auto& child : object.GetChildren())
    if (!IsClipFrame(*child) || (how.bWithCutFrames && IsCutFrame(*child)))
      RewriteTree(*child, how, change);
  if (object.IsContainer() || object.GetOwnPaths().IsEmpty()) return;
  if (Rewritten result = how.rewrite(object)) change.Replace(object, std::move(*result));
}

/// Lists the largest subtrees that hold nothing but editable leaves. True when that is the object.
bool AddUsedUp(const Object& object, bool bMayGo, ObjectList& used) {
  if (IsLeftOut(object, kCollectEditable)) return false;
  const size_t before = used.size();
  if (!IsLettering(object))
    for (const auto& child : object.GetChildren())
      if (!IsClipFrame(*child)) bMayGo &= AddUsedUp(*child, true, used);
  if (!bMayGo) return false;
  used.resize(before);
  used.push_back(&object);
  return true;
}

const Object* FindOutermostClip(const Object& member, const Object& source) {
  const Object* found = nullptr;
  for (const Object* object = &member; object != &source; object = object->GetParent())
    if (GetClipFrame(*object->GetParent())) found = object->GetParent();
  return found;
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
  if (sources.size() < 2) return leaves;
  std::unordered_set<const Object*> seen;
  std::erase_if(leaves, [&seen](const Object* leaf) { return !seen.insert(leaf).second; });
  return leaves;
}

ObjectList GetLeaves(const Object& source, unsigned flags) {
  ObjectList leaves;
  AddLeaves(source, flags, leaves);
  return leaves;
}

void SeenLeaves::Add(const Object& leaf, const ClipArea& area) {
  if (leaf.GetOwnPaths().IsEmpty()) return;
  Rewritten part = MakeSeenPart(leaf, area);
  if (!part) return m_vLeaves.push_back(&leaf);
  if (*part) m_vLeaves.push_back(m_vParts.emplace_back(std::move(*part)).get());
}

SeenLeaves GetSeenLeaves(Sources sources, unsigned flags) {
  const std::unordered_set<const Object*> all(sources.begin(), sources.end());
  std::unordered_set<const Object*> done;
  SeenLeaves leaves;
  for (const Object* source : sources) {
    const Object* around = source->GetParent();
    while (around && !all.contains(around)) around = around->GetParent();
    if (!around && done.insert(source).second) AddSeen(*source, flags, {}, leaves);
  }
  return leaves;
}

SeenLeaves GetSeenLeaves(const Object& source, unsigned flags) {
  SeenLeaves leaves;
  AddSeen(source, flags, {}, leaves);
  return leaves;
}

JOV_Rect<double> GetArtworkBounds(Sources sources) {
  JOV_Rect<double> box;
  for (const Object* leaf :
       GetSeenLeaves(sources, kCollectVisible | kWithPictures | kWithCutFrames))
    box = Unite(box, Unite(leaf->GetBounds(), leaf->GetOutputBounds()));
  return box;
}

ObjectPointer CopyAsSeen(const Object& object) { return CopyWithin(object, {}, false); }

ObjectPointer PutIntoFrame(ObjectPointer object, const std::vector<JOV_VektPath>& frame) {
  ObjectPointer group = MakeHolder(*object, false);
  group->AddChild(std::move(object));
  Object* shape = group->AddChild(std::make_unique<JOV_VektObjectShape>());
  for (const JOV_VektPath& path : frame) AddCopy(shape->GetOwnPaths(), path);
  shape->SetCutDrawType(CutDrawType::kPrintCutPrint);
  group->SetClipType(Object::kClipPath);
  return group;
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

void KeepPattern(Object& part, const Object& leaf) {
  if (!leaf.GetAppearance().pattern) return;
  JOV_VektPatternFill pattern = *leaf.GetAppearance().pattern;
  pattern.ChangeBox(leaf.GetBounds(), part.GetBounds());
  part.SetPatternFill(&pattern);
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
                           bool bTextAsFolder, Clipped clipped) {
  ObjectChange change;
  for (const Object* source : sources)
    RewriteTree(*source, {rewrite, cancel, bTextAsFolder, clipped}, change);
  return cancel.IsCancelled() ? ObjectChange{} : std::move(change);
}

ObjectChange ReplaceLeaves(Sources sources, const Object& anchor, ObjectPointer result) {
  const bool keepsFrames = result != nullptr;
  ObjectChange change;
  for (const Object* source : sources) {
    // A layer of the page itself stays, to hold the result.
    const bool isPageLayer = source->IsLayer() && source->GetDepth() == 0;
    ObjectList used;
    AddUsedUp(*source, !isPageLayer || source != &anchor, used);
    // A clip that stays, for a picture or a locked member, is not for the result.
    if (source == &anchor && !used.empty())
      if (const Object* group = FindOutermostClip(*used[0], *source))
        change.Add(ObjectChange::kAboveSource, group, std::move(result));
    for (const Object* object : used) {
      ObjectChange::Objects instead;
      if (source == &anchor) instead.push_back(std::move(result));
      if (keepsFrames) AddAllFrameLines(*object, {}, instead);
      change.Replace(*object, std::move(instead));
    }
  }
  return change;
}

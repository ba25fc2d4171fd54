/*
 * Makes copies and replacements for objects of the drawing and gathers the replacements in an
 * ObjectChange. RewriteLeaves walks each source and offers its leaves to a callback, while
 * ReplaceLeaves removes the subtrees that can go and puts one result in their place. Clips are
 * resolved by CopyWithin, which carries the visible area down the tree, cuts the leaves to it and
 * turns cut frames into lines. New shapes get their look first, then their paths, and last what
 * depends on their bounds.
 */
#include "document/operations/results.h"

#include <algorithm>

#include "document/attachments/settings.h"
#include "document/drawing/painting.h"
#include "document/objects/clip_area.h"
#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/objects/shape.h"
#include "document/objects/shown_name.h"
#include "document/operations/sources.h"
#include "document/paths/path_polygons.h"
#include "document/pictures/pattern_fill.h"
#include "geometry/units.h"

namespace {

using Object = JOV_VektObject;

/// Unfilled, and seen in the colour by which it is cut.
ObjectPointer MakeLine(const Object& leaf) {
  ObjectPointer line = MakePlainCopy(leaf);
  // The copy has to be asked for its fill before that is taken away below. A pen stroke stays; any
  // other stroke of a filled leaf gives way to a default one in the fill colour.
  if (line->HasFill() && line->GetAppearance().strokeType != StrokeType::kPen) {
    JOV_VektAppearance look;
    look.strokeColor = leaf.GetAppearance().fillColor;
    look.ApplyStrokeTo(*line);
  }
  line->SetFillType(FillType::kNone);
  line->SetWeld(false);  // it would swallow what lies in it
  return line;
}

/// What has to stand for a frame when that goes, so that no cut is lost.
void AddFrameLine(const SeenLeaf<const Object>& frame, ObjectChange::Objects& lines) {
  if (!IsCutFrame(frame.leaf)) return;
  SeenLeaves seen;
  seen.Add(frame.leaf, frame.area);
  for (const Object* leaf : seen) lines.push_back(MakeLine(*leaf));
}

// Goes down the tree with the area that the clips above leave visible; null tells the caller to
// drop the object. Text that is seen whole is cloned as text. Otherwise it is taken apart into a
// holder with shapes for the letters that are left.
ObjectPointer CopyWithin(const Object& object, const ClipArea& area, bool bKeepCutFrames,
                         bool bOutput = false) {
  if (object.GetKind() == Object::kImage) {
    // A picture has no outline to cut, so it gets a frame. No value means that it is seen whole,
    // an empty list that none of it is.
    const auto frame = area.Clip(object, GetOperandPaths(object, false));
    if (!frame) return object.Clone(true);
    return frame->empty() ? nullptr : PutIntoFrame(object.Clone(true), *frame);
  }
  if (!object.IsContainer()) {
    Rewritten part = MakeSeenPart(object, area, bOutput);
    if (part) return std::move(*part);
    if (object.GetKind() != Object::kGlyph) return object.Clone(true);
    ObjectPointer letter = MakeLoneLetter(object);
    letter->SetObjectId(object.GetObjectId());
    return letter;
  }
  if (IsLettering(object) && area.Judge(object.GetBounds()) == ClipArea::kSeen)
    return object.Clone(true);
  ObjectPointer holder = MakeHolder(object, object.IsLayer());
  // The children are cut by this object's clip too. Its frame is visited with `area` further down,
  // since it doesn't clip itself.
  const ClipArea inner = area.Within(object);
  for (const auto& child : object.GetChildren())
    if (ObjectPointer copy =
            OnlyServes(*child) ? nullptr : CopyWithin(*child, inner, bKeepCutFrames, bOutput);
        copy && copy->GetPathCount() > 0)
      holder->AddChild(std::move(copy));
  const Object* frame = GetClipFrame(object);
  // From here on the clip is gone, unless it is a mask or the caller keeps cut frames whole. An
  // empty holder goes on as well, so a cut frame can leave its line even where nothing within it
  // is seen.
  if (!holder->GetChildren().empty() && frame &&
      (object.GetClipType() == Object::kClipMask || (bKeepCutFrames && IsCutFrame(*frame)))) {
    holder->AddChild(frame->Clone(true));
    holder->SetClipType(object.GetClipType());
    return holder;
  }
  ObjectChange::Objects lines;
  const auto add = [&lines](const auto& seen) { AddFrameLine(seen, lines); };
  if (frame) VisitSeen(*frame, kCollectVisible, add, area);
  for (ObjectPointer& line : lines) holder->AddChild(std::move(line));
  if (object.GetName() == "<ClipPath>") holder->SetName("<Group>");
  return holder->GetChildren().empty() ? nullptr : std::move(holder);
}

// All letters are tried before anything is built, because the text stays a text if none changes.
// If the callback gives a shape for B in ABC and no value for A and C, these two become lone
// letters beside it. A null result drops its letter.
void RewriteLettering(const Object& lettering, const Rewrite& rewrite, bool bAsFolder,
                      ObjectChange& change) {
  const ObjectList glyphs = GetLeaves(lettering, kCollectAll);
  std::vector<Rewritten> results;
  for (const Object* glyph : glyphs)
    results.push_back(IsLeftOut(*glyph) ? std::nullopt : rewrite(*glyph));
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
  Clipped clipped;
  bool bTextAsFolder;
  bool bWithCutFrames = false;
};

void RewriteTree(const Object& object, const Rewriting& how, ObjectChange& change);

// Rewrites a flattened copy, which then takes the group's place. If the callback changes nothing,
// the copy is thrown away and the group stays clipped. The inner walk has to be kInPlace: with
// kAsAreas the copy can still be a clipping group, and RewriteTree would come back here without
// end.
void RewriteAsSeen(const Object& group, const Rewriting& how, ObjectChange& change) {
  const bool asAreas = how.clipped == Clipped::kAsAreas;
  ObjectPointer seen = GetLeaves(group).empty() ? nullptr : CopyWithin(group, {}, asAreas);
  if (!seen) return;
  ObjectChange inner;
  RewriteTree(*seen, {how.rewrite, how.cancel, Clipped::kInPlace, how.bTextAsFolder, asAreas},
              inner);
  if (inner.IsEmpty()) return;
  ReplaceInTree(*seen, std::move(inner));
  change.Replace(group, std::move(seen));
}

void RewriteTree(const Object& object, const Rewriting& how, ObjectChange& change) {
  if (IsLeftOut(object) || how.cancel.IsCancelled()) return;
  // With kAsSeen and kAsAreas a clipping path is handed over as a whole, while a mask falls
  // through and has its members replaced within it.
  if (GetClipFrame(object) && how.clipped != Clipped::kInPlace) {
    if (how.clipped == Clipped::kLeftAlone) return;
    if (object.GetClipType() == Object::kClipPath) return RewriteAsSeen(object, how, change);
  }
  if (IsLettering(object)) return RewriteLettering(object, how.rewrite, how.bTextAsFolder, change);
  for (const auto& child : object.GetChildren())
    if (!IsClipFrame(*child) || (how.bWithCutFrames && IsCutFrame(*child)))
      RewriteTree(*child, how, change);
  if (object.IsContainer() || object.GetOwnPaths().IsEmpty()) return;
  if (Rewritten result = how.rewrite(object)) change.Replace(object, std::move(*result));
}

/// Lists the largest subtrees that hold nothing but editable leaves. True when that is the object.
bool AddUsedUp(const Object& object, bool bMayGo, ObjectList& used) {
  if (IsLeftOut(object)) return false;
  const size_t before = used.size();
  // `&=` makes the call for each child even after one has said no, which matters because the call
  // also fills the list.
  if (!IsLettering(object))
    for (const auto& child : object.GetChildren())
      if (!IsClipFrame(*child)) bMayGo &= AddUsedUp(*child, true, used);
  if (!bMayGo) return false;
  // The object now stands for what its children have listed. Two editable shapes in a group add
  // two entries, which are dropped for the group itself. If a third member is left out, this isn't
  // reached and the two entries stay.
  used.resize(before);
  used.push_back(&object);
  return true;
}

// Later finds overwrite earlier ones on the way up, so the clip nearest to the source, or the
// source itself, wins. The member must be the source or lie within it, or the walk would run off
// the top.
const Object* FindOutermostClip(const Object& member, const Object& source) {
  const Object* found = nullptr;
  for (const Object* object = &member; object != &source; object = object->GetParent())
    if (GetClipFrame(*object->GetParent())) found = object->GetParent();
  return found;
}

}  // namespace

// Copies the look, then corrects it where the source shows something else: stones are considered
// first, then hatching, then a visible glyph without a fill. For the first two, a pen ends the
// work early and keeps its stroke.
ObjectPointer MakeShapeLike(const Object& source, bool bWithName) {
  auto shape = std::make_unique<JOV_VektObjectShape>();
  source.CopyAppearanceTo(*shape, Object::kCopyStroke | Object::kCopyFill | Object::kCopyState |
                                      Object::kCopyMaterialPreset |
                                      (bWithName ? unsigned(Object::kCopyNames) : 0));
  shape->SetClipType(Object::kNoClip);
  shape->MergeZList(source);
  shape->SetPierceSettings(source.GetPierceSettings());
  const Painting painting = GetPainting(source);
  if (const JOV_VektRhinestoneSettings* stones = source.GetRhinestoneSettings()) {
    // Stones are one colour without a stroke, whatever their shape's look is. A pen may draw them,
    // and white ones would vanish.
    shape->SetDashSettings(nullptr);
    shape->SetFillColor(painting.fillColor);
    shape->SetFillType(FillType::kColor);
    if (source.GetAppearance().pen) return shape;
    // The outline is at most a tenth of the stone size, converted from millimetres: 0.3 mm for
    // stones of 3 mm, or the source's own stroke width if that is less.
    if (painting.fillColor.GetLuminance() > 0.99)
      shape->SetStrokeWidth(std::min(source.GetAppearance().strokeWidth,
                                     stones->fStoneSize / 25.4 * kDocumentUnitsPerInch / 10));
    else
      shape->SetStrokeType(StrokeType::kNone);
  } else if (source.GetLineFillSettings()) {
    shape->SetFillType(FillType::kNone);
    if (source.GetAppearance().strokeType == StrokeType::kPen) return shape;
    shape->SetStrokeType(StrokeType::kColor);
    shape->SetStrokeColor(painting.strokeColor);
  } else if (source.GetKind() == Object::kGlyph && source.IsVisible() && !source.HasFill()) {
    shape->SetFillType(FillType::kNone);  // a letter of a single-line font, whatever its look says
  }
  return shape;
}

ObjectPointer MakePlainCopy(const Object& leaf) {
  ObjectPointer shape = MakeShapeLike(leaf);
  for (const JOV_VektPath* path : GetOperandPaths(leaf)) AddCopy(shape->GetOwnPaths(), *path);
  return shape;
}

ObjectPointer MakeOutputLike(const Object& leaf) {
  ObjectPointer shape = MakeShapeLike(leaf);
  if (!GetLineDash(leaf)) shape->SetDashSettings(nullptr);
  shape->SetAttachment(nullptr);
  return shape;
}

// A shape is cloned and then emptied. Other kinds, such as glyphs, are built anew, and CopyWithin
// and MakeSeenPart give these their id afterwards.
ObjectPointer MakeReworked(const Object& leaf) {
  if (leaf.GetKind() != Object::kShape) {
    ObjectPointer shape = MakeShapeLike(leaf);
    KeepAttachment(*shape, leaf);
    return shape;
  }
  ObjectPointer same = leaf.Clone(true);
  same->GetOwnPaths().Clear();
  same->SetStyle(ObjectStyle::kNormal);
  return same;
}

// Brings back the stroke and fill that MakeShapeLike has replaced, so it has to run after that.
void KeepAttachment(Object& part, const Object& leaf) {
  if (leaf.GetRhinestoneSettings() || leaf.GetLineFillSettings())
    leaf.CopyAppearanceTo(part, Object::kCopyStroke | Object::kCopyFill);
  leaf.CopyAppearanceTo(part, Object::kCopyAttachment);
}

void KeepPattern(Object& part, const Object& leaf) {
  if (!leaf.GetAppearance().pattern) return;
  // A copy is refitted from the leaf's box to the part's, so the part must have its paths by now.
  JOV_VektPatternFill pattern = *leaf.GetAppearance().pattern;
  pattern.ChangeBox(leaf.GetBounds(), part.GetBounds());
  part.SetPatternFill(&pattern);
}

Rewritten MakeSeenPart(const Object& leaf, const ClipArea& area, bool bOutput) {
  if (area.IsEverywhere()) return std::nullopt;
  std::vector<const JOV_VektPath*> paths;
  if (bOutput)
    leaf.VisitOutputPaths([&paths](const JOV_VektPath& path) { paths.push_back(&path); });
  else
    paths = GetOperandPaths(leaf, false);
  const auto seen = area.Clip(leaf, paths);
  if (!seen) return std::nullopt;
  // This is an optional that holds a null pointer, not an empty one. CopyWithin passes the null
  // on, but takes std::nullopt for a leaf that is seen whole.
  if (seen->empty()) return nullptr;
  ObjectPointer part = bOutput ? MakeOutputLike(leaf) : MakeReworked(leaf);
  if (!bOutput) part->SetObjectId(leaf.GetObjectId());
  for (const JOV_VektPath& path : *seen) AddCopy(part->GetOwnPaths(), path);
  KeepPattern(*part, leaf);
  return part;
}

ObjectPointer MakeLoneLetter(const Object& glyph) {
  ObjectPointer shape = MakeReworked(glyph);
  glyph.VisitShownPaths([&](const JOV_VektPath& path) { AddCopy(shape->GetOwnPaths(), path); });
  // Where stones gave way to a neighbour's, only their outlines can say so.
  const bool isAlike =
      shape->GetOutputPathList().GetPathCount() == glyph.GetOutputPathList().GetPathCount();
  // If a letter lays 42 stones alone but 40 within its text, the counts differ, and the copy with
  // the stones' outlines is taken instead.
  return isAlike || !glyph.GetRhinestoneSettings() ? std::move(shape) : MakePlainCopy(glyph);
}

ObjectPointer MakeHolder(const Object& source, bool bFolder) {
  ObjectPointer holder = bFolder ? ObjectPointer(std::make_unique<JOV_VektObjectGroupFolder>())
                                 : std::make_unique<JOV_VektObjectGroup>();
  source.CopyAppearanceTo(*holder, Object::kCopyNames | Object::kCopyState);
  if (IsLettering(source)) holder->SetName(GetShownName(source));  // shapes don't tell the text
  holder->SetClipType(Object::kNoClip);
  return holder;
}

// The holder takes its name and state from the object, so it has to be made before the object is
// moved into it.
ObjectPointer PutIntoFrame(ObjectPointer object, const std::vector<JOV_VektPath>& frame) {
  ObjectPointer group = MakeHolder(*object, false);
  group->AddChild(std::move(object));
  Object* shape = group->AddChild(std::make_unique<JOV_VektObjectShape>());
  for (const JOV_VektPath& path : frame) AddCopy(shape->GetOwnPaths(), path);
  shape->SetCutDrawType(CutDrawType::kPrintCutPrint);
  shape->SetFillType(FillType::kNone);  // or it would cover the artwork once it is released
  group->SetClipType(Object::kClipPath);
  return group;
}

ObjectPointer CopyAsSeen(const Object& object, bool bOutput) {
  return CopyWithin(object, {}, false, bOutput);
}

ObjectChange RewriteLeaves(Sources sources, const Rewrite& rewrite, const Cancel& cancel,
                           Clipped clipped, bool bTextAsFolder) {
  ObjectChange change;
  for (const Object* source : sources)
    RewriteTree(*source, {rewrite, cancel, clipped, bTextAsFolder}, change);
  // A cancelled walk stops halfway, so what it has gathered is thrown away rather than handed out
  // in part.
  return cancel.IsCancelled() ? ObjectChange{} : std::move(change);
}

ObjectChange ReplaceLeaves(Sources sources, const Object& anchor, ObjectPointer result,
                           const TrimLine& trim) {
  // Noted now, because the result is moved away in the loop. Without a result this is a plain
  // deletion, and cut frames leave no lines.
  const bool keepsFrames = result != nullptr;
  if (result) result->SetKeepAspectRatio(anchor.GetKeepAspectRatio());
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
      if (keepsFrames)
        VisitSeen(*object, kCollectVisible | kWithCutFrames, [&instead](const auto& seen) {
          if (seen.isFrameLine) AddFrameLine(seen, instead);
        });
      if (trim)
        for (const ObjectPointer& line : instead) trim(*source, *line);
      // Comes after the trimming, so that the result isn't trimmed with the frame lines. The first
      // subtree of the anchor takes it, unless it went above a clip; after that the pointer is
      // null.
      if (source == &anchor) instead.insert(instead.begin(), std::move(result));
      change.Replace(*object, std::move(instead));
    }
  }
  return change;
}

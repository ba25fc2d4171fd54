/*
 * Cuts artwork down to a rectangle. CropToRect builds a new object from what lies inside, while
 * ChopToRect returns a change to the sources themselves. Both leave the geometry to AddCropped,
 * which clips closed paths together as areas where the mode asks for it and the rest one by one as
 * lines. ChopToRect runs over the leaves first and then lets FrameWholes deal with the pictures
 * and clipping groups that must stay in one piece.
 */
#include "document/operations/crop.h"

#include "document/objects/clip_area.h"
#include "document/operations/results.h"
#include "document/operations/split.h"
#include "document/paths/path_polygons.h"
#include "geometry/units.h"

using JOV_VektObjectUtilsCrop::Mode;

namespace {

using Object = JOV_VektObject;
using Rect = JOV_Rect<double>;
using Paths = std::vector<const JOV_VektPath*>;

void AddArea(Object& target, const Polygons& area, const Paths& paths, const Rect& rect) {
  AddPolygons(target.GetOwnPaths(),
              polygons::Combine(area, {RectToPolygon(rect)}, polygons::Operation::kIntersection),
              kRefitTolerance, paths);
}

/// The area between closed paths. False, adding nothing, when a part of them is no edge of it:
/// where two share a side, or one runs back along itself.
bool AddPieces(Object& target, const Paths& paths, const Rect& rect) {
  Polygons outlines;
  for (const JOV_VektPath* path : paths)
    if (path->IsClosed()) outlines.push_back(PathToPolyline(*path));
  const Polygons area = polygons::Clean(outlines, true);
  const double length = GetPerimeter(outlines);
  // Edges lost in cleaning show as missing length. Two squares of side 100 with a common side have
  // 800 before and 600 after, and the 200 between exceed the 1.08 allowed here.
  if (length - GetPerimeter(area) > 1 + length / 10'000) return false;
  AddArea(target, area, paths, rect);
  return true;
}

/// The closed paths that cross the edge take all others with them to the clipper, since they may be
/// each other's holes.
void AddCropped(Object& target, const Object& leaf, Paths paths, Mode mode, const Rect& rect) {
  // Most of a large map lies in other tiles.
  std::erase_if(paths, [&](const auto* path) { return !rect.Touches(path->GetCurveBounds()); });
  // True for a closed path that reaches both into the rectangle and out of it, which clipping as a
  // line would leave open.
  const auto isOpened = [&](const JOV_VektPath* path) {
    const Rect& box = path->GetCurveBounds();
    return path->IsClosed() && rect.Touches(box) && !rect.Contains(box);
  };
  bool isAreaCut = mode != Mode::kLines && std::ranges::any_of(paths, isOpened);
  if (isAreaCut && mode == Mode::kArea) AddArea(target, GetEnclosedArea(leaf, paths), paths, rect);
  // On failure nothing was added, so the loop below tries each cut path by itself, and one that
  // fails even alone is clipped as a line.
  if (isAreaCut && mode == Mode::kPieces) isAreaCut = AddPieces(target, paths, rect);
  for (const JOV_VektPath* path : paths) {
    // Already part of the clipped area; adding it again would double its edge.
    if (isAreaCut && path->IsClosed()) continue;
    if (mode == Mode::kPieces && isOpened(path) && AddPieces(target, {path}, rect)) continue;
    for (const JOV_VektPath& piece : ClipToRect(*path, rect)) AddCopy(target.GetOwnPaths(), piece);
  }
  KeepPattern(target, leaf);
}

/// Pictures, clipping groups and masks stay whole and get a frame. True when one stays.
bool FrameWholes(const Object& object, const Rect& rect, ObjectChange& change) {
  if (object.IsHiddenWithChildren() || (object.IsLocked() && !object.IsLayer())) return false;
  if (object.GetKind() != Object::kImage && !GetClipFrame(object)) {
    bool stays = false;
    // The |= calls FrameWholes for each child even after one stays, where || would stop and leave
    // the later ones unframed.
    for (const auto& child : object.GetChildren()) stays |= FrameWholes(*child, rect, change);
    return stays;
  }
  const Rect box = Unite(object.GetBounds(), object.GetOutputBounds());
  if (rect.Contains(box)) return true;
  ObjectPointer framed;
  if (rect.Touches(box)) {
    JOV_VektPathList frame;
    const Rect common = Intersect(box, rect);
    // A box without width or height has an empty intersection, which is no use as a frame, so the
    // whole rectangle becomes one.
    framed = PutIntoFrame(object.Clone(), {*frame.AddRect(common.IsEmpty() ? rect : common)});
  }
  const bool stays = framed && framed->GetOutputBounds() != Rect{};
  change.Replace(object, stays ? std::move(framed) : nullptr);
  return stays;
}

}  // namespace

ObjectPointer JOV_VektObjectUtilsCrop::CropToRect(const Object& object, Mode mode,
                                                  const Rect& rect) {
  // Once stones are plain circles, a clip around them would leave parts of those on its edge.
  if (object.GetRhinestoneSettings())
    if (const Rewritten whole = MakeSeenPart(object, ClipArea::Around(object), true))
      return *whole ? CropToRect(**whole, mode, rect) : nullptr;
  ObjectPointer result;
  if (object.IsContainer()) {
    result = MakeHolder(object, false);
    for (const Object* leaf : GetSeenLeaves(object, kCollectAll))
      if (ObjectPointer piece = CropToRect(*leaf, mode, rect)) result->AddChild(std::move(piece));
  } else {
    Paths paths;
    object.VisitOutputPaths([&paths](const JOV_VektPath& path) { paths.push_back(&path); });
    result = MakeOutputLike(object);
    AddCropped(*result, object, paths, mode, rect);
  }
  return result->GetPathCount() > 0 ? std::move(result) : nullptr;
}

OperationResult JOV_VektObjectUtilsChop::ChopToRect(Sources sources, const Rect& rect,
                                                    const Cancel& cancel) {
  if (rect.IsEmpty() || !Rect(-kFarthest, -kFarthest, kFarthest, kFarthest).Contains(rect))
    return OperationResult::Refuse(kRefusalBadNumbers);
  bool isSomethingLeft = false;
  const auto chop = [&](const Object& leaf) -> Rewritten {
    // With a rectangle from 0 to 100, a leaf from 20 to 60 stays as it is, one from 90 to 130 is
    // cut, and one from 150 on is deleted by the null.
    if (rect.Contains(leaf.GetBounds())) {
      isSomethingLeft = true;
      return std::nullopt;
    }
    if (!rect.Touches(leaf.GetBounds())) return nullptr;
    ObjectPointer shape = MakeReworked(leaf);
    AddCropped(*shape, leaf, GetOperandPaths(leaf, false), Mode::kArea, rect);
    isSomethingLeft |= shape->GetPathCount() > 0;
    return shape;
  };
  ObjectChange change = RewriteLeaves(sources, chop, cancel, Clipped::kLeftAlone);
  // A cancelled run may have covered only some of the leaves, so its change is dropped whole.
  if (cancel.IsCancelled()) return {};
  for (const Object* source : sources) isSomethingLeft |= FrameWholes(*source, rect, change);
  if (!isSomethingLeft) return OperationResult::Refuse(kRefusalNothingLeft);
  return change;
}

/*
 * Turns strokes into filled shapes, leaf by leaf. OutlineAll takes one tolerance from the bounds
 * of the whole selection and gives RewriteLeaves a function that builds the stroke's area as
 * polygons, refits them as paths and fills them with the stroke's colour and alpha. If the shape
 * still shows without its stroke, a strokeless clone goes into a folder ahead of the outline;
 * otherwise the outline alone is the result.
 */
#include "editing/operations/stroke_outline.h"

#include "document/drawing/painting.h"
#include "document/objects/dash_object.h"
#include "document/operations/results.h"
#include "document/paths/path_polygons.h"

namespace {

// Closed and open paths are widened separately, since only open ones have ends to cap, and then
// united into one area. The join and cap enums index the two tables, so the tables must keep the
// order of the enums. Half the width goes to either side: a stroke 4 wide reaches 2 from its line.
Polygons GetStrokeArea(const JOV_VektObject& leaf) {
  using polygons::End;
  using polygons::Join;
  constexpr Join kJoins[] = {Join::kMiter, Join::kRound, Join::kSquare};
  constexpr End kCaps[] = {End::kButt, End::kRound, End::kSquare};
  double width = 0, miterLimit = 0;
  StrokeJoin join = StrokeJoin::kMiter;
  StrokeCap cap = StrokeCap::kButt;
  leaf.GetStrokeWidth(width);
  leaf.GetMiterLimit(miterLimit);
  leaf.GetStrokeJoin(join);
  leaf.GetStrokeCap(cap);

  Polygons closed, open;
  JOV_VektObjectDash dashes;
  for (const JOV_VektPath* path : GetOperandPaths(dashes.Build(leaf, true) ? dashes : leaf))
    (path->IsClosed() ? closed : open).push_back(PathToPolyline(*path));
  const auto widen = [&](const Polygons& paths, End end) {
    return polygons::Offset(paths, width / 2, {kJoins[int(join)], miterLimit * 0.99, end});
  };
  return polygons::Combine(widen(closed, End::kClosedLine), widen(open, kCaps[int(cap)]),
                           polygons::Operation::kUnion);
}

/// What is still seen of a shape without its stroke, or null. The rest would be cut unseen, along
/// the middle of the stroke's new shape.
ObjectPointer MakeInside(const JOV_VektObject& leaf) {
  ObjectPointer inside = leaf.Clone();
  inside->SetStrokeType(StrokeType::kNone);
  if (leaf.GetRhinestoneSettings()) return inside;
  // A dashed or hatched object shows no fill.
  if (!leaf.HasFill() || leaf.GetDashSettings() || leaf.GetLineFillSettings() ||
      GetShownArea(leaf).empty())
    return nullptr;
  if (leaf.GetAppearance().HasShadow()) return inside;
  // Counts down, so that removing a path doesn't shift the indices of those still to be looked at.
  for (size_t i = inside->GetOwnPaths().GetPathCount(); i-- > 0;)
    if (JOV_VektPath* path = inside->GetOwnPaths().GetPath(i); !path->IsClosed())
      inside->GetOwnPaths().RemovePath(path);
  return inside;
}

Rewritten Outline(const JOV_VektObject& leaf, double tolerance) {
  if (leaf.GetKind() != JOV_VektObject::kShape || !(leaf.HasStroke() || leaf.GetLineFillSettings()))
    return std::nullopt;
  ObjectPointer outline = MakeShapeLike(leaf, false);
  AddPolygons(outline->GetOwnPaths(), GetStrokeArea(leaf), tolerance);
  // A stroke that yields no area, as from a shape without paths, gives no result, so the leaf
  // isn't swapped for an empty shape.
  if (outline->GetPathCount() == 0) return std::nullopt;
  double alpha = 1;
  leaf.GetStrokeAlpha(alpha);
  outline->SetName(leaf.GetName().Std() + " (stroke)");
  outline->SetGradient(nullptr);
  outline->SetFillType(FillType::kColor);
  outline->SetFillColor(GetPainting(leaf).strokeColor);
  outline->SetFillAlpha(alpha);
  outline->SetDashSettings(nullptr);
  outline->SetStrokeType(StrokeType::kNone);
  // It has two edges of its own, whichever the line repeated.
  if (const auto alone = leaf.GetAppearance().typeAlone) outline->SetCutDrawType(*alone);

  ObjectPointer inside = MakeInside(leaf);
  if (!inside) return outline;
  ObjectPointer folder = MakeHolder(leaf, true);
  folder->AddChild(std::move(inside));
  folder->AddChild(std::move(outline));
  return folder;
}

}  // namespace

OperationResult JOV_VektObjectUtilsStrokePath::OutlineAll(Sources sources, const Cancel& cancel) {
  const double tolerance = GetRefitTolerance(ComputeBounds(sources));
  const auto outline = [=](const JOV_VektObject& leaf) { return Outline(leaf, tolerance); };
  return RewriteLeaves(sources, outline, cancel, Clipped::kInPlace);
}

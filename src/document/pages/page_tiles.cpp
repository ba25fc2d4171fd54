/*
 * Gathers the outlines and the extent of what a page shows and fits tiles to them. GetTiledDesign
 * goes through the page twice: first for the outlines, clipped and turned into points, with those
 * that are cut kept apart from the rest, then for the box around what is visible. FitTilesToPage
 * hands the result to the tiling, with the mat's size from the caller or from the document.
 */
#include "document/pages/page_tiles.h"

#include <cmath>

#include "document/data.h"
#include "document/objects/seen.h"
#include "document/objects/shown_name.h"
#include "document/pages/page.h"
#include "geometry/plane.h"

namespace {

using Box = JOV_Rect<double>;

/// The points of an outline; null where it has no length.
std::shared_ptr<const JOV_VektTilingData::Line> GetLine(const JOV_VektPath& path) {
  // The furthest a chord may lie from its curve, in the path's units.
  constexpr double kFlat = 0.05;
  JOV_VektTilingData::Line line;
  const auto add = [&line](JOV_Point<double> at) { line.emplace_back(float(at.x), float(at.y)); };
  path.VisitSegments([&](const JOV_VektPath::Segment& segment) {
    // Only the first segment adds its start; the others begin where the last one ended.
    if (line.empty()) add(segment.start->Position());
    if (segment.IsCurve()) {
      const JOV_BezierCurve curve = segment.GetCurve();
      const double bend = std::max(Length(curve.start - curve.control1 * 2 + curve.control2),
                                   Length(curve.control1 - curve.control2 * 2 + curve.end));
      // The usual bound for cubic curves, from the larger second difference of the control points.
      // A bend of 6 gives the root of 90, rounded up to 10 pieces, so 9 points are added between
      // the ends. A curve as straight as a line gives 0 and adds only its end.
      const double pieces = std::ceil(std::sqrt(0.75 * bend / kFlat));
      for (double i = 1; i < pieces; ++i) add(curve.GetPointAtTFrom(i / pieces));
    }
    add(segment.end->Position());
  });
  if (line.empty()) return nullptr;
  return std::make_shared<const JOV_VektTilingData::Line>(std::move(line));
}

// Climbs from the object itself towards the root; a pointer left over at the end is the hidden one
// that was met.
bool IsHidden(const JOV_VektObject* object) {
  while (object && !object->IsHiddenWithChildren()) object = object->GetParent();
  return object;
}

/// It isn't only printed. What repeats a cut edge is cut with that.
bool IsCut(const JOV_VektAppearance& look) {
  // Where typeAlone is set it goes before cutDrawType.
  return GetLineType(look.typeAlone.value_or(look.cutDrawType)).IsCut();
}

}  // namespace

JOV_VektTilingData::Design GetTiledDesign(const JOV_VektPage& page) {
  // One empty list, shared by the pictures: they have a box but no lines to cut.
  static const auto kNothing = std::make_shared<const std::vector<JOV_VektTilingData::Line>>();
  JOV_VektTilingData::Design design;
  // A map may have a hundred thousand streets: only those at a clip's edge are clipped.
  constexpr unsigned kAll = kWithPictures | kMasksForPictures;
  VisitSeen(page.GetRoot(), kAll | kFramesForPaint | kWithCutFrames, [&design](const auto& seen) {
    const Box shown = seen.area.GetBounds(seen.leaf);
    // Weeding lines are of no use where the artwork is cut already.
    if (shown == Box{} || IsWeeding(seen.leaf)) return;
    // A cut line in a hidden layer goes to the hidden ones too, though the leaf itself may be
    // visible.
    const bool isCut = IsCut(seen.leaf.GetAppearance()) && !IsHidden(&seen.leaf);
    auto& outlines = isCut ? design.outlines : design.hidden;
    const auto add = [&](const JOV_VektPath& path) {
      outlines.push_back({path.GetCurveBounds(), seen.leaf.GetObjectId()});
      if (seen.leaf.GetKind() == JOV_VektObject::kImage)
        outlines.back().cut = kNothing;
      else
        outlines.back().line = GetLine(path);
    };
    std::vector<const JOV_VektPath*> atEdge;
    seen.leaf.VisitShownPaths([&](const JOV_VektPath& path) {
      const Box& box = path.GetCurveBounds();
      // The cheap test of the boxes comes first, so that the clip isn't asked about paths wholly
      // outside.
      const ClipArea::Sight sight = shown.Touches(box) ? seen.area.Judge(box) : ClipArea::kUnseen;
      if (sight == ClipArea::kSeen) add(path);
      if (sight == ClipArea::kAtTheEdge) atEdge.push_back(&path);
    });
    if (atEdge.empty()) return;
    // Null means that there are no clipped pieces to use, and the paths are then taken whole. An
    // empty list adds nothing.
    if (const auto pieces = seen.area.Clip(seen.leaf, atEdge))
      std::ranges::for_each(*pieces, add);
    else
      for (const JOV_VektPath* path : atEdge) add(*path);
  });
  // Unlike the first pass this one collects only what is visible, so hidden objects don't enlarge
  // the box. It unites the bounds for both values of bOutput.
  VisitSeen(page.GetRoot(), kAll | kWithCutFrames | kCollectVisible, [&design](const auto& seen) {
    for (const bool bOutput : {false, true})
      design.box = Unite(design.box, seen.area.GetBounds(seen.leaf, bOutput));
  });
  return design;
}

void FitTilesToPage(JOV_VektTilingData& tiling, const JOV_VektPage& page,
                    JOV_Point<double> matSize) {
  JOV_VektTilingData::Design design = GetTiledDesign(page);
  tiling.FitToPage(design.box, matSize.x, matSize.y, std::move(design.outlines),
                   std::move(design.hidden));
}

void FitTilesToPage(JOV_VektTilingData& tiling, const JOV_VektPage& page) {
  // Needs a page that belongs to a document; for a clone the mat's size has to be given.
  FitTilesToPage(tiling, page, page.GetData()->GetMatSizeOriented());
}

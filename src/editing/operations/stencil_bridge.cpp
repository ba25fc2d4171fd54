/*
 * Makes a bar of a given width between two points and either cuts it out of the sources or joins
 * it to what it crosses. For a cut, the ends of the bar are first moved on into or out of shapes
 * whose edge is near. For a join, the crossed leaves of one source are taken out and their union
 * with the bar is put in their place.
 */
#include "editing/operations/stencil_bridge.h"

#include <cmath>
#include <unordered_set>

#include "document/objects/shape.h"
#include "document/operations/boolean.h"
#include "document/operations/results.h"
#include "document/operations/shape_clipper.h"
#include "document/operations/split.h"
#include "geometry/lines.h"
#include "geometry/plane.h"
#include "geometry/units.h"

using namespace JOV_VektShapeClipper;

namespace {

// The rewriting removes the crossed leaves and collects clones of them, from which the joined
// shape is made afterwards. When nothing is crossed, the change is returned before any of that.
ObjectChange JoinCrossed(const JOV_VektObject& source, const JOV_VektObject& bridge) {
  const ClipOperand bar = ObjectToPolygons(bridge);
  ObjectChange::Objects copies;
  ObjectList crossed;
  // The line that a clip's frame becomes would swallow all that lies in it.
  std::unordered_set<int64_t> artwork;
  for (const JOV_VektObject* leaf : GetLeaves(source)) artwork.insert(leaf->GetObjectId());
  const auto take = [&](const JOV_VektObject& leaf) -> Rewritten {
    // The comparison of boxes comes first, as it spares most far leaves the costly intersection of
    // polygons.
    const JOV_Rect<double> box = leaf.GetOutputBounds();
    if (!artwork.contains(leaf.GetObjectId()) || !box.Touches(bridge.GetBounds()) ||
        CombineOperands({ObjectToPolygons(leaf).area}, bar, kIntersection).IsEmpty())
      return std::nullopt;
    // The clones are owned by `copies`. Their addresses stay the same when that list grows, so the
    // plain pointers hold.
    crossed.push_back(copies.emplace_back(leaf.Clone()).get());
    return nullptr;
  };
  ObjectChange change = RewriteLeaves(ObjectList{&source}, take);
  if (crossed.empty()) return change;
  // Chosen before the bar joins the list, so that the result looks like the artwork and not like
  // the bar.
  const JOV_VektObject& look = ChooseLook(crossed);
  crossed.push_back(&bridge);
  ObjectPointer joined = MakePart(look, UnionForOffset(crossed), {}, false);
  for (const JOV_VektObject* leaf : crossed) joined->MergeZList(*leaf);
  // At least one leaf was crossed, so there is a first replacement to put the shape into.
  change.replacements[0].objects.push_back(std::move(joined));
  return change;
}

/// Both ends of the bar come to lie in a shape, or both outside, if its edge is that near: the bar
/// reaches an island that it has missed, and leaves no thread of what it crosses. It goes well over
/// the edge, which may be slanted, but through nothing narrow.
void ReachAcross(const std::vector<PolygonRegion>& shapes, JOV_Point<double> start,
                 JOV_Point<double>& end, bool bInto, double reach) {
  // Fixed before the loop, so that several shapes together can't carry the end farther than the
  // reach.
  const JOV_Point<double> farthest = end + Unit(end - start) * reach;
  for (const PolygonRegion& region : shapes) {
    // Going in needs a start inside and an end outside the shape, going out the reverse. Otherwise
    // the ends already agree.
    if (region.Contains(start) != bInto || region.Contains(end) == bInto) continue;
    JOV_VektPathList onwards;
    AddPolygon(onwards, {end, farthest}, false);
    const auto met = ClipToRegion(*onwards.GetPaths()[0], region, bInto);
    if (met.empty()) continue;
    const JOV_Point<double> near = met[0].GetNodes().front().Position(),
                            far = met[0].GetNodes().back().Position();
    // If the stretch beyond the edge goes on to the farthest point, the end moves there; if it
    // stops earlier, the end goes to its middle. A stretch from 4 to 10 past the old end gives 7.
    end = IsNear(far, farthest, kFineTolerance) ? farthest : (near + far) * 0.5;
  }
}

}  // namespace

OperationResult JOV_VektObjectUtilsStencilBridge::Apply(Sources sources,
                                                        const StencilBridgeSettings& settings) {
  JOV_Point<double> start = settings.start * kDocumentUnitsPerInch;
  JOV_Point<double> end = settings.end * kDocumentUnitsPerInch;
  const double half = settings.fWidth * kDocumentUnitsPerInch / 2;
  // The negation refuses NaN as well, and a single coordinate that isn't finite spoils the sum, so
  // one test covers all four.
  if (!(half >= kFineTolerance && half < kFarthest) ||
      !std::isfinite(start.x + start.y + end.x + end.y))
    return OperationResult::Refuse(kRefusalBadNumbers);
  if (settings.bCut) {
    const double reach = settings.fReach * kDocumentUnitsPerInch;
    std::vector<PolygonRegion> shapes;
    for (const JOV_VektObject* leaf : GetSeenLeaves(sources))
      shapes.emplace_back(ObjectToPolygons(*leaf).area);
    for (const auto& [isInto, farthest] :
         {std::pair(true, std::max(half, reach)), {false, reach}}) {
      // The bar is led into shapes first and out of them afterwards, each time at both ends, and
      // the second call sees the end that the first has moved. Going in reaches at least half the
      // width: with a half of 3 and a reach of 2, it is 3 in and 2 out.
      ReachAcross(shapes, start, end, isInto, farthest);
      ReachAcross(shapes, end, start, isInto, farthest);
    }
  }
  // Half the width square to the bar; added and subtracted at both ends it gives the four corners.
  const JOV_Point<double> aside = GetPerpendicularPoint(start, end, true, half) - start;
  JOV_VektObjectShape bridge;
  AddPolygon(bridge.GetOwnPaths(), {start + aside, end + aside, end - aside, start - aside}, true);
  if (settings.bCut)
    return JOV_VektObjectUtilsBoolOp::CutWithFirst(bridge, sources, {.held = {start, end}});
  // Only the first source that the bar crosses is joined to it, the ones after it stay as they
  // are.
  for (const JOV_VektObject* source : sources)
    if (ObjectChange change = JoinCrossed(*source, bridge); !change.IsEmpty()) return change;
  return {};
}

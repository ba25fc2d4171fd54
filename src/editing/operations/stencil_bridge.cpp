#include "editing/operations/stencil_bridge.h"

#include <cmath>
#include <unordered_set>

#include "document/objects/shape.h"
#include "document/operations/boolean.h"
#include "document/operations/results.h"
#include "document/operations/shape_clipper.h"
#include "geometry/lines.h"
#include "geometry/units.h"

using namespace JOV_VektShapeClipper;

namespace {

ObjectChange JoinCrossed(const JOV_VektObject& source, const JOV_VektObject& bridge) {
  const ClipOperand bar = ObjectToPolygons(bridge);
  ObjectChange::Objects copies;
  ObjectList crossed;
  // The line that a clip's frame becomes would swallow all that lies in it.
  std::unordered_set<int64_t> artwork;
  for (const JOV_VektObject* leaf : GetLeaves(source)) artwork.insert(leaf->GetObjectId());
  const auto take = [&](const JOV_VektObject& leaf) -> Rewritten {
    const JOV_Rect<double> box = leaf.GetOutputBounds();
    if (!artwork.contains(leaf.GetObjectId()) || !box.Touches(bridge.GetBounds()) ||
        CombineOperands({ObjectToPolygons(leaf).area}, bar, kIntersection).IsEmpty())
      return std::nullopt;
    crossed.push_back(copies.emplace_back(leaf.Clone()).get());
    return nullptr;
  };
  ObjectChange change = RewriteLeaves(ObjectList{&source}, take);
  if (crossed.empty()) return change;
  const JOV_VektObject& look = ChooseLook(crossed);
  crossed.push_back(&bridge);
  ObjectPointer joined = MakePart(look, UnionForOffset(crossed), {}, false);
  for (const JOV_VektObject* leaf : crossed) joined->MergeZList(*leaf);
  change.replacements[0].objects.push_back(std::move(joined));
  return change;
}

}  // namespace

OperationResult JOV_VektObjectUtilsStencilBridge::Apply(Sources sources,
                                                        const StencilBridgeSettings& settings) {
  const JOV_Point<double> start = settings.start * kDocumentUnitsPerInch;
  const JOV_Point<double> end = settings.end * kDocumentUnitsPerInch;
  const double half = settings.fWidth * kDocumentUnitsPerInch / 2;
  if (!(half >= kFineTolerance && half < kFarthest) ||
      !std::isfinite(start.x + start.y + end.x + end.y))
    return OperationResult::Refuse(kRefusalBadNumbers);
  const JOV_Point<double> aside = GetPerpendicularPoint(start, end, true, half) - start;
  JOV_VektObjectShape bridge;
  AddPolygon(bridge.GetOwnPaths(), {start + aside, end + aside, end - aside, start - aside}, true);
  if (settings.bCut)
    return JOV_VektObjectUtilsBoolOp::CutWithFirst(bridge, sources, {.held = {start, end}});
  for (const JOV_VektObject* source : sources)
    if (ObjectChange change = JoinCrossed(*source, bridge); !change.IsEmpty()) return change;
  return {};
}

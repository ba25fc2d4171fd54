/*
 * Holds what the shadow effects share: making a filled shape from an outline, adding it to a
 * change behind its sources, and running an effect separately for sources that don't belong
 * together. RunApart takes an area for each source or works them out itself. GroupTouching turns
 * these areas into groups, the effect runs once for each group, and the changes are joined into
 * one result.
 */
#include "effects/outlines/shadows.h"

#include <map>
#include <numeric>

#include "document/objects/shape.h"
#include "document/operations/common_place.h"
#include "workspace/apply.h"

namespace {

enum ShadowTexts { kNoShadow = 114018 };

bool IsOnlyPrinted(const JOV_VektObject* object) {
  return object->GetKind() == JOV_VektObject::kImage ||
         (object->IsPrinted() && !object->GetAppearance().GetLineType().IsCut());
}

// Cutting goes before drawing, and drawing before printing. For a picture with an unprinted cut
// line around it, the picture is passed over as an image and the line because of the print, so the
// answer is kPrintCutPrint.
CutDrawType GetLineTypeOf(Sources objects) {
  // The line by which a print is cut out says nothing of the print's shadow.
  const bool isOfPrint = std::ranges::any_of(objects, IsOnlyPrinted);
  const auto isWorked = [&](auto isMeant) {
    return std::ranges::any_of(objects, [&](const JOV_VektObject* object) {
      return object->GetKind() != JOV_VektObject::kImage && object->CanBeCut() &&
             (object->IsPrinted() || !isOfPrint) &&
             isMeant(object->GetAppearance().GetLineType().work);
    });
  };
  if (isWorked([](CutAction work) { return work != CutAction::kDraw; })) return CutDrawType::kCut;
  return isWorked([](CutAction) { return true; }) ? CutDrawType::kDraw
                                                  : CutDrawType::kPrintCutPrint;
}

std::vector<ObjectList> GroupTouching(Sources sources, const std::vector<Polygons>& areas) {
  constexpr double kTouch = 0.05;
  Polygons all;
  for (const Polygons& area : areas) polygons::Append(all, area);
  // Each area grows by 0.05, so two of them meet across a gap of up to about 0.1. Dropping the
  // holes puts what lies inside a ring on the ring's island.
  all = polygons::Offset(all, kTouch);
  const auto getArea = [](const Polygon& outline) { return polygons::GetArea({outline}); };
  std::erase_if(all, [&](const Polygon& outline) { return getArea(outline) < 0; });
  std::ranges::sort(all, std::greater(), getArea);  // so that the outermost are found first
  std::vector<PolygonRegion> islands;
  for (const Polygon& outline : all) islands.emplace_back(Polygons{outline});

  // Each source starts as its own leader. The value sources.size() marks an island that no source
  // has reached yet, and any index is smaller.
  std::vector<size_t> leader(sources.size()), onIsland(islands.size(), sources.size());
  std::iota(leader.begin(), leader.end(), 0);
  const auto findLeader = [&leader](size_t i) {
    while (leader[i] != i) i = leader[i];
    return i;
  };
  for (size_t i = 0; i < sources.size(); ++i)
    for (const Polygon& outline : areas[i]) {
      // One point of an outline is enough, as the outline lies inside its grown island as a whole.
      // The bounds are checked first because that is cheaper.
      const auto island = std::ranges::find_if(islands, [&](const PolygonRegion& region) {
        return region.GetBounds().Contains(outline[0]) && region.Contains(outline[0]);
      });
      if (island == islands.end()) continue;
      size_t& first = onIsland[size_t(island - islands.begin())];
      first = std::min(first, i);
      // The lower index leads, so groups come out in the order of their first sources. If source 2
      // has outlines on the islands of 0 and 1, the first makes 0 its leader and the second puts 1
      // under 0, which gives one group of three.
      const auto [lower, upper] = std::minmax({findLeader(first), findLeader(i)});
      leader[upper] = lower;
    }
  // A source without outlines has stayed its own leader and gets a group of its own.
  std::map<size_t, ObjectList> groups;
  for (size_t i = 0; i < sources.size(); ++i) groups[findLeader(i)].push_back(sources[i]);
  std::vector<ObjectList> result;
  for (auto& [first, group] : groups) result.push_back(std::move(group));
  return result;
}
}  // namespace

ObjectPointer MakeShadowShape(Sources objects, const ClipOperand& outline, const JOV_Color& color) {
  ObjectPointer shape = std::make_unique<JOV_VektObjectShape>();
  // A hatching would be cut through the shadow and not be seen there.
  using namespace JOV_VektShapeClipper;
  AddOperand(*shape, outline.lines.empty()
                         ? outline
                         : CombineOperands(outline.WithoutLines(), {{}, outline.lines}, kUnion));
  for (const JOV_VektObject* object : objects) shape->MergeZList(*object);
  shape->SetFillType(FillType::kColor);
  shape->SetFillColor(color);
  shape->SetStrokeType(outline.lines.empty() ? StrokeType::kNone : StrokeType::kColor);
  shape->SetStrokeColor(color);
  shape->SetCutDrawType(GetLineTypeOf(objects));
  return shape;
}

// Needs at least one source, since the first one sets the place.
OperationResult AddBehind(Sources sources, ObjectPointer shadow, const char* name) {
  if (shadow->GetPathCount() == 0) return OperationResult::Refuse(kNoShadow);
  shadow->SetName(name);
  ObjectChange change;
  change.Add(ObjectChange::kBehindSource, sources[0], std::move(shadow));
  return change;
}

OperationResult RunApart(Sources sources, const std::vector<Polygons>& areas,
                         const ShadowRun& run) {
  OperationResult all;
  for (const ObjectList& group : GroupTouching(sources, areas)) {
    OperationResult part = run(group);
    // A refusal counts only if no group gives a change. When one of three groups is refused, the
    // result has the changes of the other two and no refusal. If all are refused, the last reason
    // stays.
    if (part.IsRefused()) all.refusal = part.refusal;
    std::ranges::move(part.change.additions, std::back_inserter(all.change.additions));
    std::ranges::move(part.change.replacements, std::back_inserter(all.change.replacements));
  }
  if (!all.change.IsEmpty()) all.refusal = 0;
  return all;
}

OperationResult RunApart(Sources sources, const ShadowRun& run) {
  using namespace JOV_VektShapeClipper;
  constexpr double kHairline = 0.05;  // for open lines
  std::vector<Polygons> areas;
  for (const JOV_VektObject* source : sources) {
    // An open line has no area by itself, so it is grown by a hairline to take part in the
    // grouping.
    const SeenLeaves seen = GetSeenLeaves(*source, kCollectVisible | kWithPictures);
    Polygons& area =
        areas.emplace_back(OffsetPolygons(UnionForOffset(seen), {.fDelta = kHairline}));
    // The effect runs here for each source alone, just to learn where its shadow falls. These
    // results are dropped, and it runs again for each group.
    for (const auto& addition : run({&source, 1}).change.additions)
      for (const ObjectPointer& shadow : addition.objects)
        polygons::Append(area, OffsetPolygons(ObjectToPolygons(*shadow), {.fDelta = kHairline}));
  }
  return RunApart(sources, areas, run);
}

bool HasOthersBetween(const Workspace& workspace) {
  const std::vector<JOV_VektObject*> sources = GetSelectedSources(workspace);
  return !sources.empty() && CountHidden(sources, kCollectVisible | kWithPictures, false)[0] > 0;
}

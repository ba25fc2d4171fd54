/*
 * Computes unions, intersections, differences and offsets of vector outlines. Gather turns objects
 * into a ClipOperand, in which closed paths become a polygon area and are kept as its sources,
 * while open paths stay lines. CombineOperands and OffsetPolygons work on such operands, and
 * AddOperand writes area and lines back into a shape. For several objects, UnionForOffset also
 * closes narrow slits between neighbours and clips loose strokes against the united area.
 */
#include "document/operations/shape_clipper.h"

#include "document/objects/shape.h"
#include "document/operations/results.h"
#include "document/operations/split.h"
#include "foundation/limits.h"
#include "geometry/box_tree.h"
#include "geometry/curved_offset.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace JOV_VektShapeClipper {
namespace {

using polygons::Operation;

std::vector<const JOV_VektPath*> GetPaths(const JOV_VektObject& leaf,
                                          const JOV_VektClipSettings& settings) {
  std::vector<const JOV_VektPath*> paths = GetOperandPaths(leaf, settings.bWithAttachments);
  if (settings.bOuterPathsOnly && !paths.empty()) {
    // This has to run before GetPlace is asked. It is called on the list of the first path, so the
    // others must come from that same list.
    paths[0]->GetList()->ClassifyPaths();
    std::erase_if(paths, [](const auto* path) { return path->GetPlace() == JOV_VektPath::kInner; });
  }
  return paths;
}

/// Whoever names a leaf means it, even if it is a picture.
SeenLeaves GetParts(const JOV_VektObject& object) {
  if (object.IsContainer()) return GetSeenLeaves(object, kCollectAll);
  SeenLeaves alone;
  alone.Add(object, {});
  return alone;
}

using Edge = PolygonRegion::Edge;

JOV_Rect<double> GetReach(const Edge& edge) {
  return Grown(BoxBetween(edge.start, edge.end), kWidestSlit);
}

/// Beyond a slit the edge runs the other way. Where two only cross there is none.
bool AreBanks(const Edge& edge, const Edge& other) {
  // `back` runs against its edge, so banks give a positive dot product. Edges from (0, 0) to (1,
  // 0) and from (1, d) to (0, d) give dot 1 and cross 0, and pass if d is below kWidestSlit. A
  // cross product below 0.5 means less than 30 degrees between them.
  const JOV_Point<double> way = Unit(edge.end - edge.start), back = Unit(other.start - other.end);
  return Dot(way, back) > 0 && std::abs(Cross(way, back)) < 0.5 &&
         GetSegmentDistance(edge.start, edge.end, other.start, other.end) < kWidestSlit;
}

/// What fills the slits that are open between areas in their union.
Polygons FillSlits(const std::vector<Polygons>& areas, const Polygons& united) {
  struct Bank {
    Edge edge;
    size_t nArea;
    bool isShared = false;
  };
  constexpr double kOverlap = 0.01;
  const PolygonRegion region(united);
  std::vector<Bank> banks;
  // First come the edges that face an opposite edge of the union, where uniting has left a slit.
  for (size_t area = 0; area < areas.size(); ++area)
    for (const Polygon& polygon : areas[area])
      for (size_t i = 0; i < polygon.size(); ++i) {
        limits::Check(0);
        const Edge edge{polygon[i], polygon[(i + 1) % polygon.size()]};
        if (std::ranges::any_of(region.GetEdgesNear(GetReach(edge)),
                                [&](const Edge& other) { return AreBanks(edge, other); }))
          banks.push_back({edge, area});
      }
  const BoxTree tree(banks.size(), [&](size_t i) { return GetReach(banks[i].edge); });
  // Then banks of different areas are paired; a narrow gap within one shape belongs to its drawing
  // and stays. A hit marks both edges, so a long one is found through a short one beside its
  // middle, though its own ends are far from that.
  for (Bank& bank : banks) {
    limits::Check(0);
    for (const JOV_Point<double> end : {bank.edge.start, bank.edge.end})
      for (size_t i = 0; (i = tree.FindEnclosing(BoxBetween(end, end), i)) != SIZE_MAX; ++i)
        if (banks[i].nArea != bank.nArea && AreBanks(bank.edge, banks[i].edge))
          banks[i].isShared = bank.isShared = true;
  }
  Polygons fill;
  for (const auto& [edge, area, isShared] : banks) {
    if (!isShared) continue;
    const auto& [a, b] = edge;
    // Gives the edge some body, a strip on its left: for a = (0, 0) and b = (10, 0), `in` is (0,
    // 0.01). The overlap lets the fill merge with the shape instead of merely touching it.
    const JOV_Point<double> in = Unit(JOV_Point<double>{a.y - b.y, b.x - a.x}) * kOverlap;
    fill.push_back({a, b, b + in, a + in});
  }
  // So fine that all else comes back to where it was.
  constexpr double kFiner = 64, kReach = kWidestSlit / 2 * kFiner;
  constexpr polygons::OffsetStyle kSharp{polygons::Join::kMiter, 10};
  polygons::Transform(fill, Matrix3x3::Scale(kFiner, kFiner));
  // Growing by half of kWidestSlit makes the strips on both banks meet. Shrinking by as much takes
  // the growth back, except where they have merged.
  fill = polygons::Offset(polygons::Offset(fill, kReach, kSharp), -kReach, kSharp);
  polygons::Transform(fill, Matrix3x3::Scale(1 / kFiner, 1 / kFiner));
  return fill;
}

/// With `loose` the lines of leaves that have no area go there instead, with the width of their
/// stroke, and the others grow together.
ClipOperand Gather(Sources objects, const JOV_VektClipSettings& settings,
                   std::vector<std::pair<JOV_VektPath, double>>* loose = nullptr) {
  ClipOperand operand;
  std::vector<Polygons> areas;
  for (const JOV_VektObject* object : objects)
    for (const JOV_VektObject* leaf : GetParts(*object)) {
      const std::vector<const JOV_VektPath*> paths = GetPaths(*leaf, settings);
      // Areas are kept apart by leaf, because FillSlits has to tell their edges apart. The
      // reference is good for this round of the loop, as the next emplace_back may move the
      // elements.
      const Polygons& area = areas.emplace_back(GetEnclosedArea(*leaf, paths));
      for (const JOV_VektPath* path : paths)
        if (path->IsClosed())
          operand.sources.push_back(*path);
        else if (loose && area.empty())
          loose->emplace_back(*path, leaf->GetAppearance().strokeWidth);
        else
          operand.lines.push_back(*path);
    }
  for (const Polygons& area : areas) polygons::Append(operand.area, area);
  // Appended areas can overlap until Clean unites them. A single one is taken as GetEnclosedArea
  // gave it.
  if (areas.size() > 1) operand.area = polygons::Clean(operand.area);
  if (!loose) return operand;
  if (Polygons slits = FillSlits(areas, operand.area); !slits.empty()) {
    polygons::Append(operand.area, std::move(slits));
    operand.area = polygons::Clean(operand.area);
  }
  return operand;
}

void AddClippedLines(ClipOperand& result, const std::vector<JOV_VektPath>& lines,
                     const Polygons& area, bool bInside) {
  if (lines.empty()) return;
  const PolygonRegion region(area);
  for (const JOV_VektPath& line : lines)
    std::ranges::move(ClipToRegion(line, region, bInside), std::back_inserter(result.lines));
}

ObjectPointer MakeResult(Sources objects, const ClipOperand& operand,
                         const JOV_VektClipSettings& settings) {
  ObjectPointer shape = MakePart(*objects[0], operand, settings, false);
  for (const JOV_VektObject* object : objects) shape->MergeZList(*object);
  return shape;
}

}  // namespace

ClipOperand ObjectToPolygons(const JOV_VektObject& object, const JOV_VektClipSettings& settings) {
  return Gather(ObjectList{&object}, settings);
}

// The area stays empty even for closed paths, so combining such an operand trims its outlines and
// fills nothing.
ClipOperand ObjectToLines(const JOV_VektObject& object, const JOV_VektClipSettings& settings) {
  ClipOperand operand;
  for (const JOV_VektObject* leaf : GetParts(object))
    for (const JOV_VektPath* path : GetPaths(*leaf, settings)) operand.lines.push_back(*path);
  return operand;
}

ClipOperand UnionForOffset(Sources objects, const JOV_VektClipSettings& settings) {
  // The lines that a shape has besides its area, as a hatching, are its drawing and stay.
  std::vector<std::pair<JOV_VektPath, double>> loose;
  // A single object has no neighbours, so its lines aren't set apart and no slits are looked for.
  ClipOperand operand = Gather(objects, settings, objects.size() > 1 ? &loose : nullptr);
  if (loose.empty()) return operand;
  const PolygonRegion region(operand.area);
  // A stroke drawn just beside an edge is seen as one with it.
  for (const auto& [path, stroke] : loose)
    std::ranges::move(ClipBeside(path, region, std::max(stroke, kWidestSlit)),
                      std::back_inserter(operand.lines));
  return operand;
}

ClipOperand CombineOperands(const ClipOperand& first, const ClipOperand& second, Code code) {
  // With the operands exchanged, both are first minus second. An operand from ObjectToLines has no
  // area, so the difference has none either, and what remains is the second's lines outside the
  // first.
  if (code == kSecondMinusFirst || code == kSecondLinesMinusFirst)
    return CombineOperands(second, first, kFirstMinusSecond);
  const Operation operation = code == kUnion          ? Operation::kUnion
                              : code == kIntersection ? Operation::kIntersection
                              : code == kExclude      ? Operation::kExclusiveOr
                                                      : Operation::kDifference;
  ClipOperand result{polygons::Combine(first.area, second.area, operation)};
  for (const ClipOperand* operand : {&first, &second})
    std::ranges::copy(operand->sources, std::back_inserter(result.sources));
  // Lines are cut by the other operand's area, not by its lines. The pieces inside stay for an
  // intersection, those outside for the other codes. A difference drops the lines of what is
  // subtracted.
  AddClippedLines(result, first.lines, second.area, code == kIntersection);
  if (operation != Operation::kDifference)
    AddClippedLines(result, second.lines, first.area, code == kIntersection);
  return result;
}

Polygons OffsetPolygons(const ClipOperand& operand, const JOV_VektClipSettings& settings) {
  // Else rounding decides which corners of a triangle reach the least limit, 2, and are cut off.
  const double miterLimit = std::max(settings.fMiterLimit, 2.) * 1.01;
  // As unsigned, negative join types are large too, so -1 and 7 both end up as 2, mitred. A miter
  // limit of 10 becomes 10.1, and one of 1 is raised to 2 and gives 2.02.
  polygons::OffsetStyle style{polygons::Join(std::min(unsigned(settings.nJoinType), 2u)),
                              miterLimit};
  Polygons area = OffsetCurved(operand.area, settings.fDelta, style);
  // An open line has no inside to shrink into, so a delta that isn't above zero leaves the lines
  // out.
  if (operand.lines.empty() || !(settings.fDelta > 0)) return area;
  Polygons lines;
  for (const JOV_VektPath& line : operand.lines) lines.push_back(PathToPolyline(line));
  style.end = polygons::End::kButt;
  return polygons::Combine(area, polygons::Offset(lines, settings.fDelta, style),
                           Operation::kUnion);
}

void AddOperand(JOV_VektObject& shape, const ClipOperand& operand,
                const JOV_VektClipSettings& settings) {
  std::vector<const JOV_VektPath*> sources;
  for (const JOV_VektPath& source : operand.sources) sources.push_back(&source);
  // Adds to the paths that the shape has already, by which OffsetObject builds its result in
  // steps. Without curve fitting the tolerance is 0.
  AddPolygons(shape.GetOwnPaths(), operand.area, settings.bFitCurves ? settings.fTolerance : 0,
              sources);
  for (const JOV_VektPath& line : operand.lines) AddCopy(shape.GetOwnPaths(), line);
}

ObjectPointer MakePart(const JOV_VektObject& leaf, const ClipOperand& operand,
                       const JOV_VektClipSettings& settings, bool bWithName) {
  ObjectPointer part = MakeShapeLike(leaf, bWithName);
  AddOperand(*part, operand, settings);
  // Compares the bounds of leaf and part, so the paths have to be in before.
  KeepPattern(*part, leaf);
  return part;
}

ObjectPointer CombinePair(const JOV_VektObject& first, const JOV_VektObject& second, Code code,
                          const JOV_VektClipSettings& settings) {
  const ClipOperand a = ObjectToPolygons(first, settings);
  const ClipOperand b = code == kSecondLinesMinusFirst ? ObjectToLines(second, settings)
                                                       : ObjectToPolygons(second, settings);
  // Null needs both operands to be empty. If the operation itself leaves nothing, the result is a
  // shape without paths.
  if (a.IsEmpty() && b.IsEmpty()) return nullptr;
  return MakeResult(ObjectList{&first, &second}, CombineOperands(a, b, code), settings);
}

ObjectPointer UnionShapes(Sources objects, const JOV_VektClipSettings& settings) {
  if (objects.size() < 2) return nullptr;
  return MakeResult(objects, UnionForOffset(objects, settings), settings);
}

ObjectPointer OffsetObject(const JOV_VektObject& object, const JOV_VektClipSettings& settings) {
  auto shape = std::make_unique<JOV_VektObjectShape>();
  const ClipOperand operand = ObjectToPolygons(object, settings);
  AddOperand(*shape, {OffsetPolygons(operand, settings)}, settings);
  if (settings.nOffsetSides == settings.kWithOwnPaths)
    AddOperand(*shape, ObjectToLines(object, settings), settings);
  if (settings.nOffsetSides == settings.kOutAndIn) {
    JOV_VektClipSettings inwards = settings;
    // For a delta of 2 this second pass uses -2 on the same operand. Open lines then have no part
    // in it, as OffsetPolygons widens them for positive deltas alone.
    inwards.fDelta = -settings.fDelta;
    AddOperand(*shape, {OffsetPolygons(operand, inwards)}, settings);
  }
  return shape;
}

void SimplifyObject(JOV_VektObject& object, const JOV_VektClipSettings& settings) {
  // Has to be complete before the paths it is read from are cleared. It holds copies, so clearing
  // doesn't touch it.
  const ClipOperand operand = ObjectToPolygons(object, settings);
  object.GetOwnPaths().Clear();
  AddOperand(object, operand, settings);
}

}  // namespace JOV_VektShapeClipper

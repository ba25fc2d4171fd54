/*
 * Cuts the front object out of those behind it and keeps the overlap as an inlay, with an optional
 * gap between. Execute works out two areas, the hole for the backs and the inlay for the front,
 * and AddPieces clips each leaf with one of them. After a cut, DropSlivers removes thin remains
 * along the hole, for which FindNarrow, SplitApart and Surroundings do the geometry. Cancelled
 * steps return early with unfinished results, so Execute checks for this before it uses them.
 */
#include "effects/outlines/knockout.h"

#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/operations/boolean.h"
#include "document/operations/offset.h"
#include "document/operations/results.h"
#include "effects/window/fx_dialog.h"
#include "geometry/box_tree.h"
#include "geometry/plane.h"
#include "geometry/units.h"

using namespace JOV_VektShapeClipper;
using JOV_VektObjectUtilsBoolOp::TrimOutline;
using JOV_VektObjectUtilsBoolOp::UniteShapes;

namespace {

enum KnockoutTexts { kKnockout = 114122, kNeedsTwo = 114019 };

// 0.15 mm in document units.
constexpr double kSliver = 0.15 / 25.4 * kDocumentUnitsPerInch;
constexpr double kRounding = 0.03;  // of outlines that were offset

// Shrinking makes strips below the sliver width vanish, and growing can't bring them back: one of
// 0.1 mm loses 0.075 mm on both sides and is gone. The extra rounding covers edges that return
// slightly off, which would otherwise count as narrow.
Polygons FindNarrow(const Polygons& area) {
  const auto offset = [](const Polygons& polygons, double distance) {
    return polygons::Offset(polygons, distance, {polygons::Join::kMiter, 12});
  };
  return polygons::Combine(area, offset(offset(area, -kSliver / 2), kSliver / 2 + kRounding),
                           polygons::Operation::kDifference);
}

/// The parts of an area, each with its holes.
std::vector<Polygons> SplitApart(const Polygons& area) {
  std::vector<Polygons> parts;
  for (const Polygon& outline : area)
    if (polygons::GetArea({outline}) > 0) parts.push_back({outline});
  // From small to large, so that the search below meets the innermost outline around a hole first.
  // The regions are built after this because they share their indices with the parts.
  std::ranges::sort(parts, {}, polygons::GetArea);
  const std::vector<PolygonRegion> regions(parts.begin(), parts.end());
  const BoxTree tree(parts.size(), [&regions](size_t i) { return regions[i].GetBounds(); });
  for (const Polygon& hole : area) {
    if (polygons::GetArea({hole}) > 0) continue;
    const JOV_Rect<double> box = polygons::GetBounds({hole});
    size_t around = tree.FindEnclosing(box, 0);
    // The tree compares boxes alone, and a box may enclose a hole that its outline doesn't, as in
    // the bend of an L. So a corner of the hole is tested as well.
    while (around < parts.size() && !regions[around].Contains(hole[0]))
      around = tree.FindEnclosing(box, around + 1);
    if (around < parts.size()) parts[around].push_back(hole);
  }
  return parts;
}

/// An area of which many small ones take their share.
class Surroundings {
 public:
  explicit Surroundings(Polygons area) : m_Area(std::move(area)) {
    for (const Polygon& outline : m_Area) m_vBoxes.push_back(polygons::GetBounds({outline}));
  }

  Polygons Intersect(const Polygons& small) const {
    const JOV_Rect<double> box = polygons::GetBounds(small);
    Polygons near;
    // An outline whose box stays clear of the small area can't change the result, so the clipper
    // is spared it.
    for (size_t i = 0; i < m_Area.size(); ++i)
      if (m_vBoxes[i].Touches(box)) near.push_back(m_Area[i]);
    return polygons::Combine(small, near, polygons::Operation::kIntersection);
  }

 private:
  const Polygons m_Area;
  std::vector<JOV_Rect<double>> m_vBoxes;
};

// Measures from the box around the area, so it may also answer yes for an area that keeps farther
// away.
bool IsNear(const Polygons& area, const PolygonRegion& hole) {
  return !hole.GetEdgesNear(Grown(polygons::GetBounds(area), kSliver)).empty();
}

/// The outlines that the hole may have changed, those beside them and those around them.
Polygons FindNear(const Polygons& area, const PolygonRegion& hole) {
  Polygons near;
  std::ranges::copy_if(area, std::back_inserter(near),
                       [&hole](const Polygon& outline) { return IsNear({outline}, hole); });
  return near;
}

/// Where a shape ends a hair beyond the hole, as those of a trace do, no material holds together.
/// What was as narrow before is meant, and what joins wider parts would leave more pieces.
void DropSlivers(Polygons& area, const Polygons& former, const PolygonRegion& hole,
                 const Cancel& cancel) {
  using enum polygons::Operation;
  const Polygons near = FindNear(area, hole), narrow = FindNarrow(near);
  // What is narrow now but wasn't before the cut.
  Polygons added = polygons::Combine(narrow, FindNarrow(FindNear(former, hole)), kDifference);
  if (added.empty()) return;
  const Surroundings made(std::move(added)), wide(polygons::Combine(near, narrow, kDifference));
  Polygons slivers;
  for (const Polygons& part : SplitApart(narrow)) {
    if (cancel.IsCancelled()) return;
    if (!IsNear(part, hole)) continue;
    // At least half of a part has to be new: with 1.5 of an area of 4 it stays.
    if (polygons::GetArea(made.Intersect(part)) < polygons::GetArea(part) / 2) continue;
    // Grown a little so that it overlaps the wide parts it borders on. If it meets two or more
    // separate ones, it is a bridge and stays; a tip or a loose strip goes. The grown form is also
    // what gets cut away, so that no hair is left.
    const Polygons grown = polygons::Offset(part, kRounding);
    if (SplitApart(wide.Intersect(grown)).size() < 2) polygons::Append(slivers, grown);
  }
  if (!slivers.empty()) area = polygons::Combine(area, slivers, kDifference);
}

/// Each shape gives a piece in its own look.
void AddPieces(JOV_VektObject& result, const char* name, const JOV_VektObject& source,
               const ClipOperand& clip, Code code, const Cancel& cancel) {
  auto group = std::make_unique<JOV_VektObjectGroup>();
  group->SetName(name);
  const PolygonRegion region(clip.area);
  for (const JOV_VektObject* leaf : GetSeenLeaves(source)) {
    if (cancel.IsCancelled()) return;
    // A leaf clear of the clip has nothing to give to an intersection, but survives a difference
    // whole, as a plain copy.
    const bool isMet = leaf->GetOutputBounds().Touches(region.GetBounds());
    if (!isMet && code == kIntersection) continue;
    ObjectPointer piece;
    if (isMet) {
      const ClipOperand former = ObjectToPolygons(*leaf);
      ClipOperand part = CombineOperands(former, clip, code);
      // Needs the area from before the cut to tell new slivers from thin places that the shape
      // already had.
      if (code == kFirstMinusSecond) DropSlivers(part.area, former.area, region, cancel);
      if (cancel.IsCancelled()) return;
      piece = MakePart(*leaf, part);
    } else {
      piece = MakePlainCopy(*leaf);
    }
    if (piece->GetPathCount() > 0) group->AddChild(std::move(piece));
  }
  // Empty groups are left out, so that a result without children tells Execute that nothing
  // remains.
  if (!group->GetChildren().empty()) result.AddChild(std::move(group));
}

class JOV_VektKnockoutDialog : public FxDialog<JOV_VektKnockoutSettings> {
 public:
  explicit JOV_VektKnockoutDialog(Workspace& workspace)
      : FxDialog(
            workspace,
            {"JOVNS_VektKnockoutWindowController", kKnockout, kFxUndoName, FxWindow::kAutomatic},
            JOV_VektObjectUtilsKnockout::Execute) {
    AddLength('eSpc', m_Settings.fGap, {-10, 40, 0.05});
  }
};

const CommandRows kCommands{{'mOKn', ShowFx<JOV_VektKnockoutDialog>, HasMultipleSelected}};

}  // namespace

OperationResult JOV_VektObjectUtilsKnockout::Execute(Sources sources,
                                                     const JOV_VektKnockoutSettings& settings,
                                                     const Cancel& cancel) {
  const double gap = settings.fGap * kDocumentUnitsPerInch;
  if (const int refusal = JOV_VektOffsetSettings{.fDistance = gap}.GetRefusal())
    return OperationResult::Refuse(refusal);
  ObjectList shapes = CollectMembers(sources);
  std::erase_if(shapes, [](const JOV_VektObject* source) { return GetLeaves(*source).empty(); });
  if (shapes.size() < 2) return OperationResult::Refuse(kNeedsTwo);
  // The last of the list is the front. `backs` refers to the others within `shapes`, which
  // therefore has to stay unchanged from here on.
  const JOV_VektObject& front = *shapes.back();
  const Sources backs = Sources(shapes).first(shapes.size() - 1);

  const ClipOperand cutter = UniteShapes(front);
  const ClipOperand offset{gap != 0 ? OffsetPolygons(cutter, {.fMiterLimit = 8, .fDelta = gap})
                                    : Polygons()};
  ClipOperand inlay = UniteShapes(backs).WithoutLines();
  // Below 0 the inlay shrinks inside a hole of the front's own size; above 0 the hole grows around
  // a full inlay. Either way the gap opens on one side of the outline.
  if (gap < 0) inlay = CombineOperands(inlay, offset, kIntersection);

  ObjectPointer result = std::make_unique<JOV_VektObjectGroupFolder>();
  result->SetName("<Knockout>");
  const ClipOperand hole = gap > 0 ? offset : cutter.WithoutLines();
  for (const JOV_VektObject* back : backs)
    AddPieces(*result, "Back", *back, hole, kFirstMinusSecond, cancel);
  AddPieces(*result, "Front", front, inlay, kIntersection, cancel);
  if (cancel.IsCancelled()) return {};
  if (result->GetChildren().empty()) return OperationResult::Refuse(kRefusalNothingLeft);
  return ReplaceLeaves(shapes, front, std::move(result), [&](const auto& source, auto& line) {
    // Lines are trimmed with the same areas as the pieces: the front's by the inlay, the others by
    // the hole.
    const bool isFront = &source == &front;
    TrimOutline(line, isFront ? inlay : hole, isFront, {});
  });
}

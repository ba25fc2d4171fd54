/*
 * Sets outlines off outwards or inwards by a distance. Run rewrites leaf by leaf: it turns a leaf
 * into polygons, takes out the open lines that are to stay, offsets the rest and copies the kept
 * lines back in. Whether a line stays can depend on all sources together, so their closed areas
 * are computed when a line first asks and then shared within that run. MakeOffset unites its
 * sources first and keeps the union for further calls.
 */
#include "document/operations/offset.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "document/objects/shape.h"
#include "document/operations/results.h"
#include "document/operations/split.h"
#include "geometry/plane.h"

using namespace JOV_VektShapeClipper;

namespace {

enum OffsetTexts { kTooWide = 102004, kSomeTooThin = 142060 };

JOV_VektClipSettings GetClipSettings(const JOV_VektOffsetSettings& settings) {
  return {.bOuterPathsOnly = settings.bOuterPathsOnly,
          .bFitCurves = settings.bFitCurves,
          .fTolerance = settings.fTolerance,
          .nJoinType = settings.nJoinType,
          .fMiterLimit = settings.fMiterLimit,
          .fDelta = settings.fDistance};
}

/// All that is closed in the sources, the frames that are cut included, before and after.
struct ClosedAreas {
  ClipOperand closed;
  PolygonRegion old;
  PolygonRegion grown;
  std::optional<PolygonRegion> grownMore;  // by a fifth, once it is asked for
};

// The tolerance is added after the factor, so that what ends right on the new edge counts as
// covered. With a distance of 10 and a factor of 1.2, the polygons grow by 12 plus the tolerance.
PolygonRegion Grow(const ClipOperand& closed, JOV_VektClipSettings settings, double factor) {
  settings.fDelta = factor * settings.fDelta + kRefitTolerance;
  return PolygonRegion(OffsetPolygons(closed, settings));
}

ClosedAreas GetClosedAreas(Sources sources, const JOV_VektClipSettings& settings) {
  constexpr double kSlack = 1;  // a fold may end just beside the card's edge
  ClipOperand closed;
  for (const JOV_VektObject* leaf : GetSeenLeaves(sources, kCollectEditable | kWithCutFrames))
    polygons::Append(closed.area, ObjectToPolygons(*leaf, settings).area);
  return {
      closed, PolygonRegion(polygons::Offset(closed.area, kSlack)), Grow(closed, settings, 1), {}};
}

/// The longer part of it does.
bool LiesIn(const JOV_VektPath& line, const PolygonRegion& region) {
  double inside = 0;
  for (const JOV_VektPath& piece : ClipToRegion(line, region, true)) inside += piece.GetLength();
  return inside > line.GetLength() / 2;
}

/// As on a sewing pattern's edge: a strip around it would add nothing to the new one, or hardly
/// anything where that is rounded.
bool IsNotch(const JOV_VektPath& line, ClosedAreas& areas, const JOV_VektClipSettings& settings) {
  if (!ClipToRegion(line, areas.grown, false).empty()) return false;
  if (!areas.grownMore) areas.grownMore = Grow(areas.closed, settings, 1.2);
  JOV_VektPathList strip;
  AddPolygons(strip, OffsetPolygons({.lines = {line}}, settings));
  // False asks for what lies outside, so each edge of the strip must stay within the wider areas.
  // A strip without paths passes.
  return std::ranges::all_of(strip.GetPaths(), [&](const auto& edge) {
    return ClipToRegion(*edge, *areas.grownMore, false).empty();
  });
}

}  // namespace

int JOV_VektOffsetSettings::GetRefusal() const {
  // The miter limit is tested in negated form because NaN fails both comparisons and is then
  // refused as well.
  if (!std::isfinite(fDistance) || !std::isfinite(fTolerance) ||
      !(fMiterLimit >= 0 && fMiterLimit <= 1000))
    return kRefusalBadNumbers;
  return std::abs(fDistance) > kWidest ? kTooWide : 0;
}

OperationResult JOV_VektObjectUtilsOffset::Run(Sources sources,
                                               const JOV_VektOffsetSettings& settings,
                                               const Cancel& cancel) {
  if (const int refusal = settings.GetRefusal()) return OperationResult::Refuse(refusal);
  if (settings.fDistance == 0 && !settings.bOuterPathsOnly) return {};
  JOV_VektClipSettings clip = GetClipSettings(settings);
  clip.bWithAttachments = false;
  // Taking the smaller value lets the size of the drawing tighten the tolerance asked for, but
  // never loosen it.
  clip.fTolerance = std::min(clip.fTolerance,
                             GetRefitTolerance(Grown(ComputeBounds(sources), settings.fDistance)));
  const bool movesEdges = std::ranges::any_of(GetLeaves(sources), &JOV_VektObject::CanBeCut);
  std::optional<ClosedAreas> closed;
  bool isTooThin = false;  // one of them
  const auto offset = [&](const JOV_VektObject& leaf) -> Rewritten {
    ClipOperand outline = ObjectToPolygons(leaf, clip);
    const auto isInside = [&](const JOV_VektPath& line) {
      if (!closed) closed = GetClosedAreas(sources, clip);
      return LiesIn(line, closed->old);
    };
    // A strip around a fold or slit would be cut out of the card.
    const auto stays = [&](const JOV_VektPath& line) {
      // The order of these tests matters: isInside fills `closed`, which IsNotch then
      // dereferences. A leaf with any area keeps all its lines, as does a distance of 0 or below,
      // without the areas being computed.
      return !outline.area.empty() || settings.fDistance <= 0 || isInside(line) ||
             IsNotch(line, *closed, clip);
    };
    // Lines that become strips move to the front, and the range returned is the tail that stays.
    // It points into outline.lines, so the copy must be made before the erase.
    const auto kept = std::ranges::stable_partition(outline.lines, std::not_fn(stays));
    const std::vector<JOV_VektPath> lines(kept.begin(), kept.end());
    outline.lines.erase(kept.begin(), kept.end());
    ObjectPointer shape = MakeReworked(leaf);
    AddOperand(*shape, {OffsetPolygons(outline, clip)}, clip);
    const bool isRepeat = leaf.GetAppearance().typeAlone && !leaf.CanBeCut();
    // This comes before the test for an empty shape: a repeat whose lines all stay has no new
    // paths at this point, yet its type must still change.
    if (isRepeat && movesEdges && outline.area.empty() && std::ranges::any_of(lines, isInside))
      shape->SetCutDrawType(CutDrawType::kPrintCutPrint);  // or it is cut beside the new edge
    else if (shape->GetPathCount() == 0)
      return isTooThin |= !outline.area.empty(), std::nullopt;
    else if (isRepeat && !movesEdges)
      shape->SetCutDrawType(*leaf.GetAppearance().typeAlone);  // an edge of its own
    // Added last, because the path count above must show what the offset alone gave: kept lines
    // would hide that an area has vanished.
    for (const JOV_VektPath& line : lines) AddCopy(shape->GetOwnPaths(), line);
    return shape;
  };
  OperationResult result = RewriteLeaves(sources, offset, cancel, Clipped::kAsAreas);
  if (!isTooThin) return result;
  // If no leaf has changed, a vanished one makes this a refusal; if others have, their change
  // stands and the user gets a note.
  if (result.change.IsEmpty()) return OperationResult::Refuse(kRefusalNothingLeft);
  result.note = kSomeTooThin;
  return result;
}

ObjectPointer JOV_VektObjectUtilsOffset::OffsetObject(const JOV_VektObject& object,
                                                      const JOV_VektOffsetSettings& settings) {
  if (settings.GetRefusal()) return nullptr;
  return JOV_VektShapeClipper::OffsetObject(object, GetClipSettings(settings));
}

ObjectPointer JOV_VektObjectUtilsOffset::MakeOffset(const JOV_VektOffsetSettings& settings) {
  if (settings.GetRefusal()) return nullptr;
  const JOV_VektClipSettings clip = GetClipSettings(settings);
  const unsigned flags = (settings.bVisibleOnly ? kCollectVisible : kCollectAll) |
                         (settings.bSkipLocked ? kCollectUnlocked : kCollectAll);
  ObjectList leaves = GetLeaves(m_vSources, flags);
  // Leaves are compared by pointer only, which is why the sources must stay unchanged while the
  // union is kept.
  if (!m_Union || leaves != m_vUnited || m_bOuterPathsOnly != settings.bOuterPathsOnly) {
    m_Union = UnionForOffset(GetSeenLeaves(m_vSources, flags), clip);
    m_vUnited = std::move(leaves);
    m_bOuterPathsOnly = settings.bOuterPathsOnly;
  }
  auto shape = std::make_unique<JOV_VektObjectShape>();
  AddOperand(*shape, {OffsetPolygons(*m_Union, clip)}, clip);
  for (const JOV_VektObject* leaf : m_vUnited) shape->MergeZList(*leaf);
  const JOV_Color grey(0x88, 0x88, 0x88);
  shape->SetFillColor(grey);
  shape->SetStrokeColor(grey);
  return shape;
}

// JOV_VektCutJobList::FindShortfall: what the page asks for and the jobs don't do.

#include <algorithm>
#include <map>

#include "cutting/job/job_list.h"
#include "document/objects/seen.h"
#include "document/output/output_objects.h"
#include "document/pages/page.h"
#include "geometry/plane.h"

namespace {

enum Texts : unsigned {
  kTooWide = 3167,
  kTooLong = 3168,
  kCopiesRunOff = 111032,
  kTileTooLarge = 126200,
  kOffTheMat = 126205,
  kNotDrawn = 132400,
  kNotCut = 132401,
  kBought = 132402,
  kOutsideTiles = 132403,
};

using Box = JOV_Rect<double>;
using Objects = std::vector<JOV_VektObject*>;

/// In either direction, by more than tiles are rounded.
bool IsLarger(const Box& box, const Box& room) {
  return std::max(box.Width() - room.Width(), box.Height() - room.Height()) >= 1;
}

}  // namespace

unsigned JOV_VektCutJobList::FindCopiesMisfit(const JOV_VektCutter& cutter) const {
  if (!UsesCopies() || m_vJobs.empty()) return 0;
  const JOV_Point<double> excess = GetCopiesSize() - GetCopyArea();
  constexpr double kHair = 1e-6;
  if (std::max(excess.x, excess.y) >= kHair)
    return (m_Layout.bVertical ? excess.x : excess.y) >= kHair ? kTooWide : kTooLong;
  // Copies go on from where the design lies, which may leave no room for those that would fit.
  if (cutter.GetSettings().GetCutMode() != CutMode::kWysiwyg) return 0;
  CutLayout layout = GetLayout();
  layout.tile = m_vJobs.front().m_rcTile;
  const Box material = GetMaterialRect(cutter);
  const Box job = layout.tile ? Intersect(layout.bounds, *layout.tile) : layout.bounds;
  Box all = material;
  for (const Matrix3x3& place : JobPlacement(cutter, layout).GetPreviewMatrices())
    all =
        Unite(all, BoxBetween(place.Map({job.left, job.top}), place.Map({job.right, job.bottom})));
  return IsLarger(all, material) ? kCopiesRunOff : 0u;
}

bool JOV_VektCutJobList::IsInActiveTile(const JOV_VektObject& object) const {
  const JOV_VektTilingData& tiling = m_pPage->GetTilingData();
  return !m_bTiles || std::ranges::any_of(tiling.GetTiles(), [&](const auto& tile) {
    return tile.bActive && Box(tiling.GetTileCutRect(tile)).Touches(object.GetOutputBounds());
  });
}

CutShortfall JOV_VektCutJobList::FindShortfall(const JOV_VektCutter& cutter) const {
  std::map<unsigned, CutShortfall::Weight> found;
  if (const unsigned misfit = FindCopiesMisfit(cutter)) found[misfit] = CutShortfall::kRefused;
  const CutLayout layout = GetLayout();
  // A roll is longer than any mat, so that it is for the user to say.
  if (std::ranges::any_of(m_vJobs, [&](const JOV_VektCutJob& job) {
        return job.m_rcTile &&
               IsLarger(Intersect(Box(*job.m_rcTile), layout.bounds), layout.GetMatRect());
      }))
    found[kTileTooLarge] = CutShortfall::kAsked;

  std::unordered_set<const JOV_VektObject*> inJobs, leftOut;
  for (const JOV_VektCutJob& job : m_vJobs)
    for (const JOV_VektCutJob::Member& member : job.m_vObjects)
      inJobs.insert(m_vObjects[member.nOrder]);
  const JOV_VektCutterSettings& settings = cutter.GetSettings();
  for (JOV_VektObject* object : m_vObjects) {
    if (!m_Ticked.contains(object)) {
      const Objects sources = m_CutObjects.GetSources(object);
      leftOut.insert(sources.begin(), sources.end());
    } else if (inJobs.contains(object) || !IsWanted(*object) || IsColorKey(*object) ||
               !IsInActiveTile(*object)) {
      continue;
    } else if (m_bWithoutBought && IsBought(object)) {
      found[kBought];
    } else if (!m_Options.bByMaterialPreset && !HasItsTool({object}, settings)) {
      const int holder = GetHolderOf(*object, settings.GetToolCount());
      found[settings.GetToolKind(holder) == kCutTool ? kNotDrawn : kNotCut];
    }
  }

  Box due;
  VisitSeen(m_pPage->GetRoot(), kCollectVisible | kWithCutFrames, [&](const auto& seen) {
    if (seen.leaf.CanBeCut() && !leftOut.contains(&seen.leaf) && IsWanted(seen.leaf) &&
        !IsColorKey(seen.leaf) && !m_ColorGroups.IsUnticked(seen.leaf))
      due = Unite(due, seen.area.GetBounds(seen.leaf, true));
  });
  if (m_Room && ReachesOutOf(due, *m_Room)) found[m_bTiles ? kOutsideTiles : kOffTheMat];

  CutShortfall shortfall;
  for (const auto& [text, weight] : found) {
    if (!shortfall.sText.empty()) shortfall.sText += "\n";
    shortfall.sText += JOV_String(text).Std();
    shortfall.nWeight = std::max(shortfall.nWeight, weight);
  }
  return shortfall;
}

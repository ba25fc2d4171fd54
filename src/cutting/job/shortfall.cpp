// JOV_VektCutJobList::FindShortfall: what the page asks for and the jobs don't do, and what the
// user has switched off.

#include <algorithm>
#include <map>

#include "cutting/job/job_list.h"
#include "document/attachments/rhinestones.h"
#include "document/objects/seen.h"
#include "document/objects/shown_name.h"
#include "document/operations/split.h"
#include "document/output/output_objects.h"
#include "document/pages/page.h"
#include "document/paths/path_polygons.h"
#include "foundation/localized_text.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

// These are text ids and also the keys of the map in FindShortfall. Since that map is sorted,
// their numbers set the order of the notes, and 0 is free to mean that nothing is amiss.
enum Texts : unsigned {
  kTooWide = 3167,
  kTooLong = 3168,
  kCopiesRunOff = 111032,
  kTileTooLarge = 126200,
  kPrintedOnce = 126202,
  kOffTheMat = 126205,
  kMasked = 130000,
  kNotDrawn = 132400,
  kBought = 132402,
  kOutsideTiles = 132403,
  kOneMaterial = 133200,
  kOnlySelection = 133201,
  kColorsCut = 133202,
  kMaterialsCut = 133203,
  kLayersCut = 133204,
  kTilesCut = 133205,
  kInsideWeld = 134250,
  kOtherHolders = 136040,
  kNotDrawnByOnlyHolder = 136042,
  kNotCutByOnlyHolder = 136044,
  kUndivided = 136061,
  kPenElsewhere = 136110,
  kNotCut = 137100,
  kBladeElsewhere = 137101,
  kPictureEdges = 137110,
  kNotInFile = 138300,
  kTileBeyondReach = 141100,
  kCopiesBeyondReach = 141101,
  kNotCreased = 143300,
  kNotDrawnInOneRun = 152500,
  kNotCutInOneRun = 152501,
  kStonesOverlap = 152600,
};

using Box = JOV_Rect<double>;
using Objects = std::vector<JOV_VektObject*>;
using Material = JOV_VektCutByMaterialPreset::CUT_MATERIAL_PRESET;

/// In either direction, by more than tiles are rounded.
bool IsLarger(const Box& box, const Box& room) {
  return std::max(box.Width() - room.Width(), box.Height() - room.Height()) >= 1;
}

/// Where lines lack their tool, it tells how they get it. A creasing wheel is none. Around a print
/// no run stops for another tool.
JOV_String GetNote(unsigned text, const JOV_VektCutterSettings& settings, bool bMayStop) {
  const bool bPen = text == kNotDrawn;
  if (!bPen && text != kNotCut) return JOV_String(text);
  const std::vector<const char*>& names = settings.GetProfile().holders;
  // The first holder that has the right kind of tool is named, ahead of the notes below. The
  // profile's list must have a name for every tool that the settings count.
  for (int holder = 0; holder < settings.GetToolCount(); ++holder)
    if (settings.GetToolKind(holder) == (bPen ? kDrawTool : kCutTool) &&
        IsForPens(settings, holder))
      return FormatString(bPen ? kPenElsewhere : kBladeElsewhere,
                          TranslateName(names[holder]).c_str());
  // Machines with several holders end here or on the next line; the notes on files and on an only
  // holder are for those with no more than one.
  if (names.size() > 1 && bMayStop) return JOV_String(bPen ? kNotDrawnInOneRun : kNotCutInOneRun);
  if (names.size() > 1) return JOV_String(text);
  if (settings.Has2(CAP2_NO_CUT)) return JOV_String(kNotInFile);
  return JOV_String(bPen ? kNotDrawnByOnlyHolder : kNotCutByOnlyHolder);
}

/// All run along the edges of pictures, as the outline does that an opaque one is imported with.
bool AreEdgesOfPictures(const std::vector<const JOV_VektObject*>& lines,
                        const JOV_VektObject& page) {
  constexpr double kBeside = 0.5;
  Polygons frames;
  VisitSeen(page, kCollectVisible | kWithPictures, [&frames](const auto& seen) {
    if (seen.leaf.GetKind() != JOV_VektObject::kImage) return;
    seen.leaf.VisitShownPaths([&](const JOV_VektPath& whole) {
      // Where Clip returns no value, the uncut path serves as the edge; otherwise only the parts
      // it leaves do.
      for (const JOV_VektPath& edge :
           seen.area.Clip(seen.leaf, {&whole}).value_or(ClipArea::Paths{whole}))
        frames.push_back(PathToPolyline(edge));
    });
  });
  // Without this, an empty list of lines would pass as lying along the edges, as nothing in it
  // could prove otherwise.
  if (frames.empty() || lines.empty()) return false;
  const PolygonRegion edges(frames);
  bool isBeside = true;
  for (const JOV_VektObject* line : lines)
    line->VisitOutputPaths([&](const JOV_VektPath& path) {
      isBeside = isBeside && RunsBeside(path, edges, kBeside, kBeside);
    });
  return isBeside;
}

}  // namespace

// Returns the id of one note, or 0. Size against the area comes first, then size against the
// reach, and last the place where the copies land, which is worked out only for WYSIWYG jobs.
unsigned JOV_VektCutJobList::FindCopiesMisfit(const JOV_VektCutter& cutter) const {
  if (!UsesCopies() || m_vJobs.empty()) return 0;
  const JOV_Point<double> excess = GetCopiesSize() - GetCopyArea();
  const JOV_Point<double> beyond = GetCopiesSize() - GetCopyRoom();
  // Copy sizes are in inches, so the slack, kept in document units, is converted; the last term
  // absorbs floating-point noise.
  constexpr double kHair = kSizeSlack / kDocumentUnitsPerInch + 1e-6;
  // Which axis counts as the width depends on the layout's direction. If both are exceeded, the
  // width is what gets told.
  if (std::max(excess.x, excess.y) >= kHair)
    return (m_Layout.bVertical ? excess.x : excess.y) >= kHair ? kTooWide : kTooLong;
  if (std::max(beyond.x, beyond.y) >= kHair) return kCopiesBeyondReach;
  // Copies go on from where the design lies, which may leave no room for those that would fit.
  if (cutter.GetSettings().GetCutMode() != CutMode::kWysiwyg) return 0;
  CutLayout layout = GetLayout();
  layout.tile = m_vJobs.front().m_rcTile;
  Box material = GetMaterialRect(cutter);
  if (m_Room && !layout.tile && layout.GetMatRect().Contains(material))
    material = Intersect(material, *m_Room * kDocumentUnitsPerInch);
  const Box job = layout.tile ? Intersect(layout.bounds, *layout.tile) : layout.bounds;
  // Starting from the material, the union grows only where a copy sticks out. With material up to
  // 1200, a copy ending at 1200.5 passes and one ending at 1210 runs off.
  Box all = material;
  for (const Matrix3x3& place : JobPlacement(cutter, layout).GetPreviewMatrices())
    all =
        Unite(all, BoxBetween(place.Map({job.left, job.top}), place.Map({job.right, job.bottom})));
  return IsLarger(all, material) ? kCopiesRunOff : 0u;
}

// Without tiling everything counts as inside; otherwise one active tile in which GetRoomInTile
// finds room is enough.
bool JOV_VektCutJobList::IsInActiveTile(const Box& box) const {
  const JOV_VektTilingData& tiling = m_pPage->GetTilingData();
  return !m_bTiles || std::ranges::any_of(tiling.GetTiles(), [&](const auto& tile) {
    return tile.bActive && GetRoomInTile(tiling.GetTileCutRect(tile), box);
  });
}

// Looks for a material that asks for tool values other than those in the settings, while the run
// takes the settings for everything. Groups for another kind of tool, or without a due object that
// has its own preset, don't count.
bool JOV_VektCutJobList::IgnoresMaterials(const JOV_VektCutterSettings& settings) const {
  const auto isOwn = [this](const Material::Entry& entry) {
    return IsDue(*entry.pObject) && entry.pObject->GetCutMaterialPreset();
  };
  return !m_Options.bByMaterialPreset &&
         std::ranges::any_of(m_MaterialPresetGroups.GetGroups(), [&](const auto& group) {
           const JOV_VektCutJob::Tool& used = settings.GetToolData(group.nTool);
           JOV_VektCutJob::Tool own = used;
           if (group.m_nKind != used.m_nKind || std::ranges::none_of(group.vEntries, isOwn))
             return false;
           // What another computer's list has may ask for anything. For a printed sheet the user
           // chooses among the materials that there are.
           if (!settings.ApplyObjectPreset(own, group))
             return m_Options.bCopies && !group.m_sName.IsEmpty() &&
                    (settings.SendsSpeed() || settings.SendsForce());
           // Two presets may have the same values.
           own.m_MaterialPreset = used.m_MaterialPreset;
           own.m_BladePreset = used.m_BladePreset;
           return own != used;
         });
}

// Lists what the user has switched off, joined into one line. Each tick list holds one entry per
// colour, material, layer or tile, and its length is the total in the text.
std::string JOV_VektCutJobList::DescribeChoices(const JOV_VektCutterSettings& settings) const {
  const auto isWanted = [this](const JOV_VektObject* object) { return IsWanted(*object); };
  // Only of what has something to cut.
  std::map<unsigned, std::vector<bool>> ticks;
  for (const auto& color : m_ColorGroups.GetGroups())
    if (std::ranges::any_of(color.vObjects, isWanted)) ticks[kColorsCut].push_back(color.bEnabled);
  for (const auto& material : m_MaterialPresetGroups.GetGroups()) {
    if (!m_Options.bTickedMaterials ||
        std::ranges::none_of(material.vEntries, isWanted, &Material::Entry::pObject))
      continue;
    ticks[kMaterialsCut].push_back(material.bEnabled);
    // Layers count only under a material that is on; those of one switched off are covered by the
    // material's own tick.
    for (const auto& entry : material.vEntries)
      if (material.bEnabled && isWanted(entry.pObject)) ticks[kLayersCut].push_back(entry.bEnabled);
  }
  for (const auto& tile : m_pPage->GetTilingData().GetTiles())
    if (m_bTiles && std::ranges::any_of(m_vObjects, [&](const JOV_VektObject* object) {
          return IsDue(*object) && !IsColorKey(*object) &&
                 Box(tile.rect).Touches(object->GetOutputBounds());
        }))
      ticks[kTilesCut].push_back(tile.bActive);

  std::string line;
  const auto add = [&line](const JOV_String& text) {
    line += (line.empty() ? "" : " · ") + text.Std();
  };
  if (IgnoresMaterials(settings)) add(JOV_String(kOneMaterial));
  if (m_bSelectedOnly && std::ranges::any_of(m_Ticked, [](const JOV_VektObject* object) {
        return object->GetKind() != JOV_VektObject::kImage && !object->IsSelected();
      }))
    add(JOV_String(kOnlySelection));
  // Ticks of on, off, on are told as 2 of 3; a list with everything on says nothing.
  for (const auto& [text, on] : ticks)
    if (const auto count = std::ranges::count(on, true); count < std::ssize(on))
      add(FormatString(text, int(count), int(on.size())));
  return line;
}

// Gathers notes by text id and then joins them. A bare `found[id]` adds a note with the zero
// weight, or leaves the weight of one already there; assigning kAsked or kRefused sets it. The
// heaviest note weighs for the whole answer.
CutShortfall JOV_VektCutJobList::FindShortfall(const JOV_VektCutter& cutter) const {
  std::map<unsigned, CutShortfall::Weight> found;
  if (const unsigned misfit = FindCopiesMisfit(cutter)) {
    // A job that starts at the origin reaches the margins there.
    const bool bMayFit =
        misfit == kCopiesBeyondReach && cutter.GetSettings().GetCutMode() != CutMode::kWysiwyg;
    found[misfit] = bMayFit ? CutShortfall::kAsked : CutShortfall::kRefused;
  }
  const CopyGrid copies = GetCopyGrid();
  if (m_bCopies && !m_Options.bCopies && std::max(copies.nAlongLength, copies.nAlongWidth) > 1)
    found[kPrintedOnce];
  const CutLayout layout = GetLayout();
  // A roll is longer than any mat, so that it is for the user to say.
  if (std::ranges::any_of(m_vJobs, [&](const JOV_VektCutJob& job) {
        // Only the filled part of the tile counts, so a small design in a tile larger than the mat
        // raises nothing.
        return job.m_rcTile &&
               IsLarger(Intersect(Box(*job.m_rcTile), layout.bounds), layout.GetMatRect());
      }))
    found[kTileTooLarge] = CutShortfall::kAsked;
  else if (const JOV_Point<double> excess = (GetDesignExtent() - m_Reach) * kDocumentUnitsPerInch;
           !m_vJobs.empty() && m_vJobs[0].m_rcTile && std::max(excess.x, excess.y) >= 1)
    found[kTileBeyondReach] = CutShortfall::kAsked;

  std::unordered_set<JOV_VektObject*> inJobs;
  std::unordered_set<const JOV_VektObject*> leftOut;
  for (const JOV_VektCutJob& job : m_vJobs)
    for (const JOV_VektCutJob::Member& member : job.m_vObjects)
      inJobs.insert(m_vObjects[member.nOrder]);
  const JOV_VektCutterSettings& settings = cutter.GetSettings();
  for (JOV_VektObject* object : m_vObjects) {
    if (inJobs.contains(object) && m_CutObjects.HidesShapes(object)) found[kInsideWeld];
    if (!m_Ticked.contains(object)) {
      // The page is walked again below, and sources of what isn't ticked must not turn up there as
      // lying off the mat.
      const Objects sources = m_CutObjects.GetSources(object);
      leftOut.insert(sources.begin(), sources.end());
    } else if (inJobs.contains(object) || !IsWanted(*object) || IsColorKey(*object) ||
               !IsInActiveTile(object->GetOutputBounds())) {
      continue;
    } else if (m_bWithoutBought && IsBought(object)) {
      found[kBought];
    } else if (!m_Options.bByMaterialPreset && !HasItsTool({object}, settings)) {
      const int holder = GetHolderOf(*object, settings.GetToolCount());
      // The holder has the wrong tool for this object: with a blade in it, the line is one to
      // draw; with something else where pens go, one to cut; otherwise one to crease.
      found[settings.GetToolKind(holder) == kCutTool ? kNotDrawn
            : IsForPens(settings, holder)            ? kNotCut
                                                     : kNotCreased];
    }
  }
  const std::set<int> holders = FindHolders(settings);
  if (const int chosen = settings.GetCurrentTool(); !holders.empty() && !holders.contains(chosen)) {
    // Lines that lack its tool are sent there already.
    const unsigned lacking = settings.GetToolKind(chosen) == kDrawTool ? kNotDrawn : kNotCut;
    // If the note on missing tools already stands for this holder, its weight is raised instead of
    // adding a second note on the same matter.
    const bool isNamed = found.contains(lacking) && IsForPens(settings, chosen);
    found[isNamed ? lacking : kOtherHolders] = CutShortfall::kAsked;
  }

  std::unordered_set<const JOV_VektObject*> cut;
  // Objects in jobs are traced back to their sources, since the walk below compares pointers to
  // what is on the page.
  for (JOV_VektObject* object : inJobs) cut.insert(GetSource(object));
  std::vector<Box> stones;
  std::map<const JOV_VektObject*, Box> due;
  VisitSeen(m_pPage->GetRoot(), kCollectVisible | kWithCutFrames, [&](const auto& seen) {
    if (cut.contains(&seen.leaf))
      std::ranges::copy_if(GetStoneBoxes(seen.leaf, seen.area), std::back_inserter(stones),
                           [this](const Box& stone) { return IsInActiveTile(stone); });
    if (seen.leaf.CanBeCut() && !leftOut.contains(&seen.leaf) && IsWanted(seen.leaf) &&
        !m_ColorGroups.IsUnticked(seen.leaf)) {
      const Box shown = seen.area.GetBounds(seen.leaf, true);
      // Nobody misses weeding lines there: what they free is told of itself.
      if (IsWeeding(seen.leaf) && m_Room && !Box(*m_Room * kDocumentUnitsPerInch).Touches(shown))
        return;
      // Who wants tiles has not parked the rest of a layer beside the mat.
      Box& box = due[m_Options.bUndivided ? seen.leaf.GetTopAncestor() : &GetPiece(seen.leaf)];
      // Boxes are joined per piece, so parts of one piece count as one even if only some reach
      // out.
      box = Unite(box, shown);
    }
  });
  if (DoStonesOverlap(stones)) found[kStonesOverlap];
  const unsigned offTheMat = m_Options.bUndivided ? kUndivided : kOffTheMat;
  for (const auto& [piece, box] : due) {
    if (!m_Room || !ReachesOutOf(box, *m_Room)) continue;
    // The reference keeps a kAsked set by an earlier piece when a later one is merely parked. The
    // room is shrunk by 1, so a piece that only touches its edge counts as beside it.
    CutShortfall::Weight& weight = found[m_bTiles ? kOutsideTiles : offTheMat];
    // What is parked beside the mat is there on purpose.
    if (Grown(*m_Room * kDocumentUnitsPerInch, -1).Touches(box)) weight = CutShortfall::kAsked;
  }

  // Around a print that is what the user wants.
  if (m_Options.bCopies && AreEdgesOfPictures({inJobs.begin(), inJobs.end()}, m_pPage->GetRoot()))
    found[kPictureEdges];

  CutShortfall shortfall{DescribeChoices(settings)};
  // Outlines under masks are mentioned only if there is nothing else to say.
  if (shortfall.sText.empty() && found.empty() && HasMaskedOutlines(m_pPage->GetRoot()))
    found[kMasked];
  for (const auto& [text, weight] : found) {
    if (!shortfall.sText.empty()) shortfall.sText += "\n";
    shortfall.sText += GetNote(text, settings, m_Options.bCopies).Std();
    // Choices come first in the text but leave the weight as it was; only entries of `found` can
    // raise it.
    shortfall.nWeight = std::max(shortfall.nWeight, weight);
  }
  return shortfall;
}

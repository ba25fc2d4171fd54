/*
 * Holds a page's objects as a list of cutting jobs and turns them, step by step, into tasks for a
 * cutter. Prepare gathers the objects into m_vObjects and groups them by colour and by material.
 * Members of jobs refer back to that vector through nOrder, so its order must not change while
 * jobs exist. ApplyRunOptions then thins the jobs out and may split them into tiles, and JoinJobs
 * can merge neighbours. The extents, copy counts and bounds are computed anew from the current
 * jobs and objects at each call, and MakeTask draws on them for the step that starts at a given
 * job.
 */
#include "cutting/job/job_list.h"

#include <algorithm>
#include <map>

#include "cutting/settings/orbit_reach.h"
#include "document/data.h"
#include "document/objects/dash_object.h"
#include "document/objects/root.h"
#include "document/objects/shown_name.h"
#include "document/operations/crop.h"
#include "document/pages/page.h"
#include "document/text/text_object.h"
#include "document/tiling.h"
#include "geometry/units.h"

namespace {

using Job = JOV_VektCutJob;

/// Shapes are closed along a tile's edge, or their pieces would not come off the sheet. A pen or a
/// fold would only leave a line there that the design doesn't have.
JOV_VektObjectUtilsCrop::Mode GetCropMode(const Job& job, const Job::Member& member) {
  const bool isLine = job.GetToolOf(member).m_nKind == kDrawTool ||
                      IsFold(member.pObject->GetAppearance().GetLineType().work);
  return isLine ? JOV_VektObjectUtilsCrop::kLines : JOV_VektObjectUtilsCrop::kPieces;
}

/// Between pens, or between a pen and the blade, the user changes the tool and not the material.
/// Another tile is another sheet all the same, and so are a colour and a material that have one.
bool ShareASheet(const Job& job, const Job& next) {
  const auto cuts = [](const Job& one) {
    return std::ranges::any_of(one.m_vObjects, [&](const Job::Member& member) {
      return one.GetToolOf(member).m_nKind == kCutTool;
    });
  };
  return job.m_rcTile == next.m_rcTile && job.m_Sheet == next.m_Sheet &&
         (job.m_Sheet != CutSheet() || job.m_nColorGroup != next.m_nColorGroup ||
          !(cuts(job) && cuts(next)));
}

/// True without a rotary attachment.
bool FitsOrbit(const JOV_VektCutter& cutter, const CutLayout& layout) {
  // The reach is doubled as a double and not as an int64, so a very large one can't overflow.
  const JOV_Point<int64_t> reach = GetOrbitReach(cutter.GetSettings());
  const JOV_Rect<double> all = JobPlacement(cutter, layout).GetBoundsOfCopies();
  return all.Width() <= double(reach.x) && all.Height() <= 2.0 * double(reach.y);
}

/// The frame of weeding lines is closed along the seams that it crosses. What of them runs beside
/// such a seam would leave a hair-thin strip, and is left out.
void LeaveOutStrips(JOV_VektObject& weeding, const JOV_Rect<double>& whole,
                    const JOV_Rect<double>& room, const Job& job) {
  // 4.2 mm, converted by way of inches to document units.
  constexpr double kWidest = 4.2 / 25.4 * kDocumentUnitsPerInch;
  // A side moves inwards only where the seam cuts the object. If the object spans 0 to 300 mm and
  // the room 100 to 200, the limits become 104.2 and 195.8, and an upright line at 103 is a strip.
  // On a side that isn't cut the limit is the object's own edge, which nothing of it passes.
  const JOV_Rect<double> inner{whole.left < room.left ? room.left + kWidest : whole.left,
                               whole.top < room.top ? room.top + kWidest : whole.top,
                               whole.right > room.right ? room.right - kWidest : whole.right,
                               whole.bottom > room.bottom ? room.bottom - kWidest : whole.bottom};
  const auto isStrip = [&inner](const JOV_Rect<double>& box) {
    // An upright box is measured against the left and right limits, and a flat or square one
    // against the top and bottom.
    return box.Width() < box.Height() ? box.right < inner.left || box.left > inner.right
                                      : box.bottom < inner.top || box.top > inner.bottom;
  };
  const auto& paths = weeding.GetOwnPaths().GetPaths();
  const auto frame = std::ranges::find_if(paths, &JOV_VektPath::IsClosed);
  // Without a closed frame there is nothing to measure by, and the lines stay as they are.
  if (frame == paths.end()) return;
  const JOV_Rect<double> area = (*frame)->GetCurveBounds();
  const auto isFreed = [&area](const Job::Member& member) {
    return !IsWeeding(*member.pObject) && area.Touches(member.pObject->GetOutputBounds());
  };
  // A narrow frame is still needed if something other than weeding lies in it. Otherwise all paths
  // go, and CropToTile drops the object because its path count is 0.
  if (isStrip(area) && std::ranges::none_of(job.m_vObjects, isFreed))
    return weeding.GetOwnPaths().Clear();
  // Runs from the back, so that removing a path doesn't shift the ones still to be visited.
  for (size_t i = paths.size(); i-- > 0;)
    if (!paths[i]->IsClosed() && isStrip(paths[i]->GetCurveBounds()))
      weeding.GetOwnPaths().RemovePath(paths[i].get());
}

/// The job's objects as far as they lie within a tile.
Job CropToTile(const Job& whole, const JOV_Rect<int64_t>& rect, size_t number) {
  // The copy takes over everything but the members, including the owned objects, so that pieces
  // cut earlier live on when the whole job is replaced.
  Job job = whole;
  job.m_vObjects.clear();
  job.m_rcTile = rect;
  job.m_sName.Format("%s Tile %d", whole.m_sName.GetString(), int(number));
  const JOV_Rect<double> area = rect;
  // The member is a copy, because the same whole job is cropped again for the next tile and must
  // keep its own pointers. Its nOrder stays, and through it a piece still leads to the uncropped
  // object in m_vObjects.
  for (Job::Member member : whole.m_vObjects) {
    const JOV_Rect<double> box = member.pObject->GetOutputBounds();
    const std::optional<JOV_Rect<double>> room = GetRoomInTile(area, box);
    if (!room) continue;
    // An object that fits entirely is used as it is. Only one that crosses the edge is replaced by
    // a piece, which the new job then owns.
    if (!room->Contains(box)) {
      auto part =
          JOV_VektObjectUtilsCrop::CropToRect(*member.pObject, GetCropMode(whole, member), *room);
      if (!part) continue;
      if (IsWeeding(*part)) LeaveOutStrips(*part, box, *room, whole);
      if (part->GetPathCount() == 0) continue;
      // IsWanted later looks at the piece and not at its source, so in a run of the selection an
      // unmarked piece would be lost.
      part->SetSelected(member.pObject->IsSelected());
      member.pObject = job.m_vOwnedObjects.emplace_back(std::move(part)).get();
    }
    job.m_vObjects.push_back(member);
  }
  // Weeding lines are for what they free, and none of that may lie in this tile.
  const auto isArtwork = [](const Job::Member& member) {
    return !member.IsKey() && LeavesATrace(member.pObject);
  };
  // A job that consists of keys alone has no artwork in any tile and would otherwise be emptied
  // everywhere. A job emptied here is removed by ApplyRunOptions.
  if (std::ranges::none_of(job.m_vObjects, isArtwork) &&
      !std::ranges::all_of(whole.m_vObjects, &Job::Member::IsKey))
    job.m_vObjects.clear();
  return job;
}

/// What is typed takes after the character before it, and a blank is in no job.
void GiveBlanksMaterials(const JOV_VektObjectGroupText& text) {
  // Stays null until the first glyph with paths, so blanks at the start of the text keep the
  // preset they have. Several blanks in a row all take that of the last letter before them.
  const JOV_VektObject* letter = nullptr;
  for (JOV_VektObjectGlyph* glyph : text.GetGlyphs())
    if (!glyph->GetOwnPaths().IsEmpty())
      letter = glyph;
    else if (letter)
      glyph->SetCutMaterialPreset(letter->GetCutMaterialPreset());
}

}  // namespace

void JOV_VektCutJobList::Prepare(const JOV_VektData& document, JOV_VektPage& page,
                                 const JOV_VektCutter& cutter,
                                 JOV_VektCutJobObjects::SETTINGS settings) {
  Reset();
  // CutLayout::Of replaces the whole layout, so the counts and spacing set earlier are carried
  // across. The copy area isn't: it goes back to the size of the mat below, and SetCopyArea has to
  // be called after this.
  const CopyGrid copies = m_Layout.copies;
  m_Layout = CutLayout::Of(document);
  m_Layout.copies = copies;
  m_CopyArea = {m_Layout.matSize.y, m_Layout.matSize.x};
  const MatMargins& margins = cutter.GetProfile().matMargins;
  // Points of this kind hold the length in x and the width in y, so the top and bottom margins
  // come off x. This reach belongs to the mat and doesn't follow SetCopyArea.
  m_Reach = m_CopyArea - JOV_Point(margins.top + margins.bottom, margins.left + margins.right);
  m_OrderOptions = document.GetCutOrderOptions();

  // A rule given by the caller takes precedence over the one for holders. The tool count is
  // captured by value, so the rule doesn't depend on the cutter staying alive.
  if (!settings.shareASheet)
    settings.shareASheet = [count = cutter.GetSettings().GetToolCount()](auto& a, auto& b) {
      return ShareAHolder(a, b, count);
    };
  if (m_bSelectedOnly)
    settings.shareASheet = [shareASheet = settings.shareASheet](auto& a, auto& b) {
      return a.IsSelected() == b.IsSelected() && shareASheet(a, b);
    };
  // Tiles may reach beyond the area, and CropToTile does the cutting to size. Until SplitIntoTiles
  // sets the room, there is none.
  if (m_bTiles) settings.bClipToArea = false;
  m_Room = settings.bClipToArea ? std::optional(settings.area) : std::nullopt;
  m_pPage = &page;
  // The objects have to be added before SetUp, and the filtered list has to exist before both
  // groupings are built from it.
  m_CutObjects.AddCuttableObjectsAndImages(page.GetRoot());
  m_CutObjects.SetUp(settings);
  constexpr unsigned kNotCut =
      JOV_VektCutJobObjects::kSkipPrintOnly | JOV_VektCutJobObjects::kSkipImages;
  m_vObjects = settings.bWithImages ? m_CutObjects.FilterObjectsWithImages(kNotCut)
                                    : m_CutObjects.FilterObjects(kNotCut);
  m_ColorGroups.SetObjects(m_vObjects);
  m_MaterialPresetGroups.SetObjects(m_vObjects, cutter.GetSettings());
  // ApplyPreset falls back on these when it is called without a preset.
  for (const ToolKind kind : {kCutTool, kDrawTool})
    m_DefaultPresets[kind] = cutter.GetSettings().GetMaterialPresets(0).GetLastOfKind(kind);
}

// Empties what refers to objects before m_CutObjects itself. The layout, the copy area and the
// room are left alone.
void JOV_VektCutJobList::Reset() {
  m_vJobs.clear();
  m_pPage = nullptr;
  m_vObjects.clear();
  m_Areas.clear();
  m_ColorGroups.Clear();
  m_MaterialPresetGroups.Clear();
  m_CutObjects.Reset();
}

size_t JOV_VektCutJobList::ApplyPreset(const MaterialGroups::Row& row,
                                       const JOV_VektCutMaterialPreset* preset) {
  // Copied up front, so that the loop and Regroup work with the same values even if the preset
  // lies in something they change. Without a preset the objects get null, while the row is
  // regrouped under the default for its kind of tool.
  const JOV_VektCutMaterialPreset chosen =
      preset ? *preset : m_DefaultPresets[m_MaterialPresetGroups.GetGroups()[row.nGroup].m_nKind];
  std::set<const JOV_VektObjectGroupText*> texts;
  for (JOV_VektObject* object : m_MaterialPresetGroups.CollectObjects(row)) {
    if (IsColorKey(*object)) continue;
    object->SetCutMaterialPreset(preset ? &chosen : nullptr);
    // The sources on the page are changed along with the prepared object, since Prepare starts
    // from the page again and would lose the choice otherwise.
    for (JOV_VektObject* source : m_CutObjects.GetSources(object)) {
      source->SetCutMaterialPreset(preset ? &chosen : nullptr);
      if (const auto* text = AsText(source->GetParent())) texts.insert(text);
    }
  }
  // Done once per text and after the loop, because a blank copies from the letter before it, which
  // may get its preset later than others.
  std::ranges::for_each(texts, [](const auto* text) { GiveBlanksMaterials(*text); });
  return m_MaterialPresetGroups.Regroup(row, chosen);
}

bool JOV_VektCutJobList::SetCopyArea(double dLength, double dWidth) {
  // Written as a negated test so that NaN is refused too. On refusal the old area stays.
  if (!(dLength >= 1 && dWidth >= 1)) return false;
  m_CopyArea = {dLength, dWidth};
  return true;
}

bool JOV_VektCutJobList::SetCopySpacing(double dLength, double dWidth) {
  // Zero spacing is allowed. The negation refuses NaN, and the limit on the sum also refuses
  // infinity.
  if (!(dLength >= 0 && dWidth >= 0 && dLength + dWidth < 1e4)) return false;
  m_Layout.copies.dSpacingLength = dLength;
  m_Layout.copies.dSpacingWidth = dWidth;
  return true;
}

bool JOV_VektCutJobList::SetCopyCounts(int64_t nAlongLength, int64_t nAlongWidth) {
  // std::minmax returns references to its arguments. That works here because both are named
  // parameters; with temporaries they would dangle.
  const auto [least, most] = std::minmax(nAlongLength, nAlongWidth);
  if (least < 1 || most > CopyGrid::kMostPerSide) return false;
  m_Layout.copies.nAlongLength = nAlongLength;
  m_Layout.copies.nAlongWidth = nAlongWidth;
  return true;
}

// The size in inches of the largest piece that a job puts on a sheet, with the length in x as in
// m_CopyArea. Width and height are maximised separately, so they may come from different tiles. A
// page size of 2 by 6 gives {2, 6} if the layout is vertical and {6, 2} if not.
JOV_Point<double> JOV_VektCutJobList::GetDesignExtent() const {
  const JOV_Rect<double> all = GetBounds();
  JOV_Point<double> size;
  for (const Job& job : m_vJobs) {
    const JOV_Rect<double> piece = job.m_rcTile ? ClipToTile(all, *job.m_rcTile) : all;
    size = {std::max(size.x, piece.Width()), std::max(size.y, piece.Height())};
  }
  size = size * (1 / kDocumentUnitsPerInch);
  return m_Layout.bVertical ? size : JOV_Point<double>{size.y, size.x};
}

JOV_Point<double> JOV_VektCutJobList::GetCopyRoom() const {
  const auto getRoom = [](double material, double mat, double reach, double space) {
    // A roll goes on beyond the mat. There need be no space after the last copy.
    return std::min(material, std::max(material - mat, 0.0) + reach + space);
  };
  const CopyGrid& grid = m_Layout.copies;
  return {getRoom(m_CopyArea.x, m_Layout.matSize.y, m_Reach.x, grid.dSpacingLength),
          getRoom(m_CopyArea.y, m_Layout.matSize.x, m_Reach.y, grid.dSpacingWidth)};
}

CopyGrid JOV_VektCutJobList::GetCopyGrid() const {
  CopyGrid grid = m_Layout.copies;
  if (!m_bCopyFill) return grid;
  const auto fit = [](double room, double step) {
    constexpr double k = kDocumentUnitsPerInch;
    // An empty design without spacing has a step of 0 and counts as one copy, which avoids a
    // division by zero. A design too large for the room still gets one copy. The clamp works on
    // doubles, before the cast to an integer.
    return step > 0 ? int64_t(std::clamp<double>(CountSteps(room * k, step * k), 1,
                                                 CopyGrid::kMostPerSide))
                    : 1;
  };
  const JOV_Point<double> extent = GetDesignExtent(), room = GetCopyRoom();
  grid.nAlongLength = fit(room.x, extent.x + grid.dSpacingLength);
  grid.nAlongWidth = fit(room.y, extent.y + grid.dSpacingWidth);
  return grid;
}

JOV_Point<double> JOV_VektCutJobList::GetCopiesSize() const {
  const CopyGrid grid = GetCopyGrid();
  const JOV_Point<double> extent = GetDesignExtent();
  return {(extent.x + grid.dSpacingLength) * grid.nAlongLength,
          (extent.y + grid.dSpacingWidth) * grid.nAlongWidth};
}

bool JOV_VektCutJobList::IsWanted(const JOV_VektObject& object) const {
  return object.GetKind() != JOV_VektObject::kImage && (!m_bSelectedOnly || object.IsSelected());
}

bool JOV_VektCutJobList::IsBought(JOV_VektObject* object) const {
  return std::ranges::any_of(m_CutObjects.GetSources(object),
                             [](const JOV_VektObject* source) { return source->HasZList(); });
}

bool JOV_VektCutJobList::HasObjectsToCut() const {
  return std::ranges::any_of(m_vJobs, [&](const Job& job) {
    return std::ranges::any_of(
        job.m_vObjects, [&](const Job::Member& member) { return IsWanted(*member.pObject); });
  });
}

std::set<int> JOV_VektCutJobList::FindHolders(const JOV_VektCutterSettings& settings) const {
  std::set<int> holders;
  for (const JOV_VektObject* object : m_vObjects)
    if (IsDue(*object) && IsInActiveTile(object->GetOutputBounds()))
      holders.insert(GetHolderOf(*object, settings.GetToolCount()));
  return holders;
}

// The order matters. Members are removed before the split because IsBought asks m_CutObjects,
// which isn't told of the pieces that cropping makes, and because CropToTile looks at the other
// members to judge weeding lines. What is removed doesn't come back with a second call; the jobs
// have to be built again.
void JOV_VektCutJobList::ApplyRunOptions(const JOV_VektCutJobRunOptions& options) {
  // Kept for IsInRun, so that later bounds leave out the same objects as the jobs do.
  m_bWithoutBought = options.bRemoveZList;
  for (Job& job : m_vJobs)
    std::erase_if(job.m_vObjects, [&](const Job::Member& member) {
      return !IsWanted(*member.pObject) || (m_bWithoutBought && IsBought(member.pObject));
    });
  if (m_bTiles && options.pTiles && !options.pTiles->GetTiles().empty())
    SplitIntoTiles(*options.pTiles);
  // This also removes jobs without members, since none_of is true for an empty list.
  std::erase_if(m_vJobs, [](const Job& job) {
    return std::ranges::none_of(job.m_vObjects, LeavesATrace, &Job::Member::pObject);
  });
  // A pen is put in only for what leaves one.
  for (Job& job : m_vJobs)
    for (Job::Member& member : job.m_vObjects)
      if (member.pPen && !LeavesATrace(member.pObject)) member.pPen = nullptr;
}

void JOV_VektCutJobList::SplitIntoTiles(const JOV_VektTilingData& tiles) {
  std::vector<Job> split;
  size_t number = 0;
  for (const JOV_VektTilingData::Tile& tile : tiles.GetTiles()) {
    // Inactive tiles are counted as well, so a tile keeps its number in the job's name whichever
    // others are switched off.
    ++number;
    if (!tile.bActive) continue;
    const JOV_Rect<int64_t> rect = tiles.GetTileCutRect(tile);
    // The tile is the outer loop, so all jobs of one tile are neighbours. JoinJobs relies on that,
    // as it compares only with the last job.
    for (const Job& job : m_vJobs) split.push_back(CropToTile(job, rect, number));
  }
  m_vJobs = std::move(split);
  // The room is kept in inches, while the tiles are in document units. GetBounds converts it back.
  m_Room = JOV_Rect<double>(tiles.GetCutBounds()) / kDocumentUnitsPerInch;
}

// Leaves one job per run of neighbours with the same tile. Without tiles all the optionals are
// empty and equal, and everything ends up in a single job.
void JOV_VektCutJobList::JoinJobs() {
  std::vector<Job> joined;
  for (Job& job : m_vJobs)
    if (joined.empty() || joined.back().m_rcTile != job.m_rcTile)
      joined.push_back(std::move(job));
    else
      joined.back().AbsorbObjects(job);
  // Sorting waits until each joined job has taken in all its objects.
  for (Job& job : joined) job.SortObjects();
  m_vJobs = std::move(joined);
}

size_t JOV_VektCutJobList::CountMergedFollowers(size_t index) const {
  // Both jobs need the flag, and each is compared with its direct neighbour and not with the first
  // of the chain.
  const auto goesOn = [](const Job& job, const Job& next) {
    return job.m_nFlags & next.m_nFlags & Job::kContinues && job.CanGoOnTo(next);
  };
  // If jobs 2, 3 and 4 belong together, the result is 2 for job 2 and 1 for job 3: only what
  // follows is counted. At or past the end it is 0.
  size_t last = index;
  while (last + 1 < m_vJobs.size() && goesOn(m_vJobs[last], m_vJobs[last + 1])) ++last;
  return last - index;
}

// The index of the first job of each step. With five jobs, of which job 1 goes on to job 2, these
// are 0, 1, 3 and 4. The result is ascending, and the binary searches in MakeTask need it so.
std::vector<size_t> JOV_VektCutJobList::GetSteps() const {
  std::vector<size_t> steps;
  // Two jobs of one colour differ in their pen or material, which the user has to change too.
  for (size_t i = 0; i < m_vJobs.size(); i += 1 + CountMergedFollowers(i)) steps.push_back(i);
  return steps;
}

std::vector<const JOV_VektCutByMaterialPreset::CUT_MATERIAL_PRESET*>
JOV_VektCutJobList::GetMaterials(size_t index) const {
  // The groups know the uncropped objects, so members are looked up by nOrder. A comparison with
  // member.pObject would miss pieces cut for a tile.
  std::set<const JOV_VektObject*> cut;
  // The index must be that of an existing job.
  for (const Job& job : std::span(m_vJobs).subspan(index, 1 + CountMergedFollowers(index)))
    for (const Job::Member& member : job.m_vObjects)
      if (member.pTool && !member.IsKey()) cut.insert(m_vObjects[member.nOrder]);
  std::vector<const JOV_VektCutByMaterialPreset::CUT_MATERIAL_PRESET*> materials;
  // A step that cuts nothing gets no material, even if its sheet has one.
  if (cut.empty()) return materials;
  const auto& groups = m_MaterialPresetGroups.GetGroups();
  for (const auto& group : groups)
    if (std::ranges::any_of(group.vEntries,
                            [&](const auto& entry) { return cut.contains(entry.pObject); }))
      materials.push_back(&group);
  // What is only drawn or folded has another's sheet.
  if (const int sheet = m_vJobs[index].m_Sheet.nMaterial;
      sheet >= 0 && std::ranges::none_of(materials, [&](const auto* own) {
        return own->IsSameMaterial(groups[sheet]);
      }))
    materials.push_back(&groups[sheet]);
  return materials;
}

const JOV_VektCutByColor::CUT_COLOR* JOV_VektCutJobList::GetColorBelow(size_t index) const {
  // A negative number means that the sheet has no colour of its own. The index has to be valid.
  const int color = m_vJobs[index].m_Sheet.nColor;
  return color < 0 ? nullptr : &m_ColorGroups.GetGroups()[color];
}

bool JOV_VektCutJobList::IsInRun(JOV_VektObject* object) const {
  return IsWanted(*object) && !(m_bWithoutBought && IsBought(object));
}

bool JOV_VektCutJobList::IsOnSheet(JOV_VektObject* object) const {
  return m_OnSheet.contains(object) && IsInRun(object);
}

std::unordered_set<JOV_VektObject*> JOV_VektCutJobList::FindCutsLeft() const {
  // Marked by nOrder, so an object counts as taken as soon as any job holds a piece of it.
  std::vector<bool> inJobs(m_vObjects.size());
  for (const Job& job : m_vJobs)
    for (const Job::Member& member : job.m_vObjects) inJobs[member.nOrder] = true;
  std::unordered_set<JOV_VektObject*> left;
  for (size_t i = 0; i < m_vObjects.size(); ++i)
    if (!inJobs[i] && IsOnSheet(m_vObjects[i]) &&
        m_vObjects[i]->GetAppearance().GetLineType().work != CutAction::kDraw)
      left.insert(m_vObjects[i]);
  return left;
}

JOV_Rect<double> JOV_VektCutJobList::GetBounds() const {
  JOV_Rect<double> bounds;
  for (JOV_VektObject* object : m_vObjects) {
    // If the layout is mirrored, objects from other sheets count too, so the box doesn't change
    // from one sheet to the next.
    if (!(m_bMirroredOnMat ? IsInRun(object) : IsOnSheet(object))) continue;
    JOV_Rect<double> box = object->GetOutputBounds();
    if (m_bTiles && m_Room) {
      const JOV_Rect<double> tiles = *m_Room * kDocumentUnitsPerInch;
      // An object outside the tiles must not widen the bounds, so it is skipped before clipping.
      if (!tiles.Touches(box)) continue;
      box = ClipToTile(box, tiles);
    }
    bounds = Unite(bounds, box);
  }
  return bounds;
}

JOV_Rect<int64_t> JOV_VektCutJobList::GetTileBounds() const {
  JOV_Rect<int64_t> bounds;
  // A job without a tile is united with the bounds so far and changes nothing.
  for (const Job& job : m_vJobs) bounds = Unite(bounds, job.m_rcTile.value_or(bounds));
  return bounds;
}

// The bounds, and the copies when they fill the material, depend on the current jobs and objects,
// so a layout taken before ApplyRunOptions may be out of date.
CutLayout JOV_VektCutJobList::GetLayout() const {
  CutLayout layout = m_Layout;
  layout.bounds = GetBounds();
  layout.copies = UsesCopies() ? GetCopyGrid() : CopyGrid();
  return layout;
}

JOV_Rect<double> JOV_VektCutJobList::GetMaterialRect(const JOV_VektCutter& cutter) const {
  const JOV_Rect<double> mat = m_Layout.GetMatRect();
  if (!UsesCopies()) return mat;
  const JOV_Point<double> origin = JobPlacement(cutter, m_Layout).ToPage({});
  JOV_Point<double> size = m_CopyArea * kDocumentUnitsPerInch;
  // The copy area has its length in x. On a page that isn't vertical the length runs along y.
  if (!m_Layout.bVertical) std::swap(size.x, size.y);
  // The material lies against the sides of the mat nearest to the cutter's origin. On a mat from 0
  // to 12, material 8 wide starts at 4 if the origin is right of the centre, and at 0 otherwise.
  const double left = origin.x > mat.Center().x ? mat.right - size.x : mat.left;
  const double top = origin.y > mat.Center().y ? mat.bottom - size.y : mat.top;
  return {left, top, left + size.x, top + size.y};
}

CutTask JOV_VektCutJobList::MakeTask(size_t index, const JOV_VektCutter& cutter) const {
  const JOV_VektCutterSettings& settings = cutter.GetSettings();
  CutTask task{cutter, GetLayout(), m_OrderOptions};
  // An index past the end gives a task with a layout but no parts.
  if (index >= m_vJobs.size()) return task;
  task.layout.tile = m_vJobs[index].m_rcTile;
  if (task.layout.tile) {
    std::vector<JOV_Rect<double>> boxes;
    for (JOV_VektObject* object : m_vObjects)
      if (IsOnSheet(object)) boxes.push_back(object->GetOutputBounds());
    task.layout.tile = WidenTile(*task.layout.tile, boxes);
  }
  if (!FitsOrbit(cutter, task.layout)) {
    // What is left to another run doesn't keep this one off the object.
    task.layout.bounds = {};
    // All jobs count and not just this step's, so that every step of the run has the same frame
    // and they line up.
    for (const Job& job : m_vJobs)
      task.layout.bounds = Unite(task.layout.bounds, job.ComputeBounds());
  }
  const std::vector<size_t> steps = GetSteps();
  task.nJobCount = int(steps.size());
  // Counts the steps that start at or before the index. With steps at 0, 1 and 3, job 2 belongs to
  // step number 2.
  task.nJobNumber = int(std::ranges::upper_bound(steps, index) - steps.begin());
  const size_t end = index + 1 + CountMergedFollowers(index);
  task.bSheetBegun = index > 0 && ShareASheet(m_vJobs[index - 1], m_vJobs[index]);
  // The jobs of one step lie on one piece, too.
  const auto goesOn = [&](size_t job) {
    return ShareASheet(m_vJobs[job - 1], m_vJobs[job]) || !std::ranges::binary_search(steps, job);
  };
  // Goes back as far as the sheet is the same and collects the area already worked on. The test
  // for i > 0 comes first because goesOn reads the job before i.
  for (size_t i = index; i > 0 && goesOn(i); --i)
    task.begun = Unite(task.begun, m_vJobs[i - 1].ComputeBounds());
  bool bOnlyDraws = true;
  const auto leaveRoom = [&](const Job::Tool& tool) {
    task.dBladeOffsetMm = std::max(task.dBladeOffsetMm, settings.GetBladeOffsetMm(tool));
    task.dOvercutMm = std::max(task.dOvercutMm, settings.GetOvercutMm(tool));
  };
  // The largest offset and overcut are sought over all jobs, so that each step leaves the same
  // room and the steps meet.
  for (const Job& job : m_vJobs)
    for (const Job::Member& member : job.m_vObjects)
      if (const Job::Tool& tool = job.GetToolOf(member); tool.m_nKind == kCutTool) {
        bOnlyDraws = false;
        leaveRoom(tool);
      }
  // What another run cuts has to meet this one.
  const std::unordered_set<JOV_VektObject*> left = FindCutsLeft();
  for (const auto& group : m_MaterialPresetGroups.GetGroups()) {
    if (std::ranges::none_of(group.vEntries,
                             [&](const auto& entry) { return left.contains(entry.pObject); }))
      continue;
    Job::Tool tool = settings.GetCutTool(group.nTool);
    // Presets count here only if the run goes by material; otherwise the group's tool is used as
    // it is set.
    if (m_Options.bByMaterialPreset) settings.ApplyObjectPreset(tool, group);
    leaveRoom(tool);
  }

  // A feed would put what follows beside this job.
  const bool bAdvances = settings.m_nAfterCut == AfterCut::kAdvance;
  // Holds only for the last step of a run that just draws, without tiles, while cuts that leave a
  // trace are still to come on the same sheet.
  task.bCutsWait = end == m_vJobs.size() && bOnlyDraws && !task.layout.tile &&
                   std::ranges::any_of(left, LeavesATrace);
  if (task.bCutsWait ? bAdvances
                     : end < m_vJobs.size() && ShareASheet(m_vJobs[end - 1], m_vJobs[end])) {
    task.bFeedPutOff = bAdvances;
    // Changes only the task's own cutter. The caller's settings still say what was chosen, and
    // bFeedPutOff records that a feed is due later.
    task.cutter.GetSettings().m_nAfterCut = AfterCut::kRewind;
  }

  // From back to front, and each once: a key comes with every material, but a step is one sheet.
  std::map<size_t, const JOV_VektObject*> due;
  const auto step = std::span(m_vJobs).subspan(index, end - index);
  for (const Job& job : step)
    for (const Job::Member& member : job.m_vObjects)
      if (IsWanted(*member.pObject)) due.emplace(member.nOrder, member.pObject);
  for (const Job& job : step) {
    // Added for each job, even if nothing goes into it, so part numbers match the jobs of the step
    // and the first part exists before any fold is put there.
    task.vParts.emplace_back();
    for (const Job::Member& member : job.m_vObjects) {
      const JOV_VektObject& object = *member.pObject;
      // Erasing succeeds the first time an nOrder turns up and yields 0 after that. A key repeated
      // in a later job of the step is therefore output once, with the tool of the first.
      if (!IsWanted(object) || due.erase(member.nOrder) == 0) continue;
      const Job::Tool& tool = job.GetToolOf(member);
      // Tools are referred to by index, which stays valid when the vector grows. For a new tool
      // the index equals the old size, which is where push_back puts it.
      const size_t place = std::ranges::find(task.vTools, tool) - task.vTools.begin();
      if (place == task.vTools.size()) task.vTools.push_back(tool);
      // Source and dashes are looked up through the uncropped object, since the member's own may
      // be a piece made for a tile.
      const JOV_VektObject& source = *GetSource(m_vObjects[member.nOrder]);
      const CutAction action = object.GetAppearance().GetLineType().work;
      const JOV_VektObjectDash* dashes = m_CutObjects.FindDashes(m_vObjects[member.nOrder]);
      // No material's folds may wait until another's cuts have freed the piece.
      std::vector<CutOutline>& outlines = IsFold(action) ? task.vParts[0] : task.vParts.back();
      object.VisitOutputPaths([&](const JOV_VektPath& path) {
        outlines.push_back({path, action, place, member.nOrder, source.GetObjectId()});
        if (!dashes) return;
        outlines.back().dDensity = dashes->GetDensity();
        if (const JOV_VektPath* gap = dashes->FindGapAfter(path)) outlines.back().gap = *gap;
      });
    }
  }
  return task;
}

#pragma once

#include <set>
#include <unordered_map>
#include <unordered_set>

#include "cutting/job/color_groups.h"
#include "cutting/job/cut_task.h"
#include "cutting/job/job.h"
#include "cutting/job/material_groups.h"
#include "document/output/cut_job_objects.h"
#include "geometry/polygons.h"

class JOV_VektPage;
class JOV_VektTilingData;

/// How the objects become jobs.
struct JOV_VektCutJobOptions {
  bool bByColor = false;  // else by holder
  bool bByMaterialPreset = false;
  bool bKeepLayers = false;      // even for a machine that would cut them all in one job
  bool bMaterialSheets = false;  // each material has one of its own
  /// Else only the colours' ticks count.
  bool bTickedMaterials = bByMaterialPreset;
  bool bCopies = true;      // where they are switched on
  bool bUndivided = false;  // the user wants tiles, but the page is still in one piece
};

struct JOV_VektCutJobRunOptions {
  const JOV_VektTilingData* pTiles = nullptr;  // used when the list has tiles switched on
  bool bRemoveZList = false;                   // leaves out bought designs, for saving to a file
};

/// What the jobs don't do, or not as the page asks for it.
struct CutShortfall {
  enum Weight { kTold, kAsked, kRefused };

  /// What the user's choices leave out, in one line, and then what is wrong, and what to do about
  /// it; empty for nothing.
  std::string sText;
  Weight nWeight = kTold;
};

/// The jobs of one run, in their order. The page must stay as it is from Prepare to Reset.
///
///     jobs.Prepare(document, page, cutter, {.area = document.GetCutAreaOriented()});
///     // ... the user switches groups off and moves them ...
///     jobs.Build({.bByColor = true}, cutter);       // as often as anything changes
///     jobs.ApplyRunOptions({&page.GetTilingData()});
///     for (const size_t step : jobs.GetSteps())
///       device->Open(jobs.MakeTask(step, cutter), &progress);  // on a worker
class JOV_VektCutJobList {
 public:
  using ColorGroups = JOV_VektCutByColor::CUT_COLOR_GROUPS;
  using MaterialGroups = JOV_VektCutByMaterialPreset::CUT_MATERIAL_PRESET_GROUPS;
  using Sheets = std::unordered_map<const JOV_VektObject*, CutSheet>;

  /// Welds, crops and dashes what is to be cut, and groups it. Tiles are for what is larger than
  /// the mat: while they are switched on, nothing is cropped.
  void Prepare(const JOV_VektData& document, JOV_VektPage& page, const JOV_VektCutter& cutter,
               JOV_VektCutJobObjects::SETTINGS settings);
  void Reset();
  /// Shapes that could not be welded and are cut one by one: the user should know.
  size_t CountUnwelded() const { return m_CutObjects.CountUnwelded(); }

  ColorGroups& GetColorGroups() { return m_ColorGroups; }
  MaterialGroups& GetMaterialPresetGroups() { return m_MaterialPresetGroups; }
  /// Gives the objects of a row a preset, or none, on the page too: the caller records the undo
  /// step. Answers the place of their new group.
  size_t ApplyPreset(const MaterialGroups::Row& row, const JOV_VektCutMaterialPreset* preset);
  /// The page's object for which an object of a group or a job stands.
  JOV_VektObject* GetSource(JOV_VektObject* object) const { return m_CutObjects.GetSource(object); }
  /// With all that were welded.
  std::vector<JOV_VektObject*> GetSources(JOV_VektObject* object) const {
    return m_CutObjects.GetSources(object);
  }

  void SetSelectedOnly(bool bOn) { m_bSelectedOnly = bOn; }
  void SetTiles(bool bOn) { m_bTiles = bOn; }
  void SetOrderOptions(const JOV_VektCutOrderOptions& options) { m_OrderOptions = options; }

  // Copies, in inches. A setter answers false for a value out of range.
  void SetCopiesEnabled(bool bOn) { m_bCopies = bOn; }
  bool AreCopiesEnabled() const { return m_bCopies; }
  bool SetCopyArea(double dLength, double dWidth);
  bool SetCopySpacing(double dLength, double dWidth);
  bool SetCopyCounts(int64_t nAlongLength, int64_t nAlongWidth);
  /// As many as fit the area, whatever the counts.
  void SetCopyFill(bool bOn) { m_bCopyFill = bOn; }
  bool IsCopyFill() const { return m_bCopyFill; }
  CopyGrid GetCopyGrid() const;
  /// x is the length, y the width.
  JOV_Point<double> GetCopyArea() const { return m_CopyArea; }
  /// What copies and their spaces may take of it. The cutter doesn't reach the mat's margins.
  JOV_Point<double> GetCopyRoom() const;
  JOV_Point<double> GetCopiesSize() const;

  /// On whose sheet each object is worked, for jobs by colour: what other colours draw or fold
  /// there comes before its shapes are cut out. Puts the colours into that order; Build asks it
  /// each time.
  Sheets FindColorsBelow();
  /// Makes the jobs anew, and answers how many.
  size_t Build(const JOV_VektCutJobOptions& options, const JOV_VektCutter& cutter);
  bool HasObjectsToCut() const;
  /// Those that the lines of the run ask for, with the right tool in them or not.
  std::set<int> FindHolders(const JOV_VektCutterSettings& settings) const;
  /// The last step before a run: drops what isn't selected, and splits into tiles. There may be
  /// nothing left.
  void ApplyRunOptions(const JOV_VektCutJobRunOptions& options);
  /// Compares the page with the jobs: whatever is seen there, and set to be cut or drawn, is in one
  /// of them or told here. So are the ticks that leave something out: they may have been made for
  /// another project.
  CutShortfall FindShortfall(const JOV_VektCutter& cutter) const;
  /// One job for all, or for each tile: for the pointer, which needs neither tools nor materials.
  void JoinJobs();

  std::vector<JOV_VektCutJob>& GetJobs() { return m_vJobs; }
  const std::vector<JOV_VektCutJob>& GetJobs() const { return m_vJobs; }
  JOV_VektCutJob* GetAt(size_t index) { return index < m_vJobs.size() ? &m_vJobs[index] : nullptr; }
  /// The jobs after one that are cut with it.
  size_t CountMergedFollowers(size_t index) const;
  /// The jobs with which the user has to do something, and then those after it follow.
  std::vector<size_t> GetSteps() const;
  size_t CountJobSteps() const { return GetSteps().size(); }
  /// The groups of materials that a job and those after it have something of, and the one whose
  /// sheet they are for; none for jobs that aren't by material.
  std::vector<const JOV_VektCutByMaterialPreset::CUT_MATERIAL_PRESET*> GetMaterials(
      size_t index) const;
  /// The colour on whose sheet a job works; null where colours have none of their own.
  const JOV_VektCutByColor::CUT_COLOR* GetColorBelow(size_t index) const;

  /// Around all that comes onto the sheet of this run, in document units; all zeros for nothing.
  /// What is drawn in one run and cut in another has to meet, so the tools make no difference.
  JOV_Rect<double> GetBounds() const;
  JOV_Rect<int64_t> GetTileBounds() const;
  CutLayout GetLayout() const;
  /// The mat, or the piece at the machine's origin that copies are cut from. Document units.
  JOV_Rect<double> GetMaterialRect(const JOV_VektCutter& cutter) const;
  /// A job with its followers, for a driver or for showing its order (SortCutPaths).
  CutTask MakeTask(size_t index, const JOV_VektCutter& cutter) const;

 private:
  bool IsWanted(const JOV_VektObject& object) const;
  bool IsBought(JOV_VektObject* object) const;
  bool UsesCopies() const { return m_bCopies && m_Options.bCopies; }
  bool IsInActiveTile(const JOV_Rect<double>& box) const;
  /// Neither the selection nor a file leaves it out.
  bool IsInRun(JOV_VektObject* object) const;
  bool IsOnSheet(JOV_VektObject* object) const;
  /// What a tool only draws or folds in this run, whatever its line type asks for.
  bool IsLine(JOV_VektObject* object, const JOV_VektCutterSettings& settings) const;
  /// None where nothing is cut: all lies on one then.
  Sheets FindSheets(bool bOfColors) const;
  /// What is on the sheet and to be cut, but in no job.
  std::unordered_set<JOV_VektObject*> FindCutsLeft() const;
  /// It has a colour and a material that are cut.
  bool IsDue(const JOV_VektObject& object) const {
    return m_Ticked.contains(&object) && IsWanted(object);
  }
  /// An object has one of its own, with other values than it is cut with.
  bool IgnoresMaterials(const JOV_VektCutterSettings& settings) const;
  std::string DescribeChoices(const JOV_VektCutterSettings& settings) const;
  /// The text that says why the copies don't fit the material; 0 when they do.
  unsigned FindCopiesMisfit(const JOV_VektCutter& cutter) const;
  /// Of the jobs, or of their largest tile: x along the mat's length, y along its width.
  JOV_Point<double> GetDesignExtent() const;
  void SplitIntoTiles(const JOV_VektTilingData& tiles);

  JOV_VektPage* m_pPage = nullptr;
  JOV_VektCutJobObjects m_CutObjects;
  std::vector<JOV_VektObject*> m_vObjects;  // from back to front
  /// Those of the objects whose colour and material are ticked.
  std::unordered_set<const JOV_VektObject*> m_Ticked;
  /// What is only drawn or folded in this run. The rest is cut out of its sheet.
  std::unordered_set<const JOV_VektObject*> m_Lines;
  /// Those and the others that share a sheet with them.
  std::unordered_set<const JOV_VektObject*> m_OnSheet;
  /// What lies beyond it is cut off. Inches.
  std::optional<JOV_Rect<double>> m_Room;
  JOV_VektCutJobOptions m_Options;
  ColorGroups m_ColorGroups;
  MaterialGroups m_MaterialPresetGroups;
  JOV_VektCutMaterialPreset m_DefaultPresets[2];  // by ToolKind
  std::vector<JOV_VektCutJob> m_vJobs;
  CutLayout m_Layout;
  JOV_VektCutOrderOptions m_OrderOptions;
  JOV_Point<double> m_CopyArea{1, 1};
  JOV_Point<double> m_Reach{1, 1};  // what the cutter reaches of the mat: its length and width
  bool m_bCopies = false;
  bool m_bCopyFill = false;
  bool m_bSelectedOnly = false;
  bool m_bTiles = false;
  bool m_bWithoutBought = false;
  /// What lies as on the mat is mirrored there as one, whatever is ticked: a run must meet what
  /// another has drawn, and may not land on its shapes.
  bool m_bMirroredOnMat = false;
  /// What shapes cover, as far as it was asked for.
  mutable std::unordered_map<const JOV_VektObject*, std::optional<PolygonRegion>> m_Areas;
};

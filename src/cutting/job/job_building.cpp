// JOV_VektCutJobList::Build: which objects are cut together, with what, and in which order.

#include <algorithm>
#include <map>
#include <set>
#include <unordered_map>
#include <unordered_set>

#include "cutting/job/job_list.h"
#include "document/appearance/pen_set.h"
#include "document/drawing/painting.h"
#include "document/operations/sources.h"

namespace {

using Job = JOV_VektCutJob;
using Jobs = std::vector<Job>;
using Members = std::vector<Job::Member>;
using MaterialGroup = JOV_VektCutByMaterialPreset::CUT_MATERIAL_PRESET;
using Objects = std::unordered_set<const JOV_VektObject*>;
using Sheets = JOV_VektCutJobList::Sheets;

bool IsDrawn(const JOV_VektObject* object) {
  return object->GetAppearance().GetLineType().work == CutAction::kDraw;
}

bool IsCut(const Job::Member& member) {
  const CutAction work = member.pObject->GetAppearance().GetLineType().work;
  return work != CutAction::kDraw && work != CutAction::kNone && work != CutAction::kCreasing;
}

// The test runs twice over the members, to copy and then to erase, so it has to give the same
// answer both times. Both lists keep their order.
Members TakeOut(Job& job, const auto& test) {
  Members taken;
  std::ranges::copy_if(job.m_vObjects, std::back_inserter(taken), test);
  std::erase_if(job.m_vObjects, test);
  return taken;
}

/// Each material has a sheet of its own, with what is drawn on its shapes. Those that the run has
/// no part in are taken out, and so is what is unticked.
void TakeOutOtherSheets(const Objects& run, const std::vector<MaterialGroup>& materials,
                        const std::vector<JOV_VektObject*>& page, Objects& onSheet) {
  using Boxes = std::vector<JOV_Rect<double>>;
  const auto liesOn = [](const Boxes& shapes, const JOV_Rect<double>& line) {
    return std::ranges::any_of(shapes, [&](const auto& shape) { return shape.Touches(line); });
  };
  Boxes drawn;
  for (const JOV_VektObject* object : run)
    if (IsDrawn(object)) drawn.push_back(object->GetOutputBounds());
  // An empty run compares 0 with 0 and counts as one that just draws. It then finds no sheet of
  // its own, and nothing is taken out.
  const bool bCuts = drawn.size() < run.size();

  Boxes shapesHere, shapesElsewhere;
  Objects here, elsewhere;
  for (const MaterialGroup& material : materials) {
    if (material.m_nKind != kCutTool || material.bImageGroup) continue;
    Boxes shapes;
    for (const MaterialGroup::Entry& entry : material.vEntries)
      if (onSheet.contains(entry.pObject) && !IsColorKey(*entry.pObject))
        shapes.push_back(entry.pObject->GetOutputBounds());
    // A run that cuts has the sheets of the ticked materials. One that just draws has those whose
    // shapes its lines touch, ticked or not.
    const bool bHere =
        bCuts ? material.bEnabled : std::ranges::any_of(drawn, [&](const JOV_Rect<double>& line) {
          return liesOn(shapes, line);
        });
    for (const MaterialGroup::Entry& entry : material.vEntries)
      (bHere ? here : elsewhere).insert(entry.pObject);
    std::ranges::copy(shapes, std::back_inserter(bHere ? shapesHere : shapesElsewhere));
  }
  if (here.empty()) return;
  // What the run or its sheets have stays in each case, and entries of other materials go.
  // Something that is in neither, such as a drawn line, goes if it touches shapes elsewhere and
  // none here; one that touches both stays.
  const auto isElsewhere = [&](const JOV_VektObject* object) {
    if (run.contains(object) || here.contains(object)) return false;
    const JOV_Rect<double> box = object->GetOutputBounds();
    return elsewhere.contains(object) || (liesOn(shapesElsewhere, box) && !liesOn(shapesHere, box));
  };
  std::erase_if(onSheet, isElsewhere);
  // Unticked shapes count only for what is drawn or folded among them, maybe in another run.
  if (bCuts && std::ranges::none_of(page, [&](const JOV_VektObject* object) {
        return (IsDrawn(object) || IsFold(object->GetAppearance().GetLineType().work)) &&
               !isElsewhere(object);
      }))
    std::erase_if(onSheet, [&](const JOV_VektObject* object) { return !run.contains(object); });
}

void RemoveEmptyJobs(Jobs& jobs) {
  std::erase_if(jobs, [](const Job& job) { return job.m_vObjects.empty(); });
}

/// What is cut in several jobs goes into the first of them.
void MergeCutObjects(Jobs& jobs) {
  // The pointer holds because jobs are neither added nor removed until the loop is over. Jobs of
  // holders above 1 are passed over. The objects are appended out of order, for SortObjects to put
  // right.
  Job* first = nullptr;
  for (Job& job : jobs) {
    const Members cut = job.m_nToolIndex > 1 ? Members() : TakeOut(job, IsCut);
    if (!first && !cut.empty()) first = &job;
    if (first) first->m_vObjects.insert(first->m_vObjects.end(), cut.begin(), cut.end());
  }
  RemoveEmptyJobs(jobs);
}

/// An object without a pen is drawn with the one that comes nearest to its colour. One that a
/// project brought has another id than the user's own, which has its place among the pens.
JOV_VektPen GetPen(const JOV_VektObject& object) {
  const JOV_VektAppearance& look = object.GetAppearance();
  if (look.pen) {
    const auto& [color, name, setName, id, setId] = *look.pen;
    const JOV_VektPen* own = GetPenSets().FindPenInSet(color, name, setName);
    return own ? *own : *look.pen;
  }
  if (const JOV_VektPen* nearest = GetPenSets().FindClosestPen(GetPenColor(object)))
    return *nearest;
  JOV_VektPen pen;
  pen.color = GetPenColor(object);
  return pen;
}

/// What a pen draws becomes a job for each, before all that is cut. Keys go with the first of them.
void SplitPenJobs(Jobs& jobs, const JOV_VektCutterSettings& settings) {
  const auto getPen = [](const Job& job) { return job.m_vObjects[0].pPen; };
  Jobs all;
  for (Job& job : jobs) {
    // The search, the sort and the keys below begin here, so pens are gathered within one job. Two
    // jobs that need the same pen stay two.
    const size_t first = all.size();
    const Job::Tool& tool = job.m_FirstToolData;
    Members drawn = TakeOut(job, [&](const Job::Member& member) {
      const CutAction asked = member.pObject->GetAppearance().GetLineType().work;
      return tool.m_nKind == kDrawTool && GetWork(tool, asked, settings) == CutAction::kDraw;
    });
    // With keys at the end, a pen's job exists by the time the first of them is reached. Where
    // there are just keys, the first one brings its own pen and the others follow it.
    std::ranges::stable_partition(drawn, std::not_fn(&Job::Member::IsKey));
    for (Job::Member& member : drawn) {
      member.pPen = member.IsKey() && first < all.size()
                        ? getPen(all[first])
                        : std::make_shared<const JOV_VektPen>(GetPen(*member.pObject));
      auto own = std::find_if(all.begin() + first, all.end(),
                              [&](const Job& other) { return *getPen(other) == *member.pPen; });
      if (own == all.end()) {
        // The new job keeps the name, flags, sheet and tools of the one it comes from, but not its
        // objects. It goes in at the end, so all[first] stays the first pen found until the sort
        // by id.
        own = all.insert(own, job);
        own->m_vObjects.clear();
      }
      own->m_vObjects.push_back(member);
    }
    std::ranges::sort(all.begin() + first, all.end(), {},
                      [&](const Job& job) { return getPen(job)->id; });
  }
  std::ranges::move(jobs, std::back_inserter(all));
  RemoveEmptyJobs(jobs = std::move(all));
}

JOV_String GetCode(const JOV_VektCutByColor::CUT_COLOR& color) {
  // The lowest byte comes first: 0x332211 gives #112233.
  const uint32_t packed = color.Color.GetPacked();
  return FormatString("#%02X%02X%02X", packed & 0xff, packed >> 8 & 0xff, packed >> 16 & 0xff);
}

/// Colours that have no sheets of their own don't come together all the same.
std::pair<CutSheet, int> GetSheet(const Job& job) {
  // On the sheet of colour 2, jobs of colours 0 and 1 give equal pairs if their material sheet is
  // the same. Without a colour sheet they give 0 and 1, and stay apart in pairing and sorting.
  return {job.m_Sheet, job.m_Sheet.nColor < 0 ? job.m_nColorGroup : -1};
}

// Gathers objects into jobs. The two Add methods hand their jobs to Stage, which files them by
// holder; Finish merges, splits and pairs them, sorts them and moves them out, so it comes last
// and once. Settings, lines and sheets are held by reference and have to outlive it.
class JobBuilder {
 public:
  JobBuilder(const JOV_VektCutterSettings& settings, const std::vector<JOV_VektObject*>& objects,
             const Objects& lines, const Sheets& sheets)
      : m_Settings(settings), m_Lines(lines), m_Sheets(sheets) {
    for (const JOV_VektObject* object : objects) {
      // The size before the insertion is the object's place, so the first gets 0. SortObjects
      // relies on these numbers to order members and to find duplicates.
      m_mapOrder.emplace(object, m_mapOrder.size());
      if (IsColorKey(*object)) m_mapKeys.emplace(object, KeyReach(*object, objects));
    }
  }

  void AddByHolder(Job job, const std::vector<JOV_VektObject*>& objects) {
    for (int holder = 0; holder < m_Settings.GetToolCount(); ++holder) {
      const Job::Tool& tool = m_Settings.GetToolData(holder);
      job.m_vObjects.clear();
      for (JOV_VektObject* object : objects) {
        const Job::Member member{object, m_mapOrder.at(object)};
        // An object whose holder doesn't do what it asks for gets into no job here; it isn't
        // passed on to another holder.
        if (GetHolderOf(*object, m_Settings.GetToolCount()) == holder &&
            HasItsTool(member, m_Settings))
          job.m_vObjects.push_back(member);
      }
      Stage(job, tool, holder);
    }
  }

  void AddByMaterial(const Job& common, const std::vector<JOV_VektObject*>& objects,
                     const std::vector<MaterialGroup>& groups) {
    const std::unordered_set<JOV_VektObject*> wanted(objects.begin(), objects.end());
    for (const MaterialGroup& group : groups) {
      Job job = common;
      for (const MaterialGroup::Entry& entry : group.vEntries)
        if (group.bEnabled && entry.bEnabled && wanted.contains(entry.pObject))
          job.m_vObjects.push_back({entry.pObject, m_mapOrder.at(entry.pObject)});
      // A key that both the colour and the material have may be for nothing that is of both.
      std::erase_if(job.m_vObjects, [&, all = job.m_vObjects](const Job::Member& one) {
        // The test looks in a copy of the list, because erase_if moves members about while it
        // asks. A key doesn't count for another key, so keys alone all go and the group is
        // skipped.
        return one.IsKey() &&
               std::ranges::none_of(all, m_mapKeys.at(one.pObject), &Job::Member::pObject);
      });
      if (job.m_vObjects.empty()) continue;
      job.m_nFlags |= Job::kByMaterialPreset;
      if (!job.m_sName.IsEmpty()) job.m_sName.Append("_");
      job.m_sName.AppendString(group.m_sName.IsEmpty() ? "< Default >" : group.m_sName);
      Job::Tool tool = group.m_nKind == kDrawTool ? m_Settings.GetDrawTool(group.nTool)
                                                  : m_Settings.GetCutTool(group.nTool);
      m_Settings.ApplyObjectPreset(tool, group);
      const auto shared = std::make_shared<const Job::Tool>(tool);
      std::set<int> own;
      for (Job::Member& member : job.m_vObjects) {
        member.pTool = shared;
        if (!member.IsKey()) own.insert(GetSheetOf(member.pObject).nMaterial);
      }
      // A material with objects on sheets 0 and 2 becomes two jobs, both with its keys. Objects
      // without a known sheet count as -1, so without sheets there is one job.
      for (const int sheet : own) {
        Job part = job;
        part.m_Sheet.nMaterial = sheet;
        std::erase_if(part.m_vObjects, [&](const Job::Member& member) {
          return !member.IsKey() && GetSheetOf(member.pObject).nMaterial != sheet;
        });
        Stage(std::move(part), tool, group.nTool);
      }
    }
  }

  Jobs Finish(bool bMerge) {
    // The order matters: pens are split from jobs that are already merged, and pairing has to know
    // which jobs have a pen. It also adds members, so duplicates are dropped after it.
    for (const int holder : {0, 1}) {
      if (bMerge) MergeCutObjects(m_aStaged[holder]);
      if (m_Settings.m_bPenJobs && IsForPens(m_Settings, holder))
        SplitPenJobs(m_aStaged[holder], m_Settings);
    }
    Jobs& jobs = m_aStaged[0];
    PairToolJobs();
    std::ranges::move(m_aStaged[1], std::back_inserter(jobs));
    // The keys of colour layers have come with every group.
    for (Job& job : jobs) job.SortObjects();
    // Jobs of one sheet stand together, those with lines before those that just cut. Among equals,
    // a pen comes before none, and otherwise the order from the steps before is kept, such as that
    // of the pens.
    std::ranges::stable_sort(jobs, {}, [this](const Job& job) {
      return std::tuple(GetSheet(job), GetTurn(job), job.m_nColorGroup, !job.FindDrawn());
    });
    return std::move(jobs);
  }

 private:
  CutSheet GetSheetOf(const JOV_VektObject* object) const {
    const auto sheet = m_Sheets.find(object);
    return sheet == m_Sheets.end() ? CutSheet() : sheet->second;
  }

  /// What is cut may come loose: lines come first, and then the job that has some as well.
  int GetTurn(const Job& job) const {
    // Lines alone give 0, lines with cuts 1, cuts alone 2. A key counts for neither unless a pen
    // draws it, so a job of undrawn keys gives 1.
    bool bLines = false, bCuts = false;
    for (const Job::Member& member : job.m_vObjects)
      if (member.pPen || m_Lines.contains(member.pObject))
        bLines = true;
      else if (!member.IsKey())
        bCuts = true;
    return bCuts ? 2 - bLines : !bLines;
  }

  /// The second holder works in the same job as the first, where there is one for the same sheet. A
  /// blade waits for the last pen, and is the only one to do so.
  void PairToolJobs() {
    auto& [first, second] = m_aStaged;
    // The turn is negated here, so within a sheet a job that cuts is the first to look for a
    // partner and the first to be found. Pens come last among equals.
    for (Jobs& jobs : m_aStaged)
      std::ranges::stable_sort(jobs, {}, [this](const Job& job) {
        return std::tuple(GetSheet(job), -GetTurn(job), job.FindDrawn() != nullptr);
      });
    const auto isBeforeAPen = [](Jobs::const_iterator job, const Jobs& jobs) {
      const auto next = std::next(job);
      return job->FindDrawn() && next != jobs.end() && next->FindDrawn() &&
             GetSheet(*next) == GetSheet(*job);
    };
    std::set<std::pair<CutSheet, int>> waited;
    for (auto job = first.begin(); job != first.end(); ++job) {
      auto other = std::ranges::find(second, GetSheet(*job), GetSheet);
      // Jobs of holders above 1 are in this list too, but don't pair. A pen that is followed by
      // another on the same sheet leaves the partner to the last of them.
      if (job->m_nToolIndex != 0 || other == second.end() || isBeforeAPen(job, first)) continue;
      while (isBeforeAPen(other, second)) ++other;
      // The user is asked for one pen at a time.
      if (job->FindDrawn() && other->FindDrawn()) continue;
      // One side waits for the other when just one of them is lines alone, as with turns 0 and 2.
      // A sheet gets one such pair, and the next stays two jobs.
      const bool bWaits = (GetTurn(*job) == 0) != (GetTurn(*other) == 0);
      if (bWaits && !waited.insert(GetSheet(*job)).second) continue;
      job->AbsorbObjects(*other);
      job->m_SecondToolData = other->m_SecondToolData;
      job->m_nFlags |= other->m_nFlags | Job::kPaired;
      // A job whose colour isn't the sheet's goes by its partner: on sheet 2, colour 0 joined by
      // colour 2 is named as colour 2.
      if (job->m_nColorGroup != job->m_Sheet.nColor) {
        job->m_nColorGroup = other->m_nColorGroup;
        job->m_sName = other->m_sName;
      }
      // Once erased, the partner can't be found by a later job. Iterators from here on become
      // invalid, so the list is searched anew for each job.
      second.erase(other);
    }
  }

  void Stage(Job job, const Job::Tool& tool, int holder) {
    if (job.m_vObjects.empty()) return;
    job.m_nToolIndex = holder;
    // Both records get the tool, so GetToolData gives the right one for whichever holder this is.
    // Pairing replaces the second later.
    job.m_FirstToolData = job.m_SecondToolData = tool;
    m_aStaged[holder == 1].push_back(std::move(job));
  }

  const JOV_VektCutterSettings& m_Settings;
  const Objects& m_Lines;
  const Sheets& m_Sheets;
  std::unordered_map<const JOV_VektObject*, size_t> m_mapOrder;
  std::unordered_map<const JOV_VektObject*, KeyReach> m_mapKeys;
  Jobs m_aStaged[2];  // those of the second holder apart
};

}  // namespace

bool HasItsTool(const Job::Member& member, const JOV_VektCutterSettings& settings) {
  // A cutting tool refuses what is to be drawn, and another kind refuses what is to be cut.
  // Creasing passes with both. A forced tool, or a machine that does both in one job, takes
  // everything.
  const Job::Tool& tool =
      settings.GetToolData(GetHolderOf(*member.pObject, settings.GetToolCount()));
  return tool.m_bForceCutDraw || settings.DrawsAndCutsInOneJob() ||
         !(tool.m_nKind == kCutTool ? IsDrawn(member.pObject) : IsCut(member));
}

bool JOV_VektCutJobList::IsLine(JOV_VektObject* object,
                                const JOV_VektCutterSettings& settings) const {
  const int holder = GetHolderOf(*object, settings.GetToolCount());
  const CutAction asked = object->GetAppearance().GetLineType().work;
  const Job::Tool& tool = !m_Options.bByMaterialPreset ? settings.GetToolData(holder)
                          : asked == CutAction::kDraw  ? settings.GetDrawTool(holder)
                                                       : settings.GetCutTool(holder);
  const CutAction work = GetWork(tool, asked, settings);
  // For a machine that can't score, a fold is a dashed cut.
  const JOV_VektObject& source = *GetSource(object);
  // The source is asked about dashes, since the object in the list may stand for it with its
  // dashes already made into paths.
  return !IsColorKey(*object) && (work == CutAction::kDraw || IsFold(work) ||
                                  (source.GetDashSettings() && IsOpenLine(source)));
}

size_t JOV_VektCutJobList::Build(const JOV_VektCutJobOptions& options,
                                 const JOV_VektCutter& cutter) {
  const auto collectTicked = [](const auto& groups) {
    const std::vector<JOV_VektObject*> objects = groups.CollectEnabledObjects();
    return std::unordered_set<const JOV_VektObject*>(objects.begin(), objects.end());
  };
  m_Options = options;
  const JOV_VektCutterSettings& settings = cutter.GetSettings();
  m_bMirroredOnMat = settings.GetCutMode() == CutMode::kWysiwyg && !m_bTiles && !UsesCopies() &&
                     (settings.m_bCutMirrorH || settings.m_bCutMirrorV);
  // The two sets start alike and then part: m_Ticked decides what gets into jobs, while m_OnSheet
  // can also keep unticked shapes that lie on the run's sheets.
  m_Ticked = collectTicked(m_ColorGroups);
  m_OnSheet = m_Ticked;
  // A colour with nothing to be seen gets no job.
  for (const auto& color : m_ColorGroups.GetGroups())
    if (options.bByColor && std::ranges::none_of(color.vObjects, LeavesATrace))
      for (const JOV_VektObject* speck : color.vObjects) m_OnSheet.erase(speck);
  if (options.bTickedMaterials) {
    std::erase_if(m_Ticked, [all = collectTicked(m_MaterialPresetGroups)](auto* object) {
      return !all.contains(object);
    });
    Objects run = m_Ticked;
    std::erase_if(run, [this](const JOV_VektObject* object) { return !IsWanted(*object); });
    TakeOutOtherSheets(run, m_MaterialPresetGroups.GetGroups(), m_vObjects, m_OnSheet);
  }
  m_Lines.clear();
  for (JOV_VektObject* object : m_vObjects)
    if (IsLine(object, cutter.GetSettings())) m_Lines.insert(object);
  // Sheets by colour take precedence over those by material. With neither, the map is empty and
  // jobs keep -1 for their sheets.
  const Sheets sheets = options.bByColor          ? FindColorsBelow()
                        : options.bMaterialSheets ? FindSheets(false)
                                                  : Sheets();
  if (sheets.empty()) m_Lines.clear();  // for them nothing has to wait
  JobBuilder builder(cutter.GetSettings(), m_vObjects, m_Lines, sheets);
  const auto add = [&](const Job& common, std::vector<JOV_VektObject*> objects) {
    std::erase_if(objects, [this](auto* object) { return !m_Ticked.contains(object); });
    if (options.bByMaterialPreset)
      builder.AddByMaterial(common, objects, m_MaterialPresetGroups.GetGroups());
    else
      builder.AddByHolder(common, objects);
  };
  const auto& colors = m_ColorGroups.GetGroups();
  for (size_t i = 0; options.bByColor && i < colors.size(); ++i) {
    if (!colors[i].bEnabled) continue;
    Job common{.m_nFlags = Job::kByColor, .m_nColorGroup = int(i)};
    // Keys don't open a part, so a colour that has nothing else gets no job. Where there are
    // sheets, each other object needs an entry, since at throws without one.
    std::map<int, std::vector<JOV_VektObject*>> parts;
    for (JOV_VektObject* object : colors[i].vObjects)
      if (!IsColorKey(*object))
        parts[sheets.empty() ? -1 : sheets.at(object).nColor].push_back(object);
    for (auto& [sheet, objects] : parts) {
      common.m_Sheet.nColor = sheet;
      common.m_sName = FormatString(" Color %s", GetCode(colors[i]).GetString());
      if (sheet >= 0 && sheet != int(i))
        common.m_sName.Append(
            FormatString(" on %s", GetCode(colors[sheet]).GetString()).GetString());
      // Those that the sheet's own colour has are cut with it.
      std::ranges::copy_if(colors[i].vObjects, std::back_inserter(objects), [&](auto* key) {
        return IsColorKey(*key) && (sheet < 0 || sheet == int(i) ||
                                    std::ranges::count(colors[sheet].vObjects, key) == 0);
      });
      add(common, objects);
    }
  }
  if (!options.bByColor) add({}, m_ColorGroups.CollectEnabledObjects());
  // Merging is left to runs that neither go by colour nor keep layers, as it puts the cuts of
  // several jobs into one.
  m_vJobs = builder.Finish(!options.bByColor && !options.bKeepLayers &&
                           cutter.GetProfile().mergeJobsByTool);
  return m_vJobs.size();
}

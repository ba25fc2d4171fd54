/*
 * Carries the user's choices over from one list of jobs to the next, whose groups may be others.
 * Note stamps each choice with a rising time and files it under the ids of the source objects;
 * Restore lets the latest choice among a group's objects decide its tick and its place. Places of
 * materials also go to and from the page. Tool values go another way: they are kept by what the
 * tool works on, and are given back once the jobs are built.
 */
#include "cutting/job/group_choices.h"

#include <algorithm>

#include "cutting/job/job_list.h"
#include "document/pages/page.h"
#include "foundation/move_before.h"

namespace {

using Material = JOV_VektCutByMaterialPreset::CUT_MATERIAL_PRESET;

}  // namespace

void GroupChoices::Note(JOV_VektCutJobList& jobs) {
  // The first note gets time 2, which beats what came from a file, at 1, and what was never noted,
  // at 0.
  ++m_nTime;
  const auto note = [&](Choices& choices, JOV_VektObject* object, const Choice& choice) {
    for (const JOV_VektObject* source : jobs.GetSources(object))
      choices[source->GetObjectId()] = choice;
  };
  // Groups by fill and by stroke are remembered apart, so changing between them loses neither.
  auto& byColor = m_ByColor[jobs.GetColorGroups().UsesStrokeColors()];
  size_t place = 0;
  for (const auto& group : jobs.GetColorGroups().GetGroups()) {
    for (JOV_VektObject* object : group.vObjects)
      if (!IsColorKey(*object))
        note(byColor[group.Color.GetPacked()], object, {m_nTime, place, group.bEnabled});
    ++place;
  }
  place = 0;
  for (const Material& group : jobs.GetMaterialPresetGroups().GetGroups()) {
    // A key comes with several materials, so a tick under its id alone would be overwritten by the
    // next group. It is noted with the time and place of the group instead.
    for (const auto& [object, bEnabled] : group.vEntries)
      if (!IsColorKey(*object))
        note(m_ByMaterial, object, {m_nTime, place, bEnabled, group.bExpanded});
      else if (!bEnabled)
        m_UntickedKeys.emplace(m_nTime, place, jobs.GetSource(object)->GetObjectId());
    ++place;
  }
  m_Copies = jobs.GetCopyGrid();
  m_bCopyFill = jobs.IsCopyFill();
  m_CopyArea = jobs.GetCopyArea();
  m_MatSize = jobs.GetLayout().matSize;
}

void GroupChoices::Restore(JOV_VektCutJobList& jobs) const {
  jobs.SetCopyCounts(m_Copies.nAlongLength, m_Copies.nAlongWidth);
  jobs.SetCopySpacing(m_Copies.dSpacingLength, m_Copies.dSpacingWidth);
  jobs.SetCopyFill(m_bCopyFill);
  if (m_MatSize == jobs.GetLayout().matSize) jobs.SetCopyArea(m_CopyArea.x, m_CopyArea.y);

  // An object may stand for several sources. The latest of their choices counts, and without one
  // the default has time 0, the last place and a tick.
  const auto find = [&](const Choices& choices, JOV_VektObject* object) {
    Choice latest;
    for (const JOV_VektObject* source : jobs.GetSources(object))
      if (const auto found = choices.find(source->GetObjectId());
          found != choices.end() && found->second.nTime > latest.nTime)
        latest = found->second;
    return latest;
  };
  const auto& byColor = m_ByColor[jobs.GetColorGroups().UsesStrokeColors()];
  std::vector<size_t> places;
  for (auto& group : jobs.GetColorGroups().GetGroups()) {
    Choice latest;
    if (const auto alike = byColor.find(group.Color.GetPacked()); alike != byColor.end())
      for (JOV_VektObject* object : group.vObjects)
        if (const Choice choice = find(alike->second, object); choice.nTime > latest.nTime)
          latest = choice;
    places.push_back(latest.nPlace);
    group.bEnabled = latest.bEnabled;
  }
  SortByPlaces(jobs.GetColorGroups().GetGroups(), places);

  places.clear();
  // Choices of the same time are joined by "or": if one object was ticked and another wasn't, the
  // group is ticked and the entries below keep their own ticks. An older choice has no say.
  for (Material& group : jobs.GetMaterialPresetGroups().GetGroups()) {
    Choice latest;
    for (const Material::Entry& entry : group.vEntries)
      if (const Choice choice = find(m_ByMaterial, entry.pObject); choice.nTime > latest.nTime)
        latest = choice;
      else if (choice.nTime == latest.nTime)
        latest.bEnabled |= choice.bEnabled;
    places.push_back(latest.nPlace);
    group.bEnabled = latest.bEnabled;
    group.bExpanded = latest.bExpanded;
    for (Material::Entry& entry : group.vEntries) {
      const Choice choice = find(m_ByMaterial, entry.pObject);
      const int64_t id = jobs.GetSource(entry.pObject)->GetObjectId();
      // A new object has no choice and so follows its group. A key is looked up by the time and
      // place of the group's latest choice, the same two that Note stored.
      entry.bEnabled = group.bEnabled && choice.bEnabled &&
                       !m_UntickedKeys.contains({latest.nTime, latest.nPlace, id});
    }
  }
  SortByPlaces(jobs.GetMaterialPresetGroups().GetGroups(), places);
}

void GroupChoices::TakeMaterialPlaces(const JOV_VektPage& page) {
  // What has been noted already stays, since try_emplace doesn't replace it.
  for (const auto& [id, place] : page.GetMaterialPlaces())
    m_ByMaterial.try_emplace(id, Choice{kFromFile, size_t(place)});
}

bool GroupChoices::StoreMaterialPlaces(JOV_VektCutJobList& jobs, JOV_VektPage& page) {
  if (!jobs.GetMaterialPresetGroups().HasUsersOrder()) return false;
  // Starting from the page's own map keeps the places of objects that aren't in this list.
  std::map<int64_t, int> places = page.GetMaterialPlaces();
  int place = 0;
  for (const Material& group : jobs.GetMaterialPresetGroups().GetGroups()) {
    for (const Material::Entry& entry : group.vEntries)
      for (const JOV_VektObject* source : jobs.GetSources(entry.pObject))
        if (!IsColorKey(*source)) places[source->GetObjectId()] = place;
    ++place;
  }
  return std::exchange(page.GetMaterialPlaces(), places) != places;
}

std::optional<GroupChoices::Film> GroupChoices::FindFilm(JOV_VektCutJobList& jobs,
                                                         const JOV_VektCutJob& job,
                                                         const JOV_VektCutter& cutter) {
  using Job = JOV_VektCutJob;
  if ((job.m_nFlags & (Job::kByColor | Job::kByMaterialPreset | Job::kPaired)) != Job::kByColor)
    return {};
  const auto getColor = [&](int group) -> Film::Color {
    const auto& color = jobs.GetColorGroups().GetGroups()[group];
    // Patterns and gradients have no colour to tell them apart.
    const bool bNamed = color.nKind == color.kColor || color.nKind == color.kNoColor;
    // The id is 0 for a plain colour, so its film is found again on other objects; a pattern is
    // tied to its first object.
    return {color.nKind, color.Color.GetPacked(),
            bNamed ? 0 : jobs.GetSource(color.vObjects.front())->GetObjectId()};
  };
  const int sheet = job.m_Sheet.nColor;
  // Without a sheet of another colour, both colours are the job's own. The numbers index the
  // present groups, so the job has to belong to them.
  Film film{cutter.GetTypeId(), cutter.GetModelIndex(), job.m_nToolIndex,
            getColor(job.m_nColorGroup), getColor(sheet < 0 ? job.m_nColorGroup : sheet)};
  if (const Job::Member* drawn = job.FindDrawn()) film.pen = *drawn->pPen;
  return film;
}

void GroupChoices::NoteTool(JOV_VektCutJobList& jobs, const JOV_VektCutJob& job,
                            const JOV_VektCutter& cutter) {
  const std::optional<Film> film = FindFilm(jobs, job, cutter);
  if (!film) return;
  // A film has one choice at most, so RestoreTools finds no two that compete.
  std::erase_if(m_vTools, [&](const ToolChoice& choice) { return choice.film == *film; });
  m_vTools.push_back(
      {*film, cutter.GetSettings().GetToolData(film->nHolder), job.GetToolData(film->nHolder)});
}

void GroupChoices::RestoreTools(JOV_VektCutJobList& jobs, const JOV_VektCutter& cutter) const {
  // The job's tool has to equal what was said when the choice was made. If the window's values
  // have changed since, they win and the choice stays unused.
  for (JOV_VektCutJob& job : jobs.GetJobs())
    if (const std::optional<Film> film = FindFilm(jobs, job, cutter))
      for (const ToolChoice& choice : m_vTools)
        if (JOV_VektCutJob::Tool& tool = job.GetToolData(film->nHolder);
            choice.film == *film && choice.said == tool)
          tool = choice.chosen;
}

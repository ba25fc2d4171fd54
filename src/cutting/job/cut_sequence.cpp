#include "cutting/job/cut_sequence.h"

#include <algorithm>
#include <map>
#include <tuple>

#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Tool = JOV_VektCutterSettingsToolData;

/// The first of the task's tools that does the same to the material.
size_t FindWork(const CutTask& task, const Tool& tool) {
  const auto getForce = [](const Tool& of) {
    return std::tie(of.m_nToolIndex, of.m_nKind, of.m_nPressure, of.m_nScoringPressure,
                    of.m_nPasses, of.m_nBladeDepth, of.m_nStartDepth, of.m_nEndDepth);
  };
  return std::ranges::find(task.vTools, getForce(tool), getForce) - task.vTools.begin();
}

double GetRunOn(const JOV_VektCutterSettings& settings, const Tool& tool) {
  if (tool.m_nKind == kDrawTool) return 0;
  const double mm = std::max(settings.GetOvercutMm(tool), 2 * settings.GetBladeOffsetMm(tool));
  return std::max(kLeastRunOn, mm / 25.4 * kDocumentUnitsPerInch);
}

}  // namespace

CutSequence::CutSequence(const CutTask& task, bool bOuterOnly) {
  for (const Tool& tool : task.vTools)
    m_vWorks.emplace_back(FindWork(task, tool), GetRunOn(task.cutter.GetSettings(), tool));
  std::vector<Step> whole;
  std::vector<CutLine> lines;
  for (const std::vector<CutOutline>& outlines : task.vParts)
    for (const CutOrderEntry& entry : SortCutPaths(outlines, task.GetOrderSetting())) {
      if (bOuterOnly && entry.bInner) continue;
      whole.push_back({&outlines[entry.nOutline], entry.bInner});
      lines.push_back(MakeLine(*whole.back().pOutline));
    }
  auto rests = CutOnce(lines);
  vSteps.reserve(whole.size());
  for (size_t i = 0; i < whole.size(); ++i) AddRest(whole[i], rests[i]);
  m_nOwnSteps = vSteps.size();
}

CutLine CutSequence::MakeLine(const CutOutline& outline) const {
  const auto& [work, runOn] = m_vWorks[outline.nTool];
  // Each use of each tool is work of its own.
  return {&outline.path, work + m_vWorks.size() * size_t(outline.nAction), outline.bDashed, runOn};
}

void CutSequence::AddRest(Step step, std::optional<std::vector<CutStretch>>& rest) {
  if (!rest) return vSteps.push_back(step);
  const CutOutline& whole = *step.pOutline;
  for (CutStretch& stretch : *rest) {
    const bool bStartJoined = &stretch == &rest->front() && whole.bStartJoined;
    const bool bEndJoined = &stretch == &rest->back() && whole.bEndJoined;
    step.pOutline = &m_vRests.emplace_back(CutOutline{
        std::move(stretch.path), whole.nAction, whole.nTool, whole.nObject, whole.nObjectId,
        whole.bDashed, bStartJoined || stretch.bStartJoined, bEndJoined || stretch.bEndJoined});
    vSteps.push_back(step);
  }
}

std::vector<size_t> CutSequence::AddCopy(const std::vector<JOV_Point<double>>& beside) {
  const auto getBox = [this](size_t step) { return vSteps[step].pOutline->path.GetCurveBounds(); };
  JOV_Rect<double> reach;
  for (size_t i = 0; i < m_nOwnSteps; ++i) reach = Unite(reach, Grown(getBox(i), 1));

  std::vector<CutLine> lines;
  std::deque<JOV_VektPath> paths;
  std::map<size_t, size_t> shared;  // the lines of its own steps
  for (const JOV_Point<double> way : beside)
    for (size_t i = 0; i < m_nOwnSteps; ++i) {
      const JOV_Rect<double> box = getBox(i).Moved(way.x, way.y);
      if (std::ranges::none_of(beside, [&](const JOV_Point<double> other) {
            return other != way && box.Touches(reach.Moved(other.x, other.y));
          }))
        continue;
      if (way == JOV_Point<double>()) shared[i] = lines.size();
      lines.push_back(MakeLine(*vSteps[i].pOutline));
      lines.back().pPath = &paths.emplace_back(*lines.back().pPath);
      paths.back().TransformAndBake(Matrix3x3::Translation(way.x, way.y));
    }
  auto rests = CutOnce(lines);

  std::vector<size_t> steps;
  for (size_t i = 0; i < m_nOwnSteps; ++i) {
    const auto line = shared.find(i);
    if (line == shared.end()) {
      steps.push_back(i);
      continue;
    }
    const size_t nFirst = vSteps.size();
    AddRest(vSteps[i], rests[line->second]);
    for (size_t step = nFirst; step < vSteps.size(); ++step) steps.push_back(step);
  }
  return steps;
}

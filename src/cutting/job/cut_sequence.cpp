#include "cutting/job/cut_sequence.h"

#include <algorithm>
#include <tuple>

#include "document/output/cut_once.h"
#include "foundation/limits.h"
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

CutSequence::CutSequence(const CutTask& task, bool bOuterOnly,
                         const std::vector<JOV_Point<double>>& copies) {
  std::vector<size_t> works;
  std::vector<double> runOns;
  for (const Tool& tool : task.vTools) {
    works.push_back(FindWork(task, tool));
    runOns.push_back(GetRunOn(task.cutter.GetSettings(), tool));
  }
  std::vector<Step> whole;
  for (const std::vector<CutOutline>& outlines : task.vParts)
    for (const CutOrderEntry& entry : SortCutPaths(outlines, task.GetOrderSetting())) {
      if (!bOuterOnly || !entry.bInner) whole.push_back({&outlines[entry.nOutline], entry.bInner});
    }
  for (size_t i = 0, nOne = whole.size(); i + nOne < nOne * copies.size(); ++i) {
    limits::Check();
    const JOV_Point<double> way = copies[i / nOne + 1];
    CutOutline& copy = vMade.emplace_back(*whole[i % nOne].pOutline);
    copy.path.TransformAndBake(Matrix3x3::Translation(way.x, way.y));
    whole.push_back({&copy, whole[i % nOne].bInner});
  }
  std::vector<CutLine> lines;
  for (const auto& [outline, bInner] : whole)
    // Each use of each tool is work of its own.
    lines.push_back({&outline->path,
                     works[outline->nTool] + works.size() * size_t(outline->nAction),
                     outline->bDashed, runOns[outline->nTool]});
  auto rests = CutOnce(lines);
  vSteps.reserve(whole.size());
  for (size_t i = 0; i < whole.size(); ++i) {
    const auto& [outline, bInner] = whole[i];
    if (!rests[i])
      vSteps.push_back(whole[i]);
    else
      for (CutStretch& stretch : *rests[i])
        vSteps.push_back(
            {&vMade.emplace_back(CutOutline{
                 std::move(stretch.path), outline->nAction, outline->nTool, outline->nObject,
                 outline->nObjectId, outline->bDashed, stretch.bStartJoined, stretch.bEndJoined}),
             bInner});
  }
}

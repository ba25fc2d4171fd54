/*
 * Turns a task into a list of steps in cutting order, without cutting a line twice. The
 * constructor sorts each part, appends the copies, gives the lot to CutOnce, and then walks the
 * same order again, copy by copy and part by part, to make shapes of what is left. The outlines,
 * their places and the results of CutOnce run in parallel, so they have to stay in step. Steps
 * point into the task or into vMade, so both have to outlast them.
 */
#include "cutting/job/cut_sequence.h"

#include <algorithm>
#include <tuple>

#include "document/output/cut_once.h"
#include "foundation/limits.h"
#include "geometry/units.h"

namespace {

using Tool = JOV_VektCutterSettingsToolData;
using Order = std::vector<CutOrderEntry>;

/// The first of the task's tools that does the same to the material.
size_t FindWork(const CutTask& task, const Tool& tool) {
  // Records that agree in these values get one number: tools A, B, A give the works 0, 1, 0.
  const auto getForce = [](const Tool& of) {
    return std::tie(of.m_nToolIndex, of.m_nKind, of.m_nPressure, of.m_nScoringPressure,
                    of.m_nPasses, of.m_nBladeDepth, of.m_nStartDepth, of.m_nEndDepth);
  };
  return std::ranges::find(task.vTools, getForce(tool), getForce) - task.vTools.begin();
}

double GetRunOn(const JOV_VektCutterSettings& settings, const Tool& tool) {
  if (tool.m_nKind == kDrawTool) return 0;
  // With an overcut of 0.3 mm and an offset of 0.25 mm, twice the offset wins and 0.5 mm is
  // converted.
  const double mm = std::max(settings.GetOvercutMm(tool), 2 * settings.GetBladeOffsetMm(tool));
  return std::max(kLeastRunOn, mm / 25.4 * kDocumentUnitsPerInch);
}

/// Holes in what was only lines before come before it; all else stays where it is.
Order SortAgain(const std::vector<CutShape>& shapes, CutOrderSetting setting) {
  setting.options.bKeepCompoundPaths = false;
  setting.bAsGiven = true;
  std::vector<const CutOutline*> outlines;
  for (const CutShape& shape : shapes) outlines.push_back(shape.pOutline);
  return SortCutPaths(outlines, setting);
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
  std::vector<Order> orders;  // of the parts
  std::vector<const CutOutline*> whole;
  std::vector<size_t> places;  // in the drawing
  size_t nOutlines = 0;
  for (const std::vector<CutOutline>& outlines : task.vParts) {
    Order& order = orders.emplace_back(SortCutPaths(outlines, task.GetOrderSetting()));
    if (bOuterOnly) std::erase_if(order, [](const CutOrderEntry& entry) { return entry.bInner; });
    for (const CutOrderEntry& entry : order) {
      whole.push_back(&outlines[entry.nOutline]);
      places.push_back(nOutlines + entry.nOutline);
    }
    nOutlines += outlines.size();
  }
  // The first copy is the original itself, so its way isn't used. With 2 outlines and 3 copies, i
  // runs from 0 to 3 and takes the ways 1, 1, 2, 2. Adding on the left, not subtracting on the
  // right, keeps an empty list of copies from wrapping below zero.
  for (size_t i = 0, nOne = whole.size(); i + nOne < nOne * copies.size(); ++i) {
    limits::Check();
    const JOV_Point<double> way = copies[i / nOne + 1];
    // A deque leaves its elements in place when it grows at the end, so pointers to them stay
    // good.
    CutOutline& copy = vMade.emplace_back(*whole[i % nOne]);
    for (JOV_VektPath* path : {&copy.path, &copy.gap})
      path->TransformAndBake(Matrix3x3::Translation(way.x, way.y));
    whole.push_back(&copy);
    places.push_back(places[i] + nOutlines);
  }
  // A work is numbered by tool and action: of 3 tools, work 1 with action 2 gives 1 + 3 * 2 = 7,
  // which no other pair gives.
  std::vector<CutLine> lines;
  for (size_t i = 0; i < whole.size(); ++i) {
    const CutOutline& outline = *whole[i];
    // Each use of each tool is work of its own.
    lines.push_back({&outline.path, works[outline.nTool] + works.size() * size_t(outline.nAction),
                     runOns[outline.nTool], outline.dDensity, &outline.gap, places[i]});
  }
  auto rests = CutOnce(lines);

  vSteps.reserve(whole.size());
  for (size_t next = 0; next < whole.size();)
    for (Order order : orders) {
      std::vector<CutShape> shapes;
      for (CutOrderEntry& entry : order) {
        // Entries named outlines of the part, but shapes are gathered in sorted order, so each
        // entry now takes the index of its shape.
        entry.nOutline = shapes.size();
        shapes.push_back(TakeShape(*whole[next], rests[next]));
        ++next;
      }
      // Sorting again can mark other shapes as inner, so the loop below has to test bOuterOnly
      // once more.
      if (JoinLooseLines(shapes, vMade)) order = SortAgain(shapes, task.GetOrderSetting());
      for (const auto& [index, bInner] : order)
        if (!bOuterOnly || !bInner)
          for (const CutOutline* stroke : shapes[index].vStrokes)
            vSteps.push_back({stroke, bInner});
    }
}

CutShape CutSequence::TakeShape(const CutOutline& outline,
                                std::optional<std::vector<CutStretch>>& rest) {
  // No rest means that the outline is cut whole. An empty one gives a shape without strokes that
  // still knows its full outline.
  if (!rest) return {&outline, {&outline}};
  CutShape shape{&outline};
  for (CutStretch& stretch : *rest)
    shape.vStrokes.push_back(&vMade.emplace_back(CutOutline{std::move(stretch.path),
                                                            outline.nAction,
                                                            outline.nTool,
                                                            outline.nObject,
                                                            outline.nObjectId,
                                                            outline.dDensity,
                                                            {},
                                                            stretch.bStartJoined,
                                                            stretch.bEndJoined}));
  return shape;
}

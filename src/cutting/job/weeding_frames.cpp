#include "cutting/job/weeding_frames.h"

#include <algorithm>
#include <tuple>

#include "document/objects/shown_name.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace JOV_VektCutByColor {
namespace {

using Box = JOV_Rect<double>;

/// The frame was laid around just this: it has the same margin on all sides.
bool IsLaidAround(const Box& artwork, const Box& frame) {
  const double margin = std::max(artwork.left - frame.left, 0.0);
  return artwork != Box{} && AreEdgesNear(Grown(artwork, margin), frame, 1);
}

/// How well a frame suits a colour: it was laid around that, no other of the colour's frames was,
/// and it has the usual margin; then the number of outlines in it.
using Fit = std::tuple<bool, bool, bool, size_t>;

Fit GetFit(const JOV_VektObject& frame, const CUT_COLOR& color) {
  constexpr double kUsualMargin = 0.2 * kDocumentUnitsPerInch;
  const Box box = frame.GetOutputBounds(), room = Grown(box, 1);
  Box artwork;
  size_t outlines = 0;
  for (const JOV_VektObject* object : color.vObjects) {
    const CutAction work = object->GetAppearance().GetLineType().work;
    if (work == CutAction::kDraw || IsWeedingLine(*object) ||
        !room.Touches(object->GetOutputBounds()))
      continue;
    const bool isOutline = !IsFold(work) && object->GetKind() != JOV_VektObject::kDash;
    // Several welded names are one object.
    object->VisitOutputPaths([&](const JOV_VektPath& path) {
      if (!room.Contains(path.GetCurveBounds())) return;
      artwork = Unite(artwork, path.GetCurveBounds());
      outlines += isOutline;
    });
  }
  if (!IsLaidAround(artwork, box)) return {false, false, false, outlines};
  const bool hasOther = std::ranges::any_of(color.vObjects, [&](const JOV_VektObject* object) {
    return object != &frame && IsWeedingFrame(*object) &&
           IsLaidAround(artwork, object->GetOutputBounds());
  });
  return {true, !hasOther, AreEdgesNear(Grown(artwork, kUsualMargin), box, 1), outlines};
}

}  // namespace

void MoveWeedingFrames(std::vector<CUT_COLOR>& colors) {
  std::vector<std::pair<JOV_VektObject*, size_t>> frames;
  for (size_t i = 0; i < colors.size(); ++i)
    for (JOV_VektObject* object : colors[i].vObjects)
      if (IsWeedingFrame(*object)) frames.emplace_back(object, i);
  // The larger ones find them in place.
  std::ranges::stable_sort(frames, {}, [](const auto& frame) {
    const Box box = frame.first->GetOutputBounds();
    return box.Width() + box.Height();
  });
  for (const auto& [frame, own] : frames) {
    Fit best = GetFit(*frame, colors[own]);
    if (std::get<size_t>(best) > 0) continue;
    size_t to = own;
    for (size_t i = 0; i < colors.size(); ++i)
      if (const Fit fit = GetFit(*frame, colors[i]); fit > best) best = fit, to = i;
    if (to == own) continue;
    std::erase(colors[own].vObjects, frame);
    colors[to].vObjects.push_back(frame);
  }
  std::erase_if(colors, [](const CUT_COLOR& color) { return color.vObjects.empty(); });
}

}  // namespace JOV_VektCutByColor

/*
 * Works out positions and scale for things that arrive on the page, in inches. One function keeps
 * a design within reach of the cut area, one shifts it away from earlier versions of itself, and
 * one shrinks pictures whose stated resolution says little. They only compute; applying the result
 * is up to the caller.
 */
#include "editing/commands/placing.h"

#include <algorithm>

#include "document/data.h"
#include "document/pages/page.h"
#include "document/pictures/picture.h"
#include "editing/commands/object_clipboard.h"
#include "geometry/plane.h"
#include "workspace/tools/tool_canvas.h"
#include "workspace/workspace.h"

namespace {

constexpr double kFromEdge = 0.3;  // the blade swings out at corners

}  // namespace

JOV_Point<double> FindPlace(Workspace& workspace, JOV_Point<double> size) {
  const JOV_VektData& data = *workspace.GetCurrentData();
  const JOV_Point<double> seen =
      workspace.GetCanvas() ? workspace.GetCanvas()->GetPlacementPoint() : data.GetOrigin();
  const JOV_Rect<double> area = data.GetCutAreaOriented();
  // Spare room of 5 allows 4.7, which keeps the margin. With 0.4 the margin would leave 0.1, so
  // half the room, 0.2, wins and centres the design. A design larger than the area gets 0 and
  // starts at its edge.
  const auto farthest = [](double spare) { return std::max({spare - kFromEdge, spare / 2, 0.0}); };
  return {std::min(seen.x, area.left + farthest(area.Width() - size.x)),
          std::min(seen.y, area.top + farthest(area.Height() - size.y))};
}

JOV_Point<double> StepAside(const JOV_VektPage& page, JOV_Point<double> place,
                            const std::function<bool(const JOV_VektObject&)>& isVersion) {
  const auto isCovered = [&](const auto& other) {
    return isVersion(*other) && IsNear(other->GetPosition(), place, kPasteStep / 2);
  };
  // The tolerance is half a step, so a version one full step away doesn't count as covering. With
  // versions at (2, 2) and (2.25, 2.25) the result is (2.5, 2.5).
  while (std::ranges::any_of(page.GetRoot().GetChildren(), isCovered))
    place = place + JOV_Point(kPasteStep, kPasteStep);
  return place;
}

double GetScaleToFit(const JOV_VektPicture& picture, const JOV_VektData& document) {
  const JOV_Point<long> resolution = picture.GetResolution();
  if (resolution != JOV_Point(72L, 72L) && resolution != JOV_Point(96L, 96L)) return 1;
  const JOV_Point<double> mat = document.GetMatSizeOriented();
  const double width = double(picture.GetWidth()) / double(resolution.x);
  const double height = double(picture.GetHeight()) / double(resolution.y);
  if (width <= mat.x && height <= mat.y) return 1;
  const JOV_Rect<double> area = document.GetCutAreaOriented();
  // 3600 by 2400 pixels at 72 are 50 by 33.3 inches. In an area of 12 by 12 the room is 11.4,
  // which gives 0.228 and 0.342; the smaller one fits both sides.
  const auto inside = [](double room) { return std::max(room - 2 * kFromEdge, room / 2); };
  return std::min(inside(area.Width()) / width, inside(area.Height()) / height);
}

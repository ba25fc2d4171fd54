/*
 * Turns a path into pieces that can each be drawn without the others, and draws one such piece
 * with marks at its ends.
 */
#include "document/paths/path_command.h"

#include <cmath>

#include "document/paths/path.h"
#include "graphics/gfx_context2d.h"

std::vector<JOV_VektPathCommand> JOV_VektPath::BuildCommands() const {
  std::vector<JOV_VektPathCommand> commands;
  VisitSegments([&](const Segment& segment) {
    const JOV_Point<double> start = segment.start->Position(), end = segment.end->Position();
    // The move comes with the first segment, so a path without segments gives an empty list.
    if (commands.empty()) commands.push_back({JOV_VektPathCommand::kMove, {start}});
    if (segment.IsCurve())
      commands.push_back(
          {JOV_VektPathCommand::kCubic,
           {start, segment.control1->Position(), segment.control2->Position(), end}});
    else
      commands.push_back({JOV_VektPathCommand::kLine, {start, end}});
  });
  return commands;
}

void JOV_VektPathCommand::Draw(JOV_GfxContext2d& context) const {
  if (type != kMove) {
    context.MoveTo(points[0].x, points[0].y);
    if (type == kLine)
      context.LineTo(points[1].x, points[1].y);
    else
      context.CurveTo(points[1].x, points[1].y, points[2].x, points[2].y, points[3].x, points[3].y);
    context.Stroke();
  }
  // Divided by the zoom to even out the size on screen: at zoom 2 the offset is 3 and the side 5.
  const double offset = std::trunc(6 / context.GetZoomFactor());
  const double size = std::trunc(10 / context.GetZoomFactor());
  const auto mark = [&](JOV_Point<double> p) {
    context.AddRect(std::trunc(p.x - offset), std::trunc(p.y - offset), size, size);
  };
  // A move has one point, so a second mark would fall on the first.
  mark(points[0]);
  if (type != kMove) mark(GetEnd());
  context.Fill();
}

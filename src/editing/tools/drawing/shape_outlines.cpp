/*
 * Turns a drag and the user's settings into the outline of one shape, appended to a path list.
 * Shapes that fill a box get it from GetBox, which may square it; polygon, star and spiral place
 * their points with GetPointAround, so the pointer sets both size and direction. The arrow works
 * from the signed drag itself. Lengths in the settings are inches and become document units here.
 */
#include "editing/tools/drawing/shape_outlines.h"

#include "document/paths/path_list.h"
#include "document/paths/path_polygons.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "workspace/settings/app_settings.h"

namespace {

using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;

Rect GetBox(const ShapeRequest& request, bool bObeysSetting = true) {
  Rect box = request.drag.GetRect();
  // A given bSquare beats the setting either way: false leaves the box oblong even when the
  // setting is on.
  if (request.bSquare.value_or(bObeysSetting && request.settings.draw_shape_constain)) {
    const double side = std::max(box.Width(), box.Height());
    box.right = box.left + side;
    box.bottom = box.top + side;
  }
  return box;
}

/// Turned to the right from the pointer about the press, at a share of their distance.
Point GetPointAround(const ToolDrag& drag, double degrees, double share) {
  const Point way = (drag.to - drag.from) * share;
  return drag.from + way * std::cos(degrees * kDegree) +
         Point(-way.y, way.x) * std::sin(degrees * kDegree);
}

/// Every second corner lies at the inner share.
void BuildRing(JOV_VektPathList& paths, const ToolDrag& drag, int corners, double inner) {
  Polygon ring;
  // Corner 0 lies at the pointer. A star of 5 points comes as 10 corners, 36 degrees apart, the
  // odd ones drawn in.
  for (int i = 0; i < corners; ++i)
    ring.push_back(GetPointAround(drag, i * 360.0 / corners, i % 2 ? inner : 1));
  AddPolygon(paths, ring, true);
}

/// The distance from the centre at each degree.
std::vector<double> GetSpiralRadii(double radius, double turns, double growth) {
  constexpr double kLeastStep = 0.0002;
  std::vector<double> radii{0};
  // With a growth of 1, 2 turns over a radius of 720 give steps of 1 and radii from 0 to 719.
  // Otherwise this is just the first step, and the number of turns follows from the growth.
  double step = radius / (360 * turns);
  if (growth == 1) {
    for (int i = 1; i < 360 * turns; ++i) radii.push_back(i * step);
    return radii;
  }
  // A spiral that narrows ends where it has become a circle, which would be cut again and again.
  const double change = (growth - 1) / ((turns + 1) * 1e6);
  // The step changes by 0, 1, 2, 3 times the change and so on, so the windings move apart or
  // together gradually.
  for (int i = 0; radii.back() <= radius && step > kLeastStep; step += i++ * change)
    radii.push_back(radii.back() + step);
  return radii;
}

}  // namespace

void BuildRectPath(JOV_VektPathList& paths, const ShapeRequest& request) {
  if (const Rect box = GetBox(request); !box.IsEmpty()) paths.AddRect(box);
}

void BuildRoundedRectPath(JOV_VektPathList& paths, const ShapeRequest& request) {
  const double radius = request.settings.shape_rrect_radius * kDocumentUnitsPerInch;
  if (!(radius > 0)) return BuildRectPath(paths, request);
  if (const Rect box = GetBox(request); !box.IsEmpty()) paths.AddRoundedRect(box, radius);
}

void BuildEllipsePath(JOV_VektPathList& paths, const ShapeRequest& request) {
  if (const Rect box = GetBox(request); !box.IsEmpty()) paths.AddOval(box);
}

void BuildTrianglePath(JOV_VektPathList& paths, const ShapeRequest& request) {
  const Rect box = GetBox(request, false);
  if (box.IsEmpty()) return;
  AddPolygon(paths, {{box.Center().x, box.top}, {box.right, box.bottom}, {box.left, box.bottom}},
             true);
}

void BuildPolygonPath(JOV_VektPathList& paths, const ShapeRequest& request) {
  BuildRing(paths, request.drag,
            std::clamp(request.settings.shape_poly_corners, 3, kMostShapeCorners), 1);
}

void BuildStarPath(JOV_VektPathList& paths, const ShapeRequest& request) {
  BuildRing(paths, request.drag,
            2 * std::clamp(request.settings.shape_star_pts, 2, kMostShapeCorners),
            request.settings.shape_star_radius);
}

void BuildSpiralPath(JOV_VektPathList& paths, const ShapeRequest& request) {
  const JOV_VektAppSettings& settings = request.settings;
  const double radius = GetPointDistance(request.drag.from, request.drag.to);
  const double inner = settings.m_dSpiralInnerRadius * kDocumentUnitsPerInch;
  if (!(radius > inner)) return;
  const std::vector<double> radii =
      GetSpiralRadii(radius, std::clamp(settings.m_dSpiralTurns, 0.01, kMostSpiralTurns),
                     settings.m_dSpiralDivergence);
  // Turns the spiral back so that it ends by the pointer: 800 radii start at -80 degrees, and the
  // last, at index 799, lies at 719, one short of two full turns.
  const double start = settings.m_dSpiralDivergence == 1 ? 0 : -double(radii.size() % 360);
  const int winding = settings.m_bSpiralClockwise ? 1 : -1;
  Polygon line;
  // A point is kept once the radius after it reaches the inner one, so the line begins just before
  // that radius, not after it.
  for (size_t i = 0; i < radii.size(); ++i)
    if (radii[std::min(i + 1, radii.size() - 1)] >= inner)
      line.push_back(
          GetPointAround(request.drag, winding * (start + double(i)), radii[i] / radius));
  // A narrowing spiral can end short of the inner radius, which leaves no points.
  if (line.size() > 1) AddPolygon(paths, line, false);
}

void BuildArrowPath(JOV_VektPathList& paths, const ShapeRequest& request) {
  constexpr double kHeadLength = 0.3, kShaftWidth = 0.5;  // of the arrow's, and of the head's
  Point size = request.drag.to - request.drag.from;
  if (request.bSquare.value_or(false)) {
    const double side = std::max(std::abs(size.x), std::abs(size.y));
    size = {std::copysign(side, size.x), std::copysign(side, size.y)};
  }
  // Tested after the squaring, so a level drag with Shift still gives an arrow.
  if (size.x == 0 || size.y == 0) return;
  // These keep the drag's signs, which mirrors the arrow when it goes left or up. A drag of 100 by
  // 200 gives a head 100 wide and 60 long on a shaft 50 wide.
  const double head = size.x / 2, shaft = head * kShaftWidth, neck = size.y * kHeadLength;
  Polygon arrow{{0, 0},           {head, neck},   {shaft, neck}, {shaft, size.y},
                {-shaft, size.y}, {-shaft, neck}, {-head, neck}};
  for (Point& point : arrow) point = point + request.drag.from;
  AddPolygon(paths, arrow, true);
}

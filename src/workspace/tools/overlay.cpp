/*
 * Draws the boxes, handles and lines that tools lay over the page, and finds the handle under a
 * point. Drawing and hit testing both take their positions from GetHandleRect, so what is seen and
 * what can be grabbed stay together. Coordinates are moved to pixel middles for sharp lines, and
 * shapes far outside the canvas are clamped or skipped.
 */
#include "workspace/tools/overlay.h"

#include <algorithm>
#include <cmath>

#include "graphics/gfx_context2d.h"
#include "imaging/icon.h"

namespace overlay {
namespace {

using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;

constexpr double kSquare = 6;
constexpr double kBand = 8;
// The side of the area that can be grabbed. The icon drawn in it is 24 wide, which leaves 4 pixels
// to spare on each side.
constexpr double kIconGrip = 32;

constexpr Handle kHandles[] = {kTopLeft,     kTop,    kTopRight,   kRight,
                               kBottomRight, kBottom, kBottomLeft, kLeft};

/// The middle of the pixel: where a thin line is sharp.
double Sharp(double position) { return std::floor(position) + 0.5; }

/// With its edges on pixels, and those that are far out of sight brought nearer: a dotted line of a
/// million pixels takes long.
Rect NearSight(const JOV_GfxContext2d& context, const Rect& rect) {
  // The limits lie outside the canvas, so a clamped edge stays out of sight. With a width of 800,
  // an edge at -5000 lands on -7.5 and one at 5000 on 808.5.
  const auto x = [&](double at) { return Sharp(std::clamp(at, -8.0, context.GetWidth() + 8.0)); };
  const auto y = [&](double at) { return Sharp(std::clamp(at, -8.0, context.GetHeight() + 8.0)); };
  // A rectangle dragged up or to the left has its sides swapped; they are put in order here.
  const auto [left, right] = std::minmax(rect.left, rect.right);
  const auto [top, bottom] = std::minmax(rect.top, rect.bottom);
  return {x(left), y(top), x(right), y(bottom)};
}

void StrokeThin(JOV_GfxContext2d& context, uint32_t color, bool dotted) {
  constexpr double kDots[] = {2, 2};
  context.Save();
  context.SetLineWidth(1);
  if (dotted) context.SetDash(kDots, 2);
  context.SetColor(color);
  context.Stroke();
  context.Restore();
}

// The margin of 64 pixels is wider than any grip, so one whose centre lies just outside still
// shows the part that reaches in.
bool IsNear(const JOV_GfxContext2d& context, Point point) {
  return Rect(-64, -64, double(context.GetWidth() + 64), double(context.GetHeight() + 64))
      .Contains(point);
}

bool HoldsPoint(const Rect& rect, Point point) {
  return rect.Contains(Rect(point.x, point.y, point.x, point.y));
}

void DrawIconGrip(JOV_GfxContext2d& context, Point centre, Handle handle) {
  // In the order of Handle from kTopLeft on, hence the index handle - 1. kNoHandle must not get
  // here, as it would read before the array.
  static constexpr const char* kIcons[] = {"grip_move",   "grip_movey", "grip_rotate2",
                                           "grip_scalex", "grip_scale", "grip_scaley",
                                           "grip_rotate", "grip_movex"};
  if (!IsNear(context, centre)) return;
  JOV_Icon icon(24, 24);
  icon.LoadFile(kIcons[handle - 1]);
  context.DrawIcon(icon, Rect(-12, -12, 12, 12).Moved(std::round(centre.x), std::round(centre.y)));
}

}  // namespace

void DrawLine(JOV_GfxContext2d& context, Point from, Point to, bool dotted, uint32_t color) {
  context.MoveTo(Sharp(from.x), Sharp(from.y));
  context.LineTo(Sharp(to.x), Sharp(to.y));
  StrokeThin(context, color, dotted);
}

void StrokeWithRim(JOV_GfxContext2d& context, uint32_t color, double pixel) {
  context.Save();
  context.SetMiterLimit(2);  // the rim of a star's points would reach far beyond them
  // The wide light stroke goes first and the coloured one on top, which leaves a rim one pixel
  // wide on either side. The first stroke has to keep the path for the second.
  context.SetLineWidth(3 * pixel);
  context.SetColorAlpha(0xFFFFFF, 0.7);
  context.Stroke(true);
  context.SetLineWidth(pixel);
  context.SetColor(color);
  context.Stroke();
  context.Restore();
}

void DrawRubberBand(JOV_GfxContext2d& context, const Rect& rect) {
  context.Save();
  context.AddRect(NearSight(context, rect));
  context.SetColorAlpha(kAccent, 0.1);
  context.Fill(true);
  StrokeThin(context, kAccent, false);
  context.Restore();
}

void DrawHandle(JOV_GfxContext2d& context, Point centre, uint32_t color) {
  if (!IsNear(context, centre)) return;
  context.Save();
  // The centre is made sharp before half the side is taken off, so every square has the same size
  // and its edges fall on pixel middles: 10.2 becomes 10.5, and the square runs from 7.5 to 13.5.
  context.AddRect(Sharp(centre.x) - kSquare / 2, Sharp(centre.y) - kSquare / 2, kSquare, kSquare);
  context.SetColor(color);
  context.Fill(true);
  StrokeThin(context, 0x000000, false);
  context.Restore();
}

JOV_Point<int> GetHandleSides(Handle handle) {
  // Indexed by the handle itself, with kNoHandle first, so it must follow the order of the enum.
  static constexpr JOV_Point<int> kSides[] = {{0, 0}, {-1, -1}, {0, -1}, {1, -1}, {1, 0},
                                              {1, 1}, {0, 1},   {-1, 1}, {-1, 0}};
  return kSides[handle];
}

Rect GetHandleRect(const Rect& box, Handle handle, GripStyle style) {
  const double half = (style == GripStyle::kIcons ? kIconGrip : kSquare) / 2;
  // Squares sit centred on the box's edge, icons wholly outside it. For a box from 0, 0 to 100,
  // 50, the kRight square spans 97 to 103 across, while the icon's area spans 100 to 132.
  const double away = style == GripStyle::kIcons ? half : 0;
  const JOV_Point<int> side = GetHandleSides(handle);
  return Rect(-half, -half, half, half)
      .Moved(box.Center().x + side.x * (box.Width() / 2 + away),
             box.Center().y + side.y * (box.Height() / 2 + away));
}

HandleHit HitTestHandles(const Rect& box, Point point, GripStyle style) {
  // The first match wins, so on a box so small that handles overlap, the earlier one in kHandles
  // is taken.
  for (const Handle handle : kHandles) {
    Rect rect = GetHandleRect(box, handle, style);
    if (HoldsPoint(rect, point)) return {handle, false};
    if (style == GripStyle::kIcons) continue;
    // The square grows by kBand on its outward sides only; a side of 0 adds nothing. A kRight
    // square from 97 to 103 then reaches to 111, so a point at 108 is in the band.
    const JOV_Point<int> side = GetHandleSides(handle);
    (side.x < 0 ? rect.left : rect.right) += side.x * kBand;
    (side.y < 0 ? rect.top : rect.bottom) += side.y * kBand;
    if (HoldsPoint(rect, point)) return {handle, true};
  }
  return {};
}

void DrawSelectionBox(JOV_GfxContext2d& context, const Rect& box) {
  context.AddRect(NearSight(context, box));
  StrokeThin(context, kGrey, true);
  // The box is clamped but its cross is not, so the cross is left out when the true middle is far
  // away.
  const Point centre = box.Center();
  if (!IsNear(context, centre)) return;
  DrawLine(context, centre - Point(7, 0), centre + Point(7, 0), false, kGrey);
  DrawLine(context, centre - Point(0, 7), centre + Point(0, 7), false, kGrey);
}

void DrawGrips(JOV_GfxContext2d& context, const Rect& box, GripStyle style) {
  for (const Handle handle : kHandles) {
    const Point centre = GetHandleRect(box, handle, style).Center();
    if (style == GripStyle::kIcons)
      DrawIconGrip(context, centre, handle);
    else
      DrawHandle(context, centre);
  }
}

void DrawCropOverlay(JOV_GfxContext2d& context, const Rect& box, Handle active) {
  context.Save();
  // Under this rule the canvas and the box, filled as one path, leave the box as a hole.
  context.SetFillRule(1);
  context.AddRect(context.GetRect());
  context.AddRect(NearSight(context, box));
  context.SetColorAlpha(0x505050, 0.5);
  context.Fill();
  context.Restore();
  // The fill above used up the path, so the box is added again for its outline.
  context.AddRect(NearSight(context, box));
  StrokeThin(context, kGrey, true);
  for (const Handle handle : kHandles)
    DrawHandle(context, GetHandleRect(box, handle, GripStyle::kSquares).Center(),
               handle == active ? kAccent : 0xFFFFFF);
}

void DrawDistortOverlay(JOV_GfxContext2d& context, const std::array<Point, 4>& corners,
                        int active) {
  // The remainder closes the outline, joining corner 3 to corner 0. The handles come in a second
  // loop so that no line crosses them.
  for (size_t i = 0; i < 4; ++i) DrawLine(context, corners[i], corners[(i + 1) % 4], true, kGrey);
  for (size_t i = 0; i < 4; ++i)
    DrawHandle(context, corners[i], int(i) == active ? kAccent : 0xFFFFFF);
}

}  // namespace overlay

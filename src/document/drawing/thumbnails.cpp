#include "document/drawing/thumbnails.h"

#include <cmath>
#include <functional>

#include "document/drawing/draw_flags.h"
#include "document/drawing/drawing_patience.h"
#include "document/drawing/drawn_box.h"
#include "document/drawing/ground.h"
#include "document/objects/object.h"
#include "geometry/plane.h"
#include "graphics/gfx_context2d.h"

namespace {

using Box = JOV_Rect<double>;

/// The least width of a line is in pixels.
void DrawFitted(const Box& box, JOV_GfxContext2d& context, const Box& rect, double leastWidth,
                const std::function<void()>& draw) {
  // A line is fitted by the side that has a length.
  const double scale = std::min(rect.Width() / box.Width(), rect.Height() / box.Height());
  if (!std::isfinite(scale) || scale <= 0) return;
  const JOV_Point<double> origin = rect.Center() - box.Center() * scale;
  const double zoom = context.GetZoomFactor();
  context.Save();
  context.Translate(origin.x, origin.y);
  context.Zoom(scale, scale);
  context.SetZoomFactor(scale / leastWidth);
  context.SetLineWidth(1 / scale);
  draw();
  context.Restore();
  context.SetZoomFactor(zoom);
}

void DrawArtwork(const std::vector<JOV_VektObject*>& objects, const Box& box, bool bClip,
                 JOV_GfxContext2d& context, const Box& cell, double margin) {
  const uint32_t ground = GetGround(objects);
  context.FillRect(cell, ground);
  // A stroke a whole pixel wide would hide the colour of small letters.
  constexpr double kLeastWidth = 0.4;
  DrawFitted(box, context, Grown(cell, -margin), kLeastWidth, [&] {
    if (bClip) context.ClipRect(box.left, box.top, box.Width(), box.Height());
    for (const JOV_VektObject* object : objects)
      if (box.Touches(object->GetBounds()))
        object->Draw(context, GetArtworkFlags(ground), nullptr, &kLineOnGrey);
  });
}

}  // namespace

bool DrawFileInRect(const JOV_VektObject& drawing, JOV_GfxContext2d& context, const Box& rect) {
  // With more, dense stars are black; with less, a lone outline is hardly seen where the picture is
  // shown smaller than it was drawn.
  constexpr double kLeastWidth = 0.7;
  const DrawingPatience patience(DrawingPatience::kForThumbnail);
  bool isDrawn = true;
  DrawFitted(GetDrawnBox(drawing), context, rect, kLeastWidth,
             [&] { isDrawn = drawing.Draw(context, kDrawStroke | kDrawFill | kDrawThinLines); });
  return isDrawn;
}

void DrawObjectsInRect(const std::vector<JOV_VektObject*>& objects, JOV_GfxContext2d& context,
                       const Box& rect) {
  DrawArtwork(objects, JOV_VektObject::GetBoundsOfObjects(objects), false, context, rect, 2.5);
}

void DrawTileInRect(const std::vector<JOV_VektObject*>& objects, const Box& tile,
                    JOV_GfxContext2d& context, const Box& rect, double margin) {
  DrawArtwork(objects, tile, true, context, rect, margin);
}

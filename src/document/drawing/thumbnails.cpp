#include "document/drawing/thumbnails.h"

#include <cmath>

#include "document/drawing/ground.h"
#include "document/objects/object.h"
#include "geometry/plane.h"
#include "graphics/gfx_context2d.h"

namespace {

using Box = JOV_Rect<double>;

void DrawFitted(const std::vector<JOV_VektObject*>& objects, const Box& box, bool bClip,
                JOV_GfxContext2d& context, const Box& cell, double margin) {
  const uint32_t ground = GetGround(objects);
  context.FillRect(cell, ground);
  const Box rect = Grown(cell, -margin);
  // A line is fitted by the side that has a length.
  const double scale = std::min(rect.Width() / box.Width(), rect.Height() / box.Height());
  if (!std::isfinite(scale) || scale <= 0) return;
  const JOV_Point<double> origin = rect.Center() - box.Center() * scale;
  // A stroke a whole pixel wide would hide the colour of small letters.
  constexpr double kFine = 2.5;
  const double zoom = context.GetZoomFactor();
  context.Save();
  context.Translate(origin.x, origin.y);
  context.Zoom(scale, scale);
  context.SetZoomFactor(kFine * scale);
  context.SetLineWidth(1 / scale);
  if (bClip) context.ClipRect(box.left, box.top, box.Width(), box.Height());
  for (const JOV_VektObject* object : objects)
    if (box.Touches(object->GetBounds()))
      object->Draw(context, GetArtworkFlags(ground), nullptr, &kLineOnGrey);
  context.Restore();
  context.SetZoomFactor(zoom);
}

}  // namespace

void DrawObjectsInRect(const std::vector<JOV_VektObject*>& objects, JOV_GfxContext2d& context,
                       const Box& rect) {
  DrawFitted(objects, JOV_VektObject::GetBoundsOfObjects(objects), false, context, rect, 2.5);
}

void DrawTileInRect(const std::vector<JOV_VektObject*>& objects, const Box& tile,
                    JOV_GfxContext2d& context, const Box& rect, double margin) {
  DrawFitted(objects, tile, true, context, rect, margin);
}

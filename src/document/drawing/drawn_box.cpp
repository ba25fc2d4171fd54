#include "document/drawing/drawn_box.h"

#include <cairo.h>

#include "document/objects/artwork.h"
#include "geometry/plane.h"
#include "graphics/gfx_context2d.h"

namespace {

/// With the tips that a stroke has at its corners and ends.
JOV_Rect<double> GetStrokeBox(const JOV_VektObject& leaf) {
  // As for a file: a surface has its curves as they are seen at the size of now.
  JOV_GfxContext2d surface, context;
  surface.Create(1, 1);
  context.Attach(surface.GetCairo(), 1, 1);
  const JOV_VektAppearance& look = leaf.GetAppearance();
  context.SetLineCap(int(look.strokeCap));
  context.SetLineJoin(int(look.strokeJoin));
  context.SetMiterLimit(look.miterLimit);
  context.SetLineWidth(look.strokeWidth);
  leaf.VisitOutputPaths([&context](const JOV_VektPath& path) { path.AddTo(context); });
  // Curves that run far off the page, as damaged ones do, would be billions of pieces.
  constexpr double kPrecise = 0.1, kOfTheSize = 1e-5;
  JOV_Rect<double> box = leaf.GetOutputBounds();
  const double size = std::max({box.Width(), box.Height(), look.strokeWidth});
  cairo_set_tolerance(context.GetCairo(), std::max(size * kOfTheSize, kPrecise));
  cairo_stroke_extents(context.GetCairo(), &box.left, &box.top, &box.right, &box.bottom);
  return box;
}

}  // namespace

JOV_Rect<double> GetDrawnBox(const JOV_VektObject& object) {
  JOV_Rect<double> box;
  if (object.IsHiddenWithChildren()) return box;
  if (!object.IsContainer()) {
    box = object.GetOutputBounds();
    return object.HasStroke() ? Unite(box, GetStrokeBox(object)) : box;
  }
  const JOV_VektObject* frame = GetClipFrame(object);
  for (const auto& child : object.GetChildren())
    if (child.get() != frame) box = Unite(box, GetDrawnBox(*child));
  if (!frame) return box;
  const bool isMask = object.GetClipType() == JOV_VektObject::kClipMask;
  return Intersect(box, isMask ? GetDrawnBox(*frame) : frame->GetBounds());
}

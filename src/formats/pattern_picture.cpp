/*
 * Draws a pattern fill into a bitmap over the shape's box, scales the picture back to document
 * units and puts it into a frame made of the outline's paths.
 */
#include "formats/pattern_picture.h"

#include "document/operations/results.h"
#include "document/pictures/image_object.h"
#include "document/pictures/pattern_fill.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"

ObjectPointer MakePatternPicture(const JOV_VektObject& shape, const JOV_VektObject& outline) {
  constexpr double kLongestSide = 4096, kFinest = 300 / kDocumentUnitsPerInch;
  const JOV_VektAppearance& look = shape.GetAppearance();
  const JOV_Rect<double> box = shape.GetBounds();
  // At most 300 pixels to the inch, and fewer where the longer side would pass 4096: a side of
  // 8192 units gets a zoom of 0.5 or less.
  const double zoom = std::min(kFinest, kLongestSide / std::max(box.Width(), box.Height()));
  auto tiles = std::make_unique<JOV_VektObjectImage>();
  JOV_GfxContext2d context;
  if (look.pattern && context.Create(long(box.Width() * zoom) + 1, long(box.Height() * zoom) + 1)) {
    context.Zoom(zoom, zoom);
    context.Translate(-box.left, -box.top);
    look.pattern->Render(context, box);
    tiles->SetPicture(JOV_VektPicture::FromImage(context.CreateImage()));
    // Undoes the zoom and the shift from above, so that pixel 0 lies at the box's corner again.
    tiles->TransformPaths(Matrix3x3::Affine(1 / zoom, 0, 0, 1 / zoom, box.left, box.top));
    tiles->SetFillAlpha(look.fillAlpha);
  }
  std::vector<JOV_VektPath> frame;
  for (const auto& path : outline.GetOwnPaths().GetPaths()) frame.push_back(*path);
  ObjectPointer group = PutIntoFrame(std::move(tiles), frame);
  group->GetChildren().back()->SetFillRule(look.fillRule);
  return group;
}

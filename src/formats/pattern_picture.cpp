#include "formats/pattern_picture.h"

#include "document/objects/object.h"
#include "document/pictures/pattern_fill.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"

PatternPicture RenderPatternPicture(const JOV_VektObject& shape) {
  constexpr double kLongestSide = 4096, kFinest = 300 / kDocumentUnitsPerInch;
  std::shared_ptr<const JOV_VektPatternFill> pattern;
  shape.GetPatternFill(pattern);
  const JOV_Rect<double> box = shape.GetBounds();
  const double zoom = std::min(kFinest, kLongestSide / std::max(box.Width(), box.Height()));
  JOV_GfxContext2d context;
  if (!pattern || !context.Create(long(box.Width() * zoom) + 1, long(box.Height() * zoom) + 1))
    return {};
  context.Zoom(zoom, zoom);
  context.Translate(-box.left, -box.top);
  pattern->Render(context, box);
  return {JOV_VektPicture::FromImage(context.CreateImage()),
          Matrix3x3::Affine(1 / zoom, 0, 0, 1 / zoom, box.left, box.top)};
}

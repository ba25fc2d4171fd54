/*
 * Replays a drawing on a small raster page in painting order and turns see-through colours opaque
 * where the pixels beneath them are equal. MixColors first gathers the area of such paints and the
 * last leaf that has one, then starts a ColorMixer with both. Add walks the tree, AddShape takes a
 * shape's fill before its stroke, and Mix asks FindSpotOfOneColor before it changes the shape in
 * place. The order is needed, since a paint can be judged only while the page holds exactly what
 * lies below it.
 */
#include "formats/postscript/mixed_colors.h"

#include <map>

#include <cairo.h>

#include "document/drawing/draw_flags.h"
#include "document/objects/artwork.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"

namespace {

constexpr unsigned kWhole = kDrawFill | kDrawStroke;

bool IsSeeThrough(double alpha) { return alpha > 0 && alpha < 1; }

bool HasMixedFill(const JOV_VektObject& shape) {
  const JOV_VektAppearance& look = shape.GetAppearance();
  return look.fillType == FillType::kColor && IsSeeThrough(look.fillAlpha);
}

bool HasMixedStroke(const JOV_VektObject& shape) {
  return shape.HasStroke() && IsSeeThrough(shape.GetAppearance().strokeAlpha);
}

// A mitred corner may reach past the outline by half the stroke width times the miter limit: width
// 4 and limit 10 give 20 units. The limit counts as at least 2, so that square caps fit in as
// well.
JOV_Rect<double> GetPaintedBox(const JOV_VektObject& shape) {
  const JOV_VektAppearance& look = shape.GetAppearance();
  return Grown(shape.GetOutputBounds(), look.strokeWidth * std::max(look.miterLimit, 2.0) / 2);
}

/// Draws a small picture of a part of the page, object by object up to the last that is
/// see-through, and looks what each is laid on.
class ColorMixer {
 public:
  ColorMixer(JOV_Point<double> page, const JOV_Rect<double>& part, const JOV_VektObject& last)
      : m_pLast(&last) {
    constexpr double kLongestSide = 1500;
    // The longer side gets 1500 pixels: a page of 8 by 10 inches has a scale of 150 and becomes
    // 1200 by 1500.
    const double scale = kLongestSide / std::max(page.x, page.y);
    m_Page.Create(std::lround(page.x * scale), std::lround(page.y * scale));
    m_Page.Erase(0xFFFFFF);
    m_Page.Zoom(scale / kDocumentUnitsPerInch, scale / kDocumentUnitsPerInch);
    m_Page.SetZoomFactor(scale / kDocumentUnitsPerInch);
    m_Page.ClipRect(part.left, part.top, part.Width(), part.Height());
  }

  void Add(JOV_VektObject& object) {
    if (!m_pLast) return;
    if (object.GetKind() == JOV_VektObject::kShape) return AddShape(object);
    const JOV_VektObject* clip = GetClipFrame(object);
    size_t outlines = 0;
    // A clip of one outline is applied here and the children are added one by one. With more
    // outlines the container is drawn whole, and see-through shapes inside keep their alpha.
    if (clip) clip->VisitLeaves([&outlines](const JOV_VektObject&) { ++outlines; });
    // What is clipped to several at once becomes a picture anyway.
    if (!object.IsContainer() || outlines > 1) return (void)object.Draw(m_Page, kWhole);
    if (clip) {
      ObjectFillRule rule = ObjectFillRule::kEvenOdd;
      clip->GetFillRule(rule);
      clip->Draw(m_Page, kDrawOutlineOnly);
      m_Page.SetFillRule(rule == ObjectFillRule::kWinding ? 0 : 1);
      m_Page.SaveAndClip();
    }
    for (const auto& child : object.GetChildren())
      if (child.get() != clip) Add(*child);
    if (clip) m_Page.RestoreClip();
  }

 private:
  void AddShape(JOV_VektObject& shape) {
    const JOV_VektAppearance& look = shape.GetAppearance();
    const bool mixesFill = HasMixedFill(shape), mixesStroke = HasMixedStroke(shape);
    if (mixesFill)
      Mix(shape, kDrawFill, look.fillColor, look.fillAlpha);
    else if (!mixesStroke || shape.HasFill())
      shape.Draw(m_Page, mixesStroke ? kDrawFill : kWhole);
    if (mixesStroke)
      Mix(shape, kDrawStroke, look.strokeColor, look.strokeAlpha);
    else if (mixesFill)
      shape.Draw(m_Page, kDrawStroke);
    if (&shape == m_pLast) m_pLast = nullptr;
  }

  /// Draws the fill or the stroke, made opaque where that looks the same.
  void Mix(JOV_VektObject& shape, unsigned part, JOV_Color color, double alpha) {
    // The trial needs the opaque shape, since pixels count only at full coverage.
    const auto setAlpha =
        part == kDrawFill ? &JOV_VektObject::SetFillAlpha : &JOV_VektObject::SetStrokeAlpha;
    (shape.*setAlpha)(1);
    const uint32_t* spot = FindSpotOfOneColor(shape, part);
    // Several colours lie below, or no pixel is covered in full, as with a hairline: the alpha is
    // put back.
    if (!spot) {
      (shape.*setAlpha)(alpha);
      shape.Draw(m_Page, part);
      return;
    }
    // The pixels are too coarse for the many faint layers of a shadow.
    const auto exact = m_Exact.find(*spot);
    const JOV_Color below =
        exact != m_Exact.end()
            ? exact->second
            : JOV_Color(int(*spot >> 16 & 255), int(*spot >> 8 & 255), int(*spot & 255));
    // At alpha 0.25 a red of 0 over a red of 1 gives 0.75.
    const JOV_Color mixed(std::lerp(below.fRed, color.fRed, alpha),
                          std::lerp(below.fGreen, color.fGreen, alpha),
                          std::lerp(below.fBlue, color.fBlue, alpha));
    part == kDrawFill ? shape.SetFillColor(mixed) : shape.SetStrokeColor(mixed);
    shape.Draw(m_Page, part);
    m_Page.Flush();
    // The spot points into the page, so after the flush it reads the pixel just painted. That
    // rounded value becomes the key to the unrounded colour, which the next layer on top starts
    // from.
    m_Exact[*spot] = mixed;
  }

  /// A pixel of the page below, when it shows one colour wherever the opaque shape would be
  /// painted.
  const uint32_t* FindSpotOfOneColor(const JOV_VektObject& shape, unsigned part);

  JOV_GfxContext2d m_Page;
  const JOV_VektObject* m_pLast;          // null once it is drawn
  std::map<uint32_t, JOV_Color> m_Exact;  // what the mixed colours are in its pixels
};

const uint32_t* ColorMixer::FindSpotOfOneColor(const JOV_VektObject& shape, unsigned part) {
  const JOV_Rect<double> box = GetPaintedBox(shape);
  m_Page.Save();
  m_Page.ClipRect(box.left, box.top, box.Width(), box.Height());
  // The shape goes into a group that holds nothing but coverage, so the page itself stays
  // unpainted during the trial. The clip keeps the group small.
  cairo_push_group_with_content(m_Page.GetCairo(), CAIRO_CONTENT_ALPHA);
  shape.Draw(m_Page, part);
  const std::unique_ptr<cairo_pattern_t, decltype(&cairo_pattern_destroy)> group(
      cairo_pop_group(m_Page.GetCairo()), cairo_pattern_destroy);
  m_Page.Restore();
  m_Page.Flush();
  cairo_surface_t* surface = nullptr;
  // The surface is borrowed from the pattern, so group has to live until the loop is done.
  if (cairo_pattern_get_surface(group.get(), &surface) != CAIRO_STATUS_SUCCESS) return nullptr;
  cairo_surface_flush(surface);
  double left = 0, top = 0;  // below 0: from the group's corner to the page's
  cairo_surface_get_device_offset(surface, &left, &top);
  const long width = cairo_image_surface_get_width(surface);
  const long height = cairo_image_surface_get_height(surface);
  const uint32_t* spot = nullptr;
  for (long y = 0; y < height; ++y) {
    const uint8_t* covered =
        cairo_image_surface_get_data(surface) + y * cairo_image_surface_get_stride(surface);
    // If the group begins at page row 100, top is -100 and its row 0 maps to page row 100. Columns
    // are shifted likewise.
    const uint8_t* row = m_Page.GetData() + size_t(y - std::lround(top)) * m_Page.GetStride();
    const auto* below = reinterpret_cast<const uint32_t*>(row) - std::lround(left);
    for (long x = 0; x < width; ++x) {
      if (covered[x] < 255) continue;
      if (!spot) spot = below + x;
      if (*spot != below[x]) return nullptr;
    }
  }
  return spot;
}

}  // namespace

void MixColors(JOV_VektObject& drawing, JOV_Point<double> page) {
  JOV_Rect<double> part;
  const JOV_VektObject* last = nullptr;
  drawing.VisitLeaves([&](const JOV_VektObject& leaf) {
    if (!HasMixedFill(leaf) && !HasMixedStroke(leaf)) return;
    part = Unite(part, GetPaintedBox(leaf));
    last = &leaf;
  });
  part = Intersect(part, JOV_Rect<double>(0, 0, page.x, page.y) * kDocumentUnitsPerInch);
  // The part is empty when no leaf is see-through or those that are lie off the page. Otherwise
  // last is set.
  if (!part.IsEmpty()) ColorMixer(page, part, *last).Add(drawing);
}

/*
 * Paints a tree of objects into a bitmap. The constructor builds the output tree and fixes the
 * picture's corner, in inches, and its size, in whole pixels; both drawing methods place things by
 * these two. Render makes the surface, welds the tree and paints its parts in order, each round of
 * parts over its own shadow. A shadow is the same drawing, shifted, filled with one colour on a
 * small layer, blurred with three box passes and blitted before the objects that cast it.
 */
#include "formats/object_renderer.h"

#include "document/drawing/draw_flags.h"
#include "document/drawing/drawn_box.h"
#include "document/objects/artwork.h"
#include "document/output/output_tree.h"
#include "foundation/limits.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"

namespace {

constexpr double kInch = kDocumentUnitsPerInch;
constexpr int kChannels = 4;

/// Each pixel of a row or column becomes the mean of those within the radius.
void BlurLine(uint8_t* pixels, size_t step, long count, long radius, std::vector<uint8_t>& copy) {
  // The line is copied because the loop overwrites pixels that later means still need. The
  // caller's vector is reused from line to line.
  copy.resize(size_t(count) * kChannels);
  for (long i = 0; i < count; ++i) std::copy_n(pixels + i * step, kChannels, &copy[i * kChannels]);
  std::array<uint32_t, kChannels> sums = {};
  long first = 0, end = 0;
  for (long i = 0; i < count; ++i) {
    // The sums follow a window [first, end) that is cut off at the ends of the line, and the
    // division is by what it really holds. With 5 pixels and radius 1, pixel 0 is the mean of 2
    // pixels, pixel 2 of 3 and pixel 4 of 2.
    for (; end < std::min(i + radius + 1, count); ++end)
      for (int c = 0; c < kChannels; ++c) sums[c] += copy[end * kChannels + c];
    for (; first < i - radius; ++first)
      for (int c = 0; c < kChannels; ++c) sums[c] -= copy[first * kChannels + c];
    for (int c = 0; c < kChannels; ++c)
      pixels[i * step + c] = uint8_t(sums[c] / uint32_t(end - first));
  }
}

}  // namespace

JOV_VektObjectRenderer::JOV_VektObjectRenderer(const JOV_VektObject& parent,
                                               const JOV_VektExportOptions& options)
    : m_options(options),
      m_pTree(MakeOutputTree(parent, (options.pMarks || !IsOnlyCut(parent)) * kPrinted |
                                         options.bSelectionOnly * kSelectionOnly)) {
  const JOV_VektRenderSettings& settings = options.picture;

  JOV_Rect<double> box{0, 0, options.fPageWidth, options.fPageHeight};
  if (settings.crop) {
    box = GetDrawnBox(*m_pTree);
    if (options.pMarks) box = Unite(box, GetDrawnBox(*options.pMarks));
    // Drawn boxes are in document units, while the page and the area are in inches.
    box = box / kInch;
  } else if (settings.area) {
    const JOV_Rect<double>& area = *settings.area;
    box = {area.left, area.top, area.left + std::min(area.Width(), box.Width()),
           area.top + std::min(area.Height(), box.Height())};
  }

  if (settings.crop && settings.shadow) {
    // The blur is given in pixels, so the resolution turns it into inches: a blur of 10 at 300
    // pixels per inch adds 3 * 10 / 300 = 0.1 inch on each side of the cast shadow.
    const double blur = 3 * settings.shadowBlur / settings.resolution;
    const JOV_Rect<double> cast = box.Moved(settings.shadowOffset.x, settings.shadowOffset.y);
    box = Unite(box, Grown(cast, blur));
  }
  const JOV_Point<double> border = settings.crop ? settings.border : JOV_Point<double>();
  // With a crop 100.04 pixels stay 100 and 100.3 become 101. Without one the size is rounded down,
  // and the tiny addend keeps 99.9999999 from losing a pixel.
  const auto toPixels = [&](double inches) {
    const double pixels = inches * settings.resolution;
    // A crop has the whole of the last line, unless that is only rounding.
    return std::max(settings.crop ? std::ceil(pixels - 0.05) : std::floor(pixels + 1e-6), 1.0);
  };
  m_corner = JOV_Point<double>(box.left, box.top) - border;
  m_size = {toPixels(box.Width() + 2 * border.x), toPixels(box.Height() + 2 * border.y)};
}

bool JOV_VektObjectRenderer::IsTooLarge() const {
  constexpr double kLongestSide = 32767;
  // Asked as "does not fit", so that a size that is not a number counts as too large as well.
  return !(m_size.x <= kLongestSide && m_size.y <= kLongestSide &&
           m_size.x * m_size.y <= double(limits::kPixels));
}

bool JOV_VektObjectRenderer::Render(JOV_GfxContext2d& context) const {
  const JOV_VektRenderSettings& settings = m_options.picture;
  if (IsTooLarge()) limits::Refuse();
  if (IsTooLarge() || !context.Create(long(m_size.x), long(m_size.y))) return false;
  context.SetResolution(std::lround(settings.resolution));
  context.Clear();
  if (!settings.transparent) context.EraseColor(settings.backgroundColor);
  // Welding changes the tree in place, so the parts, which are pointers to objects, are gathered
  // after it.
  WeldMarked(*m_pTree);
  const ObjectList parts = GetPaintedParts(*m_pTree);
  // Five parts with a shadow per layer take five rounds, and each shadow falls on the parts
  // painted before. Otherwise one round takes all five over a common shadow.
  const size_t step = settings.shadow && settings.shadowPerLayer ? 1 : parts.size();
  for (auto first = parts.begin(); first != parts.end(); first += step) {
    limits::Check(0);
    const ObjectList objects(first, first + step);
    if (settings.shadow && !DrawShadow(context, objects)) return false;
    Draw(context, objects);
  }
  if (m_options.pMarks) Draw(context, {m_options.pMarks});
  context.Flush();
  return true;
}

void JOV_VektObjectRenderer::Draw(JOV_GfxContext2d& context, const ObjectList& objects,
                                  JOV_Point<double> shift) const {
  const double scale = m_options.picture.resolution / kInch;
  context.Save();
  context.Zoom(scale, scale);
  context.SetZoomFactor(scale);
  // The zoom is already set, so this shift is in document units. It brings the picture's corner to
  // pixel 0, 0.
  context.Translate((shift.x - m_corner.x) * kInch, (shift.y - m_corner.y) * kInch);

  for (const JOV_VektObject* object : objects) object->Draw(context, kDrawStroke | kDrawFill);
  context.Restore();
}

// Only the pixels that the shadow reaches are blurred, as each of many objects may cast its own.
bool JOV_VektObjectRenderer::DrawShadow(JOV_GfxContext2d& context,
                                        const ObjectList& objects) const {
  const JOV_VektRenderSettings& settings = m_options.picture;
  JOV_Rect<double> box;
  for (const JOV_VektObject* object : objects) box = Unite(box, GetDrawnBox(*object));
  // The last box is the widest, and a pass carries colour half a box further, so twice its width
  // is more than three passes need.
  const double room = 2.0 * BoxesForGauss(settings.shadowBlur).back() + 2;
  const JOV_Point<double> shift = (settings.shadowOffset - m_corner) * settings.resolution;
  const double scale = settings.resolution / kInch;
  const JOV_Rect<double> pixels =
      Intersect(JOV_Rect<double>(std::floor(box.left * scale + shift.x - room),
                                 std::floor(box.top * scale + shift.y - room),
                                 std::ceil(box.right * scale + shift.x + room),
                                 std::ceil(box.bottom * scale + shift.y + room)),
                JOV_Rect<double>(0, 0, m_size.x, m_size.y));
  // A shadow wholly outside the picture is no failure.
  if (pixels.IsEmpty()) return true;
  JOV_GfxContext2d layer;
  if (!layer.Create(long(pixels.Width()), long(pixels.Height()))) return false;
  layer.Clear();
  layer.Translate(-pixels.left, -pixels.top);
  // The layer's origin is the corner of the clipped box, hence the translation before and the same
  // corner in the blit.
  layer.DrawMasked([&] { Draw(layer, objects, settings.shadowOffset); },
                   [&] { layer.EraseColor(settings.shadowColor); });
  BlurShadow(layer, settings.shadowBlur);
  layer.BlitTo(context, pixels.left, pixels.top, settings.shadowOpacity);
  return true;
}

std::array<int, 3> JOV_VektObjectRenderer::BoxesForGauss(double sigma) {
  constexpr int n = 3;
  const double variance = 12 * std::pow(std::min(sigma, 10'000.0), 2);
  // Widths are odd so that a box is centred on its pixel. For sigma 2 the variance term is 48,
  // narrow is 3 and narrowOnes is 2, which gives 3, 3 and 5. Sigma 0 gives three boxes of 1, which
  // change nothing.
  const int narrow = (int(std::sqrt(variance / n + 1)) - 1) | 1;
  const double w = narrow;
  const int narrowOnes = int((variance - n * w * w - 4 * n * w - 3 * n) / (-4 * w - 4) + 0.5);
  std::array<int, n> widths;
  for (int i = 0; i < n; ++i) widths[i] = i < narrowOnes ? narrow : narrow + 2;
  return widths;
}

void JOV_VektObjectRenderer::BlurShadow(JOV_GfxContext2d& context, double sigma) {
  // The pixels are changed behind the context's back: pending drawing has to land before, and the
  // context is told of the change after.
  context.Flush();
  const long width = context.GetPixelWidth(), height = context.GetPixelHeight();
  const size_t stride = context.GetStride();
  uint8_t* pixels = context.GetData();
  std::vector<uint8_t> copy;
  for (const int box : BoxesForGauss(sigma)) {
    if (box == 1) continue;
    for (long y = 0; y < height; ++y)
      BlurLine(pixels + y * stride, kChannels, width, box / 2, copy);
    for (long x = 0; x < width; ++x)
      BlurLine(pixels + x * kChannels, stride, height, box / 2, copy);
  }
  context.MarkDirty();
}

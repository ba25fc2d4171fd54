/*
 * Builds a tree of copied objects and draws it through cairo into an EPS held in memory. Finish
 * puts a root group on the stack and starts the walk, during which the callbacks add to whichever
 * group is on top. The tree then has its colours mixed and is drawn in dots of 1/600 inch.
 */
#include "formats/postscript/exporter.h"

#include <cairo-ps.h>

#include "document/drawing/draw_flags.h"
#include "document/objects/group.h"
#include "formats/postscript/enclosed_drawing.h"
#include "formats/postscript/mixed_colors.h"
#include "formats/svg/svg_exporter.h"
#include "foundation/limits.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"

namespace {

constexpr unsigned kPicturesText = 144700;
constexpr double kPointsPerInch = 72;

cairo_status_t Append(void* text, const unsigned char* bytes, unsigned length) {
  static_cast<std::string*>(text)->append(reinterpret_cast<const char*>(bytes), length);
  return CAIRO_STATUS_SUCCESS;
}

}  // namespace

void JOV_VektObjectExporterEps::BeginGroup(const JOV_VektObject&, const JOV_VektObject*) {
  m_vGroups.push_back(std::make_unique<JOV_VektObjectGroup>());
}

void JOV_VektObjectExporterEps::EndGroup(const JOV_VektObject&, const JOV_VektObject* clip) {
  // Popped first, so that back() is then the parent; the root from Finish lies below.
  std::unique_ptr<JOV_VektObject> group = std::move(m_vGroups.back());
  m_vGroups.pop_back();
  if (clip) {
    group->AddChild(clip->Clone());
    group->SetClipType(JOV_VektObject::kClipPath);
  }
  m_vGroups.back()->AddChild(std::move(group));
}

void JOV_VektObjectExporterEps::Shape(const JOV_VektObject& shape) {
  m_vGroups.back()->AddChild(shape.Clone());
}

std::optional<std::string> JOV_VektObjectExporterEps::Finish() {
  m_vGroups.clear();
  m_vGroups.push_back(std::make_unique<JOV_VektObjectGroup>());
  WriteObjects();
  // Drawing reckons in pixels: with these, lines and pictures come out as fine as a printer's.
  constexpr double kDots = 600, kZoom = kDots / kDocumentUnitsPerInch;
  const double width = GetOptions().fPageWidth, height = GetOptions().fPageHeight;
  // Beyond this, cairo's numbers overflow and it ends the program.
  constexpr double kLongestSide = 3000;
  // Put as a negation so that a NaN side is refused too.
  if (!(width <= kLongestSide && height <= kLongestSide)) {
    limits::Refuse();
    return {};
  }
  // Declared before the surface, which writes into it and so must be destroyed first.
  std::string bytes;
  const std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)> surface(
      cairo_ps_surface_create_for_stream(Append, &bytes, width * kPointsPerInch,
                                         height * kPointsPerInch),
      cairo_surface_destroy);
  cairo_ps_surface_set_eps(surface.get(), true);
  // What PostScript can't say becomes a picture, which may be as large as the page.
  const double dpi =
      std::min({300.0, std::sqrt(3e7 / (width * height)), 3e4 / std::max(width, height)});
  // The limits are 30 million pixels in all and 30,000 along a side: 20 by 30 inches gives the
  // square root of 50,000, about 224 dpi, while a small page stays at 300.
  cairo_surface_set_fallback_resolution(surface.get(), dpi, dpi);
  const std::unique_ptr<cairo_t, decltype(&cairo_destroy)> cairo(cairo_create(surface.get()),
                                                                 cairo_destroy);
  // The surface counts in points, the context in dots: 8 inches are 4800 dots, and times 0.12 that
  // makes 576 points.
  cairo_scale(cairo.get(), kPointsPerInch / kDots, kPointsPerInch / kDots);
  JOV_GfxContext2d context;
  if (!context.Attach(cairo.get(), std::lround(width * kDots), std::lround(height * kDots)))
    return {};
  context.Zoom(kZoom, kZoom);
  context.SetZoomFactor(kZoom);
  MixColors(*m_vGroups.front(), {width, height});
  m_vGroups.front()->Draw(context, kDrawFill | kDrawStroke);
  const bool isDrawn = cairo_status(cairo.get()) == CAIRO_STATUS_SUCCESS;
  // Finishing writes out what cairo still holds, so bytes is complete only afterwards.
  cairo_surface_finish(surface.get());
  if (!isDrawn || cairo_surface_status(surface.get()) != CAIRO_STATUS_SUCCESS) return {};
  if (GetOptions().pWarning && bytes.find("% Fallback Image") != bytes.npos)
    *GetOptions().pWarning = kPicturesText;
  // Comes last because the digest covers the whole program; if the SVG fails, the EPS goes out
  // without it.
  if (const auto svg = JOV_VektObjectExporterSvg().ExportToMemory(GetParent(), GetOptions()))
    EncloseDrawing(bytes, *svg);
  return bytes;
}

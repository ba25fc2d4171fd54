#include "formats/postscript/exporter.h"

#include <cairo-ps.h>

#include "document/drawing/draw_flags.h"
#include "document/objects/group.h"
#include "document/objects/shape.h"
#include "document/operations/results.h"
#include "document/paths/path_polygons.h"
#include "formats/paint/painter.h"
#include "formats/pdf/writer.h"
#include "foundation/limits.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"

namespace {

constexpr double kPointsPerInch = 72;

cairo_status_t Append(void* text, const unsigned char* bytes, unsigned length) {
  static_cast<std::string*>(text)->append(reinterpret_cast<const char*>(bytes), length);
  return CAIRO_STATUS_SUCCESS;
}

void MakeOpaque(JOV_VektObject& object) {
  object.SetFillAlpha(1);
  object.SetStrokeAlpha(1);
  Boxed<JOV_VektGradient> gradient = object.GetAppearance().gradient;
  if (!gradient || object.GetAppearance().fillType != FillType::kGradient) return;
  for (size_t i = 0; i < gradient->GetStops().size(); ++i) gradient->GetStop(i).fOpacity = 1;
  object.SetGradient(&*gradient);
}

/// Drawn as on the screen, pierced holes would be crosses, which a cutter would cut.
ObjectPointer CopyWithStabs(const JOV_VektObject& shape) {
  bool hasHoles = false;
  shape.VisitOutputPaths([&](const JOV_VektPath& path) { hasHoles |= path.IsPierce(); });
  if (!hasHoles) return shape.Clone();
  ObjectPointer stabs = MakeShapeLike(shape);
  VisitPathsAndStabs(shape, [&](const JOV_VektPath& path) { AddCopy(stabs->GetOwnPaths(), path); });
  stabs->SetAttachment(nullptr);
  stabs->SetDashSettings(nullptr);
  if (!stabs->HasStroke()) stabs->SetStrokeType(StrokeType::kColor);
  return stabs;
}

/// Shows nothing. It is code for this program's own reader, among the operators of the drawing:
/// cairo puts in the EPS file that a picture says it was made of.
class Remark : public JOV_VektObjectShape {
 public:
  /// The code has document units and lies on a page of this size.
  Remark(const std::string& code, long width, long height)
      : m_sCode("%!PS-Adobe-3.0 EPSF-3.0\n%%BoundingBox: 0 0 " + std::to_string(width) + ' ' +
                std::to_string(height) + '\n' + code),
        m_nWidth(width),
        m_nHeight(height) {}

  bool Draw(JOV_GfxContext2d& context, unsigned, const JOV_Color*,
            const JOV_Color*) const override {
    const std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)> picture(
        cairo_image_surface_create(CAIRO_FORMAT_ARGB32, 1, 1), cairo_surface_destroy);
    cairo_surface_set_mime_data(picture.get(), CAIRO_MIME_TYPE_EPS,
                                reinterpret_cast<const unsigned char*>(m_sCode.data()),
                                m_sCode.size(), nullptr, nullptr);
    cairo_t* cairo = context.GetCairo();
    cairo_save(cairo);
    cairo_scale(cairo, double(m_nWidth), double(m_nHeight));
    cairo_set_source_surface(cairo, picture.get(), 0, 0);
    cairo_paint(cairo);
    cairo_restore(cairo);
    return true;
  }

 private:
  std::string m_sCode;  // cairo reads it when the file is finished
  long m_nWidth, m_nHeight;
};

}  // namespace

void JOV_VektObjectExporterEps::Begin() {
  m_vGroups.clear();
  m_vGroups.push_back(std::make_unique<JOV_VektObjectGroup>());
}

void JOV_VektObjectExporterEps::BeginGroup(const JOV_VektObject&, const JOV_VektObject*) {
  m_vGroups.push_back(std::make_unique<JOV_VektObjectGroup>());
}

void JOV_VektObjectExporterEps::EndGroup(const JOV_VektObject&, const JOV_VektObject* clip) {
  std::unique_ptr<JOV_VektObject> group = std::move(m_vGroups.back());
  m_vGroups.pop_back();
  if (clip) {
    group->AddChild(clip->Clone());
    group->SetClipType(JOV_VektObject::kClipPath);
  }
  m_vGroups.back()->AddChild(std::move(group));
}

void JOV_VektObjectExporterEps::AddRemark(const std::string& code) {
  const auto toUnits = [](double inches) {
    return long(std::ceil(inches * kDocumentUnitsPerInch));
  };
  const long height = toUnits(GetOptions().fPageHeight);
  m_vGroups.back()->AddChild(
      std::make_unique<Remark>("[1 0 0 -1 0 " + std::to_string(height) + "]concat\n" + code,
                               toUnits(GetOptions().fPageWidth), height));
}

void JOV_VektObjectExporterEps::Shape(const JOV_VektObject& shape) {
  std::string unpainted;
  VisitPathsAndStabs(shape, [&](const JOV_VektPath& path) {
    if (IsCutUnpainted(shape, path)) JOV_VektPdfWriter::AppendPath(unpainted, path);
  });
  if (!unpainted.empty())
    AddRemark("/m{moveto}def/l{lineto}def/c{curveto}def/h{closepath}def\n" + unpainted + '%' +
              paint::kCutMark + "\nnewpath\n");
  const bool isCut = shape.GetAppearance().GetLineType().IsCut();
  if (!isCut) AddRemark(std::string("%") + paint::kPrintedMark + '\n');
  MakeOpaque(*m_vGroups.back()->AddChild(CopyWithStabs(shape)));
  if (!isCut) AddRemark("%Marlune_Painted\n");
}

std::optional<std::string> JOV_VektObjectExporterEps::Finish() {
  Begin();
  WriteObjects();
  // Drawing reckons in pixels: with these, lines and pictures come out as fine as a printer's.
  constexpr double kDots = 600, kZoom = kDots / kDocumentUnitsPerInch;
  const double width = GetOptions().fPageWidth, height = GetOptions().fPageHeight;
  // Beyond this, cairo's numbers overflow and it ends the program.
  constexpr double kLongestSide = 3000;
  if (!(width <= kLongestSide && height <= kLongestSide)) {
    limits::Refuse();
    return {};
  }
  std::string bytes;
  const std::unique_ptr<cairo_surface_t, decltype(&cairo_surface_destroy)> surface(
      cairo_ps_surface_create_for_stream(Append, &bytes, width * kPointsPerInch,
                                         height * kPointsPerInch),
      cairo_surface_destroy);
  cairo_ps_surface_set_eps(surface.get(), true);
  // What PostScript can't say becomes a picture, which may be as large as the page.
  const double dpi =
      std::min({300.0, std::sqrt(3e7 / (width * height)), 3e4 / std::max(width, height)});
  cairo_surface_set_fallback_resolution(surface.get(), dpi, dpi);
  const std::unique_ptr<cairo_t, decltype(&cairo_destroy)> cairo(cairo_create(surface.get()),
                                                                 cairo_destroy);
  cairo_scale(cairo.get(), kPointsPerInch / kDots, kPointsPerInch / kDots);
  JOV_GfxContext2d context;
  if (!context.Attach(cairo.get(), std::lround(width * kDots), std::lround(height * kDots)))
    return {};
  context.Zoom(kZoom, kZoom);
  context.SetZoomFactor(kZoom);
  m_vGroups.front()->Draw(context, kDrawFill | kDrawStroke);
  const bool isDrawn = cairo_status(cairo.get()) == CAIRO_STATUS_SUCCESS;
  cairo_surface_finish(surface.get());
  if (!isDrawn || cairo_surface_status(surface.get()) != CAIRO_STATUS_SUCCESS) return {};
  return bytes;
}

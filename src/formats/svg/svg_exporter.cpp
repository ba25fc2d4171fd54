#include "formats/svg/svg_exporter.h"

#include "document/drawing/painting.h"
#include "document/objects/dash_object.h"
#include "document/pictures/image_object.h"
#include "formats/gzip.h"
#include "formats/pattern_picture.h"
#include "foundation/binary/base64.h"
#include "geometry/units.h"
#include "imaging/codecs/jpeg_image.h"
#include "imaging/png_image.h"

namespace {

using svgwriter::Number;

std::string ToText(const JOV_Color& color) {
  const uint32_t packed = color.GetPacked();
  JOV_String text;
  text.Format("#%02X%02X%02X", packed & 0xFF, packed >> 8 & 0xFF, packed >> 16 & 0xFF);
  return text.Std();
}

std::string Declare(const std::string& name, const std::string& value) {
  return name + ':' + value + ';';
}

std::string DeclareOpacity(const char* name, double opacity) {
  return opacity < 1 ? Declare(name, Number(opacity)) : "";
}

/// A photo keeps its bytes unless it needs a reader that turns it upright or knows about inks.
std::string ToAddress(const JOV_VektPicture& picture) {
  if (picture.GetDataType() != picture.kJpeg)
    return "data:image/png;base64," + Base64Encode(picture.GetData());
  if (JOV_ImageJpg stored; stored.LoadMemory(picture.GetData()) && stored.GetBitsPerPixel() == 24 &&
                           stored.GetDetails().orientation == 1)
    return "data:image/jpeg;base64," + Base64Encode(picture.GetData());
  return "data:image/png;base64," + Base64Encode(JOV_ImagePng::WritePngMemory(picture.Decode()));
}

}  // namespace

void JOV_VektObjectExporterSvg::Begin() {
  const JOV_VektExportOptions& options = GetOptions();
  const double dpi = IsPlain() ? 72 : options.fDpi;
  const std::pair<const char*, double> units[] = {
      {"px", dpi}, {"in", 1}, {"cm", 2.54}, {"mm", 25.4}};
  const int index = options.nUnits >= 0 && options.nUnits < 4 ? options.nUnits : 0;
  const auto [unit, perInch] = units[index];
  const double fineness = index == 0 ? 1 : 1000;
  m_fScale = perInch * fineness / kDocumentUnitsPerInch;
  const double width = options.fPageWidth * perInch, height = options.fPageHeight * perInch;
  const auto length = [this, unit = unit](double value) {
    return IsPlain() ? "" : Number(value) + unit;
  };
  const std::initializer_list<svgwriter::Attribute> attributes = {
      {"xmlns:vekt", "urn:marlune:vekt"},
      {"vekt:dpi", dpi},
      {"x", length(0)},
      {"y", length(0)},
      {"width", length(width)},
      {"height", length(height)},
      {"viewBox", "0 0 " + Number(width * fineness) + ' ' + Number(height * fineness)}};
  m_writer.emplace("Kelvo", attributes);
}

std::string JOV_VektObjectExporterSvg::GetId(const JOV_VektObject& object) {
  if (&object == GetOptions().pMarks) return m_writer->MakeId("Reg Marks");
  // A shape's id tells a cutting program what a look can't.
  const bool isOnlyPrinted =
      !object.IsContainer() && m_nClipPaths == 0 && !object.GetAppearance().GetLineType().IsCut();
  return IsPlain() ? "" : m_writer->MakeId(object.GetName().Std() + (isOnlyPrinted ? ".P2CP" : ""));
}

void JOV_VektObjectExporterSvg::BeginGroup(const JOV_VektObject& group,
                                           const JOV_VektObject* clip) {
  if (m_nClipPaths > 0) return;
  if (!clip || IsPlain()) {
    m_writer->Open("g", {{"id", GetId(group)}});
    return;
  }
  const bool isMask = group.GetClipType() == JOV_VektObject::kClipMask;
  const std::string id = m_writer->MakeNumberedId(isMask ? "MASK" : "CLIP");
  m_writer->Open("g");
  m_writer->Open("defs");
  m_writer->Open(isMask ? "mask" : "clipPath", {{"id", id}});
  m_nClipPaths += !isMask;
  Write(*clip);
  m_nClipPaths -= !isMask;
  m_writer->Close();
  m_writer->Close();
  m_writer->Open("g", {{isMask ? "mask" : "clip-path", "url(#" + id + ')'}});
}

void JOV_VektObjectExporterSvg::EndGroup(const JOV_VektObject& group, const JOV_VektObject* clip) {
  if (m_nClipPaths > 0) return;
  m_writer->Close();
  if (clip && !IsPlain()) m_writer->Close();
}

void JOV_VektObjectExporterSvg::Shape(const JOV_VektObject& shape) {
  const JOV_VektAppearance& look = shape.GetAppearance();
  JOV_VektObjectDash dashes;
  const bool isCutUp = IsPlain() && dashes.Build(shape);
  const Painting painting = GetPainting(shape);
  // Open paths have no fill here, and would get one in SVG: they go into an element of their own.
  std::string filled, unfilled;
  VisitPathsAndStabs(isCutUp ? dashes : shape, [&](const JOV_VektPath& path) {
    const bool hasArea = m_nClipPaths > 0 || painting.Fills(path);
    svgwriter::AppendPathData(hasArea ? filled : unfilled, path, m_fScale);
  });
  const bool isWinding = look.fillRule == ObjectFillRule::kWinding;
  const std::string rule =
      Declare(m_nClipPaths > 0 ? "clip-rule" : "fill-rule", isWinding ? "nonzero" : "evenodd");
  if (!filled.empty()) {
    if (painting.fill == FillType::kPattern && m_nClipPaths == 0 && !IsPlain())
      WritePattern(shape, filled, isWinding);
    const std::string style =
        m_nClipPaths > 0 ? rule : rule + WriteFill(shape, painting.fill) + GetStroke(shape);
    m_writer->Write("path", {{"id", GetId(shape)}, {"style", style}, {"d", std::move(filled)}});
  }
  if (!unfilled.empty())
    m_writer->Write("path", {{"id", GetId(shape)},
                             {"style", rule + "fill:none;" + GetStroke(shape)},
                             {"d", std::move(unfilled)}});
}

std::string JOV_VektObjectExporterSvg::WriteFill(const JOV_VektObject& shape, FillType type) {
  const JOV_VektAppearance& look = shape.GetAppearance();
  std::string fill = ToText(look.fillColor);
  if (type == FillType::kPattern) fill = IsPlain() ? "#000000" : "none";
  if (type == FillType::kGradient)
    fill = IsPlain() ? ToText(look.gradient->GetStops()[0].color) : WriteGradient(*look.gradient);
  return Declare("fill", fill) + DeclareOpacity("fill-opacity", look.fillAlpha);
}

std::string JOV_VektObjectExporterSvg::GetStroke(const JOV_VektObject& shape) const {
  const JOV_VektAppearance& look = shape.GetAppearance();
  // A line style is cut with or without a stroke, and only a stroke can say so.
  const JOV_VektStrokeDash* dash = GetLineDash(shape);
  if (!GetPainting(shape).isStroked && !dash) return "stroke:none;";
  std::string style =
      Declare("stroke", ToText(shape.HasStroke() ? look.GetStrokeColor() : look.fillColor)) +
      Declare("stroke-width", Number(look.strokeWidth * m_fScale)) +
      DeclareOpacity("stroke-opacity", look.strokeAlpha);
  if (const StrokeCap cap = look.strokeCap; cap != StrokeCap::kButt)
    style += Declare("stroke-linecap", cap == StrokeCap::kRound ? "round" : "square");
  if (const StrokeJoin join = look.strokeJoin; join != StrokeJoin::kMiter)
    style += Declare("stroke-linejoin", join == StrokeJoin::kRound ? "round" : "bevel");
  else
    style += Declare("stroke-miterlimit", Number(std::max(look.miterLimit, 1.0)));
  if (dash && !IsPlain()) {
    std::string lengths;
    for (int i = 0; i < dash->m_nCount; ++i)
      lengths += (i ? "," : "") + Number(dash->m_fLengths[i] * m_fScale);
    style += Declare("stroke-dasharray", lengths);
  }
  return style;
}

std::string JOV_VektObjectExporterSvg::WriteGradient(const JOV_VektGradient& gradient) {
  const std::string id = m_writer->MakeNumberedId("grad");
  Matrix3x3 oval = gradient.GetAspectMatrix();
  const JOV_Point<double> start = oval.Inverse().Map(gradient.GetPoints().start) * m_fScale;
  oval.m31 *= m_fScale;
  oval.m32 *= m_fScale;
  const JOV_Point<double> end = gradient.GetPoints().end * m_fScale;
  double inner = 0;  // how much of the radius lies before the first offset
  if (gradient.GetKind() == JOV_VektGradient::kLinear) {
    m_writer->Open("linearGradient", {{"id", id},
                                      {"gradientUnits", "userSpaceOnUse"},
                                      {"x1", start.x},
                                      {"y1", start.y},
                                      {"x2", end.x},
                                      {"y2", end.y}});
  } else {
    const double radius = gradient.GetEndRadius();
    if (radius > gradient.GetStartRadius()) inner = gradient.GetStartRadius() / radius;
    m_writer->Open("radialGradient",
                   {{"id", id},
                    {"gradientUnits", "userSpaceOnUse"},
                    {"cx", end.x},
                    {"cy", end.y},
                    {"r", radius * m_fScale},
                    {"fx", start.x},
                    {"fy", start.y},
                    {"gradientTransform",
                     std::abs(gradient.GetAspect() - 1) < 1e-9 ? "" : svgwriter::Transform(oval)}});
  }
  for (const auto& stop : gradient.GetStops())
    m_writer->Write("stop", {{"offset", inner + (1 - inner) * stop.fOffset},
                             {"style", Declare("stop-color", ToText(stop.color)) +
                                           Declare("stop-opacity", Number(stop.fOpacity))}});
  m_writer->Close();
  return "url(#" + id + ')';
}

// The tiles become one picture, which the outline clips.
void JOV_VektObjectExporterSvg::WritePattern(const JOV_VektObject& shape,
                                             const std::string& outline, bool bWinding) {
  const auto [picture, matrix] = RenderPatternPicture(shape);
  if (!picture) return;
  const std::string id = m_writer->MakeNumberedId("CLIP");
  m_writer->Open("clipPath", {{"id", id}});
  m_writer->Write("path", {{"clip-rule", bWinding ? "nonzero" : "evenodd"}, {"d", outline}});
  m_writer->Close();
  m_writer->Open("g", {{"clip-path", "url(#" + id + ')'}});
  WriteImage(*picture, matrix, shape.GetAppearance().fillAlpha);
  m_writer->Close();
}

void JOV_VektObjectExporterSvg::Picture(const JOV_VektObject& picture) {
  if (m_nClipPaths > 0) return Shape(picture);
  const JOV_VektObjectImage& image = *AsImage(picture);
  if (image.GetPicture() && !IsPlain())
    WriteImage(*image.GetPicture(), image.GetImageMatrix(), picture.GetAppearance().fillAlpha);
}

void JOV_VektObjectExporterSvg::WriteImage(const JOV_VektPicture& picture, const Matrix3x3& matrix,
                                           double opacity) {
  m_writer->Write(
      "image", {{"x", "0"},
                {"y", "0"},
                {"width", double(picture.GetWidth())},
                {"height", double(picture.GetHeight())},
                {"preserveAspectRatio", "none"},
                {"opacity", opacity < 1 ? Number(opacity) : ""},
                {"transform", svgwriter::Transform(matrix * Matrix3x3::Scale(m_fScale, m_fScale))},
                {"xlink:href", ToAddress(picture)}});
}

std::optional<std::string> JOV_VektObjectExporterSvg::Finish() {
  Begin();
  WriteObjects();
  std::string text = m_writer->Finish();
  if (StringCompareNoCase(GetPath().GetExtension(), "svgz") == 0) text = Gzip(text);
  return text.empty() ? std::nullopt : std::optional(std::move(text));
}

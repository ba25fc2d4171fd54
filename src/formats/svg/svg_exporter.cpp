/*
 * Turns the objects of a document into SVG elements. Finish works out the scale and opens the
 * writer before it calls WriteObjects, because the group, shape and picture methods need both.
 * Lengths are multiplied by that scale on their way out, and paints become CSS declarations in a
 * style attribute. The plain mode runs through all of it: it leaves out pictures, clips, masks and
 * most ids, cuts dashes up into paths and flattens gradients to one colour.
 */
#include "formats/svg/svg_exporter.h"

#include "document/objects/artwork.h"
#include "document/objects/dash_object.h"
#include "document/operations/sources.h"
#include "document/pictures/image_object.h"
#include "formats/gzip.h"
#include "foundation/binary/base64.h"
#include "geometry/units.h"
#include "imaging/codecs/jpeg_image.h"
#include "imaging/png_image.h"

namespace {

using svgwriter::Number;

std::string ToText(const JOV_Color& color) {
  const uint32_t packed = color.GetPacked();
  // The lowest byte comes first, so a packed 0x332211 is written as "#112233".
  return FormatString("#%02X%02X%02X", packed & 0xFF, packed >> 8 & 0xFF, packed >> 16 & 0xFF)
      .Std();
}

std::string Declare(const std::string& name, const std::string& value) {
  return name + ':' + value + ';';
}

std::string DeclareOpacity(const char* name, double opacity) {
  // Full opacity is what SVG assumes anyway, so it isn't written.
  return opacity < 1 ? Declare(name, Number(opacity)) : "";
}

const char* GetRule(const JOV_VektObject& shape) {
  return shape.GetAppearance().fillRule == ObjectFillRule::kWinding ? "nonzero" : "evenodd";
}

/// A layer that is all there is. It stands for the drawing itself, around which every import makes
/// one.
bool IsWholeDrawing(const JOV_VektObject& group) {
  const JOV_VektObject* parent = group.GetParent();
  // BeginGroup and EndGroup both ask this, and the answer has to be the same for both, or the tags
  // no longer pair up.
  return group.IsLayer() && parent && parent->GetChildren().size() == 1 && !GetClipFrame(group);
}

/// A photo keeps its bytes unless it needs a reader that turns it upright or knows about inks.
std::string ToAddress(const JOV_VektPicture& picture) {
  if (picture.GetDataType() != picture.kJpeg)
    return "data:image/png;base64," + Base64Encode(picture.GetData());
  // A JPEG that can't be loaded fails this test as well and is sent through Decode.
  if (JOV_ImageJpg stored; stored.LoadMemory(picture.GetData()) && stored.GetBitsPerPixel() == 24 &&
                           stored.GetDetails().orientation == 1)
    return "data:image/jpeg;base64," + Base64Encode(picture.GetData());
  return "data:image/png;base64," + Base64Encode(JOV_ImagePng::WritePngMemory(picture.Decode()));
}

}  // namespace

std::optional<std::string> JOV_VektObjectExporterSvg::Finish() {
  const JOV_VektExportOptions& options = GetOptions();
  const double dpi = IsPlain() ? 72 : options.fDpi;
  const double units[] = {dpi, 1, 2.54, 25.4};  // to the inch
  const int index = options.nUnits >= 0 && options.nUnits < 4 ? options.nUnits : 0;
  // Units other than pixels are written in thousandths. In millimetres an inch is 25400, so a page
  // 10 inches wide gets a viewBox width of 254000 and a width of "254mm".
  const double fineness = index == 0 ? 1 : 1000, perInch = units[index] * fineness;
  m_fScale = perInch / kDocumentUnitsPerInch;
  // To other programs 96 pixels are an inch, whatever the resolution.
  const auto length = [this](double inches) {
    return IsPlain() ? "" : Number(inches * 25.4) + "mm";
  };
  const std::initializer_list<svgwriter::Attribute> attributes = {
      {"xmlns:vekt", "urn:marlune:vekt"},
      {"vekt:dpi", dpi},
      {"x", length(0)},
      {"y", length(0)},
      {"width", length(options.fPageWidth)},
      {"height", length(options.fPageHeight)},
      {"viewBox", "0 0 " + Number(options.fPageWidth * perInch) + ' ' +
                      Number(options.fPageHeight * perInch)}};
  m_writer.emplace("Kelvo", attributes);
  WriteObjects();
  std::string text = m_writer->Finish();
  if (StringCompareNoCase(GetPath().GetExtension(), "svgz") == 0) text = Gzip(text);
  // Empty text, be it from the writer or from Gzip, counts as failure.
  return text.empty() ? std::nullopt : std::optional(std::move(text));
}

std::string JOV_VektObjectExporterSvg::GetId(const JOV_VektObject& object) {
  // The marks keep their fixed id even in plain files, where other objects get none.
  if (&object == GetOptions().pMarks) return m_writer->MakeId("Reg Marks");
  return IsPlain() ? "" : m_writer->MakeId(object.GetName().Std());
}

void JOV_VektObjectExporterSvg::BeginGroup(const JOV_VektObject& group,
                                           const JOV_VektObject* clip) {
  if (IsWholeDrawing(group)) return;
  // Plain files get neither mask nor clip path, so one group is opened here and EndGroup closes
  // one.
  if (!clip || IsPlain()) {
    m_writer->Open("g", {{"id", GetId(group)}});
    return;
  }
  const bool isMask = group.GetClipType() == JOV_VektObject::kClipMask;
  const std::string id = m_writer->MakeNumberedId(isMask ? "MASK" : "CLIP");
  // This outer group holds the definition and the group that refers to it. Both groups are still
  // open when the method returns, and EndGroup closes the two under the same condition.
  m_writer->Open("g");
  m_writer->Open("defs");
  // As on the page, where a picture masks by its opacity alone.
  const bool isByOpacity = isMask && HoldsOnlyPictures(*clip);
  // Some viewers can't find out the region for pictures. What is cut must lie in it, too.
  ObjectList masked;
  for (const auto& child : group.GetChildren())
    if (child.get() != clip) masked.push_back(child.get());
  const JOV_Rect<double> box = GetArtworkBounds(masked) * m_fScale;
  const auto tell = [isMask](double length) { return isMask ? Number(length) : ""; };
  // A tenth is added on each side: artwork from 100 to 200 gets x = 90 and a width of 120. Clip
  // paths know no such region, so their values stay empty.
  m_writer->Open(isMask ? "mask" : "clipPath", {{"id", id},
                                                {"maskUnits", isMask ? "userSpaceOnUse" : ""},
                                                {"x", tell(box.left - box.Width() / 10)},
                                                {"y", tell(box.top - box.Height() / 10)},
                                                {"width", tell(box.Width() * 1.2)},
                                                {"height", tell(box.Height() * 1.2)},
                                                {"style", isByOpacity ? "mask-type:alpha" : ""}});
  if (isMask)
    Write(*clip);
  else
    clip->VisitLeaves([this](const JOV_VektObject& leaf) {
      // Each leaf gets a path of its own, because the clip rule may differ from leaf to leaf.
      std::string outline;
      leaf.VisitShownPaths(
          [&](const JOV_VektPath& path) { svgwriter::AppendPathData(outline, path, m_fScale); });
      m_writer->Write("path", {{"style", Declare("clip-rule", GetRule(leaf))}, {"d", outline}});
    });
  m_writer->Close();
  m_writer->Close();
  m_writer->Open("g", {{isMask ? "mask" : "clip-path", "url(#" + id + ')'}});
}

void JOV_VektObjectExporterSvg::EndGroup(const JOV_VektObject& group, const JOV_VektObject* clip) {
  if (IsWholeDrawing(group)) return;
  m_writer->Close();
  if (clip && !IsPlain()) m_writer->Close();
}

void JOV_VektObjectExporterSvg::Shape(const JOV_VektObject& shape) {
  JOV_VektObjectDash dashes;
  // If there are no dashes to build, the shape's own paths are used. Outside the plain mode
  // GetStroke writes the dashes as a property instead.
  const bool isCutUp = IsPlain() && dashes.Build(shape);
  std::string outline;
  for (const auto& path : (isCutUp ? dashes : shape).GetOwnPaths().GetPaths())
    svgwriter::AppendPathData(outline, *path, m_fScale);
  const std::string type = IsPlain() ? "" : std::to_string(int(shape.GetAppearance().cutDrawType));
  // The style is put together before the path is written, since WriteFill may write a gradient
  // element of its own, which must not end up inside the path.
  const std::string style =
      Declare("fill-rule", GetRule(shape)) + WriteFill(shape) + GetStroke(shape);
  m_writer->Write(
      "path",
      {{"id", GetId(shape)}, {"vekt:linetype", type}, {"style", style}, {"d", std::move(outline)}});
}

std::string JOV_VektObjectExporterSvg::WriteFill(const JOV_VektObject& shape) {
  const JOV_VektAppearance& look = shape.GetAppearance();
  if (look.fillType == FillType::kNone) return "fill:none;";
  // A pattern is written as black. TakesPatterns is true for plain files only.
  std::string fill = look.fillType == FillType::kPattern ? "#000000" : ToText(look.fillColor);
  if (look.fillType == FillType::kGradient)
    fill = IsPlain() ? ToText(look.gradient->GetStops()[0].color) : WriteGradient(*look.gradient);
  return Declare("fill", fill) + DeclareOpacity("fill-opacity", look.fillAlpha);
}

std::string JOV_VektObjectExporterSvg::GetStroke(const JOV_VektObject& shape) const {
  const JOV_VektAppearance& look = shape.GetAppearance();
  if (look.strokeType == StrokeType::kNone) return "stroke:none;";
  std::string style = Declare("stroke", ToText(look.strokeColor)) +
                      Declare("stroke-width", Number(look.strokeWidth * m_fScale)) +
                      DeclareOpacity("stroke-opacity", IsPlain() ? 1 : look.strokeAlpha);
  // Butt caps and miter joins are SVG's defaults and go without saying.
  if (const StrokeCap cap = look.strokeCap; cap != StrokeCap::kButt)
    style += Declare("stroke-linecap", cap == StrokeCap::kRound ? "round" : "square");
  if (const StrokeJoin join = look.strokeJoin; join != StrokeJoin::kMiter)
    style += Declare("stroke-linejoin", join == StrokeJoin::kRound ? "round" : "bevel");
  else
    style += Declare("stroke-miterlimit", Number(std::max(look.miterLimit, 1.0)));
  const JOV_VektStrokeDash* dash = shape.GetDashSettings();
  if (dash && !IsPlain()) {
    std::string lengths;
    for (int i = 0; i < dash->m_nCount; ++i)
      lengths += (i ? "," : "") + Number(dash->m_fLengths[i] * m_fScale);
    style += Declare("stroke-dasharray", lengths);
  }
  return style;
}

// Writes the gradient element at once and returns what "fill" needs to refer to it. The gradient
// is a copy, because it may be turned round below.
std::string JOV_VektObjectExporterSvg::WriteGradient(JOV_VektGradient gradient) {
  const bool isRadial = gradient.GetKind() == JOV_VektGradient::kRadial;
  if (isRadial && gradient.GetStartRadius() > gradient.GetEndRadius()) {  // here they run outwards
    const auto [start, end, startRadius, endRadius, aspect] = gradient.GetPoints();
    // Swapping the circles alone would turn the colours round, so the stops are reversed with
    // them.
    gradient.SetPoints({end, start, endRadius, startRadius, aspect});
    gradient.Reverse();
  }
  const std::string id = m_writer->MakeNumberedId("grad");
  Matrix3x3 oval = gradient.GetAspectMatrix();
  // The oval's matrix goes out as gradientTransform and acts on the focus too, so the focus is
  // first mapped back through it. This has to use the matrix in document units, before its shift
  // is scaled.
  const JOV_Point<double> start = oval.Inverse().Map(gradient.GetPoints().start) * m_fScale;
  // Only the shift is a length. The other members are ratios and hold at any scale.
  oval.m31 *= m_fScale;
  oval.m32 *= m_fScale;
  const JOV_Point<double> end = gradient.GetPoints().end * m_fScale;
  double inner = 0;  // how much of the radius lies before the first offset
  if (!isRadial) {
    m_writer->Open("linearGradient", {{"id", id},
                                      {"gradientUnits", "userSpaceOnUse"},
                                      {"x1", start.x},
                                      {"y1", start.y},
                                      {"x2", end.x},
                                      {"y2", end.y}});
  } else {
    const double radius = gradient.GetEndRadius();
    // SVG counts offsets from the focus, where the radius is 0. With radii 2 and 8 `inner` is
    // 0.25, and a stop at 0.5 moves to 0.25 + 0.75 * 0.5 = 0.625. Equal radii leave it at 0, which
    // also avoids dividing by a radius of 0.
    if (radius > gradient.GetStartRadius()) inner = gradient.GetStartRadius() / radius;
    m_writer->Open("radialGradient",
                   {{"id", id},
                    {"gradientUnits", "userSpaceOnUse"},
                    {"cx", end.x},
                    {"cy", end.y},
                    {"r", radius * m_fScale},
                    {"fx", start.x},
                    {"fy", start.y},
                    {"gradientTransform", oval.IsIdentity() ? "" : svgwriter::Transform(oval)}});
  }
  for (const auto& stop : gradient.GetStops())
    m_writer->Write("stop", {{"offset", inner + (1 - inner) * stop.fOffset},
                             {"style", Declare("stop-color", ToText(stop.color)) +
                                           Declare("stop-opacity", Number(stop.fOpacity))}});
  m_writer->Close();
  return "url(#" + id + ')';
}

void JOV_VektObjectExporterSvg::Picture(const JOV_VektObject& picture) {
  const JOV_VektObjectImage& image = *AsImage(picture);
  if (!image.GetPicture() || IsPlain()) return;
  const double opacity = picture.GetAppearance().fillAlpha;
  // The image is laid out at one unit to the pixel. Its own matrix then places it in the document,
  // and the scale takes it from there to the file's units.
  const Matrix3x3 matrix = image.GetImageMatrix() * Matrix3x3::Scale(m_fScale, m_fScale);
  m_writer->Write("image", {{"x", "0"},
                            {"y", "0"},
                            {"width", double(image.GetPicture()->GetWidth())},
                            {"height", double(image.GetPicture()->GetHeight())},
                            {"preserveAspectRatio", "none"},
                            {"opacity", opacity < 1 ? Number(opacity) : ""},
                            {"transform", svgwriter::Transform(matrix)},
                            {"xlink:href", ToAddress(*image.GetPicture())}});
}

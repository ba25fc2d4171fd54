/*
 * Builds the content of one PDF page as text in m_sContent, while the objects it refers to, such
 * as pictures, shadings and forms, go to m_writer. Finish resets this state, sets the matrix from
 * document units to points and has the objects written, which append their operators in turn. A
 * masked group puts the text so far aside on m_vAround and starts from empty, so BeginGroup and
 * EndGroup must come in matching pairs.
 */
#include "formats/pdf/exporter.h"

#include "document/objects/artwork.h"
#include "document/objects/shape.h"
#include "document/operations/shape_clipper.h"
#include "document/pictures/image_object.h"
#include "formats/paint/painter.h"
#include "geometry/units.h"
#include "imaging/codecs/jpeg_image.h"

namespace {

constexpr double kPointsPerInch = 72;
constexpr auto Numbers = JOV_VektPdfWriter::Numbers;

std::string ToText(JOV_Color color) {
  double red, green, blue;
  color.GetRGB(red, green, blue);
  return Numbers({red, green, blue});
}

std::string Concat(const Matrix3x3& m) {
  return Numbers({m.m11, m.m12, m.m21, m.m22, m.m31, m.m32}) + "cm\n";
}

// Writes one subpath without a painting operator, so several can be joined before one f, S or W. A
// path without segments adds nothing, by which BeginGroup notices an empty clip.
void AppendPath(std::string& text, const JOV_VektPath& path) {
  bool isBegun = false;
  path.VisitSegments([&](const JOV_VektPath::Segment& segment) {
    if (!std::exchange(isBegun, true))
      text += Numbers({segment.start->m_dX, segment.start->m_dY}) + "m\n";
    if (segment.IsCurve()) {
      const JOV_BezierCurve curve = segment.GetCurve();
      text += Numbers({curve.control1.x, curve.control1.y, curve.control2.x, curve.control2.y});
    }
    text += Numbers({segment.end->m_dX, segment.end->m_dY}) + (segment.IsCurve() ? "c\n" : "l\n");
  });
  if (isBegun && path.IsClosed()) text += "h\n";
}

const char* GetRule(const JOV_VektObject& shape) {
  return shape.GetAppearance().fillRule == ObjectFillRule::kWinding ? "" : "*";
}

std::string GetPen(const JOV_VektObject& shape) {
  const JOV_VektAppearance& look = shape.GetAppearance();
  const JOV_VektStrokeDash* dash = shape.GetDashSettings();
  // Cap and join go out as the values of their enums, which must therefore be numbered as in PDF.
  // It allows no miter limit below 1, so 0.5 becomes 1.
  std::string pen = ToText(look.strokeColor) + "RG " + Numbers({look.strokeWidth}) + "w " +
                    Numbers({double(look.strokeCap)}) + "J " + Numbers({double(look.strokeJoin)}) +
                    "j " + Numbers({std::max(look.miterLimit, 1.0)}) + "M [";
  for (int i = 0; dash && i < dash->m_nCount; ++i) pen += Numbers({dash->m_fLengths[i]});
  return pen + "] 0 d\n";
}

// A photo keeps its bytes where a reader that knows nothing of its tags shows the same pixels.
bool IsPlainJpeg(const JOV_VektPicture& picture, const JOV_Image& pixels) {
  JOV_ImageJpg stored;
  if (picture.GetDataType() != picture.kJpeg || !stored.LoadMemory(picture.GetData()) ||
      stored.GetBitsPerPixel() != 24 || stored.GetRect() != pixels.GetRect() ||
      stored.GetSize() != pixels.GetSize())
    return false;
  const uint8_t* const data = stored.GetData();
  // Embed declares such a file as DeviceRGB, which needs three components. One pixel with unequal
  // bytes proves them and ends the loop; a picture that is grey throughout is stored as raw
  // samples.
  bool isGrey = true;  // then it may have one component only
  for (size_t i = 0; isGrey && i < stored.GetSize(); i += 3)
    isGrey = data[i] == data[i + 1] && data[i] == data[i + 2];
  return !isGrey && std::equal(data, data + stored.GetSize(), pixels.GetData());
}

}  // namespace

std::optional<std::string> JOV_VektObjectExporterPdf::Finish() {
  constexpr double kScale = kPointsPerInch / kDocumentUnitsPerInch;
  m_writer.emplace();
  m_images.clear();
  m_vAround.clear();
  // PDF counts y upwards from the bottom edge, so y is negated and moved by the page height. On a
  // page 10 inches high, y 0 lands at 720 points and the lower edge at 0.
  m_sContent = Concat(
      Matrix3x3::Affine(kScale, 0, 0, -kScale, 0, GetOptions().fPageHeight * kPointsPerInch));
  WriteObjects();
  return m_writer->Finish(GetOptions().fPageWidth * kPointsPerInch,
                          GetOptions().fPageHeight * kPointsPerInch, m_sContent);
}

// Nothing here undoes the opacity, which holds until the next Q that closes the state, so callers
// write a q first.
void JOV_VektObjectExporterPdf::SetOpacity(double fill, double stroke) {
  if (fill >= 1 && stroke >= 1) return;
  m_sContent += m_writer->AddResource(
                    "ExtGState", "<</ca " + Numbers({fill}) + "/CA " + Numbers({stroke}) + ">>") +
                " gs\n";
}

// The form is drawn by a matrix that already leads from document units, so its box is in these and
// its content doesn't repeat the page's first cm.
std::string JOV_VektObjectExporterPdf::AddGroup(const std::string& content) {
  const std::string page = Numbers({0, 0, GetOptions().fPageWidth * kDocumentUnitsPerInch,
                                    GetOptions().fPageHeight * kDocumentUnitsPerInch});
  return m_writer->AddStream("/Type/XObject/Subtype/Form/BBox[" + page +
                                 "]/Group<</S/Transparency/CS/DeviceRGB>>/Resources " +
                                 m_writer->GetResources(),
                             content);
}

// The gs replaces a mask that is already set. The matrix in force at this moment places the mask,
// so this has to come before a cm meant for the contents alone.
void JOV_VektObjectExporterPdf::SetMask(const std::string& content, const std::string& kind) {
  m_sContent += m_writer->AddResource("ExtGState",
                                      "<</SMask<</S/" + kind + "/G " + AddGroup(content) + ">>>>") +
                " gs\n";
}

void JOV_VektObjectExporterPdf::BeginGroup(const JOV_VektObject& group,
                                           const JOV_VektObject* clip) {
  if (!clip) return;
  m_sContent += "q\n";
  std::string content;
  if (group.GetClipType() == JOV_VektObject::kClipMask) {
    // The clip is drawn by the same methods as the page. With A as the page's text and B as the
    // mask's, content takes A, Write leaves B in m_sContent, and the swap exchanges them.
    content = std::exchange(m_sContent, {});
    Write(*clip);
    std::swap(content, m_sContent);
    // A mask within it would take this one's place, so what is masked becomes a form of its own.
    // As on the page, where a picture masks by its opacity alone.
    SetMask(content, HoldsOnlyPictures(*clip) ? "Alpha" : "Luminosity");
    return m_vAround.push_back(std::exchange(m_sContent, {}));
  }
  ObjectList outlines;
  clip->VisitLeaves([&outlines](const JOV_VektObject& leaf) { outlines.push_back(&leaf); });
  JOV_VektObjectShape united;
  // As they are, outlines that overlap would make holes in each other.
  if (outlines.size() != 1) {
    JOV_VektShapeClipper::AddOperand(
        united, JOV_VektShapeClipper::ObjectToPolygons(*clip, {.bWithAttachments = false}));
    outlines = {&united};
  }
  outlines[0]->VisitShownPaths([&](const JOV_VektPath& path) { AppendPath(content, path); });
  // An empty clip has to hide the whole group, so a rectangle without area stands in for the
  // missing path.
  m_sContent += (content.empty() ? "0 0 0 0 re\n" : content) + 'W' + GetRule(*outlines[0]) + " n\n";
  m_vAround.push_back(std::nullopt);
}

void JOV_VektObjectExporterPdf::EndGroup(const JOV_VektObject&, const JOV_VektObject* clip) {
  if (!clip) return;
  // Now m_sContent holds just what is masked. It is drawn as a form after the text put aside,
  // which ends by setting the mask.
  if (std::optional<std::string>& before = m_vAround.back())
    m_sContent =
        std::move(*before) + m_writer->AddResource("XObject", AddGroup(m_sContent)) + " Do\n";
  m_vAround.pop_back();
  m_sContent += "Q\n";
}

void JOV_VektObjectExporterPdf::Shape(const JOV_VektObject& shape) {
  const JOV_VektAppearance& look = shape.GetAppearance();
  std::string outline;
  for (const auto& path : shape.GetOwnPaths().GetPaths()) AppendPath(outline, *path);
  m_sContent += '/' + (paint::kLineTypeMark + std::to_string(int(look.cutDrawType))) + " BMC\nq\n";
  SetOpacity(look.fillAlpha, look.strokeAlpha);
  if (look.fillType == FillType::kGradient) {
    // The sh operator paints all of the clip, so the outline becomes the clip. The inner Q lifts
    // it before the stroke, which would otherwise lose its outer half.
    m_sContent += "q\n" + outline + 'W' + GetRule(shape) + " n\n";
    WriteGradient(*look.gradient);
    m_sContent += "Q\n";
  } else if (look.fillType != FillType::kNone) {
    m_sContent += ToText(look.fillColor) + "rg\n" + outline + 'f' + GetRule(shape) + '\n';
  }
  if (look.strokeType != StrokeType::kNone) m_sContent += GetPen(shape) + outline + "S\n";
  m_sContent += "Q\nEMC\n";
}

std::string JOV_VektObjectExporterPdf::Shade(const JOV_VektGradient& gradient, bool bOpacity) {
  std::vector<JOV_VektGradient::GRADIENT_RECORD> stops = gradient.GetStops();
  // Stable, since two stops at one offset make a hard edge, whose sides must not change places.
  std::ranges::stable_sort(stops, {}, &JOV_VektGradient::GRADIENT_RECORD::fOffset);
  // The stops then reach from 0 to 1, as the function's domain does. There has to be at least one
  // to begin with.
  stops.insert(stops.begin(), {0, stops.front().color, stops.front().fOpacity});
  stops.push_back({1, stops.back().color, stops.back().fOpacity});
  const auto color = [&](size_t i) {
    const double opacity = stops[i].fOpacity;
    return bOpacity ? Numbers({opacity, opacity, opacity}) : ToText(stops[i].color);
  };
  std::string functions, bounds, encode;
  for (size_t i = 1; i < stops.size(); ++i) {
    // Red and blue stops, both at 0.3, become 0, 0.3, 0.3 and 1. The pair without width is
    // skipped, which leaves one function all red and one all blue, with the single bound 0.3
    // between them.
    if (stops[i].fOffset <= stops[i - 1].fOffset) continue;
    if (!functions.empty()) bounds += Numbers({stops[i - 1].fOffset});
    functions +=
        "<</FunctionType 2/Domain[0 1]/N 1/C0[" + color(i - 1) + "]/C1[" + color(i) + "]>>";
    encode += "0 1 ";
  }
  const bool isLinear = gradient.GetKind() == JOV_VektGradient::kLinear;
  const Matrix3x3 oval = isLinear ? Matrix3x3() : gradient.GetAspectMatrix();
  // The shading is drawn through oval, so the start is mapped backwards first and the cm brings it
  // to its place again.
  const JOV_Point<double> start = oval.Inverse().Map(gradient.GetPoints().start),
                          end = gradient.GetPoints().end;
  const std::string place =
      isLinear ? "2/Coords[" + Numbers({start.x, start.y, end.x, end.y})
               : "3/Coords[" + Numbers({start.x, start.y, gradient.GetStartRadius(), end.x, end.y,
                                        gradient.GetEndRadius()});
  const std::string shading =
      m_writer->AddObject("/ShadingType " + place +
                          "]/ColorSpace/DeviceRGB/Extend[true true]"
                          "/Function<</FunctionType 3/Domain[0 1]/Functions[" +
                          functions + "]/Bounds[" + bounds + "]/Encode[" + encode + "]>>");
  return Concat(oval) + m_writer->AddResource("Shading", shading) + " sh\n";
}

void JOV_VektObjectExporterPdf::WriteGradient(const JOV_VektGradient& gradient) {
  // The mask is the same gradient in greys, so an opacity of 0.5 lets half through. It comes first
  // because Shade leaves a cm of its own in force.
  if (std::ranges::any_of(gradient.GetStops(), [](const auto& stop) { return stop.fOpacity < 1; }))
    SetMask(Shade(gradient, true), "Luminosity");
  m_sContent += Shade(gradient, false);
}

void JOV_VektObjectExporterPdf::Picture(const JOV_VektObject& object) {
  const JOV_VektObjectImage& image = *AsImage(object);
  if (!image.GetPicture()) return;
  const JOV_VektPicture& picture = *image.GetPicture();
  // A new number gives an empty name, filled in below; later uses share the one embedded copy.
  std::string& name = m_images[picture.GetNumber()];
  if (name.empty()) name = m_writer->AddResource("XObject", Embed(picture));
  const double width = picture.GetWidth(), height = picture.GetHeight();
  m_sContent += "q\n";
  SetOpacity(object.GetAppearance().fillAlpha, 1);
  // PDF draws an image into a unit square with its top row at y 1. For a height of 200, y 1 goes
  // to 0 and y 0 to 200, before the image's own matrix applies.
  m_sContent +=
      Concat(Matrix3x3::Affine(width, 0, 0, -height, 0, height) * image.GetImageMatrix()) + name +
      " Do\nQ\n";
}

std::string JOV_VektObjectExporterPdf::Embed(const JOV_VektPicture& picture) {
  const JOV_Image pixels = picture.Decode();
  const std::string head = "/Type/XObject/Subtype/Image/BitsPerComponent 8/Width " +
                           std::to_string(pixels.GetWidth()) + "/Height " +
                           std::to_string(pixels.GetHeight()) + "/ColorSpace";
  if (IsPlainJpeg(picture, pixels))
    return m_writer->AddStream(head + "/DeviceRGB/Filter/DCTDecode", picture.GetData());
  std::string colors, alphas;
  for (size_t i = 0; i < pixels.GetSize(); ++i)
    (pixels.GetBytesPerPixel() == 4 && i % 4 == 3 ? alphas : colors) += char(pixels.GetData()[i]);
  // Without an opacity byte in the pixels alphas is empty, which counts as opaque too, so no mask
  // is written.
  const bool isOpaque = alphas.find_first_not_of('\xFF') == alphas.npos;
  return m_writer->AddStream(
      head + "/DeviceRGB" +
          (isOpaque ? "" : "/SMask " + m_writer->AddStream(head + "/DeviceGray", alphas)),
      colors);
}

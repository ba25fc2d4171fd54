/*
 * Draws, tests, converts, reads and writes the letters and shapes of a row. Draw is at the centre:
 * it takes the outlines through style, flip, size and placement, and bounds, hits and conversion
 * each call it afresh, so nothing has to be invalidated after a change. Letters differ from shapes
 * mainly in their box, which GetEmBox takes from the advance width. The natural size depends on
 * that box, so outlines and metrics have to be there before it is worked out, both in reading and
 * in cloning.
 */
#include "project/earlier/version_1/members.h"

#include "document/objects/shape.h"
#include "project/elements/values.h"

namespace {

using Metrics = JOV_CricutObjectGlyph::Metrics;

// Draw brings every box to this height, so shadows and sizes don't depend on the units of the
// outlines.
constexpr double kEm = JOV_CricutOutlines::kEm;
/// That version took one of our units for 0.583 of its own.
constexpr double kUnitsPerInch = JOV_CricutObject::kLegacyUnitsPerInch / 0.583;

// Reading and writing both go through this table, so a metric added here is kept in both
// directions.
constexpr std::pair<const char*, double Metrics::*> kMetrics[] = {
    {"ascent", &Metrics::ascent},   {"descent", &Metrics::descent},
    {"leading", &Metrics::leading}, {"lsb", &Metrics::lsb},
    {"rsb", &Metrics::rsb},         {"advance_width", &Metrics::advance_width}};

}  // namespace

// Shapes

std::unique_ptr<JOV_CricutObject> JOV_CricutObjectShape::Clone(bool bWithAttributes) const {
  return Fill(std::make_unique<JOV_CricutObjectShape>(), bWithAttributes);
}

// The geometry goes first, since it sets the natural size, which the attributes then replace. A
// clone without attributes stays at that size.
std::unique_ptr<JOV_CricutObject> JOV_CricutObjectShape::Fill(
    std::unique_ptr<JOV_CricutObjectShape> clone, bool bWithAttributes) const {
  clone->CopyGeometryFrom(*this);
  if (bWithAttributes) clone->CopyAttributesFrom(*this);
  return clone;
}

void JOV_CricutObjectShape::CopyGeometryFrom(const JOV_CricutObjectShape& other) {
  name = other.name;
  libname = other.libname;
  source = other.source;
  outlines = other.outlines;
  // The flip belongs to the geometry here: a clone without attributes has it too, and
  // CopyAttributesFrom leaves it alone.
  m_bFlip = other.m_bFlip;
  TakeNaturalSize();
}

// A box of 500 x 1000 gives 0.5 x 1 inch. The ratio is also saved for later changes that keep it.
// When a side is 0 or less, or the quotient is zero, infinite or NaN, the old size stays.
void JOV_CricutObjectShape::TakeNaturalSize() {
  const Point box = GetEmBox();
  if (box.x > 0 && std::isnormal(box.x / box.y) && box.y > 0)
    SetSize(m_SavedSize = {box.x / box.y, 1});
}

// Works in a box that is kEm high first and goes to the mat at the end. False means that a part is
// missing, yet what could be drawn is still in the shape, so callers may use it.
bool JOV_CricutObjectShape::Draw(double unitsPerInch, JOV_VektObject& shape) const {
  const Point box = GetEmBox();
  if (!(box.x > 0 && box.y > 0)) return false;
  const bool hasShadow = m_nStyle == kShadow || m_nStyle == kShadowBlackout;
  const bool isWhole =
      outlines.Draw(kEm / box.y, hasShadow ? (GetShadowSize() / 100 + 0.001) * kEm : 0,
                    m_nStyle == kBlackout || m_nStyle == kShadowBlackout, shape.GetOwnPaths());
  const double width = kEm * box.x / box.y;
  // The mirror maps x to width - x and so has to come before the scaling to inches. The placement
  // includes that of the row, and the units come last.
  const Matrix3x3 flip = m_bFlip ? Matrix3x3::Affine(-1, 0, 0, 1, width, 0) : Matrix3x3();
  if (!shape.TransformPathsInPlace(flip * Matrix3x3::Scale(m_Size.x / width, m_Size.y / kEm) *
                                   GetPlacement() * Matrix3x3::Scale(unitsPerInch, unitsPerInch)))
    shape.GetOwnPaths().Clear();
  return isWhole && !shape.GetOwnPaths().IsEmpty();
}

JOV_Rect<double> JOV_CricutObjectShape::GetBounds() const {
  JOV_VektObjectShape shape;
  // One unit to the inch gives bounds in inches. The answer is ignored, because a damaged shape
  // still has the bounds of what is left.
  Draw(1, shape);
  return shape.GetOwnPaths().GetNodeBounds();
}

bool JOV_CricutObjectShape::ContainsPoint(Point point) const {
  const Box box = GetBounds();
  // The default box stands for nothing drawn and is refused first, or a point could seem to lie in
  // it.
  return box != Box() && box.Contains(Box(point.x, point.y, point.x, point.y));
}

bool JOV_CricutObjectShape::PointInOutline(Point point) const {
  JOV_VektObjectShape shape;
  Draw(kUnitsPerInch, shape);
  const JOV_VektPath* first = shape.GetOwnPaths().GetPath(0);
  // The point is scaled like the outline it is compared with. There is no first path when nothing
  // could be drawn.
  return first && first->ContainsPoint(point * kUnitsPerInch);
}

void JOV_CricutObjectShape::CollectOutsideArea(const Box& area,
                                               std::vector<const JOV_CricutObject*>& found) const {
  // The bounds are asked for last because they need the whole shape to be drawn.
  if (!m_bWeld && outlines.GetPointCount() >= 3 && !area.Contains(GetBounds()))
    found.push_back(this);
}

size_t JOV_CricutObjectShape::ConvertToVekt(JOV_VektObject& parent) const {
  // Blanks leave before Draw, which would answer false for them and make every space count as
  // damaged.
  if (IsBlank()) return 0;
  auto shape = std::make_unique<JOV_VektObjectShape>();
  const bool isWhole = Draw(kUnitsPerInch, *shape);
  shape->SetWeld(m_bWeld);
  // A shape that lost a part is still added and also counted, as 1.
  if (!shape->GetOwnPaths().IsEmpty()) parent.AddChild(std::move(shape));
  return !isWhole;
}

bool JOV_CricutObjectShape::ReadXml(const JOV_XmlNode& element) {
  element.GetAttribute("library", libname);
  element.GetAttribute("name", name);
  source = ReadOr(element, "src", std::string());
  ReadCommonAttributes(element);
  return true;
}

// The saved ratio comes from the outlines, while the size falls back to 1 x 1 and then takes what
// the element names. So an object without "w" and "h" is an inch square but still keeps its
// natural ratio for later.
void JOV_CricutObjectShape::ReadWithOutlines(const JOV_XmlNode& element) {
  for (const JOV_XmlNode child : element.GetChildren())
    if (child.GetName() == "outlines") outlines.ReadXml(child);
  TakeNaturalSize();
  SetSize({1, 1});  // of an element that names none
  // Named with its class on purpose: a virtual call would reach the ReadXml that called this
  // method and never end.
  JOV_CricutObjectShape::ReadXml(element);
}

void JOV_CricutObjectShape::WriteXml(JOV_XmlWriter& writer) const {
  (writer << "<shape").Attribute("library", libname).Attribute("name", name);
  WriteCommonAttributes(writer.Attribute("src", source.GetFileName()));
  writer << " >\n</shape>\n";
}

std::unique_ptr<JOV_CricutObject> JOV_CricutObjectShapeSvg::Clone(bool bWithAttributes) const {
  return Fill(std::make_unique<JOV_CricutObjectShapeSvg>(), bWithAttributes);
}

bool JOV_CricutObjectShapeSvg::ReadXml(const JOV_XmlNode& element) {
  ReadWithOutlines(element);
  return true;
}

void JOV_CricutObjectShapeSvg::WriteXml(JOV_XmlWriter& writer) const {
  WriteCommonAttributes((writer << "<shape_svg").Attribute("src", source.GetPathText()));
  outlines.WriteXml(writer << " >\n");
  writer << "</shape_svg>\n";
}

// Letters

void JOV_CricutFont::ReadXml(const JOV_XmlNode& element) {
  element.GetAttribute("name", name);
  element.GetAttribute("bold", bold);
  element.GetAttribute("italic", italic);
}

void JOV_CricutFont::WriteXml(JOV_XmlWriter& writer) const {
  writer << "<font";
  writer.Attribute("name", name).Attribute("bold", bold).Attribute("italic", italic);
  writer << " >\n</font>\n";
}

std::unique_ptr<JOV_CricutObject> JOV_CricutObjectGlyph::Clone(bool bWithAttributes) const {
  auto clone = std::make_unique<JOV_CricutObjectGlyph>();
  clone->character = character;
  clone->font = font;
  clone->metrics = metrics;
  // Fill works out the natural size from the advance width, so the metrics have to be copied
  // before it.
  return Fill(std::move(clone), bWithAttributes);
}

bool JOV_CricutObjectGlyph::ReadXml(const JOV_XmlNode& element) {
  element.GetAttribute("id", character);
  // Only a first value: a name in the element "font", read next, replaces it.
  element.GetAttribute("libname", font.name);
  font.ReadXml(element.GetChild("font"));
  for (const auto& [attribute, member] : kMetrics) element.GetAttribute(attribute, metrics.*member);
  // Comes after the metrics, because the natural size needs the advance width.
  ReadWithOutlines(element);
  return true;
}

void JOV_CricutObjectGlyph::WriteXml(JOV_XmlWriter& writer) const {
  WriteCommonAttributes((writer << "<glyph").Attribute("id", character));
  writer.Attribute("libname", font.name);
  for (const auto& [attribute, member] : kMetrics) writer.Attribute(attribute, metrics.*member);
  font.WriteXml(writer << " >\n");
  outlines.WriteXml(writer);
  writer << "</glyph>\n";
}

// The bounds are of the letter as drawn, but the points are printed as the outlines hold them,
// before flip, style and size. The names in kKinds are picked by the kind of each point, so their
// order has to follow its values.
void JOV_CricutObjectGlyph::Dump(std::FILE* file) const {
  constexpr const char* kKinds[] = {"LINE_POINT", "CURVE_POINT", "CURVE_CONTROL_POINT"};
  const Point origin = GetParent() ? GetParent()->GetPosition() : Point();
  // Takes off the row's position but not its turn. A left edge at 2 in a row at 1.5 is 0.5 inches,
  // printed as 28.
  const Box box = GetBounds().Moved(-origin.x, -origin.y);
  std::fprintf(file, "Dump Glyph: %c\nm_XMin = %f;\nm_XMax = %f;\nm_YMin = %f;\nm_YMax = %f;\n",
               character, box.left * kLegacyUnitsPerInch, box.right * kLegacyUnitsPerInch,
               box.top * kLegacyUnitsPerInch, box.bottom * kLegacyUnitsPerInch);
  std::fprintf(file, "Ascent: %f, Descent: %f, Leading: %f, Adv: %f\n", metrics.ascent,
               metrics.descent, metrics.leading, metrics.advance_width);
  for (const JOV_CricutOutlinePath& path : outlines.paths) {
    std::fputs("Contour\n", file);
    for (const auto& [position, kind] : path.points)
      std::fprintf(file, "path->push_back( new POINT_TYPE(%f, %f, POINT_TYPE::%s));\n", position.x,
                   position.y, kKinds[kind]);
  }
}

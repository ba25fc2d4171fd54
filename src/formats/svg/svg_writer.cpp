/*
 * Turns numbers, matrices and paths into SVG text and collects the document in an XML writer in
 * memory. The constructor writes the prologue and the root; after that Write adds whole elements,
 * while Open and Close nest others through a stack of names. Finish comes last, since it ends the
 * root as well. Two maps remember ids and counters, so that MakeId and MakeNumberedId don't give
 * the same id twice.
 */
#include "formats/svg/svg_writer.h"

#include "document/paths/path.h"
#include "formats/svg/svg_values.h"

namespace svgwriter {

Attribute::Attribute(const char* name, double value) : name(name), value(Number(value)) {}

std::string Number(double value) {
  // Infinity and NaN have no form in SVG, and tiny remainders, minus zero among them, become a
  // plain 0.
  if (!std::isfinite(value) || std::abs(value) < 1e-9) return "0";
  char digits[32];
  return {digits,
          std::to_chars(digits, std::end(digits), value, std::chars_format::general, 8).ptr};
}

std::string Transform(const Matrix3x3& m) {
  std::string text = "matrix(";
  // A comma follows each number, and the last one turns into the bracket: the identity gives
  // "matrix(1,0,0,1,0,0)".
  for (const double value : {m.m11, m.m12, m.m21, m.m22, m.m31, m.m32}) text += Number(value) + ',';
  text.back() = ')';
  return text;
}

void AppendPathData(std::string& data, const JOV_VektPath& path, double scale) {
  const auto add = [&](const char* command, std::initializer_list<const JOV_VektPoint*> nodes) {
    data += command;
    for (const JOV_VektPoint* node : nodes)
      for (const double value : {node->m_dX, node->m_dY}) (data += Number(value * scale)) += ' ';
  };
  bool isBegun = false;
  path.VisitSegments([&](const JOV_VektPath::Segment& segment) {
    // Only the first segment writes its start, so each later one must begin where the last ended.
    // With scale 2, a line from (1, 2) to (3, 4) gives "M 2 4 L 6 8 ".
    if (!std::exchange(isBegun, true)) add("M ", {segment.start});
    if (segment.IsCurve())
      add("C ", {segment.control1, segment.control2, segment.end});
    else
      add("L ", {segment.end});
  });
  if (isBegun && path.IsClosed()) data += 'z';
}

JOV_SvgWriter::JOV_SvgWriter(std::string_view comment,
                             std::initializer_list<Attribute> attributes) {
  m_xml.Open({.bWriteDeclaration = false});
  m_xml << "<?xml version=\"1.0\" encoding=\"UTF-8\" ?>\n";
  if (!comment.empty()) (m_xml << "<!-- ").WriteRaw(comment) << " -->\n";
  m_xml << "<!DOCTYPE svg PUBLIC \"-//W3C//DTD SVG 1.1//EN\" "
           "\"http://www.w3.org/Graphics/SVG/1.1/DTD/svg11.dtd\">\n<svg version=\"1.1\"";
  m_xml.Attribute("xmlns", kSvgNamespace).Attribute("xmlns:xlink", "http://www.w3.org/1999/xlink");
  WriteAttributes(attributes);
  m_xml << " xml:space=\"preserve\">\n";
}

void JOV_SvgWriter::WriteAttributes(std::initializer_list<Attribute> attributes) {
  for (const auto& [name, value] : attributes)
    if (!value.empty()) m_xml.Attribute(name, value);
}

void JOV_SvgWriter::Write(const char* name, std::initializer_list<Attribute> attributes,
                          std::string_view text) {
  m_xml << '<' << name;
  WriteAttributes(attributes);
  if (text.empty()) {
    m_xml << "/>\n";
    return;
  }
  (m_xml << '>').WriteText(text);
  m_xml << "</" << name << ">\n";
}

void JOV_SvgWriter::Open(const char* name, std::initializer_list<Attribute> attributes) {
  m_xml << '<' << name;
  WriteAttributes(attributes);
  m_xml << ">\n";
  // Keeps the pointer, not a copy: the name must live until its Close.
  m_vOpen.push_back(name);
}

void JOV_SvgWriter::Close() {
  m_xml << "</" << m_vOpen.back() << ">\n";
  m_vOpen.pop_back();
}

std::string JOV_SvgWriter::Finish() {
  while (!m_vOpen.empty()) Close();
  // The root is not on the stack, so it gets its end tag here.
  m_xml << "\n</svg>";
  return m_xml.GetText();
}

std::string JOV_SvgWriter::MakeId(std::string_view name) {
  const std::string wanted(name);
  std::string id = wanted;
  // A second "a" fails to enter the map, raises the number of "a" to 2 and tries "a_2"; if that is
  // taken as well, "a_3" follows.
  while (!id.empty() && !m_mapIds.emplace(id, 1).second)
    id = wanted + '_' + std::to_string(++m_mapIds[wanted]);
  return id;
}

std::string JOV_SvgWriter::MakeNumberedId(const std::string& stem) {
  // Goes through MakeId because a name may already have taken "grad1".
  return MakeId(stem + std::to_string(++m_mapStems[stem]));
}

}  // namespace svgwriter

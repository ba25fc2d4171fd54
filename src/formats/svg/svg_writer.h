#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "foundation/xml/xml_writer.h"
#include "geometry/matrix.h"

class JOV_VektPath;

namespace svgwriter {

/// Without a value it is not written.
struct Attribute {
  Attribute(const char* name, std::string value) : name(name), value(std::move(value)) {}
  Attribute(const char* name, double value);
  const char* name;
  std::string value;
};

/// Eight digits: a thousandth of a millimetre on a roll of ten metres.
std::string Number(double value);
std::string Transform(const Matrix3x3& matrix);
/// Adds a path to the "d" of an element.
void AppendPathData(std::string& data, const JOV_VektPath& path, double scale);

/// Writes an SVG document into memory, any element by its name and attributes. Everything is
/// escaped.
class JOV_SvgWriter {
 public:
  /// Writes the prologue and opens the root, which gets the attributes after SVG's own.
  JOV_SvgWriter(std::string_view comment, std::initializer_list<Attribute> attributes);

  /// An element with nothing, or with a text, in it.
  void Write(const char* name, std::initializer_list<Attribute> attributes,
             std::string_view text = {});
  /// An element that holds what is written up to its Close.
  void Open(const char* name, std::initializer_list<Attribute> attributes = {});
  void Close();
  /// Closes what is open and answers the document.
  std::string Finish();

  /// The name as an id that the file doesn't have yet; empty for no name.
  std::string MakeId(std::string_view name);
  /// "grad1", "grad2" and so on.
  std::string MakeNumberedId(const std::string& stem);

 private:
  void WriteAttributes(std::initializer_list<Attribute> attributes);

  JOV_XmlWriterMemory m_xml;
  std::vector<const char*> m_vOpen;
  std::unordered_map<std::string, int> m_mapIds;  // with the last number put behind them
  std::unordered_map<std::string, int> m_mapStems;
};

}  // namespace svgwriter

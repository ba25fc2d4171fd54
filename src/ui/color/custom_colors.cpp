/*
 * Holds the kept colours in one array for the whole program and reads and writes them as XML, one
 * element per colour, in array order. A written element names its model and stores the channels in
 * that model's terms.
 */
#include "ui/color/custom_colors.h"

#include "foundation/files/path.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"

namespace {

double ReadChannel(JOV_XmlNode element, const char* name) {
  double value = 0;
  element.GetAttribute(name, value);
  return value;
}

// The result stays white for another element or an unknown model. Magenta is "mg" because "m"
// already names the model.
JOV_Color ReadColor(JOV_XmlNode element) {
  JOV_Color color = JOV_Color::kWhite;
  if (element.GetName() != "c") return color;
  const std::string_view model = element.FindAttribute("m");
  const auto channel = [&](const char* name) { return ReadChannel(element, name); };
  if (model == "rgb") {
    color.SetRGB(channel("r"), channel("g"), channel("b"));
  } else if (model == "cmyk") {
    color.SetCMYK(channel("c"), channel("mg"), channel("y"), channel("k"));
  } else if (model == "hsv") {
    color.SetHSV(channel("h"), channel("s"), channel("v"));
  }
  return color;
}

void WriteColor(JOV_XmlWriter& writer, const JOV_Color& color) {
  writer << "<c";
  if (color.nColorMode == JOV_Color::kCmyk) {
    writer.Attribute("m", "cmyk")
        .Attribute("c", color.fCyan)
        .Attribute("mg", color.fMagenta)
        .Attribute("y", color.fYellow)
        .Attribute("k", color.fBlack);
  } else if (double h = 0, s = 0, v = 0;
             color.nColorMode == JOV_Color::kHsv && color.GetHSV(h, s, v)) {
    // Reached only if GetHSV succeeds; otherwise the colour is written as RGB.
    writer.Attribute("m", "hsv").Attribute("h", h).Attribute("s", s).Attribute("v", v);
  } else {
    writer.Attribute("m", "rgb")
        .Attribute("r", color.fRed)
        .Attribute("g", color.fGreen)
        .Attribute("b", color.fBlue);
  }
  writer << "/>";
}

}  // namespace

std::array<JOV_Color, 16>& GetCustomColors() {
  static std::array<JOV_Color, 16> colors;
  return colors;
}

bool LoadCustomColors(const JOV_Path& path) {
  auto& colors = GetCustomColors();
  // Filled first, so a file that can't be opened or has fewer entries leaves white in the rest.
  colors.fill(JOV_Color::kWhite);
  JOV_XmlReader reader;
  if (!reader.OpenOwn(path)) return false;
  auto entry = colors.begin();
  for (JOV_XmlNode element : reader.GetRootNode().GetChild("custom").GetChildren()) {
    // Of 20 entries the first 16 are kept. One that isn't understood still takes its place, so
    // later colours don't move up.
    if (entry == colors.end()) break;
    *entry++ = ReadColor(element);
  }
  return true;
}

bool SaveCustomColors(const JOV_Path& path) {
  JOV_XmlWriter writer;
  if (!writer.Open(path)) return false;
  writer << "<custom>";
  // White ones are written too, which keeps the others at their indexes.
  for (const JOV_Color& color : GetCustomColors()) WriteColor(writer, color);
  writer << "</custom>";
  return writer.Close();
}

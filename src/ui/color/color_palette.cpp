/*
 * Reads palettes of named colours from XML files into one list that the program shares. LoadFolder
 * picks the files, Load walks through the palette elements of one file, and ReadXml turns a single
 * element into a colour. The lookups return pointers into the list's vector, so these must not be
 * kept across another LoadFolder or a Clear.
 */
#include "ui/color/color_palette.h"

#include <algorithm>

#include "foundation/files/path_list.h"
#include "foundation/xml/xml_reader.h"

namespace {

/// A whole number from 0 to `most`, as a share of that.
double ReadChannel(JOV_XmlNode element, const char* name, int most) {
  int value = 0;
  element.GetAttribute(name, value);
  // Numbers out of range are clamped first: for a `most` of 255, both 255 and 300 give 1, and -5
  // gives 0.
  return double(std::clamp(value, 0, most)) / most;
}

}  // namespace

void JOV_ColorPickerPaletteColor::ReadXml(JOV_XmlNode element) {
  element.GetAttribute("n", name);
  const std::string_view model = element.FindAttribute("m");
  const auto byte = [&](const char* channel) { return ReadChannel(element, channel, 255); };
  const auto percent = [&](const char* ink) { return ReadChannel(element, ink, 100); };
  if (model == "rgb") {
    color.SetRGB(byte("r"), byte("g"), byte("b"));
  } else if (model == "gray") {
    color.SetRGB(byte("g"), byte("g"), byte("g"));
  } else if (model == "cmyk") {
    color.SetColorMode(JOV_Color::kCmyk);
    // Magenta is "mg" because "m" already names the model.
    color.SetCMYK(percent("c"), percent("mg"), percent("y"), percent("k"));
  }
}

bool JOV_ColorPickerPalette::Load(const JOV_Path& file) {
  JOV_XmlReader reader;
  if (!reader.Open(file)) return false;
  for (JOV_XmlNode palette : reader.GetRootNode().GetChildren()) {
    if (palette.GetName() != "palette") continue;
    // Several palette elements in a file become one palette: their colours are joined in order.
    palette.GetAttribute("name", name);
    for (JOV_XmlNode color : palette.GetChildren())
      if (color.GetName() == "c") colors.emplace_back().ReadXml(color);
  }
  return true;
}

JOV_ColorPickerPaletteList& JOV_ColorPickerPaletteList::Get() {
  static JOV_ColorPickerPaletteList list;
  return list;
}

void JOV_ColorPickerPaletteList::LoadFolder(const JOV_Path& folder) {
  JOV_PathList files;
  folder.GetChildPaths(files);
  for (const JOV_Path& file : files) {
    if (StringCompareNoCase(file.GetExtension(), "pal") != 0) continue;
    JOV_ColorPickerPalette palette;
    if (palette.Load(file)) m_Palettes.push_back(std::move(palette));
  }
}

const JOV_ColorPickerPalette* JOV_ColorPickerPaletteList::GetPalette(long index) const {
  return index >= 0 && index < GetCount() ? &m_Palettes[size_t(index)] : nullptr;
}

const JOV_ColorPickerPalette* JOV_ColorPickerPaletteList::GetDefaultPalette() const {
  // Searching from the end lets a palette loaded later take precedence over an earlier one of that
  // name.
  const auto found = std::find_if(m_Palettes.rbegin(), m_Palettes.rend(),
                                  [](const auto& palette) { return palette.name == "Standard"; });
  return found == m_Palettes.rend() ? nullptr : &*found;
}

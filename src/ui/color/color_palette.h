#pragma once

#include <vector>

#include "foundation/color.h"
#include "foundation/files/path.h"
#include "foundation/string.h"

class JOV_XmlNode;

struct JOV_ColorPickerPaletteColor {
  JOV_String name;
  JOV_Color color;

  /// Reads an element like <c m="rgb" r="255" g="128" b="0" n="Orange"/>. The model is "rgb" or
  /// "gray", whose channels reach 255, or "cmyk" with the inks c, mg, y and k in percent. What
  /// follows no such model is black.
  void ReadXml(JOV_XmlNode element);
};

/// A set of named colours from a file with the extension "pal":
///
///     <xml><palette name="Felt"><c m="rgb" r="255" g="255" b="255" n="White"/></palette></xml>
struct JOV_ColorPickerPalette {
  JOV_String name;
  std::vector<JOV_ColorPickerPaletteColor> colors;

  /// False when the file is no XML document.
  bool Load(const JOV_Path& file);
};

/// The palettes that every colour picker offers, in the order in which they were loaded. They are
/// loaded when the program starts and stay as they are while a picker is open.
class JOV_ColorPickerPaletteList {
 public:
  static JOV_ColorPickerPaletteList& Get();

  /// Adds the palettes of a folder; files that can't be read are skipped.
  void LoadFolder(const JOV_Path& folder);
  void Clear() { m_Palettes.clear(); }

  long GetCount() const { return long(m_Palettes.size()); }
  /// Null when there is no such palette.
  const JOV_ColorPickerPalette* GetPalette(long index) const;
  /// The one named "Standard"; the last of several, null when there is none.
  const JOV_ColorPickerPalette* GetDefaultPalette() const;

 private:
  std::vector<JOV_ColorPickerPalette> m_Palettes;
};

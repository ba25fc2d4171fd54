#pragma once

#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// The fonts of the machine that have outlines. Any thread may ask.
namespace installed_fonts {

struct Font {
  std::string name;  // the full one: "Liberation Sans", "Liberation Sans Bold"
  std::string family;
  std::string file;
  int index = 0;  // in a collection; above the lower 16 bits the style of a variable font
  int weight = 0;
  int width = 0;
  bool italic = false;
  std::vector<std::string> otherNames;  // for PostScript and in other languages

  bool IsBold() const;  // or heavier
};

/// In no order. They are looked for when first asked for, and again after Rescan.
std::shared_ptr<const std::vector<Font>> GetAll();
void Rescan();

/// By a full, PostScript or family name.
std::optional<Font> Find(std::string_view name);
/// What comes closest to a font that isn't there; nothing on a machine without fonts.
std::optional<Font> FindSubstitute(std::string_view name);
/// The font's relative that is bold or italic, or isn't; the font itself where its family has none.
Font FindRelative(const Font& font, bool bold, bool italic);

}  // namespace installed_fonts

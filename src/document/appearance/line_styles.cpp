/*
 * Keeps the list of dash patterns, with the fixed ones first, and stores the custom ones as XML.
 * The flag m_bCustom decides what happens to a style: only flagged ones are saved or can be
 * replaced. Load appends without clearing or comparing, so a reload needs ResetDefaults first.
 */
#include "document/appearance/line_styles.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "foundation/files/in_folder.h"
#include "foundation/files/path.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"

namespace {

JOV_Path GetFile(const JOV_Path& folder) { return InFolder(folder, "custom_strokes.xml"); }

JOV_VektStrokeDash MakeStyle(const std::array<double, 10>& lengths, bool custom) {
  JOV_VektStrokeDash style;
  style.Set(lengths);
  style.m_bCustom = custom;
  return style;
}

std::string GetLengthName(size_t index) { return "p" + std::to_string(index); }

}  // namespace

JOV_VektLineStyleSet& GetLineStyles() {
  static JOV_VektLineStyleSet styles;
  return styles;
}

void JOV_VektLineStyleSet::ResetDefaults() {
  m_vStyles.clear();
  // The lengths not given here are zero, so the first pair makes the solid line.
  for (const auto& [dash, gap] : {std::pair{0, 0}, {6, 6}, {6, 3}, {5, 2}, {4, 4}, {2, 2}})
    m_vStyles.push_back(MakeStyle({double(dash), double(gap)}, false));
}

int JOV_VektLineStyleSet::FindStyle(const JOV_VektStrokeDash& style) const {
  // Each candidate is a copy, so changing its flag leaves the list alone. With the flags made
  // equal, only the rest decides: a custom dash of 6 and 3 finds the default at index 2.
  const auto found = std::ranges::find_if(m_vStyles, [&](JOV_VektStrokeDash other) {
    other.m_bCustom = style.m_bCustom;
    return other.Equals(style);
  });
  return found == m_vStyles.end() ? -1 : int(found - m_vStyles.begin());
}

int JOV_VektLineStyleSet::FindOrAddStyle(const JOV_VektStrokeDash& style) {
  const int found = FindStyle(style);
  if (found >= 0) return found;
  m_vStyles.push_back(style);
  m_vStyles.back().m_bCustom = true;
  return int(m_vStyles.size()) - 1;
}

bool JOV_VektLineStyleSet::ReplaceStyle(int index, const JOV_VektStrokeDash& style) {
  // A negative index becomes a huge size_t, so the one comparison rejects it too.
  if (size_t(index) >= m_vStyles.size() || !m_vStyles[size_t(index)].m_bCustom) return false;
  m_vStyles[size_t(index)] = MakeStyle(style.m_fLengths, true);
  return true;
}

bool JOV_VektLineStyleSet::Load(const JOV_Path& folder) {
  JOV_XmlReader reader;
  if (!reader.OpenOwn(GetFile(folder))) return false;
  for (const JOV_XmlNode element : reader.GetRootNode().GetChildren()) {
    if (element.GetName() != "custom_stroke") continue;
    std::array<double, 10> lengths{};
    for (size_t i = 0; i < lengths.size(); ++i) element.GetAttribute(GetLengthName(i), lengths[i]);
    const auto isLength = [](double length) { return std::isfinite(length) && length >= 0; };
    // One negative or non-finite length drops the whole style, while the others are still read.
    if (std::ranges::all_of(lengths, isLength)) m_vStyles.push_back(MakeStyle(lengths, true));
  }
  return true;
}

bool JOV_VektLineStyleSet::Save(const JOV_Path& folder) const {
  JOV_XmlWriter writer;
  if (!writer.Open(GetFile(folder))) return false;
  for (const JOV_VektStrokeDash& style : m_vStyles) {
    if (!style.m_bCustom) continue;
    writer << "<custom_stroke";
    // Load doesn't use this count; it rebuilds the style from p0 to p9.
    writer.Attribute("sz", style.m_nCount);
    for (size_t i = 0; i < style.m_fLengths.size(); ++i)
      writer.Attribute(GetLengthName(i).c_str(), style.m_fLengths[i]);
    writer << " />\n";
  }
  return writer.Close();
}

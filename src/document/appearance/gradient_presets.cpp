/*
 * Reads and writes gradients as small XML files and keeps the list that they are chosen from. The
 * list starts with two presets that have no file; LoadGradientPresets appends what it can read
 * from a folder, and AddGradientPreset appends a preset once its file is written. Each preset
 * remembers its file, which RemoveGradientPreset deletes before it drops the entry.
 */
#include "document/appearance/gradient_presets.h"

#include <algorithm>
#include <cmath>

#include "foundation/files/in_folder.h"
#include "foundation/files/path_list.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"

namespace {

constexpr size_t kMaxStops = 1000;

float ReadShare(const JOV_XmlNode& stop, const char* name, double value) {
  stop.GetAttribute(name, value);
  return std::isfinite(value) ? float(std::clamp(value, 0.0, 1.0)) : 0;
}

void ReadGradient(const JOV_XmlNode& element, GradientPreset& preset) {
  element.GetAttribute("name", preset.name);
  JOV_String type;
  element.GetAttribute("type", type);
  if (type.EqualsText("linear", false)) preset.gradient.SetKind(JOV_VektGradient::kLinear);
  if (type.EqualsText("radial", false)) preset.gradient.SetKind(JOV_VektGradient::kRadial);
  for (const JOV_XmlNode stop : element.GetChildren()) {
    if (stop.GetName() != "stop" || preset.gradient.GetStops().size() >= kMaxStops) continue;
    JOV_String color;
    stop.GetAttribute("color", color);
    // Only the low 24 bits of the colour are used; opacity has its own attribute.
    preset.gradient.AddStop({ReadShare(stop, "offset", 0),
                             JOV_Color(uint32_t(color.ToULong() & 0xFFFFFF)),
                             ReadShare(stop, "opacity", 1)});
  }
}

}  // namespace

bool GradientPreset::ReadFile(const JOV_Path& path) {
  JOV_XmlReader reader;
  if (!reader.Open(path)) return false;
  GradientPreset read{path.GetFileName(JOV_Path::kWithoutExtension), {}, builtIn, path};
  // A new gradient already has stops. Without clearing them the file's stops would be added to
  // those, and the test for an empty result below would never fail.
  read.gradient.ClearStops();
  // Several gradient elements in one file all add their stops to the same preset.
  for (const JOV_XmlNode element : reader.GetRootNode().GetChildren())
    if (element.GetName() == "gradient") ReadGradient(element, read);
  if (read.gradient.GetStops().empty()) return false;
  *this = std::move(read);
  return true;
}

bool GradientPreset::WriteFile(const JOV_Path& path) {
  JOV_XmlWriter writer;
  if (!writer.Open(path)) return false;
  const bool radial = gradient.GetKind() == JOV_VektGradient::kRadial;
  writer << "<gradient";
  writer.Attribute("name", name).Attribute("type", radial ? "radial" : "linear") << " >\n";
  for (const JOV_VektGradient::GRADIENT_RECORD& stop : gradient.GetStops()) {
    writer << "<stop";
    writer.Attribute("offset", stop.fOffset).Attribute("color", stop.color.GetPacked());
    writer.Attribute("opacity", stop.fOpacity) << " />\n";
  }
  writer << "</gradient>\n";
  // The path is remembered only after the file was closed without error, so a failed write leaves
  // the former one.
  if (!writer.Close()) return false;
  file = path;
  return true;
}

GRADIENT_PRESET_SET::GRADIENT_PRESET_SET()
    : m_vPresets{{"BW Linear", {}, true, {}}, {"BW Radial", {}, true, {}}} {
  m_vPresets[1].gradient.SetKind(JOV_VektGradient::kRadial);
}

bool GRADIENT_PRESET_SET::IsGradientPresetNameFree(const JOV_String& name) const {
  return std::ranges::none_of(m_vPresets, [&name](const GradientPreset& preset) {
    return !preset.builtIn && preset.name.Equals(name, false);
  });
}

void GRADIENT_PRESET_SET::LoadGradientPresets(const JOV_Path& folder, bool builtIn) {
  JOV_PathList files;
  folder.GetChildPaths(files);
  for (const JOV_Path& file : files) {
    // The flag is set before reading because ReadFile carries it over into the result.
    GradientPreset preset{{}, {}, builtIn, {}};
    if (StringCompareNoCase(file.GetExtension(), "grad") == 0 && preset.ReadFile(file))
      m_vPresets.push_back(std::move(preset));
  }
}

bool GRADIENT_PRESET_SET::AddGradientPreset(const JOV_String& name,
                                            const JOV_VektGradient& gradient,
                                            const JOV_Path& folder) {
  GradientPreset preset{name, gradient, false, {}};
  if (!preset.WriteFile(MakeUnusedFilePath(folder, name, "grad"))) return false;
  m_vPresets.push_back(std::move(preset));
  return true;
}

bool GRADIENT_PRESET_SET::RemoveGradientPreset(size_t index) {
  // The order matters: the file is deleted only after the index and the built-in flag have been
  // checked, and the entry goes only after its file.
  if (index >= m_vPresets.size() || m_vPresets[index].builtIn ||
      !m_vPresets[index].file.DeleteFile())
    return false;
  m_vPresets.erase(m_vPresets.begin() + long(index));
  return true;
}

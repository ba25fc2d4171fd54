/*
 * Turns a catalogue row into a cutter with separate settings for each model, and converts between
 * what the user sees and what the machine takes. Slider positions become steps, and page points
 * pass through PageToMachine and then OrientPoint. These conversions read the chosen model's
 * settings and profile, so a number can mean something else once another model is selected. Load
 * has to come before Save, and it fills presets, old preferences and the settings file in that
 * order.
 */
#include "cutting/models/cutter.h"

#include "foundation/files/in_folder.h"
#include "foundation/settings.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "geometry/units.h"

namespace {

using Levels = std::span<const SimpleLevel>;

// Levels count from 1, and the first whose upTo reaches the step wins, so the table has to ascend.
// With upTo values of 10, 20 and 30, a step of 15 gives level 2, and 99 gives level 3 because the
// last one takes whatever is left.
int64_t ToLevel(Levels levels, int64_t step) {
  if (levels.empty()) return step;
  int64_t level = 1;
  while (level < std::ssize(levels) && step > levels[level - 1].upTo) ++level;
  return level;
}

// A position outside the table falls back to the first level. This doesn't exactly undo ToLevel:
// all steps of a level come back as that level's one step.
int64_t ToStep(Levels levels, int64_t level) {
  if (levels.empty()) return level;
  return levels[level >= 1 && level <= std::ssize(levels) ? level - 1 : 0].step;
}

JOV_VektCutter::Range GetRange(const ValueScale& scale, Levels levels) {
  if (levels.empty()) return {scale.min, scale.max};
  return {1, std::ssize(levels)};
}

JOV_String Format(const ValueScale& scale, Levels levels, int64_t position) {
  return levels.empty() ? scale.Format(position) : JOV_String(std::to_string(position));
}

}  // namespace

JOV_VektCutter::JOV_VektCutter(const BrandRow& row)
    : m_sIdentifier(row.identifier),
      m_sKey(row.key),
      m_sName(row.name ? row.name : row.key),
      m_sLegacyPrefix(row.legacyPrefix),
      m_nTypeId(row.typeId),
      m_nProjectId(row.projectId),
      m_Mat(row.mat),
      m_bOffered(row.offered),
      m_nModel(row.firstModel),
      m_nSavedModel(row.firstModel) {
  m_vModels.reserve(row.models.size());
  for (const ModelRow& model : row.models) {
    // Each model changes its own copy, so its differences don't reach the models after it.
    Profile profile = row.profile;
    if (model.differs) model.differs(profile);
    // Another computer passes a job on to whatever takes one.
    if (!(profile.capabilities2 & CAP2_NO_CUT)) profile.transports |= VIA_LOCAL_NETWORK;
    const char* settingsName = model.settingsName ? model.settingsName : model.name;
    const char* stem = model.presetStem ? model.presetStem : settingsName;
    // The count is read before the model is added, so one without a driver number gets its
    // position, with unlisted models counted: the third gets 2.
    m_vModels.push_back({model.name,
                         model.driverModel.value_or(GetModelCount()),
                         model.listed,
                         {std::move(profile), settingsName, stem}});
  }
}

std::vector<JOV_String> JOV_VektCutter::GetModelNames() const {
  std::vector<JOV_String> names;
  for (const Model& model : m_vModels)
    if (model.listed) names.push_back(model.name);
  return names;
}

bool JOV_VektCutter::SetModelIndex(int index) {
  if (index < 0 || index >= GetModelCount()) return false;
  m_nModel = index;
  return true;
}

bool JOV_VektCutter::SelectModelByName(const JOV_String& name) {
  const auto found = std::ranges::find_if(m_vModels, [&](const Model& model) {
    return model.listed && (model.name == name || model.settings.GetName() == name);
  });
  // When nothing matches, the distance equals the number of models, which SetModelIndex refuses,
  // so the choice stays as it was.
  return SetModelIndex(int(found - m_vModels.begin()));
}

JOV_VektCutterSettings* JOV_VektCutter::FindSettingsByName(const JOV_String& settingsName) {
  for (Model& model : m_vModels)
    if (model.settings.GetName() == settingsName) return &model.settings;
  return nullptr;
}

Levels JOV_VektCutter::GetSpeedLevels() const {
  return GetSettings().m_bUseSimpleSpeedForce ? GetProfile().speed.levels : Levels{};
}

// The table depends on the current preset of the current tool. After a change of either, the same
// slider position may stand for another force, so keep steps rather than positions.
Levels JOV_VektCutter::GetForceLevels() const {
  const JOV_VektCutterSettings& settings = GetSettings();
  if (!settings.m_bUseSimpleSpeedForce) return {};
  const ValueScale& force = GetProfile().force;
  const ToolKind kind = settings.GetMaterialPresets(settings.GetCurrentTool()).GetCurrent().m_nKind;
  return kind == kDrawTool && !force.drawLevels.empty() ? force.drawLevels : force.levels;
}

JOV_VektCutter::Range JOV_VektCutter::GetSpeedRange() const {
  return GetRange(GetProfile().speed, GetSpeedLevels());
}
JOV_VektCutter::Range JOV_VektCutter::GetForceRange() const {
  return GetRange(GetProfile().force, GetForceLevels());
}
JOV_String JOV_VektCutter::FormatSpeed(int64_t position) const {
  return Format(GetProfile().speed, GetSpeedLevels(), position);
}
JOV_String JOV_VektCutter::FormatForce(int64_t position) const {
  return Format(GetProfile().force, GetForceLevels(), position);
}
// The profile's scale counts in steps, so a slider position is turned into a step first.
// SpeedFromMmPerSec goes the same way backwards, and the force pair works alike.
int64_t JOV_VektCutter::SpeedToMmPerSec(int64_t position) const {
  return GetProfile().speed.ToValue(SliderToSpeed(position));
}
int64_t JOV_VektCutter::SpeedFromMmPerSec(int64_t value) const {
  return SpeedToSlider(GetProfile().speed.FromValue(value));
}
int64_t JOV_VektCutter::ForceToGrams(int64_t position) const {
  return GetProfile().force.ToValue(SliderToForce(position));
}
int64_t JOV_VektCutter::ForceFromGrams(int64_t value) const {
  return ForceToSlider(GetProfile().force.FromValue(value));
}
int64_t JOV_VektCutter::SpeedToSlider(int64_t step) const {
  // A speed that the machine doesn't have becomes the slowest, which spoils nothing.
  const Levels levels = GetSpeedLevels();
  return !levels.empty() && step > GetProfile().speed.max ? 1 : ToLevel(levels, step);
}
int64_t JOV_VektCutter::SliderToSpeed(int64_t position) const {
  return ToStep(GetSpeedLevels(), position);
}
// Unlike a speed, a force beyond the table ends at the last level, not the first.
int64_t JOV_VektCutter::ForceToSlider(int64_t step) const {
  return ToLevel(GetForceLevels(), step);
}
int64_t JOV_VektCutter::SliderToForce(int64_t position) const {
  return ToStep(GetForceLevels(), position);
}

double JOV_VektCutter::PixelsToDeviceX(double x) const {
  const double forwards = GetProfile().orientation == Orientation::kEcraft ? -x : x;
  return forwards / kDocumentUnitsPerInch * double(GetSettings().m_nUnitsPerInchX);
}
double JOV_VektCutter::PixelsToDeviceY(double y) const {
  return y / kDocumentUnitsPerInch * double(GetSettings().m_nUnitsPerInchY);
}
// Dividing by what one inch yields in PixelsToDeviceX brings in the same resolution and sign, so
// the two stay inverse even where X is mirrored. The units per inch must not be 0.
double JOV_VektCutter::DeviceToPixelsX(double x) const {
  return x / PixelsToDeviceX(kDocumentUnitsPerInch) * kDocumentUnitsPerInch;
}
double JOV_VektCutter::DeviceToPixelsY(double y) const {
  return y / PixelsToDeviceY(kDocumentUnitsPerInch) * kDocumentUnitsPerInch;
}

JOV_Point<double> JOV_VektCutter::PageToMachine(JOV_Point<double> point,
                                                const MarkCorrection& correction) const {
  // The correction works in inches, so the point is scaled down for it and back up afterwards.
  if (!correction.IsAtRest())
    point = correction.Map(point * (1 / kDocumentUnitsPerInch)) * kDocumentUnitsPerInch;
  return {PixelsToDeviceX(point.x), PixelsToDeviceY(point.y)};
}

// In a frame from GetJobFrame, rotated equals the profile's flag just when the mat is shown
// horizontally, whatever that flag is. Other frames have to keep to this rule.
JOV_Point<double> JOV_VektCutter::OrientPoint(JOV_Point<double> point,
                                              const JobFrame& frame) const {
  JOV_Point<double> steps = GetSettings().GetUnitsPerInch();
  // Each axis of the machine keeps its own steps. X and Y are named as on a vertical mat.
  if (frame.rotated == GetProfile().rotatesHorizontalMat) {
    // The point was scaled with the steps of the other axis. With 1000 steps per inch in X and 500
    // in Y, (2000, 500) is 2 by 1 inches; it becomes (1000, 1000), which is still 2 by 1 inches
    // once the steps are swapped.
    point = {point.x * (steps.y / steps.x), point.y * (steps.x / steps.y)};
    std::swap(steps.x, steps.y);
  }
  return ::OrientPoint(GetProfile().orientation, point, frame, steps);
}

void JOV_VektCutter::Load(const CutterFolders& folders) {
  // The flag is set before anything is read, so a later call does nothing even if files were
  // missing the first time.
  if (std::exchange(m_bLoaded, true)) return;
  // The tools in the settings file name their presets, so those come first.
  for (Model& model : m_vModels) model.settings.LoadPresets(folders.presets);
  // Old preferences belong to the first model alone. They are read before the settings file, so
  // what that file holds is applied last.
  if (!m_sLegacyPrefix.IsEmpty())
    m_vModels[0].settings.LoadLegacyPreferences(JOV_Settings(), m_sLegacyPrefix.GetString());
  LoadCutterPrefs(folders.prefs);
}

bool JOV_VektCutter::Save(const CutterFolders& folders) {
  // An unloaded cutter still has its defaults, which would replace the user's files.
  if (!m_bLoaded) return true;
  bool saved = SaveCutterPrefs(folders.prefs);
  // The call stands on the right of &=, which doesn't short-circuit, so the remaining presets are
  // written even after one has failed.
  for (Model& model : m_vModels) saved &= model.settings.SavePresets(folders.presets);
  if (!m_sLegacyPrefix.IsEmpty()) {
    JOV_Settings store;
    m_vModels[0].settings.SaveLegacyPreferences(store, m_sLegacyPrefix.GetString());
  }
  return saved;
}

JOV_String JOV_VektCutter::GetSettingsFile() const {
  std::string name = m_sKey.Std() + ".dat";
  // A slash in the key would otherwise point into a subfolder: "A/B" becomes "A-B.dat".
  std::ranges::replace(name, '/', '-');
  return name;
}

// The first element with this cutter's identifier is used and the rest are ignored. An unknown
// model name keeps the current choice, and settings of unknown models are skipped. False means
// that the file couldn't be opened or has no such element.
bool JOV_VektCutter::LoadCutterPrefs(const JOV_Path& folder) {
  JOV_XmlReader reader;
  if (!reader.OpenOwn(InFolder(folder, GetSettingsFile()))) return false;
  for (const JOV_XmlNode prefs : reader.GetRootNode().GetChildren()) {
    if (prefs.GetName() != "cutter_prefs" || prefs.FindAttribute("c") != m_sIdentifier.Std())
      continue;
    SelectModelByName(prefs.FindAttribute("m"));
    for (const JOV_XmlNode model : prefs.GetChildren()) {
      JOV_VektCutterSettings* settings = FindSettingsByName(model.FindAttribute("n"));
      if (settings && model.GetName() == "model") settings->ReadXml(model);
    }
    return true;
  }
  return false;
}

bool JOV_VektCutter::SaveCutterPrefs(const JOV_Path& folder) const {
  JOV_XmlWriter writer;
  if (!writer.Open(InFolder(folder, GetSettingsFile()))) return false;
  writer << "<cutter_prefs";
  writer.Attribute("c", m_sIdentifier).Attribute("m", GetModelName()) << ">\n";
  // Settings of all models are written, not just those of the chosen one, so switching models
  // loses nothing.
  for (const Model& model : m_vModels) model.settings.WriteXml(writer);
  writer << "</cutter_prefs>";
  return writer.Close();
}

void JOV_VektCutter::WriteProjectCutterXml(JOV_XmlWriter& writer) const {
  writer << "<cutter";
  writer.Attribute("company", m_sIdentifier).Attribute("model", GetModelName());
  writer << " >\n</cutter>\n";
}

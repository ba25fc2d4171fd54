#pragma once

#include <vector>

#include "cutting/settings/cutter_settings.h"
#include "cutting/settings/profile.h"
#include "foundation/files/path.h"

/// Where cutters keep their files.
struct CutterFolders {
  JOV_Path prefs;
  JOV_Path presets;
};

/// What drivers know of a machine from one job to the next, while the program runs.
struct MachineState {
  bool bMatLoaded = false;
  bool bPointerLeftOn = false;  // by one that keeps it so; the head stands aside by its offset
  JOV_Point<int64_t> matSize;   // of the one that is loaded
  std::optional<JOV_Point<int64_t>> bladeOrigin, pointerOrigin;
};

/// One entry of the catalogue: a brand or a line of machines, with the settings of each of its
/// models, one of which is chosen. The user's cutters are these same objects.
///
/// A new one has all defaults and has read no file. A copy is good for a worker, as the settings'
/// is.
class JOV_VektCutter {
 public:
  explicit JOV_VektCutter(const BrandRow& row);

  const JOV_String& GetIdentifier() const { return m_sIdentifier; }
  const JOV_String& GetCompanyKey() const { return m_sKey; }
  /// As it is shown.
  const JOV_String& GetCompanyName() const { return m_sName; }
  int GetTypeId() const { return m_nTypeId; }
  int GetProjectCutterId() const { return m_nProjectId; }
  const MatFace& GetMat() const { return m_Mat; }
  bool IsOffered() const { return m_bOffered; }

  // The models.

  /// Of those that are listed.
  std::vector<JOV_String> GetModelNames() const;
  int GetModelCount() const { return int(m_vModels.size()); }
  /// The position among all models, always a valid one.
  int GetModelIndex() const { return m_nModel; }
  /// Both are false, changing nothing, for an unknown model. The name is the one shown or the one
  /// in the settings file.
  bool SetModelIndex(int index);
  bool SelectModelByName(const JOV_String& name);
  const JOV_String& GetModelName() const { return m_vModels[m_nModel].name; }
  /// The number by which a driver tells its machines apart.
  int GetDriverModel() const { return m_vModels[m_nModel].driverModel; }
  /// Around a job that chooses a model of its own.
  void SaveModelIndex() { m_nSavedModel = m_nModel; }
  void RestoreModelIndex() { m_nModel = m_nSavedModel; }

  JOV_VektCutterSettings& GetSettings() { return m_vModels[m_nModel].settings; }
  const JOV_VektCutterSettings& GetSettings() const { return m_vModels[m_nModel].settings; }
  JOV_VektCutterSettings* FindSettingsByName(const JOV_String& settingsName);
  const Profile& GetProfile() const { return GetSettings().GetProfile(); }
  JOV_VektRegMarks* GetRegMarks() { return GetSettings().GetRegMarks(); }
  /// Shared with all copies; it belongs to the driver that is at work.
  MachineState& GetMachineState() const { return *m_pMachineState; }
  int GetOriginConvention() const { return GetProfile().originConvention; }
  int GetOriginConventionAlt() const {
    return GetProfile().secondOriginConvention.value_or(GetOriginConvention());
  }

  // Speed and force. Tools and presets hold the machine's steps. In the simple mode of the
  // settings a slider has a few levels instead, and all but the last four of these speak of those.

  struct Range {
    int64_t min;
    int64_t max;
  };
  Range GetSpeedRange() const;
  Range GetForceRange() const;
  JOV_String FormatSpeed(int64_t position) const;
  JOV_String FormatForce(int64_t position) const;
  /// The way back always ends within the range.
  int64_t SpeedToMmPerSec(int64_t position) const;
  int64_t SpeedFromMmPerSec(int64_t value) const;
  int64_t ForceToGrams(int64_t position) const;
  int64_t ForceFromGrams(int64_t value) const;
  int64_t SpeedToSlider(int64_t step) const;
  int64_t SliderToSpeed(int64_t position) const;
  int64_t ForceToSlider(int64_t step) const;
  int64_t SliderToForce(int64_t position) const;

  // From the page to the machine: PageToMachine, then OrientPoint.

  /// Between document units and machine units.
  double PixelsToDeviceX(double x) const;
  double PixelsToDeviceY(double y) const;
  double DeviceToPixelsX(double x) const;
  double DeviceToPixelsY(double y) const;
  JOV_Point<double> PageToMachine(JOV_Point<double> point,
                                  const MarkCorrection& correction = {}) const;
  /// For a mat of this size in inches, which is shown turned or not.
  JobFrame GetJobFrame(double matWidth, double matHeight, bool vertical) const {
    return {matWidth, matHeight, vertical != GetProfile().rotatesHorizontalMat};
  }
  JOV_Point<double> OrientPoint(JOV_Point<double> point, const JobFrame& frame) const;

  // The files.

  /// Reads the user's presets and the settings of all models, once. A cutter is loaded before it
  /// enters the user's list or serves a peer's job.
  void Load(const CutterFolders& folders);
  bool IsLoaded() const { return m_bLoaded; }
  /// False when something could not be written; the old file is then still there. A cutter that
  /// wasn't loaded writes nothing.
  bool Save(const CutterFolders& folders);
  JOV_String GetSettingsFile() const;
  /// The element "cutter" of a project.
  void WriteProjectCutterXml(JOV_XmlWriter& writer) const;

 private:
  struct Model {
    JOV_String name;
    int driverModel;
    bool listed;
    JOV_VektCutterSettings settings;
  };

  bool LoadCutterPrefs(const JOV_Path& folder);
  bool SaveCutterPrefs(const JOV_Path& folder) const;
  /// Empty where the slider shows the steps themselves.
  std::span<const SimpleLevel> GetSpeedLevels() const;
  std::span<const SimpleLevel> GetForceLevels() const;

  JOV_String m_sIdentifier;
  JOV_String m_sKey;
  JOV_String m_sName;
  JOV_String m_sLegacyPrefix;
  int m_nTypeId;
  int m_nProjectId;
  MatFace m_Mat;
  bool m_bOffered;
  bool m_bLoaded = false;
  std::vector<Model> m_vModels;
  int m_nModel;
  int m_nSavedModel;
  std::shared_ptr<MachineState> m_pMachineState = std::make_shared<MachineState>();
};

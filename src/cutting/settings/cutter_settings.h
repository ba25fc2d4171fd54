#pragma once

#include <array>
#include <memory>
#include <optional>
#include <vector>

#include "cutting/printcut/reg_marks.h"
#include "cutting/settings/blade_preset_list.h"
#include "cutting/settings/material_preset_list.h"
#include "cutting/settings/profile.h"
#include "cutting/settings/tool_data.h"

/// A tool holder of the machine, with the blade or pen that may be in it.
struct ToolHolder {
  ToolKind kind = kCutTool;                 // what is in it now
  JOV_VektCutterSettingsToolData tools[2];  // by ToolKind
  JOV_VektCutMaterialPresetManager materials;
  JOV_VektBladePresetManager blades;
};

/// A way to reach a machine.
struct TransportRow {
  ConnectionType type;
  uint64_t bit;
  const char* text;
  const char* element;  // in the settings file
};

/// Everything that the program remembers about one model. What never changes is in its profile.
///
/// Dialogs change the members directly. It belongs to the main thread; a worker gets a copy, in
/// which it may read everything but the lists of presets. Offsets are machine units.
class JOV_VektCutterSettings {
 public:
  using Tool = JOV_VektCutterSettingsToolData;
  enum class Unit { kInches, kMillimetres, kMachine };
  enum CurveResolution { kLowResolution, kNormalResolution, kHighResolution };
  enum CommSpeed { kSlow, kMedium, kFast };
  enum OrbitMode { kNoOrbit, kEllipticOrbit, kCircularOrbit };
  enum PaperMode { kTray, kRoll };
  enum CutDrawMode { kAsDesigned, kCutAll, kDrawAll };
  enum Firmware { kFirstFirmware, kSecondFirmware };

  /// What ResetDefaults resets.
  enum Groups : unsigned {
    kResolution = 0x1,
    kCompensation = 0x2,
    kMarkLayout = 0x4,
    kOriginOffset = 0x8,
    kLaserOffset = 0x10,
    kScoring = 0x20,
    kPreview = 0x40,
    kLine = 0x80,
    kPorts = 0x100,
    kCutMode = 0x200,
    kCutDrawMode = 0x400,
    kCurveResolution = 0x800,
    kJobOptions = 0x1000,
    kCommandLanguage = 0x2000,
    kCommSpeed = 0x4000,
    kSimpleSpeedForce = 0x8000,
    kJog = 0x10000,
    kMoveSpeed = 0x20000,
    kSecondToolOffset = 0x40000,
    kAllGroups = 0xfffff,
    /// Those of the settings dialog's Defaults button.
    kDialogGroups = kResolution | kCompensation | kOriginOffset | kScoring | kPreview | kLine |
                    kCurveResolution | kCommSpeed | kJog | kMoveSpeed,
  };

  /// With all defaults, the built-in presets and the tools.
  JOV_VektCutterSettings(Profile profile, JOV_String name, JOV_String presetStem);

  const Profile& GetProfile() const { return *m_pProfile; }
  const JOV_String& GetName() const { return m_sName; }
  /// Any of these bits of capabilities.h.
  bool Has(uint64_t capabilities) const { return GetProfile().capabilities & capabilities; }
  bool Has2(uint64_t capabilities2) const { return GetProfile().capabilities2 & capabilities2; }
  bool Heeds(Profile::Unheeded control) const { return !(GetProfile().unheeded & control); }
  void ResetDefaults(unsigned groups);

  // The machine.
  int64_t m_nUnitsPerInch;
  int64_t m_nUnitsPerInchX;
  int64_t m_nUnitsPerInchY;
  int64_t m_nLaserOffsetX;  // of the pointer from the blade
  int64_t m_nLaserOffsetY;
  int64_t m_nOriginOffsetX;
  int64_t m_nOriginOffsetY;
  int64_t m_nRToolOffsetX;  // of the second tool from the first
  int64_t m_nRToolOffsetY;
  int64_t m_nToolSurfaceHeight = 300;
  int64_t m_nBladeWidthCompensation;
  int64_t m_nCompensationMinAngle;  // degrees
  CommandLanguage m_nCommandLanguage;
  CurveResolution m_nOriginCurveResolution;
  CommSpeed m_nCommSpeed;
  int64_t m_nScoringPressure;
  int64_t m_nPreviewSpeed;
  int64_t m_nMoveSpeed;
  bool m_bUseMoveSpeed;
  bool m_bUseSimpleSpeedForce;
  int64_t m_nJogNormal;
  int64_t m_nJogFast;
  static constexpr int64_t m_nJogSpeed = 8;

  // The job.
  CutMode m_nCutMode;
  AfterCut m_nAfterCut;
  double m_fAfterCutAdvance;  // inches
  bool m_bUseSoftwareSpeedForce;
  bool m_bCutSelection;
  bool m_bCutMirrorH;
  bool m_bCutMirrorV;
  bool m_bPenJobs = true;     // what is drawn makes a job for each pen
  bool m_bUseCarrier = true;  // the material lies on a carrier sheet
  int64_t m_nPageCount = 1;   // of a printer-cutter's run
  int64_t m_nPagesDone = 1;

  // Of machines with Profile::extras.
  OrbitMode m_nOrbitMode;
  double m_fOrbitDiameter;
  bool m_bCylinderMode;
  bool m_bEnableMotor;
  bool m_bZoCal = false;  // the four offsets were calibrated
  int64_t m_nZoCalX, m_nZoCalY, m_nZoCalXA, m_nZoCalYA;
  static constexpr JOV_Point<int64_t> kDefaultZoCal = {-1638, 225};
  PaperMode m_nPaperMode;
  CutDrawMode m_nCutDrawMode;
  Firmware m_nFirmware;
  CommandKeys m_vCommandKeys;  // as many as the profile has

  /// Whether a driver sends the tool's value: only what the user can see and hasn't left to the
  /// machine's own panel.
  bool LeavesValuesToPanel() const;
  bool SendsSpeed() const;
  bool SendsForce() const;
  /// Several materials may share a job, in which each gets its own values.
  bool JoinsMaterials() const;
  /// What lies around an ellipse is always centred on it.
  CutMode GetCutMode() const {
    return m_nOrbitMode == kEllipticOrbit ? CutMode::kCenter : m_nCutMode;
  }
  /// One holder has a pen and a blade, and the driver chooses between them line by line.
  bool DrawsAndCutsInOneJob() const { return GetProfile().extras & Profile::kEcraftModes; }
  int64_t GetCurveStep() const;
  int64_t GetCommDelay() const;
  int64_t GetCommBlock() const;

  // Lengths.

  JOV_Point<double> GetUnitsPerInch() const {
    return {double(m_nUnitsPerInchX), double(m_nUnitsPerInchY)};
  }
  /// The tools' blade offsets and overcuts keep their lengths, and the axes what was measured.
  void SetResolution(int64_t unitsPerInch);
  /// With the steps that are usual in it.
  void SetCommandLanguage(CommandLanguage language);
  double ToDeviceUnitsX(Unit unit, double length) const;
  double ToDeviceUnitsY(Unit unit, double length) const;
  double FromDeviceUnitsX(Unit unit, double length) const;
  double FromDeviceUnitsY(Unit unit, double length) const;
  JOV_Point<double> GetOriginOffset(Unit unit) const;
  void SetOriginOffset(Unit unit, JOV_Point<double> offset);

  // The connection.

  ConnectionType m_nConnectionType;
  JOV_DeviceSettings m_SerialSettings;
  std::array<JOV_VektDevicePort, kConnectionTypeCount> m_aPorts;  // by ConnectionType

  /// Those that the model has, in the order in which they are listed.
  std::vector<TransportRow> GetTransports() const;
  /// The port that is remembered for the chosen connection; null forgets it.
  const JOV_VektDevicePort& GetConnectionPort() const;
  void SetConnectionPort(const JOV_VektDevicePort* port);

  // The marks.

  MarkLayout GetPrintCutRegMarks() const { return m_nPrintCutRegMarks; }
  /// False for a layout that the model doesn't offer.
  bool SetPrintCutRegMarks(MarkLayout layout);
  PrintCutKind GetPrintCutKind() const;
  /// Of what finds the chosen ones.
  Calibration GetCalibration() const;
  /// The head's way from where the blade is over a point to where the pointer is.
  JOV_Point<int64_t> GetPointerWay() const;
  /// Those of the chosen layout; null for a model without marks.
  JOV_VektRegMarks* GetRegMarks();
  const JOV_VektRegMarks* GetRegMarks() const;
  bool HasPrintCutCamera() const { return *GetProfile().camera; }

  // The tools. A holder that doesn't exist means the first.

  int GetToolCount() const { return int(m_vHolders.size()); }
  int GetCurrentTool() const { return m_nCurrentTool; }
  bool SetCurrentTool(int holder);
  ToolKind GetToolKind(int holder) const { return GetHolder(holder).kind; }
  /// Makes the holder current, too.
  void SetToolKind(int holder, ToolKind kind);
  Tool& GetCutTool(int holder) { return GetHolder(holder).tools[kCutTool]; }
  Tool& GetDrawTool(int holder) { return GetHolder(holder).tools[kDrawTool]; }
  Tool& GetToolData(int holder) { return GetHolder(holder).tools[GetToolKind(holder)]; }
  const Tool& GetCutTool(int holder) const { return GetHolder(holder).tools[kCutTool]; }
  const Tool& GetDrawTool(int holder) const { return GetHolder(holder).tools[kDrawTool]; }
  const Tool& GetToolData(int holder) const { return GetHolder(holder).tools[GetToolKind(holder)]; }
  /// The blade values of a new tool of its kind.
  void ResetToolBladeDefaults(Tool& tool) const;

  static constexpr double kLargestBladeOffsetMm = 5;
  static constexpr int64_t kListedSpeeds = 40;  // where they are chosen from a list
  double GetLargestOvercutMm() const {
    return GetProfile().extras & Profile::kEcraftModes ? 100 : 5;
  }
  double GetBladeOffsetMm(const Tool& tool) const;
  void SetBladeOffsetMm(Tool& tool, double millimetres) const;
  double GetOvercutMm(const Tool& tool) const;
  void SetOvercutMm(Tool& tool, double millimetres) const;
  int64_t GetOvercutUnits(const Tool& tool) const;
  bool HasOvercut(const Tool& tool) const { return GetOvercutMm(tool) > 0; }
  double BladeOffsetIndexToMm(int64_t index) const;
  double OvercutIndexToMm(int64_t index) const;
  /// What sets the entries chosen from the model's lists; empty without those.
  const char* GetQualityCommand(const Tool& tool) const;
  const char* GetBladeOffsetCommand(const Tool& tool) const;
  /// The name of a quality; its number where there is no list.
  JOV_String FormatValue(int64_t quality) const;
  /// The deepest of the depths from 1 on.
  int64_t GetMaxDepth() const { return std::max<int64_t>(670 - m_nToolSurfaceHeight, 1); }

  // The presets.

  JOV_VektCutMaterialPresetManager& GetMaterialPresets(int holder) {
    return GetHolder(holder).materials;
  }
  const JOV_VektCutMaterialPresetManager& GetMaterialPresets(int holder) const {
    return GetHolder(holder).materials;
  }
  JOV_VektBladePresetManager& GetBladePresets(int holder) { return GetHolder(holder).blades; }
  const JOV_VektBladePresetManager& GetBladePresets(int holder) const {
    return GetHolder(holder).blades;
  }
  /// Those of the current holder.
  JOV_VektCutMaterialPresetManager& GetMaterialPresetsInUse() {
    return GetMaterialPresets(m_nCurrentTool);
  }
  JOV_VektBladePresetManager& GetBladePresetsInUse() { return GetBladePresets(m_nCurrentTool); }

  /// The entries that a tool's values came from; the custom ones when those are gone.
  const JOV_VektCutMaterialPreset& GetMaterialPreset(const Tool& tool) const;
  const JOV_VektBladePreset& GetBladePreset(const Tool& tool) const;
  /// Gives a job's copy of a tool what an object carries: the present values of the preset of that
  /// name, or the object's own when they were set by hand, as far as this model takes them. False
  /// when there is no such preset.
  bool ApplyObjectPreset(Tool& tool, const JOV_VektCutMaterialPreset& carried) const;
  /// After presets of the user's were replaced or removed, also through a copy of the settings.
  void FollowUserPresets();
  /// After a tool's values were set by hand: the custom entries of its holder take them over.
  void KeepAsCustom(const Tool& tool);
  /// The lines of the current holder's list of blade presets.
  std::vector<JOV_String> GetBladePresetTexts() const;

  /// The user's presets, in two files of a folder. Saving is false when one can't be written.
  void LoadPresets(const JOV_Path& folder);
  bool SavePresets(const JOV_Path& folder);
  JOV_String GetMaterialPresetFile() const;
  JOV_String GetBladePresetFile() const;

  /// A snapshot of the tools and of what is chosen in their lists, for a dialog or a run that
  /// changes them for a while. Restoring ends it.
  void BeginSaveState() { m_SaveState = {m_vHolders, m_nCurrentTool}; }
  void RestoreSaveState();
  void FreeSaveState() { m_SaveState.reset(); }

  // The element "model" of the settings file, and the older keys among the preferences
  // (settings_file.cpp). What is missing or absurd leaves the present value.

  void WriteXml(JOV_XmlWriter& writer) const;
  void ReadXml(const JOV_XmlNode& model);
  void SaveLegacyPreferences(JOV_Settings& store, const char* prefix) const;
  void LoadLegacyPreferences(const JOV_Settings& store, const char* prefix);

 private:
  friend class SettingsFile;
  struct SAVE_STATE {
    std::vector<ToolHolder> holders;
    int currentTool;
  };

  ToolHolder& GetHolder(int holder) { return m_vHolders[HasHolder(holder) ? holder : 0]; }
  const ToolHolder& GetHolder(int holder) const {
    return m_vHolders[HasHolder(holder) ? holder : 0];
  }
  bool HasHolder(int holder) const { return holder >= 0 && holder < GetToolCount(); }
  /// In the chosen command language.
  int64_t GetUsualResolution() const;
  /// Null for a layout that isn't offered.
  JOV_VektRegMarks* FindRegMarks(MarkLayout layout);
  /// Values from a file may be meant for another machine. Where this model's window couldn't have
  /// set one, the tool has again what it had before.
  void RefuseForeignValues(Tool& tool, const Tool& before) const;
  /// Makes current in a holder's lists what its tools name.
  void SelectPresetsOfTools(ToolHolder& holder);

  std::shared_ptr<const Profile> m_pProfile;
  JOV_String m_sName;
  JOV_String m_sPresetStem;
  MarkLayout m_nPrintCutRegMarks = MarkLayout::kThreeTop;
  std::vector<JOV_VektRegMarks> m_vRegMarks;  // one for each style that is offered
  std::vector<ToolHolder> m_vHolders;
  int m_nCurrentTool = 0;
  std::optional<SAVE_STATE> m_SaveState;
};

/// All transports, in the order of the settings file.
std::span<const TransportRow> GetTransportRows();

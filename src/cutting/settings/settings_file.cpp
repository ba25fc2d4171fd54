// A model's element in its cutter's settings file, and the keys that a few keep among the
// preferences. One table of fields for each element writes and reads it.

#include <utility>
#include <variant>

#include "cutting/settings/cutter_settings.h"
#include "foundation/settings.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"

namespace {

using Settings = JOV_VektCutterSettings;
using Tool = JOV_VektCutterSettingsToolData;

/// A member of an enumeration, which is stored as a word.
template <class Record>
struct Words {
  int (*get)(const Record&);
  void (*set)(Record&, int);
  std::vector<const char*> words;  // by number; empty for one that has none

  const char* Get(const Record& record) const {
    // A negative number becomes a huge one here, so that the one comparison sends it to the empty
    // word too.
    const size_t number = get(record);
    return number < words.size() ? words[number] : "";
  }
  void Set(Record& record, std::string_view word) const {
    // Compares the text and not the pointers, as `word` is a string_view. An unknown or empty word
    // leaves the record as it is.
    const auto found = std::ranges::find(words, word);
    if (!word.empty() && found != words.end()) set(record, int(found - words.begin()));
  }
};

// Builds the two functions for one member. The member is a template argument, so the lambdas
// capture nothing and can become plain function pointers. A word's place in the list is its
// number: with "wysiwyg", "origin" and "center", CutMode::kCenter is 2 and is stored as "center".
template <auto member, class Record = Settings>
Words<Record> Word(std::vector<const char*> words) {
  return {[](const Record& record) { return int(record.*member); },
          [](Record& record, int number) {
            record.*member = std::remove_reference_t<decltype(record.*member)>(number);
          },
          std::move(words)};
}

template <class Record>
struct Field {
  const char* attribute;  // null for one that is among the preferences only
  const char* key;        // among the preferences, if it is
  std::variant<int64_t Record::*, double Record::*, bool Record::*, Words<Record>> member;
  // Both ends are allowed. A number outside is ignored on reading, not moved to the nearest end,
  // and writing doesn't check it. Switches and words have no range.
  double min = 0;
  double max = 10'000;
  // Looked at by Write alone; Read takes such a field for any model.
  unsigned extras = 0;  // only for models that have one of these
};
template <class Record>
using Fields = std::vector<Field<Record>>;

constexpr double kFar = 1'000'000;  // machine units
// Either bit is enough: a model with kOrbit (1) alone matches this mask of 3, and so gets "zo_cal"
// but not "cylinder_mode", which asks for 2.
constexpr unsigned kCalibrated = Profile::kOrbit | Profile::kCylinder;

// The texts are what stored files and preferences hold, so a changed one would no longer find its
// old value. Word lists must follow the numbers of their enumeration. At words and switches, the
// zeros only fill the places up to `extras`.
const Fields<Settings> kSettingsFields = {
    {"uid", nullptr, &Settings::m_nUnitsPerInch, 1, 100'000},
    {"uix", "units_inchx", &Settings::m_nUnitsPerInchX, 1, 100'000},
    {"uiy", "units_inchy", &Settings::m_nUnitsPerInchY, 1, 100'000},
    {"lx", "laser_offsetx", &Settings::m_nLaserOffsetX, -kFar, kFar},
    {"ly", "laser_offsety", &Settings::m_nLaserOffsetY, -kFar, kFar},
    {"cbw", "compensation_bladewidth", &Settings::m_nBladeWidthCompensation},
    {"cma", "compensation_minangle", &Settings::m_nCompensationMinAngle, 0, 360},
    {"box", "origin_offset_x", &Settings::m_nOriginOffsetX, -kFar, kFar},
    {"boy", "origin_offset_y", &Settings::m_nOriginOffsetY, -kFar, kFar},
    {"rtox", "rtool_offsetx", &Settings::m_nRToolOffsetX, -kFar, kFar},
    {"rtoy", "rtool_offsety", &Settings::m_nRToolOffsetY, -kFar, kFar},
    {"tlsh", "tool_surfaceh", &Settings::m_nToolSurfaceHeight},
    {"use_softsp", "use_software_speedforce", &Settings::m_bUseSoftwareSpeedForce},
    {"cutmode", "cutmode", Word<&Settings::m_nCutMode>({"wysiwyg", "origin", "center"})},
    {"aftercut", "aftercut", Word<&Settings::m_nAfterCut>({"rewind", "advance", "nothing"})},
    {"aftercut_adv", "aftercut_advance", &Settings::m_fAfterCutAdvance, 0, 1200},
    {"cut_sel", "cut_selection", &Settings::m_bCutSelection},
    {"cut_mh", "cut_mirrorh", &Settings::m_bCutMirrorH},
    {"cut_mv", "cut_mirrorv", &Settings::m_bCutMirrorV},
    {"orbit_mode", nullptr, Word<&Settings::m_nOrbitMode>({"n", "e", "c"}), 0, 0, Profile::kOrbit},
    {"diameter", nullptr, &Settings::m_fOrbitDiameter, 0, 10'000, Profile::kOrbit},
    {"cylinder_mode", nullptr, &Settings::m_bCylinderMode, 0, 0, Profile::kCylinder},
    {"enable_motor", nullptr, &Settings::m_bEnableMotor, 0, 0, kCalibrated},
    {"zo_cal", nullptr, &Settings::m_bZoCal, 0, 0, kCalibrated},
    {"zo_calx", nullptr, &Settings::m_nZoCalX, -kFar, kFar, kCalibrated},
    {"zo_caly", nullptr, &Settings::m_nZoCalY, -kFar, kFar, kCalibrated},
    {"zo_calxa", nullptr, &Settings::m_nZoCalXA, -kFar, kFar, kCalibrated},
    {"zo_calya", nullptr, &Settings::m_nZoCalYA, -kFar, kFar, kCalibrated},
    {"curve_res", "origin_curve_resolution",
     Word<&Settings::m_nOriginCurveResolution>({"low", "normal", "high"})},
    {"preview_sp", "preview_speedv", &Settings::m_nPreviewSpeed},
    {"pen_jobs", nullptr, &Settings::m_bPenJobs},
    {"carrier", nullptr, &Settings::m_bUseCarrier},
};

// m_nCommSpeed has two rows because its words differ: short ones in the file, long ones among the
// preferences, each row leaving the other place null. The words of "last" go by the numbers of the
// connection types, so their order matters.
const Fields<Settings> kConnectionFields = {
    {"last", "last_connection_type",
     Word<&Settings::m_nConnectionType>({"usb", "serial", "bluetooth", "parallel", "printer",
                                         "local_network", "airprint", "tcpip", "bluetoothle",
                                         "file", "saga_arms_server"})},
    {"cmd_lang", "command_lang",
     Word<&Settings::m_nCommandLanguage>({"custom", "hpgl", "dmpl", "gpgl"})},
    {"comm_sp", nullptr, Word<&Settings::m_nCommSpeed>({"s", "m", "f"})},
    {nullptr, "comm_speed", Word<&Settings::m_nCommSpeed>({"slow", "medium", "fast"})},
    {"score_pr", "scoring_pressurev", &Settings::m_nScoringPressure},
    {"use_move_sp", "use_move_speed", &Settings::m_bUseMoveSpeed},
    {"move_spv", "move_speedv", &Settings::m_nMoveSpeed},
    {"use_simple_sp", "use_simple_speed_force", &Settings::m_bUseSimpleSpeedForce},
    {"jog_n", "jog_normal", &Settings::m_nJogNormal, 1, kFar},
    {"jog_f", "jog_fast", &Settings::m_nJogFast, 1, kFar},
};

const Fields<JOV_DeviceSettings> kLineFields = {
    {"baud", "comm_baudrate", &JOV_DeviceSettings::nBaudRate, 50, 12'000'000},
};

// With no attribute, these are passed over by Write and Read. LoadLegacyPreferences takes each of
// them as Words and uses its key unchecked, so a number, a switch or a null key can't be added
// here without changing that loop.
const Fields<Settings> kEcraftFields = {
    {nullptr, "ecraft_papermode", Word<&Settings::m_nPaperMode>({"tray", "roll"})},
    {nullptr, "ecraft_cutdraw", Word<&Settings::m_nCutDrawMode>({"normal", "cutall", "drawall"})},
    {nullptr, "ecraft_firmware", Word<&Settings::m_nFirmware>({"1", "2"})},
};

// None has a key, so tools are kept in the file only. The least number of passes is 1: a "multic"
// of 0 is ignored, and the tool keeps what it had.
const Fields<Tool> kToolFields = {
    {"bl_off", nullptr, &Tool::m_fBladeOffset},
    {"bl_offi", nullptr, &Tool::m_nBladeOffsetIndex, 0, 100},
    {"bl_ov", nullptr, &Tool::m_fOvercut},
    {"bl_ovi", nullptr, &Tool::m_nOvercutIndex, 0, 100},
    {"qi", nullptr, &Tool::m_nQualityIndex, 0, 100},
    {"force_cd", nullptr, &Tool::m_bForceCutDraw},
    {"bp_prompt", nullptr, &Tool::m_bBladePrompt},
    {"spc", nullptr, &Tool::m_nSpeed},
    {"spu", nullptr, &Tool::m_nMoveSpeed},
    {"prs", nullptr, &Tool::m_nPressure},
    {"prsc", nullptr, &Tool::m_nScoringPressure},
    {"multic", nullptr, &Tool::m_nPasses, 1, 100},
    {"zdepth0", nullptr, &Tool::m_nStartDepth, 0, 670},
    {"zdepth1", nullptr, &Tool::m_nEndDepth, 0, 670},
    {"sp_plunge", nullptr, &Tool::m_nPlungeSpeed},
    {"sp_lift", nullptr, &Tool::m_nLiftSpeed},
    {"bl_depth", nullptr, &Tool::m_nBladeDepth, 0, 100},
};

/// Calls `put` with the value of a field, as a number, a switch or a word.
template <class Record, class Put>
void VisitValue(const Record& record, const Field<Record>& field, Put put) {
  // The branch is settled at compile time, since a Words can't be used as a member pointer, nor
  // has a member pointer a Get. `put` has to accept each type that comes out: int64_t, double,
  // bool and const char*.
  std::visit(
      [&](const auto& member) {
        if constexpr (std::is_member_pointer_v<std::decay_t<decltype(member)>>)
          put(record.*member);
        else
          put(member.Get(record));
      },
      field.member);
}

template <class Record>
void Write(JOV_XmlWriter& writer, const Record& record, const Fields<Record>& fields,
           unsigned extras = 0) {
  for (const Field<Record>& field : fields)
    if (field.attribute && (!field.extras || (field.extras & extras)))
      VisitValue(record, field, [&](auto value) { writer.Attribute(field.attribute, value); });
}

template <class Record>
void Read(const JOV_XmlNode& element, Record& record, const Fields<Record>& fields) {
  for (const Field<Record>& field : fields) {
    if (!field.attribute) continue;
    // Works on a copy, so that a value out of range never reaches the record. Both comparisons are
    // false for a NaN, which is thereby refused.
    const auto readNumber = [&](auto& number) {
      auto value = number;
      element.GetAttribute(field.attribute, value);
      if (double(value) >= field.min && double(value) <= field.max) number = value;
    };
    if (const auto* member = std::get_if<int64_t Record::*>(&field.member))
      readNumber(record.**member);
    else if (const auto* member = std::get_if<double Record::*>(&field.member))
      readNumber(record.**member);
    else if (const auto* member = std::get_if<bool Record::*>(&field.member))
      element.GetAttribute(field.attribute, record.**member);
    else
      std::get<Words<Record>>(field.member).Set(record, element.FindAttribute(field.attribute));
  }
}

/// Preferences whose keys have one beginning.
struct Keys {
  JOV_Settings& store;
  std::string prefix;

  std::string Key(const std::string& key) const { return prefix + '_' + key; }
  void Put(const std::string& key, int64_t value) { store.SetLong(Key(key).c_str(), value); }
  void Put(const std::string& key, double value) { store.SetDouble(Key(key).c_str(), value); }
  void Put(const std::string& key, bool value) { store.SetBool(Key(key).c_str(), value); }
  // Without this overload a word would silently turn into a bool, as C++ converts pointers so. A
  // plain int would be ambiguous between the other three, which is why the number of the mark
  // layout is converted to int64_t.
  void Put(const std::string& key, const char* value) { store.SetString(Key(key).c_str(), value); }

  template <class Record>
  void Put(const Record& record, const Fields<Record>& fields) {
    for (const Field<Record>& field : fields)
      if (field.key) VisitValue(record, field, [&](auto value) { Put(field.key, value); });
  }
};

// A link takes two attributes, such as "preset_m" for the name and "preset_m_lk" for whether it is
// a built-in one. An empty link leaves out both.
void WriteLink(JOV_XmlWriter& writer, const std::string& attribute,
               const std::optional<Tool::PresetLink>& link) {
  if (!link) return;
  writer.Attribute(attribute.c_str(), link->name);
  writer.Attribute((attribute + "_lk").c_str(), link->builtIn);
}

bool ReadLink(const JOV_XmlNode& element, const std::string& attribute,
              std::optional<Tool::PresetLink>& link) {
  // Filled apart, so that a link that lacks either attribute or has an empty name leaves the
  // caller's as it was.
  Tool::PresetLink read;
  if (!element.GetAttribute(attribute, read.name) || read.name.IsEmpty() ||
      !element.GetAttribute(attribute + "_lk", read.builtIn))
    return false;
  link = read;
  return true;
}

constexpr const char* kKeyWords[] = {"w0", "w1", "w2", "w3"};

void WriteKeys(JOV_XmlWriter& writer, const CommandKeys& keys) {
  for (size_t index = 0; index < keys.size(); ++index) {
    (writer << "<command_key").Attribute("i", int(index));
    for (size_t word = 0; word < std::size(kKeyWords); ++word)
      writer.Attribute(kKeyWords[word], int64_t{keys[index][word]});
    writer << " />\n";
  }
}

/// Whole or not at all.
void ReadKey(const JOV_XmlNode& element, CommandKeys& keys) {
  int index = 0;
  // A file can replace keys but not add any. A negative index becomes huge in the conversion and
  // fails the same test as one past the end.
  if (!element.GetAttribute("i", index) || size_t(index) >= keys.size()) return;
  CommandKeys::value_type key;
  for (size_t word = 0; word < key.size(); ++word) {
    int64_t value = 0;
    if (!element.GetAttribute(kKeyWords[word], value) || !std::in_range<uint32_t>(value)) return;
    key[word] = uint32_t(value);
  }
  keys[index] = key;
}

}  // namespace

// Its writers and readers go in pairs and must agree on the names of elements and attributes;
// Settings::WriteXml and Settings::ReadXml start them.
class SettingsFile {
 public:
  static void WriteTools(const Settings& settings, JOV_XmlWriter& writer) {
    for (const ToolHolder& holder : settings.m_vHolders) {
      // Both records of a holder are stored, whichever is in use, so that the values of the other
      // one survive.
      for (const ToolKind record : {kCutTool, kDrawTool}) {
        const Tool& tool = holder.tools[record];
        writer << (record == kCutTool ? "<tool" : "<tool_draw");
        writer.Attribute("i", tool.m_nToolIndex);
        writer.Attribute("holder", tool.m_nKind == kDrawTool ? "p" : "b");
        Write(writer, tool, kToolFields);
        WriteLink(writer, "preset_m", tool.m_MaterialPreset);
        WriteLink(writer, "preset_h", tool.m_BladePreset);
        if (holder.kind == record) writer.Attribute("in_use", true);
        writer << " />";
      }
    }
  }

  /// The presets come first and the stored values last, since the user may have changed any. But a
  /// material's name stands for what it has now, which may have been changed in its file.
  static void ReadTool(Settings& settings, const JOV_XmlNode& element, ToolKind record) {
    int index = 0;
    if (!element.GetAttribute("i", index)) return;
    ToolHolder& holder = settings.GetHolder(index);
    Tool& tool = holder.tools[record];
    JOV_VektCutMaterialPreset material;
    // ReadLink stores the link first, since GetMaterialPreset is given only the tool. The preset
    // is also kept in `material`, to be applied again once the stored values are in.
    if (ReadLink(element, "preset_m", tool.m_MaterialPreset))
      tool.SetMaterialPreset(material = settings.GetMaterialPreset(tool), holder.blades);
    if (ReadLink(element, "preset_h", tool.m_BladePreset))
      tool.SetBladePreset(settings.GetBladePreset(tool));
    if (const auto kind = element.FindAttribute("holder"); kind == "b" || kind == "p")
      tool.m_nKind = kind == "p" ? kDrawTool : kCutTool;

    const Tool before = tool;
    Read(element, tool, kToolFields);
    settings.RefuseForeignValues(tool, before);
    // Takes the holder bits out of this copy only, before it is applied a second time. Widening
    // before the inversion keeps the upper 32 bits of the flags.
    material.m_nFlags &= ~uint64_t(material.kHolder);
    // Needed to decide between the file's values and the preset's. A custom entry isn't applied,
    // so the stored values stay. A user's preset is applied, and its present values win. A
    // built-in one is applied as a test: if that turns a stored speed of 25 into 20, the tool goes
    // back to 25 and its link becomes the custom entry of its kind; if nothing differs, the link
    // stays.
    const Tool stored = tool;
    if (!material.m_bCustom) tool.ApplyMaterialPreset(material, holder.blades);
    // A built-in one can't be changed there: these values were set by hand beside it.
    if (material.m_bLocked && tool != stored)
      (tool = stored).m_MaterialPreset = {kCustomPresetNames[tool.m_nKind]};

    bool inUse = false;
    // On a machine that draws and cuts in one job, "in_use" at the draw record is ignored, and the
    // holder's kind stays as it was.
    const bool bMayBe = record == kCutTool || !settings.DrawsAndCutsInOneJob();
    if (bMayBe && element.GetAttribute("in_use", inUse) && inUse) holder.kind = record;
    settings.KeepAsCustom(tool);
    settings.SelectPresetsOfTools(holder);
  }

  static void WriteConnection(const Settings& settings, JOV_XmlWriter& writer) {
    writer << "<connection";
    Write(writer, settings.m_SerialSettings, kLineFields);
    Write(writer, settings, kConnectionFields);
    // ReadSettings looks for this number before it reads any marks, although it stands in the
    // connection element.
    writer.Attribute("p2c_regmark", int(settings.m_nPrintCutRegMarks)) << " >\n";
    for (const TransportRow& transport : GetTransportRows()) {
      if (!(settings.GetProfile().transports & transport.bit)) continue;
      writer << '<' << transport.element << '>';
      settings.m_aPorts[size_t(transport.type)].WriteXml(writer);
      writer << "</" << transport.element << '>';
    }
    writer << "</connection>\n";
  }

  static void ReadConnection(Settings& settings, const JOV_XmlNode& element) {
    Read(element, settings.m_SerialSettings, kLineFields);
    Read(element, settings, kConnectionFields);
    for (const TransportRow& transport : GetTransportRows())
      if (const JOV_XmlNode port = element.GetChild(transport.element).GetChild("devport"))
        settings.m_aPorts[size_t(transport.type)].ReadXml(port);
  }

  static void ReadSettings(Settings& settings, const JOV_XmlNode& element) {
    const Profile& profile = settings.GetProfile();
    // Comes first, because the steps below correct what the file has just set.
    Read(element, settings, kSettingsFields);
    // Steps that can't be chosen are the machine's, whatever they were taken for when the file was
    // written. What the user has measured stays.
    if (profile.resolutions.empty()) {
      // `taken` is what the units per inch were after reading. For a model with 1016 and a file
      // with a uid of 1000, uix of 1000 and uiy of 1003, the first two become 1016, while 1003
      // stays because it differs and so counts as measured.
      const int64_t taken = std::exchange(settings.m_nUnitsPerInch, profile.unitsPerInch);
      for (int64_t* axis : {&settings.m_nUnitsPerInchX, &settings.m_nUnitsPerInchY})
        if (*axis == taken) *axis = profile.unitsPerInch;
    }
    // These have their calibration instead.
    if (profile.extras & kCalibrated) settings.m_nLaserOffsetX = settings.m_nLaserOffsetY = 0;
    // WriteXml stores the offset for these models too, so it has to be dropped here.
    if (profile.forgetsOriginOffset) settings.m_nOriginOffsetX = settings.m_nOriginOffsetY = 0;

    // The layout chooses the marks that the rest is meant for.
    MarkLayout layout = settings.m_nPrintCutRegMarks;
    // The word at the marks is tried only where this number is absent.
    if (int number = 0; element.GetChild("connection").GetAttribute("p2c_regmark", number))
      settings.SetPrintCutRegMarks(MarkLayout(number));
    else if (ReadMarkLayoutWord(element.GetChild("regmarks").FindAttribute("t"), layout))
      settings.SetPrintCutRegMarks(layout);

    // The children are taken in the order of the file. The layout has to be settled by now, as
    // GetRegMarks below gives the marks of the chosen one.
    for (const JOV_XmlNode child : element.GetChildren()) {
      const std::string_view name = child.GetName();
      JOV_VektRegMarks* marks = name == "regmarks" ? settings.GetRegMarks() : nullptr;
      // Marks of a layout that isn't chosen name it themselves. An unknown word leaves `marks`
      // null, and the element is passed over.
      if (name == "other_regmarks" && ReadMarkLayoutWord(child.FindAttribute("t"), layout))
        marks = settings.FindRegMarks(layout);
      if (marks) marks->ReadXml(child);
      if (name == "tool") ReadTool(settings, child, kCutTool);
      if (name == "tool_draw") ReadTool(settings, child, kDrawTool);
      if (name == "connection") ReadConnection(settings, child);
      if (name == "command_key") ReadKey(child, settings.m_vCommandKeys);
    }
  }
};

// The fields are attributes of the settings element, so they must be written before its start tag
// is closed; tools, marks, connection and keys follow as children.
void Settings::WriteXml(JOV_XmlWriter& writer) const {
  (writer << "<model").Attribute("n", m_sName) << " >\n<settings";
  Write(writer, *this, kSettingsFields, GetProfile().extras);
  writer << ">\n";
  SettingsFile::WriteTools(*this, writer);
  // The address tells the chosen marks from the rest. All are stored, so that the values for one
  // layout survive a change to another.
  for (const JOV_VektRegMarks& marks : m_vRegMarks)
    marks.WriteXml(&marks == GetRegMarks() ? "regmarks" : "other_regmarks", writer);
  SettingsFile::WriteConnection(*this, writer);
  WriteKeys(writer, m_vCommandKeys);
  writer << "</settings>\n</model>\n";
}

// The name in "n" isn't compared here, so the caller has to pick the element of this model.
void Settings::ReadXml(const JOV_XmlNode& model) {
  for (const JOV_XmlNode child : model.GetChildren())
    if (child.GetName() == "settings") SettingsFile::ReadSettings(*this, child);
}

void Settings::SaveLegacyPreferences(JOV_Settings& store, const char* prefix) const {
  Keys keys{store, prefix};
  if (GetProfile().extras & Profile::kEcraftModes) keys.Put(*this, kEcraftFields);
  if (!GetProfile().resolutions.empty()) keys.Put("stepsize", m_nUnitsPerInch);
  keys.Put(*this, kSettingsFields);
  keys.Put(*this, kConnectionFields);
  keys.Put(m_SerialSettings, kLineFields);
  keys.Put("p2c_regmarks", int64_t(m_nPrintCutRegMarks));
  for (const TransportRow& transport : GetTransportRows()) {
    // The mask leaves out the arms server even where the model has that transport.
    if (!(GetProfile().transports & transport.bit & ~VIA_ARMS_SERVER)) continue;
    const JOV_VektDevicePort& port = m_aPorts[size_t(transport.type)];
    // AirPrint and TCP ports go under "usb" keys, such as "last_com_port_usb" after the prefix.
    // Where a model has both, they share the keys and the later row stands.
    const bool asUsb = transport.bit & (VIA_AIRPRINT | VIA_TCP);
    const std::string suffix = asUsb ? "usb" : GetConnectionTypeWord(transport.type);
    keys.Put("last_com_port_" + suffix, port.nNumber);
    keys.Put("last_bsd_path_" + suffix, port.sPath.GetString());
    keys.Put("last_name_" + suffix, port.sName.GetString());
  }
}

// Takes back only the Ecraft modes and the step size out of all that SaveLegacyPreferences stores.
// A missing or unknown word leaves its mode as it is.
void Settings::LoadLegacyPreferences(const JOV_Settings& store, const char* prefix) {
  const std::string start = prefix + std::string("_");
  if (GetProfile().extras & Profile::kEcraftModes)
    for (const Field<Settings>& field : kEcraftFields)
      if (JOV_String word; store.GetString((start + field.key).c_str(), word))
        std::get<Words<Settings>>(field.member).Set(*this, word);
  // Starts at the present value and is used only where the model offers resolutions, the same test
  // as on saving. Zero or a negative number is refused.
  if (int64_t steps = m_nUnitsPerInch; !GetProfile().resolutions.empty()) {
    store.GetLong((start + "stepsize").c_str(), steps);
    if (steps > 0) SetResolution(steps);
  }
}

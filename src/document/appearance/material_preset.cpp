/*
 * Compares, edits and stores material presets, with one table, kFields, tying each XML attribute
 * to its flag and its member. Set, IsEqualValues, ReadXml and WriteXml all work through that
 * table, so a new value needs a row there. Name, kind and holder have no row and are handled
 * separately. A member may hold a number although its flag is off; the flag alone tells whether
 * the preset has the value.
 */
#include "document/appearance/material_preset.h"

#include "document/objects/object.h"
#include "foundation/settings.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"

namespace {

using Preset = JOV_VektCutMaterialPreset;

/// A value of a preset: a number, or else a switch.
struct Field {
  const char* attribute;
  Preset::Flags flag;
  // In each row one of number and option is set and the other is null; a null number marks a
  // switch.
  int64_t Preset::*number;
  bool Preset::*option = nullptr;
  // Both ends are allowed. Only ReadXml checks the range; Set stores whatever it is given.
  int64_t min = 0;
  int64_t max = 10'000;

  int64_t Get(const Preset& preset) const { return number ? preset.*number : preset.*option; }
};

/// In the order of the file, which has kind and holder after the first two.
constexpr Field kFields[] = {
    {"speed", Preset::kSpeed, &Preset::m_nSpeed},
    {"pressure", Preset::kPressure, &Preset::m_nPressure},
    {"bd", Preset::kBladeDepth, &Preset::m_nBladeDepth},
    {"bo", Preset::kBladeOffset, &Preset::m_nBladeOffset},
    {"boi", Preset::kBladeOffsetIndex, &Preset::m_nBladeOffsetIndex},
    {"ov", Preset::kOvercut, &Preset::m_nOvercut},
    {"ovi", Preset::kOvercutIndex, &Preset::m_nOvercutIndex},
    {"qi", Preset::kQualityIndex, &Preset::m_nQualityIndex},
    {"mc", Preset::kPasses, &Preset::m_nPasses, nullptr, 1, 100},
    {"abt", Preset::kAbt, nullptr, &Preset::m_bAbt},
    {"szd", Preset::kStartDepth, &Preset::m_nStartDepth},
    {"ezd", Preset::kEndDepth, &Preset::m_nEndDepth},
    {"msp", Preset::kMoveSpeed, &Preset::m_nMoveSpeed},
    {"prssc", Preset::kScoringPressure, &Preset::m_nScoringPressure},
    {"plsp", Preset::kPlungeSpeed, &Preset::m_nPlungeSpeed},
    {"lfsp", Preset::kLiftSpeed, &Preset::m_nLiftSpeed},
    {"crs", Preset::kCreasing, nullptr, &Preset::m_bCreasing},
};

}  // namespace

// Scoring pressure, plunge and lift speed and blade depth are filled in without their flags, so
// WriteXml leaves them out. Scoring pressure is 60 percent, rounded down by the integer division:
// 33 gives 198 / 10 = 19.
Preset::JOV_VektCutMaterialPreset(JOV_String name, int64_t speed, int64_t pressure, ToolKind kind)
    : m_sName(std::move(name)),
      m_nKind(kind),
      m_nFlags(kSpeed | kPressure | kMoveSpeed),
      m_nSpeed(speed),
      m_nPressure(pressure),
      m_nScoringPressure(pressure * 6 / 10),
      m_nMoveSpeed(speed),
      m_nPlungeSpeed(speed),
      m_nLiftSpeed(speed),
      m_nBladeDepth(1) {}

void Preset::Set(Flags value, int64_t number, bool present) {
  m_nFlags = present ? m_nFlags | value : m_nFlags & ~uint64_t{value};
  // The holder has no row, so for kHolder just the flag changes; its name is given by SetHolder.
  // Taking a value away also ends here and leaves the old number in the member.
  const Field* field = std::ranges::find(kFields, value, &Field::flag);
  if (!present || field == std::end(kFields)) return;
  if (field->number)
    this->*field->number = number;
  else
    this->*field->option = number != 0;
}

void Preset::SetHolder(const JOV_String& bladePreset, bool builtIn) {
  m_sHolder = bladePreset;
  m_bHolderBuiltIn = builtIn;
  m_nFlags |= kHolder;
}

bool Preset::IsEqualValues(const Preset& other) const {
  if (m_sName != other.m_sName || (Has(kHolder) && m_sHolder != other.m_sHolder)) return false;
  // The comparison is one-sided, because the flags of the other preset don't count. If only the
  // other has passes, say 3, they are ignored; asked the other way round, 3 is compared with the
  // default 1 and the presets differ.
  const uint64_t compared = m_nFlags | kSpeed | kPressure;
  return std::ranges::all_of(kFields, [&](const Field& field) {
    return !(compared & field.flag) || field.Get(*this) == field.Get(other);
  });
}

bool Preset::IsEqual(const Preset& other, bool compareLock) const {
  return m_nKind == other.m_nKind && IsEqualValues(other) &&
         (!compareLock || m_bLocked == other.m_bLocked);
}

bool Preset::ReadXml(const JOV_XmlNode& element) {
  if (!element) return false;
  element.GetAttribute("name", m_sName);
  ReadToolKindWord(element.FindAttribute("type"), m_nKind);
  if (element.GetAttribute("h", m_sHolder)) m_nFlags |= kHolder;
  for (const Field& field : kFields) {
    if (field.option) {
      // A switch that is off still sets its flag: the preset then has the value "off", which is
      // not the same as having none.
      if (bool on = false; element.GetAttribute(field.attribute, on)) Set(field.flag, on);
    } else if (int64_t number = 0; element.GetAttribute(field.attribute, number)) {
      // A number out of range is skipped without failing the element: 101 passes leave both the
      // number and the flag as they were.
      if (number >= field.min && number <= field.max) Set(field.flag, number);
    }
  }
  return true;
}

void Preset::WriteXml(JOV_XmlWriter& writer) const {
  (writer << "<preset").Attribute("name", m_sName);
  for (const Field& field : kFields) {
    if (Has(field.flag) && field.number) writer.Attribute(field.attribute, this->*field.number);
    if (Has(field.flag) && field.option) writer.Attribute(field.attribute, this->*field.option);
    // Kind and holder follow the pressure row even when the preset has no pressure. Without that
    // row in the table they would not be written at all.
    if (field.flag != kPressure) continue;
    writer.Attribute("type", GetToolKindWord(m_nKind));
    if (Has(kHolder)) writer.Attribute("h", m_sHolder);
  }
  writer << " />\n";
}

void Preset::SavePreferences(JOV_Settings& store, const char* prefix) const {
  const std::string key = prefix;
  store.SetString((key + "_name").c_str(), m_sName);
  store.SetLong((key + "_pressure").c_str(), m_nPressure);
  store.SetLong((key + "_speed").c_str(), m_nSpeed);
  store.SetString((key + "_type").c_str(), GetToolKindWord(m_nKind));
}

// The flags stay as they are, so speed and pressure loaded into an empty preset are not values
// that Has reports.
void Preset::LoadPreferences(const JOV_Settings& store, const char* prefix) {
  const std::string key = prefix;
  store.GetString((key + "_name").c_str(), m_sName);
  store.GetLong((key + "_pressure").c_str(), m_nPressure);
  store.GetLong((key + "_speed").c_str(), m_nSpeed);
  if (JOV_String word; store.GetString((key + "_type").c_str(), word))
    ReadToolKindWord(word, m_nKind);
}

void UpdateMaterialPresetRecursive(JOV_VektObject& object, const Preset& preset) {
  object.VisitLeaves([&](JOV_VektObject& leaf) {
    const Preset* own = leaf.GetCutMaterialPreset();
    // Leaves are recognised by name and kind, so this reaches them after a change of the values,
    // but not after a change of the name or kind.
    if (own && own->IsSameNameAndKind(preset)) leaf.SetCutMaterialPreset(&preset);
  });
}

const char* GetToolKindWord(ToolKind kind) { return kind == kDrawTool ? "draw" : "cut"; }

void ReadToolKindWord(std::string_view word, ToolKind& kind) {
  if (word == "cut") kind = kCutTool;
  if (word == "draw") kind = kDrawTool;
}

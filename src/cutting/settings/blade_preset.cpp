/*
 * Copies, compares and stores a blade or pen preset. The table kFields ties each value flag to its
 * XML attribute and its member, so Assign, IsEqual, Matches, ReadXml and WriteXml go through the
 * same four rows. In these a number counts only while its flag is set. The preferences are a
 * shorter path past the table: name, offset and kind.
 */
#include "cutting/settings/blade_preset.h"

#include "foundation/settings.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"

namespace {

using Preset = JOV_VektBladePreset;

constexpr struct Field {
  const char* attribute;
  Preset::Flags flag;
  int64_t Preset::*member;
  // A probe with this flag too isn't compared by the row: with kBladeOffset and kBladeOffsetIndex
  // both set, Matches looks at the offset alone.
  uint64_t yieldsTo = 0;
} kFields[] = {
    {"bo", Preset::kBladeOffset, &Preset::m_nBladeOffset},
    {"boi", Preset::kBladeOffsetIndex, &Preset::m_nBladeOffsetIndex, Preset::kBladeOffset},
    {"ov", Preset::kOvercut, &Preset::m_nOvercut},
    {"ovi", Preset::kOvercutIndex, &Preset::m_nOvercutIndex, Preset::kOvercut},
};
constexpr int64_t kLargestValue = 10'000;

}  // namespace

// The flags must be in place before the body, since Has picks the members by them. With
// kBladeOffsetIndex an offset of 2 is the third position, and m_nBladeOffset stays 0.
Preset::JOV_VektBladePreset(JOV_String name, int64_t offset, int64_t overcut, uint64_t flags,
                            ToolKind kind)
    : m_nFlags(flags), m_sName(std::move(name)), m_nKind(kind) {
  (Has(kBladeOffsetIndex) ? m_nBladeOffsetIndex : m_nBladeOffset) = offset;
  (Has(kOvercutIndex) ? m_nOvercutIndex : m_nOvercut) = overcut;
}

void Preset::Assign(const Preset& other, bool all) {
  // The flags come first, so Has below asks for the other's values. A member whose flag the other
  // lacks keeps its old number.
  m_nFlags = other.m_nFlags;
  for (const Field& field : kFields)
    if (Has(field.flag)) this->*field.member = other.*field.member;
  if (!all) return;
  m_sName = other.m_sName;
  m_nKind = other.m_nKind;
  m_bLocked = other.m_bLocked;
}

// Not symmetric: values are compared only where this preset has the flag, and the other's flags
// aren't looked at.
bool Preset::IsEqual(const Preset& other) const {
  return m_sName == other.m_sName && std::ranges::all_of(kFields, [&](const Field& field) {
           return !Has(field.flag) || this->*field.member == other.*field.member;
         });
}

bool Preset::Matches(const Preset& probe) const {
  // Without flags every row below would pass, and an empty probe would match each preset of its
  // kind.
  if (!probe.m_nFlags || m_nKind != probe.m_nKind) return false;
  if (probe.Has(kAutoBlade) && !Has(kAutoBlade)) return false;
  // This preset's own value flags aren't asked: one without an overcut still holds 0 and so
  // matches a probe whose overcut is 0.
  return std::ranges::all_of(kFields, [&](const Field& field) {
    return !probe.Has(field.flag) || (probe.m_nFlags & field.yieldsTo) ||
           this->*field.member == probe.*field.member;
  });
}

bool Preset::ReadXml(const JOV_XmlNode& element) {
  if (!element) return false;
  m_nFlags = 0;
  element.GetAttribute("name", m_sName);
  ReadToolKindWord(element.FindAttribute("type"), m_nKind);
  for (const Field& field : kFields) {
    int64_t value = 0;
    // A value that is absent or outside 0 to 10000 leaves its flag clear and doesn't make the
    // reading fail.
    if (!element.GetAttribute(field.attribute, value) || value < 0 || value > kLargestValue)
      continue;
    this->*field.member = value;
    m_nFlags |= field.flag;
  }
  return true;
}

void Preset::WriteXml(JOV_XmlWriter& writer) const {
  (writer << "<preset").Attribute("name", m_sName);
  for (const Field& field : kFields)
    if (Has(field.flag)) writer.Attribute(field.attribute, this->*field.member);
  writer.Attribute("type", GetToolKindWord(m_nKind)) << " />\n";
}

void Preset::SavePreferences(JOV_Settings& store, const char* prefix) const {
  const std::string key = prefix;
  store.SetString((key + "_name").c_str(), m_sName);
  store.SetLong((key + "_offset").c_str(), m_nBladeOffset);
  store.SetString((key + "_type").c_str(), GetToolKindWord(m_nKind));
}

// The flags are neither saved nor loaded, so the offset counts only if the preset already has
// kBladeOffset.
void Preset::LoadPreferences(const JOV_Settings& store, const char* prefix) {
  const std::string key = prefix;
  store.GetString((key + "_name").c_str(), m_sName);
  store.GetLong((key + "_offset").c_str(), m_nBladeOffset);
  if (JOV_String word; store.GetString((key + "_type").c_str(), word))
    ReadToolKindWord(word, m_nKind);
}

/*
 * Produces the changing text of a template and keeps its settings as XML. Apply puts the text into
 * an object and then moves the value on, so that calls in a row give the successive copies their
 * own texts. For a date the value counts units from the start, and GetText fills the parts of the
 * resulting day into a pattern. The file source only stores its number, name and path.
 */
#include "document/text/template_source.h"

#include "document/text/text_object.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"

bool JOV_VektTemplateDataSource::CanApply(const JOV_VektObject& object) const {
  return object.IsTextGroup();
}

bool JOV_VektTemplateDataSource::Apply(JOV_VektObject& object) {
  if (!CanApply(object)) return false;
  // The text is made before the value moves, so the first copy gets the present value. An object
  // that is refused uses up none.
  AsText(&object)->ReplaceText(GetText());
  m_nValue += m_nStep;
  return true;
}

JOV_String JOV_VektTemplateDataSourceDate::GetFormat() const {
  constexpr const char* kFormats[] = {"{YYYY}-{MM}-{DD}", "{MM}-{DD}-{YYYY}", "{MM}/{DD}/{YYYY}",
                                      "{MM}-{DD}-{YY}",   "{MM}-{YYYY}",      "{mm} {DD}, {YYYY}"};
  // Any number outside 1 to 6, not just 0, leads to the custom pattern, which is why ReadXml
  // needn't limit it.
  return m_nFormat >= 1 && m_nFormat <= 6 ? kFormats[m_nFormat - 1] : m_sFormat;
}

JOV_String JOV_VektTemplateDataSourceDate::GetText() const {
  JOV_Date date = m_bFixedStart ? m_Start : JOV_Date();
  // The limit keeps the conversion to int and the twelvefold for years, at most 1,200,000, from
  // overflowing.
  const int count = int(std::clamp<int64_t>(m_nValue, -100'000, 100'000));
  if (m_nUnit == kDays)
    date.AddDays(count);
  else
    date.AddMonths(m_nUnit == kYears ? 12 * count : count);

  // Adding 100 keeps the leading zero: 7 becomes 107 and then "07", and 2021 becomes 121 and then
  // "21".
  const auto twoDigits = [](int number) { return std::to_string(100 + number % 100).substr(1); };
  const std::pair<std::string_view, std::string> parts[] = {
      {"{YYYY}", std::to_string(date.GetYear())},
      {"{YY}", twoDigits(date.GetYear())},
      {"{MM}", twoDigits(date.GetMonth())},
      {"{M}", std::to_string(date.GetMonth())},
      {"{mm}", std::string(date.GetMonthName())},
      {"{m}", std::string(date.GetMonthShortName())},
      {"{DD}", twoDigits(date.GetDay())},
      {"{D}", std::to_string(date.GetDay())},
      {"{dd}", std::string(date.GetWeekdayName())},
      {"{d}", std::string(date.GetWeekdayShortName())}};
  // The braces are part of each token, so {M} isn't found inside {MM}, and the search goes on
  // behind what was put in. For 7 March 2021, "{M}/{DD}/{YY}" becomes "3/07/21".
  std::string text = GetFormat().Std();
  for (const auto& [token, value] : parts)
    for (size_t at = 0; (at = text.find(token, at)) != text.npos; at += value.size())
      text.replace(at, token.size(), value);
  return text;
}

void JOV_VektTemplateDataSourceDate::WriteXml(JOV_XmlWriter& writer) const {
  writer << "<template_dsrc_date";
  writer.Attribute("i", m_nId).Attribute("n", m_sName);
  writer.Attribute("fmt", m_nFormat).Attribute("fmt_s", m_sFormat);
  writer.Attribute("start_type", int(m_bFixedStart)).Attribute("date_m", m_Start.GetMonth());
  writer.Attribute("date_d", m_Start.GetDay()).Attribute("date_y", m_Start.GetYear());
  writer.Attribute("auto_inc", m_nStep != 0).Attribute("auto_inc_type", int(m_nUnit));
  writer.Attribute("auto_inc_num", m_nStep) << " />\n";
}

void JOV_VektTemplateDataSourceDate::ReadXml(const JOV_XmlNode& element) {
  // Holds a number from the file to its range, so that the cast to Unit below gets one of the
  // three units.
  const auto read = [&](const char* name, int value, int lowest, int highest) {
    element.GetAttribute(name, value);
    return std::clamp(value, lowest, highest);
  };
  element.GetAttribute("i", m_nId);
  element.GetAttribute("n", m_sName);
  element.GetAttribute("fmt", m_nFormat);
  element.GetAttribute("fmt_s", m_sFormat);
  m_bFixedStart = read("start_type", 0, 0, 1);
  m_Start.SetDate(read("date_m", 1, 1, 12), read("date_d", 1, 1, 31),
                  read("date_y", 2000, 1, 9999));
  m_nUnit = Unit(read("auto_inc_type", kDays, kDays, kYears));
  bool goesOn = false;
  element.GetAttribute("auto_inc", goesOn);
  // Switched off, the step is 0 and Apply leaves the value alone. A negative step counts
  // backwards.
  m_nStep = goesOn ? read("auto_inc_num", 1, -100'000, 100'000) : 0;
}

void JOV_VektTemplateDataSourceFile::WriteXml(JOV_XmlWriter& writer) const {
  writer << "<template_dsrc_file";
  writer.Attribute("i", m_nId).Attribute("n", m_sName).Attribute("p", m_path) << " />\n";
}

void JOV_VektTemplateDataSourceFile::ReadXml(const JOV_XmlNode& element) {
  element.GetAttribute("i", m_nId);
  element.GetAttribute("n", m_sName);
  // Read by way of a string, so that the path changes only when the attribute is there.
  if (std::string path; element.GetAttribute("p", path)) m_path = path;
}

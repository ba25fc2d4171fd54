#pragma once

#include <cstdint>

#include "foundation/date.h"
#include "foundation/files/path.h"
#include "foundation/string.h"

class JOV_VektObject;
class JOV_XmlNode;
class JOV_XmlWriter;

/// Makes the changing text of a template, and fills it into a text object.
class JOV_VektTemplateDataSource {
 public:
  virtual ~JOV_VektTemplateDataSource() = default;

  virtual JOV_String GetText() const = 0;
  bool CanApply(const JOV_VektObject& object) const;
  /// Every place of the text keeps its style. The value goes on by a step for the next copy.
  bool Apply(JOV_VektObject& object);
  /// The value for the copy with that number.
  void SetIndex(int64_t index) { m_nValue = index * m_nStep; }

  int64_t m_nId = std::time(nullptr);
  JOV_String m_sName;
  int64_t m_nValue = 0;
  int64_t m_nStep = 0;
};

/// A date, as many days, months or years after its start as the value says.
class JOV_VektTemplateDataSourceDate : public JOV_VektTemplateDataSource {
 public:
  enum Unit : int { kDays = 0, kMonths = 1, kYears = 2 };

  JOV_String GetFormat() const;
  JOV_String GetText() const override;

  /// The element "template_dsrc_date".
  void WriteXml(JOV_XmlWriter& writer) const;
  void ReadXml(const JOV_XmlNode& element);

  int m_nFormat = 1;           // 1 to 6, or 0 for the pattern below
  JOV_String m_sFormat;        // with {YYYY} {YY}, {MM} {M} {mm} {m}, {DD} {D} {dd} {d}
  bool m_bFixedStart = false;  // else today
  JOV_Date m_Start;
  Unit m_nUnit = kDays;
};

/// Names the file whose entries a template is filled with.
struct JOV_VektTemplateDataSourceFile {
  /// The element "template_dsrc_file". What it lacks stays as it is.
  void WriteXml(JOV_XmlWriter& writer) const;
  void ReadXml(const JOV_XmlNode& element);

  int64_t m_nId = std::time(nullptr);
  JOV_String m_sName;
  JOV_Path m_path;
};

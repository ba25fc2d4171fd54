/*
 * Checks, compares and stores the settings that an attachment can hold. Each kind has its own
 * limits, and JOV_VektAttachment passes the question on to the one it carries. Sizes are brought
 * to inches before they are checked, so that the same limits serve for millimetres and document
 * units.
 */
#include "document/attachments/settings.h"

#include <cmath>
#include <tuple>

#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "geometry/units.h"

namespace {

constexpr double kMillimetresInAnInch = 25.4;
/// No blade or pen tells finer steps apart, and no mat is larger.
constexpr double kFinestInches = 0.002, kWidestInches = 1000;
constexpr int64_t kMostCrossHatches = 36;

// A value that is not a number fails both comparisons and so is refused, as is an infinite one.
bool IsStep(double inches) { return inches >= kFinestInches && inches <= kWidestInches; }

}  // namespace

double JOV_VektRhinestoneSettings::GetPitch() const {
  return (fStoneSize + fStoneSpacing) / kMillimetresInAnInch * kDocumentUnitsPerInch;
}

bool JOV_VektRhinestoneSettings::IsValid() const {
  // The spacing may be negative as long as the pitch holds: 1.5 mm stones with -1 mm between them
  // have a pitch of 0.5 mm, about 0.02 inches.
  return IsStep(fStoneSize / kMillimetresInAnInch) && IsStep(GetPitch() / kDocumentUnitsPerInch) &&
         nAutoAdjustSpacingThreshold >= 0 && nAutoAdjustSpacingThreshold <= 100;
}

bool JOV_VektRhinestoneSettings::operator==(const JOV_VektRhinestoneSettings& other) const {
  const auto tie = [](const JOV_VektRhinestoneSettings& s) {
    // A new field has to be added here, or changes to it go unnoticed.
    return std::tie(s.fStoneSize, s.fStoneSpacing, s.nAutoAdjustSpacingThreshold,
                    s.nAutoAdjustSpacing, s.bFillShape, s.bAutoAdjustSpacing, s.sStoneName);
  };
  return tie(*this) == tie(other);
}

bool JOV_VektLatticeSettings::IsValid() const {
  // A gap of 0 is allowed; the bars then touch.
  return IsStep(fWidth) && fGap >= 0 && IsStep(fWidth + fGap) && std::isfinite(fAngle) &&
         std::isfinite(fRotate);
}

void JOV_VektLatticeSettings::ReadXml(const JOV_XmlNode& element) {
  const std::string_view lines = element.FindAttribute("line");
  if (lines == "a") nLineTypes = kAll;
  if (lines == "h") nLineTypes = kHorizontal;
  if (lines == "v") nLineTypes = kVertical;
  element.GetAttribute("w", fWidth);
  element.GetAttribute("g", fGap);
  element.GetAttribute("a", fAngle);
  element.GetAttribute("r", fRotate);
  element.GetAttribute("i", bInverse);
}

void JOV_VektLatticeSettings::WriteXml(JOV_XmlWriter& writer) const {
  constexpr const char* kLines[] = {"", "h", "v", "a"};
  writer << "<lattice";
  // The flags serve as the index: 1 is "h", 2 is "v" and both together are "a". Without either the
  // text is empty, which ReadXml takes for no change.
  writer.Attribute("line", kLines[nLineTypes & kAll]).Attribute("w", fWidth).Attribute("g", fGap);
  writer.Attribute("a", fAngle).Attribute("r", fRotate).Attribute("i", bInverse) << " />\n";
}

bool JOV_VektLineFillSettings::IsValid() const {
  return IsStep(fSpacing) && std::isfinite(fAngle) && nCrossHatch >= 0 &&
         nCrossHatch <= kMostCrossHatches;
}

bool JOV_VektPierceData::IsValid() const { return IsStep(dSpacing); }

bool JOV_VektAttachment::IsValid() const {
  return std::visit([](const auto& record) { return record.IsValid(); }, settings);
}

bool JOV_VektAttachment::operator==(const JOV_VektAttachment& other) const {
  if (settings != other.settings) return false;
  const auto* stones = Get<JOV_VektRhinestoneSettings>();
  // The comparison above has already told different kinds apart, so the other side has rhinestones
  // as well.
  return !stones || stones->bSplitCircles == other.Get<JOV_VektRhinestoneSettings>()->bSplitCircles;
}

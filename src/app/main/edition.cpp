/*
 * Reads from an XML file which edition of the program this is, and derives from it the first-run
 * settings, the product code and the largest mat. GetEdition holds the one instance that the rest
 * of the program asks.
 */
#include "app/main/edition.h"

#include <algorithm>

#include "foundation/xml/xml_reader.h"
#include "workspace/settings/last_mat.h"

namespace {

// ReadWord turns a position in this list into the enum's value, and GetProductCode goes the other
// way, so the order must match the edition numbers.
constexpr std::string_view kBundles[] = {"",       "tovak",  "drellis", "brenmoor",
                                         "ambrey", "vossel", "marlune", "ulgrove"};
constexpr std::string_view kUnits[] = {"in", "mm", "cm"};
constexpr JOV_Point<int64_t> kA3(16540, 11690);

/// A word that isn't listed leaves the value.
template <class Enum, size_t count>
void ReadWord(std::string_view word, const std::string_view (&words)[count], Enum& value) {
  const auto* found = std::ranges::find(words, word);
  // The empty word is ruled out first: it would match the first entry of kBundles and overwrite
  // the value with 0.
  if (!word.empty() && found != std::end(words)) value = Enum(found - words);
}

}  // namespace

bool Edition::Read(const JOV_Path& file) {
  *this = {};
  JOV_XmlReader reader;
  // The reset comes before this, so after a failed read the edition holds its defaults and nothing
  // of an earlier file.
  if (!reader.Open(file) || !reader.GetRootNode()) return false;
  for (const JOV_XmlNode element : reader.GetRootNode().GetChildren()) {
    if (element.GetName() != "vekt_install") continue;
    ReadWord(element.FindAttribute("bundle"), kBundles, nNumber);
    ReadWord(element.FindAttribute("units"), kUnits, nUnits);
    if (element.FindAttribute("mat") == "a3") defaultMat = kA3;
    element.GetAttribute("site", sSite);
    element.GetAttribute("forum", sForum);
    element.GetAttribute("maker", sMakerSite);
    element.GetAttribute("store", sStore);
    element.GetAttribute("updates", sUpdates);
  }
  return true;
}

void Edition::ApplyFirstRunDefaults(JOV_VektAppSettings& settings) const {
  if (nNumber != kTovak && nNumber != kAmbrey && nNumber != kMarlune) return;
  settings.last_mat_units = int(nUnits);
  if (nNumber == kTovak) {
    settings.simplify_thresh = 10;
    // This edition takes only the units and the threshold, not the A3 mat and the grid below.
    return;
  }
  SetLastMatSize(settings, kA3, kA3);
  settings.user_grid_hdistance = 10 / 2.54;
  settings.user_grid_hsubdivisions = 5;
}

std::string Edition::GetProductCode() const {
  // An edition without a number goes by the code of kMarlune.
  return std::string(kBundles[nNumber == kNone ? kMarlune : nNumber]);
}

JOV_Point<int64_t> Edition::GetLargestMat() const {
  if (nNumber == kTovak) return {72050, 590560};
  if (nNumber == kAmbrey) return {72000, 196850};
  return {JOV_VektData::kMaxMatSize, JOV_VektData::kMaxMatSize};
}

Edition& GetEdition() {
  // Made at the first call, so it is ready even for callers that run during static initialisation.
  static Edition edition;
  return edition;
}

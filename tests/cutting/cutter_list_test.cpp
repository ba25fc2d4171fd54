/*
 * Builds the Markdown table of offered makes and models from the catalogue and requires
 * docs/cutters.md to hold just that text, so the page has to be written anew when the catalogue
 * changes. Models that find print marks by a sensor get a †.
 */
#include <cstdlib>
#include <map>

#include <gtest/gtest.h>

#include "cutting/models/catalogue.h"
#include "cutting/models/user_cutters.h"
#include "foundation/files/path.h"
#include "foundation/localized_text.h"
#include "support/source_folder.h"

TEST(CutterList, TheUsersPageNamesWhatIsOnOffer) {
  LoadEnglishBundle();
  std::map<std::string, std::string> makes;  // by their names in small letters
  for (const JOV_VektCutter* cutter : GetCutterCatalogue().GetCutters()) {
    if (!cutter->IsOffered()) continue;
    std::string key = cutter->GetCompanyName().Std();
    std::ranges::transform(key, key.begin(), [](unsigned char c) { return std::tolower(c); });
    // The small-letter key joins entries whose company names differ only in case and sorts the
    // rows without regard to it; the spelling met first heads the row.
    std::string& row = makes[key];
    JOV_VektCutter each = *cutter;
    for (const JOV_String& model : cutter->GetModelNames()) {
      row += (row.empty() ? "| " + cutter->GetCompanyName().Std() + " | " : ", ") + model.Std();
      ASSERT_TRUE(each.SelectModelByName(model));
      if (std::ranges::count(each.GetProfile().marks, PrintCutKind::kBySensor, &MarkOffer::kind))
        row += " †";
    }
  }
  std::string page =
      "# Cutters\n\nThe makes and models that Marlune offers. None has been tried for real yet: "
      "begin with a scrap.\n\nThose with a † find the marks of print and cut by themselves. On the "
      "others that offer it you aim at the marks by hand, even where the cutter has a sensor.\n\n"
      "| Make | Models |\n| --- | --- |\n";
  for (const auto& [key, row] : makes) page += row + " |\n";

  const JOV_Path file = InSourceTree("docs/cutters.md");
  // Written before the comparison, so a successful write also makes the test pass.
  if (std::getenv("MARLUNE_WRITE_CUTTERS")) file.WriteFile(page, true);
  EXPECT_EQ(file.ReadFile().value_or(""), page) << "MARLUNE_WRITE_CUTTERS=1 writes it anew";
}

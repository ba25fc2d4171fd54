// Reads and writes files as the program does, without a window.

#include <cstdio>

#include "document/objects/root.h"
#include "formats/format_table.h"
#include "foundation/localized_text.h"
#include "foundation/number_text.h"
#include "geometry/units.h"

namespace {

enum ExitCode { kWhole = 0, kNothing = 1, kPartial = 3 };

int Fail(const JOV_Path& file, const char* reason) {
  std::fprintf(stderr, "%s: %s\n", file.GetPathText().c_str(), reason);
  return kNothing;
}

int ShowUsage() {
  std::fputs(
      "marlune_convert [--dpi N] [--page] IN [OUT]\n"
      "    reads IN and writes OUT in the format of its ending; with --page only what lies\n"
      "    on the page of an SVG drawing is seen, as in a viewer\n"
      "Ends with 0 for a whole result, 3 for a partial one, 1 for none.\n",
      stderr);
  return kNothing;
}

/// A page just large enough; pictures show the objects on white with a small border.
JOV_VektExportOptions GetOptionsFor(const JOV_VektObject& objects, double dpi) {
  JOV_VektExportOptions options;
  options.fDpi = dpi;
  options.fPageWidth = std::max(objects.GetBounds().right, 1.0) / kDocumentUnitsPerInch;
  options.fPageHeight = std::max(objects.GetBounds().bottom, 1.0) / kDocumentUnitsPerInch;
  options.picture = {.resolution = dpi, .crop = true, .border = {16 / dpi, 16 / dpi}};
  return options;
}

}  // namespace

int main(int argc, char** argv) {
  LoadEnglishBundle();
  double dpi = 96;
  ImportOptions options;
  std::vector<JOV_Path> files;
  for (int i = 1; i < argc; ++i) {
    const std::string_view argument = argv[i];
    if (argument == "--dpi" && i + 1 < argc)
      dpi = TextToDouble(argv[++i]);
    else if (argument == "--page")
      options.flags |= kClipToPage;
    else if (argument.starts_with("--"))
      return ShowUsage();
    else
      files.emplace_back(argument);
  }
  if (files.empty() || files.size() > 2 || !(dpi > 0)) return ShowUsage();

  ImportResult result = ImportFile(files[0], options);
  const bool isWhole = result.IsWhole();
  if (!isWhole) Fail(files[0], result.GetMessage().GetString());
  if (!result.object) return kNothing;
  JOV_VektObjectRoot page;
  page.AddChild(std::move(result.object));
  if (files.size() == 2 && !ExportByExtension(page, files[1], GetOptionsFor(page, dpi)))
    return Fail(files[1], FindExportFormat(files[1]) ? "can't be written" : "unknown ending");
  return isWhole ? kWhole : kPartial;
}

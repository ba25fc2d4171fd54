// Reads and writes files as the program does, without a window.

#include <algorithm>
#include <cstdio>
#include <filesystem>

#include "cutting/driver/device.h"
#include "cutting/job/job_list.h"
#include "cutting/models/catalogue.h"
#include "document/data.h"
#include "document/drawing/drawn_box.h"
#include "document/objects/root.h"
#include "document/pages/page.h"
#include "formats/format_table.h"
#include "formats/other/cut_file_exporter.h"
#include "foundation/limits.h"
#include "foundation/localized_text.h"
#include "foundation/number_text.h"
#include "geometry/units.h"
#include "project/project_file.h"

namespace {

// With kPartial there is an output, or an import, that lacks something; wrong usage ends with
// kNothing too.
enum ExitCode { kWhole = 0, kNothing = 1, kPartial = 3 };

// Returns kNothing so that a caller can pass it on at once; callers that ignore the result use
// this to print a warning and go on.
int Fail(const JOV_Path& file, const char* reason) {
  std::fprintf(stderr, "%s: %s\n", file.GetPathText().c_str(), reason);
  return kNothing;
}

/// Nobody is there to cancel, so what follows the reading of a file has as much time as that.
int WithinBudget(const JOV_Path& from, const std::function<int()>& work) {
  // With an error code, file_size reports failure instead of throwing; an unknown size then counts
  // as 0.
  std::error_code unknown;
  const uint64_t size = std::filesystem::file_size(from.GetPathText(), unknown);
  int code = kNothing;
  const limits::Outcome outcome =
      limits::Run(limits::Budget::ForFile(unknown ? 0 : size), [&] { code = work(); });
  // Work that was cut short never assigned its code, which is still kNothing, so the reason is
  // printed here. Work that ended by itself with kNothing has reported its own reason and gets no
  // second message.
  return outcome == limits::Outcome::kDone || code != kNothing
             ? code
             : Fail(from, "is too large or too intricate");
}

int ShowUsage() {
  std::fputs(
      "marlune_convert [--dpi N] [--whole] IN [OUT]\n"
      "    reads IN and writes OUT in the format of its ending; a picture of an SVG drawing\n"
      "    shows its page, as a viewer does, and with --whole also what lies beyond\n"
      "marlune_convert --cutters\n"
      "    lists every model on offer: identifier, tab, model\n"
      "marlune_convert --cutter ID [--model NAME] IN OUT\n"
      "    writes the bytes that this machine gets, with its default settings\n"
      "Ends with 0 for a whole result, 3 for a partial one, 1 for none.\n",
      stderr);
  return kNothing;
}

/// A drawing's page cuts off what reaches beyond it. Cutters go by the lines themselves.
bool ShowsStrokes(const FileFormat& format) {
  // The exporter is made only to ask for its type, and lives until the end of this expression.
  return format.kind == FileFormat::kDrawing &&
         !dynamic_cast<const CutFileExporter*>(format.makeExporter().get());
}

/// A page just large enough, onto which the objects are moved; pictures show them on white with a
/// small border.
JOV_VektExportOptions GetOptionsFor(JOV_VektObject& objects, const FileFormat* format, double dpi) {
  JOV_VektExportOptions options;
  options.fDpi = dpi;
  JOV_Rect<double> box = Unite(objects.GetBounds(), objects.GetOutputBounds());
  if (format && ShowsStrokes(*format)) {
    box = Unite(box, GetDrawnBox(objects));
    // Moves only what lies left of or above the origin. A box from -10 to 50 is shifted by 10 and
    // then runs from 0 to 60; one from 5 to 50 stays where it is.
    const JOV_Point<double> shift{-std::min(box.left, 0.0), -std::min(box.top, 0.0)};
    objects.TransformPaths(Matrix3x3::Translation(shift.x, shift.y));
    box = box.Moved(shift.x, shift.y);
  }
  // The page reaches from the origin to the far edges, and is at least one document unit wide and
  // high, so that an empty or flat drawing still gets a page.
  options.fPageWidth = std::max(box.right, 1.0) / kDocumentUnitsPerInch;
  options.fPageHeight = std::max(box.bottom, 1.0) / kDocumentUnitsPerInch;
  // Dividing by the resolution keeps the border at 16 pixels for any dpi.
  options.picture = {.resolution = dpi, .crop = true, .border = {16 / dpi, 16 / dpi}};
  return options;
}

int ListCutters() {
  for (const BrandRow& row : GetAllBrands())
    for (const ModelRow& model : row.models)
      if (row.offered && model.listed) std::printf("%s\t%s\n", row.identifier, model.name);
  return kWhole;
}

std::optional<JOV_VektCutter> FindCutter(std::string_view identifier, const char* model) {
  for (const BrandRow& row : GetAllBrands()) {
    // Brands that the list leaves out are still found by their identifier, as long as they have a
    // driver.
    if (row.identifier != identifier || row.profile.driver == Driver::kNone) continue;
    JOV_VektCutter cutter(row);
    // A model name that doesn't fit this row lets the search go on, so rows that share an
    // identifier are tried in turn. Without a name, the first row wins with its preset model.
    if (!model || cutter.SelectModelByName(model)) return cutter;
  }
  return {};
}

/// On a mat that is large enough.
int Cut(std::unique_ptr<JOV_VektObject> design, const JOV_VektCutter& cutter,
        const JOV_Path& file) {
  JOV_VektData document;
  JOV_VektPage& page = document.AppendNewPage();
  const JOV_Rect<double> box = page.AddObject(std::move(design))->GetOutputBounds();
  // Rounded up to whole inches: a design that reaches 12.3 inches on a mat 12 wide gets one of 13
  // by 13. A mat that is wide enough keeps its size.
  const double inches = std::ceil(std::max(box.right, box.bottom) / kDocumentUnitsPerInch);
  if (inches > document.GetMatSize().x) document.SetMatSize(inches, inches);

  JOV_VektCutJobList jobs;
  // Without clipping, lines beyond the cutting area stay in the job. The list has to be prepared,
  // built and given its run options before a task is taken from it.
  jobs.Prepare(document, page, cutter, {.bClipToArea = false});
  jobs.Build({}, cutter);
  jobs.ApplyRunOptions({});
  const std::unique_ptr<JOV_VektDevice> device = CreateDevice(cutter);
  // Has to be set before Open, so that the bytes go to the file.
  device->SetDumpPath(&file, false);
  const CutTask task = jobs.MakeTask(0, cutter);
  if (!device->Open(task, nullptr)) return Fail(file, device->GetErrorText().GetString());
  // Only job 0 becomes a task, so with more than one step the file holds just the beginning.
  const bool isFirst = jobs.CountJobSteps() > 1;
  const bool isPlain = std::ranges::any_of(task.vParts, [&](const auto& outlines) {
    return std::ranges::any_of(
        outlines, [&](const CutOutline& outline) { return device->Lacks(outline.nAction); });
  });
  // These calls only warn: the file is written already, and the result below turns each of the
  // three cases into kPartial.
  if (isPlain) Fail(file, "cuts score or FlexCut lines like any other");
  if (isFirst) Fail(file, "holds only the first of several jobs");
  const std::string missing = jobs.FindShortfall(cutter).sText;
  if (!missing.empty()) Fail(file, missing.c_str());
  return isPlain || isFirst || !missing.empty() ? kPartial : kWhole;
}

/// With all of its pages.
int ConvertProject(const JOV_Path& from, const JOV_Path& to) {
  JOV_VektData data;
  JOV_VektDravoReader reader;
  const auto read = [&]() -> int {
    if (reader.Read(from, data)) return kWhole;
    // Thrown so that WithinBudget reports the size, not a damaged file.
    if (reader.GetError() == kProjectTooLarge) throw limits::Exceeded();
    return Fail(from, "is damaged, or no project");
  };
  if (WithinBudget(from, read) != kWhole) return kNothing;
  // Writing happens outside the budget, which covers the reading alone.
  if (!JOV_VektDravoWriter().Write(to, data)) return Fail(to, "can't be written");
  return reader.GetContext().damagedObjects > 0 ? kPartial : kWhole;
}

}  // namespace

// Takes one of three ways after parsing: project to project, input to a cutter's bytes, or input
// to a file in another format. The last two share one import, whose losses carry over into the
// exit code.
int main(int argc, char** argv) {
  LoadEnglishBundle();
  double dpi = 96;
  bool showsWhole = false;
  const char *identifier = nullptr, *model = nullptr;
  std::vector<JOV_Path> files;
  for (int i = 1; i < argc; ++i) {
    const std::string_view argument = argv[i];
    // An option that lacks its value fails this test and falls through to the check for unknown
    // options, which shows the usage.
    if (argument == "--dpi" && i + 1 < argc)
      dpi = TextToDouble(argv[++i]);
    else if (argument == "--whole")
      showsWhole = true;
    else if (argument == "--cutters")
      return ListCutters();
    else if (argument == "--cutter" && i + 1 < argc)
      identifier = argv[++i];
    else if (argument == "--model" && i + 1 < argc)
      model = argv[++i];
    else if (argument.starts_with("--"))
      return ShowUsage();
    else
      files.emplace_back(argument);
  }
  // Written this way round, the test turns away NaN as well as zero and negative values.
  if (files.empty() || files.size() > 2 || !(dpi > 0)) return ShowUsage();
  // A cutter needs both IN and OUT, and a model name means nothing without a cutter.
  if (identifier ? files.size() != 2 : model != nullptr) return ShowUsage();
  const std::optional<JOV_VektCutter> cutter =
      identifier ? FindCutter(identifier, model) : std::nullopt;
  if (identifier && !cutter) return Fail(JOV_Path(identifier), "no such cutter or model");

  // Projects go their own way because the import below yields a single object, while this keeps
  // all pages.
  if (!cutter && files.size() == 2 && FindProjectVersion(files[0]) && FindProjectVersion(files[1]))
    return ConvertProject(files[0], files[1]);
  const FileFormat* target = !cutter && files.size() == 2 ? FindExportFormat(files[1]) : nullptr;
  const bool showsPage = target && target->kind == FileFormat::kPicture && !showsWhole;
  ImportResult result = ImportFile(files[0], {.flags = showsPage ? kClipToPage : 0u});
  // Asked now, before the object is moved out of the result.
  const bool isWhole = result.IsWhole();
  // Notes are printed even for a whole import, and alone don't change the exit code.
  if (!isWhole || result.notes) Fail(files[0], result.GetMessage().GetString());
  if (!result.object) return kNothing;
  if (cutter) {
    const int code =
        WithinBudget(files[0], [&] { return Cut(std::move(result.object), *cutter, files[1]); });
    // A partial import lowers a whole cut to kPartial; a failed cut stays kNothing.
    return code == kWhole && !isWhole ? kPartial : code;
  }
  JOV_VektObjectRoot page;
  page.AddChild(std::move(result.object));
  unsigned warning = 0;
  const auto write = [&]() -> int {
    JOV_VektExportOptions options = GetOptionsFor(page, target, dpi);
    options.pWarning = &warning;
    if (ExportByExtension(page, files[1], options)) return kWhole;
    // An export may fail because the budget ran out. Checking it first lets WithinBudget give that
    // reason instead of blaming the output file.
    limits::Check(0);
    return Fail(files[1], target ? "can't be written" : "unknown ending");
  };
  // With IN alone nothing is written, and the exit code tells how well the file could be read.
  if (files.size() == 2 && WithinBudget(files[0], write) != kWhole) return kNothing;
  if (warning) Fail(files[1], JOV_String(warning).GetString());
  return isWhole && !warning ? kWhole : kPartial;
}

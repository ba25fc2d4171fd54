/*
 * Writes the current page to a file, from the menu command to the message at the end.
 * ExportCurrentPage gathers options from the page, the document and the cutter, and AskForOptions
 * lets the window that fits the format change them in place. The order matters, since a window may
 * drop the tiles or the marks, and the questions after it go by what is left. A refusal at any
 * question ends the export before anything is written. The writing itself runs behind a progress
 * window, under a limit on memory and with a way to cancel.
 */
#include "app/files/export_files.h"

#include "app/files/export_dialogs.h"
#include "app/files/format_filters.h"
#include "app/projects/project_files.h"
#include "cutting/ui/printing/print_commands.h"
#include "cutting/ui/tiling/tiling_dialog.h"
#include "document/current_cutter.h"
#include "document/drawing/drawn_box.h"
#include "document/output/output_tree.h"
#include "document/pages/page.h"
#include "document/pages/page_tiles.h"
#include "formats/format_table.h"
#include "foundation/files/file_types.h"
#include "foundation/limits.h"
#include "foundation/localized_text.h"
#include "ui/dialogs/message_box.h"
#include "ui/dialogs/progress_hud.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"

namespace {

enum ExportTexts : unsigned {
  kCancelText = 10027,
  kExportText = 108023,
  kExportingText = 108024,
  kFailedText = 108025,
  kNotWrittenText = 108026,
  kReplaceTilesText = 108027,
  kTilesExistText = 108028,
  kMarksOffText = 128200,
  kTooLargeText = 130701,
};

/// The choices are remembered only when the user goes on.
bool RunWindow(Workspace& workspace, ExportOptionsDialog& dialog, const char* form,
               JOV_VektExportOptions& options) {
  dialog.data.Load(workspace.GetSettings());
  // Both are set before the window opens, because its controls are set up from them.
  dialog.bHasMarks = options.pMarks != nullptr;
  dialog.bHasSelection = HasSelection(workspace);
  // Any other answer leaves the settings and the options untouched.
  if (dialog.DoModal(form, workspace.GetOwner()) != 'ok  ') return false;
  dialog.data.Store(workspace.GetSettings());
  dialog.data.CopyTo(options);
  return true;
}

/// Off the page no printer shows them, and no cutter finds the sheet.
bool ConfirmMarks(Workspace& workspace, const JOV_VektExportOptions& options) {
  // Without marks, or with all of them on the mat, there is nothing to ask.
  if (!options.pMarks || AreMarksOnMat(workspace)) return true;
  JOV_MessageBoxOptions question(workspace.GetOwner(), JOV_MessageBoxOptions::kYesNo);
  question.sDecline = JOV_String(kCancelText);
  question.sAgree = JOV_String(kExportText);
  return question.ShowById(kExportText, kMarksOffText) == 'ok  ';
}

bool AskForDrawing(Workspace& workspace, std::string_view extension,
                   JOV_VektExportOptions& options) {
  JOV_VektExportImageOptionsDialog dialog;
  // The others count in points.
  dialog.data.isSvg = dialog.bOffersCompatible = dialog.bOffersResolution = extension == "svg";
  // A single tile leaves nothing to choose, so the box needs two or more.
  dialog.bOffersTiles = options.vTiles.size() >= 2;
  dialog.bTiles = options.bPrefersTiles;
  if (!RunWindow(workspace, dialog, dialog.kForm, options)) return false;
  // The remembered choice is copied even when its box was hidden, so it is taken out again for
  // formats without it.
  options.bDesignSpaceCompatible &= dialog.bOffersCompatible;
  // An empty list means one file for the whole page.
  if (!dialog.bTiles) options.vTiles.clear();
  // Done before ConfirmMarks, which then has no question about marks that will not be written.
  if (!dialog.TakesMarks()) options.pMarks = nullptr;
  return ConfirmMarks(workspace, options);
}

bool AskForPicture(Workspace& workspace, std::string_view extension,
                   JOV_VektExportOptions& options) {
  // A picture is one file, so tiles are dropped before the window opens.
  options.vTiles.clear();
  // The window refers to these options while it is open; RunWindow writes to them after it has
  // closed.
  JOV_VektExportImageOptionsDialog4 dialog(workspace.GetCurrentPage()->GetRoot(), options,
                                           workspace.GetCurrentData()->GetUnits());
  dialog.bOffersTransparent = extension == "png";
  if (!RunWindow(workspace, dialog, dialog.kForm, options)) return false;
  options.picture.transparent &= dialog.bOffersTransparent;
  // For a cropped picture the question about marks is left out.
  return options.picture.crop || ConfirmMarks(workspace, options);
}

// The rows are looked up by a format's first extension, so a second spelling listed here would
// find nothing.
const ExportWindowRow kDrawingWindow({{"svg", "pdf", "eps"}, AskForDrawing});
const ExportWindowRow kPictureWindow({{"bmp", "jpg", "png", "tiff"}, AskForPicture});

bool AskForOptions(Workspace& workspace, const FileFormat& format, JOV_VektExportOptions& options) {
  const std::string_view extension = format.extensions[0];
  for (const ExportWindow& window : ExportWindowRow::GetAll())
    if (std::ranges::count(window.extensions, extension))
      return window.ask(workspace, extension, options);
  // A format without a window goes on unasked, as one file without marks.
  options.vTiles.clear();
  options.pMarks = nullptr;
  return true;
}

/// The file dialog has asked about the first file only.
bool MayWriteTiles(Workspace& workspace, const JOV_Path& path, size_t count) {
  // Starts at 1, as 0 is the file already asked about. The first file found to exist brings up the
  // question, and its answer holds for the rest.
  for (size_t index = 1; index < count; ++index)
    if (const JOV_Path file = JOV_VektObjectExporter::GetTilePath(path, index); file.FileExists())
      return Ask(workspace.GetOwner(), kReplaceTilesText, kTilesExistText,
                 file.GetFileName().c_str());
  return true;
}

/// The tiles reach a little beyond the objects, and would so exceed the paper that they are for.
void CropTiles(const JOV_VektObject& parent, JOV_VektExportOptions& options) {
  if (options.vTiles.size() < 2) return;
  // Measures what will be written, so with the selection alone when that was chosen.
  const JOV_Rect<double> drawn =
      GetDrawnBox(*MakeOutputTree(parent, options.bSelectionOnly * kSelectionOnly));
  // A tile from 0 to 10 over objects from 2 to 7 becomes 2 to 7. One with nothing in it keeps its
  // size and place in the list, so the numbers of the files do not shift.
  for (JOV_Rect<double>& tile : options.vTiles)
    if (const JOV_Rect<double> part = Intersect(tile, drawn); !part.IsEmpty()) tile = part;
}

// One body for both commands; the argument is passed on as the wish for tiles, which the window
// may still change.
template <bool kTiles>
void OnExport(Workspace& workspace) {
  JOV_VektExportDialog dialog;
  dialog.settings.initialPath = SuggestFile(*workspace.GetCurrentData(), "svg");
  if (dialog.DoModal(workspace.GetOwner())) ExportCurrentPage(workspace, dialog.GetPath(), kTiles);
}

// The second is the Export button of the tiling window.
const CommandRows kCommands{{.code = 'mExp', .run = OnExport<false>},
                            {.code = 'mExT', .run = OnExport<true>}};

}  // namespace

JOV_VektExportDialog::JOV_VektExportDialog() {
  constexpr std::string_view kOrder[] = {"svg", "bmp", "jpg", "png", "tiff", "fcm", "pdf", "plt"};
  settings.strTitle = settings.strPrompt = JOV_String(kExportText);
  settings.initialPath = "Untitled.svg";
  const auto& rows = FileFormatRow::GetAll();
  // A copy, since the shared table must keep its order.
  std::vector<FileFormat> formats(rows.begin(), rows.end());
  // Sorts by the place in kOrder. An extension that is not there, as eps, counts as past the end
  // and comes last, and the stable sort keeps such formats in the table's order.
  std::ranges::stable_sort(formats, {}, [&](const FileFormat& format) {
    return std::ranges::find(kOrder, format.extensions[0]);
  });
  for (const FileFormat& format : formats) {
    // As a project the one page would be offered the name of the file that holds all of them.
    if (!format.makeExporter || format.kind == FileFormat::kProject) continue;
    std::string title = FileTypeToDescription("*." + std::string(format.extensions[0]));
    // Only the name is translated: of "Drawing (*.svg)" that is "Drawing". The search runs from
    // the end, so brackets within the name stay part of it.
    if (const size_t end = title.rfind(" ("); end != title.npos)
      title.replace(0, end, TranslateName(title.substr(0, end)));
    AddFormatFilter(settings.filters, format, title);
  }
}

bool ExportCurrentPage(Workspace& workspace, const JOV_Path& path, bool bTiles) {
  JOV_VektPage* current = workspace.GetCurrentPage();
  const FileFormat* format = FindExportFormat(path);
  // Without a page or a format for this path it ends silently, with no message.
  if (!current || !format) return false;
  // The file is written from this copy, made before the windows open.
  const std::unique_ptr<JOV_VektPage> page = current->Clone();
  const CurrentCutter* cutter = GetCurrentCutter();
  // Owned here and merely pointed to by the options, so it has to live until the export is over.
  const std::unique_ptr<JOV_VektObject> marks = cutter ? cutter->MakeMarks(*current) : nullptr;
  const JOV_Point<double> size = workspace.GetCurrentData()->GetMatSizeOriented();
  JOV_VektExportOptions options{.fPageWidth = size.x, .fPageHeight = size.y, .pMarks = marks.get()};
  options.bPrefersTiles = bTiles;
  options.rcCutArea = workspace.GetCurrentData()->GetCutAreaOriented();
  options.bArrowAtLeft = workspace.GetCurrentData()->GetOrientation() == JOV_VektData::kHorizontal;
  // The design may have moved or grown since it was divided.
  JOV_VektTilingData tiling = current->GetTilingData();
  // The tiling is a copy, so fitting it leaves the page as it is.
  if (tiling.IsDivided()) FitTilesToPage(tiling, *current);
  for (const auto& tile : tiling.GetTiles()) options.vTiles.push_back(tiling.GetTileCutRect(tile));
  // The options come first, because they may clear the tiles whose files are then looked for.
  if (!AskForOptions(workspace, *format, options) ||
      !MayWriteTiles(workspace, path, options.vTiles.size()))
    return false;

  bool isWritten = false;
  unsigned warning = 0;
  // Points to a local that is read after the writing, to show a notice.
  options.pWarning = &warning;
  limits::Outcome outcome = limits::Outcome::kDone;
  WaitFor(workspace.GetOwner(), JOV_String(kExportingText), [&](const Cancel& cancel) {
    // The largest picture is there three times over, and how long it may take is up to the user.
    outcome = limits::Run({.bytes = 16 * limits::kPixels, .cancel = cancel}, [&] {
      // The tiles are cropped in here, so that measuring the objects falls under the limit as
      // well.
      CropTiles(page->GetRoot(), options);
      // If the run is stopped before this is assigned, isWritten stays false.
      isWritten = ExportByExtension(page->GetRoot(), path, options);
    });
  });
  // Remembered only once a file with marks is really there.
  if (isWritten && options.pMarks) RememberMarks(workspace);
  // A cancel by the user needs no message; otherwise the text tells a limit that was exceeded from
  // a file that could not be written.
  if (!isWritten && outcome != limits::Outcome::kCancelled)
    JOV_MessageBox(workspace.GetOwner(), kFailedText,
                   outcome == limits::Outcome::kExceeded ? kTooLargeText : kNotWrittenText,
                   path.GetFileName().c_str());
  else if (isWritten && warning)
    ShowNotice(workspace.GetOwner(), kExportText, warning);
  return isWritten;
}

#include "app/files/import_files.h"

#include <chrono>

#include "app/files/format_filters.h"
#include "app/files/page_choice.h"
#include "app/projects/project_files.h"
#include "document/appearance/line_styles.h"
#include "document/data.h"
#include "document/drawing/thumbnails.h"
#include "document/pages/page.h"
#include "document/pictures/image_object.h"
#include "editing/commands/placing.h"
#include "formats/format_table.h"
#include "graphics/gfx_context2d.h"
#include "project/project_file.h"
#include "ui/dialogs/filter_sets.h"
#include "ui/dialogs/message_box.h"
#include "ui/dialogs/progress_hud.h"
#include "workspace/file_openers.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

namespace {

enum ImportTexts : unsigned {
  kImportText = 1013,
  kImportingText = 108020,
  kFailedText = 108021,
  kPartialText = 108022,
  kImportedText = 130603,
};
constexpr int kImportHint = 10;

JOV_String NameIn(unsigned text, const JOV_Path& path) {
  return FormatString(text, path.GetFileName().c_str());
}

/// False when the user has cancelled it.
bool WaitForFile(Workspace& workspace, const JOV_Path& path,
                 const std::function<void(const Cancel&)>& read) {
  const bool isDone = WaitFor(workspace.GetOwner(), NameIn(kImportingText, path), read);
  workspace.Get<FileNotes>().SetCancelled(!isDone);
  return isDone;
}

ImportResult ReadOnWorker(Workspace& workspace, const JOV_Path& path, ImportOptions options) {
  options.svgResolution = workspace.GetSettings().GetSvgDpi();
  ImportResult result{.failure = ImportFailure::kUnreadable};
  WaitForFile(workspace, path, [&](const Cancel& cancel) {
    options.cancel = cancel;
    result = ImportFile(path, options);
  });
  return result;
}

/// Makes a photo that would cover the mat and more as small as that.
bool FitOntoMat(JOV_VektObject& imported, const JOV_VektData& document) {
  std::vector<JOV_VektObject*> pictures;
  imported.CollectVisibleImages(pictures);
  if (pictures.size() != 1) return false;
  // One in a drawing has its size from that.
  const JOV_VektObjectImage::Source& source = AsImage(*pictures[0])->GetSource();
  if (!source.path.Equals(imported.GetSourcePath())) return false;
  const double scale = GetScaleToFit(*source.picture, document);
  return scale < 1 && imported.ScaleBy(scale, scale);
}

void AddToPage(Workspace& workspace, ImportResult& result, std::optional<JOV_Point<double>> point) {
  if (FitOntoMat(*result.object, *workspace.GetCurrentData()) &&
      workspace.GetCurrentPage()->IsEmpty())
    point.reset();  // or it would hang over the edge wherever it is dropped
  const JOV_Rect<double> room = GetImportedRoom({result.object.get()});
  if (!point) point = FindPlace(workspace, {room.Width(), room.Height()});
  point = *point + result.object->GetPosition() - JOV_Point(room.left, room.top);
  // Saved projects keep only the file's name.
  point = StepAside(*workspace.GetCurrentPage(), *point, [&result](const auto& other) {
    return other.GetLabel() == result.object->GetLabel();
  });
  result.object->SetPosition(point->x, point->y);
  result.object->VisitLeaves([](const JOV_VektObject& leaf) {
    if (const JOV_VektStrokeDash* dash = leaf.GetDashSettings())
      GetLineStyles().FindOrAddStyle(*dash);
  });
  const JOV_VektObject& added = *workspace.AddObjectToPage(std::move(result.object));
  // A layer leaves their colours to its children, and these have none yet.
  for (const auto& child : added.GetChildren())
    if (child->GetLayerColor() == JOV_Color::kBlack)
      child->SetLayerColorRecursive(added.GetLayerColor());
}

/// A drawing says where its registration marks belong, or that it has none.
void TakeMarks(JOV_VektRegistrationArea& area, const ImportResult& result) {
  if (result.markMargins)
    area = {.mode = area.kRectangle, .rect = *result.markMargins};
  else if (area.mode == area.kRectangle)
    area = {};
}

/// The window in which the user has chosen a page stays when that gives nothing, and he has to know
/// why at once.
bool ImportOnePage(Workspace& workspace, const JOV_Path& path,
                   std::optional<JOV_Point<double>> point, const ImportOptions& options,
                   bool isChosenPage = false) {
  ImportResult result = ReadOnWorker(workspace, path, options);
  const JOV_String message = result.GetMessage();
  const bool isAdded = result.object != nullptr;
  FileNotes& notes = workspace.Get<FileNotes>();
  const unsigned title = result.IsWhole() ? kImportedText : isAdded ? kPartialText : kFailedText;
  if (isAdded) {
    if (!workspace.GetCurrentData()) {
      workspace.NewDocument();
      workspace.DeliverNotifications();  // the canvas, which tells the place, isn't laid out yet
    }
    UndoScope step(workspace, kImportText);
    AddToPage(workspace, result, point);
    if (const FileFormat* format = FindImportFormat(path); format && format->HasExtension("svg"))
      TakeMarks(workspace.GetCurrentPage()->GetRegistration(), result);
    // The other files that come in with it follow in the same step, in a new document too.
    step.Commit(notes.AreHeld() * UndoScope::kJoinPrevious);
  }
  if (message.IsEmpty()) return isAdded;
  if (isChosenPage && !isAdded)
    JOV_ReportError(workspace.GetOwner(), NameIn(title, path), "%s", message.GetString());
  else
    notes.Tell(path, title, message, !isAdded);
  return isAdded;
}

/// Less than none when the user has cancelled.
std::pair<const FileFormat*, int> CountPages(Workspace& workspace, const JOV_Path& path) {
  const FileFormat* format = nullptr;
  int count = 1;
  const auto read = [&](const Cancel& cancel) {
    const std::string bytes = path.ReadFile().value_or("");
    format = FindImportFormat(path, bytes);
    if (format && format->hasPages) count = format->makeImporter()->GetPageCount(bytes, cancel);
  };
  const bool isRead = WaitForFile(workspace, path, read);
  return {format, isRead ? count : -1};
}

void OnImport(Workspace& workspace) {
  workspace.GetWindow().ShowHint(kImportHint);
  JOV_VektImportDialog dialog;
  if (!dialog.DoModal(workspace.GetOwner())) return;
  OpenSideBySide(workspace, dialog.GetResult().vPaths, {}, [&](const JOV_Path& path, auto point) {
    ImportChosenFile(workspace, path, point);
  });
}

const CommandRows kCommands{{.code = 'mImp', .run = OnImport, .enabled = Always}};

// Whatever nobody else takes: a file's first bytes may tell what its name doesn't.
const FileOpenerRow kOpener({.takes = [](const JOV_Path&) { return true; },
                             .open = [](Workspace& workspace, const JOV_Path& path,
                                        auto point) { ImportFileIntoPage(workspace, path, point); },
                             .order = 100});

}  // namespace

bool ImportFileIntoPage(Workspace& workspace, const JOV_Path& path,
                        std::optional<JOV_Point<double>> point) {
  if (FindProjectVersion(path)) return ImportFileAsProject(workspace, path);
  const auto [format, pageCount] = CountPages(workspace, path);
  if (pageCount < 2) return pageCount >= 0 && ImportOnePage(workspace, path, point, {});
  const auto import = [&](int page) {
    return ImportOnePage(workspace, path, point, {.page = page}, true);
  };
  JOV_VektImportPdfDialog dialog(*format, path, pageCount, import);
  return dialog.DoModal(dialog.kForm, workspace.GetOwner()) == 'ok  ';
}

bool ImportChosenFile(Workspace& workspace, const JOV_Path& path,
                      std::optional<JOV_Point<double>> point) {
  const auto is = [&](const char* ending) {
    return StringCompareNoCase(path.GetExtension(), ending) == 0;
  };
  if (is("png")) return ImportOnePage(workspace, path, point, {.flags = kKeepPicture});
  if (is("plt") || is("hpgl"))
    return ImportFileIntoPage(workspace, path, point.value_or(JOV_Point<double>()));
  return ImportFileIntoPage(workspace, path, point);
}

JOV_VektImportDialog::JOV_VektImportDialog() {
  settings.strTitle = settings.strPrompt = JOV_String(kImportText);
  settings.bMultiple = true;
  for (const FileFormat& format : FileFormatRow::GetAll())
    if (format.makeImporter) AddFormatFilter(settings.filters, format);
  AddAllReadableFilter(settings.filters);
  settings.filters.AddAllFilesFilter();
}

bool JOV_VektImportDialog::DrawPreview(const JOV_Path& path, JOV_GfxContext2d& context) const {
  const JOV_VektAppSettings& preferences = JOV_VektAppSettings::Get();
  const FileFormat* format = FindImportFormat(path);
  if (!format || preferences.disable_open_preview) return false;
  if (format->kind == FileFormat::kPicture) return JOV_FileOpenDialog::DrawPreview(path, context);
  // The user is only looking through files: one that takes long goes without a picture.
  using Clock = std::chrono::steady_clock;
  const Clock::time_point end = Clock::now() + std::chrono::seconds(1);
  const ImportResult result =
      ImportFile(path, {.cancel = Cancel([end] { return Clock::now() > end; })});
  if (!result.object) return false;
  constexpr double kMargin = 4;
  context.Erase(0xFFFFFF);
  return DrawFileInRect(
      *result.object, context,
      {kMargin, kMargin, context.GetWidth() - kMargin, context.GetHeight() - kMargin});
}

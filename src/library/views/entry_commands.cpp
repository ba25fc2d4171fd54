/*
 * Carries out the commands on library entries: adding, linking, moving, trashing and marking them,
 * and showing their instructions, with m_pOwner as parent of the dialogs. The Choose methods only
 * ask for a path and hand it to AddFiles, LinkFolder or OnMoveFolderChosen, which also work with a
 * path that is already known. After a change on the disk m_Library.Refresh makes the library read
 * it again, while favorites and tags go through Mark into the library's own tables. For a link or
 * a move, an empty path as the answer means that it didn't take place.
 */
#include "library/views/entry_commands.h"

#include "document/data.h"
#include "foundation/files/in_folder.h"
#include "library/data/design_archive.h"
#include "library/views/libraries.h"
#include "library/views/shortcut_warning.h"
#include "ui/controls/web_browser.h"
#include "ui/dialogs/file_dialog.h"
#include "ui/dialogs/file_report.h"
#include "ui/dialogs/message_box.h"
#include "ui/dialogs/rename_dialog.h"
#include "workspace/data_list.h"
#include "workspace/file_openers.h"
#include "workspace/settings/app_folders.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kMoveTitle = 1031,
  kNotMoved = 3034,
  kProgram = 10000,
  kAddTitle = 122010,
  kLinkTitle = 122011,
  kNotTrashed = 122014,
  kTagsTitle = 122015,
  kTagsLabel = 122016,
  kNotStored = 122017,
  kNoInstructions = 122018,
  kNotUnlinked = 122019,
  kNotAddedTitle = 151401,
  kWrongKind = 151402,
  kNotCopied = 151403,
};

// Shows a page from the disk, which must stay there as long as the dialog is open.
class InstructionsDialog : public JOV_Dialog {
 public:
  explicit InstructionsDialog(JOV_Path page) : m_page(std::move(page)) {}

 private:
  void UpdateControls() override { m_Browser.NavigateToFile(m_page); }

  const JOV_Path m_page;
  JOV_WebBrowserControl m_Browser{this, 'page'};
};

}  // namespace

LibraryFileCommands::LibraryFileCommands(Workspace& workspace, LibraryKind kind, JOV_Dialog* owner)
    : m_Workspace(workspace), m_Library(workspace.Get<Libraries>().Get(kind)), m_pOwner(owner) {}

// The order of the tests matters: folders are linked whatever their name, and archives are set
// aside before the test of the file's kind. A file that fails is noted in the report and the loop
// goes on, so one bad file doesn't stop the rest.
JOV_Path LibraryFileCommands::AddFiles(const std::vector<JOV_Path>& files, const JOV_Path& folder) {
  JOV_Path last;
  std::vector<JOV_Path> archives;
  FileReport report;
  for (const JOV_Path& file : files) {
    const std::string name = file.GetFileName();
    const JOV_Path copy = FindFreeName(folder, name);
    if (file.FolderExists())
      last = LinkFolder(file, folder);
    else if (m_Library.GetKind() == LibraryKind::kDesigns && IsDesignArchive(file))
      archives.push_back(file);
    else if (!IsLibraryFile(m_Library.GetKind(), name))
      report.Add(name, kNotAddedTitle, JOV_String(kWrongKind), true);
    else if (!file.CopyTo(folder, copy.GetFileName(), false))
      report.Add(name, kNotAddedTitle, JOV_String(kNotCopied), true);
    else
      last = copy;
  }
  // Before the report, so that the library already knows the new files while the user reads it.
  m_Library.Refresh();
  report.Show(m_pOwner, kAddTitle);
  if (!archives.empty()) OpenFiles(m_Workspace, archives);
  return last;
}

JOV_Path LibraryFileCommands::ChooseFiles(const JOV_Path& folder) {
  JOV_FileOpenDialog dialog;
  dialog.settings.strTitle = JOV_String(kAddTitle);
  dialog.settings.bMultiple = true;
  return dialog.DoModal(m_pOwner) ? AddFiles(dialog.GetResult().vPaths, folder) : JOV_Path();
}

JOV_Path LibraryFileCommands::LinkFolder(const JOV_Path& source, const JOV_Path& folder) {
  if (JOV_VektAppSettings::Get().shortcut_warn &&
      JOV_VektShortcutWarningDialog().DoModal("JOVNS_VektShortcutWarningWindowController",
                                              m_pOwner) != 'ok  ')
    return {};
  std::string path = source.GetPathText();
  // A path such as /a/Shapes/ would leave no name after its last slash; without the slash the link
  // is called Shapes.
  if (path.ends_with('/')) path.pop_back();
  const JOV_Path link = FindFreeName(folder, JOV_Path(path).GetFileName());
  if (!source.CreateShortcut(link)) {
    JOV_ReportError(m_pOwner, FormatString(kNotAddedTitle, path.c_str()), "%s",
                    JOV_String(kNotCopied).GetString());
    return {};
  }
  m_Library.Refresh();
  return link;
}

JOV_Path LibraryFileCommands::ChooseFolderToLink(const JOV_Path& folder) {
  JOV_FolderChooseDialog dialog;
  dialog.settings.strTitle = JOV_String(kLinkTitle);
  return dialog.DoModal(m_pOwner) ? LinkFolder(dialog.GetPath(), folder) : JOV_Path();
}

void LibraryFileCommands::Unlink(const JOV_Path& link) {
  // The test for a link comes first, so that a real file or folder is never deleted here.
  if (!link.IsShortcut() || !link.DeleteFile()) JOV_MessageBox(m_pOwner, kProgram, kNotUnlinked);
  m_Library.Refresh();
}

void LibraryFileCommands::Mark(LibraryMarks::Table table, const JOV_VektFileEntry& entry,
                               const std::string& value) {
  if (!m_Library.GetMarks().Set(table, entry, value))
    JOV_MessageBox(m_pOwner, kProgram, kNotStored);
}

void LibraryFileCommands::ToggleFavorite(const JOV_VektFileEntry& entry) {
  // Any stored value that isn't empty makes the entry a favorite.
  const bool isOne = !m_Library.GetMarks().Get(LibraryMarks::kFavorites, entry).empty();
  Mark(LibraryMarks::kFavorites, entry, isOne ? "" : "1");
}

void LibraryFileCommands::EditTags(const JOV_VektFileEntry& entry) {
  // Goes in with the present tags and comes back with the edited ones, so it has to outlive the
  // dialog.
  JOV_VektRenameRequest request{kTagsTitle, kTagsLabel,
                                m_Library.GetMarks().Get(LibraryMarks::kTags, entry)};
  if (JOV_VektRenameDialog(request).Run(m_pOwner))
    Mark(LibraryMarks::kTags, entry, request.sName.Std());
}

JOV_Path LibraryFileCommands::ChooseMoveFolder(const JOV_VektFileEntry& entry) {
  JOV_FolderChooseDialog dialog;
  dialog.settings.strTitle = JOV_String(kMoveTitle);
  dialog.settings.initialPath = Libraries::GetUserFolder(m_Library.GetKind());
  return dialog.DoModal(m_pOwner) ? OnMoveFolderChosen(entry, dialog.GetPath()) : JOV_Path();
}

JOV_Path LibraryFileCommands::OnMoveFolderChosen(const JOV_VektFileEntry& entry,
                                                 const JOV_Path& folder) {
  if (!folder.FolderExists()) return {};
  JOV_Path file = entry.path;
  // Must come before the move, while the paths of the open documents still lead to their files. If
  // the move fails, follow is never called and they keep their paths.
  const auto follow = HoldProjects(file);
  if (!file.MoveTo(folder, false)) {
    JOV_MessageBox(m_pOwner, kProgram, kNotMoved);
    return {};
  }
  follow(file);
  m_Library.Refresh();
  return file;
}

// Walks up each open document's path, one slash at a time, until it meets the place. For the place
// /lib/Cars, /lib/Cars/red.svg is cut at 9 and /red.svg is kept; moved to /old/Cars, the document
// gets /old/Cars/red.svg. If the place is the file itself, the kept rest is empty.
std::function<void(const JOV_Path&)> LibraryFileCommands::HoldProjects(const JOV_Path& place) {
  std::vector<std::pair<JOV_VektData*, std::string>> open;  // with their paths in the place
  const JOV_VektDataList& documents = m_Workspace.GetDocuments();
  for (int i = 0; i < documents.GetCount(); ++i) {
    JOV_VektData* data = documents.GetAt(i);
    const std::string path = data->GetFilePath().GetPathText();
    size_t end = path.size();
    // Ends at 0 or npos when no part of the path is the place; a document without a path starts at
    // 0 and is passed over.
    while (end > 0 && end < std::string::npos && !JOV_Path(path.substr(0, end)).IsSameFile(place))
      end = path.rfind('/', end - 1);
    // Saving mustn't replace what somebody else has written into the file.
    if (end > 0 && end < std::string::npos && !data->HasFileChanged())
      open.emplace_back(data, path.substr(end));
  }
  // Holds plain pointers to the documents, so it must be called before one of them is closed.
  return [open](const JOV_Path& moved) {
    for (const auto& [data, path] : open) data->SetFilePath(moved.GetPathText() + path);
  };
}

void LibraryFileCommands::MoveToTrash(const JOV_VektFileEntry& entry) {
  if (!JOV_Path(entry.path).MoveFileToTrash())
    JOV_MessageBox(m_pOwner, kProgram, kNotTrashed, entry.title.c_str());
  // Also after a failure, so that the list shows what is really on the disk.
  m_Library.Refresh();
}

void LibraryFileCommands::ShowInstructions(const JOV_VektFileEntry& entry) {
  const JOV_Path working = JOV_VektAppFolders::GetWorkingFolder();
  // A free name gives each call a folder of its own, which can be deleted whole afterwards.
  const JOV_Path folder = FindFreeName(working, "instructions");
  const JOV_Path page = InFolder(folder, "index.html");
  const bool isMade = !working.IsEmpty() && folder.CreateFolder();
  // DoModal returns only when the dialog is closed, so the page isn't deleted while it is shown.
  if (isMade && entry.ExtractInstructions(folder) && page.FileExists())
    InstructionsDialog(page).DoModal("JOVNS_VektInstructionsWindowController", m_pOwner);
  else
    JOV_MessageBox(m_pOwner, kProgram, kNoInstructions, entry.title.c_str());
  // Also clears up after a failed extraction, but never touches a folder that wasn't created here.
  if (isMade) folder.DeleteFolder(true);
}

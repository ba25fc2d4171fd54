/*
 * Opens, imports, saves, reverts and closes projects, asking the user where something could be
 * lost. Opening reads the file into a new document, which the workspace gets only after that
 * succeeded, while an import reads into the current document inside an undo step; both end in the
 * same follow-up about damage, missing pictures and fonts. Saving looks for what the chosen format
 * can't keep before it writes, and settles path, saved state and recent list only after the write.
 * The closing commands ask where DescribeLoss finds something to lose. The recent list is read
 * from its file again each time it is listed or changed.
 */
#include "app/projects/project_files.h"

#include <algorithm>
#include <numeric>
#include <set>

#include <unistd.h>

#include "app/frame/mat_sizes.h"
#include "app/online/missing_designs.h"
#include "app/projects/picture_files.h"
#include "document/appearance/line_styles.h"
#include "document/current_cutter.h"
#include "document/data.h"
#include "document/output/output_tree.h"
#include "document/pages/page.h"
#include "editing/text/font_commands.h"
#include "effects/fills/line_fill_dialog.h"
#include "foundation/files/in_folder.h"
#include "foundation/limits.h"
#include "graphics/characters.h"
#include "graphics/gfx_context2d.h"
#include "project/earlier/losses.h"
#include "project/project_entry.h"
#include "project/project_file.h"
#include "project/recent_projects.h"
#include "ui/dialog.h"
#include "ui/dialogs/disk_wait.h"
#include "ui/dialogs/message_box.h"
#include "ui/dialogs/progress_hud.h"
#include "workspace/data_list.h"
#include "workspace/file_openers.h"
#include "workspace/recovery/auto_save.h"
#include "workspace/recovery/recovery.h"
#include "workspace/settings/app_folders.h"
#include "workspace/settings/app_settings.h"
#include "workspace/start_up_steps.h"
#include "workspace/tables/command_table.h"
#include "workspace/tables/list_table.h"
#include "workspace/undo/undo_manager.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

namespace {

using Box = JOV_MessageBoxOptions;
using Folders = JOV_VektAppFolders;

enum Texts : unsigned {
  kImportText = 1013,
  kAllProjectsText = 107000,
  kProjectText = 107001,
  kEarlierProjectText = 107002,
  kOpenProjectText = 107003,
  kSaveProjectText = 107004,
  kRevertText = 107005,
  kNoRecentText = 107006,
  kNoScoringText = 107007,
  kOtherVersionText = 154500,
  kLossesText = 120100,
  kLostText = 120101,
  kSaveAnywayText = 120102,
  kSaveChangesText = 10500,
  kChangesText = 10501,
  kNoFileText = 10503,
  kNotFoundText = 151620,
  kUnreadableText = 10505,
  kTooLargeText = 130702,
  kOpeningText = 130703,
  kSavingText = 151300,
  kNotSavedText = 151301,
  kReplaceTitle = 1266,
  kReplaceChangedText = 131280,
  kReplaceText = 90045,
};

// Recent projects. The file is the only list, so that two running copies add to the same.

JOV_Path GetRecentFile() { return Folders::GetFile(Folders::kRecent, "RecentProjects.dat"); }

// Takes the change as a member function, AddPath or Remove, and applies it to a list that was read
// just now. A list kept from earlier would drop what another copy has added since.
void ChangeRecent(void (JOV_RecentMenuData::*change)(const JOV_Path&), const JOV_Path& path) {
  JOV_RecentMenuData list;
  list.ReadFile(GetRecentFile());
  (list.*change)(path);
  list.WriteFile(GetRecentFile());
}

/// What the menu showed last: another copy may have changed the file since.
struct RecentMenu {
  std::vector<JOV_Path> paths;
};

/// A menu would cut off the end of a very long path, and with it the file's name.
std::string ShortenInTheMiddle(const JOV_Path& path) {
  // Counts characters, not bytes, so that none is cut apart. Of a path with 120 characters the
  // first 30 stay, the 31st becomes the ellipsis, the next 30 go and the last 59 stay: 30 + 1 + 59
  // = 90. As only paths of more than 90 get here, the range to erase has at least one character.
  constexpr long kMost = 90, kBeginning = 30;
  std::vector<std::string> characters = SplitCharacters(path.GetPathText());
  if (std::ssize(characters) > kMost) {
    characters[kBeginning] = "…";
    characters.erase(characters.begin() + kBeginning + 1,
                     characters.end() - (kMost - kBeginning - 1));
  }
  return std::accumulate(characters.begin(), characters.end(), std::string());
}

std::vector<MenuListEntry> ListRecent(Workspace& workspace) {
  std::vector<MenuListEntry> entries;
  // The assignment keeps the paths for OpenRecent, and the loop runs over what was kept, so that
  // entry and path have the same index.
  for (const JOV_Path& path : workspace.Get<RecentMenu>().paths = GetRecentProjects())
    entries.push_back({ShortenInTheMiddle(path)});
  // Disabled, as there is no path behind it that OpenRecent could look up.
  if (entries.empty()) entries.push_back({.title = JOV_String(kNoRecentText), .enabled = false});
  return entries;
}

// The index counts in the paths that ListRecent kept, not in the file's present list, so what
// opens is the entry that the user saw. It is taken off the list only when opening failed and the
// file can't be recognised as a project either.
void OpenRecent(Workspace& workspace, int index) {
  const JOV_Path path = workspace.Get<RecentMenu>().paths.at(size_t(index));
  // One whose opening was cancelled stays.
  if (!OpenDocument(workspace, path) && !ProbeProjectFile(path))
    ChangeRecent(&JOV_RecentMenuData::Remove, path);
}

/// False for what a stick that has gone leaves behind.
bool MayWriteIn(const JOV_Path& folder) {
  return folder.FolderExists() && access(folder.GetPathText().c_str(), W_OK) == 0;
}

/// Where the user was last.
JOV_Path GetStartFolder() {
  // GetRecentProjects leaves out files that aren't there, so this is the folder of the newest
  // project that can still be found. With an empty list it is the projects folder.
  JOV_Path folder;
  const std::vector<JOV_Path> recent = GetRecentProjects();
  return !recent.empty() && recent.front().GetParentFolder(folder)
             ? folder
             : Folders::Get(Folders::kMyProjects);
}

// Opening.

bool Read(Workspace& workspace, JOV_VektDravoReader& reader, const JOV_Path& path,
          JOV_VektData& data, unsigned flags) {
  reader.lineFillDefaults = GetLastLineFill(workspace);
  bool cancelled = false;
  reader.run = [&](const std::function<void()>& read) {
    const JOV_String status = FormatString(kOpeningText, path.GetFileName().c_str());
    WaitFor(workspace.GetOwner(), status, [&](const Cancel& cancel) {
      // Passes the question on and notes the answer. The reader fails after a cancel as it does
      // with a bad file, and this flag alone lets the code below return without an error message.
      const Cancel noted([&] { return cancelled = cancel.IsCancelled(); });
      // The largest possible number of bytes leaves cancelling as the only limit that is set here.
      limits::Run({.bytes = UINT64_MAX, .cancel = noted}, read);
    });
  };
  // Asked once and before reading, so that the message can tell a missing file, shown with its
  // whole path, from one that is there but unreadable or too large, shown by its name.
  const bool exists = path.FileExists();
  if (exists && reader.Read(path, data, flags)) return true;
  if (cancelled) return false;
  if (exists)
    JOV_MessageBox(workspace.GetOwner(), 10000,
                   reader.GetError() == kProjectTooLarge ? kTooLargeText : kUnreadableText,
                   path.GetFileName().c_str());
  else
    JOV_MessageBox(workspace.GetOwner(), 10000, kNoFileText, path.GetPathText().c_str());
  return false;
}

// No cutter counts as one that can't score: scores are then read as cuts.
unsigned GetScoreFlag() {
  return GetCurrentCutter() && GetCurrentCutter()->CanScore() ? 0u : kReadScoresAsCuts;
}

/// Once what was read is in the current document.
void FinishReading(Workspace& workspace, const JOV_VektDravoContext& found) {
  // Custom dashes that came with the file join the line styles, where an equal one isn't added
  // twice.
  for (const auto& page : workspace.GetCurrentData()->GetPages())
    page->GetRoot().VisitLeaves([](const JOV_VektObject& leaf) {
      const JOV_VektStrokeDash* dash = leaf.GetDashSettings();
      if (dash && dash->m_bCustom) GetLineStyles().FindOrAddStyle(*dash);
    });
  workspace.DeliverNotifications();  // it is seen behind the questions
  if (found.convertedScores > 0)
    workspace.GetWindow().SetStatusText(
        JOV_String(GetScoreFlag() ? kNoScoringText : kOtherVersionText));
  if (found.damagedObjects > 0)
    Box(workspace.GetOwner(), Box::kOk | Box::kWarning)
        .ShowById(107010, 107011, found.path.GetFileName().c_str(), int(found.damagedObjects));
  AskForMissingImages(workspace, found);
  if (!found.fontNames.empty()) AskForMissingFonts(workspace);
}

JOV_String ChooseRecoveredTitle(const Workspace& workspace, const JOV_Path& path) {
  const auto recovered = DescribeRecoveredProject(path);
  if (recovered && !recovered->title.empty()) return recovered->title;
  return workspace.GetDocuments().SuggestUntitledName();
}

/// The document that it replaces goes only when the file has been read as a whole.
bool OpenDocumentFile(Workspace& workspace, const JOV_Path& path, unsigned flags,
                      const JOV_VektData* replaced = nullptr) {
  const bool recovered = flags & kOpenRecovered;
  auto read = std::make_unique<JOV_VektData>();
  read->SetFilePath(path);
  JOV_VektDravoReader reader;
  // A recovered project is read without the score flag, so that its scores aren't turned into cuts
  // because of the cutter that happens to be chosen now. Until this succeeds the workspace knows
  // nothing of the new document, and a return here leaves the open ones as they were.
  if (!Read(workspace, reader, path, *read, recovered ? 0 : GetScoreFlag())) return false;
  const bool damaged = reader.GetContext().damagedObjects > 0;
  // Without its file a document is saved under another name, and that file keeps what was lost.
  if (recovered || damaged) read->SetFilePath({});
  if (recovered)
    read->SetTitle(ChooseRecoveredTitle(workspace, path));
  else if (damaged)
    read->SetTitle(path.GetFileName(JOV_Path::kWithoutExtension) + " 2");
  read->SetToolState(JOV_VektToolData::kArrow);

  const JOV_VektData& data = workspace.AddDocument(std::move(read));
  // The new document takes the old one's place before that is closed, because the place is the old
  // one's index, which is gone afterwards. After a damaged read both stay open, so that the user
  // can still compare or keep the old one.
  if (const JOV_VektDataList& documents = workspace.GetDocuments(); replaced && !damaged) {
    workspace.MoveDocument(documents.IndexOf(&data), documents.IndexOf(replaced));
    workspace.CloseDocument(*replaced);
  }
  if (recovered) {
    workspace.MarkChanged(Workspace::kDocuments);
    // The recovery file of a damaged read isn't given up, as it may hold more than could be read.
    if (!damaged) workspace.Get<JOV_VektAutoSave>().DeleteWhenSaved(data, path);
  } else {
    // Only files that the user knows get into the recent list, not recovery files.
    ChangeRecent(&JOV_RecentMenuData::AddPath, path);
  }
  FinishReading(workspace, reader.GetContext());
  if (!recovered && !replaced) ShowProjectRequirements(workspace);
  return true;
}

// Asked by the revert command, and by OpenDocument when the chosen file is already open with
// changes. The agreeing button answers 'ok  ' in a yes-or-no box too.
bool AskToRevert(Workspace& workspace) {
  Box question(workspace.GetOwner(), Box::kYesNo);
  question.sAgree = JOV_String(kRevertText);
  const JOV_String title = workspace.GetDocuments().GetShownTitle(*workspace.GetCurrentData());
  return question.ShowById(1432, 1433, title.GetString()) == 'ok  ';
}

// Each loss is the id of a text. They are joined to one string with a bullet line for each, so a
// single message can show any number of them.
bool AgreesToLosses(Workspace& workspace, int version, const std::vector<unsigned>& losses) {
  std::string list;
  for (const unsigned text : losses) list += "\n• " + JOV_String(text).Std();
  Box question(workspace.GetOwner(), Box::kOkCancel);
  question.sAgree = JOV_String(kSaveAnywayText);
  return question.ShowById(kLossesText, kLostText, version, list.c_str()) == 'ok  ';
}

/// What somebody else has saved there meanwhile would be lost.
bool MayReplace(Workspace& workspace, const JOV_VektData& data) {
  // Asked by OnSave alone, which writes to the project's own file without a file dialog.
  if (!data.HasFileChanged()) return true;
  Box question(workspace.GetOwner(), Box::kYesNo);
  question.sAgree = JOV_String(kReplaceText);
  return question.ShowById(kReplaceTitle, kReplaceChangedText,
                           data.GetFilePath().GetFileName().c_str()) == 'ok  ';
}

void OnOpenProject(Workspace& workspace) {
  JOV_VektOpenDravoDialog dialog;
  if (!dialog.DoModal(workspace.GetOwner())) return;
  OpenFiles(workspace, dialog.GetResult().vPaths);
}

void OnRevert(Workspace& workspace) {
  JOV_VektData& data = *workspace.GetCurrentData();
  if (!AskToRevert(workspace)) return;
  // The path is a copy because OpenDocumentFile closes data on the way and still needs the path
  // after that, for the recent list and the messages.
  if (const JOV_Path path = data.GetFilePath(); !path.IsEmpty()) {
    OpenDocumentFile(workspace, path, 0, &data);
    return;
  }
  // Without a file this may be the only copy, as of a recovered project: Undo brings it back.
  UndoScope step(workspace, kRevertText);
  data.Clear();
  data.AppendNewPage();
  step.Commit();
  // Comes after the commit, so that the emptied project is the state that counts as saved and
  // closing it asks nothing.
  workspace.GetUndoManager()->SetSaved();
}

bool IsModified(const Workspace& workspace, const JOV_VektData& data) {
  return workspace.GetDocuments().GetUndoManager(&data)->IsModified();
}

bool IsCurrentModified(Workspace& workspace) {
  // Without a document nothing is modified, which keeps Revert disabled.
  return workspace.GetCurrentData() && IsModified(workspace, *workspace.GetCurrentData());
}

/// Moved, renamed or deleted. One whose folder isn't there may come back with its disk.
bool HasGone(const JOV_Path& file) {
  JOV_Path folder;
  return file.GetParentFolder(folder) && !file.FileExists();
}

/// What is lost when a project is closed as it is: empty when its file has everything.
std::string DescribeLoss(const Workspace& workspace, const JOV_VektData& data) {
  // Two losses can occur alone or together: changes that aren't saved, and a file that is no
  // longer there. An unchanged project whose file was deleted gives the second text alone, and so
  // it is asked about too. With both, a blank line stands between them.
  std::string loss;
  if (IsModified(workspace, data))
    loss = FormatString(kChangesText, workspace.GetDocuments().GetShownTitle(data).GetString());
  const JOV_Path& file = data.GetFilePath();
  // A project that never had a file can't miss it, so only its changes count.
  if (file.IsEmpty() || file.FileExists()) return loss;
  return loss + (loss.empty() ? "" : "\n\n") +
         FormatString(kNotFoundText, file.GetPathText().c_str()).Std();
}

/// What becomes of the current project's changes. False when the user cancels or the save fails.
bool AskToSave(Workspace& workspace) {
  const JOV_VektData& data = *workspace.GetCurrentData();
  const std::string loss = DescribeLoss(workspace, data);
  if (loss.empty()) return true;
  workspace.DeliverNotifications();  // the user sees which one is meant
  if (JOV_Dialog* window = workspace.GetOwner()) window->BringToFront();
  const JOV_String title(IsModified(workspace, data) ? kSaveChangesText : kSaveProjectText);
  // The text is passed through "%s" because it contains titles and paths: a percent sign in one of
  // them would otherwise be taken for a format.
  const long answer =
      Box(workspace.GetOwner(), Box::kSaveCancelDontSave).Show(title, "%s", loss.c_str());
  // Save answers as OnSave does, so a cancelled file dialog or a failed write also keeps the
  // project open. 'No!!' goes on without saving, and any other answer is a cancel.
  return answer == 'ok  ' ? OnSave(workspace) : answer == 'No!!';
}

// The mat is remembered first, while the project is still the current one.
void CloseCurrent(Workspace& workspace) {
  RememberMat(workspace);
  workspace.CloseDocument(*workspace.GetCurrentData());
}

// Open is available without a document. Save, Save As and Close dereference the current document,
// so they need one to be there.
const CommandRows kCommands{{.code = 'open', .run = OnOpenProject, .enabled = Always},
                            {.code = 'save', .run = OnSave},
                            {.code = 'svas', .run = OnSaveAs},
                            {.code = 'rvrt', .run = OnRevert, .enabled = IsCurrentModified},
                            {.code = 'clos', .run = OnCloseProject},
                            {.code = 'clsa', .run = OnCloseAllProjects}};
const MenuListRow kRecent({.tag = 'lRec', .entries = ListRecent, .choose = OpenRecent});
// Quitting asks the same questions as closing all projects.
const QuitQuestionRow kUnsaved(AskToSaveAll);
const FileOpenerRow kOpener({.takes = IsProject,
                             .open = [](Workspace& workspace, const JOV_Path& path, auto) {
                               OpenDocument(workspace, path);
                             }});

}  // namespace

// The name is looked at first, so the contents are probed only when no version has the extension.
// A known extension is enough here even if the contents are something else; that shows when the
// file is read.
bool IsProject(const JOV_Path& path) { return FindProjectVersion(path) || ProbeProjectFile(path); }

// An open project is read again in two cases: it has changes and the user agrees to drop them, or
// it has none and its file has changed meanwhile. Otherwise it just stays in front, which counts
// as done and answers true. The flags matter only for a file that isn't open yet.
bool OpenDocument(Workspace& workspace, const JOV_Path& path, unsigned flags) {
  const JOV_VektData* open = workspace.GetDocuments().FindByPath(path);
  if (!open) return OpenDocumentFile(workspace, path, flags);
  workspace.SelectDocument(workspace.GetDocuments().IndexOf(open));
  const bool isRead =
      IsModified(workspace, *open) ? AskToRevert(workspace) : open->HasFileChanged();
  return !isRead || OpenDocumentFile(workspace, path, 0, open);
}

bool ImportFileAsProject(Workspace& workspace, const JOV_Path& path) {
  if (!workspace.GetCurrentData()) return OpenDocument(workspace, path);
  JOV_VektDravoReader reader;
  // Opened before the reading, since the reader works directly in the current document here. A
  // read that fails or is cancelled returns without Commit, so no finished step is left for it.
  UndoScope step(workspace, kImportText);
  const unsigned flags = kReadInsert | kReadReplaceEmptyPage | GetScoreFlag();
  if (!Read(workspace, reader, path, *workspace.GetCurrentData(), flags)) return false;
  step.Commit();
  // Has to come before FinishReading, which delivers the notifications so that the new pages are
  // seen behind its questions.
  workspace.Notify(Workspace::kPages | Workspace::kObjects | Workspace::kSelection);
  FinishReading(workspace, reader.GetContext());
  return true;
}

bool OnSave(Workspace& workspace) {
  const JOV_VektData& data = *workspace.GetCurrentData();
  const JOV_Path path = data.GetFilePath();
  // A project whose file was moved or deleted goes to Save As, instead of quietly making a new
  // file at the old place.
  if (!IsSavedInPlace(path) || HasGone(path)) return OnSaveAs(workspace);
  return MayReplace(workspace, data) && SaveDocument(workspace, path);
}

bool OnSaveAs(Workspace& workspace) {
  const JOV_VektData& data = *workspace.GetCurrentData();
  JOV_FileSaveDialog dialog;
  dialog.settings.strTitle = JOV_String(kSaveProjectText);
  dialog.settings.bPreview = false;
  dialog.settings.initialPath = SuggestFile(data, kProjectExtension, GetStartFolder());
  // The first version that can be written gets the plain title, and those after it are named as
  // earlier ones by their number, so the order of the table matters. The extension of the chosen
  // name later tells SaveDocument which version is meant.
  for (const ProjectVersion& version : ProjectVersionRow::GetAll()) {
    if (!version.isWritten) continue;
    const std::string pattern = "*." + std::string(version.extensions.front());
    const JOV_String title = dialog.settings.filters.GetCount() == 0
                                 ? JOV_String(kProjectText)
                                 : FormatString(kEarlierProjectText, version.number);
    dialog.settings.filters.AddFilter(title.Std() + " (" + pattern + ")", {pattern});
  }
  return dialog.DoModal(workspace.GetOwner()) && SaveDocument(workspace, dialog.GetPath());
}

bool SaveDocument(Workspace& workspace, const JOV_Path& path) {
  JOV_VektData& data = *workspace.GetCurrentData();
  // Null when no version has the extension. Then, as for a version that isn't written, no losses
  // are looked for.
  const ProjectVersion* version = FindProjectVersion(path);
  const std::vector<unsigned> losses =
      version && version->isWritten ? FindLosses(data, version->number) : std::vector<unsigned>();
  // Asked before anything is written, so a refusal leaves both disk and document untouched. Losses
  // are only found with a version, so the pointer isn't null here.
  if (!losses.empty() && !AgreesToLosses(workspace, version->number, losses)) return false;
  // With embedding switched off, pictures are written as links to their files. Those are the ones
  // that may be missing when the project is opened again.
  const unsigned linking = workspace.GetSettings().embed_image_dravo ? 0u : kWriteLinkedImages;
  JOV_VektDravoWriter writer;
  writer.finish = [&workspace](const std::function<void()>& work) {
    WaitForDisk(workspace.GetOwner(), JOV_String(kSavingText), work);
  };
  // A failed write returns before path, saved state and recent list are touched, so the project
  // still counts as unsaved.
  if (!writer.Write(path, data, kWritePagePreview | linking)) {
    JOV_MessageBox(workspace.GetOwner(), 10000, kNotSavedText, int(writer.GetError()));
    return false;
  }
  // Another open project that was in this file is in none now.
  const JOV_VektDataList& documents = workspace.GetDocuments();
  // If one open project lies in the file Rose and another is saved over it, the first loses its
  // path and gets " 2" after its title. It is marked as changed because its contents are on no
  // disk now, and without a path DescribeLoss would otherwise find nothing to ask about.
  JOV_VektData* before = documents.FindByPath(path);
  if (before && before != &data) {
    const JOV_String title = before->GetTitle();
    before->SetFilePath({});
    before->SetTitle(title.Std() + " 2");
    documents.GetUndoManager(before)->SetDirty();
  }
  // A file that lacks something is only a copy: the project isn't saved by it, and stays where it
  // is.
  const bool isWhole = losses.empty();
  // The project moves to the written file when nothing was lost, when it was its own file already,
  // or when it had none. One that lies in Rose and is saved with losses under another name
  // therefore stays in Rose, and its unsaved changes still count as unsaved.
  if (isWhole || before == &data || data.GetFilePath().IsEmpty()) data.SetFilePath(path);
  if (isWhole) workspace.GetUndoManager()->SetSaved();
  workspace.Notify(Workspace::kDocuments);
  ChangeRecent(&JOV_RecentMenuData::AddPath, path);
  return true;
}

bool OnCloseProject(Workspace& workspace) {
  // What the tool is still doing is ended first, so that its changes are there when the project is
  // checked for losses.
  workspace.GetWindow().EndToolAction();
  if (!AskToSave(workspace)) return false;
  CloseCurrent(workspace);
  return true;
}

bool AskToSaveAll(Workspace& workspace) {
  workspace.GetWindow().EndToolAction();
  const JOV_VektDataList& documents = workspace.GetDocuments();
  // A project that the user chose not to save still has its loss, and the next round would ask
  // about it again without this set.
  std::set<const JOV_VektData*> answered;
  int index = documents.IndexOf(workspace.GetCurrentData());
  // Goes backwards from the current document and around the end, until all have been passed in a
  // row without a question. With three documents and the second one current the indexes are 1, 0,
  // 2. An answer sets the count to 0 and the loop raises it to 1, which stands for the document
  // just answered. Without documents the loop doesn't run and the answer is true.
  for (int passed = 0; passed < documents.GetCount(); ++passed, --index) {
    if (index < 0) index = documents.GetCount() - 1;
    const JOV_VektData& data = *documents.GetAt(index);
    if (answered.contains(&data) || DescribeLoss(workspace, data).empty()) continue;
    workspace.SelectDocument(index);
    if (!AskToSave(workspace)) return false;
    answered.insert(&data);
    passed = 0;  // it may have been saved in the file of one that had no changes
  }
  return true;
}

// Relies on another document becoming current after each closing, and none after the last. Changes
// are dropped, so the questions have to be asked before.
void CloseAll(Workspace& workspace) {
  while (workspace.GetCurrentData()) CloseCurrent(workspace);
}

bool OnCloseAllProjects(Workspace& workspace) {
  if (!AskToSaveAll(workspace)) return false;
  CloseAll(workspace);
  return true;
}

std::vector<JOV_Path> GetRecentProjects() {
  JOV_RecentMenuData list;
  list.ReadFile(GetRecentFile());
  list.RemoveMissingFiles();  // not for good: a disk may come back
  return list.GetPaths();
}

void ClearRecentProjects() { JOV_RecentMenuData().WriteFile(GetRecentFile()); }

JOV_VektOpenDravoDialog::JOV_VektOpenDravoDialog() {
  settings.strTitle = JOV_String(kOpenProjectText);
  settings.initialPath = GetStartFolder();
  settings.bMultiple = true;
  // Takes the extensions of all versions, those that can't be written included, while OnSaveAs has
  // a filter for each written one. The filter for all files is there for projects with a foreign
  // name, which IsProject finds by their contents.
  std::vector<std::string> patterns;
  for (const ProjectVersion& version : ProjectVersionRow::GetAll())
    for (const std::string_view extension : version.extensions)
      patterns.push_back("*." + std::string(extension));
  settings.filters.AddFilter(JOV_String(kAllProjectsText), {patterns.begin(), patterns.end()});
  settings.filters.AddAllFilesFilter();
}

bool JOV_VektOpenDravoDialog::DrawPreview(const JOV_Path& path, JOV_GfxContext2d& context) const {
  // The extension is checked first, so no other file is opened just because it is under the
  // choice.
  return FindProjectVersion(path) &&
         JOV_VektFileEntryDravo(path).DrawPreview(context, context.GetRect());
}

JOV_Path SuggestFile(const JOV_VektData& data, const std::string& extension,
                     const JOV_Path& folder) {
  const bool isWhole = extension == kProjectExtension;
  // A project is named by its title, anything else by its current page. A slash would be read as a
  // folder: "Cards 1/2" becomes "Cards 1-2".
  std::string name = (isWhole ? data.GetTitle() : NamePage(data)).Std() + '.' + extension;
  std::ranges::replace(name, '/', '-');
  JOV_Path file = data.GetFilePath(), parent;
  // Beside its own file the name is used as it is, even if such a file exists. Only the way below
  // looks for a free name, for a project without a file or with a folder that can't be written in.
  if (file.GetParentFolder(parent) && MayWriteIn(parent)) {
    file.SetFileName(name);
    return file;
  }
  const JOV_Path own = data.GetFolder();
  return FindFreeName(MayWriteIn(own) ? own : folder, name);
}

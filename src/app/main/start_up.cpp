/*
 * Brings the program up in a fixed order, takes in files from later starts and shuts it down. The
 * constructor reads the settings, prepares folders, loads tables behind a splash screen, makes the
 * window and runs the registered steps of each phase. Files from the command line and from later
 * starts wait in one list, which a timer empties once nothing relies on the current document.
 * Quitting goes through MayQuit, which asks, closes and saves; its consent also decides whether
 * the destructor deletes the working folder.
 */
#include "app/main/start_up.h"

#include <QApplication>
#include <QStandardPaths>
#include <filesystem>

#include "app/frame/mat_sizes.h"
#include "app/main/about_box.h"
#include "app/main/edition.h"
#include "app/main/languages.h"
#include "app/main/main_window.h"
#include "app/main/shared_preferences.h"
#include "app/main/window_place.h"
#include "app/projects/project_files.h"
#include "cutting/models/user_cutters.h"
#include "cutting/ui/run/cut_ui.h"
#include "document/data.h"
#include "document/objects/object_defaults.h"
#include "document/pages/page.h"
#include "foundation/localized_text.h"
#include "foundation/log.h"
#include "foundation/support_log.h"
#include "foundation/system.h"
#include "platform/file_address.h"
#include "platform/language.h"
#include "platform/main_queue.h"
#include "ui/dialogs/message_box.h"
#include "ui/native/dialog_impl.h"
#include "ui/native/pictures.h"
#include "workspace/data_list.h"
#include "workspace/file_openers.h"
#include "workspace/settings/app_folders.h"
#include "workspace/settings/app_settings.h"
#include "workspace/undo/undo_manager.h"

namespace {

using platform::Folder;
using Quit = platform::Application::Quit;

enum Texts : unsigned {
  kLogTitle = 123200,
  kLogText = 123201,
  kResetTitle = 123202,
  kResetText = 123203
};

constexpr char kLogOption[] = "--log";
constexpr int kPendingMilliseconds = 100;

JOV_Path GetFile(Folder folder, std::string_view name) {
  JOV_Path file;
  file.SetSystemFolderFilePath(name, folder);
  return file;
}

/// Such a file asks for something at the next start alone.
bool TakeMarkerFile(const char* name) {
  const JOV_Path marker = GetFile(Folder::kDesktop, name);
  const bool found = marker.FileExists();
  if (found) marker.DeleteFile();
  return found;
}

/// Some desktops hand over the addresses of files. Names stay bytes: not all are UTF-8.
std::vector<JOV_Path> GetFiles(const std::vector<std::string>& arguments) {
  std::vector<JOV_Path> files;
  for (const std::string& argument : arguments) {
    // Options such as "--log" aren't files.
    if (argument.starts_with("--")) continue;
    const std::string name = platform::FileOfAddress(argument).value_or(argument);
    std::error_code error;
    // Names are made absolute here because HandOver may pass them to a running program with
    // another current folder. In /home/u, "a/../b" becomes "/home/u/b".
    files.emplace_back(std::filesystem::absolute(name, error).lexically_normal().string());
  }
  return files;
}

void SpeakLanguage(JOV_VektAppSettings& settings) {
  // The desktop is asked only when no language is stored; its match then stays in the settings.
  if (settings.lang_code.IsEmpty())
    settings.lang_code = MatchLanguage(platform::GetDesktopLanguages()).code;
  SelectLanguageFolder(settings.lang_code);
}

void RestoreLastColors(Workspace& workspace) {
  const JOV_VektAppSettings& settings = workspace.GetSettings();
  workspace.GetDefaultAppearance().fillColor = settings.last_fillcolor;
  workspace.GetDefaultAppearance().strokeColor = settings.last_strokecolor;
}

/// Every start begins with a plain fill and stroke. Where there is none now, they get the usual
/// colour: the one that was there before may be white, and hide what lies below.
void RememberLastColors(Workspace& workspace) {
  const JOV_VektAppearance& look = workspace.GetDefaultAppearance();
  // Only the fill is set here, so the stroke keeps the default colour of the type.
  const JOV_VektAppearance usual{.fillColor = GetObjectDefaults().color};
  JOV_VektAppSettings& settings = workspace.GetSettings();
  settings.last_fillcolor = look.fillType == FillType::kColor ? look.fillColor : usual.fillColor;
  settings.last_strokecolor =
      look.strokeType == StrokeType::kNone ? usual.strokeColor : look.GetStrokeColor();
}

/// What joins the page of a job would be cut with its next sheet.
void OpenBesideJob(Workspace& workspace, std::vector<JOV_Path> files) {
  const JOV_VektPage* page = workspace.GetCurrentPage();
  // With nothing on the page there is no job to protect, and the files open in the usual way.
  if (!page || page->IsEmpty()) return OpenFiles(workspace, files);
  const JOV_VektDataList& documents = workspace.GetDocuments();
  // Taken before NewDocument, which makes another document the current one.
  const int job = documents.IndexOf(workspace.GetCurrentData());
  const JOV_VektData& own = workspace.NewDocument();
  // Behind a project they would land in that, which may be the job's.
  std::ranges::stable_partition(files, std::not_fn(IsProject));
  OpenFiles(workspace, files);
  // An unmodified document has taken in nothing and is closed again. The job is selected first if
  // the new document is still in front; a project that was opened stays current.
  if (documents.GetUndoManager(&own)->IsModified()) return;
  if (workspace.GetCurrentData() == &own) workspace.SelectDocument(job);
  workspace.CloseDocument(own);
}

/// Each document's serial with that of its last change.
std::vector<std::pair<int64_t, int64_t>> ListRevisions(const JOV_VektDataList& documents) {
  // Two equal lists mean the same documents in the same order, unchanged in between. MayQuit
  // relies on this.
  std::vector<std::pair<int64_t, int64_t>> revisions;
  for (int i = 0; i < documents.GetCount(); ++i) {
    const JOV_VektData* data = documents.GetAt(i);
    revisions.emplace_back(data->GetSerial(), documents.GetUndoManager(data)->GetRevision());
  }
  return revisions;
}

}  // namespace

AppDelegate::AppDelegate(const std::vector<std::string>& arguments) {
  QApplication::setWindowIcon(GetPicture("marlune"));
  LoadEnglishBundle();
  // This comes before the folders, so that a message about those appears in the user's language.
  LoadSettings();
  PrepareFolders();
  LoadInitFile(JOV_VektAppFolders::GetFile(JOV_VektAppFolders::kShared, "Setup/Init_Cutter.xml"));
  // Besides the marker file, the option or a held Alt key asks for the log.
  CheckDiagnosticFiles(std::ranges::count(arguments, kLogOption) ||
                       QGuiApplication::queryKeyboardModifiers().testFlag(Qt::AltModifier));
  {
    // The block ends the life of the splash screen before the window is shown.
    JOV_XAppSplashScreen splash(JOV_XAppAboutBoxInfo::GetOwn());
    for (const StartUpLoad& row : StartUpLoadRow::GetAll()) {
      LogStep(row.name);
      if (row.statusText) splash.SetMessageById(row.statusText);
      row.load();
    }
    LogStep("Get Menus");
    m_pWindow = std::make_unique<JOV_VektWorkspaceUI>();
    GetWorkspace().ApplyPreferences();
    RestoreLastColors(GetWorkspace());
    PlaceWindow();
    RunSteps(StartUpPhase::kWindowMade);
  }
  LogStep("Show Work");
  m_pWindow->Open();
  // Set only now, because MayQuit needs the window and its workspace.
  platform::Application::OnQuitRequest([this](auto quit) { return MayQuit(quit); });
  RunSteps(StartUpPhase::kWindowShown);
  OpenWhenIdle(GetFiles(arguments));
  // The files just queued aren't open yet and don't count here. Without a welcome pane there has
  // to be a document, unless a step has already made one.
  if (!GetWorkspace().GetCurrentData() && !FramePaneRow::Find(FramePlace::kWelcome))
    GetWorkspace().NewDocument();
  LogStep("Init Done");
  // The global pointer goes first, so that it never points to a deleted log.
  g_pSupportLog = nullptr;
  m_pSupportLog.reset();
  // Cleared after two phases of steps, which can still see a first run. Those of kRunning no
  // longer do.
  JOV_VektAppSettings::Get().first_run = false;
  // Runs from the event loop. The weak pointer expires with this object, and the call then does
  // nothing.
  platform::PostToMain([this, alive = std::weak_ptr(m_pAlive)] {
    if (!alive.expired()) RunSteps(StartUpPhase::kRunning);
  });
}

AppDelegate::~AppDelegate() {
  // The handler refers to this object and the window, so it is removed before either goes.
  platform::Application::OnQuitRequest({});
  m_pWindow.reset();
  // Without the user's word, as when the display has gone, unsaved work stays to be recovered.
  if (m_bQuitConfirmed) JOV_VektAppFolders::DeleteWorkingFolder();
  LogInfo("Ended");
  CloseLog();
}

bool AppDelegate::HandOver(platform::StartRelay& relay, const std::vector<std::string>& arguments) {
  if (std::ranges::count(arguments, kLogOption)) return false;  // it is a start that is wanted
  platform::StartRelay::Files files;
  for (const JOV_Path& file : GetFiles(arguments)) files.push_back(file.GetPathText());
  return relay.HandOver(files);
}

void AppDelegate::OnLaterStart(const platform::StartRelay::Files& files) {
  QWidget* window = NativeView<QWidget>(*m_pWindow);
  window->setWindowState(window->windowState() & ~Qt::WindowMinimized);
  // X11 has it stay behind if a window was used since the last event that Qt has heard of. Any
  // change of the window's own brings a new one.
  window->setWindowIcon(window->windowIcon());
  m_FrontTimer.Start(
      kPendingMilliseconds,
      [this] {
        // Behind an open question the main window would take the keys from it.
        if (QWidget* question = QApplication::activeModalWidget())
          question->activateWindow();
        else
          m_pWindow->BringToFront();
      },
      true);
  // Without files this does nothing, and the later start only brings the window forward.
  OpenWhenIdle({files.begin(), files.end()});
}

void AppDelegate::OpenWhenIdle(const std::vector<JOV_Path>& files) {
  // Who sees nothing happen clicks again.
  for (const JOV_Path& file : files)
    if (!std::ranges::count(m_PendingOpenPaths, file.GetPathText(), &JOV_Path::GetPathText))
      m_PendingOpenPaths.push_back(file);
  if (!files.empty()) m_PendingTimer.Start(kPendingMilliseconds, [this] { OpenPendingFiles(); });
}

void AppDelegate::OpenPendingFiles() {
  const bool isCutting = GetWorkspace().Get<JOV_VektCutUI>().IsRunning();
  // Remembered from one attempt to the next: if a cut was running at any of them, the files open
  // beside the job even when it has ended since.
  m_bPendingSinceCut |= isCutting;
  // An open window, a menu or a drag relies on the current document staying what it is.
  if (isCutting || QApplication::activeModalWidget() || QApplication::activePopupWidget() ||
      QApplication::mouseButtons() || m_bAsking || m_bQuitConfirmed)
    return;
  // The timer stops only here. An attempt at a bad moment returns above and leaves it running, so
  // another follows.
  m_PendingTimer.Stop();
  // The list is emptied before anything opens, so that files arriving meanwhile begin a new one.
  const std::vector<JOV_Path> files = std::exchange(m_PendingOpenPaths, {});
  if (std::exchange(m_bPendingSinceCut, false))
    OpenBesideJob(GetWorkspace(), files);
  else
    OpenFiles(GetWorkspace(), files);
}

Workspace& AppDelegate::GetWorkspace() { return m_pWindow->GetWorkspace(); }

void AppDelegate::LoadSettings() {
  const bool hasEdition = GetEdition().Read(GetFile(Folder::kApplication, "Installer.xml"));
  // Has to come before LoadAll, which would otherwise miss the adopted file.
  AdoptSharedPreferences();
  StartCutters(int(GetEdition().nNumber));
  JOV_VektAppSettings& settings = JOV_VektAppSettings::Get();
  settings.LoadAll();
  settings.LoadLanguageCode();
  // Follows the loading of the stored code, so that the installer's choice wins over it.
  TakeLanguageHandOver(GetFile(Folder::kAppSupport, "Nimbra/Setup/Setup_Lang.xml"),
                       settings.lang_code);
  SpeakLanguage(settings);
  // Without an edition file even a first run keeps the general defaults.
  if (settings.first_run && hasEdition) GetEdition().ApplyFirstRunDefaults(settings);
}

void AppDelegate::PrepareFolders() {
  // Both results are gathered before any message, so that the log is open and records the failure
  // first.
  const bool temporary = SetAppTempSubfolder("_marlune2");
  const bool user = JOV_VektAppFolders::CreateFolders();
  GetFile(Folder::kDocuments, "VEKTCutPlugins").CreateFolder();
  JOV_VektAppFolders::GetFile(JOV_VektAppFolders::kShared, "Setup/Init_Tovak.xml").DeleteFile();
  OpenLog(JOV_VektAppFolders::Get(JOV_VektAppFolders::kLogs));
  LogInfo("Marlune %d.%03d on %s", kVersionMajor, kVersionMinor, SysGetOsName().GetString());
  if (!temporary || !user) LogWarning("A folder of the program can't be made");
  // Only one message is shown: a failed temporary folder hides a failure of the others.
  if (!temporary)
    JOV_MessageBox(nullptr, 10000, 10510, GetLastTempFolderError());
  else if (!user) {
    // Without the documents folder it has no path.
    const JOV_Path folder = JOV_VektAppFolders::Get(JOV_VektAppFolders::kUser);
    const QString documents = QStandardPaths::displayName(QStandardPaths::DocumentsLocation);
    JOV_MessageBox(nullptr, 10000, 110002,
                   (folder.IsEmpty() ? documents.toStdString() : folder.GetPathText()).c_str());
  }
}

void AppDelegate::CheckDiagnosticFiles(bool wantsLog) {
  // The marker is asked for first. The other way round, wantsLog would skip the call, and the file
  // would stay to ask again at the next start.
  if (TakeMarkerFile("DoVektLog.txt") || wantsLog) {
    ShowNotice(nullptr, kLogTitle, kLogText);
    m_pSupportLog = std::make_unique<JOV_DebugLog>();
    g_pSupportLog = m_pSupportLog.get();
    JOV_DebugLog& log = *m_pSupportLog;
    log.SetFile(GetFile(Folder::kDesktop, "VEKTLog.txt"), true);
    log.Printf("VEKT %d;%d", kVersionMajor, kVersionMinor);
    log.Printf("System: %s; %d;%d", SysGetOsName().GetString(), SysGetOsMajorVersion(),
               SysGetOsMinorVersion());
    log.Printf("HW: %f, %ld", SysGetCpuGHz(), SysGetPhysicalMemoryMB());
    log.Printf("User: ");
    log.Printf("App: %s", QGuiApplication::applicationFilePath().toStdString().c_str());
    log.Printf("Dir: %s", platform::GetFolder(Folder::kApplication).c_str());
    log.Printf("---------------------");
  }
  if (TakeMarkerFile("DoVektReset.txt")) {
    ShowNotice(nullptr, kResetTitle, kResetText);
    JOV_VektAppSettings& settings = JOV_VektAppSettings::Get();
    settings.SetDefaults();
    // The defaults may bring another language code, so the texts are selected again.
    SpeakLanguage(settings);
    ClearRecentProjects();
    // Each account is overwritten with empty values through its own call, before SaveAll writes
    // the rest.
    for (size_t account = 0; account < settings.accounts.size(); ++account)
      settings.SaveAccount(account, {}, {});
    settings.SaveAll();
  }
}

void AppDelegate::LogStep(const char* name) {
  // Without a support log there is nothing to do, so callers needn't check.
  if (!m_pSupportLog) return;
  m_pSupportLog->LogElapsed(false);
  m_pSupportLog->Printf("%s", name);
}

void AppDelegate::RunSteps(StartUpPhase phase) {
  for (const StartUpStep& step : StartUpStepRow::GetAll()) {
    if (step.phase != phase) continue;
    // The name is logged before the step runs, so a step that hangs is the last one in the log.
    LogStep(step.name);
    step.run(GetWorkspace());
  }
}

// The free function needs its leading colons: inside the class the bare name means this method.
void AppDelegate::PlaceWindow() {
  const JOV_VektAppSettings& settings = JOV_VektAppSettings::Get();
  ::PlaceWindow(*m_pWindow, settings.mainWindow, settings.lastwnd_work_max);
}

void AppDelegate::RememberWindow() {
  JOV_VektAppSettings& settings = JOV_VektAppSettings::Get();
  GetWindowPlace(*m_pWindow, settings.mainWindow, settings.lastwnd_work_max);
}

bool AppDelegate::MayQuit(Quit quit) {
  // An open window or a cut relies on the document staying open.
  if (m_bAsking || QApplication::activeModalWidget()) return false;
  Workspace& workspace = GetWorkspace();
  // Ended first, so that the revisions compared below don't belong to an action still under way.
  workspace.GetWindow().EndToolAction();
  RememberMat(workspace);
  RememberLastColors(workspace);
  // The answers for a logout hold when it comes, for what hasn't changed since.
  const bool isAnswered =
      quit == Quit::kLogout && m_AgreedRevisions == ListRevisions(workspace.GetDocuments());
  // Questions run event loops of their own. The flag turns away a second quit request meanwhile
  // and keeps OpenPendingFiles from changing the documents.
  m_bAsking = true;
  // The questions stop at the first refusal, and nothing has been closed or saved by this method
  // until then.
  const bool isConfirmed = isAnswered || std::ranges::all_of(QuitQuestionRow::GetAll(),
                                                             [&workspace](const QuitQuestion& ask) {
                                                               return ask(workspace);
                                                             });
  m_bAsking = false;
  if (!isConfirmed) return false;
  // A logout that is only announced closes nothing. The revisions are noted after the questions,
  // so a document saved during them counts as it is now. If the logout comes and the lists agree,
  // the questions are skipped; a single change in between brings them all back.
  m_bQuitConfirmed = quit != Quit::kLogoutAhead;
  if (m_bQuitConfirmed)
    CloseAll(workspace);
  else
    m_AgreedRevisions = ListRevisions(workspace.GetDocuments());

  JOV_VektAppSettings& settings = workspace.GetSettings();
  // Reached only with consent, so a run that ends in another way leaves the setting as it was.
  settings.recover_crash = false;
  RememberWindow();
  RunSteps(StartUpPhase::kQuit);
  // Saving comes last, to include what the steps for quitting have changed. A failure is logged
  // but doesn't hold up the end.
  if (!settings.SaveAll()) LogWarning("The preferences can't be saved");
  return true;
}

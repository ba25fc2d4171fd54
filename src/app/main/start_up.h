#pragma once

#include <memory>
#include <vector>

#include "foundation/debug_log.h"
#include "platform/application.h"
#include "platform/start_relay.h"
#include "platform/timer.h"
#include "workspace/start_up_steps.h"

class JOV_VektWorkspaceUI;

/// The program from its start to its end: prepares folders, log, edition, language and settings,
/// opens the main window, and saves what is remembered when the user quits. All else that happens
/// then is a row of workspace/start_up_steps.h.
class AppDelegate {
 public:
  /// With the words of the command line: files to open once it runs, and "--log" for the support
  /// log.
  explicit AppDelegate(const std::vector<std::string>& arguments);
  ~AppDelegate();

  /// True when the program is running already and has taken the files: this start is then over.
  static bool HandOver(platform::StartRelay& relay, const std::vector<std::string>& arguments);
  /// Brings the window to the front, and opens the files once the user is in the middle of nothing.
  void OnLaterStart(const platform::StartRelay::Files& files);

  Workspace& GetWorkspace();
  /// Asks what has to be asked, saves the program's state and closes the projects, which stay open
  /// for a logout that may be called off. False when the user stays, or is in the middle of
  /// something.
  bool MayQuit(platform::Application::Quit quit = platform::Application::Quit::kByUser);

 private:
  void PrepareFolders();
  void LoadSettings();
  void CheckDiagnosticFiles(bool wantsLog);
  void PlaceWindow();
  void RunSteps(StartUpPhase phase);
  void LogStep(const char* name);
  void RememberWindow();
  void OpenWhenIdle(const std::vector<JOV_Path>& files);
  void OpenPendingFiles();

  std::unique_ptr<JOV_DebugLog> m_pSupportLog;  // during a start that the user wants recorded
  std::unique_ptr<JOV_VektWorkspaceUI> m_pWindow;
  std::shared_ptr<void> m_pAlive = std::make_shared<char>();
  std::vector<JOV_Path> m_PendingOpenPaths;
  platform::Timer m_FrontTimer;
  platform::Timer m_PendingTimer;
  bool m_bPendingSinceCut = false;
  bool m_bAsking = false;
  bool m_bQuitConfirmed = false;
  std::vector<std::pair<int64_t, int64_t>> m_AgreedRevisions;  // of the projects, for a logout
};

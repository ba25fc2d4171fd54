#pragma once

#include <functional>
#include <string_view>

class CutSession;
class JOV_VektCutter;
class Workspace;
struct JOV_VektLocalNetworkCommand_CutJob;

/// Runs what the user, or another computer, asks of a cutter: one run at a time.
///
///     workspace.Get<JOV_VektCutUI>().Cut(cutter);
///
/// A run is a loop: show a window, take its code, act, and end once. Windows never call back. Each
/// of these returns when its run has ended and the port is free; false when there was no run,
/// because another is going on or there is no document or driver.
class JOV_VektCutUI {
 public:
  enum Flags : unsigned {
    kPrintAndCut = 0x1,
    kLaser = 0x2,       // the pointer traces the design, at once
    kSettings = 0x800,  // only the cutter's settings window
    kAtOnce = 0x2000,   // without the cut window
  };
  enum class MatMove { kLoad, kUnload, kToggle };

  explicit JOV_VektCutUI(Workspace& workspace) : m_Workspace(workspace) {}

  bool Cut(JOV_VektCutter& cutter, unsigned flags = 0);
  /// One of machine_windows.h, by itself.
  bool ShowMachineWindow(JOV_VektCutter& cutter, long code);
  bool MoveMat(JOV_VektCutter& cutter, MatMove move);
  /// Passes on a job that another computer has prepared; this alone needs no document. That is told
  /// nothing once the port is open, else why the job isn't taken; false when it wants it no more.
  void StartCut(const JOV_VektCutter& cutter, const JOV_VektLocalNetworkCommand_CutJob& job,
                const std::function<bool(std::string_view refusal)>& reply);
  /// Also while the user is told that the job has been sent: the cutter is still at work.
  bool IsRunning() const { return m_bRunning || m_bTelling; }

 private:
  bool Run(JOV_VektCutter& cutter, const std::function<void(CutSession&)>& steps);
  /// While the message is open, another computer may cut; of that no second one tells.
  void TellSent();

  Workspace& m_Workspace;
  bool m_bRunning = false;
  bool m_bTelling = false;
};

#pragma once

#include <array>
#include <mutex>

#include "cutting/driver/progress.h"
#include "foundation/worker.h"
#include "ui/controls/button.h"
#include "ui/controls/static_text.h"
#include "ui/controls/value_controls.h"
#include "ui/dialog.h"

/// The window that is open while a driver works, and the record through which that reports.
///
///     JOV_VektProgressDialog progress(owner);
///     progress.Run([&] { bSent = device.Open(task, &progress); });
///
/// The computer stays awake meanwhile, and a signal that ends the program cancels first. A driver
/// that waits for the user allows Cut or Refresh; the press takes the permission back, which is its
/// answer.
class JOV_VektProgressDialog : public JOV_Dialog,
                               public JOV_VektProgress,
                               private JOV_WorkerWindow {
 public:
  static constexpr char kForm[] = "JOVNS_VektProgressWindowController";

  explicit JOV_VektProgressDialog(JOV_Dialog* owner, unsigned titleId = 0)
      : m_pOwner(owner), m_nTitle(titleId) {}

  /// Does the work on a worker, and ends when that has: with 'not!' when the user has cancelled,
  /// else with 'ok  '.
  long Run(std::function<void()> work);
  bool bOnlyByButton = false;  // neither Escape nor closing the window cancels

  void SetStatus(const JOV_String& text) override;
  void SetRange(long min, long max) override;
  long GetProgress() const override { return m_nProgress; }
  void SetProgress(long value) override { m_nProgress = value; }
  void SetDetail(Detail detail, const JOV_String& text) override;

 private:
  struct Report {
    JOV_String status;
    long min = 0, max = 0;
    std::array<JOV_String, 3> details;  // by Detail
  };

  void Show(JOV_Thread& thread) override;
  void Close() override { EndModal(IsCancelled() ? 'not!' : 'ok  '); }

  void InitControls() override;
  void UpdateControls() override;
  bool OnCommand(long id) override;
  bool OnClose() override;
  void OnTimer(long id) override { UpdateControls(); }

  JOV_Dialog* const m_pOwner;
  const unsigned m_nTitle;
  std::mutex m_mutex;
  Report m_Report;
  std::atomic<long> m_nProgress = 0;

  JOV_ControlStaticText m_Status{this, 'sSta'};
  JOV_ControlProgressBar m_Bar{this, 'pbCt'};
  JOV_ControlStaticText m_Details[3] = {{this, 'sCrt'}, {this, 'sFrm'}, {this, 'sMat'}};
  JOV_ControlButton m_Cancel{this, 'bStp'};  // not the usual answer to Escape, which OnClose gets
  JOV_ControlButton m_Pause{this, 'bPau'};
  JOV_ControlButton m_Refresh{this, 'bRef'};
  JOV_ControlButton m_Start{this, 'bCut'};
};

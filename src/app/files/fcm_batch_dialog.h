#pragma once

#include <deque>
#include <mutex>

#include "formats/other/fcm/fcm_batch.h"
#include "foundation/worker.h"
#include "ui/controls/button.h"
#include "ui/controls/static_text.h"
#include "ui/controls/text_view_box.h"
#include "ui/controls/value_controls.h"
#include "ui/dialog.h"

/// Turns what is dropped on it into FCM files, one drop after the other on a worker, and ends with
/// a list of what went wrong. Closing it stops the work after the present file.
class JOV_VektBatchFcmDialog : public JOV_Dialog {
 public:
  static constexpr char kForm[] = "JOVNS_VektBatchFcmWindowController";
  ~JOV_VektBatchFcmDialog() override;

  void OnDropFile(const JOV_String& path) override;
  bool IsConverting() const { return m_pWorker != nullptr; }

 private:
  void InitControls() override;
  bool OnCommand(long id) override;
  void OnTimer(long id) override;
  void ChooseOutputFolder();
  void ConvertNext();
  void OnConverted(const JOV_VektBatchFcmConverter::Report& report);

  JOV_Path m_output;
  std::deque<JOV_Path> m_waiting;
  std::shared_ptr<JOV_Thread> m_pWorker;
  bool m_bClosing = false;
  int m_nWritten = 0;  // since the window was last at rest
  JOV_String m_sProblems;

  std::mutex m_mutex;
  struct {
    long index = 0, count = 0;
    JOV_String name;
  } m_progress;

  JOV_ControlCheckBox m_Subfolders{this, 'cSub'};
  JOV_ControlCheckBox m_Structure{this, 'cStr'};
  JOV_ControlStaticText m_Output{this, 'sOut'};
  JOV_ControlStaticText m_Status{this, 'sSta'};
  JOV_ControlProgressBar m_Progress{this, 'pbEx'};
  JOV_ControlTextViewBox m_Problems{this, 'eErr'};
};

// Loads a maker's firmware file into the machine.

#include "cutting/driver/progress.h"
#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/run/machine_windows.h"
#include "ui/controls/button.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"
#include "ui/dialogs/file_dialog.h"
#include "ui/dialogs/message_box.h"

namespace {

enum Texts : unsigned {
  kRefused = 3196,
  kUpdated = 3197,
  kFailed = 3198,
  kProgram = 10000,
  kTitle = 118017,
  kSending = 118018,
};

// The update button is the gate: it starts disabled, and ChooseFile enables it when the device has
// accepted the file. The window closes by itself after a successful upload; after a failure or a
// cancel it stays for another try.
class JOV_VektHpglFirmwareUpdateDialog : public JOV_Dialog {
 public:
  explicit JOV_VektHpglFirmwareUpdateDialog(CutSession& session) : m_Session(session) {}
  long Run(JOV_Dialog* owner) {
    return DoModal("JOVNS_VektHpglFirmwareUpdateWindowController", owner);
  }

 private:
  void InitControls() override { m_buttonUpdate.Enable(false); }

  bool OnCommand(long id) override {
    if (id == 'bBin') ChooseFile();
    if (id == 'bUpd') StartUpload();
    return id != 'not!';
  }

  void ChooseFile() {
    JOV_FileOpenDialog dialog;
    dialog.settings.filters.AddFilterFromString("*.bin");
    dialog.settings.filters.AddAllFilesFilter();
    // Leaving the file dialog without a choice keeps the file accepted before, its path and the
    // button as they were.
    if (!dialog.DoModal(this)) return;
    // UploadFirmware takes no path, so it is through this check that the device learns of the
    // file. A refusal clears the path and disables the button, even if an earlier file had been
    // accepted.
    const bool bAccepted = m_Session.GetDevice().CheckFirmwareFile(dialog.GetPath());
    m_staticBinPath.SetText(bAccepted ? dialog.GetPath().GetPathText() : "");
    m_buttonUpdate.Enable(bAccepted);
    if (!bAccepted) JOV_MessageBox(this, kProgram, kRefused);
  }

  void StartUpload() {
    // The file has all bytes in it, those that would stop the line too.
    JOV_VektCutter cutter = m_Session.cutter;
    JOV_DeviceSettings& line = cutter.GetSettings().m_SerialSettings;
    // Takes out this one flag and leaves the other handshake bits as they are.
    line.nHandshake &= ~JOV_DeviceSettings::kXonXoff;
    line.nMinReadCount = 0;
    line.nReadTimeout = 1;
    const auto upload = [&](JOV_VektDevice& device, JOV_VektProgress& progress) {
      // Closed first, so that BeginJob opens the connection with the changed line settings and not
      // with those it may be open with.
      device.Close();
      device.SetCutter(cutter);
      if (!device.BeginJob({}, &progress)) return false;
      // Cancelling is possible while the job is being opened, but no longer once the firmware is
      // about to be sent.
      progress.SetCanCancel(false);
      progress.SetStatusId(kSending);
      const bool bTaken = device.UploadFirmware();
      // Close stands first in the condition so that it runs after a failed upload too; success
      // needs both.
      return device.Close() && bTaken;
    };
    const bool bDone = m_Session.RunOnMachine(this, upload, kTitle);
    // Comes before the returns below, so that the device gets the session's own cutter back after
    // success, failure and cancel alike.
    m_Session.GetDevice().SetCutter(m_Session.cutter);
    if (m_Session.GetDevice().GetLastError() == CutError::kCancelled) return;
    if (!bDone) return JOV_MessageBox(this, kProgram, kFailed);
    ShowNotice(this, kTitle, kUpdated);
    EndModal('ok  ');
  }

  CutSession& m_Session;
  JOV_ControlStaticText m_staticBinPath{this, 'sBin'};
  JOV_ControlButton m_buttonUpdate{this, 'bUpd'};
};

const MachineWindowRow kRow({
    .code = MachineWindow::kFirmware,
    .offered =
        [](const JOV_VektCutter& cutter) {
          return (cutter.GetProfile().deviceFlags & DEVICE_FIRMWARE_UPDATE) != 0;
        },
    .show = [](CutSession& session,
               JOV_Dialog* owner) { return JOV_VektHpglFirmwareUpdateDialog(session).Run(owner); },
});

}  // namespace

/*
 * Gallery pages for the machine windows, each shown for a cutter model that meets a condition.
 * WizardPage returns a page whose function builds a document, picks the cutter, points it at a
 * temporary file as its port and only then opens a session and the window. A page may also name a
 * button to be pressed once the window is up, which leads to a later step. The catalogue's own
 * cutter objects are changed on the way.
 */
#include <QAbstractButton>
#include <QApplication>
#include <QTemporaryFile>
#include <QTimer>

#include "cutting/models/user_cutters.h"
#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/run/machine_windows.h"
#include "document/data.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "gallery.h"
#include "ui/dialog.h"
#include "ui/native/form_loader.h"
#include "workspace/settings/app_settings.h"
#include "workspace/workspace.h"

namespace {

void Press(long tag) {
  // Needs an active modal window, as the pointer is used unchecked.
  for (auto* button : QApplication::activeModalWidget()->findChildren<QAbstractButton*>())
    if (GetViewId(button) == tag) button->click();
}

JOV_VektCutter& FindCutter(const std::function<bool(const Profile&)>& fits) {
  // Tries each cutter's models from 0 until SetModelIndex refuses one. The profile is read after
  // the switch, and the matching model stays selected in the returned cutter, which the caller
  // relies on. With no match the program aborts.
  for (JOV_VektCutter* cutter : GetCutterCatalogue().GetCutters())
    for (int model = 0; cutter->SetModelIndex(model); ++model)
      if (fits(cutter->GetProfile())) return *cutter;
  std::abort();
}

/// A window for the first model that fits, with a file for a machine, after a press of a button.
GalleryPage WizardPage(const char* name, long window, std::function<bool(const Profile&)> fits,
                       long button = 0) {
  return {
      name, [=] {
        Workspace workspace;
        workspace.GetSettings().SetDefaults();
        JOV_VektPage& page = *workspace.NewDocument().GetCurrentPage();
        page.AddObject(std::make_unique<JOV_VektObjectShape>())
            ->GetOwnPaths()
            .AddCircle({192, 192, 480, 480});
        JOV_VektCutter& cutter = FindCutter(fits);
        AddUserCutter(cutter);
        QTemporaryFile machine;
        // The name is only known once the file is open, so this precedes the port. The file is
        // removed when the object goes out of scope, after the window has closed.
        machine.open();
        const JOV_VektDevicePort port{ConnectionType::kFile, 0, machine.fileName().toStdString()};
        cutter.GetSettings().m_nConnectionType = port.nType;
        cutter.GetSettings().SetConnectionPort(&port);
        // Created after the connection settings, so the session starts with the file as its port.
        CutSession session(workspace, cutter);
        // Queued before show, which does not return until the window is done. The zero delay lets
        // the press run from the window's event loop, when there is a modal window to search. A
        // button of 0 means no press.
        if (button) QTimer::singleShot(0, qApp, [=] { Press(button); });
        FindMachineWindow(window, cutter)->show(session, nullptr);
      }};
}

auto With(Driver driver) {
  // Keeps a copy of the driver, since the condition is called long after With has returned.
  return [driver](const Profile& profile) { return profile.driver == driver; };
}

using enum MachineWindow::Code;

// The pages wizard_by_hand and wizard_mark use the same window and driver and differ only in the
// button press.
const GalleryPage s_pages[] = {
    WizardPage("wizard_by_hand", kPrintAndCut, With(Driver::kKnk)),
    WizardPage("wizard_mark", kPrintAndCut, With(Driver::kKnk), 'bNxt'),
    WizardPage("wizard_camera", kPrintAndCut,
               [](const Profile& profile) { return *profile.camera != 0; }),
    WizardPage("wizard_mat", kPrintAndCut, With(Driver::kSizzixEclips2)),
    WizardPage("wizard_by_sensor", kPrintAndCut, With(Driver::kWembry), 'bNxt'),
    WizardPage("wizard_within_job", kPrintAndCut, With(Driver::kSilhouetteCameo3)),
    WizardPage("wizard_calibrate", kCalibrate, With(Driver::kKnk)),
    WizardPage("wizard_offset", kCalibrate, With(Driver::kKnkForce)),
    WizardPage("wizard_origin", kSetOrigin, With(Driver::kKnkOrbit)),
    WizardPage("wizard_tool", kReplaceTool, With(Driver::kKnkForce)),
    WizardPage("wizard_head", kMoveHead, With(Driver::kSizzixEclips)),
    WizardPage("wizard_firmware", kFirmware, With(Driver::kKnkOrbit)),
    // All that it shows is in its form.
    {"wizard_searching",
     [] { JOV_Dialog().DoModal("JOVNS_VektProgressScanMarksWindowController"); }},
};

}  // namespace

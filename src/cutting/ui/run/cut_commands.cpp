// The commands that start work on the current cutter.

#include "cutting/models/user_cutters.h"
#include "cutting/ui/cutters/cutter_manager.h"
#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/run/cut_ui.h"
#include "cutting/ui/run/machine_windows.h"
#include "ui/dialogs/message_box.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned {
  kCut = 1037,
  kCutWith = 1233,
  kCalibrateOrigin = 126203,
  kNotThisCutter = 126204
};

using CutUI = JOV_VektCutUI;

/// No machine is chosen for the user: without one, the user is asked first.
JOV_VektCutter* GetCutter(Workspace& workspace) {
  // A user without any cutter gets the manager to add one; a user who has some but no current one
  // only has to choose.
  if (GetUserCutters().GetCutters().empty())
    JOV_VektCutterManagerDialog(workspace).Run(workspace.GetOwner());
  else if (!GetUserCutters().GetCurrent())
    JOV_VektChooseCutterDialog(workspace).Run(workspace.GetOwner());
  // Read again after the dialogs, which may have been closed without a choice. Null then tells the
  // caller to do nothing.
  return GetUserCutters().GetCurrent();
}

// Names the maker of the current cutter, so it has to be worked out anew when the cutter changes.
JOV_String GetCutTitle(Workspace&) {
  const JOV_VektCutter* cutter = GetUserCutters().GetCurrent();
  return cutter ? FormatString(kCutWith, cutter->GetCompanyName().GetString()) : JOV_String(kCut);
}

// The flags are copied into the handler, which outlives this call. Without a title of its own, the
// command passes on an empty one.
Command CutCommand(long code, unsigned flags, decltype(Command::title) title = {}) {
  return {.code = code,
          .run =
              [flags](Workspace& workspace) {
                if (JOV_VektCutter* cutter = GetCutter(workspace))
                  workspace.Get<CutUI>().Cut(*cutter, flags);
              },
          .title = std::move(title)};
}

// `run` takes the current cutter unchecked and so relies on `shown`, which is true only if there
// is a cutter and it has this window.
Command WindowCommand(long code, MachineWindow::Code window) {
  return {.code = code,
          .run =
              [window](Workspace& workspace) {
                workspace.Get<CutUI>().ShowMachineWindow(*GetUserCutters().GetCurrent(), window);
              },
          .shown =
              [window](Workspace&) {
                const JOV_VektCutter* cutter = GetUserCutters().GetCurrent();
                return cutter && FindMachineWindow(window, *cutter);
              }};
}

// Shown for any current cutter, unlike the other windows, so one without this calibration gets a
// message instead. There must be a current cutter.
void OnCalibrateOrigin(Workspace& workspace) {
  JOV_VektCutter& cutter = *GetUserCutters().GetCurrent();
  if (FindMachineWindow(MachineWindow::kCalibrateOrigin, cutter))
    workspace.Get<CutUI>().ShowMachineWindow(cutter, MachineWindow::kCalibrateOrigin);
  else
    JOV_MessageBox(workspace.GetOwner(), kCalibrateOrigin, kNotThisCutter);
}

// Offered only for cutters whose profile has placedByPad set. As with the windows, `run` relies on
// `shown` for there being a cutter.
Command MatCommand(long code, CutUI::MatMove move) {
  return {.code = code,
          .run =
              [move](Workspace& workspace) {
                workspace.Get<CutUI>().MoveMat(*GetUserCutters().GetCurrent(), move);
              },
          .shown =
              [](Workspace&) {
                const JOV_VektCutter* cutter = GetUserCutters().GetCurrent();
                return cutter && cutter->GetProfile().placedByPad;
              }};
}

// The first four rows can be run without a cutter, since GetCutter asks for one. The others need
// it beforehand and are hidden without it.
const CommandRows kCommands{
    CutCommand('mCut', 0, GetCutTitle),
    CutCommand('mP2c', CutUI::kPrintAndCut),
    CutCommand('mClz', CutUI::kLaser),
    CutCommand('mCtS', CutUI::kSettings),
    WindowCommand('mClb', MachineWindow::kCalibrate),
    {.code = 'mClo',
     .run = OnCalibrateOrigin,
     .shown = [](Workspace&) { return GetUserCutters().GetCurrent() != nullptr; }},
    WindowCommand('mHed', MachineWindow::kMoveHead),
    MatCommand('mMTl', CutUI::MatMove::kLoad),
    MatCommand('mMTu', CutUI::MatMove::kUnload),
    MatCommand('mMTt', CutUI::MatMove::kToggle),
};

}  // namespace

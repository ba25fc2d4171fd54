#pragma once

#include "foundation/table_row.h"

class CutSession;
class JOV_Dialog;
class JOV_VektCutter;

// The windows in which the user works with the machine itself. Each is a row in its own file:
//
//     const MachineWindowRow kRow({.code = MachineWindow::kSetOrigin, .offered = ..., .show =
//     ...});
//
// The buttons and menu items that lead to them are there for the cutters that are offered one.

struct MachineWindow {
  enum Code : long {
    /// Answers 'ok  ' to have the jobs cut, with what it has measured in the session's correction;
    /// 'bLzr' to have them traced by the pointer, or kCalibrate. After those two it is shown again.
    kPrintAndCut = 'bPct',
    kCalibrate = 'bCal',
    kCalibrateOrigin = 'bClo',
    kSetOrigin = 'bOrg',
    kReplaceTool = 'bTlr',
    kFirmware = 'bFrw',
    kMoveHead = 'bHed',
  };

  Code code;
  bool (*offered)(const JOV_VektCutter& cutter);
  /// It uses the session's driver, which the run closes in the end however the window leaves it.
  long (*show)(CutSession& session, JOV_Dialog* owner);
};

using MachineWindowRow = TableRow<MachineWindow, &MachineWindow::code>;

/// The newest row of that code which the cutter is offered; null without one.
const MachineWindow* FindMachineWindow(long code, const JOV_VektCutter& cutter);

#pragma once

#include <functional>

#include "foundation/string.h"
#include "foundation/table_row.h"

class Workspace;

// A command is a row in the file that carries it out, and registers itself:
//
//     const CommandRows kCommands{
//         {.code = 'mOth', .run = OnFlipHorizontal, .enabled = HasSelection},
//         {.code = 'mGrd',
//          .run = OnToggleGrid,
//          .checked = [](Workspace& workspace) { return workspace.GetSettings().show_grid; }},
//     };
//
// Menu items and buttons carry the code as their tag and end in Workspace::Run. An item without a
// row is hidden. Conditions are asked often: let them read Workspace::GetSelectionSummary.

// The usual conditions.
bool Always(Workspace& workspace);
bool HasDocument(Workspace& workspace);
bool HasSelection(Workspace& workspace);
/// Two objects or more, a layer counting as what is in it.
bool HasMultipleSelected(Workspace& workspace);
/// Something with an outline that is no picture.
bool HasShapesSelected(Workspace& workspace);

struct Command {
  using Condition = std::function<bool(Workspace&)>;

  long code = 0;
  std::function<void(Workspace&)> run;
  Condition enabled = HasDocument;
  /// Only for what has a check mark.
  Condition checked = {};
  /// Only where the form's words don't do.
  std::function<JOV_String(Workspace&)> title = {};
  /// Only for what some machines lack. What isn't shown doesn't run.
  Condition shown = {};

  bool IsShown(Workspace& workspace) const { return !shown || shown(workspace); }
  bool IsEnabled(Workspace& workspace) const { return IsShown(workspace) && enabled(workspace); }
  bool IsChecked(Workspace& workspace) const { return checked && checked(workspace); }
};

using CommandRows = TableRow<Command, &Command::code>;

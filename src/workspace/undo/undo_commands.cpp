// Undo and Redo, and the two commands that only select.

#include "document/pages/page.h"
#include "ui/dialogs/message_box.h"
#include "workspace/tables/command_table.h"
#include "workspace/tools/tool.h"
#include "workspace/undo/undo_manager.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kTextUndo = 4011, kTextRedo = 4012, kTextStepUnreadable = 100000 };

// Undo and Redo answer 0 when there is no such step or the store can't fetch its objects. The
// history then stays as it was, so the message box is the one sign the user gets; without an owner
// dialog it is left out.
void Announce(Workspace& workspace, unsigned titleId, unsigned changes) {
  workspace.Notify(changes);
  if (!changes && workspace.GetOwner())
    JOV_MessageBox(workspace.GetOwner(), titleId, kTextStepUnreadable);
}

void OnUndo(Workspace& workspace) {
  Announce(workspace, kTextUndo, workspace.GetUndoManager()->Undo());
}

void OnRedo(Workspace& workspace) {
  Announce(workspace, kTextRedo, workspace.GetUndoManager()->Redo());
}

// Without a canvas, or without an object for the base tool, nothing counts as begun.
bool HasToolBegun(Workspace& workspace) {
  ToolCanvas* canvas = workspace.GetCanvas();
  const JOV_VektToolUI* tool = canvas ? canvas->GetToolObject(canvas->GetBaseToolType()) : nullptr;
  return tool && tool->HasBegun();
}

// OnUndo uses the undo manager without testing it for null, so HasDocument has to come first here.
// A begun tool action keeps Undo enabled even with an empty history.
bool CanUndo(Workspace& workspace) {
  return HasDocument(workspace) &&
         (workspace.GetUndoManager()->CanUndo() || HasToolBegun(workspace));
}

bool CanRedo(Workspace& workspace) {
  return HasDocument(workspace) && workspace.GetUndoManager()->CanRedo();
}

// With the word "Undo" and a step named "Nudge" this gives "Undo (Nudge)"; an empty step name
// leaves the bare word.
JOV_String GetTitle(unsigned wordId, const JOV_String& step) {
  JOV_String title(wordId);
  if (!step.IsEmpty()) title.Format("%s (%s)", JOV_String(wordId).GetString(), step.GetString());
  return title;
}

// A begun tool action isn't a step yet. The name of the last step would announce the wrong thing,
// so the title stays without one.
JOV_String GetUndoTitle(Workspace& workspace) {
  const bool isInHistory = CanUndo(workspace) && !HasToolBegun(workspace);
  return GetTitle(kTextUndo, isInHistory ? workspace.GetUndoManager()->GetUndoName() : "");
}

JOV_String GetRedoTitle(Workspace& workspace) {
  return GetTitle(kTextRedo, CanRedo(workspace) ? workspace.GetUndoManager()->GetRedoName() : "");
}

void OnSelectAll(Workspace& workspace) {
  workspace.GetCurrentPage()->SelectAll();
  workspace.Notify(Workspace::kSelection);
}

void OnDeselectAll(Workspace& workspace) {
  workspace.GetCurrentPage()->ClearSelection();
  workspace.Notify(Workspace::kSelection);
}

const CommandRows kCommands{
    {.code = 'undV', .run = OnUndo, .enabled = CanUndo, .title = GetUndoTitle},
    {.code = 'redV', .run = OnRedo, .enabled = CanRedo, .title = GetRedoTitle},
    {.code = 'sall', .run = OnSelectAll},
    {.code = 'mDsl', .run = OnDeselectAll, .enabled = HasSelection},
};

}  // namespace

#pragma once

#include <memory>

#include "foundation/string.h"

class JOV_UndoManager_Vekt;
class Workspace;

/// Makes whatever is done to the current document while it is open one undo step:
///
///     UndoScope step(workspace, kTextNudge);
///     workspace.GetSelection()->Move(0.1, 0);
///     step.Commit();
///
/// Nobody records anything: the history finds by itself what has changed in objects, pages, their
/// names and colours, and the mat. Undoing puts other objects with the same ids in their places,
/// so hold ids, not pointers.
///
/// A scope that ends without Commit takes its changes back. A scope within another joins it: the
/// outer one names the step and decides, though an inner one still takes back its own changes. A
/// drag is one scope, kept in a std::optional from the press to the release; while it lasts, call
/// `workspace.Notify` for what is to be seen. Without a document a scope does nothing.
class UndoScope {
 public:
  /// The text is what the menu shows behind "Undo".
  UndoScope(Workspace& workspace, unsigned textId);
  UndoScope(Workspace& workspace, const JOV_String& name);
  ~UndoScope();
  UndoScope(const UndoScope&) = delete;
  UndoScope& operator=(const UndoScope&) = delete;

  enum Options : unsigned {
    /// The step joins the one before it when that has the same name and was committed so too, with
    /// the selection and the caret as this one found them: letters typed in a row, a key held down.
    kJoinPrevious = 1,
  };
  /// Ends the scope and notifies. False when nothing has changed, which makes no step.
  bool Commit(unsigned options = 0);
  /// Takes back what was done so far, with the selection, and stays open: for a dialog that shows
  /// one value after another on the page.
  void Restore();

 private:
  Workspace& m_Workspace;
  std::weak_ptr<JOV_UndoManager_Vekt> m_pHistory;  // empty once the scope has ended
  int m_nScope = 0;
};

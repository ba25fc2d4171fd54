#pragma once

#include "foundation/string.h"
#include "workspace/tables/section_type.h"

class JOV_Dialog;

/// The main window as commands, tools and panels see it.
///
///     workspace.GetWindow().SetStatusText(JOV_String(kTextNothingToWeld));
///
/// This class itself does nothing, and stands in where there is no window.
class WorkspaceWindow {
 public:
  virtual ~WorkspaceWindow() = default;

  /// The owner for dialogs and messages.
  virtual JOV_Dialog* GetOwner() { return nullptr; }
  /// The message in the status bar.
  virtual void SetStatusText(const JOV_String& text) {}
  /// Where the pointer is, in the document's units.
  virtual void ShowCursorPosition(double x, double y) {}
  virtual void ShowHint(int page) {}
  /// Opens a section of the side bar.
  virtual void ShowSection(SectionType type) {}

  // For the workspace.

  /// Lets the current tool take a command for itself, as the text tool does Select All.
  virtual bool OfferCommandToTool(long code) { return false; }
  /// The current tool ends what it is in the middle of, and with that its UndoScope.
  virtual void EndToolAction() {}
};

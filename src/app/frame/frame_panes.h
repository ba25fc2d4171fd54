#pragma once

#include "workspace/tables/section_table.h"

// Everything around the canvas is a pane with a row in its own file:
//
//     const FramePaneRow kRow({FramePlace::kSideBar, "JOVNS_VektPropSideBarViewController",
//                              Make<JOV_VektPropSideBarUI>});
//
// A place without a row takes no room.

/// The tags of the places in the main window's form.
enum class FramePlace : long {
  kQuickBar = 'vQck',
  kTools = 'vTls',
  kProjectBar = 'uPjb',
  kPageBar = 'uPgb',
  kFooter = 'vFtr',
  kSideBar = 'vSid',  // as wide as its pane wants to be
  kWelcome = 'vWel',  // in place of the four before and the canvas, while no document is open
  kStatusBar = 'vSts',
};

/// Every pane hears what the main window is asked to show, and takes what is its own.
class FramePane : public WorkspacePane {
 public:
  using WorkspacePane::WorkspacePane;

  virtual void SetStatusText(const JOV_String& text) {}
  virtual void ShowCursorPosition(double x, double y) {}
  virtual void ShowHint(int page) {}
  virtual void ShowSection(SectionType type) {}
};

struct FramePaneKind {
  FramePlace place;
  const char* form;
  std::function<std::unique_ptr<FramePane>(Workspace&)> make;
};

using FramePaneRow = TableRow<FramePaneKind, &FramePaneKind::place>;

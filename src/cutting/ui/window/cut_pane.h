#pragma once

#include "ui/dialog.h"

class CutSession;

/// A tab of the cut window. What the user chooses holds at once.
class CutPane : public JOV_Dialog {
 public:
  explicit CutPane(CutSession& session) : m_Session(session) {}

  /// Something has changed that the jobs or their preview depend on.
  JOT_Event<CutPane*> m_EventChanged;

 protected:
  /// Shows the choices anew and tells the window. True, for OnCommand.
  bool Changed() {
    m_EventChanged.Fire(this);
    UpdateControls();
    return true;
  }

  CutSession& m_Session;
};

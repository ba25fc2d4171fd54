#pragma once

#include <vector>

#include "foundation/files/path.h"
#include "ui/controls/button.h"
#include "ui/controls/edit_box.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"

class CutSession;

/// Asks where the session's jobs, as they are built, are to be saved. 'ok  ' has put the answer
/// into the session; the user has agreed to every file that would be replaced.
class JOV_VektCutterSaveCutDialog : public JOV_Dialog {
 public:
  explicit JOV_VektCutterSaveCutDialog(CutSession& session) : m_Session(session) {}
  long Run(JOV_Dialog* owner) { return DoModal("JOVNS_VektCutterSaveCutWindowController", owner); }

  /// The one that was chosen last, while the program runs.
  inline static JOV_Path s_Folder;

 private:
  void InitControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;
  /// With the marks there are no tiles, and so there may be fewer.
  std::vector<JOV_Path> GetFiles(const JOV_Path& path) const;

  CutSession& m_Session;
  JOV_ControlEditBox m_Name{this, 'eNam'};
  JOV_ControlStaticText m_Folder{this, 'sLoc'};
  JOV_ControlCheckBox m_Marks{this, 'cReg'};
};

#pragma once

#include <memory>
#include <vector>

#include "ui/controls/edit_box.h"
#include "ui/controls/tab.h"
#include "ui/controls/text_view_box.h"
#include "ui/dialog.h"

class Workspace;

/// What the current project says about itself. UpdateData takes it into the document.
class JOV_VektProjectInfoPane_Notes : public JOV_Dialog {
 public:
  explicit JOV_VektProjectInfoPane_Notes(Workspace& workspace) : m_Workspace(workspace) {}
  void UpdateControls() override;
  bool UpdateData() override;

 private:
  Workspace& m_Workspace;
  JOV_ControlEditBox m_Title{this, 'eTit'}, m_Author{this, 'eAut'};
  JOV_ControlEditBox m_Email{this, 'eEml'}, m_Website{this, 'eWeb'};
  JOV_ControlTextViewBox m_Notes{this, 'eNot'};
};

/// The notes in a window of their own.
class JOV_VektProjectNotesDialog : public JOV_Dialog {
 public:
  explicit JOV_VektProjectNotesDialog(Workspace& workspace) : m_Notes(workspace) {}
  bool Run(JOV_Dialog* owner) {
    return DoModal("JOVNS_VektProjectNotesWindowController", owner) == 'ok  ';
  }

 private:
  void InitControls() override;
  bool UpdateData() override { return m_Notes.UpdateData(); }

  JOV_VektProjectInfoPane_Notes m_Notes;
};

/// The notes, and the colours, fonts and rhinestones that the pages use.
class JOV_VektProjectInfoDialog : public JOV_Dialog {
 public:
  enum Tab : long { kNotes, kColors, kFonts, kRhinestones };
  explicit JOV_VektProjectInfoDialog(Workspace& workspace, Tab first = kNotes);
  bool Run() { return DoModal("JOVNS_VektProjectInfoWindowController", m_pOwner) == 'ok  '; }

 private:
  void InitControls() override;
  bool UpdateData() override { return m_Notes.UpdateData(); }

  JOV_Dialog* m_pOwner;
  Tab m_nFirst;
  JOV_ControlTab m_Tabs{this, 'tbPr'};
  JOV_VektProjectInfoPane_Notes m_Notes;
  std::vector<std::unique_ptr<JOV_Dialog>> m_vTables;
};

#pragma once

#include <vector>

#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/list_view.h"
#include "ui/dialog.h"

class JOV_VektCutter;
class Workspace;

/// The lists of a form in which a machine of the catalogue is picked.
class CatalogueLists {
 public:
  explicit CatalogueLists(JOV_Dialog* dialog)
      : m_Company(dialog, 'mCmp'), m_Model(dialog, 'mMod') {}

  void Fill();
  void OnCompanyChanged();
  /// Null while the prompt is shown.
  JOV_VektCutter* GetCutter() const;
  /// Makes the choice the user's current cutter, and goes back to the prompt.
  void AddToUserCutters(JOV_Dialog& owner);

 private:
  std::vector<JOV_VektCutter*> m_vOffered;
  JOV_ControlDropList m_Company, m_Model;
};

/// The cutters that the user owns. Changes hold at once, and are saved however the window ends.
class JOV_VektCutterManagerDialog : public JOV_Dialog {
 public:
  explicit JOV_VektCutterManagerDialog(Workspace& workspace) : m_Workspace(workspace) {}
  void Run(JOV_Dialog* owner);

 private:
  void InitControls() override;
  void UpdateControls() override;
  bool OnCommand(long id) override;

  Workspace& m_Workspace;
  bool m_bModified = false;
  JOV_VektCutter* m_pLastAdded = nullptr;
  CatalogueLists m_Catalogue{this};
  JOV_ControlListView m_Cutters{this, 'lvCt'};
  JOV_ControlButton m_Add{this, 'bAdd'};
  JOV_ControlButton m_Remove{this, 'bRem'};
  JOV_ControlButton m_RemoveAll{this, 'bRma'};
};

/// Which of the user's cutters is the current one.
class JOV_VektChooseCutterDialog : public JOV_Dialog {
 public:
  explicit JOV_VektChooseCutterDialog(Workspace& workspace) : m_Workspace(workspace) {}
  long Run(JOV_Dialog* owner) { return DoModal("JOVNS_VektChooseCutterWindowController", owner); }

 private:
  void UpdateControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;

  Workspace& m_Workspace;
  JOV_ControlDropList m_Cutter{this, 'mMac'};
};

/// Adds one machine to the user's cutters in one step.
class JOV_VektCutterChooseDialog : public JOV_Dialog {
 public:
  explicit JOV_VektCutterChooseDialog(Workspace& workspace) : m_Workspace(workspace) {}
  long Run(JOV_Dialog* owner) { return DoModal("JOVNS_VektCutterChooseWindowController", owner); }

 private:
  void InitControls() override { m_Catalogue.Fill(); }
  bool UpdateData() override;
  bool OnCommand(long id) override;

  Workspace& m_Workspace;
  CatalogueLists m_Catalogue{this};
};

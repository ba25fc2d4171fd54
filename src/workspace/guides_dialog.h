#pragma once

#include "document/pages/guides.h"
#include "ui/color/color_button.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/list_view.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/dialog.h"

class Workspace;

/// Adds, changes and removes the guides of the current page by their numbers. Every change shows on
/// the page at once, and stays.
class JOV_VektGuidelinesDialog : public JOV_Dialog {
 public:
  static constexpr char kForm[] = "JOVNS_VektGuidelinesWindowController";

  /// The workspace has a document.
  explicit JOV_VektGuidelinesDialog(Workspace& workspace);

  bool OnCommand(long id) override;

 private:
  void InitControls() override;
  void UpdateControls() override;
  void OnEditEnd(long id) override;

  void OnRowChosen(JOV_VektGuideline* guide);
  void ShowFields(const JOV_VektGuideline& guide);
  /// A field without a number leaves what the guide has.
  JOV_VektGuideline ReadFields(JOV_VektGuideline guide) const;
  void Modify();

  Workspace& m_Workspace;
  JOV_VektGuidelineList& m_Guides;
  JOV_VektGuideline* m_pCurrent = nullptr;
  const double m_dUnitsPerInch;

  JOV_ControlEditBoxMeasure m_X{this, 'eGlx'};
  JOV_ControlEditBoxMeasure m_Y{this, 'eGly'};
  JOV_ControlDropList m_Type{this, 'mTyp'};
  JOV_ControlCheckBox m_Locked{this, 'cLok'};
  JOV_ControlCheckBox m_Visible{this, 'cVis'};
  JOV_ControlColorButton m_Color{this, 'bCol'};
  JOV_ControlButton m_Add{this, 'bAdd'};
  JOV_ControlButton m_Modify{this, 'bMod'};
  JOV_ControlButton m_Remove{this, 'bRem'};
  JOV_ControlButton m_RemoveHorizontals{this, 'bRmh'};
  JOV_ControlButton m_RemoveVerticals{this, 'bRmv'};
  JOV_ControlListView m_Horizontals{this, 'lvLh'};
  JOV_ControlListView m_Verticals{this, 'lvLv'};
};

#pragma once

#include <optional>

#include "document/appearance/pen_set.h"
#include "ui/controls/button.h"
#include "ui/controls/button_menu.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/item_view.h"
#include "ui/dialog.h"

class Workspace;

/// The pens of a set, each with its colour.
class JOV_VektControlPenColors : public JOV_ControlItemView {
 public:
  using JOV_ControlItemView::JOV_ControlItemView;

  /// Again whenever the set has changed. Null for none.
  void SetPenSet(JOV_VektPenSet* set, long selected);
  JOV_VektPen* GetSelectedPen() const;

 private:
  long GetItemCount() const override { return m_pSet ? long(m_pSet->GetPens().size()) : 0; }
  JOV_String GetItemName(long item) const override;
  long GetItemHeight() const override { return 24; }
  void DrawItem(const QV_DRAWITEM& item) override;
  void OnSize(long, long) override { SetPenSet(m_pSet, GetSelectedItem()); }

  JOV_VektPenSet* m_pSet = nullptr;
};

/// Lets the user choose a pen, and keep sets of his own. Those are saved at once, however the
/// window ends.
class JOV_VektPenColorDialog : public JOV_Dialog {
 public:
  /// It begins at this pen, if there is one and a set has it.
  JOV_VektPenColorDialog(Workspace& workspace, JOV_VektPenSetList& sets,
                         const JOV_VektPen* current);

  /// None when it is cancelled.
  std::optional<JOV_VektPen> Run(JOV_Dialog* owner);

 private:
  void InitControls() override;
  bool UpdateData() override { return m_Pens.GetSelectedPen(); }
  bool OnCommand(long id) override;

  JOV_VektPenSet* GetShownSet() const { return m_Sets.GetSetAt(size_t(m_SetList.GetCurSel())); }
  /// -1 for a set that lacks the current pen.
  long FindCurrent(const JOV_VektPenSet& set) const;
  void FillSets(const JOV_VektPenSet* shown);
  /// The current pen is marked, or forgotten with its set.
  void ShowPens();
  void TakeSelected();
  void UpdateMenu(JOV_Menu& menu) const;
  void Save(JOV_VektPenSet& set);
  /// The name that is given to these two may be kept.
  bool AskForSetName(JOV_String& name);
  bool AskForPenName(const JOV_VektPenSet& set, JOV_String& name);
  void NewSet();
  void EditSet(long command, JOV_VektPenSet& set);
  void EditPens(long command, JOV_VektPenSet& set);
  /// After pens of a set got other names: the open projects' copies get them too, or the user would
  /// be asked for one pen twice.
  void RenameCopies(const std::vector<JOV_VektPen>& before, const JOV_VektPenSet& set);

  Workspace& m_Workspace;
  JOV_VektPenSetList& m_Sets;
  std::optional<JOV_VektPen> m_Current;
  JOV_ControlDropList m_SetList{this, 'mShw'};
  JOV_ControlButtonMenu m_Menu{this, 'bSet'};
  JOV_ControlScrollView m_ScrollView{this, 'uPts'};
  JOV_VektControlPenColors m_Pens{this, 'uPtv'};
  JOV_ControlButton m_Ok{this, 'ok  '};
};

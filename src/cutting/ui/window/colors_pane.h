/*
 * Declares the colours tab, which serves as the row source of its own list: the list asks it for
 * rows to draw and hands ticks and moves back to it.
 */
#pragma once

#include "cutting/job/color_groups.h"
#include "cutting/ui/window/cut_pane.h"
#include "cutting/ui/window/group_list.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"

JOV_String GetColorName(const JOV_VektCutByColor::CUT_COLOR& group);
void DrawColorSwatch(const JOV_VektCutByColor::CUT_COLOR& group, JOV_GfxContext2d& context,
                     const JOV_Rect<double>& cell);

/// Which colours are cut, in which order, and whether the material is changed between them.
class JOV_VektCutSettings2Pane_CutByColor : public CutPane, CutGroupList::Source {
 public:
  static constexpr char kForm[] = "JOVNS_VektCutSettingsPane_CutByColorViewController";
  using CutPane::CutPane;

  void UpdateControls() override;

 private:
  void InitControls() override;
  bool OnCommand(long id) override;
  long CountRows() const override;
  CutGroupList::Row GetRow(long row) const override;
  void ToggleRow(long row) override;
  // The list selects the row returned here once the move is done, so it has to be an index into
  // the rows in their new order.
  long MoveRow(long from, long to) override;

  JOV_ControlDropList m_Jobs{this, 'mCtC'};
  JOV_ControlDropList m_ColorSource{this, 'mCtU'};
  JOV_ControlCheckBox m_All{this, 'cCha'};
  CutGroupList m_List{this, 'uClv', 'uCls', *this};
};

#pragma once

#include "cutting/ui/window/cut_pane.h"
#include "ui/controls/button.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/controls/static_text.h"

/// Repeats the design in a grid on a piece of material. Columns lie side by side on the mat as it
/// is shown, rows one below the other.
class JOV_VektCutSettings2Pane_Weed : public CutPane {
 public:
  static constexpr char kForm[] = "JOVNS_VektCutSettingsPane_ExtrasViewController";
  using CutPane::CutPane;

  void UpdateControls() override;

 private:
  void InitControls() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override;
  /// A value for the mat's length and one for its width, as the pane shows them; or back.
  template <class T>
  JOV_Point<T> Turned(JOV_Point<T> pair) const;
  /// The text that says why what was typed isn't taken; 0 when it is.
  unsigned Store(long id);

  JOV_Point<double> m_TypedArea;  // while the mat's size stands in for it
  JOV_ControlCheckBox m_Use{this, 'cCop'};
  JOV_ControlCheckBox m_MatchMat{this, 'cMch'};
  JOV_ControlCheckBox m_Fit{this, 'cFit'};
  JOV_ControlEditBoxMeasure m_Width{this, 'eMtw'}, m_Height{this, 'eMth'};
  JOV_ControlEditBoxMeasure m_ColumnGap{this, 'eHsp'}, m_RowGap{this, 'eVsp'};
  JOV_ControlEditBox m_Columns{this, 'eCol'}, m_Rows{this, 'eRow'};
  JOV_ControlStaticText m_OneSize{this, 'sSz1'}, m_AllSize{this, 'sSz2'}, m_Count{this, 'sTot'};
};

#pragma once

#include <array>

#include "foundation/stroke_dash.h"
#include "ui/controls/button.h"
#include "ui/controls/edit_box.h"
#include "ui/dialog.h"
#include "ui/drawn_control.h"

/// A line across the middle of a rectangle, in the context's colour; each length is so many pixels.
void DrawLineStyle(JOV_GfxContext2d& context, const JOV_VektStrokeDash& style,
                   const JOV_Rect<long>& rect);

class JOV_VektControlLineStylePreview : public JOV_DrawnControl {
 public:
  using JOV_DrawnControl::JOV_DrawnControl;
  void SetStroke(const JOV_VektStrokeDash& style);

 private:
  void Render(JOV_GfxContext2d& context) override;

  JOV_VektStrokeDash m_Style;
};

/// Makes another line style of one, or changes one of the user's own. The list is saved at once.
class JOV_VektEditLineStyleDialog : public JOV_Dialog {
 public:
  explicit JOV_VektEditLineStyleDialog(const JOV_VektStrokeDash& style);

  bool Run(JOV_Dialog* owner) {
    return DoModal("JOVNS_VektEditLineStyleWindowController", owner) == 'ok  ';
  }
  const JOV_VektStrokeDash& GetStyle() const { return m_Style; }

 private:
  void InitControls() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override;

  const JOV_VektStrokeDash m_Original;
  JOV_VektStrokeDash m_Style;
  JOV_ControlEditBox m_Lengths[8] = {{this, 'eDa1'}, {this, 'eGa1'}, {this, 'eDa2'},
                                     {this, 'eGa2'}, {this, 'eDa3'}, {this, 'eGa3'},
                                     {this, 'eDa4'}, {this, 'eGa4'}};
  JOV_VektControlLineStylePreview m_Preview{this, 'uPrv'};
  JOV_ControlButton m_Replace{this, 'bRep'};
};

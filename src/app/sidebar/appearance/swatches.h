#pragma once

#include <optional>

#include "document/appearance/appearance.h"
#include "ui/drawn_control.h"

/// A gradient from the left of a rectangle to its right, or from its middle, over a chequerboard.
void DrawGradientSwatch(JOV_GfxContext2d& context, JOV_VektGradient gradient,
                        const JOV_Rect<double>& rect);
/// A thin line around a swatch, light or dark.
void FrameSwatch(JOV_GfxContext2d& context, const JOV_Rect<double>& rect);

/// Runs the colour picker, in the model that was used last. False when it is cancelled.
bool PickColor(JOV_Dialog* owner, JOV_Color& color);

/// A button that shows a fill or a stroke. It only reports the click: the dialog opens the editor.
class SwatchButton : public JOV_DrawnControl {
 public:
  using JOV_DrawnControl::JOV_DrawnControl;

  /// Shows the fill of a look; without one, that the objects differ.
  void SetLook(std::optional<JOV_VektAppearance> look);

 private:
  void Render(JOV_GfxContext2d& context) override;
  void DrawLook(JOV_GfxContext2d& context) const;
  void OnMouseUp(const JOV_MouseEvent& event) override;
  bool OnKeyDown(const JOV_KeyEvent& event) override;

  std::optional<JOV_VektAppearance> m_Look;
};

using JOV_VektControlFillButton4 = SwatchButton;
using JOV_VektControlStrokeButton4 = SwatchButton;

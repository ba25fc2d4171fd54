#pragma once

#include "app/sidebar/appearance/gradient_controls.h"
#include "ui/color/color_button.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/edit_box.h"
#include "ui/controls/tab.h"
#include "ui/dialog.h"

class JOV_VektGradientDialog;

/// The presets that came with the program, then the user's; read when they are first asked for.
GRADIENT_PRESET_SET& GetGradientPresets();

/// The kind and the stops.
class JOV_VektGradientSettingsPane : public JOV_Dialog {
 public:
  JOV_VektGradientSettingsPane(JOV_VektGradient& gradient, JOV_Control& preview)
      : m_Gradient(gradient), m_Preview(preview) {}

  /// Shows the gradient, in the preview too.
  void UpdateControls() override;

 private:
  void InitControls() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override;

  JOV_VektGradient& m_Gradient;
  JOV_Control& m_Preview;
  JOV_VektControlFillGradient m_Bar{this, 'uGrd', m_Gradient, true};
  JOV_VektControlFillGradientSlider m_Stops{this, 'uGds', m_Gradient};
  JOV_ControlDropList m_Kind{this, 'mTyp'};
  JOV_ControlEditBox m_Position{this, 'ePos'};
  JOV_ControlColorButton m_Color{this, 'bCol'};
};

class JOV_VektGradientPresetsPane : public JOV_Dialog {
 public:
  explicit JOV_VektGradientPresetsPane(JOV_VektGradientDialog& dialog) : m_Dialog(dialog) {}

  /// After the list has changed.
  void Refresh(long selected);

 private:
  void InitControls() override;
  bool OnCommand(long id) override;

  JOV_VektGradientDialog& m_Dialog;
  JOV_ControlScrollView m_ScrollView{this, 'uPts'};
  JOV_VektControlGradientPresets m_List{this, 'uPtv', GetGradientPresets()};
  JOV_ControlButton m_Remove{this, 'bRem'};
};

/// Edits a copy of a gradient. Presets that are added or removed stay so, however it ends.
class JOV_VektGradientDialog : public JOV_Dialog {
 public:
  /// Without one it begins with black and white.
  explicit JOV_VektGradientDialog(const JOV_VektGradient* gradient);

  bool Run(JOV_Dialog* owner) {
    return DoModal("JOVNS_VektGradientWindowController", owner) == 'ok  ';
  }
  const JOV_VektGradient& GetGradient() const { return m_Gradient; }
  void OnPresetSelected(const GradientPreset& preset);

 private:
  void InitControls() override;
  bool OnCommand(long id) override;

  JOV_VektGradient m_Gradient;
  JOV_VektControlFillGradient m_Preview{this, 'uPvw', m_Gradient, false};
  JOV_ControlTab m_Tab{this, 'tbGr'};
  JOV_VektGradientSettingsPane m_SettingsPane{m_Gradient, m_Preview};
  JOV_VektGradientPresetsPane m_PresetsPane{*this};
};

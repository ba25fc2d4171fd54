#pragma once

#include <deque>
#include <optional>

#include "ui/color/color_box.h"
#include "ui/color/color_picker_panes.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/edit_box.h"
#include "ui/controls/tab.h"
#include "ui/controls/value_controls.h"

/// The model in which the picker shows its numbers. JOV_Color::Mode counts otherwise.
enum class JOV_ColorPickerModel : int { kCmyk = 0, kHsv = 1, kRgb = 2 };

struct JOV_ColorPickerDialogData {
  JOV_Color color = JOV_Color::kWhite;
  JOV_ColorPickerModel model = JOV_ColorPickerModel::kRgb;
};

/// Lets the user choose a colour:
///
///     JOV_ColorPickerDialog picker;
///     picker.GetDialogData().color = color;
///     if (picker.DoModal("JOVNS_ColorPickerWindowController", this) == 'ok  ')
///       color = picker.GetDialogData().color;
class JOV_ColorPickerDialog : public JOV_Dialog {
 public:
  enum Tab : long { kModels = 0, kSwatches = 1 };
  explicit JOV_ColorPickerDialog(Tab initialTab = kModels);

  /// What the picker starts from; once it has ended with 'ok  ', what the user has chosen.
  JOV_ColorPickerDialogData& GetDialogData() { return m_Data; }

  // For the pages: what the user has chosen there.

  void SetNewColor(const JOV_Color& color);
  /// These two keep the hue also where the colour has none, as grey.
  void SetHue(double hue);
  void SetSaturationAndValue(double saturation, double value);

 private:
  struct Channel {
    JOV_ControlStaticText label;
    JOV_ControlSlider slider;
    JOV_ControlEditBox field;

    void Enable(bool enable);
    void Show(bool show);
    void SetValue(long value);
  };

  void InitControls() override;
  void UpdateControls() override;
  bool UpdateData() override;
  bool OnCommand(long id) override;
  void OnEditEnd(long id) override;

  void OnTabChanged(JOV_ControlTab& tab);
  void ShowModel(JOV_ColorPickerModel model);
  void ShowColor();
  void TakeHsv();
  void ApplyHsv();
  void ChooseByChannels();
  void ChooseByHexText();
  void SelectCustomColor(std::optional<size_t> index);
  void KeepColor();

  JOV_ColorPickerDialogData m_Data;
  Tab m_InitialTab;
  JOV_ColorPickerModel m_Model = JOV_ColorPickerModel::kRgb;
  JOV_Color m_Color;
  JOV_ColorHsv m_Hsv;  // of the same colour

  JOV_ColorPickerModelsPane m_ModelsPane{*this};
  JOV_ColorPickerSwatchPane m_SwatchPane{*this};
  JOV_ControlTab m_Tab{this, 'tbPf'};
  Channel m_Channels[4] = {{{this, 'sCoC'}, {this, 'lCoC'}, {this, 'eCoC'}},
                           {{this, 'sCoM'}, {this, 'lCoM'}, {this, 'eCoM'}},
                           {{this, 'sCoY'}, {this, 'lCoY'}, {this, 'eCoY'}},
                           {{this, 'sCoK'}, {this, 'lCoK'}, {this, 'eCoK'}}};
  JOV_ControlStaticText m_HexLabel{this, 'sHex'};
  JOV_ControlEditBox m_Hex{this, 'eHex'};
  JOV_ControlDropList m_ModelList{this, 'mMod'};
  JOV_ControlColorPickerColorBox m_NewColor{this, 'uCnw'};
  JOV_ControlColorPickerColorBox m_OldColor{this, 'uCol'};
  std::deque<JOV_ControlColorPickerColorBoxCustom> m_CustomColors;
  std::optional<size_t> m_CustomColor;  // where the next colour to keep goes, if one was clicked
};

/*
 * Declares the two pages as dialogs of their own that hold a reference to the picker and hand
 * choices to it directly. Only the first is told of the mixed colour.
 */
#pragma once

#include <deque>

#include "ui/color/color_box.h"
#include "ui/color/color_model_controls.h"
#include "ui/color/palette_views.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/scroll_view.h"
#include "ui/controls/segmented_view.h"
#include "ui/controls/static_text.h"
#include "ui/dialog.h"

// Declared only, because color_picker.h includes this header for its pane members.
class JOV_ColorPickerDialog;

/// The colour picker's first page: any colour by its hue, and the basic ones.
class JOV_ColorPickerModelsPane : public JOV_Dialog {
 public:
  explicit JOV_ColorPickerModelsPane(JOV_ColorPickerDialog& picker);

  void ShowColor(const JOV_ColorHsv& color);

 private:
  void InitControls() override;
  bool OnCommand(long id) override;

  // The picker holds this pane as a member and so outlives it, but it is not yet fully constructed
  // when the pane's constructor runs.
  JOV_ColorPickerDialog& m_Picker;
  JOV_ControlColorPickerModelBar m_Bar{this, 'uCbr'};
  JOV_ControlColorPickerModelMap m_Map{this, 'uCmp'};
  // A deque, as controls can't be copied or moved and the dialog holds their addresses.
  std::deque<JOV_ControlColorPickerColorBox> m_BasicColors;
};

/// The second page: the program's palettes, as swatches or as a list with names.
class JOV_ColorPickerSwatchPane : public JOV_Dialog {
 public:
  explicit JOV_ColorPickerSwatchPane(JOV_ColorPickerDialog& picker);

 private:
  // The values are also the segment indexes of m_View.
  enum View : long { kList = 0, kGrid = 1 };

  void InitControls() override;
  void UpdateControls() override;
  bool OnCommand(long id) override;
  void ShowPalette();
  void ShowView(long view);
  void ShowColorName(const JOV_ColorPickerPaletteColor* color);
  void ChooseColor(const JOV_ColorPickerPaletteColor* color);

  JOV_ColorPickerDialog& m_Picker;
  JOV_ControlDropList m_Palettes{this, 'mPal'};
  JOV_ControlSegmentedView m_View{this, 'svPl'};
  JOV_ControlStaticText m_ColorName{this, 'sCol'};
  JOV_ControlScrollView m_ListScroller{this, 'vCll'};
  JOV_ControlScrollView m_GridScroller{this, 'vCpl'};
  JOV_ControlColorPickerPaletteColorList m_List{this, 'uCll'};
  JOV_ControlColorPickerPaletteColors m_Grid{this, 'uCpl'};
};

/*
 * Registers pages for the colour picker, once for each colour model or tab, and for the colour
 * buttons. The palettes and custom colours are shared by the whole process, so ShowPicker sets
 * them up before it opens a dialog.
 */
#include "foundation/files/path.h"
#include "gallery.h"
#include "ui/color/color_button.h"
#include "ui/color/color_picker.h"
#include "ui/color/custom_colors.h"

namespace {

void ShowPicker(JOV_ColorPickerDialog::Tab page, JOV_ColorPickerModel model) {
  auto& palettes = JOV_ColorPickerPaletteList::Get();
  JOV_Path folder;
  // Loaded only while the list is empty, or each further page would load the folder again.
  if (palettes.GetCount() == 0 && folder.SetResourcePath("palettes")) palettes.LoadFolder(folder);
  auto& custom = GetCustomColors();
  // Overwrites what an earlier page may have left, so that the picker starts with the same colours
  // each time.
  custom.fill(JOV_Color::kWhite);
  custom[0] = JOV_Color(226, 35, 26);
  custom[1] = JOV_Color(0, 114, 188);
  custom[2] = JOV_Color(212, 175, 55);

  JOV_ColorPickerDialog picker(page);
  // Set before DoModal, which blocks until the picker is closed.
  picker.GetDialogData() = {JOV_Color(11, 154, 141), model};
  picker.DoModal("JOVNS_ColorPickerWindowController");
}

using Picker = JOV_ColorPickerDialog;
using Model = JOV_ColorPickerModel;

const GalleryPage s_rgb("color_picker", [] { ShowPicker(Picker::kModels, Model::kRgb); });
const GalleryPage s_cmyk("color_picker_cmyk", [] { ShowPicker(Picker::kModels, Model::kCmyk); });
const GalleryPage s_grid("color_palettes", [] { ShowPicker(Picker::kSwatches, Model::kHsv); });

class ButtonsPage : public JOV_Dialog {
  void InitControls() override {
    m_Color.SetColor(JOV_Color(226, 35, 26));
    m_Disabled.SetColor(JOV_Color(0, 114, 188));
    m_Disabled.Enable(false);
  }

  JOV_ControlColorButton m_Color{this, 'colr'};
  JOV_ControlColorButton m_Disabled{this, 'cdis'};
};

const GalleryPage s_buttons("color_buttons",
                            [] { ButtonsPage().DoModal(GALLERY_FORM("color_buttons")); });

}  // namespace

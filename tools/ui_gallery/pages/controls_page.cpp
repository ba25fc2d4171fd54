/*
 * Registers one page that shows the basic controls side by side in their various states. The
 * members tie controls to the views of the form by their codes, and InitControls then gives each
 * its state or sample value.
 */
#include "gallery.h"
#include "ui/controls/button.h"
#include "ui/controls/edit_box.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/controls/static_text.h"
#include "ui/controls/text_view_box.h"
#include "ui/controls/value_controls.h"
#include "ui/dialog.h"

namespace {

class ControlsPage : public JOV_Dialog {
  void InitControls() override {
    m_Icon.SetImage("zoomin");
    m_Pressed.SetCheck(true);
    m_On.SetCheck(true);
    // The third state, neither on nor off.
    m_Mixed.SetCheckState(JOV_ControlCheckBox::kMixed);
    m_Radio.SetCheck(true);
    m_Number.SetFilter(JOV_ControlEditBox::kInteger);
    m_Number.SetInt(12);
    m_Number.AttachSpinner(0, 100);
    m_Width.SetUnit(JOV_ControlEditBoxMeasure::kMillimetres, false);
    // 50.8 millimetres are exactly two inches.
    m_Width.SetDouble(50.8, 2);
    m_Width.SetFilter(JOV_ControlEditBox::kDecimal);
    m_Width.AttachSpinner(0, 1000);
    m_Password.SetText("secret");
    m_Notes.SetText("Weed the inner parts first.\nUse the red mat.");
    m_Slider.SetRange(0, 100);
    m_Slider.SetPos(40);
    m_Progress.SetRange(0, 100);
    m_Progress.SetPos(60);
    // An empty range makes the bar show activity without an amount, unlike the one above at 60 of
    // 100.
    m_Busy.SetRange(0, 0);
    m_Group.SetText("Texts & links");
    m_Text.SetFocus();
    // These views need no member, as they are only disabled: a passing control is attached to
    // each, and the view stays disabled after that control is gone.
    for (const long id : {'pdis', 'cdis', 'rdis', 'edis', 'sdis', 'ldis'}) {
      JOV_Control disabled;
      AttachControl(id, disabled);
      disabled.Enable(false);
    }
  }

  // Each code has to match a view in the "controls" form.
  JOV_ControlButton m_Icon{this, 'icon'};
  JOV_ControlButtonSticky m_Pressed{this, 'stik'};
  JOV_ControlCheckBox m_On{this, 'con '};
  JOV_ControlCheckBox m_Mixed{this, 'cmix'};
  JOV_ControlRadioButton m_Radio{this, 'rad1'};
  JOV_ControlEditBox m_Text{this, 'text'};
  JOV_ControlEditBox m_Number{this, 'numb'};
  JOV_ControlEditBoxMeasure m_Width{this, 'widt'};
  JOV_ControlEditBox m_Password{this, 'pass'};
  JOV_ControlTextViewBox m_Notes{this, 'note'};
  JOV_ControlSlider m_Slider{this, 'slid'};
  JOV_ControlProgressBar m_Progress{this, 'prog'};
  JOV_ControlProgressBar m_Busy{this, 'busy'};
  JOV_ControlGroupBox m_Group{this, 'grup'};
  JOV_ControlStaticLink m_Link{this, 'link'};
};

const GalleryPage s_page("controls", [] { ControlsPage().DoModal(GALLERY_FORM("controls")); });

}  // namespace

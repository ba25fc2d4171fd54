/*
 * Edits one gradient in a dialog with two tabs. The controls that draw or change it hold
 * references to the dialog's m_Gradient, so an edit is made in place and UpdateControls then shows
 * the result. The presets pane hands a chosen preset to the dialog, which copies it into that same
 * gradient. The preset list itself is shared by the whole program and is read on first use.
 */
#include "app/sidebar/appearance/gradient_dialog.h"

#include <algorithm>
#include <cmath>

#include "ui/dialogs/message_box.h"
#include "ui/dialogs/rename_dialog.h"
#include "workspace/settings/app_folders.h"

namespace {

enum Texts : unsigned {
  kNewPresetTitle = 1118,
  kNewPresetLabel = 1119,
  kNameEmpty = 3156,
  kNameTaken = 3157,
  kProgramName = 10000,
  kNotDeleted = 112018,
  kSettingsTab = 112019,
  kPresetsTab = 112020,
  kNotSaved = 112021,
};

JOV_Path GetUsersFolder() { return JOV_VektAppFolders::Get(JOV_VektAppFolders::kGradients); }

}  // namespace

GRADIENT_PRESET_SET& GetGradientPresets() {
  static GRADIENT_PRESET_SET presets = [] {
    GRADIENT_PRESET_SET all;
    if (JOV_Path delivered; delivered.SetResourcePath("gradients"))
      all.LoadGradientPresets(delivered, true);
    all.LoadGradientPresets(GetUsersFolder(), false);
    return all;
  }();
  return presets;
}

void JOV_VektGradientSettingsPane::InitControls() {
  m_Position.SetFilter(JOV_ControlEditBox::kInteger);
  m_Position.AttachSpinner(0, 100);
}

void JOV_VektGradientSettingsPane::UpdateControls() {
  // A preset may have fewer stops than the gradient before it: with stop 4 selected and 2 stops
  // left, stop 1 is taken. There must be at least one stop, or the unsigned subtraction wraps.
  m_Stops.SelectStop(std::min(m_Stops.GetSelectedStop(), m_Gradient.GetStops().size() - 1));
  const JOV_VektGradient::GRADIENT_RECORD& stop = m_Gradient.GetStop(m_Stops.GetSelectedStop());
  m_Kind.SetCurSel(m_Gradient.GetKind());
  m_Color.SetColor(stop.color);
  m_Position.SetInt(std::lround(stop.fOffset * 100));
  m_Preview.Redraw();
  m_Bar.Redraw();
  m_Stops.Redraw();
}

// The slider changes the gradient itself, so its command needs no branch here, only the update at
// the end.
bool JOV_VektGradientSettingsPane::OnCommand(long id) {
  const size_t stop = m_Stops.GetSelectedStop();
  if (id == 'bCol') m_Gradient.GetStop(stop).color = m_Color.GetColor();
  if (id == 'mTyp') m_Gradient.SetKind(JOV_VektGradient::Kind(m_Kind.GetCurSel()));
  if (id == 'bRev') {
    m_Gradient.Reverse();
    // The selection follows its stop to the mirrored place: of 4 stops, index 1 becomes 2.
    m_Stops.SelectStop(m_Gradient.GetStops().size() - 1 - stop);
  }
  UpdateControls();
  return true;
}

void JOV_VektGradientSettingsPane::OnEditEnd(long) {
  // Text that can't be read as a number changes nothing, and the update puts the old percentage
  // back.
  if (double percent = 0; m_Position.GetDoubleChecked(percent))
    m_Stops.MoveSelectedStop(percent / 100);
  UpdateControls();
}

void JOV_VektGradientPresetsPane::InitControls() {
  m_List.SetScrollView(&m_ScrollView);
  Refresh(-1);
}

void JOV_VektGradientPresetsPane::Refresh(long selected) {
  m_List.ItemsChanged();
  m_List.SelectItem(selected);
  // Only the user's own presets can be removed.
  m_Remove.Enable(m_List.GetSelected() && !m_List.GetSelected()->builtIn);
}

bool JOV_VektGradientPresetsPane::OnCommand(long id) {
  const long selected = m_List.GetSelectedItem();
  if (selected < 0 || (id != 'uPtv' && id != 'bRem')) return false;
  if (id == 'uPtv') {
    m_Dialog.OnPresetSelected(*m_List.GetSelected());
    Refresh(selected);
  } else if (GetGradientPresets().RemoveGradientPreset(size_t(selected))) {
    // The list refers to the set's own vector, so it has to be told as soon as that shrinks.
    Refresh(-1);
  } else {
    JOV_MessageBox(&m_Dialog, kProgramName, kNotDeleted);
  }
  return true;
}

JOV_VektGradientDialog::JOV_VektGradientDialog(const JOV_VektGradient* gradient) {
  // An empty gradient is treated like none, because the settings pane needs a stop to select.
  if (gradient && !gradient->GetStops().empty()) m_Gradient = *gradient;
}

void JOV_VektGradientDialog::InitControls() {
  m_SettingsPane.CreateChild("JOVNS_VektGradientSettingsViewController");
  m_PresetsPane.CreateChild("JOVNS_VektGradientPresetsViewController");
  m_Tab.AddTab(m_SettingsPane, kSettingsTab);
  m_Tab.AddTab(m_PresetsPane, kPresetsTab);
  m_Tab.SetCurSel(0);
}

void JOV_VektGradientDialog::OnPresetSelected(const GradientPreset& preset) {
  m_Gradient = preset.gradient;
  m_SettingsPane.UpdateControls();
}

bool JOV_VektGradientDialog::OnCommand(long id) {
  if (id != 'bAdd') return false;
  GRADIENT_PRESET_SET& presets = GetGradientPresets();
  JOV_String name;
  if (!AskForName(this, {kNewPresetTitle, kNewPresetLabel, kNameEmpty, kNameTaken}, name,
                  [&](const JOV_String& typed) { return presets.IsGradientPresetNameFree(typed); }))
    return true;
  // The new preset is expected at the end of the list, where its row is selected.
  if (presets.AddGradientPreset(name, m_Gradient, GetUsersFolder()))
    m_PresetsPane.Refresh(long(presets.GetPresets().size()) - 1);
  else
    JOV_MessageBox(this, kProgramName, kNotSaved);
  return true;
}

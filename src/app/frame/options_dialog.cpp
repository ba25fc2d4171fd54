/*
 * Shows the preferences on two tabs and writes them back when the user accepts. LoadFromSettings
 * fills the controls and StoreInSettings reads them; the workspace's settings stay untouched until
 * UpdateData. The base pane handles check boxes through one table, and the general and edit panes
 * call it before they treat their own fields. UpdateData stores both panes, has the workspace and
 * the libraries take up the settings, saves them, and changes the language last.
 */
#include "app/frame/options_dialog.h"

#include <algorithm>

#include "app/main/languages.h"
#include "library/views/libraries.h"
#include "ui/dialogs/file_dialog.h"
#include "ui/dialogs/message_box.h"
#include "workspace/length_fields.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/workspace.h"

namespace {

using Settings = JOV_VektAppSettings;

enum Texts : unsigned {
  kChooseLibrary = 1029,
  kChooseArtwork = 1030,
  kGeneral = 1192,
  kEdit = 1193,
  kEarlierInkscape = 136020
};

// Ties the tag of a check box to a setting. With inverted, a ticked box means false.
struct CheckRow {
  long id;
  bool Settings::*setting;
  bool inverted = false;
};
// One table serves all panes: each takes the rows whose tags are in its form.
constexpr CheckRow kChecks[] = {
    {'cMsz', &Settings::remember_last_mat_size},
    {'cAft', &Settings::auto_scale_mat_to_fit_window},
    {'cMvs', &Settings::keep_mat_visible},
    {'cAsw', &Settings::auto_prop_tabs},
    {'cEmI', &Settings::embed_image_dravo},
    {'cSfs', &Settings::show_font_menu_sample},
    {'cDrg', &Settings::keep_drag_objects_on_mat},
    {'cKpr', &Settings::keep_proportions_by_default},
    {'cFpr', &Settings::keep_proportions_free_transform, true},
    {'cSmp', &Settings::auto_simplify},
    {'cFop', &Settings::fill_closed_only},
};

// The search always finds a row, because InitControls attaches boxes only by the tags of this
// table.
const CheckRow& GetRow(const JOV_Control& box) {
  return *std::ranges::find(kChecks, box.GetId(), &CheckRow::id);
}

void OnPreferences(Workspace& workspace) {
  JOV_VektOptionsDialog(workspace).DoModal("JOVNS_VektOptionsWindowController",
                                           workspace.GetOwner());
}

const CommandRows kCommands{{.code = 'pref', .run = OnPreferences, .enabled = Always}};

}  // namespace

void JOV_VektOptionsPane::InitControls() {
  // The box is added first so that AttachControl has something to attach, and dropped again if the
  // form lacks the tag.
  for (const CheckRow& row : kChecks)
    if (!AttachControl(row.id, m_Checks.emplace_back())) m_Checks.pop_back();
}

void JOV_VektOptionsPane::LoadFromSettings(const Settings& settings) {
  // Comparing with != flips the value of inverted rows: a true setting gives true != true, an
  // unticked box.
  for (JOV_ControlCheckBox& box : m_Checks)
    box.SetCheck(settings.*GetRow(box).setting != GetRow(box).inverted);
}

void JOV_VektOptionsPane::StoreInSettings(Settings& settings) const {
  // The same comparison turns it back: an unticked inverted box gives false != true, which stores
  // true.
  for (const JOV_ControlCheckBox& box : m_Checks)
    settings.*GetRow(box).setting = box.GetCheck() != GetRow(box).inverted;
}

void JOV_VektOptionsGeneralPane::InitControls() {
  JOV_VektOptionsPane::InitControls();
  // svg_dpi stores the row and not the resolution, so 2 means the entry with 96. Another order
  // would change the meaning of saved settings.
  const JOV_String resolutions[] = {"72 (Adobe Illustrator)", JOV_String(kEarlierInkscape),
                                    "96 (Inkscape, Corel Draw/ScanNCut)", "100",
                                    "300 (Corel Draw)"};
  for (const JOV_String& resolution : resolutions) m_SvgDpi.AddString(resolution);
  for (const Language& language : GetLanguages()) m_Language.AddString(language.ownName);
}

void JOV_VektOptionsGeneralPane::ShowLanguage(const Language& language) {
  // Counts the distance from the first language, so the argument must be an element of
  // GetLanguages() and not a copy.
  m_Language.SetCurSel(&language - GetLanguages().data());
}

const Language& JOV_VektOptionsGeneralPane::GetChosenLanguage() const {
  // Without a selection this is the first language.
  return GetLanguages()[size_t(std::max(m_Language.GetCurSel(), 0L))];
}

void JOV_VektOptionsGeneralPane::LoadFromSettings(const Settings& settings) {
  JOV_VektOptionsPane::LoadFromSettings(settings);
  m_SvgDpi.SetCurSel(settings.svg_dpi);
  m_Library.SetText(settings.user_library_path);
  m_Artwork.SetText(settings.user_art_path);
}

void JOV_VektOptionsGeneralPane::StoreInSettings(Settings& settings) const {
  JOV_VektOptionsPane::StoreInSettings(settings);
  settings.svg_dpi = int(std::max(m_SvgDpi.GetCurSel(), 0L));
  settings.user_library_path = m_Library.GetText();
  settings.user_art_path = m_Artwork.GetText();
}

bool JOV_VektOptionsGeneralPane::OnCommand(long id) {
  if (id == 'bLi0' || id == 'bAr0') {
    (id == 'bLi0' ? m_Library : m_Artwork).SetText({});
    return true;
  }
  if (id != 'bLib' && id != 'bArt') return false;
  // The chooser starts from the path now in the field, stored or not, and cancelling leaves the
  // text alone.
  JOV_ControlEditBox& field = id == 'bLib' ? m_Library : m_Artwork;
  JOV_FolderChooseDialog chooser;
  chooser.settings.strTitle = JOV_String(id == 'bLib' ? kChooseLibrary : kChooseArtwork);
  chooser.settings.initialPath = field.GetText().Std();
  if (chooser.DoModal(this)) field.SetText(chooser.GetPath().GetPathText());
  return true;
}

void JOV_VektOptionsEditPane::InitControls() {
  JOV_VektOptionsPane::InitControls();
  // The spinners reach 20 in inches and 200 in other units, in steps of 1 for millimeters and 0.1
  // otherwise.
  for (JOV_ControlEditBoxMeasure* field : {&m_ShadowSize, &m_Nudge, &m_ArrowKeys})
    field->AttachSpinner(0, m_nUnits == DocumentUnits::kInch ? 20 : 200,
                         m_nUnits == DocumentUnits::kMillimeter ? 1 : 0.1);
  m_Angle.SetFilter(JOV_ControlEditBox::kDecimal);
  m_Angle.AttachSpinner(0, 360, 5);
  m_Angle.SetDecimals(3);
  m_Simplify.SetFilter(JOV_ControlEditBox::kInteger);
}

void JOV_VektOptionsEditPane::LoadFromSettings(const Settings& settings) {
  JOV_VektOptionsPane::LoadFromSettings(settings);
  // The settings hold inches whatever the pane's unit, so 0.5 shows as 12.7 in millimeters.
  ShowLength(m_ShadowSize, m_nUnits, settings.default_shadow_size, 3);
  ShowLength(m_Nudge, m_nUnits, settings.nudge_increment, 3);
  ShowLength(m_ArrowKeys, m_nUnits, settings.arrow_key_increment, 3);
  m_Angle.SetDouble(settings.angle_constrain, 3);
  m_Simplify.SetInt(settings.auto_simplify_thresh);
}

void JOV_VektOptionsEditPane::StoreInSettings(Settings& settings) const {
  JOV_VektOptionsPane::StoreInSettings(settings);
  // Lengths go back as inches and are held between 0 and 80: a typed 100 inches is stored as 80.
  for (const auto& [field, inches] : {std::pair(&m_ShadowSize, &settings.default_shadow_size),
                                      {&m_Nudge, &settings.nudge_increment},
                                      {&m_ArrowKeys, &settings.arrow_key_increment}})
    if (ReadLength(*field, m_nUnits, *inches)) *inches = std::clamp(*inches, 0.0, 80.0);
  // A larger angle is cut off and not wrapped: 370 becomes 360.
  if (m_Angle.GetDoubleChecked(settings.angle_constrain))
    settings.angle_constrain = std::min(settings.angle_constrain, 360.0);
  // The limit is applied before the long is narrowed to int.
  settings.auto_simplify_thresh = int(std::min(m_Simplify.GetInt(), 10000L));
}

void JOV_VektOptionsEditPane::OnEditEnd(long id) {
  // Only the field just left is rewritten. Its number stays in the pane's unit, so nothing is
  // converted.
  for (JOV_ControlEditBoxMeasure* field : {&m_ShadowSize, &m_Nudge, &m_ArrowKeys})
    if (double value = 0; field->GetId() == id)
      field->GetDoubleChecked(value) ? field->SetDouble(value, 3) : field->Redisplay();
}

void JOV_VektOptionsCutterPane::InitControls() {
  // Emptied first, so that a second call does not list the versions twice.
  m_Version.ResetContent();
  m_Version.AddString("1.x");
  m_Version.AddString("2.x");
}

// The edit pane gets its unit here, from the current document or as inches without one.
JOV_VektOptionsDialog::JOV_VektOptionsDialog(Workspace& workspace, long initialTab)
    : m_Workspace(workspace),
      m_nInitialTab(initialTab),
      m_EditPane(workspace.GetCurrentData() ? workspace.GetCurrentData()->GetUnits()
                                            : DocumentUnits::kInch) {}

void JOV_VektOptionsDialog::InitControls() {
  // The panes must exist before settings are loaded, since their InitControls attach the boxes and
  // fill the lists in which rows are then selected.
  m_GeneralPane.CreateChild("JOVNS_VektOptionsGeneralViewController");
  m_EditPane.CreateChild("JOVNS_VektOptionsEditViewController");
  m_Tab.AddTab(m_GeneralPane, kGeneral);
  m_Tab.AddTab(m_EditPane, kEdit);
  // Falls back to the first tab if the wanted one cannot be selected.
  if (!m_Tab.SetCurSel(m_nInitialTab)) m_Tab.SetCurSel(0);
  LoadFromSettings(m_Workspace.GetSettings());
  // Shown apart from LoadFromSettings, so going back to the defaults leaves the chosen language
  // alone.
  m_GeneralPane.ShowLanguage(GetLanguage(m_Workspace.GetSettings().lang_code));
}

void JOV_VektOptionsDialog::LoadFromSettings(const Settings& settings) {
  m_GeneralPane.LoadFromSettings(settings);
  m_EditPane.LoadFromSettings(settings);
}

bool JOV_VektOptionsDialog::OnCommand(long id) {
  // Default settings fill only the controls; the workspace's own change when the user accepts.
  if (id == 'bDef' && Ask(this, 1019, 1020)) LoadFromSettings({});
  return id == 'bDef';
}

bool JOV_VektOptionsDialog::UpdateData() {
  // Both panes are stored before anything acts on the settings or saves them.
  m_GeneralPane.StoreInSettings(m_Workspace.GetSettings());
  m_EditPane.StoreInSettings(m_Workspace.GetSettings());
  m_Workspace.ApplyPreferences();
  m_Workspace.Get<Libraries>().FollowSettings();
  m_Workspace.GetSettings().SaveAll();
  // StoreInSettings leaves the language out, so the choice is handed over here.
  ChangeLanguage(m_Workspace, m_GeneralPane.GetChosenLanguage());
  return true;
}

/*
 * Lets the user type an offset in a unit of their choice while m_Offset holds it in machine units.
 * ReadFields converts the fields into m_Offset and UpdateControls converts it back for display,
 * both by the unit in m_nUnit. The settings are written at the end of UpdateData, once both axes
 * are within the limit, so leaving by another way changes nothing in them.
 */
#include "cutting/ui/wizards/offset_dialog.h"

#include <algorithm>
#include <cmath>

#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/wizards/wizard.h"
#include "foundation/localized_text.h"
#include "ui/dialogs/message_box.h"

namespace {

using Dialog = JOV_VektHpglCalibrateEditDialog;
using Unit = JOV_VektCutterSettings::Unit;

enum Texts : unsigned {
  kPleaseCheck = 10001,
  kAlongFeed = 118008,
  kAlongCarriage = 118009,
  kTooFarX = 118010,
  kTooFarY = 118011,
};

// In the order of Unit: the list's selection is cast to Unit, and a Unit is used as the index
// here.
constexpr const char* kUnits[] = {"inch", "mm", "HP-GL"};

}  // namespace

Dialog::JOV_VektHpglCalibrateEditDialog(CutSession& session)
    : m_Session(session),
      m_Calibration(session.GetSettings().GetCalibration()),
      m_Offset{session.GetSettings().m_nLaserOffsetX, session.GetSettings().m_nLaserOffsetY} {}

// Maps a machine axis to the field that shows it. With axesSwapped false, machine Y is in the Y
// field; with it true, true != true is false and machine Y is in the X field.
JOV_ControlEditBox& Dialog::GetField(bool bMachineY) {
  return bMachineY != m_Calibration.axesSwapped ? m_editOffsetY : m_editOffsetX;
}

void Dialog::InitControls() {
  for (const char* unit : kUnits) m_listUnits.AddString(TranslateName(unit));
  for (const bool bY : {false, true}) GetField(bY).SetFilter(JOV_ControlEditBox::kSignedDecimal);
  m_labelX.SetText("X, " +
                   JOV_String(m_Calibration.firstIsAcross ? kAlongCarriage : kAlongFeed).Std());
  m_labelY.SetText("Y, " +
                   JOV_String(m_Calibration.firstIsAcross ? kAlongFeed : kAlongCarriage).Std());
  ShowHintPage(m_webHelp, m_Calibration.typingHelp);
}

void Dialog::UpdateControls() {
  const JOV_VektCutterSettings& settings = m_Session.GetSettings();
  const int decimals = m_nUnit == Unit::kMachine ? 0 : 3;
  m_listUnits.SetCurSel(int(m_nUnit));
  GetField(false).SetDouble(settings.FromDeviceUnitsX(m_nUnit, double(m_Offset.x)), decimals);
  GetField(true).SetDouble(settings.FromDeviceUnitsY(m_nUnit, double(m_Offset.y)), decimals);
}

void Dialog::ReadFields() {
  const JOV_VektCutterSettings& settings = m_Session.GetSettings();
  // The clamp keeps the value within what llround can return, however much was typed. Fractions go
  // to the nearest machine unit: 12.6 becomes 13.
  const auto round = [](double units) { return std::llround(std::clamp(units, -1e9, 1e9)); };
  if (double x = 0; GetField(false).GetDoubleChecked(x))
    m_Offset.x = round(settings.ToDeviceUnitsX(m_nUnit, x));
  if (double y = 0; GetField(true).GetDoubleChecked(y))
    m_Offset.y = round(settings.ToDeviceUnitsY(m_nUnit, y));
}

bool Dialog::OnCommand(long id) {
  if (id == 'bDef') {
    const JOV_Point<int> usual = m_Session.cutter.GetProfile().laserOffset;
    // The fields aren't read first, so what was typed is dropped in favour of the profile's
    // offset.
    m_Offset = {usual.x, usual.y};
  } else if (id == 'mUni') {
    // Has to come before m_nUnit changes, as the text still belongs to the old unit: 1 typed as an
    // inch would otherwise be read as 1 mm.
    ReadFields();
    m_nUnit = Unit(m_listUnits.GetCurSel());
  } else {
    return false;
  }
  UpdateControls();
  return true;
}

bool Dialog::UpdateData() {
  JOV_VektCutterSettings& settings = m_Session.GetSettings();
  ReadFields();
  for (const bool bY : {false, true}) {
    // Compared in machine units, whatever unit is shown; an offset of exactly the limit passes.
    if (std::abs(bY ? m_Offset.y : m_Offset.x) <= m_Calibration.limit) continue;
    const double limit = bY ? settings.FromDeviceUnitsY(m_nUnit, double(m_Calibration.limit))
                            : settings.FromDeviceUnitsX(m_nUnit, double(m_Calibration.limit));
    // The text goes by the field and not by the machine axis, so with swapped axes a machine Y
    // that is too far is reported as X. The limit is told in the unit the user has chosen.
    JOV_MessageBox(this, kPleaseCheck, &GetField(bY) == &m_editOffsetX ? kTooFarX : kTooFarY, limit,
                   TranslateName(kUnits[int(m_nUnit)]).c_str());
    GetField(bY).SetFocus();
    return false;
  }
  settings.m_nLaserOffsetX = m_Offset.x;
  settings.m_nLaserOffsetY = m_Offset.y;
  return true;
}

/*
 * Binds the machine's settings to the first tab's rows and decides which of them the current
 * machine and choices call for. Lists and check boxes are table driven: an entry joins a control's
 * id, a settings member and a test of the machine, and UpdateControls and OnCommand go through
 * these tables. Edits are written to the session's settings, then the window hears of them through
 * m_EventChanged, m_EventSliding or m_EventLeave. The tool and connection panes report their use
 * here, and the switches forward their commands.
 */
#include "cutting/ui/window/general_pane.h"

#include "cutting/ui/form_rows.h"
#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/run/machine_windows.h"
#include "document/data.h"
#include "workspace/length_fields.h"

namespace {

enum Texts : unsigned {
  kAsOnTheMat = 1107,
  kAtOrigin = 1108,
  kAsDesigned = 1109,
  kCutAll = 1110,
  kDrawAll = 1111,
  kFromTray = 1112,
  kFromRoll = 1113,
  kCentred = 1114,
  kRewind = 1115,
  kAdvance = 1116,
  kStay = 1117,
  kNoOrbit = 111029,
  kEllipse = 111030,
  kCircle = 111031,
  kScrap = 123213,
};

using Pane = JOV_VektCutSettings2Pane_General4;
using Settings = JOV_VektCutterSettings;
using Entries = std::vector<SettingList::Entry>;

// Both limits hold for what is typed, in OnEditEnd; the page limit also ends the spinner's range.
constexpr double kLongest = 100;  // inches of advance or diameter
constexpr long kMostPages = 100;

// Makes a capability bit into a plain function, the form that Check::shown needs.
template <uint64_t kCapability>
bool Has(const Settings& settings) {
  return settings.Has(kCapability);
}
bool HasTray(const Settings& settings) {
  return settings.GetProfile().extras & Profile::kEcraftModes;
}
bool HasOrbit(const Settings& settings) { return settings.GetProfile().extras & Profile::kOrbit; }
bool HasCarrier(const Settings& settings) { return settings.GetProfile().hasCarrier; }

constexpr SettingList kCutModeList =
    ListOf<&Settings::m_nCutMode>('mCmd', [](const Settings& settings) {
      Entries entries = NumberTexts(settings.Has(CAP_CUT_MODE), {kAsOnTheMat, kAtOrigin, kCentred});
      // Without the capability there are no entries, and the lines below would index and pop an
      // empty vector.
      if (entries.empty()) return entries;
      if (settings.GetProfile().placedByPad) entries[1].text = JOV_String(kScrap);
      // The centred mode is dropped for machines without it, but not while it is the stored
      // choice, which would then have no entry to show. It is the last entry, so removing it
      // leaves the order of the others alone.
      if (!settings.Has(CAP_CENTER_MODE) && settings.m_nCutMode != CutMode::kCenter)
        entries.pop_back();
      return entries;
    });
constexpr SettingList kAfterCutList =
    ListOf<&Settings::m_nAfterCut>('mAft', [](const Settings& settings) {
      return NumberTexts(settings.Has(CAP_AFTER_CUT), {kRewind, kAdvance, kStay});
    });
// A machine without the setting gets no entries, as in the other lists here.
constexpr SettingList kFirmwareList =
    ListOf<&Settings::m_nFirmware>('mVer', [](const Settings& settings) {
      return HasTray(settings) ? Entries{{"1.x", 0}, {"2.x", 1}} : Entries();
    });
constexpr SettingList kModeList =
    ListOf<&Settings::m_nCutDrawMode>('mCdm', [](const Settings& settings) {
      return NumberTexts(HasTray(settings), {kAsDesigned, kCutAll, kDrawAll});
    });
constexpr SettingList kPaperList =
    ListOf<&Settings::m_nPaperMode>('mPap', [](const Settings& settings) {
      return NumberTexts(HasTray(settings), {kFromTray, kFromRoll});
    });
constexpr SettingList kOrbitList =
    ListOf<&Settings::m_nOrbitMode>('mOrb', [](const Settings& settings) {
      return NumberTexts(HasOrbit(settings), {kNoOrbit, kEllipse, kCircle});
    });

}  // namespace

// The tool pane gets its replace button only when a window for it is found for this machine. Four
// check boxes belong to the form of m_Switches and two to the pane itself. A further one needs a
// larger m_Checks, whose size is fixed in the class.
Pane::JOV_VektCutSettings2Pane_General4(CutSession& session)
    : CutPane(session),
      m_Connection(session.cutter),
      m_Tool(session.workspace, session.cutter,
             FindMachineWindow(MachineWindow::kReplaceTool, session.cutter) ? m_Tool.kReplaceButton
                                                                            : 0u),
      m_Pad(session),
      m_Lists(*this, {kCutModeList, kAfterCutList, kLanguageList, kStepSizeList, kFirmwareList,
                      kModeList, kPaperList, kOrbitList}),
      m_Checks{{{&m_Switches, 'cFSp'},
                &Settings::m_bUseSoftwareSpeedForce,
                Has<CAP_SOFTWARE_SPEED_OPTION>},
               {{&m_Switches, 'cMrh'}, &Settings::m_bCutMirrorH, Has<CAP_MIRROR>},
               {{&m_Switches, 'cMrv'}, &Settings::m_bCutMirrorV, Has<CAP_MIRROR>},
               {{&m_Switches, 'cSel'}, &Settings::m_bCutSelection, Has<CAP_CUT_SELECTION>},
               {{this, 'cCar'}, &Settings::m_bUseCarrier, HasCarrier},
               {{this, 'cMot'}, &Settings::m_bEnableMotor, HasOrbit}} {}

// Depends on the cut mode as well as the machine, so the answer can change while the window is
// open; Dialog::ShowJobs asks again at each rebuild.
bool Pane::HasPad() const {
  return m_Session.cutter.GetProfile().placedByPad &&
         m_Session.GetSettings().m_nCutMode != CutMode::kWysiwyg;
}

void Pane::InitControls() {
  m_Connection.CreateChild(m_Connection.kForm, this, 'vCon');
  m_Tool.CreateChild(m_Tool.kForm, this, 'vTol');
  // Set before the form exists, because Switches::OnCommand uses the pointer without testing it.
  m_Switches.pOwner = this;
  // A child of the tool pane, which must therefore have been created already.
  m_Switches.CreateChild(m_Switches.kForm, &m_Tool, m_Tool.kOptionsPlace);
  m_Pad.CreateChild(m_Pad.kForm, this, 'vPad');
  m_Connection.m_EventUsed.Attach(this, &Pane::OnConnectionUsed);
  m_Tool.m_EventUsed.Attach(this, &Pane::OnToolUsed);
  // The pad has altered the cut mode itself, so the lists are shown anew and the jobs rebuilt.
  m_Pad.m_EventModeReset.Attach([this](PlacementPad*) { Changed(); });
  m_Company.SetText(m_Session.cutter.GetCompanyName());
  for (const JOV_String& name : m_Session.cutter.GetModelNames()) m_Model.AddString(name);
  m_Pages.SetFilter(JOV_ControlEditBox::kInteger);
  m_Pages.AttachSpinner(0, kMostPages);
}

void Pane::UpdateControls() {
  const Settings& settings = m_Session.GetSettings();
  const DocumentUnits units = m_Session.document.GetUnits();
  m_Model.SetCurSel(m_Session.cutter.GetModelIndex());
  // With a single model there is nothing to choose.
  m_Model.Enable(m_Model.GetCount() > 1);
  ShowView(*this, 'bSet', settings.Has(CAP_SETTINGS_BUTTON));
  m_Connection.UpdateControls();
  m_Tool.UpdateControls();
  m_Lists.Show(settings);
  for (Check& check : m_Checks) {
    check.box.SetCheck(settings.*check.value);
    // The boxes are spread over two forms, so the row is looked for in the dialog that holds the
    // box.
    ShowRow(*check.box.GetParentDialog(), check.box.GetId(), check.shown(settings));
  }
  // Whether a row is heeded follows from the present settings: the speed option needs both flags,
  // and an elliptic orbit makes the cut mode row unheeded.
  HeedRow(m_Switches, 'cFSp',
          settings.Heeds(Profile::kSpeedAndForce) && settings.Heeds(Profile::kSpeedOption));
  HeedRow(*this, 'cCar', settings.Heeds(Profile::kCarrier));
  HeedRow(*this, 'mAft', settings.Heeds(Profile::kAfterCut));
  HeedRow(*this, 'mCmd', settings.m_nOrbitMode != Settings::kEllipticOrbit);
  ShowView(*this, 'vPad', HasPad());
  ShowLength(m_Advance, units, settings.m_fAfterCutAdvance, GetDecimals(units));
  // The advance counts only when the material is advanced after the cut, and the diameter below
  // only with an orbit.
  m_Advance.Enable(settings.m_nAfterCut == AfterCut::kAdvance);
  ShowLength(m_Diameter, units, settings.m_fOrbitDiameter, GetDecimals(units));
  m_Diameter.Enable(settings.m_nOrbitMode != Settings::kNoOrbit);
  m_Pages.SetInt(settings.m_nPageCount);
  ShowRow(*this, 'ePag', settings.Has2(CAP2_PAGE_COUNT));

  // Needs a carrier and a calibration window for this machine; either alone leaves the row hidden.
  const bool bCalibrates =
      HasCarrier(settings) && FindMachineWindow(MachineWindow::kCalibrate, m_Session.cutter);
  ShowRow(*this, 'bCal', bCalibrates);
  ShowView(*this, 'sPlc', settings.Has(CAP_CUT_MODE | CAP_AFTER_CUT) || HasCarrier(settings));
  // IsShown answers for what m_Lists.Show did above, so this has to come after it.
  ShowView(*this, 'sMac',
           bCalibrates || HasTray(settings) || HasOrbit(settings) || m_Lists.IsShown('mLng') ||
               m_Lists.IsShown('mStp'));
}

// 'bTlr' leaves the window and must not set off a rebuild on its way out. The six ids below can
// fire many times in a row and go to m_EventSliding, which the dialog answers after a delay; the
// rest have the jobs rebuilt at once.
void Pane::OnToolUsed(long id) {
  if (id == 'bTlr') {
    m_EventLeave.Fire(id);
    return;
  }
  const bool bSlides =
      id == 'slSp' || id == 'slUp' || id == 'slPr' || id == 'slPC' || id == 'eBof' || id == 'eOvr';
  (bSlides ? m_EventSliding : m_EventChanged).Fire(this);
}

void Pane::OnConnectionUsed(long id) {
  // The pad is paused before the device is tested or replaced, as it is before a change of model.
  m_Pad.Pause();
  id == 'bTst' ? m_Session.TestConnection(this) : m_Session.RenewDevice(this);
}

bool Pane::OnCommand(long id) {
  // These end the window's run, so they return before anything is stored or shown again.
  if (id == 'bSet' || id == 'bCal') return m_EventLeave.Fire(id);
  if (id == 'mMod') {
    m_Pad.Pause();
    m_Session.cutter.SetModelIndex(int(m_Model.GetCurSel()));
    m_Session.RenewDevice(this);
  }
  // Taken after the change of model, not before it, so that what follows reads and writes the
  // settings then in force.
  Settings& settings = m_Session.GetSettings();
  m_Lists.Store(id, settings);
  // Clicks on the switches arrive here too, forwarded with their own ids, so one loop serves both
  // forms.
  for (const Check& check : m_Checks)
    if (id == check.box.GetId()) settings.*check.value = check.box.GetCheck();
  // Comes after m_Lists.Store, so the pad finds the new mode in the settings.
  if (id == 'mCmd' && settings.GetProfile().placedByPad) m_Pad.FollowCutMode();
  return Changed();
}

void Pane::OnEditEnd(long id) {
  Settings& settings = m_Session.GetSettings();
  // What can't be read or lies out of range leaves the setting as it was, and UpdateControls then
  // puts the old value back in the field. Lengths are stored in inches: 50.8 typed in a document
  // in millimetres is kept as 2.
  if (id == 'ePag') {
    if (const auto pages = ReadWithin(m_Pages, 0, kMostPages))
      settings.m_nPageCount = int64_t(*pages);
  } else if (const auto inches = ReadWithin(id == 'eAft' ? m_Advance : m_Diameter, 0, kLongest,
                                            GetUnitsPerInch(m_Session.document.GetUnits()))) {
    (id == 'eAft' ? settings.m_fAfterCutAdvance : settings.m_fOrbitDiameter) = *inches;
  }
  UpdateControls();
}

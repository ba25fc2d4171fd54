/*
 * Edits a machine's settings on a copy, m_Settings, which UpdateData writes to the session as a
 * whole. Drop lists are described by SettingList rows and number fields by Number records, which
 * GetNumbers makes from the copy with their limits, their factor for showing and a function that
 * stores. A command or a finished edit changes the copy, and UpdateControls then shows all of it
 * again, since one value can move the limits of others or make their rows come and go.
 */
#include "cutting/ui/machine/settings_dialog.h"

#include <cmath>

#include "cutting/ui/form_rows.h"
#include "cutting/ui/run/cut_session.h"
#include "cutting/ui/run/machine_windows.h"
#include "document/data.h"
#include "foundation/localized_text.h"
#include "ui/refused_edit.h"
#include "workspace/length_fields.h"

namespace {

enum Texts : unsigned {
  kNormal = 1009,
  kHigh = 1015,
  kLow = 1017,
  kSlow = 1197,
  kFast = 1198,
  kBadScaleX = 3116,
  kBadScaleY = 3117,
  kBadOriginX = 3125,
  kBadOriginY = 3126,
  kBadMarkOffset = 3134,
  kBadMarkSize = 3135,
  kBadMarkThickness = 3136,
  kNoMarks = 10021,
  kOutOfRange = 111001,
  kAroundDesign = 123210,
  kInsidePrint = 123211,
  kInsidePage = 123212,
};

using Dialog = JOV_VektCutterSettingsDialog;
using Settings = JOV_VektCutterSettings;
using Entries = std::vector<SettingList::Entry>;
using Field = JOV_ControlEditBoxMeasure;

// InitControls decides by this mask whether 'sMac' and 'vMac' are shown, so the group of a new
// machine row belongs here too.
constexpr uint64_t kMachineGroups =
    DEVICE_BAUD_RATE | DEVICE_COMMAND_LANGUAGE | DEVICE_STEP_SIZE | DEVICE_CURVE_RESOLUTION |
    DEVICE_COMM_SPEED | DEVICE_ORIGIN_OFFSET | DEVICE_SECOND_TOOL | DEVICE_JOG |
    DEVICE_SCORING_PRESSURE | DEVICE_PREVIEW_SPEED | DEVICE_MOVE_SPEED | DEVICE_SIMPLE_SPEED_FORCE;

// The list on the form keeps this order, not that of the profile. A layout without a row here
// isn't offered; if it is the stored one, SettingLists shows it as a bare number.
constexpr std::pair<MarkLayout, const char*> kMarkLayouts[] = {
    {MarkLayout::kTwo, "2 (TL,BR)"},
    {MarkLayout::kOther, "2 (TL,TR)"},
    {MarkLayout::kTwoAutomatic, "2 (BL,BR)"},
    {MarkLayout::kThreeTop, "3 (TL,TR,BR)"},
    {MarkLayout::kThreeBottom, "3 (TL,BL,BR)"},
    {MarkLayout::kThreeTopReversed, "3 (BR,TR,TL)"},
    {MarkLayout::kThreeBottomReversed, "3 (BR,BL,TL)"},
    {MarkLayout::kFour, "4 (TL,TR,BL,BR)"},
    {MarkLayout::kOposXY, "4 (OPOS XY)"},
    {MarkLayout::kOneTopLeft, "1 (TL)"},
    {MarkLayout::kOneTopRight, "1 (TR)"},
    {MarkLayout::kOneBottomLeft, "1 (BL)"},
    {MarkLayout::kOneBottomRight, "1 (BR)"},
    {MarkLayout::kPaper, "Paper Edge"},
    {MarkLayout::kThreeAutomatic, "3 Auto PNC (TL,TR,BR)"},
};

int GetFineDecimals(DocumentUnits units) { return GetDecimals(units) + 1; }

/// The place in the list of the units in which the size of an inch is shown.
long GetUsualScaleUnit(const CutSession& session) {
  // False and true are the places 0 and 1 in the list "inch", "mm", "HP-GL", so a document in any
  // units but inches begins with "mm".
  return session.document.GetUnits() != DocumentUnits::kInch;
}

// One common bit is enough: a mask of several groups asks for at least one of them.
bool HasGroup(const Settings& settings, uint64_t group) {
  return settings.GetProfile().deviceFlags & group;
}
// Asks for the object besides the flag, because callers go on to use GetRegMarks() without a
// check.
bool HasMarks(const Settings& settings) {
  return HasGroup(settings, DEVICE_MARKS) && settings.GetRegMarks();
}

// Without marks there is a single entry that says so. It carries the stored layout as its value,
// so it appears selected and choosing it stores nothing.
constexpr SettingList kMarkList = {
    'mP2m',
    [](const Settings& settings) {
      if (!HasMarks(settings))
        return Entries{{JOV_String(kNoMarks), int64_t(settings.GetPrintCutRegMarks())}};
      Entries entries;
      const auto& offers = settings.GetProfile().marks;
      for (const auto& [layout, text] : kMarkLayouts) {
        const auto offer = std::ranges::find(offers, layout, &MarkOffer::layout);
        if (offer == offers.end()) continue;
        // Which corner such a style leaves out depends on how the mat lies.
        const auto& shapes = GetMarkStyleRow(offer->style).landscape.shapes;
        const bool bLeavesOut = std::ranges::count(shapes, MarkShape::kNone) > 0;
        entries.push_back({bLeavesOut ? "3" : text, int64_t(layout)});
      }
      return entries;
    },
    [](const Settings& settings) { return int64_t(settings.GetPrintCutRegMarks()); },
    [](Settings& settings, int64_t value) { settings.SetPrintCutRegMarks(MarkLayout(value)); }};

// The values are cast to MarkPlacement and so have to follow its numbers. The getter and the
// setter need marks; Show doesn't call the getter of a row without entries.
constexpr SettingList kMarkPlaceList = {
    'mP2o',
    [](const Settings& settings) {
      if (!HasMarks(settings)) return Entries();
      return Entries{{JOV_String(kAroundDesign), 0},
                     {JOV_String(kInsidePrint), 1},
                     {JOV_String(kInsidePage), 2}};
    },
    [](const Settings& settings) {
      return int64_t(settings.GetRegMarks()->GetSettings().offsetType);
    },
    [](Settings& settings, int64_t value) {
      settings.GetRegMarks()->SetOffsetType(MarkPlacement(value));
    }};

// The value is the rate itself and not its place, so a stored rate outside this choice can still
// be shown.
constexpr SettingList kBaudList = {
    'mBrt',
    [](const Settings& settings) {
      Entries entries;
      if (HasGroup(settings, DEVICE_BAUD_RATE))
        for (const int rate : {4800, 9600, 14400, 19200, 28800, 38400, 57600, 115200})
          entries.push_back({std::to_string(rate), rate});
      return entries;
    },
    [](const Settings& settings) { return settings.m_SerialSettings.nBaudRate; },
    [](Settings& settings, int64_t value) { settings.m_SerialSettings.nBaudRate = value; }};

// The member holds the place in the list: 0 for low, 1 for normal, 2 for high.
constexpr SettingList kCurveList =
    ListOf<&Settings::m_nOriginCurveResolution>('mCrv', [](const Settings& settings) {
      return NumberTexts(HasGroup(settings, DEVICE_CURVE_RESOLUTION), {kLow, kNormal, kHigh});
    });

// Stored by place as well: 0 is slow, 1 normal and 2 fast.
constexpr SettingList kDataRateList =
    ListOf<&Settings::m_nCommSpeed>('mSpd', [](const Settings& settings) {
      return NumberTexts(HasGroup(settings, DEVICE_COMM_SPEED), {kSlow, kNormal, kFast});
    });

// The offset of its origin is typed among the settings.
const MachineWindowRow kCalibrateOriginRow({
    .code = MachineWindow::kCalibrateOrigin,
    .offered =
        [](const JOV_VektCutter& cutter) {
          // A profile with the offset (0, 0) doesn't offer this window; one part that differs from
          // 0 is enough to do so.
          return cutter.GetProfile().originOffset != JOV_Point<int>{};
        },
    .show = [](CutSession& session, JOV_Dialog* owner) { return Dialog(session).Run(owner); },
});

}  // namespace

/// The value and its limits are as they are stored; times the factor they are shown.
struct Dialog::Number {
  // The control's id, by which GetField finds the field and UpdateControls the number.
  long id;
  double value, min, max;
  // Takes a value in stored units, already divided by the factor and held within the limits.
  std::function<void(double)> store;
  double factor = 1;
  int decimals = 0;
  unsigned refusal = kOutOfRange;

  // Rounds as the field does: with 1016 units per inch the limit 10 is 0.00984 inch, which three
  // decimals show as 0.01. OnEditEnd compares what is typed with limits rounded this way.
  double ToShown(double stored) const {
    const double digits = std::pow(10, decimals);
    return std::round(stored * factor * digits) / digits;
  }
};

// The unit of the scale isn't among the settings: it starts from the document's units each time
// the dialog is made.
Dialog::JOV_VektCutterSettingsDialog(CutSession& session)
    : m_Session(session),
      m_Settings(session.GetSettings()),
      m_nScaleUnit(GetUsualScaleUnit(session)),
      m_Lists(*this, {kMarkList, kMarkPlaceList, kBaudList, kLanguageList, kStepSizeList,
                      kCurveList, kDataRateList}) {}

// Describes the number fields that apply right now. It is called afresh for each showing and each
// edit, because the resolution, the chosen unit and the mark style move limits and factors. The
// store functions refer to members of m_Settings and to its marks, so use a list before those
// settings are reset or replaced.
std::vector<Dialog::Number> Dialog::GetNumbers() {
  Settings& s = m_Settings;
  std::vector<Number> numbers;
  const auto add = [&](uint64_t group, long id, int64_t& value, double min, double max,
                       double factor, int decimals, unsigned refusal) {
    // Refers to the member of the settings itself, which holds whole units; hence the rounding.
    const auto store = [&value](double typed) { value = std::llround(typed); };
    if (Has(group))
      numbers.push_back({id, double(value), min, max, store, factor, decimals, refusal});
  };
  const double inch = double(s.m_nUnitsPerInch);
  // Indexed by m_nScaleUnit, in the order of the units' list. With 1000 units per inch and a
  // stored X of 1010, the field shows 1.01 inch, 25.654 mm or plain 1010.
  const double scales[] = {1 / inch, 25.4 / inch, 1};
  const int decimals = m_nScaleUnit == 2 ? 0 : 3;
  add(DEVICE_UNITS, 'eRsx', s.m_nUnitsPerInchX, 10, 3000, scales[m_nScaleUnit], decimals,
      kBadScaleX);
  add(DEVICE_UNITS, 'eRsy', s.m_nUnitsPerInchY, 10, 3000, scales[m_nScaleUnit], decimals,
      kBadScaleY);
  const DocumentUnits units = m_Session.document.GetUnits();
  const double perInch = GetUnitsPerInch(units), perMillimetre = perInch / 25.4;
  // The factor leads from stored units to the document's. In millimetres, with 1000 units per
  // inch, a stored 500 is shown as 500 * 25.4 / 1000 = 12.7.
  const auto addLength = [&](uint64_t group, long id, int64_t& value, double min, double max,
                             double storedPerInch, unsigned refusal = kOutOfRange) {
    add(group, id, value, min, max, perInch / storedPerInch, GetFineDecimals(units), refusal);
  };
  // The origin is measured in the units per inch of each axis, while the tool offsets and jog
  // steps below use the one value for both.
  const auto [inchX, inchY] = s.GetUnitsPerInch();
  // 40 mm in inches. With 1000 units per inch the offset may go 1574.8 units either way.
  constexpr double kFarthestOrigin = 40 / 25.4;
  addLength(DEVICE_ORIGIN_OFFSET, 'eBlX', s.m_nOriginOffsetX, -kFarthestOrigin * inchX,
            kFarthestOrigin * inchX, inchX, kBadOriginX);
  addLength(DEVICE_ORIGIN_OFFSET, 'eBlY', s.m_nOriginOffsetY, -kFarthestOrigin * inchY,
            kFarthestOrigin * inchY, inchY, kBadOriginY);
  addLength(DEVICE_SECOND_TOOL, 'eTox', s.m_nRToolOffsetX, -10 * inch, 10 * inch, inch);
  addLength(DEVICE_SECOND_TOOL, 'eToy', s.m_nRToolOffsetY, -10 * inch, 10 * inch, inch);
  add(DEVICE_SECOND_TOOL, 'eSfh', s.m_nToolSurfaceHeight, 1, 670, 1, 0, kOutOfRange);
  addLength(DEVICE_JOG, 'eJg1', s.m_nJogNormal, 1, 10 * inch, inch);
  addLength(DEVICE_JOG, 'eJg2', s.m_nJogFast, 1, 10 * inch, inch);
  // What follows uses the marks' pointer without a check.
  if (!HasMarks(s)) return numbers;

  using Marks = JOV_VektRegMarks;
  Marks* marks = s.GetRegMarks();
  const RegMarkSettings& now = marks->GetSettings();
  const MarkStyleRow& style = marks->GetStyleRow();
  // Makes a store function from one of the marks' setters, bound to the marks of the copy.
  const auto by = [marks](auto set) {
    return [marks, set](double value) { (marks->*set)(value); };
  };
  const int fine = GetFineDecimals(units);
  // The offset is stored in inches, but size, thickness and the steps of the further marks in
  // millimetres, so the factors differ.
  numbers.push_back({'eMko', now.offset, style.offset.min, style.offset.max, by(&Marks::SetOffset),
                     perInch, fine, kBadMarkOffset});
  // The usual size can be below the others.
  numbers.push_back({'eMks', now.size, std::min(style.size.min, style.size.standard),
                     style.size.max, by(&Marks::SetSize), perMillimetre, fine, kBadMarkSize});
  numbers.push_back({'eMkt', now.thickness, style.thickness.min, style.thickness.max,
                     by(&Marks::SetThickness), perMillimetre, fine, kBadMarkThickness});
  // Keeps the defaults of Number: shown as it is stored, without decimals.
  if (Has(DEVICE_MARK_SENSITIVITY))
    numbers.push_back({'eMka', double(now.sensitivity), -24, 24, by(&Marks::SetSensitivity)});
  if (Has(DEVICE_SEGMENTS_X))
    numbers.push_back(
        {'eSgx', now.segmentStepX, 10, 10000, by(&Marks::SetSegX), perMillimetre, fine});
  if (Has(DEVICE_SEGMENTS_Y))
    numbers.push_back(
        {'eSgy', now.segmentStepY, 10, 10000, by(&Marks::SetSegY), perMillimetre, fine});
  return numbers;
}

// The id must belong to one of the two arrays, as the second search isn't checked.
JOV_ControlEditBox& Dialog::GetField(long id) {
  const auto plain = std::ranges::find(m_Plain, id, &JOV_Control::GetId);
  if (plain != std::end(m_Plain)) return *plain;
  return *std::ranges::find(m_Lengths, id, &JOV_Control::GetId);
}

// Does once what depends on the machine and the document's units. Whatever an edit can change is
// left to UpdateControls.
void Dialog::InitControls() {
  SetTitle(m_Session.cutter.GetCompanyName().Std() + " " + m_Session.cutter.GetModelName().Std());
  // GetNumbers picks its factor by the place in this list, so both have to keep the same order.
  for (const char* unit : {"inch", "mm", "HP-GL"}) m_Units.AddString(TranslateName(unit));
  for (JOV_ControlEditBox& field : m_Plain) field.SetFilter(JOV_ControlEditBox::kSignedDecimal);
  constexpr double kSteps[] = {0.02, 0.5, 0.05};  // by DocumentUnits
  const double step = kSteps[int(m_Session.document.GetUnits())];
  for (const Number& number : GetNumbers()) {
    // Dropping the last character leaves 'eMk', which picks out the marks' own fields: 'eMko',
    // 'eMks', 'eMkt' and 'eMka'.
    if (number.id >> 8 != 'eMk') continue;
    // The sensitivity moves by 1 and the thickness by a tenth of the usual step: 0.05 where the
    // others move by 0.5.
    GetField(number.id).AttachSpinner(number.ToShown(number.min), number.ToShown(number.max),
                                      number.id == 'eMka'   ? 1
                                      : number.id == 'eMkt' ? step / 10
                                                            : step);
  }
  for (Slider& row : m_Sliders) {
    // The table holds pointers to members, so the same row finds its scale in whichever profile
    // the machine has.
    const ValueScale& scale = m_Settings.GetProfile().*row.scale;
    row.slider.SetRange(scale.min, scale.max);
    ShowRow(*this, row.slider.GetId(), Has(row.group));
  }
  // These rows can be there although this machine pays no heed to their value; they are greyed and
  // not hidden.
  for (const auto& [id, control] : {std::pair('eJg1', Profile::kJogSteps),
                                    {'eJg2', Profile::kJogSteps},
                                    {'mSpd', Profile::kDataRate},
                                    {'lLzs', Profile::kTraceSpeed},
                                    {'eMka', Profile::kSensitivity}})
    HeedRow(*this, id, m_Settings.Heeds(control));
  ShowView(*this, 'vUni', Has(DEVICE_UNITS));
  ShowView(*this, 'sMac', Has(kMachineGroups));
  ShowView(*this, 'vMac', Has(DEVICE_UNITS | kMachineGroups));
  ShowRow(*this, 'cSPs', Has(DEVICE_SIMPLE_SPEED_FORCE));
  // The flag alone isn't enough: OnCommand opens what FindMachineWindow returns without asking
  // whether there is one.
  ShowView(
      *this, 'bFrw',
      Has(DEVICE_FIRMWARE_UPDATE) && FindMachineWindow(MachineWindow::kFirmware, m_Session.cutter));
}

// Only reads the settings and writes to the controls, so it can run after any change.
void Dialog::UpdateControls() {
  m_Lists.Show(m_Settings);
  m_Units.SetCurSel(m_nScaleUnit);
  const std::vector<Number> numbers = GetNumbers();
  const auto show = [&](JOV_ControlEditBox& field, Field* length) {
    // A field without a Number is hidden, which leaves the choice of fields to GetNumbers alone.
    const auto number = std::ranges::find(numbers, field.GetId(), &Number::id);
    ShowRow(*this, field.GetId(), number != numbers.end());
    if (number == numbers.end()) return;
    const DocumentUnits units = m_Session.document.GetUnits();
    // Now in the document's units, whereas ShowLength wants inches, so it is divided again below:
    // 12.7 mm goes in as 0.5.
    const double shown = number->value * number->factor;
    length ? ShowLength(*length, units, shown / GetUnitsPerInch(units), number->decimals)
           : field.SetDouble(shown, number->decimals);
  };
  for (JOV_ControlEditBox& field : m_Plain) show(field, nullptr);
  for (Field& field : m_Lengths) show(field, &field);
  for (Slider& row : m_Sliders) {
    row.slider.SetPos(m_Settings.*row.value);
    // The text beside a slider is formatted by the same scale that gave the slider its range.
    row.text.SetText((m_Settings.GetProfile().*row.scale).Format(m_Settings.*row.value));
  }
  m_UseMoveSpeed.SetCheck(m_Settings.m_bUseMoveSpeed);
  // Place 2 in m_Sliders has to be the slider that this checkbox governs.
  m_Sliders[2].slider.Enable(m_Settings.m_bUseMoveSpeed);
  m_Simple.SetCheck(m_Settings.m_bUseSimpleSpeedForce);
  if (const JOV_VektRegMarks* marks = m_Settings.GetRegMarks()) {
    const MarkStyleRow& style = marks->GetStyleRow();
    // Where a style takes its size for the offset, there is nothing of its own to type.
    GetField('eMko').Enable(!style.offsetIsSize);
    // Equal limits mean that the style fixes the value, so its row would change nothing.
    HeedRow(*this, 'eMks', style.size.min < style.size.max);
    HeedRow(*this, 'eMkt', style.thickness.min < style.thickness.max);
    HeedRow(*this, 'mP2o', style.layoutRule != MarkStyleRow::kEclips);
    m_SegmentsX.SetCheck(marks->GetSettings().segmentsX);
    m_SegmentsY.SetCheck(marks->GetSettings().segmentsY);
    // Reads the checkboxes that were set just above; the order matters.
    GetField('eSgx').Enable(m_SegmentsX.GetCheck());
    GetField('eSgy').Enable(m_SegmentsY.GetCheck());
  }
}

bool Dialog::UpdateData() {
  // Replaces everything, so a change made to the session's settings while the dialog was open is
  // overwritten.
  m_Session.GetSettings() = m_Settings;
  return true;
}

void Dialog::OnEditEnd(long id) {
  for (const Number& number : GetNumbers()) {
    // An id without a number stores nothing and only leads to a fresh showing.
    if (number.id != id) continue;
    // A limit that is typed as it is shown may lie a hair outside.
    const double min = number.ToShown(number.min), max = number.ToShown(number.max);
    // The clamp brings a rounded limit back. With 1016 units per inch the maximum 3000 is shown as
    // 2.953; typed like that it means 3000.248 and is stored as 3000.
    if (double typed = 0; GetField(id).GetDoubleChecked(typed) && typed >= min && typed <= max)
      number.store(std::clamp(typed / number.factor, number.min, number.max));
    else
      RefuseInput(*this, id, number.refusal, min, max, GetUnitName(m_Session.document.GetUnits()));
  }
  // After a refusal this puts the stored number back into the field, and after a success the
  // number as it was stored.
  UpdateControls();
}

bool Dialog::OnCommand(long id) {
  // Not handled here, so both buttons are left to the caller.
  if (id == 'ok  ' || id == 'not!') return false;
  // Ids of other controls pass through without effect; the lines below then try them one by one.
  m_Lists.Store(id, m_Settings);
  for (const Slider& row : m_Sliders)
    if (id == row.slider.GetId()) m_Settings.*row.value = row.slider.GetPos();
  if (id == 'mUni') m_nScaleUnit = m_Units.GetCurSel();
  if (id == 'cMVs') m_Settings.m_bUseMoveSpeed = m_UseMoveSpeed.GetCheck();
  if (id == 'cSPs') m_Settings.m_bUseSimpleSpeedForce = m_Simple.GetCheck();
  if (id == 'cSgx' || id == 'cSgy') {
    JOV_VektRegMarks& marks = *m_Settings.GetRegMarks();
    const bool bOn = (id == 'cSgx' ? m_SegmentsX : m_SegmentsY).GetCheck();
    // This style has further marks along both axes or along neither.
    const bool bBoth = marks.GetStyleRow().segments == MarkStyleRow::kFromTopLeft;
    // With kFromTopLeft either checkbox switches both axes, and UpdateControls then ticks the
    // other to match. With other styles each switches its own.
    if (bBoth || id == 'cSgx') marks.SetSegMarks(bOn);
    if (bBoth || id == 'cSgy') marks.SetSegMarks2(bOn);
  }
  if (id == 'bFrw') FindMachineWindow(id, m_Session.cutter)->show(m_Session, this);
  if (id == 'bDef') {
    // How the machine is plugged in is chosen elsewhere.
    const ConnectionType connection = m_Settings.m_nConnectionType;
    // Sets the connection back too, which is why it was kept above.
    m_Settings.ResetDefaults(Settings::kDialogGroups);
    m_Settings.m_nConnectionType = connection;
    // The marks keep values of their own and are reset separately.
    if (JOV_VektRegMarks* marks = m_Settings.GetRegMarks()) marks->ResetToDefaults();
    m_nScaleUnit = GetUsualScaleUnit(m_Session);
  }
  // Reached with ids that matched nothing as well; they too count as handled.
  UpdateControls();
  return true;
}

/*
 * Ties the controls of a dialog to values, converting units, checking limits and enabling or
 * hiding fields by condition. The Add methods build fields, whose options are set by chained
 * calls; AttachFields then connects their controls, after which ShowFields writes values into the
 * controls and ReadField or ReadFields bring input back. A refused input marks its field and
 * leaves the value alone, and GetFieldRefusal words the message. Options that shape a control,
 * such as Accepts and WithSlider, have to be set before AttachFields.
 */
#include "workspace/fx_fields.h"

#include <algorithm>
#include <cmath>

#include "geometry/units.h"
#include "ui/color/color_button.h"
#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/controls/value_controls.h"
#include "ui/dialog.h"
#include "workspace/length_fields.h"

namespace {

/// 1, 2 or 5 times a power of ten.
double RoundStep(double step) {
  // The step has to be above 0 for the logarithm. An eighth of an inch is 0.3175 cm: power 0.1,
  // digit 3.175, so the step becomes 0.2.
  const double power = std::pow(10, std::floor(std::log10(step))), digit = step / power;
  return power * (digit < 1.8 ? 1 : digit < 4 ? 2 : digit < 8 ? 5 : 10);
}

/// Lengths, numbers and counts.
template <class Control>
class NumberField : public FxField {
 public:
  NumberField(long tag, FxValue<double> value, Range range, int decimals, bool isWhole = false)
      : FxField(tag, range), m_Value(std::move(value)), m_nDecimals(decimals), m_bWhole(isWhole) {}

 private:
  // PercentBox derives from the measure box but isn't the same type, so percentages are not
  // treated as lengths.
  static constexpr bool kIsLength = std::is_same_v<Control, JOV_ControlEditBoxMeasure>;
  // A slider has whole positions only, so lengths are counted in document units on it.
  static constexpr double kSliderSteps = kIsLength ? kDocumentUnitsPerInch : 1;

  double GetFactor() const { return kIsLength ? GetUnitsPerInch(m_nUnits) : 1; }
  // In inches the range's step holds as it is. Other units take the step given for them, or else a
  // converted one that is rounded.
  double GetStep() const {
    if (GetFactor() == 1) return m_Range.step;
    const double own =
        m_nUnits == DocumentUnits::kMillimeter ? m_Range.millimetreStep : m_Range.centimetreStep;
    return own > 0 ? own : RoundStep(m_Range.step * GetFactor());
  }
  JOV_Control& GetControl() override { return m_Control; }

  void Init() override {
    // The sign depends on the lowest accepted value, not on the spinner's range.
    m_Control.SetFilter(m_fLowest < 0
                            ? (m_bWhole ? Control::kSignedInteger : Control::kSignedDecimal)
                            : (m_bWhole ? Control::kInteger : Control::kDecimal));
    m_Control.SetDecimals(m_nDecimals);
    m_Control.AttachSpinner(m_Range.min, m_Range.max, m_Range.step);
    if (m_pSlider)
      m_pSlider->SetRange(long(m_SliderRange.min * kSliderSteps),
                          long(m_SliderRange.max * kSliderSteps));
  }

  void Show() override {
    const double value = m_Value.get();
    if constexpr (kIsLength) {
      m_Control.SetSpinRange(m_Range.min * GetFactor(), m_Range.max * GetFactor(), GetStep());
      ShowLength(m_Control, m_nUnits, value, m_nDecimals);
    } else {
      m_Control.SetDouble(value, m_nDecimals);
    }
    // The conversion to long cuts off decimals: 0.29 * 100 is 28.999999999999996 and would put the
    // slider at 28.
    constexpr double kPastRounding = 1 + 1e-9;  // away from 0, on both sides of it
    if (m_pSlider) m_pSlider->SetPos(long(value * kSliderSteps * kPastRounding));
  }

  bool ReadText(double& value) const {
    // An empty box leaves value as it was, unless the field is needed.
    if (m_Control.GetText().IsEmpty()) return !m_bNeeded;
    if constexpr (kIsLength)
      return ReadLength(m_Control, m_nUnits, value);
    else
      return m_Control.GetDoubleChecked(value);
  }

  Reading Read(bool bFromSlider) override {
    constexpr double kRounding = 1e-9;  // of a limit on its way through other units
    double value = m_Value.get();
    const double before = value;
    // A slider's whole positions can lie below the limit: with 0.5 as the lowest value, position 0
    // counts as 0.5.
    if (bFromSlider)
      value = std::max(double(m_pSlider->GetPos()) / kSliderSteps, m_fLowest);
    else if (!ReadText(value))
      return kRefused;
    if (m_bClamped) value = std::clamp(value, m_Range.min, m_Range.max);
    // Comes before the limits are checked, so a value that was already outside them isn't refused
    // as long as nobody changes it.
    if (value == before) return kSame;
    // Written so that a NaN is refused too. What is over a limit by rounding alone passes and is
    // put back on it.
    if (!(value >= m_fLowest - kRounding && value <= m_fHighest + kRounding)) return kRefused;
    m_Value.set(std::clamp(value, m_fLowest, m_fHighest));
    return kChanged;
  }

  JOV_String Explain() const override {
    const double lowest = m_fLowest * GetFactor(), highest = m_fHighest * GetFactor();
    return kIsLength ? FormatString(114002, lowest, highest, GetUnitName(m_nUnits))
                     : FormatString(114001, lowest, highest);
  }

  const FxValue<double> m_Value;
  const int m_nDecimals;
  const bool m_bWhole;
  Control m_Control;
};

struct PercentBox : JOV_ControlEditBoxMeasure {
  PercentBox() { SetUnit(kPercent, false); }
};

/// What has a getter and a setter and can't be wrong.
template <class Value, class Control, auto kGet, auto kSet>
class PlainField : public FxField {
 public:
  PlainField(long tag, FxValue<Value> value) : FxField(tag, {}), m_Value(std::move(value)) {}

 protected:
  Control m_Control;

 private:
  JOV_Control& GetControl() override { return m_Control; }
  void Show() override {
    const Value value = m_Value.get();
    // A control that already shows the value isn't set again, so a text box isn't rewritten while
    // it is being typed in.
    if (!(Value((m_Control.*kGet)()) == value)) (m_Control.*kSet)(value);
  }
  Reading Read(bool) override {
    const Value value((m_Control.*kGet)());
    if (value == m_Value.get()) return kSame;
    m_Value.set(value);
    return kChanged;
  }

  const FxValue<Value> m_Value;
};

using List = JOV_ControlDropList;

class ChoiceField : public PlainField<int, List, &List::GetCurSel, &List::SetCurSel> {
 public:
  ChoiceField(long tag, FxValue<int> index, std::vector<unsigned> items)
      : PlainField(tag, std::move(index)), m_vItems(std::move(items)) {}

 private:
  void Init() override {
    for (const unsigned item : m_vItems) m_Control.AddStringById(item);
  }

  std::vector<unsigned> m_vItems;
};

class TextField : public PlainField<JOV_String, JOV_ControlEditBox, &JOV_ControlEditBox::GetText,
                                    &JOV_ControlEditBox::SetText> {
 public:
  using PlainField::PlainField;

 private:
  void Init() override {
    // Reports each change as the end of an edit, so the value can follow while the user types.
    m_Control.m_EventTyped.Attach([this](auto) { m_Control.GetParentDialog()->OnEditEnd(m_nTag); });
  }
};

}  // namespace

FxField::FxField(long tag, Range range)
    : m_nTag(tag), m_Range(range), m_fLowest(range.min), m_fHighest(range.max) {}

FxField::~FxField() = default;

FxField& FxField::Accepts(double lowest, double highest) {
  m_fLowest = lowest;
  m_fHighest = highest;
  return *this;
}

FxField& FxField::Clamped() {
  m_bClamped = true;
  return *this;
}

FxField& FxField::WithSlider(long tag, std::optional<double> max, std::optional<double> min) {
  m_nSliderTag = tag;
  m_SliderRange = {min.value_or(m_Range.min), max.value_or(m_Range.max)};
  m_pSlider = std::make_unique<JOV_ControlSlider>();
  return *this;
}

FxField& FxField::Needed() {
  m_bNeeded = true;
  return *this;
}

FxField& FxField::RefusedWith(unsigned textId) {
  m_nRefusal = textId;
  return *this;
}

FxField& FxField::OnChange(std::function<void()> follow) {
  m_Follow = std::move(follow);
  return *this;
}

FxField& FxField::EnabledIf(std::function<bool()> condition) {
  m_IsEnabled = std::move(condition);
  return *this;
}

FxField& FxField::ShownIf(std::function<bool()> condition) {
  m_IsShown = std::move(condition);
  return *this;
}

FxField& FxField::WithLabel(long tag) {
  m_nLabelTag = tag;
  m_pLabel = std::make_unique<JOV_Control>();
  return *this;
}

bool FxField::IsInUse() const {
  return (!m_IsEnabled || m_IsEnabled()) && (!m_IsShown || m_IsShown());
}

template <class Field, class... Arguments>
FxField& FxFields::Add(Arguments... arguments) {
  // The field lives on the heap, so the reference stays good for chained calls and as more fields
  // are added.
  return *m_vFields.emplace_back(std::make_unique<Field>(std::move(arguments)...));
}

FxField& FxFields::AddLength(long tag, FxValue<double> inches, FxField::Range range, int decimals) {
  return Add<NumberField<JOV_ControlEditBoxMeasure>>(tag, inches, range, decimals);
}

FxField& FxFields::AddNumber(long tag, FxValue<double> value, FxField::Range range, int decimals) {
  return Add<NumberField<JOV_ControlEditBox>>(tag, value, range, decimals);
}

FxField& FxFields::AddCount(long tag, FxValue<double> value, FxField::Range range) {
  return Add<NumberField<JOV_ControlEditBox>>(tag, value, range, 0, true);
}

FxField& FxFields::AddPercent(long tag, double& fraction, FxField::Range range) {
  // Both functions refer to the caller's variable, which has to outlive the field. A fraction of
  // 0.25 is shown as 25, and 50 is stored as 0.5.
  const FxValue<double> percent([&fraction] { return fraction * 100; },
                                [&fraction](double value) { fraction = value / 100; });
  return Add<NumberField<PercentBox>>(tag, percent, range, 2);
}

FxField& FxFields::AddAngle(long tag, double& degrees, double step, int decimals) {
  // The spinner stays within a full turn but larger angles can be typed: 800 goes to 440 and then
  // to 80, while 360 stays. A second OnChange on this field would replace the folding.
  return AddNumber(tag, degrees, {-360, 360, step}, decimals)
      .Accepts(-36000, 36000)
      .OnChange([&degrees] {
        while (std::abs(degrees) > 360) degrees -= std::copysign(360, degrees);
      });
}

FxField& FxFields::AddSlider(long tag, FxValue<long> value) {
  using Slider = JOV_ControlSlider;
  return Add<PlainField<long, Slider, &Slider::GetPos, &Slider::SetPos>>(tag, value);
}

FxField& FxFields::AddFlag(long tag, FxValue<bool> value) {
  using Box = JOV_ControlCheckBox;
  return Add<PlainField<bool, Box, &Box::GetCheck, &Box::SetCheck>>(tag, value);
}

FxField& FxFields::AddChoice(long tag, FxValue<int> index, std::vector<unsigned> items) {
  return Add<ChoiceField>(tag, index, items);
}

FxField& FxFields::AddColor(long tag, JOV_Color& color) {
  using Button = JOV_ControlColorButton;
  return Add<PlainField<JOV_Color, Button, &Button::GetColor, &Button::SetColor>>(
      tag, FxValue<JOV_Color>(color));
}

FxField& FxFields::AddText(long tag, JOV_String& text) {
  return Add<TextField>(tag, FxValue<JOV_String>(text));
}

void FxFields::AttachFields(JOV_Dialog& window, JOV_Dialog* pane) {
  const auto attach = [&](long tag, JOV_Control* control) {
    // The pane is asked first; what it doesn't take goes to the window.
    if (control && !(pane && pane->AttachControl(tag, *control)))
      window.AttachControl(tag, *control);
  };
  for (const auto& field : m_vFields) {
    attach(field->m_nTag, &field->GetControl());
    attach(field->m_nSliderTag, field->m_pSlider.get());
    attach(field->m_nLabelTag, field->m_pLabel.get());
    field->Init();
  }
}

// Needs ShowFields right after it: until then the length boxes hold numbers in the old units,
// which a read would take for the new.
void FxFields::SetFieldUnits(DocumentUnits units) {
  for (const auto& field : m_vFields) field->m_nUnits = units;
}

void FxFields::ShowFields() {
  for (const auto& field : m_vFields) {
    // A refused input stays in its box for the user to correct, but only while the field is in
    // use; after that the value is shown again.
    field->m_bRefused &= field->IsInUse();
    if (!field->m_bRefused) field->Show();
    for (JOV_Control* control : std::initializer_list<JOV_Control*>{
             &field->GetControl(), field->m_pSlider.get(), field->m_pLabel.get()}) {
      if (control && field->m_IsEnabled) control->Enable(field->m_IsEnabled());
      if (control && field->m_IsShown) control->Show(field->m_IsShown());
    }
  }
}

bool FxFields::Read(FxField& field, bool bFromSlider) {
  const FxField::Reading reading = field.Read(bFromSlider);
  field.m_bRefused = reading == FxField::kRefused;
  // The follow-up runs once the value is set and may change other values, so callers show the
  // fields afterwards.
  if (reading == FxField::kChanged && field.m_Follow) field.m_Follow();
  return reading == FxField::kChanged;
}

bool FxFields::ReadField(long tag) {
  for (const auto& field : m_vFields) {
    if (tag != field->m_nTag && !(field->m_pSlider && tag == field->m_nSliderTag)) continue;
    Read(*field, tag != field->m_nTag);
    ShowFields();
    return true;
  }
  return false;
}

// Skips fields that are out of use or whose control has no implementation.
void FxFields::ReadFields() {
  // What follows from one is shown before the next is read, which would undo it.
  for (const auto& field : m_vFields)
    if (field->IsInUse() && field->GetControl().GetImpl() && Read(*field, false)) ShowFields();
  ShowFields();
}

// The first refused field in the order of adding decides the text; with none it is empty.
JOV_String FxFields::GetFieldRefusal(bool bFocus) const {
  for (const auto& field : m_vFields) {
    if (!field->m_bRefused) continue;
    if (bFocus) field->GetControl().SetFocus();
    return field->m_nRefusal ? JOV_String(field->m_nRefusal) : field->Explain();
  }
  return {};
}

JOV_String FxFields::TakeFieldRefusal() {
  // The text is fetched before the marks are cleared. ShowFields can then overwrite the refused
  // inputs with the last accepted values.
  JOV_String refusal = GetFieldRefusal();
  for (const auto& field : m_vFields) field->m_bRefused = false;
  ShowFields();
  return refusal;
}

/*
 * Builds a tool's footer section from a table of ToolOption rows, so that the tool needs no
 * section class of its own. AddControl makes the control that fits a row's kind, ShowOption
 * carries the setting into it, and Read and Take bring the user's entry back. Controls are looked
 * up by the row's tag, which has to be unique within a table. Values pass through as doubles,
 * whatever type the setting has. Without current data nothing is shown or stored.
 */
#include "editing/tools/options_section.h"

#include <cmath>

#include "ui/controls/button.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/measure_edit_box.h"
#include "ui/controls/value_controls.h"
#include "workspace/length_fields.h"
#include "workspace/workspace.h"

namespace {

using enum ToolOption::Kind;

class OptionsSection : public JOV_VektFooterSectionUI {
 public:
  OptionsSection(ToolCanvas& canvas, std::span<const ToolOption> options)
      : JOV_VektFooterSectionUI(canvas), m_Options(options) {}

 private:
  void InitControls() override {
    for (const ToolOption& option : m_Options) AddControl(option);
  }
  void UpdateControls() override {
    if (!m_Workspace.GetCurrentData()) return;
    for (const ToolOption& option : m_Options) ShowOption(option);
  }
  bool OnCommand(long id) override { return Take(id); }
  void OnEditEnd(long id) override { Take(id); }

  template <class Control>
  Control& Add(const ToolOption& option) {
    // The map owns the control and must hold it before it is attached. A second option with the
    // same tag would destroy the first one's control.
    AttachControl(option.tag, *(m_Controls[option.tag] = std::make_unique<Control>()));
    return Get<Control>(option);
  }
  // The cast is unchecked: Control has to be the type that AddControl made for this kind, or a
  // base of it. A tag without a control makes at() throw.
  template <class Control>
  Control& Get(const ToolOption& option) const {
    return static_cast<Control&>(*m_Controls.at(option.tag));
  }
  // Callers check GetCurrentData() for null first.
  DocumentUnits GetUnits() const { return m_Workspace.GetCurrentData()->GetUnits(); }

  void AddControl(const ToolOption& option);
  void ShowOption(const ToolOption& option);
  /// False when the control holds no value that the option takes.
  bool Read(const ToolOption& option, double& value) const;
  bool Take(long id);

  // Not owned: the table has to outlive the section.
  std::span<const ToolOption> m_Options;
  std::map<long, std::unique_ptr<JOV_Control>> m_Controls;
};

void OptionsSection::AddControl(const ToolOption& option) {
  if (option.kind == kCheck) {
    Add<JOV_ControlCheckBox>(option);
  } else if (option.kind == kChoice) {
    auto& list = Add<JOV_ControlDropList>(option);
    // With least 1301 and most 1302 the list gets two texts, and the setting holds the index, 0 or
    // 1, not the id. A least of 0 adds none.
    for (auto id = unsigned(option.least); id && id <= option.most; ++id) list.AddStringById(id);
  } else if (option.kind == kSlider) {
    // Sliders count in whole hundredths: 0.05 to 1 becomes 5 to 100, and position 37 is read back
    // as 0.37.
    Add<JOV_ControlSlider>(option).SetRange(std::lround(option.least * 100),
                                            std::lround(option.most * 100));
  } else if (option.kind == kLength || option.kind == kPercent) {
    // For a length this range is provisional, as ShowOption sets one in the document's units.
    Add<JOV_ControlEditBoxMeasure>(option).AttachSpinner(option.least * 100, option.most * 100);
  } else {
    auto& field = Add<JOV_ControlEditBox>(option);
    field.SetFilter(option.kind == kWhole ? field.kInteger : field.kDecimal);
    field.AttachSpinner(option.least, option.most, option.step);
  }
}

void OptionsSection::ShowOption(const ToolOption& option) {
  const double value = std::visit(
      [this](auto member) { return double(m_Workspace.GetSettings().*member); }, option.setting);
  switch (option.kind) {
    case kCheck:
      return Get<JOV_ControlCheckBox>(option).SetCheck(value != 0);
    case kChoice:
      return Get<JOV_ControlDropList>(option).SetCurSel(long(value));
    case kWhole:
      return Get<JOV_ControlEditBox>(option).SetInt(long(value));
    case kNumber:
      return Get<JOV_ControlEditBox>(option).SetDouble(value, 2);
    case kSlider:
      return Get<JOV_ControlSlider>(option).SetPos(std::lround(value * 100));
    case kPercent:
      Get<JOV_ControlEditBoxMeasure>(option).SetUnit(JOV_ControlEditBoxMeasure::kPercent, false);
      return Get<JOV_ControlEditBoxMeasure>(option).SetDouble(value * 100, 2);
    // Has to stay the last case: a label after it would jump over the initialised constants, which
    // doesn't compile.
    case kLength:
      const double factor = GetUnitsPerInch(GetUnits());
      // One millimetre unless the units are inches: at 2.54 units per inch the step is 0.1.
      const double step = GetUnits() == DocumentUnits::kInch ? 0.05 : factor / 25.4;
      auto& field = Get<JOV_ControlEditBoxMeasure>(option);
      field.SetSpinRange(option.least * factor, option.most * factor, step);
      return ShowLength(field, GetUnits(), value, 3);
  }
}

bool OptionsSection::Read(const ToolOption& option, double& value) const {
  if (option.kind == kCheck || option.kind == kChoice) {
    value = option.kind == kCheck ? Get<JOV_ControlCheckBox>(option).GetCheck()
                                  : double(Get<JOV_ControlDropList>(option).GetCurSel());
    return value >= 0;
  }
  if (option.kind == kSlider)
    value = double(Get<JOV_ControlSlider>(option).GetPos());
  else if (!Get<JOV_ControlEditBox>(option).GetDoubleChecked(value))
    return false;
  if (option.kind == kLength) value /= GetUnitsPerInch(GetUnits());
  if (option.kind == kSlider || option.kind == kPercent) value /= 100;
  // The margin is for lengths converted to units and back, where a limit typed exactly may come
  // out a last digit too large.
  return value >= option.least * (1 - 1e-9) && value <= option.most * (1 + 1e-9);
}

bool OptionsSection::Take(long id) {
  const auto option = std::ranges::find(m_Options, id, &ToolOption::tag);
  if (option == m_Options.end() || !m_Workspace.GetCurrentData()) return false;
  if (double value = 0; Read(*option, value)) {
    const auto store = [&]<class T>(T JOV_VektAppSettings::*member) {
      m_Workspace.GetSettings().*member = T(value);
    };
    std::visit(store, option->setting);
    OptionsChanged();
  }
  // Runs after a refused entry too, which puts the stored value back into the field.
  UpdateControls();
  return true;
}

}  // namespace

std::unique_ptr<JOV_VektFooterSectionUI> MakeSectionOf(ToolCanvas& canvas,
                                                       std::span<const ToolOption> options) {
  return std::make_unique<OptionsSection>(canvas, options);
}

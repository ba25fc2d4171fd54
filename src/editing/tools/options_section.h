#pragma once

#include <span>
#include <variant>

#include "workspace/settings/app_settings.h"
#include "workspace/tools/footer_section.h"

/// A control of a footer section, and the setting that it stands for.
struct ToolOption {
  enum Kind {
    kCheck,
    kChoice,   // `least` to `most` are the ids of its texts, unless the form has them
    kWhole,    // a number without decimals
    kNumber,   // with two
    kLength,   // in inches, shown in the document's units
    kPercent,  // a fraction
    kSlider,   // the same
  };
  using Settings = JOV_VektAppSettings;

  long tag;
  Kind kind;
  std::variant<bool Settings::*, int Settings::*, double Settings::*> setting;
  /// A value outside is refused, and the field shows the setting again.
  double least = 0;
  double most = 0;
  double step = 1;  // of the arrows; lengths have theirs from the units
};

/// The footer section of a tool whose options are all settings:
///
///     constexpr ToolOption kOptions[] = {{'cSel', ToolOption::kCheck, &Settings::crop_selection}};
///     const RegisterFooterSection s_footer({ToolId::kCrop, "form", MakeOptionsSection<kOptions>});
std::unique_ptr<JOV_VektFooterSectionUI> MakeSectionOf(ToolCanvas& canvas,
                                                       std::span<const ToolOption> options);

template <const auto& kOptions>
std::unique_ptr<JOV_VektFooterSectionUI> MakeOptionsSection(ToolCanvas& canvas) {
  return MakeSectionOf(canvas, kOptions);
}

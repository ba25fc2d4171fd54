#pragma once

#include <functional>
#include <memory>

#include "ui/dialog.h"
#include "workspace/fx_fields.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tools/tool_canvas.h"

/// A tool's options in the strip under the canvas: a pane whose form is one row of controls without
/// margins, ending in a spacer, at most 30 pixels high.
///
///     class JOV_VektFooterSectionUI_ToolBrush : public JOV_VektFooterSectionUI {
///      public:
///       using JOV_VektFooterSectionUI::JOV_VektFooterSectionUI;
///       void UpdateControls() override { m_Width.SetDouble(...); }
///       void OnEditEnd(long) override { ...; OptionsChanged(); }
///       ...
///     };
///     const RegisterFooterSection s_footer({ToolId::kBrush,
///                                           "JOVNS_VektFooterSectionBrushViewController",
///                                           MakeFooterSection<JOV_VektFooterSectionUI_ToolBrush>});
///
/// It is made when its tool is first chosen. While it is shown, UpdateControls is called after
/// every notification of the workspace: a tool that has something to show notifies of a tool
/// change.
class JOV_VektFooterSectionUI : public JOV_Dialog {
 public:
  explicit JOV_VektFooterSectionUI(ToolCanvas& canvas)
      : m_Canvas(canvas), m_Workspace(canvas.GetWorkspace()) {}

  /// Runs the workspace's command of this code, if there is one.
  bool OnCommand(long id) override;

 protected:
  /// Tells the chosen tool.
  void OptionsChanged();

  ToolCanvas& m_Canvas;
  Workspace& m_Workspace;
};

struct FooterSectionRow {
  using Make = std::function<std::unique_ptr<JOV_VektFooterSectionUI>(ToolCanvas& canvas)>;

  ToolId tool;
  const char* form;
  Make make;
};

template <class Section>
std::unique_ptr<JOV_VektFooterSectionUI> MakeFooterSection(ToolCanvas& canvas) {
  return std::make_unique<Section>(canvas);
}

/// For a tool whose options are all settings. A value that can't be gives way to the setting.
///
///     MakeOptionsSection([](FxFields& fields, JOV_VektAppSettings& settings) {
///       fields.AddFlag('cSel', settings.crop_selection);
///     })
FooterSectionRow::Make MakeOptionsSection(void (*addFields)(FxFields&, JOV_VektAppSettings&));

struct RegisterFooterSection {
  explicit RegisterFooterSection(const FooterSectionRow& row);
};

/// Null for a tool without options.
const FooterSectionRow* FindFooterSection(ToolId tool);

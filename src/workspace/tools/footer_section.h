#pragma once

#include <functional>
#include <memory>

#include "foundation/table_row.h"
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
///     const FooterSectionRow s_footer({ToolId::kBrush,
///                                      "JOVNS_VektFooterSectionBrushViewController",
///                                      Make<JOV_VektFooterSectionUI_ToolBrush>});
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

struct FooterSection {
  using Maker = std::function<std::unique_ptr<JOV_VektFooterSectionUI>(ToolCanvas& canvas)>;

  ToolId tool;
  const char* form;
  Maker make;
};

using FooterSectionRow = TableRow<FooterSection, &FooterSection::tool>;

/// For a tool whose options are all settings. A value that can't be gives way to the setting.
///
///     MakeOptionsSection([](FxFields& fields, JOV_VektAppSettings& settings) {
///       fields.AddFlag('cSel', settings.crop_selection);
///     })
FooterSection::Maker MakeOptionsSection(void (*addFields)(FxFields&, JOV_VektAppSettings&));

/*
 * Gives option strips their shared behaviour, running commands and telling the tool of changes,
 * and builds strips that consist only of fields tied to settings. In those, an edit goes from
 * OnCommand through ReadField to OptionsChanged.
 */
#include "workspace/tools/footer_section.h"

#include "document/data.h"
#include "workspace/tools/tool.h"
#include "workspace/workspace.h"

namespace {

class OptionsSection : public JOV_VektFooterSectionUI, public FxFields {
 public:
  using JOV_VektFooterSectionUI::JOV_VektFooterSectionUI;

 private:
  void InitControls() override { AttachFields(*this); }
  void UpdateControls() override {
    if (const JOV_VektData* data = m_Workspace.GetCurrentData()) SetFieldUnits(data->GetUnits());
    ShowFields();
  }
  bool OnCommand(long id) override {
    if (!ReadField(id)) return false;
    TakeFieldRefusal();
    OptionsChanged();
    return true;
  }
  void OnEditEnd(long id) override { OnCommand(id); }
};

}  // namespace

bool JOV_VektFooterSectionUI::OnCommand(long id) { return m_Workspace.Run(id); }

void JOV_VektFooterSectionUI::OptionsChanged() {
  // The tool object may be null, and a tool is told only while there is a page. The overlay is
  // redrawn in either case.
  JOV_VektToolUI* tool = m_Canvas.GetToolObject(m_Canvas.GetBaseToolType());
  if (tool && m_Workspace.GetCurrentPage()) tool->OnOptionsChanged();
  m_Canvas.InvalidateOverlay();
}

FooterSection::Maker MakeOptionsSection(void (*addFields)(FxFields&, JOV_VektAppSettings&)) {
  return [addFields](ToolCanvas& canvas) {
    auto section = std::make_unique<OptionsSection>(canvas);
    // The fields are added before the section is handed over, so they are there when InitControls
    // attaches them.
    addFields(*section, canvas.GetWorkspace().GetSettings());
    return section;
  };
}

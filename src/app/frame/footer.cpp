/*
 * Shows the options section of the current tool, or none while there is no current data or the
 * tool has no row. GetSection makes a section when it is first needed and keeps it for later;
 * UpdateControls hides the old one before it shows and updates the new one.
 */
#include <map>

#include "app/frame/frame_panes.h"
#include "workspace/tools/footer_section.h"
#include "workspace/workspace.h"

namespace {

/// The strip under the canvas, with the options of the chosen tool.
class JOV_VektFooterUI : public FramePane {
 public:
  explicit JOV_VektFooterUI(Workspace& workspace) : FramePane(workspace, Workspace::kEverything) {}

 private:
  void UpdateControls() override {
    const auto tool = ToolId(GetWorkspace().GetTool());
    JOV_VektFooterSectionUI* section = GetWorkspace().GetCurrentData() ? GetSection(tool) : nullptr;
    if (m_pShown && m_pShown != section) m_pShown->Hide();
    m_pShown = section;
    if (!section) return;
    section->Show(true);
    section->UpdateControls();
  }

  JOV_VektFooterSectionUI* GetSection(ToolId tool) {
    const FooterSection* row =
        FooterSectionRow::Find(tool == ToolId::kZoomOut ? ToolId::kZoom : tool);
    if (!row) return nullptr;
    // Keyed by the row's tool, so kZoomOut shares the section of kZoom.
    std::unique_ptr<JOV_VektFooterSectionUI>& section = m_Sections[row->tool];
    if (!section) {
      section = row->make(*GetWorkspace().GetCanvas());
      section->CreateChild(row->form, this, 'vSec');
    }
    return section.get();
  }

  std::map<ToolId, std::unique_ptr<JOV_VektFooterSectionUI>> m_Sections;
  // Points into m_Sections, from which nothing is erased, so it stays valid.
  JOV_VektFooterSectionUI* m_pShown = nullptr;
};

const FramePaneRow kRow({FramePlace::kFooter, "JOVNS_VektFooterViewController",
                         Make<JOV_VektFooterUI>});

}  // namespace

#include "workspace/tools/footer_section.h"

#include <map>

#include "workspace/tools/tool.h"
#include "workspace/workspace.h"

namespace {

// Made on first use: the rows register themselves before main() begins.
std::map<ToolId, FooterSectionRow>& Rows() {
  static std::map<ToolId, FooterSectionRow> rows;
  return rows;
}

}  // namespace

bool JOV_VektFooterSectionUI::OnCommand(long id) { return m_Workspace.Run(id); }

void JOV_VektFooterSectionUI::OptionsChanged() {
  JOV_VektToolUI* tool = m_Canvas.GetToolObject(m_Canvas.GetBaseToolType());
  if (tool && m_Workspace.GetCurrentPage()) tool->OnOptionsChanged();
  m_Canvas.InvalidateOverlay();
}

RegisterFooterSection::RegisterFooterSection(const FooterSectionRow& row) {
  Rows().emplace(row.tool, row);
}

const FooterSectionRow* FindFooterSection(ToolId tool) {
  const auto found = Rows().find(tool);
  return found == Rows().end() ? nullptr : &found->second;
}

/*
 * Gallery pages for the tool options and for the commands that move, rotate, scale or detail a
 * path. Both kinds start from AddDesign, which puts one shape into a new document. The command
 * pages run a code on that workspace, while the options page stacks the footer sections in a
 * window of its own.
 */
#include "app/main/main_window.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "gallery.h"
#include "ui/dialog.h"
#include "workspace/tools/footer_section.h"
#include "workspace/tools/tool_table.h"
#include "workspace/workspace.h"

namespace {

void AddDesign(Workspace& workspace) {
  workspace.NewDocument();
  auto shape = std::make_unique<JOV_VektObjectShape>();
  shape->GetOwnPaths().AddRoundedRect({144, 144, 720, 528}, 72);
  // Shares its centre, 432 by 336, with the rectangle, and both belong to one shape.
  shape->GetOwnPaths().AddOval({288, 240, 576, 432});
  workspace.AddObjectToPage(std::move(shape));
}

void RunOnDesign(long code) {
  Workspace workspace;
  AddDesign(workspace);
  workspace.Run(code);
}

/// Every tool's options, one below the other.
void ShowFooters() {
  JOV_VektWorkspaceUI owner;
  AddDesign(owner.GetWorkspace());
  JOV_Dialog window;
  window.CreateWindow({0, 0, 860, 600}, JOV_Dialog::kCloseBox);
  std::vector<std::unique_ptr<JOV_VektFooterSectionUI>> sections;
  for (const ToolInfo& tool : ToolRow::GetAll()) {
    const FooterSection* row = FooterSectionRow::Find(tool.id);
    // Tools without a footer section are skipped and leave no gap.
    if (!row) continue;
    // Worked out before the section is added, so the size counts the rows above: the first runs
    // from 10 to 40, the second from 44 to 74.
    const JOV_Rect<long> place =
        JOV_Rect<long>(12, 10, 848, 40).Moved(0, long(sections.size()) * 34);
    auto& section = sections.emplace_back(row->make(*owner.GetWorkspace().GetCanvas()));
    section->CreateChild(row->form);
    window.AddChildDialog(*section, &place);
  }
  window.RunModal();
}

const GalleryPage s_footers("tool_options", ShowFooters);
const GalleryPage s_move("move", [] { RunOnDesign('mOtm'); });
const GalleryPage s_rotate("rotate", [] { RunOnDesign('mOtr'); });
const GalleryPage s_scale("scale", [] { RunOnDesign('mOts'); });
const GalleryPage s_details("path_details", [] { RunOnDesign('mNdt'); });

}  // namespace

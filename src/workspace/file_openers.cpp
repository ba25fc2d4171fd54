#include "workspace/file_openers.h"

#include <algorithm>

#include "document/pages/page.h"
#include "geometry/units.h"
#include "ui/dialogs/message_box.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

void OpenSideBySide(
    Workspace& workspace, const std::vector<JOV_Path>& files,
    std::optional<JOV_Point<double>> point,
    const std::function<void(const JOV_Path&, std::optional<JOV_Point<double>> point)>& open) {
  for (const JOV_Path& file : files) {
    const JOV_VektPage* before = workspace.GetCurrentPage();
    const int64_t change = before ? before->GetRoot().GetChangeNumber() : 0;
    open(file, point);
    const JOV_VektPage* page = workspace.GetCurrentPage();
    if (page != before) point.reset();
    if (!page || page->GetRoot().GetChangeNumber() == change || page->GetSelection().IsEmpty())
      continue;
    const JOV_Rect<double> added = page->GetSelection().GetBounds() / kDocumentUnitsPerInch;
    const JOV_Point<double> from = point.value_or(JOV_Point(added.right, added.top));
    point = {std::max(from.x, added.right), from.y};
  }
}

void OpenFiles(Workspace& workspace, const std::vector<JOV_Path>& files,
               std::optional<JOV_Point<double>> point) {
  workspace.GetWindow().EndToolAction();
  std::string unknown;
  OpenSideBySide(workspace, files, point, [&](const JOV_Path& file, auto place) {
    const auto& openers = FileOpenerRow::GetAll();
    const auto opener =
        std::ranges::find_if(openers, [&](const auto& row) { return row.takes(file); });
    if (opener != openers.end())
      opener->open(workspace, file, place);
    else if (unknown.empty())
      unknown = file.GetFileName();
  });
  if (!unknown.empty()) JOV_MessageBox(workspace.GetOwner(), 1088, 1089, unknown.c_str());
}

#include "workspace/file_openers.h"

#include <algorithm>

#include "document/pages/page.h"
#include "geometry/units.h"
#include "ui/dialogs/message_box.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

namespace {

// Made on first use: the rows register themselves before main() begins.
std::vector<FileOpener>& Rows() {
  static std::vector<FileOpener> rows;
  return rows;
}

/// The point moves on to the right edge of what the file has put on the page.
void OpenAt(const FileOpener& opener, Workspace& workspace, const JOV_Path& file,
            std::optional<JOV_Point<double>>& point) {
  const JOV_VektPage* before = workspace.GetCurrentPage();
  const int64_t change = before ? before->GetRoot().GetChangeNumber() : 0;
  opener.open(workspace, file, point);
  const JOV_VektPage* page = workspace.GetCurrentPage();
  if (point && page && page->GetRoot().GetChangeNumber() != change)
    point->x = std::max(point->x, page->GetSelection().GetBounds().right / kDocumentUnitsPerInch);
}

}  // namespace

FileOpenerRow::FileOpenerRow(FileOpener row) {
  const auto place = std::ranges::upper_bound(Rows(), row.order, {}, &FileOpener::order);
  Rows().insert(place, std::move(row));
}

void OpenFiles(Workspace& workspace, const std::vector<JOV_Path>& files,
               std::optional<JOV_Point<double>> point) {
  workspace.GetWindow().EndToolAction();
  std::string unknown;
  for (const JOV_Path& file : files) {
    const auto opener =
        std::ranges::find_if(Rows(), [&file](const FileOpener& row) { return row.takes(file); });
    if (opener != Rows().end())
      OpenAt(*opener, workspace, file, point);
    else if (unknown.empty())
      unknown = file.GetFileName();
  }
  if (!unknown.empty()) JOV_MessageBox(workspace.GetOwner(), 1088, 1089, unknown.c_str());
}

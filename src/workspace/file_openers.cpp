#include "workspace/file_openers.h"

#include <algorithm>

#include "ui/dialogs/message_box.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

namespace {

// Made on first use: the rows register themselves before main() begins.
std::vector<FileOpener>& Rows() {
  static std::vector<FileOpener> rows;
  return rows;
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
      opener->open(workspace, file, point);
    else if (unknown.empty())
      unknown = file.GetFileName();
  }
  if (!unknown.empty()) JOV_MessageBox(workspace.GetOwner(), 1088, 1089, unknown.c_str());
}

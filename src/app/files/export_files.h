#pragma once

#include <string_view>
#include <vector>

#include "foundation/table_row.h"
#include "ui/dialogs/file_dialog.h"

class Workspace;
struct JOV_VektExportOptions;

/// Asks for the options of the path's format and writes the current page there, on a worker. False
/// when the user has called it off, or has been told that it failed. With `bTiles` the window
/// proposes a file for each of the page's tiles.
bool ExportCurrentPage(Workspace& workspace, const JOV_Path& path, bool bTiles = false);

/// Asks where to export. It lists every format that can be written.
class JOV_VektExportDialog : public JOV_FileSaveDialog {
 public:
  JOV_VektExportDialog();
};

/// The window with the options of some formats; those without one are written at once. A row stands
/// with its window.
struct ExportWindow {
  std::vector<std::string_view> extensions;  // each format's first
  /// The options come with the page's size, marks and tiles. False when the user calls it off.
  bool (*ask)(Workspace& workspace, std::string_view extension, JOV_VektExportOptions& options);
};

using ExportWindowRow = TableRow<ExportWindow>;

#pragma once

#include <functional>
#include <memory>
#include <string_view>
#include <tuple>
#include <vector>

#include "formats/exporter.h"
#include "formats/importer.h"
#include "foundation/table_row.h"

/// A kind of file that the program reads or writes. The row stands in the format's own file:
///
///     const FileFormatRow kRow({.title = "DXF",
///                               .extensions = {"dxf"},
///                               .hasSignature = IsDxf,
///                               .makeImporter = Make<JOV_VektObjectImporterDxf>});
///
/// File dialogs, drops, previews, the command line and the converter all go by these rows.
struct FileFormat {
  enum Kind { kDrawing, kProject, kPicture };

  const char* title = "";                    // dialogs add the patterns: "DXF (*.dxf)"
  std::vector<std::string_view> extensions;  // small letters, no dot; new files get the first
  Kind kind = kDrawing;
  /// Gets the whole file. Only for formats that can tell for certain.
  bool (*hasSignature)(std::string_view bytes) = nullptr;
  std::function<std::unique_ptr<JOV_VektObjectImporter>()> makeImporter = {};
  std::function<std::unique_ptr<JOV_VektObjectExporter>()> makeExporter = {};
  bool hasPages = false;

  bool HasExtension(std::string_view extension) const;
  /// As dialogs list them: SVG, projects, and the others by their extensions.
  auto GetOrder() const {
    return std::tuple(extensions[0] != "svg", kind != kProject, kind == kProject && !makeExporter,
                      extensions[0]);
  }
};

using FileFormatRow = TableRow<FileFormat, &FileFormat::GetOrder>;

// Null when there is none. The signature decides before the extension.
const FileFormat* FindImportFormat(const JOV_Path& path, std::string_view bytes = {});
const FileFormat* FindExportFormat(const JOV_Path& path);

/// Reads any file that has a row.
ImportResult ImportFile(const JOV_Path& path, const ImportOptions& options = {});
/// Writes the children of a container in the format of the path's extension. False, writing
/// nothing, for one without a row.
bool ExportByExtension(const JOV_VektObject& parent, const JOV_Path& path,
                       const JOV_VektExportOptions& options);

/*
 * Picks the row of the format table that reads or writes a path, and runs the importer or exporter
 * which that row makes. Both finders scan the rows in table order and take the first that fits, so
 * this order decides where two rows share an extension. ImportFile reads the bytes once and gives
 * them to the signature tests and the importer alike.
 */
#include "formats/format_table.h"

#include "imaging/media_importer.h"

namespace {

template <class Test>
const FileFormat* FindRow(Test&& test) {
  const auto& rows = FileFormatRow::GetAll();
  const auto found = std::ranges::find_if(rows, test);
  return found == rows.end() ? nullptr : &*found;
}

}  // namespace

bool FileFormat::HasExtension(std::string_view extension) const {
  return std::ranges::any_of(
      extensions, [&](std::string_view own) { return StringCompareNoCase(own, extension) == 0; });
}

const FileFormat* FindImportFormat(const JOV_Path& path, std::string_view bytes) {
  const std::string extension = path.GetExtension();
  const auto isNamed = [&](const FileFormat& row) {
    return row.makeImporter && row.HasExtension(extension);
  };
  const auto isSigned = [&](const FileFormat& row) {
    // Without bytes no signature is asked, and the extension alone decides.
    return row.makeImporter && row.hasSignature && !bytes.empty() && row.hasSignature(bytes);
  };
  // Where several signatures fit the same bytes, the extension chooses among them. If it names
  // none of those rows, a signature alone still beats the name.
  if (const auto* row = FindRow([&](const auto& row) { return isNamed(row) && isSigned(row); }))
    return row;
  if (const auto* row = FindRow(isSigned)) return row;
  return FindRow(isNamed);
}

const FileFormat* FindExportFormat(const JOV_Path& path) {
  const std::string extension = path.GetExtension();
  return FindRow(
      [&](const FileFormat& row) { return row.makeExporter && row.HasExtension(extension); });
}

ImportResult ImportFile(const JOV_Path& path, const ImportOptions& options) {
  const std::optional<std::string> bytes = path.ReadFile();
  if (!bytes) return {.failure = ImportFailure::kUnreadable};
  if (const char* foreign = FindForeignFormat(path))
    return {.failure = ImportFailure::kOtherFormat, .foreignFormat = foreign};
  const FileFormat* format = FindImportFormat(path, *bytes);
  if (!format) return {.failure = ImportFailure::kOtherFormat};
  return format->makeImporter()->ImportBuffer(*bytes, options, path);
}

bool ExportByExtension(const JOV_VektObject& parent, const JOV_Path& path,
                       const JOV_VektExportOptions& options) {
  const FileFormat* format = FindExportFormat(path);
  return format && format->makeExporter()->ExportObjects(parent, path, options);
}

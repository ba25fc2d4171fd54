/*
 * Turns a file into a template with views and sizes, and loads the object behind a view. The
 * constructor refills two database tables from "mats.txt"; Find looks a file up there and, if it
 * isn't listed, makes the views from the file itself. A view carries the item number that Load
 * later needs to pick the right design, so both count the items through GetItems.
 */
#include "library/data/mats.h"

#include <cmath>

#include "formats/format_table.h"
#include "formats/other/content/content_file.h"
#include "foundation/files/in_folder.h"
#include "foundation/number_text.h"

namespace {

constexpr char kSchema[] =
    "PRAGMA synchronous = OFF;"
    "CREATE TABLE IF NOT EXISTS mats (id, name, view, file);"
    "CREATE TABLE IF NOT EXISTS mat_sz (id, name, width, height)";
// Lengths are stored as whole thousandths of an inch: 12.5 becomes 12500, and Find divides it back
// to 12.5.
constexpr double kUnitsPerInch = 1000;

// Empty pieces are kept except at the very end: with a comma, "a,,b" gives three pieces but "a,"
// only one. A table line whose last cell is empty therefore has four cells and is skipped.
std::vector<std::string> Split(std::string_view text, char separator) {
  std::vector<std::string> pieces;
  for (size_t at = 0; at < text.size(); at += pieces.back().size() + 1)
    pieces.emplace_back(text.substr(at, text.find(separator, at) - at));
  return pieces;
}

/// The main design first.
std::vector<JOV_VektDigiFile_TagContents*> GetItems(JOV_VektDigiFile& file) {
  // The pointers lead into the file object, so they hold only while it lives and its extras stay
  // unchanged.
  std::vector<JOV_VektDigiFile_TagContents*> items{&file.contents};
  for (auto& extra : file.vExtras)
    for (auto& item : extra.vItems) items.push_back(&item);
  return items;
}

}  // namespace

std::unique_ptr<JOV_VektObject> MatTemplate::Load(const View& view, const ImportOptions& options) {
  // Item 0 goes through the general importer, so it may have any format that this reads. Higher
  // numbers need a content file, and one past its last item gives null.
  if (view.item == 0) return ImportFile(view.file, options).object;
  JOV_VektDigiFile file;
  if (file.LoadFile(view.file) != ImportFailure::kNone) return nullptr;
  const auto items = GetItems(file);
  return view.item < items.size() ? std::move(items[view.item]->pObject) : nullptr;
}

MatCatalogue::MatCatalogue(const JOV_Path& databaseFile, JOV_Path folder)
    : m_Database(databaseFile, kSchema), m_folder(std::move(folder)) {
  const std::string table = InFolder(m_folder, "mats.txt").ReadFile().value_or("");
  const auto length = [](const std::string& text) -> int64_t {
    return std::lround(TextToDouble(text.c_str()) * kUnitsPerInch);
  };
  m_Database.RunTogether([&] {
    // The tables are emptied and filled anew each time. After the first failure the remaining
    // lines are skipped, and the false result is handed to RunTogether.
    bool isWhole = m_Database.Run("DELETE FROM mats") && m_Database.Run("DELETE FROM mat_sz");
    for (const std::string& line : Split(table, '\n')) {
      const std::vector<std::string> cells = Split(line, '\t');
      if (!isWhole || cells.size() != 5) continue;
      const int64_t id = TextToLong(cells[1].c_str());
      if (cells[0] == "view")
        isWhole = m_Database.Run("INSERT INTO mats VALUES (?, ?, ?, ?)",
                                 {id, cells[2], cells[3], cells[4]});
      if (cells[0] == "size")
        isWhole = m_Database.Run("INSERT INTO mat_sz VALUES (?, ?, ?, ?)",
                                 {id, cells[2], length(cells[3]), length(cells[4])});
    }
    return isWhole;
  });
}

MatTemplate MatCatalogue::Find(const JOV_Path& file) {
  using Row = LibraryDatabase::Row;
  MatTemplate found;
  // The name alone isn't enough, as a file in another folder may be called the same as one of the
  // catalogue.
  if (const std::string name = file.GetFileName(); InFolder(m_folder, name).IsSameFile(file))
    m_Database.Run("SELECT id FROM mats WHERE file = ?", {name},
                   [&](Row row) { found.id = uint64_t(row.GetNumber(0)); });
  const auto id = int64_t(found.id);
  // For an unlisted file the id is still 0, so no row of the table may use 0, or every such file
  // would get its views. Sorting by rowid keeps the order of the lines in "mats.txt".
  m_Database.Run("SELECT view, file FROM mats WHERE id = ? ORDER BY rowid", {id}, [&](Row row) {
    found.views.push_back({row.GetText(0), InFolder(m_folder, row.GetText(1))});
  });
  m_Database.Run("SELECT name, width, height FROM mat_sz WHERE id = ? ORDER BY rowid", {id},
                 [&](Row row) {
                   found.sizes.push_back({row.GetText(0), double(row.GetNumber(1)) / kUnitsPerInch,
                                          double(row.GetNumber(2)) / kUnitsPerInch});
                 });
  if (!found.views.empty()) return found;

  JOV_VektDigiFile content;
  // A file that can't be loaded as a content file becomes a single view with item 0, named after
  // the file.
  if (content.LoadFile(file, content.kDescriptions) != ImportFailure::kNone)
    return {.views = {{file.GetFileName(JOV_Path::kWithoutExtension), file}}};
  for (const auto* item : GetItems(content))
    found.views.push_back({item->strName, file, found.views.size()});
  return found;
}

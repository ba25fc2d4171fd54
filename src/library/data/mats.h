#pragma once

#include "formats/importer.h"
#include "library/data/database.h"

/// Something to decorate, a shirt or a bag: from which sides it can be seen, and how large it
/// comes.
struct MatTemplate {
  struct View {
    JOV_String name;
    JOV_Path file;
    size_t item = 0;  // in a content file: 0 for its main design, then its extras
  };
  struct Size {
    JOV_String name;
    double width = 0;  // inches
    double height = 0;
  };
  uint64_t id = 0;  // of the catalogue; 0 for the user's own
  std::vector<View> views;
  std::vector<Size> sizes;

  /// Null when the file can't be read.
  static std::unique_ptr<JOV_VektObject> Load(const View& view, const ImportOptions& options = {});
};

/// The catalogue of the templates that come with the program. It is filled from the table
/// "mats.txt" in their folder.
class MatCatalogue {
 public:
  MatCatalogue(const JOV_Path& databaseFile, JOV_Path folder);

  /// The template that a file is a view of. Any other file is a template of its own.
  MatTemplate Find(const JOV_Path& file);

 private:
  LibraryDatabase m_Database;
  const JOV_Path m_folder;
};

// KVB projects: an archive whose first entry lists pages and their objects. The pictures and
// drawings that it names lie beside it, or with the program that wrote it.

#include <cstdlib>

#include "document/pictures/image_object.h"
#include "formats/format_table.h"
#include "formats/object_builder.h"
#include "formats/other/plain_shapes.h"
#include "formats/svg/svg_importer.h"
#include "foundation/files/zip_archive.h"
#include "foundation/limits.h"
#include "foundation/number_text.h"
#include "foundation/xml/xml_reader.h"
#include "trace/object_outlines.h"

namespace {

using Point = JOV_Point<double>;

double GetNumber(JOV_XmlNode parent, const char* name) {
  return TextToDouble(parent.GetChild(name).GetValue().GetString());
}

/// Only the last part of a name counts, so that it can't lead anywhere else.
JOV_Path FindFile(JOV_XmlNode name, const std::vector<std::string>& folders) {
  const std::string text = name.GetValue().Std();
  // Without a separator the search answers npos, and npos + 1 is 0, which keeps the whole name.
  // Backslashes count as well, so "C:\art\a.png" gives "a.png".
  const std::string last = text.substr(text.find_last_of("/\\") + 1);
  // The first folder with the file wins. A name that ends in a slash leaves nothing to look for,
  // and the path is then the folder itself, which the test for folders turns away.
  for (const std::string& folder : folders)
    if (const JOV_Path file = folder + '/' + last; file.FileExists() && !file.FolderExists())
      return file;
  return {};
}

// Holds what the page objects share: the page's size, the folders to search and the options for
// drawings. AddPageObject changes none of it, so the objects don't depend on each other.
class JOV_VektKvb_Project {
 public:
  // The page's size is told in 300ths of an inch: 3600 makes 12 inches.
  JOV_VektKvb_Project(JOV_XmlNode root, const ImportOptions& options)
      : m_options{.flags = kKeepCoordinates,
                  .svgResolution = options.svgResolution,
                  .cancel = options.cancel},
        m_size{GetNumber(root, "maxOutputWidth") / 300, GetNumber(root, "maxOutputHeight") / 300} {
    // A project that was opened without a folder has nowhere to look for pictures, while punches
    // can still be found in the folders added below.
    if (const std::string& folder = options.folder.GetPathText(); !folder.empty())
      m_vPictureFolders = m_vPunchFolders = {folder + "/objects", folder};
    const std::string punches = "/Applications/Tomsary/Components/Punches";
    // Added last, so that a file beside the project comes before one of the same name in these
    // folders.
    m_vPunchFolders.push_back(punches);
    // HOME may be unset, and a null pointer must not be joined to a string.
    if (const char* home = std::getenv("HOME")) m_vPunchFolders.push_back(home + punches);
  }

  // Loads the object by its type, brings it to its size and place in inches, and hands it to the
  // builder. What can't be loaded leaves a gap, and the import goes on.
  void AddPageObject(JOV_XmlNode element, ObjectBuilder& builder) const {
    const std::string_view type = element.FindAttribute("type");
    const double angle = GetNumber(element, "rotation");
    ObjectPointer object;
    if (type == "text") return builder.NoteGap(kGapText);
    if (type == "background") {
      object = LoadPicture(element);
    } else if (type == "shape") {
      const JOV_Path file = FindFile(element.GetChild("customShapeName"), m_vPunchFolders);
      ImportResult punch = JOV_VektObjectImporterSvg().Import(file, m_options);
      // Passed on even if the drawing gave no object, so that what was lost inside it is still
      // told.
      builder.NoteGap(ImportGaps(punch.gaps));
      object = std::move(punch.object);
      // Turned before StretchTo, so width and height are applied to the turned object.
      if (object) object->RotateAboutCenter(angle);
    } else if (type == "stamp" || type == "embellishment") {
      if (const auto picture = LoadPicture(element))
        object = MakePngCut(*picture, type != "stamp", m_options.cancel);
      // Stamps turn the opposite way from shapes. For backgrounds and embellishments the angle
      // isn't used.
      if (object && type == "stamp") object->RotateAboutCenter(-angle);
    } else {
      return builder.NoteGap(kGapParts);
    }
    if (!object) return builder.NoteGap(kGapPictures);

    // These lengths are in 50ths of an inch, unlike the page's size: 100 makes 2 inches.
    const auto pair = [&](const char* x, const char* y) {
      return Point{GetNumber(element, x), GetNumber(element, y)} * (1.0 / 50);
    };
    // A background covers the page from its corner, whatever size or place its element tells.
    const Point size = type == "background" ? m_size : pair("width", "height");
    const Point corner = type == "background" ? Point() : pair("startX", "startY");
    StretchTo(*object, size);
    // Set after the stretching, which may move the corner.
    object->SetPosition(corner.x, corner.y);
    if (!object->IsLayer()) return void(builder.AddObject(std::move(object)));
    builder.BeginGroup(object->GetName());
    // Collected first, because RemoveFromParents takes the children out of the very list that is
    // walked here.
    std::vector<JOV_VektObject*> parts;
    for (const auto& child : object->GetChildren()) parts.push_back(child.get());
    for (auto& part : JOV_VektObject::RemoveFromParents(parts)) builder.AddObject(std::move(part));
    builder.EndGroup();
  }

 private:
  // Tries fileName, then originalFile. Null means that the picture didn't load, which
  // AddPageObject turns into a gap.
  std::unique_ptr<JOV_VektObjectImage> LoadPicture(JOV_XmlNode element) const {
    JOV_Path file = FindFile(element.GetChild("fileName"), m_vPictureFolders);
    if (file.IsEmpty()) file = FindFile(element.GetChild("originalFile"), m_vPictureFolders);
    auto picture = std::make_unique<JOV_VektObjectImage>();
    return picture->LoadFromFile(file) ? std::move(picture) : nullptr;
  }

  ImportOptions m_options;
  Point m_size;  // inches
  std::vector<std::string> m_vPictureFolders, m_vPunchFolders;
};

class JOV_VektObjectImporterKvb : public JOV_VektObjectImporter {
 public:
  JOV_VektObjectImporterKvb() : JOV_VektObjectImporter(kStaysInPlace | kOwnName) {}

 private:
  ImportFailure Read(std::string_view bytes, const ImportOptions& options,
                     ObjectBuilder& builder) override {
    const std::optional<std::string> text = ReadFirstZipEntry(bytes, limits::kImportBytes);
    JOV_XmlReader reader;
    // The text is tested first, as it may be empty. It has to stay alive while the reader's nodes
    // are in use.
    if (!text || !reader.OpenMemory(*text)) return ImportFailure::kDamaged;
    const JOV_XmlNode root = reader.GetRootNode();
    if (root.GetName() != "project") return ImportFailure::kOtherFormat;

    const JOV_VektKvb_Project project(root, options);
    builder.GetTop().SetName(root.GetChild("title").GetValue());
    // The names are tested before Step, so only real page objects count as steps. After a cancel
    // the loops run on without adding anything.
    for (const JOV_XmlNode category : root.GetChildren())
      for (const JOV_XmlNode page : category.GetChildren())
        for (const JOV_XmlNode element : page.GetChildren())
          if (category.GetName() == "category" && page.GetName() == "page" &&
              element.GetName() == "pageObject" && !options.cancel.IsCancelled() && builder.Step())
            project.AddPageObject(element, builder);
    return ImportFailure::kNone;
  }
};

const FileFormatRow kRow({.title = "Tomsary",
                          .extensions = {"kvb"},
                          .makeImporter = Make<JOV_VektObjectImporterKvb>});

}  // namespace

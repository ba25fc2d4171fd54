// A page of a project as a drawing, and a drawing as a project.

#include "document/data.h"
#include "document/pages/page.h"
#include "document/text/text_on_path.h"
#include "formats/format_table.h"
#include "formats/object_builder.h"
#include "foundation/files/in_folder.h"
#include "foundation/xml/xml_writer.h"
#include "project/project_file.h"

namespace {

// Reads one page of a project into the builder. Each call parses the bytes into a document of its
// own, so nothing is kept between counting the pages and reading one.
class ProjectImporter : public JOV_VektObjectImporter {
 public:
  int CountPages(std::string_view bytes) override {
    JOV_VektData data;
    // The outcome is ignored: the answer is the number of pages the document holds after the
    // attempt. Counting needs no pictures, so no path is given.
    JOV_VektDravoReader().ReadMemory(bytes, {}, data);
    return data.GetPageCount();
  }

 private:
  ImportFailure Read(std::string_view bytes, const ImportOptions& options,
                     ObjectBuilder& builder) override {
    const JOV_Path beside =
        InFolder(options.folder, "project." + options.file.GetExtension());  // for linked pictures
    JOV_VektData data;
    JOV_VektDravoReader reader;
    if (!reader.ReadMemory(bytes, beside, data)) {
      // Size is asked about first. After that the signature decides: bytes that carry it are a
      // damaged project, others are left to be some other format.
      if (reader.GetError() == kProjectTooLarge) return ImportFailure::kTooLarge;
      return HasProjectSignature(bytes) ? ImportFailure::kDamaged : ImportFailure::kOtherFormat;
    }
    const JOV_VektPage* page = data.GetPage(options.page);
    if (!page) return ImportFailure::kEmpty;
    // Cloned, since the page belongs to a document that ends with this call.
    for (const auto& object : page->GetRoot().GetChildren()) builder.AddObject(object->Clone());
    const JOV_VektDravoContext& found = reader.GetContext();
    // Damaged pictures are among the damaged objects, so only a surplus means that other parts are
    // lost: 3 objects with 2 pictures note both gaps, 2 with 2 only the pictures. A linked picture
    // that wasn't found counts as a picture gap too.
    if (found.damagedObjects > found.damagedPictures) builder.NoteGap(kGapParts);
    if (found.damagedPictures > 0 || !found.missingImages.empty()) builder.NoteGap(kGapPictures);
    return ImportFailure::kNone;
  }
};

// Builds a new document of one page from the objects to be exported, and writes it as XML in
// memory.
class ProjectExporter : public JOV_VektObjectExporter {
  /// A layer that isn't selected itself gives what is selected in it.
  void Copy(const JOV_VektObject& from, JOV_VektPage& page) const {
    const bool selectionOnly = GetOptions().bSelectionOnly;
    for (const auto& child : from.GetChildren()) {
      // Comes before the test for selection, so a hidden object or a text guide is left out even
      // when it is selected.
      if (child->IsHiddenWithChildren() || IsTextGuide(*child)) continue;
      // Only the children of an unselected object are looked at, and those selected go straight
      // onto the page, without the group or layer around them. A selected child is cloned without
      // a look at what is selected inside it.
      if (selectionOnly && !child->IsSelected())
        Copy(*child, page);
      else
        page.AddObject(child->Clone(), JOV_VektPage::kKeepLayerColor);
    }
  }

  std::optional<std::string> Finish() override {
    JOV_VektData data;
    data.SetOrientation(JOV_VektData::kHorizontal, false);
    // Neither side goes below 1, so a page size of 0 still gives a mat with an area.
    data.SetMatSize(std::max(GetOptions().fPageWidth, 1.0),
                    std::max(GetOptions().fPageHeight, 1.0));
    Copy(GetParent(), data.AppendNewPage());
    JOV_XmlWriterMemory writer;
    writer.Open();
    // An empty optional tells the caller that writing failed; no partial text is handed out.
    if (!JOV_VektDravoV5().Write(data, kWritePagePreview, writer)) return {};
    writer.Close();
    return writer.GetText();
  }
};

const FileFormatRow kRow({.title = "Marlune Project",
                          .extensions = {kProjectExtension, "dravo5"},
                          .kind = FileFormat::kProject,
                          .hasSignature = HasProjectSignature,
                          .makeImporter = Make<ProjectImporter>,
                          .makeExporter = Make<ProjectExporter>,
                          .hasPages = true});
// Has the same importer and signature test as the row above, but no exporter: these extensions can
// be opened and not written.
const FileFormatRow kEarlierRow({.title = "Earlier Marlune Project",
                                 .extensions = {"mlu4", "dravo4", "osp4", "oss4", "dravo3",
                                                "dravo2", "dravo"},
                                 .kind = FileFormat::kProject,
                                 .hasSignature = HasProjectSignature,
                                 .makeImporter = Make<ProjectImporter>,
                                 .hasPages = true});

}  // namespace

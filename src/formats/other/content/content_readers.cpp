// Where the rest of the program meets content files: the table of formats, fonts and patterns.

#include "document/fonts/font_ref.h"
#include "document/pictures/fill_pattern.h"
#include "formats/format_table.h"
#include "formats/object_builder.h"
#include "formats/other/content/content_file.h"

namespace {

// Imports a single content file or a bundle of them; the signature decides which. A single file
// reports its own failure, while in a bundle an item that fails is noted as a gap and the others
// still come in.
class JOV_VektObjectImporterDigi : public JOV_VektObjectImporter {
 public:
  JOV_VektObjectImporterDigi() : JOV_VektObjectImporter(kSingleAlone) {}

 private:
  static ImportFailure Add(std::string_view bytes, ObjectBuilder& builder) {
    JOV_VektDigiFile file;
    const ImportFailure failure = file.LoadMemory(std::string(bytes));
    if (failure == ImportFailure::kNone) builder.AddObject(std::move(file.contents.pObject));
    return failure;
  }

  ImportFailure Read(std::string_view bytes, const ImportOptions&,
                     ObjectBuilder& builder) override {
    if (!JOV_VektDigiBundle::HasSignature(bytes)) return Add(bytes, builder);
    JOV_VektDigiBundle bundle;
    // This has checked the items only as far as their headers, so their contents can still fail
    // below.
    if (!bundle.ReadMemory(bytes)) return ImportFailure::kDamaged;
    for (const std::string& item : bundle.GetItems())
      if (builder.Step() && Add(item, builder) != ImportFailure::kNone) builder.NoteGap(kGapParts);
    return ImportFailure::kNone;
  }
};

// Files that start with P or F are not claimed, as patterns and fonts come in through the two
// readers below.
bool IsDesignOrBundle(std::string_view bytes) {
  return bytes.starts_with("DVEKT") || bytes.starts_with("MVEKT") ||
         JOV_VektDigiBundle::HasSignature(bytes);
}

const FileFormatRow kRow({.title = "Marlune Design",
                          .extensions = {"vekt", "vekt2", JOV_VektDigiBundle::kExtension},
                          .hasSignature = IsDesignOrBundle,
                          .makeImporter = Make<JOV_VektObjectImporterDigi>});

std::optional<JOV_VektPatternFile> ReadPattern(const JOV_Path& path) {
  JOV_VektDigiFile file;
  // LoadFile accepts all four kinds, so the kind is checked as well.
  if (file.LoadFile(path) != ImportFailure::kNone || file.nKind != file.kPattern) return {};
  return JOV_VektPatternFile{file.header.strTitle, std::move(file.pattern.data)};
}

std::optional<JOV_VektFontRef::LibraryFont> ReadFont(const JOV_Path& path) {
  JOV_VektDigiFile file;
  if (file.LoadFile(path) != ImportFailure::kNone || file.nKind != file.kFont) return {};
  JOV_Image preview = file.font.thumbnail.Load();
  // A thumbnail that gives no image becomes a null pointer, not an empty picture.
  return JOV_VektFontRef::LibraryFont{
      file.font.strName, std::move(file.font.data), file.nDesignId,
      preview.IsEmpty() ? nullptr : std::make_shared<const JOV_Image>(std::move(preview))};
}

// The flag exists for the effect of its initializer, which hooks both readers in during static
// initialization.
[[maybe_unused]] const bool kRegistered = [] {
  JOV_VektPatternFile::s_pRead = ReadPattern;
  JOV_VektFontRef::GetLibraryFontReader() = ReadFont;
  return true;
}();

}  // namespace

#include "formats/pdf/importer.h"

#include "document/pictures/picture.h"
#include "formats/format_table.h"
#include "formats/object_renderer.h"
#include "formats/pdf/content.h"
#include "formats/pdf/exporter.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"

namespace {

const FileFormatRow kRow(
    {.title = "PDF",
     .extensions = {"pdf"},
     .hasSignature = [](std::string_view bytes) { return pdf::FindHeader(bytes) != bytes.npos; },
     .makeImporter = Make<JOV_VektObjectImporterPdf>,
     .makeExporter = Make<JOV_VektObjectExporterPdf>,
     .hasPages = true});

}  // namespace

int JOV_VektObjectImporterPdf::CountPages(std::string_view bytes) {
  pdf::Document document;
  return document.Open(bytes) == ImportFailure::kNone ? int(document.GetPages().size()) : 0;
}

ImportFailure JOV_VektObjectImporterPdf::Read(std::string_view bytes, const ImportOptions& options,
                                              ObjectBuilder& builder) {
  if (options.flags & kAsPicture) return ReadAsPicture(bytes, options, builder);
  pdf::Document document;
  if (const ImportFailure failure = document.Open(bytes); failure != ImportFailure::kNone)
    return failure;
  const std::vector<paint::Value> pages = document.GetPages();
  if (size_t(options.page) >= pages.size()) return ImportFailure::kDamaged;
  JOV_PDFParser(document, builder, !(options.flags & kWithoutPictures))
      .ParsePage(pages[options.page]);
  return ImportFailure::kNone;
}

ImportFailure JOV_VektObjectImporterPdf::ReadAsPicture(std::string_view bytes,
                                                       ImportOptions options,
                                                       ObjectBuilder& builder) {
  constexpr double kResolution = 300;
  options.flags &= ~kAsPicture;
  const ImportResult page = ImportBuffer(bytes, options);
  if (!page.object) return page.failure;
  const JOV_VektExportOptions look{.picture = {.resolution = kResolution, .crop = true}};
  JOV_GfxContext2d context;
  if (!JOV_VektObjectRenderer(*page.object, look).Render(context)) return ImportFailure::kTooLarge;
  builder.SetUnits(kDocumentUnitsPerInch / kResolution);
  builder.SetMatrix(Matrix3x3::Scale(context.GetWidth(), context.GetHeight()));
  builder.Picture(JOV_VektPicture::FromImage(context.CreateImage()));
  builder.NoteGap(ImportGaps(page.gaps));
  return ImportFailure::kNone;
}

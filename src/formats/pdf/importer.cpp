/*
 * Reads one page of a PDF file into the builder, and registers the format with its importer and
 * exporter. Read parses the page's own content first and turns to the PostScript drawing that
 * Illustrator may keep beside it only if that gave no objects. When a picture is asked for, the
 * page is imported as usual, rendered, and handed over as a single image.
 */
#include "formats/pdf/importer.h"

#include "document/pictures/picture.h"
#include "formats/format_table.h"
#include "formats/object_builder.h"
#include "formats/object_renderer.h"
#include "formats/paint/decoders.h"
#include "formats/pdf/content.h"
#include "formats/pdf/exporter.h"
#include "formats/postscript/importer.h"
#include "foundation/limits.h"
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

/// The drawing as Illustrator itself keeps it beside the page: a PostScript program, of which all
/// but the head is packed. Empty where there is none.
std::string GetPrivateDrawing(const pdf::Document& document, const paint::Value& page) {
  constexpr std::string_view kPacked = "%AI12_CompressedData";
  const paint::Value parts = page.Get("PieceInfo").Get("Illustrator").Get("Private");
  std::string program = parts.Get("AIMetaData").GetBytes();
  // The check follows each addition, so the limit holds for the sum of the parts, not just for
  // each of them.
  const auto add = [&program](const std::string& bytes) {
    program += bytes;
    if (program.size() > limits::kImportBytes) throw limits::Exceeded();
  };
  const auto getPart = [&parts](int number) {
    return parts.Get(("AIPrivateData" + std::to_string(number)).c_str());
  };
  add(getPart(1).GetBytes());  // some leave it out
  // Parts are numbered without gaps, as the first missing one ends the loop: with 2, 3 and 5
  // present, 5 isn't read.
  for (int i = 2; const paint::Value part = getPart(i); ++i) add(part.GetBytes());
  if (const size_t head = program.find(kPacked); head != program.npos) {
    // This view points into program, so it has to be unpacked before program is cut and extended.
    std::string_view packed = std::string_view(program).substr(head + kPacked.size());
    const auto rest = paint::Decode("FlateDecode", {}, packed, limits::kImportBytes);
    if (rest->isBroken) document.NoteBrokenStream();
    program.resize(head);
    add(rest->bytes);
  }
  return program;
}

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
  // A negative page turns into a huge unsigned number and is refused here as well.
  if (size_t(options.page) >= pages.size()) return ImportFailure::kDamaged;
  JOV_PDFParser(document, builder, !(options.flags & kWithoutPictures))
      .ParsePage(pages[options.page]);
  if (builder.IsStopped() || !builder.GetTop().GetChildren().empty()) return ImportFailure::kNone;
  // Other programs write Illustrator's files with an empty page.
  const std::string drawing = GetPrivateDrawing(document, pages[options.page]);
  if (!drawing.starts_with("%!")) return ImportFailure::kNone;
  // A new builder drops whatever the empty page left behind, including noted gaps. Broken streams
  // are therefore noted again from the document, which also knows of one in the packed drawing.
  builder = ObjectBuilder(bytes.size());
  if (document.HasBrokenStream()) builder.NoteGap(kGapParts);
  return JOV_VektObjectImporterPs().Read(drawing, {}, builder);
}

ImportFailure JOV_VektObjectImporterPdf::ReadAsPicture(std::string_view bytes,
                                                       ImportOptions options,
                                                       ObjectBuilder& builder) {
  constexpr double kResolution = 300;
  // With the flag still set, ImportBuffer would lead back here without end.
  options.flags &= ~kAsPicture;
  const ImportResult page = ImportBuffer(bytes, options);
  if (!page.object) return page.failure;
  const JOV_VektExportOptions look{.picture = {.resolution = kResolution, .crop = true}};
  JOV_GfxContext2d context;
  if (!JOV_VektObjectRenderer(*page.object, look).Render(context)) return ImportFailure::kTooLarge;
  // One unit is now one rendered pixel, so a page 600 pixels wide comes out 2 inches wide at 300
  // pixels per inch. The matrix below stretches the picture to that size in pixels.
  builder.SetUnits(kDocumentUnitsPerInch / kResolution);
  builder.SetMatrix(Matrix3x3::Scale(context.GetWidth(), context.GetHeight()));
  builder.Picture(JOV_VektPicture::FromImage(context.CreateImage()));
  // The gaps were noted by the inner import and would be lost with its result.
  builder.NoteGap(ImportGaps(page.gaps));
  return ImportFailure::kNone;
}

/*
 * Enters SVG in the table of formats and runs the import. Read parses the bytes into a document
 * and lets SvgWalk turn that into objects for the builder; what was lost is noted there as a gap.
 */
#include "formats/svg/svg_importer.h"

#include "formats/format_table.h"
#include "formats/gzip.h"
#include "formats/object_builder.h"
#include "formats/svg/svg_exporter.h"
#include "formats/svg/svg_walk.h"

namespace {

/// The first element is "svg". Other XML files may hold drawings further in.
bool IsSvg(std::string_view bytes) {
  // The start of the file is enough, as reading stops at the first element. A drawing whose root
  // begins after these 8192 bytes isn't recognised.
  constexpr size_t kHead = 8192;
  const std::string head =
      IsGzip(bytes) ? Gunzip(bytes, kHead).bytes : std::string(bytes, 0, kHead);
  JOV_XmlReaderSAX reader;
  const XmlStartTag* first = reader.OpenMemory(head) ? reader.NextElement() : nullptr;
  return first && (first->name == "svg" || first->name.ends_with(":svg"));
}

const FileFormatRow kRow({.title = "Scalable Vector Graphic",
                          .extensions = {"svg", "svgz"},
                          .hasSignature = IsSvg,
                          .makeImporter = Make<JOV_VektObjectImporterSvg>,
                          .makeExporter = Make<JOV_VektObjectExporterSvg>});

}  // namespace

ImportFailure JOV_VektObjectImporterSvg::Read(std::string_view bytes, const ImportOptions& options,
                                              ObjectBuilder& builder) {
  SvgDocument document;
  const ImportFailure failure = document.ParseBuffer(bytes);
  // A damaged file counts as read if it has a root, and the builder gets what came before the
  // damage. Other failures return before the builder is touched.
  if (failure == ImportFailure::kDamaged && document.GetRoot())
    builder.NoteGap(kGapDamaged);
  else if (failure != ImportFailure::kNone)
    return failure;
  if (document.GetStyleSheet().HasPassedOverRules()) builder.NoteGap(kGapLooks);
  SvgWalk(document, options, builder).Run();
  return ImportFailure::kNone;
}

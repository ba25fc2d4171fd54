// Embroidery designs as rows of the table of formats: each thread becomes a shape of open lines
// through its stitches.

#include "formats/format_table.h"
#include "formats/object_builder.h"
#include "formats/other/embroidery/stitch_readers.h"
#include "formats/other/plain_shapes.h"
#include "geometry/units.h"

namespace {

using StitchReader = bool (*)(std::string_view bytes, JOV_FileEmbroideryPattern& pattern);

// For each block it sends, EmitShapes calls BeginObject, then the points, then EndObject. The
// colour has to wait in m_color until then, because the paint is applied after the outline is set.
class Threads : public JOV_FileEmbroideryPattern::Sink {
 public:
  explicit Threads(ObjectBuilder& builder) : m_builder(builder) {}

 private:
  void BeginObject(uint32_t packedColor) override { m_color = JOV_Color(packedColor); }
  void MoveTo(double x, double y) override { m_builder.MoveTo({x, y}); }
  void LineTo(double x, double y) override { m_builder.LineTo({x, y}); }
  void EndObject() override {
    ObjectBuilder::Outline lines = m_builder.TakeOutline();
    std::ranges::for_each(lines, CloseWhereRepeated);
    m_builder.SetOutline(std::move(lines));
    // The width is 0.8 document units, divided down to inches to match the points.
    ImportPaint thread = ImportPaint::Stroke(m_color, 0.8 / kDocumentUnitsPerInch);
    thread.look.miterLimit = 0.1;  // stitches turn back on themselves, which would give spikes
    m_builder.Paint(thread);
  }

  ObjectBuilder& m_builder;
  JOV_Color m_color;
};

template <StitchReader kRead>
class JOV_VektObjectImporterEmbroidery : public JOV_VektObjectImporter {
  ImportFailure Read(std::string_view bytes, const ImportOptions&,
                     ObjectBuilder& builder) override {
    JOV_FileEmbroideryPattern pattern;
    // Ten million stitches at 3 bytes each, as in DST, make a limit of 30,000,000 bytes, tested
    // before a reader starts on them.
    if (bytes.size() > 3 * pattern.kMostStitches) return ImportFailure::kTooLarge;
    // A false answer doesn't end the import: stitches read before the damage are still in the
    // pattern and are emitted below, with the gap noted.
    if (!kRead(bytes, pattern)) builder.NoteGap(kGapDamaged);
    builder.SetUnits(kDocumentUnitsPerInch, kRead == ReadPes ? builder.kYDown : builder.kYUp);
    Threads threads(builder);
    pattern.EmitShapes(threads);
    return ImportFailure::kNone;
  }
};

// The comparison is made on the template argument, so hasSignature is null for all readers but
// ReadPes.
template <StitchReader kRead>
FileFormat MakeRow(const char* title, std::vector<std::string_view> extensions) {
  return {.title = title,
          .extensions = std::move(extensions),
          .hasSignature = kRead == ReadPes ? IsPes : nullptr,
          .makeImporter = Make<JOV_VektObjectImporterEmbroidery<kRead>>};
}

// ReadPes has two rows, as it tells the two kinds apart by the file's fourth byte.
const FileFormatRow kRows{
    MakeRow<ReadDst>("Tajima", {"dst"}),    MakeRow<ReadExp>("Melco", {"exp"}),
    MakeRow<ReadHus>("Husqvarna", {"hus"}), MakeRow<ReadJef>("Janome", {"jef"}),
    MakeRow<ReadPes>("Brother", {"pec"}),   MakeRow<ReadPes>("Brother", {"pes"}),
    MakeRow<ReadSew>("Janome", {"sew"}),    MakeRow<ReadVip>("Viking", {"vip"}),
    MakeRow<ReadXxx>("Singer", {"xxx"})};

}  // namespace

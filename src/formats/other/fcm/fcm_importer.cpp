// FCM files come in as one shape for each piece, or more if some of it is drawn.

#include "formats/format_table.h"
#include "formats/other/fcm/fcm_exporter.h"
#include "formats/other/plain_shapes.h"
#include "foundation/binary/record_reader.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;

bool IsFcm(std::string_view bytes) {
  return bytes.starts_with("#FCM") || bytes.starts_with("#VCM");
}

/// Leads past the name, the preview and the table of pieces. Answers the number of those.
size_t ReadHeader(RecordReader& reader) {
  // Passes the signature and version, four more bytes, the size of the preview block and the short
  // name of eight bytes.
  reader.Skip(4 + 4 + 4 + 4 + 8);
  reader.Skip(2 * reader.Byte());
  // Texts of differing lengths follow, and after them a mark.
  for (int left = 20; left > 0; --left) {
    // The exporter's bytes read as 0x2001, 0x0100, 0x0020 and then 0x0303, so the loop ends at the
    // fourth value, just before the size of the picture.
    const uint16_t value = reader.Short();
    if (value == 0x0303 || value == 0x0403) break;
    if (left == 1 && value == 0) reader.Fail();
  }
  reader.Skip(reader.Word());
  reader.SkipWords(7);
  const size_t pieces = reader.Count(4);
  // The end offsets of the pieces aren't needed, since the pieces are read one after the other.
  reader.SkipWords(1 + pieces);
  reader.Skip(2 * reader.Count(2));
  return pieces;
}

void ReadOutline(RecordReader& reader, uint32_t flags, Point centre, ObjectBuilder& builder) {
  constexpr uint32_t kOpenFlag = 0x1, kCircleFlag = 0x10, kLines = 0, kCurves = 1;
  const auto point = [&] {
    // Braces evaluate from left to right, so x is read before y. The arguments of a call in
    // parentheses would have no such order.
    return centre + Point{double(reader.SignedWord()), double(reader.SignedWord())};
  };
  if (flags & kCircleFlag) {
    reader.SkipWords(1);
    const size_t circles = reader.Count(8);
    const double radius = reader.SignedWord();
    for (size_t i = 0; i < circles; ++i) builder.AddEllipse(point(), radius, radius);
    return;
  }
  size_t runs = reader.Count(8);
  reader.SkipWords(2);
  builder.MoveTo(point());
  for (; runs > 0 && reader.IsGood(); --runs) {
    const uint32_t kind = reader.Word();
    if (kind != kLines && kind != kCurves) reader.Fail();
    for (size_t count = reader.Count(8); count > 0; --count) {
      // The points of a curve are read into variables one by one, because a call may evaluate its
      // arguments in any order. Only the last can be read within the call.
      const Point first = point();
      if (kind == kLines) {
        builder.LineTo(first);
        continue;
      }
      const Point second = point();
      builder.CurveTo(first, second, point());
    }
  }
  // The flag decides here, not the points. An open outline whose ends meet is closed later by
  // PaintAsCut.
  if (!(flags & kOpenFlag)) builder.ClosePath();
}

void ReadPiece(RecordReader& reader, ObjectBuilder& builder) {
  constexpr uint32_t kUse = 0x6, kDrawn = 0x4;
  // Passes five numbers and the first four of the matrix, whose last two are the centre. The five
  // words after it are four numbers and the label.
  reader.SkipWords(9);
  const Point centre = reader.FloatPoint();
  reader.SkipWords(5);
  ImportPaint paint = ImportPaint::Stroke();
  for (size_t outlines = reader.Count(24); outlines > 0 && reader.IsGood(); --outlines) {
    reader.SkipWords(2);
    const uint32_t flags = reader.Word();
    // Both bits are compared, since 6, for print and cut, contains the 4 of drawing as well.
    const CutDrawType type = (flags & kUse) == kDrawn ? CutDrawType::kDraw : CutDrawType::kCut;
    // Outlines gather in the builder until the type changes: cut, cut, draw, cut gives three
    // shapes. Those gathered belong to the type before, so they are painted before the new one is
    // set.
    if (type != paint.look.cutDrawType) PaintAsCut(builder, paint);
    paint.look.cutDrawType = type;
    ReadOutline(reader, flags, centre, builder);
  }
  PaintAsCut(builder, paint);
}

class JOV_VektObjectImporterFcm : public JOV_VektObjectImporter {
 public:
  JOV_VektObjectImporterFcm() : JOV_VektObjectImporter(kStaysInPlace) {}

 private:
  ImportFailure Read(std::string_view bytes, const ImportOptions&,
                     ObjectBuilder& builder) override {
    if (!IsFcm(bytes)) return ImportFailure::kOtherFormat;
    // The inverse of the scale used in writing, so the numbers of the file can go to the builder
    // as they are.
    builder.SetUnits(kDocumentUnitsPerInch / 2540);
    RecordReader reader(bytes);
    for (size_t pieces = ReadHeader(reader); pieces > 0 && reader.IsGood() && builder.Step();
         --pieces)
      ReadPiece(reader, builder);
    return reader.IsGood() ? ImportFailure::kNone : ImportFailure::kDamaged;
  }
};

const FileFormatRow kRow({.title = "ScanNCut FCM",
                          .extensions = {"fcm"},
                          .hasSignature = IsFcm,
                          .makeImporter = Make<JOV_VektObjectImporterFcm>,
                          .makeExporter = Make<JOV_VektObjectExporterFcm>});

}  // namespace

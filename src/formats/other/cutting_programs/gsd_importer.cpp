// GSD print-and-cut designs: a stream of records, each a code, a group and a value. Lengths are
// millimetres, and y counts upwards from the sheet's lower edge.

#include <numbers>

#include "document/text/text_object.h"
#include "formats/format_table.h"
#include "formats/other/plain_shapes.h"
#include "foundation/binary/record_reader.h"
#include "geometry/b_spline.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;

// Paths go through the builder in millimetres, but a text object is built in inches beside it, so
// ReadTextField divides by this itself.
constexpr double kMillimetersPerInch = 25.4;

bool IsGsd(std::string_view bytes) { return bytes.starts_with("GRAPHTEC PRT&CUT"); }

/// What has been told of the shape that is being read.
struct Shape {
  // The numbers are the file's own: after the gap, kSpline is 5, kText 6, kRect 7, kImage 8 and
  // kRoundedRect 9. Inserting a name in the middle would shift those behind it.
  enum Kind { kNone = -1, kLine, kPolyline, kArc = 4, kSpline, kText, kRect, kImage, kRoundedRect };

  // An int and no Kind, as the file may hold a number that has no name here; ReadShapeRecord notes
  // such a shape as a gap.
  int kind = kNone;
  std::vector<Point> points;  // as the file has them
  bool isClosed = false;
  // Tells AddVertex whether the next vertex continues a path or starts one.
  bool isBegun = false;
  int64_t expected = 0;  // vertices still to come, or knots in all
  std::vector<double> angles;
  double ratio = 1;
  BSpline spline;
  Point size;
  JOV_String text, font;
};

// ReadRecords drives everything: ReadValue leaves a record's value in m_nInteger, m_pair or
// m_string, and ReadShapeRecord gathers it in m_shape until the record that completes the shape.
// Finished outlines collect in the builder, and EndObject paints them as one object. As shapes use
// whatever was told before, the order of records matters throughout.
class JOV_FileGraphtecGsd {
 public:
  JOV_FileGraphtecGsd(std::string_view bytes, ObjectBuilder& builder)
      : m_reader(bytes), m_builder(builder) {}

  // Answers false only if the reader failed. A file that stops between two records without an end
  // record keeps what was read, with a gap noted.
  bool ReadRecords() {
    enum Group { kSheet = 3, kShape = 4, kFill = 5, kEnd = 16 };
    m_reader.Seek(128);
    while (m_reader.IsGood() && m_builder.Step()) {
      if (m_reader.IsAtEnd()) {
        m_builder.NoteGap(kGapDamaged);
        break;
      }
      const int code = m_reader.Byte(), group = m_reader.Byte();
      // The end record is left before ReadValue, so nothing is read behind its group.
      if (group == kEnd) break;
      // Needed for unknown records too, since reading the value is what leads to the next record.
      ReadValue();
      // Has to come before the shapes, because Turn uses the height at the moment a point is read.
      if (group == kSheet && code == 3) m_dSheetHeight = m_pair.y;
      if (group == kShape) ReadShapeRecord(code);
      if (group == kFill && code == 16) m_fill = JOV_Color(uint32_t(m_nInteger));
      // This record carries a second text behind its value; left unread, it would be taken for the
      // next record.
      if (group == kFill && code == 5) m_reader.Text();
    }
    // An object is otherwise painted when the next one begins, so the last one needs this call.
    EndObject();
    return m_reader.IsGood();
  }

 private:
  /// Of a list, no field needs more than the first integer or the first two doubles.
  void ReadValue() {
    enum Type { kByte, kBytes, kShorts, kWords, kDoubles, kString };
    // Cleared so that a record of another type can't pass on an older number. m_string does keep
    // its last text.
    m_nInteger = 0;
    m_pair = {};
    const int type = m_reader.Byte();
    if (type == kByte) m_nInteger = m_reader.Byte();
    if (type == kString) m_string = m_reader.Text();
    if (type < kBytes || type > kDoubles) return;
    // The count is in items, and the shift turns it into bytes: two doubles are 2 << 3 = 16.
    // Taking the whole list at once moves m_reader past the items that aren't used.
    RecordReader list(m_reader.Bytes(m_reader.Byte() << (type - kBytes)));
    if (type == kDoubles)
      m_pair = list.DoublePoint();
    else
      m_nInteger = type == kBytes    ? list.Byte()
                   : type == kShorts ? list.Short()
                                     : list.SignedWord();
  }

  // On a sheet 100 high, a y of 30 becomes 70.
  Point Turn(Point point) const { return {point.x, m_dSheetHeight - point.y}; }

  // Paints the outlines gathered since the last call, which may be none. The colours are reset
  // either way, so that they don't reach the next object.
  void EndObject() {
    if (JOV_VektObject* shape = PaintAsCut(m_builder, ImportPaint::Stroke(m_stroke))) {
      shape->SetFillColor(m_fill.value_or(JOV_Color()));
      if (m_fill) FillIfClosed(*shape);
    }
    m_stroke = {};
    m_fill.reset();
  }

  void ReadShapeRecord(int code) {
    // Stands before the branch for images, as they need their corner too.
    if (code == 10) m_shape.points.push_back(m_pair);
    // An image keeps all records to itself until code 53 resets the shape, so codes 0 and 1 begin
    // nothing in between.
    if (m_shape.kind == Shape::kImage) return ReadImageField(code);
    if (code == 0) EndObject();
    // Drops all that was told of the former shape. The builder's outlines stay, so several shapes
    // between two codes 0 become one object.
    if (code == 1) m_shape = {.kind = int(m_nInteger)};
    if (code == 4 && m_shape.kind != Shape::kNone) m_stroke = JOV_Color(uint32_t(m_nInteger));
    if (code == 22) m_shape.isClosed = m_nInteger != 0;
    switch (m_shape.kind) {
      case Shape::kLine:
        if (code == 10) AddVertex();
        break;
      case Shape::kPolyline:
        // After a count of 3, the third vertex brings it to 0 and ends the path. The closed flag
        // has to be known by then.
        if (code == 11) m_shape.expected = m_nInteger;
        if (code == 12) AddVertex();
        if (code == 12 && --m_shape.expected == 0) EndPath(m_shape.isClosed);
        break;
      case Shape::kRect:
      case Shape::kRoundedRect:
        // Drawn once, when the fourth corner arrives; a fifth point makes the size 5 and draws
        // nothing.
        if (code != 10 || m_shape.points.size() != 4) break;
        for (const Point& corner : m_shape.points) AddVertex(corner);
        EndPath(true);
        break;
      case Shape::kArc:
        return ReadArcField(code);
      case Shape::kSpline:
        return ReadSplineField(code);
      case Shape::kText:
        return ReadTextField(code);
      default:
        // Tested at code 1 alone, so an unknown shape is noted once and not for each of its
        // records. An image comes through here with its first record, before its own branch takes
        // over.
        if (code == 1 && m_shape.kind != Shape::kImage) m_builder.NoteGap(kGapParts);
    }
  }

  void AddVertex() { AddVertex(m_pair); }
  void AddVertex(Point point) {
    std::exchange(m_shape.isBegun, true) ? m_builder.LineTo(Turn(point))
                                         : m_builder.MoveTo(Turn(point));
  }
  void EndPath(bool bClosed) {
    if (bClosed) m_builder.ClosePath();
    m_shape.isBegun = false;
  }

  // The first point is the centre, the second holds the radii.
  void ReadArcField(int code) {
    constexpr double kFullTurn = 2 * std::numbers::pi;
    if (code == 20) m_shape.angles.push_back(m_pair.x);
    if (code == 21) m_shape.ratio = m_pair.x;
    // Code 22, the closed flag, is what draws the arc, so points, ratio and angles have to come
    // before it.
    if (code != 22 || m_shape.points.size() < 2) return;
    const Point centre = Turn(m_shape.points[0]), given = m_shape.points[1];
    // A second radius of 0 means the same as the first. Given (10, 0) and a ratio of 0.5, the
    // radii are 10 and 5.
    const Point radii{given.x, (given.y == 0 ? given.x : given.y) * m_shape.ratio};
    if (m_shape.isClosed) return m_builder.AddEllipse(centre, radii.x, radii.y);
    if (m_shape.angles.size() < 2) return m_builder.NoteGap(kGapParts);
    const double from = m_shape.angles[0], to = m_shape.angles[1];
    const double between = std::min(std::abs(to - from), kFullTurn);
    // The sine is negated because Turn has made y count downwards: at a quarter turn the start
    // lies above the centre.
    m_builder.MoveTo(centre + Point{radii.x * std::cos(from), -radii.y * std::sin(from)});
    // An end angle below the start runs on through zero: from 5 to 1 radians, the sweep is 6.28 -
    // 4 = 2.28.
    m_builder.Arc(centre, {radii.x, 0}, {0, -radii.y}, from,
                  to >= from ? between : kFullTurn - between);
  }

  void ReadSplineField(int code) {
    BSpline& spline = m_shape.spline;
    if (code == 14) spline.controlPoints.push_back(Turn(m_pair));
    if (code == 17) m_shape.expected = m_nInteger;
    if (code != 18) return;
    spline.knots.push_back(m_pair.x);
    // A cubic spline has four more knots than control points, so 7 points need 11. The control
    // points therefore have to come before the knots.
    const size_t needed = spline.controlPoints.size() + 4;
    if (std::ssize(spline.knots) < m_shape.expected || spline.knots.size() < needed) return;
    // Waiting for the announced number keeps surplus knots from being taken for a new spline; here
    // they are cut off.
    spline.knots.resize(needed);
    const std::vector<JOV_BezierCurve> curves = std::exchange(spline, {}).ToBeziers();
    if (curves.empty()) return m_builder.NoteGap(kGapParts);
    m_builder.MoveTo(curves[0].start);
    for (const JOV_BezierCurve& curve : curves)
      m_builder.CurveTo(curve.control1, curve.control2, curve.end);
    EndPath(m_shape.isClosed);
  }

  // The point is the text's bottom left corner.
  void ReadTextField(int code) {
    if (code == 32) m_shape.size = m_pair;
    if (code == 34) m_shape.text = DecodeOldText(m_string);
    if (code == 35) m_shape.font = DecodeOldText(m_string);
    if (code != 38 || m_shape.text.IsEmpty()) return;
    JOV_VektTextStyle style{.size = m_shape.size.y / kMillimetersPerInch};
    style.font.SetSystemFont(m_shape.font);
    auto text = std::make_unique<JOV_VektObjectGroupText>();
    if (m_shape.points.empty() || !style.IsValid() || !text->InsertText(m_shape.text.Std(), style))
      return m_builder.NoteGap(kGapText);
    if (style.font.IsMissing()) m_builder.NoteGap(kGapFonts);
    const Point corner = Turn(m_shape.points[0]) * (1 / kMillimetersPerInch);
    // SetPosition takes the upper edge and y counts downwards by now, so a corner at 3 inches with
    // a size of 1 gives 2.
    text->SetPosition(corner.x, corner.y - style.size);
    m_builder.AddObject(std::move(text));
  }

  void ReadImageField(int code) {
    if (code == 48) m_shape.size = m_pair;
    if (code == 53) m_shape = {};
    if (code != 50) return;
    // The picture's data follows the record's value directly, where ReadValue doesn't reach. It
    // has to be read here, or the next record would start inside the pixels.
    const uint32_t width = m_reader.Word(), height = m_reader.Word(), depth = m_reader.Word();
    m_reader.Skip(2);
    const Point corner = m_shape.points.empty() ? Point() : Turn(m_shape.points.back());
    PlacePicture(m_builder, ReadBlueGreenRed(m_reader, width, height, depth, 4),
                 corner - Point{0, m_shape.size.y}, corner + Point{m_shape.size.x, 0});
  }

  RecordReader m_reader;
  ObjectBuilder& m_builder;
  double m_dSheetHeight = 1;
  // The value last read.
  int64_t m_nInteger = 0;
  Point m_pair;
  // A view that ReadTextField decodes within the same record, before another string replaces it.
  std::string_view m_string;

  Shape m_shape;
  JOV_Color m_stroke;
  // Empty unless the object has a fill record, which lets EndObject tell no fill from a fill in
  // the default colour.
  std::optional<JOV_Color> m_fill;
};

class JOV_VektObjectImporterGsd : public JOV_VektObjectImporter {
 public:
  JOV_VektObjectImporterGsd() : JOV_VektObjectImporter(kStaysInPlace | kSingleAlone) {}

 private:
  ImportFailure Read(std::string_view bytes, const ImportOptions&,
                     ObjectBuilder& builder) override {
    if (!IsGsd(bytes)) return ImportFailure::kOtherFormat;
    // Has to precede the reading, as it lets the parser hand over millimetres as they are: 25.4 of
    // them make kDocumentUnitsPerInch units.
    builder.SetUnits(kDocumentUnitsPerInch / kMillimetersPerInch);
    if (!JOV_FileGraphtecGsd(bytes, builder).ReadRecords()) return ImportFailure::kDamaged;
    MergeNested(&builder.GetTop());
    return ImportFailure::kNone;
  }
};

const FileFormatRow kRow({.title = "GSD",
                          .extensions = {"gsd"},
                          .hasSignature = IsGsd,
                          .makeImporter = Make<JOV_VektObjectImporterGsd>});

}  // namespace

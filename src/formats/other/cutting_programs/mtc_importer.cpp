// MTC projects, one page at a time. Lengths are inches. Records don't tell their size, so every
// page is read through; the files that a project carries along are of no use here.

#include "document/pictures/pattern_fill.h"
#include "formats/format_table.h"
#include "formats/other/plain_shapes.h"
#include "foundation/binary/record_reader.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;

// The fourth byte is the version, and a control character there tells a project from a text that
// begins with the same letters. Without the cast, bytes from 0x80 up could be negative and pass.
bool IsMtc(std::string_view bytes) {
  return bytes.size() > 3 && bytes.starts_with("MTC") && uint8_t(bytes[3]) < ' ';
}

/// The unused words of a shape, in which files differ without saying so.
struct Layout {
  int afterColorOfVersion1, afterColorOfVersion2, withoutTexture, beforeDashes;
};
// ReadPage tries them in this order. The first also serves CountPages, which reads just the
// header, where the layouts make no difference.
constexpr Layout kLayouts[] = {{1, 2, 4, 3}, {2, 3, 3, 5}};

struct Shape {
  JOV_String name;
  uint32_t color = 0;
  // Views into the file's bytes, which have to outlive the shape. The points stay undecoded, 8
  // bytes each, until AddShape reads them.
  std::string_view commands, points;
  std::vector<double> dashes;
  std::string_view texture;
  double textureAngle = 0, textureScale = 1;
  Point textureOrigin;
};

/// Shapes that are placed together, as the first two versions have them.
struct Object {
  std::vector<Shape> shapes;
  // Set for versions 1 and 2 alone; its presence is what makes the importer call Place.
  std::optional<Point> size;
  Point position;
  double angle = 0;
};

// kCloses is a flag on top of a command: 0x81 is a line that closes its path.
enum Command : uint8_t { kMove = 0, kLine = 1, kCurve = 3, kCloses = 0x80 };

/// Calls `visit` with each command that has points, and whether it closes its path.
template <class Visit>
void VisitCommands(std::string_view commands, Visit&& visit) {
  // A curve takes three bytes, the last of which holds the flag: 0, 1, 3, 3, 0x83 is a move, a
  // line and a closing curve. A curve cut off by the end is left out, as are unknown bytes.
  // ReadShape counts points and AddShape draws with this same walk, so the two can't disagree
  // about how many there are.
  for (size_t at = 0; at < commands.size(); ++at) {
    const uint8_t command = commands[at];
    if (command == kCurve && (at += 2) < commands.size())
      visit(kCurve, commands[at] & kCloses);
    else if (command == kMove || (command & ~kCloses) == kLine)
      visit(Command(command & ~kCloses), command & kCloses);
  }
}

// Reads a file once from front to back, so each attempt needs a new parser. ReadHeader comes
// first, as it sets the version on which nearly all later records depend; ReadDocument calls it
// itself.
class JOV_VektMtcParser {
 public:
  explicit JOV_VektMtcParser(std::string_view bytes, const Layout& layout = kLayouts[0])
      : m_reader(bytes), m_layout(layout) {}

  /// Answers the number of pages.
  int ReadHeader() {
    constexpr int kMostPages = 100;
    if (m_reader.Bytes(3) != "MTC") return 0;
    m_nVersion = m_reader.Byte();
    if (m_nVersion >= 7) {
      m_reader.Skip(15);
      m_reader.Skip(2 * m_reader.Byte());
    }
    // Indexed by version, with the last entry for 7 and above: version 9 skips 33 words.
    constexpr int kSettingsWords[] = {8, 8, 8, 10, 11, 36, 29, 33};
    m_reader.SkipWords(kSettingsWords[std::min(m_nVersion, 7)]);
    if (m_nVersion != 5) {
      ReadString(true);
      m_reader.SkipWords(7);
    }
    m_reader.Skip(64);
    if (m_nVersion >= 6) SkipEmbeddedFiles();
    if (m_nVersion >= 3) m_reader.SkipWords(2);
    const int pages = m_nVersion >= 4 ? m_reader.SignedWord() : 1;
    // Zero stands for a failed reader as well as for a count out of range, and ReadDocument takes
    // it for damage.
    return m_reader.IsGood() && pages > 0 && pages <= kMostPages ? pages : 0;
  }

  /// Nothing for a damaged file.
  std::optional<std::vector<Object>> ReadDocument(int wantedPage) {
    const int pages = ReadHeader();
    std::vector<Object> wanted;
    // Pages behind the wanted one are read too, since only the end of the file shows whether the
    // layout fits. A page number that doesn't exist gives an empty list and no failure.
    for (int page = 0; page < pages; ++page)
      if (std::vector<Object> objects = ReadPage(); page == wantedPage) wanted = std::move(objects);
    if (pages == 0 || !m_reader.IsGood()) return std::nullopt;
    return wanted;
  }

  bool IsAtEnd() const { return m_reader.IsAtEnd(); }

 private:
  JOV_String ReadString(bool bMayBeLong = false) {
    m_reader.Skip(3);
    size_t length = m_reader.Byte();
    // Where long strings may occur, 0xFF says that the length follows in two bytes; elsewhere it
    // is simply 255. Lengths count units of two bytes, so 5 takes 10.
    if (length == 0xFF && bMayBeLong) length = m_reader.Short();
    std::wstring text;
    for (RecordReader units(m_reader.Bytes(2 * length)); !units.IsAtEnd();) text += units.Short();
    return text.c_str();
  }

  void SkipEmbeddedFiles() {
    m_reader.SkipWords(1);
    // An entry takes at least 8 bytes: four for an empty string and four for the size.
    for (size_t files = m_reader.Count(8); files > 0; --files) {
      ReadString();
      m_reader.Skip(m_reader.Word());
    }
  }

  std::vector<Object> ReadPage() {
    if (m_nVersion == 0 || m_nVersion >= 4) {
      m_reader.SkipWords(1);
      ReadString();
      m_reader.SkipWords(1);
    }
    std::vector<Object> objects;
    // The test of the reader ends the loop early when a damaged count promises more than the file
    // holds.
    for (size_t count = m_reader.Count(); count > 0 && m_reader.IsGood(); --count)
      objects.push_back(m_nVersion == 1 || m_nVersion == 2 ? ReadObject() : ReadGroup());
    return objects;
  }

  Object ReadObject() {
    Object object;
    m_reader.Skip(2);
    object.position = m_reader.FloatPoint();
    object.size = m_reader.FloatPoint();
    m_reader.SkipWords(8);
    const double angle = m_reader.Float();
    // One word in version 1, two in version 2.
    m_reader.SkipWords(m_nVersion);
    if (m_nVersion == 2) object.angle = angle;
    // Version 2 has a single shape here and no count before it; reading one would take the shape's
    // first word.
    object.shapes = ReadShapes(m_nVersion == 2 ? 1 : m_reader.Count());
    return object;
  }

  Object ReadGroup() {
    m_reader.SkipWords(2);
    ReadString();
    m_reader.SkipWords(1);
    // Size, position and angle keep their defaults, so these shapes stay at their own coordinates.
    return {ReadShapes(m_reader.Count())};
  }

  std::vector<Shape> ReadShapes(size_t count) {
    std::vector<Shape> shapes;
    // A shape without points is still read to its end, which leads to the next one, and then
    // dropped.
    for (; count > 0 && m_reader.IsGood(); --count)
      if (Shape shape = ReadShape(); !shape.points.empty()) shapes.push_back(std::move(shape));
    return shapes;
  }

  Shape ReadShape() {
    Shape shape;
    if (m_nVersion >= 3) {
      shape.name = ReadString();
      m_reader.SkipWords(3);
    }
    if (m_nVersion >= 1) {
      shape.color = m_reader.Word();
      m_reader.SkipWords(m_nVersion == 1   ? m_layout.afterColorOfVersion1
                         : m_nVersion == 2 ? m_layout.afterColorOfVersion2
                                           : 1);
    }
    shape.commands = m_reader.Bytes(m_reader.Count());
    // The file doesn't tell the number of points, so it follows from the commands: a move, a line
    // and a curve need 1 + 1 + 3 = 5 points, or 40 bytes.
    size_t points = 0;
    VisitCommands(shape.commands,
                  [&](Command command, bool) { points += command == kCurve ? 3 : 1; });
    shape.points = m_reader.Bytes(8 * points);
    if (m_nVersion >= 4) ReadTexture(shape);
    if (m_nVersion >= 6) ReadDashes(shape);
    return shape;
  }

  void ReadTexture(Shape& shape) {
    shape.textureAngle = m_reader.Float();
    shape.textureScale = m_reader.Float();
    m_reader.SkipWords(1);
    // An empty string means no texture, and a shorter rest whose length depends on the layout.
    if (ReadString().IsEmpty()) return m_reader.SkipWords(m_layout.withoutTexture);
    m_reader.SkipWords(1);
    shape.textureOrigin = m_reader.FloatPoint() * shape.textureScale;
    shape.texture = m_reader.Bytes(m_reader.Word());
  }

  void ReadDashes(Shape& shape) {
    constexpr uint32_t kMostDashes = 49;
    m_reader.SkipWords(m_layout.beforeDashes);
    const uint32_t count = m_reader.Word();
    // Under the wrong layout the count can be any number, so above kMostDashes none is read. A
    // dash is at least one document unit long, which keeps zero and negative lengths out.
    for (uint32_t i = 0; i < count && count <= kMostDashes; ++i)
      shape.dashes.push_back(std::max(1 / kDocumentUnitsPerInch, m_reader.Float()));
  }

  RecordReader m_reader;
  // A reference, so the layout has to outlive the parser, as the entries of kLayouts do.
  const Layout& m_layout;
  int m_nVersion = 0;
};

/// With the layout that leads exactly to the file's end, or else the first that leads through it.
std::optional<std::vector<Object>> ReadPage(std::string_view bytes, int page) {
  std::optional<std::vector<Object>> first;
  for (const Layout& layout : kLayouts) {
    JOV_VektMtcParser parser(bytes, layout);
    auto objects = parser.ReadDocument(page);
    // A wrong layout may also get through without failing, but stopping exactly at the end speaks
    // for the right one. Files with bytes left over fall back to the first layout that got
    // through.
    if (objects && parser.IsAtEnd()) return objects;
    if (!first) first = std::move(objects);
  }
  return first;
}

void SetTexture(JOV_VektObject& object, const Shape& shape, ObjectBuilder& builder) {
  JOV_VektPatternFill pattern;
  pattern.SetPicture(JOV_VektPicture::FromData(std::string(shape.texture)));
  // One infinite or undefined part makes the sum so too, which lets a single test cover all three.
  const double sum = shape.textureAngle + shape.textureOrigin.x + shape.textureOrigin.y;
  if (!pattern.m_pPicture || !std::isfinite(sum)) return builder.NoteGap(kGapPictures);
  pattern.m_fRotate = shape.textureAngle;
  pattern.m_fWidth = pattern.GetImageWidthInches() * shape.textureScale;
  pattern.m_fHeight = pattern.GetImageHeightInches() * shape.textureScale;
  pattern.m_fOriginX = shape.textureOrigin.x;
  pattern.m_fOriginY = shape.textureOrigin.y;
  // If the pattern isn't accepted, the plain colour that AddShape has set stays.
  if (object.SetPatternFill(&pattern)) object.SetFillType(FillType::kPattern);
}

// Draws the commands with their points and paints the result. Null means that nothing came of it,
// and the caller leaves it out of the shapes to place.
JOV_VektObject* AddShape(const Shape& shape, ObjectBuilder& builder) {
  RecordReader points(shape.points);
  VisitCommands(shape.commands, [&](Command command, bool bCloses) {
    const Point first = points.FloatPoint();
    if (command == kMove) builder.MoveTo(first);
    if (command == kLine) builder.LineTo(first);
    if (command == kCurve) {
      // Read into a variable because the order in which arguments are evaluated isn't fixed; with
      // a single read left in the call, the points keep their order.
      const Point second = points.FloatPoint();
      builder.CurveTo(first, second, points.FloatPoint());
    }
    if (bCloses) builder.ClosePath();
  });
  JOV_VektObject* object = builder.Paint({ImportPaint::Stroke().look, shape.dashes, shape.name});
  if (!object) return nullptr;
  object->SetFillColor(JOV_Color(shape.color));
  object->SetFillType(FillType::kColor);
  if (!shape.texture.empty()) SetTexture(*object, shape, builder);
  return object;
}

// Turns the shapes, then fits their common box to the object's size and position, so they keep
// their places relative to each other. The size must be set. The box is measured after the turn,
// as turning changes it.
void Place(const std::vector<JOV_VektObject*>& shapes, const Object& object) {
  if (object.angle != 0)
    for (JOV_VektObject* shape : shapes) shape->RotateAboutCenter(object.angle);
  const JOV_Rect<double> box = JOV_VektObject::GetBoundsOfObjects(shapes);
  const Point size = *object.size * kDocumentUnitsPerInch;
  const Point corner = object.position * kDocumentUnitsPerInch;
  // A side without length, such as the width of an upright line, keeps its scale instead of
  // dividing by zero.
  const auto stretch = [](double from, double to) { return from > 0 && to > 0 ? to / from : 1; };
  // With a box from 10 that is 20 wide, a size of 40 and a corner at 100, an x of 20 goes to 10,
  // then 20, then 120.
  for (JOV_VektObject* shape : shapes)
    shape->TransformPaths(Matrix3x3::Translation(-box.left, -box.top) *
                          Matrix3x3::Affine(stretch(box.Width(), size.x), 0, 0,
                                            stretch(box.Height(), size.y), corner.x, corner.y));
}

class JOV_VektObjectImporterMtc : public JOV_VektObjectImporter {
 public:
  JOV_VektObjectImporterMtc() : JOV_VektObjectImporter(kStaysInPlace | kShortName) {}
  int CountPages(std::string_view bytes) override { return JOV_VektMtcParser(bytes).ReadHeader(); }

 private:
  ImportFailure Read(std::string_view bytes, const ImportOptions& options,
                     ObjectBuilder& builder) override {
    if (!bytes.starts_with("MTC")) return ImportFailure::kOtherFormat;
    const std::optional<std::vector<Object>> objects = ReadPage(bytes, options.page);
    if (!objects) return ImportFailure::kDamaged;
    builder.SetUnits(kDocumentUnitsPerInch);
    // The file begins with what lies on top.
    for (auto object = objects->rbegin(); object != objects->rend(); ++object) {
      std::vector<JOV_VektObject*> shapes;
      // Backwards as well, so that within an object, too, the lowest shape is added first.
      for (auto shape = object->shapes.rbegin(); shape != object->shapes.rend(); ++shape)
        if (JOV_VektObject* added = AddShape(*shape, builder)) shapes.push_back(added);
      if (object->size) Place(shapes, *object);
    }
    return ImportFailure::kNone;
  }
};

const FileFormatRow kRow({.title = "MTC",
                          .extensions = {"mtc"},
                          .hasSignature = IsMtc,
                          .makeImporter = Make<JOV_VektObjectImporterMtc>,
                          .hasPages = true});

}  // namespace

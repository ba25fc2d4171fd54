// WPC designs: an archive of objects, each behind a tag that names its class or refers to one named
// before. Lengths are inches, and y counts upwards. Records don't tell their size, so all that is
// of no use here has to be counted off.

#include <map>

#include "document/pictures/pattern_fill.h"
#include "document/text/glyph.h"
#include "formats/format_table.h"
#include "formats/other/plain_shapes.h"
#include "foundation/binary/record_reader.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "imaging/image.h"

namespace {

using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;

// Read passes over the header and lets ReadObjects walk the objects; ReadObject picks the method
// for each class, and a picture calls ReadObjects again for its own. Each method has to use up its
// record exactly, even where nothing is drawn, because the next tag is looked for right behind it.
class JOV_FileFuntimeWpc {
 public:
  JOV_FileFuntimeWpc(std::string_view bytes, ObjectBuilder& builder)
      : m_reader(bytes), m_builder(builder) {}

  bool Read() {
    Skip("wwtwwddbw");
    // The count is stored as one minus itself: -3 stands for 4 entries, and 1 or more for none.
    // The wider type keeps the lowest word from overflowing.
    int64_t entries = 1 - int64_t{m_reader.SignedWord()};
    Skip("w");
    for (; entries > 0 && IsGoing(); --entries) Skip("dwttd");
    Skip("bdttbbbbbtwwwwwwwbbb");
    ReadObjects(m_reader.Short(), false);
    Skip("ww");
    return m_reader.IsGood();
  }

 private:
  // In the order of kNames, as ReadObjects turns a place in that list into a Kind. A name that
  // isn't found gives kKinds.
  enum Kind { kPicture, kPath, kCircle, kEllipse, kBitmap, kPointDrille, kTextLine, kKinds };
  static constexpr std::string_view kNames[kKinds] = {
      "EPicture", "EPath", "ECircle", "EEllipse", "EBitmap", "CPointDrille", "ETextLine"};

  struct Style {
    uint32_t fillKind = 0;
    uint32_t fillColor = 0;
    JOV_VektPicture::Ptr pattern;
  };

  bool IsGoing() { return m_reader.IsGood() && m_builder.Step(); }
  // The schemas whose field counts are known. For others, ReadBounds and ReadStyle read nothing
  // and ReadPicture fails.
  static bool IsKnown(int schema) {
    return schema == 100 || schema == 104 || schema == 107 || schema == 108;
  }

  /// Fields by their letters: byte, word, double and text.
  void Skip(std::string_view fields) {
    // Any other letter is a text, whose first byte tells its length: "bwt" with a text of 5 takes
    // 1 + 4 + 1 + 5 = 11 bytes.
    for (const char field : fields)
      m_reader.Skip(field == 'b' ? 1 : field == 'w' ? 4 : field == 'd' ? 8 : m_reader.Byte());
  }

  void ReadObjects(size_t count, bool bInPicture) {
    for (; count > 0 && IsGoing(); --count) {
      const uint16_t tag = m_reader.Short();
      // This tag introduces a class: schema, length of the name and name follow, and then the
      // first object itself.
      if (tag == 0xFFFF) {
        const int schema = m_reader.Short();
        const auto kind =
            Kind(std::ranges::find(kNames, m_reader.Bytes(m_reader.Short())) - kNames);
        if (kind == kKinds || (kind == kPicture && bInPicture)) return m_reader.Fail();
        // Classes and objects are numbered in one row.
        ++m_nObjects;
        // The first class gets number 1 and its object 2; after one more object, 3, a second class
        // gets 1 + 3 = 4. This works only because the new object is counted just before and the
        // class isn't in the map yet.
        if (!std::exchange(m_bNamed[kind], true)) m_Classes[m_Classes.size() + m_nObjects] = kind;
        // Kept for later objects, whose tags give the class's number without its schema.
        m_Schemas[kind] = schema;
        ReadObject(kind);
      } else if (const auto known = m_Classes.find(tag & 0x7FFF); known != m_Classes.end()) {
        // Counted before the object is read, since those inside a picture get their numbers after
        // the picture's own.
        ++m_nObjects;
        ReadObject(known->second);
      } else if (!bInPicture) {
        m_reader.Fail();
      } else if (tag != 0) {
        m_builder.NoteGap(kGapParts);
      }
    }
  }

  void ReadObject(Kind kind) {
    const int schema = m_Schemas[kind];
    if (kind == kPicture) return ReadPicture(schema);
    if (kind == kBitmap) return ReadBitmap(schema);
    // Most objects begin with their bounds. Pictures and bitmaps have them at the end, which is
    // why they branch off before this.
    const Rect box = ReadBounds(schema);
    if (kind == kPointDrille) return ReadDrillMark(schema, box);
    const Style style = ReadStyle(kind, schema);
    if (kind == kTextLine) return ReadText();
    if (kind == kPath) return ReadPath(style);
    Skip("wdddd");
    // The box says all that is needed: 2 wide and 1 high gives radii of 1 and 0.5.
    m_builder.AddEllipse(box.Center(), box.Width() / 2, box.Height() / 2);
    if (JOV_VektObject* shape = PaintAsCut(m_builder)) FillIfClosed(*shape);
  }

  Rect ReadBounds(int schema) {
    if (!IsKnown(schema)) return {};
    m_reader.SkipWords(schema == 100 ? 5 : 6);
    Skip("b");
    const Point a = m_reader.DoublePoint(), b = m_reader.DoublePoint();
    Skip("b");
    return BoxBetween(a, b);
  }

  Style ReadStyle(Kind kind, int schema) {
    if (!IsKnown(schema)) return {};
    m_reader.SkipWords(schema >= 107 ? 6 : 5);
    // Braces evaluate from left to right, so the first word is surely the kind and the second the
    // colour.
    Style style{m_reader.Word(), m_reader.Word()};
    Skip("w");
    // The detail has to be read whatever the kind of fill, as the fields below come after it.
    if (m_reader.Word() != 0) style.pattern = ReadFillDetail();
    if (kind != kCircle && kind != kEllipse)
      m_reader.SkipWords(schema == 100 ? 2 : 23);
    else
      m_reader.SkipWords(schema == 100 ? 1 : kind == kEllipse && schema >= 107 ? 22 : 21);
    return style;
  }

  /// Answers the picture of a pattern; other fills have none.
  JOV_VektPicture::Ptr ReadFillDetail() {
    constexpr uint32_t kPattern = 5;
    Skip("ww");
    m_reader.Skip(16 * m_reader.Short() + 4);
    const uint32_t kind = m_reader.Word();
    Skip("w");
    if (kind != kPattern) return nullptr;
    Skip("www");
    const uint32_t width = m_reader.Word(), height = m_reader.Word();
    Skip("wwww");
    std::string pixels;
    // Each row has its length before it, so the rows are joined into one block for
    // ReadBlueGreenRed.
    for (uint32_t row = 0; row < height && m_reader.IsGood(); ++row)
      pixels += m_reader.Bytes(m_reader.Short() / 3 * 3);
    RecordReader rows(pixels);
    JOV_VektPicture::Ptr picture = ReadBlueGreenRed(rows, width, height, 24);
    if (!picture) m_builder.NoteGap(kGapPictures);
    return picture;
  }

  void ReadPicture(int schema) {
    if (!IsKnown(schema) || schema == 108) return m_reader.Fail();
    Skip(schema == 100 ? "ww" : "wwwtwwbwwwtww");
    m_builder.BeginGroup();
    // A child takes at least the two bytes of its tag.
    ReadObjects(m_reader.Count(2), true);
    m_builder.EndGroup();
    // Only to pass over the fields; the group gets its extent from its children.
    ReadBounds(schema);
  }

  void ReadPath(const Style& style) {
    enum Node : uint32_t { kMove, kLine, kCurve, kArc };
    constexpr uint32_t kSolid = 0, kNoFill = 5;
    RecordReader nodes(m_reader.Bytes(4 * m_reader.Count(4)));
    // The nodes' codes come first in one block, then the number of points, then the points.
    for (int64_t left = m_reader.SignedWord(); !nodes.IsAtEnd() && IsGoing();) {
      const uint32_t node = nodes.Word();
      // Moves and lines have one point, curves and arcs three. Nodes that ask for more points than
      // the file has announced mean damage.
      const int count = node < kCurve ? 1 : 3;
      if (node > kArc || (left -= count) < 0) return m_reader.Fail();
      Point points[3];
      for (int i = 0; i < count; ++i) points[i] = m_reader.DoublePoint();
      if (node == kMove) m_builder.MoveTo(points[0]);
      if (node == kLine) m_builder.LineTo(points[0]);
      if (node == kCurve) m_builder.CurveTo(points[0], points[1], points[2]);
      if (node == kArc) ArcTo(points[0], points[1].x > 0.5, points[2]);
    }
    JOV_VektObject* shape = PaintAsCut(m_builder);
    if (!shape) return;
    shape->SetFillColor(JOV_Color(style.fillColor));
    if (style.fillKind == kSolid) shape->SetFillType(FillType::kColor);
    if (style.fillKind != kNoFill) FillIfClosed(*shape);
    if (!style.pattern) return;
    JOV_VektPatternFill pattern;
    pattern.SetPicture(style.pattern);
    shape->SetPatternFill(&pattern);
    shape->SetFillType(FillType::kPattern);
  }

  // The first point gives the radius alone: the centre follows from the ends and the direction.
  void ArcTo(Point radiusPoint, bool bClockwise, Point to) {
    const Point from = m_builder.GetCurrentPoint().value_or(Point()), chord = to - from;
    const double radius = Length(from - radiusPoint);
    // With equal ends the chord is zero, and the division below would have no result.
    if (radius == 0 || IsNear(from, to, 1e-9)) return;
    // The centre's distance from the chord, in chord lengths. For a chord of 2 and a radius of
    // 1.25 it is the root of 0.390625 - 0.25, or 0.375, which makes 0.75. A radius too short for
    // the chord gives 0 and so a half circle.
    const double height = std::sqrt(std::max(radius * radius / Dot(chord, chord) - 0.25, 0.0));
    const double side = bClockwise ? -1 : 1;
    // The added vector stands at a right angle to the chord, on its left for a counterclockwise
    // arc.
    const Point centre = (from + to) * 0.5 + Point{-chord.y, chord.x} * (height * side);
    const Point a = from - centre;
    // Twice the angle between the centre's height and half the chord: 0.375 gives about 1.85
    // radians, and 0 half a turn, which is the most that can come out.
    m_builder.Arc(centre, a, {-a.y, a.x}, 0, 2 * std::atan2(0.5, height) * side);
  }

  void ReadDrillMark(int schema, const Rect& box) {
    if (IsKnown(schema) && schema != 100) m_reader.SkipWords(5);
    m_builder.AddRect(box);
    // The two diagonals, which make a cross in the box.
    for (const auto& [from, to] : {std::pair(box.left, box.right), {box.right, box.left}}) {
      m_builder.MoveTo({from, box.top});
      m_builder.LineTo({to, box.bottom});
    }
    PaintAsCut(m_builder);
  }

  void ReadBitmap(int schema) {
    Skip("bwwtb");
    m_reader.SkipWords(24);
    const uint32_t width = m_reader.Word(), height = m_reader.Word();
    m_reader.SkipWords(7);
    const bool isPacked = m_reader.Word() != 0;
    Skip(isPacked ? "www" : "ww");
    // Packed pixels are passed over by their stated length, and the picture stays null.
    if (isPacked) m_reader.Skip(m_reader.Word());
    const auto picture = isPacked ? nullptr : ReadBlueGreenRed(m_reader, width, height, 24);
    Skip("ww");
    const Rect box = ReadBounds(schema);
    // As y counts upwards here, the box's bottom, its larger y, is the upper edge on the page.
    PlacePicture(m_builder, picture, {box.left, box.bottom}, {box.right, box.top});
  }

  void SkipFont() {
    m_reader.SkipWords(8);
    while (m_reader.Byte() != 0) {
    }
    Skip("bwwwwww");
  }

  void ReadText() {
    // The line's own font isn't used, because each letter brings one.
    m_reader.Skip(10 * 4 + 1);
    SkipFont();
    m_builder.BeginGroup();
    for (size_t glyphs = m_reader.Count(); glyphs > 0 && IsGoing(); --glyphs) ReadGlyph();
    m_builder.EndGroup();
    Skip("wwwwwwwwwwtwwwwwwb");
  }

  // A letter is a plain shape that fills its box, so a substitute font leaves the layout as it was.
  void ReadGlyph() {
    Skip("w");
    SkipFont();
    JOV_VektTextStyle style;
    style.font.SetSystemFont(DecodeOldText(m_reader.Text()));
    m_reader.Skip(7 * 4 + 1);
    // The zero behind the character ends the string from which the outline is built.
    const wchar_t character[] = {wchar_t(m_reader.Word() & 0xFFFF), 0};
    m_reader.SkipWords(4);
    double box[4];
    // Stored in ten-thousandths of an inch: 25,000 is 2.5.
    for (double& side : box) side = m_reader.SignedWord() / 10'000.0;
    // Passed over before any test, so that a letter that can't be built still leaves the reader at
    // the next one.
    m_reader.Skip(51 * 4 + 8 * 8 + 3 * 4);
    JOV_VektObjectGlyph glyph;
    if (!m_reader.IsGood() || !glyph.BuildOutline(JOV_String(character).Std(), style))
      return m_builder.NoteGap(kGapText);
    if (style.font.IsMissing()) m_builder.NoteGap(kGapFonts);
    std::unique_ptr<JOV_VektObject> shape = glyph.CreateOutlineCopy();
    // A space has no nodes and is left out without a gap. The sides may come in either order,
    // hence the absolute values. The shape is placed without the builder's turning of y, so the
    // greatest y, its upper edge, is negated here.
    if (shape->GetNodeCount() > 0 &&
        StretchTo(*shape, {std::abs(box[2] - box[0]), std::abs(box[3] - box[1])}) &&
        shape->SetPosition(std::min(box[0], box[2]), -std::max(box[1], box[3])))
      m_builder.AddObject(std::move(shape));
  }

  RecordReader m_reader;
  ObjectBuilder& m_builder;
  std::map<size_t, Kind> m_Classes;  // by their numbers
  bool m_bNamed[kKinds] = {};
  int m_Schemas[kKinds] = {};
  // Counts the objects inside pictures as well, since they share the numbering.
  size_t m_nObjects = 0;
};

class JOV_VektObjectImporterWpc : public JOV_VektObjectImporter {
  ImportFailure Read(std::string_view bytes, const ImportOptions&,
                     ObjectBuilder& builder) override {
    // The builder turns y over, so paths are handed on as the file has them.
    builder.SetUnits(kDocumentUnitsPerInch, builder.kYUp);
    return JOV_FileFuntimeWpc(bytes, builder).Read() ? ImportFailure::kNone
                                                     : ImportFailure::kDamaged;
  }
};

const FileFormatRow kRow({.title = "WPC",
                          .extensions = {"wpc"},
                          .makeImporter = Make<JOV_VektObjectImporterWpc>});

}  // namespace

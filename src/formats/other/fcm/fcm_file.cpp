/*
 * Builds FCM files in memory: a header with a preview picture, a table of pieces, and the pieces
 * with their outlines. Lengths are held in document units and become whole hundredths of a
 * millimetre as they are written. LayOnMat has to run before Write, since it chooses the mat
 * length and turns the paths in place. The points of an outline are written relative to the centre
 * of their piece, and the piece holds that centre.
 */
#include "formats/other/fcm/fcm_file.h"

#include <algorithm>
#include <cmath>

#include "foundation/binary/bit_stream.h"
#include "foundation/limits.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"
#include "imaging/codecs/bmp_image.h"

namespace {

using Outline = JOV_FileBrotherFcm::Outline;
using Piece = JOV_FileBrotherFcm::Piece;
using Point = JOV_Point<double>;

/// The file counts in hundredths of a millimetre.
constexpr double kScale = 2540 / kDocumentUnitsPerInch;
constexpr uint32_t kOpenFlag = 0x1, kCircleFlag = 0x10;
constexpr uint32_t kMatWidth = 29667, kLongMat = 60360;
/// Mats are 12 inches wide, and a short one is as long.
constexpr double kShortPageInches = 12.5;
constexpr long kPreviewWidth = 92, kPreviewHeight = 100, kPreviewMargin = 4;

void WriteNumbers(JOV_BitStream& stream, std::initializer_list<size_t> numbers) {
  for (const size_t number : numbers) stream.WriteUInt32(uint32_t(number));
}

// Negative lengths occur, as points are relative to a centre. Rounding to a signed number first
// makes the conversion to unsigned wrap, so -1 becomes 0xFFFFFFFF, which a reader of signed words
// takes as -1 again. A negative double converted directly would be undefined.
void WriteLength(JOV_BitStream& stream, double length) {
  stream.WriteUInt32(uint32_t(std::llround(length * kScale)));
}

void WritePoint(JOV_BitStream& stream, Point point) {
  WriteLength(stream, point.x);
  WriteLength(stream, point.y);
}

void WriteWithSize(JOV_BitStream& stream, std::string_view bytes) {
  stream.WriteUInt32(uint32_t(bytes.size()));
  stream.WriteBytes(bytes);
}

JOV_Rect<double> GetBounds(const Piece& piece) {
  JOV_Rect<double> box;
  for (const Outline& outline : piece) box = Unite(box, outline.path.GetCurveBounds());
  return box;
}

std::string WriteOutline(const Outline& outline, Point centre) {
  JOV_BitStream stream;
  const bool bClosed = outline.path.IsClosed();
  // A closed line to cut gives 2, an open one 2 | 1 = 3, and a closed circle to draw 4 | 16 = 20.
  WriteNumbers(stream,
               {4, outline.nUse | (bClosed ? 0 : kOpenFlag) | (outline.bCircle ? kCircleFlag : 0)});
  // Of a circle only the box counts: half its width is the radius, and the nodes of the path
  // aren't written.
  if (outline.bCircle) {
    const JOV_Rect<double>& box = outline.path.GetCurveBounds();
    WriteNumbers(stream, {0, 1});
    WriteLength(stream, box.Width() / 2);
    WritePoint(stream, box.Center() - centre);
    return stream.GetData();
  }

  struct Run {
    bool bCurves;
    size_t nCount = 0;
    JOV_BitStream points;
  };
  std::vector<Run> runs;
  Point start;
  outline.path.VisitSegments([&](const JOV_VektPath::Segment& segment) {
    if (runs.empty()) start = segment.start->Position();
    // Neighbouring segments of the same kind share a run: two lines, a curve and a line give three
    // runs with counts 2, 1 and 1.
    if (runs.empty() || runs.back().bCurves != segment.IsCurve())
      runs.push_back({segment.IsCurve()});
    ++runs.back().nCount;
    // A line adds one point and a curve three. Where a segment starts isn't written, as it is the
    // end of the one before.
    for (const JOV_VektPoint* node : {segment.control1, segment.control2, segment.end})
      if (node) WritePoint(runs.back().points, node->Position() - centre);
  });
  // The number of runs comes ahead of their points, which is why these were held back in streams
  // of their own.
  WriteNumbers(stream, {runs.size(), 0, bClosed ? 63u << 24 : 0});
  WritePoint(stream, start - centre);
  for (const Run& run : runs) {
    WriteNumbers(stream, {run.bCurves, run.nCount});
    stream.AppendStream(run.points);
  }
  return stream.GetData();
}

void WritePiece(JOV_BitStream& stream, const Piece& piece, size_t number) {
  const JOV_Rect<double> box = GetBounds(piece);
  // The cast cuts off fractions, so without the small addition a product of 2539.9999999 would
  // become 2539 and not 2540.
  WriteNumbers(
      stream, {0, 0, size_t(box.Width() * kScale + 1e-6), size_t(box.Height() * kScale + 1e-6), 1});
  // The six numbers of a matrix: no turning or scaling, and a shift to the centre that the
  // outlines were written around.
  for (const double value : {1.0, 0.0, 0.0, 1.0, box.Center().x * kScale, box.Center().y * kScale})
    stream.WriteFloat(float(value));
  WriteNumbers(stream, {0, 0, 4, 4});
  // The braces make a list of characters: a byte of 1, a letter and two digits. Piece 1 is "A01",
  // 99 is "A99", 100 is "B00", and from 2600 on the labels begin again at "A00".
  stream.WriteBytes(std::string{1, char('A' + number / 100 % 26), char('0' + number / 10 % 10),
                                char('0' + number % 10)});
  WriteNumbers(stream, {piece.size()});
  for (const Outline& outline : piece) WriteWithSize(stream, WriteOutline(outline, box.Center()));
}

std::string DrawPreview(const JOV_FileBrotherFcm& file) {
  const JOV_Rect<double> box = file.GetBounds();
  // The smaller zoom keeps the proportions: a box of 168 by 46 gives 84 / 168 = 0.5 and 92 / 46 =
  // 2, so 0.5 is used. Taking at least 1 for a side avoids dividing by zero for a straight line or
  // a single point.
  const double zoom = std::min((kPreviewWidth - 2 * kPreviewMargin) / std::max(box.Width(), 1.0),
                               (kPreviewHeight - 2 * kPreviewMargin) / std::max(box.Height(), 1.0));
  JOV_GfxContext2d context;
  context.Create(kPreviewWidth, kPreviewHeight);
  context.EraseColor(JOV_Color::kWhite);
  context.Translate(kPreviewWidth / 2.0, kPreviewHeight / 2.0);
  context.Zoom(zoom, zoom);
  context.Translate(-box.Center().x, -box.Center().y);
  context.SetGray(0);
  // The width is zoomed like the lines, so this comes out as one pixel.
  context.SetLineWidth(1 / zoom);
  context.SetLineCap(1);  // pierced points have no length
  // A few lines at a time: the work of one stroke grows with all their crossings.
  constexpr size_t kLinesAtOnce = 16;
  size_t count = 0;
  const auto draw = [&](const JOV_VektPath::Segment& segment) {
    const Point start = segment.start->Position(), end = segment.end->Position();
    // Each segment begins with its own move, so the path can be stroked and begun afresh between
    // any two of them.
    context.MoveTo(start.x, start.y);
    if (segment.IsCurve()) {
      const Point first = segment.control1->Position(), second = segment.control2->Position();
      context.CurveTo(first.x, first.y, second.x, second.y, end.x, end.y);
    } else {
      context.LineTo(end.x, end.y);
    }
    if (++count % kLinesAtOnce == 0) context.Stroke();
    limits::Check(0);
  };
  for (const Piece& piece : file.vPieces)
    for (const Outline& outline : piece) outline.path.VisitSegments(draw);
  // Strokes the up to 15 segments that the last full batch left over.
  context.Stroke();
  return JOV_ImageBmp::WriteMonochromeMemory(context.CreateImage());
}

}  // namespace

JOV_Rect<double> JOV_FileBrotherFcm::GetBounds() const {
  JOV_Rect<double> box;
  for (const Piece& piece : vPieces) box = Unite(box, ::GetBounds(piece));
  return box;
}

bool JOV_FileBrotherFcm::IsTurned(Point page, std::optional<bool> arrowAtLeft) {
  // The arrow counts only if the side that would lie across the mat is short enough. A page of 24
  // by 12 with the arrow at its left is turned; one of 12 by 24 isn't, as its 24 inches would lie
  // across.
  if (arrowAtLeft && (*arrowAtLeft ? page.y : page.x) <= kShortPageInches) return *arrowAtLeft;
  // The mat's width is about 11.68 inches, so a page of 12 by 8 without an arrow is turned, while
  // a square one never is here.
  return page.x > page.y && page.x * kDocumentUnitsPerInch > kMatWidth / kScale;
}

JOV_Rect<double> JOV_FileBrotherFcm::GetRoom(Point page, bool arrowAtLeft) {
  const bool isLong = std::max(page.x, page.y) > kShortPageInches || page.x != page.y;
  // In whole millimetres, as the user is told it.
  const double across = kMatWidth / 100 / 25.4,
               along = (isLong ? kLongMat : kShortMat) / 100 / 25.4;
  if (!IsTurned(page, arrowAtLeft)) return {0, 0, across, along};
  // Turning puts the page's bottom edge at the machine's zero, so the room is measured upwards
  // from page.y.
  return {0, std::max(page.y - across, 0.0), along, page.y};
}

bool JOV_FileBrotherFcm::LayOnMat(Point page, const JOV_Rect<double>& design, bool isTurned) {
  const double reach = isTurned ? design.right : design.bottom;
  // Square pages of up to 12.5 inches get the short mat. Others of that size, such as 8.5 by 11,
  // get the long one only if the design reaches further than 298.8 mm along the feed.
  bLongMat = std::max(page.x, page.y) > kShortPageInches ||
             (page.x != page.y && reach > kShortMat / kScale);
  JOV_Rect<double> laid = design;
  if (isTurned) {
    // The page's left edge is the one that goes in first.
    const double across = std::min(page.y * kDocumentUnitsPerInch, kMatWidth / kScale);
    // A point (x, y) goes to (edge - y, x). If the design hangs below the page or the mat, the
    // edge moves down with it, so that nothing of it lands left of zero.
    const double edge = std::max(across, design.bottom);
    for (Piece& piece : vPieces)
      for (Outline& outline : piece)
        outline.path.TransformAndBake(Matrix3x3::Affine(0, 1, -1, 0, edge, 0));
    laid = {edge - design.bottom, design.left, edge - design.top, design.right};
  }
  return IsOnMat(laid);
}

bool JOV_FileBrotherFcm::IsOnMat(const JOV_Rect<double>& box) const {
  constexpr double kSlack = 0.5;
  return box.right < kMatWidth / kScale + kSlack &&
         box.bottom < (bLongMat ? kLongMat : kShortMat) / kScale + kSlack;
}

std::string JOV_FileBrotherFcm::Write() const {
  JOV_BitStream preview;
  std::string shortName = sName.CreateValidUtf8Copy();
  // Shorter names are filled up with zero bytes, as the field has a fixed length.
  shortName.resize(8);
  preview.WriteBytes(shortName);
  // The length is written as one byte, so at most 255 characters fit.
  const std::wstring name = sName.ToWString().substr(0, UINT8_MAX);
  preview.WriteUInt8(uint8_t(name.size()));
  for (const wchar_t character : name) preview.WriteUInt16(uint16_t(character));
  // The length is given because the bytes contain zeros, at which a plain literal would end. The
  // last two are the mark 0x0303 that the importer looks for.
  preview.WriteBytes({"\x01\x20\x00\x01\x20\x00\x03\x03", 8});
  WriteWithSize(preview, DrawPreview(*this));
  preview.WriteBytes("1WEB");
  preview.WriteUInt32(200);

  JOV_BitStream file, pieces;
  file.WriteBytes("#FCM0100\x01\x84\xd7\x17");
  WriteWithSize(file, preview.GetData());
  WriteNumbers(file, {16, 0, kMatWidth, bLongMat ? kLongMat : kShortMat, 700, vPieces.size(), 0});
  for (size_t i = 0; i < vPieces.size(); ++i) {
    // The table holds where each piece ends, counted from the first: pieces of 100 and 60 bytes
    // give 100 and 160. They gather in a stream of their own, since the table comes before them.
    WritePiece(pieces, vPieces[i], i + 1);
    WriteNumbers(file, {pieces.GetSize()});
  }
  WriteNumbers(file, {vPieces.size()});
  for (size_t i = 0; i < vPieces.size(); ++i) file.WriteUInt16(uint16_t(i));
  file.AppendStream(pieces);
  return file.GetData();
}

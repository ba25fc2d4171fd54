/*
 * Helpers that turn decoded outlines, pixels and texts into objects, pictures and strings. They
 * stand by themselves, except for closing a path that overlaps itself: CloseWhereRepeated samples
 * it from both ends with WalkAlong, compares the samples to find where the repetition begins, and
 * has CloseBefore cut the path there.
 */
#include "formats/other/plain_shapes.h"

#include <optional>

#include "document/pictures/picture.h"
#include "foundation/binary/record_reader.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "imaging/image.h"

namespace {

using Point = JOV_Point<double>;

/// Points along a line, as far as a length.
std::vector<Point> WalkAlong(const std::vector<Point>& line, double length, double step) {
  // The point at index i lies i * step along the line, which callers use to turn an index back
  // into a length. The distance carries over at corners: sides of 3 and 3 with a step of 2 give
  // points at 0, 2, 4 and 6.
  std::vector<Point> steps;
  double next = 0, walked = 0;
  for (size_t i = 1; i < line.size() && next <= length; ++i) {
    const double side = GetPointDistance(line[i - 1], line[i]);
    for (; side > 0 && next <= std::min(length, walked + side); next += step)
      steps.push_back(Interpolate(line[i - 1], line[i], (next - walked) / side));
    walked += side;
  }
  return steps;
}

/// Leads a path back to its start from where its end has that length left.
void CloseBefore(JOV_VektPath& path, double length) {
  const Point start = path.GetNodes()[0].Position();
  size_t last = 0;
  std::optional<JOV_BezierCurve> end;
  // Counts down the length to keep, and the rest of the segments return at once. With three sides
  // of 10 and 5 to drop, 25 goes to 15, 5 and -5, so the third side is the last one.
  path.VisitSegments([&, left = path.GetLength() - length](const auto& segment) mutable {
    if (left <= 0) return;
    last = segment.startIndex;
    // Forgets an earlier curve, so that a last segment that is straight is not replaced by it.
    end.reset();
    if (segment.IsCurve()) end = segment.GetCurve();
    left -= end ? end->ComputeLength()
                : GetPointDistance(segment.start->Position(), segment.end->Position());
  });
  // The nodes after the start of the last segment go. A straight one is replaced by the side that
  // closing adds; of a curve, the part up to its nearest point to the start is put back, with its
  // end moved onto the start.
  path.EditNodes().resize(last + 1);
  if (end) {
    const JOV_BezierCurve way = end->Split(end->GetNearestPoint(start).t).first;
    path.CurveTo(way.control1.x, way.control1.y, way.control2.x, way.control2.y, start.x, start.y);
  }
  path.Close();
}

}  // namespace

JOV_VektObject* PaintAsCut(ObjectBuilder& builder, const ImportPaint& stroke) {
  ObjectBuilder::Outline outline = builder.TakeOutline();
  for (JOV_VektPath& path : outline)
    if (!path.IsClosed()) path.CloseIfEndsMeet();
  // The outline was taken out of the builder, so it has to go back before Paint can make a shape
  // of it.
  builder.SetOutline(std::move(outline));
  return builder.Paint(stroke);
}

void CloseWhereRepeated(JOV_VektPath& path) {
  constexpr double kMillimeter = kDocumentUnitsPerInch / 25.4;
  constexpr double kLongest = 20 * kMillimeter, kMostOfPath = 1.0 / 3;
  constexpr double kApart = 0.2 * kMillimeter;  // as stitches are that go the same way again
  constexpr double kStep = kApart / 2;
  const double longest = std::min(kLongest, path.GetLength() * kMostOfPath);
  // Leaves paths alone that are closed or shorter than 2.4 mm, a third of which is less than four
  // times the tolerance.
  if (path.IsClosed() || longest < 4 * kApart) return;
  std::vector<Point> line = path.BuildFlattenedNodes(kApart);
  const std::vector<Point> beginning = WalkAlong(line, longest, kStep);
  std::ranges::reverse(line);
  // Walks a little further than along the beginning, so that the point of parting can still be
  // found when the repetition has its greatest length.
  const std::vector<Point> end = WalkAlong(line, longest + 2 * kApart, kStep);
  // The first point, going back from the end, that is no longer near any point of the beginning.
  // If there is none, the path is left as it is.
  const auto other = std::ranges::find_if(end, [&beginning](Point point) {
    return std::ranges::none_of(
        beginning, [point](Point old) { return GetPointDistance(point, old) < kApart; });
  });
  if (other == end.end()) return;
  // What lies there has to begin at the start: a "6" ends on the middle of its own stem.
  const auto first = other - std::min<ptrdiff_t>(other - end.begin(), 5 * kApart / kStep);
  const auto getDistance = [&](Point point) { return GetPointDistance(point, beginning[0]); };
  // Looks for the start only in the last millimetre or so before the parting. If the end lies
  // apart from the beginning to start with, this range is empty and the result is the parting
  // itself, so nothing is closed.
  const auto start = std::ranges::min_element(first, other, {}, getDistance);
  if (start != other && getDistance(*start) < kApart)
    CloseBefore(path, double(start - end.begin()) * kStep + kApart);
}

void FillIfClosed(JOV_VektObject& shape) {
  if (std::ranges::all_of(shape.GetOwnPaths().GetPaths(), &JOV_VektPath::IsClosed))
    shape.SetFillType(FillType::kColor);
}

// Keeping proportions is switched off for the one call and put back even if the size is refused.
bool StretchTo(JOV_VektObject& object, JOV_Point<double> inches) {
  const bool keepsProportions = object.GetKeepAspectRatio();
  object.SetKeepAspectRatio(false);
  const bool isDone = object.SetSize(inches.x, inches.y);
  object.SetKeepAspectRatio(keepsProportions);
  return isDone;
}

JOV_VektPicture::Ptr ReadBlueGreenRed(RecordReader& reader, uint32_t width, uint32_t height,
                                      uint32_t bitsPerPixel, uint32_t rowAlignment) {
  const uint64_t step = bitsPerPixel / 8;
  // Rounds up to the alignment: 5 pixels of 3 bytes take 15, which become 16 with an alignment of
  // 4. The step has 64 bits, so the product with a large width doesn't overflow.
  const uint64_t row = (step * width + rowAlignment - 1) / rowAlignment * rowAlignment;
  // Divides instead of multiplying, as row * height could overflow and then seem to fit. A height
  // of zero must not get to the division.
  if (height > 0 && row > reader.GetRemaining() / height) reader.Fail();
  const std::string_view rows = reader.Bytes(row * height);
  JOV_Image image;
  if (!reader.IsGood() || (step != 3 && step != 4) || !image.Create(width, height, 24))
    return nullptr;
  for (uint32_t y = 0; y < height; ++y)
    for (uint32_t x = 0; x < width; ++x) {
      const char* pixel = &rows[y * row + x * step];
      // Blue, green, red becomes red, green, blue; a fourth byte is left out.
      std::reverse_copy(pixel, pixel + 3, image.GetPixelPtr(x, y));
    }
  return JOV_VektPicture::FromImage(std::move(image));
}

void PlacePicture(ObjectBuilder& builder, JOV_VektPicture::Ptr picture, JOV_Point<double> corner,
                  JOV_Point<double> opposite) {
  const JOV_Point<double> size = opposite - corner;
  // Takes (0, 0) to the first corner and (1, 1) to the opposite one. A corner further right or
  // down than its opposite gives a negative size, which mirrors the picture. The matrix is reset
  // afterwards so that later shapes aren't affected.
  builder.SetMatrix(Matrix3x3::Affine(size.x, 0, 0, size.y, corner.x, corner.y));
  if (!builder.Picture(std::move(picture))) builder.NoteGap(kGapPictures);
  builder.SetMatrix({});
}

JOV_String DecodeOldText(std::string_view bytes) {
  bytes = bytes.substr(0, bytes.find('\0'));
  const JOV_String text(bytes);
  // If making the text valid changes nothing, it was UTF-8 already, as plain ASCII is too.
  if (text.CreateValidUtf8Copy() == bytes) return text;
  std::wstring wide;
  // Each byte becomes the character of the same number, so 0xE9 is "é". Without the step through
  // uint8_t it would be negative where char is signed.
  for (const char byte : bytes) wide += wchar_t(uint8_t(byte));
  return wide.c_str();
}

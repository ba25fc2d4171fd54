/*
 * Turns paths and basic shapes into calls on an ObjectBuilder. FindSvgOutline picks a drawing
 * function by the element's name; that function reads the attributes and draws. The path reader
 * carries the current point, the start of the subpath and the mirrored control point from one
 * command to the next, so commands have to be handled in their order. Data that can't be used is
 * noted as a gap, and what was drawn before it stays.
 */
#include "formats/svg/svg_path_data.h"

#include <numbers>

#include "formats/object_builder.h"
#include "formats/svg/svg_document.h"
#include "formats/svg/svg_values.h"
#include "geometry/plane.h"

namespace {

using Point = JOV_Point<double>;
using enum SvgMeasure::Axis;
constexpr double kPi = std::numbers::pi;

// Finds the centre from the two ends: turned by the angle and divided by the radii, the ellipse
// becomes the unit circle, with `from` at the origin. From (0,0) to (1,1) with radii of 1, a small
// arc with sweep has its centre at (0,1) and runs from -90 to 0 degrees.
void DrawArc(ObjectBuilder& builder, Point from, Point radii, double degrees, bool bLarge,
             bool bSweep, Point to) {
  if (from == to) return;
  if (radii.x == 0 || radii.y == 0) return builder.LineTo(to);
  radii = {std::abs(radii.x), std::abs(radii.y)};
  const Point axis{std::cos(degrees * kPi / 180), std::sin(degrees * kPi / 180)};
  // The chord, where the ellipse is the unit circle. Radii that are too small grow to fit.
  Point chord{Dot(axis, to - from) / radii.x, Cross(axis, to - from) / radii.y};
  // A chord longer than the diameter of 2 fits no unit circle. With radii of 1 and a chord of 4
  // the growth is 2: the radii become 2 and the chord just fits.
  if (const double growth = Length(chord) / 2; growth > 1) {
    radii = radii * growth;
    chord = chord * (1 / growth);
  }
  // The centre's distance from the chord's middle, as a multiple of the chord's length. For a
  // chord of 2 it is zero, and rounding could make the root's argument negative without the max.
  const double aside = std::sqrt(std::max(1 / Dot(chord, chord) - 0.25, 0.0));
  const Point center = chord * 0.5 + Point{-chord.y, chord.x} * (bLarge == bSweep ? -aside : aside);
  const double start = std::atan2(-center.y, -center.x);
  double sweep = std::atan2(chord.y - center.y, chord.x - center.x) - start;
  if (bSweep ? sweep < 0 : sweep > 0) sweep += bSweep ? 2 * kPi : -2 * kPi;
  // Radii beyond all measure leave nothing but rounding errors of the arc.
  if (!(std::abs(sweep) > 1e-7)) return builder.LineTo(to);
  const Point a = axis * radii.x, b = Point{-axis.y, axis.x} * radii.y;
  builder.Arc(from + a * center.x + b * center.y, a, b, start, sweep);
}

/// A flag is one character: the next number may follow without a gap.
bool TakeFlag(std::string_view& data, double& value) {
  SkipSvgSeparators(data);
  if (!data.starts_with('0') && !data.starts_with('1')) return TakeSvgNumber(data, value);
  value = data[0] - '0';
  data.remove_prefix(1);
  // But some write it with decimals.
  const size_t end = data.starts_with('.') ? data.find_first_not_of('0', 1) : data.npos;
  // Drops the ".00" of "0.00 1", but leaves the ".5" of "1.5", which is the next number.
  if (end != data.npos && (data[end] == ',' || kSvgBlanks.find(data[end]) != kSvgBlanks.npos))
    data.remove_prefix(end);
  return true;
}

void DrawPath(const SvgElement& element, const SvgMeasure&, ObjectBuilder& builder) {
  const std::string_view data = element.FindAttribute("d");
  // Some write a whole ellipse with a last line to its middle, which they don't show themselves.
  const bool isEllipse = element.FindAttribute("sodipodi:type") == "arc" &&
                         element.FindAttribute("sodipodi:start").empty();
  // The "L" after the last "A" starts that line. Without an "A" the search begins at npos and
  // finds nothing, so the data is drawn whole.
  const size_t line = isEllipse ? data.find('L', data.rfind('A')) : data.npos;
  DrawSvgPathData(data.substr(0, line), builder);
  if (line != data.npos) builder.ClosePath();
}

void DrawPolyline(const SvgElement& element, const SvgMeasure&, ObjectBuilder& builder) {
  std::string_view points = element.FindAttribute("points");
  for (Point point; TakeSvgNumber(points, point.x); builder.LineTo(point)) {
    if (TakeSvgNumber(points, point.y)) continue;
    builder.NoteGap(kGapParts);
    break;
  }
  if (!points.empty()) builder.NoteGap(kGapParts);
  if (element.name == "polygon") builder.ClosePath();
}

Point GetPoint(const SvgElement& element, const SvgMeasure& measure, const char* x, const char* y,
               double fallback = 0) {
  return {measure.ToUnits(element.FindAttribute(x), kAcross, {fallback}),
          measure.ToUnits(element.FindAttribute(y), kDown, {fallback})};
}

/// One that is missing is as large as the other.
Point GetRadii(const SvgElement& element, const SvgMeasure& measure) {
  // A missing radius has to differ from one given as 0, so -1 stands for it. If both are missing,
  // both stay -1: a rect then gets sharp corners, and an ellipse isn't drawn.
  const Point radii = GetPoint(element, measure, "rx", "ry", -1);
  return {radii.x < 0 ? radii.y : radii.x, radii.y < 0 ? radii.x : radii.y};
}

void DrawLine(const SvgElement& element, const SvgMeasure& measure, ObjectBuilder& builder) {
  builder.MoveTo(GetPoint(element, measure, "x1", "y1"));
  builder.LineTo(GetPoint(element, measure, "x2", "y2"));
}

void DrawRect(const SvgElement& element, const SvgMeasure& measure, ObjectBuilder& builder) {
  const Point at = GetPoint(element, measure, "x", "y");
  const Point size = GetPoint(element, measure, "width", "height");
  const JOV_Rect<double> box{at.x, at.y, at.x + size.x, at.y + size.y};
  if (box.IsEmpty()) return;
  const Point radii = GetRadii(element, measure);
  // At most half a side, so that the corners can't overlap: an rx of 8 on a width of 10 becomes 5.
  const double rx = std::min(radii.x, size.x / 2), ry = std::min(radii.y, size.y / 2);
  if (!(rx > 0 && ry > 0)) return builder.AddRect(box);
  const Point centers[] = {{box.right - rx, box.top + ry},
                           {box.right - rx, box.bottom - ry},
                           {box.left + rx, box.bottom - ry},
                           {box.left + rx, box.top + ry}};
  builder.MoveTo({box.left + rx, box.top});
  // Quarter turns from the top right corner on, the first from -90 to 0 degrees. The straight
  // sides get no LineTo: each runs from where the outline stands to the start of the next arc.
  for (int i = 0; i < 4; ++i) builder.Arc(centers[i], {rx, 0}, {0, ry}, (i - 1) * kPi / 2, kPi / 2);
  builder.ClosePath();
}

void DrawEllipse(const SvgElement& element, const SvgMeasure& measure, ObjectBuilder& builder) {
  const double radius = measure.ToUnits(element.FindAttribute("r"), kOther);
  const Point radii = element.name == "circle" ? Point{radius, radius} : GetRadii(element, measure);
  // Turned by a half, as dashes begin on the right.
  if (radii.x > 0 && radii.y > 0)
    builder.AddEllipse(GetPoint(element, measure, "cx", "cy"), -radii.x, -radii.y);
}

}  // namespace

void DrawSvgPathData(std::string_view data, ObjectBuilder& builder) {
  constexpr std::string_view kCommands = "zhvmltqsca";
  constexpr int kCounts[] = {0, 1, 1, 2, 2, 2, 4, 4, 6, 7};
  Point current, start, reflection;
  char letter = 0, previous = 0;
  for (SkipSvgSeparators(data); !data.empty() && !builder.IsStopped(); SkipSvgSeparators(data)) {
    // Further numbers repeat the command.
    const bool isNew = data[0] >= 'A';
    if (isNew) {
      letter = data[0];
      data.remove_prefix(1);
    }
    // Lower case for the search; `letter` keeps its case, which tells relative from absolute.
    // Before the first letter it is 0, which gives a blank here, so data that begins with a number
    // ends as a gap.
    const char command = char(letter | 0x20);
    const size_t index = kCommands.find(command);
    if (index == kCommands.npos) return builder.NoteGap(kGapParts);
    double v[7] = {};
    int count = 0;
    while (
        count < kCounts[index] &&
        (command == 'a' && (count == 3 || count == 4) ? TakeFlag : TakeSvgNumber)(data, v[count]))
      ++count;
    // Numbers that make no whole set are dropped, up to the next command.
    if (count < kCounts[index] || (count == 0 && !isNew)) {
      // Skipping to a letter also keeps a number after "z" from holding up the loop forever, as
      // that command takes none. A letter that lacks its numbers and is followed at once by
      // another is passed over without a gap.
      const auto next = std::ranges::find_if(data, [](char c) { return c >= 'A'; });
      if (count > 0 || next != data.begin()) builder.NoteGap(kGapParts);
      data = {next, data.end()};
      continue;
    }
    if (!previous && command != 'm') builder.MoveTo(current);

    // Small letters count from the current point, capitals from zero: at (10,20), "h5" ends at
    // (15,20) and "H5" at (5,20).
    const Point origin = letter == command ? current : Point();
    const auto at = [&](int i) { return origin + Point{v[i], v[i + 1]}; };
    Point end = command == 'z'   ? start
                : command == 'h' ? Point{origin.x + v[0], current.y}
                : command == 'v' ? Point{current.x, origin.y + v[0]}
                                 : at(kCounts[index] - 2);
    Point control = current;
    switch (command) {
      case 'z':
        builder.ClosePath();
        break;
      case 'm':
        builder.MoveTo(start = end);
        // Further pairs are lines: "m1 1 2 0" moves to (1,1) and draws to (3,1).
        letter = letter == 'm' ? 'l' : 'L';
        break;
      case 'c':
        builder.CurveTo(at(0), control = at(2), end);
        break;
      case 's':
        builder.CurveTo(previous == 'c' || previous == 's' ? reflection : current, control = at(0),
                        end);
        break;
      case 'q':
        builder.QuadTo(control = at(0), end);
        break;
      case 't':
        builder.QuadTo(control = previous == 'q' || previous == 't' ? reflection : current, end);
        break;
      case 'a':
        DrawArc(builder, current, {v[0], v[1]}, v[2], v[3] != 0, v[4] != 0, end);
        break;
      default:
        builder.LineTo(end);
    }
    // The control point mirrored at the end, for an "s" or "t" that follows: (8,4) with the end at
    // (10,0) gives (12,-4). After other kinds of command, `previous` keeps it from being used.
    reflection = end * 2 - control;
    current = end;
    previous = command;
  }
}

SvgOutline FindSvgOutline(std::string_view name) {
  constexpr std::pair<std::string_view, SvgOutline> kOutlines[] = {
      {"path", DrawPath},       {"rect", DrawRect},        {"circle", DrawEllipse},
      {"ellipse", DrawEllipse}, {"polygon", DrawPolyline}, {"polyline", DrawPolyline},
      {"line", DrawLine}};
  for (const auto& [element, draw] : kOutlines)
    if (element == name) return draw;
  return nullptr;
}

// Where the marks of a style lie on a sheet, and what each looks like.

#include "cutting/printcut/reg_marks.h"
#include "geometry/units.h"

namespace {

using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;
using Row = MarkStyleRow;
using enum MarkShape;

// Sizes and segment steps are set in millimetres, offsets and areas in inches, and the marks are
// drawn in document units.
constexpr double kMillimetre = kDocumentUnitsPerInch / 25.4;
/// Between a corner and the arms that point at it.
constexpr double kGap = 6;
/// By which a cross overshoots.
constexpr double kOvershoot = 10;
constexpr int kMostSegments = 1000;

/// From a corner into the rectangle.
Point GetInwards(int corner) { return {corner & 1 ? -1.0 : 1.0, corner & 2 ? -1.0 : 1.0}; }

// The order is that of MarkCorner, in which bit 0 means right and bit 1 means bottom.
MarkPoints GetCorners(const Rect& r) {
  return {{{r.left, r.top}, {r.right, r.top}, {r.left, r.bottom}, {r.right, r.bottom}}};
}

std::vector<Point> GetBox(Point a, Point b) { return {a, {b.x, a.y}, b, {a.x, b.y}}; }

Rect GetCircle(Point centre, double diameter) {
  return Rect{0, 0, diameter, diameter}.Moved(centre.x - diameter / 2, centre.y - diameter / 2);
}

// A shape is described as it stands in the top left corner. `inwards` mirrors it into the other
// corners, and negative distances lead out of the area.
PrintedMark MakeMark(MarkShape shape, Point corner, Point inwards, double size, bool landscape) {
  const auto at = [&](double x, double y) { return corner + Point{inwards.x * x, inwards.y * y}; };
  PrintedMark mark;
  switch (shape) {
    case kNone:
      break;
    case kL:
      mark.lines = {{at(size, 0), corner, at(0, size)}};
      break;
    case kCross:
      mark.lines = {{at(size, 0), at(-kOvershoot, 0)}, {at(0, -kOvershoot), at(0, size)}};
      break;
    // The path skips the side at x = size, so this bracket is open sideways; kBracketUpright skips
    // the one at y = size.
    case kBracketAcross:
      mark.lines = {{at(size, 0), corner, at(0, size), at(size, size)}};
      break;
    case kBracketUpright:
      mark.lines = {{at(0, size), corner, at(size, 0), at(size, size)}};
      break;
    case kCrossHair:
      // The outward arms must be assigned before the fallthrough appends the inward ones. At size
      // 100 they are 30 long, the inward ones 50, and all start 6 from the corner.
      mark.lines = {{at(-kGap, 0), at(-kGap - 0.3 * size, 0)},
                    {at(0, -kGap), at(0, -kGap - 0.3 * size)}};
      [[fallthrough]];
    case kGappedL:
      mark.lines.push_back({at(kGap, 0), at(kGap + size / 2, 0)});
      mark.lines.push_back({at(0, kGap), at(0, kGap + size / 2)});
      mark.areas = {GetBox(at(-0.5, -0.5), at(0.5, 0.5))};
      break;
    case kSmallSquare:
      size = 5 * kMillimetre;
      [[fallthrough]];
    case kSquare:
      mark.areas = {GetBox(corner, at(size, size))};
      break;
    case kCircleInside:
      mark.circles = {GetCircle(at(size / 2, size / 2), size)};
      break;
    case kDoubleCircle:
      // The extra circle lies 20 mm above the corner in landscape and 20 mm to its left in
      // portrait. The fallthrough then appends the one on the corner itself.
      mark.circles = {
          GetCircle(corner - (landscape ? Point{0, 20} : Point{20, 0}) * kMillimetre, size)};
      [[fallthrough]];
    case kCircle:
      mark.circles.push_back(GetCircle(corner, size));
      break;
  }
  return mark;
}

}  // namespace

// Does one layout for CreateMarks and writes the result straight into the JOV_VektRegMarks it was
// given. It keeps references to that object's settings and sheet, so both must be in place before
// it is built.
class MarkLayouter {
 public:
  explicit MarkLayouter(JOV_VektRegMarks& marks)
      : m_Marks(marks),
        m_Row(marks.GetStyleRow()),
        m_Settings(marks.m_Settings),
        m_Sheet(marks.m_Sheet),
        m_bCameraMat(marks.IsOnCameraMat()),
        m_fSize((m_bCameraMat ? 10 : m_Settings.size) * kMillimetre) {}

  // The area comes first, since corners, segments, arrow and bar are all placed from it. With
  // kNoDesign or kNoRoom nothing is drawn; the material is checked last, so its errors leave the
  // marks in place.
  JOV_VektRegMarks::LayoutError Run() {
    const std::optional<Rect> area = FindArea();
    if (!area) return JOV_VektRegMarks::kNoDesign;
    if (area->IsEmpty()) return JOV_VektRegMarks::kNoRoom;
    m_Marks.m_rcMarkArea = *area;
    m_Marks.m_Expected = GetCorners(*area);
    // The corners of a scanned sheet needn't form a rectangle, so marks are expected at the four
    // real ones. A camera mat keeps its fixed square.
    if (const auto& page = m_Sheet.page; IsScanned() && !m_bCameraMat)
      m_Marks.m_Expected = {page.topLeft, page.topRight, page.bottomLeft, page.bottomRight};
    // From here on the drawing works in document units, while m_rcMarkArea and m_Expected stay in
    // inches.
    m_Area = *area * kDocumentUnitsPerInch;

    if (m_Row.layoutRule == Row::kOne)
      AddOnlyMark();
    else
      AddCorners();
    if (!m_bCameraMat) AddSegments();
    if (m_Row.arrow && m_Settings.kind != MarkLayout::kTwoAutomatic) AddArrow();
    if (m_Row.bar) AddBar();
    return m_Row.layoutRule == Row::kEclips ? CheckMaterial(*area) : JOV_VektRegMarks::kNoError;
  }

 private:
  bool IsScanned() const { return m_Marks.IsScanned(); }
  bool IsAimedByHand() const {
    return m_Row.layoutRule == Row::kThreeByHand || m_Row.layoutRule == Row::kThreeUnnumbered ||
           m_Row.layoutRule == Row::kEclips;
  }
  MarkPlacement GetPlacement() const {
    return m_Row.layoutRule == Row::kEclips ? MarkPlacement::kAroundDesign : m_Settings.offsetType;
  }

  Rect GetPrintableArea() const {
    Paper paper = m_Sheet.paper;
    if (m_Row.usesWholePaper) paper.margins = {};
    return paper.GetPrintableArea(m_Sheet.mat, m_Sheet.landscape);
  }

  /// From the four sides of the design or of the sheet.
  Rect GetDistances() const {
    const MarkPlacement placement = GetPlacement();
    const bool around = placement == MarkPlacement::kAroundDesign;
    const bool ownOfPage = m_Sheet.page.mode == JOV_VektRegistrationArea::kRectangle;
    const double size = m_Settings.size / 25.4;
    const bool tovakMat = m_Row.distance == Row::kTovak && placement == MarkPlacement::kInMat;

    const double offset = tovakMat ? kLeadingEdgeOfMat : m_Settings.offset;
    // Here a Rect holds four distances and not a place. Those of the page replace the offset if it
    // has its own.
    Rect d = ownOfPage ? m_Sheet.page.rect : Rect{offset, offset, offset, offset};
    // The leading edge, top in landscape and left in portrait, gets the distance and the mark's
    // size; the other three get the size alone.
    if (tovakMat)
      return m_Sheet.landscape ? Rect{size, d.top + size, size, size}
                               : Rect{d.left + size, size, size, size};
    // With kOffsetAndSize the size is added unless the page brings its own distances; with the
    // other rules except kOffset, just around a design. An offset of 5 mm and a size of 15 mm then
    // put the corners 20 mm outside the design.
    const bool addsSize = m_Row.distance == Row::kOffsetAndSize
                              ? !ownOfPage
                              : m_Row.distance != Row::kOffset && around;
    if (addsSize) d = {d.left + size, d.top + size, d.right + size, d.bottom + size};
    return d;
  }

  std::optional<Rect> FindArea() const {
    if (m_bCameraMat) {
      // In portrait the square is measured from the lower end of the mat: on one 24 inches long,
      // top is 24 - 12.008 = 11.992.
      const double top = m_Sheet.landscape ? 0 : m_Sheet.mat.y - 305 / 25.4;
      return Rect{10 / 25.4, 10 / 25.4, 295 / 25.4, 295 / 25.4}.Moved(0, top);
    }
    if (IsScanned())
      return m_Sheet.page.rect.IsEmpty() ? m_Sheet.page.GetBounds() : m_Sheet.page.rect;
    const Rect d = GetDistances();
    // Around a design the distances go outwards, in a mat or on paper inwards. No value means that
    // there is no design; distances too large for the sheet show up in Run as an empty area.
    if (GetPlacement() == MarkPlacement::kAroundDesign) {
      if (!m_Sheet.design) return {};
      const Rect& r = *m_Sheet.design;
      return Rect{r.left - d.left, r.top - d.top, r.right + d.right, r.bottom + d.bottom};
    }
    const Rect r = GetPlacement() == MarkPlacement::kInMat
                       ? Rect{0, 0, m_Sheet.mat.x, m_Sheet.mat.y}
                       : GetPrintableArea();
    return Rect{r.left + d.left, r.top + d.top, r.right - d.right, r.bottom - d.bottom};
  }

  /// The style's corners without those that the layout leaves out, and with its numbers.
  Row::Corners ChooseCorners() const {
    const bool landscape = m_Sheet.landscape;
    Row::Corners corners = landscape ? m_Row.landscape : m_Row.portrait;
    // Keeps these corners of a landscape sheet, numbered in their order. In portrait the sheet is
    // turned to the left.
    const auto keep = [&](std::initializer_list<MarkCorner> kept, bool numbered) {
      constexpr MarkCorner kTurned[] = {kBottomLeftMark, kTopLeftMark, kBottomRightMark,
                                        kTopRightMark};
      // This clears all corners before the kept ones are copied back, so a second call could
      // choose only from what the first one left.
      const Row::Corners all = std::exchange(corners, {{kNone, kNone, kNone, kNone}});
      int number = 0;
      for (const MarkCorner asLandscape : kept) {
        // The shape is looked up at the turned corner, since `all` already holds the portrait row.
        // Keeping top left, top right and bottom right numbers a portrait sheet 1 at the bottom
        // left, 2 at the top left and 3 at the top right.
        const MarkCorner corner = landscape ? asLandscape : kTurned[asLandscape];
        corners.shapes[corner] = all.shapes[corner];
        corners.numbers[corner] = numbered ? ++number : 0;
      }
    };
    const MarkLayout kind = m_Settings.kind;
    const bool eclips = m_Row.layoutRule == Row::kEclips;
    const bool numbered = m_Row.layoutRule != Row::kThreeUnnumbered;
    // Scanned sheets keep all corners of the style here, except with kEclips, which follows the
    // chosen layout even then.
    if (IsAimedByHand() && (eclips || !IsScanned())) {
      if (kind == MarkLayout::kThreeTop)
        keep({kTopLeftMark, kTopRightMark, kBottomRightMark}, numbered);
      if (kind == MarkLayout::kThreeTopReversed)
        keep({kBottomRightMark, kTopRightMark, kTopLeftMark}, numbered);
      if (kind == MarkLayout::kThreeBottom)
        keep({kTopLeftMark, kBottomLeftMark, kBottomRightMark}, eclips);
      if (kind == MarkLayout::kTwo && eclips) keep({kTopLeftMark, kBottomRightMark}, true);
    } else if (m_Row.layoutRule == Row::kRoland && kind != MarkLayout::kFour) {
      keep({kTopLeftMark, kBottomLeftMark, kBottomRightMark}, false);
    } else if (m_Row.layoutRule == Row::kTwoOfFour && kind == MarkLayout::kTwoAutomatic) {
      // The argument is evaluated before keep clears the numbers, so it still tells whether the
      // style has any. If so, the two are renumbered 1 and 2.
      keep({kBottomRightMark, kBottomLeftMark}, corners.numbers[0] != 0);
    }
    return corners;
  }

  void AddCorners() {
    const Row::Corners corners = ChooseCorners();
    for (const MarkCorner corner :
         {kTopLeftMark, kTopRightMark, kBottomRightMark, kBottomLeftMark}) {
      if (corners.shapes[corner] == kNone) continue;
      // Taken from m_Expected and not from m_Area, so that on a scanned sheet each mark stands at
      // its own real corner.
      PrintedMark& mark =
          Add(MakeMark(corners.shapes[corner], m_Marks.m_Expected[corner] * kDocumentUnitsPerInch,
                       GetInwards(corner), m_fSize, m_Sheet.landscape));
      mark.corner = corner;
      mark.number = m_bCameraMat ? 0 : corners.numbers[corner];
    }
  }

  /// It opens to the top right in whichever corner it stands.
  void AddOnlyMark() {
    // This relies on the four one-mark layouts following each other in the order of MarkCorner.
    // Any other layout gives the top right corner.
    const int chosen = int(m_Settings.kind) - int(MarkLayout::kOneTopLeft);
    const auto corner = chosen >= 0 && chosen < 4 ? MarkCorner(chosen) : kTopRightMark;
    // The foot is where the arms meet. As they run right and up, it is moved left by the size at
    // the right edge and down by it at the top, which keeps the mark inside the area.
    const Point foot = {corner & 1 ? m_Area.right - m_fSize : m_Area.left,
                        corner & 2 ? m_Area.bottom : m_Area.top + m_fSize};
    Add(MakeMark(kL, foot, {1, -1}, m_fSize, m_Sheet.landscape)).corner = corner;
    // The single mark takes the first slot whichever corner it stands in; the other slots keep the
    // corners of the area.
    m_Marks.m_Expected[kTopLeftMark] = foot * (1 / kDocumentUnitsPerInch);
  }

  void AddSegments() {
    const bool landscape = m_Sheet.landscape;
    const double stepX = m_Settings.segmentStepX * kMillimetre;
    const double stepY = m_Settings.segmentStepY * kMillimetre;
    // Either setting switches on both directions.
    if (m_Row.segments == Row::kFromTopLeft && (m_Settings.segmentsX || m_Settings.segmentsY)) {
      AddSegmentsAlong(true, stepY, false);
      AddSegmentsAlong(false, stepX, false);
    } else if (m_Row.segments == Row::kFromFirstMark) {
      // Counting starts at the bottom right in landscape and at the top right in portrait. Y runs
      // along the sides in landscape and along top and bottom in portrait, X the other way.
      if (m_Settings.segmentsY) AddSegmentsAlong(landscape, stepY, true);
      if (m_Settings.segmentsX) AddSegmentsAlong(!landscape, stepX, landscape);
    } else if (m_Row.segments == Row::kEven || m_Row.segments == Row::kEvenCircles) {
      // A step of at least one unit also keeps the divisor below from being zero.
      if (!m_Settings.segmentsY || stepY < 1) return;
      const double span = landscape ? m_Area.Height() : m_Area.Width();
      // The step is shrunk until whole gaps fill the span: 1000 at a step of 300 needs ceil(3.33)
      // = 4 gaps of 250. Rounding down first keeps a fraction of a unit from adding a gap, so
      // 900.4 still gets three.
      const double even = span / std::max(std::ceil(std::floor(span) / std::floor(stepY)), 1.0);
      m_Marks.m_fSegmentSpacing = even / kMillimetre;
      AddSegmentsAlong(landscape, even, m_Sheet.fromFarEnd);
    }
  }

  /// Pairs of marks on the left and right edges, or on the top and bottom ones.
  void AddSegmentsAlong(bool sides, double step, bool fromFarEnd) {
    if (step < 1) return;
    const Point along = sides ? Point{0, 1} : Point{1, 0};
    const Point across = {along.y, along.x};
    const double span = sides ? m_Area.Height() : m_Area.Width();
    const double breadth = sides ? m_Area.Width() : m_Area.Height();
    // The loop counts in the field itself and goes on from its value, so it must be zero when a
    // layout starts.
    int& count = sides ? m_Marks.m_nSegments.y : m_Marks.m_nSegments.x;
    // The first pair lies on the corners where counting starts, and the half unit keeps rounding
    // from adding one at the far end. A span of 1000 with steps of 250 gives pairs at 0, 250, 500
    // and 750, so a count of 4.
    for (; count < kMostSegments && count * step < span - 0.5; ++count) {
      const double distance = fromFarEnd ? span - count * step : count * step;
      const Point first = Point{m_Area.left, m_Area.top} + along * distance;
      for (const bool second : {false, true}) {
        const Point at = second ? first + across * breadth : first;
        // Double circles go on the right edge when the pairs run down the sides, otherwise on the
        // top one. Plain marks are a stroke along the edge and one into the area.
        if (m_Row.segments == Row::kEvenCircles)
          Add(MakeMark(second == sides ? kDoubleCircle : kCircle, at, {1, 1}, m_fSize, sides));
        else
          Add({.lines = {{at - along * m_fSize, at + along * m_fSize},
                         {at, at + across * (second ? -m_fSize : m_fSize)}}});
      }
    }
  }

  /// It shows the edge that goes into the machine first.
  void AddArrow() {
    const double x = m_Area.right, top = m_Area.top, bottom = m_Area.bottom;
    if (m_Sheet.landscape)
      Add({.areas = {{{x - 30, bottom + 30}, {x - 20, bottom + 50}, {x - 40, bottom + 50}}}});
    else
      Add({.areas = {{{x + 30, top + 30}, {x + 50, top + 20}, {x + 50, top + 40}}}});
    // Add has just put the arrow at the end, so back() is the arrow.
    m_Marks.m_vMarks.back().grey = true;
  }

  void AddBar() {
    // The bar is 3 mm thick, lies between 3.5 and 6.5 mm inside the bottom or right edge, and
    // stops 10 mm short of both ends.
    const double inset = 10 * kMillimetre, near = 3.5 * kMillimetre, far = 6.5 * kMillimetre;
    const Rect& r = m_Area;
    Add({.areas = {
             m_Sheet.landscape
                 ? GetBox({r.left + inset, r.bottom - far}, {r.right - inset, r.bottom - near})
                 : GetBox({r.right - far, r.top + inset}, {r.right - near, r.bottom - inset})}});
  }

  JOV_VektRegMarks::LayoutError CheckMaterial(const Rect& marks) const {
    // The corners of a scanned sheet lie on the edge, or a rounding of millimetres beyond it.
    constexpr double kSlack = 0.002;
    const Rect area = {marks.left + kSlack, marks.top + kSlack, marks.right - kSlack,
                       marks.bottom - kSlack};
    // In portrait the material lies at the lower end of the mat: 11 inches of it on a 24 inch mat
    // begin at 13. The first side that fails is the one reported.
    const double top = m_Sheet.landscape ? 0 : m_Sheet.mat.y - m_Sheet.material.y;
    if (area.bottom > top + m_Sheet.material.y) return JOV_VektRegMarks::kOffBottom;
    if (area.right > m_Sheet.material.x) return JOV_VektRegMarks::kOffRight;
    if (area.top < top) return JOV_VektRegMarks::kOffTop;
    return area.left < 0 ? JOV_VektRegMarks::kOffLeft : JOV_VektRegMarks::kNoError;
  }

  // Use the returned reference before the next mark is added, as growing the list may move the
  // marks.
  PrintedMark& Add(PrintedMark mark) { return m_Marks.m_vMarks.emplace_back(std::move(mark)); }

  JOV_VektRegMarks& m_Marks;
  const Row& m_Row;
  const RegMarkSettings& m_Settings;
  const MarkSheet& m_Sheet;
  // Must stay declared before m_fSize, whose initializer reads it.
  const bool m_bCameraMat;
  const double m_fSize;  // document units, as is the area
  Rect m_Area;
};

// False doesn't mean that there are no marks: those that overrun the material are still laid out,
// and m_nLayoutError names the side.
bool JOV_VektRegMarks::CreateMarks(const MarkSheet& sheet) {
  DeleteMarks();
  m_Sheet = sheet;
  m_nLayoutError = MarkLayouter(*this).Run();
  return m_nLayoutError == kNoError;
}

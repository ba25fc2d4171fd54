/*
 * Paints a cutting mat in view pixels, from its body up to the marker at the machine's origin.
 * DrawMat runs a short-lived MatPainter between Save and Restore, so the caller gets its context
 * settings back. The constructor converts the mat's inches to pixels once, and the drawing steps
 * share those rectangles as well as the context's path and colours. Draw goes from back to front,
 * so a later step covers an earlier one. Grid lines and ticks are limited to the stretch in sight,
 * which keeps their number small at a high zoom.
 */
#include "workspace/canvas/mat_drawing.h"

#include <string>
#include <vector>

#include "geometry/plane.h"
#include "graphics/gfx_context2d.h"

namespace {

using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;
using Style = JOV_VektMatStyle;

constexpr double kBand = 12;         // of the rim, for the ticks, at a zoom of 1
constexpr double kNearestLines = 3;  // pixels; closer ones would be a grey area
constexpr double kSmallestText = 5;  // pixels

class MatPainter {
 public:
  // An origin past the middle counts as right or bottom: on a mat 12 inches wide, x = 12 is right
  // and x = 0 is left.
  MatPainter(JOV_GfxContext2d& context, const Viewport& view, const MatPicture& mat)
      : m_Context(context),
        m_View(view),
        m_Mat(mat),
        m_Colors(mat.style.colors),
        m_fZoom(view.fZoom),
        m_Area(view.ToView(Rect(0, 0, mat.size.x, mat.size.y))),
        m_Body(Grown(m_Area, kMatRim * m_fZoom)),
        m_Seen(view.NearSight(m_Area)),
        m_bAtRight(mat.origin.x > mat.size.x / 2),
        m_bAtBottom(mat.origin.y > mat.size.y / 2) {}

  void Draw() {
    m_Context.SetLineWidth(1);
    DrawMatBody();
    DrawBrandText();
    DrawMatGrid();
    if (m_Mat.bCakeCircles) DrawCakeCircles();
    DrawCutArea();
    DrawEdgeTicks();
    DrawEdgeNumbers();
    DrawFeedArrows();
    DrawOriginMarker();
    if (m_Mat.style.bShowsMaterial) DrawMaterialArea();
  }

 private:
  void AddVertical(double x, double top, double bottom) {
    m_Context.MoveTo(OnPixel(x), top);
    m_Context.LineTo(OnPixel(x), bottom);
  }
  void AddHorizontal(double y, double left, double right) {
    m_Context.MoveTo(left, OnPixel(y));
    m_Context.LineTo(right, OnPixel(y));
  }
  void AddFrame(const Rect& pixels) {
    const Rect near = m_View.NearSight(pixels);
    m_Context.AddRect(
        {OnPixel(near.left), OnPixel(near.top), OnPixel(near.right), OnPixel(near.bottom)});
  }
  void Stroke(uint32_t color, double alpha = 1) {
    m_Context.SetColorAlpha(color, alpha);
    m_Context.Stroke();
  }
  /// False, adding nothing, for one that is out of sight.
  bool AddPolygon(const std::vector<Point>& corners) {
    // There must be at least one corner, as minmax has no answer for an empty range. It yields
    // whole points, of which just the compared coordinate is used.
    const auto [left, right] = std::ranges::minmax(corners, {}, &Point::x);
    const auto [top, bottom] = std::ranges::minmax(corners, {}, &Point::y);
    if (!m_View.Shows({left.x, top.y, right.x, bottom.y})) return false;
    // Starting at the last corner lets the loop treat the first one like the others.
    m_Context.MoveTo(corners.back().x, corners.back().y);
    for (const Point corner : corners) m_Context.LineTo(corner.x, corner.y);
    m_Context.ClosePath();
    return true;
  }
  void DrawText(const std::string& text, const Rect& rect, int alignment) {
    if (m_View.Shows(rect)) m_Context.DrawText(text, rect, alignment);
  }

  void DrawMatBody() {
    const Rect body = m_View.NearSight(m_Body);
    // Below a zoom of 2/3 the corners shrink, above it they keep their size in pixels: a radius of
    // 10 becomes 6 at a zoom of 0.4.
    const double radius = m_Mat.style.fRadius * std::min(m_fZoom * 1.5, 1.0);
    // This translucent shape is one pixel larger and has to come first; the body then covers all
    // but its edge.
    m_Context.AddRoundRect(Grown(body, 1), radius + 1);
    m_Context.SetColorAlpha(0, 0.35);
    m_Context.Fill();
    m_Context.FillRoundRect(body, m_Colors.body, radius);
    m_Context.FillRect(m_Seen, m_Colors.inner);
  }

  void DrawBrandText() {
    const double size = 18 * m_fZoom;
    // At 18 pixels for a zoom of 1, the text drops out below a zoom of about 0.28.
    if (m_Mat.style.sBrand.empty() || size < kSmallestText) return;
    m_Context.SetFont({"", size});
    m_Context.SetColor(m_Colors.brandText);
    const double inset = (m_Mat.style.fRadius / 3 + 6) * m_fZoom, width = 400 * m_fZoom;
    for (const double baseline : {m_Body.top + 21 * m_fZoom, m_Body.bottom - 8 * m_fZoom}) {
      const Rect line(0, baseline - size, width, baseline);
      DrawText(m_Mat.style.sBrand, line.Moved(m_Body.left + inset, 0), 0);
      // A body no wider than one text box gets the brand at the left alone.
      if (m_Body.Width() > width)
        DrawText(m_Mat.style.sBrand, line.Moved(m_Body.right - inset - width, 0), 2);
    }
  }

  /// All lines so far apart, but every `skip`th.
  void AddGridLines(double step, long skip) {
    // The index counts from the edge of the mat, not from the edge of the view, so the same lines
    // are skipped wherever the user scrolls.
    const auto isDrawn = [skip](long k) { return skip == 0 || k % skip != 0; };
    ForEachMark(m_Area.left, step, m_Seen.left, m_Seen.right, [&](long k, double x) {
      if (isDrawn(k)) AddVertical(x, m_Seen.top, m_Seen.bottom);
    });
    ForEachMark(m_Area.top, step, m_Seen.top, m_Seen.bottom, [&](long k, double y) {
      if (isDrawn(k)) AddHorizontal(y, m_Seen.left, m_Seen.right);
    });
  }

  /// The design has to stand out: dark lines are the fainter the closer they lie together.
  void StrokeGrid(uint32_t color, double distance, double alpha) {
    const double contrast =
        std::abs(JOV_Color(m_Colors.inner).GetLuminance() - JOV_Color(color).GetLuminance());
    Stroke(color, std::min(alpha, std::max(distance / 75, 0.1) / contrast));
  }

  void DrawMatGrid() {
    const double step = m_Mat.fGridSpacing * m_View.PixelsPerInch();
    // The negated test turns away NaN as well as 0. The frame around the area is then left out
    // along with the grid.
    if (!(step > 0) || m_Seen.IsEmpty()) return;
    const long parts = m_Mat.nGridSubdivisions;
    if (parts > 1 && step / double(parts) >= kNearestLines) {
      AddGridLines(step / double(parts), parts);
      StrokeGrid(m_Colors.minor, step / double(parts), 0.5);
    }
    if (step >= kNearestLines) AddGridLines(step, 0);
    AddFrame(m_Area);
    StrokeGrid(m_Colors.major, step, 0.6);
  }

  void DrawCakeCircles() {
    const Point centre = m_Area.Center();
    // The distance from the centre to the closest point of the view, 0 when the centre is in
    // sight. Adding the view's diagonal gives a bound that no visible point exceeds, so circles
    // beyond it need no drawing.
    const double nearest = std::hypot(centre.x - std::clamp(centre.x, 0.0, m_View.size.x),
                                      centre.y - std::clamp(centre.y, 0.0, m_View.size.y));
    const double farthest = nearest + std::hypot(m_View.size.x, m_View.size.y);
    // The cast comes before the halving, so both round down: 11.5 inches become 12 and then a
    // largest radius of 6, while 11 inches give 5.
    const long inches = std::max(long(std::min(m_Mat.size.x, m_Mat.size.y) + 0.95) / 2, 1L);
    ForEachMark(0, m_View.PixelsPerInch() / 2, nearest, farthest, [&](long halves, double radius) {
      // Radii run in half inches from 1 inch upwards; for a largest radius of 6 that is 2 to 12
      // halves. Even counts are whole inches and get the major colour, so the circles are stroked
      // one by one.
      if (halves < 2 || halves > 2 * inches) return;
      m_Context.AddCircle(centre.x, centre.y, radius);
      Stroke(halves % 2 ? m_Colors.minor : m_Colors.major, halves % 2 ? 0.7 : 1);
    });
  }

  void DrawCutArea() {
    constexpr double kDash[] = {2, 2};
    // Keeps the dashes from reaching the ticks and outlines that are drawn later.
    m_Context.Save();
    m_Context.SetDash(kDash, 2);
    AddFrame(m_View.ToView(m_Mat.cutArea));
    Stroke(m_Colors.major);
    m_Context.Restore();
  }

  /// Pixels from one number to the next: an inch or a centimetre.
  double GetUnitStep() const {
    return m_View.PixelsPerInch() / (m_Mat.nUnit == DocumentUnits::kInch ? 1 : 2.54);
  }

  void DrawEdgeTicks() {
    // Quarter inches, or else millimetres from a zoom of 2 and steps of 2 mm below it.
    const double step = GetUnitStep() / (m_Mat.nUnit == DocumentUnits::kInch ? 4
                                         : m_fZoom >= 2                      ? 10
                                                                             : 5);
    if (step < kNearestLines) return;
    const Rect inner = m_View.NearSight(Grown(m_Area, 2 * m_fZoom));
    const Rect outer = m_View.NearSight(Grown(m_Area, 8 * m_fZoom));
    ForEachMark(m_Area.left, step, m_Seen.left, m_Seen.right, [&](long, double x) {
      AddVertical(x, outer.top, inner.top);
      AddVertical(x, inner.bottom, outer.bottom);
    });
    ForEachMark(m_Area.top, step, m_Seen.top, m_Seen.bottom, [&](long, double y) {
      AddHorizontal(y, outer.left, inner.left);
      AddHorizontal(y, inner.right, outer.right);
    });
    Stroke(m_Colors.tick);
  }

  void DrawEdgeNumbers() {
    // On a mat that is seen whole they would be too small to read.
    const double size = std::max(10 * m_fZoom, std::min(8.0, 18 * m_fZoom));
    if (size < kSmallestText) return;
    m_Context.SetFont({"", size});
    m_Context.SetColor(m_Colors.number);
    const double step = GetUnitStep(), half = 1.5 * size;
    // Leaves room for 2.5 text sizes from one number to the next: size 8 with a step of 15 pixels
    // gives 20 / 15, so every 2nd is drawn. Rounding up a positive value gives at least 1, so the
    // remainder below is defined.
    const long every = long(std::ceil(2.5 * size / step));
    // Steps are centimetres here too, so the third one reads 30 in millimetres.
    const long factor = m_Mat.nUnit == DocumentUnits::kMillimeter ? 10 : 1;
    const Rect band = Grown(m_Area, kBand * m_fZoom);
    // The view is widened so that a number whose mark is just outside can still show the part that
    // reaches in.
    const Rect seen = Intersect(m_Area, Grown(Rect(0, 0, m_View.size.x, m_View.size.y), 5 * size));
    ForEachMark(m_Area.left, step, seen.left, seen.right, [&](long k, double x) {
      // Leaves out the zero and a number right at the far edge.
      if (k < 1 || k % every || x > m_Area.right - 1) return;
      for (const double baseline : {band.top, band.bottom + 0.75 * size})
        DrawText(std::to_string(k * factor), {x - half, baseline - size, x + half, baseline}, 1);
    });
    ForEachMark(m_Area.top, step, seen.top, seen.bottom, [&](long k, double y) {
      if (k < 1 || k % every) return;
      const Rect line(0, y - 0.63 * size, 2 * half, y + 0.37 * size);
      DrawText(std::to_string(k * factor), line.Moved(band.left - 2 * half, 0), 2);
      DrawText(std::to_string(k * factor), line.Moved(band.right, 0), 0);
    });
  }

  /// The outline is that of an arrow that points up, with its tip at (0, 0), at a zoom of 1.
  void DrawFeedArrow(std::vector<Point> outline, double shareOfEdge) {
    for (Point& corner : outline) {
      // The tip keeps 6 pixels, at a zoom of 1, from the edge of the body. For a sideways feed the
      // axes are swapped: with the origin at the left, the tip lands at left + 6 and the corner
      // (48, 16) at left + 22, 48 below the middle. The arrow thus points to the end where the
      // origin is.
      const Point at = (corner + Point(0, 6)) * m_fZoom;
      corner = m_Mat.bTurned ? Point(m_Body.left + m_Body.Width() * shareOfEdge + at.x,
                                     m_bAtBottom ? m_Body.bottom - at.y : m_Body.top + at.y)
                             : Point(m_bAtRight ? m_Body.right - at.y : m_Body.left + at.y,
                                     m_Body.top + m_Body.Height() * shareOfEdge + at.x);
    }
    m_Context.SetColor(m_Mat.style.arrowColor);
    if (AddPolygon(outline)) m_Context.Fill();
  }

  void DrawFeedArrows() {
    const Style::Arrow kind = m_Mat.style.nArrow;
    const double half = kind == Style::kTwoSmall ? 8 : 48;
    const std::vector<Point> triangle = {{0, 0}, {half, 16}, {-half, 16}};
    if (kind == Style::kTriangle) DrawFeedArrow(triangle, 0.5);
    if (kind == Style::kBlock)
      DrawFeedArrow({{0, 0}, {30, 8}, {15, 8}, {15, 16}, {-15, 16}, {-15, 8}, {-30, 8}}, 0.5);
    if (kind == Style::kTwoSmall || kind == Style::kTwoWide)
      for (const double share : {1.0 / 3, 2.0 / 3}) DrawFeedArrow(triangle, share);
  }

  /// A triangle at a corner of the cutting area; its other points are given as if that were the top
  /// left one.
  bool AddCornerMark(bool bRight, bool bBottom, Point second, Point third) {
    const Point at(bRight ? m_Area.right : m_Area.left, bBottom ? m_Area.bottom : m_Area.top);
    // Mirrors towards the inside: at the bottom right, (15, 0) becomes 15 to the left of the
    // corner. Negative values therefore lie outside the area, on the rim.
    const auto place = [&](Point p) {
      return at + Point(bRight ? -p.x : p.x, bBottom ? -p.y : p.y);
    };
    return AddPolygon({at, place(second), place(third)});
  }

  void DrawOriginMarker() {
    m_Context.SetColor(m_Mat.style.markerColor);
    if (const double leg = m_Mat.style.fMarkerSize * m_fZoom; leg > 0) {
      if (AddCornerMark(m_bAtRight, m_bAtBottom, {leg, 0}, {0, leg})) m_Context.Fill();
      return;
    }
    // The other one stands at the same end.
    const bool turned = m_Mat.bTurned;
    // These arrowheads keep their size in pixels at any zoom, unlike the triangle above.
    if (AddCornerMark(m_bAtRight, m_bAtBottom, {-10, -5}, {-5, -10})) m_Context.Fill();
    // Flips one side only: for a sideways feed top and bottom, for a turned mat left and right. An
    // origin at the bottom right is thus paired with the top right, or with the bottom left when
    // turned.
    if (AddCornerMark(m_bAtRight != turned, m_bAtBottom == turned, {-10, -5}, {-5, -10}))
      m_Context.Stroke();
  }

  /// The material lies in the corner of the origin; the rest is shaded.
  void DrawMaterialArea() {
    // With the origin at the right, material 11 inches wide on a 12 inch mat starts at 1.
    const Point corner(m_bAtRight ? m_Mat.size.x - m_Mat.material.x : 0,
                       m_bAtBottom ? m_Mat.size.y - m_Mat.material.y : 0);
    const Rect material =
        m_View.ToView(Rect(0, 0, m_Mat.material.x, m_Mat.material.y).Moved(corner.x, corner.y));
    // Both rectangles go into one path, and under this rule the inner one stays unfilled.
    m_Context.SetFillRule(1);
    m_Context.AddRect(m_Seen);
    m_Context.AddRect(m_View.NearSight(material));
    m_Context.SetColorAlpha(0x666666, 0.5);
    m_Context.Fill();
    AddFrame(material);
    Stroke(0);
  }

  JOV_GfxContext2d& m_Context;
  const Viewport& m_View;
  const MatPicture& m_Mat;
  const Style::Colors& m_Colors;
  const double m_fZoom;
  // Must stay declared ahead of m_Body and m_Seen and after m_fZoom: members are initialised in
  // this order, and those two are computed from it.
  const Rect m_Area;  // the cutting area, in pixels
  const Rect m_Body;
  const Rect m_Seen;                   // of the cutting area
  const bool m_bAtRight, m_bAtBottom;  // the machine's origin
};

}  // namespace

void DrawMat(JOV_GfxContext2d& context, const Viewport& view, const MatPicture& mat) {
  context.Save();
  MatPainter(context, view, mat).Draw();
  context.Restore();
}

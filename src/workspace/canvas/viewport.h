#pragma once

#include <algorithm>
#include <cmath>

#include "foundation/point.h"
#include "foundation/rect.h"
#include "geometry/units.h"

/// How a document lies in the canvas. Mat, grid, rulers, guides and objects all go by this one
/// mapping, so they agree at every zoom.
struct Viewport {
  using Point = JOV_Point<double>;
  using Rect = JOV_Rect<double>;

  double fZoom = 1;
  Point origin;  // the pixel of the cutting area's top left corner
  Point size;    // of the canvas, in pixels

  double PixelsPerInch() const { return kDocumentUnitsPerInch * fZoom; }
  Point ToView(Point inches) const { return origin + inches * PixelsPerInch(); }
  Rect ToView(const Rect& inches) const {
    const Point from = ToView(Point(inches.left, inches.top));
    const Point to = ToView(Point(inches.right, inches.bottom));
    return {from.x, from.y, to.x, to.y};
  }
  Point ToDocument(Point view) const { return (view - origin) * (1 / PixelsPerInch()); }

  bool Shows(const Rect& pixels) const { return pixels.Touches({0, 0, size.x, size.y}); }
  /// With the edges that are far out of sight brought nearer: a roll of 100 feet can be more pixels
  /// long than cairo counts.
  Rect NearSight(const Rect& pixels) const {
    constexpr double kAround = 100;
    const auto x = [this](double at) { return std::clamp(at, -kAround, size.x + kAround); };
    const auto y = [this](double at) { return std::clamp(at, -kAround, size.y + kAround); };
    return {x(pixels.left), y(pixels.top), x(pixels.right), y(pixels.bottom)};
  }

  friend bool operator==(const Viewport&, const Viewport&) = default;
};

/// The middle of the pixel, where a thin line is sharp.
inline double OnPixel(double position) { return std::floor(position + 1e-6) + 0.5; }

/// Calls `visit` with every k for which zero + k * step lies between two pixels, and that position.
template <class Visit>
void ForEachMark(double zero, double step, double from, double to, Visit&& visit) {
  constexpr double kSlack = 1e-6;
  const long last = long(std::floor((to - zero) / step + kSlack));
  for (long k = long(std::ceil((from - zero) / step - kSlack)); k <= last; ++k)
    visit(k, zero + double(k) * step);
}

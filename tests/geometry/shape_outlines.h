#pragma once

#include <cmath>
#include <numbers>
#include <random>
#include <vector>

#include "geometry/engine/shape.h"
#include "geometry/plane.h"

// Outlines to try the polygon engine on, and what their regions measure.

using Contour = std::vector<JOV_Point<double>>;

inline Shape ShapeOf(const std::vector<Contour>& contours) {
  Shape shape;
  for (const Contour& contour : contours) {
    const int first = static_cast<int>(shape.GetPoints().size());
    const int count = static_cast<int>(contour.size());
    for (auto point : contour) shape.NewPoint(point.x, point.y);
    for (int i = 0; i < count; ++i) shape.NewEdge(first + i, first + (i + 1) % count);
  }
  return shape;
}

/// Counter-clockwise on a screen, where y grows downwards: the inside is on the left.
inline Contour Rectangle(double left, double top, double right, double bottom) {
  return {{left, top}, {left, bottom}, {right, bottom}, {right, top}};
}

inline Contour Reversed(Contour contour) { return {contour.rbegin(), contour.rend()}; }

inline Shape Prepared(const std::vector<Contour>& contours, FillRule rule = FillRule::NonZero) {
  Shape shape;
  shape.BuildFromPolygon(ShapeOf(contours), rule);
  return shape;
}

/// Every step-th of the points on a circle in turn: with a step above 1 a star that crosses itself.
inline Contour Star(JOV_Point<double> center, double radius, int points, int step = 1) {
  Contour contour;
  for (int i = 0; i < points; ++i) {
    const double angle = -2 * std::numbers::pi * i * step / points;
    contour.push_back(center + JOV_Point<double>{std::cos(angle), std::sin(angle)} * radius);
  }
  return contour;
}

/// A smooth outline with bays, like a letter or a leaf.
inline Contour Blob(JOV_Point<double> center, double radius, int points, int bays) {
  Contour contour = Star(center, radius, points);
  for (int i = 0; i < points; ++i) {
    const double wave = 1 + 0.3 * std::sin(2 * std::numbers::pi * i * bays / points);
    contour[i] = center + (contour[i] - center) * wave;
  }
  return contour;
}

/// Outlines of every kind, from tame to hostile, the same ones in every run.
class RandomOutlines {
 public:
  explicit RandomOutlines(unsigned seed) : m_random(seed) {}

  double Number(double low, double high) {
    return std::uniform_real_distribution<double>(low, high)(m_random);
  }
  int Whole(int low, int high) { return std::uniform_int_distribution<int>(low, high)(m_random); }

  /// One that doesn't cross itself.
  Contour Simple(double size) {
    const JOV_Point<double> center{Number(0, size), Number(0, size)};
    const double radius = Number(0.1, 1) * size;
    if (Whole(0, 3) == 0)
      return Rectangle(center.x, center.y, center.x + radius, center.y + Number(0.1, 1) * size);
    return Blob(center, radius, Whole(20, 60), Whole(0, 6));
  }

  /// Points anywhere, with repeats and shared edges on a coarse raster, or a star.
  Contour Any(double size) {
    const int points = Whole(3, 30);
    if (Whole(0, 2) == 0)
      return Star({Number(0, size), Number(0, size)}, size / 2, points, 1 + points / 3);
    const double raster = Whole(0, 1) == 0 ? size / 8 : 0;
    Contour contour;
    for (int i = 0; i < points; ++i) {
      contour.push_back({Number(0, size), Number(0, size)});
      if (raster > 0)
        contour.back() = {std::round(contour.back().x / raster) * raster,
                          std::round(contour.back().y / raster) * raster};
    }
    return contour;
  }

 private:
  std::mt19937 m_random;
};

inline double Area(const Shape& shape) {
  double area = 0;
  for (ShapeEdge edge : shape.GetEdges())
    area -= Cross(shape.GetPoints()[edge.start], shape.GetPoints()[edge.end]) / 2;
  return area;
}

inline double Perimeter(const Shape& shape) {
  double length = 0;
  for (ShapeEdge edge : shape.GetEdges())
    length += GetPointDistance(shape.GetPoints()[edge.start], shape.GetPoints()[edge.end]);
  return length;
}

/// How often the contours wind around a point, positive with the inside on the left.
inline int WindingAt(const Shape& shape, JOV_Point<double> point) {
  int winding = 0;
  for (ShapeEdge edge : shape.GetEdges()) {
    const auto a = shape.GetPoints()[edge.start];
    const auto b = shape.GetPoints()[edge.end];
    if ((a.y <= point.y) == (b.y <= point.y)) continue;
    const double x = a.x + (b.x - a.x) * (point.y - a.y) / (b.y - a.y);
    if (x < point.x) winding += a.y < b.y ? 1 : -1;
  }
  return winding;
}

inline double DistanceTo(const Shape& shape, JOV_Point<double> point) {
  double distance = HUGE_VAL;
  for (ShapeEdge edge : shape.GetEdges())
    distance = std::min(distance, GetPointSegmentDistance(point, shape.GetPoints()[edge.start],
                                                          shape.GetPoints()[edge.end]));
  return distance;
}

#pragma once

#include <memory>
#include <span>

#include "document/paths/path.h"
#include "geometry/polygons.h"

class JOV_VektObject;

/// The end of a brush or an eraser.
struct StrokeTip {
  double size = 0;  // across, in inches
  bool bSquare = false;
};

/// Leaves out the points that lie within the tolerance of a line between those that stay.
Polygon SimplifyPolyline(std::span<const JOV_Point<double>> points, double tolerance);

/// What an upright square covers on its way along a line of one point or more: areas that may
/// overlap, and all run the same way round.
Polygons SweepSquare(std::span<const JOV_Point<double>> points, double size);

/// The way that the pointer has gone, and what the freehand tools make of it.
class JOV_VektObjectShapeFreehand {
 public:
  /// In inches.
  void AddPoint(JOV_Point<double> point);
  /// In document units; no two in a row are alike.
  const Polygon& GetPoints() const { return m_vPoints; }

  /// An open line, smooth but for sharp turns. The tolerance is that of FreehandFitter, and the
  /// pointer went from pixel to pixel, each that wide in document units. Null for a single point.
  std::unique_ptr<JOV_VektObject> ConvertToShape(double tolerance, double pixel) const;
  /// The outline of all that a tip has covered, without the steps of such a pointer. Null when that
  /// is nothing.
  std::unique_ptr<JOV_VektObject> ConvertToShape(const StrokeTip& tip, double pixel) const;
  /// Straight from point to point, and back to the first.
  JOV_VektPath ConvertToLoop(double pixel) const;

 private:
  Polygon m_vPoints;
};

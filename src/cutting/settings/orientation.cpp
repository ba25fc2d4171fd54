/*
 * Turns points from one set of axes to another by swapping x and y and by counting from the far
 * edge. OrientPoint goes from a job to a machine's axes, choosing by the layout and by whether the
 * job is turned, while RotatePagePoint turns a page in document units. Both work from their
 * arguments alone and keep no state.
 */
#include "cutting/settings/orientation.h"

#include "geometry/units.h"

JOV_Point<double> OrientPoint(Orientation orientation, JOV_Point<double> point,
                              const JobFrame& frame, JOV_Point<double> unitsPerInch) {
  using Point = JOV_Point<double>;
  const auto [x, y] = point;
  // Counted from the other end of so many inches, each in the units that it came in.
  const auto backX = [&](double inches) { return unitsPerInch.x * inches - point.x; };
  // With 1016 units an inch and a height of 6 inches, a y of 1000 becomes 6096 - 1000 = 5096.
  const auto backY = [&](double inches) { return unitsPerInch.y * inches - point.y; };
  const auto [width, height, rotated] = frame;

  switch (orientation) {
    case Orientation::kBase:
      return rotated ? Point{backY(width), backX(height)} : Point{backX(width), y};
    case Orientation::kSilhouette:
      return rotated ? point : Point{backY(height), x};
    case Orientation::kEclips:
      return rotated ? Point{backY(height), x} : point;
    case Orientation::kEclips2:
      return rotated ? Point{y, x} : Point{x, backY(height)};
    case Orientation::kGraphtec:
      return rotated ? Point{backX(height), backY(width)} : Point{y, backX(width)};
    case Orientation::kRoland:
      return rotated ? Point{x, backY(width)} : Point{backY(height), backX(width)};
    case Orientation::kInspiration:  // its carriage is as wide whatever the mat
      return rotated ? Point{y, x} : Point{backX(12), y};
    case Orientation::kVue:
      return rotated ? Point{y, x} : Point{backX(height), y};
    case Orientation::kEcraft:
      return rotated ? Point{-backY(height), -x} : point;
  }
  return point;
}

// On a frame of 12 by 6 inches, the point 0, 0 goes to 0, 6 inches for an angle of 90, and to 12
// inches, 0 for -90.
JOV_Point<double> RotatePagePoint(JOV_Point<double> point, int angle, const JobFrame& frame) {
  const double width = frame.width * kDocumentUnitsPerInch;
  const double height = frame.height * kDocumentUnitsPerInch;
  if (angle == 0) return point;
  if (angle == 180) return {width - point.x, height - point.y};
  if (angle > 0) return {point.y, height - point.x};
  return {width - point.y, point.x};
}

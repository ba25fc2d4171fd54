#pragma once

#include <string>
#include <vector>

#include "foundation/rect.h"

class JOV_VektPathList;
class JOV_XmlNode;
class JOV_XmlWriter;

/// A point says what begins at it: a line, or a curve over the next three.
struct JOV_CricutPoint {
  enum Kind { kLine, kCurve, kControl };
  JOV_Point<double> position;
  Kind kind = kLine;
};

struct JOV_CricutOutlinePath {
  enum Kind { kUnclassified, kExterior, kInterior };
  JOV_Rect<double> GetBox() const;

  Kind kind = kUnclassified;
  std::vector<JOV_CricutPoint> points;
};

/// The closed paths of a letter or a shape, in a box of their own.
struct JOV_CricutOutlines {
  /// The height of a letter's box, and of every box once its paths are drawn.
  static constexpr double kEm = 1024;

  void ReadXml(const JOV_XmlNode& element);
  void WriteXml(JOV_XmlWriter& writer) const;
  size_t GetPointCount() const;

  /// Adds the paths, scaled. A shadow is their outline grown by a distance, with bevelled corners;
  /// a blackout has no holes. False when a path is cut off or out of reach.
  bool Draw(double scale, double shadow, bool bBlackout, JOV_VektPathList& target) const;

  JOV_Point<double> em;
  std::vector<JOV_CricutOutlinePath> paths;
};

#pragma once

#include <array>

#include "foundation/rect.h"
#include "foundation/string.h"
#include "geometry/matrix.h"

class JOV_XmlNode;
class JOV_XmlWriter;

// What the first version knew of an object besides its outline. Inches and degrees.

/// What rows and their members have in common.
struct JOV_CricutObject {
  explicit JOV_CricutObject(const JOV_XmlNode& element);

  /// From its own top left corner to its parent's: it turns clockwise about its centre.
  Matrix3x3 GetPlacement() const;

  JOV_Point<double> position;  // in the parent
  JOV_Point<double> size;
  double angle;
  bool flip;
};

/// The frame that was drawn around a selected object, a little way off. It turns with the object
/// and with its row.
struct JOV_CricutObjectSelectionBox {
  static constexpr double kMargin = 0.2;

  explicit JOV_CricutObjectSelectionBox(const JOV_CricutObject& owner,
                                        const JOV_CricutObject* row = nullptr);
  JOV_Rect<double> GetBounds() const;
  bool HitTest(JOV_Point<double> point) const;

  /// Corners and the middles of the sides on the mat, clockwise from the top left.
  std::array<JOV_Point<double>, 8> handles;
};

/// The font that a letter was set in. The outlines are in the project, so nothing is looked up.
struct JOV_CricutFont {
  /// The height of a letter's box. All of it lies above the line.
  static constexpr double kEm = 1024;

  bool IsSameFace(const JOV_CricutFont& other) const { return name.Std() == other.name.Std(); }
  /// The element "font". What it doesn't name stays.
  void ReadXml(const JOV_XmlNode& element);
  void WriteXml(JOV_XmlWriter& writer) const;

  JOV_String name;
  bool bold = false;
  bool italic = false;
};

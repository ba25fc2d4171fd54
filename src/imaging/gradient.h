#pragma once

#include <cstddef>
#include <vector>

#include "foundation/color.h"
#include "foundation/point.h"
#include "foundation/rect.h"
#include "geometry/matrix.h"

/// A linear or radial gradient: its colour stops and where it lies. Fills of objects, presets and
/// the drawing contexts use this one type.
class JOV_VektGradient {
 public:
  enum Kind : int { kLinear = 0, kRadial = 1 };

  /// A colour stop. Stops lie in the order of their offsets.
  struct GRADIENT_RECORD {
    float fOffset = 0;  // 0 at the start of the gradient, 1 at its end
    JOV_Color color;
    float fOpacity = 1;
    friend bool operator==(const GRADIENT_RECORD&, const GRADIENT_RECORD&) = default;
  };

  /// The line of a linear gradient; the centres of the two circles of a radial one, each with a
  /// point on its circle.
  struct Points {
    JOV_Point<double> start;
    JOV_Point<double> end;
    JOV_Point<double> startRadius;
    JOV_Point<double> endRadius;
    /// The circles may be ellipses: across the line to their radius points they are so many times
    /// as wide.
    double aspect = 1;
    friend bool operator==(const Points&, const Points&) = default;
  };

  /// Linear, from black to white, all points at the origin.
  JOV_VektGradient();

  /// Same kind, place and stops. The radius points count in a radial gradient only.
  bool operator==(const JOV_VektGradient& other) const;

  Kind GetKind() const { return m_kind; }
  void SetKind(Kind kind) { m_kind = kind; }

  const std::vector<GRADIENT_RECORD>& GetStops() const { return m_stops; }
  /// To change a stop in place, as while it is dragged; offsets may pass each other meanwhile.
  GRADIENT_RECORD& GetStop(size_t index) { return m_stops[index]; }
  void ClearStops() { m_stops.clear(); }
  /// Replaces the colour of the stop that lies exactly there or adds one. The stop's index.
  size_t SetStop(const JOV_Color& color, float fOffset, float fOpacity = 1);
  /// Adds one behind those that lie at its place: two there make a sharp edge. The stop's index.
  size_t AddStop(const GRADIENT_RECORD& stop);
  void SetTwoStops(const JOV_Color& first, const JOV_Color& second, float fFirstOpacity = 1,
                   float fSecondOpacity = 1);
  /// Adds an opaque stop in the colour that the gradient has there. The stop's index.
  size_t AddStopAt(float fOffset);
  /// Two stops always remain. The index of the stop before it, or of the first.
  size_t RemoveStop(size_t index);
  void Reverse();

  /// Where it is drawn: where it was placed, moved along by the transform.
  const Points& GetPoints() const { return m_points; }
  const Points& GetPlacedPoints() const { return m_placed; }
  /// Placing it, here and below, begins with no transform.
  void SetPoints(const Points& points);
  void SetLinearPoints(double x1, double y1, double x2, double y2);
  void SetRadialPoints(double cx1, double cy1, double r1, double cx2, double cy2, double r2);
  /// Places it along a line, or around its start as far as its end.
  void SetDragPoints(JOV_Point<double> start, JOV_Point<double> end);
  /// Places it in a box: from its left to its right edge, or from its centre to the right edge.
  void ResetPoints(const JOV_Rect<double>& box);
  /// It follows the object that it fills through every change, without drifting. Circles become
  /// ellipses, and the line of a linear one goes on standing on its colours.
  const Matrix3x3& GetTransform() const { return m_transform; }
  void SetTransform(const Matrix3x3& transform);
  void Transform(const Matrix3x3& next) { SetTransform(m_transform * next); }
  /// Places it where it is drawn now.
  void CommitDisplayPoints() { SetPoints(Points(m_points)); }
  double GetStartRadius() const;
  double GetEndRadius() const;
  /// What makes the ellipses of a radial gradient of circles.
  Matrix3x3 GetAspectMatrix() const;

 private:
  Kind m_kind = kLinear;
  Points m_placed;
  Points m_points;
  Matrix3x3 m_transform;
  std::vector<GRADIENT_RECORD> m_stops;
};

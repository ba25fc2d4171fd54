#pragma once

#include <cmath>
#include <cstdint>

#include "foundation/point.h"
#include "foundation/rect.h"

/// One node of a path: a point through which the outline passes, or a control point of a curve.
///
/// It has two positions, both in document units: where it is drawn and cut, and the untransformed
/// one from which the object's transform computes the first. Nodes are plain values; a path holds
/// them in a row, a curve as its two control points followed by its end.
struct JOV_VektPoint {
  enum Type : uint8_t {
    kOnCurve = 0,
    kControl = 2,
    kCrossing = 15,  // an on-curve point that an operation marked for itself
  };
  /// How the handles on both sides of an on-curve node belong together when one is dragged.
  enum Kind : uint8_t {
    kCusp = 0,       // each moves alone
    kCorner = 1,     // both lie on the node, hidden
    kSmooth = 2,     // on one line, each with its length
    kSymmetric = 3,  // on one line, equally long
  };

  double m_dX = 0;
  double m_dY = 0;
  double m_dBaseX = 0;
  double m_dBaseY = 0;
  Type m_nType = kOnCurve;
  Kind m_nKind = kCusp;
  bool m_bSelected = false;
  bool m_bMarked = false;  // its handle was drawn, so that it can be picked
  bool m_bVisible = true;  // can be shown and picked

  JOV_VektPoint() = default;
  JOV_VektPoint(double x, double y, Type type = kOnCurve, Kind kind = kCusp)
      : m_dX(x), m_dY(y), m_dBaseX(x), m_dBaseY(y), m_nType(type), m_nKind(kind) {}

  bool IsControlPoint() const { return m_nType == kControl; }

  JOV_Point<double> Position() const { return {m_dX, m_dY}; }
  JOV_Point<double> BasePosition() const { return {m_dBaseX, m_dBaseY}; }
  /// Moves both positions to one place.
  void SetPosition(double x, double y) {
    m_dX = m_dBaseX = x;
    m_dY = m_dBaseY = y;
  }
  void SetPosition(JOV_Point<double> point) { SetPosition(point.x, point.y); }
  /// Moves each position to the other node's.
  void PutOnto(const JOV_VektPoint& other) {
    m_dX = other.m_dX;
    m_dY = other.m_dY;
    m_dBaseX = other.m_dBaseX;
    m_dBaseY = other.m_dBaseY;
  }

  /// Within 3 units of the point in x and in y.
  bool HitTest(double x, double y) const {
    return std::abs(m_dX - x) <= 3 && std::abs(m_dY - y) <= 3;
  }
  /// Edges included.
  bool IsInRect(const JOV_Rect<double>& rect) const {
    return m_dX >= rect.left && m_dX <= rect.right && m_dY >= rect.top && m_dY <= rect.bottom;
  }
};

static_assert(sizeof(JOV_VektPoint) <= 64, "documents hold nodes by the million");

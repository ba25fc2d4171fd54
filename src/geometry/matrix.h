#pragma once

#include "foundation/point.h"

/// A transform of the plane: affine (moves, turns, scales, skews) or with perspective.
///
/// Points are row vectors multiplied from the left, so the translation sits in the third row and
/// `a * b` is a first, then b. A new matrix changes nothing.
struct Matrix3x3 {
  double m11 = 1, m12 = 0, m13 = 0;
  double m21 = 0, m22 = 1, m23 = 0;
  double m31 = 0, m32 = 0, m33 = 1;

  /// (x, y) becomes (a x + c y + tx, b x + d y + ty): the order of a PDF matrix.
  static Matrix3x3 Affine(double a, double b, double c, double d, double tx, double ty) {
    return {a, b, 0, c, d, 0, tx, ty, 1};
  }
  static Matrix3x3 Translation(double dx, double dy) { return Affine(1, 0, 0, 1, dx, dy); }
  static Matrix3x3 Scale(double sx, double sy) { return Affine(sx, 0, 0, sy, 0, 0); }

  /// This transform as seen from another place: its fixed centre moves there.
  Matrix3x3 About(JOV_Point<double> center) const;

  bool IsIdentity() const { return *this == Matrix3x3{}; }
  bool IsAffine() const { return m13 == 0 && m23 == 0 && m33 == 1; }
  /// Finite and not flattening the plane, so that Inverse undoes it.
  bool IsInvertible() const;
  /// The identity for a matrix that is not invertible.
  Matrix3x3 Inverse() const;

  /// With the perspective divide. False, leaving the point, where the plane runs off to infinity.
  bool Transform(JOV_Point<double>& point) const;
  /// For affine matrices: never fails and divides by nothing.
  JOV_Point<double> Map(JOV_Point<double> p) const {
    return {m11 * p.x + m21 * p.y + m31, m12 * p.x + m22 * p.y + m32};
  }

  friend bool operator==(const Matrix3x3&, const Matrix3x3&) = default;
  friend Matrix3x3 operator*(const Matrix3x3& a, const Matrix3x3& b);
};

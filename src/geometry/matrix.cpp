/*
 * Multiplies, inverts and applies 3x3 matrices. The inverse is the adjugate divided by the
 * determinant, and IsInvertible tries that division first, so Inverse never gives out an infinite
 * or NaN entry. Transform adds the perspective divide to what Map does and reports when it fails.
 */
#include "geometry/matrix.h"

#include <cmath>

namespace {

// The cofactors, already in the places of the inverse.
Matrix3x3 Adjugate(const Matrix3x3& m) {
  return {
      m.m22 * m.m33 - m.m23 * m.m32, m.m13 * m.m32 - m.m12 * m.m33, m.m12 * m.m23 - m.m13 * m.m22,
      m.m23 * m.m31 - m.m21 * m.m33, m.m11 * m.m33 - m.m13 * m.m31, m.m13 * m.m21 - m.m11 * m.m23,
      m.m21 * m.m32 - m.m22 * m.m31, m.m12 * m.m31 - m.m11 * m.m32, m.m11 * m.m22 - m.m12 * m.m21};
}

double Determinant(const Matrix3x3& m, const Matrix3x3& adjugate) {
  // Expands along the first row, whose cofactors are the first column of the adjugate, so nothing
  // is worked out twice.
  return m.m11 * adjugate.m11 + m.m12 * adjugate.m21 + m.m13 * adjugate.m31;
}

}  // namespace

Matrix3x3 operator*(const Matrix3x3& a, const Matrix3x3& b) {
  return {
      a.m11 * b.m11 + a.m12 * b.m21 + a.m13 * b.m31, a.m11 * b.m12 + a.m12 * b.m22 + a.m13 * b.m32,
      a.m11 * b.m13 + a.m12 * b.m23 + a.m13 * b.m33, a.m21 * b.m11 + a.m22 * b.m21 + a.m23 * b.m31,
      a.m21 * b.m12 + a.m22 * b.m22 + a.m23 * b.m32, a.m21 * b.m13 + a.m22 * b.m23 + a.m23 * b.m33,
      a.m31 * b.m11 + a.m32 * b.m21 + a.m33 * b.m31, a.m31 * b.m12 + a.m32 * b.m22 + a.m33 * b.m32,
      a.m31 * b.m13 + a.m32 * b.m23 + a.m33 * b.m33};
}

Matrix3x3 Matrix3x3::About(JOV_Point<double> center) const {
  // Moves the centre to the origin, applies the matrix and moves back. Scaling by 2 about (10, 0)
  // takes (11, 0) to (1, 0), then (2, 0), then (12, 0).
  return Translation(-center.x, -center.y) * *this * Translation(center.x, center.y);
}

bool Matrix3x3::IsInvertible() const {
  // An inverse of plain numbers also rules out infinite and vanishing factors.
  const Matrix3x3 adjugate = Adjugate(*this);
  const double determinant = Determinant(*this, adjugate);
  // Numbers so close to 0 that they have lost digits are refused like 0 itself. Scaling by 1e-200
  // both ways fails too, as its determinant underflows to 0.
  if (!std::isfinite(determinant) || !std::isnormal(determinant)) return false;
  const double sum = std::abs(adjugate.m11) + std::abs(adjugate.m12) + std::abs(adjugate.m13) +
                     std::abs(adjugate.m21) + std::abs(adjugate.m22) + std::abs(adjugate.m23) +
                     std::abs(adjugate.m31) + std::abs(adjugate.m32) + std::abs(adjugate.m33);
  // A sum of sizes is finite only when each of them is, so one division answers for all nine
  // entries.
  return std::isfinite(sum / determinant);
}

Matrix3x3 Matrix3x3::Inverse() const {
  if (!IsInvertible()) return {};
  const Matrix3x3 a = Adjugate(*this);
  const double d = Determinant(*this, a);
  return {a.m11 / d, a.m12 / d, a.m13 / d, a.m21 / d, a.m22 / d,
          a.m23 / d, a.m31 / d, a.m32 / d, a.m33 / d};
}

bool Matrix3x3::Transform(JOV_Point<double>& point) const {
  const double w = m13 * point.x + m23 * point.y + m33;
  const JOV_Point<double> p = Map(point);
  const JOV_Point<double> mapped{p.x / w, p.y / w};
  // A w of 0 shows up here as infinity or NaN. The point is written only after this test.
  if (!std::isfinite(mapped.x) || !std::isfinite(mapped.y)) return false;
  point = mapped;
  return true;
}

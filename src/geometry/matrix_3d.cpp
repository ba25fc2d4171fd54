/*
 * Works on a 4x4 matrix in two roles. In space, Translate, Scale and Rotate multiply on the right,
 * so each acts after what the matrix already does, and the shift sits in row 3. Invert2D instead
 * reads the upper left 3x3 block as a transform of the plane, with its shift in row 2.
 */
#include "geometry/matrix_3d.h"

#include <cmath>

#include "geometry/units.h"

void JOV_Matrix3D::Multiply(const JOV_Matrix3D& next) {
  // Both are copied, because the cells are overwritten while the sums still need them and next may
  // be this very matrix.
  const JOV_Matrix3D first = *this, second = next;
  for (int row = 0; row < 4; ++row)
    for (int column = 0; column < 4; ++column) {
      m[row][column] = 0;
      for (int i = 0; i < 4; ++i) m[row][column] += first.m[row][i] * second.m[i][column];
    }
}

JOV_Matrix3D JOV_Matrix3D::Product(JOV_Matrix3D first, const JOV_Matrix3D& next) {
  first.Multiply(next);
  return first;
}

void JOV_Matrix3D::Translate(double tx, double ty, double tz) {
  Multiply({{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {tx, ty, tz, 1}}});
}

void JOV_Matrix3D::Scale(double sx, double sy, double sz) {
  Multiply({{{sx, 0, 0, 0}, {0, sy, 0, 0}, {0, 0, sz, 0}, {0, 0, 0, 1}}});
}

void JOV_Matrix3D::Rotate(int from, int to, double angle) {
  // Brings the angle within half a turn first, so 450 degrees become 90.
  const double radians = std::remainder(angle, 360) * kDegree;
  JOV_Matrix3D turn;
  turn.m[from][from] = turn.m[to][to] = std::cos(radians);
  // With this sign a positive angle turns the axis from towards the axis to.
  turn.m[from][to] = std::sin(radians);
  turn.m[to][from] = -std::sin(radians);
  Multiply(turn);
}

void JOV_Matrix3D::RotateXYZ(double angleX, double angleY, double angleZ) {
  RotateX(angleX);
  RotateY(angleY);
  RotateZ(angleZ);
}

void JOV_Matrix3D::TransformPoint(double& x, double& y, double& z) const {
  double image[4];
  // The whole image is worked out before x, y and z change, as each sum needs their old values.
  for (int i = 0; i < 4; ++i) image[i] = x * m[0][i] + y * m[1][i] + z * m[2][i] + m[3][i];
  x = image[0] / image[3];
  y = image[1] / image[3];
  z = image[2] / image[3];
}

void JOV_Matrix3D::ScaleXY(double sx, double sy) {
  // Row 3 is left out, so the shift that Translate stores there keeps its size, unlike under
  // Scale.
  for (int row = 0; row < 3; ++row) {
    m[row][0] *= sx;
    m[row][1] *= sy;
  }
}

void JOV_Matrix3D::TransformPoint2D(double& x, double& y) const {
  // The shift in row 2 is not added, so this maps directions rather than places.
  const double imageX = x * m[0][0] + y * m[1][0];
  y = x * m[0][1] + y * m[1][1];
  x = imageX;
}

bool JOV_Matrix3D::Invert2D() {
  const double determinant = Determinant2D();
  // Written as a negation so that NaN is refused too; the matrix is still untouched at this point.
  if (!(std::abs(determinant) >= 0.01)) return false;
  const JOV_Matrix3D before = *this;
  m[0][0] = before.m[1][1] / determinant;
  m[0][1] = -before.m[0][1] / determinant;
  m[1][0] = -before.m[1][0] / determinant;
  m[1][1] = before.m[0][0] / determinant;
  // The new shift is the old one reversed and sent through the inverted block, which has to be in
  // place by now. Doubling with a shift of (10, 4) turns into halving with (-5, -2).
  double x = -m[2][0], y = -m[2][1];
  TransformPoint2D(x, y);
  m[2][0] = x;
  m[2][1] = y;
  return true;
}

JOV_Matrix3D JOV_Matrix3D::Inverse2D(JOV_Matrix3D source) {
  return source.Invert2D() ? source : JOV_Matrix3D();
}

double JOV_Matrix3D::Minor3(int row, int column) const {
  // Picks the rows and columns that remain: row 1 and column 2 leave the rows 0 and 2 and the
  // columns 0 and 1. The sign of a cofactor is not applied.
  const int top = row == 0, bottom = 2 - (row == 2), left = column == 0, right = 2 - (column == 2);
  return m[top][left] * m[bottom][right] - m[top][right] * m[bottom][left];
}

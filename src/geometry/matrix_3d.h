#pragma once

/// A transform of space. Points are row vectors multiplied from the left, so the translation sits
/// in the last row; each operation comes after those before it. Angles are in degrees.
struct JOV_Matrix3D {
  double m[4][4] = {{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, 0}, {0, 0, 0, 1}};

  bool IsIdentity() const { return *this == JOV_Matrix3D{}; }
  void SetZero() { *this = {{}}; }
  void Multiply(const JOV_Matrix3D& next);
  static JOV_Matrix3D Product(JOV_Matrix3D first, const JOV_Matrix3D& next);
  void Translate(double tx, double ty, double tz);
  void Scale(double sx, double sy, double sz);
  void RotateX(double angle) { Rotate(1, 2, angle); }
  void RotateY(double angle) { Rotate(2, 0, angle); }
  void RotateZ(double angle) { Rotate(0, 1, angle); }
  void RotateXYZ(double angleX, double angleY, double angleZ);

  void TransformPoint(double& x, double& y, double& z) const;
  /// How much of the x-y plane is seen from the front; negative for its back.
  double Determinant2D() const { return m[0][0] * m[1][1] - m[0][1] * m[1][0]; }

  // As a transform of the plane, whose translation sits in the third row.

  void ScaleXY(double sx, double sy);
  /// Without the translation.
  void TransformPoint2D(double& x, double& y) const;
  /// False, changing nothing, for one that all but flattens the plane.
  bool Invert2D();
  /// The identity where Invert2D fails.
  static JOV_Matrix3D Inverse2D(JOV_Matrix3D source);
  /// Of the first three rows and columns, without these two.
  double Minor3(int row, int column) const;

  bool operator==(const JOV_Matrix3D&) const = default;

 private:
  /// Turns the first axis towards the second.
  void Rotate(int from, int to, double angle);
};

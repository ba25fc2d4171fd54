#pragma once

#include <optional>
#include <vector>

#include "geometry/matrix.h"

class JOV_VektObject;

/// The line that a text runs along: the one outline of an object, measured along its length.
class JOV_VektObjectPath {
 public:
  struct Place {
    JOV_Point<double> point;
    JOV_Point<double> direction{1, 0};  // of length 1
  };

  /// Of the object's untransformed outline through a transform. Empty unless it is a single path.
  JOV_VektObjectPath(const JOV_VektObject& source, const Matrix3x3& transform);

  bool IsEmpty() const { return m_vPoints.size() < 2; }
  double GetLength() const { return IsEmpty() ? 0 : m_vDistances.back(); }
  /// A closed path goes round and round; an open one stops a unit before its end.
  Place GetPointAtDistance(double distance) const;
  /// Of the place nearest to a point, when that lies within the reach. A corner there comes first.
  std::optional<double> GetDistanceAtPoint(JOV_Point<double> point, double reach = 4) const;

 private:
  bool IsCorner(size_t point) const;

  std::vector<JOV_Point<double>> m_vPoints;
  std::vector<double> m_vDistances;  // from the start to each
  bool m_bClosed = false;
};

/// The object has exactly one path, as a guide needs.
bool HasSinglePath(const JOV_VektObject& object);

#pragma once

#include <optional>
#include <span>
#include <vector>

#include "document/paths/path.h"
#include "document/paths/row_index.h"

/// Whether the line from a point to the right crosses a segment an odd number of times. A point is
/// inside an outline where this holds for an odd number of its segments.
bool IsCrossedRightOf(JOV_Point<double> point, const JOV_VektPath::Segment& segment);

/// Answers for many points whether they are inside one closed path, which must stay as it is
/// meanwhile.
class PathInterior {
 public:
  explicit PathInterior(const JOV_VektPath& path);
  bool Contains(JOV_Point<double> point) const;
  /// All of them; false without any.
  bool Contains(std::span<const JOV_Point<double>> points) const;

  /// Points so close along a path that it is inside where they are.
  static std::vector<JOV_Point<double>> GetTestPoints(const JOV_VektPath& path) {
    return path.BuildFlattenedNodes(5);
  }

 private:
  std::vector<JOV_VektPath::Segment> m_segments;
  std::optional<RowIndex> m_rows;  // none for a few segments
};

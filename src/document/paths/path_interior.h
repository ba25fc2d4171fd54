#pragma once

#include <optional>
#include <span>
#include <vector>

#include "document/paths/path.h"
#include "document/paths/row_index.h"

/// Whether the line from a point to the right crosses a segment an odd number of times. A point is
/// inside an outline where this holds for an odd number of its segments.
bool IsCrossedRightOf(JOV_Point<double> point, const JOV_VektPath::Segment& segment);

/// Answers for many points and paths whether they are inside one closed path, which must stay as it
/// is meanwhile.
class PathInterior {
 public:
  explicit PathInterior(const JOV_VektPath& path);
  bool Contains(JOV_Point<double> point) const;
  /// All of the path is inside, though it may touch the edge. False for an empty one, and for one
  /// that only runs along the edge.
  bool Contains(const JOV_VektPath& path) const;

 private:
  bool IsOnEdge(JOV_Point<double> point) const;
  bool ReachesInto(const JOV_Rect<double>& box) const;

  std::vector<JOV_VektPath::Segment> m_segments;
  std::vector<JOV_Rect<double>> m_boxes;  // of each
  std::optional<RowIndex> m_rows;         // none for a few segments
  double m_dTouch;                        // so near to the edge is on it
};

/// For each path the places of the closed ones among them that contain it: the smallest, and those
/// that cross it, `nMost` in all. What is around that one is left out.
std::vector<std::vector<size_t>> FindOuterPaths(std::span<const JOV_VektPath* const> paths,
                                                size_t nMost = 16);

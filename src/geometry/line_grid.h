/*
 * Files each segment under the square cells that it may come within reach of, so that a query
 * measures only what is listed for the cell of its place. Very long segments go into a list of
 * their own, which a query goes through when its cell holds nothing near. The reach is fixed from
 * the start, because Add files by it and RunBy relies on that.
 */
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "geometry/plane.h"

/// Tells whether one of many lines runs by a place without looking at the others.
class LineGrid {
 public:
  using Line = std::vector<JOV_Point<float>>;  // straight from point to point

  explicit LineGrid(double reach) : m_reach(reach) {}

  /// The line has to last as long as the grid.
  void Add(const Line& line) {
    for (uint32_t i = 0; i + 1 < line.size(); ++i) {
      const JOV_Point<double> a{line[i].x, line[i].y}, b{line[i + 1].x, line[i + 1].y};
      const JOV_Rect<double> box = Grown(BoxBetween(a, b), m_reach);
      if (box.Width() + box.Height() > kFew * kCell) {
        AddTo(m_Long, {&line, i, i + 1});
        continue;
      }
      const int64_t first = GetCell(box.left), last = GetCell(box.right);
      // Within a single column there is nothing to narrow. An upright segment that touches several
      // columns gets a slope that is not finite and keeps its whole box as well.
      const double slope = first == last ? 0 : (b.y - a.y) / (b.x - a.x);
      for (int64_t column = first; column <= last; ++column) {
        double top = box.top, bottom = box.bottom;
        if (std::abs(slope) > 0 && std::isfinite(slope)) {  // a slanted one crosses few of them
          // The heights at the sides of the column, each side moved out by the reach. For a slope
          // of 1 from the origin and a reach of 2, column 3 (48 to 64) gives 46 and 66, and with
          // the reach added again the rows 2 to 4.
          const double y1 = a.y + (double(column) * kCell - m_reach - a.x) * slope;
          const double y2 = a.y + (double(column + 1) * kCell + m_reach - a.x) * slope;
          top = std::max(top, std::min(y1, y2) - m_reach);
          bottom = std::min(bottom, std::max(y1, y2) + m_reach);
        }
        for (int64_t row = GetCell(top); row <= GetCell(bottom); ++row)
          AddTo(m_cells[GetKey(column, row)], {&line, i, i + 1});
      }
    }
  }

  /// Within the reach.
  bool RunBy(JOV_Point<double> place) const {
    const auto isNear = [&](const Stretch& stretch) { return Passes(stretch, place); };
    const auto cell = m_cells.find(GetKey(GetCell(place.x), GetCell(place.y)));
    return (cell != m_cells.end() && std::ranges::any_of(cell->second, isNear)) ||
           std::ranges::any_of(m_Long, isNear);
  }

 private:
  static constexpr double kCell = 16, kFew = 2000;

  struct Stretch {
    const Line* line;
    uint32_t first, last;
  };

  // Segments arrive in order, so one that goes on from the last entry only lengthens it: 0 to 1
  // and 1 to 2 become 0 to 2.
  static void AddTo(std::vector<Stretch>& cell, const Stretch& next) {
    if (!cell.empty() && cell.back().line == next.line && cell.back().last == next.first)
      cell.back().last = next.last;
    else
      cell.push_back(next);
  }
  bool Passes(const Stretch& stretch, JOV_Point<double> place) const {
    const Line& line = *stretch.line;
    for (uint32_t i = stretch.first; i < stretch.last; ++i)
      if (GetPointSegmentDistance(place, {line[i].x, line[i].y}, {line[i + 1].x, line[i + 1].y}) <=
          m_reach)
        return true;
    return false;
  }
  static int64_t GetCell(double coordinate) { return int64_t(std::floor(coordinate / kCell)); }
  static uint64_t GetKey(int64_t column, int64_t row) {
    // Two cells far apart can share a key. That only makes a list longer, since Passes measures
    // the true distance.
    return uint64_t(column) * 0x1'0000'0001 + uint64_t(row);
  }

  double m_reach;
  std::vector<Stretch> m_Long;  // they would lie in too many cells
  std::unordered_map<uint64_t, std::vector<Stretch>> m_cells;
};

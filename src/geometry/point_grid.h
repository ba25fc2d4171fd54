#pragma once

#include <cmath>
#include <cstdint>
#include <unordered_map>
#include <vector>

#include "foundation/point.h"

/// Finds the numbered points that lie near a place without looking at the others.
class PointGrid {
 public:
  explicit PointGrid(double reach) : m_reach(reach) {}

  void Add(JOV_Point<double> point, size_t number) {
    m_cells[GetKey(GetCell(point.x), GetCell(point.y))].push_back(number);
  }

  /// Calls `visit` with the numbers of all points within the reach in x and in y, and of some more.
  template <class Visit>
  void VisitNear(JOV_Point<double> place, Visit&& visit) const {
    const int64_t column = GetCell(place.x), row = GetCell(place.y);
    for (int64_t x = column - 1; x <= column + 1; ++x)
      for (int64_t y = row - 1; y <= row + 1; ++y)
        if (const auto cell = m_cells.find(GetKey(x, y)); cell != m_cells.end())
          for (const size_t number : cell->second) visit(number);
  }

 private:
  int64_t GetCell(double coordinate) const { return int64_t(std::floor(coordinate / m_reach)); }
  static uint64_t GetKey(int64_t column, int64_t row) {
    return uint64_t(column) * 0x1'0000'0001 + uint64_t(row);
  }

  double m_reach;
  std::unordered_map<uint64_t, std::vector<size_t>> m_cells;
};

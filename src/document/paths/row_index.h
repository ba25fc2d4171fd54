#pragma once

#include <cstdint>
#include <limits>
#include <span>
#include <vector>

/// Finds the pieces of an outline at a height without looking at the others.
class RowIndex {
 public:
  struct Range {
    double top;
    double bottom;
  };

  /// The ranges of all pieces, in the order of their numbers.
  explicit RowIndex(std::span<const Range> pieces);

  /// The numbers of all pieces that reach this height, and of some others nearby.
  std::span<const uint32_t> At(double y) const;
  /// Calls `visit` with such numbers for a range of heights until it answers true, and tells
  /// whether it did. A piece may be visited more than once.
  template <class Visit>
  bool AnyIn(Range range, Visit&& visit) const {
    if (!(range.top <= m_bottom && range.bottom >= m_top)) return false;
    const size_t last = RowAt(range.bottom);
    for (size_t row = RowAt(range.top); row <= last; ++row)
      for (uint32_t piece : Row(row))
        if (visit(piece)) return true;
    return false;
  }

 private:
  size_t RowAt(double y) const;
  std::span<const uint32_t> Row(size_t row) const {
    return {m_pieces.data() + m_starts[row], m_pieces.data() + m_starts[row + 1]};
  }

  double m_top = std::numeric_limits<double>::infinity();
  double m_bottom = -std::numeric_limits<double>::infinity();
  double m_rowHeight = 0;
  std::vector<uint32_t> m_starts;  // of each row in m_pieces, and the end of the last
  std::vector<uint32_t> m_pieces;
};

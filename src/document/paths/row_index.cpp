/*
 * Sorts the pieces of an outline into rows of equal height, so that a lookup reads one row's list.
 * The constructor counts entries per row, turns the counts into offsets and fills one shared
 * array. Building and lookups both use RowAt, so they agree on where a height belongs.
 */
#include "document/paths/row_index.h"

#include <algorithm>
#include <cmath>

RowIndex::RowIndex(std::span<const Range> pieces) {
  if (pieces.empty()) return;
  m_top = pieces.front().top;
  m_bottom = pieces.front().bottom;
  double sum = 0;
  for (const Range& piece : pieces) {
    m_top = std::min(m_top, piece.top);
    m_bottom = std::max(m_bottom, piece.bottom);
    sum += piece.bottom - piece.top;
  }
  // Rows as high as the average piece: then a piece lies in two or three of them, and no outline
  // needs more memory than its own nodes take.
  const double height = m_bottom - m_top;
  // Ten pieces 20 high over a height of 100 give 100 * 10 / 200 = 5 rows. Flat pieces with a sum
  // of 0 give infinity or NaN, which the next line limits.
  const double rows = std::floor(height * static_cast<double>(pieces.size()) / sum);
  const size_t count = rows >= 1 ? static_cast<size_t>(std::min(rows, 1.0 * pieces.size())) : 1;
  m_rowHeight = height / static_cast<double>(count);

  m_starts.assign(count + 1, 0);
  for (const Range& piece : pieces)
    for (size_t row = RowAt(piece.top); row <= RowAt(piece.bottom); ++row) ++m_starts[row + 1];
  for (size_t row = 0; row < count; ++row) m_starts[row + 1] += m_starts[row];
  m_pieces.resize(m_starts[count]);
  std::vector<uint32_t> next(m_starts.begin(), m_starts.end() - 1);
  for (uint32_t i = 0; i < pieces.size(); ++i)
    for (size_t row = RowAt(pieces[i].top); row <= RowAt(pieces[i].bottom); ++row)
      m_pieces[next[row]++] = i;
}

size_t RowIndex::RowAt(double y) const {
  const size_t last = m_starts.size() - 2;
  const double row = (y - m_top) / m_rowHeight;
  // The bottom edge would land one row too far; NaN, from a row height of 0, becomes row 0.
  return row > 0 ? static_cast<size_t>(std::min(row, static_cast<double>(last))) : 0;
}

std::span<const uint32_t> RowIndex::At(double y) const {
  // An empty index fails here by its infinite bounds, before RowAt needs m_starts.
  if (!(y >= m_top && y <= m_bottom)) return {};
  return Row(RowAt(y));
}

/*
 * Collects steps in the covered height along one row and turns them into runs or pixel averages,
 * or marks ranges of cells. Steps are stored as changes from left to right, so they can be added
 * in any order, and GetRuns and GetHeights sum them up. Marked cells hold their final state
 * directly.
 */
#include "geometry/engine/scan_lines.h"

#include <algorithm>
#include <cmath>

void RunLine::AddStep(double x0, double x1, double height) {
  if (x0 > x1) std::swap(x0, x1);
  if (x0 == x1) {
    m_bends.push_back({x0, height, 0});
    return;
  }
  // The first bend starts the slope and the second takes it back: a step of 1 from 2 to 4 adds 0.5
  // at 2 and removes it at 4.
  m_bends.push_back({x0, 0, height / (x1 - x0)});
  m_bends.push_back({x1, 0, -height / (x1 - x0)});
}

std::vector<RunLine::Run> RunLine::GetRuns() const {
  constexpr double kNothing = 1e-9;
  std::vector<Bend> bends = m_bends;
  std::sort(bends.begin(), bends.end(), [](const Bend& a, const Bend& b) { return a.x < b.x; });
  std::vector<Run> runs;
  double height = 0;
  double slope = 0;
  for (std::size_t i = 0; i + 1 < bends.size(); ++i) {
    height += bends[i].jump;
    slope += bends[i].slope;
    const double width = bends[i + 1].x - bends[i].x;
    // Bends at the same place are added up before a run starts there.
    if (width == 0) continue;
    const double start = height;
    height += slope * width;
    if (std::max(std::abs(start), std::abs(height)) > kNothing)
      runs.push_back({bends[i].x, bends[i + 1].x, start, height});
  }
  return runs;
}

void AlphaLine::AddStep(double x0, double x1, double height) {
  if (x0 > x1) std::swap(x0, x1);
  const double count = static_cast<double>(m_changes.size());
  // The height summed up from the left end of the row to a place in it.
  const auto sum = [&](double x) {
    if (x <= x0) return 0.0;
    if (x >= x1) return height * (x - (x0 + x1) / 2);
    return height * (x - x0) * (x - x0) / (x1 - x0) / 2;
  };
  // From the pixel that the step begins in, or the first of the row, to the first one beyond it.
  const double first = std::clamp(std::floor(x0) - m_first, 0.0, count);
  // The pixel after the step completes the change: a step of 1 from 0.25 to 0.75 adds 0.5 to pixel
  // 0 and 0.5 to pixel 1. A step left of the row gives its whole height to the first pixel.
  const double last = std::clamp(std::floor(x1) - m_first + 2, std::min(first + 1, count), count);
  double before = 0;
  for (int i = static_cast<int>(first); i < last; ++i) {
    const double pixel = sum(m_first + i + 1.0) - sum(m_first + i);
    m_changes[i] += pixel - before;
    before = pixel;
  }
}

std::vector<double> AlphaLine::GetHeights() const {
  std::vector<double> heights(m_changes.size());
  double height = 0;
  for (std::size_t i = 0; i < heights.size(); ++i) heights[i] = height += m_changes[i];
  return heights;
}

void MaskLine::MarkRange(Cover cover, double x0, double x1) {
  if (x0 >= x1) return;
  const double count = static_cast<double>(m_cells.size());
  const auto cell = [&](double x) { return (x - m_first) * m_cellsPerPixel; };
  // Rounding outwards takes in cells that the range only partly covers.
  const auto first = static_cast<std::size_t>(std::clamp(std::floor(cell(x0)), 0.0, count));
  const auto last = static_cast<std::size_t>(std::clamp(std::ceil(cell(x1)), 0.0, count));
  for (std::size_t i = first; i < last; ++i)
    if (m_cells[i] != Cover::Partial) m_cells[i] = cover;
}

/*
 * Keeps the line type that LT and UL commands set and turns it into lengths of dashes and gaps.
 * Choose and Define only store what they are given; GetDashes works the pattern out afresh at each
 * call, so a later UL also changes a type that is already chosen.
 */
#include "formats/other/plotter/hpgl_line_types.h"

#include <algorithm>
#include <cmath>
#include <numeric>

// A negative type is fitted to each line by the plotter; here it has its plain length. Type 0, a
// dot at every point, comes as the dotted line.
void HpglLineTypes::Choose(const Numbers& numbers) {
  constexpr double kTheOneBefore = 99;
  if (numbers.empty()) {
    m_bSolid = true;
  } else if (numbers[0] == kTheOneBefore) {
    // The type and its length outlast a solid line, so 99 can bring them back; if no type was ever
    // chosen, the line stays solid.
    m_bSolid = !m_type;
  } else if (std::abs(numbers[0]) <= kTypes) {
    m_bSolid = false;
    // Type 3 becomes index 2, and so does -3; type 0 would give -1 and is raised to 0, the index
    // of type 1.
    m_type = std::max(int(std::abs(numbers[0])) - 1, 0);
    if (numbers.size() > 1 && numbers[1] > 0) m_dLength = numbers[1];
    if (numbers.size() > 2) m_bMillimeters = numbers[2] == 1;
  }
}

void HpglLineTypes::Define(const Numbers& numbers) {
  constexpr size_t kMostShares = 20;
  if (numbers.empty()) m_defined = {};
  if (numbers.empty() || numbers.size() > 1 + kMostShares) return;
  const double type = std::abs(numbers[0]);
  const Numbers shares(numbers.begin() + 1, numbers.end());
  // A type without shares stores an empty list, for which GetDashes takes the usual pattern.
  if (type >= 1 && type <= kTypes && std::ranges::all_of(shares, [](double x) { return x >= 0; }))
    m_defined[int(type) - 1] = shares;
}

HpglLineTypes::Numbers HpglLineTypes::GetDashes(double diagonal) const {
  static const Numbers kUsual[kTypes] = {{0, 100},
                                         {50, 50},
                                         {70, 30},
                                         {80, 10, 0, 10},
                                         {70, 10, 10, 10},
                                         {50, 10, 10, 10, 10, 10},
                                         {70, 10, 0, 10, 0, 10},
                                         {50, 10, 0, 10, 10, 10, 0, 10}};
  constexpr double kUnitsPerMillimeter = 40;
  if (m_bSolid) return {};
  // There is a type here, since Choose clears m_bSolid only when m_type is set.
  Numbers dashes = m_defined[*m_type].empty() ? kUsual[*m_type] : m_defined[*m_type];
  const double length = m_dLength * (m_bMillimeters ? kUnitsPerMillimeter : diagonal / 100);
  // Shares need not add up to 100. With a length of 4 percent and a diagonal of 10000 the pattern
  // is 400 long, so {50, 50} is scaled by 4 to 200 and 200. Shares that add up to 0 give no finite
  // scale and end as a solid line.
  const double scale = length / std::accumulate(dashes.begin(), dashes.end(), 0.0);
  if (dashes.size() < 2 || !(scale > 0) || !std::isfinite(scale)) return {};
  if (dashes.size() % 2 != 0) dashes.push_back(0);  // the last dash runs on into the first
  for (double& dash : dashes) dash *= scale;
  return dashes;
}

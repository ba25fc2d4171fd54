/*
 * Normalizing gathers the lengths in use at the front, zeros behind them, so that Equals need
 * compare only that part.
 */
#include "foundation/stroke_dash.h"

#include <algorithm>

void JOV_VektStrokeDash::Set(const std::array<double, 10>& lengths) {
  m_fLengths = lengths;
  m_bCustom = false;
  Normalize();
}

void JOV_VektStrokeDash::Normalize() {
  const auto end = std::find(m_fLengths.begin(), m_fLengths.end(), 0.0);
  m_nCount = static_cast<int>(end - m_fLengths.begin());
  std::fill(end, m_fLengths.end(), 0.0);
  if (m_nCount % 2 == 0) return;
  // An odd count is 9 at most, so there is room: 5, 2, 3 becomes 5, 2, 3, 3.
  m_fLengths[m_nCount] = m_fLengths[m_nCount - 1];
  ++m_nCount;
}

bool JOV_VektStrokeDash::Equals(const JOV_VektStrokeDash& other) const {
  return m_bCustom == other.m_bCustom && m_nCount == other.m_nCount &&
         std::equal(m_fLengths.begin(), m_fLengths.begin() + m_nCount, other.m_fLengths.begin());
}

#pragma once

#include <array>

/// The dash pattern of a stroked outline: a dash, a gap, a dash, a gap, in the document's units.
struct JOV_VektStrokeDash {
  std::array<double, 10> m_fLengths = {};
  bool m_bCustom = false;  // of the user's own set
  int m_nCount = 0;        // lengths in use, always even; 0 for a solid line

  /// Takes the lengths up to the first 0. Where a gap is missing at the end, the last dash gives
  /// it.
  void Set(const std::array<double, 10>& lengths);
  /// Counts the lengths anew after they have been changed.
  void Normalize();
  /// The same kind and the same lengths in use.
  bool Equals(const JOV_VektStrokeDash& other) const;
};

#pragma once

#include <array>
#include <optional>
#include <vector>

/// The dashes with which a plotter draws, as the commands LT and UL set them.
class HpglLineTypes {
 public:
  using Numbers = std::vector<double>;

  /// LT: a type, the length of its pattern, and 1 when that is in millimetres. Without a type the
  /// line is solid.
  void Choose(const Numbers& numbers);
  /// UL: a type, and the shares of its dashes and gaps. What is not given is as it was at first.
  void Define(const Numbers& numbers);

  /// Dashes and gaps in plotter units; none for a solid line. A length that is not in millimetres
  /// is a percentage of the diagonal between the scaling points.
  Numbers GetDashes(double diagonal) const;

 private:
  static constexpr int kTypes = 8;

  std::optional<int> m_type;  // counted from 0
  bool m_bSolid = true;
  double m_dLength = 4;
  bool m_bMillimeters = false;
  std::array<Numbers, kTypes> m_defined;
};

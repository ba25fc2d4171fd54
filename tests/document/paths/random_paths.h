#pragma once

#include <random>

#include "document/paths/path.h"

/// Wavy closed outlines and open strokes of lines and curves, the same ones in every run.
class RandomPaths {
 public:
  double Number(double from, double to) {
    return std::uniform_real_distribution<double>(from, to)(m_random);
  }
  int Index(size_t count) { return static_cast<int>(m_random() % count); }

  /// Around a centre, at most 1.3 times the radius away from it.
  JOV_VektPath Blob(JOV_Point<double> center, double radius, int corners) {
    JOV_VektPath path;
    for (int corner = 0; corner < corners; ++corner) {
      const auto at = [&](double part) {
        const double angle = (corner + part) / corners * 6.283185307179586;
        const double r = radius * Number(0.7, 1.3);
        return center + JOV_Point<double>{r * std::cos(angle), r * std::sin(angle)};
      };
      if (corner == 0 || Index(3) == 0) {
        const auto p = at(0);
        path.LineTo(p.x, p.y);
      } else {
        const auto p1 = at(-0.7), p2 = at(-0.3), p3 = at(0);
        path.CurveTo(p1.x, p1.y, p2.x, p2.y, p3.x, p3.y);
      }
    }
    path.Close();
    return path;
  }

 private:
  std::mt19937 m_random{7};
};

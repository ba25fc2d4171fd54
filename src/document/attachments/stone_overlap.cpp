#include <algorithm>
#include <set>

#include "document/attachments/rhinestones.h"
#include "geometry/plane.h"
#include "geometry/units.h"

bool DoStonesOverlap(const std::vector<JOV_Rect<double>>& stones) {
  // A line sweeps over them from left to right, and meets both sides of each.
  constexpr double kRounding = 4 * kSizeSlack;
  struct Side {
    double x;
    bool isRight;
    size_t stone;
  };
  std::vector<Side> sides;
  for (size_t i = 0; i < stones.size(); ++i)
    if (stones[i].Width() > kRounding) {
      sides.push_back({stones[i].left + kRounding / 2, false, i});
      sides.push_back({stones[i].right - kRounding / 2, true, i});
    }
  std::ranges::sort(sides, {}, &Side::x);

  // Those under the line, by height. Before any two overlap, they are neighbours here.
  std::set<std::pair<double, size_t>> crossed;
  const auto overlapsLast = [&](auto next) {
    if (next == crossed.begin() || next == crossed.end()) return false;
    const JOV_Rect<double>&a = stones[std::prev(next)->second], &b = stones[next->second];
    return GetPointDistance(a.Center(), b.Center()) < (a.Width() + b.Width()) / 2 - kRounding;
  };
  return std::ranges::any_of(sides, [&](const Side& side) {
    const auto place = crossed.emplace(stones[side.stone].Center().y, side.stone).first;
    if (side.isRight) return overlapsLast(crossed.erase(place));
    return overlapsLast(place) || overlapsLast(std::next(place));
  });
}

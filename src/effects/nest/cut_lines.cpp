#include "effects/nest/cut_lines.h"

#include <algorithm>
#include <cstdint>
#include <numbers>
#include <tuple>

#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Box = JOV_Rect<double>;
using Parts = std::vector<PrintAndCutPart>;
constexpr double kAlike = 0.1;

/// A print and its line.
using Pairs = std::vector<std::pair<size_t, size_t>>;

/// Little for a line that runs evenly around the print, and close to it.
double GetMisfit(const Box& print, const Box& line) {
  const auto [least, most] = std::minmax({print.left - line.left, print.top - line.top,
                                          line.right - print.right, line.bottom - print.bottom});
  return std::max(-least, most) + most - least;
}

/// Tells places apart, so that of thousands of prints few are looked at.
double GetPlaceKey(const Box& box) { return box.left + std::numbers::phi * box.top; }

/// With all copies of the print that lie so in copies of the line. The prints are sorted by place.
Pairs PairCopies(const Parts& parts, const std::vector<size_t>& lines,
                 const std::vector<size_t>& prints, size_t print, size_t line) {
  Pairs pairs{{print, line}};
  std::vector<bool> isTaken(parts.size());  // of prints that lie on each other, by one
  isTaken[print] = true;
  const Box& first = parts[line].box;
  const auto getKey = [&parts](size_t i) { return GetPlaceKey(parts[i].box); };
  for (const size_t copy : lines) {
    const Box& box = parts[copy].box;
    const double x = box.left - first.left, y = box.top - first.top;
    if (copy == line || !AreEdgesNear(box, first.Moved(x, y), kAlike)) continue;
    const Box place = parts[print].box.Moved(x, y);
    const double key = GetPlaceKey(place), reach = 3 * kAlike;
    for (auto other = std::ranges::lower_bound(prints, key - reach, {}, getKey);
         other != prints.end() && getKey(*other) <= key + reach; ++other) {
      if (isTaken[*other] || parts[*other].cutLine.value_or(copy) != copy ||
          !AreEdgesNear(parts[*other].box, place, kAlike))
        continue;
      isTaken[*other] = true;
      pairs.push_back({*other, copy});
      break;
    }
  }
  return pairs;
}

}  // namespace

void FindCutLines(std::vector<PrintAndCutPart>& parts, HeldBy by, const Cancel& cancel) {
  std::vector<size_t> lines, prints;
  std::vector<int64_t> layers;  // each has prints, and the lines that follow them
  for (size_t i = 0; i < parts.size(); ++i) {
    const bool isNext = i > 0 && parts[i - 1].isLine && !parts[i].isLine;
    layers.push_back(i == 0 ? 0 : layers.back() + isNext);
    (parts[i].isLine ? lines : prints).push_back(i);
  }
  std::ranges::stable_sort(prints, {}, [&](size_t i) { return GetPlaceKey(parts[i].box); });
  // Where the topmost of all is a line and the lowest isn't, lines lie over their prints.
  const int side = parts.empty() ? 0 : parts.back().isLine - parts.front().isLine;
  for (size_t print = 0; print < parts.size() && !cancel.IsCancelled(); ++print) {
    if (parts[print].isLine || parts[print].cutLine) continue;
    const Box& box = parts[print].box;
    const auto isAround = [&](size_t line) {
      const Box& room = parts[line].box;
      if (by == HeldBy::kMiddle) return room.Contains(box.Center());
      return !(parts[line].isFilled && print < line) && Grown(room, kSamePoint).Contains(box);
    };
    std::vector<size_t> around;
    std::ranges::copy_if(lines, std::back_inserter(around), isAround);
    if (around.size() == 1) parts[print].cutLine = around[0];
    if (around.size() < 2) continue;
    Pairs best;
    std::tuple<size_t, int64_t, bool, double> bestRank;
    for (const size_t line : around) {
      Pairs pairs = PairCopies(parts, lines, prints, print, line);
      const int64_t up = layers[line] - layers[print];
      const std::tuple rank(parts.size() - pairs.size(), up >= 0 ? up : -1 - up,
                            up >= 0 ? side < 0 : side > 0, GetMisfit(box, parts[line].box));
      if (!best.empty() && !(rank < bestRank)) continue;
      best = std::move(pairs);
      bestRank = rank;
    }
    for (const auto& [copy, line] : best) parts[copy].cutLine = line;
  }
}

#pragma once

#include <algorithm>
#include <numeric>
#include <vector>

/// Puts an entry before the one that is at `to` now, or last, as when a tab is dragged. False when
/// there is no such entry or it is there already.
template <class T>
bool MoveBefore(std::vector<T>& list, int from, int to) {
  from = std::max(from, 0);
  to = std::clamp(to, 0, int(list.size()));
  if (from >= int(list.size()) || to == from || to == from + 1) return false;
  const auto moved = list.begin() + from;
  if (from < to)
    std::rotate(moved, moved + 1, list.begin() + to);
  else
    std::rotate(list.begin() + to, moved, moved + 1);
  return true;
}

/// By a place for each entry. Those that have the same stay in their order.
template <class T>
void SortByPlaces(std::vector<T>& list, const std::vector<size_t>& places) {
  std::vector<size_t> order(list.size());
  std::iota(order.begin(), order.end(), 0);
  std::ranges::stable_sort(order, {}, [&](size_t i) { return places[i]; });
  std::vector<T> sorted;
  for (const size_t i : order) sorted.push_back(std::move(list[i]));
  list = std::move(sorted);
}

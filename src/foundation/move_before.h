#pragma once

#include <algorithm>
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

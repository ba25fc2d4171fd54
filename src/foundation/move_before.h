#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

/// Dragging a row of a list: the item at `from` lands before the one that is at `to` now, or at the
/// end. False when there is no such item.
template <class T>
bool MoveBefore(std::vector<T>& items, int64_t from, int64_t to) {
  if (from < 0 || from >= std::ssize(items)) return false;
  const auto item = items.begin() + from;
  const auto place = items.begin() + std::clamp<int64_t>(to, 0, std::ssize(items));
  if (place < item) std::rotate(place, item, item + 1);
  if (place > item) std::rotate(item, item + 1, place);
  return true;
}

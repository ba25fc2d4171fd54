/*
 * Packs equal boxes into a room as a few blocks, and finds the room beside something that is
 * taken. Fill tries a block along one side and calls itself for the strip that remains. LayInRows
 * repeats this in ever narrower rooms while the wanted number still fits, then turns the blocks
 * into single boxes.
 */
#include "effects/nest/rows.h"

#include <algorithm>

namespace {

using Rect = JOV_Rect<double>;
using Point = JOV_Point<double>;

/// Boxes that all lie the same way, side by side and below each other.
struct Block {
  // The size as the box lies in this block, so with its sides swapped when it is turned.
  Point corner, box;
  size_t across, down;
};
struct Layout {
  size_t count = 0;
  std::vector<Block> blocks;
};

/// The first block is as high or as wide as the room, and the others share what it leaves.
Layout Fill(const Rect& room, Point box, bool bMayTurn, size_t count, int blocks) {
  // Keeps the last box when rounding makes a room a trace too small: 29.9999999 still holds three
  // boxes of 10.
  constexpr double kHair = 1e-6;
  Layout best;
  const auto tryBlock = [&](const Block& block, const Rect& rest) {
    // The area limits what the rest can hold. With 10 boxes as the best, a block of 6 and a rest
    // for 4.5 can't reach 11 and is skipped.
    const double most = rest.Width() * rest.Height() / (box.x * box.y);
    if (double(block.across * block.down) + most + kHair < double(best.count + 1)) return;
    Layout layout = blocks > 1 ? Fill(rest, box, bMayTurn, count, blocks - 1) : Layout();
    layout.count += block.across * block.down;
    if (layout.count <= best.count) return;
    layout.blocks.push_back(block);
    best = std::move(layout);
  };
  for (const bool isTurned : {false, true}) {
    if (isTurned) std::swap(box.x, box.y);
    if (isTurned && !bMayTurn) break;
    const auto across = size_t(std::max(0.0, room.Width() + kHair) / box.x);
    const auto down = size_t(std::max(0.0, room.Height() + kHair) / box.y);
    const Point corner(room.left, room.top);
    // In a room of 10 by 12, boxes of 6 by 4 give a column of three, and the strip of 4 by 12
    // beside it takes two turned ones.
    for (size_t i = across; i > 0 && down > 0 && best.count < count; --i)
      tryBlock({corner, box, i, down},
               {room.left + double(i) * box.x, room.top, room.right, room.bottom});
    for (size_t i = down; i > 0 && across > 0 && best.count < count; --i)
      tryBlock({corner, box, across, i},
               {room.left, room.top + double(i) * box.y, room.right, room.bottom});
  }
  return best;
}

}  // namespace

std::vector<Rect> LayInRows(const Rect& room, Point box, bool bMayTurn, size_t count) {
  constexpr int kBlocks = 3;
  constexpr double kStep = 0.1;
  Rect used = room;
  Layout best = Fill(used, box, bMayTurn, count, kBlocks);
  // The room loses a step at its right whenever all boxes still fit, and otherwise keeps its width
  // for the next, half as large step. If even the full room is too small, it isn't narrowed.
  for (double step = room.Width() / 2; step > kStep && best.count >= count; step /= 2) {
    const Rect less{used.left, used.top, used.right - step, used.bottom};
    Layout layout = Fill(less, box, bMayTurn, count, kBlocks);
    if (layout.count < count) continue;
    used = less;
    best = std::move(layout);
  }
  std::vector<Rect> places;
  for (const auto& [corner, size, across, down] : best.blocks)
    for (size_t i = 0; i < across * down; ++i)
      places.push_back(Rect{0, 0, size.x, size.y}.Moved(corner.x + double(i / down) * size.x,
                                                        corner.y + double(i % down) * size.y));
  // A layout may hold more than `count`; sorted like this, the surplus cut off below is what
  // reaches farthest right.
  std::ranges::stable_sort(places, {}, &Rect::right);
  places.resize(std::min(places.size(), count));
  return places;
}

Rect GetLargestBeside(const Rect& room, const Rect& taken) {
  if (taken == Rect()) return room;
  const auto getArea = [](const Rect& rect) { return rect.Width() * rect.Height(); };
  // The strips run the full length of their side and overlap at the corners. With 20 by 20 taken
  // in a corner of 100 by 50, the one beside it has 80 * 50 = 4000 and wins over 100 * 30 = 3000.
  return std::ranges::max({Rect{taken.right, room.top, room.right, room.bottom},
                           Rect{room.left, room.top, taken.left, room.bottom},
                           Rect{room.left, taken.bottom, room.right, room.bottom},
                           Rect{room.left, room.top, room.right, taken.top}},
                          {}, getArea);
}

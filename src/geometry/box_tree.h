#pragma once

#include <cstdint>
#include <functional>
#include <vector>

#include "foundation/rect.h"

/// Boxes, arranged for finding those that enclose another, or for taking them out one by one by
/// their distance from a point. Answers are the numbers by which it was given the boxes.
class BoxTree {
 public:
  using Box = JOV_Rect<double>;

  BoxTree(size_t count, const std::function<Box(size_t)>& getBox);

  /// All of them, near ones together: questions in this order find what they need in the cache.
  std::vector<size_t> GetNeighbourOrder() const;
  /// The lowest number from `from` on whose box encloses this one; SIZE_MAX for none. Not after any
  /// was taken out.
  size_t FindEnclosing(const Box& box, size_t from) const {
    return FindEnclosing(1, box, from, SIZE_MAX);
  }
  /// The first of those that are equally near. There must be one left.
  size_t TakeNearest(JOV_Point<double> point);

 private:
  struct Item {
    Box box;
    size_t nIndex;
  };
  /// The root is node 1, the halves of node n are 2n and 2n + 1; only the leaves hold items.
  struct Node {
    Box around;
    uint32_t nFirst = 0;
    uint32_t nLeft = 0;  // items below it that are not taken; those of a leaf come first
    uint32_t nLowest = UINT32_MAX, nHighest = 0;  // of their numbers
  };
  struct Nearest;

  bool IsLeaf(size_t node) const { return 2 * node >= m_vNodes.size(); }
  void Build(size_t node, size_t begin, size_t end, Box cell);
  /// The same within a node and below `end`, which it answers for none.
  size_t FindEnclosing(size_t node, const Box& box, size_t from, size_t end) const;
  void FindNearest(size_t node, Nearest& nearest) const;

  std::vector<Item> m_vItems;
  std::vector<Node> m_vNodes;
  size_t m_nLastLeaf;  // where the next search begins
};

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
  void FindEnclosing(const Box& box, std::vector<size_t>& found) const;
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
  };
  struct Nearest;

  bool IsLeaf(size_t node) const { return 2 * node >= m_vNodes.size(); }
  void Build(size_t node, size_t begin, size_t end, Box cell);
  void FindEnclosing(size_t node, const Box& box, std::vector<size_t>& found) const;
  void FindNearest(size_t node, Nearest& nearest) const;

  std::vector<Item> m_vItems;
  std::vector<Node> m_vNodes;
  size_t m_nLastLeaf;  // where the next search begins
};

#pragma once

#include <cstdint>
#include <vector>

#include "foundation/rect.h"

/// Boxes, arranged for finding those that enclose another, and for taking them out one by
/// one by their distance from a point. Answers are places in the vector it was made from.
class BoxTree {
 public:
  using Box = JOV_Rect<double>;

  explicit BoxTree(const std::vector<Box>& boxes);

  /// All of them, near ones together: questions in this order find what they need in the cache.
  std::vector<size_t> GetNeighbourOrder() const;
  void FindEnclosing(const Box& box, std::vector<size_t>& found) const;
  /// The first of those that are equally near. There must be one left.
  size_t TakeNearest(JOV_Point<double> point);

 private:
  /// Each node is an item, in the middle of its range, and knows what is below it.
  struct Node {
    Box box;
    Box around;
    uint32_t nIndex;
    uint32_t nLeft;  // itself and those below it that are not taken
    bool bTaken = false;
  };
  struct Nearest;

  void Build(size_t begin, size_t end);
  void FindEnclosing(size_t begin, size_t end, const Box& box, std::vector<size_t>& found) const;
  void FindNearest(size_t begin, size_t end, Nearest& nearest) const;

  std::vector<Node> m_vNodes;
};

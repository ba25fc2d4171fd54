/*
 * Keeps the boxes in one array that is its own balanced tree: the middle of a range is its root,
 * and what lies before and after are its two halves, so no links are stored. Build arranges the
 * array once and gives each root the bounds of its range and the count of boxes still to be taken.
 * The searches walk the same ranges and skip those that the bounds rule out. TakeNearest also
 * marks what it finds, which changes what the next call can find.
 */
#include "cutting/job/box_tree.h"

#include <algorithm>
#include <cmath>

namespace {

// Zero for a point inside. It stays squared, as it is only compared: a box from 10 to 20 is 3 away
// from x = 23, which adds 9.
double GetSquaredDistance(const BoxTree::Box& box, JOV_Point<double> point) {
  const double x = std::max({box.left - point.x, point.x - box.right, 0.0});
  const double y = std::max({box.top - point.y, point.y - box.bottom, 0.0});
  return x * x + y * y;
}

size_t Middle(size_t begin, size_t end) { return begin + (end - begin) / 2; }

}  // namespace

struct BoxTree::Nearest {
  JOV_Point<double> point;
  double dSquared = HUGE_VAL;
  size_t nNode = 0;
  uint32_t nIndex = UINT32_MAX;
};

BoxTree::BoxTree(const std::vector<Box>& boxes) {
  m_vNodes.reserve(boxes.size());
  for (const Box& box : boxes) m_vNodes.push_back({box, box, uint32_t(m_vNodes.size())});
  Build(0, boxes.size());
}

void BoxTree::Build(size_t begin, size_t end) {
  if (begin == end) return;
  Box around = m_vNodes[begin].box;
  for (size_t i = begin; i < end; ++i) {
    const Box& box = m_vNodes[i].box;
    around = {std::min(around.left, box.left), std::min(around.top, box.top),
              std::max(around.right, box.right), std::max(around.bottom, box.bottom)};
  }
  const size_t middle = Middle(begin, end);
  const auto first = m_vNodes.begin();
  // Parts the range around its middle without sorting the halves. It moves nodes about, so the
  // bounds are stored only afterwards.
  std::ranges::nth_element(first + begin, first + middle, first + end, {},
                           [bWide = around.Width() > around.Height()](const Node& node) {
                             return bWide ? node.box.Center().x : node.box.Center().y;
                           });
  m_vNodes[middle].around = around;
  m_vNodes[middle].nLeft = uint32_t(end - begin);
  Build(begin, middle);
  Build(middle + 1, end);
}

std::vector<size_t> BoxTree::GetNeighbourOrder() const {
  std::vector<size_t> order;
  order.reserve(m_vNodes.size());
  for (const Node& node : m_vNodes) order.push_back(node.nIndex);
  return order;
}

void BoxTree::FindEnclosing(const Box& box, std::vector<size_t>& found) const {
  found.clear();
  FindEnclosing(0, m_vNodes.size(), box, found);
}

void BoxTree::FindEnclosing(size_t begin, size_t end, const Box& box,
                            std::vector<size_t>& found) const {
  const size_t middle = Middle(begin, end);
  if (begin == end || !m_vNodes[middle].around.Contains(box)) return;
  if (m_vNodes[middle].box.Contains(box)) found.push_back(m_vNodes[middle].nIndex);
  FindEnclosing(begin, middle, box, found);
  FindEnclosing(middle + 1, end, box, found);
}

void BoxTree::FindNearest(size_t begin, size_t end, Nearest& nearest) const {
  const size_t middle = Middle(begin, end);
  if (begin == end) return;
  const Node& node = m_vNodes[middle];
  // A range that is just as near is still searched, since it may hold a lower number, which wins a
  // tie.
  if (node.nLeft == 0 || GetSquaredDistance(node.around, nearest.point) > nearest.dSquared) return;
  const double squared = GetSquaredDistance(node.box, nearest.point);
  if (!node.bTaken && std::pair(squared, node.nIndex) < std::pair(nearest.dSquared, nearest.nIndex))
    nearest = {nearest.point, squared, middle, node.nIndex};
  const JOV_Point<double> toPoint = nearest.point - node.box.Center();
  // The axis by which Build parted this range. The half on the point's side goes first, as a near
  // find there lets more of the other be skipped.
  const bool bLowFirst = (node.around.Width() > node.around.Height() ? toPoint.x : toPoint.y) < 0;
  if (bLowFirst) FindNearest(begin, middle, nearest);
  FindNearest(middle + 1, end, nearest);
  if (!bLowFirst) FindNearest(begin, middle, nearest);
}

size_t BoxTree::TakeNearest(JOV_Point<double> point) {
  Nearest nearest{point};
  FindNearest(0, m_vNodes.size(), nearest);
  m_vNodes[nearest.nNode].bTaken = true;
  // Goes down to the taken node by its place alone, so that each root on the way counts one less.
  for (size_t begin = 0, end = m_vNodes.size();;) {
    const size_t middle = Middle(begin, end);
    --m_vNodes[middle].nLeft;
    if (middle == nearest.nNode) return nearest.nIndex;
    if (nearest.nNode < middle)
      end = middle;
    else
      begin = middle + 1;
  }
}

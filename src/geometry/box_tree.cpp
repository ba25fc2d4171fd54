/*
 * Keeps numbered boxes in a balanced binary tree to find the lowest-numbered box that encloses
 * another, or the remaining box nearest to a point. Build gives each node the box around its items
 * and the range of their numbers, and both searches use these to skip whole subtrees. The nodes
 * lie in one array, the root at 1 and the children of n at 2n and 2n + 1. TakeNearest removes what
 * it finds by lowering the counts from its leaf up to the root.
 */
#include "geometry/box_tree.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <span>

#include "geometry/plane.h"

namespace {

using Box = BoxTree::Box;

constexpr size_t kMostPerLeaf = 16;
constexpr Box kAroundNothing{HUGE_VAL, HUGE_VAL, -HUGE_VAL, -HUGE_VAL};

// Zero inside the box; from (13, 14) to a box from 0 to 10 both ways it is 9 + 16 = 25. The
// inverted kAroundNothing comes out infinitely far.
double GetSquaredDistance(const Box& box, JOV_Point<double> point) {
  const double x = point.x - std::min(std::max(point.x, box.left), box.right);
  const double y = point.y - std::min(std::max(point.y, box.top), box.bottom);
  return x * x + y * y;
}

}  // namespace

// The best item so far, with its leaf and its slot so that TakeNearest can remove it without
// another search.
struct BoxTree::Nearest {
  JOV_Point<double> point;
  double dSquared = HUGE_VAL;
  size_t nIndex = SIZE_MAX;
  size_t nLeaf = 0, nItem = 0;
};

// The number of leaves is a power of two: 100 boxes need 7 leaves, get 8, and so 16 nodes, of
// which the first is unused.
BoxTree::BoxTree(size_t count, const std::function<Box(size_t)>& getBox)
    : m_vNodes(2 * std::bit_ceil((count + kMostPerLeaf - 1) / kMostPerLeaf)),
      m_nLastLeaf(m_vNodes.size() - 1) {
  m_vItems.reserve(count);
  Box all = kAroundNothing;
  for (size_t i = 0; i < count; ++i)
    all = Enclose(all, m_vItems.emplace_back(Item{getBox(i), i}).box);
  Build(1, 0, count, all);
}

// The cell holds the top left corners, and is halved across its longer side.
void BoxTree::Build(size_t node, size_t begin, size_t end, Box cell) {
  Node& here = m_vNodes[node] = {kAroundNothing, uint32_t(begin), uint32_t(end - begin)};
  const auto include = [&here](const Box& box, size_t lowest, size_t highest) {
    here.around = Enclose(here.around, box);
    here.nLowest = std::min(here.nLowest, uint32_t(lowest));
    here.nHighest = std::max(here.nHighest, uint32_t(highest));
  };
  if (IsLeaf(node)) {
    const std::span items(m_vItems.begin() + begin, end - begin);
    std::ranges::sort(items, {}, &Item::nIndex);
    for (const Item& item : items) include(item.box, item.nIndex, item.nIndex);
  } else {
    const bool bWide = cell.Width() > cell.Height();
    const auto low = bWide ? &Box::left : &Box::top, high = bWide ? &Box::right : &Box::bottom;
    const size_t middle = begin + (end - begin) / 2;
    const auto first = m_vItems.begin();
    // Only the halves matter, not the order within them. The number in the key settles equal
    // edges, so the split doesn't depend on the order before.
    std::ranges::nth_element(
        first + begin, first + middle, first + end, {},
        [low](const Item& item) { return std::pair(item.box.*low, item.nIndex); });
    Box before = cell, after = cell;
    before.*high = after.*low = m_vItems[middle].box.*low;
    Build(2 * node, begin, middle, before);
    Build(2 * node + 1, middle, end, after);
    // The children must be built by now, as their boxes and ranges make up this node's.
    for (const Node& half : {m_vNodes[2 * node], m_vNodes[2 * node + 1]})
      include(half.around, half.nLowest, half.nHighest);
  }
}

std::vector<size_t> BoxTree::GetNeighbourOrder() const {
  std::vector<size_t> order;
  order.reserve(m_vItems.size());
  for (const Item& item : m_vItems) order.push_back(item.nIndex);
  return order;
}

// Returns the lowest number in [from, end) whose box contains this one, or end when there is none.
size_t BoxTree::FindEnclosing(size_t node, const Box& box, size_t from, size_t end) const {
  const Node& here = m_vNodes[node];
  if (here.nHighest < from || here.nLowest >= end || !here.around.Contains(box)) return end;
  if (!IsLeaf(node)) {
    const size_t lower = 2 * node + (m_vNodes[2 * node + 1].nLowest < m_vNodes[2 * node].nLowest);
    // The half with the lower numbers goes first, and its result is the other's end: after a hit
    // at 7, a half that starts at 7 or above is skipped.
    return FindEnclosing(lower ^ 1, box, from, FindEnclosing(lower, box, from, end));
  }
  // The first hit is the lowest as long as the items stand in the order Build sorted them.
  for (const Item& item : std::span(m_vItems).subspan(here.nFirst, here.nLeft))
    if (item.nIndex >= from && item.box.Contains(box)) return std::min(item.nIndex, end);
  return end;
}

void BoxTree::FindNearest(size_t node, Nearest& nearest) const {
  const Node& here = m_vNodes[node];
  // By the numbers too, or all that lie in one place would be looked at.
  const auto getLeast = [&](const Node& of) {
    return std::pair<double, size_t>(GetSquaredDistance(of.around, nearest.point), of.nLowest);
  };
  // No item inside can be nearer than the node's box or numbered below its lowest, so a node that
  // loses by these holds nothing better. At equal distance the lower number wins.
  if (here.nLeft == 0 || getLeast(here) > std::pair(nearest.dSquared, nearest.nIndex)) return;
  if (!IsLeaf(node)) {
    const size_t nearer =
        2 * node + (getLeast(m_vNodes[2 * node + 1]) < getLeast(m_vNodes[2 * node]));
    FindNearest(nearer, nearest);
    return FindNearest(nearer ^ 1, nearest);
  }
  for (size_t i = here.nFirst; i < here.nFirst + here.nLeft; ++i) {
    const double squared = GetSquaredDistance(m_vItems[i].box, nearest.point);
    if (std::pair(squared, m_vItems[i].nIndex) < std::pair(nearest.dSquared, nearest.nIndex))
      nearest = {nearest.point, squared, m_vItems[i].nIndex, node, i};
  }
}

// The answer is mostly beside the last one: from there outwards, nearly all else is ruled out.
size_t BoxTree::TakeNearest(JOV_Point<double> point) {
  // Needs at least one item left.
  Nearest nearest{point};
  FindNearest(m_nLastLeaf, nearest);
  // The siblings on the way up cover the rest of the tree once: from leaf 13 these are 12, 7 and
  // 2.
  for (size_t node = m_nLastLeaf; node > 1; node /= 2) FindNearest(node ^ 1, nearest);
  m_nLastLeaf = nearest.nLeaf;
  for (size_t node = m_nLastLeaf; node > 0; node /= 2) --m_vNodes[node].nLeft;
  const Node& leaf = m_vNodes[m_nLastLeaf];
  // The count is already lowered, so this slot is the leaf's last remaining one; the taken item
  // moves there, out of reach of the searches.
  std::swap(m_vItems[nearest.nItem], m_vItems[leaf.nFirst + leaf.nLeft]);
  return nearest.nIndex;
}

/*
 * Reduces a list of colours to a limited number of clusters. SortByBranch puts the colours in tree
 * order, Build makes nodes from consecutive runs, and Reduce takes away the lightest leaf until
 * few enough are left. Nodes refer to each other by index and are only marked as gone, so indices
 * in the queue stay valid.
 */
#include "imaging/filters/color_tree.h"

#include <bit>
#include <queue>
#include <span>

namespace {

/// The channels' bits in turn, highest first: colours of one branch then lie side by side.
uint32_t Interleave(uint32_t packed) {
  const auto spread = [](uint32_t bits) {
    bits = (bits | bits << 8) & 0x00F00F;
    bits = (bits | bits << 4) & 0x0C30C3;
    return (bits | bits << 2) & 0x249249;
  };
  // A channel value of 1 lands at 4 for red, 2 for green and 1 for blue.
  return spread(packed & 0xFF) << 2 | spread(packed >> 8 & 0xFF) << 1 | spread(packed >> 16 & 0xFF);
}

void SortByBranch(std::vector<uint32_t>& colors) {
  std::vector<uint32_t> sorted(colors.size());
  // A radix sort by the low and then the high 12 bits; it works because each pass keeps the order
  // of equal keys.
  for (const int shift : {0, 12}) {
    std::vector<size_t> starts(4097);
    for (const uint32_t color : colors) ++starts[(Interleave(color) >> shift & 0xFFF) + 1];
    for (size_t i = 1; i < starts.size(); ++i) starts[i] += starts[i - 1];
    for (const uint32_t color : colors)
      sorted[starts[Interleave(color) >> shift & 0xFFF]++] = color;
    colors.swap(sorted);
  }
}

class ColorTree {
 public:
  explicit ColorTree(std::span<const uint32_t> sorted) { Build(sorted, kNoNode); }

  std::vector<ColorCluster> Reduce(size_t count) {
    for (size_t id = 0; id < m_vNodes.size(); ++id)
      if (m_vNodes[id].nChildren == 0) OfferLeaf(id);
    for (size_t leaves = m_Lightest.size(); leaves > count;) {
      const size_t id = m_Lightest.top().second;
      m_Lightest.pop();
      // Prune can do away with a leaf that is still queued.
      if (m_vNodes[id].bGone) continue;
      Prune(id);
      --leaves;
    }
    std::vector<ColorCluster> clusters;
    for (const Node& node : m_vNodes)
      if (!node.bGone && node.nChildren == 0) clusters.push_back(node.cluster);
    return clusters;
  }

 private:
  static constexpr size_t kNoNode = SIZE_MAX;
  /// A leaf, or a fork of two branches at least.
  struct Node {
    ColorCluster cluster;
    size_t nParent = kNoNode;
    size_t nChildIds = 0;  // all of them by exclusive or: the id of the last one left
    uint8_t nChildren = 0;
    uint8_t nLevel = 0;  // the low bits of each channel in which its colours may differ
    bool bGone = false;
  };

  size_t Build(std::span<const uint32_t> colors, size_t parent) {
    const size_t id = m_vNodes.size();
    // The ends of a sorted run differ in the highest bit that differs anywhere in it. Reds 0x10
    // and 0x13 give a width of 6 and so level 2.
    const int level = (int(std::bit_width(Interleave(colors.front() ^ colors.back()))) + 2) / 3;
    m_vNodes.push_back({.nParent = parent, .nLevel = uint8_t(level)});
    if (level == 0) {
      m_vNodes[id].cluster = {colors.front(), colors.size()};
      return id;
    }
    const uint32_t fork = 0x010101u << (level - 1);
    for (auto first = colors.begin(); first != colors.end();) {
      const auto end = std::partition_point(
          first, colors.end(), [&](uint32_t color) { return ((color ^ *first) & fork) == 0; });
      // May move m_vNodes, so nodes are reached by index afterwards.
      const size_t child = Build({first, end}, id);
      m_vNodes[id].cluster.Add(m_vNodes[child].cluster);
      m_vNodes[id].nChildIds ^= child;
      ++m_vNodes[id].nChildren;
      first = end;
    }
    return id;
  }

  void OfferLeaf(size_t id) {
    const Node& leaf = m_vNodes[id];
    const int level = leaf.nParent == kNoNode ? 0 : m_vNodes[leaf.nParent].nLevel;
    // Pixels times the square of the fork's spread: 10 at level 3 weigh 640, more than 100 at
    // level 1 with 400.
    m_Lightest.emplace(leaf.cluster.nPixels << 2 * level, id);
  }

  // Needs a leaf with a parent, which holds while there are two leaves or more. Each way through
  // makes one leaf less.
  void Prune(size_t leaf) {
    m_vNodes[leaf].bGone = true;
    const size_t id = m_vNodes[leaf].nParent;
    Node& fork = m_vNodes[id];
    fork.nChildIds ^= leaf;
    if (--fork.nChildren > 1) return;
    Node& last = m_vNodes[fork.nChildIds];
    if (last.nChildren == 0) {  // the fork becomes a leaf, with all pixels that ever were below it
      last.bGone = true;
      fork.nChildren = 0;
      return OfferLeaf(id);
    }
    fork.bGone = true;
    last.nParent = fork.nParent;
    // Takes the fork's id out of the exclusive or and puts in that of the branch that replaces it.
    if (fork.nParent != kNoNode) m_vNodes[fork.nParent].nChildIds ^= id ^ fork.nChildIds;
  }

  std::vector<Node> m_vNodes;
  using Weighed = std::pair<uint64_t, size_t>;
  std::priority_queue<Weighed, std::vector<Weighed>, std::greater<>> m_Lightest;
};

}  // namespace

std::vector<ColorCluster> FindColorClusters(std::vector<uint32_t> colors, size_t count) {
  if (colors.empty() || count == 0) return {};
  SortByBranch(colors);
  return ColorTree(colors).Reduce(count);
}

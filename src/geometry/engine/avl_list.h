#pragma once

#include <vector>

/// A list with a balanced search tree over it, for things whose order only their owner knows: the
/// owner says beside which node a new one goes, and descends the tree with a comparison of its own.
///
/// Nodes are numbers from 0; the number of a removed node is used again. Neighbours are found in
/// constant time, everything else takes the logarithm of the length.
class AvlList {
 public:
  static constexpr int kNone = -1;

  int First() const { return m_first; }
  int Next(int node) const { return m_nodes[node].next; }
  int Previous(int node) const { return m_nodes[node].previous; }

  /// Returns the new node; after kNone means first of all.
  int InsertAfter(int node);
  void Remove(int node);

  /// Where something stands in the list: on a node, or between two neighbours.
  struct Place {
    int match = kNone;
    int before = kNone;
    int after = kNone;
  };

  /// The comparison tells for a node whether what is searched lies before it (negative), on it
  /// (zero) or after it.
  template <class Compare>
  Place Find(Compare&& compare) const {
    Place place;
    for (int node = m_root; node != kNone;) {
      const auto side = compare(node);
      if (side == 0) return {node, Previous(node), Next(node)};
      (side < 0 ? place.after : place.before) = node;
      node = side < 0 ? m_nodes[node].left : m_nodes[node].right;
    }
    return place;
  }

  int Height() const { return HeightOf(m_root); }

 private:
  struct AvlListNode {
    int previous = kNone;
    int next = kNone;
    int parent = kNone;
    int left = kNone;
    int right = kNone;
    int height = 1;
  };

  int HeightOf(int node) const { return node == kNone ? 0 : m_nodes[node].height; }
  /// Left height minus right height.
  int Balance(int node) const {
    return HeightOf(m_nodes[node].left) - HeightOf(m_nodes[node].right);
  }
  int NewNode();
  /// The link that leads to the node from above.
  int& LinkTo(int node);
  void SetLeft(int parent, int child);
  void SetRight(int parent, int child);
  /// Puts one subtree in the place of another.
  void Replace(int node, int with);
  /// Turn a subtree so that one of its children becomes its top, which is returned.
  int RaiseLeft(int node);
  int RaiseRight(int node);
  void RebalanceFrom(int node);

  std::vector<AvlListNode> m_nodes;
  std::vector<int> m_free;
  int m_root = kNone;
  int m_first = kNone;
};

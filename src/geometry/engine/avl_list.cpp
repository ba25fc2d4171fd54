/*
 * Keeps a linked list and a height-balanced tree over the same node slots, so that walking the
 * tree in order gives the list. InsertAfter and Remove mend the neighbour links first, then the
 * tree, and hand the lowest node whose subtree changed to RebalanceFrom, which climbs until a
 * height stays as it was or the root is passed. Removed slots wait in m_free for NewNode.
 */
#include "geometry/engine/avl_list.h"

#include <algorithm>

int AvlList::NewNode() {
  if (m_free.empty()) {
    m_nodes.emplace_back();
    return static_cast<int>(m_nodes.size()) - 1;
  }
  const int node = m_free.back();
  m_free.pop_back();
  m_nodes[node] = {};
  return node;
}

int AvlList::InsertAfter(int previous) {
  const int node = NewNode();
  const int next = previous == kNone ? m_first : Next(previous);
  m_nodes[node].previous = previous;
  m_nodes[node].next = next;
  (previous == kNone ? m_first : m_nodes[previous].next) = node;
  if (next != kNone) m_nodes[next].previous = node;

  // Of two neighbours one has no child towards the other.
  if (previous != kNone && m_nodes[previous].right == kNone) {
    SetRight(previous, node);
  } else if (next != kNone) {
    // Either previous has a right subtree, whose leftmost node is next, or next was first of all;
    // both ways its left link is free.
    SetLeft(next, node);
  } else {
    m_root = node;
  }
  RebalanceFrom(m_nodes[node].parent);
  return node;
}

void AvlList::Remove(int node) {
  const AvlListNode removed = m_nodes[node];
  (removed.previous == kNone ? m_first : m_nodes[removed.previous].next) = removed.next;
  if (removed.next != kNone) m_nodes[removed.next].previous = removed.previous;
  m_free.push_back(node);

  if (removed.left == kNone || removed.right == kNone) {
    Replace(node, removed.left == kNone ? removed.right : removed.left);
    RebalanceFrom(removed.parent);
    return;
  }
  // With two children, the node before it takes its place; that one has no right child.
  const int heir = removed.previous;
  // Rebalancing starts at the lowest place that lost a node: the heir's old parent, or the heir
  // itself if it was the removed node's own child.
  int changed = m_nodes[heir].parent;
  if (changed == node) {
    changed = heir;
  } else {
    Replace(heir, m_nodes[heir].left);
    SetLeft(heir, m_nodes[node].left);
  }
  SetRight(heir, removed.right);
  // RebalanceFrom compares with the height this place had before the removal; the heir's own
  // smaller height would mislead it.
  m_nodes[heir].height = removed.height;
  Replace(node, heir);
  RebalanceFrom(changed);
}

int& AvlList::LinkTo(int node) {
  const int parent = m_nodes[node].parent;
  if (parent == kNone) return m_root;
  return m_nodes[parent].left == node ? m_nodes[parent].left : m_nodes[parent].right;
}

void AvlList::SetLeft(int parent, int child) {
  m_nodes[parent].left = child;
  if (child != kNone) m_nodes[child].parent = parent;
}

void AvlList::SetRight(int parent, int child) {
  m_nodes[parent].right = child;
  if (child != kNone) m_nodes[child].parent = parent;
}

void AvlList::Replace(int node, int with) {
  LinkTo(node) = with;
  if (with != kNone) m_nodes[with].parent = m_nodes[node].parent;
}

// The new top's right subtree lies between both nodes in order, so it moves under node. The top's
// own height stays stale until RebalanceFrom computes it.
int AvlList::RaiseLeft(int node) {
  const int top = m_nodes[node].left;
  Replace(node, top);
  SetLeft(node, m_nodes[top].right);
  SetRight(top, node);
  m_nodes[node].height = 1 + std::max(HeightOf(m_nodes[node].left), HeightOf(m_nodes[node].right));
  return top;
}

int AvlList::RaiseRight(int node) {
  const int top = m_nodes[node].right;
  Replace(node, top);
  SetRight(node, m_nodes[top].left);
  SetLeft(top, node);
  m_nodes[node].height = 1 + std::max(HeightOf(m_nodes[node].left), HeightOf(m_nodes[node].right));
  return top;
}

void AvlList::RebalanceFrom(int node) {
  while (node != kNone) {
    const int before = m_nodes[node].height;
    if (Balance(node) > 1) {
      // A left child that leans right would hand its taller half to node and leave the tree
      // uneven, so it is turned first.
      if (Balance(m_nodes[node].left) < 0) RaiseRight(m_nodes[node].left);
      node = RaiseLeft(node);
    } else if (Balance(node) < -1) {
      if (Balance(m_nodes[node].right) > 0) RaiseLeft(m_nodes[node].right);
      node = RaiseRight(node);
    }
    const int height = 1 + std::max(HeightOf(m_nodes[node].left), HeightOf(m_nodes[node].right));
    m_nodes[node].height = height;
    // Ancestors depend on this height alone. If an insertion makes the sides 2 and 0, raising a
    // left-leaning child gives 1 and 1 under a top of 2, the height from before.
    if (height == before) return;
    node = m_nodes[node].parent;
  }
}

/*
 * Runs an ordered list of node numbers through random insertions and removals beside a plain
 * vector that holds the expected order. Walk reads the list from end to end and checks the
 * backward links on the way. The final order then serves to test the search.
 */
#include "geometry/engine/avl_list.h"

#include <cmath>
#include <random>

#include <gmock/gmock.h>

namespace {

std::vector<int> Walk(const AvlList& list) {
  std::vector<int> nodes;
  int previous = AvlList::kNone;
  for (int node = list.First(); node != AvlList::kNone; node = list.Next(node)) {
    EXPECT_EQ(list.Previous(node), previous);
    nodes.push_back(node);
    previous = node;
  }
  return nodes;
}

TEST(AvlList, KeepsItsOrderAndStaysBalanced) {
  std::mt19937 random(1);
  AvlList list;
  std::vector<int> expected;
  for (int step = 0; step < 14'000; ++step) {
    // Grows, shrinks and grows again; now and then at one end only.
    const bool grow = random() % 100 < (step / 5'000 % 2 == 0 ? 70u : 30u);
    // The place may be one past the last element. An insertion there appends, while a removal has
    // to clamp it.
    const std::size_t place =
        step % 1'000 < 100 ? expected.size() : random() % (expected.size() + 1);
    if (grow || expected.empty()) {
      const int after = place == 0 ? AvlList::kNone : expected[place - 1];
      expected.insert(expected.begin() + place, list.InsertAfter(after));
    } else {
      const auto removed = expected.begin() + std::min(place, expected.size() - 1);
      list.Remove(*removed);
      expected.erase(removed);
    }
    // An AVL tree of n nodes is at most about 1.44 * log2(n + 2) high.
    ASSERT_LE(list.Height(), 1.45 * std::log2(expected.size() + 2.0));
    if (step % 500 != 0) continue;
    ASSERT_EQ(Walk(list), expected);
  }

  std::map<int, int> place;
  for (std::size_t i = 0; i < expected.size(); ++i) place[expected[i]] = static_cast<int>(i);
  for (std::size_t i = 0; i < expected.size(); ++i) {
    const double wanted = i + 0.5;
    // The callback tells how far the target lies behind a node. A target of 3.5 matches none and
    // falls between the nodes at 3 and 4.
    const auto gap = list.Find([&](int node) { return wanted - place[node]; });
    EXPECT_EQ(gap.match, AvlList::kNone);
    EXPECT_EQ(gap.before, expected[i]);
    EXPECT_EQ(gap.after, i + 1 < expected.size() ? expected[i + 1] : AvlList::kNone);
    const auto hit = list.Find([&](int node) { return static_cast<int>(i) - place[node]; });
    EXPECT_EQ(hit.match, expected[i]);
  }
}

}  // namespace

#include <algorithm>
#include <random>

#include <gtest/gtest.h>

#include "cutting/road/stand_ins.h"
#include "geometry/plane.h"

namespace {

using Options = JOV_VektCutOrderOptions;
using Order = std::vector<size_t>;

CutOutline MakeSquare(double x, double y, double size, size_t object) {
  return {.path = MakePolygon({{x, y}, {x + size, y}, {x + size, y + size}, {x, y + size}}),
          .nObject = object};
}

Order Sort(const std::vector<CutOutline>& outlines, Options options, int convention = 0,
           bool bLandscape = true) {
  Order order;
  for (const CutOrderEntry& entry :
       SortCutPaths(outlines, {options, convention, bLandscape, {1152, 1152}, true}))
    order.push_back(entry.nOutline);
  return order;
}

TEST(CutOrder, StartsAtTheOriginOfEachKindOfMachine) {
  const std::vector<CutOutline> corners{MakeSquare(1, 1, 1, 0), MakeSquare(10, 1, 1, 1),
                                        MakeSquare(1, 10, 1, 2), MakeSquare(10, 10, 1, 3)};
  constexpr size_t kNearest[4][2] = {{2, 0}, {0, 1}, {3, 2}, {1, 3}};
  for (int convention = 0; convention < 4; ++convention)
    for (const bool bLandscape : {false, true}) {
      const size_t nearest = kNearest[convention][bLandscape];
      EXPECT_EQ(Sort(corners, {}, convention, bLandscape)[0], nearest) << convention << bLandscape;
      EXPECT_EQ(Sort(corners, {Options::kFarthestFromOrigin}, convention, bLandscape)[0],
                3 - nearest);
    }
  EXPECT_EQ(Sort(corners, {Options::kFrontToBack}), (Order{3, 2, 1, 0}));
}

TEST(CutOrder, GoesOnToTheNearestOfItsBandWhereverTheyLie) {
  std::mt19937 random(7);
  std::uniform_real_distribution<double> anywhere(-5, 20);
  std::vector<CutOutline> outlines;
  for (size_t i = 0; i < 400; ++i)
    outlines.push_back(MakeSquare(anywhere(random), anywhere(random), 0.01, i));
  const auto getStart = [&](size_t i) { return outlines[i].path.GetNodes()[0].Position(); };
  const auto getBand = [&](size_t i) { return std::max(std::ceil(getStart(i).y / 288), 1.0); };

  Order order = Sort(outlines, {});
  for (auto next = order.begin() + 1; next != order.end(); ++next)
    ASSERT_EQ(next, std::ranges::min_element(next, order.end(), {}, [&](size_t i) {
                return std::pair(getBand(i), GetPointDistance(getStart(next[-1]), getStart(i)));
              }));
  std::ranges::sort(order);
  EXPECT_EQ(std::ranges::adjacent_find(order), order.end());
  EXPECT_EQ(order.size(), outlines.size());
  EXPECT_EQ(Sort(outlines, {.fRollerBand = 0}).size(), outlines.size());
}

TEST(CutOrder, InnerOutlinesComeFirst) {
  std::vector<CutOutline> rings;
  for (size_t i = 0; i < 300; ++i)
    rings.push_back(MakeSquare(1 + i * 0.01, 1 + i * 0.01, 8 - i * 0.02, i));
  EXPECT_TRUE(std::ranges::is_sorted(Sort(rings, {}), std::greater()));
  EXPECT_TRUE(std::ranges::is_sorted(Sort(rings, {Options::kBackToFront}), std::greater()));
  EXPECT_EQ(Sort(rings, {.nSortType = Options::kBackToFront, .bInnerPathsFirst = false})[0], 0u);

  // In the box of the F, but not in the letter.
  const std::vector<CutOutline> beside{
      {MakeF()}, MakeSquare(2.5, 4.5, 0.2, 1), MakeSquare(2.05, 4.5, 0.1, 2)};
  EXPECT_EQ(Sort(beside, {Options::kBackToFront}), (Order{2, 0, 1}));
}

TEST(CutOrder, KeepsObjectsTogetherAndDrawsBeforeItCuts) {
  std::vector<CutOutline> outlines{MakeSquare(1, 1, 0.5, 0), MakeSquare(3, 1, 0.5, 0),
                                   MakeSquare(2, 1, 0.5, 1), MakeSquare(4, 1, 0.5, 1)};
  EXPECT_EQ(Sort(outlines, {}), (Order{0, 2, 1, 3}));
  EXPECT_EQ(Sort(outlines, {.bKeepCompoundPaths = true}), (Order{0, 1, 2, 3}));
  std::swap(outlines[0], outlines[1]);
  EXPECT_EQ(Sort(outlines, {.bKeepCompoundPaths = true}), (Order{1, 0, 2, 3}));
  EXPECT_EQ(Sort(outlines, {.bKeepCompoundPaths = true, .bInnerPathsFirst = false}),
            (Order{2, 3, 0, 1}))
      << "as the object has them, and it starts with the first";
  std::swap(outlines[0], outlines[1]);
  outlines[0].nAction = CutAction::kFlexCut;
  outlines[3].nAction = CutAction::kDraw;
  outlines.emplace_back();
  EXPECT_EQ(Sort(outlines, {}), (Order{3, 2, 1, 0}));
}

TEST(CutOrderFromTheEnd, StillCutsInnerOnesFirst) {
  const std::vector<CutOutline> outlines{
      {MakeCircle({2, 2}, 1)}, {MakeCircle({2, 2}, 0.5)}, {MakeCircle({6, 2}, 1)}};
  CutOrderSetting setting{.nOriginConvention = 0, .matSize = {1152, 1152}, .bLastFirst = true};
  setting.options.bInnerPathsFirst = true;
  setting.options.bKeepCompoundPaths = false;
  std::vector<size_t> order;
  for (const CutOrderEntry& entry : SortCutPaths(outlines, setting))
    order.push_back(entry.nOutline);
  EXPECT_EQ(order, (std::vector<size_t>{2, 1, 0}));
}

}  // namespace

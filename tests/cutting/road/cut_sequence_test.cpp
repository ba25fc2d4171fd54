/*
 * Checks what a cutting sequence makes of a task: which shared edges are left out, which loose
 * lines become one outline, and in what order the strokes come. The fixtures hold a task that a
 * test changes between calls, and a new sequence is built from it for each look. An outline that
 * gave up an edge shows as an open path, and lines that were joined all the way round show as a
 * closed one.
 */
#include "cutting/job/cut_sequence.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <optional>

#include <gtest/gtest.h>

#include "cutting/road/stand_ins.h"

namespace {

/// Two squares with a common edge. How many of them are cut whole?
class CutSequenceTest : public testing::Test {
 protected:
  CutSequenceTest() {
    task.order.nSortType = JOV_VektCutOrderOptions::kBackToFront;
    // The second tool starts as a copy of the first, so a test decides by itself what sets the two
    // apart.
    task.vTools.resize(2, task.vTools[0]);
  }
  size_t CountWhole() const {
    const CutSequence sequence(task);
    EXPECT_EQ(sequence.vSteps.size(), 2u);
    return std::ranges::count_if(sequence.vSteps,
                                 [](const auto& step) { return step.pOutline->path.IsClosed(); });
  }

  CutTask task = MakeTask(MakeCutter(Driver::kPlotterGeneric),
                          {MakePolygon({{1, 1}, {2, 1}, {2, 2}, {1, 2}}),
                           MakePolygon({{2, 1}, {3, 1}, {3, 2}, {2, 2}})});
  // Both references point into the part's vector, so they must be declared after the task, and a
  // test that uses them must not add outlines to that part: a reallocation would leave them
  // dangling.
  CutOutline& first = task.vParts[0][0];
  CutOutline& second = task.vParts[0][1];
};

TEST_F(CutSequenceTest, OnlyTheSameWorkIsDoneOnce) {
  EXPECT_EQ(CountWhole(), 1u);
  second.nTool = 1;
  EXPECT_EQ(CountWhole(), 1u) << "nothing tells the tools apart";
  // Speed does not make it different work, so one square still gives up the edge. With one pass
  // more the edge has to be cut by both tools, and both squares stay closed.
  task.vTools[1].m_nSpeed += 1;
  EXPECT_EQ(CountWhole(), 1u);
  task.vTools[1].m_nPasses += 1;
  EXPECT_EQ(CountWhole(), 2u);
  // With both squares on the same tool again, the action alone keeps them apart.
  second.nTool = 0;
  for (const CutAction action : {CutAction::kDraw, CutAction::kScore, CutAction::kCreasing}) {
    second.nAction = action;
    EXPECT_EQ(CountWhole(), 2u);
  }
}

TEST_F(CutSequenceTest, TheFirstGivesWayUnlessTheOtherIsDashed) {
  // Whole is decided by address: a step for an untouched outline points at the task's own object,
  // while one that lost an edge is cut from another object.
  const auto isWhole = [this](const CutOutline& outline) {
    return std::ranges::any_of(CutSequence(task).vSteps,
                               [&](const auto& step) { return step.pOutline == &outline; });
  };
  EXPECT_TRUE(!isWhole(first) && isWhole(second));
  second.dDensity = 0.5;
  EXPECT_TRUE(isWhole(first) && !isWhole(second));
}

TEST(PerforatedCopies, KeepEachOthersGaps) {
  // From 2 to 1, as the edge on the right of a copy, and back on its left.
  CutTask task = MakeTask(MakeCutter(Driver::kPlotterGeneric), {});
  const auto add = [&task](double x, double from, double to, double next) {
    task.vParts[0].push_back({.path = MakePolygon({{x, from}, {x, to}}, false),
                              .dDensity = 0.5,
                              .gap = MakePolygon({{x, to}, {x, next}}, false)});
  };
  // The dashes on the right cover 2 to 1.9, 1.8 to 1.7 and so on; those on the left, moved by one
  // copy, cover 1 to 1.1, 1.2 to 1.3 and so on. Each set lies exactly in the gaps of the other.
  for (int i = 0; i < 5; ++i) add(2, 2 - i * 0.2, 1.9 - i * 0.2, 1.8 - i * 0.2);
  for (int i = 0; i < 5; ++i) add(1, 1 + i * 0.2, 1.1 + i * 0.2, 1.2 + i * 0.2);
  double onEdge = 0;
  const CutSequence sequence(task, false, {{0, 0}, {96, 0}});
  for (const auto& step : sequence.vSteps)
    if (std::abs(step.pOutline->path.GetCurveBounds().left - 2 * 96) < 1)
      onEdge += step.pOutline->path.GetLength();
  // Five dashes of 0.1 at 96 units make 48. With the dashes of both copies it would be 96, and the
  // perforation would be cut right through.
  EXPECT_NEAR(onEdge, 48, 1);
}

/// Lines as programs for boxes write them, each by itself.
class LooseLinesTest : public testing::Test {
 protected:
  using Line = std::vector<Point>;
  using Strokes = std::vector<const CutOutline*>;

  LooseLinesTest() { task.order.nSortType = JOV_VektCutOrderOptions::kBackToFront; }

  void Add(const std::vector<Line>& lines) {
    for (const Line& line : lines) {
      CutOutline& outline = task.vParts[0].emplace_back();
      outline.path = MakePolygon(line, false);
      // Numbered from 1, so that each line counts as an object of its own and joining has to work
      // across objects.
      outline.nObject = task.vParts[0].size();
    }
  }
  Strokes Cut() {
    // The sequence is kept in a member because the strokes point at joined outlines that the task
    // does not hold. The next call replaces it, so strokes must be used before that.
    sequence.emplace(task);
    Strokes strokes;
    for (const auto& step : sequence->vSteps) strokes.push_back(step.pOutline);
    return strokes;
  }

  CutTask task = MakeTask(MakeCutter(Driver::kPlotterGeneric), {});
  std::optional<CutSequence> sequence;
  // The lines run in mixed directions, so some must be reversed before they form a ring.
  const std::vector<Line> part{
      {{0, 0}, {4, 0}}, {{4, 4}, {4, 0}}, {{4, 4}, {0, 4}}, {{0, 0}, {0, 4}}};
  const std::vector<Line> hole{{{1, 1}, {2, 1}}, {{2, 1}, {1, 2}}, {{1, 1}, {1, 2}}};
};

TEST_F(LooseLinesTest, AHoleIsCutBeforeItsPart) {
  Add(part);
  Add(hole);
  for (const bool bTwice : {false, true}) {
    // The second round adds the same four lines again; the count of two strokes shows that the
    // duplicates are dropped.
    if (bTwice) Add(part);
    const Strokes strokes = Cut();
    ASSERT_EQ(strokes.size(), 2u);
    EXPECT_TRUE(strokes[0]->path.IsClosed() && strokes[1]->path.IsClosed());
    EXPECT_EQ(strokes[0]->path.CountOnCurveNodes(), 3u);
    EXPECT_TRUE(sequence->vSteps[0].bInner);
    EXPECT_EQ(strokes[1]->path.CountOnCurveNodes(), 4u);
  }
}

TEST_F(LooseLinesTest, TheShortestLinesMakeACircleToo) {
  constexpr int kLines = 400;
  const auto getPoint = [](int i) {
    // The modulo makes the last point the very same number as the first. Each chord is about 0.004
    // long, well under half a unit at 96.
    const double angle = i % kLines * 2 * std::numbers::pi / kLines;
    return Point{2 + std::cos(angle) / 4, 2 + std::sin(angle) / 4};
  };
  for (int i = 0; i < kLines; ++i) Add({{getPoint(i), getPoint(i + 1)}});
  const Strokes strokes = Cut();
  ASSERT_EQ(strokes.size(), 1u);
  EXPECT_TRUE(strokes[0]->path.IsClosed());
}

TEST_F(LooseLinesTest, OnlyWhatIsWorkedAlikeIsJoined) {
  Add(part);
  std::vector<CutOutline>& lines = task.vParts[0];
  task.vTools.resize(2, task.vTools[0]);
  EXPECT_EQ(Cut().size(), 1u);
  // The dashed line stands alone, while the other three still join into one open run round the
  // remaining corners.
  lines[1].dDensity = 0.5;
  EXPECT_EQ(Cut().size(), 2u);
  lines[1] = {.path = lines[1].path, .nAction = CutAction::kScore};
  EXPECT_EQ(Cut().size(), 2u);
  // Assigning a whole outline also resets the density and action of the steps before. The tool
  // number alone prevents joining here, although both tools have equal settings.
  lines[1] = {.path = lines[1].path, .nTool = 1};
  EXPECT_EQ(Cut().size(), 2u);
}

TEST_F(LooseLinesTest, WhatANetEnclosesIsCutBeforeIt) {
  Add(part);
  Add({{{4, 0}, {8, 0}}, {{8, 0}, {8, 4}}, {{8, 4}, {4, 4}}});
  Add(hole);
  const Strokes strokes = Cut();
  // The hole is one stroke; the net falls into three runs between its two branching corners, the
  // middle one being the common edge.
  ASSERT_EQ(strokes.size(), 4u) << "two corners have three lines each";
  EXPECT_TRUE(strokes[0]->path.IsClosed());
  EXPECT_FALSE(strokes[1]->path.IsClosed() || strokes[2]->path.IsClosed() ||
               strokes[3]->path.IsClosed());
}

TEST_F(LooseLinesTest, ANetWaitsForNothingBesideIt) {
  Add(part);
  Add({{{4, 0}, {8, 0}}, {{8, 0}, {8, 4}}, {{8, 4}, {4, 4}}});
  Add({{{20, 1}, {21, 1}}, {{21, 1}, {20, 2}}, {{20, 1}, {20, 2}}});
  const Strokes strokes = Cut();
  ASSERT_EQ(strokes.size(), 4u);
  // The triangle at 20 lies outside the net and was added last, so it keeps that place.
  EXPECT_TRUE(strokes[3]->path.IsClosed());
}

TEST_F(LooseLinesTest, APartWithALineThatLeadsToItComesAfterItsHoleToo) {
  Add(part);
  Add({{{-2, 0}, {0, 0}}});
  Add(hole);
  Add({{{1.2, 1.2}, {1, 1}}});
  const Strokes strokes = Cut();
  ASSERT_EQ(strokes.size(), 4u);
  // The line that ends in the corner must stay a stroke of its own: the part is still closed and
  // has four nodes, not five.
  const auto isPart = [](const CutOutline* stroke) {
    return stroke->path.IsClosed() && stroke->path.CountOnCurveNodes() == 4;
  };
  EXPECT_TRUE(isPart(strokes[2]) || isPart(strokes[3]));
}

}  // namespace

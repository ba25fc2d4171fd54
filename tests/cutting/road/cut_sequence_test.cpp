#include "cutting/job/cut_sequence.h"

#include <algorithm>

#include <gtest/gtest.h>

#include "cutting/road/stand_ins.h"

namespace {

/// Two squares with a common edge. How many of them are cut whole?
class CutSequenceTest : public testing::Test {
 protected:
  CutSequenceTest() {
    task.order.nSortType = JOV_VektCutOrderOptions::kBackToFront;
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
  CutOutline& first = task.vParts[0][0];
  CutOutline& second = task.vParts[0][1];
};

TEST_F(CutSequenceTest, OnlyTheSameWorkIsDoneOnce) {
  EXPECT_EQ(CountWhole(), 1u);
  second.nTool = 1;
  EXPECT_EQ(CountWhole(), 1u) << "nothing tells the tools apart";
  task.vTools[1].m_nSpeed += 1;
  EXPECT_EQ(CountWhole(), 1u);
  task.vTools[1].m_nPasses += 1;
  EXPECT_EQ(CountWhole(), 2u);
  second.nTool = 0;
  for (const CutAction action : {CutAction::kDraw, CutAction::kScore, CutAction::kCreasing}) {
    second.nAction = action;
    EXPECT_EQ(CountWhole(), 2u);
  }
}

TEST_F(CutSequenceTest, TheFirstGivesWayUnlessTheOtherIsDashed) {
  const auto isWhole = [this](const CutOutline& outline) {
    return std::ranges::any_of(CutSequence(task).vSteps,
                               [&](const auto& step) { return step.pOutline == &outline; });
  };
  EXPECT_TRUE(!isWhole(first) && isWhole(second));
  second.bDashed = true;
  EXPECT_TRUE(isWhole(first) && !isWhole(second));
}

}  // namespace

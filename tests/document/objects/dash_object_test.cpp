/*
 * Checks how an object's outline is cut into dashes, each a path of its own. Build takes the
 * pattern from the source's dash settings, so these are set before it is called, and its result
 * says whether dashes could be made. The tests compare the lengths of the paths with sums worked
 * out by hand or by formula, then try patterns that are too fine, invalid or endless.
 */
#include "document/objects/dash_object.h"

#include <cmath>
#include <numeric>

#include <gmock/gmock.h>

namespace {

using testing::DoubleNear;
using testing::Pointwise;

// Fills the unused places of the ten with zeros, as Set is handed the whole array.
JOV_VektStrokeDash MakeDash(std::initializer_list<double> lengths) {
  std::array<double, 10> all{};
  std::ranges::copy(lengths, all.begin());
  JOV_VektStrokeDash dash;
  dash.Set(all);
  return dash;
}

double GetLength(const JOV_VektPath& path) {
  double length = 0;
  path.VisitSegments([&](const JOV_VektPath::Segment& segment) {
    const JOV_Point<double> way = segment.end->Position() - segment.start->Position();
    length += segment.IsCurve() ? segment.GetCurve().ComputeLength() : std::hypot(way.x, way.y);
  });
  return length;
}

std::vector<double> GetLengths(const JOV_VektObject& object) {
  std::vector<double> lengths;
  for (const auto& path : object.GetOwnPaths().GetPaths()) lengths.push_back(GetLength(*path));
  return lengths;
}

TEST(DashObject, RunsOnAcrossNodes) {
  JOV_VektObjectShape source;
  source.GetOwnPaths().AddRect({0, 0, 10, 5});  // 30 around
  // The pattern lacks its last gap, which comes out as 2 like the dash before it, so it repeats
  // after 4 + 3 + 2 + 2 = 11. The last dash starts at 29 and is cut to 1 by the end of the
  // outline.
  const JOV_VektStrokeDash dash = MakeDash({4, 3, 2});
  source.SetDashSettings(&dash);
  JOV_VektObjectDash dashes;
  ASSERT_TRUE(dashes.Build(source));
  // Dashes from 0, 7, 11, 18, 22 and 29.
  EXPECT_THAT(GetLengths(dashes), Pointwise(DoubleNear(1e-9), {4., 2., 4., 2., 4., 1.}));
  // This dash runs from 22 to 26. The lower side starts at 15 and runs left from x = 10, so 22 is
  // at x = 3, and the corner (0, 5) comes at 25.
  const auto& corner = dashes.GetOwnPaths().GetPath(4)->GetNodes();
  ASSERT_EQ(corner.size(), 3u) << "one dash around the corner";
  EXPECT_NEAR(corner[0].m_dX, 3, 1e-9);
  EXPECT_EQ(corner[1].Position(), JOV_Point<double>(0, 5));
  EXPECT_EQ(dashes.GetDashSettings(), nullptr);
}

TEST(DashObject, DashesAndGapsMakeUpAnyPath) {
  JOV_VektObjectShape source;
  source.GetOwnPaths().AddCircle({0, 0, 100, 100});
  source.GetOwnPaths().MoveTo(0, 0);
  for (int i = 1; i < 200; ++i) source.GetOwnPaths().LineTo(i * 0.7, i % 3);
  source.GetOwnPaths().EndPath();
  source.GetOwnPaths().MoveTo(0, 9);
  source.GetOwnPaths().LineTo(5000, 9);
  source.GetOwnPaths().EndPath();
  for (const auto& [on, off] : {std::pair{5.0, 3.0}, {6.3, 3.1}, {0.7, 1.9}}) {
    const JOV_VektStrokeDash dash = MakeDash({on, off});
    source.SetDashSettings(&dash);
    JOV_VektObjectDash dashes;
    ASSERT_TRUE(dashes.Build(source));
    const double period = on + off;
    double expected = 0;
    size_t count = 0;
    for (const auto& path : source.GetOwnPaths().GetPaths()) {
      const double length = GetLength(*path);
      // Whole periods give one full dash each, and the rest gives at most one more. For 5000 with
      // 6.3 and 3.1, 531 periods leave 8.6, which holds another full dash: 532 dashes, 3351.6
      // long. The pattern starts afresh on each path.
      expected += std::floor(length / period) * on + std::min(std::fmod(length, period), on);
      count += size_t(std::ceil(length / period));
    }
    const std::vector<double> lengths = GetLengths(dashes);
    EXPECT_EQ(lengths.size(), count);
    EXPECT_NEAR(std::accumulate(lengths.begin(), lengths.end(), 0.0), expected, expected * 1e-4);
  }
}

TEST(DashObject, EndsWithEveryPattern) {
  JOV_VektObjectShape source;
  source.GetOwnPaths().AddRect({0, 0, 1e6, 1e6});
  JOV_VektObjectDash dashes;
  EXPECT_FALSE(dashes.Build(source)) << "solid";
  // Only the endless length can be built. At 1e-3 the outline of 4e6 would need two billion
  // dashes, so Build has to refuse instead of starting.
  for (const double length : {1e-300, 1e-3, -1.0, std::nan(""), HUGE_VAL}) {
    JOV_VektStrokeDash dash;
    dash.m_fLengths = {length, length};
    dash.m_nCount = 2;
    source.SetDashSettings(&dash);
    EXPECT_EQ(dashes.Build(source), length == HUGE_VAL) << length;
  }
  EXPECT_EQ(dashes.GetPathCount(), 1u) << "one dash without an end";
  JOV_VektObjectShape point;
  const JOV_VektStrokeDash dash = MakeDash({5});
  point.SetDashSettings(&dash);
  point.GetOwnPaths().MoveTo(3, 3);
  point.GetOwnPaths().EndPath();
  EXPECT_TRUE(dashes.Build(point));
  EXPECT_EQ(dashes.GetPathCount(), 0u);
}

}  // namespace

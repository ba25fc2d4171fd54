/*
 * Checks the path that the holder of a drag knife takes, by simulating where the trailing tip ends
 * up and comparing that with the outline. One test sends whole jobs through a device and decodes
 * the bytes it sent; others call the track calculation directly and compare points. The direction
 * of the blade is state that outlasts a stroke, so the order of strokes, copies and jobs matters
 * throughout, both in the simulation and in the code under test.
 */
#include <algorithm>

#include <gtest/gtest.h>

#include "cutting/road/stand_ins.h"
#include "geometry/plane.h"

namespace {

// In machine units: at 1016 to the inch there are 40 to the millimetre.
constexpr double kTenthOfAMillimetre = 4;

double GetDistance(Point point, const Polyline& line) {
  // A line of fewer than two points has no segment and leaves this value, so every comparison
  // against a tolerance fails instead of passing unnoticed.
  double nearest = HUGE_VAL;
  for (size_t i = 1; i < line.size(); ++i)
    nearest = std::min(nearest, GetPointSegmentDistance(point, line[i - 1], line[i]));
  return nearest;
}

/// Where the tip goes that is dragged behind the holder; lifted, the blade keeps its direction.
Polyline DragTip(const Polyline& holder, double offset, Point& heading) {
  // The heading is read here and left at its final value on return, so passing the same variable
  // for the next stroke continues with the blade as it was lifted. The holder needs at least one
  // point.
  Polyline tip{holder[0] - heading * offset};
  Point at = tip[0];
  for (size_t i = 1; i < holder.size(); ++i) {
    // Steps of less than half a unit keep the simulated drag close to the true curve. A distance
    // of 10 gives 21 steps; a distance of 0 still gives one.
    const int steps = int(2 * GetPointDistance(holder[i - 1], holder[i])) + 1;
    for (int step = 1; step <= steps; ++step) {
      const Point axis = Interpolate(holder[i - 1], holder[i], double(step) / steps);
      heading = Unit(axis - at);
      at = axis - heading * offset;
      // Points closer than 3 units are skipped to keep the later distance search short, but the
      // end of each segment is kept, so that corners are not cut off.
      if (GetPointDistance(at, tip.back()) > 3 || step == steps) tip.push_back(at);
    }
  }
  return tip;
}

// In every copy, and in the job after that, with a trace in between. The blades of two holders take
// turns.
TEST(DragKnife, TheTipFollowsEveryOutlineAndCutsItFree) {
  const std::vector<JOV_VektPath> paths = {
      MakePolygon({{1, 1}, {1.2, 1}, {1.2, 1.2}, {1, 1.2}}),
      MakeCircle({3, 1}, 0.3),
      MakeCircle({2, 1}, 1.5 / 25.4),
      MakePolygon({{4, 1}, {4.6, 1.05}, {4, 1.1}}),                          // a needle
      MakePolygon({{5, 1}, {5.4, 1}, {5.8, 1.17}, {6.2, 1.2}, {5.5, 1.4}}),  // shallow corners
      MakePolygon({{7, 1.3}, {7.1, 1}, {7.2, 1.3}}, false)};
  for (const double millimetres : {0.25, 0.5, 1.0})
    for (const JOV_VektCutter& model :
         {MakeCutter(Driver::kPlotterGeneric), MakeCutter(Driver::kWembry),
          MakeCutter(Driver::kSkyCut, "D")}) {
      JOV_VektCutter cutter = model;
      JOV_VektCutterSettings& settings = cutter.GetSettings();
      TakeOutKnife(cutter);
      // The factor 40 and the tolerance further down hold only at this resolution.
      settings.SetResolution(1016);
      settings.SetBladeOffsetMm(settings.GetCutTool(0), millimetres);
      settings.m_nCutMode = CutMode::kWysiwyg;
      settings.m_nOriginOffsetX = settings.m_nOriginOffsetY = 0;
      CutTask task = MakeTask(cutter, paths);
      task.order.nSortType = JOV_VektCutOrderOptions::kBackToFront;
      task.layout.copies = {.nAlongLength = 2, .nAlongWidth = 2};
      const size_t holders = settings.GetToolCount();
      task.vTools.resize(holders, task.vTools[0]);
      // With two holders the outlines alternate between them, so each blade misses every other
      // stroke and must be remembered separately.
      for (size_t i = 0; i < paths.size(); ++i) task.vParts[0][i].nTool = i % holders;
      task.vTools.back().m_nToolIndex = int(holders) - 1;
      ScriptedMachine machine{.bSpooled = true}, traced{.bSpooled = true};
      const auto device = CreateDevice(cutter);
      // One device takes all three jobs, so what it remembers of the blades carries over. The
      // trace goes to a machine of its own and must not disturb that memory, since the simulation
      // below knows nothing of it.
      for (const bool bTrace : {false, true, false}) {
        (bTrace ? traced : machine).PlugInto(*device);
        device->SetLaserMode(bTrace);
        ASSERT_TRUE(device->Open(task, nullptr));
      }
      const Plot plot = Decode(machine.sReceived);
      const JobPlacement placement(cutter, task.layout);
      const std::vector<JobPlacement::Point> copies = placement.GetCopyOffsets();
      // Two cutting jobs of six outlines in four copies make 48 strokes.
      ASSERT_EQ(plot.vStrokes.size(), 2 * paths.size() * copies.size());

      std::vector<Point> headings(holders, Point{0, 1});
      for (size_t i = 0; i < plot.vStrokes.size(); ++i) {
        Polyline outline;
        // Stroke 31, for example, is outline 1 of copy 1 in the second job: 31 / 6 is 5, and 5 % 4
        // is 1.
        const Point copy = copies[i / paths.size() % copies.size()];
        const size_t nPath = i % paths.size();
        paths[nPath].VisitSegments([&](const JOV_VektPath::Segment& segment) {
          for (int k = 0; k <= 20; ++k)
            outline.push_back(
                copy + placement.ToMachine(segment.IsCurve()
                                               ? segment.GetCurve().GetPointAtTFrom(k / 20.0)
                                               : Interpolate(segment.start->Position(),
                                                             segment.end->Position(), k / 20.0)));
        });
        const Polyline tip = DragTip(plot.vStrokes[i], millimetres * 40, headings[nPath % holders]);
        // Both directions are needed: a tip that stops early never strays, and one that wanders
        // off may still have passed over the whole outline.
        double stray = 0, uncut = 0;
        for (const Point point : tip) stray = std::max(stray, GetDistance(point, outline));
        for (const Point point : outline) uncut = std::max(uncut, GetDistance(point, tip));
        EXPECT_LT(stray, kTenthOfAMillimetre) << millimetres << " mm, outline " << i;
        EXPECT_LT(uncut, kTenthOfAMillimetre) << millimetres << " mm, outline " << i;
      }
    }
}

TEST(DragKnife, ALineThatBeginsARunIsCutFromItsStart) {
  const KnifeTrack track = DragKnife().Follow({{0, 0}, {300, 0}}, false, 1, {.dOffset = 10});
  // A fresh knife cannot know how the blade really stands, so one and the same track has to work
  // for a blade that stands across the line to either side or points backwards.
  for (const Point heading : {Point{0, 1}, Point{0, -1}, Point{-1, 0}}) {
    Point blade = heading;
    const Polyline tip = DragTip(track.vPoints, 10, blade);
    for (const double x : {0., 1., 10., 30., 299.})
      EXPECT_LT(GetDistance({x, 0}, tip), kTenthOfAMillimetre) << x;
  }
}

TEST(DragKnife, RunsAheadAndCirclesACorner) {
  DragKnife knife;
  // This stroke leaves the blade pointing along the line that follows, so that one needs no turn
  // at its start.
  knife.Follow({{-100, 0}, {0, 0}}, false, 1, {.dOffset = 28});
  const Polyline track =
      knife.Follow({{0, 0}, {100, 0}, {100, 100}}, false, 1, {.dOffset = 28}).vPoints;
  ASSERT_EQ(track.size(), 8u);
  EXPECT_EQ(track[0], Point(28, 0));
  EXPECT_EQ(track[1], Point(128, 0));
  // The holder circles the corner at (100, 0) with radius 28 in steps of 22 degrees: 22, 44, 66,
  // 88, then the rest to 90, which with both straight runs makes eight points.
  EXPECT_TRUE(IsNear(track[2], {125.96, 10.49}, 0.01)) << "22 degrees on";
  EXPECT_EQ(track[6], Point(100, 28));
  EXPECT_EQ(track[7], Point(100, 128));
}

TEST(DragKnife, StartsWhereTheBladePointsAndOvercuts) {
  const Polyline square{{0, 0}, {100, 0}, {100, 100}, {0, 100}, {0, 0}};
  const KnifeTrack track = DragKnife().Follow(square, true, 2, {.dOvercut = 56});
  // A new knife is taken to point along the second axis, so the square begins with the edge that
  // runs that way and not at its first point.
  EXPECT_EQ(track.vPoints.front(), Point(100, 0));
  EXPECT_EQ(track.vPoints.size(), 10u);
  EXPECT_TRUE(IsNear(track.vPoints.back(), {100, 56}, 1e-9));
  // The second pass begins at index 4, where the first is back at (100, 0). Four edges twice and
  // the overcut give ten points.
  EXPECT_EQ(track.vPassStarts, std::vector<size_t>{4});
  EXPECT_EQ(
      DragKnife().Follow({{0, 0}, {9, 0}}, false, 1, {.dOvercut = 5, .bExtendEnds = true}).vPoints,
      (Polyline{{-5, 0}, {14, 0}}));
  EXPECT_EQ(DragKnife()
                .Follow({{0, 0}, {9, 0}}, false, 1,
                        {.dOvercut = 5, .bExtendEnds = true, .bEndJoined = true})
                .vPoints,
            (Polyline{{-5, 0}, {9, 0}}));
  // On a closed outline both ends run past the starting corner, so the two cuts cross there.
  EXPECT_EQ(DragKnife().Follow(square, true, 1, {.dOvercut = 5, .bExtendEnds = true}).vPoints,
            (Polyline{{100, -5}, {100, 100}, {0, 100}, {0, 0}, {105, 0}}));
}

TEST(DragKnife, StepsTooSmallToCutStillAddUp) {
  Polyline line;
  // Each step is 1016 / 2000, about half a unit. Steps dropped one by one would lose the line;
  // carried over, they add up to the full 1016.
  for (int i = 0; i <= 2000; ++i) line.emplace_back(1 + i / 2000.0, 1);
  JOV_VektCutter cutter = MakeCutter(Driver::kPlotterGeneric, "HPGL");
  TakeOutKnife(cutter);
  EXPECT_EQ(Decode(GetBytes(MakeTask(cutter, {MakePolygon(line, false)}))).GetBounds().Width(),
            1016);
}

TEST(DragKnife, PieceByPieceItLeadsInAndSwivels) {
  const std::vector<Polyline> pieces{{{0, 0}, {100, 0}}, {{100, 0}, {100, 100}}};
  std::optional<Point> heading;
  std::vector<Polyline> strokes = kEclipsPiecewise.Follow(pieces, false, heading);
  ASSERT_EQ(strokes.size(), 3u);
  EXPECT_EQ(strokes[0], (Polyline{{28, 0}, {58, 0}}));
  EXPECT_EQ(strokes[2].size(), 9u);
  EXPECT_EQ(strokes[2].back(), Point(100, 128));
  // Following changes the heading, so it is set anew. Now that it matches the first piece, the
  // lead-in along the line and the swivel are left out.
  heading = Point{1, 0};
  EXPECT_EQ(kEclipsPiecewise.Follow(pieces, false, heading).size(), 1u)
      << "it points that way already";

  strokes = kKnkPiecewise.Follow(pieces, true, heading);
  // Checked access throws if there are fewer strokes, which fails the test instead of reading past
  // the end.
  EXPECT_EQ(strokes.at(0), (Polyline{{0, 0}, {10, 0}}));
  EXPECT_EQ(strokes.at(1)[2], Point(112, 0));
  EXPECT_EQ(strokes.at(1).back(), Point(80, 0));
}

}  // namespace

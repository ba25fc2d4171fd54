/*
 * Tests the order in which SortCutPaths puts outlines: from the machine's origin on to the nearest
 * next one, band by band, with holes before what surrounds them and drawing and scoring before
 * cutting. Helpers build squares in inches and rings in document units, 96 to the inch, and Sort
 * reduces a result to indices into the outlines it was given. Random outlines come from a fixed
 * seed, so a failure repeats. Two tests are about limits: sorting within a time budget or until
 * cancelled, and refusing a job that is too intricate.
 */
#include <algorithm>
#include <numbers>
#include <random>
#include <set>

#include <gtest/gtest.h>

#include "cutting/models/catalogue.h"
#include "cutting/road/stand_ins.h"
#include "foundation/limits.h"
#include "geometry/plane.h"

namespace {

using Options = JOV_VektCutOrderOptions;
using Order = std::vector<size_t>;

// Takes inches, while the path comes out in document units: a square at 1 starts at 96. The corner
// at x, y is the first node, which later checks use as the start.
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
  // Indexed by convention, then by landscape. Corners 0 and 1 lie above 2 and 3, so the one
  // diagonally opposite n is 3 - n: convention 0 in landscape starts at 0, or at 3 when it begins
  // with the farthest.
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
  // In inches, so many squares lie off the 12 inch mat on either side and still have to be sorted.
  std::uniform_real_distribution<double> anywhere(-5, 20);
  std::vector<CutOutline> outlines;
  for (size_t i = 0; i < 400; ++i)
    outlines.push_back(MakeSquare(anywhere(random), anywhere(random), 0.01, i));
  const auto getStart = [&](size_t i) { return outlines[i].path.GetNodes()[0].Position(); };
  // Bands are 288 units, or 3 inches, deep: a start at 300 gives 300 / 288 = 1.04 and so band 2.
  // What lies above the mat joins band 1.
  const auto getBand = [&](size_t i) { return std::max(std::ceil(getStart(i).y / 288), 1.0); };

  Order order = Sort(outlines, {});
  // Each step has to be the best of what is left: the lowest band first, then the shortest way
  // from the outline before.
  for (auto next = order.begin() + 1; next != order.end(); ++next)
    ASSERT_EQ(next, std::ranges::min_element(next, order.end(), {}, [&](size_t i) {
                return std::pair(getBand(i), GetPointDistance(getStart(next[-1]), getStart(i)));
              }));
  std::ranges::sort(order);
  EXPECT_EQ(std::ranges::adjacent_find(order), order.end());
  EXPECT_EQ(order.size(), outlines.size());
  // A division by a band height of 0 has no usable result, yet no outline may be lost.
  EXPECT_EQ(Sort(outlines, {.fRollerBand = 0}).size(), outlines.size());
}

TEST(CutOrder, GoesByWhereMirroredJobsAndTilesAreCut) {
  std::set<int> seen;
  for (const BrandRow& brand : GetAllBrands())
    for (const bool bVertical : {false, true}) {
      JOV_VektCutter cutter(brand);
      // Brands can share a convention, so each pairing of convention and orientation runs once,
      // encoded as 2 * convention + vertical.
      if (!seen.insert(2 * cutter.GetOriginConvention() + bVertical).second) continue;
      SCOPED_TRACE(brand.identifier + std::to_string(bVertical));
      cutter.GetSettings().m_nCutMode = CutMode::kWysiwyg;
      CutTask task = MakeTask(cutter, {}, bVertical);
      const JOV_Rect<double> mat = task.layout.bounds = task.layout.GetMatRect();
      std::mt19937 random(7);
      for (size_t i = 0; i < 100; ++i) {
        const double x = random() % 1000 * mat.right / 1e3, y = random() % 1000 * mat.bottom / 1e3;
        task.vParts[0].push_back(MakeSquare(x / 96, y / 96, 0.01, i));
      }
      const auto sort = [](const CutTask& task) {
        Order order;
        for (const CutOrderEntry& entry : SortCutPaths(task.vParts[0], task.GetOrderSetting()))
          order.push_back(entry.nOutline);
        return order;
      };
      // Moves the drawing so that the mirroring or the shifted tile cancels the move, and the cuts
      // fall where those of the plain task do. The order has to stay the same, as it goes by the
      // place on the machine and not in the drawing.
      const auto sortMoved = [&](const Matrix3x3& matrix, bool bMirrorH, bool bMirrorV) {
        CutTask moved = task;
        for (CutOutline& outline : moved.vParts[0]) outline.path.TransformAndBake(matrix);
        moved.cutter.GetSettings().m_bCutMirrorH = bMirrorH;
        moved.cutter.GetSettings().m_bCutMirrorV = bMirrorV;
        const Point corner = matrix.Map({0, 0});
        if (!bMirrorH && !bMirrorV)
          moved.layout.tile = moved.layout.bounds = mat.Moved(corner.x, corner.y);
        return sort(moved);
      };
      const Order plain = sort(task);
      EXPECT_EQ(sortMoved(Matrix3x3::Scale(-1, 1).About(mat.Center()), true, false), plain);
      EXPECT_EQ(sortMoved(Matrix3x3::Scale(1, -1).About(mat.Center()), false, true), plain);
      // Stands for a tile one mat across and two down.
      EXPECT_EQ(sortMoved(Matrix3x3::Translation(mat.right, 2 * mat.bottom), false, false), plain);
    }
}

TEST(CutOrder, LinesToAndFroAreDrawnWithoutGoingBack) {
  for (const double length : {1.0, 2.0, 4.0, 8.0})
    for (const double from : {0.5, 2.5}) {
      std::vector<CutOutline> lines;
      for (size_t i = 0; i < 41; ++i) {
        // Every second line runs the other way, so each ends 0.05 inch from the start of the next.
        // Measured from its start instead, the next but one would seem nearer, and half of the
        // lines would be left for a second trip.
        const double y = 1 + i * 0.05, ends[] = {from, from + length};
        lines.push_back(
            {.path = MakePolygon({{ends[i % 2], y}, {ends[1 - i % 2], y}}, false), .nObject = i});
      }
      Order order = Sort(lines, {}, 0, false);
      // Beginning with the last line is just as good, so such an order is judged backwards.
      if (order[0] != 0) std::ranges::reverse(order);
      EXPECT_TRUE(std::ranges::is_sorted(order)) << length << " " << from;
    }
}

/// In document units, from the angle on.
CutOutline MakeRing(JOV_Point<double> center, double radius, double angle = 0) {
  CutOutline ring;
  // A point on the circle, moved along its tangent by a share of the radius. With handles of
  // 0.55228 a cubic curve comes very close to a quarter circle; the negative one points back from
  // the curve's end.
  const auto at = [&](double turn, double along) {
    const JOV_Point<double> spoke{std::cos(turn), std::sin(turn)};
    return center + (spoke + JOV_Point<double>{-spoke.y, spoke.x} * along) * radius;
  };
  ring.path.MoveTo(at(angle, 0).x, at(angle, 0).y);
  for (int quarter = 0; quarter < 4; ++quarter, angle += std::numbers::pi / 2) {
    const double next = angle + std::numbers::pi / 2;
    const auto a = at(angle, 0.55228), b = at(next, -0.55228), end = at(next, 0);
    ring.path.CurveTo(a.x, a.y, b.x, b.y, end.x, end.y);
  }
  ring.path.Close();
  return ring;
}

TEST(CutOrder, AHoleThatTouchesItsOutlineComesFirst) {
  const Options byObjects{Options::kBackToFront};
  const auto isHoleFirst = [&](CutOutline outline, CutOutline hole) {
    // By objects, the outline as object 0 would go before the hole as object 1, so the hole comes
    // first only if it is found to lie inside.
    hole.nObject = 1;
    return Sort({outline, hole}, byObjects)[0] == 1;
  };
  const JOV_Point<double> center{192, 192};
  for (int degrees = 0; degrees < 360; degrees += 15) {
    const double angle = degrees * std::numbers::pi / 180;
    const JOV_Point<double> way{std::cos(angle), std::sin(angle)};
    // A ring at 57 reaches 57 + 19 = 76 and touches from within; at 60 it reaches 79 and crosses.
    // The square runs from 96 to 288, so a ring of 96 around 192 touches its four sides. A ring
    // isn't a hole in its own copy, wherever that starts.
    EXPECT_TRUE(isHoleFirst(MakeRing(center, 76), MakeRing(center + way * 57, 19))) << degrees;
    EXPECT_TRUE(isHoleFirst(MakeSquare(1, 1, 2, 0), MakeRing(center, 96, angle))) << degrees;
    EXPECT_FALSE(isHoleFirst(MakeRing(center, 76), MakeRing(center + way * 60, 19))) << degrees;
    EXPECT_FALSE(isHoleFirst(MakeRing(center, 76), MakeRing(center, 76, angle))) << degrees;
  }
  EXPECT_TRUE(isHoleFirst(MakeSquare(1, 1, 2, 0), MakeSquare(2, 2, 1, 0)));
  EXPECT_TRUE(
      isHoleFirst(MakeSquare(1, 1, 2, 0), {.path = MakePolygon({{2, 1}, {3, 2}, {2, 3}, {1, 2}})}));
}

TEST(CutOrder, AHoleComesBeforeAllThatCrossAroundIt) {
  // Outlines 0 and 1 cross, 2 lies in the part they share, 4 lies in 0 but not in 1, and 3
  // surrounds them all.
  const std::vector<CutOutline> outlines{MakeSquare(1, 1, 2, 0), MakeSquare(2, 2, 2, 1),
                                         MakeSquare(2.4, 2.4, 0.2, 2), MakeSquare(0.5, 0.5, 5, 3),
                                         MakeSquare(1.2, 1.2, 0.2, 4)};
  for (const int type : {Options::kBackToFront, Options::kFrontToBack}) {
    const Order order = Sort(outlines, {.nSortType = type});
    ASSERT_EQ(order.size(), outlines.size());
    const auto at = [&](size_t outline) { return std::ranges::find(order, outline); };
    EXPECT_TRUE(at(2) < at(0) && at(2) < at(1) && at(4) < at(0) && order.back() == 3);
  }
}

TEST(CutOrder, HeapsOfOutlinesAreSortedInTimeAndCanBeCancelled) {
  constexpr size_t kCount = 8000;
  // One square over and over, squares nested 8000 deep, and lines lying on each other along a
  // diagonal. Comparing every pair would take about 32 million comparisons, too slow if each one
  // looked closely at the paths.
  const std::function<CutOutline(size_t)> heaps[] = {
      [](size_t i) { return MakeSquare(1, 1, 1, i); },
      [](size_t i) { return MakeSquare(1 + i * 1e-4, 1 + i * 1e-4, 8 - i * 2e-4, i); },
      [](size_t i) {
        CutOutline line{.nObject = i};
        line.path.LineTo(0, 0);
        line.path.LineTo(100 + i * 0.01, 100 + i * 0.01);
        return line;
      }};
  for (const auto& make : heaps)
    for (const bool bCompounds : {false, true}) {
      std::vector<CutOutline> outlines;
      for (size_t i = 0; i < kCount; ++i) outlines.push_back(make(i));
      const auto sort = [&] {
        EXPECT_EQ(Sort(outlines, {.bKeepCompoundPaths = bCompounds}).size(), kCount);
      };
      EXPECT_EQ(limits::Run(limits::Budget::ForSeconds(0.5), sort), limits::Outcome::kDone);
      // This cancel is true from the start, so the sort has to ask for it while it works.
      EXPECT_EQ(limits::Run({.cancel = Cancel([] { return true; })}, sort),
                limits::Outcome::kCancelled);
    }
}

TEST(CutOrder, AJobOfMorePointsThanAnyIsRefusedBeforeItsFirstByte) {
  CutTask task = MakeSmallTask(MakeCutter(Driver::kPlotterGeneric));
  task.vTools[0].m_nPasses = 100;
  CutOutline loops;
  loops.path.MoveTo(0, 0);
  // Ten huge loops, from 100000 down to 55000, each cut in 100 passes. The job has to be refused
  // before anything is sent, or the machine would be left with part of it.
  for (double size = 1e5; size > 5e4; size -= 5e3) loops.path.CurveTo(size, 0, 0, size, 0, 0);
  loops.path.Close();
  task.vParts = {{loops}};
  ScriptedMachine machine;
  const auto device = CreateDevice(task.cutter);
  machine.PlugInto(*device);
  EXPECT_FALSE(device->Open(task, nullptr));
  EXPECT_EQ(device->GetLastError(), CutError::kTooIntricate);
  EXPECT_EQ(machine.sReceived, "");
}

TEST(CutOrder, InnerOutlinesComeFirst) {
  std::vector<CutOutline> rings;
  for (size_t i = 0; i < 300; ++i)
    rings.push_back(MakeSquare(1 + i * 0.01, 1 + i * 0.01, 8 - i * 0.02, i));
  // Ring 299 is the innermost, so inner ones first means falling indices.
  EXPECT_TRUE(std::ranges::is_sorted(Sort(rings, {}), std::greater()));
  EXPECT_TRUE(std::ranges::is_sorted(Sort(rings, {Options::kBackToFront}), std::greater()));
  EXPECT_EQ(Sort(rings, {.nSortType = Options::kBackToFront, .bInnerPathsFirst = false})[0], 0u);

  // In the box of the F, but not in the letter.
  const std::vector<CutOutline> beside{
      {MakeF()}, MakeSquare(2.5, 4.5, 0.2, 1), MakeSquare(2.05, 4.5, 0.1, 2)};
  // Outline 2 lies in a stroke of the F and goes before it; 1 lies beside the strokes and keeps
  // its place behind.
  EXPECT_EQ(Sort(beside, {Options::kBackToFront}), (Order{2, 0, 1}));
}

TEST(CutOrder, KeepsObjectsTogetherAndDrawsAndFoldsBeforeItCuts) {
  std::vector<CutOutline> outlines{MakeSquare(1, 1, 0.5, 0), MakeSquare(3, 1, 0.5, 0),
                                   MakeSquare(2, 1, 0.5, 1), MakeSquare(4, 1, 0.5, 1)};
  // From left to right the outlines stand as 0, 2, 1, 3. Keeping compounds together finishes
  // object 0 before it goes on to object 1.
  EXPECT_EQ(Sort(outlines, {}), (Order{0, 2, 1, 3}));
  EXPECT_EQ(Sort(outlines, {.bKeepCompoundPaths = true}), (Order{0, 1, 2, 3}));
  std::swap(outlines[0], outlines[1]);
  EXPECT_EQ(Sort(outlines, {.bKeepCompoundPaths = true}), (Order{1, 0, 2, 3}));
  // Each object now has to start with its own first outline. That of object 0 lies at 3 and that
  // of object 1 at 2, which is nearer, so 2 and 3 go first.
  EXPECT_EQ(Sort(outlines, {.bKeepCompoundPaths = true, .bInnerPathsFirst = false}),
            (Order{2, 3, 0, 1}))
      << "as the object has them, and it starts with the first";
  std::swap(outlines[0], outlines[1]);
  outlines[0].nAction = CutAction::kFlexCut;
  outlines[1].nAction = CutAction::kScore;
  outlines[3].nAction = CutAction::kDraw;
  outlines.emplace_back();
  // Drawing, scoring, the plain cut, then the flex cut, whatever the position or object. The empty
  // outline, index 4, drops out.
  EXPECT_EQ(Sort(outlines, {}), (Order{3, 1, 2, 0}));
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
  // The far circle now comes first, but the pair isn't simply reversed: turning 1, 0, 2 round
  // would give 2, 0, 1 and cut the outer circle before the one inside it.
  EXPECT_EQ(order, (std::vector<size_t>{2, 1, 0}));
}

}  // namespace

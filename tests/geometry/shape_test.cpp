/*
 * Tests how raw contours become regions on a grid, how regions are combined and offset, and how
 * shapes are exchanged with paths. BuildFromPolygon turns raw edges into a prepared shape, which
 * Combine requires of its operands and Offset requires for a distance other than 0. Offset by such
 * a distance gives a raw outline again, which needs another BuildFromPolygon before it is
 * measured. Expected results come from hand calculation, from winding numbers at random points,
 * and from Clipper. Most tolerances are a length times the grid step, since rounding can shift an
 * outline by a fraction of a step along its whole length.
 */
#include "geometry/engine/shape.h"

#include <limits>

#include <gmock/gmock.h>
#include <polyclipping/clipper.hpp>

#include "geometry/engine/curve_path.h"
#include "shape_outlines.h"

namespace {

using Kind = CurvePathCommand::Kind;

/// The number of contours that run counter-clockwise, and of those that run clockwise (holes).
std::pair<int, int> CountContours(const Shape& shape) {
  CurvePath path;
  shape.ToPath(path);
  std::pair<int, int> count;
  double area = 0;
  JOV_Point<double> previous;
  for (const CurvePathCommand& command : path.GetCommands()) {
    const JOV_Point<double> point{command.x, command.y};
    // Sums up twice the signed area, negated because y grows downwards. A MoveTo starts a new sum,
    // and the Close adds the edge back to the point it carries.
    area = command.kind == Kind::MoveTo ? 0 : area - Cross(previous, point);
    previous = point;
    // A contour with no area counts as a hole, so a stray one shows up in the second number.
    if (command.kind == Kind::Close) ++(area > 0 ? count.first : count.second);
  }
  return count;
}

// Clipper works on integers, so coordinates are scaled by 1024, which is much finer than the grid
// of the shapes.
ClipperLib::Paths ToClipper(const std::vector<Contour>& contours) {
  ClipperLib::Paths paths;
  for (const Contour& contour : contours) {
    paths.emplace_back();
    for (auto point : contour)
      paths.back().emplace_back(std::llround(point.x * 1024), std::llround(point.y * 1024));
  }
  return paths;
}

double Area(const ClipperLib::Paths& paths) {
  double area = 0;
  // Holes have the opposite sign and are subtracted here, so the absolute value may only be taken
  // of the whole sum.
  for (const ClipperLib::Path& path : paths) area += ClipperLib::Area(path);
  return std::abs(area) / (1024 * 1024);
}

TEST(Shape, RoundsToItsGrid) {
  // Halfway values round away from zero on both sides. The grid has 32 steps to a unit: 2.02 is
  // 64.64 steps, becomes 65 and so 2.03125.
  EXPECT_EQ(Shape::RoundToGrid(1.0 / 64), kGridStep);
  EXPECT_EQ(Shape::RoundToGrid(-1.0 / 64), -kGridStep);
  EXPECT_EQ(Shape::RoundToGrid(2.01), 2.0);
  EXPECT_EQ(Shape::RoundToGrid(2.02), 2.03125);
}

TEST(Shape, TakesNoEdgeWithoutTwoEnds) {
  Shape shape;
  shape.NewPoint(0, 0);
  shape.NewPoint(1, 0);
  // An edge needs two different points that exist already. A refused edge returns -1 and leaves
  // the shape prepared, while an accepted one returns its index.
  EXPECT_EQ(shape.NewEdge(1, 1), -1);
  EXPECT_EQ(shape.NewEdge(0, 2), -1);
  EXPECT_EQ(shape.NewEdge(-1, 0), -1);
  EXPECT_TRUE(shape.IsPrepared());
  EXPECT_EQ(shape.NewEdge(0, 1), 0);
  EXPECT_FALSE(shape.IsPrepared());
  // One edge leaves point 0 and none comes back to it.
  EXPECT_FALSE(shape.DegreesBalanced());
  EXPECT_EQ(shape.GetBounds(), (JOV_Rect<double>{0, 0, 1, 0}));
  shape.Clear();
  EXPECT_TRUE(shape.IsPrepared());
  EXPECT_EQ(shape.GetBounds(), JOV_Rect<double>());
}

TEST(Shape, FillRulesTellInsideFromOutside) {
  const Contour outer = Rectangle(0, 0, 10, 10);
  const Contour inner = Rectangle(2, 2, 8, 8);
  struct Case {
    const char* name;
    std::vector<Contour> contours;
    double oddEven, nonZero, positive, negative;
  };
  // Winding numbers explain the columns. Tracing the square twice winds 2 times, which is even and
  // so outside for OddEven. The ring leaves 100 - 36 = 64. The figure eight crosses itself at (5,
  // 5) and makes two triangles of 25 that wind in opposite ways, so Positive and Negative get one
  // each.
  for (const Case& c : std::vector<Case>{
           {"a square", {outer}, 100, 100, 100, 0},
           {"clockwise", {Reversed(outer)}, 100, 100, 0, 100},
           {"traced twice", {outer, outer}, 0, 100, 100, 0},
           {"traced there and back", {outer, Reversed(outer)}, 0, 0, 0, 0},
           {"a ring", {outer, Reversed(inner)}, 64, 64, 64, 0},
           {"nested the same way round", {outer, inner}, 64, 100, 100, 0},
           {"two that share an edge", {outer, Rectangle(10, 0, 15, 10)}, 150, 150, 150, 0},
           {"a figure eight", {{{0, 0}, {10, 10}, {10, 0}, {0, 10}}}, 50, 50, 25, 25},
           {"without an area", {{{0, 0}, {10, 10}, {5, 5}}}, 0, 0, 0, 0},
       }) {
    SCOPED_TRACE(c.name);
    EXPECT_EQ(Area(Prepared(c.contours, FillRule::OddEven)), c.oddEven);
    EXPECT_EQ(Area(Prepared(c.contours, FillRule::NonZero)), c.nonZero);
    EXPECT_EQ(Area(Prepared(c.contours, FillRule::Positive)), c.positive);
    // Area is positive here too: a region comes out counter-clockwise even if its contour ran
    // clockwise.
    EXPECT_EQ(Area(Prepared(c.contours, FillRule::Negative)), c.negative);
  }
  // The two copies of the shared edge run in opposite ways and cancel, 4 + 4 - 2 = 6. The corners
  // on the straight sides stay as points.
  EXPECT_EQ(Prepared({outer, Rectangle(10, 0, 15, 10)}).GetEdges().size(), 6u)
      << "the shared edge is gone";
}

TEST(Shape, PointsNearAnEdgeBecomePartOfIt) {
  // The triangle's tip lies a third of a grid step above the long edge, or a whole step.
  const Contour bar{{0, 0}, {0, 1}, {1, 1}, {1, 0}};
  // The tip at -0.01 rounds to 0 and splits the long edge in two, so there are 4 + 1 + 3 = 8
  // edges. A whole step away it stays free, and 4 + 3 = 7 remain.
  const Shape touching = Prepared({bar, {{0.5, -0.01}, {0.75, -1}, {0.25, -1}}});
  EXPECT_EQ(touching.GetPoints().size(), 7u) << "the tip is a corner of both";
  const Shape apart = Prepared({bar, {{0.5, -kGridStep}, {0.75, -1}, {0.25, -1}}});
  EXPECT_EQ(apart.GetPoints().size(), 7u);
  EXPECT_EQ(touching.GetEdges().size(), 8u);
  EXPECT_EQ(apart.GetEdges().size(), 7u);
}

TEST(Shape, RefusesWhatHasNoInside) {
  Shape open;
  for (int i = 0; i < 3; ++i) open.NewPoint(i, i * i);
  open.NewEdge(0, 1);
  open.NewEdge(1, 2);
  // Starts out filled, so that being empty afterwards shows that the failure cleared it.
  Shape result = Prepared({Rectangle(0, 0, 1, 1)});
  EXPECT_FALSE(result.BuildFromPolygon(open, FillRule::NonZero));
  EXPECT_TRUE(result.IsEmpty());
  // 1e300 is finite but still refused as too large, whereas sizes up to 1e37 have to work.
  for (double bad : {std::nan(""), std::numeric_limits<double>::infinity(), 1e300}) {
    result = Prepared({Rectangle(0, 0, 1, 1)});
    EXPECT_FALSE(result.BuildFromPolygon(ShapeOf({Rectangle(0, 0, bad, 1)}), FillRule::NonZero));
    EXPECT_TRUE(result.IsEmpty());
  }
}

TEST(Shape, TakesAnySize) {
  for (double size : {0.25, 1e3, 1e6, 1e9, 1e20, 1e37}) {
    SCOPED_TRACE(size);
    const Shape shape = Prepared({Star({0, 0}, size, 5, 2)});
    // Area grows with the square of the size, so the star of radius 1000 is scaled down to radius
    // 1 and up again.
    const double expected = Area(Prepared({Star({0, 0}, 1000, 5, 2)})) / 1e6 * size * size;
    EXPECT_NEAR(Area(shape), expected, expected * 1e-4 + Perimeter(shape) * kGridStep);
  }
  // Each coordinate is below half a step and rounds to 0, so the points all coincide.
  EXPECT_TRUE(Prepared({Star({0, 0}, 1e-3, 5)}).IsEmpty()) << "smaller than a step of the grid";
}

TEST(Shape, CombinesSquares) {
  const Shape a = Prepared({Rectangle(0, 0, 4, 4)});
  const Shape b = Prepared({Rectangle(2, 2, 6, 6)});
  // A shape without edges counts as prepared, so it is a valid operand.
  const Shape nothing;
  const Shape far = Prepared({Rectangle(10, 10, 12, 12)});
  struct Case {
    const char* name;
    const Shape& with;
    BooleanOperation operation;
    double area;
    std::size_t edges;
    int contours;
  };
  using enum BooleanOperation;
  // Both squares measure 16 and share 4, hence 16 + 16 - 4 = 28 for the union. With ExclusiveOr
  // two L shapes of 6 edges remain, which touch in two corners but stay separate contours.
  for (const Case& c : std::vector<Case>{{"union", b, Union, 28, 8, 1},
                                         {"common part", b, Intersection, 4, 4, 1},
                                         {"difference", b, Difference, 12, 6, 1},
                                         {"one but not both", b, ExclusiveOr, 24, 12, 2},
                                         {"union apart", far, Union, 20, 8, 2},
                                         {"common part apart", far, Intersection, 0, 0, 0},
                                         {"union with nothing", nothing, Union, 16, 4, 1}}) {
    SCOPED_TRACE(c.name);
    Shape result;
    EXPECT_TRUE(result.Combine(a, c.with, c.operation));
    EXPECT_TRUE(result.IsPrepared());
    EXPECT_EQ(Area(result), c.area);
    EXPECT_EQ(result.GetEdges().size(), c.edges);
    EXPECT_EQ(CountContours(result), std::pair(c.contours, 0));
  }

  Shape result = a;
  // The same object as both operands is refused before the result is touched, unlike the raw
  // operand below, which empties it.
  EXPECT_FALSE(result.Combine(b, b, Union));
  EXPECT_EQ(Area(result), 16) << "left as it was";
  EXPECT_TRUE(result.Combine(result, b, Union)) << "the result may replace an operand";
  EXPECT_EQ(Area(result), 28);
  EXPECT_FALSE(result.Combine(a, ShapeOf({Rectangle(0, 0, 1, 1)}), Union)) << "a raw shape";
  EXPECT_TRUE(result.IsEmpty());
}

/// Whatever the contours, the region is where they wind around, converting it again changes nothing
/// and the operations add up.
TEST(Shape, RegionsAreRightForAnyContours) {
  RandomOutlines random(1);
  for (int run = 0; run < 600; ++run) {
    SCOPED_TRACE(run);
    // 4 sizes and 3 rules have no common factor, so each pair of them comes up, 50 times in 600
    // runs. At size 5 the grid is coarse and many points fall together.
    const double size = std::array{5.0, 50.0, 500.0, 5000.0}[run % 4];
    const auto rule = static_cast<FillRule>(run % 3);
    const Shape raw = ShapeOf({random.Any(size), random.Any(size)});
    Shape a;
    ASSERT_TRUE(a.BuildFromPolygon(raw, rule));
    for (auto point : a.GetPoints()) {
      ASSERT_EQ(point.x, Shape::RoundToGrid(point.x));
      ASSERT_EQ(point.y, Shape::RoundToGrid(point.y));
    }
    Shape again;
    // The region lies on the grid already and winds once around its inside, so Positive has to
    // keep it as it is.
    ASSERT_TRUE(again.BuildFromPolygon(a, FillRule::Positive));
    ASSERT_EQ(Area(again), Area(a));
    ASSERT_EQ(again.GetEdges().size(), a.GetEdges().size());

    const Shape b = Prepared({random.Any(size)}, rule);
    Shape combined[4];
    for (int i = 0; i < 4; ++i) combined[i].Combine(a, b, static_cast<BooleanOperation>(i));
    const double tolerance = (Perimeter(a) + Perimeter(b)) * kGridStep;
    // Union and common part together count the overlap twice, just as the two operands do.
    // Crossings rounded to the grid make the small difference.
    EXPECT_NEAR(Area(combined[0]) + Area(combined[1]), Area(a) + Area(b), tolerance);

    for (int probe = 0; probe < 30; ++probe) {
      const JOV_Point<double> point{random.Number(0, size), random.Number(0, size)};
      const int winding = WindingAt(raw, point);
      // Rounding may move the outline across a point close by, so only points more than three
      // steps away, about 0.094, are judged.
      if (DistanceTo(raw, point) > 3 * kGridStep) {
        const bool inside = rule == FillRule::OddEven   ? winding % 2 != 0
                            : rule == FillRule::NonZero ? winding != 0
                                                        : winding > 0;
        // Compares a number with a bool on purpose: a region must wind exactly once around its
        // inside, so 2 or -1 would fail as well.
        ASSERT_EQ(WindingAt(a, point), inside);
      }
      if (DistanceTo(a, point) < 3 * kGridStep || DistanceTo(b, point) < 3 * kGridStep) continue;
      const bool inA = WindingAt(a, point) != 0;
      const bool inB = WindingAt(b, point) != 0;
      // The four checks also fix the order of the operations: union, intersection, difference,
      // exclusive or.
      ASSERT_EQ(WindingAt(combined[0], point), inA || inB);
      ASSERT_EQ(WindingAt(combined[1], point), inA && inB);
      ASSERT_EQ(WindingAt(combined[2], point), inA && !inB);
      ASSERT_EQ(WindingAt(combined[3], point), inA != inB);
    }
  }
}

TEST(Shape, AgreesWithClipper) {
  RandomOutlines random(2);
  for (int run = 0; run < 300; ++run) {
    SCOPED_TRACE(run);
    const double size = std::array{20.0, 200.0, 2000.0}[run % 3];
    const std::vector<Contour> first{random.Simple(size)};
    const std::vector<Contour> second{random.Simple(size)};
    const Shape a = Prepared(first);
    const Shape b = Prepared(second);
    const ClipperLib::ClipType types[] = {ClipperLib::ctUnion, ClipperLib::ctIntersection,
                                          ClipperLib::ctDifference, ClipperLib::ctXor};
    // i picks both the operation and the Clipper type, so types has to keep the order of
    // BooleanOperation.
    for (int i = 0; i < 4; ++i) {
      Shape combined;
      combined.Combine(a, b, static_cast<BooleanOperation>(i));
      ClipperLib::Clipper clipper;
      clipper.AddPaths(ToClipper(first), ClipperLib::ptSubject, true);
      clipper.AddPaths(ToClipper(second), ClipperLib::ptClip, true);
      ClipperLib::Paths expected;
      clipper.Execute(types[i], expected, ClipperLib::pftNonZero, ClipperLib::pftNonZero);
      EXPECT_NEAR(Area(combined), Area(expected), (Perimeter(a) + Perimeter(b)) * kGridStep);
    }

    // Negative distances shrink the shape, and the others grow it by up to 0.3 of the size.
    const double distance = random.Number(-0.1, 0.3) * size;
    Shape outline;
    Shape grown;
    ASSERT_TRUE(outline.Offset(a, JoinKind::Round, distance, 160));
    // An offset outline may cross itself, and where it folds over it winds the wrong way round.
    // Positive drops those parts.
    ASSERT_TRUE(grown.BuildFromPolygon(outline, FillRule::Positive));
    // The second number is the arc tolerance in Clipper's scaled units: 8 / 1024 is about 0.008.
    ClipperLib::ClipperOffset clipper(2, 8);
    clipper.AddPaths(ToClipper(first), ClipperLib::jtRound, ClipperLib::etClosedPolygon);
    ClipperLib::Paths expected;
    clipper.Execute(expected, distance * 1024);
    EXPECT_NEAR(Area(grown), Area(expected), Area(expected) * 0.01 + Perimeter(grown) * kGridStep);
  }
}

TEST(Shape, OffsetsASquare) {
  const Shape square = Prepared({Rectangle(0, 0, 100, 100)});
  struct Case {
    const char* name;
    JoinKind join;
    double distance;
    double limit;
    double area;
  };
  // The tip lies 14.14 from the corner and the limit is 12, so 2.14 is cut off. That piece is a
  // right-angled triangle of height cut, and its area is cut * cut.
  const double cut = 10 * std::numbers::sqrt2 - 12;  // from the tip to the limit
  // A bevel loses 10 * 10 / 2 = 50 at each corner. Round joins add four strips of 1000 and four
  // quarters of a circle with radius 10. At -60 the sides pass each other, since the middle is
  // only 50 away.
  for (const Case& c : std::vector<Case>{
           {"miter", JoinKind::Miter, 10, 160, 120 * 120},
           {"cut miter", JoinKind::Miter, 10, 12, 120 * 120 - 4 * cut * cut},
           {"bevel", JoinKind::Bevel, 10, 160, 120 * 120 - 4 * 50},
           {"round", JoinKind::Round, 10, 160, 100 * 100 + 4 * 1000 + 100 * std::numbers::pi},
           {"inwards", JoinKind::Round, -10, 160, 80 * 80},
           {"away", JoinKind::Miter, -60, 160, 0}}) {
    SCOPED_TRACE(c.name);
    Shape outline;
    Shape region;
    EXPECT_TRUE(outline.Offset(square, c.join, c.distance, c.limit));
    EXPECT_FALSE(outline.IsPrepared());
    EXPECT_TRUE(region.BuildFromPolygon(outline, FillRule::Positive));
    EXPECT_NEAR(Area(region), c.area, 3);
    EXPECT_EQ(region.IsEmpty(), c.area == 0);
  }

  Shape same;
  // A distance of 0 makes a plain copy, which keeps the state of the source. That is why a raw
  // shape is accepted here but refused at a distance of 1.
  EXPECT_TRUE(same.Offset(square, JoinKind::Round, 0, 160));
  EXPECT_EQ(Area(same), 10'000);
  EXPECT_TRUE(same.IsPrepared());
  const Shape raw = ShapeOf({Rectangle(0, 0, 1, 1)});
  EXPECT_TRUE(same.Offset(raw, JoinKind::Round, 0, 160));
  EXPECT_FALSE(same.IsPrepared()) << "a copy of a raw shape is as raw";
  EXPECT_FALSE(same.Offset(raw, JoinKind::Round, 1, 160));
  EXPECT_FALSE(same.Offset(square, JoinKind::Round, std::nan(""), 160));
  EXPECT_TRUE(same.IsEmpty());
}

TEST(Shape, RoundJoinsFollowTheCircle) {
  // The needle turns by nearly half a circle at its tip.
  const Shape needle = Prepared({{{0, 0}, {400, kGridStep}, {400, 0}}, {{0, 0}, {0, 4}, {400, 0}}});
  for (double distance : {0.5, 5.0, 50.0}) {
    Shape outline;
    Shape region;
    outline.Offset(needle, JoinKind::Round, distance, 160);
    region.BuildFromPolygon(outline, FillRule::Positive);
    // The corners of a round join lie on the circle itself, so each point of the result keeps the
    // full distance, give or take the rounding of two shapes.
    for (auto point : region.GetPoints())
      EXPECT_NEAR(DistanceTo(needle, point), distance, 2 * kGridStep);
    EXPECT_NEAR(region.GetBounds().right, 400 + distance, 2 * kGridStep);
  }
}

TEST(Shape, BecomesAPath) {
  CurvePath path;
  Prepared({Rectangle(0, 0, 1, 1)}).ToPath(path);
  // A start, one command for each of the other three corners, and a close that stands for the last
  // edge.
  ASSERT_EQ(path.GetCommands().size(), 5u);
  EXPECT_EQ(path.GetCommands()[0].kind, Kind::MoveTo);
  EXPECT_EQ(path.GetCommands()[4].kind, Kind::Close);
  EXPECT_EQ(path.GetCommands()[0].x, 0) << "starts below the top left corner";
  EXPECT_EQ(path.GetCommands()[0].y, 1);

  // Two contours are expected, not a single one that passes through (1, 1) twice.
  EXPECT_EQ(CountContours(Prepared({Rectangle(0, 0, 1, 1), Rectangle(1, 1, 2, 2)})),
            std::pair(2, 0))
      << "squares that touch in a corner";
  EXPECT_EQ(CountContours(Prepared({Rectangle(0, 0, 9, 9), Reversed(Rectangle(1, 1, 8, 8))})),
            std::pair(1, 1));

  Shape open;
  for (int i = 0; i < 3; ++i) open.NewPoint(i, i * i);
  open.NewEdge(0, 1);
  open.NewEdge(1, 2);
  // Edges that don't form closed contours can't become a path, so the old commands stay. A shape
  // without edges is no failure and clears them.
  open.ToPath(path);
  EXPECT_EQ(path.GetCommands().size(), 5u) << "left as it was";
  Shape().ToPath(path);
  EXPECT_TRUE(path.GetCommands().empty()) << "nothing is left of a shape that shrank away";
}

TEST(Shape, TakesThePolylineOfAPath) {
  CurvePath path;
  path.MoveTo(0, 0);
  path.LineTo(0, 4);
  path.LineTo(4, 4);
  path.LineTo(4, 0);
  Shape open;
  // Fill takes the polyline that Flatten made, so Flatten has to come first.
  path.Flatten(0.1);
  path.Fill(open);
  EXPECT_EQ(open.GetEdges().size(), 4u);
  // The path was not closed, so Fill adds the edge from the last point back to point 0.
  EXPECT_EQ(open.GetEdges()[3].end, 0);

  path.Reset();
  // The back data names commands by index: 0 is this MoveTo, 1 and 2 are the lines, 3 is the curve
  // and 4 is the Close.
  path.MoveTo(0, 0);
  path.LineTo(0, 4);
  path.LineTo(0, 4.000005);
  path.CubicTo(4, 0, 12, 0, 0, -12);
  path.Close();
  // A MoveTo with nothing after it adds no edge, so the last back data still belongs to the Close.
  path.MoveTo(9, 9);
  path.FlattenWithBackData(0.1);
  Shape shape;
  path.Fill(shape);
  EXPECT_TRUE(shape.DegreesBalanced());
  ASSERT_EQ(shape.GetBackData().size(), shape.GetEdges().size());
  EXPECT_EQ(shape.GetBackData().front().command, 1);
  EXPECT_EQ(shape.GetBackData().back().command, 4);

  // The region knows where its edges come from, also those that the grid cut or turned round.
  Shape region;
  ASSERT_TRUE(region.BuildFromPolygon(shape, FillRule::NonZero));
  ASSERT_EQ(region.GetBackData().size(), region.GetEdges().size());
  bool foundCurve = false;
  for (std::size_t i = 0; i < region.GetEdges().size(); ++i) {
    const ShapeBackData& data = region.GetBackData()[i];
    if (data.command != 3) continue;
    foundCurve = true;
    const auto [start, end] = region.GetEdges()[i];
    const auto way = region.GetPoints()[end] - region.GetPoints()[start];
    // Along this curve x - y keeps growing: its four points give -4, 4, 12 and 12. An edge along
    // which x - y grows therefore runs with the curve, and its parameters must rise from start to
    // end.
    EXPECT_EQ(data.start<data.end, way.x - way.y> 0);
  }
  // Without this the loop would also pass if no edge had kept its link to the curve.
  EXPECT_TRUE(foundCurve);

  path.Reset();
  path.MoveTo(1, 1);
  path.Flatten(0.1);
  // The shape still holds the edges from before, so being empty shows that Fill replaces them.
  path.Fill(shape);
  EXPECT_TRUE(shape.IsEmpty());
}

}  // namespace

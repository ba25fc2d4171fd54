/*
 * Checks that a Bezier curve can be replaced by a chain of lines and arcs. PointOn turns a piece
 * and a share from 0 to 1 into a place, and the first test uses it to compare pieces and curve in
 * both directions. The other tests fix which kind of piece comes out for known shapes, and when
 * there is no result at all.
 */
#include "geometry/arc_fitter.h"

#include <numbers>

#include <gmock/gmock.h>

#include "geometry/plane.h"
#include "random_curves.h"

namespace {

using ArcFitter::Precision;
using Kind = ArcFitPiece::Kind;
using Point = JOV_Point<double>;

// An arc turns the arm from center to start by a share of the signed sweep, so the radius comes
// from start alone. With center (0, 0), start (2, 0) and sweep pi/2, t = 1 gives (0, 2).
Point PointOn(const ArcFitPiece& piece, double t) {
  if (piece.kind == Kind::Line) return Interpolate(piece.start, piece.end, t);
  const Point arm = piece.start - piece.center;
  const double angle = std::atan2(arm.y, arm.x) + piece.sweep * t;
  return piece.center + Point{std::cos(angle), std::sin(angle)} * Length(arm);
}

TEST(ArcFitter, PiecesJoinAndStayWithinTwoUnitsOfTheCurve) {
  for (double size : {20.0, 300.0, 5000.0})
    for (Precision precision : {Precision::Normal, Precision::Fine})
      for (const JOV_BezierCurve& curve : RandomCurves(160, size)) {
        const auto pieces = ArcFitter::FitPoints(curve, precision);
        ASSERT_TRUE(pieces);
        std::vector<Point> along;
        Point current = curve.start;
        for (const ArcFitPiece& piece : *pieces) {
          EXPECT_EQ(piece.start, current);
          current = piece.end;
          // PointOn ignores the stored end of an arc, so this is what ties center and sweep to it.
          EXPECT_LT(GetPointDistance(PointOn(piece, 1), piece.end), 1e-3);
          for (int i = 0; i <= 20; ++i) {
            along.push_back(PointOn(piece, i / 20.0));
            const Point nearest = curve.GetNearestPoint(along.back()).point;
            EXPECT_LE(GetPointDistance(along.back(), nearest), 2.02);
          }
        }
        EXPECT_EQ(current, curve.end);
        for (int i = 0; i <= 50; ++i) {
          // Pieces that stay near the curve could still leave out a part of it, so the curve is
          // also measured against the polyline through all samples.
          const Point point = curve.GetPointAtTFrom(i / 50.0);
          double distance = GetPointDistance(point, along.front());
          for (std::size_t j = 1; j < along.size(); ++j)
            distance = std::min(distance, GetPointSegmentDistance(point, along[j - 1], along[j]));
          EXPECT_LE(distance, 2.02);
        }
      }
}

TEST(ArcFitter, ChoosesLinesAndArcsAsTheCurveAsks) {
  const double r = 500, h = 0.5522847498 * r;
  const auto quarter = ArcFitter::FitPoints({{r, 0}, {r, h}, {h, r}, {0, r}}, Precision::Normal);
  ASSERT_EQ(quarter->size(), 2u);
  for (const ArcFitPiece& piece : *quarter) {
    EXPECT_EQ(piece.kind, Kind::Arc);
    EXPECT_LT(Length(piece.center), 2);
    EXPECT_NEAR(piece.sweep, std::numbers::pi / 4, 0.01);
    EXPECT_FALSE(piece.IsClockwise());
  }

  const auto bend = ArcFitter::FitPoints({{0, 0}, {40, 20}, {60, -20}, {100, 0}}, Precision::Fine);
  EXPECT_LT(bend->front().sweep * bend->back().sweep, 0) << "an S turns both ways";

  // The handles lift this curve by no more than 0.75 * 0.2 = 0.15, little enough for a single
  // line.
  const JOV_BezierCurve shallow{{0, 0}, {2, 0.2}, {7, 0.2}, {9, 0}};
  const JOV_BezierCurve withoutHandles{{0, 0}, {0, 0}, {900, 300}, {900, 300}};
  const JOV_BezierCurve small{{0, 0}, {0, 4}, {8, 4}, {8, 0}};
  for (const JOV_BezierCurve& curve : {shallow, withoutHandles}) {
    const auto line = ArcFitter::FitPoints(curve, Precision::Fine);
    ASSERT_EQ(line->size(), 1u);
    EXPECT_EQ(line->front().kind, Kind::Line);
  }
  // This arch is 0.75 * 4 = 3 high, and the precision alone decides between lines and arcs.
  const auto lines = ArcFitter::FitPoints(small, Precision::Normal);
  for (const ArcFitPiece& piece : *lines) EXPECT_EQ(piece.kind, Kind::Line);
  const auto arcs = ArcFitter::FitPoints(small, Precision::Fine);
  for (const ArcFitPiece& piece : *arcs) EXPECT_EQ(piece.kind, Kind::Arc);
}

TEST(ArcFitter, GivesUpOnWhatIsNoCurve) {
  EXPECT_FALSE(ArcFitter::FitPoints({{0, 0}, {1, 1}, {2, 2}, {std::nan(""), 0}}, Precision::Fine));
  EXPECT_FALSE(ArcFitter::FitPoints({{0, 0}, {1e300, 1}, {2, -1e300}, {3, 0}}, Precision::Fine));
  EXPECT_EQ(ArcFitter::FitPoints({}, Precision::Normal)->size(), 1u);
}

}  // namespace

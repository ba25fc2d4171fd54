/*
 * Runs the warps on simple shapes and compares the results with formulas, bounds, areas and
 * lengths. A warp takes sources and gives an OperationResult, which is a change, an empty change
 * or a refusal; Do puts the change into the layer, and the tests then read the layer. Several
 * tests go through the table kMappings, so a new entry there must also hold for shared edges,
 * stacking, stones and gradients. These loops clear the layer before each case, as the previous
 * result would otherwise be a source. The tests at the end check plain arithmetic without a layer.
 */
#include "effects/warps/warps.h"

#include <numbers>

#include <gtest/gtest.h>

#include "document/attachments/settings.h"
#include "effects/warps/translate_curve.h"
#include "geometry/matrix_3d.h"
#include "geometry/plane.h"
#include "support/test_shapes.h"

namespace {

using Point = JOV_Point<double>;
using Warp = std::function<OperationResult(Sources)>;
using std::numbers::pi;

// Binds settings to a warp, so that warps with different settings types share one signature.
// Settings is deduced from the function alone, which is why callers can pass a bare braced list.
template <class Settings>
Warp With(OperationResult (*run)(Sources, const Settings&, const Cancel&), Settings settings) {
  return [=](Sources sources) { return run(sources, settings, {}); };
}

/// A plate of 4 by 2 inches about (288, 192), with a round hole.
class WarpTest : public testing::Test, public TestShapes {
 protected:
  // There are 96 units to the inch. The hole's middle is (225, 180), off the plate's middle, so a
  // mirrored result does not pass for a right one.
  JOV_VektObject* AddPlate() {
    JOV_VektObject* plate = Box({96, 96, 480, 288});
    plate->GetOwnPaths().AddOval({150, 120, 300, 240});
    return plate;
  }
};

// If isCentred is set, the map may use an origin of its own, as only the middle of the result's
// bounds is laid on the plate's middle. The arch, for instance, maps (0, 0) to (0, -288).
struct MappingCase {
  const char* name;
  Warp warp;
  std::function<Point(Point)> map;  // from the plate's middle; where the result lies aside
  bool isCentred = false;
};

const MappingCase kMappings[] = {
    {"wave", With(RunWave, {1, 0.2}),
     [](Point p) { return Point(p.x, p.y + 19.2 * std::sin(2 * pi * (p.x + 288) / 96)); }},
    {"bulge", With(RunBulge, {.top = {1, 0}}),
     [](Point p) {
       // Handles without reach: x goes as 3t² - 2t³.
       const double t = 0.5 + std::sin(std::asin(std::clamp(p.x / 192, -1.0, 1.0)) / 3);
       // In the middle t is 0.5 and the factor 2, so the top goes from -96 to -192, one inch up.
       // At both ends t is 0 or 1 and the top stays.
       return Point(p.x, p.y < 0 ? p.y * (1 + 4 * t * (1 - t)) : p.y);
     }},
    {"arc bridge", With(RunBridgeWarp, {1, 0, 4, 2}),
     [](Point p) {
       // The top is an arc of radius 240: y is -192 in the middle and 48 - 144 = -96 at x = ±192,
       // where it meets the old corners. The bottom stays straight at 96.
       return Point(p.x, std::lerp(48 - std::sqrt(240 * 240 - p.x * p.x), 96, p.y / 192 + 0.5));
     }},
    {"gable", With(RunBridgeWarp, {0.5, 0.5, 2, 1, true}),
     [](Point p) { return Point(p.x / 2, p.y / 2 - 48 * (1 - std::abs(p.x / 2) / 192)); }},
    {"can", With(RunTunaCan, {-30, 4}),
     [](Point p) { return Point(192 * std::sin(p.x / 192), p.y + 96 * std::cos(p.x / 192)); }},
    {"tilt", With(Run3dRotate, {60}), [](Point p) { return Point(p.x, p.y / 2); }},
    {"turn", With(Run3dRotate, {0, 30, 0, 50}),
     [](Point p) { return Point(p.x * std::cos(pi / 6), p.y) * (384 / (384 - p.x / 2)); }},
    {"crawl", With(RunTitleCrawl, {}), [](Point p) { return p * (-288 / (p.y - 288)); }},
    {"barrel", With(RunBarrelDistortion, {50}),
     [](Point p) {
       // The corners stay, since both cosines are zero there. The middles of the sides come in by
       // 47.5, such as (192, 0) to (144.5, 0).
       return p - Point(p.x / 192 * std::cos(pi * p.y / 192), p.y / 96 * std::cos(pi * p.x / 384)) *
                      47.5;
     },
     true},
    {"arch", With(RunArch, {4, 4}),
     [](Point p) { return Point(std::sin(p.x / 192), -std::cos(p.x / 192)) * (288 - p.y); }, true},
    {"cup", With(RunWrapper, {4, 2, 4, false}),
     [](Point p) { return Point(std::sin(p.x / 576), -std::cos(p.x / 576)) * (576 - p.y); }, true},
    {"hat", With(RunWrapper, {2, 4, 4, false}),
     [](Point p) { return Point(std::sin(p.x / 576), std::cos(p.x / 576)) * (576 + p.y); }, true},
};

TEST_F(WarpTest, FollowTheirMappingsInFewClosedCurves) {
  for (const MappingCase& test : kMappings) {
    SCOPED_TRACE(test.name);
    layer.DeleteAllChildren();
    Polygons expected;
    for (const auto& path : AddPlate()->GetOwnPaths().GetPaths())
      for (Point& point : expected.emplace_back(path->BuildFlattenedNodes(1, true)))
        point = test.map(point - Point(288, 192));
    // Leads from the map's coordinates to the page. For a centred case the middle of the mapped
    // outline is taken off first.
    const Point way =
        Point(288, 192) - (test.isCentred ? polygons::GetBounds(expected).Center() : Point());

    ASSERT_TRUE(Do(test.warp(All())));
    const JOV_VektPathList& paths = GetLeaves(All()).at(0)->GetOwnPaths();
    // The outline and the hole, in the order of the source, since they are compared by index.
    ASSERT_EQ(paths.GetPathCount(), 2);
    for (size_t i = 0; i < 2; ++i) {
      JOV_VektPath& path = *paths.GetPath(i);
      EXPECT_TRUE(path.IsClosed());
      // Keeps a warp from passing with a dense polyline in place of curves.
      EXPECT_LE(path.CountOnCurveNodes(), 30);
      double worst = 0;
      for (const Point point : expected[i])
        worst = std::max(worst, path.FindNearestSegment(point + way)->distance);
      // A tenth of a millimetre, about 0.38 units.
      EXPECT_LT(worst, 0.1 / 25.4 * 96);
    }
  }
}

TEST_F(WarpTest, ShapesSideBySideKeepTheirCommonEdgeAtAnySize) {
  for (const MappingCase& test : kMappings) {
    SCOPED_TRACE(test.name);
    layer.DeleteAllChildren();
    Box({96, 96, 480, 192});
    Box({96, 192, 480, 288});
    ASSERT_TRUE(Do(test.warp(All())));
    const ObjectList leaves = GetLeaves(All());
    // Enlarging after the warp makes an overlap 100 times as large in area, so the limit of 50
    // stands for half a square unit at the original size.
    layer.ScaleBy(10, 10);
    EXPECT_LT(Area(*JOV_VektShapeClipper::Combine(*leaves.at(0), *leaves.at(1),
                                                  JOV_VektShapeClipper::kIntersection, false)),
              50);
  }
}

TEST_F(WarpTest, SmallDrawingsKeepTheirFormAndTheirDots) {
  Circle(12, 13, 9);
  // A dot of length 0.01. It must not be dropped as too short to matter.
  Line({{4, 4}, {4.01, 4}});
  ASSERT_TRUE(Do(Run3dRotate(All(), {0, 0, 90})));
  const JOV_Point<double> centre = At(0).GetBounds().Center();
  for (const Point point : PathToPolyline(PathOf(At(0))))
    EXPECT_NEAR(GetPointDistance(point, centre), 9, 0.03);
  EXPECT_EQ(At(1).GetPathCount(), 1);
}

TEST_F(WarpTest, NeutralSettingsChangeNothing) {
  AddPlate();
  for (const Warp& warp : {With(RunWave, {1, 0}), With(RunWave, {0, 1}), With(RunBulge, {}),
                           With(RunBridgeWarp, {0, 0, 4, 2}), With(Run3dRotate, {360, 0, 0, 80}),
                           With(RunBarrelDistortion, {0}), With(RunSphericalMap, {0}),
                           With(RunRandomEdge, {0.5}), With(RunTitleCrawl, {90})}) {
    const OperationResult result = warp(All());
    // An empty change without a refusal means that there was nothing to do. The next test expects
    // the same empty change with a refusal.
    EXPECT_TRUE(result.change.IsEmpty() && !result.IsRefused());
  }
}

TEST_F(WarpTest, RefuseWhatHasNoImage) {
  AddPlate();
  // Among these, a turn by 90 degrees shows the plate edge on, with no width left, and NAN must
  // not get through to the coordinates.
  for (const Warp& warp :
       {With(RunTitleCrawl, {0}), With(RunTitleCrawl, {-45, 0.9}), With(Run3dRotate, {0, 90}),
        With(Run3dRotate, {0, 88, 0, 100}), With(RunWrapper, {6, 1, 2}),
        With(RunWrapper, {1, 0.1, 1}), With(RunBulge, {.bottom = {-1.5}}),
        With(RunBridgeWarp, {2, 0, 9, 2}), With(RunBridgeWarp, {0, 3, 4, 2}),
        With(RunWave, {1, NAN}), With(RunCastShadow, {2, 0}), With(RunArch, {0})}) {
    const OperationResult result = warp(All());
    EXPECT_TRUE(result.change.IsEmpty() && result.IsRefused());
  }
}

TEST_F(WarpTest, KeepPicturesHiddenAndLockedObjectsAndTheStacking) {
  for (const MappingCase& test : kMappings) {
    SCOPED_TRACE(test.name);
    layer.DeleteAllChildren();
    const JOV_VektObject* picture = Box<Picture>({0, 0, 50, 50});
    JOV_VektObject *hidden = Circle(0, 0, 9), *locked = Circle(0, 0, 9);
    hidden->SetVisible(false);
    locked->SetLocked(true);
    AddPlate()->SetFillColor(JOV_Color::kRed);
    Circle(288, 192, 30)->SetFillColor(JOV_Color::kBlue);
    const ObjectList sources = All();
    // Drawn after the sources were listed, so it is no source and must stay on top of the results.
    const JOV_VektObject* other = Circle(0, 0, 9);

    ASSERT_TRUE(Do(test.warp(sources)));
    // Compares addresses: the picture, the hidden and the locked circle were among the sources,
    // yet must remain the very same objects below the results.
    EXPECT_EQ((ObjectList{&At(0), &At(1), &At(2), All().back()}),
              (ObjectList{picture, hidden, locked, other}));
    const ObjectList leaves = GetLeaves(All());
    // The plate, the disc and the last circle. GetLeaves passes over the picture and the hidden
    // and locked circles.
    ASSERT_EQ(leaves.size(), 3);
    EXPECT_EQ(leaves[0]->GetAppearance().fillColor, JOV_Color::kRed);
    EXPECT_EQ(leaves[1]->GetAppearance().fillColor, JOV_Color::kBlue);
  }
}

TEST_F(WarpTest, StonesKeepTheirSize) {
  for (const bool bSplitCircles : {false, true})
    for (const MappingCase& test : kMappings) {
      SCOPED_TRACE(test.name);
      layer.DeleteAllChildren();
      const JOV_VektRhinestoneSettings stones{.bSplitCircles = bSplitCircles};
      JOV_VektObject* plate = AddPlate();
      plate->SetRhinestoneSettings(&stones);
      const size_t count = plate->GetOutputPathList().GetPathCount();
      const double length = Length(*plate);
      ASSERT_TRUE(Do(test.warp(All())));
      // The stones may move, but an equal count and an equal total length show that none was lost,
      // added or stretched.
      EXPECT_EQ(layer.GetPathCount(), count);
      EXPECT_NEAR(Length(layer), length, 1e-6);
    }
}

TEST_F(WarpTest, GradientsAreTakenAlongByAllShapesThatShareThem) {
  const JOV_Rect<double> row(96, 96, 480, 144);
  for (const bool isUpright : {false, true})
    for (const MappingCase& test : kMappings) {
      SCOPED_TRACE(test.name);
      layer.DeleteAllChildren();
      for (const double left : {96, 288}) Box({left, 96, left + 192, 144});
      JOV_VektGradient gradient;
      gradient.ResetPoints(row);
      if (isUpright) gradient.SetLinearPoints(288, 96, 288, 144);
      layer.SetGradient(&gradient);
      ASSERT_TRUE(Do(test.warp(All())));
      Boxed<JOV_VektGradient> now;
      // Both boxes must end with one and the same gradient, or the colours would break where they
      // meet at x = 288.
      EXPECT_EQ(layer.GetGradient(now), Common::kSame);
      const JOV_Rect<double> box = layer.GetBounds();
      const JOV_Point<double> start = now->GetPoints().start, end = now->GetPoints().end;
      EXPECT_NEAR(isUpright ? start.y : start.x, isUpright ? box.top : box.left, 1);
      EXPECT_NEAR(isUpright ? end.y : end.x, isUpright ? box.bottom : box.right, 1);
    }
  layer.DeleteAllChildren();
  JOV_VektGradient gradient;
  Box(row)->SetGradient(&gradient, &row);
  ASSERT_TRUE(Do(Run3dRotate(All(), {0, 0, 90})));
  const JOV_VektGradient::Points& points = At(0).GetAppearance().gradient->GetPoints();
  // The row is 384 long about (288, 120). Turned by 90 degrees, its axis runs from 120 - 192 = -72
  // to 120 + 192 = 312.
  EXPECT_TRUE(IsNear(points.start, {288, -72}, 0.1));
  EXPECT_TRUE(IsNear(points.end, {288, 312}, 0.1));
}

TEST_F(WarpTest, ALineWithoutHeightStaysOpenAndFinite) {
  for (const Warp& warp : {With(RunBarrelDistortion, {50}), With(RunSphericalMap, {50}),
                           With(RunBulge, {.top = {1}}), With(RunBridgeWarp, {1, 1, 4, 0.01})}) {
    layer.DeleteAllChildren();
    // The source has bounds of zero height, by which a warp cannot divide. A NaN in the width
    // would fail the comparison below as well.
    Line({{0, 50}, {384, 50}});
    ASSERT_TRUE(Do(warp(All())));
    EXPECT_FALSE(PathOf(*GetLeaves(All()).at(0)).IsClosed());
    EXPECT_NEAR(layer.GetBounds().Width(), 384, 4);
  }
}

TEST_F(WarpTest, TheWrappersTemplateIsTheSideOfItsCone) {
  // Diameters in inches. Equal ones unroll to a rectangle; 2 and 2.0001 give arcs with a radius of
  // about 45000 inches, where rounding would show first.
  for (const auto& [top, bottom] :
       {std::pair(2.25, 1.5), {1.5, 2.25}, {2, 2}, {2, 2.0001}, {4.5, 0.1}}) {
    layer.DeleteAllChildren();
    Circle(0, 0, 9);
    ASSERT_TRUE(Do(RunWrapper(All(), {top, bottom, 2.25})));
    EXPECT_EQ(At(0).GetName(), "<wrapper>");
    const JOV_VektObject& outline = *At(0).GetChildren().back();
    // The side of a cone has the mean circumference times the slant height: for 2 and 2 that is 2π
    // · 2.25, about 14.14 square inches. The outline adds two straight sides of 2.25 to the two
    // circumferences.
    EXPECT_NEAR(Area(outline) / (96 * 96), pi * (top + bottom) / 2 * 2.25, 0.005);
    EXPECT_NEAR(Length(outline) / 96, pi * (top + bottom) + 4.5, 0.005);
  }
}

TEST_F(WarpTest, ARandomEdgeStaysInPlaceInOnePieceAndRepeatsWithItsSeed) {
  Circle(200, 200, 100);
  const auto getLength = [&](uint32_t seed) {
    // Reads the result without applying it, so each call starts from the same untouched circle.
    return Length(*RunRandomEdge(All(), {10, seed}).change.replacements.at(0).objects.at(0));
  };
  EXPECT_EQ(getLength(1), getLength(1));
  EXPECT_NE(getLength(1), getLength(2));
  Do(RunRandomEdge(All(), {}));
  EXPECT_EQ(At(0).GetPathCount(), 1);
  EXPECT_TRUE(IsNear(At(0).GetBounds().Center(), {200, 200}, 1.5));
}

TEST_F(WarpTest, AFillAndItsStrokeGetTheSameRandomEdge) {
  Circle(200, 200, 100);
  Circle(200, 200, 100);
  ASSERT_TRUE(Do(RunRandomEdge(All(), {})));
  // Two objects with the same outline must get the same edge from the same seed, or a stroke would
  // part from its fill.
  EXPECT_EQ(At(0).GetBounds(), At(1).GetBounds());
  EXPECT_EQ(Length(At(0)), Length(At(1)));
}

TEST_F(WarpTest, ACastShadowLiesBehindItsSourceAndBesideIt) {
  const JOV_VektObject* source = Circle(200, 200, 100);
  ASSERT_TRUE(Do(RunCastShadow(All(), {})));
  // The source remains the same object and moves up to index 1, as the shadow is put below it.
  EXPECT_EQ(&At(1), source);
  EXPECT_GT(Area(At(0)), 100);
  // The circle covers about 31400, so an overlap under 40 means that the shadow leaves out what
  // the source hides.
  EXPECT_LT(Area(*JOV_VektShapeClipper::Combine(At(0), At(1), JOV_VektShapeClipper::kIntersection,
                                                false)),
            40);
}

TEST(BridgeWarp, LinkedBendsShareTheirCentre) {
  JOV_VektFxBridgeWarpSettings settings{.fTopBend = 1, .fHeight = 1.5};
  // A width of 4 and a bend of 1 give a radius of (2² + 1²) / 2 = 2.5. At a height of 1.5 the
  // bottom's ends are level with the centre, so its radius, and its bend, is 2.
  settings.ComputeBottomBend(4);  // the centre is 1.5 below the top's ends
  EXPECT_DOUBLE_EQ(settings.fBottomBend, 2);
  settings.fTopBend = 0;
  // The way back: the top's ends are 1.5 above the centre, the radius is √(2² + 1.5²) = 2.5, and
  // the bend 2.5 - 1.5 = 1.
  settings.ComputeTopBend(4);
  EXPECT_DOUBLE_EQ(settings.fTopBend, 1);
}

TEST(Matrix3D, AppliesItsStepsInOrder) {
  JOV_Matrix3D matrix;
  matrix.Translate(0, 1, 0);
  matrix.RotateXYZ(90, 90, 90);
  matrix.Scale(1, 3, 1);
  double x = 0, y = 0, z = 0;
  // The origin goes to (0, 1, 0), the three quarter turns bring it back to the y axis, and the
  // scale makes it 3. In reverse order it would end at 1.
  matrix.TransformPoint(x, y, z);
  EXPECT_NEAR(std::hypot(x, y - 3, z), 0, 1e-12);
}

TEST(Matrix3D, InvertsThePlaneUnlessItIsFlattened) {
  JOV_Matrix3D matrix{{{2, 1, 0, 0}, {0, 4, 0, 0}, {6, -5, 1, 0}, {0, 0, 0, 1}}}, inverse = matrix;
  // Each minor leaves out the given row and column: 2 · 4 - 1 · 0 = 8, and 0 · -5 - 4 · 6 = -24.
  EXPECT_EQ(matrix.Minor3(2, 2), 8);
  EXPECT_EQ(matrix.Minor3(0, 2), -24);
  ASSERT_TRUE(inverse.Invert2D());
  EXPECT_TRUE(JOV_Matrix3D::Product(JOV_Matrix3D::Inverse2D(matrix), matrix).IsIdentity());
  matrix.Multiply(inverse);
  EXPECT_TRUE(matrix.IsIdentity());
  // The determinant is now 0.005, which is not zero but already counts as flattened. Invert2D then
  // reports false and leaves the matrix as it was, while Inverse2D gives the identity.
  matrix.ScaleXY(0.005, 1);
  EXPECT_FALSE(matrix.Invert2D());
  EXPECT_TRUE(JOV_Matrix3D::Inverse2D(matrix).IsIdentity());
  EXPECT_EQ(matrix.Determinant2D(), 0.005);
  matrix.SetZero();
  EXPECT_EQ(matrix.m[3][3], 0);
}

}  // namespace

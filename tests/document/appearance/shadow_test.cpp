/*
 * Checks the outlines that shadow styles make around an object's own paths. Outline sets up an
 * object with a shadow; its arrow operator edits the source paths, while the path list, bounds and
 * node count of the object describe the shown result. Flatten turns curves into points for
 * measuring distances, and ToClipper and Area turn them into polygons whose area is compared with
 * a Clipper offset of the same source. Shadow sizes are set in inches and checked in document
 * units.
 */
#include <cmath>
#include <random>

#include <gtest/gtest.h>
#include <polyclipping/clipper.hpp>

#include "document/objects/group.h"
#include "document/objects/shape.h"
#include "document/paths/engine_path.h"
#include "geometry/engine/shape.h"
#include "geometry/units.h"

namespace {

constexpr double kSize = 12;  // document units

struct Outline {
  JOV_VektObjectShape object;
  explicit Outline(ShadowType type, ObjectStyle style = ObjectStyle::kShadow) {
    object.SetShadowType(type);
    object.SetShadowSize(kSize / kDocumentUnitsPerInch);
    object.SetStyle(style);
  }
  JOV_VektPathList* operator->() { return &object.GetOwnPaths(); }
};

std::vector<std::vector<JOV_Point<double>>> Flatten(const JOV_VektPathList& paths) {
  std::vector<std::vector<JOV_Point<double>>> contours;
  for (const auto& path : paths.GetPaths()) {
    CurvePath curves;
    AddToCurvePath(curves, *path);
    curves.Flatten(0.01);
    contours.emplace_back();
    for (const FlatPoint& point : curves.GetPoints())
      contours.back().emplace_back(point.x, point.y);
  }
  return contours;
}

// Clipper works on integers, so coordinates are scaled by 1000: 1.25 units become 1250. It closes
// polygons by itself, so the last point of each contour is dropped, which requires that no contour
// is empty. SimplifyPolygons then resolves crossings by its default even-odd rule.
ClipperLib::Paths ToClipper(const JOV_VektPathList& paths) {
  ClipperLib::Paths result;
  for (const auto& contour : Flatten(paths)) {
    result.emplace_back();
    for (const auto& p : contour)
      result.back().emplace_back(llround(p.x * 1000), llround(p.y * 1000));
    result.back().pop_back();
  }
  ClipperLib::SimplifyPolygons(result);
  return result;
}

// Clipper signs an area by orientation, so holes count against the outlines around them, and only
// the total loses its sign. At the scale of ToClipper one square unit gives 1,000,000.
double Area(const ClipperLib::Paths& paths) {
  double area = 0;
  for (const auto& path : paths) area += ClipperLib::Area(path);
  return std::abs(area);
}

// Even steps lie on the outer radius and odd ones on the inner, starting straight up. With 5 tips,
// consecutive nodes are 36 degrees apart.
void AddStar(JOV_VektPathList& paths, double cx, double cy, double outer, double inner, int tips) {
  for (int i = 0; i < 2 * tips; ++i) {
    const double radius = i % 2 ? inner : outer, angle = M_PI * i / tips;
    const double x = cx + radius * std::sin(angle), y = cy - radius * std::cos(angle);
    i ? paths.LineTo(x, y) : paths.MoveTo(x, y);
  }
  paths.EndPath(JOV_VektPathList::kClosed);
}

TEST(Shadow, GrowsACircleByItsSize) {
  Outline circle(ShadowType::kRounded);
  circle->AddCircle({0, 0, 100, 100});
  const auto contours = Flatten(circle.object.GetPathList());
  ASSERT_EQ(contours.size(), 1u);
  for (const auto& p : contours[0]) EXPECT_NEAR(std::hypot(p.x - 50, p.y - 50), 50 + kSize, 0.1);
  EXPECT_LT(circle.object.GetNodeCount(), 80u);
}

TEST(Shadow, WideOnesOfSmallRoundOutlinesAreRound) {
  for (const auto type : {ShadowType::kStraight, ShadowType::kRounded, ShadowType::kPointed}) {
    Outline circle(type);
    // The radius is only 4, but the shadow is 0.4 inch wide, so small corners in the source would
    // show up greatly enlarged. The result has to be round for each type.
    circle->AddCircle({0, 0, 8, 8});
    circle.object.SetShadowSize(0.4);
    EXPECT_LT(circle.object.GetNodeCount(), 30u);
    const auto contours = Flatten(circle.object.GetPathList());
    for (const auto& p : contours.at(0))
      EXPECT_NEAR(std::hypot(p.x - 4, p.y - 4), 4 + 0.4 * kDocumentUnitsPerInch, 0.4);
  }
}

TEST(Shadow, ShrinksHoles) {
  Outline ring(ShadowType::kRounded);
  ring->AddCircle({0, 0, 200, 200});
  ring->AddCircle({50, 50, 150, 150});
  const JOV_VektPathList& shown = ring.object.GetPathList();
  ASSERT_EQ(shown.GetPathCount(), 2u);
  std::vector<double> widths;
  for (const auto& path : shown.GetPaths()) widths.push_back(path->GetCurveBounds().Width());
  std::ranges::sort(widths);
  // The hole loses the size on both sides, 100 - 24 = 76, while the outer circle gains it, 200 +
  // 24 = 224. Blackout then covers the hole, which leaves one path.
  EXPECT_NEAR(widths[0], 100 - 2 * kSize, 0.2);
  EXPECT_NEAR(widths[1], 200 + 2 * kSize, 0.2);
  ring.object.SetStyle(ObjectStyle::kShadowBlackout);
  EXPECT_EQ(ring.object.GetPathCount(), 1u);
}

TEST(Shadow, CoversWhatAnOffsetCovers) {
  struct Case {
    ShadowType type;
    ClipperLib::JoinType join;
  };
  for (const Case& c : {Case{ShadowType::kStraight, ClipperLib::jtSquare},
                        Case{ShadowType::kRounded, ClipperLib::jtRound},
                        Case{ShadowType::kPointed, ClipperLib::jtMiter}}) {
    Outline star(c.type);
    // The miter limit of 2 given to Clipper below keeps tips of at least 60 degrees. This star's
    // tips are about 69 degrees wide and stay pointed; those of the next are about 12 and get cut
    // off.
    AddStar(*star.operator->(), 100, 100, 100, 60, 5);
    AddStar(*star.operator->(), 400, 100, 100, 20, 7);  // too sharp for tips
    star->AddOval({180, 40, 260, 90});
    // The stars stand 30 apart in eight columns with a radius of 14, so vertical tips are 2 units
    // from each other and growing by 12 merges them.
    for (int i = 0; i < 64; ++i)  // a crowd, which grows together
      AddStar(*star.operator->(), i % 8 * 30, 250 + i / 8 * 30, 14, 9, 6);
    const ClipperLib::Paths source = ToClipper(star.object.GetOwnPaths());
    for (const double size : {kSize, 4 * kSize}) {
      SCOPED_TRACE(testing::Message() << int(c.type) << ", " << size);
      ClipperLib::Paths expected;
      // The arc tolerance of 10 is 0.01 document units at the scale of ToClipper.
      ClipperLib::ClipperOffset offset(2, 10);
      offset.AddPaths(source, c.join, ClipperLib::etClosedPolygon);
      offset.Execute(expected, size * 1000);
      star.object.SetShadowSize(size / kDocumentUnitsPerInch);
      const ClipperLib::Paths shown = ToClipper(star.object.GetPathList());
      EXPECT_NEAR(Area(shown), Area(expected), Area(expected) / 100);

      // Nothing crosses itself: cleaning leaves the paths as they are.
      EXPECT_EQ(shown.size(), star.object.GetPathCount());
    }
  }
}

TEST(Shadow, SurroundsOpenLines) {
  Outline line(ShadowType::kStraight);
  line->MoveTo(0, 0);
  line->LineTo(100, 0);
  line->LineTo(100, 80);
  line->EndPath();
  // The shadow also goes beyond the ends of the line, not just along its sides: the start at x = 0
  // gives a left edge of -12 for each corner type.
  for (const auto type : {ShadowType::kStraight, ShadowType::kRounded, ShadowType::kPointed}) {
    line.object.SetShadowType(type);
    const JOV_Rect<double> box = line.object.GetBounds();
    EXPECT_NEAR(box.left, -kSize, 0.1);
    EXPECT_NEAR(box.top, -kSize, 0.1);
    EXPECT_NEAR(box.right, 100 + kSize, 0.1);
    EXPECT_NEAR(box.bottom, 80 + kSize, 0.1);
    EXPECT_EQ(line.object.GetPathCount(), 1u);
  }
}

// A rounded shadow pushes the extreme point in each direction out by exactly its size, so the box
// grows by 12 on every side however the outline crosses itself. The seed is fixed, so a run can be
// repeated to study a failing index.
TEST(Shadow, SurroundsAnyOutlineAtItsSize) {
  std::mt19937 random(7);
  std::uniform_real_distribution<double> place(0, 100);
  for (int i = 0; i < 60; ++i) {
    Outline tangle(ShadowType::kRounded);
    tangle->MoveTo(place(random), place(random));
    for (int node = 0; node < 1 + i % 7; ++node) {
      if (node % 2)
        tangle->CurveTo(place(random), place(random), place(random), place(random), place(random),
                        place(random));
      else
        tangle->LineTo(place(random), place(random));
    }
    tangle->EndPath(i % 3 ? JOV_VektPathList::kOpen : JOV_VektPathList::kClosed);
    const JOV_Rect<double> own = tangle->GetCurveBounds(), shown = tangle.object.GetBounds();
    EXPECT_NEAR(own.left - shown.left, kSize, 0.2) << i;
    EXPECT_NEAR(own.top - shown.top, kSize, 0.2) << i;
    EXPECT_NEAR(shown.right - own.right, kSize, 0.2) << i;
    EXPECT_NEAR(shown.bottom - own.bottom, kSize, 0.2) << i;
  }
}

TEST(Shadow, FollowsTheObject) {
  JOV_VektObjectGroup group;
  auto shape = std::make_unique<JOV_VektObjectShape>();
  shape->GetOwnPaths().AddRect({0, 0, 100, 50});
  JOV_VektObject* object = group.AddChild(std::move(shape));
  object->SetShadowSize(kSize / kDocumentUnitsPerInch);
  object->SetShadowType(ShadowType::kPointed);
  EXPECT_EQ(group.GetBounds().Width(), 100);
  object->SetStyle(ObjectStyle::kShadow);
  EXPECT_NEAR(group.GetBounds().Width(), 100 + 2 * kSize, 0.1);

  EXPECT_TRUE(object->HitTestPaths({50, 25}, 1, JOV_VektPathList::kUnfilledByOutline));
  EXPECT_TRUE(object->HitTestPaths({-10, 25}, 1, JOV_VektPathList::kUnfilledByOutline));

  // The made path is kept to compare pointers. Turning leaves distances alone, so the shadow may
  // turn with the object, but scaling by 2 must not scale the shadow: the height becomes 200 + 24
  // = 224, not 248.
  const JOV_VektPath* made = object->GetPathList().GetPath(0);
  object->Rotate(90, 90, {});
  EXPECT_EQ(object->GetPathList().GetPath(0), made) << "carried along";
  EXPECT_NEAR(group.GetBounds().Height(), 100 + 2 * kSize, 0.1);
  group.TransformPaths(Matrix3x3::Scale(2, 2));
  EXPECT_NEAR(group.GetBounds().Height(), 200 + 2 * kSize, 0.1) << "the size doesn't grow";
  object->SetShadowSize(2 * kSize / kDocumentUnitsPerInch);
  EXPECT_NEAR(group.GetBounds().Height(), 200 + 4 * kSize, 0.1);

  // Applying the style makes the shadow the object's own outline: the style is back to normal, yet
  // the height stays at 200 + 48 = 248.
  object->ApplyStyle();
  ObjectStyle style;
  object->GetStyle(style);
  EXPECT_EQ(style, ObjectStyle::kNormal);
  EXPECT_NEAR(group.GetBounds().Height(), 200 + 4 * kSize, 0.1);
}

TEST(Shadow, TakesOutlinesWithoutAnArea) {
  Outline empty(ShadowType::kRounded);
  EXPECT_EQ(empty.object.GetBounds(), JOV_Rect<double>());
  // A single point gets no shadow, so its box stays a point. A negative size below likewise leaves
  // the square as it is.
  empty->MoveTo(10, 10);
  empty->EndPath();
  EXPECT_EQ(empty.object.GetBounds(), JOV_Rect<double>(10, 10, 10, 10));
  Outline small(ShadowType::kRounded);
  small->AddRect({0, 0, 5, 5});
  small.object.SetShadowSize(-1);
  EXPECT_EQ(small.object.GetBounds(), JOV_Rect<double>(0, 0, 5, 5));
}

}  // namespace

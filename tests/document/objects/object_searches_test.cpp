/*
 * Checks how objects are found by a point, a rectangle or a lasso, the ways in which a user can
 * pick them. Most cases run on a shape with a hole and again on the group around it, which must
 * give the same answers as its only child. Positions and tolerances are in the units of the
 * outline. The tests tell apart what the box covers, what the outline crosses and what the fill
 * shows.
 */
#include <vector>

#include <gtest/gtest.h>

#include "document/attachments/settings.h"
#include "document/objects/group.h"
#include "document/objects/shape.h"

namespace {

using Object = JOV_VektObject;
using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;

TEST(ObjectSearches, FindsByPoint) {
  JOV_VektObjectGroup group;
  Object* ring = group.AddChild(std::make_unique<JOV_VektObjectShape>());
  ring->GetOwnPaths().AddRect({0, 0, 100, 100});
  ring->GetOwnPaths().AddRect({40, 40, 60, 60});
  for (const Object* object : {ring, static_cast<Object*>(&group)}) {
    EXPECT_TRUE(object->HitTestPaths({10, 10}, 1));
    EXPECT_FALSE(object->HitTestPaths({50, 50}, 1)) << "through the hole";
    EXPECT_TRUE(object->HitTestControlBox({50, 50}, 0));
    // The point is 2 units outside the box, beyond a tolerance of 1 but within one of 3.
    EXPECT_FALSE(object->HitTestControlBox({102, 50}, 1));
    EXPECT_TRUE(object->HitTestControlBox({102, 50}, 3));
  }

  JOV_VektObjectShape line;
  EXPECT_FALSE(line.HitTestControlBox({0, 0}, 10)) << "nothing there yet";
  line.GetOwnPaths().MoveTo(30, 0);
  line.GetOwnPaths().LineTo(30, 50);
  line.GetOwnPaths().EndPath();
  // The box of an upright line has no width, so it is given a little reach even at tolerance 0:
  // half a unit away still hits, 2 units away doesn't.
  EXPECT_TRUE(line.HitTestControlBox({30.5, 20}, 0));
  EXPECT_FALSE(line.HitTestControlBox({32, 20}, 0));
}

TEST(ObjectSearches, AnAreaIsHitWhereItIsSeen) {
  constexpr unsigned kSearch = JOV_VektPathList::kUnfilledByOutline;
  JOV_VektObjectShape shape;
  shape.GetOwnPaths().AddRect({0, 0, 100, 100});
  EXPECT_TRUE(shape.HitTestPaths({50, 50}, 1, kSearch));
  const JOV_VektLineFillSettings hatch;
  // These settings pile up on the same shape, so the order of the steps matters. The line fill
  // stays set until the end, and the pierce settings must be removed before the dash is tried.
  shape.SetLineFillSettings(&hatch);
  EXPECT_TRUE(shape.HitTestPaths({50, 50.5}, 0.1, kSearch));
  const JOV_VektPierceData pierce;
  shape.SetPierceSettings(&pierce);
  EXPECT_FALSE(shape.HitTestPaths({50, 50}, 1, kSearch));
  EXPECT_TRUE(shape.HitTestPaths({50, 0.5}, 1, kSearch));
  shape.SetPierceSettings(nullptr);
  JOV_VektStrokeDash dash;
  dash.Set({10, 5});
  shape.SetDashSettings(&dash);
  shape.SetStrokeType(StrokeType::kNone);
  EXPECT_TRUE(shape.HitTestPaths({50, 50}, 1, kSearch)) << "without a stroke the fill is seen";
  shape.SetStrokeType(StrokeType::kColor);
  EXPECT_FALSE(shape.HitTestPaths({50, 50}, 1, kSearch));
}

TEST(ObjectSearches, FindsByRectangle) {
  JOV_VektObjectGroup group;
  Object* ring = group.AddChild(std::make_unique<JOV_VektObjectShape>());
  ring->GetOwnPaths().AddOval({0, 0, 100, 100});
  ring->GetOwnPaths().AddRect({40, 40, 60, 60});
  struct Case {
    Rect rect;
    bool contained;
    bool touched;
  };
  // A rectangle touches if it crosses an outline or holds the whole object. The one at the corner
  // meets only the box, as (5, 5) is about 64 from the centre of an oval with radius 50. One
  // inside the fill or just round the hole crosses nothing.
  for (const Case& c : {Case{{-1, -1, 101, 101}, true, true}, Case{{-5, 40, 50, 60}, false, true},
                        Case{{0, 0, 5, 5}, false, false}, Case{{20, 45, 30, 55}, false, false},
                        Case{{35, 35, 65, 65}, false, false}, Case{{200, 0, 300, 9}, false, false}})
    for (const Object* object : {ring, static_cast<Object*>(&group)}) {
      EXPECT_EQ(object->IsInRect(c.rect), c.contained) << c.rect.left;
      EXPECT_EQ(object->IntersectsRect(c.rect), c.touched) << c.rect.left;
    }
  // An empty group is never found, not even by a rectangle around the origin, where its default
  // box would lie.
  EXPECT_FALSE(JOV_VektObjectGroup().IsInRect({-9, -9, 9, 9}));
  EXPECT_FALSE(JOV_VektObjectGroup().IntersectsRect({-9, -9, 9, 9}));
}

TEST(ObjectSearches, FindsByLasso) {
  JOV_VektObjectGroup group;
  Object* ring = group.AddChild(std::make_unique<JOV_VektObjectShape>());
  ring->GetOwnPaths().AddOval({0, 0, 100, 100});
  ring->GetOwnPaths().AddRect({40, 40, 60, 60});
  struct Case {
    std::vector<Point> lasso;
    bool contained;
    bool touched;
  };
  // Unlike a rectangle, a lasso drawn wholly on the filled area touches the object. The first one
  // is a diamond whose sides pass about 71 from the centre, so the oval of radius 50 fits inside.
  for (const Case& c :
       {Case{{{-50, 50}, {50, -50}, {150, 50}, {50, 150}}, true, true},
        Case{{{-50, 0}, {50, -50}, {50, 150}}, false, true},
        Case{{{-50, 49}, {150, 49}, {150, 51}}, false, true},  // no node inside the other
        Case{{{20, 45}, {30, 45}, {25, 55}}, false, true},     // drawn on the object
        Case{{{0, 0}, {9, 0}, {0, 9}}, false, false},          // only the boxes meet
        Case{{{200, 0}, {300, 0}, {250, 50}}, false, false}}) {
    JOV_VektPath lasso;
    for (Point p : c.lasso) lasso.LineTo(p.x, p.y);
    lasso.Close();
    for (const Object* object : {ring, static_cast<Object*>(&group)}) {
      EXPECT_EQ(object->IsInLasso(lasso), c.contained) << c.lasso[0].x;
      EXPECT_EQ(object->IntersectsLasso(lasso), c.touched) << c.lasso[0].x;
    }
  }
  // A lasso without nodes encloses nothing and finds nothing.
  EXPECT_FALSE(ring->IsInLasso(JOV_VektPath()));
  EXPECT_FALSE(ring->IntersectsLasso(JOV_VektPath()));
}

}  // namespace

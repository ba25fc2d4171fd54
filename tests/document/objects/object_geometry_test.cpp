/*
 * Checks that transforms, edits and changes of parent leave nodes, boxes and gradients where they
 * belong, mostly by random edits on a generated page. Drawing builds that page, EditSomething
 * changes it, and GetNodes, GetFreshBox and ExpectNodesWhereTransformsSay read the result without
 * relying on remembered boxes. The rule behind it is that a node's page position equals its base
 * position mapped by the full transform of its object. Random generators have fixed seeds and are
 * passed by reference through all helpers, so adding or reordering a draw changes everything that
 * follows. Nodes are in units of 1/96 inch, moves and centres of rotation in inches.
 */
#include <cmath>
#include <limits>
#include <random>

#include <gtest/gtest.h>

#include "document/objects/clip_area.h"
#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/objects/root.h"
#include "document/objects/shape.h"
#include "document/paths/path_polygons.h"
#include "geometry/plane.h"

namespace {

using Object = JOV_VektObject;
using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;

// Makes an unattached oval that fills the given box, in units and not inches. The caller owns it
// until it is handed to a parent.
std::unique_ptr<Object> MakeShape(const Rect& box) {
  auto shape = std::make_unique<JOV_VektObjectShape>();
  shape->GetOwnPaths().AddOval(box);
  return shape;
}

/// A page with groups and layers in each other, turned and scaled, and ovals everywhere.
struct Drawing {
  // Must be declared before layer, whose initializer already adds a child to it.
  JOV_VektObjectRoot root;
  Object* layer = root.AddChild(std::make_unique<JOV_VektObjectGroupFolder>());
  // Points into the tree that root owns. It holds the 40 objects made in the loop, but neither the
  // layer nor the extra oval that each group gets.
  std::vector<Object*> objects;

  // Every fourth round makes a container: 10 in all, of which rounds 8, 20 and 32 make folders and
  // the other seven make groups. The remaining 30 rounds make ovals. Parents are drawn from the
  // containers made so far, so nesting grows to random depth.
  explicit Drawing(std::mt19937& random) {
    std::vector<Object*> groups{layer};
    for (int i = 0; i < 40; ++i) {
      Object* parent = groups[random() % groups.size()];
      if (i % 4 == 0) {
        groups.push_back(
            i % 12 == 8 ? parent->AddChild<Object>(std::make_unique<JOV_VektObjectGroupFolder>())
                        : parent->AddChild<Object>(std::make_unique<JOV_VektObjectGroup>()));
        objects.push_back(groups.back());
        // This oval isn't listed in objects, so EditSomething can't move it elsewhere and no
        // container runs empty.
        groups.back()->AddChild(MakeShape({0, 0, 50, 30}));
        groups.back()->Rotate(20, 20, {1, 1});
        groups.back()->ScaleBy(1.5, 0.8);
      } else {
        const double x = double(random() % 1000), y = double(random() % 1000);
        objects.push_back(parent->AddChild(MakeShape({x, y, x + 100, y + 60})));
      }
    }
  }

  Object* Pick(std::mt19937& random) const { return objects[random() % objects.size()]; }
};

// Collects page positions in the order of the tree. Two results can be compared node by node only
// if the order of objects and paths is the same in both.
std::vector<Point> GetNodes(const Object& object) {
  std::vector<Point> points;
  object.VisitTree([&](const Object& leaf) {
    for (const auto& path : leaf.GetOwnPaths().GetPaths())
      for (const JOV_VektPoint& node : path->GetNodes()) points.push_back(node.Position());
  });
  return points;
}

// Gives the largest distance a node has moved. A different number of nodes counts as infinitely
// far, so that the callers' upper limits fail instead of comparing unrelated nodes.
double GetLargestShift(const std::vector<Point>& before, const std::vector<Point>& after) {
  if (before.size() != after.size()) return std::numeric_limits<double>::infinity();
  double shift = 0;
  for (size_t i = 0; i < before.size(); ++i)
    shift = std::max(shift, std::hypot(after[i].x - before[i].x, after[i].y - before[i].y));
  return shift;
}

/// The box of the outline, asking nobody who could remember an old one.
Rect GetFreshBox(const Object& object) {
  Rect box;
  object.VisitTree([&](const Object& leaf) {
    for (const auto& path : leaf.GetOwnPaths().GetPaths()) {
      // The nodes are copied into a new path, which can't have a box from before the last edit. An
      // object without paths gives the default Rect.
      JOV_VektPath fresh;
      for (const JOV_VektPoint& node : path->GetNodes()) fresh.AddNode(node);
      box = Unite(box, fresh.GetCurveBounds());
    }
  });
  return box;
}

// Checks the rule that ties the stored positions to the transforms. A failed ASSERT leaves only
// the lambda for that object, and the visit goes on with the next one.
void ExpectNodesWhereTransformsSay(const Object& top) {
  top.VisitTree([](const Object& object) {
    const Matrix3x3 full = object.GetFullTransform();
    for (const auto& path : object.GetOwnPaths().GetPaths())
      for (const JOV_VektPoint& node : path->GetNodes()) {
        const Point expected = full.Map(node.BasePosition());
        ASSERT_NEAR(node.m_dX, expected.x, 1e-6);
        ASSERT_NEAR(node.m_dY, expected.y, 1e-6);
      }
  });
}

TEST(ObjectGeometry, ComesBackAfterTenThousandTransforms) {
  std::mt19937 random(11);
  const auto pick = [&](double low, double high) {
    return std::uniform_real_distribution<>(low, high)(random);
  };
  Drawing drawing(random);
  const std::vector<Point> start = GetNodes(drawing.root);

  // Up to a dozen steps on top of each other, undone in reverse.
  std::vector<std::function<bool()>> undo;
  // Only new transforms count as steps. An undo runs when 12 are open, when all 10,000 are done,
  // or on the toss of a coin, and the loop ends only after the last one is undone.
  for (int steps = 0; steps < 10'000 || !undo.empty();) {
    if (undo.size() == 12 || steps == 10'000 || (!undo.empty() && random() % 2)) {
      ASSERT_TRUE(undo.back()());
      undo.pop_back();
      continue;
    }
    ++steps;
    Object* object = drawing.objects[random() % drawing.objects.size()];
    // The layer isn't in objects, so it is chosen here now and then to transform the whole drawing
    // at once.
    if (random() % 20 == 0) object = drawing.layer;
    const double a = pick(-10, 10), b = pick(-10, 10), angle = pick(-360, 360);
    switch (random() % 4) {
      case 0:
        ASSERT_TRUE(object->Move(a, b));
        // The undo functions run in later rounds, so they capture by value. A reference to a or b
        // would be dead by then.
        undo.push_back([=] { return object->Move(-a, -b); });
        break;
      case 1:
        ASSERT_TRUE(object->Rotate(angle, angle, {a, b}));
        undo.push_back([=] { return object->Rotate(-angle, -angle, {a, b}); });
        break;
      case 2: {
        const double sx = pick(0.5, 2), sy = pick(0.5, 2);
        ASSERT_TRUE(object->ScaleBy(sx, sy));
        // The inverse uses reciprocal factors, so 0.5 is undone by 2. Factors stay between 0.5 and
        // 2, which keeps a dozen of them on top of each other within 4096 times either way.
        undo.push_back([=] { return object->ScaleBy(1 / sx, 1 / sy); });
        break;
      }
      default:
        // A flip is its own inverse, so the undo repeats it.
        object->FlipHorizontal();
        undo.push_back([=] {
          object->FlipHorizontal();
          return true;
        });
    }
  }
  EXPECT_LT(GetLargestShift(start, GetNodes(drawing.root)), 1e-6);
  ExpectNodesWhereTransformsSay(drawing.root);
}

TEST(ObjectGeometry, ChangingParentsMovesNothing) {
  std::mt19937 random(12);
  Drawing drawing(random);
  for (int i = 0; i < 2'000; ++i) {
    const std::vector<Point> start = GetNodes(drawing.root);
    Object* object = drawing.objects[random() % drawing.objects.size()];
    Object* parent = object->GetParent();
    const int index = object->GetIndexInParent();
    // Group it with its neighbours, turn the group and back, and ungroup.
    std::vector<Object*> members;
    // Takes up to three neighbours from index on, fewer at the end: of five children with index 3,
    // it takes those at 3 and 4. As they are adjacent, putting the group at index keeps the order
    // that GetNodes depends on.
    for (size_t at = size_t(index); at < parent->GetChildren().size() && members.size() < 3; ++at)
      members.push_back(parent->GetChild(at));
    auto group = std::make_unique<JOV_VektObjectGroup>();
    for (auto& member : Object::RemoveFromParents(members)) group->AddChild(std::move(member));
    Object* inserted = parent->InsertChild(std::move(group), index);
    ASSERT_LT(GetLargestShift(start, GetNodes(drawing.root)), 1e-8);
    inserted->Rotate(30, 30, {2, 2});
    inserted->Rotate(-30, -30, {2, 2});
    // The group leaves the page with its members still inside, and TakeChildrenOf then brings them
    // back to their old index. The positions can be compared only after that, since in between
    // their nodes are missing from the root.
    const std::unique_ptr<Object> empty = inserted->RemoveFromParent();
    parent->TakeChildrenOf(*empty, index);
    ASSERT_LT(GetLargestShift(start, GetNodes(drawing.root)), 1e-8);
  }
  ExpectNodesWhereTransformsSay(drawing.root);
}

// Makes one random edit of eight kinds: transforms, changes to paths and nodes, a change of
// parent, or a saved state. Some draws do nothing, such as adding a path to a container. The layer
// is never picked.
void EditSomething(Drawing& drawing, std::mt19937& random) {
  Object* object = drawing.Pick(random);
  switch (random() % 8) {
    case 0:
      object->Rotate(10, 10, object->GetCenter());
      break;
    case 1:
      object->SetPosition(double(random() % 10), double(random() % 10));
      break;
    case 2:
      object->SetSize(0.2 + double(random() % 4), 0.3);
      break;
    case 3:
      if (!object->IsContainer())
        object->GetOwnPaths().AddRect({double(random() % 900), 10, 950, 20});
      break;
    // The last path of a shape is never removed, so the node edit below can rely on path 0.
    case 4:
      if (object->GetOwnPaths().GetPathCount() > 1)
        object->GetOwnPaths().RemovePath(object->GetOwnPaths().GetPath(0));
      break;
    case 5:
      if (!object->IsContainer())
        object->GetOwnPaths().GetPath(0)->EditNodes()[0].SetPosition(double(random() % 2000), 5);
      break;
    case 6: {
      Object* target = drawing.Pick(random);
      // The target must not be the object itself or lie inside it, because the removed branch
      // would then be inserted into itself and be lost to the page.
      if (target->IsContainer() && object != target && !object->IsAncestorOf(target))
        target->InsertChild(object->RemoveFromParent(), 0);
      break;
    }
    default:
      object->SaveTransformState();
      object->Move(1, 2);
      // Half of the time the saved state is left behind, so later edits also run on objects that
      // have one.
      if (random() % 2) object->RestoreTransformState();
  }
}

TEST(ObjectGeometry, BoxesFollowEveryEdit) {
  std::mt19937 random(13);
  Drawing drawing(random);
  for (int i = 0; i < 5'000; ++i) {
    EditSomething(drawing, random);
    // Boxes that are asked for are remembered: ask for some only.
    const Object* asked = random() % 4 ? drawing.Pick(random) : &drawing.root;
    // Compared exactly, since both boxes come from the same node positions. A box that wasn't
    // renewed after an edit deep in the tree shows up here.
    ASSERT_EQ(asked->GetBounds(), GetFreshBox(*asked)) << i;
  }
  drawing.root.VisitTree(
      [](const Object& object) { ASSERT_EQ(object.GetBounds(), GetFreshBox(object)); });
  // Leaves the pointers in drawing.objects dangling, so this has to stay the last step. The root
  // must forget its remembered box although it wasn't edited itself.
  drawing.layer->DeleteAllChildren();
  EXPECT_EQ(drawing.root.GetBounds(), Rect());
}

TEST(ObjectGeometry, BoxesOfClipsFollowEveryEdit) {
  std::mt19937 random(15);
  Drawing drawing(random);
  for (Object* object : drawing.objects)
    if (object->GetKind() == Object::kGroup) object->SetClipType(Object::kClipPath);
  for (int i = 0; i < 2'000; ++i) {
    EditSomething(drawing, random);
    const Object* asked = drawing.Pick(random);
    // GetFreshBox can't be used here, as it unites whole outlines while a clip shows only part of
    // them. A copy serves as the second opinion, within a small tolerance.
    ASSERT_TRUE(AreEdgesNear(asked->GetBounds(), asked->Clone()->GetBounds(), 1e-6)) << i;
  }
}

TEST(ObjectGeometry, TheBoxOfAClipIsThatOfTheAreaSeen) {
  std::mt19937 random(16);
  const auto getNumber = [&random](double from, double to) {
    return std::uniform_real_distribution(from, to)(random);
  };
  for (int i = 0; i < 300; ++i) {
    JOV_VektObjectGroup group;
    Object* shape = group.AddChild(std::make_unique<JOV_VektObjectShape>());
    JOV_VektPathList& paths = shape->GetOwnPaths();
    for (int path = 0; path < 3; ++path) {
      paths.MoveTo(getNumber(0, 300), getNumber(0, 300));
      for (int curve = 0; curve < 6; ++curve)
        paths.CurveTo(getNumber(0, 300), getNumber(0, 300), getNumber(0, 300), getNumber(0, 300),
                      getNumber(0, 300), getNumber(0, 300));
      paths.EndPath(JOV_VektPathList::kClosed);
    }
    // Two rounds in three are filled, and the fill rule changes with each round, so six rounds go
    // through all combinations.
    const bool isFilled = i % 3 > 0;
    shape->SetFillType(isFilled ? FillType::kColor : FillType::kNone);
    shape->SetFillRule(i % 2 ? ObjectFillRule::kWinding : ObjectFillRule::kEvenOdd);
    const double x = getNumber(-50, 250), y = getNumber(-50, 250);
    // Added last, the oval is the one that clips the shape below it. It is placed and turned at
    // random and may miss the shape altogether.
    Object* frame =
        group.AddChild(MakeShape({x, y, x + getNumber(20, 300), y + getNumber(20, 300)}));
    frame->RotateAboutCenter(getNumber(0, 90));
    group.SetClipType(Object::kClipPath);

    Rect box;
    if (isFilled) {
      // With a fill, what is seen is the area common to both objects, and its box can be smaller
      // than the overlap of the two boxes.
      box = polygons::GetBounds(polygons::Combine(GetShownArea(*shape), GetShownArea(*frame),
                                                  polygons::Operation::kIntersection));
    } else {
      std::vector<const JOV_VektPath*> whole;
      for (const auto& path : paths.GetPaths()) whole.push_back(path.get());
      // Without a fill only the pieces of line inside the frame are seen. No result means that
      // nothing had to be clipped, so the whole box counts, while an empty list means that nothing
      // is left.
      const auto seen = ClipArea::Around(*shape).Clip(*shape, whole);
      if (!seen) box = shape->GetBounds();
      if (seen)
        for (const JOV_VektPath& piece : *seen) box = Unite(box, piece.GetCurveBounds());
    }
    // If nothing of the shape is seen, the group takes the box of its frame.
    if (box == Rect()) box = frame->GetBounds();
    EXPECT_TRUE(AreEdgesNear(group.GetBounds(), box, 0.2)) << i;
  }
}

TEST(ObjectGeometry, EditsWorkOnWhatIsSeen) {
  JOV_VektObjectGroup group;
  Object* shape = group.AddChild(MakeShape({0, 0, 96, 96}));
  group.Rotate(30, 30, {0, 0});
  group.Move(3, 4);
  shape->ScaleBy(2, 1);
  const std::vector<Point> seen = GetNodes(*shape);

  JOV_VektPath* path = shape->GetOwnPaths().GetPath(0);
  // The position is given on the page, although the shape and its group are both transformed. One
  // inch further right, the node must be at 500 + 96 = 596, and its untouched neighbours must have
  // moved by the same 96.
  path->EditNodes()[0].SetPosition(500, 600);
  group.Move(1, 0);
  EXPECT_NEAR(path->GetNodes()[0].m_dX, 596, 1e-9);
  EXPECT_NEAR(path->GetNodes()[0].m_dY, 600, 1e-9);
  EXPECT_NEAR(path->GetNodes()[1].m_dX, seen[1].x + 96, 1e-9);
  EXPECT_NEAR(path->GetNodes()[1].m_dY, seen[1].y, 1e-9);
}

TEST(ObjectGeometry, MeasuresAndPlacesInInches) {
  const auto shape = MakeShape({96, 192, 288, 288});
  EXPECT_EQ(shape->GetPosition(), Point(1, 2));
  EXPECT_EQ(shape->GetSize(), Point(2, 1));
  EXPECT_EQ(shape->GetCenter(), Point(2, 2.5));

  shape->SetPosition(4, 5);
  EXPECT_EQ(shape->GetPosition(), Point(4, 5));
  // From 2 by 1 inches the factors are -2 and 2, taken about the page's origin. So x 4 to 6
  // becomes -12 to -8 and y 5 to 6 becomes 10 to 12, while the measured size stays positive.
  shape->SetSize(-4, 2);
  EXPECT_EQ(shape->GetPosition(), Point(-12, 10)) << "about the page's origin, mirrored";
  EXPECT_EQ(shape->GetSize(), Point(4, 2));
  shape->FlipHorizontal();
  shape->FlipVertical();
  EXPECT_EQ(shape->GetPosition(), Point(-12, 10));

  shape->SetKeepAspectRatio(true);
  // With a fixed ratio the side that changes sets the factor for both. From 4 by 2, asking for 8
  // by 2 doubles both. From 8 by 4, asking for 8 by 1 takes a quarter of both.
  shape->SetSize(8, 2);
  EXPECT_EQ(shape->GetSize(), Point(8, 4));
  shape->SetSize(8, 1);
  EXPECT_EQ(shape->GetSize(), Point(2, 1));

  auto dot = std::make_unique<JOV_VektObjectShape>();
  dot->GetOwnPaths().MoveTo(96, 0);
  dot->GetOwnPaths().LineTo(96, 0.5);
  dot->GetOwnPaths().EndPath();
  dot->Rotate(90, 90, {0, 0});
  EXPECT_NEAR(dot->GetPosition().x, 0, 1e-9) << "from the right to the top";
  EXPECT_NEAR(dot->GetPosition().y, -1, 1e-9);
}

TEST(ObjectGeometry, TurnsByItsRotateType) {
  const auto shape = MakeShape({0, 0, 192, 96});
  shape->SetRotateType(Object::kSkew);
  shape->RotateAboutCenter(20);
  // A skew turns only one axis. With m12 at 0, horizontal lines stay horizontal, and x shifts by
  // sin 20, about 0.342, for each unit of y.
  EXPECT_EQ(shape->GetMatrix().m12, 0);
  EXPECT_NEAR(shape->GetMatrix().m21, std::sin(20 * M_PI / 180), 1e-12);
  EXPECT_NEAR(shape->GetCenter().x, 1, 1e-9);
}

TEST(ObjectGeometry, RefusesWhatCannotBeUndone) {
  constexpr double kInfinity = std::numeric_limits<double>::infinity();
  const auto shape = MakeShape({10, 10, 106, 58});
  JOV_VektObjectGroupFolder folder;
  folder.AddChild(MakeShape({0, 0, 10, 10}));
  const std::vector<Point> start = GetNodes(*shape), inFolder = GetNodes(folder);
  for (Object* object : {shape.get(), static_cast<Object*>(&folder)}) {
    for (const double bad : {0.0, std::nan(""), kInfinity, 1e300, 1e-300}) {
      EXPECT_FALSE(object->ScaleBy(bad, 1)) << bad;
      // Zero and 1e-300 are bad factors but ordinary distances, so only the huge values and NaN
      // are tried as a move. NaN needs its own test because it compares false with 1.
      if (bad > 1 || std::isnan(bad)) {
        EXPECT_FALSE(object->Move(0, bad)) << bad;
      }
    }
    EXPECT_FALSE(object->Rotate(std::nan(""), 0, {0, 0}));
    EXPECT_FALSE(object->Rotate(90, 0, {0, 0})) << "both axes on one line";
    EXPECT_FALSE(object->SetSize(1e200, 1));
    EXPECT_FALSE(object->SetMatrix({1, 0, 0.5, 0, 1, 0, 0, 0, 1})) << "perspective";
    // The results are ignored, because somewhere on the way down or up the steps are refused. What
    // counts is that the size never reaches 0, from where SetSize could not bring it back.
    for (int i = 0; i < 100; ++i) object->ScaleBy(1e-3, 1e-3);
    for (int i = 0; i < 100; ++i) object->ScaleBy(1e3, 1e3);
    for (int i = 0; i < 100; ++i) object->ScaleBy(1e-3, 1e-3);
    EXPECT_GT(object->GetSize().x, 0);
    object->SetSize(1, 1);
    EXPECT_NEAR(object->GetSize().x, 1, 1e-9);
  }

  // Out of reach, where no node could be made.
  EXPECT_FALSE(shape->ScaleBy(1e8, 1));
  EXPECT_FALSE(shape->SetMatrix(Matrix3x3::Scale(1, 1e8)));
  // In a tiny group far away, an edited object has an own transform of huge numbers.
  JOV_VektObjectGroup group;
  Object* inside = group.AddChild(MakeShape({0, 0, 10, 10}));
  group.ScaleBy(1e-6, 1e-6);
  group.Move(1000, 0);
  // To cancel the group's factor of 1e-6 and its shift of 96,000 units, the shape needs a factor
  // of 1e6 and an offset near -9.6e10. Such a matrix has to be accepted, as the nodes it leads to
  // are ordinary.
  inside->GetOwnPaths().AddRect({0, 0, 20, 20});
  const Matrix3x3 own = inside->GetMatrix();
  EXPECT_TRUE(inside->Move(1, 1));
  EXPECT_TRUE(inside->SetMatrix(own));

  JOV_VektObjectShape empty;
  // Without an outline there is no size to divide by and no centre to turn about, so these calls
  // must leave the empty box as it is.
  empty.SetSize(2, 2);
  empty.SetPosition(1, 1);
  empty.RotateAboutCenter(45);
  empty.FlipVertical();
  EXPECT_EQ(empty.GetBounds(), Rect());

  JOV_VektObjectShape line;
  line.GetOwnPaths().MoveTo(0, 0);
  line.GetOwnPaths().LineTo(96, 0);
  line.GetOwnPaths().EndPath();
  // No factor makes a height of 0 into 5, so only the width is changed, and the call still
  // succeeds.
  EXPECT_TRUE(line.SetSize(2, 5));
  EXPECT_EQ(line.GetSize(), Point(2, 0));
}

TEST(ObjectGeometry, GoesBackToTheSavedState) {
  std::mt19937 random(14);
  Drawing drawing(random);
  const std::vector<Point> start = GetNodes(drawing.root);
  drawing.layer->SaveTransformState();
  for (int i = 1; i < 20; ++i) {
    // Restoring doesn't use up the saved state, so each round starts from it again and the scales
    // don't multiply. The moves of single objects inside the layer are taken back as well.
    drawing.layer->RestoreTransformState();
    drawing.layer->ScaleBy(i, 1);
    drawing.objects[size_t(i)]->Move(i, i);
  }
  drawing.layer->RestoreTransformState();
  EXPECT_LT(GetLargestShift(start, GetNodes(drawing.root)), 1e-9);
}

TEST(ObjectGeometry, CountsOnlyChanges) {
  const auto shape = MakeShape({0, 0, 96, 96});
  Object::ClearModifiedCount();
  shape->Move(0, 0);
  shape->ScaleBy(1, 1);
  shape->SetPosition(0, 0);
  shape->SetMatrix({});
  shape->Rotate(0, 0, {3, 3});
  // Full turns, one forward and two back, lead to the same place and must not count as a change.
  shape->Rotate(360, -720, {3, 3});
  shape->SetName("");
  EXPECT_EQ(Object::GetModifiedCount(), 0);
  shape->SetName("Star");
  EXPECT_NE(Object::GetModifiedCount(true), 0);
  shape->Move(1, 0);
  EXPECT_NE(Object::GetModifiedCount(true), 0);

  JOV_VektObjectGroup group;
  Object* child = group.AddChild(MakeShape({0, 0, 96, 96}));
  Object::ClearModifiedCount();
  // Working out a box and selecting a node leave the drawing as it is, so neither may mark it as
  // modified.
  child->GetOwnPaths().GetPath(0)->GetCurveBounds();
  child->GetOwnPaths().GetPath(0)->SelectNode(0, true);
  EXPECT_EQ(Object::GetModifiedCount(), 0);
  child->GetOwnPaths().GetPath(0)->Reverse();
  EXPECT_NE(Object::GetModifiedCount(true), 0);
  child->GetOwnPaths().GetPath(0)->ResetNodeKind(3);  // kinds are saved
  EXPECT_NE(Object::GetModifiedCount(), 0);
}

TEST(ObjectGeometry, GradientsGoAlong) {
  JOV_VektObjectGroup group;
  Object* shape = group.AddChild(MakeShape({0, 0, 96, 96}));
  JOV_VektGradient gradient;
  gradient.ResetPoints(shape->GetBounds());
  ASSERT_TRUE(shape->SetGradient(&gradient));
  group.SaveTransformState();
  group.ScaleBy(2, 2);
  shape->Move(1, 0);
  Boxed<JOV_VektGradient> moved;
  shape->GetGradient(moved);
  // The end point starts at (96, 48), is doubled to (192, 96) and then moves by 96 units on the
  // page, not by 192 as it would inside the scaled group.
  EXPECT_EQ(moved->GetPoints().end, Point(3 * 96, 96));
  group.RestoreTransformState();
  shape->GetGradient(moved);
  EXPECT_EQ(moved->GetPoints(), gradient.GetPoints());
}

TEST(ObjectGeometry, DistortsWithPerspective) {
  JOV_VektObjectGroup group;
  Object* shape = group.AddChild(std::make_unique<JOV_VektObjectShape>());
  shape->GetOwnPaths().AddRect({0, 0, 100, 100});
  JOV_VektGradient gradient;
  gradient.ResetPoints(shape->GetBounds());
  shape->SetGradient(&gradient);
  group.ScaleBy(2, 1);
  group.ScaleBy(0.5, 1);

  const std::vector<Point> start = GetNodes(group);
  // The divisor is 1 - 0.005 * (x + y), which is 0 at the corner (100, 100). The call must refuse
  // before it has changed a single node.
  EXPECT_FALSE(group.TransformPathsInPlace({0.5, 0, -0.005, 0, 0.5, -0.005, 0, 0, 1}))
      << "to the horizon";
  EXPECT_EQ(GetNodes(group), start);

  // Doubles the distance of the far corner and leaves the other three.
  const double a = 2.0 / 3, b = a - 1;
  ASSERT_TRUE(group.TransformPathsInPlace({a, 0, b / 100, 0, a, b / 100, 0, 0, 1}));
  // A rectangle has five nodes, the last one on top of the first.
  const Point expected[]{{0, 0}, {100, 0}, {200, 200}, {0, 100}, {0, 0}};
  for (size_t i = 0; i < 5; ++i) {
    const Point node = GetNodes(group)[i];
    EXPECT_NEAR(node.x, expected[i].x, 1e-9);
    EXPECT_NEAR(node.y, expected[i].y, 1e-9);
  }
  Boxed<JOV_VektGradient> distorted;
  shape->GetGradient(distorted);
  EXPECT_TRUE(IsNear(distorted->GetPoints().start, {-25, 25}, 1e-9));
  // Mapping the points alone would take the end from (100, 50) to about (133, 67). They are placed
  // anew so that the line between them stays upright on the colours.
  EXPECT_TRUE(IsNear(distorted->GetPoints().end, {95, -15}, 1e-9)) << "upright on its colours";
  group.Move(1, 0);
  EXPECT_NEAR(GetNodes(group)[2].x, 296, 1e-9);
  ExpectNodesWhereTransformsSay(group);
}

}  // namespace

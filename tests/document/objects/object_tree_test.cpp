/*
 * Builds small trees of document objects and checks what must hold after each change: who owns an
 * object, how siblings are ordered, which object an id finds, and what a parent passes down.
 * Parents own their children through unique pointers; the raw pointers that the tests keep merely
 * observe. RemoveFromParent hands ownership back, so its result has to be kept for as long as such
 * a pointer is used. The count of modifications is shared by all objects and is cleared right
 * before a step that is measured.
 */
#include <random>

#include <gtest/gtest.h>

#include "document/objects/clip_groups.h"
#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/objects/root.h"
#include "document/objects/shape.h"

namespace {

using Object = JOV_VektObject;

/// A page with one layer.
struct Page {
  // Has to stay above layer, whose initializer already adds a child to it: members are initialized
  // in the order of their declaration.
  JOV_VektObjectRoot root;
  Object* layer = root.AddChild(std::make_unique<JOV_VektObjectGroupFolder>());

  static Object* AddShape(Object* parent) {
    return parent->AddChild(std::make_unique<JOV_VektObjectShape>());
  }
  static Object* AddGroup(Object* parent) {
    return parent->AddChild(std::make_unique<JOV_VektObjectGroup>());
  }
};

std::vector<Object*> GetChildren(const Object* parent) {
  std::vector<Object*> children;
  for (const auto& child : parent->GetChildren()) children.push_back(child.get());
  return children;
}

using Objects = std::vector<Object*>;

TEST(ObjectTree, TakesNoCyclesAndNoStrangers) {
  auto outer = std::make_unique<JOV_VektObjectGroup>();
  Object* inner = Page::AddGroup(outer.get());
  Object* shape = Page::AddShape(inner);

  // Taking outer in would make a ring of objects that own each other. std::move is just a cast, so
  // outer is emptied only if AddChild really takes it.
  EXPECT_EQ(inner->AddChild(std::move(outer)), nullptr);
  ASSERT_NE(outer, nullptr) << "what isn't taken stays with the caller";
  EXPECT_EQ(outer->AddChild(std::move(outer)), nullptr);
  // A shape is no container, a root can't lie below another object, and an empty pointer holds
  // nothing to add.
  EXPECT_EQ(shape->AddChild(std::make_unique<JOV_VektObjectShape>()), nullptr);
  EXPECT_EQ(inner->AddChild(std::make_unique<JOV_VektObjectRoot>()), nullptr);
  EXPECT_EQ(inner->AddChild(std::unique_ptr<Object>()), nullptr);

  EXPECT_TRUE(outer->IsAncestorOf(shape));
  EXPECT_FALSE(shape->IsAncestorOf(shape));
  EXPECT_FALSE(inner->IsAncestorOf(outer.get()));
  EXPECT_EQ(outer->RemoveChild(shape), nullptr) << "a grandchild is no child";
  EXPECT_EQ(outer->RemoveChild(nullptr), nullptr);
  // outer has no parent to be taken from; the unique pointer in this test still owns it.
  EXPECT_EQ(outer->RemoveFromParent(), nullptr);
  EXPECT_EQ(GetChildren(inner), Objects{shape});
}

TEST(ObjectTree, OrdersSiblings) {
  Page page;
  Object* a = Page::AddShape(page.layer);
  Object* b = Page::AddShape(page.layer);
  // An index below the range counts as 0, the back, so c lands before a and b.
  Object* c = page.layer->InsertChild(std::make_unique<JOV_VektObjectShape>(), -5);
  EXPECT_EQ(GetChildren(page.layer), (Objects{c, a, b}));

  c->BringForward();
  EXPECT_EQ(GetChildren(page.layer), (Objects{a, c, b}));
  b->SendToBack();
  EXPECT_EQ(GetChildren(page.layer), (Objects{b, a, c}));
  b->BringToFront();
  EXPECT_EQ(GetChildren(page.layer), (Objects{a, c, b}));

  // The count still holds the moves above. b is already in front and a already at the back, so the
  // next two calls change nothing and mustn't count.
  Object::ClearModifiedCount();
  b->BringForward();
  a->SendBackward();
  EXPECT_EQ(Object::GetModifiedCount(), 0);
  b->SendBackward();
  EXPECT_EQ(GetChildren(page.layer), (Objects{a, b, c}));
  // With true the count is reset as it is read, so the second reading gives 0.
  EXPECT_NE(Object::GetModifiedCount(true), 0);
  EXPECT_EQ(Object::GetModifiedCount(), 0);
}

TEST(ObjectTree, SortsAsDrawn) {
  Page page;
  Object* a = Page::AddShape(page.layer);
  Object* group = Page::AddGroup(page.layer);
  Object* b = Page::AddShape(group);
  Object* c = Page::AddShape(page.layer);
  // Six entries, with c in twice and one null, shrink to four. A parent comes before its children,
  // and these come before its next sibling.
  Objects objects{c, b, nullptr, a, group, c};
  Object::SortObjects(objects);
  EXPECT_EQ(objects, (Objects{a, group, b, c}));
}

TEST(ObjectTree, FindsWhatIsOnThePage) {
  Page page;
  Object* group = Page::AddGroup(page.layer);
  Object* shape = Page::AddShape(group);
  const int64_t id = shape->GetObjectId();
  EXPECT_EQ(page.root.FindById(id), shape);
  EXPECT_EQ(page.root.FindById(0), nullptr);
  EXPECT_EQ(page.root.FindById(-1), nullptr);

  // Taking the group out takes the ids below it off the page too, though the shape lives on inside
  // taken.
  const std::unique_ptr<Object> taken = group->RemoveFromParent();
  EXPECT_EQ(page.root.FindById(id), nullptr);
  EXPECT_EQ(taken->GetRoot(), nullptr);
  // It comes back as a copy that took over its id, while the original lives on elsewhere.
  page.layer->AddChild(taken->Clone(true));
  ASSERT_NE(page.root.FindById(id), nullptr);
  EXPECT_NE(page.root.FindById(id), shape);

  // The id is in use on the page when the second copy arrives, so its shape gets a new one
  // although Clone was asked to keep it.
  Object* twin = page.layer->AddChild(taken->Clone(true));
  EXPECT_NE(twin->GetChild(0)->GetObjectId(), id) << "ids stay unique on a page";
  // Deleting has to clear the ids of the whole subtree, otherwise the lookup would return a
  // dangling pointer.
  page.layer->DeleteAllChildren();
  EXPECT_EQ(page.root.FindById(id), nullptr);
}

TEST(ObjectTree, FindsExactlyWhatIsThereAfterAnyMoves) {
  std::mt19937 random(7);
  Page page;
  Objects groups{page.layer};
  for (int i = 0; i < 30; ++i) groups.push_back(Page::AddGroup(groups[random() % groups.size()]));
  for (int i = 0; i < 200; ++i) Page::AddShape(groups[random() % groups.size()]);
  std::vector<int64_t> ids;
  page.layer->VisitTree([&](const Object& object) { ids.push_back(object.GetObjectId()); });

  for (int i = 0; i < 500; ++i) {
    // Looked up afresh in each round because some objects are deleted on the way: a lookup then
    // gives null, where a kept pointer would dangle.
    Object* object = page.root.FindById(ids[random() % ids.size()]);
    Object* target = page.root.FindById(ids[random() % ids.size()]);
    // InsertChild must not refuse here: the object would be destroyed with the temporary that
    // holds it, and the deletion below would still use its pointer.
    if (object && target && object != target && !object->IsAncestorOf(target) &&
        target->IsContainer())
      target->InsertChild(object->RemoveFromParent(), int(random() % 5));
    if (i % 50 == 49 && object && object->GetParent()) object->GetParent()->DeleteChild(object);
  }
  size_t there = 0;
  page.layer->VisitTree([&](Object& object) {
    ++there;
    EXPECT_EQ(page.root.FindById(object.GetObjectId()), &object);
    for (const auto& child : object.GetChildren()) EXPECT_EQ(child->GetParent(), &object);
  });
  // As many of the first ids are found as objects were visited. With the check above, that rules
  // out lost objects as well as leftovers of deleted ones.
  EXPECT_EQ(std::ranges::count_if(ids, [&](int64_t id) { return page.root.FindById(id); }),
            int64_t(there));
}

TEST(ObjectTree, TakesObjectsFromSeveralParentsAtOnce) {
  Page page;
  Object* a = Page::AddShape(page.layer);
  Object* group = Page::AddGroup(page.layer);
  Object* b = Page::AddShape(group);
  Object* c = Page::AddShape(group);
  // Lives on the stack without a parent, so it must never end up in a unique pointer. It is
  // skipped, as the null is.
  JOV_VektObjectShape loose;
  // c lies in group, which is taken too, yet it comes out as an object of its own. Three of the
  // five entries are returned, in the order asked for.
  const auto taken = Object::RemoveFromParents({c, &loose, nullptr, group, a});
  ASSERT_EQ(taken.size(), 3u);
  EXPECT_EQ(taken[0].get(), c);
  EXPECT_EQ(taken[1].get(), group);
  EXPECT_EQ(taken[2].get(), a);
  EXPECT_EQ(GetChildren(group), Objects{b});
  EXPECT_TRUE(page.layer->GetChildren().empty());
}

TEST(ObjectTree, ReplacesAChildInItsPlace) {
  Page page;
  Object* a = Page::AddShape(page.layer);
  Object* b = Page::AddShape(page.layer);
  const int64_t id = a->GetObjectId();
  // The copy claims the id while a is still on the page, so the id has to pass from one to the
  // other during the replacement.
  const std::unique_ptr<Object> old = page.layer->ReplaceChild(a, a->Clone(true));
  EXPECT_EQ(old.get(), a);
  EXPECT_EQ(page.layer->GetChild(0), page.root.FindById(id));
  EXPECT_EQ(page.layer->GetChild(1), b);
  // a is alive, held by old, but no longer a child of the layer, so there is no place to fill.
  EXPECT_EQ(page.layer->ReplaceChild(a, a->Clone()), nullptr);
}

TEST(ObjectTree, CountsAndRegroupsWhatIsInALayer) {
  JOV_VektObjectGroupFolder folder;
  Object* a = Page::AddShape(&folder);
  Object* b = Page::AddShape(&folder);
  Object* inner = folder.AddChild(std::make_unique<JOV_VektObjectGroupFolder>());
  Object* c = Page::AddGroup(inner);
  Object* last = nullptr;
  // The inner folder is looked through and not counted itself, while a group counts as one: a, b
  // and c make 3.
  EXPECT_EQ(folder.CountMembers(&last), 3u);
  EXPECT_EQ(last, c);
  const auto group = folder.ConvertToGroup();
  EXPECT_EQ(GetChildren(group.get()), (Objects{a, b, inner}));
  EXPECT_TRUE(folder.GetChildren().empty());
  EXPECT_EQ(GetChildren(group->ConvertToFolder().get()), (Objects{a, b, inner}));
}

TEST(ObjectTree, HidesAndLocksWhatLiesBelow) {
  Page page;
  Object* group = Page::AddGroup(page.layer);
  Object* shape = Page::AddShape(group);
  // The root passes the state down to all below but stays visible and unlocked itself.
  page.root.SetVisible(false);
  page.root.SetLocked(true);
  EXPECT_TRUE(page.root.IsVisible());
  EXPECT_FALSE(page.root.IsLocked());
  for (const Object* object : {page.layer, group, shape}) {
    EXPECT_FALSE(object->IsVisible());
    EXPECT_TRUE(object->IsLocked());
  }
  Object::ClearModifiedCount();
  page.root.SetVisible(false);
  page.root.SetLocked(true);
  EXPECT_EQ(Object::GetModifiedCount(), 0) << "nothing changed";

  // The shape now differs from its parents. Toggling flips each object from its own state, so
  // layer and group are shown again while the shape is hidden.
  shape->SetVisible(true);
  shape->SetLocked(false);
  page.root.ToggleVisible();
  page.root.ToggleLocked();
  EXPECT_TRUE(page.root.IsVisible() && page.layer->IsVisible() && group->IsVisible());
  EXPECT_FALSE(page.root.IsLocked() || page.layer->IsLocked() || group->IsLocked());
  EXPECT_FALSE(shape->IsVisible()) << "each by itself";
  EXPECT_TRUE(shape->IsLocked());
}

TEST(ObjectTree, HidesPartsThatLibrariesBringAlong) {
  JOV_VektObjectGroup group;
  for (const char* name : {"Pieces", "pieces", "Embellishment", "Design"})
    group.AddChild(std::make_unique<JOV_VektObjectShape>())->SetName(name);
  // Names are compared with their case: Pieces and Embellishment are hidden, pieces is not.
  group.HideNamedParts();
  EXPECT_FALSE(group.GetChild(0)->IsVisible());
  EXPECT_TRUE(group.GetChild(1)->IsVisible());
  EXPECT_FALSE(group.GetChild(2)->IsVisible());
  EXPECT_TRUE(group.GetChild(3)->IsVisible());
}

TEST(ObjectTree, ColorsGroupsAsAWholeAndObjectsInLayersOneByOne) {
  const JOV_Color red(JOV_Color::kRed), green(JOV_Color::kGreen), blue(JOV_Color::kBlue);
  Page page;
  Object* single = Page::AddShape(page.layer);
  Object* group = Page::AddGroup(page.layer);
  Object* member = Page::AddShape(Page::AddGroup(group));
  // A group hands the color down to its members, here through another group. The layer does not,
  // so the red that comes last overwrites neither green nor blue.
  single->SetLayerColorRecursive(green);
  group->SetLayerColorRecursive(blue);
  page.layer->SetLayerColorRecursive(red);
  EXPECT_EQ(single->GetLayerColor(), green);
  EXPECT_EQ(member->GetLayerColor(), blue);

  group->AddChild(single->Clone());
  EXPECT_EQ(group->GetChild(1)->GetLayerColor(), green) << "undo puts things back as they were";
}

TEST(ObjectTree, MarksAllPreviewsThatShowAChange) {
  Page page;
  Object* group = Page::AddGroup(page.layer);
  Object* shape = Page::AddShape(group);
  Object* other = Page::AddShape(page.layer);
  const int64_t before = page.layer->GetChangeNumber();
  const int64_t untouched = other->GetChangeNumber();
  shape->SetVisible(false);
  for (const Object* object : {shape, group, page.layer})
    EXPECT_GT(object->GetChangeNumber(), before);
  EXPECT_EQ(other->GetChangeNumber(), untouched);

  JOV_VektObjectShape loose;
  const int64_t empty = loose.GetChangeNumber();
  // The paths are altered through a reference, without a further call to the object, and its
  // number has to rise all the same.
  loose.GetOwnPaths().AddRect({0, 0, 10, 10});
  EXPECT_GT(loose.GetChangeNumber(), empty);
}

TEST(ObjectTree, RemembersWhereThingsComeFrom) {
  JOV_VektObjectGroup group;
  Object* a = Page::AddShape(&group);
  Object* b = Page::AddShape(&group);
  group.AddZ(5);
  // Repeats and 0 aren't recorded, so a ends up with a single 5.
  a->AddZ(5);
  a->AddZ(0);
  b->AddZ(7);
  b->AddZ(9, Object::kZ2);
  EXPECT_EQ(a->GetZList(), std::vector<uint32_t>{5});
  a->MergeZList(*b);
  EXPECT_EQ(a->GetZList(), (std::vector<uint32_t>{5, 7}));
  EXPECT_EQ(a->GetZList(Object::kZ2), std::vector<uint32_t>{9});
  EXPECT_TRUE(group.HasZList());
  JOV_VektObjectShape made;
  // The group itself was given just 5; the 7 comes from its children, so merging gathers from
  // below as well.
  made.MergeZList(group);
  EXPECT_EQ(made.GetZList(), (std::vector<uint32_t>{5, 7}));
  made.RemoveZ(5);
  EXPECT_EQ(made.GetZList(), std::vector<uint32_t>{7});
}

TEST(ClipGroups, TheGroupTakesThePlaceOfTheLowestObject) {
  Page page;
  Object* a = Page::AddShape(page.layer);
  Object* b = Page::AddShape(page.layer);
  Object* c = Page::AddShape(page.layer);
  Object* top = Page::AddShape(page.root.AddChild(std::make_unique<JOV_VektObjectGroupFolder>()));

  // Passed as top and b, the objects end up in drawing order, and the group goes to index 1, where
  // b was.
  Object* group = MakeClipPath({top, b});
  ASSERT_NE(group, nullptr);
  EXPECT_EQ(GetChildren(page.layer), (Objects{a, group, c}));
  EXPECT_EQ(GetChildren(group), (Objects{b, top}));
  EXPECT_EQ(group->GetClipType(), Object::kClipPath);
  EXPECT_EQ(group->GetName(), "<ClipPath>");

  // One clip in the list is enough for success, and a is passed over. The second call finds no
  // clip left and returns false.
  EXPECT_TRUE(ReleaseClip({a, group}));
  EXPECT_EQ(group->GetClipType(), Object::kNoClip);
  EXPECT_EQ(group->GetName(), "<Group>");
  EXPECT_EQ(GetChildren(group), (Objects{b, top}));
  EXPECT_FALSE(ReleaseClip({a, group}));

  EXPECT_EQ(MakeClipMask({group}), group) << "a plain group clips without another one";
  EXPECT_EQ(group->GetClipType(), Object::kClipMask);
  // Releasing replaces the name that clipping gave, while one set by hand stays.
  group->SetName("Mine");
  EXPECT_TRUE(ReleaseClip({group}));
  EXPECT_EQ(group->GetName(), "Mine");

  // Clipping needs two different objects or a group with content; the same shape twice counts as
  // one.
  for (const Objects& tooFew :
       {Objects{}, Objects{a}, Objects{a, a}, Objects{Page::AddGroup(page.layer)}})
    EXPECT_EQ(MakeClipPath(tooFew), nullptr);
}

}  // namespace

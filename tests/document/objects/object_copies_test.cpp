/*
 * Checks that copies of drawing objects stand on their own, how new objects get their defaults and
 * ids, and which objects are cut or printed. The tests build small trees in which a parent owns
 * its children, while the raw pointers from AddChild only look into the tree and die with it.
 * Outlines are given in units of 1/96 inch, but moves and sizes in inches. Defaults, the id
 * counter and the count of changes outlive a single test, so the tests that depend on them reset
 * them or compare with a value read beforehand.
 */
#include <algorithm>
#include <set>
#include <thread>
#include <vector>

#include <gtest/gtest.h>

#include "document/objects/canvas_object.h"
#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/objects/object_defaults.h"
#include "document/objects/root.h"
#include "document/objects/shape.h"
#include "document/output/output_tree.h"

namespace {

using Object = JOV_VektObject;
using Rect = JOV_Rect<double>;

TEST(ObjectCopies, AreAtTheSamePlaceAndShareNothing) {
  JOV_VektObjectRoot root;
  Object* layer = root.AddChild(std::make_unique<JOV_VektObjectGroupFolder>());
  Object* outer = layer->AddChild(std::make_unique<JOV_VektObjectGroup>());
  Object* inner = outer->AddChild(std::make_unique<JOV_VektObjectGroup>());
  Object* shape = inner->AddChild(std::make_unique<JOV_VektObjectShape>());
  shape->GetOwnPaths().AddRect({0, 0, 96, 48});
  shape->SetName("Leaf");
  outer->ScaleBy(2, 1);
  inner->Rotate(30, 30, {1, 1});
  // The box is taken with the scale of outer and the turn of inner both in effect. The copy has no
  // parent, so it must carry the scale of outer itself to lie in the same place.
  const Rect box = inner->GetBounds();

  const auto copy = inner->Clone();
  EXPECT_EQ(copy->GetParent(), nullptr);
  EXPECT_EQ(copy->GetBounds(), box);
  EXPECT_NE(copy->GetObjectId(), inner->GetObjectId());
  Object* leaf = copy->GetChild(0);
  EXPECT_EQ(leaf->GetKind(), Object::kShape);
  EXPECT_EQ(leaf->GetName(), "Leaf");

  // The source is changed from two sides, by an ancestor's transform and by the leaf's outline, to
  // show that the copy neither follows the old parent nor shares its paths.
  outer->Move(1, 1);
  shape->GetOwnPaths().Clear();
  EXPECT_EQ(copy->GetBounds(), box) << "the copy knows nothing of its source";
  copy->Move(0.5, 0);
  // Half an inch is 0.5 * 96 = 48 units.
  EXPECT_NEAR(copy->GetBounds().left, box.left + 48, 1e-9) << "and moves like it";
  // This destroys inner and shape, so neither pointer may be used from here on, while the leaf of
  // the copy must still work.
  outer->DeleteChild(inner);
  leaf->SetName("Mine");
  EXPECT_NEAR(copy->GetBounds().left, box.left + 48, 1e-9);
}

TEST(ObjectCopies, CanTakeTheOriginalsPlace) {
  JOV_VektObjectRoot root;
  Object* layer = root.AddChild(std::make_unique<JOV_VektObjectGroupFolder>());
  Object* shape = layer->AddChild(std::make_unique<JOV_VektObjectShape>());
  shape->SetLayerColorRecursive(JOV_Color::kGreen);
  const int64_t id = shape->GetObjectId();

  // Passing true keeps the ids, where a plain Clone() hands out new ones. The same id then exists
  // in two trees, and FindById must stay within the tree it is asked on.
  const auto page = root.Clone(true);
  Object* copy = static_cast<JOV_VektObjectRoot&>(*page).FindById(id);
  ASSERT_NE(copy, nullptr);
  EXPECT_NE(copy, shape);
  EXPECT_EQ(copy->GetLayerColor(), JOV_Color(JOV_Color::kGreen));
  EXPECT_EQ(root.FindById(id), shape);
}

TEST(ObjectCopies, KeepTheClass) {
  EXPECT_EQ(JOV_VektObjectGroupFolder().Clone()->GetKind(), Object::kFolder);
  // The copy of a root has id 0 even though Clone() wasn't asked to keep ids.
  EXPECT_EQ(JOV_VektObjectRoot().Clone()->GetObjectId(), 0);
}

TEST(ObjectCopies, OfOutlinesHaveNothingElse) {
  JOV_VektObjectGroupFolder layer;
  Object* shape = layer.AddChild(std::make_unique<JOV_VektObjectShape>());
  shape->GetOwnPaths().AddRect({0, 0, 96, 48});
  shape->Rotate(90, 90, {0, 0});
  shape->SetName("Leaf");
  const auto copy = layer.CreateOutlineCopy();
  // The layer comes out as a plain group, since only the outlines and their nesting are kept.
  EXPECT_EQ(copy->GetKind(), Object::kGroup);
  EXPECT_EQ(copy->GetBounds(), layer.GetBounds());
  EXPECT_TRUE(copy->GetChild(0)->GetName().IsEmpty());

  // The quarter turn took the shape to x 0 to 48 and y -96 to 0. Paths are added at page
  // positions, so this rectangle lies wholly inside and makes a hole, a second path until the
  // blackout style covers it.
  shape->GetOwnPaths().AddRect({10, -40, 20, -30});
  EXPECT_EQ(shape->CreateOutlineCopy()->GetPathCount(), 2u);
  shape->SetStyle(ObjectStyle::kBlackout);
  EXPECT_EQ(shape->CreateOutlineCopy()->GetPathCount(), 1u) << "the hole isn't seen";
}

TEST(ObjectCopies, OfPathsLieWhereTheirSourcesDo) {
  JOV_VektObjectGroup group;
  Object* shape = group.AddChild(std::make_unique<JOV_VektObjectShape>());
  shape->GetOwnPaths().AddRect({0, 0, 10, 10});
  group.ScaleBy(2, 3);
  JOV_VektObjectShape other;
  other.GetOwnPaths().AddRect({0, 0, 96, 48});
  other.Move(1, 0);
  // The source lies at x 96 to 192 on the page. The scale of the group has to be cancelled when
  // the paths are taken over, or the box would become 192 to 384 by 0 to 144. The old 10 by 10
  // rectangle is replaced, not joined.
  shape->SetPathsFrom(other.GetOwnPaths());
  EXPECT_EQ(shape->GetPathCount(), 1u);
  EXPECT_EQ(group.GetBounds(), (Rect{96, 0, 192, 48}));

  // An object can take over what it shows, though that goes with the old outline.
  shape->SetStyle(ObjectStyle::kShadow);
  const Rect shadow = shape->GetBounds();
  EXPECT_LT(shadow.left, 96);
  // GetPathList gives the outline as shown, shadow included, and here it comes from the very
  // object that is overwritten. With the style back to normal the box stays as large, because the
  // shadow is now part of the object's own outline.
  shape->SetPathsFrom(shape->GetPathList());
  shape->SetStyle(ObjectStyle::kNormal);
  EXPECT_EQ(shape->GetBounds(), shadow);
}

TEST(ObjectCopies, OfLooksKeepTheTargetsOutline) {
  JOV_VektObjectShape source, target;
  source.SetFillColor(JOV_Color::kRed);
  source.SetStrokeWidth(3);
  source.SetName("Source");
  source.SetStyle(ObjectStyle::kBlackout);
  target.GetOwnPaths().AddRect({0, 0, 96, 48});

  // With only the fill asked for, the stroke width stays at its default of 1 and the name stays
  // empty.
  source.CopyAppearanceTo(target, Object::kCopyFill);
  JOV_Color color;
  double width = 0;
  target.GetFillColor(color);
  target.GetStrokeWidth(width);
  EXPECT_EQ(color, JOV_Color(JOV_Color::kRed));
  EXPECT_EQ(width, 1);
  EXPECT_TRUE(target.GetName().IsEmpty());

  source.CopyAppearanceTo(target);
  target.GetStrokeWidth(width);
  EXPECT_EQ(width, 3);
  EXPECT_EQ(target.GetName(), "Source");
  EXPECT_EQ(target.GetSize(), JOV_Point(1.0, 0.5));

  // What is made of a group is as the group is seen: its shadows are in the outline.
  JOV_VektObjectGroup group;
  group.AddChild(source.Clone());
  JOV_VektObjectShape made;
  group.CopyAppearanceTo(made);
  ObjectStyle style{};
  made.GetStyle(style);
  made.GetFillColor(color);
  // The blackout of the child must not be handed on as a style, or it would be applied again to an
  // outline that already contains it.
  EXPECT_EQ(style, ObjectStyle::kNormal);
  EXPECT_EQ(color, JOV_Color(JOV_Color::kRed));
}

TEST(CanvasObject, LiesAsItsSettingsSay) {
  JOV_VektObjectCanvas canvas;
  canvas.AddChild(std::make_unique<JOV_VektObjectShape>())->GetOwnPaths().AddRect({0, 0, 96, 96});
  JOV_VektCanvasSettings settings;
  settings.x = 1;
  settings.y = 2;
  settings.width = 4;
  settings.height = 2;
  settings.angle = 30;
  canvas.ApplySettings(settings);
  const Rect turned = canvas.GetBounds();
  // Turned by 30 degrees, 4 by 2 inches are 384 * cos 30 + 192 * sin 30, about 429 units wide,
  // against 384 when straight.
  EXPECT_GT(turned.Width(), 4 * 96);

  // Copied while turned, so the copy must also know the angle it already has. Without it, applying
  // the same settings again would turn it a second time.
  const auto copy = canvas.Clone();
  for (Object* object : {static_cast<Object*>(&canvas), copy.get()}) {
    auto& lying = static_cast<JOV_VektObjectCanvas&>(*object);
    lying.ApplySettings(settings);
    EXPECT_NEAR(lying.GetBounds().left, turned.left, 1e-9) << "applied twice, turned once";
    JOV_VektCanvasSettings straight = lying.GetSettings();
    straight.angle = 0;
    straight.useFillColor = false;
    lying.ApplySettings(straight);
    EXPECT_NEAR(lying.GetPosition().x, 1, 1e-9);
    EXPECT_NEAR(lying.GetPosition().y, 2, 1e-9);
    EXPECT_NEAR(lying.GetSize().x, 4, 1e-9);
    EXPECT_NEAR(lying.GetSize().y, 2, 1e-9);
    FillType fill{};
    lying.GetFillType(fill);
    EXPECT_EQ(fill, FillType::kNone);
  }
}

TEST(ObjectDefaults, ComeBackAfterAScope) {
  // Clears whatever an earlier test in this process has left in the shared defaults.
  GetObjectDefaults() = {};
  const int64_t before = JOV_VektObjectShape().GetObjectId();
  {
    const JOV_VektObjectDefaultsScope scope;
    GetObjectDefaults().keepAspectRatio = true;
    EXPECT_TRUE(JOV_VektObjectShape().GetKeepAspectRatio());
  }
  EXPECT_FALSE(JOV_VektObjectShape().GetKeepAspectRatio());
  // This is the third shape since the first id was read. If the scope also put the id counter
  // back, the shape above would get before + 1 and this one before + 2, and the check would fail.
  EXPECT_GT(JOV_VektObjectShape().GetObjectId(), before + 2) << "ids never come again";
}

TEST(ObjectDefaults, IdsGoOnAboveThoseThatWereRead) {
  JOV_VektObjectShape read;
  const int64_t id = read.GetObjectId() + 1000;
  read.SetObjectId(id);
  EXPECT_EQ(read.GetObjectId(), id);
  EXPECT_GT(JOV_VektObjectShape().GetObjectId(), id);
  // Ids that can't be used are ignored and the old one stays. After INT64_MAX there would be no
  // higher id left to give out.
  for (const int64_t damaged : {int64_t{0}, int64_t{-1}, INT64_MAX}) {
    read.SetObjectId(damaged);
    EXPECT_EQ(read.GetObjectId(), id);
  }
}

TEST(ObjectDefaults, WorkersMakeObjectsOfTheirOwn) {
  JOV_VektObjectGroup groups[2];
  Object::ClearModifiedCount();
  {
    // A jthread joins when it is destroyed, so the end of this block waits for both workers. Only
    // then may the groups be read.
    std::vector<std::jthread> workers;
    for (JOV_VektObjectGroup& group : groups)
      workers.emplace_back([&group] {
        // Each worker fills its own group, so they meet only in what creating an object shares.
        // Ids must differ across threads too: 2 * 5,000 shapes give 10,000 of them.
        for (int i = 0; i < 5'000; ++i) group.AddChild(std::make_unique<JOV_VektObjectShape>());
      });
  }
  EXPECT_EQ(Object::GetModifiedCount(), 0) << "not this thread's changes";
  std::set<int64_t> ids;
  for (const JOV_VektObjectGroup& group : groups)
    for (const auto& child : group.GetChildren()) ids.insert(child->GetObjectId());
  EXPECT_EQ(ids.size(), 10'000u);
}

TEST(ObjectOutput, CollectsWhatIsCutAndWhatIsPrinted) {
  JOV_VektObjectRoot root;
  Object* layer = root.AddChild(std::make_unique<JOV_VektObjectGroupFolder>());
  const auto addShape = [](Object* parent) {
    Object* shape = parent->AddChild(std::make_unique<JOV_VektObjectShape>());
    shape->GetOwnPaths().AddRect({0, 0, 10, 10});
    return shape;
  };
  Object* plain = addShape(layer);
  addShape(layer)->SetVisible(false);
  Object* empty = layer->AddChild(std::make_unique<JOV_VektObjectShape>());
  Object* masked = layer->AddChild(std::make_unique<JOV_VektObjectGroup>());
  Object* inMasked = addShape(masked);
  Object* mask = addShape(masked);
  masked->SetClipType(Object::kClipMask);
  Object* hiddenGroup = layer->AddChild(std::make_unique<JOV_VektObjectGroup>());
  Object* inHiddenGroup = addShape(hiddenGroup);
  hiddenGroup->SetVisible(false);
  // Shown again after its group was hidden, and still left out below. The same steps on a layer
  // further down bring the shape back, so a hidden group hides its members but a hidden layer
  // doesn't overrule them.
  inHiddenGroup->SetVisible(true);
  Object* hiddenLayer = root.AddChild(std::make_unique<JOV_VektObjectGroupFolder>());
  Object* shownAgain = addShape(hiddenLayer);
  hiddenLayer->SetVisible(false);
  shownAgain->SetVisible(true);

  std::vector<Object*> cut;
  root.CollectCuttable(cut);
  // The shape without an outline has nothing to cut, and the masked group gives its members one by
  // one, the mask among them.
  EXPECT_EQ(cut, (std::vector<Object*>{plain, inMasked, mask, shownAgain}));

  Object* printed[] = {plain, empty, masked, shownAgain};
  // The parts of the sheet are matched by label instead of by address, and the id makes each label
  // unique. In print the masked group counts as one part, and the empty shape is listed as well.
  for (Object* object : printed) object->SetLabel(std::to_string(object->GetObjectId()).c_str());
  const ObjectPointer sheet = MakeOutputTree(root, kPrinted);
  EXPECT_TRUE(std::ranges::equal(GetPaintedParts(*sheet), printed, {}, &Object::GetLabel,
                                 &Object::GetLabel));
}

TEST(ObjectOutput, WhatOnlyHelpsWithTheMaterialIsNotPrinted) {
  JOV_VektObjectShape line;
  // Without a fill the type of line decides. A filled shape would be printed here even under the
  // name used below.
  line.SetFillType(FillType::kNone);
  for (const auto& [type, isPrinted] : {std::pair(CutDrawType::kCut, true),
                                        {CutDrawType::kDraw, true},
                                        {CutDrawType::kScore, false},
                                        {CutDrawType::kCreasing, false}}) {
    line.SetCutDrawType(type);
    EXPECT_EQ(IsPrinted(line), isPrinted);
  }
  line.SetCutDrawType(CutDrawType::kCut);
  line.SetName("<Weeding> (2)");
  EXPECT_FALSE(IsPrinted(line));
  line.SetFillType(FillType::kColor);
  EXPECT_TRUE(IsPrinted(line)) << "the user has made a panel of it";
}

}  // namespace

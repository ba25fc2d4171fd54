/*
 * Checks how objects are prepared for output: which object currently stands for another, which
 * ones reach out of an area, and which paths are collected for cutting. Replacements live in one
 * output collection and are looked up by the original object, so that test depends on the order of
 * its calls. The other two need no collection.
 */
#include "document/output/output_objects.h"

#include <gtest/gtest.h>

#include "document/objects/shape.h"

namespace {

std::unique_ptr<JOV_VektObject> MakeRect(JOV_Rect<double> rect) {
  auto shape = std::make_unique<JOV_VektObjectShape>();
  shape->GetOwnPaths().AddRect(rect);
  return shape;
}

TEST(OutputObjects, FindWhatStandsForAnObject) {
  const auto first = MakeRect({0, 0, 10, 10}), second = MakeRect({5, 5, 20, 20});
  first->SetSelected(true);
  JOV_VektOutputObjects output;
  EXPECT_EQ(output.ResolveOutputObject(*first), first.get());

  // Welded with the second one, then cropped.
  JOV_VektObject* welded = output.SetReplacement(*first, MakeRect({0, 0, 20, 20}));
  // A null replacement means that nothing stands for the object, unlike no replacement, where it
  // stands for itself.
  output.SetReplacement(*second, nullptr);
  EXPECT_EQ(output.ResolveOutputObject(*first), welded);
  EXPECT_TRUE(welded->IsSelected());
  EXPECT_EQ(output.ResolveOutputObject(*second), nullptr);
  // Replaces the replacement, so looking up the first object has to follow the chain to its end.
  JOV_VektObject* cropped = output.SetReplacement(*welded, MakeRect({0, 0, 15, 20}));
  EXPECT_EQ(output.ResolveOutputObject(*first), cropped);
  EXPECT_FALSE(output.ReplaceByDashes(*first));
  JOV_VektStrokeDash dash;
  dash.Set({5, 5});
  cropped->SetDashSettings(&dash);
  const JOV_VektCutMaterialPreset material;
  cropped->SetCutMaterialPreset(&material);
  EXPECT_TRUE(output.ReplaceByDashes(*first));
  EXPECT_EQ(output.ResolveOutputObject(*first)->GetKind(), JOV_VektObject::kDash);
  EXPECT_TRUE(output.ResolveOutputObject(*first)->GetCutMaterialPreset());
  JOV_VektObject* copy = output.SetReplacement(*second, second->Clone(true));
  EXPECT_EQ(output.ResolveOutputObject(*second), copy);
}

TEST(OutputObjects, TellWhatReachesOutOfAnArea) {
  const auto inside = MakeRect({0, 0, 96, 96}), right = MakeRect({50, 0, 98, 96}),
             above = MakeRect({0, -2, 96, 96}), hair = MakeRect({-0.5, 0, 96.5, 96});
  // One unit of the area spans 96 object units: 98 and -2 stick out, while half a unit at 96.5 and
  // -0.5 is tolerated.
  EXPECT_EQ(FlagOutsideArea({inside.get(), right.get(), above.get(), hair.get()}, {0, 0, 1, 1}),
            (std::vector{right.get(), above.get()}));
}

TEST(OutputObjects, CollectWhatIsCut) {
  const auto ring = MakeRect({0, 0, 50, 50});
  ring->GetOwnPaths().AddRect({10, 10, 40, 40});
  ring->SetStrokeColor(JOV_Color::kGreen);
  std::vector<JOV_VektOutputPath> paths;
  CollectOutputPaths(*ring, paths);
  ASSERT_EQ(paths.size(), 2u);
  EXPECT_EQ(paths[0].color, JOV_Color(JOV_Color::kGreen));
  paths.clear();
  ring->SetStyle(ObjectStyle::kBlackout);
  CollectOutputPaths(*ring, paths);
  // Blackout leaves one of the ring's two paths.
  EXPECT_EQ(paths.size(), 1u);
  paths.clear();
  ring->SetCutDrawType(CutDrawType::kPrintCutPrint);
  CollectOutputPaths(*ring, paths);
  EXPECT_TRUE(paths.empty());
}

}  // namespace

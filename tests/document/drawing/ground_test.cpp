/*
 * Checks the choice of a backdrop colour: GetGround gives grey where the objects it is handed
 * would hardly show on white, and white otherwise. The fixture adds filled boxes without strokes,
 * and the tests then change strokes, visibility or clipping between calls, so an expectation
 * depends on the steps above it. The last test draws into a small bitmap and reads its pixels.
 */
#include "document/drawing/ground.h"

#include <array>

#include <gtest/gtest.h>

#include "document/drawing/draw_flags.h"
#include "document/drawing/thumbnails.h"
#include "document/objects/clip_groups.h"
#include "graphics/gfx_context2d.h"
#include "support/test_shapes.h"

namespace {

constexpr uint32_t kWhite = 0xFFFFFF, kGrey = 0xCCCCCC;

struct GroundTest : testing::Test, TestShapes {
  JOV_VektObject* AddFilled(const JOV_Color& color) {
    JOV_VektObject* box = Box({0, 0, 96, 96});
    box->SetFillType(FillType::kColor);
    box->SetFillColor(color);
    box->SetStrokeType(StrokeType::kNone);
    return box;
  }
};

TEST_F(GroundTest, IsGreyOnlyWhereAllIsNearlyWhite) {
  EXPECT_EQ(GetGround(All()), kWhite) << "nothing";
  JOV_VektObject* first = AddFilled(JOV_Color::kWhite);
  AddFilled(JOV_Color(0xF4F4F4u));
  EXPECT_EQ(GetGround(All()), kGrey);
  first->SetStrokeType(StrokeType::kColor);
  first->SetStrokeColor(JOV_Color::kBlack);
  EXPECT_EQ(GetGround(All()), kWhite);
  first->SetStrokeColor(JOV_Color::kWhite);
  EXPECT_EQ(GetGround(All()), kGrey);

  JOV_VektObject* dark = AddFilled(JOV_Color(0xCCCCCCu));
  EXPECT_EQ(GetGround(All()), kWhite) << "the same grey can be seen";
  dark->SetVisible(false);
  EXPECT_EQ(GetGround(All()), kGrey);
  EXPECT_EQ(GetGround(std::array{&std::as_const(*dark)}, kDrawHidden), kWhite);
  dark->SetVisible(true);
  EXPECT_EQ(GetGround(ObjectList{MakeClipPath({first, dark})}), kGrey) << "a frame isn't seen";
}

TEST_F(GroundTest, WeedingLinesDontHideWhitePieces) {
  JOV_VektObject* lines = Box({-9, -9, 105, 105});
  lines->SetName("<Weeding>");
  lines->SetFillType(FillType::kNone);
  for (const auto& [color, alone] :
       {std::pair(JOV_Color::kBlack, kWhite), {JOV_Color::kWhite, kGrey}}) {
    lines->SetStrokeColor(color);
    EXPECT_EQ(GetGround(std::array{&std::as_const(*lines)}), alone);
  }
  // The black lines stay among the objects, yet they no longer decide the ground once a piece lies
  // beside them: a white piece gives grey, and adding a red one gives white.
  lines->SetStrokeColor(JOV_Color::kBlack);
  AddFilled(JOV_Color::kWhite);
  EXPECT_EQ(GetGround(All()), kGrey);
  AddFilled(JOV_Color::kRed);
  EXPECT_EQ(GetGround(All()), kWhite);
}

TEST_F(GroundTest, ShowsSmallWhiteShapes) {
  for (const double left : {0, 2000, 4000}) AddFilled(JOV_Color::kWhite)->Move(left / 96, 0);
  JOV_GfxContext2d context;
  ASSERT_TRUE(context.Create(20, 20));
  DrawObjectsInRect({&At(0), &At(1), &At(2)}, context, {0, 0, 20, 20});
  context.Flush();
  const auto* pixels = reinterpret_cast<const uint32_t*>(context.GetData());
  EXPECT_EQ(pixels[0] & 0xFFFFFF, kGrey);
  // The bitmap has 20 * 20 = 400 pixels. The bare ground has 0xCC in its lowest byte, so a value
  // below 0xB6 proves that something darker than the ground was drawn.
  EXPECT_LT(*std::min_element(pixels, pixels + 400) & 0xFF, 0xB6u);
}

}  // namespace

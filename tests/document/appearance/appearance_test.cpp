/*
 * Sets fills, strokes, gradients and pens on shapes and groups, and reads them back through the
 * same objects. A setter called on a group reaches its children, and a getter answers whether they
 * agree, with the value in its argument. The other tests hold to the values that are refused, to
 * the counting of changes and to where a gradient lies after it is given a box or a new line.
 */
#include <gtest/gtest.h>

#include "document/objects/group.h"
#include "document/objects/shape.h"

namespace {

// The group must stay the first member, as the other two are made by adding to it. It owns the
// shapes, so a and b are good only as long as it lives.
struct Group {
  JOV_VektObjectGroup group;
  JOV_VektObject* a = group.AddChild(std::make_unique<JOV_VektObjectShape>());
  JOV_VektObject* b = group.AddChild(std::make_unique<JOV_VektObjectShape>());
};

TEST(Appearance, ContainersTellWhatTheirObjectsHaveInCommon) {
  Group objects;
  // Blue is neither of the colours set below, so red can only have come from the call.
  JOV_Color color = JOV_Color::kBlue;
  double width = 0;
  objects.a->SetFillColor(JOV_Color::kRed);
  objects.b->SetFillColor(JOV_Color::kRed);
  EXPECT_EQ(objects.group.GetFillColor(color), Common::kSame);
  EXPECT_EQ(color, JOV_Color(JOV_Color::kRed));
  objects.b->SetFillColor(JOV_Color::kGreen);
  EXPECT_EQ(objects.group.GetFillColor(color), Common::kMixed);
  EXPECT_EQ(color, JOV_Color(JOV_Color::kRed));

  Boxed<JOV_VektGradient> gradient;
  EXPECT_EQ(objects.group.GetGradient(gradient), Common::kSame);
  // Two shapes without a gradient agree as well: the answer is kSame, with nothing in the box.
  EXPECT_FALSE(gradient);
  const JOV_VektGradient plain;
  objects.b->SetGradient(&plain);
  EXPECT_EQ(objects.group.GetGradient(gradient), Common::kMixed);

  EXPECT_TRUE(objects.group.SetStrokeWidth(3));
  EXPECT_EQ(objects.b->GetStrokeWidth(width), Common::kSame);
  EXPECT_EQ(width, 3);
  // A group without children has nothing to compare, which is told apart from kMixed.
  EXPECT_EQ(JOV_VektObjectGroup().GetStrokeWidth(width), Common::kNone);
}

TEST(Appearance, RefusesWhatCannotBe) {
  JOV_VektObjectShape shape;
  const double nan = std::numeric_limits<double>::quiet_NaN();
  EXPECT_FALSE(shape.SetFillType(FillType::kMixed));
  EXPECT_FALSE(shape.SetStrokeType(StrokeType::kMixed));
  EXPECT_FALSE(shape.SetCutDrawType(CutDrawType::kMixed));
  EXPECT_FALSE(shape.SetStyle(ObjectStyle::kMixed));
  EXPECT_FALSE(shape.SetStrokeWidth(0));
  EXPECT_FALSE(shape.SetStrokeWidth(nan));
  EXPECT_FALSE(shape.SetStrokeWidth(1e12)) << "would take minutes to draw";
  EXPECT_FALSE(shape.SetMiterLimit(-1));
  EXPECT_FALSE(shape.SetShadowSize(nan));
  double value = 0;
  // The refused widths have left the default of 1 in place.
  shape.GetStrokeWidth(value);
  EXPECT_EQ(value, 1);

  EXPECT_FALSE(shape.SetFillAlpha(-0.5));
  shape.GetFillAlpha(value);
  EXPECT_EQ(value, 0);
}

TEST(Appearance, CountsRealChangesOnly) {
  Group objects;
  objects.group.SetFillAlpha(0.5);
  // The count is shared by all objects, so it is cleared after the first change. Setting 0.5 again
  // must then leave it at 0.
  JOV_VektObject::ClearModifiedCount();
  objects.group.SetFillAlpha(0.5);
  EXPECT_EQ(JOV_VektObject::GetModifiedCount(), 0);
  const int64_t before = objects.group.GetChangeNumber();
  // A change in a child must also raise the change number of the group around it.
  objects.b->SetFillAlpha(0.6);
  EXPECT_GT(JOV_VektObject::GetModifiedCount(), 0);
  EXPECT_GT(objects.group.GetChangeNumber(), before);
}

TEST(Appearance, AColorIsOneHoweverItWasChosen) {
  JOV_Color mixed;
  mixed.SetColorMode(JOV_Color::kHsv);
  mixed.SetHSV(14, 0.8, 0.9);
  JOV_VektObjectShape first, second;
  first.SetFillColor(mixed);
  // The packed value has lost the HSV mode, yet both must be kept as the same colour.
  second.SetFillColor(JOV_Color(mixed.GetPacked()));
  EXPECT_EQ(first.GetAppearance().fillColor, second.GetAppearance().fillColor);
}

TEST(Appearance, TakesItsOwnGradientAndPenBack) {
  JOV_VektObjectShape shape;
  JOV_VektGradient gradient;
  gradient.SetLinearPoints(0, 0, 10, 0);
  shape.SetGradient(&gradient);
  Boxed<JOV_VektGradient> own;
  shape.GetGradient(own);
  const JOV_Rect<double> box{0, 0, 50, 20};
  // The gradient handed in is the shape's own, read back before. With the box its line runs across
  // the middle, so the end moves from (10, 0) to (50, 10).
  shape.SetGradient(own.Get(), &box);
  shape.GetGradient(own);
  EXPECT_EQ(own->GetPoints().end, JOV_Point<double>(50, 10));

  JOV_VektPen pen;
  pen.color = JOV_Color::kGreen;
  shape.SetPen(&pen);
  shape.SetStrokeType(StrokeType::kPen);
  JOV_Color color;
  shape.GetStrokeColor(color);
  EXPECT_EQ(color, pen.color);

  shape.SetFillType(FillType::kNone);
  shape.GetGradient(own);
  EXPECT_FALSE(own);
}

TEST(Appearance, LaysEachGradientAlongTheSameLine) {
  Group objects;
  JOV_VektGradient gradient;
  objects.a->SetGradient(&gradient);
  gradient.SetKind(JOV_VektGradient::kRadial);
  objects.b->SetGradient(&gradient);
  // The numbers are inches, at 96 units each: from (1, 0) to (1, 2) is (96, 0) to (96, 192). The
  // radial one has both its points at the start and takes the length, 192, as its end radius.
  objects.group.SetGradientGeometry(1, 0, 1, 2);
  Boxed<JOV_VektGradient> linear, radial;
  objects.a->GetGradient(linear);
  objects.b->GetGradient(radial);
  EXPECT_EQ(linear->GetPoints().start, JOV_Point<double>(96, 0));
  EXPECT_EQ(linear->GetPoints().end, JOV_Point<double>(96, 192));
  EXPECT_EQ(radial->GetPoints().end, JOV_Point<double>(96, 0));
  EXPECT_EQ(radial->GetStartRadius(), 0);
  EXPECT_EQ(radial->GetEndRadius(), 192);
}

TEST(Appearance, GivesNewObjectsStrokeAndFill) {
  JOV_VektAppearance look;
  look.fillType = FillType::kGradient;
  look.strokeWidth = 4;
  look.cutDrawType = CutDrawType::kDraw;
  JOV_VektObjectShape shape;
  shape.GetOwnPaths().AddRect({10, 10, 30, 20});
  look.ApplyTo(shape);
  Boxed<JOV_VektGradient> gradient;
  shape.GetGradient(gradient);
  ASSERT_TRUE(gradient);
  // The look had no gradient of its own, so one is made for the shape, from the middle of its left
  // side: x is 10, and y lies halfway between 10 and 20.
  EXPECT_EQ(gradient->GetPoints().start, JOV_Point<double>(10, 15));
  CutDrawType type;
  shape.GetCutDrawType(type);
  EXPECT_EQ(type, CutDrawType::kCut);

  Group objects;
  // Only the stroke is asked for, so the width of 4 arrives and the fill stays a plain colour.
  shape.CopyAppearanceTo(objects.group, JOV_VektObject::kCopyStroke);
  double width = 0;
  objects.group.GetStrokeWidth(width);
  EXPECT_EQ(width, 4);
  FillType fill;
  objects.group.GetFillType(fill);
  EXPECT_EQ(fill, FillType::kColor);
}

}  // namespace

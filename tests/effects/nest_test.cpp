#include "effects/nest/nest.h"

#include <gtest/gtest.h>

#include "document/text/text_object.h"
#include "support/test_shapes.h"

namespace {

class NestTest : public testing::Test, public TestShapes {
 protected:
  void AddText(const char* letters) {
    JOV_VektTextStyle style{.size = 2};
    style.font.SetSystemFont("Liberation Serif Italic");
    AsText(Add<JOV_VektObjectGroupText>())->InsertText(letters, style);
  }
  bool Nest(const JOV_VektNestSettings& settings) {
    OperationResult result = JOV_VektObjectUtilsNest::Run(All(), settings);
    EXPECT_TRUE(result.change.guides.empty());
    return Do(std::move(result));
  }

  /// Grown by half the spacing, they lie on the sheet and none covers another.
  void ExpectSpaced(const JOV_VektNestSettings& settings) {
    Polygons room{settings.sheetOutline};
    if (room[0].empty())
      room[0] = RectToPolygon({0, 0, settings.fSheetWidth * 96, settings.fSheetHeight * 96});
    for (const JOV_VektObject* part : All()) {
      const Polygons grown =
          JOV_VektShapeClipper::OffsetPolygons(JOV_VektShapeClipper::ObjectToPolygons(*part),
                                               {.nJoinType = 1, .fDelta = settings.fSpacing * 48});
      EXPECT_LT(polygons::GetArea(polygons::Combine(grown, room, polygons::Operation::kDifference)),
                0.01);
      room = polygons::Combine(room, grown, polygons::Operation::kDifference);
    }
  }
};

TEST_F(NestTest, TurnedPartsKeepTheirSpacingOnTheSheet) {
  const Polygon dented{{0, 0}, {900, 0}, {900, 700}, {400, 300}, {0, 700}};
  for (const JOV_VektNestSettings& settings : std::vector<JOV_VektNestSettings>{
           {.fSheetWidth = 12,
         .fSheetHeight = 4,
         .nRotations = 7,
         .nPopulation = 2,
         .bUngroup = true},
           {.fSheetWidth = 12,
           .fSheetHeight = 4,
           .nRotations = 2,
           .nQuality = 100,
           .nPopulation = 1,
           .bUngroup = true},
           {.sheetOutline = dented, .fSpacing = 0, .nPopulation = 1, .bUngroup = true}}) {
    layer.DeleteAllChildren();
    AddText("CLiVe7");
    Circle(-900, 400, 40);
    Circle(700, 4000, 3);
    Line({{0, 0}, {150, 150}});
    Box({500, 500, 700, 530})->RotateAboutCenter(20);
    ASSERT_TRUE(Nest(settings));
    ASSERT_EQ(All().size(), 10);
    ExpectSpaced(settings);
  }
}

TEST_F(NestTest, LettersTakeClearlyLessThanTheirBoxesInRows) {
  AddText("AVWYLTJKPfjyvwkrs47");
  const JOV_VektNestSettings settings{.fSheetWidth = 24, .fSheetHeight = 5, .bUngroup = true};
  // Rows across the sheet, each as wide as its first box.
  ObjectList letters = GetLeaves(All());
  std::ranges::sort(letters, std::greater(),
                    [](const auto* letter) { return letter->GetSize().x; });
  double rows = 0, left = 0;
  for (const JOV_VektObject* letter : letters) {
    const auto size = letter->GetSize() + JOV_Point(settings.fSpacing, settings.fSpacing);
    if (size.y > left) {
      rows += size.x;
      left = settings.fSheetHeight;
    }
    left -= size.y;
  }
  ASSERT_TRUE(Nest(settings));
  EXPECT_LT(layer.GetSize().x + settings.fSpacing, 0.9 * rows);
}

TEST_F(NestTest, SquaresLieSideBySideAndABarIsTurnedToFit) {
  Box({300, 300, 396, 396});
  Box({500, 300, 596, 396});
  Box({0, 0, 90, 400});
  ASSERT_TRUE(Nest({.fSheetWidth = 7, .fSheetHeight = 1.2}));
  EXPECT_NEAR(layer.GetSize().x, 400.0 / 96 + 2.2, 0.005);
  EXPECT_NEAR(layer.GetPosition().x, 0.05, 0.005);
}

TEST_F(NestTest, WhatIsLockedHiddenUnchosenOrTooLargeStays) {
  Circle(900, 900, 9)->SetLocked(true);
  Circle(900, 900, 9)->SetVisible(false);
  Circle(900, 900, 9);
  Circle(900, 900, 500);
  Box<Picture>({880, 880, 920, 920});
  JOV_VektNestSettings settings{.fSheetWidth = 4, .fSheetHeight = 4, .bSelectedOnly = true};
  for (const size_t i : {0, 1, 3, 4}) settings.selectedIds.push_back(At(i).GetObjectId());
  const OperationResult result = JOV_VektObjectUtilsNest::Run(All(), settings);
  ASSERT_EQ(result.change.moves.size(), 1);
  EXPECT_EQ(result.change.moves[0].sourceId, At(4).GetObjectId());
  EXPECT_EQ(result.change.guides.size(), 1);
}

TEST_F(NestTest, ACancelledRunChangesNothing) {
  AddText("Nested");
  for (const int patience : {0, 9, 40}) {
    int asked = 0;
    const OperationResult result =
        JOV_VektObjectUtilsNest::Run(All(), {.fSheetWidth = 9, .fSheetHeight = 9, .bUngroup = true},
                                     Cancel([&] { return ++asked > patience; }));
    EXPECT_TRUE(result.change.IsEmpty());
    EXPECT_LT(asked, patience + 20);
  }
}

}  // namespace

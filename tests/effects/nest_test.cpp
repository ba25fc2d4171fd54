/*
 * These tests run the nesting on small drawings and check the moves it returns, or where the parts
 * lie once the moves are applied. The fixture draws into one layer, and settings are in inches
 * while coordinates are units, 96 to the inch. Parts that find no room are reported as guides, so
 * tests that expect some call Run themselves, and the others go through Nest, which demands none.
 * The tests of OrbitNfp need no drawing: they compare the way of one outline around or inside
 * another with known areas or with MinkowskiNfp.
 */
#include "effects/nest/nest.h"

#include <random>

#include <gtest/gtest.h>

#include "document/objects/shown_name.h"
#include "document/text/text_object.h"
#include "effects/nest/no_fit.h"
#include "effects/nest/orbit.h"
#include "effects/outlines/shadows.h"
#include "geometry/plane.h"
#include "support/test_shapes.h"

namespace {

// Objects are addressed by the order in which they were drawn. Nesting without ungrouping keeps
// that order, so an index means the same part before and after a run.
class NestTest : public testing::Test, public TestShapes {
 protected:
  // Each call makes one text object. Its letters are nested one by one only if bUngroup is set;
  // otherwise the word is a single part.
  void AddText(const char* letters) {
    JOV_VektTextStyle style{.size = 2};
    style.font.SetSystemFont("Liberation Serif Italic");
    AsText(Add<JOV_VektObjectGroupText>())->InsertText(letters, style);
  }
  // The guides are checked before the result is moved into Do. A part without room fails the test
  // without ending it, and the return value only tells whether the change could be applied.
  bool Nest(const JOV_VektNestSettings& settings) {
    OperationResult result = JOV_VektObjectUtilsNest::Run(All(), settings);
    EXPECT_TRUE(result.change.guides.empty());
    return Do(std::move(result));
  }

  /// Grown by half the spacing, they lie on the sheet and none covers another.
  void ExpectSpaced(const JOV_VektNestSettings& settings) {
    // Starts as the whole sheet and shrinks by each part that has been checked. Both a part beyond
    // the edge and one that covers an earlier part therefore show up as area outside the room.
    Polygons room{settings.sheetOutline};
    constexpr double kUnseen = 0.5;  // by so much they may leave it
    if (room[0].empty())
      room[0] = RectToPolygon(
          {0, 0, settings.fSheetWidth * 96 + kUnseen, settings.fSheetHeight * 96 + kUnseen});
    for (const JOV_VektObject* part : All()) {
      // The spacing is in inches, so half of it in units is fSpacing * 48. Two parts at exactly
      // the right distance then just touch, and a part at the edge keeps half the spacing from it.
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
  // The first outline has a dent that reaches down to (400, 300), and the second begins left of
  // zero, so neither can be treated as a rectangle at the origin.
  const Polygon dented{{0, 0}, {900, 0}, {900, 700}, {400, 300}, {0, 700}};
  const Polygon fiveSided{{300, 0}, {700, 200}, {600, 700}, {100, 650}, {-50, 250}};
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
           {.sheetOutline = fiveSided, .nQuality = 60, .nPopulation = 1, .bUngroup = true},
           {.sheetOutline = dented, .fSpacing = 0, .nPopulation = 1, .bUngroup = true}}) {
    layer.DeleteAllChildren();
    AddText("CLiVe7");
    // Some parts start far outside the sheet, and the line below has no area, so neither the
    // starting place nor a missing area may leave a part out.
    Circle(-900, 400, 40);
    Circle(700, 4000, 3);
    Line({{0, 0}, {150, 150}});
    Box({500, 500, 700, 530})->RotateAboutCenter(20);
    ASSERT_TRUE(Nest(settings));
    // The word falls into six letters, which with two circles, a line and a box makes ten.
    ASSERT_EQ(All().size(), 10);
    ExpectSpaced(settings);
  }
}

TEST(Orbit, GoesAroundAndIntoBaysThatAreWideEnough) {
  const auto getSquare = [](double side) { return RectToPolygon({0, 0, side, side}); };
  // The sign of an area depends on the direction in which the outline runs, which doesn't matter
  // here.
  const auto getArea = [](const Polygon& way) { return std::abs(polygons::GetArea({way})); };
  // The way is that of the moving square's origin, so around a unit square it runs from -1 to 1 on
  // both axes.
  const Polygon around = OrbitNfp(getSquare(1), getSquare(1), false);
  EXPECT_EQ(around, (Polygon{{-1, -1}, {1, -1}, {1, 1}, {-1, 1}}));

  // The bay is 10 wide and 20 deep and opens at y = 0.
  const Polygon cup{{0, 0}, {10, 0}, {10, 20}, {20, 20}, {20, 0}, {30, 0}, {30, 30}, {0, 30}};
  // Around the outside the way encloses 30 + 4 = 34 on each side. In the bay the square can shift
  // by 10 - 4 = 6 over a depth of 20, and that area is taken off.
  EXPECT_NEAR(getArea(OrbitNfp(cup, getSquare(4), false)), 34 * 34 - 6 * 20, 0.01);
  // A square as wide as the bay can only slide straight in, so the bay adds no area and 40 * 40
  // remains.
  EXPECT_NEAR(getArea(OrbitNfp(cup, getSquare(10), false)), 40 * 40, 0.01);
  // Inside the cup the origin has 30 - 4 = 26 each way, less the bay, which keeps it off over 10 +
  // 4 = 14 by 20.
  EXPECT_NEAR(getArea(OrbitNfp(cup, getSquare(4), true)), 26 * 26 - 14 * 20, 0.01);

  const Polygon sheet = RectToPolygon({0, 0, 100, 50});
  EXPECT_NEAR(getArea(OrbitNfp(sheet, getSquare(10), true)), 90 * 40, 0.01);
  // The square is 60 high and the sheet only 50, so there is no way at all. An outline of just two
  // points gives none either.
  EXPECT_TRUE(OrbitNfp(sheet, getSquare(60), true).empty());
  EXPECT_TRUE(OrbitNfp(sheet, {{0, 0}, {1, 1}}, false).empty());
}

TEST(Orbit, AgreesWithTheSumsOfConvexPieces) {
  // The seed is fixed, so a failing round can be repeated with the same stars.
  std::mt19937 random(5);
  // A star, and the triangles from its middle.
  const auto makeStar = [&random](double radius) {
    NestOutline star;
    // Between 4 and 12 corners, at even angles and at 40 to 99 percent of the radius. With at
    // least four, no angle at the middle exceeds 90 degrees, so each triangle lies within the
    // star.
    const size_t corners = 4 + random() % 9;
    for (size_t i = 0; i < corners; ++i)
      star.outline.push_back(GetTurnMatrix(-360.0 * double(i) / double(corners))
                                 .Map({radius * double(40 + random() % 60) / 100, 0}));
    // The first point of each piece is the origin, which is the middle of the star. The check of
    // the inner way below relies on points 1 and 2 being the outer edge.
    for (size_t i = 0; i < corners; ++i)
      star.pieces.push_back({{}, star.outline[i], star.outline[(i + 1) % corners]});
    return star;
  };
  // The way is one of the outlines that the sums have.
  const auto isAmong = [](const Polygon& way, const Polygons& outlines) {
    // Two ways may start at different points or have different numbers of corners. So they are
    // compared by the area that only one of them covers, which has to stay below 25 square units.
    return std::ranges::any_of(outlines, [&way](const Polygon& outline) {
      return polygons::GetArea(polygons::Combine(polygons::Clean({way}), polygons::Clean({outline}),
                                                 polygons::Operation::kExclusiveOr)) < 25;
    });
  };
  for (int round = 0; round < 100; ++round) {
    const NestOutline fixed = makeStar(300), moving = makeStar(round % 2 ? 60 : 25);
    const Polygons outside = MinkowskiNfp(fixed.pieces, moving.pieces);
    EXPECT_TRUE(isAmong(OrbitNfp(fixed.outline, moving.outline, false), outside)) << round;

    // For the inner way only the outer edges are summed with the moving pieces. Whole triangles
    // would fill the interior, and the hole whose outline is wanted would be gone.
    Polygons edges;
    for (const Polygon& piece : fixed.pieces) edges.push_back({piece[1], piece[2]});
    const Polygon way = OrbitNfp(fixed.outline, moving.outline, true);
    ASSERT_FALSE(way.empty()) << round;
    EXPECT_TRUE(isAmong(way, MinkowskiNfp(edges, moving.pieces))) << round;
    // The fixed star contains the moving one there, so the way of its origin must enclose less
    // than the star itself.
    EXPECT_LT(std::abs(polygons::GetArea({way})), polygons::GetArea({fixed.outline})) << round;
  }
}

TEST_F(NestTest, LettersTakeClearlyLessThanTheirBoxesInRows) {
  AddText("AVWYLTJKPfjyvwkrs47");
  const JOV_VektNestSettings settings{.fSheetWidth = 24, .fSheetHeight = 5, .bUngroup = true};
  // Rows across the sheet, each as wide as its first box.
  ObjectList letters = GetLeaves(All());
  // The widest come first, so the first box in a row settles its width and none of the later ones
  // sticks out.
  std::ranges::sort(letters, std::greater(),
                    [](const auto* letter) { return letter->GetSize().x; });
  // Nothing is left at the start, so the first letter opens a row. In a row of 5 inches, for
  // example, boxes of 2 inches leave 3 and then 1, and the third opens the next row.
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
  // The last part needs no spacing after it, while each row above includes one, so it is added
  // here before comparing.
  EXPECT_LT(layer.GetSize().x + settings.fSpacing, 0.9 * rows);
}

TEST_F(NestTest, PartsLieInDeepBaysAndNotWithinLetteringOrOutlinesLeftOpen) {
  const auto getPointAround = [](double degrees) {
    // A point on a circle of radius 140 around (160, 160), so the round shapes are about as large
    // as the square ones.
    return GetTurnMatrix(degrees).Map({0, 140}) + JOV_Point(160.0, 160.0);
  };
  struct {
    const char* name;
    std::function<void()> draw;
    bool hasRoom;
  } const shapes[]{
      {"a bay",
       [&] {
         Line({{0, 0}, {30, 0}, {30, 290}, {290, 290}, {290, 0}, {320, 0}, {320, 320}, {0, 320}},
              true);
       },
       true},
      {"round lettering",
       [&] {
         JOV_VektObject* group = Add<JOV_VektObjectGroup>();
         // The squares stand 30 degrees apart with gaps between them. The ring as a whole belongs
         // to one group, and its middle isn't offered to other parts.
         for (int i = 0; i < 12; ++i) {
           const JOV_Point<double> at = getPointAround(30 * i);
           Box({at.x - 20, at.y - 20, at.x + 20, at.y + 20}, group);
         }
       },
       false},
      {"an open circle",
       [&] {
         Polygon circle;
         // The last point lies at 330 degrees, which leaves an opening of about 2 * 140 * sin(15°)
         // = 72 units, narrower than the box of 90.
         for (int i = 0; i < 34; ++i) circle.push_back(getPointAround(10 * i));
         Line(circle);
       },
       false},
      {"loose lines",
       [&] {
         JOV_VektObject* group = Add<JOV_VektObjectGroup>();
         for (const Polygon& line : Polygons{{{130, 0}, {0, 0}},
                                             {{0, 0}, {0, 320}},
                                             {{0, 320}, {320, 320}},
                                             {{320, 320}, {320, 0}},
                                             {{320, 0}, {190, 0}}}) {
           auto shape = std::make_unique<JOV_VektObjectShape>();
           AddPolygon(shape->GetOwnPaths(), line, false);
           group->AddChild(std::move(shape));
         }
       },
       false}};
  for (const auto& [name, draw, hasRoom] : shapes)
    for (const int64_t quality : {20, 60, 100}) {
      layer.DeleteAllChildren();
      draw();
      Box({500, 0, 590, 90});
      // The sheet is only 0.11 inches larger than the shape, so there is no place beside it. The
      // box either goes inside or ends up as a guide.
      const JOV_Point<double> size = At(0).GetSize();  // in inches
      const JOV_VektNestSettings settings{.fSheetWidth = size.x + 0.11,
                                          .fSheetHeight = size.y + 0.11,
                                          .nRotations = 1,
                                          .nQuality = quality};
      const OperationResult result = JOV_VektObjectUtilsNest::Run(All(), settings);
      // No guide means that the box found room, which is expected for the bay alone, at each of
      // the three qualities.
      EXPECT_EQ(result.change.guides.empty(), hasRoom) << name << ' ' << quality;
    }
}

// Turned by 180 degrees, the corner (-40, -30) comes to (40, 30), which lies on the edge from
// (-40, 30) to (60, 30). Looking only at whether corners lie on the outline would thus take both
// for equal, though the opening has changed sides. The rectangle does turn onto itself.
TEST(NestOutline, ATurnedCIsAnotherShapeThoughItsCornersLieOnTheFirst) {
  const Polygon arms{{-60, -50}, {60, -50}, {60, -30}, {-40, -30},
                     {-40, 30},  {60, 30},  {60, 50},  {-60, 50}};
  EXPECT_FALSE(LooksTheSame(arms, 180));
  EXPECT_TRUE(LooksTheSame({{-60, -50}, {60, -50}, {60, 50}, {-60, 50}}, 180));
}

TEST_F(NestTest, TheLengthAlongTheFeedIsKeptSmallFromTheEdgeThatGoesInFirst) {
  using Point = JOV_Point<double>;
  // A sheet that is smaller than the mat lies in the corner from which the cutter counts.
  for (const auto& [bDown, origin, place] : {std::tuple(false, Point(0, 0), Point(0.05, 0.05)),
                                             {false, {24, 0}, {22.95, 0.05}},
                                             {true, {24, 24}, {10.05, 22.95}}}) {
    layer.DeleteAllChildren();
    // Twelve squares of one inch with their spacing take about 13.2 of the 14 inches, so all of
    // them fit into a single line across the feed.
    for (int i = 0; i < 12; ++i) Box({0, 0, 96, 96});
    ASSERT_TRUE(
        Nest({.origin = origin, .fSheetWidth = 14, .fSheetHeight = 14, .bFeedsDown = bDown}));
    // Along the feed the layout then measures just one inch: its height if the feed runs down, and
    // its width otherwise.
    EXPECT_NEAR(bDown ? layer.GetSize().y : layer.GetSize().x, 1, 0.01);
    // Counted from the far corner, the sheet covers 10 to 24 inches. A square at that end begins
    // at 24 - 0.05 - 1 = 22.95, where 0.05 is half the spacing.
    EXPECT_TRUE(IsNear(layer.GetPosition(), place, 0.01));
  }
}

TEST_F(NestTest, SquaresLieSideBySideAndABarIsTurnedToFit) {
  Box({300, 300, 396, 396});
  Box({500, 300, 596, 396});
  Box({0, 0, 90, 400});
  // The sheet is 1.2 inches high and the bar 400 / 96, about 4.2, so it only fits lying down.
  ASSERT_TRUE(Nest({.fSheetWidth = 7, .fSheetHeight = 1.2}));
  // The bar and two squares of an inch, with two gaps of 0.1 between the three.
  EXPECT_NEAR(layer.GetSize().x, 400.0 / 96 + 2.2, 0.005);
  EXPECT_NEAR(layer.GetPosition().x, 0.05, 0.005);
}

// In most of these cases the parts and their spacing use up the sheet to its very edge: 6 * 2 = 12
// inches, or 5 * (58 + 2) = 300 mm. A rounding error taken for an overlap would leave parts out.
TEST_F(NestTest, PartsThatFillTheSheetWithoutRestAllFindRoom) {
  constexpr double k = 96, mm = k / 25.4;
  struct Case {
    double width, height;  // of a part
    int count;
    double side;  // of the sheet
    double spacing = 0;
    double corner = 0;
  };
  for (const Case& c : {Case{2 * k, 2 * k, 36, 12 * k},
                        {4 * k, 6 * k, 6, 12 * k},
                        {12 * k, k, 12, 12 * k},
                        {1.9 * k, 1.9 * k, 36, 12 * k, 0.1 * k},
                        {2 * k, 2 * k, 36, 12 * k, 0, 10},
                        {k, 3.5 * k, 36, 12 * k},
                        {37.5 * mm, 37.5 * mm, 64, 300 * mm},
                        {58 * mm, 58 * mm, 25, 300 * mm, 2 * mm, 8 * mm}}) {
    layer.DeleteAllChildren();
    for (int i = 0; i < c.count; ++i) {
      // Uneven starting points give the coordinates fractions, so the exact fit has to hold after
      // moves that can't be represented without rounding.
      const double x = 13.7 * i, y = 7.123 * i;
      Add()->GetOwnPaths().AddRoundedRect({x, y, x + c.width, y + c.height}, c.corner);
    }
    const JOV_VektNestSettings settings{.fSheetWidth = c.side / k,
                                        .fSheetHeight = c.side / k,
                                        .fSpacing = c.spacing / k,
                                        .nPopulation = 1};
    ASSERT_TRUE(Nest(settings)) << c.width;
    ExpectSpaced(settings);
  }
}

// Twelve parts of 78 by 52 mm don't fit on 300 by 200 in one direction: upright rows take 3 * 3 =
// 9 and turned ones 5 * 2 = 10. Both ways have to be mixed.
TEST_F(NestTest, EqualPartsThatFitInRowsAllFindRoom) {
  constexpr double mm = 96 / 25.4;
  enum With { kNoOther, kOneTurned, kABar, kOneLocked };
  struct Case {
    int count;
    double width, height;  // of a part
    double sheetWidth, sheetHeight;
    int rotations = 4;
    With with = kNoOther;
  };
  for (const Case& c : {Case{12, 78, 52, 300, 200},
                        {12, 78, 52, 300, 200, 4, kOneTurned},
                        {12, 78, 52, 300, 215, 4, kABar},
                        {13, 78, 52, 370, 200, 4, kOneLocked},
                        {20, 80, 62, 420, 297, 1}})
    for (const bool feedsDown : {false, true}) {
      layer.DeleteAllChildren();
      const double w = c.width * mm, h = c.height * mm;
      for (int i = 0; i < c.count; ++i)
        if (c.rotations == 1)  // a shield
          Line({{0, 0},
                {w, 0},
                {w, h / 2},
                {w * 0.8, h * 0.85},
                {w / 2, h},
                {w * 0.2, h * 0.85},
                {0, h / 2}},
               true);
        else
          Add()->GetOwnPaths().AddRoundedRect({0, 0, w, h}, 20);
      // A part that is already turned must not count as a different shape and spoil the rows.
      if (c.with == kOneTurned) At(3).RotateAboutCenter(90);
      if (c.with == kABar) Box({0, 0, 250 * mm, 20 * mm});
      // The locked part stays where it is, so the rows have to be built around it.
      if (c.with == kOneLocked) At(0).SetLocked(true);
      const JOV_VektNestSettings settings{.fSheetWidth = c.sheetWidth / 25.4,
                                          .fSheetHeight = c.sheetHeight / 25.4,
                                          .bFeedsDown = feedsDown,
                                          .nRotations = c.rotations};
      ASSERT_TRUE(Nest(settings)) << c.with;
      for (size_t i = 0; i < All().size(); ++i)
        for (size_t other = 0; other < i; ++other)
          EXPECT_FALSE(Grown(At(i).GetBounds(), 9.5).Touches(At(other).GetBounds())) << c.with;
    }
}

TEST_F(NestTest, TheCutterReachesAllPartsOnASheetAndNoneBesideIt) {
  // The mat is what the sheet lies on, and the reach is the smaller area in which the cutter can
  // work. Parts must stay within both the sheet and the reach.
  constexpr JOV_Rect<double> kMat{0, 0, 12, 12}, kReach{0.2, 0.8, 11.8, 11.5};
  struct Case {
    double width, height;  // of the sheet
    JOV_Rect<double> room;
    int left;  // of the cards
    JOV_Point<double> origin = {};
  };
  for (const Case& c : {Case{12, 12, kReach, 6},
                        {12.2, 12.2, kReach, 6},
                        {7, 12, {0.2, 0.8, 7, 11.5}, 14},
                        {7, 12, {5, 0.8, 11.8, 11.5}, 14, {12, 0}},
                        {12, 5, {0.2, 7, 11.8, 11.5}, 17, {0, 12}},
                        {24, 12, {0.2, 0.8, 23.8, 11.5}, 0}}) {
    layer.DeleteAllChildren();
    for (int i = 0; i < 23; ++i) Box({i * 20.0, 0, i * 20.0 + 3.4 * 96, 1.9 * 96});
    // The origin tells the corner of the mat at which the sheet lies. For a width of 7 from (12,
    // 0) it covers 5 to 12 inches, and the reach cuts that down to 5 to 11.8.
    JOV_VektNestSettings settings{.origin = c.origin,
                                  .fSheetWidth = c.width,
                                  .fSheetHeight = c.height,
                                  .mat = kMat,
                                  .reach = kReach};
    OperationResult result = JOV_VektObjectUtilsNest::Run(All(), settings);
    // Of 23 cards, 17 fit on the full mat, so 6 are reported. The sheet of 24 inches holds all of
    // them.
    EXPECT_EQ(result.change.guides.size(), c.left) << c.width << " x " << c.height;
    ASSERT_TRUE(Do(std::move(result)));
    // Cards without room are laid beside the mat, so any card that touches it counts as placed.
    for (const JOV_VektObject* card : All())
      if (card->GetBounds().Touches(kMat * 96)) {
        EXPECT_TRUE(Grown(c.room * 96, 0.6).Contains(card->GetBounds())) << c.width;
      }
    // There they stay.
    settings.fSheetWidth = settings.fSheetHeight = 1;
    settings.bSelectedOnly = true;
    for (const JOV_VektObject* card : All())
      if (!card->GetBounds().Touches(kMat * 96))
        settings.selectedIds.push_back(card->GetObjectId());
    // On the long sheet the cards beyond the mat lie on the sheet and weren't left over, so the
    // check doesn't apply to them.
    if (c.left > 0) {
      EXPECT_TRUE(JOV_VektObjectUtilsNest::Run(All(), settings).change.moves.empty());
    }
  }
}

// The square takes 32400 square mm and the cards 54000, together nearly all of the 90000, so with
// spacing something has to stay out. The guides are all narrower than 100 mm, which shows that it
// is cards and not the square of 180.
TEST_F(NestTest, ALargePartIsNotLeftOutForManySmallOnes) {
  constexpr double mm = 96 / 25.4;
  Box({0, 0, 180 * mm, 180 * mm});
  for (int i = 0; i < 12; ++i) Box({0, 0, 90 * mm, 50 * mm});
  const OperationResult result =
      JOV_VektObjectUtilsNest::Run(All(), {.fSheetWidth = 300 / 25.4, .fSheetHeight = 300 / 25.4});
  ASSERT_FALSE(result.change.guides.empty());
  for (const JOV_VektPath& guide : result.change.guides)
    EXPECT_LT(guide.GetCurveBounds().Width(), 100 * mm);
}

// A rounded label looks the same after half a turn, so an outline can't tell which way its
// lettering faces. The moves themselves have to agree.
TEST_F(NestTest, EqualLabelsLieTheSameWayUp) {
  for (const int count : {8, 36}) {
    layer.DeleteAllChildren();
    for (int i = 0; i < count; ++i) Add()->GetOwnPaths().AddRoundedRect({0, 0, 150, 60}, 12);
    const OperationResult result =
        JOV_VektObjectUtilsNest::Run(All(), {.fSheetWidth = 12, .fSheetHeight = 8});
    EXPECT_FALSE(result.change.moves.empty());
    for (const auto& [id, way] : result.change.moves) {
      // The direction in which the label's own x axis points after the move. The difference below
      // is positive for no turn and for one of the quarter turns, and negative for the half turn
      // and the other quarter.
      const JOV_Point<double> right = way.Map({1, 0}) - way.Map({0, 0});
      EXPECT_GT(right.x - right.y, 0) << id;
    }
  }
}

TEST_F(NestTest, WhatIsPrintedStaysInItsCutLine) {
  AddText("Anna");
  AddText("Li");
  At(1).TransformPaths(Matrix3x3::Translation(0, 600));
  Box({900, 900, 1100, 1000});
  // This box overlaps the one before, from 1090 to 1100 across, so a single cut line goes around
  // both.
  Box({1090, 950, 1200, 1100});  // shares a line with it
  ASSERT_TRUE(Do(JOV_VektShadowLayerMaker().Run(All(), {.bPrintCut = true})));
  // Four printed objects and three cut lines, which follow them at 4 to 6.
  ASSERT_EQ(All().size(), 7);
  const auto before = At(6).GetBounds();
  ASSERT_TRUE(Nest({.fSheetWidth = 12, .fSheetHeight = 12, .nRotations = 4}));
  // Without a move the checks below would hold trivially.
  EXPECT_FALSE(before == At(6).GetBounds());
  for (const auto& [printed, line] : {std::pair(0, 4), {1, 5}, {2, 6}, {3, 6}})
    EXPECT_TRUE(At(line).GetBounds().Contains(At(printed).GetBounds())) << printed;
  EXPECT_FALSE(At(4).GetBounds().Touches(At(5).GetBounds()));
}

// Each pair is a box and a frame 10 units around it, at indices 0 and 1, and 2 and 3. The last box
// has no frame.
TEST_F(NestTest, WeedingLinesStayAroundWhatTheyFree) {
  for (const double y : {200, 600}) {
    Box({400, y, 700, y + 80});
    Box({390, y - 10, 710, y + 90})->SetName(kWeedingName);
  }
  Box({900, 900, 1000, 1000});
  // One is clicked on its lines, and the other on its name.
  for (const bool isClicked : {false, true}) {
    // Taken anew in each round, because the pairs are shifted at the end of the one before.
    const JOV_Point<double> before = At(0).GetPosition(), last = At(4).GetPosition();
    ASSERT_TRUE(Nest({.fSheetWidth = 12,
                      .fSheetHeight = 12,
                      .nRotations = 4,
                      .bSelectedOnly = isClicked,
                      .selectedIds = {At(1).GetObjectId(), At(2).GetObjectId()}}));
    EXPECT_FALSE(IsNear(At(0).GetPosition(), before, 0.01));
    // The lone box isn't among the ids, so it stays in the round where only the selection counts,
    // and moves in the other.
    EXPECT_EQ(IsNear(At(4).GetPosition(), last, 0.01), isClicked);
    for (const int name : {0, 2})
      EXPECT_TRUE(IsNear(At(name).GetCenter(), At(name + 1).GetCenter(), 1e-6)) << name;
    EXPECT_FALSE(At(1).GetBounds().Touches(At(3).GetBounds()));
    // Both members of a pair are shifted alike, which keeps them centred and makes sure that the
    // next round has something to move.
    for (int i = 0; i < 4; ++i)
      At(i).TransformPaths(Matrix3x3::Translation(300, i < 2 ? 500 : 900));
  }
}

// The frame is 450 units wide, about 4.7 inches, and each shape about 1. On 6 inches the whole set
// moves as one, on 4 the shapes are laid singly and the frame is put off the sheet. On 0.8 not
// even one shape fits, so the set stays together and counts as one part without room.
TEST_F(NestTest, OneWeedingFrameAroundSeveralShapesGoesAlongOnlyWithAllOfThem) {
  constexpr JOV_Rect<double> kFrame{20, 20, 470, 100};
  enum Frame { kStays, kGoesAlong, kLeaves };
  struct Case {
    double sheet;  // its width
    std::vector<size_t> selected;
    std::vector<size_t> moved;  // of the four shapes; the fifth object is the frame
    Frame frame;
    size_t left = 0;  // without room
  };
  for (const Case& c : {Case{6, {}, {0, 1, 2, 3}, kGoesAlong},
                        {4, {}, {0, 1, 2, 3}, kLeaves},
                        {0.8, {}, {0, 1, 2, 3}, kGoesAlong, 1},
                        {6, {0, 2}, {0, 2}, kStays},
                        {6, {4}, {0, 1, 2, 3}, kGoesAlong},
                        {6, {0, 1, 2, 3}, {0, 1, 2, 3}, kGoesAlong},
                        {4, {0, 1, 2, 3}, {0, 1, 2, 3}, kLeaves}}) {
    SCOPED_TRACE(testing::Message() << c.sheet << " " << c.selected.size());
    layer.DeleteAllChildren();
    for (const double x : {30, 140, 250, 360}) Box({x, 30, x + 100, 90});
    Box(kFrame)->SetName(kWeedingName);
    JOV_VektNestSettings settings{.fSheetWidth = c.sheet,
                                  .fSheetHeight = 7,
                                  .mat = {0, 0, c.sheet, 7},
                                  .reach = {0, 0, c.sheet, 7},
                                  .nRotations = 1,
                                  .bSelectedOnly = !c.selected.empty()};
    // Picking the frame alone stands for all that it surrounds, while picking two of the four
    // shapes leaves the frame to the others.
    for (const size_t i : c.selected) settings.selectedIds.push_back(At(i).GetObjectId());
    std::vector<JOV_Point<double>> places;
    for (const JOV_VektObject* object : All()) places.push_back(object->GetPosition());
    OperationResult result = JOV_VektObjectUtilsNest::Run(All(), settings);
    EXPECT_EQ(result.change.guides.size(), c.left);
    ASSERT_TRUE(Do(std::move(result)));
    // How far an object has moved since the places were noted. Equal ways mean that two objects
    // kept their position to each other.
    const auto getWay = [&](size_t i) { return At(i).GetPosition() - places[i]; };
    for (size_t i = 0; i < 4; ++i)
      EXPECT_EQ(getWay(i) != JOV_Point<double>(), std::ranges::count(c.moved, i) > 0) << i;
    EXPECT_EQ(getWay(4) == JOV_Point<double>(), c.frame == kStays);
    EXPECT_EQ(IsNear(getWay(4), getWay(0), 1e-6), c.frame == kGoesAlong);
    if (c.frame != kLeaves) continue;
    // Empty, it isn't nested the next time either.
    EXPECT_FALSE(At(4).GetBounds().Touches(settings.GetSheet()));
    const JOV_Point<double> place = At(4).GetPosition();
    // The second run uses the same settings and, where there is one, the same selection. The frame
    // now surrounds nothing and has to stay where it is.
    Do(JOV_VektObjectUtilsNest::Run(All(), settings));
    EXPECT_EQ(place, At(4).GetPosition());
  }
}

TEST_F(NestTest, PastedNamesStayInTheirOwnWeedingFrames) {
  // The names are pasted 24 units apart and each frame reaches 50 beyond its name. So a frame also
  // contains the names of its neighbours, and containment alone can't tell which belongs to which.
  for (int i = 0; i < 10; ++i) {
    Box({i * 24.0, i * 24.0, i * 24.0 + 200, i * 24.0 + 40});
    Box(Grown(At(2 * i).GetBounds(), 50))->SetName(kWeedingName);
  }
  OperationResult result =
      JOV_VektObjectUtilsNest::Run(All(), {.fSheetWidth = 7, .fSheetHeight = 4, .nRotations = 1});
  // Ten frames of 300 by 140 units don't fit on 7 by 4 inches. Pairs that are laid beside the
  // sheet must hold together as well, which the loop below checks for all ten.
  EXPECT_FALSE(result.change.guides.empty());
  ASSERT_TRUE(Do(std::move(result)));
  for (size_t i = 0; i < 20; i += 2)
    EXPECT_TRUE(IsNear(At(i).GetCenter(), At(i + 1).GetCenter(), 1e-6)) << i;
}

TEST_F(NestTest, PastedLabelsStayInTheirOwnWeedingFrames) {
  // One member of a label: a plain cut box, a weeding frame or something that is drawn.
  struct Part {
    JOV_Rect<double> box;
    bool isFrame = false;
    bool isDrawn = false;
  };
  using Label = std::vector<Part>;  // back to front
  const Part icon{{20, 20, 80, 80}}, word{{90, 40, 290, 60}}, frame{{0, 0, 310, 100}, true};
  Label inColors;  // a plate, an icon and a word, each framed as it was drawn
  for (const JOV_Rect<double>& box : {Grown(frame.box, 60), icon.box, word.box}) {
    inColors.push_back({box});
    inColors.push_back({Grown(box, 20), true});
  }
  // The outer ones lie in the middle of the frames of other copies.
  Label buttons;
  // Nine buttons of 60 units in three rows, 96 apart. The last ends at 20 + 192 + 60 = 272, so the
  // frame of 292 leaves 20 on each side.
  for (int i = 0; i < 9; ++i)
    buttons.push_back({JOV_Rect<double>{20, 20, 80, 80}.Moved(i % 3 * 96, i / 3 * 96)});
  buttons.push_back({{0, 0, 292, 292}, true});
  const Part plate{Grown(frame.box, -5)};
  const Label lettered{plate, {plate.box, false, true}, icon, {word.box, false, true}, frame};
  for (const auto& [label, step] : std::vector<std::pair<Label, double>>{
           {{icon, word, frame}, 24},
           {inColors, 24},
           {{icon, word, frame}, 0},
           {{icon, word, {Grown(word.box, 5), true}, frame}, 24},
           {{icon, word, frame, frame, frame}, 24},
           {{icon, word, frame, {frame.box.Moved(0.6, 0), true}}, 0},
           {{frame, {Grown(frame.box, -20)}}, 24},
           {lettered, 0},
           {buttons, 24}}) {
    SCOPED_TRACE(testing::Message() << label.size() << " " << step);
    layer.DeleteAllChildren();
    std::vector<JOV_Point<double>> places;
    // The copies are drawn one after another, each complete, so the members of a copy have
    // neighbouring indices. With a step of 0 all six lie exactly on each other, and only the order
    // is left to tell them apart.
    for (int copy = 0; copy < 6; ++copy)
      for (const Part& part : label) {
        JOV_VektObject* made = Box(part.box.Moved(copy * step, copy * step));
        if (part.isFrame) made->SetName(kWeedingName);
        if (part.isDrawn) made->SetCutDrawType(CutDrawType::kDraw);
        places.push_back(made->GetPosition());
      }
    ASSERT_TRUE(Nest({.fSheetWidth = 30, .fSheetHeight = 30, .nRotations = 1}));
    for (size_t i = 0; i < places.size(); ++i) {
      // The index of the first member of the same copy. In labels of three, object 7 belongs to
      // the copy that starts at 7 / 3 * 3 = 6.
      const size_t first = i / label.size() * label.size();
      EXPECT_TRUE(
          IsNear(At(i).GetPosition() - places[i], At(first).GetPosition() - places[first], 1e-6))
          << i;
      // Only the first members of the later copies are compared with the first copy, to show that
      // the copies have come apart.
      if (i != first || i == 0) continue;
      EXPECT_FALSE(At(i).GetBounds().Touches(At(0).GetBounds())) << i;
    }
  }
}

// The stickers have a radius of 100 and lie 24 apart, so each line also surrounds the pictures and
// words of others. Each must keep its own, in whichever order its members were drawn.
TEST_F(NestTest, OverlappingStickersKeepTheirOwnPrints) {
  constexpr int kCopies = 4;
  // The line, a picture and a word, from the back to the front, or a fill and its stroke.
  for (const std::string order : {"pwl", "lpw", "plw", "ppl"})
    for (const bool isClicked : {false, true}) {
      layer.DeleteAllChildren();
      JOV_VektNestSettings settings{
          .fSheetWidth = 12, .fSheetHeight = 12, .nRotations = 1, .bSelectedOnly = isClicked};
      for (int copy = 0; copy < kCopies; ++copy)
        for (const char member : order) {
          const double at = 200 + 24 * copy;
          // The letters of the order pick the member: the cut line, a smaller picture to the left,
          // or a word across the middle.
          JOV_VektObject* made = member == 'l'   ? Circle(at, at, 100)
                                 : member == 'p' ? Circle(at - 50, at, 30)
                                                 : Box({at - 10, at - 40, at + 80, at + 20});
          made->SetCutDrawType(member == 'l' ? CutDrawType::kPrintCutCut
                                             : CutDrawType::kPrintCutPrint);
          // One sticker is clicked on its line, and the next on its picture.
          if (member == "lp"[copy % 2] && copy < 2)
            settings.selectedIds.push_back(made->GetObjectId());
        }
      std::vector<JOV_Point<double>> places;
      for (const JOV_VektObject* object : All()) places.push_back(object->GetPosition());
      ASSERT_TRUE(Nest(settings));
      const auto getWay = [&](size_t i) { return At(i).GetPosition() - places[i]; };
      for (size_t i = 0; i < places.size(); ++i) {
        EXPECT_TRUE(IsNear(getWay(i), getWay(i / 3 * 3), 1e-6)) << order << i;
        // Three members to a sticker, so indices from 6 on belong to the two that weren't picked
        // and must stay put.
        EXPECT_EQ(getWay(i) == JOV_Point<double>(), isClicked && i >= 6) << order << i;
      }
    }
}

TEST_F(NestTest, WhatIsPrintedDrawnOrFoldedOnACardStaysThere) {
  using enum CutDrawType;
  // Back to front, and pasted as often as there is room.
  const JOV_Rect<double> card{200, 200, 500, 400};
  const std::vector<std::pair<JOV_Rect<double>, CutDrawType>> things{
      {card, kPrintCutPrint},
      {{220, 220, 400, 260}, kDraw},
      {{210, 300, 490, 300}, kScore},
      {{220, 320, 300, 380}, kPrintCutPrint}};
  for (const auto& [step, hasBorder] : {std::pair(320.0, false), {24, false}, {24, true}}) {
    SCOPED_TRACE(testing::Message() << step << hasBorder);
    layer.DeleteAllChildren();
    std::vector<const JOV_VektObject*> cards;
    for (const double x : {0.0, step}) {
      cards.push_back(Box(card.Moved(x, x / 2)));
      for (const auto& [box, type] : things) Box(box.Moved(x, x / 2))->SetCutDrawType(type);
    }
    // The locked border runs close to the edge of the sheet and surrounds everything. It must
    // neither hold the cards in place nor take up the room inside it.
    if (hasBorder) Box({2, 2, 1150, 1150})->SetLocked(true);
    std::vector<JOV_Point<double>> places;
    for (const JOV_VektObject* object : All()) places.push_back(object->GetPosition());
    ASSERT_TRUE(Nest({.fSheetWidth = 12, .fSheetHeight = 12, .nRotations = 1}));
    // Five objects to a card, so i / 5 * 5 is the card on which the object lies.
    for (size_t i = 0; i < 10; ++i) {
      const JOV_Point<double> way = At(i).GetPosition() - places[i];
      EXPECT_TRUE(IsNear(way, At(i / 5 * 5).GetPosition() - places[i / 5 * 5], 1e-6)) << i;
      EXPECT_FALSE(IsNear(way, {}, 0.1)) << i;
    }
    // With a step of 24 the cards overlap at first, so they have to be separated together with all
    // that lies on each.
    EXPECT_FALSE(cards[0]->GetBounds().Touches(cards[1]->GetBounds()));
  }
}

// The card stays either because it is locked or because it isn't selected. The photo lies wholly
// on it, but since the card can't go along, the photo has to move off. The ids are given in both
// rounds and only matter where bSelectedOnly is set.
TEST_F(NestTest, APhotoThatWasImportedOntoWhatStaysFindsRoomBesideIt) {
  for (const bool isLocked : {false, true}) {
    layer.DeleteAllChildren();
    const JOV_VektObject* card = Box({20, 20, 300, 200});
    At(0).SetLocked(isLocked);
    const JOV_VektObject* photo = Box<Picture>({20, 20, 120, 90});
    const auto place = card->GetPosition();
    ASSERT_TRUE(Nest({.fSheetWidth = 6,
                      .fSheetHeight = 6,
                      .bSelectedOnly = !isLocked,
                      .selectedIds = {photo->GetObjectId()}}));
    EXPECT_EQ(card->GetPosition(), place);
    EXPECT_FALSE(card->GetBounds().Touches(photo->GetBounds()));
  }
}

// The name is drawn first and so lies below the shape. A filled shape would cover it, so the two
// are laid apart; one without a fill shows the name, and they stay together.
TEST_F(NestTest, LetteringBelowAFilledShapeComesOutFromUnderIt) {
  for (const bool isFilled : {false, true}) {
    layer.DeleteAllChildren();
    const JOV_VektObject* name = Box({60, 60, 160, 90});
    At(0).SetCutDrawType(CutDrawType::kDraw);
    JOV_VektObject* shape = Box({20, 20, 220, 220});
    if (!isFilled) shape->SetFillType(FillType::kNone);
    ASSERT_TRUE(Nest({.fSheetWidth = 6, .fSheetHeight = 6, .nRotations = 1}));
    EXPECT_NE(shape->GetBounds().Touches(name->GetBounds()), isFilled);
  }
}

// The card has no fill, so its inside counts as room, but the name drawn on it doesn't. The heart
// starts on the name and has to leave it.
TEST_F(NestTest, LetteringOnACardThatIsNotSelectedIsKeptClear) {
  Box({10, 10, 374, 180})->SetFillType(FillType::kNone);
  const JOV_VektObject* name = Box({20, 20, 250, 170});
  At(1).SetCutDrawType(CutDrawType::kDraw);
  const JOV_VektObject* heart = Box({100, 60, 150, 110});
  ASSERT_TRUE(Nest({.fSheetWidth = 9,
                    .fSheetHeight = 2,
                    .bSelectedOnly = true,
                    .selectedIds = {heart->GetObjectId()}}));
  EXPECT_FALSE(heart->GetBounds().Touches(name->GetBounds()));
}

TEST_F(NestTest, WhatIsLockedHiddenUnchosenOrTooLargeStays) {
  Circle(900, 900, 9)->SetLocked(true);
  Circle(900, 900, 9)->SetVisible(false);
  Circle(900, 900, 9);
  Circle(900, 900, 500);
  Box<Picture>({20, 880, 60, 920});
  JOV_VektNestSettings settings{.fSheetWidth = 4, .fSheetHeight = 4, .bSelectedOnly = true};
  // Four are picked, and only the picture at index 4 may move. The locked and the hidden circle
  // yield neither a move nor a guide, while the large one, 1000 units across on a sheet of 384, is
  // reported as without room.
  for (const size_t i : {0, 1, 3, 4}) settings.selectedIds.push_back(At(i).GetObjectId());
  const OperationResult result = JOV_VektObjectUtilsNest::Run(All(), settings);
  ASSERT_EQ(result.change.moves.size(), 1);
  EXPECT_EQ(result.change.moves[0].sourceId, At(4).GetObjectId());
  EXPECT_EQ(result.change.guides.size(), 1);
}

TEST_F(NestTest, WhatStaysIsKeptClear) {
  Circle(60, 60, 50)->SetLocked(true);
  Box({200, 10, 290, 100});
  // The locked picture covers nearly the whole sheet. If it were kept clear like something that is
  // cut, no part would find room; the same goes for the hidden circle.
  Box<Picture>({0, 0, 380, 380})->SetLocked(true);
  Circle(0, 0, 200)->SetVisible(false);
  JOV_VektNestSettings settings{.fSheetWidth = 4, .fSheetHeight = 4, .bSelectedOnly = true};
  for (const double x : {400, 500}) {
    settings.selectedIds.push_back(Box({x, 300, x + 90, 390})->GetObjectId());
  }
  ASSERT_TRUE(Nest(settings));
  // Both would count as overlapping in the check that follows, so they are taken off the layer
  // first. The indices are resolved before anything is removed.
  const auto printed = JOV_VektObject::RemoveFromParents({&At(2), &At(3)});
  ExpectSpaced(settings);
}

TEST_F(NestTest, PartsFindRoomInAFrameThatStays) {
  for (const bool isFilled : {false, true}) {
    layer.DeleteAllChildren();
    JOV_VektObject* frame = Box({10, 10, 374, 374});
    frame->SetFillType(isFilled ? FillType::kColor : FillType::kNone);
    // A filled frame has its room only in this hole, from 100 to 280. Without a fill, all that
    // lies inside the line is free.
    if (isFilled) frame->GetOwnPaths().AddRect({100, 100, 280, 280});
    JOV_VektNestSettings settings{.fSheetWidth = 4, .fSheetHeight = 4, .bSelectedOnly = true};
    for (const double x : {130, 200})
      settings.selectedIds.push_back(Box({x, 180, x + 40, 220})->GetObjectId());
    ASSERT_TRUE(Nest(settings));
    const JOV_Rect<double> room =
        isFilled ? JOV_Rect<double>(100, 100, 280, 280) : JOV_Rect<double>(10, 10, 374, 374);
    for (const size_t part : {1, 2})
      EXPECT_TRUE(Grown(room, -9.6).Contains(At(part).GetBounds())) << isFilled;
  }
}

// The outline is L-shaped and the parts start in its open corner: within its bounds but not inside
// it. They must not be taken for parts in a frame, which might be put across its lines.
TEST_F(NestTest, PartsInTheBayOfAnOutlineThatStaysAreNotLaidOntoIt) {
  Line({{10, 10}, {110, 10}, {110, 274}, {374, 274}, {374, 374}, {10, 374}}, true)
      ->SetFillType(FillType::kNone);
  JOV_VektNestSettings settings{.fSheetWidth = 4, .fSheetHeight = 4, .bSelectedOnly = true};
  for (const double x : {150, 220})
    settings.selectedIds.push_back(Box({x, 50, x + 40, 90})->GetObjectId());
  ASSERT_TRUE(Nest(settings));
  ExpectSpaced(settings);
}

TEST_F(NestTest, PartsStayOnTheBackgroundThatTheyAllLieOn) {
  for (const bool isBackground : {true, false}) {
    layer.DeleteAllChildren();
    // Both parts lie on the box in either round. At 290 units wide it nearly fills the sheet and
    // is a background to stay on; at 110 it is an obstacle to be kept clear.
    const JOV_Rect<double> box{90, 90, isBackground ? 380.0 : 200.0, 380};
    Box(box)->SetFillType(FillType::kColor);
    JOV_VektNestSettings settings{.fSheetWidth = 4, .fSheetHeight = 4, .bSelectedOnly = true};
    for (const double y : {200, 260})
      settings.selectedIds.push_back(Box({120, y, 160, y + 40})->GetObjectId());
    ASSERT_TRUE(Nest(settings));
    for (const size_t part : {1, 2}) {
      EXPECT_EQ(Grown(box, -9.6).Contains(At(part).GetBounds()), isBackground);
      EXPECT_EQ(box.Touches(At(part).GetBounds()), isBackground);
    }
  }
}

TEST_F(NestTest, WhatFindsNoRoomIsLaidBesideTheSheet) {
  Box({100, 50, 200, 500});
  for (int i = 0; i < 14; ++i) Box({300, 300, 390, 390});
  OperationResult result =
      JOV_VektObjectUtilsNest::Run(All(), {.fSheetWidth = 4, .fSheetHeight = 4});
  // The tall box measures 450 units and the sheet 384, so it can't fit. Squares of 90 with their
  // spacing go three to a side, since 4 * 99.6 is more than 384. That leaves five of the fourteen,
  // six parts in all.
  EXPECT_EQ(result.change.guides.size(), 6);
  ASSERT_TRUE(Do(std::move(result)));
  size_t onSheet = 0;
  for (const JOV_VektObject* part : All()) {
    // Adds 1 for each part that touches the sheet; the others must lie wholly beside it, and no
    // two parts may touch anywhere.
    onSheet += part->GetBounds().Touches({0, 0, 384, 384});
    for (const JOV_VektObject* other : All())
      EXPECT_TRUE(part == other || !part->GetBounds().Touches(other->GetBounds()));
  }
  EXPECT_EQ(onSheet, 9);
}

// The run is stopped at the first, the tenth and the forty-first question, so at different stages.
// What it had found by then must not come out as a partial layout.
TEST_F(NestTest, ACancelledRunChangesNothing) {
  AddText("Nested");
  for (const int patience : {0, 9, 40}) {
    int asked = 0;
    const OperationResult result =
        JOV_VektObjectUtilsNest::Run(All(), {.fSheetWidth = 9, .fSheetHeight = 9, .bUngroup = true},
                                     Cancel([&] { return ++asked > patience; }));
    EXPECT_TRUE(result.change.IsEmpty());
    // Once told to stop, it may ask fewer than 20 more times, so it can't carry on through the
    // rest of its work.
    EXPECT_LT(asked, patience + 20);
  }
}

}  // namespace

/*
 * Checks how a page is divided into tiles, how the division follows changes to the design, and how
 * tiles are cut or become pages. The tests without a fixture work on the tiling data alone, in
 * units of 96 to the inch; the others place objects in inches and go through the Tiling and Cut
 * windows. Most tests of changes take the same path: fit the tiles, draw lines, clear bActive on
 * the tiles that count as cut, change the design and fit again. The same tiling has to go through
 * both fits, because the second one judges the new shapes by what the tiling went through before.
 */
#include <random>

#include <gmock/gmock.h>

#include "cutting/job/cut_sequence.h"
#include "cutting/ui/tiling/tiling_dialog.h"
#include "cutting_ui/cut_test.h"
#include "document/objects/clip_groups.h"
#include "document/pages/page_tiles.h"
#include "document/text/text_object.h"
#include "document/tile_editing.h"
#include "editing/operations/stencil_bridge.h"
#include "effects/kinds.h"
#include "workspace/apply.h"

namespace {

using Box = JOV_Rect<int64_t>;
using Type = JOV_VektTilingData::Type;

// Starts from one tile over the whole area and then divides it evenly, so MakeGrid(3, 2) covers
// 288 x 192 with six squares of 96. The tiles are numbered row by row.
JOV_VektTilingData MakeGrid(int64_t columns, int64_t rows) {
  JOV_VektTilingData tiling;
  tiling.ReplaceWithSingleTile({0, 0, 96 * columns, 96 * rows});
  tiling.SetColumns({.nEven = columns});
  tiling.SetRows({.nEven = rows});
  return tiling;
}

TEST(TileEditing, SeamsAreFoundAndMovedWithinTheirTiles) {
  JOV_VektTilingData tiling = MakeGrid(3, 3);
  // The line between the first two rows lies at 96. A point 5 below it misses the seam, and one 4
  // below it hits.
  EXPECT_FALSE(FindSeamAt(tiling, {140, 101}, true));
  // With true the seam runs across the whole grid, so all three tiles of the second row lie after
  // it. With false it is only the piece at the point, which has tile 1 above it.
  EXPECT_EQ(FindSeamAt(tiling, {140, 100}, true)->vAfter, (std::vector<size_t>{3, 4, 5}));
  EXPECT_EQ(FindSeamAt(tiling, {140, 100}, false)->vBefore, std::vector<size_t>{1});

  tiling = MakeGrid(2, 1);
  // This seam is the outer left edge. Moving it to 48 leaves 144 of the width, which is still
  // divided evenly into 72 and 72, so the first tile ends at 120 and the columns stay even.
  EXPECT_TRUE(MoveSeam(tiling, *FindSeamAt(tiling, {0, 40}, true), {48, 40}));
  EXPECT_EQ(tiling.GetTiles()[0].rect, Box(48, 0, 120, 96));
  EXPECT_EQ(tiling.GetColumns().type, Type::kEven);
  const JOV_VektTilingSeam middle = *FindSeamAt(tiling, {120, 40}, true);
  // A seam can't be moved past the tiles next to it: 240 lies beyond the right edge at 192. Moving
  // it to 144 is possible and makes the division a custom one, for the rows as well.
  EXPECT_FALSE(MoveSeam(tiling, middle, {240, 40}));
  EXPECT_TRUE(MoveSeam(tiling, middle, {144, 40}));
  EXPECT_EQ(tiling.GetTiles()[1].rect, Box(144, 0, 192, 96));
  EXPECT_EQ(tiling.GetRows().type, Type::kCustom);
  // There is a seam at 144 already, and splitting there would give a tile without width.
  EXPECT_FALSE(SplitTiles(tiling, {144, 40}, false, true));
  // The area of a deleted tile goes to its neighbour, so the remaining tile takes over everything
  // from 48 to 192.
  EXPECT_TRUE(DeleteTile(tiling, {150, 40}));
  EXPECT_EQ(tiling.GetTiles().at(0).rect, Box(48, 0, 192, 96));
}

// Makes 2000 random edits and checks the tiles after each. No tile may be empty, no two may
// overlap, and the areas have to add up to that of the bounds; together this means there is no gap
// either. The fixed seed repeats the same edits in every run.
TEST(TileEditing, TilesAlwaysCoverTheirAreaOnce) {
  std::mt19937 random(1);
  JOV_VektTilingData tiling = MakeGrid(3, 2);
  for (int i = 0; i < 2000; ++i) {
    const auto point = [&] { return JOV_Point<int64_t>(random() % 300, random() % 200); };
    const bool bWhole = random() % 4 == 0;
    // A seam that is hit gets moved. Otherwise tiles are deleted once there are more than 12 and
    // split below that, so their number stays small enough to compare each with all others.
    if (const auto seam = FindSeamAt(tiling, point(), bWhole))
      MoveSeam(tiling, *seam, point());
    else if (tiling.GetTiles().size() > 12)
      DeleteTile(tiling, point());
    else
      SplitTiles(tiling, point(), random() % 2, bWhole);
    int64_t area = 0;
    for (const auto& tile : tiling.GetTiles()) {
      ASSERT_FALSE(tile.rect.IsEmpty());
      area += tile.rect.Width() * tile.rect.Height();
      for (const auto& other : tiling.GetTiles())
        ASSERT_TRUE(&other == &tile || Intersect(tile.rect, other.rect).IsEmpty());
    }
    ASSERT_EQ(area, tiling.GetTilesBounds().Width() * tiling.GetTilesBounds().Height());
  }
}

using Shapes = std::vector<JOV_VektTilingData::Outline>;

// Works on a copy and changes the boxes only. Each shape keeps its number, so a fit can tell that
// it is the same object in another place or size.
template <class Change>
Shapes Changed(Shapes shapes, Change&& change) {
  for (auto& shape : shapes) shape.box = change(shape.box);
  return shapes;
}

// Fits the tiles to the shapes on a 12 x 12 mat and checks that they cover all of them. Hidden
// shapes are passed on but don't add to the area that has to be covered.
void Fit(JOV_VektTilingData& tiling, const Shapes& shapes, const Shapes& hidden = {}) {
  JOV_Rect<double> all;
  for (const auto& shape : shapes) all = Unite(all, shape.box);
  tiling.FitToPage(all, 12, 12, shapes, hidden);
  EXPECT_TRUE(JOV_Rect<double>(tiling.GetTilesBounds()).Contains(all));
}

// Counts the tiles that hold some part of the shape. A result of 1 means that no line goes through
// it.
int64_t CountTiles(const JOV_VektTilingData& tiling, const JOV_Rect<double>& shape) {
  return std::ranges::count_if(tiling.GetTiles(), [&shape](const auto& tile) {
    return GetRoomInTile(tile.rect, shape).has_value();
  });
}

/// Three signs with a line in each gap.
const Shapes kSigns{
    {{100, 100, 400, 300}, 1}, {{420, 120, 700, 290}, 2}, {{740, 100, 1040, 300}, 3}};

// The lines at 410 and 720 lie in the gaps between the signs, 400 to 420 and 700 to 740, so each
// sign has a tile to itself.
JOV_VektTilingData DivideSigns() {
  JOV_VektTilingData tiling;
  Fit(tiling, kSigns);
  EXPECT_TRUE(SplitTiles(tiling, {410, 200}, false, true));
  EXPECT_TRUE(SplitTiles(tiling, {720, 200}, false, true));
  return tiling;
}

// The lines are scaled with the signs: at 0.8 the one at 410 goes to 328. A tile that was cut is
// ticked again because its contents now have another size, and going back to the old size brings
// the line back to within 1 of where it was.
TEST(TileEditing, LinesDrawnByHandGoWithADesignThatIsScaled) {
  for (const auto& [x, y] : {std::pair(0.8, 1.0), {1.076, 1.076}, {3.0, 3.0}, {1.3, 0.7}}) {
    const double across = x, down = y;
    JOV_VektTilingData tiling = DivideSigns();
    tiling.GetTile(0)->bActive = false;
    Fit(tiling, Changed(kSigns, [=](const JOV_Rect<double>& sign) {
          return JOV_Rect<double>(sign.left * across, sign.top * down, sign.right * across,
                                  sign.bottom * down);
        }));
    ASSERT_EQ(tiling.GetTiles().size(), 3) << x << " " << y;
    EXPECT_EQ(tiling.GetTiles()[1].rect.left, std::llround(410 * x));
    EXPECT_TRUE(tiling.GetTiles()[0].bActive) << "it was cut for the old size";
    Fit(tiling, kSigns);
    EXPECT_NEAR(tiling.GetTiles()[1].rect.left, 410, 1) << "it was undone";
  }
}

// Each case changes the design, and afterwards every shape that can fit a tile has to lie in just
// one. The cases run with all tiles ticked and with the first one cut, since a tile that was cut
// can't simply take in something new.
TEST(TileEditing, LinesDrawnByHandCutThroughNothingNew) {
  const Shapes& row = kSigns;
  const auto with = [&row](const std::vector<JOV_Rect<double>>& more) {
    Shapes all = row;
    // The numbers go on after those of the row, so the first added box gets 4 and isn't mistaken
    // for one of the signs.
    for (const auto& box : more) all.push_back({box, std::ssize(all) + 1});
    return all;
  };
  const auto move = [](const Shapes& shapes, double x, double y) {
    return Changed(shapes, [=](const auto& sign) { return sign.Moved(x, y); });
  };
  std::vector<JOV_Rect<double>> copies;
  // The three signs take up 940 x 200, so steps of 960 and 204 put copies beside, below and
  // diagonally without touching them, twelve shapes in all.
  for (const auto& sign : row)
    for (const auto& [x, y] : {std::pair(960, 0), {0, 204}, {960, 204}})
      copies.push_back(sign.box.Moved(x, y));
  Shapes smaller =
      Changed(row, [](const auto& sign) { return (sign.Moved(-100, -100) * 0.7).Moved(100, 100); });
  smaller.push_back({{560, 250, 700, 290}, 4});
  const struct {
    const char* what;
    Shapes shapes;
    size_t tiles, begun;  // when all are ticked, and when the first one was cut already
  } kCases[] = {
      {"the same", row, 3, 3},
      {"moved", move(row, 70, 9), 3, 3},
      {"one less", {row[1], row[2]}, 3, 3},
      {"one more below", with({{100, 320, 400, 520}}), 3, 4},
      {"a short one beside", with({{1060, 100, 1160, 300}}), 3, 3},
      {"a long one beside", with({{1060, 100, 2060, 300}}), 4, 4},
      {"one below, across a line", with({{300, 320, 600, 520}}), 3, 4},
      {"one beside that is higher", with({{1060, 60, 1960, 500}}), 4, 4},
      {"one moved across a line", {row[0], move({row[1]}, -15, 0)[0], row[2]}, 3, 3},
      {"a frame", with({{80, 80, 1260, 320}}), 3, 3},
      {"twice as many both ways", with(copies), 4, 4},
      {"made smaller, and got another", smaller, 3, 3},
  };
  for (const auto& [what, shapes, tiles, begun] : kCases)
    for (const bool bBegun : {false, true}) {
      SCOPED_TRACE(std::string(what) + (bBegun ? ", begun" : ""));
      JOV_VektTilingData tiling = DivideSigns();
      // This is what makes the two expected counts differ. The box below the first sign, for
      // instance, can share its tile while that is still to be cut, but needs a fourth tile once
      // it is finished.
      tiling.GetTile(0)->bActive = !bBegun;
      Fit(tiling, shapes);
      EXPECT_EQ(tiling.GetTiles().size(), bBegun ? begun : tiles);
      // 1152 is 12 inches at 96, the most that a tile can take. The frame is 1180 wide and
      // therefore exempt, while the long box beside the signs, 1000 wide, mustn't be divided.
      for (const auto& shape : shapes)
        EXPECT_TRUE(shape.box.Width() > 1152 || CountTiles(tiling, shape.box) == 1);
    }
}

TEST(TileEditing, WhatTakesThePlaceOfSomethingThatWasCutIsCutToo) {
  const auto grow = [](const JOV_Rect<double>& sign) { return sign * 1.06; };
  // The first sign is replaced by a smaller one with a new number, then by one of the same size
  // with a new number while another sign goes, and last the signs that remain grow by 6 %. None of
  // these was cut in the first tile, so it has to be ticked again.
  for (const Shapes& shapes : {Shapes{{{110, 110, 390, 280}, 4}, kSigns[1], kSigns[2]},
                               {{kSigns[0].box, 4}, kSigns[1]},
                               Changed({kSigns[0], kSigns[1]}, grow)}) {
    JOV_VektTilingData tiling = DivideSigns();
    tiling.GetTile(0)->bActive = false;
    Fit(tiling, shapes);
    EXPECT_TRUE(tiling.GetTile(0)->bActive);
  }
  // A sign on the page of a long banner isn't that banner made smaller.
  JOV_VektTilingData tiling;
  // The lines are at one and two thirds of the banner. Had they been scaled to the new sign, which
  // goes from 200 to 900, they would run through it at about 433 and 667.
  Fit(tiling, {{{100, 100, 3100, 900}, 1}});
  ASSERT_TRUE(SplitTiles(tiling, {1100, 200}, false, true));
  ASSERT_TRUE(SplitTiles(tiling, {2100, 200}, false, true));
  Fit(tiling, {{{200, 200, 900, 600}, 2}});
  EXPECT_EQ(CountTiles(tiling, {200, 200, 900, 600}), 1);
}

// Lines that were drawn through shapes on purpose have to stay there, even while some of the
// shapes are hidden. Only a shape that comes in later may push a line aside.
TEST(TileEditing, LinesDrawnThroughShapesStayAndGoAroundANewOne) {
  using Shape = JOV_VektTilingData::Outline;
  const Shape banner{{27, 94, 3422, 541}, 1}, letter{{900, 112, 1100, 462}, 2};
  const Shape badge{{1465, 112, 1814, 462}, 3}, dot{{300, 300, 320, 320}, 4};
  JOV_VektTilingData tiling;
  Fit(tiling, {banner, letter});
  for (const int64_t x : {980, 1731, 2618}) ASSERT_TRUE(SplitTiles(tiling, {x, 300}, false, true));
  tiling.GetTile(0)->bActive = false;
  // A copy of the whole state, so the comparisons below cover the ticks as well as the lines.
  const JOV_VektTilingData drawn = tiling;
  // A layer that is hidden to cut colour by colour is shown again.
  Fit(tiling, {banner}, {letter});
  EXPECT_EQ(tiling, drawn);
  Fit(tiling, {letter}, {banner});
  EXPECT_EQ(tiling, drawn);
  // One that was never seen is cut once it is.
  Fit(tiling, {banner, letter}, {dot});
  EXPECT_EQ(tiling, drawn);
  // The dot was listed as hidden in the fit before, but it was never cut. It lies at 300, in the
  // first tile, which therefore has to be cut again.
  Fit(tiling, {banner, letter, dot});
  EXPECT_TRUE(tiling.GetTile(0)->bActive);

  tiling = drawn;
  // The badge goes from 1465 to 1814 and would be divided by the line at 1731. That line has to
  // give way without adding a tile or touching the first one, which is finished.
  Fit(tiling, {banner, letter, badge});
  EXPECT_EQ(tiling.GetTiles().size(), 4);
  EXPECT_EQ(tiling.GetTiles()[0], drawn.GetTiles()[0]);
  EXPECT_EQ(CountTiles(tiling, badge.box), 1);
}

TEST(TileEditing, LinesDrawnByHandStayWhenLettersAreSpacedOutOrOneOfTwoWordsIsResized) {
  // Lays out two rows: nine letters that are 200 wide, times the scale, and below them six that
  // are 300 wide and follow the step only. A scale other than 1 therefore resizes one word of the
  // two.
  const auto lay = [](double step, double scale) {
    Shapes letters;
    for (int i = 0; i < 9; ++i)
      letters.push_back({JOV_Rect<double>(i * step, 0, i * step + 200, 300) * scale, i + 1});
    for (int i = 0; i < 6; ++i)
      letters.push_back({{i * (step + 100), 500, i * (step + 100) + 300, 800}, i + 10});
    return letters;
  };
  for (const auto& [step, scale] : {std::pair(250, 1.), {240, 1.3}}) {
    JOV_VektTilingData tiling;
    Fit(tiling, lay(240, 1));
    // 1010 lies in a gap of the lower row, 980 to 1020, but runs through the fifth letter above
    // it, 960 to 1160. The second line goes through the lower row at half its height.
    ASSERT_TRUE(SplitTiles(tiling, {1010, 100}, false, true));
    ASSERT_TRUE(SplitTiles(tiling, {100, 650}, true, true));
    Fit(tiling, lay(step, scale));
    ASSERT_GE(tiling.GetTiles().size(), 4);
    EXPECT_NEAR(tiling.GetTiles()[0].rect.right, 1010, 40);
  }
}

TEST(TileEditing, LinesGoWithADesignThatIsTurnedFlippedOrMoved) {
  // A quarter turn takes a point (x, y) to (500 - y, x), so the first sign, 100 to 400 by 100 to
  // 300, comes to lie at 200 to 400 by 100 to 400.
  const auto turn = [](const JOV_Rect<double>& sign) {
    return JOV_Rect<double>(500 - sign.bottom, sign.left, 500 - sign.top, sign.right);
  };
  const auto flip = [](const JOV_Rect<double>& sign) {
    return JOV_Rect<double>(1200 - sign.right, sign.top, 1200 - sign.left, sign.bottom);
  };
  const auto move = [](const JOV_Rect<double>& sign) { return sign.Moved(-777.7, 333.3); };
  // Applies the change with the first tile cut and expects each tile to hold the same sign as
  // before, wherever it went. Being turned or moved leaves the cut piece usable, but a mirrored
  // sign is another shape, so that tile is ticked again.
  const auto check = [](const auto& change, bool bStaysCut) {
    JOV_VektTilingData tiling = DivideSigns();
    tiling.GetTile(0)->bActive = false;
    const Shapes changed = Changed(kSigns, change);
    Fit(tiling, changed);
    ASSERT_EQ(tiling.GetTiles().size(), 3);
    for (size_t i = 0; i < 3; ++i) {
      EXPECT_TRUE(JOV_Rect<double>(tiling.GetTiles()[i].rect).Contains(changed[i].box));
      EXPECT_EQ(tiling.GetTiles()[i].bActive, i > 0 || !bStaysCut);
    }
  };
  check(turn, true);
  check(move, true);
  check(flip, false);
}

TEST(TileEditing, ACorrectedLetterIsCutAndWhatIsCutIsntCutAgain) {
  using Division = JOV_VektTilingData::Division;
  // Each letter is an object of its own, which tells its number.
  using Letters = std::vector<std::pair<int64_t, double>>;
  // Lays the letters side by side with gaps of 40. A letter that gets wider thus moves all those
  // after it, though they are the same objects as before.
  const auto lay = [](const Letters& letters) {
    Shapes shapes;
    double x = 0;
    for (const auto& [id, width] : letters)
      shapes.push_back({{x, 0, x + width, 300}, id}), x += width + 40;
    return shapes;
  };
  const Letters letters{{1, 210}, {2, 260}, {3, 230}, {4, 280},
                        {5, 250}, {6, 220}, {7, 270}, {8, 240}};
  // The eight letters are divided evenly, by a fixed size and by hand. The corrected letter is
  // either the second, in a tile that was cut, or the seventh, in one that wasn't.
  for (const Division& columns : {Division{.nEven = 4}, {Type::kFixed, 1, 6}, {Type::kCustom}})
    for (const size_t corrected : {1, 6}) {
      SCOPED_TRACE(int(columns.type) * 10 + corrected);
      JOV_VektTilingData tiling;
      Fit(tiling, lay(letters));
      tiling.SetColumns(columns);
      if (columns.type == Type::kCustom)
        for (const int64_t x : {530, 1120, 1670}) SplitTiles(tiling, {x, 100}, false, true);
      for (const int64_t i : {0, 1}) tiling.GetTile(i)->bActive = false;
      Letters others = letters;
      // The corrected letter is a new object, 30 wider, so the letters after it move by 30. That
      // shift alone mustn't bring back a tile that was cut.
      others[corrected] = {9, others[corrected].second + 30};
      Shapes now = lay(others);
      now.push_back({{300, 360, 600, 500}, 10});  // a logo below
      Fit(tiling, now);
      EXPECT_EQ(tiling.GetTiles()[0].bActive, corrected == 1);
      EXPECT_FALSE(tiling.GetTiles()[1].bActive);
      // The logo has never been cut, so a tile that holds any of it has to be ticked.
      for (const auto& tile : tiling.GetTiles())
        EXPECT_TRUE(tile.bActive || !GetRoomInTile(tile.rect, now.back().box));

      // In another size, all of it has to be cut.
      Fit(tiling, Changed(now, [](const auto& letter) { return letter * 0.8; }));
      EXPECT_TRUE(std::ranges::all_of(tiling.GetTiles(), &JOV_VektTilingData::Tile::bActive));
    }

  // One like the first letter comes in among those that are cut.
  JOV_VektTilingData tiling;
  Fit(tiling, lay(letters));
  for (const int64_t x : {530, 1120, 1670}) SplitTiles(tiling, {x, 100}, false, true);
  for (const int64_t i : {0, 1}) tiling.GetTile(i)->bActive = false;
  Letters more = letters;
  // The new letter has the width of the first one, which was cut, and stands between the third and
  // fourth. The similarity mustn't make it count as cut.
  more.insert(more.begin() + 3, {9, letters[0].second});
  const Shapes now = lay(more);
  Fit(tiling, now);
  // Two kinds of tile have to be ticked: those that hold the new letter and those beyond the
  // fourth one, which were never cut. The others hold finished letters that have only moved.
  for (const auto& tile : tiling.GetTiles())
    EXPECT_EQ(tile.bActive,
              GetRoomInTile(tile.rect, now[3].box) || tile.rect.left > now[4].box.right);

  // The second of two alike, cut through by a line, comes close to where the first one was.
  tiling = {};
  Letters twins{{1, 200}, {2, 250}, {3, 210}, {4, 230}, {5, 190}, {6, 300}, {7, 300}, {8, 240}};
  Fit(tiling, lay(twins));
  ASSERT_TRUE(SplitTiles(tiling, {1700, 100}, false, true));
  tiling.GetTile(0)->bActive = false;
  // The fifth letter takes 190 and a gap of 40 with it, so the seventh moves from 1620 to 1390,
  // near the 1280 where its twin was. The line at 1700 had gone through it and only one part was
  // cut, so the first tile has to be ticked.
  twins.erase(twins.begin() + 4);
  Fit(tiling, lay(twins));
  EXPECT_TRUE(tiling.GetTiles()[0].bActive);
}

TEST(TileEditing, WhatIsConvertedIsntCutAgainWhenTheRestIsDeleted) {
  Shapes letters, converted;
  for (int i = 0; i < 8; ++i) letters.push_back({{i * 240., 0, i * 240 + 200., 300}, i + 1});
  JOV_VektTilingData tiling;
  Fit(tiling, letters);
  ASSERT_TRUE(SplitTiles(tiling, {940, 100}, false, true));
  tiling.GetTile(0)->bActive = false;
  // The four letters that were cut come back under one new number and with the same boxes, while
  // the other four are gone. They have to be recognised by where they lie, as none of the old
  // numbers is left.
  for (int i = 0; i < 4; ++i) converted.push_back({letters[i].box, 9});
  Fit(tiling, converted);
  EXPECT_FALSE(tiling.GetTile(0)->bActive);
}

// The point lies in the middle tile, whose sign hasn't been cut. It goes to the first tile, which
// was finished and must now be ticked for it.
TEST(TileEditing, LettersOfATileThatIsRemovedAreCutWithItsNeighbour) {
  JOV_VektTilingData tiling = DivideSigns();
  tiling.GetTile(0)->bActive = false;
  ASSERT_TRUE(DeleteTile(tiling, {500, 200}));
  EXPECT_EQ(CountTiles(tiling, kSigns[1].box), 1);
  EXPECT_TRUE(tiling.GetTiles()[0].bActive);
}

// A fit without shapes mustn't take away the line at 500. The two shapes that follow lie on either
// side of it, up to 480 and from 520, so nothing has to change for them.
TEST(TileEditing, LinesOnAnEmptyPageStayForWhatComes) {
  JOV_VektTilingData tiling;
  Fit(tiling, {});
  ASSERT_TRUE(SplitTiles(tiling, {500, 200}, false, true));
  const JOV_VektTilingData drawn = tiling;
  Fit(tiling, {});
  EXPECT_EQ(tiling, drawn);
  Fit(tiling, {{{100, 100, 480, 300}, 1}, {{520, 100, 900, 300}, 2}});
  EXPECT_EQ(tiling, drawn);
}

TEST(TileEditing, AnOuterEdgeThatWasMovedInwardsStaysThereAsLongAsTheDesignIsTheSame) {
  const JOV_Rect<double> design(96.3, 96, 960, 192);
  // The edge is moved in with columns that are still even and with ones that were split by hand,
  // because a larger design is treated differently in the two cases.
  for (const bool bByHand : {false, true}) {
    JOV_VektTilingData tiling;
    tiling.FitToPage(design, 12, 12);
    tiling.SetColumns({.nEven = 2});
    if (bByHand) {
      EXPECT_TRUE(SplitTiles(tiling, {300, 100}, false, true));
    }
    EXPECT_TRUE(MoveSeam(tiling, *FindSeamAt(tiling, {86, 100}, true), {200, 100}));
    const JOV_VektTilingData arranged = tiling;
    tiling.FitToPage(design, 12, 12);
    EXPECT_EQ(tiling, arranged);
    // The left edge has a fraction, 96.3, and the design moves in five steps of 10. If each fit
    // rounded the result of the one before, the error would add up and the bounds would miss the
    // 50.
    for (int time = 1; time <= 5; ++time) tiling.FitToPage(design.Moved(10 * time, 0), 12, 12);
    EXPECT_EQ(tiling.GetTiles().size(), arranged.GetTiles().size());
    EXPECT_EQ(tiling.GetTilesBounds(), arranged.GetTilesBounds().Moved(50, 0));
    const JOV_Rect<double> now = design.Moved(50, 0), added(1030, 96, 1200, 192);
    tiling.FitToPage(Unite(now, added), 12, 12, {{now}, {added, 1}});
    // The tiles go 9 beyond the design, so 1200 becomes 1209. Divided by hand, the left edge stays
    // where the user put it, 200 + 50; otherwise it returns to the design, 146.3 - 9, rounded to
    // 137.
    EXPECT_EQ(tiling.GetTilesBounds(), Box(bByHand ? 250 : 137, 87, 1209, 201));
  }
}

// 600 mm at 300 to a tile have to make two tiles, although the area with its margins is larger
// than 600 mm. The start is varied because edges are rounded to whole units.
TEST(Tiling, AFixedSizeDividesWhatIsDrawnAndNotTheMarginAroundIt) {
  constexpr double kMm = 96 / 25.4;
  for (const double start : {0., 10.3, 77.77}) {
    JOV_VektTilingData tiling;
    const auto fit = [&](double mm) {
      tiling.FitToPage({start, 0, start + mm * kMm, 100 * kMm}, 12, 12);
      return tiling.GetTiles().size();
    };
    fit(600);
    tiling.SetColumns({.type = Type::kFixed, .dFixed = 300 / 25.4});
    ASSERT_EQ(fit(600), 2);
    for (const auto& tile : tiling.GetTiles())
      EXPECT_LT(tiling.GetDrawnPart(tile.rect).Width(), 300 * kMm + 1);
    tiling.GetTile(0)->bActive = false;
    // The design is 0.8 mm too long for two tiles. Since one of them has been cut, the division is
    // kept; with all of them ticked again, the same length gives three.
    EXPECT_EQ(fit(600.8), 2);
    EXPECT_FALSE(tiling.GetTile(0)->bActive) << "it has been cut";
    tiling.SetAllActive(true);
    EXPECT_EQ(fit(600.8), 3) << "it no longer fits two";
    // The shorter design would fit two tiles again, but the three are kept. At ten times the
    // length the count follows the size once more: 6000 / 300 = 20.
    EXPECT_EQ(fit(600), 3) << "as the user has them";
    EXPECT_EQ(fit(6000), 20);
  }
}

using TilingTest = CutTest;

TEST_F(TilingTest, OnlyOkGivesTheTilesToThePage) {
  AddBox(1, 1, 6, 4);
  // Goes through the same edits twice, cancelled first, which has to leave the page without any
  // tiles. The 0 is refused with a message and the window stays open, so the edits go on in it.
  // Three columns and one split by the click make the 4.
  for (const long button : {'not!', 'ok  '}) {
    Expect("Tiling", [&] {
      TypeInto('eCol', "0");
      ClickOn('ok  ');
      TypeInto('eCol', "3");
      ClickOn('bWsh');
      QTest::mouseClick(Shown('uPrv'), Qt::LeftButton);
      EXPECT_EQ(Shown<QComboBox>('mRow')->currentText(), "Custom");
      ClickOn(button);
    });
    ExpectMessage("between 1 and 100");
    Run('mOTl');
    EXPECT_EQ(Page().GetTilingData().GetTiles().size(), button == 'ok  ' ? 4 : 0);
  }

  // The hand isn't still in a click on a seam.
  for (const int way : {2, 20}) {
    const Box before = Page().GetTilingData().TileAt(4, 3)->rect;
    Expect("Tiling", [&] {
      ClickOn('bWsh');
      QWidget* preview = Shown('uPrv');
      // The box goes from 1 to 7 and from 1 to 5, so its middle is at (4, 3). The click in the run
      // before put a seam there, which is at the centre of the preview. Moving by 2 pixels still
      // counts as a click and moves nothing, but 20 is a drag.
      const QPoint seam = preview->rect().center(), to = seam + QPoint(0, way);
      QTest::mousePress(preview, Qt::LeftButton, {}, seam);
      QTest::mouseMove(preview, to);
      QTest::mouseRelease(preview, Qt::LeftButton, {}, to);
      ClickOn('ok  ');
    });
    Run('mOTl');
    EXPECT_EQ(Page().GetTilingData().TileAt(4, 3)->rect == before, way == 2);
  }

  // The cut window's list follows when its tiles go.
  Use(Driver::kPlotterGeneric);
  Expect("Cut", [&] {
    OpenTab(3);
    ClickOn('cTil');
    QTest::mouseClick(Shown('uTlv'), Qt::LeftButton, {}, {200, 150});
    ClickOn('bEdt');
    // Draws the window after the tiles were reset in the window opened by the line above. The list
    // had one of them selected, so it would show here if it still relied on tiles that are gone.
    Front()->grab();
    ClickOn('bCut');
  });
  Expect("Tiling", [&] {
    ClickOn('bRst');
    ClickOn('ok  ');
  });
  Run('mCut');
  // Without tiles the box is cut in one piece, which gives one stroke.
  EXPECT_EQ(Decode(TakeSent()).vStrokes.size(), 1);
}

TEST_F(TilingTest, TheLargestTileIsToldWhileASeamIsDragged) {
  AddBox(1, 1, 6, 4);
  Expect("Tiling", [&] {
    TypeInto('eCol', "2");
    ClickOn('bWnv');
    const auto getSize = [&] { return Shown<QLabel>('sSiz')->text(); };
    const QString before = getSize();
    QWidget* preview = Shown('uPrv');
    const QPoint seam = preview->rect().center();
    QTest::mousePress(preview, Qt::LeftButton, {}, seam);
    QTest::mouseMove(preview, seam + QPoint(40, 0));
    // The size is read while the button is still down, so the label has to follow the mouse.
    // Letting go at the same point mustn't change it again.
    const QString dragged = getSize();
    EXPECT_NE(dragged, before);
    QTest::mouseRelease(preview, Qt::LeftButton, {}, seam + QPoint(40, 0));
    EXPECT_EQ(getSize(), dragged);
    ClickOn('not!');
  });
  Run('mOTl');
}

// Opening the Cut window fits the tiles to the page, here with a third one for the box that was
// added. Cancelling has to bring back the former division, ticks included, while cutting keeps the
// new one.
TEST_F(TilingTest, ALookIntoTheCutWindowChangesNoTilesUnlessSomethingIsCut) {
  AddBox(1, 1, 10, 4);
  JOV_VektTilingData& tiling = Page().GetTilingData();
  FitTilesToPage(tiling, Page());
  ASSERT_TRUE(SplitTiles(tiling, {400, 150}, false, true));
  tiling.GetTile(0)->bActive = false;
  const JOV_VektTilingData begun = tiling;
  AddBox(12, 1, 8, 4);
  Use(Driver::kPlotterGeneric);
  workspace.GetSettings().cuttiles = true;
  const auto open = [&](long button) {
    Expect("Cut", [&, button] {
      EXPECT_EQ(tiling.GetTiles().size(), 3);
      ClickOn(button);
    });
  };
  open('not!');
  Run('mCut');
  EXPECT_TRUE(tiling == begun);
  open('bCut');
  // One window comes up for each tile that is still ticked. The first of the three is finished, so
  // there are two.
  Expect("Next Job", 'bCut');
  Expect("Next Job", 'bCut');
  Run('mCut');
  EXPECT_EQ(tiling.GetTiles().size(), 3);
  EXPECT_FALSE(tiling.GetTile(0)->bActive);
}

// The bar runs through all three tiles. It was visible when the first was finished and hidden when
// the second was cut, so showing it again may bring back only the second.
TEST_F(TilingTest, WhatIsHiddenOnTheSecondDayWasCutInTheTilesOfTheFirst) {
  for (const double x : {1, 5, 9}) AddBox(x, 1, 2, 2);
  JOV_VektObject& bar = *AddBox(1, 2, 10, 1);
  JOV_VektTilingData& tiling = Page().GetTilingData();
  FitTilesToPage(tiling, Page());
  tiling.SetColumns({.nEven = 3});
  tiling.GetTile(1)->bActive = tiling.GetTile(2)->bActive = false;  // for another day
  Use(Driver::kPlotterGeneric);
  workspace.GetSettings().cuttiles = true;
  bar.SetVisible(false);
  Expect("Cut", [&] {
    // Starts the second day: the first tile is finished and only the second is ticked. This is set
    // while the window is open and the bar is already hidden.
    for (const int64_t i : {0, 1}) tiling.GetTile(i)->bActive = i == 1;
    ClickOn('bCut');
  });
  Run('mCut');
  tiling.GetTile(1)->bActive = false;
  // The two fits belong on either side of showing the bar. The first one sees the second tile
  // finished without it, and the next has to notice what is missing there.
  FitTilesToPage(tiling, Page());
  bar.SetVisible(true);
  FitTilesToPage(tiling, Page());
  EXPECT_FALSE(tiling.GetTile(0)->bActive);
  EXPECT_TRUE(tiling.GetTile(1)->bActive);
}

TEST_F(TilingTest, LetteringThatIsCutIsKnownAgainUnlessItIsAnother) {
  using Object = JOV_VektObject;
  const auto convert = [this](Object& text) {
    Select({&text});
    Run('mNtx');
    return Page().GetRoot().GetChild(0);
  };
  const auto type = [](const char* words) {
    return [words](Object& text) { AsText(&text)->ReplaceText(words); };
  };
  // Each case edits text whose first two of four tiles were cut, and gives how many of them stay
  // finished. Moving, turning, converting or typing the same letter again keeps both; another size
  // or a mirrored text keeps none; one changed letter affects only its own tile.
  const struct {
    const char* what;
    std::function<void(Object&)> edit;
    int finished;  // of the first two tiles
  } kCases[] = {
      {"moved", [](Object& text) { text.Move(3, 1); }, 2},
      {"turned", [](Object& text) { text.RotateAboutCenter(90); }, 2},
      {"flipped", [](Object& text) { text.FlipHorizontal(); }, 0},
      {"larger", [](Object& text) { text.ScaleBy(1.05, 1.05); }, 0},
      {"converted and moved", [&](Object& text) { convert(text)->Move(0.1, 0); }, 2},
      {"converted beside a copy",
       [&](Object& text) { Page().AddObject(convert(text)->Clone())->Move(0, 9); }, 2},
      {"pasted elsewhere",
       [&](Object& text) {
         Page().AddObject(text.Clone())->Move(2, 2);
         Page().DeleteObjects({&text});
       },
       2},
      {"deleted, and that undone",
       [&](Object& text) {
         Select({&text});
         Run('cut ');
         // This fit sees a page without the text. The tiles that were cut must still be known when
         // the undo brings it back.
         FitTilesToPage(Page().GetTilingData(), Page());
         Run('undV');
       },
       2},
      {"another word behind it", type("bumper sale now"), 2},
      {"a letter the other way round", type("dumper sale"), 1},
      {"one in the second tile", type("bumqer sale"), 1},
      {"a letter written again",
       [](Object& text) {
         AsText(&text)->SetSelectionRange(1, 2);
         AsText(&text)->InsertText("u", {.size = 4});
       },
       2},
      {"other words", type("merry xmas"), 0},
      {"a part of it elsewhere", type("ale"), 0},
  };
  for (const auto& [what, edit, finished] : kCases) {
    SCOPED_TRACE(what);
    workspace.NewDocument();
    auto text = std::make_unique<JOV_VektObjectGroupText>();
    text->InsertText("bumper sale", {.size = 4});
    Object& object = *Page().AddObject(std::move(text));
    JOV_VektTilingData& tiling = Page().GetTilingData();
    FitTilesToPage(tiling, Page());
    tiling.SetColumns({.nEven = 4});
    for (const int64_t i : {0, 1}) tiling.GetTile(i)->bActive = false;
    edit(object);
    FitTilesToPage(tiling, Page());
    // Counts over all four tiles. The last two were never cut, so one that lost its tick there
    // would make the number too high.
    EXPECT_EQ(std::ranges::count(tiling.GetTiles(), false, &JOV_VektTilingData::Tile::bActive),
              finished);
  }
}

TEST_F(TilingTest, AFinishedTileIsCutAgainOnlyForLinesThatAreNewInIt) {
  using Object = JOV_VektObject;
  // Puts a bridge across the upper wall of a ring, which lies between 1 and 1.5, as the line goes
  // from 0.8 to 1.7. An x of 2, 6 or 14 picks the first, second or fourth ring.
  const auto bridge = [this](double x) {
    Apply(workspace, 0,
          JOV_VektObjectUtilsStencilBridge::Apply(std::array{Page().GetRoot().GetChild(0)},
                                                  {.start = {x, 0.8}, .end = {x, 1.7}}));
  };
  const struct {
    const char* what;
    std::function<void(Object&)> edit;
    std::vector<bool> finished;  // of the first two tiles
  } kCases[] = {
      {"a bridge where nothing is cut yet", [&](Object&) { bridge(14); }, {true, true}},
      {"one in the first tile", [&](Object&) { bridge(2); }, {false, true}},
      {"one in the second, and all moved",
       [&](Object&) {
         bridge(6);
         Page().GetRoot().GetChild(0)->Move(0.5, 1);
       },
       {true, false}},
      {"one that is closed again",
       [&](Object&) {
         // The tiles are fitted and finished with the bridge in place. Undoing it closes the ring
         // again, and that piece of line has not been cut in the first tile.
         bridge(2);
         FitTilesToPage(Page().GetTilingData(), Page());
         for (const int64_t i : {0, 1}) Page().GetTilingData().GetTile(i)->bActive = false;
         Run('undV');
       },
       {false, true}},
      {"pasted in place",
       [&](Object& rings) {
         Page().AddObject(rings.Clone());
         Page().DeleteObjects({&rings});
       },
       {true, true}},
      {"a frame around all", [&](Object&) { AddBox(0.9, 0.9, 14.2, 2.2); }, {false, false}},
      {"clipped by a larger frame, which is cut, too",
       [&](Object& rings) {
         MakeClipPath({&rings, AddBox(0.9, 0.9, 14.2, 2.2)});
       },
       {false, false}},
      {"clipped below, and then shown again",
       [&](Object& rings) {
         // The clip ends at 2, in the middle of the rings, and the tiles are finished in that
         // state. Releasing it brings out the lower halves, so both tiles have something new to
         // cut.
         Object* clip = MakeClipPath({&rings, AddBox(0.5, 0.5, 15, 1.5)});
         FitTilesToPage(Page().GetTilingData(), Page());
         for (const int64_t i : {0, 1}) Page().GetTilingData().GetTile(i)->bActive = false;
         ReleaseClip({clip});
       },
       {false, false}},
  };
  for (const auto& [what, edit, finished] : kCases) {
    SCOPED_TRACE(what);
    workspace.NewDocument();
    // A ring in each tile, all in one shape.
    Object& rings = *AddBox(1, 1, 2, 2);
    // All rings belong to one object, so a change to one of them changes the object for every
    // tile. The first outer square is skipped, as it is the box itself.
    for (const double x : {1, 5, 9, 13})
      for (const double wall : {0., 0.5})
        if (x > 1 || wall > 0)
          rings.GetOwnPaths().AddRect(JOV_Rect<double>(x + wall, 1 + wall, x + 2 - wall, 3 - wall) *
                                      kDocumentUnitsPerInch);
    JOV_VektTilingData& tiling = Page().GetTilingData();
    FitTilesToPage(tiling, Page());
    for (const int64_t x : {4, 8, 12}) ASSERT_TRUE(SplitTiles(tiling, {x * 96, 200}, false, true));
    for (const int64_t i : {0, 1}) tiling.GetTile(i)->bActive = false;
    edit(rings);
    FitTilesToPage(tiling, Page());
    ASSERT_EQ(tiling.GetTiles().size(), 4);
    for (const int64_t i : {0, 1}) EXPECT_EQ(tiling.GetTile(i)->bActive, !finished[i]) << i;
    // The last two tiles were never cut and have to stay ticked whatever was edited.
    EXPECT_TRUE(tiling.GetTile(2)->bActive && tiling.GetTile(3)->bActive);
  }
}

TEST_F(TilingTest, WhatIsHiddenWhileATileIsCutIsCutThereOnceItIsShown) {
  // The bar is hidden either from the start or only once the first tile is finished. In the second
  // case it was cut in that tile along with the rest, so just the middle tile has to be done
  // again.
  for (const bool bFromTheStart : {false, true}) {
    SCOPED_TRACE(bFromTheStart);
    workspace.NewDocument();
    for (const double x : {1, 5, 9}) AddBox(x, 1, 2, 2);
    JOV_VektObject& bar = *AddBox(1, 2, 10, 1);
    bar.SetVisible(!bFromTheStart);
    JOV_VektTilingData& tiling = Page().GetTilingData();
    FitTilesToPage(tiling, Page());
    tiling.SetColumns({.nEven = 3});
    tiling.GetTile(0)->bActive = false;
    bar.SetVisible(false);
    FitTilesToPage(tiling, Page());
    tiling.GetTile(1)->bActive = false;
    FitTilesToPage(tiling, Page());
    EXPECT_FALSE(tiling.GetTile(1)->bActive);
    bar.SetVisible(true);
    FitTilesToPage(tiling, Page());
    EXPECT_EQ(tiling.GetTile(0)->bActive, bFromTheStart);
    EXPECT_TRUE(tiling.GetTile(1)->bActive);
  }
}

// Pictures and lines that are only printed don't make a finished tile unfinished, however they
// change. The last three cases are the counterpart: there, something in the place really is to be
// cut.
TEST_F(TilingTest, WhatIsNeverCutTicksNoFinishedTile) {
  using Object = JOV_VektObject;
  const auto fit = [this]() -> JOV_VektTilingData& {
    FitTilesToPage(Page().GetTilingData(), Page());
    return Page().GetTilingData();
  };
  const auto addPhoto = [this](double x, double width) {
    Object* photo = Page().AddObject(kinds::Picture());
    photo->SetSize(width, 3);
    photo->SetPosition(x, 0.5);
    return photo;
  };
  const auto finish = [&] {
    JOV_VektTilingData& tiling = fit();
    for (const int64_t i : {0, 1}) tiling.GetTile(i)->bActive = false;
  };
  const struct {
    const char* what;
    std::function<void(Object& photo, Object& line)> edit;
    // Most cases leave both tiles finished, so this is the default and only the exceptions state
    // their own.
    std::vector<bool> finished{true, true};
  } kCases[] = {
      {"hidden while they were cut, and shown again",
       [&](Object& photo, Object& line) {
         // Both are hidden before the tiles are finished, and a further fit follows. Showing them
         // again would tick the tiles if things that aren't cut were treated like the bar in the
         // test above.
         for (Object* object : {&photo, &line}) object->SetVisible(false);
         finish();
         fit();
         for (Object* object : {&photo, &line}) object->SetVisible(true);
       }},
      {"moved", [](Object& photo, Object&) { photo.Move(1.5, 0.2); }},
      {"one more, across a line", [&](Object&, Object&) { addPhoto(6, 3); }},
      {"one beside it, which is traced",
       [&](Object&, Object&) {
         addPhoto(-5, 4);
         fit();
         AddBox(-4, 1, 2, 2);
       }},
      {"two in whose places something is cut",
       [&](Object&, Object&) {
         // The pictures lie at 5 and 6, inside the second tile, and the boxes that follow take
         // exactly their places. What was known of the pictures mustn't pass for something that
         // has been cut.
         Object &left = *addPhoto(5, 0.8), &right = *addPhoto(6, 0.8);
         fit();
         Page().DeleteObjects({&left, &right});
         for (const double x : {5, 6}) AddBox(x, 0.5, 0.8, 3);
       },
       {true, false}},
      {"one with a frame that is cut",
       [&](Object&, Object&) {
         MakeClipPath({addPhoto(5, 2), AddBox(5.5, 1.5, 1, 1)});
       },
       {true, false}},
      {"a line that is cut from now on",
       [](Object&, Object& line) { line.SetCutDrawType(CutDrawType::kCut); },
       {false, true}},
  };
  for (const auto& [what, edit, finished] : kCases) {
    SCOPED_TRACE(what);
    workspace.NewDocument();
    for (const double x : {1, 5, 9}) AddBox(x, 1, 2, 2);
    Object &photo = *addPhoto(0.5, 11), &line = *AddBox(1.5, 1.5, 1, 1);
    line.SetCutDrawType(CutDrawType::kPrintCutPrint);
    for (const int64_t x : {4, 8}) ASSERT_TRUE(SplitTiles(fit(), {x * 96, 200}, false, true));
    finish();
    edit(photo, line);
    const JOV_VektTilingData& tiling = fit();
    for (const size_t i : {0, 1}) {
      EXPECT_EQ(tiling.GetTiles()[i].bActive, !finished[i]) << i;
      // The lines have to stay at 4 and 8 inches too, even where a picture lies across one of
      // them.
      EXPECT_EQ(tiling.GetTiles()[i].rect.right, (i + 1) * 4 * 96);
    }
  }
}

TEST_F(TilingTest, ABannerIsCutInClosedPiecesThatOverlap) {
  AddBox(1, 1, 30, 4);
  JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  cutter.GetSettings().m_nCutMode = CutMode::kWysiwyg;
  Data().SetUnits(DocumentUnits::kInch);
  // Opens the Tiling window twice from this one. Undivided, the banner is off the mat; in two
  // columns each tile is still larger than the mat; in three the note disappears and the job
  // starts. The windows expected below come up in between, in the order in which they are listed.
  Expect("Cut", [&] {
    ASSERT_TRUE(Shown('sFit'));
    EXPECT_TRUE(Shown<QLabel>('sFit')->text().contains("off the mat"));
    OpenTab(3);
    ClickOn('cTil');
    EXPECT_TRUE(Shown<QLabel>('sFit')->text().contains("Edit Tiles")) << "it isn't divided yet";
    ClickOn('bCut');
    ClickOn('bEdt');
    EXPECT_TRUE(Shown<QLabel>('sFit')->text().contains("larger than the mat"));
    ClickOn('bCut');
    ClickOn('bEdt');
    EXPECT_FALSE(Shown('sFit'));
    ClickOn('bCut');
  });
  ExpectMessage("off the mat", 'No!!');
  Expect("Tiling", [&] {
    TypeInto('eCol', "2");
    ClickOn('ok  ');
  });
  ExpectMessage("larger than the mat", 'No!!');
  Expect("Tiling", [&] {
    TypeInto('eCol', "3");
    ClickOn('cCov');
    TypeInto('eCov', "0.5");
    ClickOn('cRov');  // ends the edit
    // Each third of the banner is 10 long. The middle tile has an overlap of 0.5 on both sides,
    // which makes it the largest with 11.
    EXPECT_TRUE(Shown<QLabel>('sSiz')->text().startsWith("Largest tile: 11.00 × 4.00 inch"));
    ClickOn('ok  ');
  });
  std::vector<double> lengths;
  const auto measure = [&] {
    const auto cut = Decode(TakeSent());
    ASSERT_EQ(cut.vStrokes.size(), 1);
    EXPECT_EQ(cut.vStrokes[0].front(), cut.vStrokes[0].back());
    const JOV_Rect<double> box = cut.GetBounds();
    EXPECT_EQ(Point(box.left, box.top), Point());
    lengths.push_back(std::max(box.Width(), box.Height()) / 1016);
  };
  for (int tile = 1; tile <= 3; ++tile)
    Expect("Next Job", [&, tile] {
      // When the window for a tile opens, the machine has received the one before it. The last
      // tile is therefore measured after the run.
      if (tile > 1) measure();
      EXPECT_EQ(Shown<QLabel>('sJbt')->text(), QString("Tile %1").arg(tile));
      ClickOn('bCut');
    });
  Run('mCut');
  measure();
  ASSERT_EQ(lengths.size(), 3);
  // There are two seams, and the tiles on both sides of each go 0.5 beyond it, so the pieces are 2
  // inches longer together than the banner.
  EXPECT_NEAR(lengths[0] + lengths[1] + lengths[2], 30 + 4 * 0.5, 0.005);
}

TEST_F(TilingTest, ThePreviewOfADividedPageGoesAsFarAsItsTiles) {
  workspace.GetSettings().auto_scale_mat_to_fit_window = false;
  Data().SetMatSize(2, 2);
  AddBox(1, 1, 4, 0.5);
  JOV_VektTilingData& tiling = Page().GetTilingData();
  // The last of some places on the lower edges that is shown.
  const auto measure = [&] {
    // Turning the preview on and off mustn't change the tiles, so they are compared with this copy
    // at the end.
    const JOV_VektTilingData before = tiling;
    EXPECT_TRUE(ChooseMenuItem('mPrv'));
    double end = 0;
    for (const double x : {1.25, 2.5, 4.5, 6.5})
      if (ColorAt({x, 1.5}) == QColor(Qt::red)) end = x;
    EXPECT_TRUE(ChooseMenuItem('mPrv'));
    EXPECT_TRUE(tiling == before);
    return end;
  };
  workspace.GetSettings().cuttiles = true;
  EXPECT_EQ(measure(), 1.25) << "it isn't divided yet";
  // Leaves the preview on while the page is divided, to see that it is switched off by that.
  ChooseMenuItem('mPrv');
  Expect("Tiling", [&] {
    TypeInto('eCol', "3");
    ClickOn('ok  ');
  });
  Run('mOTl');
  Settle();
  EXPECT_FALSE(Canvas().IsPreviewing()) << "it would go on showing one piece";
  EXPECT_EQ(measure(), 4.5);
  // A tile that is finished is still shown. Leaving the design out of the preview takes a change
  // of the tiles' outer edge, as at the end.
  tiling.GetTile(0)->bActive = false;
  EXPECT_EQ(measure(), 4.5);
  tiling.GetTile(0)->bActive = true;
  AddBox(5, 1, 2, 0.5);
  EXPECT_EQ(measure(), 6.5);
  workspace.GetSettings().cuttiles = false;
  EXPECT_EQ(measure(), 1.25);

  workspace.GetSettings().cuttiles = true;
  FitTilesToPage(tiling, Page());
  const int64_t edge = tiling.GetTilesBounds().right;
  // Moves the outer edge in to 5 inches. The second box begins there, so its place at 6.5 is no
  // longer shown and 4.5 is the last one.
  ASSERT_TRUE(MoveSeam(tiling, *FindSeamAt(tiling, {edge, 130}, true), {5 * 96, 130}));
  EXPECT_EQ(measure(), 4.5) << "the user leaves out the rest";
}

TEST_F(TilingTest, TilesCoverWhatIsOnlyPrintedAndTheirPagesKeepClips) {
  JOV_VektObject *bar = AddBox(1, 2, 6, 1), *frame = AddBox(2, 1, 4, 3);
  MakeClipPath({bar, frame})->SetLocked(true);
  AddBox(1, 5, 6, 1)->SetCutDrawType(CutDrawType::kPrintCutPrint);
  JOV_VektTilingData tiling;
  FitTilesToPage(tiling, Page());
  // The lower edge at 6 inches comes from the box that is only printed. Without it the tiles could
  // end higher up.
  EXPECT_TRUE(tiling.GetTilesBounds().Contains(Box(96, 96, 7 * 96, 6 * 96)));

  Expect("Tiling", [&] {
    TypeInto('eCol', "2");
    ClickOn('bPag');
  });
  Run('mOTl');
  ASSERT_EQ(Data().GetPageCount(), 3);
  const JOV_VektObject& left = *Data().GetPage(1)->GetRoot().GetChild(0);
  EXPECT_EQ(left.GetClipType(), JOV_VektObject::kClipPath);
  // Of the bar, the frame shows the part from 2 to 6. The tiles meet at 4, so the left page holds
  // a piece 2 wide and 1 high, which is still a clip and not a plain shape.
  EXPECT_NEAR(left.GetSize().x, 2, 0.02);
  EXPECT_NEAR(left.GetSize().y, 1, 0.02);
}

TEST_F(TilingTest, PagesOfABannerLieWhereTheyCanBeCut) {
  AddBox(1, 1, 30, 4);
  Expect("Tiling", [&] {
    TypeInto('eCol', "3");
    ClickOn('bPag');
  });
  Run('mOTl');
  ASSERT_EQ(Data().GetPageCount(), 4);
  // Page 0 is the original. The third tile starts 20 inches further along the banner, so its page
  // is only usable if the piece was moved back to the mat.
  for (int page = 1; page < 4; ++page) {
    const JOV_Rect<double> box = Data().GetPage(page)->GetRoot().GetBounds() / 96;
    EXPECT_TRUE(JOV_Rect<double>(-0.01, 0, 12, 12).Contains(box)) << box.left;
  }
}

TEST_F(TilingTest, APageOfATileIsCutLikeTheTile) {
  const JOV_VektCutter& cutter = Use(Driver::kPlotterGeneric);
  using Lengths = std::vector<double>;
  // Adds one number for each job: the length of all its paths, with the nodes counted for paths
  // that only pierce. With tiles there is a job for each tile that has something to cut; for a
  // page made from a tile, nullptr gives the undivided job.
  const auto measure = [&](JOV_VektPage& page, const JOV_VektTilingData* tiles, Lengths& lengths) {
    JOV_VektCutJobList jobs;
    jobs.SetTiles(tiles);
    jobs.Prepare(Data(), page, cutter, {});
    jobs.Build({}, cutter);
    jobs.ApplyRunOptions({tiles});
    for (size_t i = 0; jobs.GetAt(i); ++i) {
      double& length = lengths.emplace_back();
      const CutTask task = jobs.MakeTask(i, cutter);
      const CutSequence sequence(task);
      for (const auto& [cut, bInner] : sequence.vSteps)
        length += cut->path.IsPierce() ? cut->path.GetNodeCount() : cut->path.GetLength();
    }
  };
  JOV_VektTilingData tiling;
  std::vector<kinds::Kind> all(std::begin(kinds::kAll), std::end(kinds::kAll));
  // The kinds are joined by a case of stones inside a clip, where the tile has to divide both.
  all.push_back({"stones in a clip", [] {
                   return kinds::Clip(JOV_VektObject::kClipPath,
                                      kinds::Attached(kinds::Shape(), kinds::kStones));
                 }});
  for (const kinds::Kind& kind : all) {
    const std::string name = kind.name;
    if (name == "line fill") continue;  // for a pen, which leaves the seams out
    for (const FillType fill : {FillType::kColor, FillType::kNone}) {
      SCOPED_TRACE(name + (fill == FillType::kNone ? " without a fill" : ""));
      workspace.NewDocument();
      Page().AddObject(kind.make());
      AddBox(1.7, 1.7, 0.8, 0.8);
      if (fill == FillType::kNone)
        for (const auto& object : Page().GetRoot().GetChildren())
          (object->GetClipType() ? object->GetChildren().back() : object)->SetFillType(fill);
      FitTilesToPage(tiling, Page());
      tiling.SetColumns({.nEven = 2});
      tiling.SetRows({.nEven = 2});
      Lengths tiles, pages;
      measure(Page(), &tiling, tiles);
      // Hands the measured division to the page, so the window makes its pages from the same
      // tiles.
      Page().GetTilingData() = tiling;
      Expect("Tiling", 'bPag');
      Run('mOTl');
      for (int page = 1; page < Data().GetPageCount(); ++page)
        measure(*Data().GetPage(page), nullptr, pages);
      // Compares the lists pair by pair, so there have to be as many pages as jobs, in the same
      // order. Each length may differ by 1.5.
      EXPECT_THAT(pages, testing::Pointwise(testing::DoubleNear(1.5), tiles));
    }
  }
}

TEST_F(TilingTest, TilesBecomePagesAndObjectsAreSentToThem) {
  JOV_VektObject* first = AddBox(1, 1, 1, 1);
  AddBox(6, 6, 1, 1);
  Expect("Tiling", [&] {
    TypeInto('eCol', "2");
    TypeInto('eRow', "2");
    ClickOn('bPag');
  });
  Run('mOTl');
  // The boxes lie in opposite corners of the four tiles. The two empty ones get no page, which
  // makes three with the original.
  ASSERT_EQ(Data().GetPageCount(), 3);
  EXPECT_EQ(Data().GetPage(2)->GetName(), "Tile 2");
  EXPECT_EQ(Data().GetCurrentPageIndex(), 0);

  Select({first});
  Expect("Send to Page", [&] {
    Choose('mSlp', "Tile 2");
    ClickOn('ok  ');
  });
  Run('mLyv');
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), 1);
  EXPECT_EQ(Data().GetPage(2)->GetRoot().GetChildren().size(), 2);
  // The first undo takes back the sending and the second the making of the pages, so each is one
  // step however many objects it touched.
  Run('undV');
  Run('undV');
  EXPECT_EQ(Data().GetPageCount(), 1);
  EXPECT_EQ(Page().GetRoot().GetChildren().size(), 2);
}

}  // namespace

/*
 * Scans shapes downwards row by row and checks the three kinds of output: heights for each pixel,
 * runs with sloping ends, and mask cells. A scan keeps its vertical position between calls, so
 * each output covers the slice from the last position to the given y. ScanTo moves there without
 * any output. Summed over the rows, heights and runs must both give the area of the shape.
 */
#include "geometry/engine/shape_scan.h"

#include <numeric>

#include <gmock/gmock.h>

#include "shape_outlines.h"

namespace {

using Cover = MaskLine::Cover;

TEST(ShapeScan, AlphaAndRunsAddUpToTheArea) {
  RandomOutlines random(3);
  for (int run = 0; run < 50; ++run) {
    SCOPED_TRACE(run);
    const Shape shape = Prepared({random.Any(40), random.Simple(40)});
    const auto bounds = shape.GetBounds();
    const int left = static_cast<int>(std::floor(bounds.left));
    const int width = static_cast<int>(std::ceil(bounds.right)) - left;
    // Each scan has its own position, so the two kinds of output need one each to cover the same
    // rows.
    ShapeScan forAlpha(shape);
    ShapeScan forRuns(shape);
    forAlpha.ScanTo(std::floor(bounds.top));
    forRuns.ScanTo(std::floor(bounds.top));
    double alphaArea = 0;
    double runArea = 0;
    for (double y = std::floor(bounds.top); y < bounds.bottom; ++y) {
      AlphaLine alpha(left, width);
      // Two slices of 0.25 and 0.75 add up in the same line, so a fully covered pixel still ends
      // at a height of 1.
      forAlpha.ScanToAlpha(y + 0.25, alpha);
      forAlpha.ScanToAlpha(y + 1, alpha);
      for (double height : alpha.GetHeights()) {
        ASSERT_GT(height, -1e-6);
        ASSERT_LT(height, 1 + 1e-6);
        alphaArea += height;
      }
      RunLine runs;
      forRuns.ScanToRuns(y + 1, runs);
      for (const RunLine::Run& piece : runs.GetRuns()) {
        ASSERT_GT(std::min(piece.startHeight, piece.endHeight), -1e-6);
        // A run is a trapezoid: its width times the mean of its two end heights.
        runArea += (piece.end - piece.start) * (piece.startHeight + piece.endHeight) / 2;
      }
    }
    EXPECT_NEAR(alphaArea, Area(shape), 1e-5 * (1 + Area(shape)));
    EXPECT_NEAR(runArea, Area(shape), 1e-5 * (1 + Area(shape)));
  }
}

TEST(ShapeScan, AlphaIsCutOffAtTheEndsOfTheRow) {
  const Shape shape = Prepared({Rectangle(-10, 0, 10, 1)});
  // The shape covers pixels -10 to 9, so these rows see none of it, ten pixels of it, and five.
  for (int first : {-20, -5, 5}) {
    ShapeScan scan(shape);
    AlphaLine line(first, 10);
    scan.ScanToAlpha(1, line);
    for (int i = 0; i < 10; ++i)
      EXPECT_NEAR(line.GetHeights()[i], first + i >= -10 && first + i < 10, 1e-9);
  }
}

TEST(ShapeScan, MasksTellInsideFromOutline) {
  const Shape square = Prepared({Rectangle(1, 0, 3, 1)});
  ShapeScan scan(square);
  scan.ScanTo(0);
  for (double y : {0.25, 0.5, 0.75, 1.0}) {
    MaskLine line(0, 4);
    scan.ScanToMask(y, FillRule::NonZero, line);
    EXPECT_EQ(line.GetCells(), (std::vector{Cover::None, Cover::Full, Cover::Full, Cover::None}));
  }
  // Back above the square: the slice from -0.5 to 0.5 has its edges in the lower half only.
  scan.ScanTo(-0.5);
  MaskLine above(0, 4);
  scan.ScanToMask(0.5, FillRule::NonZero, above);
  EXPECT_EQ(above.GetCells()[1], Cover::Partial) << "begins halfway down the slice";

  // Each row the sloping side moves by one cell.
  const Shape triangle = Prepared({{{0, 0}, {0, 4}, {4, 4}}});
  ShapeScan slope(triangle);
  slope.ScanTo(2);
  MaskLine row(0, 4);
  slope.ScanToMask(3, FillRule::NonZero, row);
  EXPECT_EQ(row.GetCells(), (std::vector{Cover::Full, Cover::Full, Cover::Partial, Cover::None}));

  // Left raw on purpose: preparing would already resolve the overlap, and the mask has to see the
  // middle wound twice to tell the rules apart.
  const Shape nested = ShapeOf({Rectangle(0, 0, 3, 1), Rectangle(1, 0, 2, 1)});
  for (const auto& [rule, middle] :
       {std::pair(FillRule::NonZero, Cover::Full), std::pair(FillRule::OddEven, Cover::None)}) {
    ShapeScan nestedScan(nested);
    nestedScan.ScanTo(0);
    MaskLine line(0, 3);
    nestedScan.ScanToMask(1, rule, line);
    EXPECT_EQ(line.GetCells(), (std::vector{Cover::Full, middle, Cover::Full}));
  }
}

}  // namespace

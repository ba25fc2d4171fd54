/*
 * Checks that a path is broken into move, line and cubic commands, and that drawing a move command
 * paints a square marker. The markers are judged by counting painted pixels in single rows of a
 * small bitmap.
 */
#include "document/paths/path_command.h"

#include <gtest/gtest.h>

#include "document/paths/path.h"
#include "graphics/gfx_context2d.h"

namespace {

TEST(PathCommand, ListsThePiecesOfAPath) {
  JOV_VektPath path;
  EXPECT_TRUE(path.BuildCommands().empty());
  // The first LineTo on an empty path only sets its start, so it is listed as a move.
  path.LineTo(10, 10);
  path.LineTo(40, 10);
  path.CurveTo(50, 10, 60, 20, 60, 30);
  const auto commands = path.BuildCommands();
  ASSERT_EQ(commands.size(), 3u);
  EXPECT_EQ(commands[0].type, JOV_VektPathCommand::kMove);
  EXPECT_EQ(commands[1].type, JOV_VektPathCommand::kLine);
  EXPECT_EQ(commands[2].type, JOV_VektPathCommand::kCubic);
  EXPECT_EQ(commands[2].points[0], commands[1].GetEnd());
  EXPECT_EQ(commands[2].GetEnd(), (JOV_Point<double>{60, 30}));
}

/// How many pixels of a row are painted from a place on.
int CountPainted(double zoom, int row) {
  JOV_GfxContext2d context;
  context.Create(60, 40);
  context.SetZoomFactor(zoom);
  context.SetColor(0);
  JOV_VektPathCommand{JOV_VektPathCommand::kMove, {{{30, 20}}}}.Draw(context);
  // Flushed before the pixels are read directly from memory.
  context.Flush();
  const auto* pixels =
      reinterpret_cast<const uint32_t*>(context.GetData() + row * context.GetStride());
  int count = 0;
  for (int x = 0; x < 60; ++x) count += pixels[x] != 0;
  return count;
}

TEST(PathCommand, MarksEndsWithSquares) {
  EXPECT_EQ(CountPainted(1, 13), 0);
  // Rows 14 to 23 give a 10 pixel square around y = 20. Zooming in shrinks it: 2 pixels at zoom 4,
  // nothing at 20.
  EXPECT_EQ(CountPainted(1, 14), 10);
  EXPECT_EQ(CountPainted(1, 23), 10);
  EXPECT_EQ(CountPainted(1, 24), 0);
  EXPECT_EQ(CountPainted(4, 19), 2);
  EXPECT_EQ(CountPainted(20, 20), 0);
}

}  // namespace

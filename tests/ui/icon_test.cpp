/*
 * Draws icons into off-screen bitmaps and counts the pixels that are not transparent, so presence
 * and size are checked without comparing pictures. Another test paints disabled icons with a
 * caller's painter, and the last looks up the names in the theme table.
 */
#include "imaging/icon.h"

#include <QIcon>
#include <QPainter>
#include <sstream>

#include <gtest/gtest.h>

#include "foundation/files/path.h"
#include "graphics/gfx_context2d.h"
#include "imaging/picture_table.h"
#include "ui/native/icon_image.h"
#include "ui/native/pictures.h"

namespace {

long CountInk(const JOV_Icon& icon, long size, double scale) {
  JOV_GfxContext2d context;
  context.Create(size, size, JOV_GfxContext2d::kArgb32, scale);
  context.DrawIcon(icon, context.GetRect());
  const JOV_Image image = context.CreateImage();
  long ink = 0;
  // Starting at 3 and stepping by 4 reads just the alpha byte of each 32-bit pixel, so opaque
  // black counts as ink too.
  for (size_t i = 3; i < image.GetSize(); i += 4) ink += image.GetData()[i] > 0;
  return ink;
}

TEST(Icon, DrawsNamedPicturesAtEverySize) {
  JOV_Icon icon(4);
  EXPECT_EQ(icon.GetWidth(), 64);
  EXPECT_EQ(CountInk(icon, 16, 1), 0);
  EXPECT_TRUE(icon.LoadFile("close.icns"));
  const long ink = CountInk(icon, 16, 1);
  EXPECT_GT(ink, 50);
  EXPECT_GT(CountInk(icon, 16, 2), ink * 3);
  EXPECT_GT(CountInk(icon, 64, 1), ink * 6);

  EXPECT_FALSE(icon.LoadFile("nothing.icns"));
  EXPECT_GT(CountInk(icon, 16, 1), 0) << "a placeholder";
  icon.Release();
  EXPECT_EQ(CountInk(icon, 16, 1), 0);

  const JOV_Icon swatch = MakeColorSwatchIcon(0x0000FF, 24);
  EXPECT_EQ(swatch.GetHeight(), 24);
  EXPECT_EQ(CountInk(swatch, 24, 1), 24 * 24);
}

TEST(Icon, OutOfUseFadesNothingElse) {
  JOV_Icon named;
  named.LoadFile("layer_eye3");
  for (const QIcon& icon :
       {ToQIcon(named), ToQIcon(MakeColorSwatchIcon(0xFF, 16)), GetPicture("")}) {
    QPixmap row(100, 20);
    QPainter painter(&row);
    icon.paint(&painter, {0, 0, 16, 16}, Qt::AlignCenter, QIcon::Disabled);
    // The painter belongs to the caller: opacity lowered for a disabled icon has to be put back,
    // or whatever is painted next would fade too.
    EXPECT_EQ(painter.opacity(), 1);
  }
}

TEST(Icon, HasAPictureForEveryName) {
  JOV_Path table;
  ASSERT_TRUE(table.SetResourcePath("pictures/theme.txt"));
  // An unreadable table becomes an empty string without lines, which the count after the loop then
  // reports.
  std::istringstream lines(table.ReadFile().value_or(""));
  int count = 0;
  for (std::string line; std::getline(lines, line);) {
    if (line[0] == '#') continue;
    const auto source = FindPicture(line.substr(0, line.find(' ')));
    ASSERT_TRUE(source) << line;
    EXPECT_TRUE(QIcon::hasThemeIcon(QString::fromStdString(source->themeIcon))) << line;
    ++count;
  }
  EXPECT_GT(count, 100);
}

}  // namespace

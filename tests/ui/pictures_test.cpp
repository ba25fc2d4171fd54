/*
 * Renders pictures to small pixmaps and judges them by a few pixel values: a missing name must
 * still show something strong, colours must change with dark mode, and disabled pictures must be
 * fainter. Dark mode is state shared by the whole process, so the tests that turn it on turn it
 * off again at the end.
 */
#include "ui/native/pictures.h"

#include <gmock/gmock.h>

#include "platform/system.h"

namespace {

QColor Center(const QIcon& icon) {
  const QImage image = icon.pixmap(QSize(16, 16)).toImage();
  return image.pixelColor(8, 8);
}

TEST(Pictures, AMissingOneCannotBeOverlooked) {
  const QIcon icon = GetPicture("no such picture");
  ASSERT_FALSE(icon.isNull());
  EXPECT_GT(Center(icon).red(), 150);
  EXPECT_GT(Center(icon).alpha(), 150);
}

TEST(Pictures, FollowLightAndDark) {
  const auto brightest = [] {
    const QImage image = GetPicture("addpreset.icns").pixmap(QSize(22, 22)).toImage();
    // Stays at -1 if no pixel is fully opaque, which the check for at least 0 catches.
    // Half-transparent edge pixels are left out.
    int value = -1;
    for (int y = 0; y < image.height(); ++y)
      for (int x = 0; x < image.width(); ++x)
        if (image.pixelColor(x, y).alpha() == 255)
          value = std::max(value, image.pixelColor(x, y).lightness());
    return value;
  };
  const int light = brightest();
  platform::SetDarkMode(true);
  // The picture is fetched anew after the switch, so this does not ask whether an icon obtained
  // earlier changes.
  const int dark = brightest();
  platform::SetDarkMode(false);
  EXPECT_GE(light, 0);
  EXPECT_GT(dark, light + 100);
}

TEST(Pictures, AreShownPaleWhenOutOfUse) {
  platform::SetDarkMode(true);
  for (const char* name :
       {"addpreset", "marlune"}) {  // of the theme, and a drawing of the program's
    const auto strongest = [name](QIcon::Mode mode) {
      const QImage image = GetPicture(name).pixmap(QSize(22, 22), mode).toImage();
      int alpha = 0;
      for (int y = 0; y < image.height(); ++y)
        for (int x = 0; x < image.width(); ++x)
          alpha = std::max(alpha, image.pixelColor(x, y).alpha());
      return alpha;
    };
    EXPECT_EQ(strongest(QIcon::Normal), 255) << name;
    EXPECT_LT(strongest(QIcon::Disabled), 200) << name;
  }
  platform::SetDarkMode(false);
}

}  // namespace

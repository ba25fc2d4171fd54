/*
 * Asks the running machine and desktop for their properties, and checks only what holds on any of
 * them, such as more than no processors or a work area within the screen. Failing calls are
 * covered with paths that do not exist and a colour index that is refused.
 */
#include "foundation/system.h"

#include <gtest/gtest.h>

#include "foundation/color.h"
#include "foundation/files/path.h"
#include "platform/system.h"

namespace {

TEST(System, KnowsTheMachine) {
  EXPECT_FALSE(SysGetOsName().IsEmpty());
  EXPECT_GT(SysGetProcessorCount(), 0);
  EXPECT_GT(SysGetPhysicalMemoryMB(), 64);

  const auto volumes = SysListVolumes();
  ASSERT_FALSE(volumes.empty());
  double total = 0, free = 0;
  EXPECT_TRUE(volumes[0].GetSizeGB(total, free));
  EXPECT_GT(total, free);
  EXPECT_FALSE(SysVolume("gone", "/no/such/place").GetSizeGB(total, free));
  EXPECT_FALSE(SysOpenFileWithDefaultApp(JOV_Path("/no/such/file")));
}

TEST(System, KnowsTheDesktop) {
  EXPECT_FALSE(SysGetScreenFrame().IsEmpty());
  EXPECT_TRUE(SysGetScreenFrame().Contains(SysGetScreenWorkArea()));

  const auto textColor = [] {
    JOV_Color color;
    EXPECT_TRUE(SysGetSystemColor(0, color));
    return color;
  };
  // The mode found at the start is put back at the end, since other tests in the process share it.
  const bool wasDark = SysIsDarkMode();
  platform::SetDarkMode(false);
  const JOV_Color onLight = textColor();
  platform::SetDarkMode(true);
  EXPECT_TRUE(SysIsDarkMode());
  EXPECT_NE(textColor(), onLight);
  JOV_Color untouched = onLight;
  EXPECT_FALSE(SysGetSystemColor(8, untouched));
  // A refused index returns false and leaves the caller's colour as it was.
  EXPECT_EQ(untouched, onLight);
  platform::SetDarkMode(wasDark);
}

}  // namespace

/*
 * Exercises the list of dash styles: finding or adding one, saving the list to a folder, loading
 * it into a second list, and reading a hand-written file. Six built-in styles come first, so the
 * first added one gets index 6. An object's own dash setting is also checked for whether it counts
 * as built-in.
 */
#include "document/appearance/line_styles.h"

#include <gtest/gtest.h>

#include "document/objects/shape.h"
#include "foundation/files/path.h"
#include "support/test_home.h"

namespace {

// Lengths that a caller leaves out are zero, since the rest of the array is value-initialized.
JOV_VektStrokeDash MakeStyle(const std::array<double, 10>& lengths) {
  JOV_VektStrokeDash style;
  style.Set(lengths);
  return style;
}

TEST(LineStyles, KeepTheUsersOwnInAFile) {
  const JOV_Path folder(MakeTestFolder());
  JOV_VektLineStyleSet styles;
  EXPECT_FALSE(styles.Load(folder));
  ASSERT_EQ(styles.GetStyles().size(), 6u);
  EXPECT_EQ(styles.FindOrAddStyle(MakeStyle({5, 2})), 3);
  EXPECT_EQ(styles.FindOrAddStyle(MakeStyle({1.0 / 3, 2, 7})), 6);
  // An odd number of lengths is evened out by repeating the last one, so this equals the style
  // added just before and no second entry appears.
  EXPECT_EQ(styles.FindOrAddStyle(MakeStyle({1.0 / 3, 2, 7, 7})), 6);
  ASSERT_TRUE(styles.Save(folder));

  JOV_VektLineStyleSet later;
  ASSERT_TRUE(later.Load(folder));
  ASSERT_EQ(later.GetStyles().size(), 7u);
  EXPECT_TRUE(later.GetStyles()[6].Equals(styles.GetStyles()[6]));
}

TEST(LineStyles, AnObjectKnowsWhetherItsOwnIsBuiltIn) {
  JOV_VektObjectShape shape;
  for (const auto& [gap, isCustom] : {std::pair(3.0, false), {3.5, true}}) {
    const JOV_VektStrokeDash style = MakeStyle({6, gap});
    shape.SetDashSettings(&style);
    EXPECT_EQ(shape.GetDashSettings()->m_bCustom, isCustom);
  }
}

TEST(LineStyles, ReadFilesAsTheyCome) {
  const JOV_Path folder(MakeTestFolder());
  const std::string text =
      "<xml version=\"1.0\" encoding=\"UTF-8\">\n<custom_stroke p0=\"6\" />"
      "<custom_stroke sz=\"4\" p0=\"0\" p1=\"3\" /><other p0=\"1\" />"
      "<custom_stroke p0=\"-1\" p1=\"3\" />\n</xml>\n";
  JOV_Path file;
  file.SetFolderAndFileName("custom_strokes.xml", folder);
  ASSERT_TRUE(file.WriteFile(text, true));
  JOV_VektLineStyleSet styles;
  ASSERT_TRUE(styles.Load(folder));
  // The four elements add only two styles to the six. The lone length 6 becomes the pair 6, 6.
  ASSERT_EQ(styles.GetStyles().size(), 8u);
  EXPECT_EQ(styles.GetStyles()[6].m_nCount, 2);
  EXPECT_EQ(styles.GetStyles()[6].m_fLengths[1], 6);
  EXPECT_EQ(styles.GetStyles()[7].m_nCount, 0);
}

}  // namespace

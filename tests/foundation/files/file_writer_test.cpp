/*
 * Checks that written text reaches its target only through Close, and how special characters are
 * escaped for HTML.
 */
#include "foundation/files/file_writer.h"

#include <gtest/gtest.h>

#include "foundation/files/path.h"
#include "support/test_home.h"

TEST(FileWriter, ReplacesAFileOnlyWhenItIsClosed) {
  const JOV_Path file(MakeTestFolder() + "/page.html");
  JOV_FileWriter writer;
  EXPECT_FALSE(writer.Close());
  ASSERT_TRUE(writer.Open(file, false));
  writer.WriteRaw("a").WriteRaw("b");
  EXPECT_FALSE(file.FileExists());
  EXPECT_TRUE(writer.Close());
  EXPECT_EQ(file.ReadFile(), "ab");
  EXPECT_FALSE(writer.Open(file, false));
  {
    // It is destroyed without Close, so the c is dropped and the old content stays, although
    // overwriting was allowed.
    JOV_FileWriter dropped;
    ASSERT_TRUE(dropped.Open(file, true));
    dropped.WriteRaw("c");
  }
  EXPECT_EQ(file.ReadFile(), "ab");
}

TEST(HtmlWriter, EscapesTexts) {
  const JOV_Path file(MakeTestFolder() + "/page.html");
  JOV_HtmlWriter writer;
  ASSERT_TRUE(writer.Open(file, true));
  // The tab stays, characters beyond ASCII become hexadecimal references, and the invalid byte
  // 0xff turns into U+FFFD.
  writer.WriteEscaped("\"a & b\"\n<i>'s\té😀\xff").WriteRaw("</body>");
  EXPECT_TRUE(writer.Close());
  EXPECT_EQ(file.ReadFile(),
            "&quot;a &amp; b&quot;<br>&lt;i&gt;&apos;s\t&#xe9;&#x1f600;&#xfffd;</body>");
}

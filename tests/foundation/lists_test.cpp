/*
 * Tries out the text list, the file type lists and patterns, and the stroke dash. The pattern and
 * dash tests send a table of cases through the same calls. No object is shared between tests, so
 * their order does not matter.
 */
#include <gtest/gtest.h>

#include "foundation/files/file_types.h"
#include "foundation/files/path.h"
#include "foundation/string_list.h"
#include "foundation/stroke_dash.h"

TEST(StringList, FindsAndRemovesTexts) {
  JOV_StringList list;
  list.Add("abc");
  list.Add("é");
  // The refused duplicate adds no entry, so the list stays at two and index 2 below is just past
  // its end.
  EXPECT_FALSE(list.AddUnique("é"));
  EXPECT_EQ(list.IndexOf("é"), 1);
  EXPECT_EQ(list.IndexOf("ABC"), -1);
  for (const long index : {-1, 2}) {
    EXPECT_EQ(list.GetAt(index), nullptr);
    EXPECT_FALSE(list.RemoveAt(index));
  }
  EXPECT_TRUE(list.RemoveAt(0));
  EXPECT_EQ(*list.GetAt(0), "é");
}

TEST(FileTypeList, IgnoresCase) {
  FileTypeList readers, file;
  readers.Add("png");
  // An empty type must never match, or a file without an extension, such as README below, would
  // suit these readers.
  readers.Add("");
  EXPECT_FALSE(readers.Contains(""));
  file.SetFromPathExtension("/a/picture.tar.PNG");
  EXPECT_TRUE(readers.ContainsAny(file));
  file.SetFromPathExtension("/a/README");
  EXPECT_FALSE(readers.ContainsAny(file));
}

TEST(FileTypes, DescribePatterns) {
  const struct {
    const char* pattern;
    const char* bare;
    const char* wildcard;
    const char* description;
  } cases[] = {
      {"*.svg", "svg", "*.svg", "SVG (*.svg)"},
      {"*.html", "htm;html", "*.htm;*.html", "HTML (*.html)"},
      {"*.HTML", "htm;html", "*.htm;*.html", ""},
      {"*.mpg", "mpg;mpeg;mp3", "*.mpg;*.mpeg;*.mp3", "MPEG (*.mpg)"},
      {"*.pct", "pct;pict", "*.pct;*.pict", "PICT (*.pict)"},
      {"*.*", "*", "*.*", "All Files (*.*)"},
      {"svg", "svg", "*.svg", ""},
  };
  // "*.HTML" gets the same extensions as "*.html" but no description, so only the extension lookup
  // ignores case.
  for (const auto& c : cases) {
    EXPECT_EQ(FileTypeToExtensionList(c.pattern, false), c.bare);
    EXPECT_EQ(FileTypeToExtensionList(c.pattern, true), c.wildcard);
    EXPECT_EQ(FileTypeToDescription(c.pattern), c.description);
  }
}

TEST(StrokeDash, EndsWithAGap) {
  using Lengths = std::array<double, 10>;
  const struct {
    Lengths lengths;
    std::vector<double> used;
  } cases[] = {
      {{5, 0, 7}, {5, 5}},
      {{3, 1, 2}, {3, 1, 2, 2}},
      {{0, 1, 2}, {}},
      {{1, 2, 3, 4, 5, 6, 7, 8, 9, 0}, {1, 2, 3, 4, 5, 6, 7, 8, 9, 9}},
      {{1, 2, 3, 4, 5, 6, 7, 8, 9, 10}, {1, 2, 3, 4, 5, 6, 7, 8, 9, 10}},
  };
  // Set stops at the first zero and repeats the last length when the count is odd: 5, 0, 7 becomes
  // 5, 5. Nine lengths grow to ten, which just fills the array.
  for (const auto& c : cases) {
    JOV_VektStrokeDash dash;
    dash.Set(c.lengths);
    EXPECT_EQ(std::vector(dash.m_fLengths.begin(), dash.m_fLengths.begin() + dash.m_nCount),
              c.used);
  }
  JOV_VektStrokeDash a, b;
  a.Set({5, 0, 7});
  // Both use only 5, 5; the 9 after the zero does not count, but m_bCustom does.
  b.Set({5, 5, 0, 9});
  EXPECT_TRUE(a.Equals(b));
  b.m_bCustom = true;
  EXPECT_FALSE(a.Equals(b));
}

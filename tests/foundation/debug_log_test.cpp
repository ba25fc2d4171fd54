/*
 * Checks on real files when the log writes at once and when it waits, and what becomes of the file
 * once a run is marked for keeping.
 */
#include "foundation/debug_log.h"

#include <gmock/gmock.h>

#include "foundation/files/path_list.h"
#include "support/test_home.h"

TEST(DebugLog, CollectsLinesUntilThereIsSomethingToReport) {
  const JOV_Path file(MakeTestFolder() + "/Log.txt");
  ASSERT_TRUE(file.WriteFile("former run\n", false));
  JOV_DebugLog log;
  log.SetFileDeferred(file);
  // PrintLine only collects here; the first Printf replaces the old content, with the waiting
  // lines ahead of its own.
  log.PrintLine("%d", 1);
  log.PrintLine("%d", 2);
  EXPECT_EQ(file.ReadFile(), "former run\n");
  const std::string text(5000, 'x');
  log.Printf("%s", text.c_str());
  // A lone surrogate has no multibyte form, so formatting fails and a fixed line takes its place.
  log.PrintLine("%ls", L"\xd800");  // half a character
  EXPECT_EQ(file.ReadFile(), "1\n2\n" + text + "\n(a line that can't be written)\n");
}

TEST(DebugLog, WritesToExistingFilesOnly) {
  const JOV_Path file(MakeTestFolder() + "/Log.txt");
  JOV_DebugLog log;
  EXPECT_TRUE(log.SetFile(file, false));
  log.Printf("lost");
  EXPECT_FALSE(file.FileExists());
  EXPECT_TRUE(log.SetFile(file, true));
  log.LogElapsed(true);
  // The content begins with the time, so the lost line was not held back for later.
  EXPECT_TRUE(file.ReadFile()->starts_with("0."));
  EXPECT_TRUE(file.ReadFile()->ends_with(" sec\n\n"));
}

TEST(DebugLog, KeepsTheFileOfAFailedRunOnce) {
  const JOV_Path folder(MakeTestFolder());
  JOV_Path file;
  file.SetFolderAndFileName("Log.txt", folder);
  JOV_DebugLog log;
  ASSERT_TRUE(log.SetFile(file, true));
  log.Printf("1");
  for (int line = 2; line <= 3; ++line) {
    // The second mark must not rename the file again: 2 and 3 both follow 1 into the same renamed
    // file.
    log.MarkForKeeping();
    log.Printf("%d", line);
  }
  JOV_PathList files;
  ASSERT_TRUE(folder.GetChildPaths(files));
  ASSERT_EQ(files.GetCount(), 1u);
  EXPECT_THAT(files.GetAt(0)->GetFileName(),
              testing::MatchesRegex("Log_[0-9]+-[0-9]+-[0-9]+-[0-9]+-[0-9]+-[0-9]+\\.txt"));
  EXPECT_EQ(files.GetAt(0)->ReadFile(), "1\n2\n3\n");
}

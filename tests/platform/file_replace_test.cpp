/*
 * Exercises replacing a file as a whole: new text goes in through FileReplace or WriteWholeFile,
 * and the target changes at the commit or stays as it was. Each test works in a folder of its own
 * and reads the target back afterwards. Several also count the folder's entries, so that a
 * temporary file left behind is noticed as well as wrong contents.
 */
#include "platform/file_replace.h"

#include <filesystem>
#include <fstream>

#include <gmock/gmock.h>
#include <sys/stat.h>
#include <unistd.h>

#include "support/full_disk.h"
#include "support/test_home.h"

namespace fs = std::filesystem;

namespace {

using platform::FileReplace;
using platform::WriteWholeFile;

std::string Read(const fs::path& file) {
  std::ifstream in(file, std::ios::binary);
  return {std::istreambuf_iterator<char>(in), {}};
}

class FileReplaceTest : public testing::Test {
 protected:
  // Counts folders and links as well as files, without looking into subfolders.
  size_t FileCount() const {
    return static_cast<size_t>(std::distance(fs::directory_iterator(m_folder), {}));
  }

  const fs::path m_folder = MakeTestFolder();
  const fs::path m_file = m_folder / "design.txt";
};

TEST_F(FileReplaceTest, ClearsWhatKilledRunsLeft) {
  // The number in the name is taken as a process id. Linux gives out none as high as 2000000000,
  // so this file has no living owner, while the parent process below is surely alive. The third
  // name has no number and must be left alone.
  const fs::path dead = m_folder / ".marlune-2000000000-1.tmp";
  const fs::path alive = m_folder / (".marlune-" + std::to_string(getppid()) + "-1.tmp");
  const fs::path foreign = m_folder / ".marlune-notes.tmp";
  for (const fs::path& file : {dead, alive, foreign}) std::ofstream(file) << "half";
  ASSERT_TRUE(WriteWholeFile(m_file, "new"));
  EXPECT_FALSE(fs::exists(dead));
  EXPECT_TRUE(fs::exists(alive) && fs::exists(foreign));
}

TEST_F(FileReplaceTest, TheOldFileStaysUntilTheCommit) {
  ASSERT_TRUE(WriteWholeFile(m_file, "old"));
  {
    FileReplace file(m_file);
    ASSERT_TRUE(file.Write("never committed"));
    EXPECT_EQ(Read(m_file), "old");
  }
  // Leaving the block destroyed the writer without a commit, which must drop its text.
  EXPECT_EQ(Read(m_file), "old");
  FileReplace file(m_file);
  ASSERT_TRUE(file.Write("n"));
  // Text through Write and through the raw stream must end up in one sequence: "n" and then "ew"
  // give "new".
  ASSERT_GT(std::fprintf(file.Stream(), "ew"), 0);
  EXPECT_TRUE(file.Commit());
  // A writer can be committed once; a second attempt reports failure and leaves the committed text
  // alone.
  EXPECT_FALSE(file.Commit());
  EXPECT_EQ(Read(m_file), "new");
  EXPECT_EQ(FileCount(), 1u);
}

TEST_F(FileReplaceTest, KeepsPermissionsAndLinks) {
  ASSERT_TRUE(WriteWholeFile(m_file, "old"));
  fs::permissions(m_file, fs::perms(0640));
  fs::create_symlink("design.txt", m_folder / "link");
  fs::create_symlink("not yet there", m_folder / "dangling");
  // Writing through a link must change its target, even one that does not exist yet, and leave the
  // link in place.
  ASSERT_TRUE(WriteWholeFile(m_folder / "link", "through the link"));
  ASSERT_TRUE(WriteWholeFile(m_folder / "dangling", "made"));
  EXPECT_TRUE(fs::is_symlink(m_folder / "link"));
  EXPECT_EQ(Read(m_file), "through the link");
  EXPECT_EQ(fs::status(m_file).permissions(), fs::perms(0640));
  EXPECT_EQ(Read(m_folder / "not yet there"), "made");
}

TEST_F(FileReplaceTest, AFullDiskLeavesTheOldFileWhole) {
  ASSERT_TRUE(WriteWholeFile(m_file, "old"));
  {
    const FullDisk full(100'000);
    EXPECT_FALSE(WriteWholeFile(m_file, std::string(1'000'000, 'x')));
    // Small enough for the stream's buffer: only the commit can notice.
    FileReplace late(m_file);
    // These are 1001 * 100 = 100,100 bytes, just over the 100,000 given above. The results of
    // Write are ignored, so Commit has to report the failure.
    for (int i = 0; i < 1001; ++i) late.Write(std::string(100, 'y'));
    EXPECT_FALSE(late.Commit());
  }
  EXPECT_EQ(Read(m_file), "old");
  EXPECT_EQ(FileCount(), 1u);
}

TEST_F(FileReplaceTest, RefusesWhatItCannotReplace) {
  fs::create_directory(m_folder / "folder");
  EXPECT_FALSE(WriteWholeFile(m_folder / "folder", "text"));
  EXPECT_FALSE(WriteWholeFile(m_folder / "missing" / "file", "text"));
  EXPECT_FALSE(WriteWholeFile("/dev/null", "text"));
  EXPECT_FALSE(WriteWholeFile("", "text"));
  // The one entry is the subfolder made above, so the refused writes left nothing behind.
  EXPECT_EQ(FileCount(), 1u);
}

TEST_F(FileReplaceTest, RespectsMissingRights) {
  ASSERT_TRUE(WriteWholeFile(m_file, "old"));
  fs::permissions(m_file, fs::perms(0444));
  // With the folder open to everybody, a rename over the file would succeed, so the refusal has to
  // come from the file's own read-only mode.
  fs::permissions(m_folder, fs::perms(0777));
  // An administrator may write everything, so another user tries.
  const bool isRoot = geteuid() == 0;
  ASSERT_TRUE(!isRoot || seteuid(65534) == 0);
  const bool overProtected = WriteWholeFile(m_file, "new");
  ASSERT_TRUE(!isRoot || seteuid(0) == 0);
  // Checked after the user has been switched back, so a failure here does not leave the program
  // running as the other user.
  EXPECT_FALSE(overProtected);
  EXPECT_EQ(Read(m_file), "old");
}

}  // namespace

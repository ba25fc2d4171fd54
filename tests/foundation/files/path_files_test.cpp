/*
 * Tries reading, writing, moving, copying, linking and deleting on real files inside a test
 * folder. The fixture's helpers build a small tree, a path operation runs on it, and the helpers
 * then read names and contents back. Calls that must fail are followed by such a look too, because
 * a refusal that has already changed something on disk is the costly case. Tests that point
 * MARLUNE_HOME elsewhere put it back at their end, since the environment belongs to the whole
 * process.
 */
#include <filesystem>

#include <gtest/gtest.h>
#include <sys/stat.h>

#include "foundation/files/path.h"
#include "foundation/files/path_list.h"
#include "support/full_disk.h"
#include "support/test_home.h"

namespace fs = std::filesystem;

namespace {

/// A folder of its own for each test, with short ways to make and to look at files.
class PathFiles : public testing::Test {
 protected:
  // An empty name gives the test folder itself, with a slash at the end.
  JOV_Path At(const std::string& name) const { return m_sFolder + "/" + name; }
  JOV_Path Make(const std::string& name, std::string_view content) const {
    // Parent folders are made first, so a name such as "d/sub/file" works on an empty folder.
    fs::create_directories(At(name).GetDirectory());
    EXPECT_TRUE(At(name).WriteFile(content, true));
    return At(name);
  }
  /// "-" for what is no readable file.
  std::string Read(const std::string& name) const { return At(name).ReadFile().value_or("-"); }
  // The names come in the order GetChildPaths gives them, without sorting here, so the expected
  // lists below also fix that order.
  std::vector<std::string> Names(const std::string& folder = {}) const {
    JOV_PathList list;
    EXPECT_TRUE(At(folder).GetChildPaths(list));
    std::vector<std::string> names;
    for (const JOV_Path& path : list) names.push_back(path.GetFileName());
    return names;
  }

  const std::string m_sFolder = MakeTestFolder();
};

using Texts = std::vector<std::string>;

}  // namespace

TEST_F(PathFiles, ReadsAndWritesWholeFiles) {
  // The length is given because the text holds a zero byte, at which the constructor would
  // otherwise stop.
  const std::string bytes("a\0\r\nb", 5);
  const JOV_Path file = Make("été 日本 😀.bin", bytes);
  EXPECT_EQ(file.ReadFile(), bytes);
  EXPECT_FALSE(file.WriteFile("new", false));
  EXPECT_FALSE(file.CreateEmptyFile(false));
  EXPECT_EQ(file.ReadFile(), bytes);
  EXPECT_TRUE(file.CreateEmptyFile(true));
  EXPECT_EQ(file.ReadFile(), "");

  EXPECT_FALSE(At("missing").ReadFile());
  EXPECT_FALSE(At("").ReadFile());
  EXPECT_FALSE(At("").WriteFile("x", true));
  // Opening a pipe that nobody writes to would block, so ReadFile has to turn it down instead of
  // waiting.
  ASSERT_EQ(mkfifo(At("pipe").GetPathText().c_str(), 0600), 0);
  EXPECT_FALSE(At("pipe").ReadFile());
}

TEST_F(PathFiles, MovesIntoFoldersAndOverFilesOnlyWhenAllowed) {
  JOV_Path file = Make("x.png", "x");
  Make("taken.png", "old");
  ASSERT_TRUE(At("b").CreateFolder());

  EXPECT_FALSE(file.MoveTo(At("taken.png"), false));
  EXPECT_EQ(Read("taken.png"), "old");
  EXPECT_TRUE(file.MoveTo(At("taken.png"), true));
  // A successful move also changes the path object, so the next step starts from the new place.
  EXPECT_EQ(file.GetPathText(), At("taken.png").GetPathText());
  // An existing folder as the target means "into it": the file keeps its name and becomes
  // b/taken.png.
  EXPECT_TRUE(file.MoveTo(At("b/"), false));
  EXPECT_EQ(file.GetPathText(), At("b/taken.png").GetPathText());
  EXPECT_EQ(Read("b/taken.png"), "x");

  EXPECT_TRUE(file.RenameFile("new.png"));
  // A new name may not lead out of the folder, and below it may not replace another file.
  EXPECT_FALSE(file.RenameFile("../escaped.png"));
  Make("b/other.png", "");
  EXPECT_FALSE(file.RenameFile("other.png"));
  EXPECT_EQ(Names("b"), (Texts{"new.png", "other.png"}));
}

TEST_F(PathFiles, LosesNothingWhenAMoveOrCopyCannotBeDone) {
  JOV_Path file = Make("x", "x");
  // This makes d/x a folder, so moving or copying the file x into d meets a folder of the same
  // name.
  Make("d/x/inside", "inside");
  ASSERT_TRUE(file.CreateShortcut(At("link")));
  JOV_Path folder = At("d"), link = At("link"), missing = At("missing");

  EXPECT_FALSE(file.MoveTo(file, true));
  EXPECT_FALSE(file.CopyTo(file, "", true));
  EXPECT_FALSE(file.MoveTo(folder, true));  // a folder "x" is in the way
  EXPECT_FALSE(file.CopyTo(folder, "", true));
  EXPECT_FALSE(link.MoveTo(file, true));  // the link would name itself
  // The source has to be checked before the target is cleared away, or x would be lost to a file
  // that doesn't exist.
  EXPECT_FALSE(missing.MoveTo(file, true));
  EXPECT_FALSE(missing.CopyTo(file, "", true));
  // The target lies inside the folder that is to be moved, so it would have to contain itself.
  EXPECT_FALSE(folder.MoveTo(At("d/x/d"), true));
  EXPECT_FALSE(folder.CopyTo(At("d/x/d"), "", true));  // into itself
  EXPECT_FALSE(folder.MoveTo(file, true));
  EXPECT_FALSE(folder.CopyTo(file, "", true));

  EXPECT_EQ(Read("x"), "x");
  EXPECT_EQ(Read("d/x/inside"), "inside");
  EXPECT_EQ(Names(), (Texts{"d", "link", "x"}));
  EXPECT_EQ(Names("d/x"), (Texts{"inside"}));
}

TEST_F(PathFiles, KeepsTheOldFileWhenTheDiskIsFull) {
  const JOV_Path old = Make("old", "old"), big = Make("big", std::string(100'000, 'x'));
  {
    // Both contents have 100,000 bytes and the limit is 10,000, so each operation fails partway.
    // The inner scope ends the limit before the results are looked at.
    const FullDisk full(10'000);
    EXPECT_FALSE(old.WriteFile(std::string(100'000, 'y'), true));
    EXPECT_FALSE(big.CopyTo(old, "", true));
    EXPECT_FALSE(At("").CopyTo(m_sFolder + "-copy", "", true));
  }
  EXPECT_EQ(Read("old"), "old");
  // No half-written helper file may stay beside the old one.
  EXPECT_EQ(Names(), (Texts{"big", "old"}));
  EXPECT_FALSE(JOV_Path(m_sFolder + "-copy").FileExists());
}

TEST_F(PathFiles, CopiesFoldersWithTheirLinks) {
  Make("a/deep/file", "1");
  Make("a/.hidden", "2");
  // The link holds the relative text "deep", which is looked up from the link's own folder; in the
  // copy it therefore names b/deep.
  ASSERT_TRUE(JOV_Path("deep").CreateShortcut(At("a/link")));
  JOV_Path copy;
  // With a name given, the copy becomes b inside the target folder, and the last argument receives
  // its path.
  ASSERT_TRUE(At("a/").CopyTo(m_sFolder, "b", false, &copy));
  EXPECT_EQ(copy.GetPathText(), At("b").GetPathText());
  EXPECT_EQ(Names("b"), (Texts{".hidden", "deep", "link"}));
  EXPECT_TRUE(At("b/link").IsShortcut());
  EXPECT_EQ(Read("b/link/file"), "1");
  // The name for the copy must be a plain one; a step upwards is refused.
  EXPECT_FALSE(At("a").CopyTo(At("b"), "../c", false));

  // What is named itself is copied, not the link to it.
  ASSERT_TRUE(At("a/link").CopyTo(At("c"), "", false));
  EXPECT_FALSE(At("c").IsShortcut());
  EXPECT_EQ(Read("c/file"), "1");
}

TEST_F(PathFiles, CopiesOfPrivateFilesArePrivate) {
  const JOV_Path file = Make("private", "x");
  // The second round starts from a file that its owner can only read, yet the copy is writable for
  // the owner. In both rounds group and others get no rights.
  for (const int mode : {0600, 0400}) {
    ASSERT_EQ(chmod(file.GetPathText().c_str(), mode), 0);
    ASSERT_TRUE(file.CopyTo(At("copy"), "", true));
    struct stat info = {};
    stat(At("copy").GetPathText().c_str(), &info);
    EXPECT_EQ(info.st_mode & 0777, 0600);
  }
}

TEST_F(PathFiles, MovesToAnotherDisk) {
  // This is usually a file system in memory with a device number of its own. A rename can't cross
  // devices, so the move has to copy and then delete.
  std::string other = "/dev/shm/marlune-test-XXXXXX";
  struct stat here = {}, there = {};
  if (!mkdtemp(other.data())) GTEST_SKIP() << "no second disk";
  stat(m_sFolder.c_str(), &here);
  stat(other.c_str(), &there);
  Make("folder/file", "1");
  JOV_Path folder = At("folder"), file = Make("file", "2");
  // On a machine where both places share a device the checks are skipped, since a plain rename
  // would pass them.
  if (here.st_dev != there.st_dev) {
    EXPECT_TRUE(folder.MoveTo(other, false));
    EXPECT_TRUE(file.MoveTo(other, false));
    EXPECT_EQ(file.ReadFile(), "2");
    EXPECT_EQ(JOV_Path(other + "/folder/file").ReadFile(), "1");
    EXPECT_EQ(Names(), Texts());
  }
  // The folder lies outside the test folder, so it is removed here.
  fs::remove_all(other);
}

TEST_F(PathFiles, DeletesLinksAndNeverWhatTheyName) {
  Make("precious/file", "1");
  Make("d/file", "");
  Make("d/sub/file", "");
  ASSERT_TRUE(At("precious").CreateShortcut(At("d/link")));
  ASSERT_TRUE(At("precious").CreateShortcut(At("link")));

  // Without the flag, files and links go but subfolders stay with all they hold; with it, the
  // subfolders go too.
  EXPECT_TRUE(At("d").DeleteFolderContents(false));
  EXPECT_EQ(Names("d"), (Texts{"sub"}));
  EXPECT_EQ(Names("d/sub"), (Texts{"file"}));
  ASSERT_TRUE(At("precious").CreateShortcut(At("d/sub/link")));
  EXPECT_TRUE(At("d").DeleteFolderContents(true));
  EXPECT_EQ(Names("d"), Texts());

  // Emptying a folder through a link to it is refused, because the files belong to the folder it
  // names.
  EXPECT_FALSE(At("link").DeleteFolderContents(true));
  // With a slash at the end the system would follow the link to the folder; DeleteFile must still
  // remove the link alone.
  EXPECT_TRUE(At("link/").DeleteFile());
  EXPECT_EQ(Names(), (Texts{"d", "precious"}));
  EXPECT_EQ(Read("precious/file"), "1");
}

TEST_F(PathFiles, DeletesFullFoldersOnlyWhenForced) {
  // A hidden file counts as content, so the unforced DeleteFolder fails.
  Make("d/.hidden", "");
  EXPECT_FALSE(At("d").DeleteFolder());
  EXPECT_FALSE(At("d/.hidden").DeleteFolder(true));
  JOV_PathList list;
  list.Add(At("d"));
  list.Add(Make("file", ""));
  // The list deletes without force: the file goes, while the folder that isn't empty stays.
  list.DeleteAllFromDisk();
  EXPECT_EQ(Names(), (Texts{"d"}));
  EXPECT_TRUE(At("d").DeleteFolder(true));
  EXPECT_TRUE(At("d").DeleteFile());  // nothing left to delete

  // Only one level is made at a time, so a missing parent is a failure, while a folder that
  // already exists is a success.
  EXPECT_FALSE(At("new/sub").CreateFolder());
  EXPECT_TRUE(At("new").CreateFolder());
  EXPECT_TRUE(At("new").CreateFolder());
  Make("file", "");
  EXPECT_FALSE(At("file").CreateFolder());
}

TEST_F(PathFiles, FindsTheFoldersOfTheProgram) {
  JOV_Path path;
  ASSERT_TRUE(SetAppTempSubfolder("_marlune2"));
  EXPECT_EQ(GetLastTempFolderError(), 0);
  // Copied into a string, because setenv may invalidate the pointer that getenv returned.
  const std::string home = std::getenv("MARLUNE_HOME");
  // Nothing can be created under /sys, so the call fails, and the error kept must be more telling
  // than a missing folder.
  setenv("MARLUNE_HOME", "/sys/closed", 1);
  EXPECT_FALSE(SetAppTempSubfolder("_marlune2"));
  EXPECT_NE(GetLastTempFolderError(), 0);
  EXPECT_NE(GetLastTempFolderError(), ENOENT);
  setenv("MARLUNE_HOME", home.c_str(), 1);
  ASSERT_TRUE(path.SetTempFilePath("a.bmp", true));
  EXPECT_TRUE(path.GetPathText().ends_with("/_marlune2/a.bmp"));
  // The path is both source and result, so it must be read before it is overwritten.
  EXPECT_TRUE(path.GetParentFolder(path));
  ASSERT_TRUE(path.SetSystemFolder(platform::Folder::kDesktop));
  EXPECT_TRUE(path.GetPathText().ends_with("/"));
  EXPECT_TRUE(path.FolderExists());
  EXPECT_TRUE(path.SetResourcePath("en.lproj"));
  // A failed lookup leaves the path as it was, which the next line checks.
  EXPECT_FALSE(path.SetResourcePath("no such file"));
  EXPECT_EQ(path.GetFileName(), "en.lproj");
}

TEST_F(PathFiles, GoToTheBinWhereTheDesktopFindsThem) {
  const std::string home = std::getenv("MARLUNE_HOME");
  setenv("MARLUNE_HOME", At("home").GetPathText().c_str(), 1);
  // Both rounds bin a file of the same name; the second gets a number before its extension instead
  // of replacing the first.
  for (const char* text : {"first", "second"})
    EXPECT_TRUE(Make("Türschild 5%.txt", text).MoveFileToTrash());
  EXPECT_FALSE(At("Türschild 5%.txt").MoveFileToTrash()) << "nothing there any more";
  EXPECT_EQ(Names("home/data/Trash/files"), (Texts{"Türschild 5% 2.txt", "Türschild 5%.txt"}));
  EXPECT_EQ(Read("home/data/Trash/files/Türschild 5% 2.txt"), "second");
  // In the note's path each byte outside the plain set is percent-encoded: ü is C3 BC, the space
  // 20 and the percent sign 25, while slashes stay. The date varies, so only the beginning is
  // compared.
  const std::string note = Read("home/data/Trash/info/Türschild 5%.txt.trashinfo");
  EXPECT_EQ(
      note.find("[Trash Info]\nPath=" + m_sFolder + "/T%C3%BCrschild%205%25.txt\nDeletionDate="),
      0u)
      << note;

  const std::string longName(250, 'n');  // leaves no room for the note's name
  // 250 characters and the 10 of ".trashinfo" make 260, more than the usual limit of 255 for a
  // name. Without its note the file must not be moved.
  EXPECT_FALSE(Make(longName, "kept").MoveFileToTrash());
  // The home now lies below a regular file, so no bin can be made there, and a.txt has to stay
  // where it is.
  setenv("MARLUNE_HOME", (At(longName).GetPathText() + "/none").c_str(), 1);
  EXPECT_FALSE(Make("a.txt", "kept").MoveFileToTrash());
  EXPECT_EQ(Read(longName) + Read("a.txt"), "keptkept");
  setenv("MARLUNE_HOME", home.c_str(), 1);
}

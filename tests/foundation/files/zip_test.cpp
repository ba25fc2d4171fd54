/*
 * Packs files with ZipFiles, often changes the archive's bytes by hand, and checks what listing
 * and unpacking make of them. The fixture keeps the sources, the archive and the unpacking target
 * in separate places. Pack creates archives with names that the disk or the packer wouldn't
 * provide, such as paths leading upwards. Other tests patch fields at the fixed offsets of the ZIP
 * format, counted from the signatures PK 1 2 of a directory line and PK 5 6 of the end record.
 */
#include <array>
#include <filesystem>

#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/stat.h>

#include "foundation/files/zip_archive.h"
#include "support/full_disk.h"
#include "support/source_folder.h"
#include "support/test_home.h"

using testing::ElementsAre;

namespace {

class Zip : public testing::Test {
 protected:
  JOV_Path Write(const std::string& name, const std::string& content) {
    const JOV_Path file(folder + "/" + name);
    EXPECT_TRUE(file.WriteFile(content, true));
    return file;
  }
  // Packs files with these names and contents, and then puts other names of the same length in.
  JOV_Path Pack(const std::vector<std::pair<std::string, std::string>>& files) {
    JOV_PathList list;
    std::vector<std::string> written;
    for (const auto& [name, content] : files) {
      // Slashes, dots and bytes beyond ASCII become underscores, so the packer sees a harmless
      // name in a flat folder; "../evil.txt" is written as "___evil_txt".
      std::string plain = name;
      for (char& c : plain)
        if (c == '/' || c == '\\' || c == '.' || (c & 0x80)) c = '_';
      list.Add(Write(plain, content));
      written.push_back(plain);
    }
    EXPECT_TRUE(ZipFiles(list, archive));
    std::string bytes = *archive.ReadFile();
    // Each name stands in the file's own header and again in the directory, and both are replaced.
    // Equal lengths keep all offsets valid. The search resumes at the same place, so each name
    // needs at least one character that was changed above.
    for (size_t i = 0; i < files.size(); ++i)
      for (size_t at = 0; (at = bytes.find(written[i], at)) != std::string::npos;)
        bytes.replace(at, written[i].size(), files[i].first);
    EXPECT_TRUE(archive.WriteFile(bytes, true));
    return archive;
  }
  // Gives "(none)" for a file that isn't there, which sets it apart from an empty one.
  std::string Unpacked(const std::string& name) {
    return JOV_Path(target + "/" + name).ReadFile().value_or("(none)");
  }

  std::string folder = MakeTestFolder(), target = MakeTestFolder();
  JOV_Path archive{MakeTestFolder() + "/a.zip"};
};

}  // namespace

TEST_F(Zip, BringsFilesBack) {
  JOV_PathList files;
  const std::string text(200'000, 'x');
  files.Add(Write("notes.txt", text));
  files.Add(Write("größe 日本.svg", "<svg/>"));
  // A missing file is passed over and the rest is still packed.
  files.Add(folder + "/missing.txt");
  files.Add(Write("empty", ""));
  ASSERT_TRUE(ZipFiles(files, archive));
  // 200,000 equal characters must shrink to almost nothing, which shows that text is really
  // compressed.
  EXPECT_LT(archive.ReadFile()->size(), 2000u);
  std::vector<std::string> names;
  ASSERT_TRUE(ListZipEntries(archive, names));
  EXPECT_THAT(names, ElementsAre("notes.txt", "größe 日本.svg", "empty"));
  ASSERT_TRUE(UnzipArchive(archive, target));
  EXPECT_EQ(Unpacked("notes.txt"), text);
  EXPECT_EQ(Unpacked("größe 日本.svg"), "<svg/>");
  EXPECT_EQ(Unpacked("empty"), "");
}

TEST_F(Zip, WritesWhatOtherProgramsExpect) {
  JOV_PathList files;
  files.Add(Write("a.zip", "12345"));
  // 2 January 2024, 13:45:31 UTC
  const timespec times[2] = {{1704203131, 0}, {1704203131, 0}};
  // DOS time counts in steps of two seconds, so 31 becomes 30: 13 * 2048 + 45 * 32 + 15 = 28079,
  // or 0x6DAF. The date is 44 * 512 + 1 * 32 + 2 = 0x5822, with years counted from 1980. Both are
  // stored low byte first.
  ASSERT_EQ(utimensat(AT_FDCWD, files.GetAt(0)->GetPathText().c_str(), times, 0), 0);
  ASSERT_TRUE(ZipFiles(files, archive));
  const std::string bytes = *archive.ReadFile();
  EXPECT_EQ(bytes.size(), 139u);
  // The two zero bytes before the time are the method: a .zip is stored as it is, not compressed
  // once more.
  EXPECT_EQ(bytes.substr(0, 14), std::string("PK\3\4\x14\0\0\0\0\0\xAF\x6D\x22\x58", 14));
  EXPECT_EQ(bytes.substr(57, 10), std::string("PK\1\2\x17\x0B\x14\0\0\0", 10));
  // Zeroed times mean 1970, but DOS dates begin in 1980. The date is raised to 1 January 1980: 1 *
  // 32 + 1 = 33, or 0x21.
  files.Clear();
  files.Add(Write("a.txt", "12345"));
  ASSERT_EQ(utimensat(AT_FDCWD, files.GetAt(0)->GetPathText().c_str(),
                      std::array<timespec, 2>().data(), 0),
            0);
  ASSERT_TRUE(ZipFiles(files, archive));
  // Level 8, deflated, and the first day there is.
  EXPECT_EQ(archive.ReadFile()->substr(6, 8), std::string("\2\0\x8\0\0\0\x21\0", 8));
}

TEST_F(Zip, UnpacksFoldersAndKeepsWhatIsThere) {
  Pack({{"a/b/c.txt", "one"}, {"./a\\d.txt", "two"}, {"a/empty/", ""}, {"./", ""}});
  std::vector<std::string> names;
  ASSERT_TRUE(ListZipEntries(archive, names));
  // Names come back with forward slashes and without "./"; the entry that consists of nothing else
  // disappears.
  EXPECT_THAT(names, ElementsAre("a/b/c.txt", "a/d.txt", "a/empty/"));
  ASSERT_TRUE(UnzipArchive(archive, target));
  EXPECT_EQ(Unpacked("a/b/c.txt"), "one");
  EXPECT_EQ(Unpacked("a/d.txt"), "two");
  EXPECT_TRUE(JOV_Path(target + "/a/empty").FolderExists());
  ASSERT_TRUE(JOV_Path(target + "/a/b/c.txt").WriteFile("mine", true));
  // Keeping an existing file is no failure: the call still returns true, and only the third
  // argument allows replacing.
  ASSERT_TRUE(UnzipArchive(archive, target));
  EXPECT_EQ(Unpacked("a/b/c.txt"), "mine");
  ASSERT_TRUE(UnzipArchive(archive, target, true));
  EXPECT_EQ(Unpacked("a/b/c.txt"), "one");
  // The target folder itself is not created.
  EXPECT_FALSE(UnzipArchive(archive, target + "/missing"));
}

TEST_F(Zip, LeavesOutWhatAMacAdds) {
  Pack({{"Set/a.svg", "<svg/>"}, {"__MACOSX/Set/._a.svg", "attributes"}});
  std::vector<std::string> names;
  ASSERT_TRUE(ListZipEntries(archive, names));
  EXPECT_THAT(names, ElementsAre("Set/a.svg"));
  ASSERT_TRUE(UnzipArchive(archive, target));
  EXPECT_EQ(Unpacked("Set/a.svg"), "<svg/>");
  EXPECT_FALSE(JOV_Path(target + "/__MACOSX").FolderExists());
}

TEST_F(Zip, StaysInItsFolder) {
  // Each name climbs out of the target, one of them with a backslash, and the whole call fails.
  for (const char* name : {"../evil.txt", "a/../../evil", "..\\evil.txt"}) {
    Pack({{name, "evil"}});
    EXPECT_FALSE(UnzipArchive(archive, target, true)) << name;
  }
  // Slashes at the start are dropped and double ones joined, so an absolute name lands below the
  // target.
  Pack({{"//tmp//evil", "evil"}});
  EXPECT_TRUE(UnzipArchive(archive, target, true));
  EXPECT_EQ(Unpacked("tmp/evil"), "evil");
  namespace fs = std::filesystem;
  // One step too far up would end beside the target, so its parent is searched. The packed sources
  // have an underscore before "evil" and so don't match.
  for (const auto& item : fs::recursive_directory_iterator(fs::path(target).parent_path())) {
    const std::string path = item.path().string();
    EXPECT_TRUE(path.starts_with(target) || path.find("/evil") == std::string::npos) << path;
  }
}

TEST_F(Zip, FollowsNoLinkOutOfItsFolder) {
  const std::string outside = MakeTestFolder();
  // One link leads to a folder outside, the other to a file outside that doesn't exist yet and
  // that writing through the link would create.
  std::filesystem::create_directory_symlink(outside, target + "/door");
  std::filesystem::create_symlink(outside + "/new", target + "/pointer.txt");
  // Overwriting is allowed here, so the refusal can't come from the rule that existing files are
  // kept.
  EXPECT_FALSE(UnzipArchive(Pack({{"door/new", "x"}}), target, true));
  EXPECT_FALSE(UnzipArchive(Pack({{"pointer.txt", "x"}}), target, true));
  EXPECT_TRUE(std::filesystem::is_empty(outside));
}

TEST_F(Zip, ReadsLongHeadersAndRefusesUnknownPacking) {
  ASSERT_TRUE(UnzipArchive(InSourceTree("tests/foundation/data/zip64.zip"), target));
  EXPECT_EQ(Unpacked("star.txt"), "star");
  const std::string heart = Unpacked("heart.txt");
  EXPECT_EQ(heart.size(), 1200u);
  EXPECT_FALSE(UnzipArchive(InSourceTree("tests/foundation/data/bzip2.zip"), target, true));
  // Although overwriting was on, the file from the first archive is unchanged.
  EXPECT_EQ(Unpacked("heart.txt"), heart);
}

TEST_F(Zip, FindsSizesAndPlacesThatStandOnlyInTheLongField) {
  const std::string text(3000, '1');
  const std::string plain = *Pack({{"one.txt", text}, {"two.gz", "stored"}}).ReadFile();
  // These offsets count inside a directory line: packed size at 20, full size at 24, place of the
  // file's header at 42, and the length of the extra field at 30.
  const size_t directory = plain.find("PK\1\2"), end = plain.find("PK\5\6");
  // Of the size, the packed size and the place, in the field's order.
  for (const std::vector<size_t>& moved : {std::vector<size_t>{24, 20, 42}, {42}, {20}}) {
    std::string bytes = plain.substr(0, directory), last = plain.substr(end);
    for (size_t at = directory, next; at < end; at = next) {
      // For the last line find returns npos, the largest value, so min picks the end of the
      // directory.
      next = std::min(plain.find("PK\1\2", at + 1), end);
      std::string line = plain.substr(at, next - at);
      // Adds an extra field with id 1 and 8 bytes per moved value. With three values that is 4 +
      // 24, so the line grows by 28 bytes.
      line += {1, 0, char(8 * moved.size()), 0};
      line[30] = char(line[30] + 4 + 8 * moved.size());
      for (const size_t place : moved) {
        // The value is copied first, widened to 8 bytes with zeros, and only then overwritten with
        // FF, the mark that sends the reader to the long field.
        line += line.substr(place, 4) + std::string(4, '\0');
        line.replace(place, 4, 4, '\xFF');
      }
      bytes += line;
    }
    // The end record needs the new size of the directory. Only its low byte is written, so the
    // directory has to stay under 256 bytes; its start doesn't move.
    last[12] = char(bytes.size() - directory);
    ASSERT_TRUE(archive.WriteFile(bytes + last, true));
    target = MakeTestFolder();
    ASSERT_TRUE(UnzipArchive(archive, target)) << moved[0];
    EXPECT_EQ(Unpacked("one.txt"), text);
    EXPECT_EQ(Unpacked("two.gz"), "stored");
    EXPECT_EQ(ReadFirstZipEntry(bytes + last, text.size()), text);
  }
}

TEST_F(Zip, ListsTheMostEntriesThatAPlainArchiveHolds) {
  // One entry's line of the directory, 65,535 times.
  const std::string one = *Pack({{"only.txt", ""}}).ReadFile();
  const size_t directory = one.find("PK\1\2"), end = one.find("PK\5\6");
  std::string bytes = one.substr(0, directory), last = one.substr(end);
  // All the lines point to the same single header, which keeps the archive small enough to build
  // in memory.
  for (int i = 0; i < 65'535; ++i) bytes += one.substr(directory, end - directory);
  // Sets both entry counts to 0xFFFF, which is 65,535. The same value can announce a longer count
  // elsewhere, but there is none here, so it has to be taken as it stands.
  last.replace(8, 4, 4, '\xFF');
  // Writes the directory's size into four bytes, lowest first.
  for (int i = 0; i < 4; ++i) last[12 + i] = char((bytes.size() - directory) >> 8 * i);
  ASSERT_TRUE(archive.WriteFile(bytes + last, true));
  std::vector<std::string> names;
  EXPECT_TRUE(ListZipEntries(archive, names));
  EXPECT_EQ(names.size(), 65'535u);
}

TEST_F(Zip, MakesNoArchiveOfNothing) {
  JOV_PathList files;
  files.Add(folder + "/missing.txt");
  EXPECT_FALSE(ZipFiles(files, archive));
  EXPECT_FALSE(archive.FileExists());
}

TEST_F(Zip, ReadsOldNames) {
  // The bytes 94 and E1 are ö and ß in code page 437, which ZIP uses for names not marked as
  // UTF-8. The literal is split because the e after E1 would be read as another hex digit.
  Pack(
      {{"gr\x94\xE1"
        "e.txt",
        "x"}});
  ASSERT_TRUE(UnzipArchive(archive, target));
  EXPECT_EQ(Unpacked("größe.txt"), "x");
}

TEST_F(Zip, RefusesDamage) {
  Pack({{"one.txt", std::string(3000, '1')}, {"two.txt", "2"}});
  const std::string whole = *archive.ReadFile();
  std::string wrong = whole;
  wrong[14] ^= 1;  // the checksum in the first header is not looked at, that of the directory is
  const size_t directory = whole.find("PK\1\2");
  wrong[directory + 16] ^= 1;
  std::string lie = whole;
  // 3000 is 0xBB8; with its low byte set to 1 the directory claims 0xB01, or 2817 bytes, and the
  // unpacked text no longer fits.
  lie[directory + 24] = 1;  // its size
  // The second half held the end record, without which the directory can't be found.
  const std::string cut = whole.substr(0, whole.size() / 2);
  for (const std::string& bytes : {wrong, lie, cut, std::string("no archive"), std::string()}) {
    ASSERT_TRUE(archive.WriteFile(bytes, true));
    const std::string empty = MakeTestFolder();
    EXPECT_FALSE(UnzipArchive(archive, empty));
    EXPECT_TRUE(std::filesystem::is_empty(empty));
  }
  std::vector<std::string> names{"old"};
  // The archive is still the empty file from the last round. A failed listing must also clear
  // names that were there before.
  EXPECT_FALSE(ListZipEntries(archive, names));
  EXPECT_TRUE(names.empty());
  EXPECT_FALSE(ListZipEntries(folder, names));
}

TEST_F(Zip, KeepsTheOldArchiveWhenTheNewOneDoesNotFit) {
  JOV_PathList files;
  std::string noise;
  // The unsigned product wraps round, which is well defined and gives the same bytes in each run.
  for (uint32_t i = 0; i < 300'000; ++i) noise += static_cast<char>(i * i >> 7);
  // A .zip is stored uncompressed, so the archive needs over 300,000 bytes and can't stay within
  // the limit of 100,000.
  files.Add(Write("noise.zip", noise));
  ASSERT_TRUE(archive.WriteFile("old", true));
  {
    const FullDisk full(100'000);
    EXPECT_FALSE(ZipFiles(files, archive));
  }
  EXPECT_EQ(archive.ReadFile(), "old");
}

TEST(ZipNames, ShareOneFolderOrNone) {
  // The folder's own entry "top/" counts as lying in it. Case matters, and "topping" shows that
  // the whole first part of a name is compared.
  EXPECT_EQ(GetZipCommonFolder({"top/a.svg", "top/sub/c.svg", "top/"}), "top");
  EXPECT_FALSE(GetZipCommonFolder({"top/a.svg", "Top/b.svg"}));
  EXPECT_FALSE(GetZipCommonFolder({"top/a.svg", "readme.txt"}));
  EXPECT_FALSE(GetZipCommonFolder({"top/a.svg", "topping/a.svg"}));
  EXPECT_FALSE(GetZipCommonFolder({}));
}

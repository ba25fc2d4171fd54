/*
 * Checks how paths are split, joined, compared and made relative, and how they carry a place in a
 * cloud storage. Much of it is work on the text alone, with paths that need not exist. Where the
 * disk decides, as for names that differ only in case or a base that is a folder, the tests create
 * real files and folders first.
 */
#include "foundation/files/path.h"

#include <filesystem>

#include <gtest/gtest.h>

#include "foundation/files/path_list.h"
#include "support/test_home.h"

TEST(Path, TakesTextsApart) {
  // Only the last dot starts an extension, and a slash at the end is ignored. A name that begins
  // with its only dot keeps it in the bare name, yet still reports an extension.
  const struct {
    const char* path;
    const char* folder;
    const char* name;
    const char* bare;
    const char* extension;
  } cases[] = {
      {"/a/b.png", "/a", "b.png", "b", "png"},
      {"/a/archive.tar.gz", "/a", "archive.tar.gz", "archive.tar", "gz"},
      {"/a/b/", "/a", "b", "b", ""},
      {"/README", "/", "README", "README", ""},
      {"/a/.hidden", "/a", ".hidden", ".hidden", "hidden"},
      {"/12:30.svg", "/", "12:30.svg", "12:30", "svg"},
      {"b.png", "", "b.png", "b", "png"},
      {"/", "/", "", "", ""},
      {"", "", "", "", ""},
  };
  for (const auto& c : cases) {
    const JOV_Path path(c.path);
    EXPECT_EQ(path.GetDirectory(), c.folder) << c.path;
    EXPECT_EQ(path.GetFileName(), c.name) << c.path;
    EXPECT_EQ(path.GetFileName(JOV_Path::kWithoutExtension), c.bare) << c.path;
    EXPECT_EQ(path.GetExtension(), c.extension) << c.path;
  }
  EXPECT_EQ(JOV_Path("/a/b.png").GetDirectory(JOV_Path::kWithSlash), "/a/");
  EXPECT_EQ(JOV_Path("/b.png").GetDirectory(JOV_Path::kWithSlash), "/");
  EXPECT_EQ(JOV_Path("/a/b.png").GetExtension(JOV_Path::kWithDot), ".png");
}

TEST(Path, PutsTextsTogether) {
  // Applies one change to a fresh path and returns the resulting text, so each line below is
  // independent of the others.
  const auto changed = [](const char* text, auto change) {
    JOV_Path path(text);
    change(path);
    return path.GetPathText();
  };
  const auto png = [](JOV_Path& path) { path.ChangeExtension("png"); };
  EXPECT_EQ(changed("/a/b.jpeg", png), "/a/b.png");
  // The dot belongs to the folder, so the extension is added to c and the folder stays untouched.
  EXPECT_EQ(changed("/a.b/c", png), "/a.b/c.png");
  EXPECT_EQ(changed("", png), "");
  EXPECT_EQ(changed("/a/b.jpeg", [](JOV_Path& p) { p.ChangeExtension(".png"); }), "/a/b.png");

  const auto name = [](JOV_Path& path) { path.SetFileName("c.txt"); };
  EXPECT_EQ(changed("/a/b.txt", name), "/a/c.txt");
  // A slash at the end means there is no file name yet, so the new one is added and a is not
  // replaced.
  EXPECT_EQ(changed("/a/", name), "/a/c.txt");
  EXPECT_EQ(changed("/b", name), "/c.txt");
  EXPECT_EQ(changed("", name), "c.txt");

  const auto slash = [](JOV_Path& path) { path.AddTrailingSlash(); };
  // Repeated slashes and a closing backslash shrink to one slash.
  for (const char* text : {"/a", "/a//", "/a\\"}) EXPECT_EQ(changed(text, slash), "/a/");
  EXPECT_EQ(changed("/", slash), "/");
  // An empty path stays empty; a slash would turn it into the root.
  EXPECT_EQ(changed("", slash), "");
}

TEST(Path, FindsFilesRelativeToAnother) {
  const JOV_Path project("/u/me/Docs/p.dravo");
  // Each row is tested both ways: made relative, then resolved back to the same target. Docs2
  // shows that whole folder names are compared, not beginnings of text. For /Volumes, three steps
  // lead up from Docs through me and u to the root.
  const struct {
    const char* target;
    const char* relative;
  } cases[] = {
      {"/u/me/Docs/img.png", "./img.png"},
      {"/u/me/Docs/images/img.png", "./images/img.png"},
      {"/u/me/Pictures/img.png", "../Pictures/img.png"},
      {"/u/me/Docs2/img.png", "../Docs2/img.png"},
      {"/u/me/img.png", "../img.png"},
      {"/Volumes/X/img.png", "../../../Volumes/X/img.png"},
      {"", ""},
  };
  for (const auto& c : cases) {
    const std::string relative = JOV_Path::MakeRelativePathText(project, c.target);
    EXPECT_EQ(relative, c.relative);
    EXPECT_EQ(JOV_Path::ResolveRelativePathText(relative, project), c.target);
  }
  // Backslashes in a stored relative path count as separators too.
  EXPECT_EQ(JOV_Path::ResolveRelativePathText("..\\Pictures\\img.png", project),
            "/u/me/Pictures/img.png");
  // More steps upwards than there are folders end at the root.
  EXPECT_EQ(JOV_Path::ResolveRelativePathText("../../..", "/a/f"), "/");
  const std::string folder = MakeTestFolder();
  EXPECT_EQ(JOV_Path::ResolveRelativePathText("a/.././b.png", folder + "/"), folder + "/b.png");
  // The base is an existing folder without a slash, so it is itself the starting point; for a file
  // it would be the folder around it.
  EXPECT_EQ(JOV_Path::ResolveRelativePathText(".", folder), folder + "/");
  // A base that is itself relative is taken from the current folder, so ".." leads to that
  // folder's parent.
  const std::string here = std::filesystem::current_path().parent_path().string();
  for (const char* base : {"p.dravo", "./p.dravo"})
    EXPECT_EQ(JOV_Path::ResolveRelativePathText("../img.png", base), here + "/img.png");
}

TEST(Path, ComparesNamesWithoutCaseButKeepsTwoFilesApart) {
  EXPECT_TRUE(JOV_Path("/Users/Me/Docs/").Equals("/users/me/docs"));
  EXPECT_FALSE(JOV_Path("/a/b").Equals("/a/b/c"));
  JOV_PathList list;
  // Neither path exists, so only the text counts: the slash at the end and the case make no
  // difference.
  EXPECT_TRUE(list.AddUnique("/a/b.png/"));
  EXPECT_FALSE(list.AddUnique("/a/B.png"));

  const std::string folder = MakeTestFolder();
  const JOV_Path upper(folder + "/A.png"), lower(folder + "/a.png"), link(folder + "/link");
  // This needs a file system that tells upper from lower case; elsewhere the second write would
  // find the first file and fail.
  ASSERT_TRUE(upper.WriteFile("1", false) && lower.WriteFile("2", false));
  EXPECT_FALSE(upper.Equals(lower));
  ASSERT_TRUE(upper.CreateShortcut(link));
  EXPECT_TRUE(link.IsSameFile(upper));
  EXPECT_FALSE(link.IsSameFile(lower));
}

TEST(Path, CarriesItsPlaceInACloudStorage) {
  JOV_Path path("/cache/17.dravo");
  path.SetCloudType(JOV_Path::kGoogleDrive, "/Signs/Shop.dravo");
  path.GetCloudData()->id = "17";
  // The cloud data must come along with the copy; the original keeps its own for the checks
  // further down.
  JOV_Path copy = path;
  EXPECT_EQ(copy.GetLocationType(), JOV_Path::kGoogleDrive);
  EXPECT_EQ(copy.GetCloudData()->id, "17");
  EXPECT_EQ(copy.GetFileName(), "17.dravo");
  EXPECT_EQ(copy.GetFileName(JOV_Path::kCloudName), "Shop.dravo");
  // The result is false, yet the linked path has moved up from /Signs/Shop.dravo to /Signs.
  EXPECT_FALSE(copy.GetParentFolder(copy));
  EXPECT_EQ(copy.GetLinkedPath(), "/Signs");

  copy.SetCloudType(JOV_Path::kSkyDrive);
  copy.GetCloudData()->id = "folder";
  // The object is its own folder argument, so its id must be read before it is cleared. The new
  // file has no id yet, and the folder's id becomes that of its parent.
  copy.SetFolderAndFileName("New.dravo", copy);
  EXPECT_EQ(copy.GetCloudData()->id, "");
  EXPECT_EQ(copy.GetCloudData()->parentIds, std::vector<std::string>{"folder"});

  path.SetBookmarkData("bytes");
  EXPECT_TRUE(path.IsBookmark());
  EXPECT_FALSE(path.IsCloudPath());
  // As a bookmark the path shows the linked name without being asked for it; as a cloud path it
  // showed 17.dravo.
  EXPECT_EQ(path.GetFileName(), "Shop.dravo");

  // Assigning a local path leaves nothing of the bookmark or the linked path.
  path = JOV_Path("/local");
  EXPECT_EQ(path.GetLocationType(), JOV_Path::kLocal);
  EXPECT_FALSE(path.GetLinkedPath());
}

TEST(PathList, SortsByFileName) {
  JOV_PathList list;
  // By whole path /a/c.png would come first, so the order below shows that only the file name
  // counts.
  for (const char* path : {"/x/b.png", "/z/A.png", "/a/c.png"}) list.Add(path);
  list.Sort();
  EXPECT_STREQ(list.GetAt(0)->GetPathText().c_str(), "/z/A.png");
  EXPECT_STREQ(list.GetAt(2)->GetPathText().c_str(), "/a/c.png");
  EXPECT_EQ(list.GetAt(3), nullptr);
  EXPECT_EQ(list.GetAt(-1), nullptr);
}

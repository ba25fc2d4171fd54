/*
 * Runs the design library against a folder on disk: tests put files into designs, start a manager
 * that scans them, and look at titles, search results, marks and thumbnails. The fixture keeps the
 * index and the marks apart from each other and from the designs, so one can be spoilt while the
 * others stay. Start may be called again to play a restart. The last tests turn to design archives
 * and to the shapes and mats in the source tree.
 */
#include <gmock/gmock.h>

#include "document/objects/shape.h"
#include "formats/format_table.h"
#include "formats/other/content/content_file.h"
#include "foundation/files/path_list.h"
#include "foundation/files/zip_archive.h"
#include "imaging/media_importer.h"
#include "library/data/design_archive.h"
#include "library/data/manager.h"
#include "library/data/mats.h"
#include "platform/main_queue.h"
#include "support/source_folder.h"
#include "support/test_home.h"

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class LibraryTest : public testing::Test {
 protected:
  void SetUp() override { ASSERT_TRUE(At("designs").CreateFolder()); }

  JOV_Path At(const std::string& name) const { return m_sTop + '/' + name; }
  void AddShape(const std::string& name) {
    // Each file gets the same heart whatever its name or ending, so tests differ in names and not
    // in contents.
    const JOV_Path heart = InSourceTree("resources/Library/Hearts/Heart.svg");
    ASSERT_TRUE(At("designs/" + name).WriteFile(*heart.ReadFile(), true));
  }
  /// As after a start of the program.
  void Start() {
    // emplace destroys the former manager before it builds the next one, so two never share the
    // index and marks.
    library.emplace(LibraryKind::kDesigns, std::vector<LibraryRoot>{{At("designs"), "Mine"}},
                    At("index"), At("marks"));
    library->RefreshAndWait();
  }
  static std::vector<std::string> Titles(const JOV_VektMyLibraryManager::Entries& entries) {
    std::vector<std::string> titles;
    for (const auto& entry : entries) titles.push_back(entry->title);
    return titles;
  }
  std::vector<std::string> Favorites() {
    return Titles(library->GetMarked(LibraryMarks::kFavorites));
  }

  const std::string m_sTop = MakeTestFolder();
  std::optional<JOV_VektMyLibraryManager> library;
};

TEST_F(LibraryTest, ShowsWhatIsOnTheDiskAndSurvivesLoops) {
  ASSERT_TRUE(At("designs/sub").CreateFolder());
  for (const char* name : {"b.svg", "A.SVG", "sub/c_d.svg", ".hidden.svg", "notes.txt"})
    AddShape(name);
  ASSERT_TRUE(At("designs").CreateShortcut(At("designs/sub/loop")));
  Start();
  // An ending in capitals counts too and is left out of the title, underscores become spaces, and
  // a folder's own files come before those of its subfolders. The shortcut back to designs adds
  // nothing.
  EXPECT_THAT(Titles(library->GetEntries()), ElementsAre("A", "b", "c d"));
  ASSERT_EQ(library->GetFolders().size(), 2);
  EXPECT_THAT(Titles(library->GetEntries(library->GetFolders()[1])), ElementsAre("c d"));

  int changes = 0;
  library->m_EventChanged.Attach([&](auto) { ++changes; });
  library->RefreshAndWait();
  EXPECT_EQ(changes, 0);
  // A rename and a deletion found in one refresh raise one event, not two.
  ASSERT_TRUE(At("designs/b.svg").RenameFile("z.svg") && At("designs/A.SVG").DeleteFile());
  library->RefreshAndWait();
  EXPECT_EQ(changes, 1);
  EXPECT_THAT(Titles(library->GetEntries()), ElementsAre("z", "c d"));
}

TEST_F(LibraryTest, FavouritesSurviveMovesRestartsAndTheIndex) {
  for (const char* name : {"a.svg", "b.svg"}) AddShape(name);
  Start();
  ASSERT_TRUE(library->GetMarks().Set(LibraryMarks::kFavorites, *library->GetEntries()[1], "1"));
  library.reset();
  ASSERT_TRUE(At("designs/sub").CreateFolder());
  // Both designs have the same contents, so these alone cannot tell the moved favourite from
  // a.svg.
  ASSERT_TRUE(At("designs/b.svg").MoveTo(At("designs/sub/it's.svg"), false));
  ASSERT_TRUE(At("index").WriteFile(std::string(5000, 'x'), true));
  Start();
  EXPECT_THAT(Favorites(), ElementsAre("it's"));
  library.reset();
  EXPECT_EQ(LibraryIndex(At("index")).Load().size(), 2);
  ASSERT_TRUE(At("index").DeleteFile());
  Start();
  EXPECT_THAT(Favorites(), ElementsAre("it's"));
}

TEST_F(LibraryTest, SearchesTitlesKeywordsAndTagsAndOpensBundles) {
  JOV_VektDigiBundle bundle;
  for (const char* title : {"Rose", "../Élan"}) {
    JOV_VektDigiFile file;
    file.header = {.strTitle = title, .keywords = {{"flower"}}};
    auto shape = std::make_unique<JOV_VektObjectShape>();
    shape->GetOwnPaths().AddRect({0, 0, 9, 9});
    file.contents.SetObject(std::move(shape));
    bundle.AddFile(file);
  }
  ASSERT_TRUE(bundle.Write(At("designs/Spring.vektb")));
  AddShape("100% heart.svg");
  Start();
  // The heart lies in the folder itself and so comes before the two designs of the bundle, which
  // makes it entry 0.
  library->GetMarks().Set(LibraryMarks::kTags, *library->GetEntries()[0], "Love");
  Start();
  EXPECT_TRUE(library->GetFolders().at(1).isBundle);
  // Each word has to match somewhere, in any order and case, and the start of a word is enough:
  // flow finds the keyword flower, ros the title Rose. The name of the bundle counts too, and % or
  // a quote is searched for as a plain character.
  EXPECT_THAT(Titles(library->Search(" FLOW  ros")), ElementsAre("Rose"));
  EXPECT_THAT(Titles(library->Search("élan spring")), ElementsAre("../Élan"));
  EXPECT_THAT(Titles(library->Search("% love")), ElementsAre("100% heart"));
  EXPECT_THAT(library->Search("' OR 1=1 --"), IsEmpty());
  EXPECT_THAT(Titles(library->Search("100%_heart")), ElementsAre("100% heart"));
  // The title with ../ must not steer the unpacked file out of its folder.
  const JOV_Path member = library->GetEntries().at(2)->GetFile(m_sTop);
  EXPECT_EQ(member.GetPathText().find("../"), std::string::npos);
  EXPECT_TRUE(ImportFile(member).IsWhole());
}

TEST_F(LibraryTest, MakesOnlyThePicturesThatAreStillWanted) {
  for (const char* name : {"a.svg", "b.svg", "c.svg"}) AddShape(name);
  ASSERT_TRUE(At("designs/damaged.svg").WriteFile("<svg", false));
  Start();
  LibraryThumbnails& thumbnails = library->GetThumbnails();
  const auto entries = library->GetEntries();
  for (const auto& entry : entries) EXPECT_FALSE(thumbnails.Get(entry));
  // Get has left a wish for each entry. Forgetting them drops those not yet begun, while the first
  // is already in work; with the damaged one asked for again, two pictures result.
  thumbnails.ForgetWishes();
  thumbnails.Get(entries[3]);
  platform::ServeMainUntil([&] { return !thumbnails.IsBusy(); });
  EXPECT_EQ(thumbnails.GetCount(), 2);
  EXPECT_EQ(thumbnails.Get(entries[0])->GetWidth(), JOV_VektFileEntry::kThumbnailSize);
  EXPECT_TRUE(thumbnails.Get(entries[3])->IsEmpty());
  for (const size_t drawn : {0, 3}) {  // or the damaged one would be read in each run
    const auto stored = LibraryIndex(At("index")).FindThumbnail(*entries[drawn]);
    ASSERT_TRUE(stored);
    EXPECT_EQ(stored->empty(), drawn == 3);
  }
}

TEST_F(LibraryTest, ShowsDesignsOfHairlines) {
  ASSERT_TRUE(At("designs/box.svg")
                  .WriteFile(R"(<svg viewBox="0 0 900 900"><path fill="none"
      stroke="#000" stroke-width=".01" d="M0 0H900V900H0Z"/></svg>)",
                             true));
  Start();
  JOV_Image image;
  ASSERT_TRUE(LoadPictureData(library->GetEntries()[0]->MakeThumbnail(), image, 32));
  const long middle = image.GetHeight() / 2;
  int darkest = 0;
  // The way from the left edge to the middle crosses the left side of the box. Its line is 0.01
  // wide, so even at one pixel per unit an exact drawing would reach an alpha of just 0.01 * 255,
  // about 3.
  for (long x = 0; x < image.GetWidth() / 2; ++x)
    darkest = std::max(darkest, int(image.GetPixelPtr(x, middle)[3]));
  EXPECT_GT(darkest, 80);
}

TEST_F(LibraryTest, ShowsThickStrokesWhole) {
  ASSERT_TRUE(At("designs/ring.svg")
                  .WriteFile(R"(<svg viewBox="0 0 24 24"><circle fill="none" stroke="#000"
      stroke-width="4" cx="12" cy="12" r="8"/></svg>)",
                             true));
  Start();
  JOV_Image image;
  ASSERT_TRUE(LoadPictureData(library->GetEntries()[0]->MakeThumbnail(), image, 32));
  // Radius 8 and half of the stroke reach 10 from the centre at 12, so the ring starts at 2. A top
  // row with alpha 0 shows that the stroke is not cut off there.
  for (long x = 0; x < image.GetWidth(); ++x) EXPECT_EQ(image.GetPixelPtr(x, 0)[3], 0) << x;
}

TEST_F(LibraryTest, UnpacksArchivesOfTheDesignSites) {
  AddShape("a.dxf");
  JOV_PathList files;
  files.Add(At("designs/a.dxf"));
  ASSERT_TRUE(ZipFiles(files, At("Spring-Bundle.zip")) && ZipFiles(files, At("taxes.zip")));
  EXPECT_EQ(FindDesignSite(At("Spring-Bundle.zip")), 1);
  // The same contents as in the archive above, so here the name decides.
  EXPECT_FALSE(FindDesignSite(At("taxes.zip")));
  EXPECT_EQ(FindDesignSite(InSourceTree("tests/library_data/data/folder_of_its_own.zip")), 0);
  EXPECT_TRUE(
      UnpackDesignArchive(At("Spring-Bundle.zip"), At("site")).Equals(At("site/Spring-Bundle")));
  const auto first = At("site/Spring-Bundle/a.dxf").ReadFile();
  EXPECT_TRUE(first);

  // The same again adds nothing; another of that name comes beside it; a cancelled or damaged one
  // leaves nothing.
  const auto unpack = [&] { return UnpackDesignArchive(At("Spring-Bundle.zip"), At("site")); };
  EXPECT_TRUE(unpack().Equals(At("site/Spring-Bundle")));
  ASSERT_TRUE(At("designs/a.dxf").WriteFile("another", true) &&
              At("designs/b.zip").WriteFile("stored as it is", false));
  files.Add(At("designs/b.zip"));
  ASSERT_TRUE(ZipFiles(files, At("Spring-Bundle.zip")));
  EXPECT_TRUE(unpack().Equals(At("site/Spring-Bundle 2")));
  EXPECT_EQ(At("site/Spring-Bundle 2/a.dxf").ReadFile(), "another");
  EXPECT_EQ(At("site/Spring-Bundle/a.dxf").ReadFile(), first);
  int asked = 0;
  // Yes comes at the second question, when unpacking is already under way.
  const Cancel cancel([&] { return ++asked > 1; });
  EXPECT_TRUE(UnpackDesignArchive(At("Spring-Bundle.zip"), At("empty"), cancel).IsEmpty());
  std::string bytes = *At("Spring-Bundle.zip").ReadFile();
  // The text can be found because b.zip lies in the archive uncompressed. Changing one letter
  // touches no length, but the checksum of the entry no longer fits.
  bytes[bytes.find("stored as")] = 'S';
  ASSERT_TRUE(At("Broken-Bundle.zip").WriteFile(bytes, false));
  EXPECT_TRUE(UnpackDesignArchive(At("Broken-Bundle.zip"), At("empty")).IsEmpty());
  EXPECT_TRUE(At("empty").DeleteFolder());
}

TEST_F(LibraryTest, ShippedShapesAreClosedOutlinesOfFewNodes) {
  const LibraryContents shipped =
      ScanLibrary(LibraryKind::kDesigns, {{InSourceTree("resources/Library")}}, {});
  EXPECT_GE(shipped.entries.size(), 40);
  for (const auto& entry : shipped.entries) {
    SCOPED_TRACE(entry->title);
    const ImportResult result = ImportFile(entry->path);
    ASSERT_TRUE(result.IsWhole());
    EXPECT_NEAR(std::max(result.object->GetSize().x, result.object->GetSize().y), 3, 0.5);
    EXPECT_LT(result.object->GetNodeCount(), 160);
    result.object->VisitLeaves([](const JOV_VektObject& leaf) {
      EXPECT_TRUE(leaf.CanBeCut() && leaf.HasFill());
      const auto& paths = leaf.GetOwnPaths().GetPaths();
      // No path may cross paths[0], which is left out of the comparison with itself.
      for (const auto& path : paths)
        EXPECT_TRUE(path->IsClosed() && (path == paths[0] || !paths[0]->IntersectsPath(*path)));
    });
  }
}

TEST_F(LibraryTest, ShippedTemplatesAreDrawnInOneOfTheirSizes) {
  const JOV_Path folder = InSourceTree("resources/Mats");
  MatCatalogue catalogue(At("Mats.dat"), folder);
  for (const auto& entry : ScanLibrary(LibraryKind::kTemplates, {{folder}}, {}).entries) {
    const MatTemplate found = catalogue.Find(entry->path);
    for (const MatTemplate::View& view : found.views) {
      const JOV_Point<double> drawn = MatTemplate::Load(view)->GetSize();
      // The misses in width and height are added, so one size has to fit in both and not each in
      // another.
      EXPECT_TRUE(std::ranges::any_of(found.sizes, [&](const MatTemplate::Size& size) {
        return std::abs(size.width - drawn.x) + std::abs(size.height - drawn.y) < 0.01;
      })) << entry->title;
    }
  }
}

}  // namespace

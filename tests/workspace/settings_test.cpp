/*
 * Checks what the program keeps from one run to the next. JOV_VektAppSettings holds the values in
 * memory, and SaveAll and LoadAll carry them to and from a store of keys, which the tests also
 * open directly as JOV_Settings to damage entries or to see their stored form. The last test is
 * about working folders: a run holds a lock in its own, and the folder of another run can be
 * claimed and discarded once its lock is free.
 */
#include "foundation/settings.h"

#include <fcntl.h>
#include <gmock/gmock.h>
#include <sys/file.h>
#include <sys/stat.h>
#include <unistd.h>

#include "workspace/settings/app_folders.h"
#include "workspace/settings/app_settings.h"

namespace {

using Folders = JOV_VektAppFolders;

class AppSettings : public testing::Test {
 protected:
  // Writes the defaults back, because the tests share one store and the next would otherwise load
  // what this one left.
  ~AppSettings() override { JOV_VektAppSettings().SaveAll(); }
  static JOV_VektAppSettings Load() {
    JOV_VektAppSettings settings;
    settings.LoadAll();
    return settings;
  }
};

TEST_F(AppSettings, EveryKindOfValueComesBack) {
  JOV_VektAppSettings saved;
  saved.show_rulers = false;
  saved.nudge_increment = 1.0 / 3;
  saved.trace_m = 2;
  saved.cutmpreset_jo = 0;
  saved.export_bg_color = 0xff123456;
  saved.last_fillcolor = JOV_Color::kRed;
  saved.mainWindow = {-20, 30, 800, 600};
  saved.favorite_fonts = {"Zapf", "Äpfel"};
  saved.StoreLayout({.name = "First"});
  saved.StoreLayout({.name = "Wide", .matUnits = 2, .matWidth = 2400, .splits = {{1, 200}}});
  // The name is found despite its capitals. Once the first of the two layouts is gone, the other
  // moves up to the first place, which current_workspace shows after loading.
  saved.RemoveLayout(saved.FindLayout("FIRST"));
  ASSERT_TRUE(saved.SaveAll());

  const JOV_VektAppSettings loaded = Load();
  const auto getValues = [](const JOV_VektAppSettings& s) {
    // The tuple holds references, so the settings passed in have to outlive the comparison.
    return std::tie(s.show_rulers, s.nudge_increment, s.trace_m, s.cutmpreset_jo, s.export_bg_color,
                    s.last_fillcolor, s.mainWindow, s.favorite_fonts, s.layouts);
  };
  EXPECT_TRUE(getValues(loaded) == getValues(saved));
  EXPECT_EQ(loaded.current_workspace, JOV_VektAppSettings::kFirstSavedLayout);
  JOV_String word;
  // The store has a word for this choice and not the number 2, so changing the word would cut off
  // settings stored earlier.
  JOV_Settings().GetString("trace_m", word);
  EXPECT_EQ(word, "cs");
}

TEST_F(AppSettings, DamagedValuesGiveTheDefaults) {
  JOV_VektAppSettings().SaveAll();
  JOV_Settings store;
  store.SetString("show_rulers", "perhaps");
  store.SetString("cutmpreset_jo", "m");
  // As a divisor, zero would give no usable spacing; the grid comes back with a spacing of 1.
  store.SetLong("user_grid_hsubdivisions", 0);
  store.SetDouble("brush_thick", std::nan(""));
  // One bad entry spoils the whole rectangle of the window, which comes back empty.
  store.SetLong("lstwnd_work_w", -5);
  store.SetLong("favorite_fonts", -1);
  store.SetData("wi_val", {1, 2, 3});
  // With this key gone, the value loads as 600, a hundred times the 6 stored under last_mat_y.
  store.Remove("last_mat_yu");
  store.SetLong("last_mat_x", 12);
  store.SetLong("last_mat_y", 6);

  const JOV_VektAppSettings loaded = Load();
  EXPECT_TRUE(loaded.show_rulers);
  EXPECT_EQ(loaded.cutmpreset_jo, 1);
  EXPECT_EQ(loaded.GetGridSpacing(), 1);
  EXPECT_EQ(loaded.brush_thick, 0.25);
  EXPECT_EQ(loaded.mainWindow, JOV_Rect<long>());
  EXPECT_TRUE(loaded.favorite_fonts.empty() && loaded.networkPassword.IsEmpty());
  EXPECT_EQ(loaded.last_mat_yu, 600);
}

TEST_F(AppSettings, AResolutionThatWasStoredForAllExportsGoesOnToCount) {
  JOV_VektAppSettings().SaveAll();
  JOV_Settings().SetLong("export_dpi", 96);
  // The key for SVG has just been stored as 72 and outranks export_dpi. Once it is removed, the
  // shared value of 96 counts.
  EXPECT_EQ(Load().export_svg_dpi, 72);
  JOV_Settings().Remove("export_svg_dpi");
  EXPECT_EQ(Load().export_svg_dpi, 96);
}

TEST_F(AppSettings, SecretsAreNotStoredInTheClearAndGoWhenCleared) {
  JOV_VektAppSettings settings;
  settings.networkPassword = "open sesame";
  settings.SaveAccount(1, {"ann", "token"}, "data");
  ASSERT_TRUE(settings.SaveAll());
  platform::Bytes stored;
  JOV_Settings().GetData("wi_val", stored);
  EXPECT_THAT(std::string(stored.begin(), stored.end()), Not(testing::HasSubstr("sesame")));
  EXPECT_EQ(Load().networkPassword, "open sesame");
  EXPECT_EQ(Load().LoadAccount(1), "data");

  // The name in the store is no longer the one that the data was saved with, so the account gives
  // nothing.
  JOV_Settings().SetString("share_username2", "eve");
  EXPECT_FALSE(Load().LoadAccount(1));
  settings.networkPassword.Clear();
  settings.SaveAll();
  EXPECT_FALSE(JOV_Settings().Exists("wi_val"));
}

TEST_F(AppSettings, GridTypesSetSpacingAndSnapping) {
  JOV_VektAppSettings settings;
  // Spacings are in inches: 0.015625 is 1/64, and 0.2 / 2.54 is two millimetres. Type 10 has a
  // spacing of 0, which turns snapping off, and -1 gives the same as 25.
  const std::pair<int, double> cases[] = {{8, 0.015625}, {9, 0.015625},    {10, 0},
                                          {17, 0.25},    {25, 0.2 / 2.54}, {-1, 0.2 / 2.54}};
  for (const auto& [type, spacing] : cases) {
    settings.SetGridType(type);
    EXPECT_DOUBLE_EQ(settings.m_dGridSpacing, spacing) << type;
    EXPECT_EQ(settings.snap_grid, spacing != 0);
  }
}

TEST(AppFolders, AnotherRunsFolderIsOfferedOnlyWhenThatHasEndedAndStaysWholeUntilDiscarded) {
  ASSERT_TRUE(Folders::CreateFolders());
  EXPECT_TRUE(Folders::Get(Folders::kPrefs).FolderExists());
  const JOV_Path own = Folders::GetWorkingFolder();
  struct stat status {};
  ASSERT_EQ(stat(own.GetPathText().c_str(), &status), 0);
  EXPECT_EQ(status.st_mode & 0777, 0700u);

  const JOV_Path other = own.GetDirectory() + "/12345", work = other.GetPathText() + "/page";
  ASSERT_TRUE(other.CreateFolder() && work.WriteFile("work", false));
  ASSERT_TRUE(JOV_Path(own.GetDirectory() + "/notes").CreateFolder());
  // A lock from flock belongs to the opened file and not to the process, so this descriptor can
  // play another run that is still alive.
  const int lock = open((other.GetPathText() + "/.lock").c_str(), O_CREAT | O_RDWR, 0600);
  ASSERT_EQ(flock(lock, LOCK_EX), 0);
  EXPECT_TRUE(Folders::ClaimStaleWorkingFolders().empty());
  EXPECT_FALSE(Folders::DiscardStaleWorkingFolder(other));
  EXPECT_FALSE(Folders::DiscardStaleWorkingFolder(own));

  close(lock);
  const std::vector<JOV_Path> stale = Folders::ClaimStaleWorkingFolders();
  // That is 12345. The own folder is still in use, and notes does not have a number for a name.
  ASSERT_EQ(stale.size(), 1u);
  Folders::DeleteWorkingFolder();
  EXPECT_FALSE(own.FolderExists());
  EXPECT_TRUE(work.FileExists());
  EXPECT_TRUE(Folders::DiscardStaleWorkingFolder(stale[0]));
  EXPECT_FALSE(other.FolderExists());
}

}  // namespace

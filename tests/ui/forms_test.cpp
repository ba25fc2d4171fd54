/*
 * Checks that a language module can bring a form of its own, while a form it lacks still loads
 * from the common ones.
 */
#include <filesystem>
#include <fstream>

#include "foundation/files/path.h"
#include "foundation/localized_text.h"
#include "support/test_home.h"
#include "ui/native/form_loader.h"
#include "ui/user.h"

namespace fs = std::filesystem;

TEST(Forms, ALanguageCanHaveItsOwn) {
  const fs::path folder = fs::path(MakeTestFolder()) / "xx.lproj";
  fs::create_directories(folder / "forms");
  std::ofstream(folder / "texts.txt") << "10026\tJoo\n";
  // Another form is stored under this name, so the object name "address" proves whose file was
  // loaded.
  fs::copy_file(TEST_FORM("address.ui"), folder / "forms" / "JOVNS_Error.ui");
  ASSERT_TRUE(LoadLanguageModule(JOV_Path(folder.string())));
  const std::unique_ptr<QWidget> own(LoadForm("JOVNS_Error"));
  const std::unique_ptr<QWidget> common(LoadForm("JOVNS_PleaseWaitWindowController"));
  UnloadLanguageModule();
  ASSERT_TRUE(own && common);
  EXPECT_EQ(own->objectName(), "address");
}

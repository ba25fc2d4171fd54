/*
 * Checks the services a program takes from its system: folders, child processes, lock files, the
 * clipboard, colours and the way an application ends. The tests go through the real shell, the Qt
 * clipboard and the Qt event loop, so they need a running QGuiApplication and the usual command
 * line tools. MARLUNE_HOME must be set before the folder test reads it.
 */
#include <QClipboard>
#include <QGuiApplication>
#include <QImage>
#include <QMimeData>
#include <chrono>
#include <clocale>
#include <filesystem>

#include <gmock/gmock.h>

#include "platform/application.h"
#include "platform/clipboard.h"
#include "platform/folders.h"
#include "platform/process.h"
#include "platform/system.h"
#include "support/source_folder.h"
#include "support/test_home.h"

namespace fs = std::filesystem;

namespace platform {
namespace {

TEST(Folders, AllExistBelowTheMovedHome) {
  const std::string home = std::getenv("MARLUNE_HOME");
  for (const Folder folder : {Folder::kDocuments, Folder::kDesktop, Folder::kAppSupport,
                              Folder::kShared, Folder::kPreferences, Folder::kTemporary}) {
    const std::string path = GetFolder(folder);
    EXPECT_THAT(path, testing::StartsWith(home + "/"));
    EXPECT_TRUE(fs::is_directory(path));
  }
  // Mode 0700 keeps temporary files out of reach of other users.
  EXPECT_EQ(fs::status(GetFolder(Folder::kTemporary)).permissions(), fs::perms(0700));
  EXPECT_TRUE(fs::exists(GetFolder(Folder::kApplication) + "/platform_tests"));
}

TEST(Folders, TheResourcesAreThoseOfTheSourceTree) {
  EXPECT_EQ(GetFolder(Folder::kResources), InSourceTree("resources"));
}

TEST(Process, ReturnsOutputErrorsAndExitCode) {
  // With sh -c, the argument after the script becomes $0. Its quotes and dollar sign must arrive
  // unchanged, which they would not if the arguments were joined into one command line.
  const auto result =
      RunProcess("sh", {"-c", "printf '%s' \"$0\"; echo oops >&2; exit 3", "a \"b\" $c"});
  ASSERT_TRUE(result);
  EXPECT_EQ(result->output, "a \"b\" $c");
  EXPECT_EQ(result->errors, "oops\n");
  EXPECT_EQ(result->exitCode, 3);

  // Far more than a pipe holds by default on Linux, so the output has to be read while the child
  // is still running, or both sides would wait for each other.
  const auto big = RunProcess("head", {"-c", "3000000", "/dev/zero"});
  ASSERT_TRUE(big);
  EXPECT_EQ(big->output.size(), 3000000u);
}

TEST(Process, LaunchesByThePathAlone) {
  EXPECT_TRUE(LaunchApplicationAtPath("/bin/true"));
  // A bare name is refused although a search through PATH would find the program.
  EXPECT_FALSE(LaunchApplicationAtPath("true"));
}

TEST(Process, GivesUpOnWhatDoesNotStartOrEnd) {
  EXPECT_FALSE(RunProcess("no-such-program-anywhere", {}));
  const auto start = std::chrono::steady_clock::now();
  EXPECT_FALSE(RunProcess("sleep", {"20"}, 50));
  // A child that stays behind holds up nobody.
  EXPECT_TRUE(RunProcess("sh", {"-c", "sleep 20 & exit 0"}));
  // Both commands involve a sleep of 20 seconds, so waiting for either to finish would exceed
  // these 10.
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(10));
}

TEST(Process, ALockHasOneOwnerAndGoesWithIt) {
  const std::string file = MakeTestFolder() + "/lock";
  auto lock = LockFile::TryLock(file);
  ASSERT_TRUE(lock);
  EXPECT_FALSE(LockFile::TryLock(file));
  // The flock tool exits with 1 when the lock is taken, which shows that the lock also holds
  // against other programs.
  EXPECT_EQ(RunProcess("flock", {"-n", file, "true"})->exitCode, 1);
  lock.reset();
  EXPECT_TRUE(LockFile::TryLock(file));
}

TEST(Clipboard, HoldsSeveralTypesAndGivesPicturesAsPng) {
  // The length is given because the data begins with a zero byte, which would otherwise end the
  // string at once.
  const std::string own("\0\1own", 5);
  ASSERT_TRUE(SetClipboard({{"application/x-own", own}, {"text/plain", "Grüße"}}));
  EXPECT_THAT(ClipboardTypes(), testing::IsSupersetOf({"application/x-own", "text/plain"}));
  EXPECT_EQ(ClipboardData("application/x-own"), own);
  EXPECT_EQ(ClipboardData("text/plain"), "Grüße");
  EXPECT_EQ(ClipboardData("text/html"), std::nullopt);
  EXPECT_EQ(ClipboardPicture(), std::nullopt);
  // As many programs offer their words on Wayland.
  ASSERT_TRUE(SetClipboard({{"text/plain", "caf\xE9"}, {"text/plain;charset=utf-8", "café"}}));
  EXPECT_EQ(ClipboardData("text/plain"), "café");
  EXPECT_EQ(ClipboardPicturedText(), "café");

  QImage picture(3, 2, QImage::Format_ARGB32);
  picture.fill(Qt::red);
  QGuiApplication::clipboard()->setImage(picture);
  const auto png = ClipboardPicture();
  ASSERT_TRUE(png);
  EXPECT_EQ(QImage::fromData(QByteArray::fromStdString(*png)).size(), QSize(3, 2));
}

TEST(System, ColorsFollowLightAndDark) {
  SetDarkMode(true);
  EXPECT_TRUE(IsDarkMode());
  const uint32_t dark = GetSystemColor(SystemColor::kWindowBackground);
  SetDarkMode(false);
  EXPECT_FALSE(IsDarkMode());
  // Compares the lowest byte of the two colours, which must be smaller for the dark background.
  EXPECT_LT(dark & 0xFF, GetSystemColor(SystemColor::kWindowBackground) & 0xFF);
}

TEST(ApplicationTest, AsksBeforeItEndsAndKeepsTheDecimalPoint) {
  EXPECT_STREQ(std::localeconv()->decimal_point, ".");
  int questions = 0;
  // The first question is refused, but asks to quit again from inside the handler. That request
  // must not be lost: the second question is accepted and ends the loop with 0.
  Application::OnQuitRequest([&](auto) {
    ++questions;
    if (questions == 1) Application::QuitSoon();  // refused once, asked again
    return questions == 2;
  });
  Application::QuitSoon();
  // QuitSoon returns before asking; the question waits for the event loop.
  EXPECT_EQ(questions, 0);
  EXPECT_EQ(QGuiApplication::exec(), 0);
  EXPECT_EQ(questions, 2);
  // The handler refers to a local counter, so it must be taken away before the test returns.
  Application::OnQuitRequest(nullptr);
}

}  // namespace
}  // namespace platform

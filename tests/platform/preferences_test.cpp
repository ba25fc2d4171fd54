/*
 * Checks typed settings that are kept in one file per domain. Set and Remove show their effect in
 * Get at once, and Synchronize brings them together with the file, which other threads and
 * programs may have changed meanwhile. The tests put contents or obstacles at the paths from
 * Preferences::File and compare what Get and the file hold afterwards. Each test uses domain names
 * of its own, so that values already read for one do not reach another.
 */
#include "platform/preferences.h"

#include <chrono>
#include <filesystem>
#include <fstream>
#include <thread>

#include <gmock/gmock.h>
#include <sys/wait.h>
#include <unistd.h>

#include "platform/file_replace.h"

namespace fs = std::filesystem;

namespace {

using platform::Bytes;
using platform::Preferences;
using platform::PreferenceValue;

// Gives an empty string when the file cannot be opened, so a missing file fails a comparison with
// text.
std::string Read(const std::string& file) {
  std::ifstream in(file);
  return {std::istreambuf_iterator<char>(in), {}};
}

TEST(PreferencesTest, EveryTypeAndValueComesBack) {
  // The largest int64_t is 2^63 - 1, which a double would round to 2^63, so whole numbers must not
  // pass through one. The byte list includes 0 and 255, which plain text would not carry
  // unchanged.
  const std::vector<PreferenceValue> values = {true,
                                               false,
                                               int64_t{1},
                                               std::numeric_limits<int64_t>::min(),
                                               std::numeric_limits<int64_t>::max(),
                                               1.0,
                                               0.1,
                                               -1e300,
                                               std::string("Grüße \"日本\"\n\t🙂"),
                                               std::string(),
                                               Bytes{0, 255, 10},
                                               Bytes{}};
  for (size_t i = 0; i < values.size(); ++i)
    Preferences::Set("types", std::to_string(i), values[i]);
  ASSERT_TRUE(Preferences::Synchronize("types"));
  // Another domain over a copy of the file reads it afresh.
  fs::copy_file(Preferences::File("types"), Preferences::File("copy"));
  for (size_t i = 0; i < values.size(); ++i)
    EXPECT_EQ(Preferences::Get("copy", std::to_string(i)), values[i]) << i;
}

TEST(PreferencesTest, ChangesAreSeenAtOnceAndMergedWithThoseOfOtherPrograms) {
  // The file starts with a, b and c at 1. Here a becomes 2 and b is removed, and then the file is
  // rewritten with c at 3 and a new d at 4. The merge keeps a at 2 and b absent, but takes c and d
  // from the file: a local change wins only for its own key.
  ASSERT_TRUE(platform::WriteWholeFile(Preferences::File("merge"), R"({"a": 1, "b": 1, "c": 1})"));
  Preferences::Set("merge", "a", int64_t{2});
  Preferences::Remove("merge", "b");
  EXPECT_EQ(Preferences::Get("merge", "a"), PreferenceValue(int64_t{2}));
  EXPECT_EQ(Preferences::Get("merge", "b"), std::nullopt);
  ASSERT_TRUE(
      platform::WriteWholeFile(Preferences::File("merge"), R"({"a": 1, "b": 1, "c": 3, "d": 4})"));
  ASSERT_TRUE(Preferences::Synchronize("merge"));
  EXPECT_EQ(Preferences::Get("merge", "a"), PreferenceValue(int64_t{2}));
  EXPECT_EQ(Preferences::Get("merge", "b"), std::nullopt);
  EXPECT_EQ(Preferences::Get("merge", "c"), PreferenceValue(int64_t{3}));
  EXPECT_EQ(Preferences::Get("merge", "d"), PreferenceValue(int64_t{4}));
}

TEST(PreferencesTest, NothingIsLostWhenTheFileCannotBeWritten) {
  // A folder at the file's path makes the write fail. Removing it later lets the same pending
  // change through without another Set.
  fs::create_directory(Preferences::File("blocked"));
  Preferences::Set("blocked", "key", true);
  EXPECT_FALSE(Preferences::Synchronize("blocked"));
  EXPECT_EQ(Preferences::Get("blocked", "key"), PreferenceValue(true));
  fs::remove(Preferences::File("blocked"));
  EXPECT_TRUE(Preferences::Synchronize("blocked"));
  EXPECT_THAT(Read(Preferences::File("blocked")), testing::HasSubstr("\"key\": true"));
}

TEST(PreferencesTest, AFolderThatCannotBeWrittenHoldsUpNobody) {
  fs::create_directory(Preferences::File("closed") + ".lock");  // in the way of the lock's file
  Preferences::Set("closed", "key", true);
  const auto start = std::chrono::steady_clock::now();
  EXPECT_FALSE(Preferences::Synchronize("closed"));
  // A lock that can never be had must fail promptly instead of being waited for.
  EXPECT_LT(std::chrono::steady_clock::now() - start, std::chrono::seconds(1));
  EXPECT_EQ(Preferences::Get("closed", "key"), PreferenceValue(true));
}

TEST(PreferencesTest, ADamagedFileIsKeptAside) {
  const std::string file = Preferences::File("damaged");
  ASSERT_TRUE(platform::WriteWholeFile(file, "{\"key\": tr"));
  Preferences::Set("damaged", "other", true);
  EXPECT_TRUE(Preferences::Synchronize("damaged"));
  // The broken text is moved to a name of its own before the new file is written, so a user can
  // still recover it.
  EXPECT_EQ(Read(file + ".damaged"), "{\"key\": tr");
  EXPECT_EQ(Preferences::Get("damaged", "other"), PreferenceValue(true));
}

TEST(PreferencesTest, ThreadsAndProgramsWriteSideBySide) {
  constexpr int kWriters = 4, kKeys = 10;
  const auto write = [](const std::string& writer) {
    for (int i = 0; i < kKeys; ++i) {
      Preferences::Set("shared", writer + std::to_string(i), int64_t{i});
      // Synchronizing after each key makes the writers meet as often as possible; a merge from
      // stale contents would lose somebody's key.
      if (!Preferences::Synchronize("shared")) return false;
    }
    return true;
  };
  // Forks before the threads start, since a child gets only the forking thread and could inherit a
  // mutex that another one held.
  const pid_t other = fork();
  // The child leaves by _exit, so it neither returns into the test runner nor runs the parent's
  // exit handlers.
  if (other == 0) _exit(write("program") ? 0 : 1);
  std::vector<std::thread> threads;
  for (int writer = 0; writer < kWriters; ++writer)
    threads.emplace_back([&, writer] { EXPECT_TRUE(write(std::string(1, char('a' + writer)))); });
  for (std::thread& thread : threads) thread.join();
  int status = -1;
  waitpid(other, &status, 0);
  // Zero means a normal exit with code 0; the initial -1 also fails the test when waitpid does.
  EXPECT_EQ(status, 0);

  // Brings in what the other program wrote last. Five writers with ten keys each make 50 keys to
  // find.
  ASSERT_TRUE(Preferences::Synchronize("shared"));
  for (const std::string writer : {"program", "a", "b", "c", "d"})
    for (int i = 0; i < kKeys; ++i)
      EXPECT_TRUE(Preferences::Get("shared", writer + std::to_string(i))) << writer << i;
}

}  // namespace

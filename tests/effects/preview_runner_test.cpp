/*
 * Starts a preview that ignores its Cancel and checks that std::exit still ends the process with
 * code 7.
 */
#include "effects/window/preview_runner.h"

#include <cstdlib>
#include <filesystem>

#include <gtest/gtest.h>
#include <unistd.h>

namespace {

[[noreturn]] void QuitDuringAnEndlessPreview() {
  const auto endless = [](Sources, const Cancel&) -> OperationResult {
    for (;;) pause();
  };
  PreviewRunner({}, {}).Request({endless, [] { return true; }});
  std::filesystem::remove_all(std::getenv("MARLUNE_HOME"));
  // Should the exit hang, the alarm kills the child, so the test fails rather than waits.
  alarm(60);
  std::exit(7);
}

TEST(PreviewRunner, ARunThatCannotBeStoppedDoesNotKeepTheProgramAlive) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  EXPECT_EXIT(QuitDuringAnEndlessPreview(), testing::ExitedWithCode(7), "");
}

}  // namespace

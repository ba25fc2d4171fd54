/*
 * Checks that work for the main thread is refused or dropped, not run late, while the loop's host
 * is detached.
 */
#include <thread>

#include <gmock/gmock.h>

#include "platform/main_loop.h"
#include "platform/main_queue.h"

namespace {

TEST(MainQueueEnd, WaitingAndLaterCallersAreToldThatNobodyServesThem) {
  ASSERT_TRUE(platform::IsMainThread());
  bool ran = false;
  for (int round = 0; round < 100; ++round) {
    std::thread caller([&] { EXPECT_FALSE(platform::CallOnMain([&] { ran = true; })); });
    if (round % 2) std::this_thread::yield();
    auto* host = platform::main_loop::Detach();
    caller.join();
    platform::PostToMain([&] { ran = true; });
    platform::main_loop::Attach(host);
  }
  // Posted after the last Attach, so waiting for it gives work wrongly kept from the rounds a
  // chance to show.
  bool served = false;
  platform::PostToMain([&] { served = true; });
  platform::ServeMainUntil([&] { return served; });
  EXPECT_FALSE(ran);
}

}  // namespace

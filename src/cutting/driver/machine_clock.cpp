/*
 * Gives drivers one steady clock to read and sleep by, for which Set can put in another.
 */
#include "cutting/driver/machine_clock.h"

#include <atomic>
#include <chrono>
#include <thread>

namespace {

std::atomic<MachineClock*> s_pReplacement = nullptr;

}  // namespace

int64_t MachineClock::NowMs() {
  return std::chrono::steady_clock::now().time_since_epoch() / std::chrono::milliseconds(1);
}

void MachineClock::SleepMs(int ms) { std::this_thread::sleep_for(std::chrono::milliseconds(ms)); }

MachineClock& MachineClock::Get() {
  static MachineClock s_real;
  // Loaded once, so that a Set between the test and the use can't make it null.
  MachineClock* other = s_pReplacement;
  return other ? *other : s_real;
}

void MachineClock::Set(MachineClock* clock) { s_pReplacement = clock; }

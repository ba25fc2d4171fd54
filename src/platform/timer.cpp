/*
 * Ties one main loop timer to the life of an object by keeping its number.
 */
#include "platform/timer.h"

#include <algorithm>
#include <utility>

#include "platform/main_loop.h"

namespace platform {

Timer::~Timer() { Stop(); }

void Timer::Start(int milliseconds, std::function<void()> work, bool once) {
  // A second start replaces the first; with empty work it only stops.
  Stop();
  if (!work) return;
  m_nTimer = main_loop::StartTimer(std::chrono::milliseconds(std::max(milliseconds, 0)),
                                   std::move(work), once);
}

void Timer::Stop() { main_loop::StopTimer(std::exchange(m_nTimer, 0)); }

bool Timer::IsRunning() const { return main_loop::IsTimerRunning(m_nTimer); }

}  // namespace platform

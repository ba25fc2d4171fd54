#include "document/drawing/drawing_patience.h"

#include <algorithm>
#include <cmath>
#include <ctime>

#include "foundation/limits.h"

namespace {

thread_local double t_end = HUGE_VAL;

/// The thread's own time, so that a busy machine shows the same. That clock is dear to read, so it
/// is asked only when a cheap one has moved on, every few milliseconds.
double Now() {
  thread_local timespec t_tick{}, t_time{};
  timespec tick{};
  clock_gettime(CLOCK_MONOTONIC_COARSE, &tick);
  if (std::exchange(t_tick, tick).tv_nsec != tick.tv_nsec)
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &t_time);
  return double(t_time.tv_sec) + double(t_time.tv_nsec) * 1e-9;
}

}  // namespace

DrawingPatience::DrawingPatience(double seconds) : m_dOuterEnd(t_end) {
  t_end = std::min(t_end, Now() + limits::Budget::ForSeconds(seconds).seconds);
}

DrawingPatience::~DrawingPatience() { t_end = m_dOuterEnd; }

bool DrawingPatience::IsForScreen() { return t_end != HUGE_VAL; }

bool DrawingPatience::IsOver(double moreSeconds) {
  return IsForScreen() && Now() + moreSeconds > t_end;
}

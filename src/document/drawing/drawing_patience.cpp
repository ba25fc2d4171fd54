#include "document/drawing/drawing_patience.h"

#include <algorithm>
#include <cmath>
#include <ctime>

#include "foundation/limits.h"

namespace {

thread_local double t_now = 0, t_end = HUGE_VAL;

/// The thread's own time, so that a busy machine shows the same.
double Now() {
  timespec time{};
  clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

}  // namespace

DrawingPatience::DrawingPatience(double seconds) : m_dOuterEnd(t_end) {
  t_now = Now();
  t_end = std::min(t_end, t_now + limits::Budget::ForSeconds(seconds).seconds);
}

DrawingPatience::~DrawingPatience() { t_end = m_dOuterEnd; }

bool DrawingPatience::IsOver(double moreSeconds) {
  // That clock is dear to read, and most objects are small.
  constexpr unsigned kBetweenLooks = 16;
  constexpr double kLargeObject = 1e-3;  // seconds
  thread_local unsigned t_asked = 0;
  if (t_end == HUGE_VAL) return false;
  if (++t_asked % kBetweenLooks == 0 || moreSeconds > kLargeObject) t_now = Now();
  return t_now + moreSeconds > t_end;
}

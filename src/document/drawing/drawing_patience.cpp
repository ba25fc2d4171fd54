#include "document/drawing/drawing_patience.h"

#include <algorithm>
#include <cmath>
#include <ctime>

#include "foundation/limits.h"

namespace {

thread_local double t_end = HUGE_VAL;

double Now() {
  timespec time{};
  clock_gettime(CLOCK_MONOTONIC_COARSE, &time);
  return double(time.tv_sec) + double(time.tv_nsec) * 1e-9;
}

}  // namespace

DrawingPatience::DrawingPatience(double seconds) : m_dOuterEnd(t_end) {
  t_end = std::min(t_end, Now() + limits::Budget::ForSeconds(seconds).seconds);
}

DrawingPatience::~DrawingPatience() { t_end = m_dOuterEnd; }

bool DrawingPatience::IsOver(double moreSeconds) { return Now() + moreSeconds > t_end; }

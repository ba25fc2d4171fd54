#pragma once

#include <cstdint>

/// The time by which drivers pause and give up waiting. Tests put their own in its place.
class MachineClock {
 public:
  virtual ~MachineClock() = default;
  virtual int64_t NowMs();
  virtual void SleepMs(int ms);

  static MachineClock& Get();
  /// Null for the real one.
  static void Set(MachineClock* clock);
};

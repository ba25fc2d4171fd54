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

/// For a machine that is asked again and again.
class Deadline {
 public:
  explicit Deadline(int ms) : m_nEnd(MachineClock::Get().NowMs() + ms) {}
  bool IsOver() const { return MachineClock::Get().NowMs() > m_nEnd; }

 private:
  int64_t m_nEnd;
};

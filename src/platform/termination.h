#pragma once

namespace platform {

/// While it lives, a signal that would end the program (SIGTERM, SIGINT, SIGHUP) is only noted, so
/// that work which must not be torn off can stop by itself. The signal takes its course when this
/// goes. Main thread only.
class DeferredTermination {
 public:
  DeferredTermination();
  ~DeferredTermination();
  DeferredTermination(const DeferredTermination&) = delete;
  DeferredTermination& operator=(const DeferredTermination&) = delete;

  static bool IsRequested();

 private:
  void (*m_aFormer[3])(int);
};

}  // namespace platform

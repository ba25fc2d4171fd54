#pragma once

#include <functional>
#include <memory>

namespace platform {

/// The running program: its connection to the desktop and its main loop. There is one, made first
/// in main() on the main thread. Numbers keep the point as decimal separator whatever the user's
/// language.
class Application {
 public:
  Application(int& argc, char** argv);
  ~Application();
  Application(const Application&) = delete;
  Application& operator=(const Application&) = delete;

  /// Serves the desktop until the program is to end. The program's exit code.
  int Run();

  /// The number of the press of a key or mouse button that is still held, whatever it repeats; 0
  /// without one.
  static int GetHeldPress();

  /// Whether every place of the pointer is told, even if that takes longer than its next move. Else
  /// only the last of those that wait is.
  static void TellEveryMove(bool bOn);

  enum class Quit {
    kByUser,
    kLogoutAhead,  // which another program may still call off
    kLogout,       // the one that was agreed to last
  };
  /// Asked before the program ends; false keeps it running.
  static void OnQuitRequest(std::function<bool(Quit)> mayQuit);
  /// On the next turn of the main loop: asks, and then ends Run.
  static void QuitSoon();

 private:
  struct Impl;
  std::unique_ptr<Impl> m_pImpl;
};

}  // namespace platform

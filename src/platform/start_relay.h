#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

class QSocketNotifier;

namespace platform {

/// Keeps the program to one run for each user and display. The desktop starts it anew for every
/// file that is double-clicked; such a start passes its files on and ends.
class StartRelay {
 public:
  using Files = std::vector<std::string>;

  StartRelay();
  ~StartRelay();

  /// True when a run that was there first has got the files, which may be none. Otherwise this run
  /// has to open them itself, and later starts turn to it.
  bool HandOver(const Files& files);
  /// On the main thread, for each later start, also for those that have come since HandOver.
  void OnLaterStart(std::function<void(const Files&)> receive);
  /// From now on a later start is a run of its own.
  void Close();

 private:
  void Receive();

  int m_nSocket = -1;
  std::unique_ptr<QSocketNotifier> m_pNotifier;
  std::function<void(const Files&)> m_Receive;
  std::vector<Files> m_vEarly;  // of the starts that came before anybody asked
};

}  // namespace platform

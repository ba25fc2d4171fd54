#pragma once

#include <atomic>
#include <functional>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

#include "cutting/road/stand_ins.h"
#include "support/daemon.h"

/// False after a long time.
bool WaitUntil(const std::function<bool()>& holds);

/// The machine's end of a pseudo terminal or a socket. It reads a few bytes at a time.
class FarEnd {
 public:
  enum Kind { kTerminal, kSocket };
  explicit FarEnd(Kind kind);
  ~FarEnd() { Unplug(); }

  /// A device node, or "host:port".
  const std::string& GetPath() const { return m_sPath; }
  std::string GetReceived();
  /// All that came, once that is as much.
  std::string WaitFor(size_t size);
  void Say(std::string_view bytes);
  void Unplug();

 private:
  void Read(std::stop_token stop);

  std::string m_sPath;
  int m_nListener = -1;  // of a terminal its other side, so that it outlasts each job
  std::atomic<int> m_nDescriptor = -1;
  std::mutex m_mutex;
  std::string m_sReceived;
  std::jthread m_thread;
};

/// A print service with queues of its own, which this process asks from then on. The last step of
/// each, which would talk to the machine, keeps what it gets; that of the queue "off" doesn't reach
/// its machine.
class PrintService {
 public:
  struct Queue {
    std::string name;
    std::string record;  // as in printers.conf
    std::string ppd;     // its papers; none: it takes any
  };
  explicit PrintService(const std::vector<Queue>& queues);

  std::string GetReceived() const;
  std::string GetOptions() const;

 private:
  const std::string m_sFolder;
  std::unique_ptr<Daemon> m_pDaemon;
};

/// The system bus of these tests: they never talk to the computer's.
class PrivateBus {
 public:
  static void Start();
};

/// A port on the loopback address that nobody listens on.
int FindFreePort();

void ChoosePort(JOV_VektCutter& cutter, ConnectionType type, const std::string& path);

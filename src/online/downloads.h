#pragma once

#include <atomic>

#include "foundation/event.h"
#include "online/account.h"

class JOV_Thread;

/// The queue of downloads: one after the other, on a worker. A file enters its folder whole or not
/// at all, and replaces nothing. Main thread only.
class JOV_VektDownloadManager {
 public:
  struct Item {
    enum State { kWaiting, kRunning, kDone, kFailed };
    OrderedFile file;
    State state = kWaiting;
    OnlineFailure failure = OnlineFailure::kNone;
    JOV_Path result;
  };
  /// The folder for a file of this name; empty for a kind that isn't wanted.
  using GetFolder = std::function<JOV_Path(const std::string& name)>;

  explicit JOV_VektDownloadManager(GetFolder getFolder) : m_GetFolder(std::move(getFolder)) {}
  ~JOV_VektDownloadManager();

  /// An item is done, or has failed.
  JOT_Event<const Item&> m_EventEnded;

  /// Those that are listed already stay as they are.
  void Add(const Order& order);
  /// Those that have failed are tried again.
  void Start(const JOV_VektOnlineAccount& account);
  void Stop();
  /// Only while it is idle.
  void Clear();
  bool IsIdle() const { return !m_pWorker; }
  const std::vector<Item>& GetItems() const { return m_vItems; }
  /// Of the one that is running.
  long GetPercent() const { return m_nPercent; }

 private:
  void StartNext();

  const GetFolder m_GetFolder;
  JOV_VektOnlineAccount m_Account;
  std::vector<Item> m_vItems;
  std::shared_ptr<JOV_Thread> m_pWorker;
  std::atomic<long> m_nPercent = 0;
};

/*
 * Works through a list of ordered files, one worker at a time. StartNext gives the worker a copy
 * of the first waiting item; when it has ended, finish writes the copy back, starts the next and
 * fires the event. Stop signs the account out, which keeps StartNext from going on until Start
 * brings another.
 */
#include "online/downloads.h"

#include "foundation/files/in_folder.h"
#include "foundation/worker.h"

namespace {

using Item = JOV_VektDownloadManager::Item;

OnlineFailure Fetch(const JOV_VektOnlineAccount& account, const JOV_Path& folder, Item& item) {
  if (folder.IsEmpty()) return OnlineFailure::kBadReply;
  const HttpReply reply = account.Download(item.file);
  if (!reply) return reply.failure;
  item.result.SetFolderAndFileName(item.file.name, folder);
  // The same bytes are there already, so a second download makes no second copy. A different file
  // of that name stays, and the new one gets a free name.
  if (item.result.ReadFile() == reply.body) return OnlineFailure::kNone;
  item.result = FindFreeName(folder, item.file.name);
  return folder.CreateFolder() && item.result.WriteFile(reply.body, false)
             ? OnlineFailure::kNone
             : OnlineFailure::kLocalFile;
}

/// The others would fail in the same way.
bool EndsAll(OnlineFailure failure) {
  using enum OnlineFailure;
  return failure == kCancelled || failure == kNotSignedIn || failure == kUnreachable ||
         failure == kCertificate;
}

}  // namespace

// The handlers go first, so none is called during the destruction. The local pointer keeps the
// worker alive, since finish clears m_pWorker.
JOV_VektDownloadManager::~JOV_VektDownloadManager() {
  m_EventEnded.Clear();
  Stop();
  if (const auto worker = m_pWorker) worker->WaitUntilFinished();
}

void JOV_VektDownloadManager::Add(const Order& order) {
  for (const OrderedFile& file : order) {
    const auto listed = std::ranges::find_if(
        m_vItems, [&](const Item& item) { return item.file.path == file.path; });
    if (listed == m_vItems.end())
      m_vItems.push_back({file});
    else if (listed->state == Item::kDone && !listed->result.FileExists())
      *listed = {file};
  }
}

void JOV_VektDownloadManager::Start(const JOV_VektOnlineAccount& account) {
  m_Account = account;
  for (Item& item : m_vItems)
    if (item.state == Item::kFailed) item = {item.file};
  // A running worker keeps its own copy of the earlier account.
  if (IsIdle()) StartNext();
}

void JOV_VektDownloadManager::Stop() {
  m_Account.SignOut();
  if (m_pWorker) m_pWorker->Cancel();
}

void JOV_VektDownloadManager::Clear() {
  if (IsIdle()) m_vItems.clear();
}

void JOV_VektDownloadManager::StartNext() {
  const auto next = std::ranges::find(m_vItems, Item::kWaiting, &Item::state);
  if (next == m_vItems.end() || !m_Account.IsSignedIn()) return;
  const auto item = std::make_shared<Item>(*next);
  m_nPercent = 0;
  const auto work = [this, item, account = m_Account,
                     folder = m_GetFolder(item->file.name)](JOV_Thread& thread) mutable {
    account.server.cancel = Cancel(thread);
    account.server.progress = [this](long percent) { m_nPercent = percent; };
    item->failure = Fetch(account, folder, *item);
  };
  // Holds a place and not the iterator, which Add could invalidate by growing the list. Places
  // stay true, as Clear does nothing while a worker runs.
  const auto finish = [this, item, place = size_t(next - m_vItems.begin())] {
    m_pWorker = nullptr;
    item->state = item->failure == OnlineFailure::kNone        ? Item::kDone
                  : item->failure == OnlineFailure::kCancelled ? Item::kWaiting
                                                               : Item::kFailed;
    m_vItems[place] = *item;
    // Goes before the event, so a handler finds the manager idle only if no further download has
    // begun.
    if (!EndsAll(item->failure)) StartNext();
    m_EventEnded.Fire(*item);
  };
  m_pWorker = StartWorkerThread({.work = work, .finish = finish});
  if (m_pWorker) next->state = Item::kRunning;
}

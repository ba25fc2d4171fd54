/*
 * Makes one picture at a time from a queue of wishes and keeps the finished ones in memory. Get
 * answers from the map or adds a wish; when a worker finishes, its picture is kept, the next wish
 * is begun and the event fires, upon which a view can ask again.
 */
#include "library/data/thumbnails.h"

#include <chrono>

#include "foundation/worker.h"
#include "imaging/media_importer.h"

namespace {

constexpr size_t kMostKept = 1200;  // more than any screen shows

JOV_Image Load(LibraryIndex& index, const JOV_VektFileEntry& entry, const JOV_Thread& thread) {
  std::optional<std::string> bytes = index.FindThumbnail(entry);
  if (!bytes) {
    // One heavy file must not keep the others waiting. It is tried again in the next run.
    using Clock = std::chrono::steady_clock;
    const Clock::time_point end = Clock::now() + std::chrono::seconds(10);
    const Cancel cancel([&] { return thread.IsCancelled() || Clock::now() > end; });
    bytes = entry.MakeThumbnail(cancel);
    // A picture that the time limit cut short is kept for this run but not stored.
    if (!cancel.IsCancelled()) index.StoreThumbnail(entry, *bytes);
  }
  JOV_Image image;
  LoadPictureData(*bytes, image, 32);
  return image;
}

}  // namespace

LibraryThumbnails::~LibraryThumbnails() {
  m_EventMade.Clear();
  // With no wishes left, the finish step of the running worker can't start another one.
  ForgetWishes();
  if (const auto worker = m_pWorker) {
    worker->Cancel();
    worker->WaitUntilFinished();
  }
}

const JOV_Image* LibraryThumbnails::Get(const JOV_VektFileEntry::Ptr& entry) {
  if (const auto found = m_Made.find(entry); found != m_Made.end()) return &found->second;
  // An entry drawn repeatedly while it waits is queued repeatedly; MakeNext drops wishes that have
  // been fulfilled.
  m_Wishes.push_back(entry);
  MakeNext();
  return nullptr;
}

void LibraryThumbnails::MakeNext() {
  while (!m_Wishes.empty() && m_Made.contains(m_Wishes.front())) m_Wishes.pop_front();
  if (m_pWorker || m_Wishes.empty()) return;
  const JOV_VektFileEntry::Ptr entry = m_Wishes.front();
  const auto image = std::make_shared<JOV_Image>();
  const auto finish = [=, this] {
    m_pWorker = nullptr;
    m_Made.emplace(entry, std::move(*image));
    m_Order.push_back(entry);
    // The picture made longest ago goes, even if it was shown just now.
    if (m_Order.size() > kMostKept) {
      m_Made.erase(m_Order.front());
      m_Order.pop_front();
    }
    MakeNext();
    m_EventMade.Fire(this);
  };
  m_pWorker = StartWorkerThread(
      {.work = [=, this](JOV_Thread& thread) { *image = Load(m_Index, *entry, thread); },
       .finish = finish});
}

#pragma once

#include <deque>

#include "foundation/event.h"
#include "imaging/image.h"
#include "library/data/index.h"

class JOV_Thread;

/// The pictures of the entries that are in sight. A worker takes them from the index or makes them,
/// and the view is told to draw again. Main thread only.
class LibraryThumbnails {
 public:
  explicit LibraryThumbnails(LibraryIndex& index) : m_Index(index) {}
  ~LibraryThumbnails();

  JOT_Event<LibraryThumbnails*> m_EventMade;

  /// Before a view is drawn: what was asked for and isn't begun may be out of sight by now.
  void ForgetWishes() { m_Wishes.clear(); }
  /// Null while it is being made; empty for a file that shows nothing. Holds until the next turn of
  /// the main queue.
  const JOV_Image* Get(const JOV_VektFileEntry::Ptr& entry);
  bool IsBusy() const { return m_pWorker != nullptr; }
  size_t GetCount() const { return m_Made.size(); }

 private:
  void MakeNext();

  LibraryIndex& m_Index;
  std::unordered_map<JOV_VektFileEntry::Ptr, JOV_Image> m_Made;
  std::deque<JOV_VektFileEntry::Ptr> m_Order;  // the same, the oldest first
  std::deque<JOV_VektFileEntry::Ptr> m_Wishes;
  std::shared_ptr<JOV_Thread> m_pWorker;
};

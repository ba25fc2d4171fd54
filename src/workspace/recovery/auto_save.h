#pragma once

#include <map>
#include <memory>
#include <string>

#include "foundation/files/path.h"
#include "platform/timer.h"
#include "workspace/subscription.h"

class BackgroundWriter;
class JOV_VektData;
class Workspace;

/// Keeps a copy of every document with unsaved changes in this run's working folder, from where
/// recovery.h brings it back after a crash, and gives the histories their step files. It is at work
/// from the first `workspace.Get<JOV_VektAutoSave>()` on.
///
/// The first change is saved at once, later ones after some steps or a few seconds. The main thread
/// only clones the pages that have changed.
class JOV_VektAutoSave {
 public:
  explicit JOV_VektAutoSave(Workspace& workspace);
  /// Saves once more: documents that are still open weren't closed by the user.
  ~JOV_VektAutoSave();

  /// Deletes a file as soon as the document that was read from it is safe here.
  void DeleteWhenSaved(const JOV_VektData& data, const JOV_Path& file);
  /// Saves what is due now, and waits for it.
  void Flush();

 private:
  /// What tells whether a page is still the one that was written.
  struct PageMark {
    int64_t changeNumber = 0;
    std::string settings;
    bool operator==(const PageMark&) const = default;
  };
  struct Document {
    JOV_Path folder;
    std::map<int64_t, PageMark> pages;
    int64_t revision = -1;  // of the history, at the last save; below 0 without one
    bool stale = false;     // something has been done since
    bool writing = false;
    JOV_Path fileToDelete;
  };

  void Update(bool bAllDue);
  Document& Find(const JOV_VektData& data);
  void Save(const JOV_VektData& data, Document& document);
  void OnWritten(int64_t serial, bool bWritten);
  void SaveSoon();

  Workspace& m_Workspace;
  std::map<int64_t, Document> m_mapDocuments;  // by their serials
  std::shared_ptr<BackgroundWriter> m_pWriter;
  platform::Timer m_Timer;
  Subscription m_Subscription;
};

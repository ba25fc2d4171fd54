/*
 * Saves changed documents through a background writer and removes the saves of those that are
 * unmodified or closed. Notifications mark the current document stale, and Update then goes
 * through all open documents and saves each one now or starts the timer. Save clones the pages
 * whose marks differ and queues them; OnWritten takes the answer on the main thread. The document
 * map is used on the main thread alone, while the jobs work on copies.
 */
#include "workspace/recovery/auto_save.h"

#include <set>

#include "document/data.h"
#include "document/pages/page.h"
#include "foundation/xml/xml_writer.h"
#include "project/auto_save_files.h"
#include "project/dravo.h"
#include "workspace/data_list.h"
#include "workspace/recovery/background_writer.h"
#include "workspace/recovery/step_files.h"
#include "workspace/settings/app_folders.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

namespace {

enum Texts : unsigned { kNotSavedText = 107020 };

/// With the time for writing, no more than five seconds of work are ever at risk.
constexpr int kDelayMilliseconds = 4000;
constexpr int64_t kMostSteps = 16;

}  // namespace

JOV_VektAutoSave::JOV_VektAutoSave(Workspace& workspace)
    : m_Workspace(workspace), m_pWriter(std::make_shared<BackgroundWriter>()) {
  constexpr unsigned kSaved =
      Workspace::kObjects | Workspace::kPages | Workspace::kDocuments | Workspace::kMat;
  m_Subscription = workspace.Subscribe(kSaved, [this](unsigned) {
    if (const JOV_VektData* data = m_Workspace.GetCurrentData()) Find(*data).stale = true;
    Update(false);
  });
  Update(false);
}

JOV_VektAutoSave::~JOV_VektAutoSave() {
  // With the flag set, Update would only start the timer, which ends with this object. The
  // writer's destructor then waits for the jobs queued here.
  for (auto& [serial, document] : m_mapDocuments) document.writing = false;
  Update(true);
}

JOV_VektAutoSave::Document& JOV_VektAutoSave::Find(const JOV_VektData& data) {
  // Only a new entry gets a folder and a store for its history. Without a working folder the entry
  // stays without one, and Update passes over it.
  const auto [entry, isNew] = m_mapDocuments.try_emplace(data.GetSerial());
  const JOV_Path working = isNew ? JOV_VektAppFolders::GetWorkingFolder() : JOV_Path();
  if (!working.IsEmpty()) {
    entry->second.folder.SetFolderAndFileName(std::to_string(data.GetSerial()), working);
    m_Workspace.GetDocuments().GetUndoManager(&data)->SetStore(
        std::make_unique<UndoStepFiles>(entry->second.folder, m_pWriter));
  }
  return entry->second;
}

void JOV_VektAutoSave::Update(bool bAllDue) {
  const JOV_VektDataList& documents = m_Workspace.GetDocuments();
  std::set<int64_t> open;
  for (int i = 0; i < documents.GetCount(); ++i) {
    const JOV_VektData& data = *documents.GetAt(i);
    const JOV_UndoManager_Vekt& history = *documents.GetUndoManager(&data);
    Document& document = Find(data);
    open.insert(data.GetSerial());
    if (document.folder.IsEmpty()) continue;
    if (!history.IsModified()) {
      document.pages.clear();
      // The exchange queues the deletion once, not on every update. As jobs run in order, it also
      // removes what a save queued earlier has yet to write.
      if (std::exchange(document.revision, -1) >= 0)
        m_pWriter->Add([folder = document.folder] { return DeleteAutoSave(folder), true; });
    } else if (document.stale || document.revision != history.GetRevision()) {
      // After a save at revision 40, revision 41 waits for the timer, while 56 is 16 steps on and
      // is saved at once.
      const bool isDue = bAllDue || document.revision < 0 ||
                         history.GetRevision() - document.revision >= kMostSteps;
      isDue && !document.writing ? Save(data, document) : SaveSoon();
    }
  }
  // A document missing from the list has been closed, so its folder goes too, step files included.
  std::erase_if(m_mapDocuments, [&](const auto& entry) {
    const JOV_Path& folder = entry.second.folder;
    if (open.contains(entry.first)) return false;
    if (!folder.IsEmpty())
      m_pWriter->Add([folder] { return DeleteAutoSave(folder), folder.DeleteFolder(true); });
    return true;
  });
}

void JOV_VektAutoSave::SaveSoon() {
  // A running timer isn't started again, or steady work would put the save off for ever.
  if (!m_Timer.IsRunning())
    m_Timer.Start(kDelayMilliseconds, [this] { m_Timer.Stop(), Update(true); });
}

void JOV_VektAutoSave::Save(const JOV_VektData& data, Document& document) {
  AutoSaveContents contents{data.Clone(false), {}, data.GetCurrentPageIndex()};
  std::map<int64_t, PageMark> marks;
  for (const auto& page : data.GetPages()) {
    PictureTable pictures;
    JOV_VektDravoV5 format;
    format.context.pictures = &pictures;
    JOV_XmlWriterMemory settings;
    format.WritePageSettings(*page, settings);
    const int64_t id = page->GetPageId();
    marks[id] = {page->GetRoot().GetChangeNumber(), settings.GetText()};
    contents.pageIds.push_back(id);
    // All page ids go along in their order, but only pages with a new mark are cloned. A page that
    // wasn't there at the last save is compared with an empty mark.
    if (marks[id] != document.pages[id]) contents.changedPages.push_back(page->Clone());
  }
  // Noted before the writing, so that a change made meanwhile counts as new. OnWritten takes this
  // back if the save fails.
  document.pages = std::move(marks);
  document.revision = m_Workspace.GetDocuments().GetUndoManager(&data)->GetRevision();
  document.stale = false;
  document.writing = true;
  // The answer carries the serial instead of the entry, since the document may be closed before it
  // comes.
  m_pWriter->Add([folder = document.folder,
                  contents = std::move(contents)] { return WriteAutoSave(folder, contents); },
                 [this, serial = data.GetSerial()](bool written) { OnWritten(serial, written); });
}

void JOV_VektAutoSave::OnWritten(int64_t serial, bool bWritten) {
  const auto entry = m_mapDocuments.find(serial);
  if (entry == m_mapDocuments.end()) return;
  Document& document = entry->second;
  document.writing = false;
  if (bWritten) {
    if (!document.fileToDelete.IsEmpty()) std::exchange(document.fileToDelete, {}).DeleteFile();
    return;
  }
  // Without marks every page is written again, and the stale flag makes Update act although the
  // revision is the same.
  document.pages.clear();
  document.stale = true;
  m_Workspace.GetWindow().SetStatusText(JOV_String(kNotSavedText));
  SaveSoon();
}

void JOV_VektAutoSave::DeleteWhenSaved(const JOV_VektData& data, const JOV_Path& file) {
  Find(data).fileToDelete = file;
}

void JOV_VektAutoSave::Flush() {
  // Pending notifications must arrive first to mark their documents. The first wait then clears
  // the writing flags, which would make Update put a save off; the second waits for the new saves.
  m_Workspace.DeliverNotifications();
  m_pWriter->Flush();
  Update(true);
  m_pWriter->Flush();
}

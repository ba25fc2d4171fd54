#pragma once

#include "library/data/marks.h"
#include "library/data/scan.h"
#include "library/data/thumbnails.h"

/// One library. The files on the disk are the truth: whoever has changed any calls Refresh, and
/// whoever shows entries listens to the event.
///
///     library.m_EventChanged.Attach([this](auto) { Show(library.Search("heart")); });
///     library.Refresh();
///
/// Main thread only. Nothing here waits for a walk through the folders.
class JOV_VektMyLibraryManager {
 public:
  using Entries = std::vector<JOV_VektFileEntry::Ptr>;

  JOV_VektMyLibraryManager(LibraryKind kind, std::vector<LibraryRoot> roots,
                           const JOV_Path& indexFile, const JOV_Path& marksFile);
  ~JOV_VektMyLibraryManager();

  /// Other folders or entries have been found.
  JOT_Event<JOV_VektMyLibraryManager*> m_EventChanged;

  LibraryKind GetKind() const { return m_eKind; }
  /// Refreshes.
  void SetRoots(std::vector<LibraryRoot> roots);
  /// Looks at the disk anew, on a worker.
  void Refresh();
  bool IsScanning() const { return m_pWorker != nullptr; }
  /// Refreshes, and serves the program until that is done.
  void RefreshAndWait();

  const std::vector<JOV_VektFileEntryFolder>& GetFolders() const { return m_pContents->folders; }
  const Entries& GetEntries() const { return m_pContents->entries; }
  /// With those of the folders below it.
  Entries GetEntries(const JOV_VektFileEntryFolder& folder) const;
  /// Recent downloads come with the newest first.
  Entries GetMarked(LibraryMarks::Table table) const;
  /// Those with every word of the text in their title, keywords, tags or the name of their folder.
  Entries Search(const JOV_String& text) const;
  /// The folder that the entry lies in itself.
  const JOV_VektFileEntryFolder* FindFolder(const JOV_VektFileEntry& entry) const;

  LibraryMarks& GetMarks() { return m_Marks; }
  LibraryThumbnails& GetThumbnails() { return m_Thumbnails; }
  /// Lists a file that has just come among the recent downloads.
  void AddDownload(const JOV_Path& file);

 private:
  const LibraryKind m_eKind;
  std::vector<LibraryRoot> m_vRoots;
  LibraryIndex m_Index;
  LibraryMarks m_Marks;
  LibraryThumbnails m_Thumbnails{m_Index};
  std::shared_ptr<const LibraryContents> m_pContents = std::make_shared<LibraryContents>();
  std::shared_ptr<JOV_Thread> m_pWorker;
  bool m_bScanned = false;
  bool m_bScanAgain = false;
};

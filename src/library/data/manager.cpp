/*
 * Joins the scan of the folders, the index, the marks and the thumbnails into one library. Refresh
 * scans on a worker with copies of the roots and the former contents; its finish step swaps in new
 * contents, lets the marks follow moved files and fires the event last, so that listeners find
 * both up to date. Queries read only the current contents, so references and folder pointers taken
 * from them hold no longer than until the next swap.
 */
#include "library/data/manager.h"

#include <ctime>

#include "foundation/localized_text.h"
#include "foundation/worker.h"

namespace {

/// Small letters for capitals, those of ASCII and of Latin-1, which UTF-8 writes alike; and a blank
/// for "_", which stands for one in names of files.
void AppendFolded(std::string& folded, std::string_view text) {
  char before = 0;
  for (const char c : text) {
    // After the byte C3, the capitals end in 80 to 9E, and adding 0x20 gives the small letter: C3
    // 84 becomes C3 A4. 97 is the multiplication sign, which has no small form.
    const bool isCapital =
        (c >= 'A' && c <= 'Z') || (before == '\xC3' && uint8_t(c) <= 0x9E && c != '\x97');
    folded += isCapital ? char(c + 0x20) : c == '_' ? ' ' : c;
    before = c;
  }
  // The blank keeps a search word from matching across the end of one text and the start of the
  // next.
  folded += ' ';
}

std::vector<std::string> SplitWords(std::string_view text) {
  std::string folded;
  AppendFolded(folded, text);
  std::vector<std::string> words;
  for (size_t at = 0; (at = folded.find_first_not_of(' ', at)) != folded.npos;
       at += words.back().size())
    words.push_back(folded.substr(at, folded.find(' ', at) - at));
  return words;
}

// A bundle counts as the folder of its members. The view points into the entry's path and must not
// outlive it.
std::string_view GetFolderPath(const JOV_VektFileEntry& entry) {
  const std::string_view path = entry.path;
  return entry.IsInBundle() ? path : path.substr(0, path.rfind('/'));
}

}  // namespace

JOV_VektMyLibraryManager::JOV_VektMyLibraryManager(LibraryKind kind, std::vector<LibraryRoot> roots,
                                                   const JOV_Path& indexFile,
                                                   const JOV_Path& marksFile)
    : m_eKind(kind), m_vRoots(std::move(roots)), m_Index(indexFile), m_Marks(marksFile) {}

JOV_VektMyLibraryManager::~JOV_VektMyLibraryManager() {
  m_EventChanged.Clear();
  // The finish step clears m_pWorker, so this copy keeps the thread object alive during the wait.
  // Without the reset of m_bScanAgain, that step would start another scan for a manager that is
  // going away.
  if (const auto worker = m_pWorker) {
    worker->Cancel();
    m_bScanAgain = false;
    worker->WaitUntilFinished();
  }
}

void JOV_VektMyLibraryManager::SetRoots(std::vector<LibraryRoot> roots) {
  m_vRoots = std::move(roots);
  Refresh();
}

void JOV_VektMyLibraryManager::Refresh() {
  // A call during a scan is only noted. However many come, the finish step starts one more scan,
  // which takes the roots as they are by then.
  if ((m_bScanAgain = IsScanning())) return;
  // Stays empty when nothing has changed.
  const auto found = std::make_shared<std::shared_ptr<const LibraryContents>>();
  const auto work = [this, found, roots = m_vRoots, before = m_pContents,
                     isFirst = !m_bScanned](JOV_Thread& thread) {
    const KnownFiles stored = isFirst ? m_Index.Load() : KnownFiles();
    const KnownFiles& known = isFirst ? stored : before->files;
    LibraryContents now = ScanLibrary(m_eKind, roots, known, Cancel(thread));
    const bool isSame = now.entries == before->entries && now.folders == before->folders;
    // A cancelled scan is incomplete, and storing it would delete the rows of files that it hadn't
    // reached.
    if (thread.IsCancelled() || isSame) return;
    m_Index.Store(known, now.files);
    *found = std::make_shared<LibraryContents>(std::move(now));
  };
  const auto finish = [this, found] {
    m_pWorker = nullptr;
    if (*found) {
      m_bScanned = true;
      m_pContents = *found;
      m_Marks.Follow(GetEntries());
    }
    if (m_bScanAgain) Refresh();
    if (*found) m_EventChanged.Fire(this);
  };
  m_pWorker = StartWorkerThread({.work = work, .finish = finish});
}

void JOV_VektMyLibraryManager::RefreshAndWait() {
  Refresh();
  while (const auto worker = m_pWorker) worker->WaitUntilFinished();
}

auto JOV_VektMyLibraryManager::GetEntries(const JOV_VektFileEntryFolder& folder) const -> Entries {
  return {GetEntries().begin() + long(folder.first), GetEntries().begin() + long(folder.last)};
}

auto JOV_VektMyLibraryManager::GetMarked(LibraryMarks::Table table) const -> Entries {
  const auto markOf = [&](const JOV_VektFileEntry::Ptr& entry) {
    return m_Marks.Get(table, *entry);
  };
  Entries marked;
  for (const auto& entry : GetEntries())
    if (!markOf(entry).empty()) marked.push_back(entry);
  // The marks are compared as text, the greatest first. That puts the latest download first
  // because the times have equally many digits: "1717100000" comes before "1717000000". Entries
  // with equal marks stay in library order.
  std::ranges::stable_sort(marked, std::greater(), markOf);
  return marked;
}

auto JOV_VektMyLibraryManager::Search(const JOV_String& text) const -> Entries {
  const std::vector<std::string> words = SplitWords(text);
  Entries found;
  std::string all;
  for (const auto& entry : GetEntries()) {
    const std::string_view folder = GetFolderPath(*entry);
    all.clear();
    AppendFolded(all, entry->title);
    if (const std::string shown = TranslateName(entry->title); shown != entry->title)
      AppendFolded(all, shown);
    AppendFolded(all, entry->keywords);
    AppendFolded(all, m_Marks.Get(LibraryMarks::kTags, *entry));
    AppendFolded(all, folder.substr(folder.rfind('/') + 1));
    // A word may lie inside a longer one, as "rose" does in "primrose". A text without words
    // matches every entry.
    if (std::ranges::all_of(words, [&](const auto& word) { return all.find(word) != all.npos; }))
      found.push_back(entry);
  }
  return found;
}

const JOV_VektFileEntryFolder* JOV_VektMyLibraryManager::FindFolder(
    const JOV_VektFileEntry& entry) const {
  const auto found =
      std::ranges::find(GetFolders(), GetFolderPath(entry), &JOV_VektFileEntryFolder::path);
  return found == GetFolders().end() ? nullptr : &*found;
}

void JOV_VektMyLibraryManager::AddDownload(const JOV_Path& file) {
  // The stamp is still empty here. The mark is found by path and member all the same, and Follow
  // puts in the real stamp when a scan has listed the file.
  for (const auto& entry : JOV_VektFileEntry::Describe(file.GetPathText(), {}))
    m_Marks.Set(LibraryMarks::kRecentDownloads, *entry, std::to_string(std::time(nullptr)));
  Refresh();
}

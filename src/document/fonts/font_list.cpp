/*
 * Keeps lists of fonts by kind, and the one list that the whole program shares. Fonts from
 * folders, files and the system all go into kAll, which is sorted and rid of repeated names after
 * each batch, while fonts in use are counted by name beside their own list. The shared list is
 * filled by the first GetFontList after SetFontSources: the sources' fonts, then the installed
 * ones, then the favourites and recent fonts of the old list, found again by name. FindLoadedFont
 * looks only among the sources' fonts.
 */
#include "document/fonts/font_list.h"

#include <mutex>

#include "document/text/glyph.h"
#include "foundation/files/path_list.h"
#include "foundation/support_log.h"
#include "graphics/font_face.h"
#include "graphics/installed_fonts.h"

namespace {

/// How many recent fonts stay behind a new one.
constexpr size_t kMaxRecent = 20;

// The exact name decides between names that differ only in case. Fonts of the same name thus end
// up side by side, which both the removal of duplicates and the search in InsertSorted need.
bool StandsBefore(const JOV_VektFontRef& a, const JOV_VektFontRef& b) {
  const int order = StringCompareNoCase(a.GetName(), b.GetName());
  return order != 0 ? order < 0 : a.GetName() < b.GetName();
}

void Log(const char* step, const JOV_String& name = {}) {
  if (g_pSupportLog) g_pSupportLog->Printf("%s%s", step, name.GetString());
}

template <class Test>
long IndexOf(const JOV_FontList::Fonts& fonts, Test test) {
  const auto found = std::ranges::find_if(fonts, test);
  return found == fonts.end() ? -1 : found - fonts.begin();
}

}  // namespace

const JOV_VektFontRef* JOV_FontList::GetFont(long index, Kind kind) const {
  // An index of -1 becomes the largest size_t and fails the test, so a failed search gives null.
  // The pointer leads into the list and holds only until that list changes.
  return size_t(index) < m_lists[kind].size() ? &m_lists[kind][size_t(index)] : nullptr;
}

const JOV_VektFontRef* JOV_FontList::FindFont(const JOV_String& name, Kind kind) const {
  return GetFont(IndexOfName(name, kind), kind);
}

long JOV_FontList::IndexOfName(const JOV_String& name, Kind kind) const {
  return IndexOf(m_lists[kind], [&](const auto& font) { return font.GetName() == name; });
}

long JOV_FontList::FindFontRecord(const JOV_VektFontRef& font, Kind kind) const {
  return IndexOf(m_lists[kind], [&](const auto& listed) { return listed.IsSameFont(font); });
}

long JOV_FontList::FindFirstWithInitial(char initial, Kind kind) const {
  return IndexOf(m_lists[kind],
                 [=](const auto& font) { return font.GetName().Std().starts_with(initial); });
}

const JOV_VektFontRef* JOV_FontList::GetDefaultFont() const {
  for (const char* name : {"Arial", "Helvetica"})
    if (const JOV_VektFontRef* font = FindFont(name)) return font;
  // Null when there are no fonts at all.
  return GetFont(0);
}

void JOV_FontList::ScanFolder(const JOV_Path& folder) {
  JOV_PathList entries, files;
  folder.GetChildPaths(entries);
  for (const JOV_Path& entry : entries) {
    JOV_String extension = entry.GetExtension();
    extension.MakeLower();
    if (extension == "ttf" || extension == "otf" || extension == "opf") files.Add(entry);
    if (JOV_VektFontRef font; extension == "vektfont" && font.SetLibraryFile(entry))
      m_lists[kAll].push_back(font);
  }
  // Needed even without any font files, as it also sorts the library fonts added above.
  AddFontFiles(files);
}

void JOV_FontList::AddFontFiles(const JOV_PathList& files) {
  for (const JOV_Path& file : files)
    if (JOV_VektFontRef font; font.SetFontFile(file)) m_lists[kAll].push_back(font);
  SortAndRemoveDuplicates();
}

void JOV_FontList::AddSystemFonts() {
  const auto installed = installed_fonts::GetAll();
  for (const installed_fonts::Font& font : *installed)
    Log("Font: ", m_lists[kAll].emplace_back(font).GetName());
  SortAndRemoveDuplicates();
}

void JOV_FontList::SortAndRemoveDuplicates() {
  Fonts& fonts = m_lists[kAll];
  if (fonts.empty()) return;
  Log("start sort");
  // Stable, so that of several fonts with one name the first added is kept. That is how a font
  // from the sources wins over an installed one, which GetFontList adds later.
  std::ranges::stable_sort(fonts, StandsBefore);
  Log("remove");
  Fonts kept;
  for (JOV_VektFontRef& font : fonts) {
    // Names are compared exactly, so two that differ in case both stay.
    if (!kept.empty() && kept.back().GetName() == font.GetName())
      Log("Remove: ", font.GetName());
    else
      kept.push_back(std::move(font));
  }
  fonts = std::move(kept);
  Log("done");
}

// The list must already be in the order of StandsBefore. Gives the index of the new entry, or -1
// for an empty name or one that is listed.
long JOV_FontList::InsertSorted(const JOV_VektFontRef& font, Kind kind) {
  Fonts& fonts = m_lists[kind];
  const auto place = std::ranges::lower_bound(fonts, font, StandsBefore);
  if (font.GetName().IsEmpty() || (place != fonts.end() && place->GetName() == font.GetName()))
    return -1;
  const auto added = fonts.insert(place, font);
  // Changes the copy in the list, not the caller's font.
  added->SetBold(false);
  added->SetItalic(false);
  return added - fonts.begin();
}

// The index is the one the font had before it went, or -1 if it wasn't there.
long JOV_FontList::Remove(const JOV_VektFontRef& font, Kind kind) {
  const long index = IndexOfName(font.GetName(), kind);
  if (index >= 0) m_lists[kind].erase(m_lists[kind].begin() + index);
  return index;
}

long JOV_FontList::AddRecent(const JOV_VektFontRef& font) {
  // A font that is already recent keeps its place and isn't moved to the front.
  if (FindFont(font.GetName(), kRecent)) return -1;
  Fonts& fonts = m_lists[kRecent];
  // Cut before the new one goes in: a list of 21 shrinks to 20 and ends at 21 again.
  if (fonts.size() > kMaxRecent) fonts.resize(kMaxRecent);
  fonts.insert(fonts.begin(), font);
  // This is the last index of the longer list; the new font itself is at 0.
  return long(fonts.size()) - 1;
}

long JOV_FontList::AddUsedFont(const JOV_VektFontRef& font) {
  // Uses are counted by name, and only the first one touches the list.
  if (++m_mapUseCounts[font.GetName()] > 1) return -1;
  m_bUseCountsChanged = true;
  return InsertSorted(font, kInUse);
}

long JOV_FontList::RemoveUsedFont(const JOV_VektFontRef& font) {
  const auto count = m_mapUseCounts.find(font.GetName());
  if (count == m_mapUseCounts.end()) return -1;
  // While other uses remain, this is where the font still stands; after the last one, it is where
  // it stood.
  if (--count->second > 0) return IndexOfName(font.GetName(), kInUse);
  m_mapUseCounts.erase(count);
  m_bUseCountsChanged = true;
  return Remove(font, kInUse);
}

// Each letter counts as one use: five in one font add five to its count but one entry to the list.
// The same tree must be taken out with the same fonts for the count to come back to nothing.
void JOV_FontList::AddUsedFontsOfTree(const JOV_VektObject& object) {
  object.VisitLeaves([this](const JOV_VektObject& leaf) {
    if (const JOV_VektObjectGlyph* glyph = AsGlyph(&leaf)) AddUsedFont(glyph->GetFont());
  });
}

void JOV_FontList::RemoveUsedFontsOfTree(const JOV_VektObject& object) {
  object.VisitLeaves([this](const JOV_VektObject& leaf) {
    if (const JOV_VektObjectGlyph* glyph = AsGlyph(&leaf)) RemoveUsedFont(glyph->GetFont());
  });
}

void JOV_FontList::ClearUsedFonts() {
  // Keeps a change noted earlier, even if there is nothing to clear now.
  m_bUseCountsChanged |= !m_mapUseCounts.empty();
  m_mapUseCounts.clear();
  m_lists[kInUse].clear();
}

// The program's list.

namespace {

struct ProgramFonts {
  std::mutex mutex;
  std::vector<std::string> sources;
  std::optional<JOV_FontList> loaded;  // the sources' fonts alone
  JOV_FontList list;
  // Whether the list has been filled since the sources were last set.
  bool isFilled = false;

  static ProgramFonts& Get() {
    static ProgramFonts fonts;
    return fonts;
  }
  // Call it with the mutex held. The folders are scanned at the first call after the sources
  // change, and the result is kept.
  const JOV_FontList& GetLoaded() {
    if (loaded) return *loaded;
    loaded.emplace();
    for (const std::string& folder : sources) loaded->ScanFolder(folder);
    return *loaded;
  }
};

}  // namespace

void SetFontSources(std::vector<std::string> folders) {
  ProgramFonts& fonts = ProgramFonts::Get();
  const std::lock_guard lock(fonts.mutex);
  // Several calls in a row with no GetFontList between them rescan at most once.
  if (fonts.isFilled) installed_fonts::Rescan();
  JOV_VektFontRef::GetFontCache().Clear();
  fonts.sources = std::move(folders);
  fonts.loaded.reset();
  // The list itself is left alone, since GetFontList still takes the favourites and recent fonts
  // from it.
  fonts.isFilled = false;
}

// The reference stays the same throughout, but a refill replaces the fonts in it, so pointers to
// them mustn't be kept across SetFontSources.
JOV_FontList& GetFontList() {
  ProgramFonts& fonts = ProgramFonts::Get();
  const std::lock_guard lock(fonts.mutex);
  if (std::exchange(fonts.isFilled, true)) return fonts.list;
  // The list gets a copy, so the installed fonts added next don't get into the loaded ones.
  const JOV_FontList old = std::exchange(fonts.list, fonts.GetLoaded());
  fonts.list.AddSystemFonts();
  for (const JOV_VektFontRef& font : old.GetList(JOV_FontList::kFavorites))
    if (const JOV_VektFontRef* same = fonts.list.FindFont(font.GetName()))
      fonts.list.AddFavorite(*same);
  const JOV_FontList::Fonts& recent = old.GetList(JOV_FontList::kRecent);
  // Backwards, as AddRecent puts each font in front: A, B, C are added as C, B, A and stand as
  // before. Those no longer found are dropped.
  for (auto font = recent.rbegin(); font != recent.rend(); ++font)
    if (const JOV_VektFontRef* same = fonts.list.FindFont(font->GetName()))
      fonts.list.AddRecent(*same);
  return fonts.list;
}

std::optional<JOV_VektFontRef> FindLoadedFont(const JOV_String& name) {
  ProgramFonts& fonts = ProgramFonts::Get();
  const std::lock_guard lock(fonts.mutex);
  const JOV_VektFontRef* font = fonts.GetLoaded().FindFont(name);
  // An installed one is known without that.
  if (!font) font = fonts.GetLoaded().FindFont(name.Std() + " Regular");
  // Handed out as a copy, because SetFontSources discards the loaded list.
  return font ? std::optional(*font) : std::nullopt;
}

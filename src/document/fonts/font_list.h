#pragma once

#include <array>
#include <map>
#include <optional>
#include <vector>

#include "document/fonts/font_ref.h"

class JOV_PathList;
class JOV_VektObject;

/// The fonts that the program offers. Each list has a name once, and all but the recent fonts are
/// sorted by it. Operations that answer an index answer -1 where they found or did nothing.
class JOV_FontList {
 public:
  enum Kind : int { kAll = 0, kFavorites = 1, kInUse = 2, kRecent = 3 };
  using Fonts = std::vector<JOV_VektFontRef>;

  const Fonts& GetList(Kind kind = kAll) const { return m_lists[kind]; }
  /// These two are null where there is none.
  const JOV_VektFontRef* GetFont(long index, Kind kind = kAll) const;
  const JOV_VektFontRef* FindFont(const JOV_String& name, Kind kind = kAll) const;
  long IndexOfName(const JOV_String& name, Kind kind = kAll) const;
  long FindFontRecord(const JOV_VektFontRef& font, Kind kind = kAll) const;
  long FindFirstWithInitial(char initial, Kind kind = kAll) const;
  const JOV_VektFontRef* GetDefaultFont() const;

  // All fonts. Damaged files are passed over; of two fonts with one name the first one added stays.
  void Clear() { m_lists[kAll].clear(); }
  void ScanFolder(const JOV_Path& folder);
  void AddFontFiles(const JOV_PathList& files);
  void AddSystemFonts();

  long AddFavorite(const JOV_VektFontRef& font) { return InsertSorted(font, kFavorites); }
  long RemoveFavorite(const JOV_VektFontRef& font) { return Remove(font, kFavorites); }
  /// At the front; a font that is listed keeps its place.
  long AddRecent(const JOV_VektFontRef& font);

  // A font is in use until it has been removed as often as it was added: once for each glyph.
  long AddUsedFont(const JOV_VektFontRef& font);
  long RemoveUsedFont(const JOV_VektFontRef& font);
  void AddUsedFontsOfTree(const JOV_VektObject& object);
  void RemoveUsedFontsOfTree(const JOV_VektObject& object);
  void ClearUsedFonts();
  /// A font has come into use, or gone out of it, since the last call.
  bool TakeUsedFontsChanged() { return std::exchange(m_bUseCountsChanged, false); }

 private:
  void SortAndRemoveDuplicates();
  long InsertSorted(const JOV_VektFontRef& font, Kind kind);
  long Remove(const JOV_VektFontRef& font, Kind kind);

  std::array<Fonts, 4> m_lists;
  std::map<JOV_String, int64_t> m_mapUseCounts;
  bool m_bUseCountsChanged = false;
};

/// The folders with the user's own fonts. The program's list reads them, and the installed fonts,
/// anew when it is next asked for.
void SetFontSources(std::vector<std::string> folders);
/// The program's list, for the main thread. It is filled when it is first asked for.
JOV_FontList& GetFontList();
/// The font of the sources that has the name; for any thread.
std::optional<JOV_VektFontRef> FindLoadedFont(const JOV_String& name);

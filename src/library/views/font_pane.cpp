/*
 * Fills a list of fonts from a search text and a favorites check box, shows the characters of the
 * selected font, and turns a clicked character into a shape on the page. UpdateControls rebuilds
 * the list and ends in ShowFont, which hands the font to the glyph grid. The grid in turn keeps
 * the font from one rebuild to the next, and Place reads it from there.
 */
#include "library/views/font_pane.h"

#include "document/operations/results.h"
#include "document/text/glyph.h"
#include "editing/text/font_commands.h"
#include "editing/text/text_defaults.h"
#include "graphics/gfx_context2d.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

enum Texts : unsigned { kPlaceCharacter = 122021 };
constexpr double kEmInches = 3;

}  // namespace

void LibraryFontPane::FontNames::DrawItem(const QV_DRAWITEM& item) {
  // Size 13 on baseline 17 fits the row height of 24 that GetItemHeight gives.
  item.context.SetFont({.dSize = 13});
  item.context.TextOut(GetItemName(item.nItem), 8, 17);
}

LibraryFontPane::LibraryFontPane(Workspace& workspace)
    : WorkspacePane(workspace, Workspace::kFonts) {
  m_Search.m_EventTyped.Attach([this](auto) { UpdateControls(); });
  m_Glyphs.m_EventUse.Attach(this, &LibraryFontPane::Place);
}

void LibraryFontPane::InitControls() {
  m_Names.SetScrollView(&m_NamesScroll);
  m_Glyphs.SetScrollView(&m_GlyphsScroll);
}

void LibraryFontPane::UpdateControls() {
  JOV_String wanted = m_Search.GetText();
  wanted.MakeLower();
  const auto kind = m_FavoritesOnly.GetCheck() ? JOV_FontList::kFavorites : JOV_FontList::kAll;
  m_Names.fonts.clear();
  // If the search hides the font shown so far, the first match takes its place.
  long selected = 0;
  for (const JOV_VektFontRef& font : GetFonts(GetWorkspace(), kind)) {
    JOV_String name = font.GetName();
    name.MakeLower();
    if (name.Std().find(wanted.Std()) == std::string::npos) continue;
    // Taken before push_back, so the count is the index that this font is about to get.
    if (font.IsSameFont(m_Glyphs.GetFont())) selected = std::ssize(m_Names.fonts);
    m_Names.fonts.push_back(font);
  }
  m_Names.ItemsChanged();
  m_Names.SelectItem(selected);
  ShowFont();
}

void LibraryFontPane::ShowFont() {
  const long item = m_Names.GetSelectedItem();
  // Without a selected row the grid gets an empty font reference and the favorite box is switched
  // off.
  m_Glyphs.SetFont(item < 0 ? JOV_VektFontRef() : m_Names.fonts[size_t(item)]);
  m_Favorite.Enable(item >= 0);
  m_Favorite.SetCheck(item >= 0 && IsFavoriteFont(GetWorkspace(), m_Glyphs.GetFont()));
}

bool LibraryFontPane::OnCommand(long id) {
  if (id == 'uFtv') ShowFont();
  if (id == 'cFav') SetFavoriteFont(GetWorkspace(), m_Glyphs.GetFont(), m_Favorite.GetCheck());
  // With the favorites filter on, a changed mark alters the list itself, so both boxes rebuild it.
  if (id == 'cFav' || id == 'cFvo') UpdateControls();
  return true;
}

void LibraryFontPane::Place(const std::string& character) {
  const JOV_VektFontRef& font = m_Glyphs.GetFont();
  JOV_VektObjectGlyph glyph;
  if (!glyph.BuildOutline(character, {.font = font, .size = kEmInches})) return;
  // A character without paths, such as a space, leaves before a document is made or an undo step
  // begun for it.
  if (glyph.GetPathCount() == 0) return;
  ObjectPointer shape = MakeLoneLetter(glyph);
  if (!font.IsSingleLine()) shape->SetStrokeType(StrokeType::kNone);
  Workspace& workspace = GetWorkspace();
  if (!workspace.GetCurrentData()) workspace.NewDocument();
  const JOV_Point<double> place = GetTextOrigin(workspace);
  shape->SetPosition(place.x, place.y);
  UndoScope step(workspace, kPlaceCharacter);
  workspace.AddObjectToPage(std::move(shape));
  step.Commit();
}

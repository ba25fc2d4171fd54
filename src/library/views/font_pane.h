/*
 * Declares the font page, in which the search box and favorites filter decide the list, the list
 * decides the font of the glyph grid, and the grid reports the character to place.
 */
#pragma once

#include "editing/text/glyph_table.h"
#include "ui/controls/button.h"
#include "ui/controls/search_box.h"

/// The library's page of fonts: the characters of the chosen one, each to be placed as a shape.
class LibraryFontPane : public WorkspacePane {
 public:
  explicit LibraryFontPane(Workspace& workspace);

  void Create() { CreateChild("JOVNS_VektMyLibraryFontsViewController"); }
  void UpdateControls() override;

 private:
  class FontNames : public JOV_ControlItemView {
   public:
    using JOV_ControlItemView::JOV_ControlItemView;
    // Row numbers are indices into this vector, so ItemsChanged must follow whenever it is
    // refilled.
    std::vector<JOV_VektFontRef> fonts;

   private:
    long GetItemCount() const override { return std::ssize(fonts); }
    JOV_String GetItemName(long item) const override { return fonts[size_t(item)].GetName(); }
    long GetItemHeight() const override { return 24; }
    void DrawItem(const QV_DRAWITEM& item) override;
  };

  void InitControls() override;
  bool OnCommand(long id) override;
  // Brings the grid and the favorite box in line with the selected row; UpdateControls relies on
  // it after each rebuild.
  void ShowFont();
  void Place(const std::string& character);

  JOV_ControlSearchBox m_Search{this, 'eFnd'};
  JOV_ControlCheckBox m_FavoritesOnly{this, 'cFvo'};
  JOV_ControlCheckBox m_Favorite{this, 'cFav'};
  JOV_ControlScrollView m_NamesScroll{this, 'uFts'};
  FontNames m_Names{this, 'uFtv'};
  JOV_ControlScrollView m_GlyphsScroll{this, 'uSts'};
  GlyphGrid m_Glyphs{this, 'uStv'};
};

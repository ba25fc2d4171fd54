#pragma once

#include "document/fonts/font_ref.h"
#include "ui/controls/item_view.h"
#include "workspace/tables/section_table.h"

/// All characters of a font in a grid, the one under the pointer magnified.
class GlyphGrid : public JOV_ControlItemView {
 public:
  using JOV_ControlItemView::JOV_ControlItemView;

  void SetFont(const JOV_VektFontRef& font);
  const JOV_VektFontRef& GetFont() const { return m_Font; }
  /// The user has clicked a character.
  JOT_Event<const std::string&> m_EventUse;

  void Render(JOV_GfxContext2d& context) override;
  void OnMouseMove(const JOV_MouseEvent& event) override { Hover(HitTest(event.x, event.y)); }
  void OnMouseLeave() override { Hover(-1); }
  void OnScrollPosChanged() override { Hover(-1); }

 private:
  static constexpr long kCell = 36;

  long GetItemCount() const override { return long(m_vCodes.size()); }
  JOV_String GetItemName(long item) const override;
  long GetItemHeight() const override { return kCell; }
  long GetItemWidth() const override { return kCell; }
  void DrawItem(const QV_DRAWITEM& item) override;
  bool UseItem(long item) override;

  void DrawCharacter(JOV_GfxContext2d& context, long item, const JOV_Rect<double>& cell) const;
  void Hover(long item);

  JOV_VektFontRef m_Font;
  std::shared_ptr<JOV_VektFontFace> m_pFace;
  std::vector<char32_t> m_vCodes;
  long m_nHovered = -1;
};

/// The window with the characters of the font that is being typed in. It stays open beside the
/// work, and a click types a character.
class JOV_VektKeyboardDialog : public WorkspacePane {
 public:
  explicit JOV_VektKeyboardDialog(Workspace& workspace);
  void Open();

 private:
  void InitControls() override;
  void UpdateControls() override;
  bool OnCommand(long id) override;

  Subscription m_Aside;
  JOV_ControlScrollView m_Scroll{this, 'uSts'};
  GlyphGrid m_Grid{this, 'uStv'};
};

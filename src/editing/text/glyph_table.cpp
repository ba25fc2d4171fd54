/*
 * Fills a grid with the characters of the font set for new text and types the one that is clicked.
 * UpdateControls hands the font to the grid, whose SetFont reads the list of characters that
 * items, names and drawing all index. A click travels back as text through m_EventUse to
 * InsertGlyph. The pointer's item is kept apart from the selected one and is drawn enlarged over
 * the finished grid.
 */
#include "editing/text/glyph_table.h"

#include "editing/text/font_samples.h"
#include "editing/text/text_defaults.h"
#include "graphics/characters.h"
#include "platform/system.h"
#include "workspace/canvas/clear_view.h"
#include "workspace/workspace.h"

using platform::GetSystemColor;
using platform::SystemColor;

namespace {
enum Texts : unsigned { kTextTitle = 104002 };
}

void GlyphGrid::SetFont(const JOV_VektFontRef& font) {
  // UpdateControls may come with the same font again, and the hovered and selected items should
  // survive that.
  if (font == m_Font) return;
  m_Font = font;
  m_pFace = font.GetFace();
  // Without a face the list is empty, so there is no item for which DrawCharacter would need one.
  m_vCodes = m_pFace ? m_pFace->GetCharacterList() : std::vector<char32_t>();
  m_nHovered = -1;
  SelectItem(-1);
  ItemsChanged();
}

JOV_String GlyphGrid::GetItemName(long item) const {
  return CodePointToText(m_vCodes[size_t(item)]);
}

void GlyphGrid::DrawCharacter(JOV_GfxContext2d& context, long item,
                              const JOV_Rect<double>& cell) const {
  const auto outline = m_pFace->GetOutline(GetItemName(item), m_Font.IsSingleLine());
  if (!outline) return;
  // Accents have no advance, and some signs are wider than the em.
  double left = INFINITY, right = -INFINITY;
  for (const JOV_VektFontFace::Step& step : outline->steps) {
    // Measured by the end points of the steps, which is close enough for centring; curves may
    // bulge slightly beyond.
    left = std::min(left, step.end.x);
    right = std::max(right, step.end.x);
  }
  if (outline->steps.empty()) return;
  // The em is 64% of the cell's height, and smaller for characters wider than 4/3 em. In a cell of
  // 36 that is 23.04 pixels, but 15.36 for a character 2 em wide.
  const double em = cell.Height() * 0.64 / std::max((right - left) * 0.75, 1.0);
  const JOV_Point<double> pen(cell.Center().x - (left + right) / 2 * em,
                              cell.top + cell.Height() * 0.72);
  DrawOutline(context, *outline, pen, em, m_Font.IsSingleLine());
}

void GlyphGrid::DrawItem(const QV_DRAWITEM& item) {
  DrawCharacter(item.context, item.nItem, item.rcItem);
  const uint32_t ink = GetSystemColor(SystemColor::kText);
  // Each cell draws its right and bottom line alone, so neighbours share one. The bottom line ends
  // a pixel early, or the translucent corner would be painted twice.
  item.context.FillRect({kCell - 1, 0, kCell, kCell}, ink, 0.12);
  item.context.FillRect({0, kCell - 1, kCell - 1, kCell}, ink, 0.12);
}

void GlyphGrid::Render(JOV_GfxContext2d& context) {
  JOV_ControlItemView::Render(context);
  if (m_nHovered < 0) return;
  constexpr double kSide = 68;
  const JOV_Point<double> middle = JOV_Rect<double>(GetItemRect(m_nHovered)).Center();
  // Centred on the cell but kept a pixel inside the view: a middle at 18 would put the left edge
  // at -16, so it becomes 1. The lower limit is applied last and wins if the view is too small.
  const double x = std::max(std::min(middle.x - kSide / 2, double(GetWidth()) - kSide - 1), 1.0);
  const double y = std::max(std::min(middle.y - kSide / 2, double(GetHeight()) - kSide - 1), 1.0);
  const JOV_Rect<double> lens(x, y, x + kSide, y + kSide);
  context.AddRoundRect(lens, 6);
  context.SetColor(GetSystemColor(SystemColor::kTextBackground));
  context.Fill(true);
  context.SetColor(GetSystemColor(SystemColor::kSelectedTextBackground));
  context.SetLineWidth(2);
  context.Stroke();
  context.SetColor(GetSystemColor(SystemColor::kText));
  DrawCharacter(context, m_nHovered, lens);
}

void GlyphGrid::Hover(long item) {
  // Moving within one cell changes nothing, so it costs no redraw.
  if (std::exchange(m_nHovered, item) != item) Redraw();
}

bool GlyphGrid::UseItem(long item) { return m_EventUse.Fire(GetItemName(item).Std()); }

JOV_VektKeyboardDialog::JOV_VektKeyboardDialog(Workspace& workspace)
    : WorkspacePane(workspace, Workspace::kObjects | Workspace::kSelection | Workspace::kSettings),
      m_Aside(StepAsideForClearView(workspace, *this)) {
  m_Grid.m_EventUse.Attach(
      [&workspace](const std::string& character) { InsertGlyph(workspace, character); });
}

void JOV_VektKeyboardDialog::Open() {
  // The window is created at the first call and shown again at later ones.
  if (!GetImpl()) CreateModeless("JOVNS_VektKeyboardWindowController", GetWorkspace().GetOwner());
  UpdateControls();
  Show(true);
  BringToFront();
}

void JOV_VektKeyboardDialog::InitControls() { m_Grid.SetScrollView(&m_Scroll); }

void JOV_VektKeyboardDialog::UpdateControls() {
  m_Grid.SetFont(GetTextDefaults(GetWorkspace()).GetStyle().font);
  SetTitle(JOV_String(kTextTitle).Std() + ": " + m_Grid.GetFont().GetName().Std());
}

bool JOV_VektKeyboardDialog::OnCommand(long id) {
  // Hides the window rather than ending it, so that Open can bring it back.
  if (id == 'not!') Hide();
  return id == 'not!';
}

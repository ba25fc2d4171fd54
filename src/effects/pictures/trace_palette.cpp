/*
 * Paints each palette colour as a swatch, crossed out while its bit in the shared m_Enabled is
 * off. UseItem flips that bit, and m_OnToggled, which must be set by then, tells the owner.
 */
#include "effects/pictures/trace_palette.h"

#include "ui/theme.h"

using Palette = JOV_VektControlAutotrace4Palette;

void Palette::Refresh() {
  ItemsChanged();
  SelectItem(0);
}

void Palette::DrawItem(const QV_DRAWITEM& item) {
  JOV_GfxContext2d& context = item.context;
  const ThemeColors theme = GetThemeColors();
  context.FillRect(item.rcItem, theme.field);
  const JOV_Rect<double> swatch(3.5, 3.5, kSide - 2.5, kSide - 2.5);
  const bool isCurrent = HasFocus() && item.bSelected;
  context.FillRect(swatch, GetColor(item.nItem));
  context.SetLineWidth(isCurrent ? 3 : 1);
  context.FrameRect(swatch, isCurrent ? theme.accent : 0x888888u);
  if (m_Enabled[size_t(item.nItem)]) return;
  // The wider white line goes first and leaves a rim around the coloured one, so the stroke shows
  // on dark swatches too.
  for (const auto& [color, width] : {std::pair(0xFFFFFFu, 4), {0x0000FFu, 2}}) {
    context.MoveTo(swatch.left + 2, swatch.top + 2);
    context.LineTo(swatch.right - 2, swatch.bottom - 2);
    context.SetColor(color);
    context.SetLineWidth(width);
    context.Stroke();
  }
}

bool Palette::UseItem(long index) {
  m_Enabled.flip(size_t(index));
  Redraw();
  m_OnToggled();
  return true;
}

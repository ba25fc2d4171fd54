#include "effects/pictures/trace_palette.h"

#include "ui/theme.h"

using Palette = JOV_VektControlAutotrace4Palette;

long Palette::GetColumns() const {
  JOV_Rect<long> rect;
  GetClientRect(rect);
  return std::max(rect.Width() / kSide, 1L);
}

long Palette::GetFirstRow() const {
  long x = 0, row = 0;
  GetScrollPos(x, row);
  return row;
}

void Palette::Refresh() {
  m_nCurrent = 0;
  if (GetScrollView()) GetScrollView()->ScrollToOrigin();
  Redraw();
}

void Palette::GetContentSize(long& width, long& height) const {
  width = 0;
  height = (GetCount() + GetColumns() - 1) / GetColumns();
}

void Palette::Render(JOV_GfxContext2d& context) {
  const ThemeColors theme = GetThemeColors();
  context.Erase(theme.field);
  const long columns = GetColumns(), first = GetFirstRow() * columns;
  for (long index = first; index < GetCount(); ++index) {
    const long x = (index - first) % columns * kSide, y = (index - first) / columns * kSide;
    const auto swatch = JOV_Rect<double>(3.5, 3.5, kSide - 2.5, kSide - 2.5).Moved(x, y);
    const bool isCurrent = HasFocus() && index == m_nCurrent;
    context.FillRect(swatch, m_Prepared.GetPalette()[size_t(index)].GetPacked());
    context.SetLineWidth(isCurrent ? 3 : 1);
    context.FrameRect(swatch, isCurrent ? theme.accent : 0x888888u);
    if (m_Enabled[size_t(index)]) continue;
    for (const auto& [color, width] : {std::pair(0xFFFFFFu, 4), {0x0000FFu, 2}}) {
      context.MoveTo(swatch.left + 2, swatch.top + 2);
      context.LineTo(swatch.right - 2, swatch.bottom - 2);
      context.SetColor(color);
      context.SetLineWidth(width);
      context.Stroke();
    }
  }
}

void Palette::Toggle(long index) {
  if (index >= GetCount()) return;
  m_Enabled.flip(size_t(m_nCurrent = index));
  Redraw();
  ReportCommand();
}

void Palette::OnMouseDown(const JOV_MouseEvent& event) {
  if (event.nButton == JOV_MouseEvent::kLeft && event.x / kSide < GetColumns())
    Toggle((GetFirstRow() + event.y / kSide) * GetColumns() + event.x / kSide);
}

bool Palette::OnKeyDown(const JOV_KeyEvent& event) {
  using enum JOV_KeyEvent::Key;
  const JOV_KeyEvent::Key key = event.nKey;
  if (key == kSpace) return Toggle(m_nCurrent), true;
  if (GetCount() == 0 || (key != kLeft && key != kRight && key != kUp && key != kDown))
    return false;
  const long step = key == kLeft || key == kRight ? 1 : GetColumns();
  m_nCurrent =
      std::clamp(m_nCurrent + (key == kLeft || key == kUp ? -step : step), 0L, GetCount() - 1);
  GetScrollView()->ScrollTo(0, m_nCurrent / GetColumns());
  Redraw();
  return true;
}

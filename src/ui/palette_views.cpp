/*
 * Shows a palette's colours as a scrolling grid and lets one be chosen by mouse or keyboard.
 * Vertical scroll positions count rows, not pixels, and GetContentSize, FindIndexAt, OnDraw and
 * Choose rely on that. Mouse and keys both end in Choose, which sets the selection, scrolls it
 * into sight and reports it. The two classes at the end differ in how they draw a cell: one fills
 * it with the colour, the other puts a swatch before the name.
 */
#include "ui/palette_views.h"

#include <QWidget>
#include <algorithm>

#include "platform/system.h"
#include "ui/native/control_impl.h"

using platform::GetSystemColor;
using platform::SystemColor;

void JOV_PaletteView::OnCreate() {
  JOV_ControlScrollViewContent::OnCreate();
  if (GetScrollView()) GetScrollView()->SetVerticalUnit(kRowHeight);
}

void JOV_PaletteView::SetPalette(const JOV_ColorPickerPalette* palette) {
  // Just the pointer is kept, so the palette has to live as long as it is shown. The old index
  // means nothing in a new palette.
  m_pPalette = palette;
  m_nSelected = -1;
  if (GetScrollView()) GetScrollView()->ScrollToOrigin();
  Redraw();
}

void JOV_PaletteView::GetContentSize(long& width, long& height) const {
  const long columns = GetColumns();
  width = GetWidth();
  // In rows, rounded up: 10 colours in 4 columns need (10 + 4 - 1) / 4 = 3.
  height = columns > 0 ? (GetColorCount() + columns - 1) / columns : 0;
}

const JOV_ColorPickerPaletteColor* JOV_PaletteView::GetColorAt(long index) const {
  return index >= 0 && index < GetColorCount() ? &m_pPalette->colors[size_t(index)] : nullptr;
}

long JOV_PaletteView::FindIndexAt(long x, long y) const {
  const long columns = GetColumns();
  // Without columns the last test holds for any x that is left, so the division below is not
  // reached.
  if (x < 0 || y < 0 || x >= columns * GetCellWidth()) return -1;
  long left = 0;
  long row = 0;
  GetScrollPos(left, row);
  // With 4 columns of 20, x = 45 in the second row in sight and 3 rows scrolled away give 2 + (1 +
  // 3) * 4 = 18.
  const long index = x / GetCellWidth() + (y / kRowHeight + row) * columns;
  return index < GetColorCount() ? index : -1;
}

void JOV_PaletteView::OnDraw(JOV_GfxContext2d& context) {
  context.Erase(GetSystemColor(SystemColor::kTextBackground));
  const long columns = GetColumns();
  long left = 0;
  long row = 0;
  GetScrollPos(left, row);
  for (long y = 0; y < context.GetHeight(); y += kRowHeight, ++row)
    for (long column = 0; column < columns; ++column) {
      const auto* color = GetColorAt(row * columns + column);
      if (!color) return;
      const long x = column * GetCellWidth();
      DrawCell(context, {x, y, x + GetCellWidth(), y + kRowHeight}, *color);
    }
}

void JOV_PaletteView::OnMouseDown(const JOV_MouseEvent& event) {
  if (event.nButton != JOV_MouseEvent::kLeft) return;
  if (const long index = FindIndexAt(event.x, event.y); index >= 0) Choose(index);
}

bool JOV_PaletteView::OnKeyDown(const JOV_KeyEvent& event) {
  const long last = GetColorCount() - 1;
  const long columns = GetColumns();
  if (last < 0 || columns == 0) return false;
  long maxX = 0;
  long maxY = 0;
  const long page = GetScrollView() ? GetScrollView()->GetScrollRange(maxX, maxY) : 1;
  const long from = m_nSelected;
  long to = from;
  switch (event.nKey) {
    case JOV_KeyEvent::kLeft:
      to = from - 1;
      break;
    case JOV_KeyEvent::kRight:
      to = from + 1;
      break;
    case JOV_KeyEvent::kUp:
      to = from - columns;
      break;
    case JOV_KeyEvent::kDown:
      to = from + columns;
      break;
    case JOV_KeyEvent::kPageUp:
      to = from - columns * page;
      break;
    case JOV_KeyEvent::kPageDown:
      to = from + columns * page;
      break;
    case JOV_KeyEvent::kHome:
      to = 0;
      break;
    case JOV_KeyEvent::kEnd:
      to = last;
      break;
    default:
      return false;
  }
  // With nothing selected, each of these keys begins at the first colour, End too. Otherwise a
  // step too far stops at the end: Up from 2 in 4 columns gives -2 and so 0.
  Choose(from < 0 ? 0 : std::clamp(to, 0L, last));
  return true;
}

// Needs a valid index and at least one column; both callers check that.
void JOV_PaletteView::Choose(long index) {
  m_nSelected = index;
  // What a screen reader says of the view.
  NativeView<QWidget>(*this)->setAccessibleDescription(ToQString(GetSelected()->name));
  if (JOV_ControlScrollView* scrollView = GetScrollView()) {
    long x = 0;
    long top = 0;
    long maxX = 0;
    long maxY = 0;
    // At least 1, as with 0 the lower bound in the clamp below would exceed the upper.
    const long visible = std::max(scrollView->GetScrollRange(maxX, maxY), 1L);
    scrollView->GetScrollPos(x, top);
    const long row = index / GetColumns();
    // Moves no further than needed: with 5 rows in sight and 2 at the top, row 9 scrolls to 5, and
    // row 3 leaves it at 2.
    scrollView->ScrollTo(x, std::clamp(top, row - visible + 1, row));
  }
  Redraw();
  ReportCommand();
}

void JOV_ControlColorPickerPaletteColors::OnMouseDown(const JOV_MouseEvent& event) {
  m_bKeyboard = false;
  JOV_PaletteView::OnMouseDown(event);
}

void JOV_ControlColorPickerPaletteColors::OnMouseMove(const JOV_MouseEvent& event) {
  m_EventHover.Raise(GetColorAt(FindIndexAt(event.x, event.y)));
}

bool JOV_ControlColorPickerPaletteColors::OnKeyDown(const JOV_KeyEvent& event) {
  m_bKeyboard = true;
  return JOV_PaletteView::OnKeyDown(event);
}

void JOV_ControlColorPickerPaletteColors::DrawCell(JOV_GfxContext2d& context,
                                                   const JOV_Rect<long>& cell,
                                                   const JOV_ColorPickerPaletteColor& color) {
  // A line at two sides, as the next cells and the scroll view's frame give the others.
  context.FillRect(cell, 0x888888);
  context.FillRect(JOV_Rect<long>(cell.left, cell.top, cell.right - 1, cell.bottom - 1),
                   color.color);
  if (!m_bKeyboard || !HasFocus() || !IsSelected(color)) return;
  context.SetLineWidth(2);
  context.AddRect(cell.left + 1, cell.top + 1, kRowHeight - 3, kRowHeight - 3);
  context.SetColor(GetSystemColor(SystemColor::kSelectedTextBackground));
  context.Stroke();
  context.SetLineWidth(1);
  // Measured from the cell's edge, the first line covers 0 to 2 and this one 2 to 3, so the white
  // lies right inside it.
  context.AddRect(cell.left + 2.5, cell.top + 2.5, kRowHeight - 6, kRowHeight - 6);
  context.SetColor(0xFFFFFF);
  context.Stroke();
}

void JOV_ControlColorPickerPaletteColorList::DrawCell(JOV_GfxContext2d& context,
                                                      const JOV_Rect<long>& cell,
                                                      const JOV_ColorPickerPaletteColor& color) {
  const bool selected = IsSelected(color);
  if (selected) context.FillRect(cell, GetSystemColor(SystemColor::kSelectedTextBackground));
  const uint32_t text = GetSystemColor(selected ? SystemColor::kSelectedText : SystemColor::kText);
  context.AddRoundRect(JOV_Rect<double>(4.5, cell.top + 4.5, 19.5, cell.top + 19.5), 2);
  context.SetColor(color.color.GetPacked());
  // No new shape is added before Stroke, so the outline needs the path to outlast this fill.
  context.Fill(true);
  context.SetLineWidth(1);
  context.SetColorAlpha(text, 0.35);
  context.Stroke();
  context.SetFont({});
  context.SetColor(text);
  context.TextOut(color.name, 32, cell.top + 16);
}

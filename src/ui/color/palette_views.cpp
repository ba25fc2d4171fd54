/*
 * Draws a palette as a grid or a list and turns clicks on its colours into commands for the
 * dialog. Items are indexes into the palette set last, which isn't copied.
 */
#include "ui/color/palette_views.h"

#include "foundation/localized_text.h"
#include "platform/system.h"

using platform::GetSystemColor;
using platform::SystemColor;

void JOV_PaletteView::SetPalette(const JOV_ColorPickerPalette* palette) {
  // Done before the palette changes, as an index into the old one, such as 30, could be past the
  // end of the new.
  SelectItem(-1);
  m_pPalette = palette;
  ItemsChanged();
  if (GetScrollView()) GetScrollView()->ScrollToOrigin();
}

void JOV_PaletteView::OnMouseDown(const JOV_MouseEvent& event) {
  if (event.nButton != JOV_MouseEvent::kLeft) return;
  // Beside the items, with nothing selected, both numbers are -1; the test for item >= 0 keeps
  // that from counting as a repeated choice.
  const long item = HitTest(event.x, event.y);
  // The same colour may be chosen again, after another was mixed.
  if (item >= 0 && item == GetSelectedItem()) return ReportCommand();
  JOV_ControlItemView::OnMouseDown(event);
}

void JOV_ControlColorPickerPaletteColors::OnMouseDown(const JOV_MouseEvent& event) {
  m_bKeyboard = false;
  JOV_PaletteView::OnMouseDown(event);
}

void JOV_ControlColorPickerPaletteColors::OnMouseMove(const JOV_MouseEvent& event) {
  m_EventHover.Raise(GetColorAt(HitTest(event.x, event.y)));
}

bool JOV_ControlColorPickerPaletteColors::OnKeyDown(const JOV_KeyEvent& event) {
  m_bKeyboard = true;
  return JOV_PaletteView::OnKeyDown(event);
}

void JOV_ControlColorPickerPaletteColors::DrawItem(const QV_DRAWITEM& item) {
  JOV_GfxContext2d& context = item.context;
  // A line at two sides, as the next cells and the scroll view's frame give the others.
  context.FillRect(item.rcItem, 0x888888);
  // Covers 23 of the cell's 24 pixels each way, which leaves a grey line of one pixel at the right
  // and bottom.
  context.FillRect(JOV_Rect<long>(0, 0, kRowHeight - 1, kRowHeight - 1),
                   GetColorAt(item.nItem)->color);
  if (!m_bKeyboard || !HasFocus() || !item.bSelected) return;
  // Two lines, the highlight colour outside and white within, so the mark shows also on a swatch
  // of the highlight colour.
  context.SetLineWidth(2);
  context.AddRect(1, 1, kRowHeight - 3, kRowHeight - 3);
  context.SetColor(GetSystemColor(SystemColor::kSelectedTextBackground));
  context.Stroke();
  context.SetLineWidth(1);
  context.AddRect(2.5, 2.5, kRowHeight - 6, kRowHeight - 6);
  context.SetColor(0xFFFFFF);
  context.Stroke();
}

void JOV_ControlColorPickerPaletteColorList::DrawItem(const QV_DRAWITEM& item) {
  JOV_GfxContext2d& context = item.context;
  const JOV_ColorPickerPaletteColor& color = *GetColorAt(item.nItem);
  const uint32_t text =
      GetSystemColor(item.bSelected ? SystemColor::kSelectedText : SystemColor::kText);
  // Spans 15 pixels centred on 12, the middle of the 24-pixel row; the half pixels put the
  // one-pixel outline on whole ones.
  context.AddRoundRect(JOV_Rect<double>(4.5, 4.5, 19.5, 19.5), 2);
  context.SetColor(color.color.GetPacked());
  context.Fill(true);
  context.SetLineWidth(1);
  context.SetColorAlpha(text, 0.35);
  context.Stroke();
  context.SetFont({});
  context.SetColor(text);
  context.TextOut(TranslateName(color.name), 32, 16);
}

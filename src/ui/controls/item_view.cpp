/*
 * Lays items out in rows and columns, draws those in sight, and turns clicks and keys into a
 * selection. GetItemRect gives an item's place relative to what is in sight, and drawing, hit
 * testing and scrolling all build on it, so they agree. GetItemHeight has to be above 0, since the
 * layout divides by it. A choice by the user goes through SelectByUser to SelectItem and then to
 * ReportCommand, after which the control may be gone; SelectItem alone reports nothing.
 */
#include "ui/controls/item_view.h"

#include <QPointer>
#include <algorithm>

#include "platform/system.h"
#include "ui/native/control_impl.h"

using platform::GetSystemColor;
using platform::SystemColor;

// At least 1, also for a view narrower than an item, because other methods divide by it. Items of
// 80 in a width of 300 give 3.
long JOV_ControlItemView::GetColumns() const {
  return GetItemWidth() > 0 ? std::max(GetWidth() / GetItemWidth(), 1L) : 1;
}

void JOV_ControlItemView::GetContentSize(long& width, long& height) const {
  const long columns = GetColumns();
  width = GetItemWidth() * columns;
  // Rounded up to whole rows: 10 items in 3 columns take 4. A list has the width 0 here, so it
  // never scrolls sideways.
  height = (GetItemCount() + columns - 1) / columns * GetItemHeight();
}

JOV_Rect<long> JOV_ControlItemView::GetItemRect(long item) const {
  long x = 0;
  long y = 0;
  GetScrollPos(x, y);
  const long width = GetItemWidth() > 0 ? GetItemWidth() : GetWidth();
  // With 3 columns, items of 80 by 60 and a scroll position of 50, item 7 lies at left 80 and top
  // 2 * 60 - 50 = 70.
  const long left = item % GetColumns() * width - x;
  const long top = item / GetColumns() * GetItemHeight() - y;
  return {left, top, left + width, top + GetItemHeight()};
}

bool JOV_ControlItemView::ScrollTowards(long y) {
  const long step = (y >= GetHeight()) - (y < 0);
  if (!step || !GetScrollView()) return false;
  // The top of item 0 is minus the scroll position, so subtracting it adds one row to where the
  // view stands. ScrollTo keeps the result in range.
  GetScrollView()->ScrollTo(0, step * GetItemHeight() - GetItemRect(0).top);
  return true;
}

long JOV_ControlItemView::HitTest(long x, long y) const {
  const JOV_Rect<long> first = GetItemRect(0);
  // Checked before dividing, which rounds towards zero and would take a point just outside for the
  // first row or column.
  if (x < first.left || y < first.top) return -1;
  const long column = (x - first.left) / std::max(first.Width(), 1L);
  const long item = (y - first.top) / GetItemHeight() * GetColumns() + column;
  // Without the test of the column, a point in the empty strip at the right would count as the
  // first item of the next row.
  return column < GetColumns() && item < GetItemCount() ? item : -1;
}

JOV_DrawnRow JOV_ControlItemView::ReadRow(long item) const {
  return {GetItemName(item), GetItemRect(item), item == m_nSelected, IsItemTicked(item)};
}

void JOV_ControlItemView::Render(JOV_GfxContext2d& context) {
  context.Erase(GetSystemColor(SystemColor::kTextBackground));
  if (GetItemCount() == 0) {
    constexpr long kMargin = 20;
    context.SetFont({.dSize = 13});
    context.SetColor(GetSystemColor(SystemColor::kHint));
    return context.DrawTextInRect(
        m_sAdvice, JOV_Rect<long>(kMargin, 0, context.GetWidth() - kMargin, context.GetHeight()),
        1);
  }
  // Starts at the row that the top edge cuts: scrolled by 130 with rows of 60, that is row 2.
  const long firstRow = std::max(-GetItemRect(0).top / GetItemHeight(), 0L);
  for (long item = firstRow * GetColumns(); item < GetItemCount(); ++item) {
    const JOV_Rect<long> rect = GetItemRect(item);
    if (rect.top >= context.GetHeight()) return;
    const bool selected = item == m_nSelected;
    if (selected) context.FillRect(rect, GetSystemColor(SystemColor::kSelectedTextBackground));
    context.Save();
    context.Translate(double(rect.left), double(rect.top));
    context.ClipRect(0, 0, double(rect.Width()), double(rect.Height()));
    context.SetColor(GetSystemColor(selected ? SystemColor::kSelectedText : SystemColor::kText));
    DrawItem({context, item, {0, 0, rect.Width(), rect.Height()}, selected});
    context.Restore();
  }
}

void JOV_ControlItemView::SelectItem(long item) {
  m_nSelected = item >= 0 && item < GetItemCount() ? item : -1;
  Redraw();
  JOV_ControlScrollView* scrollView = GetScrollView();
  if (m_nSelected < 0 || !scrollView) return;
  long x = 0;
  long y = 0;
  GetScrollPos(x, y);
  const JOV_Rect<long> rect = GetItemRect(m_nSelected);
  // How far the item sticks out at the bottom. In a view 100 high, an item from 90 to 114 scrolls
  // by 14 and one from -10 to 14 by -10. An item in full sight gives 0, and one taller than the
  // view stops with its top at the edge.
  const long below = std::max(rect.bottom - GetHeight(), 0L);
  scrollView->ScrollTo(x, y + std::min(rect.top, below));
}

void JOV_ControlItemView::ItemsChanged() {
  // A selection that still fits keeps its number, even if another item has that number now.
  if (m_nSelected >= GetItemCount()) m_nSelected = -1;
  if (GetScrollView()) GetScrollView()->UpdateContentSize();
  Redraw();
}

/// False when the control is gone then.
bool JOV_ControlItemView::SelectByUser(long item) {
  // Taken before the report, because the dialog's handler may destroy the control; no member may
  // be read after that without asking it.
  const QPointer<JOVNS_Control_Impl> alive = GetImpl();
  if (item == m_nSelected) return true;
  SelectItem(item);
  ReportCommand();
  return alive;
}

void JOV_ControlItemView::OnMouseDown(const JOV_MouseEvent& event) {
  if (event.nButton == JOV_MouseEvent::kMiddle) return;
  const long item = HitTest(event.x, event.y);
  if (item < 0 || !SelectByUser(item) || event.nButton != JOV_MouseEvent::kLeft) return;
  if (item == m_nSelected) UseItem(item);  // else the dialog has changed the list
}

bool JOV_ControlItemView::OnKeyDown(const JOV_KeyEvent& event) {
  using enum JOV_KeyEvent::Key;
  const long last = GetItemCount() - 1;
  if (last < 0) return false;
  if (event.nKey == kReturn || event.nKey == kSpace)
    return m_nSelected >= 0 && UseItem(m_nSelected);
  const long columns = GetColumns();
  const long page = std::max(GetHeight() / GetItemHeight(), 1L) * columns;
  const std::pair<JOV_KeyEvent::Key, long> steps[] = {
      {kLeft, -1},      {kRight, 1},       {kUp, -columns}, {kDown, columns},
      {kPageUp, -page}, {kPageDown, page}, {kHome, -last},  {kEnd, last}};
  const auto step =
      std::ranges::find(steps, event.nKey, &std::pair<JOV_KeyEvent::Key, long>::first);
  if (step == std::end(steps)) return false;
  // The first key selects item 0 when nothing is selected. Otherwise the end stops the step: of 10
  // items in 3 columns, Down goes from 8 to 9. The control may be gone afterwards, so nothing of
  // it is used below.
  SelectByUser(m_nSelected < 0 ? 0 : std::clamp(m_nSelected + step->second, 0L, last));
  return true;
}

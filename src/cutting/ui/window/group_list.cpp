/*
 * Draws a list of groups with check boxes, arrows and pictures, and turns clicks, drags and keys
 * into calls to its Source, which owns the rows and their order. The list itself keeps only the
 * state of a drag: m_nPressY from the press on, and m_nDropRow once the pointer has moved far
 * enough. Each change ends in Changed, which reloads the rows, selects one and reports to the
 * dialog.
 */
#include "cutting/ui/window/group_list.h"

#include "platform/system.h"
#include "ui/theme.h"

namespace {

using Box = JOV_Rect<double>;

// Clicks are sorted by these widths too: left of 30 is the check box, from 30 up to 52 the arrow,
// if the row has one.
constexpr long kCheckWidth = 30, kIndent = 22, kDragThreshold = 5;
constexpr int kScrollMilliseconds = 80;

/// As the windows' own look; in a selected row only its edge tells it from the ground.
void DrawCheckBox(JOV_GfxContext2d& context, double y, bool bChecked, bool bSelected) {
  const ThemeColors colors = GetThemeColors();
  const uint32_t tick = platform::GetSystemColor(platform::SystemColor::kSelectedText);
  // Half coordinates put the edge, one unit wide, on whole pixels.
  context.AddRoundRect({8.5, y - 7.5, 23.5, y + 7.5}, 4);
  context.SetColor(bChecked ? colors.accent : colors.field);
  context.Fill(true);
  if (bSelected)
    context.SetColor(tick);
  else if (!bChecked)
    context.SetColorAlpha(colors.text, 0.4);
  context.Stroke();
  if (!bChecked) return;
  context.MoveTo(12, y + 0.3);
  context.LineTo(14.9, y + 3.2);
  context.LineTo(20.2, y - 2.9);
  context.SetColor(tick);
  context.SetLineWidth(1.8);
  context.Stroke();
  // Back to the width that DrawItem has set for the rest of the row.
  context.SetLineWidth(1);
}

}  // namespace

CutGroupList::CutGroupList(JOV_Dialog* dialog, long id, long scrollId, Source& source,
                           long rowHeight)
    : JOV_ControlItemView(dialog, id),
      m_Source(source),
      m_nRowHeight(rowHeight),
      m_Scroll(dialog, scrollId) {
  SetScrollView(&m_Scroll);
}

void CutGroupList::DrawItem(const QV_DRAWITEM& item) {
  JOV_GfxContext2d& context = item.context;
  const Row row = m_Source.GetRow(item.nItem);
  const double height = double(m_nRowHeight), middle = height / 2;
  double x = kCheckWidth;
  context.Save();
  context.SetLineWidth(1);
  // No value means no arrow. An open group's triangle points down, a closed one's to the right.
  if (row.bExpanded) {
    context.MoveTo(x + 5, middle - (*row.bExpanded ? 3 : 5));
    context.LineTo(x + (*row.bExpanded ? 15 : 12), middle - (*row.bExpanded ? 3 : 0));
    context.LineTo(x + (*row.bExpanded ? 10 : 5), middle + (*row.bExpanded ? 4 : 5));
    context.Fill();
  }
  // A child is indented by 44, a group with an arrow by 22 and a plain row not at all.
  x += row.bChild ? 2 * kIndent : row.bExpanded ? kIndent : 0;
  DrawCheckBox(context, middle, row.bChecked, item.bSelected);
  // A painter that is missing takes up no room. The cell is square: in a row 40 high it measures
  // 33 each way, and the next one starts 38 further on. The frame is drawn last, over whatever the
  // painter leaves at the edge.
  for (const Painter* paint : {&row.swatch, &row.picture}) {
    if (!*paint) continue;
    const Box cell{x + 2.5, 3.5, x + height - 4.5, height - 3.5};
    context.FillRect(cell, 0xFFFFFFu);
    (*paint)(context, cell);
    context.FrameRect(cell, 0x909090u);
    x += height - 2;
  }
  context.Restore();
  context.SetFont({.dSize = GetLetterSize(13, 15)});
  // The name moves up when there is a detail to stand below it.
  context.TextOut(row.sText, x + 6, middle + (row.sDetail.IsEmpty() ? 5 : -2));
  context.SetFont({.dSize = 11});
  context.TextOut(row.sDetail, x + 6, middle + 13);
}

void CutGroupList::Render(JOV_GfxContext2d& context) {
  JOV_ControlItemView::Render(context);
  // Drawn after the rows, so that the mark lies on top of them.
  if (!m_nDropRow) return;
  const double y = double(GetItemRect(*m_nDropRow).top);
  context.FillRect({0, y - 1, double(context.GetWidth()), y + 1}, GetThemeColors().text);
}

void CutGroupList::Changed(long selected) {
  // Expanding or moving changes the rows, so they are reloaded before the index is used to select
  // one.
  ItemsChanged();
  SelectItem(selected);
  ReportCommand();
}

void CutGroupList::OnMouseDown(const JOV_MouseEvent& event) {
  const long row = HitTest(event.x, event.y);
  if (row < 0 || event.nButton != JOV_MouseEvent::kLeft) return;
  if (event.x < kCheckWidth)
    m_Source.ToggleRow(row);
  else if (event.x < kCheckWidth + kIndent && m_Source.GetRow(row).bExpanded)
    m_Source.ExpandRow(row);
  else
    m_nPressY = event.y;
  // Selecting the pressed row also settles what a drag moves, since OnMouseUp takes the selected
  // row.
  Changed(row);
}

void CutGroupList::OnMouseMove(const JOV_MouseEvent& event) {
  // Up to 5 units from the press it is still a click; once a drop row is set, small moves count as
  // well.
  if (!m_nPressY || (!m_nDropRow && std::abs(event.y - *m_nPressY) <= kDragThreshold)) return;
  FollowDrag(event.y);
  // Goes on with the last position while the mouse rests, so the list can keep scrolling under it.
  m_DragScroller.Start(kScrollMilliseconds, [this, y = event.y] {
    if (ScrollTowards(y)) FollowDrag(y);
  });
}

void CutGroupList::FollowDrag(long y) {
  // Half a row is added to find the nearest gap between rows: with rows of 40 and the first at 0,
  // y = 50 gives 1 and y = 65 gives 2. The item count itself is allowed and means behind the last
  // row.
  m_nDropRow =
      std::clamp((y - GetItemRect(0).top + m_nRowHeight / 2) / m_nRowHeight, 0L, GetItemCount());
  Redraw();
}

void CutGroupList::EndDrag() {
  m_DragScroller.Stop();
  m_nPressY.reset();
  m_nDropRow.reset();
  Redraw();
}

void CutGroupList::OnMouseUp(const JOV_MouseEvent&) {
  // Copied first, because EndDrag clears it. It has no value after a mere click, and then nothing
  // moves.
  const auto to = m_nDropRow;
  EndDrag();
  if (to && GetSelectedItem() >= 0) Changed(m_Source.MoveRow(GetSelectedItem(), *to));
}

// The place is a row to insert before, counted from the header when a child is selected. Down has
// to pass two groups, its own and the next: for A, a1, B, b1, C it leads from A at 0 to 2 and then
// to 4, in front of C. Up gives the row directly above the header.
long CutGroupList::FindNextPlace(long row, bool bDown) const {
  const auto isChild = [this](long at) {
    return at < GetItemCount() && m_Source.GetRow(at).bChild;
  };
  while (isChild(row)) --row;
  if (!bDown) return std::max(row - 1, 0L);
  for (int passed = 0; passed < 2; ++passed)
    while (isChild(++row)) continue;
  return std::min(row, GetItemCount());
}

bool CutGroupList::OnKeyDown(const JOV_KeyEvent& event) {
  // The press is forgotten as well, so releasing the button afterwards moves nothing.
  if (event.nKey == JOV_KeyEvent::kEscape && m_nDropRow) return EndDrag(), true;
  long row = GetSelectedItem();
  const bool bMoves = event.nModifiers & kModifierControl;
  if (row < 0) return JOV_ControlItemView::OnKeyDown(event);
  // Left acts on an open group and Right on a closed one. A row without an arrow has no value,
  // which equals neither true nor false, so its key goes to the base class.
  if (event.nKey == JOV_KeyEvent::kSpace)
    m_Source.ToggleRow(row);
  else if (bMoves && (event.nKey == JOV_KeyEvent::kUp || event.nKey == JOV_KeyEvent::kDown))
    row = m_Source.MoveRow(row, FindNextPlace(row, event.nKey == JOV_KeyEvent::kDown));
  else if (m_Source.GetRow(row).bExpanded == (event.nKey == JOV_KeyEvent::kLeft) &&
           (event.nKey == JOV_KeyEvent::kLeft || event.nKey == JOV_KeyEvent::kRight))
    m_Source.ExpandRow(row);
  else
    return JOV_ControlItemView::OnKeyDown(event);
  // After a move this is the row's new place, so pressing the keys again carries the same group
  // further.
  Changed(row);
  return true;
}

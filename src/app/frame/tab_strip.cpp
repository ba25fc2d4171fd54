/*
 * Draws a scrolling row of tabs and turns mouse, wheel and keys into calls of its owner's actions.
 * SetTabs and LayOut turn titles into edges, from which drawing, hit tests and drop places are
 * derived by subtracting the scroll. Handlers mostly note state and ask for a redraw; Render then
 * settles the scroll and the hover before it draws. A press selects at once, while closing, adding
 * and moving wait for the release.
 */
#include "app/frame/tab_strip.h"

#include <algorithm>
#include <cmath>

#include "graphics/shortened_text.h"
#include "ui/theme.h"

namespace {

enum Texts : unsigned { kClose = 101003 };

constexpr double kPadding = 12;
constexpr double kSwatch = 16;
constexpr double kCrossWidth = 24;
constexpr double kPlusWidth = 30;
constexpr long kWidestTitle = 200;
// A press must move this many pixels before it counts as a drag, so that a slightly shaky click
// moves nothing.
constexpr long kLeastDrag = 2;
constexpr long kScrollEdge = 16;
constexpr double kScrollStep = 24;
constexpr int kScrollMilliseconds = 30;

long Measure(JOV_GfxContext2d& context, std::string_view text) {
  long width = 0, height = 0;
  context.GetTextExtent(text, width, height);
  return width;
}

/// A plus, or turned a cross.
void DrawSign(JOV_GfxContext2d& context, double x, double degrees, bool hovered) {
  const ThemeColors theme = GetThemeColors();
  context.Save();
  // The half pixel puts the centre in the middle of a pixel, which keeps the thin strokes sharp.
  context.Translate(std::floor(x) + 0.5, double(context.GetHeight() / 2) + 0.5);
  if (hovered) {
    context.AddRoundRect({-8.5, -8.5, 8.5, 8.5}, 4);
    context.SetColorAlpha(theme.text, 0.12);
    context.Fill();
  }
  context.Rotate(degrees);
  context.MoveTo(-4.5, 0);
  context.LineTo(4.5, 0);
  context.MoveTo(0, -4.5);
  context.LineTo(0, 4.5);
  context.SetLineWidth(1.2);
  context.SetColorAlpha(theme.text, hovered ? 1 : 0.6);
  context.Stroke();
  context.Restore();
}

}  // namespace

void TabStrip::SetTabs(std::vector<Tab> tabs, int current) {
  // Compared before the old tabs are replaced. A mere change of title or mark doesn't scroll back
  // to the current tab when the user has scrolled away.
  m_bRevealCurrent |= current != m_nCurrent || tabs.size() != m_vTabs.size();
  m_vTabs = std::move(tabs);
  m_nCurrent = current;
  LayOut();
  Redraw();
}

void TabStrip::LayOut() {
  // Needed for measuring text alone, so one pixel is enough.
  JOV_GfxContext2d context;
  context.Create(1, 1);
  context.SetFont({.dSize = GetLetterSize(12, 16)});
  // There is one edge more than tabs: edge i is the left of tab i, and the last one ends the row.
  m_vEdges = {0};
  for (Tab& tab : m_vTabs) {
    // The shortened title replaces the full one, which goes into an empty tooltip. A later layout
    // starts from the short title, but finds the tooltip filled and leaves it.
    const JOV_String title =
        std::exchange(tab.title, JOV_String(Shorten(context, tab.title.Std(), kWidestTitle)));
    if (tab.toolTip.IsEmpty() && tab.title != title) tab.toolTip = title;
    // A title 50 wide takes 12 + 50 + 6 + 24 = 92, or 108 with a colour.
    const double width = kPadding + (tab.color ? kSwatch : 0) +
                         double(Measure(context, tab.title)) + 6 + kCrossWidth;
    // While tab i is measured there are i + 1 edges, so this picks the tab at the kept index.
    const bool isKept = m_Kept && m_Kept->index + 1 == std::ssize(m_vEdges);
    m_vEdges.push_back(m_vEdges.back() + std::max(width, isKept ? m_Kept->width : 0));
  }
}

double TabStrip::GetLastScroll() const {
  // With tabs ending at 200 in a strip 500 wide the first term is -270. The second is at least 0,
  // so the result is a valid upper bound for clamp.
  return std::max(m_vEdges.back() + kPlusWidth - double(GetWidth()), m_Kept ? m_Kept->scroll : 0);
}

double TabStrip::GetPlusLeft() const {
  // Behind the last tab, or held at the right end when the tabs run further: in a strip 500 wide
  // at most 470.
  return std::min(GetLeft(int(m_vTabs.size())), double(GetWidth()) - kPlusWidth);
}

void TabStrip::Render(JOV_GfxContext2d& context) {
  // To reveal the current tab, its right edge is brought within the room, but its left edge wins
  // if it is too wide. With a room of 300, a tab from 400 to 500 moves a scroll of 0 to 200. While
  // a mouse button is held the request stays pending.
  const double room = double(GetWidth()) - kPlusWidth, height = double(GetHeight());
  // Not under the pressed mouse: a click ends on what it began on.
  if (m_Pressed.part == Hit::kNothing && std::exchange(m_bRevealCurrent, false) && m_nCurrent >= 0)
    m_fScroll = std::min(std::max(m_fScroll, m_vEdges[size_t(m_nCurrent) + 1] - room),
                         m_vEdges[size_t(m_nCurrent)]);
  // The wheel and a changed size leave the scroll unchecked, so it is brought into range here,
  // before the hover is found from it.
  m_fScroll = std::clamp(m_fScroll, 0.0, GetLastScroll());
  UpdateHover();

  context.SetFont({.dSize = GetLetterSize(12, 16)});
  context.Save();
  context.ClipRect(0, 0, GetPlusLeft() + 1, height);
  for (int index = 0; index < int(m_vTabs.size()); ++index)
    if (GetLeft(index + 1) > 0 && GetLeft(index) < room) DrawTab(context, index);
  if (m_nDropIndex >= 0) {
    const double x = std::max(GetLeft(m_nDropIndex), 2.0);
    context.FillRect({x - 2, 2, x + 1, height - 2}, GetThemeColors().accent);
  }
  context.Restore();
  if (m_Actions.add)
    DrawSign(context, GetPlusLeft() + kPlusWidth / 2, 0, m_Hover.part == Hit::kPlus);
}

JOV_DrawnRow TabStrip::ReadRow(long index) const {
  const long left = long(GetLeft(int(index))), right = long(GetLeft(int(index) + 1));
  return {m_vTabs[size_t(index)].title, {left, 0, right, GetHeight()}, index == m_nCurrent};
}

void TabStrip::DrawTab(JOV_GfxContext2d& context, int index) {
  const ThemeColors theme = GetThemeColors();
  const Tab& tab = m_vTabs[size_t(index)];
  const JOV_Rect<double> rect(GetLeft(index), 0, GetLeft(index + 1), double(GetHeight()));
  const bool current = index == m_nCurrent, hovered = index == m_Hover.index;
  if (current) {
    context.FillRect(rect, theme.field);
    context.FillRect({rect.left, rect.bottom - (HasFocus() ? 4 : 2), rect.right, rect.bottom},
                     theme.accent);
  } else if (hovered) {
    context.FillRect(rect, theme.text, 0.05);
  }
  context.FillRect({rect.right - 1, current ? 0.0 : 7, rect.right, rect.bottom - (current ? 2 : 7)},
                   theme.divider);

  double x = rect.left + kPadding;
  const double middle = std::floor(rect.Center().y);
  if (tab.color) {
    context.AddRoundRect({x + 0.5, middle - 4.5, x + 9.5, middle + 4.5}, 2);
    context.SetColor(*tab.color);
    context.Fill(true);
    context.SetLineWidth(1);
    context.SetColorAlpha(theme.text, 0.4);
    context.Stroke();
    x += kSwatch;
  }
  context.SetColorAlpha(theme.text, current ? 1 : 0.7);
  context.TextOut(tab.title, x, middle + 4);

  const double cross = rect.right - kCrossWidth / 2 - 2;
  // The dot for changes takes the place of the cross until the pointer is over the tab.
  if (tab.bChanged && !hovered) {
    context.AddCircle(cross, middle + 0.5, 3.5);
    context.Fill();
  } else {
    DrawSign(context, cross, 45, hovered && m_Hover.part == Hit::kCross);
  }
}

TabStrip::Hit TabStrip::HitTest(long pixel) const {
  const double x = double(pixel);
  // The plus is tested first, as scrolled tabs may reach beneath it.
  if (x >= GetPlusLeft()) return {x < GetPlusLeft() + kPlusWidth ? Hit::kPlus : Hit::kNothing};
  for (int index = 0; x >= 0 && index < int(m_vTabs.size()); ++index)
    if (x < GetLeft(index + 1))
      return {x >= GetLeft(index + 1) - kCrossWidth ? Hit::kCross : Hit::kTab, index};
  return {};
}

int TabStrip::FindDropIndex(long x) const {
  const double place = std::clamp(double(x), 0.0, GetPlusLeft());
  // Counts the tabs whose middle lies left of the place. With tabs from 0 to 100 and 100 to 200,
  // 40 gives 0, 60 gives 1 and 160 gives 2, which means behind the last.
  int index = 0;
  while (index < int(m_vTabs.size()) && place > (GetLeft(index) + GetLeft(index + 1)) / 2) ++index;
  return index;
}

void TabStrip::ScrollTowards(long x) {
  const int way = int(double(x) > GetPlusLeft() - kScrollEdge) - int(x < kScrollEdge);
  if (way == 0) return;
  m_fScroll = std::clamp(m_fScroll + way * kScrollStep, 0.0, GetLastScroll());
  // The tabs have moved under a pointer that may be at rest, so the drop place is found anew.
  m_nDropIndex = FindDropIndex(x);
  Redraw();
}

void TabStrip::EndDrag() {
  m_Pressed = {};
  m_nDropIndex = -1;
  m_DragScroller.Stop();
  Redraw();
}

void TabStrip::OnMouseDown(const JOV_MouseEvent& event) {
  if (event.nButton != JOV_MouseEvent::kLeft) return;
  const Hit hit = HitTest(event.x);
  const bool edits = event.bDoubleClick && hit.part == Hit::kTab && m_Actions.edit;
  // Set before select runs, so that a redraw it causes doesn't scroll the tab away from the
  // pointer. A double click that edits leaves nothing pressed, so it can't start a drag.
  m_Pressed = edits ? Hit() : hit;
  m_nPressX = event.x;
  if (hit.part == Hit::kTab) m_Actions.select(hit.index);
  if (edits) m_Actions.edit();
}

void TabStrip::OnMouseMove(const JOV_MouseEvent& event) {
  m_PointerX = event.x;
  if (m_Pressed.part == Hit::kTab &&
      (m_nDropIndex >= 0 || std::abs(event.x - m_nPressX) >= kLeastDrag)) {
    // Started once per drag; each tick reads the latest m_nDragX. Once begun, the drag goes on
    // even if the pointer returns to where it was pressed.
    if (m_nDropIndex < 0)
      m_DragScroller.Start(kScrollMilliseconds, [this] { ScrollTowards(m_nDragX); });
    m_nDragX = event.x;
    m_nDropIndex = FindDropIndex(event.x);
    return Redraw();
  }
  if (HitTest(event.x) != m_Hover) Redraw();
}

void TabStrip::UpdateHover() {
  // Nothing counts as hovered during a drag.
  const Hit hit = m_PointerX && m_nDropIndex < 0 ? HitTest(*m_PointerX) : Hit();
  if (std::exchange(m_Hover, hit) == hit) return;
  SetToolTip(hit.part == Hit::kPlus    ? JOV_String(m_Actions.addText)
             : hit.part == Hit::kCross ? JOV_String(kClose)
             : hit.part == Hit::kTab   ? m_vTabs[size_t(hit.index)].toolTip
                                       : JOV_String());
}

void TabStrip::OnMouseUp(const JOV_MouseEvent& event) {
  // Copied first, because EndDrag clears both.
  const Hit pressed = m_Pressed;
  const int before = m_nDropIndex;
  EndDrag();
  if (before >= 0) return m_Actions.move(pressed.index, before);
  // A click counts if it is released on the part it began on. For the tab itself nothing is left
  // to do, since the press has selected it.
  if (pressed != HitTest(event.x)) return;
  if (pressed.part == Hit::kCross) Close(pressed.index, event.x);
  if (pressed.part == Hit::kPlus && m_Actions.add) m_Actions.add();
}

void TabStrip::Close(int index, long x) {
  // The next tab comes from the right, or where there is none from the left.
  const bool isLast = index + 1 == int(m_vTabs.size());
  // Read again after the new layout. Keeping this edge still on the screen puts the next tab's
  // cross under the pointer: if a tab from 100 to 250 is closed, a next one 120 wide is drawn 150
  // wide, again from 100 to 250.
  const auto getFixedEdge = [&] { return isLast ? m_vEdges.back() : m_vEdges[size_t(index)]; };
  const double scroll = m_fScroll - getFixedEdge();
  const double width = m_vEdges[size_t(index) + 1] - m_vEdges[size_t(index)];
  const bool bReveal = index == m_nCurrent || (m_Kept && m_Kept->bReveal);
  m_Actions.close(index);
  m_Kept = {0, index, width, bReveal};
  LayOut();
  m_fScroll = m_Kept->scroll = std::max(scroll + getFixedEdge(), 0.0);
  // SetTabs asks for the current tab to be shown when the count changes, which would move the row
  // under the pointer. OnMouseLeave makes up for it if bReveal is set.
  m_bRevealCurrent = false;
  m_PointerX = x;
  Redraw();
  if (!IsMouseOver()) OnMouseLeave();  // there was a question
}

void TabStrip::OnMouseLeave() {
  if (const std::optional<Kept> kept = std::exchange(m_Kept, {})) {
    m_bRevealCurrent |= kept->bReveal;
    LayOut();
  }
  m_PointerX.reset();
  Redraw();
}

bool TabStrip::OnWheel(const JOV_WheelEvent& event) {
  // May go out of range here; Render clamps it.
  m_fScroll -= std::round((event.dx + event.dy) * 60);
  Redraw();
  return true;
}

bool TabStrip::OnKeyDown(const JOV_KeyEvent& event) {
  if (event.nKey == JOV_KeyEvent::kEscape && m_nDropIndex >= 0) {
    EndDrag();
    return true;
  }
  const int step = event.GetArrow().x, next = m_nCurrent + step;
  if (step && next >= 0 && next < int(m_vTabs.size())) m_Actions.select(next);
  // An arrow counts as handled at either end too, where there is no wrapping round.
  return step;
}

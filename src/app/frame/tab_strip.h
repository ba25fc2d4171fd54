#pragma once

#include <functional>
#include <optional>
#include <vector>

#include "platform/timer.h"
#include "ui/drawn_control.h"

/// The tabs of the open projects, and those of a project's pages: each with a cross that closes it,
/// and a plus behind the last. They can be dragged into another order, and scroll when they are
/// more than fit, also towards a place that a tab is dragged to. Where one is closed, the next
/// comes under the pointer, and the strip closes up once that has left. The strip changes nothing
/// itself: it tells its owner, who sets the tabs anew.
class TabStrip : public JOV_DrawnControl {
 public:
  using JOV_DrawnControl::JOV_DrawnControl;

  struct Tab {
    JOV_String title;
    std::optional<uint32_t> color;  // packed
    bool bChanged = false;
    JOV_String toolTip;
  };
  void SetTabs(std::vector<Tab> tabs, int current);

  struct Actions {
    std::function<void(int)> select;
    std::function<void(int)> close;  // sets the tabs anew before it returns
    std::function<void()> edit;      // the current one
    std::function<void()> add;
    std::function<void(int from, int before)> move;
    unsigned addText = 0;
  };
  Actions m_Actions;

  void Render(JOV_GfxContext2d& context) override;
  void OnSize(long width, long height) override { m_bRevealCurrent = true; }
  void OnMouseDown(const JOV_MouseEvent& event) override;
  void OnMouseMove(const JOV_MouseEvent& event) override;
  void OnMouseUp(const JOV_MouseEvent& event) override;
  void OnMouseLeave() override;
  bool OnWheel(const JOV_WheelEvent& event) override;
  bool OnKeyDown(const JOV_KeyEvent& event) override;
  std::optional<long> CountRows() const override { return std::ssize(m_vTabs); }
  JOV_DrawnRow ReadRow(long index) const override;
  long GetCurrentRow() const override { return m_nCurrent; }

 private:
  struct Hit {
    enum Part { kNothing, kTab, kCross, kPlus } part = kNothing;
    int index = -1;
    bool operator==(const Hit&) const = default;
  };

  void LayOut();
  void DrawTab(JOV_GfxContext2d& context, int index);
  /// Of the tab with this index, or of what follows the last.
  double GetLeft(int index) const { return m_vEdges[size_t(index)] - m_fScroll; }
  double GetPlusLeft() const;
  Hit HitTest(long x) const;
  int FindDropIndex(long x) const;
  double GetLastScroll() const;
  /// Finds what lies under the pointer now, whatever has moved.
  void UpdateHover();
  void Close(int index, long x);
  /// While a tab is dragged to an edge or beyond.
  void ScrollTowards(long x);
  void EndDrag();

  std::vector<Tab> m_vTabs;
  int m_nCurrent = -1;
  std::vector<double> m_vEdges{0};  // as drawn last
  double m_fScroll = 0;
  bool m_bRevealCurrent = true;
  /// Since a tab was closed by a click, until the pointer leaves the strip.
  struct Kept {
    double scroll;  // stays in reach, though less would do
    int index;      // the tab there is as wide at least: a second click is never for the one behind
    double width;
    bool bReveal;  // the current one, afterwards
  };
  std::optional<Kept> m_Kept;
  std::optional<long> m_PointerX;  // while it is over the strip
  Hit m_Hover;                     // as drawn last
  Hit m_Pressed;
  long m_nPressX = 0;
  int m_nDropIndex = -1;  // while a tab is dragged
  long m_nDragX = 0;
  platform::Timer m_DragScroller;
};

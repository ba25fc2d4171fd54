#pragma once

#include "foundation/point.h"
#include "ui/drawn_control.h"

class JOV_ControlScrollView;

/// The base of what is drawn inside a scroll view: grids of thumbnails, lists of layers, previews.
/// The control itself is as large as what is in sight; Render shows the part of its content that
/// begins at the scroll position. So drawing takes the same time however long the content is.
///
/// In a form its JOVNS_NSScrollContentView lies inside the JOVNS_NSScrollView.
class JOV_ControlScrollViewContent : public JOV_DrawnControl {
 public:
  using JOV_DrawnControl::JOV_DrawnControl;
  ~JOV_ControlScrollViewContent() override { SetScrollView(nullptr); }

  /// The width in pixels and the height in the scroll view's vertical units.
  virtual void GetContentSize(long& width, long& height) const = 0;

  /// Puts this into the scroll view, in place of what was there.
  void SetScrollView(JOV_ControlScrollView* scrollView);
  JOV_ControlScrollView* GetScrollView() const { return m_pScrollView; }
  /// 0, 0 outside a scroll view.
  void GetScrollPos(long& x, long& y) const;

  /// Another part is in sight, whoever has scrolled. The control is drawn anew in any case.
  virtual void OnScrollPosChanged() {}

 protected:
  void OnCreate() override;

 private:
  friend class JOV_ControlScrollView;

  JOV_ControlScrollView* m_pScrollView = nullptr;
};

/// Shows a part of its content with scroll bars for the rest, on a JOVNS_NSScrollView. Positions
/// are measured from the content's top left corner.
class JOV_ControlScrollView : public JOV_Control {
 public:
  using JOV_Control::JOV_Control;
  ~JOV_ControlScrollView() override { SetContent(nullptr); }
  const char* GetViewClass() const override { return "JOVNS_NSScrollView"; }

  /// The height of a row, for content that scrolls in whole rows: heights and vertical positions
  /// are counted in rows then. 1, the default, is for pixels.
  void SetVerticalUnit(long pixels);

  /// What is in sight, from (0, 0).
  void GetViewRect(JOV_Rect<long>& rect) const;
  /// The largest position. The number of vertical units in sight.
  long GetScrollRange(long& maxX, long& maxY) const;
  void GetScrollPos(long& x, long& y) const;
  /// To the nearest place that there is.
  void ScrollTo(long x, long y);
  void ScrollToOrigin() { ScrollTo(0, 0); }

  /// Call it when the content has another size. When the scroll view itself has, the content's
  /// OnSize is called and this done.
  void UpdateContentSize() { ScrollTo(m_Position.x, m_Position.y); }

 protected:
  void OnCreate() override;

 private:
  friend class JOV_ControlScrollViewContent;
  void SetContent(JOV_ControlScrollViewContent* content);
  void HoldContent();

  JOV_ControlScrollViewContent* m_pContent = nullptr;
  JOV_Point<long> m_Position;
  long m_nVerticalUnit = 1;
};

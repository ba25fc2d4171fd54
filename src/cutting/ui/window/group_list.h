#pragma once

#include <functional>
#include <optional>

#include "platform/timer.h"
#include "ui/controls/item_view.h"

/// The colours, materials or tiles of a cut: rows that are ticked, chosen and dragged into another
/// order. It keeps none of them, and asks for each when it needs it. All that the user does reaches
/// the dialog's OnCommand.
class CutGroupList : public JOV_ControlItemView {
 public:
  using Painter = std::function<void(JOV_GfxContext2d&, const JOV_Rect<double>&)>;
  struct Row {
    bool bChecked;
    JOV_String sText, sDetail;
    Painter picture;
    Painter swatch = {};
    std::optional<bool> bExpanded = {};  // of a row that has rows below it
    bool bChild = false;
  };
  class Source {
   public:
    virtual long CountRows() const = 0;
    virtual Row GetRow(long row) const = 0;
    virtual void ToggleRow(long row) = 0;
    virtual void ExpandRow(long row) {}
    /// Before the one that is at `to` now. Answers where it is then.
    virtual long MoveRow(long from, long to) = 0;

   protected:
    ~Source() = default;
  };

  CutGroupList(JOV_Dialog* dialog, long id, long scrollId, Source& source, long rowHeight = 40);

  void Render(JOV_GfxContext2d& context) override;
  void OnMouseDown(const JOV_MouseEvent& event) override;
  void OnMouseMove(const JOV_MouseEvent& event) override;
  void OnMouseUp(const JOV_MouseEvent& event) override;
  bool OnKeyDown(const JOV_KeyEvent& event) override;

 private:
  long GetItemCount() const override { return m_Source.CountRows(); }
  JOV_String GetItemName(long item) const override { return m_Source.GetRow(item).sText; }
  std::optional<bool> IsItemTicked(long row) const override {
    return m_Source.GetRow(row).bChecked;
  }
  long GetItemHeight() const override { return m_nRowHeight; }
  void DrawItem(const QV_DRAWITEM& item) override;
  void Changed(long selected);
  void FollowDrag(long y);
  void EndDrag();
  /// Past the row above or below, with what is unfolded of both.
  long FindNextPlace(long row, bool bDown) const;

  Source& m_Source;
  const long m_nRowHeight;
  JOV_ControlScrollView m_Scroll;
  std::optional<long> m_nPressY;
  std::optional<long> m_nDropRow;  // while a row is dragged
  platform::Timer m_DragScroller;
};

/// Where a row is after MoveBefore has moved it.
inline long GetPlaceAfterMove(long from, long to) { return to > from ? to - 1 : to; }

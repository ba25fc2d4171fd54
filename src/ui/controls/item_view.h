#pragma once

#include "ui/controls/scroll_view.h"
#include "ui/menu.h"

/// The base of lists and grids that draw their items themselves: pens, fonts, thumbnails, the
/// layers of a cut. It lays the items out, scrolls, and lets mouse and keyboard select one, which
/// reaches the dialog's OnCommand.
///
///     class PenList : public JOV_ControlItemView {
///       long GetItemCount() const override { return long(m_Pens.size()); }
///       JOV_String GetItemName(long item) const override { return m_Pens[item].name; }
///       long GetItemHeight() const override { return 24; }
///       void DrawItem(const QV_DRAWITEM& item) override { ... }
///     };
///
/// In a form it is a JOVNS_NSScrollContentView with `focusPolicy` StrongFocus.
class JOV_ControlItemView : public JOV_ControlScrollViewContent {
 public:
  using JOV_ControlScrollViewContent::JOV_ControlScrollViewContent;

  /// -1 when nothing is selected.
  long GetSelectedItem() const { return m_nSelected; }
  /// Scrolls as little as brings the item into sight. -1 selects nothing.
  void SelectItem(long item);
  /// Call it when there are other items or more or fewer of them.
  void ItemsChanged();

  void GetContentSize(long& width, long& height) const override;
  void Render(JOV_GfxContext2d& context) override;
  std::optional<long> CountRows() const override { return GetItemCount(); }
  JOV_DrawnRow ReadRow(long item) const override;
  long GetCurrentRow() const override { return m_nSelected; }
  void OnMouseDown(const JOV_MouseEvent& event) override;
  bool OnKeyDown(const JOV_KeyEvent& event) override;

 protected:
  JOV_String m_sAdvice;  // shown while there are no items

  virtual long GetItemCount() const = 0;
  /// What a screen reader says of the item.
  virtual JOV_String GetItemName(long item) const = 0;
  /// Of an item that can be ticked.
  virtual std::optional<bool> IsItemTicked(long item) const { return {}; }
  virtual long GetItemHeight() const = 0;
  /// 0 makes a list: each item as wide as the view.
  virtual long GetItemWidth() const { return 0; }
  virtual void DrawItem(const QV_DRAWITEM& item) = 0;
  /// The user has clicked the item, or pressed Return or the space bar on it, for grids in which
  /// that does something. False leaves the keys to the dialog.
  virtual bool UseItem(long item) { return false; }

  /// -1 where there is none.
  long HitTest(long x, long y) const;
  /// Where the item lies in what is in sight.
  JOV_Rect<long> GetItemRect(long item) const;
  /// By an item, where a drag is held above or below what is in sight. False elsewhere.
  bool ScrollTowards(long y);

 private:
  long GetColumns() const;
  bool SelectByUser(long item);

  long m_nSelected = -1;
};

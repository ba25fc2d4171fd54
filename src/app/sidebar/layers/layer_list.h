#pragma once

#include <unordered_map>

#include "app/sidebar/layers/layer_rows.h"
#include "platform/timer.h"
#include "ui/controls/item_view.h"

class Workspace;

/// The names of the list's columns.
class JOV_VektControlLayerHeader : public JOV_DrawnControl {
 public:
  using JOV_DrawnControl::JOV_DrawnControl;

 private:
  void Render(JOV_GfxContext2d& context) override;
};

/// The objects of the current page, a row for each: eye, lock, colour, picture and name. Only the
/// rows in sight are drawn.
///
/// A click leaves the keyboard with the canvas. Who comes here with Tab selects with Up and Down,
/// opens and closes groups with Right and Left, shows and hides with the space bar, locks with L,
/// and gets the properties with Return.
class JOV_VektControlLayers : public JOV_ControlItemView {
 public:
  JOV_VektControlLayers(JOV_Dialog* dialog, long id, Workspace& workspace)
      : JOV_ControlItemView(dialog, id), m_Workspace(workspace) {}

  /// After the page's objects have changed, or another page has come.
  void RefreshRows();
  /// Goes to what was selected elsewhere.
  void RevealSelection();

  void Render(JOV_GfxContext2d& context) override;
  JOV_DrawnRow ReadRow(long row) const override;

 private:
  static constexpr long kRowHeight = 32;

  enum class Part { kEye, kLock, kColor, kArrow, kName };
  enum class Tracking { kIdle, kPressed, kDragging };

  struct Thumbnail {
    int64_t changeNumber = 0;
    JOV_GfxContext2d pixels;
  };

  /// What the user was shown last: the selection, where its last object lies, and the empty layer
  /// on top, which is where a new one comes.
  struct Shown {
    std::vector<int64_t> selection;
    int64_t parent = 0;
    int place = -1;
    int64_t newLayer = 0;
    bool operator==(const Shown&) const = default;
  };
  Shown GetShown() const;

  void OnCreate() override;
  long GetItemCount() const override { return m_List.GetRowCount(); }
  JOV_String GetItemName(long row) const override;
  /// The eye.
  std::optional<bool> IsItemTicked(long row) const override;
  long GetItemHeight() const override { return kRowHeight; }
  void DrawItem(const QV_DRAWITEM& item) override;

  void OnMouseDown(const JOV_MouseEvent& event) override;
  void OnMouseMove(const JOV_MouseEvent& event) override;
  void OnMouseUp(const JOV_MouseEvent& event) override;
  void OnContextMenu(long x, long y) override;
  bool OnKeyDown(const JOV_KeyEvent& event) override;

  JOV_VektObject* GetRowObject(long row) const;
  Part GetPartAt(long row, long x) const;

  void DrawThumbnail(JOV_GfxContext2d& context, const JOV_VektObject& object, double x, double y);
  void DrawDropMarker(JOV_GfxContext2d& context) const;

  /// With `extend` it joins the selection, or leaves it.
  void SelectObject(JOV_VektObject* object, bool extend);
  void UsePart(Part part, JOV_VektObject& object);
  void MoveCursor(long row, bool extend);
  void FollowDrag();
  std::optional<JOV_VektControlLayersUI::DropTarget> FindDropTarget() const;
  void DropSelection();

  Workspace& m_Workspace;
  JOV_VektControlLayersUI m_List;
  const JOV_VektPage* m_pListedPage = nullptr;  // only compared
  Shown m_Shown;

  Tracking m_nTracking = Tracking::kIdle;
  JOV_Point<long> m_Pointer;  // where it was pressed; while dragging, where it is
  long m_nPressX = 0;
  long m_nPressedDepth = 0;
  bool m_bJustSelected = false;
  long m_nDropGap = 0;
  long m_nDropDepth = 0;
  platform::Timer m_DragScroller;

  std::unordered_map<int64_t, Thumbnail> m_Thumbnails;
  platform::Timer m_ThumbnailRenewer;
};

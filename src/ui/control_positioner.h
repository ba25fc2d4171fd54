#pragma once

#include <functional>
#include <vector>

#include "foundation/rect.h"

/// Moves and resizes views of a dialog along with it, for those that no layout of a form arranges:
///
///     m_Positioner.AddControl(m_Preview, {.sizeX = true, .sizeY = true});
///     m_Positioner.SetSize(GetWidth(), GetHeight());
///     ...
///     void OnSize(long width, long height) override { m_Positioner.Resize(width, height); }
class JOV_ControlPositioner {
 public:
  /// Which changes of the dialog's size the view's place and size follow, and what share of them.
  struct Anchors {
    bool moveX = false;
    bool moveY = false;
    bool sizeX = false;
    bool sizeY = false;
    double shareX = 1;
    double shareY = 1;
  };

  /// Adds a control or a pane. Reposition starts from where it lies now.
  template <class View>
  void AddControl(View& view, const Anchors& anchors) {
    Item item;
    item.get = [&view] {
      JOV_Rect<long> rect;
      view.GetRect(rect);
      return rect;
    };
    item.set = [&view](const JOV_Rect<long>& rect) { view.SetRect(rect); };
    item.rect = item.get();
    item.anchors = anchors;
    m_Items.push_back(std::move(item));
  }
  void RemoveAll() { m_Items.clear(); }

  /// Places the views for a change against the size that the dialog had when they were added.
  void Reposition(long dx, long dy) const;

  /// Sets the size from which the next Resize counts.
  void SetSize(long width, long height);
  /// Places the views for a new size, each from where it lies now.
  void Resize(long width, long height);

 private:
  struct Item {
    std::function<JOV_Rect<long>()> get;
    std::function<void(const JOV_Rect<long>&)> set;
    JOV_Rect<long> rect;
    Anchors anchors;
  };

  std::vector<Item> m_Items;
  long m_nWidth = 0;
  long m_nHeight = 0;
};

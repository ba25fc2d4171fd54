/*
 * Moves and stretches registered views by a share of the dialog's growth. Reposition starts from
 * the rectangles kept by AddControl, so repeated calls don't add up. Resize starts from where each
 * view lies now and from the size last set.
 */
#include "ui/control_positioner.h"

namespace {

JOV_Rect<long> Follow(const JOV_Rect<long>& rect, const JOV_ControlPositioner::Anchors& anchors,
                      long dx, long dy) {
  // Cuts toward zero: a share of 0.5 makes 2 of a growth of 5, and -2 of -5.
  const auto part_x = static_cast<long>(anchors.shareX * double(dx));
  const auto part_y = static_cast<long>(anchors.shareY * double(dy));
  JOV_Rect<long> moved = rect.Moved(anchors.moveX ? part_x : 0, anchors.moveY ? part_y : 0);
  if (anchors.sizeX) moved.right += part_x;
  if (anchors.sizeY) moved.bottom += part_y;
  return moved;
}

}  // namespace

void JOV_ControlPositioner::Reposition(long dx, long dy) const {
  for (const Item& item : m_Items) item.set(Follow(item.rect, item.anchors, dx, dy));
}

void JOV_ControlPositioner::SetSize(long width, long height) {
  m_nWidth = width;
  m_nHeight = height;
}

void JOV_ControlPositioner::Resize(long width, long height) {
  for (const Item& item : m_Items)
    item.set(Follow(item.get(), item.anchors, width - m_nWidth, height - m_nHeight));
  // Only after the loop, which needs the old size for its differences.
  SetSize(width, height);
}

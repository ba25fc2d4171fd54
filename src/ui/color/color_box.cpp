/*
 * Draws colour swatches and handles the mouse and keys in them. Boxes under the same parent widget
 * form a group: the arrow keys look for a neighbour by its position, and the box that takes the
 * focus also becomes the group's only tab stop. A left click and the space bar report a command,
 * while arrow keys just move the focus.
 */
#include "ui/color/color_box.h"

#include <QWidget>

#include "platform/system.h"
#include "ui/native/control_impl.h"
#include "ui/native/drawn_view.h"

using platform::GetSystemColor;
using platform::SystemColor;

namespace {

// The null name matches every object name, so `view` itself is in the list too.
QList<JOVNS_DrawnView*> GroupOf(const QWidget* view) {
  return view->parentWidget()->findChildren<JOVNS_DrawnView*>(QString(),
                                                              Qt::FindDirectChildrenOnly);
}

/// The next view of the group in the same row or column; null when there is none.
QWidget* FindNeighbour(const QWidget* view, QPoint direction) {
  QWidget* nearest = nullptr;
  int nearestDistance = 0;
  for (auto* other : GroupOf(view)) {
    const QPoint way = other->geometry().center() - view->geometry().center();
    const int distance = QPoint::dotProduct(way, direction);
    // Only centres exactly in line count. For the direction (1, 0), a way of (30, 0) passes, while
    // (30, 2) also has the distance 30 but isn't (30, 0). The view itself drops out with 0.
    if (distance <= 0 || way != direction * distance) continue;
    if (nearest && distance > nearestDistance) continue;
    nearest = other;
    nearestDistance = distance;
  }
  return nearest;
}

/// The keyboard reaches a group of boxes in one place: where it was last.
void TakeFocus(QWidget* view) {
  // StrongFocus accepts Tab and clicks, ClickFocus only clicks, so Tab stops once in each group.
  for (auto* other : GroupOf(view))
    other->setFocusPolicy(other == view ? Qt::StrongFocus : Qt::ClickFocus);
  view->setFocus(Qt::OtherFocusReason);
}

void AddFrame(JOV_GfxContext2d& context, double inset, double radius) {
  const JOV_Rect<double> rect = context.GetRect();
  context.AddRoundRect({inset, inset, rect.right - inset, rect.bottom - inset}, radius);
}

}  // namespace

void JOV_ControlColorPickerColorBox::SetColor(const JOV_Color& color) {
  m_Color = color;
  Redraw();
}

void JOV_ControlColorPickerColorBox::Render(JOV_GfxContext2d& context) {
  AddFrame(context, 0.5, 2.5);
  context.SetColor(m_Color.GetPacked());
  context.Fill(true);
  context.SetLineWidth(1);
  context.SetColorAlpha(GetSystemColor(SystemColor::kText), 0.35);
  context.Stroke();
  if (!HasFocus()) return;
  AddFrame(context, 3.5, 1);
  // The focus ring is black on light colours and white on dark ones, to stay visible.
  context.SetColor(m_Color.GetLuminance() > 0.4 ? 0 : 0xFFFFFF);
  context.Stroke();
}

void JOV_ControlColorPickerColorBox::OnMouseDown(const JOV_MouseEvent& event) {
  if (event.nButton != JOV_MouseEvent::kLeft) return;
  TakeFocus(NativeView<QWidget>(*this));
  ReportCommand();
}

bool JOV_ControlColorPickerColorBox::OnKeyDown(const JOV_KeyEvent& event) {
  if (event.nKey == JOV_KeyEvent::kSpace) {
    ReportCommand();
    return true;
  }
  const JOV_Point<int> arrow = event.GetArrow();
  if (arrow == JOV_Point<int>()) return false;
  if (QWidget* neighbour = FindNeighbour(NativeView<QWidget>(*this), {arrow.x, arrow.y}))
    TakeFocus(neighbour);
  // An arrow key counts as handled even at the edge of the group, where the focus stays put.
  return true;
}

void JOV_ControlColorPickerColorBoxCustom::SetSelected(bool selected) {
  m_bSelected = selected;
  Redraw();
}

void JOV_ControlColorPickerColorBoxCustom::Render(JOV_GfxContext2d& context) {
  // The swatch goes first, so that the thicker mark covers its outline.
  JOV_ControlColorPickerColorBox::Render(context);
  if (!m_bSelected) return;
  AddFrame(context, 1, 2.5);
  context.SetLineWidth(2);
  context.SetColor(GetSystemColor(SystemColor::kSelectedTextBackground));
  context.Stroke();
}

#include "editing/tools/selecting/picking_tool.h"

#include "document/drawing/draw_flags.h"
#include "document/pages/object_search.h"
#include "document/pages/page.h"
#include "geometry/plane.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tools/overlay.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

/// The outline of more would slow the pointer down.
constexpr size_t kMostNodesOutlined = 20000;

}  // namespace

JOV_VektObject* PickingTool::FindPickedAt(JOV_Point<double> point) const {
  return FindObjectAt(point, m_nSearch, kSmallLetter);
}

PickingTool::Picked PickingTool::Pick(const ToolMouse& mouse) {
  const auto isSelected = [](const JOV_VektObject* at) { return at && at->IsSelected(); };
  m_nHoveredId = 0;
  m_Click = mouse;
  JOV_VektObject* object = FindPickedAt(mouse.point);
  // A frame or a wreath is dragged by its middle, between the letters in it too unless they are
  // tiny. A text isn't: in its box, beside its letters, stand those of others.
  const JOV_VektObject* around = FindObjectAt(mouse.point, m_nSearch, kTinyLetter);
  if (isSelected(object) || (isSelected(around) && !around->IsTextGroup()) ||
      IsOnSelection(mouse.point, m_nSearch))
    return Picked::kSelection;
  if (!object) {
    DragTool::OnMouseDown(mouse);
    return Picked::kNothing;
  }
  m_Click.reset();
  Select(object, mouse);
  return Picked::kNewObject;
}

// The handles also cover what the selection lies upon or wholly under. There the hand has only
// twitched on one.
void PickingTool::PickBeside(const ToolMouse& mouse) {
  constexpr double kTouching = 0.1;  // as tiles do that lie edge to edge
  JOV_VektObject* beside = FindPickedAt(mouse.point);
  if (!beside || beside->IsSelected() || IsOnSelection(mouse.point, m_nSearch)) return;
  const JOV_Rect<double> box = Grown(beside->GetBounds(), -kTouching);
  JOV_VektSelection::Objects overlapping{beside};
  for (JOV_VektObject* object : GetPage().GetSelection().GetObjects()) {
    if (box.Contains(object->GetBounds())) return;
    if (box.Touches(object->GetBounds())) overlapping.push_back(object);
  }
  JOV_VektObject::SortObjects(overlapping);
  if (overlapping.back() == beside) m_Click = mouse;
}

// The press says what the click is for: Shift may be let go before the button.
void PickingTool::OnMouseUp(const ToolMouse& mouse) {
  DragTool::OnMouseUp(mouse);
  const std::optional<ToolMouse> click = std::exchange(m_Click, {});
  if (!click) return;
  JOV_VektObject* object = FindPickedAt(click->point);
  // In a selected thing's box but not on it, all that is selected stays so.
  if (GetPage().GetSelection().Contains(object) && !IsAt(*object, click->point, m_nSearch)) return;
  Select(object ? object : FindObjectNear(click->point), *click);
}

void PickingTool::Hover(const ToolMouse& mouse, std::optional<CursorKind> overHandle) {
  const JOV_VektObject* object = overHandle ? nullptr : FindPickedAt(mouse.point);
  m_Canvas.SetCursor(overHandle.value_or(object ? CursorKind::kArrowDrag : CursorKind::kArrow));
  if (!overHandle && !object) object = FindObjectNear(mouse.point);
  const int64_t id = object ? object->GetObjectId() : 0;
  if (std::exchange(m_nHoveredId, id) != id) m_Canvas.InvalidateOverlay();
}

void PickingTool::Track(ToolDrag& drag, const ToolMouse& mouse) {
  drag.Follow(mouse.point, m_Canvas.IsSpaceKeyDown());
  if (!m_Click || IsClick(drag)) return;
  BeginDrag();
  Select(nullptr, mouse);
}

void PickingTool::Finish(const ToolDrag& drag) {
  if (IsClick(drag)) return;
  SelectInBox(GetPage().GetRoot(), &GetPage().GetSelection(), drag.GetRect(),
              m_Canvas.GetModifiers() & kModifierShift ? kSearchTouched : 0u);
  m_Workspace.Notify(Workspace::kSelection);
}

bool PickingTool::OnKeyArrow(int dx, int dy, unsigned) {
  const double way = m_Workspace.GetSettings().arrow_key_increment;
  UndoScope step(m_Workspace, m_nNudgeText);
  GetPage().GetSelection().Move(dx * way, dy * way);
  step.Commit();
  return true;
}

void PickingTool::DrawOverlay(JOV_GfxContext2d& context) {
  if (m_Drag) overlay::DrawRubberBand(context, m_Canvas.DocumentRectToView(m_Drag->GetRect()));
  const JOV_VektObject* hovered = m_nHoveredId ? GetPage().FindObjectById(m_nHoveredId) : nullptr;
  if (!hovered || hovered->GetNodeCount() > kMostNodesOutlined) return;
  const DocumentDrawing drawing(m_Canvas, context);
  hovered->Draw(context, kDrawLayerColor);
}

/*
 * Selects objects and transforms the selection by dragging it or its handles, or by finger
 * gestures. A press chooses a Grip, the first move beyond a click's distance creates the
 * SelectionDrag, and later moves feed it the whole way since the press. Release commits it, or
 * drops copies after a move with Alt. Gestures drive the same SelectionDrag without a Grip, and a
 * double click hands a text over to its own tool. CancelAction clears both states, and a
 * SelectionDrag that goes without a commit leaves the selection as it was.
 */
#include <cmath>

#include "document/pages/page.h"
#include "document/text/text_selection.h"
#include "editing/commands/object_clipboard.h"
#include "editing/tools/selecting/picking_tool.h"
#include "editing/tools/selecting/selection_drag.h"
#include "geometry/units.h"
#include "workspace/tools/footer_section.h"
#include "workspace/tools/overlay.h"
#include "workspace/tools/tool_table.h"
#include "workspace/workspace.h"

namespace {

using Point = JOV_Point<double>;
using overlay::GripStyle;

enum Texts : unsigned {
  kStatus = 1133,
  kBasicHandles = 1301,
  kAdvancedHandles = 1302,
  kTip = 2137,
  kPasteStep = 4034,
  kMoveStep = 4057,
  kScaleStep = 4059,
  kRotateStep = 4060,
};

/// What a drag does that starts on the selection or on one of its handles.
struct Grip {
  enum Action { kMove, kScale, kTurn };
  // The defaults describe a free move along both axes. GetGrip, OnMouseDown and the Shift test in
  // DragGrip rely on Grip{} meaning just that.
  Action action = kMove;
  JOV_Point<int> sides{1, 1};  // for a move, the axes
  SelectionDrag::Turn turn = SelectionDrag::kRotate;
  CursorKind cursor = CursorKind::kArrowDrag;
};

// Turns a hit handle into what a drag on it does. With icons the top left handle moves freely, the
// top and left ones move along one axis, the top right and bottom left ones turn, and the others
// scale. With squares all of them scale, unless the hit is in the band, which turns at the corners
// and skews at the edges.
Grip GetGrip(overlay::HandleHit hit, GripStyle style) {
  using enum overlay::Handle;
  const JOV_Point<int> sides = overlay::GetHandleSides(hit.handle);
  const bool icons = style == GripStyle::kIcons;
  if (icons && hit.handle == kTopLeft) return {};
  // The sides of the top and left handles point up and left. Negated they serve as the axis: (0,
  // -1) becomes (0, 1), a vertical move.
  if (icons && (hit.handle == kTop || hit.handle == kLeft)) return {.sides = sides * -1};
  // Opposite signs single out the top right and bottom left corners, as with (1, -1). The cursor
  // is found by offset, so the rotate cursors have to be declared in the order of the handles.
  if (hit.inBand || (icons && sides.x == -sides.y))
    return {Grip::kTurn, sides,
            sides.x == 0   ? SelectionDrag::kSkewHorizontally
            : sides.y == 0 ? SelectionDrag::kSkewVertically
                           : SelectionDrag::kRotate,
            CursorKind(int(CursorKind::kRotateTopLeft) + hit.handle - kTopLeft)};
  return {.action = Grip::kScale,
          .sides = sides,
          .cursor = sides.x == 0         ? CursorKind::kResizeUpDown
                    : sides.y == 0       ? CursorKind::kResizeLeftRight
                    : sides.x == sides.y ? CursorKind::kResizeFalling
                                         : CursorKind::kResizeRising};
}

// In degrees from -180 to 180, growing clockwise on screen because y points down: (1, 0) gives 0
// and (0, 1) gives 90.
double GetDirection(Point way) { return std::atan2(way.y, way.x) / kDegree; }

/// Selects, and moves, scales, turns and skews the selection.
class JOV_VektToolUI_Arrow : public PickingTool {
 public:
  explicit JOV_VektToolUI_Arrow(ToolCanvas& canvas)
      : PickingTool(canvas, kMoveStep, JOV_VektPathList::kUnfilledByOutline) {}

 private:
  void OnMouseDown(const ToolMouse& mouse) override;
  void OnMouseMove(const ToolMouse& mouse) override;
  void OnMouseUp(const ToolMouse& mouse) override;
  void OnDoubleClick(const ToolMouse& mouse) override;
  bool OnMenuPress(const ToolMouse& mouse) override {
    OnMouseLeave();  // the menu is for all that is selected, not for what was outlined
    // Handles lie over what is beside the selection, too.
    const bool onHandle = HitTestHandles(mouse) && !FindPickedAt(mouse.point);
    return onHandle || PickingTool::OnMenuPress(mouse);
  }
  bool OnGesture(const JOV_GestureEvent& gesture) override;
  bool OnKeyTab(unsigned modifiers) override;
  bool OnKeyEscape() override {
    // With no grip or transform there is at most the base class's own drag to stop. Otherwise the
    // result is false, and the key counts as not taken.
    if (!m_Grip && !m_Transform) return m_Drag && PickingTool::OnKeyEscape();
    CancelAction();
    return true;
  }
  void CancelAction() override {
    PickingTool::CancelAction();
    m_Grip.reset();
    m_Transform.reset();
  }

  // The handles are hidden while a transform runs and come back when it ends.
  unsigned GetSelectionLook() const override { return m_Transform ? kBox : kBox | kGrips; }
  void DrawOverlay(JOV_GfxContext2d& context) override {
    PickingTool::DrawOverlay(context);
    if (m_Transform) m_Transform->Draw(context);
  }

  std::optional<Grip> HitTestHandles(const ToolMouse& mouse) const;
  /// Which text a double click is for: the one that is picked there, or else the one that lies on
  /// what is picked and was selected before the first click, in its box.
  const JOV_VektObject* FindTextToEdit(const ToolMouse& mouse) const;
  void DragGrip(const ToolMouse& mouse);
  /// Puts the selection back and copies so far away. Who drags a clip's frame gets all that it
  /// clips.
  void DropCopies(Point way);

  std::optional<Grip> m_Grip;  // from the press on
  Point m_Press;
  int64_t m_nTextAround = 0;  // the press was in the box of this text, the only thing selected
  std::optional<SelectionDrag> m_Transform;  // from the first move on
  // The kind that started the running transform; events of the other kind are ignored until the
  // gesture ends.
  JOV_GestureEvent::Kind m_nGesture = JOV_GestureEvent::kEnd;
};

std::optional<Grip> JOV_VektToolUI_Arrow::HitTestHandles(const ToolMouse& mouse) const {
  const JOV_Rect<double> box = GetPage().GetSelection().GetBoundsInUnits();
  // An all-zero box stands for having nothing to grip, as with an empty selection.
  if (box == JOV_Rect<double>{}) return {};
  const GripStyle style =
      m_Workspace.GetSettings().grip_mode == 0 ? GripStyle::kIcons : GripStyle::kSquares;
  // Compared in view coordinates, so the handles are as easy to hit at any zoom.
  const overlay::HandleHit hit =
      overlay::HitTestHandles(m_Canvas.DocumentRectToView(box), mouse.view, style);
  return hit.handle ? std::optional(GetGrip(hit, style)) : std::nullopt;
}

void JOV_VektToolUI_Arrow::OnMouseDown(const ToolMouse& mouse) {
  CancelAction();
  OnMouseLeave();
  m_Press = mouse.point;
  const JOV_VektSelection& selection = GetPage().GetSelection();
  const JOV_VektObject* text = selection.GetSingleTextObject();
  // Noted before Pick can change the selection. CancelAction leaves it alone, so it is still there
  // for FindTextToEdit when the second click arrives.
  const bool isAround = text && selection.GetBoundsInUnits().Contains(mouse.point);
  m_nTextAround = isAround ? text->GetObjectId() : 0;
  // Handles go before objects: one that lies over another object still grips the selection.
  m_Grip = HitTestHandles(mouse);
  if (m_Grip) return PickBeside(mouse);
  if (Pick(mouse) != Picked::kNothing) m_Grip = Grip{};
}

void JOV_VektToolUI_Arrow::OnMouseMove(const ToolMouse& mouse) {
  if (m_Drag) return PickingTool::OnMouseMove(mouse);
  if (m_Grip) return DragGrip(mouse);
  const std::optional<Grip> grip = HitTestHandles(mouse);
  Hover(mouse, grip ? std::optional(grip->cursor) : std::nullopt);
}

void JOV_VektToolUI_Arrow::DragGrip(const ToolMouse& mouse) {
  // Indexed by Grip::Action, so both have to keep the same order.
  constexpr unsigned kSteps[] = {kMoveStep, kScaleStep, kRotateStep};
  // The click distance counts just until the transform exists. After that, the pointer can go back
  // to where it was pressed.
  if (!m_Transform && IsClick({m_Press, mouse.point})) return;
  BeginDrag();
  const Point way = mouse.point - m_Press;
  if (!m_Transform) m_Transform.emplace(m_Canvas, kSteps[m_Grip->action]);
  if (m_Grip->action == Grip::kMove) {
    m_Transform->DragMoveSelection(
        way, m_Grip->sides, mouse.HasShift() && m_Grip->sides == Grip{}.sides, mouse.HasAlt());
  } else if (m_Grip->action == Grip::kScale) {
    m_Transform->DragScaleSelection(way, m_Grip->sides, mouse.HasShift(), mouse.HasAlt());
  } else {
    // The pivot is the centre of the box at the start, so it stays put while the selection turns.
    // A press to the right of it, dragged to straight below, gives 0 - 90 = -90 degrees.
    const Point pivot = m_Transform->GetStartBox().Center();
    m_Transform->DragRotateSelection(
        m_Grip->turn, GetDirection(m_Press - pivot) - GetDirection(mouse.point - pivot),
        mouse.HasShift());
  }
}

void JOV_VektToolUI_Arrow::OnMouseUp(const ToolMouse& mouse) {
  PickingTool::OnMouseUp(mouse);
  if (m_Grip && m_Transform) {
    // A copy on top of its original would be cut twice, unseen.
    const JOV_Rect<double> from = m_Transform->GetStartBox();
    // The way is taken from the boxes and not from the pointer, so the copies land where the moved
    // selection was shown, even if Shift held it to an axis. From left 1, top 1 to left 3, top 1.5
    // it is (2, 0.5).
    const JOV_Rect<double> to = GetPage().GetSelection().GetBoundsInUnits();
    if (m_Grip->action == Grip::kMove && mouse.HasAlt() && to != from)
      DropCopies({to.left - from.left, to.top - from.top});
    else
      m_Transform->Commit();
  }
  CancelAction();
}

void JOV_VektToolUI_Arrow::DropCopies(Point way) {
  // Has to come first, or the copies would be taken from the moved objects and the originals would
  // not be back in place.
  m_Transform.reset();
  JOV_VektObjectClipboard copies;
  copies.CopySelection(GetPage());
  // One scope around pasting and moving makes them a single undo step.
  UndoScope step(m_Workspace, kPasteStep);
  copies.Paste(m_Workspace, false);
  GetPage().GetSelection().Move(way.x, way.y);
  step.Commit();
}

const JOV_VektObject* JOV_VektToolUI_Arrow::FindTextToEdit(const ToolMouse& mouse) const {
  JOV_VektObject* object = HitTestHandles(mouse) ? nullptr : FindPickedAt(mouse.point);
  const JOV_VektObject* text = GetTextOf(object);
  JOV_VektObject* around = GetPage().FindObjectById(m_nTextAround);
  if (object && !text && around && object->GetBounds().Contains(around->GetBounds())) {
    // Sorting tells which of the two lies further back. The surrounding text wins when the picked
    // object comes first, that is, beneath it.
    JOV_VektSelection::Objects both{object, around};
    JOV_VektObject::SortObjects(both);
    if (both.front() == object) text = around;
  }
  return text && text->IsVisible() ? text : nullptr;  // Layers selects hidden ones, too
}

void JOV_VektToolUI_Arrow::OnDoubleClick(const ToolMouse& mouse) {
  // Indexed by the text kind, so the order has to follow that enumeration.
  constexpr ToolId kByKind[] = {ToolId::kText, ToolId::kTextVert, ToolId::kTextPath,
                                ToolId::kTextArch};
  const JOV_VektObject* text = FindTextToEdit(mouse);
  // Without a text the second press works like a first one and can begin a drag.
  if (!text) return OnMouseDown(mouse);
  const ToolId id = kByKind[int(AsText(text)->GetTextKind())];
  m_Canvas.SetTool(id);
  ToolMouse onText = mouse;
  // Names the text for the new tool, which gets this same press and needn't find the text again.
  onText.nTextId = text->GetObjectId();
  if (JOV_VektToolUI* tool = m_Canvas.GetToolObject(id)) tool->OnMouseDown(onText);
}

// Fingers never spread without turning a little: a gesture stays what first goes far enough.
bool JOV_VektToolUI_Arrow::OnGesture(const JOV_GestureEvent& gesture) {
  if (GetPage().GetSelection().IsEmpty()) return false;
  // A begin also commits what is still running, so a gesture whose end never came isn't lost.
  if (gesture.nKind == gesture.kBegin || gesture.nKind == gesture.kEnd) {
    if (m_Transform) m_Transform->Commit();
    CancelAction();
    return true;
  }
  if (!m_Transform) {
    // The same way for the fingers.
    constexpr double kLeastSpread = 0.05, kLeastTurn = 3;
    // A factor of 1.04 or a turn of 2 degrees is taken but does nothing yet; 1.06 or 4 degrees
    // starts the transform and settles its kind.
    if (gesture.nKind == gesture.kMagnify ? std::abs(gesture.fFactor - 1) <= kLeastSpread
                                          : std::abs(gesture.fDegrees) <= kLeastTurn)
      return true;
    m_nGesture = gesture.nKind;
    m_Transform.emplace(m_Canvas, m_nGesture == gesture.kMagnify ? kScaleStep : kRotateStep);
  }
  if (gesture.nKind != m_nGesture) return true;
  if (m_nGesture == gesture.kMagnify)
    m_Transform->ScaleSelectionBy(gesture.fFactor);
  else
    m_Transform->DragRotateSelection(SelectionDrag::kRotate, -gesture.fDegrees,
                                     m_Canvas.GetModifiers() & kModifierShift);
  return true;
}

bool JOV_VektToolUI_Arrow::OnKeyTab(unsigned modifiers) {
  // Shift goes backwards. On an empty page the result is false, and Tab counts as not taken.
  GetPage().SelectNextObject(modifiers & kModifierShift ? -1 : 1);
  m_Workspace.Notify(Workspace::kSelection);
  return !GetPage().IsEmpty();
}

const ToolRow s_tool({.id = ToolId::kArrow,
                      .make = Make<JOV_VektToolUI_Arrow>,
                      .cursor = CursorKind::kArrow,
                      .statusText = kStatus,
                      .hintPage = 1,
                      .button = 'bArw',
                      .icon = "tool_arrow32",
                      .nameText = kTip,
                      .key = 'v'});

const FooterSectionRow s_footer(
    {ToolId::kArrow, "JOVNS_VektFooterSectionArrowViewController",
     MakeOptionsSection([](auto& fields, auto& settings) {
       fields.AddChoice('mHnd', settings.grip_mode, {kBasicHandles, kAdvancedHandles});
     })});

}  // namespace

/*
 * Edits outlines by their nodes. A press on a node, handle or segment selects it and may start a
 * drag; any other press is a click on an object or a band. The press leaves only its kind and
 * place in m_Grab. The first move beyond a click opens the undo step in m_Step, finds the target
 * again and keeps it by id and indices for later moves. Release and Escape commit the step, while
 * a cancelled action drops it uncommitted. Pointer places come in inches and are multiplied by k,
 * as nodes are in document units.
 */
#include "document/drawing/draw_flags.h"
#include "document/drawing/node_handles.h"
#include "document/objects/seen.h"
#include "document/pages/object_search.h"
#include "document/pages/page.h"
#include "document/text/text_on_path.h"
#include "editing/tools/drag_tool.h"
#include "editing/tools/nodes/node_selection.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "workspace/tools/footer_section.h"
#include "workspace/tools/overlay.h"
#include "workspace/tools/tool_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

using Point = JOV_Point<double>;
using Nodes = JOV_VektNodeSelection;

enum Texts : unsigned {
  kStatus = 1134,
  kTip = 2138,
  kMoveStep = 4056,
  kDeleteStep = 4058,
  kSegmentStep = 4061,
};

constexpr double k = kDocumentUnitsPerInch;
constexpr double kShortHandle = 8;  // pixels; a click beside a node may take one by mistake

/// Selects nodes, and drags them, their handles and the segments between them.
class JOV_VektToolUI_ArrowNode : public DragTool {
 public:
  using DragTool::DragTool;

 private:
  /// A press on an outline, in document units.
  struct Grab {
    NODE_HIT::Kind kind;
    Point press;
    bool bAlt;       // handles go their own ways
    Point way = {};  // so far
    // Found at the first move.
    int64_t objectId = 0;
    // Its index among the object's own paths. Each move changes the outline, after which a hit's
    // pointers don't hold, so the target is kept by id and indices.
    size_t path = 0;
    size_t index = 0;
    // Where the handle, or the segment's first node, stood when the drag began. Handle moves are
    // counted from here.
    Point handle = {};
    std::optional<SegmentDrag> segment = {};
  };

  void OnActivate() override {
    // Taken at once, or the first OnSelectionChanged wouldn't know whose marks to clear.
    m_vShownIds = GetPage().GetSelection().GetIds();
    if (!IsLentByPen()) GetNodes().Clear();
  }
  void OnDeactivate() override {
    m_Hovered.reset();
    // The tool may be put away when no page is open, and GetNodes needs one.
    if (!IsLentByPen() && m_Workspace.GetCurrentPage()) GetNodes().Clear();
  }
  void OnSelectionChanged() override;
  void OnMouseDown(const ToolMouse& mouse) override;
  void OnMouseMove(const ToolMouse& mouse) override;
  void OnMouseUp(const ToolMouse& mouse) override;
  void OnMouseLeave() override { m_Hovered.reset(); }
  bool OnMenuPress(const ToolMouse& mouse) override {
    const std::vector<int64_t> before = GetPage().GetSelection().GetIds();
    DragTool::OnMenuPress(mouse);
    return GetPage().GetSelection().GetIds() != before;  // else Delete is for its nodes
  }
  // Also how OnMouseUp ends a press: it commits what was dragged, if anything was.
  bool OnKeyEscape() override {
    if (m_Step) m_Step->Commit();
    LetGo();
    return true;
  }
  void CancelAction() override {
    DragTool::CancelAction();
    LetGo();
  }
  bool OnKeyDeleteForward() override;
  bool OnKeyArrow(int dx, int dy, unsigned modifiers) override;
  bool OnCommand(long code) override;
  void Finish(const ToolDrag& band) override;

  // A text or a picture has no nodes to show that it is selected.
  unsigned GetSelectionLook() const override {
    return GetNodes().GetShapes().empty() ? kBox : kNothing;
  }
  void DrawOverlay(JOV_GfxContext2d& context) override;

  Nodes GetNodes() const { return Nodes(GetPage()); }
  /// It is then lent anew after every drag, and the nodes stay selected meanwhile.
  bool IsLentByPen() const { return m_Canvas.GetBaseToolType() == ToolId::kDraw; }
  void SelectFor(const NODE_HIT& hit, bool bShift);
  void DropUnseen();
  void Hover(Point point);
  bool BeginDrag();
  void Drag(Point way);
  void LetGo();

  std::optional<Grab> m_Grab;
  bool m_bAdds = false;  // the click or the band does: Shift was held at the press
  std::optional<UndoScope> m_Step;
  /// A node or handle under the pointer, in inches, and whether it is selected.
  std::optional<std::pair<Point, bool>> m_Hovered;
  std::vector<int64_t> m_vShownIds;
};

// Nodes are selected only for as long as their object is, be it alone or with its layer.
void JOV_VektToolUI_ArrowNode::OnSelectionChanged() {
  m_Hovered.reset();
  // Goes through the ids selected before this change and stores the new ones for the next. An
  // object deleted meanwhile isn't found and is skipped.
  for (const int64_t id : std::exchange(m_vShownIds, GetPage().GetSelection().GetIds()))
    if (JOV_VektObject* object = GetPage().FindObjectById(id))
      object->VisitLeaves([](JOV_VektObject& leaf) {
        if (!leaf.IsSelected()) Nodes::ClearNodesOf(leaf);
      });
}

// Without Shift a press on an unmarked node or a handle replaces the marks, but one on a marked
// node keeps them, so that a drag can move them together. With Shift a node is toggled, and a
// handle adds its node. A segment replaces the marks even with Shift, because dragging a line
// moves whatever is marked.
void JOV_VektToolUI_ArrowNode::SelectFor(const NODE_HIT& hit, bool bShift) {
  if (!hit.object->IsSelected()) {
    // Marks it still carries would count again as soon as it is selected.
    Nodes::ClearNodesOf(*hit.object);
    GetPage().GetSelection().Add(hit.object);
  }
  DropUnseen();
  JOV_VektPath& path = *hit.path;
  // A handle stands for its node. Where there is no anchor, the index is already the node's.
  const size_t node = path.GetAnchor(hit.index).value_or(hit.index);
  const bool wasSelected = Nodes::IsSelected(path, node);
  if (hit.kind == NODE_HIT::kNode && bShift) return Nodes::Select(path, node, !wasSelected);
  if (hit.kind == NODE_HIT::kNode && wasSelected) return;
  if (hit.kind == NODE_HIT::kSegment || !bShift) GetNodes().Clear();
  Nodes::Select(path, node, true);
  const Point handle = path.GetNodes()[hit.index].Position() - path.GetNodes()[node].Position();
  // For a node or a segment both places are the same, so the length is 0 and no handle is picked.
  // At a zoom of 2 a handle 3 units long is 6 pixels and only its node gets marked; one of 4 units
  // is 8 pixels and is picked.
  if (Length(handle) * m_Canvas.GetZoom() >= kShortHandle) path.SelectNode(hit.index, true);
  // Marks the far end too. A curve has two handles between its nodes, so one that starts at 0 ends
  // at 3; a line from 0 ends at 1.
  if (hit.kind == NODE_HIT::kSegment)
    Nodes::Select(path, node + (path.GetNodes()[node + 1].IsControlPoint() ? 3 : 1), true);
}

// Beside nodes nothing shows that a text or a picture is selected, too.
void JOV_VektToolUI_ArrowNode::DropUnseen() {
  JOV_VektSelection& selection = GetPage().GetSelection();
  JOV_VektSelection::Objects objects = selection.GetObjects();
  std::erase_if(objects, [](JOV_VektObject* object) {
    std::vector<JOV_VektObject*> shapes;
    CollectNodeShapes(*object, shapes);
    return shapes.empty();
  });
  // Only when something goes and something stays: of two shapes and a text the shapes are kept,
  // but a text selected alone stays selected.
  if (!objects.empty() && objects.size() < selection.GetCount()) selection.Select(objects);
}

void JOV_VektToolUI_ArrowNode::OnMouseDown(const ToolMouse& mouse) {
  m_Hovered.reset();
  m_bAdds = mouse.HasShift();
  GetNodes().DropHandle();
  m_Workspace.Notify(Workspace::kSelection);
  if (const auto hit = GetNodes().HitTest(mouse.point * k, m_Canvas.GetZoom())) {
    SelectFor(*hit, mouse.HasShift());
    // The hit itself isn't kept, since BeginDrag may replace the outline it points into.
    m_Grab = Grab{hit->kind, mouse.point * k, mouse.HasAlt()};
    return;
  }
  DragTool::OnMouseDown(mouse);
}

void JOV_VektToolUI_ArrowNode::OnMouseMove(const ToolMouse& mouse) {
  if (m_Drag) return DragTool::OnMouseMove(mouse);
  if (!m_Grab) return Hover(mouse.point * k);
  const Point way = mouse.point * k - m_Grab->press;
  // Once a step is open, small ways count as well, so a drag can return to its beginning.
  if (way == m_Grab->way || (!m_Step && IsClick({m_Grab->press * (1 / k), mouse.point}))) return;
  // If BeginDrag doesn't find the target again, the grab and its uncommitted step are dropped.
  m_Step || BeginDrag() ? Drag(way) : LetGo();
}

// A press on one of several marked nodes may begin a drag of them all. A mere click is for the one.
void JOV_VektToolUI_ArrowNode::OnMouseUp(const ToolMouse& mouse) {
  DragTool::OnMouseUp(mouse);
  // Without a step the pointer has not left the range of a click. With Shift the press has already
  // toggled the node, and the other marks must stay.
  if (m_Grab && m_Grab->kind == NODE_HIT::kNode && !m_Step && !m_bAdds) {
    const auto hit = GetNodes().HitTest(m_Grab->press, m_Canvas.GetZoom());
    if (hit && hit->kind == NODE_HIT::kNode) {
      GetNodes().Clear();
      Nodes::Select(*hit->path, hit->index, true);
      m_Workspace.Notify(Workspace::kSelection);
    }
  }
  OnKeyEscape();
}

void JOV_VektToolUI_ArrowNode::Hover(Point point) {
  const auto hit = GetNodes().HitTest(point, m_Canvas.GetZoom());
  decltype(m_Hovered) node;
  if (hit && hit->kind != NODE_HIT::kSegment)
    node.emplace(hit->path->GetNodes()[hit->index].Position() * (1 / k),
                 Nodes::IsSelected(*hit->path, hit->index));
  m_Canvas.SetCursor(node  ? CursorKind::kNodeMove
                     : hit ? CursorKind::kNodeEdge
                           : CursorKind::kNode);
  if (std::exchange(m_Hovered, node) != node) m_Canvas.InvalidateOverlay();
}

// Opens the undo step before the first edit, so that the changes of style and kind made here
// belong to it too. False when the target can't be found again.
bool JOV_VektToolUI_ArrowNode::BeginDrag() {
  Grab& grab = *m_Grab;
  m_Step.emplace(m_Workspace, grab.kind == NODE_HIT::kSegment ? kSegmentStep : kMoveStep);
  const bool bBreak = grab.bAlt && grab.kind != NODE_HIT::kSegment;
  // Alt on a segment breaks nothing here; it makes the SegmentDrag below not keep the outline
  // smooth.
  bBreak ? GetNodes().BreakNodes() : GetNodes().ApplyStyles();
  m_Canvas.LiftSelection(true);
  // Marked nodes need no target: Drag moves them through MoveNodes.
  if (grab.kind == NODE_HIT::kNode) return true;

  // The outlines may just have been replaced, so the target is looked up anew at the place of the
  // press.
  const auto hit = GetNodes().HitTest(grab.press, m_Canvas.GetZoom());
  if (!hit || hit->kind != grab.kind) return false;
  const auto& paths = hit->object->GetOwnPaths().GetPaths();
  grab.objectId = hit->object->GetObjectId();
  grab.path = size_t(std::ranges::find(paths, hit->path, &std::unique_ptr<JOV_VektPath>::get) -
                     paths.begin());
  grab.index = hit->index;
  if (grab.kind == NODE_HIT::kHandle) {
    hit->path->SelectNode(grab.index, true);
    FitKindToHandles(*hit->path, grab.index);
  } else if (hit->path->GetNodes()[grab.index + 1].IsControlPoint()) {
    // The two handles of a curve follow its first node directly.
    FitKindToHandles(*hit->path, grab.index + 1);
    FitKindToHandles(*hit->path, grab.index + 2);
  }
  grab.handle = hit->path->GetNodes()[hit->index].Position();
  if (grab.kind == NODE_HIT::kSegment)
    grab.segment.emplace(*hit->path, hit->index, grab.press, !grab.bAlt);
  return true;
}

// The way is counted from the press. Handles and curves take it whole, from where they began, but
// MoveNodes adds to where the nodes are now and gets the difference: after a way of 3, one of 5
// moves them by 2.
void JOV_VektToolUI_ArrowNode::Drag(Point way) {
  Grab& grab = *m_Grab;
  // Read before the edit, since FollowTextGuides needs the number from before this move.
  const int64_t before = GetPage().GetRoot().GetChangeNumber();
  const JOV_VektObject* object = GetPage().FindObjectById(grab.objectId);
  JOV_VektPath* path = object ? object->GetOwnPaths().GetPath(grab.path) : nullptr;
  if (path && grab.kind == NODE_HIT::kHandle)
    path->MoveHandleMirrored(grab.index, grab.handle + way);
  else if (path && grab.segment && grab.segment->IsCurve())
    grab.segment->DragSegment(*path, way);
  else
    GetNodes().MoveNodes(way - grab.way);
  grab.way = way;
  FollowTextGuides(GetPage().GetRoot(), before);
  m_Canvas.InvalidateOverlay();
}

// Ends each press, dragged or not. A step that hasn't been committed by now is given up.
void JOV_VektToolUI_ArrowNode::LetGo() {
  m_Grab.reset();
  m_Step.reset();
  m_Canvas.LiftSelection(false);
}

// Objects are searched with the band as it comes, in inches, but nodes with the rectangle in
// document units.
void JOV_VektToolUI_ArrowNode::Finish(const ToolDrag& band) {
  JOV_VektSelection& selection = GetPage().GetSelection();
  const JOV_Rect<double> rect = ToolDrag{band.from * k, band.to * k}.GetRect();
  const auto hasNodeInBand = [&rect](const JOV_VektObject* shape) {
    return !shape->GetPathList().CollectNodesInRect(rect, JOV_VektPathList::kSkipControls).empty();
  };
  // Must be read before the selection is cleared, or the shapes whose nodes were shown would be
  // forgotten.
  std::vector<JOV_VektObject*> open = GetNodes().GetShapes();
  if (!m_bAdds) GetPage().ClearSelection();
  if (IsClick(band)) {
    selection.Add(FindObjectAt(band.to));
  } else if (!SelectInRect(GetPage().GetRoot(), &selection, band.GetRect(), kSearchTouched) ||
             GetNodes().GetShapes().empty()) {
    // Around a hole there is no shape, but there are nodes.
    VisitSeen(GetPage().GetRoot(), kCollectEditable, [&](const auto& seen) {
      if (seen.leaf.GetKind() == JOV_VektObject::kShape &&
          seen.area.Judge(rect) != ClipArea::kUnseen && hasNodeInBand(&seen.leaf))
        selection.Add(&seen.leaf);
    });
  }
  // In an opening whose nodes are meant, something else may lie.
  if (!IsClick(band))
    for (JOV_VektObject* shape : open)
      if (hasNodeInBand(shape)) selection.Add(shape);
  // Marks are set last, when the selection is settled, since SelectNodesInRect looks only at
  // selected shapes.
  DropUnseen();
  if (!m_bAdds) GetNodes().Clear();
  if (!IsClick(band)) GetNodes().SelectNodesInRect(rect);
  m_Workspace.Notify(Workspace::kSelection);
}

// Claims the key even when no node is marked, so it isn't passed on.
bool JOV_VektToolUI_ArrowNode::OnKeyDeleteForward() {
  UndoScope step(m_Workspace, kDeleteStep);
  GetNodes().DeleteNodes();
  step.Commit();
  return true;
}

bool JOV_VektToolUI_ArrowNode::OnKeyArrow(int dx, int dy, unsigned modifiers) {
  UndoScope step(m_Workspace, kMoveStep);
  // One document unit, or a tenth of an inch with Shift.
  GetNodes().MoveNodes(Point(dx, dy) * (modifiers & kModifierShift ? 0.1 * k : 1));
  step.Commit();
  return true;
}

bool JOV_VektToolUI_ArrowNode::OnCommand(long code) {
  if (code != 'sall') return false;
  // Shapes that already show their nodes keep the command to themselves; otherwise the whole page
  // is selected first.
  if (GetNodes().GetShapes().empty()) GetPage().SelectAll();
  GetNodes().DropHandle();
  GetNodes().SelectNodesInRect({-kFarthest, -kFarthest, kFarthest, kFarthest});
  m_Workspace.Notify(Workspace::kSelection);
  return true;
}

void JOV_VektToolUI_ArrowNode::DrawOverlay(JOV_GfxContext2d& context) {
  const JOV_Rect<double> view = m_Canvas.GetViewRect();
  const JOV_Rect<double> sight = ToolDrag{m_Canvas.ViewToDocument({view.left, view.top}) * k,
                                          m_Canvas.ViewToDocument({view.right, view.bottom}) * k}
                                     .GetRect();
  std::vector<JOV_VektObject*> shapes = GetNodes().GetShapes();
  // Shapes out of view are left out before anything is drawn.
  std::erase_if(shapes, [&](auto* shape) { return !shape->GetControlBox().Touches(sight); });
  {
    // The block ends the drawing in document units before the handle and the band below are drawn
    // in view coordinates.
    const DocumentDrawing drawing(m_Canvas, context);
    for (const JOV_VektObject* shape : shapes)
      shape->Draw(context, kDrawLayerColor | kDrawOwnOutline);
    // Selected nodes come in a second pass over the shapes, so that no unselected one covers them.
    for (const bool selected : {false, true})
      for (const JOV_VektObject* shape : shapes) DrawNodeHandles(context, *shape, false, selected);
  }
  if (m_Hovered)
    overlay::DrawHandle(context, m_Canvas.DocumentToView(m_Hovered->first),
                        m_Hovered->second ? overlay::kAccent : overlay::kGrey);
  if (m_Drag) overlay::DrawRubberBand(context, m_Canvas.DocumentRectToView(m_Drag->GetRect()));
}

const ToolRow s_tool({.id = ToolId::kArrowNode,
                      .make = Make<JOV_VektToolUI_ArrowNode>,
                      .cursor = CursorKind::kNode,
                      .statusText = kStatus,
                      .hintPage = 2,
                      .button = 'bAro',
                      .icon = "tool_arrownode32",
                      .nameText = kTip,
                      .key = 'a'});

// Its buttons carry the codes of the Nodes menu.
const FooterSectionRow s_footer({ToolId::kArrowNode,
                                 "JOVNS_VektFooterSectionArrowNodeViewController",
                                 Make<JOV_VektFooterSectionUI>});

}  // namespace

/*
 * Draws paths with the pen and edits nodes of those on the page. TakeAim decides from the pointer
 * what a press would do; hovering shows it and OnMouseDown does it. While drawing, a press adds to
 * the draft, a pull shapes the handles, and the release commits the node and lets PutOnPage copy
 * the draft to the page. The other way round, FollowPage rebuilds the draft when the object's
 * change number shows that the page has changed. The draft finds its object by id and path index,
 * so undo may take the object away and redo bring it back.
 */
#include "document/drawing/draw_flags.h"
#include "document/drawing/node_handles.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "document/paths/path_polygons.h"
#include "editing/tools/drag_tool.h"
#include "editing/tools/drawing/new_shape.h"
#include "editing/tools/nodes/node_selection.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tables/command_table.h"
#include "workspace/tools/footer_section.h"
#include "workspace/tools/overlay.h"
#include "workspace/tools/tool_table.h"
#include "workspace/undo/undo_manager.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

using Point = JOV_Point<double>;
using Nodes = JOV_VektNodeSelection;

enum Texts : unsigned {
  kStatus = 1140,
  kTip = 2143,
  kDrawStep = 4046,
  kInsertStep = 4048,
  kDeleteStep = 4058,
};

constexpr double k = kDocumentUnitsPerInch;
constexpr double kLeastPull = 2;  // pixels; less is a click
constexpr double kSamePlace = 1e-6;

constexpr std::pair<long, JOV_VektPoint::Kind> kKindCommands[] = {
    {'mN2C', JOV_VektPoint::kCorner},
    {'mN2P', JOV_VektPoint::kCusp},
    {'mN2S', JOV_VektPoint::kSmooth},
    {'mN2E', JOV_VektPoint::kSymmetric}};

/// What a press would do.
struct Aim {
  enum Action { kStart, kResume, kPlace, kClose, kBreak, kInsert, kRemove };
  Action action;
  // The place of the node, if one is hit. In m_Press it is the pointer's place instead.
  Point point;  // in document units
  NODE_HIT hit = {};

  CursorKind GetCursor() const {
    using enum CursorKind;
    // In the order of Action; a new action needs its cursor at the same position.
    constexpr CursorKind kByAction[] = {kPenStart, kPenClose, kPen,      kPenClose,
                                        kPenNode,  kPenAdd,   kPenRemove};
    return kByAction[action];
  }
};

// Compares places and kinds exactly and leaves out what else a node carries, such as its selection
// mark.
bool HasSameOutline(const JOV_VektPath& one, const JOV_VektPath& other) {
  const auto describe = [](const JOV_VektPoint& node) {
    return std::tuple(node.m_dX, node.m_dY, node.m_nKind);
  };
  return std::ranges::equal(one.GetNodes(), other.GetNodes(), {}, describe, describe);
}

/// Draws paths node by node, goes on with open ones, and adds and removes nodes.
///
/// The path is drawn in a draft, where its last segment follows the pointer. The page gets a copy
/// without that segment after every change, each in an undo step, from the second node on.
class JOV_VektToolUI_Draw : public JOV_VektToolUI {
 public:
  using JOV_VektToolUI::JOV_VektToolUI;

 private:
  void OnMouseDown(const ToolMouse& mouse) override;
  void OnMouseMove(const ToolMouse& mouse) override;
  void OnMouseUp(const ToolMouse& mouse) override;
  // The second of two quick clicks would take away the node that the first has added.
  void OnDoubleClick(const ToolMouse& mouse) override {
    if (TakeAim(mouse).action == Aim::kPlace) OnMouseDown(mouse);
  }
  void OnMouseLeave() override { m_Hovered = {}; }
  // The node tool lent here may change the path being drawn; OnResume takes the changes up.
  void OnModifiersChanged(unsigned modifiers) override {
    if (modifiers & kModifierControl) m_Canvas.PushTool(ToolId::kArrowNode);
  }
  void OnResume() override { FollowPage(); }
  void OnSelectionChanged() override { FollowPage(); }
  void CancelAction() override { EndDrawing(); }
  bool OnKeyReturn(unsigned modifiers) override;
  bool OnKeyEscape() override {
    EndDrawing();
    return true;
  }
  /// Ends the drawing, or else deletes marked nodes, or else what is selected.
  bool OnKeyDeleteForward() override;
  bool OnKeyArrow(int dx, int dy, unsigned modifiers) override;
  bool OnCommand(long code) override;
  // True while no undo step has been added since the drawing began. Undo then has nothing of this
  // drawing to take back, and UndoOrRedo just ends it.
  bool HasBegun() const override {
    return IsDrawing() && m_Workspace.GetUndoManager()->GetLastStep() == m_pLastBefore.lock();
  }

  unsigned GetSelectionLook() const override {
    if (IsDrawing()) return kNothing;
    return Nodes(GetPage()).GetCount() > 0 ? kBox | kNodes : kBox;
  }
  void DrawOverlay(JOV_GfxContext2d& context) override;
  void DrawDraft(JOV_GfxContext2d& context);

  /// A path that has just been closed stays in the draft: Undo opens it again.
  bool IsDrawing() const { return m_Draft.GetActiveNode().has_value(); }
  bool IsConstrained(unsigned modifiers) const {
    return (modifiers & kModifierShift) || m_Workspace.GetSettings().draw_bez_constrain;
  }
  /// The draft without the segment that follows the pointer.
  JOV_VektPath GetPlacedPath() const;
  /// The curve to the node placed last has a handle there.
  bool HasLastHandle() const;
  JOV_VektObject* FindObject() const;
  Aim TakeAim(const ToolMouse& mouse) const;
  void EditOutline(const Aim& aim);
  /// Takes up a path of the page at one of its ends.
  void Resume(const JOV_VektPath& path, bool bAtStart);
  /// Somebody else may have changed the path: the node tool, the side bar.
  void FollowPage();
  void PutOnPage();
  /// New objects look as the path that is selected, and that may have needed a stroke so far.
  void RestoreNewLook() {
    if (m_Look)
      std::tie(m_Workspace.GetDefaultAppearance(), GetDefaultLineStyle(m_Workspace)) = *m_Look;
  }
  void UndoOrRedo(long code);
  void EndDrawing();

  JOV_VektPathList m_Draft;
  int64_t m_nObjectId = 0;
  size_t m_nPath = 0;
  int64_t m_nChangeNumber = 0;  // the object's, when draft and page agreed; 0 once it is undone
  /// That of new objects when the path became one. It gets it anew with each node, until somebody
  /// changes more than its outline.
  std::optional<std::pair<JOV_VektAppearance, JOV_VektStrokeDash>> m_Look;
  std::weak_ptr<const JOV_UndoAction_Vekt> m_pLastBefore;  // the history's, when the drawing began
  /// Of a last node without handles, which the next node will aim.
  std::optional<JOV_VektPoint::Kind> m_LastKind;
  std::optional<Aim> m_Press;
  bool m_bPulled = false;
  struct Hovered {
    int64_t objectId = 0;
    std::optional<Point> removed;  // the node that a click would take out
    bool operator==(const Hovered&) const = default;
  } m_Hovered;
};

JOV_VektPath JOV_VektToolUI_Draw::GetPlacedPath() const {
  JOV_VektPath path = *m_Draft.GetPath(0);
  if (m_Draft.GetActiveNode()) path.RemoveLastSegment();
  return path;
}

// Needs an active node. A handle that lies on its node gives no direction and doesn't count.
bool JOV_VektToolUI_Draw::HasLastHandle() const {
  const auto [path, last] = *m_Draft.GetActiveNode();
  const auto& nodes = path->GetNodes();
  return last > 0 && nodes[last - 1].IsControlPoint() &&
         !IsNear(nodes[last - 1].Position(), nodes[last].Position(), kSamePlace);
}

// Null when nothing has been put on the page yet, and also while undo has taken the object away.
JOV_VektObject* JOV_VektToolUI_Draw::FindObject() const {
  const JOV_VektPage* page = m_Workspace.GetCurrentPage();
  return page && m_nObjectId ? page->FindObjectById(m_nObjectId) : nullptr;
}

Aim JOV_VektToolUI_Draw::TakeAim(const ToolMouse& mouse) const {
  const Point point = mouse.point * k;
  if (!IsDrawing()) {
    const auto hit = Nodes(GetPage()).HitTest(point, m_Canvas.GetZoom());
    // What is seen of a shadow has no nodes of its own.
    if (!hit || hit->kind == NODE_HIT::kHandle || hit->object->GetAppearance().HasShadow())
      return {Aim::kStart, point};
    if (hit->kind == NODE_HIT::kSegment) return {Aim::kInsert, point, *hit};
    // Only the ends of an open path can be gone on with. A closed one has none, so a click on its
    // first node removes that node.
    const bool isEnd = hit->index == 0 || hit->index + 1 == hit->path->GetNodeCount();
    return {isEnd && !hit->path->IsClosed() ? Aim::kResume : Aim::kRemove,
            hit->path->GetNodes()[hit->index].Position(), *hit};
  }

  // The hit test runs on a copy without the segment that follows the pointer, since that one would
  // lie under the pointer itself.
  JOV_VektPathList placed;
  AddCopy(placed, GetPlacedPath());
  const auto& nodes = placed.GetPath(0)->GetNodes();
  auto hit = HitTestNodes(placed, point, m_Canvas.GetZoom());
  // Handles don't stop a node from being placed. The constraint snaps the direction from the node
  // placed last.
  if (!hit || hit->kind == NODE_HIT::kHandle)
    return {Aim::kPlace, IsConstrained(mouse.nModifiers)
                             ? SnapTo45Degrees(nodes.back().Position(), point)
                             : point};
  // The copy ends with this method, so the hit is pointed at the draft. Indices agree, because
  // only the end of the path was left out.
  hit->path = m_Draft.GetPath(0);
  if (hit->kind == NODE_HIT::kSegment) return {Aim::kInsert, point, *hit};
  // The last node is asked for first: with a single node placed, index 0 is both ends, and the
  // press breaks the node instead of closing the path.
  return {hit->index + 1 == nodes.size() ? Aim::kBreak
          : hit->index == 0              ? Aim::kClose
                                         : Aim::kRemove,
          nodes[hit->index].Position(), *hit};
}

// Brings the draft up to date before aiming. Adding or removing a node is done at once and leaves
// no m_Press, so the release does nothing; the other actions wait for OnMouseUp to be committed.
void JOV_VektToolUI_Draw::OnMouseDown(const ToolMouse& mouse) {
  FollowPage();
  // A closed path may still be in the draft for Undo. It is let go here, so that the press starts
  // afresh.
  if (!IsDrawing()) EndDrawing();
  m_Hovered = {};
  m_bPulled = false;
  const Aim aim = TakeAim(mouse);
  const auto [x, y] = aim.point;
  switch (aim.action) {
    case Aim::kInsert:
    case Aim::kRemove:
      return EditOutline(aim);
    case Aim::kStart:
      GetPage().ClearSelection();
      // The first call places the node, the second adds the segment that will follow the pointer.
      m_Draft.StartDrawing(x, y);
      m_Draft.AddDrawnNode(x, y);
      break;
    case Aim::kResume: {
      JOV_VektObject& object = *aim.hit.object;
      const auto& paths = object.GetOwnPaths().GetPaths();
      // Selected while m_nObjectId is still 0, so a FollowPage set off by the change returns at
      // once.
      GetPage().GetSelection().Select({&object});
      m_nObjectId = object.GetObjectId();
      m_nPath = size_t(std::ranges::find(paths, aim.hit.path, &std::unique_ptr<JOV_VektPath>::get) -
                       paths.begin());
      m_nChangeNumber = object.GetChangeNumber();
      Resume(*aim.hit.path, aim.hit.index == 0);
      break;
    }
    case Aim::kBreak:
      // Acts on the node placed last: its outgoing handle starts on the node itself and can then
      // be pulled out anew.
      m_Draft.AddDrawnNode(x, y, true);
      m_Draft.MoveDrawnHandles(x, y, true);
      break;
    case Aim::kPlace:
    case Aim::kClose:
      // The segment's end is brought to the aimed place first. Only then has a kind that was
      // waiting in m_LastKind a direction to take, and it must be applied before the new node
      // becomes the active one.
      m_Draft.MoveDrawnHandles(x, y, false);
      if (m_LastKind) m_Draft.ApplyToCurrentPath(*m_LastKind);
      m_Draft.AddDrawnNode(x, y);
  }
  m_LastKind.reset();
  if (aim.action == Aim::kStart || aim.action == Aim::kResume)
    m_pLastBefore = m_Workspace.GetUndoManager()->GetLastStep();
  // The pointer's own place, not the snapped one or the node's, so that a pull is measured from
  // where the button went down.
  m_Press = Aim{aim.action, mouse.point * k};
  m_Workspace.Notify(Workspace::kSelection);
}

void JOV_VektToolUI_Draw::OnMouseMove(const ToolMouse& mouse) {
  if (m_Press) {
    const Point way = mouse.point * k - m_Press->point;
    // Once pulled, it stays so, even if the pointer returns. At a zoom of 2 the 2 pixels are 1
    // document unit.
    m_bPulled |= !IsNear(way, {}, kLeastPull / m_Canvas.GetZoom());
    const JOV_VektNodeRef active = *m_Draft.GetActiveNode();
    // The way is added to the node's place, so a press a few pixels beside the node doesn't make
    // the handle jump.
    const Point handle = active.path->GetNodes()[active.index].Position() + way;
    if (m_bPulled) m_Draft.MoveDrawnHandles(handle.x, handle.y, true);
    return m_Canvas.InvalidateOverlay();
  }
  const Aim aim = TakeAim(mouse);
  m_Canvas.SetCursor(aim.GetCursor());
  Hovered hovered;
  if (aim.hit.object) hovered.objectId = aim.hit.object->GetObjectId();
  if (aim.action == Aim::kRemove) hovered.removed = aim.point;
  if (std::exchange(m_Hovered, hovered) != hovered || IsDrawing()) m_Canvas.InvalidateOverlay();
  if (!IsDrawing()) return;
  const JOV_VektNodeRef active = *m_Draft.GetActiveNode();
  // When a click would place nothing, the loose segment is drawn back to the last node and doesn't
  // trail to the pointer.
  const Point end = aim.action == Aim::kPlace || aim.action == Aim::kClose
                        ? aim.point
                        : active.path->GetNodes()[active.index].Position();
  m_Draft.MoveDrawnHandles(end.x, end.y, false);
}

void JOV_VektToolUI_Draw::OnMouseUp(const ToolMouse&) {
  const std::optional<Aim> press = std::exchange(m_Press, {});
  // A click on an end only takes the path up; there is nothing to commit until a handle is pulled
  // or a node placed.
  if (!press || (press->action == Aim::kResume && !m_bPulled)) return;
  m_Draft.CommitDrawnNode(m_bPulled, press->action == Aim::kClose);
  PutOnPage();
}

// While drawing, the path is the draft's and PutOnPage carries the change over within this step;
// otherwise it is the page's own and its object gets selected.
void JOV_VektToolUI_Draw::EditOutline(const Aim& aim) {
  JOV_VektPath& path = *aim.hit.path;
  UndoScope step(m_Workspace, IsDrawing()                  ? kDrawStep
                              : aim.action == Aim::kInsert ? kInsertStep
                                                           : kDeleteStep);
  if (!IsDrawing()) GetPage().GetSelection().Select({aim.hit.object});
  if (aim.action == Aim::kInsert) {
    path.InsertNodeOnSegment(aim.hit.index, aim.point);
  } else if (IsDrawing() || path.CountOnCurveNodes() > 2) {
    path.DeleteNode(aim.hit.index);
  } else {
    aim.hit.object->GetOwnPaths().RemovePath(&path);
    if (aim.hit.object->GetPathCount() == 0) GetPage().DeleteObject(aim.hit.object);
  }
  if (IsDrawing()) PutOnPage();
  step.Commit();
}

// Rebuilds the draft from a path and adds a new loose segment. A closed path is copied too, but
// without an active node, so nothing is being drawn then.
void JOV_VektToolUI_Draw::Resume(const JOV_VektPath& path, bool bAtStart) {
  // Kept before the draft is cleared, to find the outgoing handle below.
  const JOV_VektPath before = m_Draft.IsEmpty() ? JOV_VektPath() : GetPlacedPath();
  m_LastKind.reset();
  m_Draft.Clear();
  JOV_VektPath* copy = m_Draft.AddPath(std::make_unique<JOV_VektPath>(path));
  if (path.IsClosed()) return;
  if (copy->IsEmpty() || !m_Draft.ResumePath({copy, bAtStart ? 0 : copy->GetNodeCount() - 1}))
    return EndDrawing();
  // ResumePath leaves the end to go on from at the back, whichever end was asked for.
  const Point end = copy->GetNodes().back().Position();
  // Where a curve went on that is gone now, the next one leaves in the same way.
  const size_t next = copy->GetNodeCount();
  // Say the draft was a node, two handles and a node, and undo leaves the first node. The copy
  // then has 1 node, and the old node 1 is a handle that left from the same place, so it is used
  // again.
  const bool wentOn = next < before.GetNodeCount() && before.GetNodes()[next].IsControlPoint() &&
                      before.GetNodes()[next - 1].Position() == end;
  const Point handle = wentOn ? before.GetNodes()[next].Position() : end;
  // The new segment is aimed at the handle first, then its end is taken back to the node until the
  // pointer moves.
  m_Draft.AddDrawnNode(handle.x, handle.y);
  m_Draft.MoveDrawnHandles(end.x, end.y, false);
}

void JOV_VektToolUI_Draw::FollowPage() {
  m_Hovered.removed.reset();
  // During a press the draft is ahead of the page and must not be replaced.
  if (!m_nObjectId || m_Press) return;
  const JOV_VektObject* object = FindObject();
  // Undo has taken the object away and UndoOrRedo has kept the first node, so drawing can go on or
  // be redone.
  if (!object && !m_nChangeNumber) return;
  const JOV_VektPath* path = object ? object->GetOwnPaths().GetPath(m_nPath) : nullptr;
  if (!path || object->IsLocked() || !object->IsVisible()) return EndDrawing();
  // Stores the new number while comparing with the old. After an undo the old one is 0, so an
  // object that redo brings back is taken up again.
  if (std::exchange(m_nChangeNumber, object->GetChangeNumber()) == object->GetChangeNumber())
    return;
  // The object changed but its outline didn't, so somebody has given it another look, which later
  // nodes must not overwrite.
  if (HasSameOutline(*path, GetPlacedPath())) m_Look.reset();
  // Until a node is added, the page has the path the way round in which it was found.
  const auto isStart = [start = m_Draft.GetPath(0)->GetNodes()[0].Position()](const auto& node) {
    return IsNear(node.Position(), start, kSamePlace);
  };
  // A path from A to B that is resumed at A has B first in the draft. The page still ends at B, so
  // it is taken up at its start again. If both ends lie on one place, the back is used.
  Resume(*path, isStart(path->GetNodes().back()) && !isStart(path->GetNodes().front()));
}

// Makes the page's path equal to the draft without its loose segment. The first call with two
// nodes or more creates the object, later ones replace its path.
void JOV_VektToolUI_Draw::PutOnPage() {
  const JOV_VektPath path = GetPlacedPath();
  // A lone node isn't worth an object yet; it lives in the draft only.
  if (path.GetNodeCount() < 2) return;
  JOV_VektObject* object = FindObject();
  if (JOV_VektPath* shown = object ? object->GetOwnPaths().GetPath(m_nPath) : nullptr) {
    // Leaves no undo step when nothing has changed.
    if (HasSameOutline(*shown, path)) return;
    UndoScope step(m_Workspace, kDrawStep);
    *shown = path;
    // The defaults must be put back first, since ApplyNewLook takes the look from them.
    RestoreNewLook();
    if (m_Look) ApplyNewLook(m_Workspace, *object, NewShapeLook::kArea);
    step.Commit();
  } else {
    auto shape = std::make_unique<JOV_VektObjectShape>();
    shape->SetName("<path>");
    AddCopy(shape->GetOwnPaths(), path);
    // Remembered before AddNewShape, while the defaults are still those the path starts with.
    m_Look.emplace(m_Workspace.GetDefaultAppearance(), GetDefaultLineStyle(m_Workspace));
    object = AddNewShape(m_Workspace, kDrawStep, std::move(shape), NewShapeLook::kArea);
    m_nObjectId = object->GetObjectId();
    m_nPath = 0;
  }
  // Marks draft and page as agreeing, so that the next FollowPage doesn't take this change for
  // somebody else's.
  m_nChangeNumber = object->GetChangeNumber();
}

// Undo before the first step of a drawing only ends it. Otherwise the command runs and the draft
// follows the page, or shrinks to its first node if the object went with the step.
void JOV_VektToolUI_Draw::UndoOrRedo(long code) {
  if (code == 'undV' && HasBegun()) return EndDrawing();
  const Command& command = *CommandRows::Find(code);
  if (!command.IsEnabled(m_Workspace)) return;
  command.run(m_Workspace);
  if (!m_nObjectId || FindObject()) return FollowPage();
  RestoreNewLook();
  JOV_VektPath start;
  start.AddNode(m_Draft.GetPath(0)->GetNodes()[0]);
  // The draft still holds the undone path here, so Resume can keep the handle with which it left
  // its first node.
  Resume(start, false);
  // The id stays, so that redo can find the object again; the 0 tells FollowPage that it is
  // missing on purpose.
  m_nChangeNumber = 0;
}

// Drops the draft; what has been put on the page stays there. The order matters: the object is
// found by its id and the notice depends on the draft, so both come before the reset.
void JOV_VektToolUI_Draw::EndDrawing() {
  if (JOV_VektObject* object = FindObject()) Nodes::ClearNodesOf(*object);
  if (IsDrawing()) m_Workspace.Notify(Workspace::kSelection);
  m_Draft.Clear();
  m_Press.reset();
  m_Look.reset();
  m_nObjectId = 0;
  m_Hovered = {};
}

bool JOV_VektToolUI_Draw::OnKeyReturn(unsigned modifiers) {
  if (IsDrawing() && IsConstrained(modifiers)) {
    m_Draft.FinishDrawnPath(true);
    // Must come before OnKeyEscape, which clears the draft.
    PutOnPage();
  }
  return OnKeyEscape();
}

bool JOV_VektToolUI_Draw::OnKeyDeleteForward() {
  if (IsDrawing()) return OnKeyEscape();
  if (Nodes nodes(GetPage()); nodes.GetCount() > 0) {
    UndoScope step(m_Workspace, kDeleteStep);
    nodes.DeleteNodes();
    step.Commit();
    return true;
  }
  return JOV_VektToolUI::OnKeyDeleteForward();
}

bool JOV_VektToolUI_Draw::OnKeyArrow(int dx, int dy, unsigned modifiers) {
  if (!IsDrawing()) return false;
  // In document units. Each press of a key puts the moved node on the page.
  const double way = modifiers & kModifierShift ? 10 : 1;
  m_Draft.MoveActiveNode(dx * way, dy * way);
  PutOnPage();
  return true;
}

bool JOV_VektToolUI_Draw::OnCommand(long code) {
  // Asks for a draft, not for drawing: after a path has been closed, Undo must still come here to
  // open it again.
  if (m_Draft.IsEmpty()) return false;
  if (code == 'undV' || code == 'redV') {
    UndoOrRedo(code);
    return true;
  }
  if (code == 'save' || code == 'svas') {
    // What is drawn is on the page already, and goes on afterwards.
    CommandRows::Find(code)->run(m_Workspace);
    return true;
  }
  const auto command =
      std::ranges::find_if(kKindCommands, [code](auto row) { return row.first == code; });
  if (command == std::end(kKindCommands) || !IsDrawing()) return false;
  const JOV_VektPoint::Kind kind = command->second;
  // Without a handle there is no direction to make smooth. The kind waits in m_LastKind until
  // OnMouseDown aims the next segment.
  if ((kind == JOV_VektPoint::kSmooth || kind == JOV_VektPoint::kSymmetric) && !HasLastHandle()) {
    m_LastKind = kind;
    return true;
  }
  m_LastKind.reset();
  m_Draft.ApplyToCurrentPath(kind);
  PutOnPage();
  return true;
}

void JOV_VektToolUI_Draw::DrawDraft(JOV_GfxContext2d& context) {
  const DocumentDrawing drawing(m_Canvas, context);
  JOV_VektPath& path = *m_Draft.GetPath(0);
  const size_t active = m_Draft.GetActiveNode()->index;
  context.SetColor(overlay::kAccent);
  path.AddTo(context);
  context.Stroke();
  DrawControlHandles(context, path, active);
  // Nodes beyond the active one belong to the loose segment and get no marks.
  for (size_t i = 0; i <= active; ++i)
    if (!path.GetNodes()[i].IsControlPoint())
      DrawNodeHandle(context, path, i, i == active ? overlay::kAccent : 0xFFFFFF, i != 0);
}

void JOV_VektToolUI_Draw::DrawOverlay(JOV_GfxContext2d& context) {
  if (IsDrawing()) {
    DrawDraft(context);
  } else {
    // Looked up by id each time, as the object may have gone since the pointer was over it.
    const JOV_VektObject* hovered =
        m_Hovered.objectId ? GetPage().FindObjectById(m_Hovered.objectId) : nullptr;
    if (!hovered) return;
    const DocumentDrawing drawing(m_Canvas, context);
    hovered->Draw(context, kDrawLayerColor | kDrawOwnOutline | kDrawNodes | kDrawSmallNodes);
  }
  if (m_Hovered.removed)
    overlay::DrawHandle(context, m_Canvas.DocumentToView(*m_Hovered.removed * (1 / k)),
                        overlay::kGrey);
}

const ToolRow s_tool({.id = ToolId::kDraw,
                      .make = Make<JOV_VektToolUI_Draw>,
                      .cursor = CursorKind::kPenStart,
                      .statusText = kStatus,
                      .hintPage = 3,
                      .button = 'bBez',
                      .icon = "tool_bezier32",
                      .nameText = kTip,
                      .key = 'p'});

// The node tool's buttons, which here act on the node placed last.
const FooterSectionRow s_footer({ToolId::kDraw, "JOVNS_VektFooterSectionArrowNodeViewController",
                                 Make<JOV_VektFooterSectionUI>});

}  // namespace

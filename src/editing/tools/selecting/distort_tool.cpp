/*
 * Distorts the selection in perspective by a frame of four corners. InitCorners lays the frame
 * around the selection, a drag moves one corner or all of them, and ApplyMapping previews the
 * outlines mapped from the reference box onto the corners. Release goes through OnKeyEscape, which
 * replaces the selected objects with the preview. The corners and the first outlines are kept for
 * the next drag as long as m_vPageState matches the page, so whatever changes the page here has to
 * renew that state.
 */
#include <array>
#include <map>

#include "document/attachments/rhinestones.h"
#include "document/objects/folder.h"
#include "document/operations/convert.h"
#include "document/operations/results.h"
#include "document/pages/page.h"
#include "editing/tools/selecting/picking_tool.h"
#include "geometry/plane.h"
#include "geometry/units.h"
#include "workspace/apply.h"
#include "workspace/tools/overlay.h"
#include "workspace/tools/tool_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

using Point = JOV_Point<double>;
using Rect = JOV_Rect<double>;
using Corners = std::array<Point, 4>;  // from the top left one, to the right

enum Texts : unsigned { kTip = 2190, kStep = 4087, kStatus = 109001 };

// Both lie outside 0 to 3, the indices of the corners, and must be ruled out before m_nHeld is
// used as an index.
constexpr int kNoCorner = -1, kAllCorners = 4;
constexpr double kHandleReach = 5;  // pixels

/// With some room: at the very limit the mapping divides by nothing.
bool IsConvex(const Corners& corners) {
  for (size_t i = 0; i < 4; ++i) {
    const Point in = corners[(i + 1) % 4] - corners[i];
    const Point out = corners[(i + 2) % 4] - corners[(i + 1) % 4];
    // The cross product of unit vectors is the sine of the turn: 1 at a square corner, 0 on a
    // straight line, negative when the frame is folded or mirrored. The limit of 0.02 is a turn of
    // about 1.1 degrees. Written as a negated comparison, it refuses NaN as well.
    if (Length(in) < 0.005 || !(Cross(Unit(in), Unit(out)) > 0.02)) return false;
  }
  return true;
}

/// Takes a corner as far towards a point as leaves the corners convex.
void MoveCorner(Corners& corners, size_t index, Point to) {
  Corners tried = corners;
  tried[index] = to;
  // Halves the gap between the last corner that was convex and the last point that was not. From 0
  // towards 8 with the limit at 5 it tries 8, 4, 6, 5 and so on. A target that is itself convex is
  // reached on the first try. 24 tries bring a way of 10 to within about a millionth of the limit.
  for (int i = 0; i < 24 && corners[index] != to; ++i) {
    if (IsConvex(tried))
      corners = tried;
    else
      to = tried[index];
    tried[index] = Interpolate(corners[index], to, 0.5);
  }
}

/// The perspective that takes a box onto the corners, for document units.
Matrix3x3 GetMapping(const Rect& box, const Corners& corners) {
  const Point across = corners[1] - corners[0], down = corners[3] - corners[0];
  const Point far = corners[2] - corners[0];
  // The far corner is s times across plus t times down. A parallelogram has s = t = 1, hence u = v
  // = 1 and no perspective. Convex corners keep s + t above 1, so the divisions hold.
  const double s = Cross(far, down) / Cross(across, down);
  const double t = Cross(across, far) / Cross(across, down);
  const double u = s / (s + t - 1), v = t / (s + t - 1);
  const Matrix3x3 toUnits = Matrix3x3::Scale(kDocumentUnitsPerInch, kDocumentUnitsPerInch);
  const Matrix3x3 fromSquare =
      Matrix3x3::Affine(box.Width(), 0, 0, box.Height(), box.left, box.top);
  // Applied from left to right: from units into the unit square, perspective, onto the corners,
  // back to units. With s = t = 2, u and v are 2/3, and (1, 1) becomes (2/3, 2/3) over 1/3, which
  // is (2, 2). The inverse needs a box with width and height, which InitCorners provides.
  return (fromSquare * toUnits).Inverse() * Matrix3x3{u, 0, u - 1, 0, v, v - 1, 0, 0, 1} *
         Matrix3x3::Affine(across.x, across.y, down.x, down.y, corners[0].x, corners[0].y) *
         toUnits;
}

/// Drags the selection by its four corners. As long as the selection stays and nothing else
/// changes, every drag maps the outlines that the first one found, and joins its undo step.
class JOV_VektToolUI_Distort : public PickingTool {
 public:
  explicit JOV_VektToolUI_Distort(ToolCanvas& canvas) : PickingTool(canvas, kStep) {}

 private:
  void OnActivate() override { InitCorners(); }
  void OnMouseLeave() override {
    PickingTool::OnMouseLeave();
    m_nHovered = kNoCorner;
  }
  void OnSelectionChanged() override {
    // Keeps the frame if neither the selected ids nor the page's change number differ, as after
    // the tool's own changes.
    if (GetPageState() != m_vPageState) InitCorners();
  }
  void OnMouseDown(const ToolMouse& mouse) override;
  void OnMouseMove(const ToolMouse& mouse) override;
  void OnMouseUp(const ToolMouse& mouse) override {
    PickingTool::OnMouseUp(mouse);
    OnKeyEscape();
  }
  bool OnKeyArrow(int dx, int dy, unsigned modifiers) override;
  bool OnKeyEscape() override;
  void CancelAction() override {
    PickingTool::CancelAction();
    // Has to come before LetGo, which clears m_nHeld and leaves the corners where they are.
    if (m_nHeld != kNoCorner) m_Corners = m_CornersAtPress;
    LetGo();
  }

  // The frame from DrawOverlay takes the place of the usual box.
  unsigned GetSelectionLook() const override { return kNothing; }
  void DrawOverlay(JOV_GfxContext2d& context) override;

  std::vector<int64_t> GetPageState() const {
    std::vector<int64_t> state = GetPage().GetSelection().GetIds();
    state.push_back(GetPage().GetRoot().GetChangeNumber());
    return state;
  }
  void InitCorners();
  int HitCorner(const ToolMouse& mouse) const;
  void ApplyMapping(const Corners& corners);
  void LetGo();

  Rect m_rcReference;
  Corners m_Corners;
  std::vector<int64_t> m_vPageState;  // for which the corners stand
  /// For each selected object a layer with its plain outlines: as they were, and as they are shown.
  std::vector<ObjectPointer> m_vOriginals;
  std::map<int64_t, JOV_VektRhinestoneSettings> m_mapStones;  // of those outlines that are stones
  ToolCanvas::PreviewObjects m_vMapped;
  int m_nHovered = kNoCorner;
  int m_nHeld = kNoCorner;
  Point m_Press;
  Corners m_CornersAtPress;
};

void JOV_VektToolUI_Distort::InitCorners() {
  LetGo();
  m_nHovered = kNoCorner;
  m_vOriginals.clear();
  m_mapStones.clear();
  m_vPageState = GetPageState();
  // A reference to the member, so the room added below also goes into the box that GetMapping
  // starts from.
  Rect& box = m_rcReference = GetPage().GetSelection().GetBoundsInUnits();
  constexpr double kRoom = 0.125;  // on both sides of a line, for corners that can be told apart
  // A vertical line at 2 gets a box from 1.875 to 2.125.
  if (box.Width() < 0.01) box = {box.left - kRoom, box.top, box.right + kRoom, box.bottom};
  if (box.Height() < 0.01) box = {box.left, box.top - kRoom, box.right, box.bottom + kRoom};
  m_Corners = {
      {{box.left, box.top}, {box.right, box.top}, {box.right, box.bottom}, {box.left, box.bottom}}};
}

int JOV_VektToolUI_Distort::HitCorner(const ToolMouse& mouse) const {
  if (GetPage().GetSelection().IsEmpty()) return kNoCorner;
  for (size_t i = 0; i < 4; ++i)
    if (IsNear(m_Canvas.DocumentToView(m_Corners[i]), mouse.view, kHandleReach)) return int(i);
  return kNoCorner;
}

void JOV_VektToolUI_Distort::OnMouseDown(const ToolMouse& mouse) {
  // The page may have changed since the frame was laid; a stale frame has to go before its corners
  // are tested.
  OnSelectionChanged();
  m_Press = mouse.point;
  m_CornersAtPress = m_Corners;
  m_nHeld = HitCorner(mouse);
  if (m_nHeld == kNoCorner && Pick(mouse) == Picked::kSelection) m_nHeld = kAllCorners;
}

void JOV_VektToolUI_Distort::OnMouseMove(const ToolMouse& mouse) {
  if (m_Drag) return PickingTool::OnMouseMove(mouse);
  if (m_nHeld == kNoCorner) {
    const int corner = HitCorner(mouse);
    if (std::exchange(m_nHovered, corner) != corner) m_Canvas.InvalidateOverlay();
    return Hover(mouse, corner == kNoCorner ? std::nullopt : std::optional(CursorKind::kCross));
  }
  // An empty m_vMapped means that the drag hasn't shown anything yet, so a small move may still be
  // a click.
  if (m_vMapped.empty() && IsClick({m_Press, mouse.point})) return;
  BeginDrag();
  const Point way = mouse.point - m_Press;
  // Starts from the present corners, which are convex, as MoveCorner needs a valid place to search
  // from. The target is measured from the press, so a corner that was held back catches up with
  // the pointer.
  Corners corners = m_Corners;
  if (m_nHeld == kAllCorners)
    for (size_t i = 0; i < 4; ++i) corners[i] = m_CornersAtPress[i] + way;
  else
    MoveCorner(corners, size_t(m_nHeld), m_CornersAtPress[size_t(m_nHeld)] + way);
  if (corners != m_Corners) ApplyMapping(corners);
}

void JOV_VektToolUI_Distort::ApplyMapping(const Corners& corners) {
  const auto takeStones = [this](const JOV_VektObject& leaf) -> Rewritten {
    // No value leaves the leaf as it is. Stones are swapped for a plain copy, and their settings
    // are kept under the copy's id.
    if (GetStoneCount(leaf) == 0) return std::nullopt;
    ObjectPointer stones = MakePlainCopy(leaf);
    m_mapStones[stones->GetObjectId()] = *leaf.GetRhinestoneSettings();
    return stones;
  };
  // Filled on the first drag and then kept, so later drags don't map outlines that were already
  // mapped, and rounding doesn't add up.
  if (m_vOriginals.empty())
    for (const JOV_VektObject* source : GetSelectedSources(m_Workspace)) {
      auto& layer = m_vOriginals.emplace_back(std::make_unique<JOV_VektObjectGroupFolder>());
      layer->AddChild(source->Clone());
      ReplaceInTree(
          *layer, RewriteLeaves(ObjectList{layer->GetChild(0)}, takeStones, {}, Clipped::kInPlace));
      // The child is fetched again because the replacement above may have put another object
      // there.
      ReplaceInTree(*layer,
                    JOV_VektObjectUtilsPath::MakeCompound(ObjectList{layer->GetChild(0)}).change);
    }

  const Matrix3x3 mapping = GetMapping(m_rcReference, corners);
  ToolCanvas::PreviewObjects mapped;
  bool possible = true;
  for (const ObjectPointer& original : m_vOriginals) {
    // The originals stay untouched for the next move. The copy has to keep their ids, by which
    // m_mapStones is searched.
    ObjectPointer copy = original->Clone(true);
    copy->VisitLeaves([&](JOV_VektObject& leaf) {
      if (const auto stones = m_mapStones.find(leaf.GetObjectId()); stones != m_mapStones.end())
        return MoveStones(leaf, stones->second, [&](Point middle) {
          // Transform changes the point in place and reports whether it could be mapped.
          possible &= mapping.Transform(middle);
          return middle;
        });
      // A picture can't be drawn in perspective: it only goes along.
      Point centre = leaf.GetBounds().Center(), to = centre;
      if (leaf.GetKind() != JOV_VektObject::kImage)
        possible &= leaf.TransformPathsInPlace(mapping);
      else if (mapping.Transform(to))
        leaf.TransformPaths(Matrix3x3::Translation(to.x - centre.x, to.y - centre.y));
    });
    mapped.push_back(std::move(copy));
  }
  // One failure drops the whole result before m_Corners is set, so the frame and the preview stay
  // at the last place that worked.
  if (!possible) return;
  m_Corners = corners;
  m_Canvas.SetPreviewObjects(m_vMapped = std::move(mapped), ToolCanvas::kInPlaceOfSelection);
}

// The frame goes along with what it has shaped.
bool JOV_VektToolUI_Distort::OnKeyArrow(int dx, int dy, unsigned modifiers) {
  OnSelectionChanged();
  const Point before = GetPage().GetSelection().GetPosition();
  PickingTool::OnKeyArrow(dx, dy, modifiers);
  // Measured from the selection, since the base class decides how far a key press goes.
  const Point way = GetPage().GetSelection().GetPosition() - before;
  for (Point& corner : m_Corners) corner = corner + way;
  m_vPageState = GetPageState();
  return true;
}

bool JOV_VektToolUI_Distort::OnKeyEscape() {
  PickingTool::OnKeyEscape();
  const std::vector<JOV_VektObject*> sources = GetSelectedSources(m_Workspace);
  // Each layer of the preview belongs to the source at the same index, so the counts have to
  // agree. A frame that is back where it was pressed makes no undo step.
  if (!m_vMapped.empty() && m_vMapped.size() == sources.size() && m_Corners != m_CornersAtPress) {
    ObjectChange change;
    for (size_t i = 0; i < sources.size(); ++i) {
      ObjectChange::Objects objects;
      // Cloned because the preview still holds these objects until LetGo.
      for (const auto& child : m_vMapped[i]->GetChildren()) objects.push_back(child->Clone());
      change.Replace(*sources[i], std::move(objects));
    }
    UndoScope step(m_Workspace, kStep);
    Apply(m_Workspace, kStep, std::move(change));
    step.Commit(UndoScope::kJoinPrevious);
    // Applying changed the page; with the old state the next press would lay a new frame and
    // forget the originals.
    m_vPageState = GetPageState();
  }
  LetGo();
  return true;
}

void JOV_VektToolUI_Distort::LetGo() {
  m_nHeld = kNoCorner;
  // Emptied before the canvas is called, which is left alone if there was no preview.
  if (!std::exchange(m_vMapped, {}).empty())
    m_Canvas.SetPreviewObjects({}, ToolCanvas::kInPlaceOfSelection);
}

void JOV_VektToolUI_Distort::DrawOverlay(JOV_GfxContext2d& context) {
  PickingTool::DrawOverlay(context);
  if (GetPage().GetSelection().IsEmpty()) return;
  Corners view = m_Corners;
  for (Point& corner : view) corner = m_Canvas.DocumentToView(corner);
  overlay::DrawDistortOverlay(context, view, m_nHovered);
}

const ToolRow s_tool({.id = ToolId::kDistort,
                      .make = Make<JOV_VektToolUI_Distort>,
                      .cursor = CursorKind::kArrow,
                      .statusText = kStatus,
                      .button = 'bDst',
                      .icon = "tool_distort32",
                      .nameText = kTip});

}  // namespace

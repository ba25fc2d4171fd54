/*
 * Keeps a rectangle that outlives the drag that drew it. A press begins a new one, or moves or
 * resizes the one that is there; Track works it out from its state at the press, and the release
 * changes nothing. Return turns it from inches into document units and hands it to the chop, while
 * Escape drops it. The overlay and the cursor follow from the same rectangle and from the handle
 * under the pointer.
 */
#include "document/operations/crop.h"
#include "document/pages/page.h"
#include "editing/tools/drag_tool.h"
#include "geometry/units.h"
#include "workspace/apply.h"
#include "workspace/tools/footer_section.h"
#include "workspace/tools/overlay.h"
#include "workspace/tools/tool_table.h"
#include "workspace/workspace.h"

namespace {

using Rect = JOV_Rect<double>;

enum Texts : unsigned { kName = 1262, kTip = 2175, kStatus = 109015 };

constexpr double kLeastDrag = 5;  // pixels

/// Lays a rectangle over the page, and on Return cuts everything down to it.
class JOV_VektToolUI_Crop : public DragTool {
 public:
  using DragTool::DragTool;

 private:
  // The snapshot has to come before the base's press, which calls Track at once. A press beside an
  // existing rectangle and off its handles starts no drag, or Track would move the rectangle from
  // there.
  void OnMouseDown(const ToolMouse& mouse) override {
    m_nHandle = HitHandle(mouse);
    m_AtPress = m_Rect;
    if (!m_Rect || m_nHandle || m_Rect->Contains(mouse.point)) DragTool::OnMouseDown(mouse);
  }
  void OnMouseMove(const ToolMouse& mouse) override {
    if (m_Drag) return DragTool::OnMouseMove(mouse);
    const overlay::Handle handle = HitHandle(mouse);
    if (std::exchange(m_nHandle, handle) != handle) m_Canvas.InvalidateOverlay();
    m_Canvas.SetCursor(m_Rect && (handle || m_Rect->Contains(mouse.point)) ? CursorKind::kArrowDrag
                                                                           : CursorKind::kArrow);
  }
  void Track(ToolDrag& drag, const ToolMouse& mouse) override;
  void Finish(const ToolDrag&) override {}
  bool OnKeyReturn(unsigned) override;
  // Drops the drag without finishing it, and the rectangle with it.
  bool OnKeyEscape() override {
    CancelAction();
    m_Rect.reset();
    return true;
  }
  void DrawOverlay(JOV_GfxContext2d& context) override {
    if (m_Rect) overlay::DrawCropOverlay(context, m_Canvas.DocumentRectToView(*m_Rect), m_nHandle);
  }

  overlay::Handle HitHandle(const ToolMouse& mouse) const {
    if (!m_Rect) return overlay::kNoHandle;
    return overlay::HitTestHandles(m_Canvas.DocumentRectToView(*m_Rect), mouse.view,
                                   overlay::GripStyle::kSquares)
        .handle;
  }

  std::optional<Rect> m_Rect;  // in inches
  std::optional<Rect> m_AtPress;
  overlay::Handle m_nHandle = overlay::kNoHandle;
};

void JOV_VektToolUI_Crop::Track(ToolDrag& drag, const ToolMouse& mouse) {
  drag.to = mouse.point;
  // The threshold holds while the rectangle is as it was at the press: about 5 pixels to begin a
  // new one, 2 to change an old one. Once it differs, small ways count too, so it can be brought
  // back close to its start.
  if (m_Rect == m_AtPress && IsClick(drag, m_AtPress ? 2 : kLeastDrag)) return;
  const JOV_Point<double> way = drag.to - drag.from;
  if (!m_AtPress) {
    m_Rect = drag.GetRect();
  } else if (m_nHandle) {
    // The signs of side tell which edges go along. With side.x = -1, a box from 1 to 4 and way.x =
    // 0.5, left becomes 1.5 and right stays at 4; with side.x = 0 neither moves.
    const JOV_Point<int> side = overlay::GetHandleSides(m_nHandle);
    const Rect& box = *m_AtPress;
    m_Rect = ToolDrag{{box.left + way.x * (side.x < 0), box.top + way.y * (side.y < 0)},
                      {box.right + way.x * (side.x > 0), box.bottom + way.y * (side.y > 0)}}
                 .GetRect();
  } else {
    m_Rect = m_AtPress->Moved(way.x, way.y);
  }
}

bool JOV_VektToolUI_Crop::OnKeyReturn(unsigned) {
  if (!m_Rect) return false;
  const Rect rect = *m_Rect * kDocumentUnitsPerInch;
  // The rectangle goes even if there turns out to be nothing to cut, hence the copy above.
  m_Rect.reset();
  std::vector<JOV_VektObject*> sources;
  if (m_Workspace.GetSettings().crop_selection)
    sources = GetSelectedSources(m_Workspace);
  else
    for (const auto& object : GetPage().GetRoot().GetChildren()) sources.push_back(object.get());
  const auto chop = [rect](Sources all, const Cancel& cancel) {
    return JOV_VektObjectUtilsChop::ChopToRect(all, rect, cancel);
  };
  if (!sources.empty()) RunOperation(m_Workspace, kName, sources, chop);
  m_Workspace.Notify(Workspace::kSelection);
  return true;
}

const ToolRow s_tool({.id = ToolId::kCrop,
                      .make = Make<JOV_VektToolUI_Crop>,
                      .cursor = CursorKind::kArrow,
                      .statusText = kStatus,
                      .button = 'bKnf',
                      .place = 1,
                      .icon = "tools_crop32",
                      .nameText = kName,
                      .tipText = kTip});

// OnKeyReturn reads this flag: when set it cuts the selection, otherwise the children of the
// page's root.
const FooterSectionRow s_footer({ToolId::kCrop, "JOVNS_VektFooterSectionCropViewController",
                                 MakeOptionsSection([](FxFields& fields,
                                                       JOV_VektAppSettings& settings) {
                                   fields.AddFlag('cSel', settings.crop_selection);
                                 })});

}  // namespace

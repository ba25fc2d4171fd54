#include "document/data.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "document/paths/engine_path.h"
#include "editing/tools/drawing/new_shape.h"
#include "editing/tools/drawing/shape_outlines.h"
#include "geometry/curve_fitter.h"
#include "geometry/units.h"
#include "workspace/tools/footer_section.h"
#include "workspace/tools/overlay.h"
#include "workspace/tools/tool_table.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"
#include "workspace/workspace_window.h"

namespace {

enum Texts : unsigned {
  kRectName = 1246,
  kRoundedRectName = 1247,
  kEllipseName = 1248,
  kTriangleName = 1249,
  kStarName = 1250,
  kPolygonName = 1251,
  kSpiralName = 1313,
  kShapesTip = 2184,
  kArrowName = 109004,
  kBoxStatus = 109005,
  kCentreStatus = 109006,
  kOptionsStep = 109007,
};

constexpr double kClick = 4;  // document units; a shorter drag draws nothing

struct Shape {
  ToolId id;
  void (*build)(JOV_VektPathList& paths, const ShapeRequest& request);
  const char* icon;
  unsigned name;
  unsigned status;
};

using NodePositions = std::vector<JOV_Point<double>>;

NodePositions GetNodePositions(const JOV_VektObject& shape) {
  NodePositions positions;
  for (const auto& path : shape.GetOwnPaths().GetPaths())
    for (const JOV_VektPoint& node : path->GetNodes()) positions.push_back(node.Position());
  return positions;
}

/// Draws a shape by dragging. The footer's options go on shaping the one drawn last.
class ShapeTool : public DragTool {
 public:
  ShapeTool(ToolCanvas& canvas, const Shape& shape) : DragTool(canvas), m_Shape(shape) {}

 private:
  void Track(ToolDrag& drag, const ToolMouse& mouse) override;
  void Finish(const ToolDrag& drag) override;
  void OnOptionsChanged() override;
  void OnActivate() override { m_nLastId = 0; }
  void DrawOverlay(JOV_GfxContext2d& context) override;

  bool IsSpiral() const { return m_Shape.id == ToolId::kShapeSpiral; }
  std::unique_ptr<JOV_VektObject> Build(bool bFinal) const;

  const Shape& m_Shape;
  ToolDrag m_Span;  // in document units
  bool m_bShift = false;
  std::unique_ptr<JOV_VektObject> m_pPreview;
  int64_t m_nLastId = 0;
  std::vector<NodePositions> m_vOutlines;  // that it has had from here, for it is undone, too
};

std::unique_ptr<JOV_VektObject> ShapeTool::Build(bool bFinal) const {
  auto shape = std::make_unique<JOV_VektObjectShape>();
  JOV_VektPathList& paths = shape->GetOwnPaths();
  // Zoomed in, a few units are a long way for the hand.
  if (!m_Span.IsWithin(kClick / std::max(1.0, m_Canvas.GetZoom()) - 1e-9))
    m_Shape.build(paths, {m_Span, m_bShift, m_Workspace.GetSettings()});
  if (bFinal && IsSpiral() && !paths.IsEmpty()) {
    std::vector<JOV_Point<double>> points;
    for (const JOV_VektPoint& node : paths.GetPath(0)->GetNodes())
      points.push_back(node.Position());
    paths.Clear();
    AddCurvePath(paths, CurveFitter::FitPoints(points, kFitTolerance));
  }
  return shape;
}

void ShapeTool::Track(ToolDrag& drag, const ToolMouse& mouse) {
  m_nLastId = 0;
  drag.to = mouse.point;
  m_Span = {drag.from * kDocumentUnitsPerInch, drag.to * kDocumentUnitsPerInch};
  m_bShift = mouse.HasShift();
  m_pPreview = Build(false);
  const JOV_Point<double> size =
      m_pPreview->GetSize() * GetUnitsPerInch(m_Workspace.GetCurrentData()->GetUnits());
  JOV_String text;
  if (m_pPreview->GetPathCount()) text.Format("%.2f × %.2f", size.x, size.y);
  m_Workspace.GetWindow().SetStatusText(text);
}

void ShapeTool::Finish(const ToolDrag& drag) {
  if (IsClick(drag)) return;
  const JOV_VektObject* added = AddNewShape(m_Workspace, m_Shape.name, Build(true),
                                            IsSpiral() ? NewShapeLook::kLine : NewShapeLook::kArea);
  if (!added) return;
  m_nLastId = added->GetObjectId();
  m_vOutlines = {GetNodePositions(*added)};
}

void ShapeTool::OnOptionsChanged() {
  JOV_VektObject* last = m_nLastId ? GetPage().FindObjectById(m_nLastId) : nullptr;
  if (!last || last->IsLocked() || GetPage().GetSelection().GetIds() != std::vector{m_nLastId})
    return;
  // One that has been moved, turned or edited since would jump back, and its copies stay as they
  // are.
  const NodePositions before = GetNodePositions(*last);
  if (std::ranges::count(m_vOutlines, before) == 0) return;
  const std::unique_ptr<JOV_VektObject> shape = Build(true);
  NodePositions nodes = GetNodePositions(*shape);
  if (nodes.empty() || nodes == before) return;
  UndoScope step(m_Workspace, kOptionsStep);
  last->SetPathsFrom(shape->GetOwnPaths());
  m_vOutlines.push_back(std::move(nodes));
  step.Commit(UndoScope::kJoinPrevious);
}

void ShapeTool::DrawOverlay(JOV_GfxContext2d& context) {
  if (!m_Drag) return;
  const DocumentDrawing drawing(m_Canvas, context);
  for (const auto& path : m_pPreview->GetOwnPaths().GetPaths()) path->AddTo(context);
  context.SetColorAlpha(overlay::kAccent, IsSpiral() ? 0 : 0.1);
  context.Fill(true);
  context.SetColor(overlay::kAccent);
  context.Stroke();
}

// In the order of the button's list.
constexpr Shape kShapes[] = {
    {ToolId::kShapeRect, BuildRectPath, "tool_rect32", kRectName, kBoxStatus},
    {ToolId::kShapeRectRounded, BuildRoundedRectPath, "tool_roundrect32", kRoundedRectName,
     kBoxStatus},
    {ToolId::kShapeCircle, BuildEllipsePath, "tool_circle32", kEllipseName, kBoxStatus},
    {ToolId::kShapeTriangle, BuildTrianglePath, "tool_triangle32", kTriangleName, kBoxStatus},
    {ToolId::kShapePolygon, BuildPolygonPath, "tool_polygon32", kPolygonName, kCentreStatus},
    {ToolId::kShapeStar, BuildStarPath, "tool_star32", kStarName, kCentreStatus},
    {ToolId::kShapeSpiral, BuildSpiralPath, "tool_swirl32", kSpiralName, kCentreStatus},
    {ToolId::kShapeArrow, BuildArrowPath, "", kArrowName, kBoxStatus},
};

template <int kPlace>
ToolInfo GetRow() {
  constexpr const Shape& shape = kShapes[kPlace];
  return {
      .id = shape.id,
      .make =
          [](ToolCanvas& canvas) { return std::make_unique<ShapeTool>(canvas, kShapes[kPlace]); },
      .statusText = shape.status,
      .button = *shape.icon ? 'bShS' : 0,
      .place = kPlace,
      .icon = shape.icon,
      .nameText = shape.name,
      .tipText = kShapesTip};
}

const ToolRow s_tools{GetRow<0>(), GetRow<1>(), GetRow<2>(), GetRow<3>(),
                      GetRow<4>(), GetRow<5>(), GetRow<6>(), GetRow<7>()};

using Settings = JOV_VektAppSettings;

const FooterSectionRow s_footers{
    {ToolId::kShapeRectRounded, "JOVNS_VektFooterSectionShapeRoundRectViewController",
     MakeOptionsSection([](auto& fields, auto& settings) {
       fields.AddLength('eRad', settings.shape_rrect_radius, {0, 100, 0.05});
     })},
    {ToolId::kShapePolygon, "JOVNS_VektFooterSectionShapePolygonViewController",
     MakeOptionsSection([](auto& fields, auto& settings) {
       fields.AddCount('eCrn', settings.shape_poly_corners, {3, kMostShapeCorners});
     })},
    {ToolId::kShapeStar, "JOVNS_VektFooterSectionShapeStarViewController",
     MakeOptionsSection([](auto& fields, auto& settings) {
       fields.AddCount('eCrn', settings.shape_star_pts, {2, kMostShapeCorners});
       fields.AddPercent('eIrd', settings.shape_star_radius, {1, 100}).WithSlider('slIr');
     })},
    {ToolId::kShapeSpiral, "JOVNS_VektFooterSectionShapeSpiralViewController",
     MakeOptionsSection([](auto& fields, auto& settings) {
       fields.AddNumber('eTrn', settings.m_dSpiralTurns, {0.1, kMostSpiralTurns}, 2);
       fields.AddNumber('eDiv', settings.m_dSpiralDivergence, {0.1, 100, 0.1}, 2);
       fields.AddLength('eIrd', settings.m_dSpiralInnerRadius, {0, 100, 0.05});
       fields.AddFlag('cClk', settings.m_bSpiralClockwise);
     })},
};

}  // namespace

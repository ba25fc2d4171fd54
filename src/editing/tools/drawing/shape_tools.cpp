/*
 * Lets the user drag out one of eight shapes and go on shaping it from the footer. While the
 * pointer moves, Track stores the drag in document units and builds a preview that DrawOverlay
 * paints. Finish builds the same request again in its final form, adds it to the page and
 * remembers its id and nodes. When an option changes, OnOptionsChanged works out how that object
 * has been moved or scaled since, and rebuilds it in place. The kShapes table gives each tool its
 * builder, icon and texts.
 */
#include "document/data.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "document/paths/engine_path.h"
#include "document/paths/path_polygons.h"
#include "editing/tools/drawing/new_shape.h"
#include "editing/tools/drawing/shape_outlines.h"
#include "geometry/curve_fitter.h"
#include "geometry/plane.h"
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

Polygon GetNodePositions(const JOV_VektObject& shape) {
  Polygon positions;
  for (const auto& path : shape.GetOwnPaths().GetPaths())
    for (const JOV_VektPoint& node : path->GetNodes()) positions.push_back(node.Position());
  return positions;
}

bool AreSame(const Polygon& nodes, const Polygon& others) {
  constexpr double kSlack = 1e-4;
  return std::ranges::equal(nodes, others, [](auto& a, auto& b) { return IsNear(a, b, kSlack); });
}

/// What takes one outline to another, if that has only been moved and scaled since.
std::optional<Matrix3x3> FindPlacing(const Polygon& drawn, const Polygon& placed) {
  if (drawn.size() != placed.size()) return {};
  // The boxes give the one placing that could fit, and the nodes then have to confirm it. A turned
  // outline has a box as well, but its nodes as a rule land elsewhere.
  const Matrix3x3 placing = MapBox(polygons::GetBounds({drawn}), polygons::GetBounds({placed}));
  Polygon expected;
  for (const JOV_Point<double>& node : drawn) expected.push_back(placing.Map(node));
  return AreSame(expected, placed) ? std::optional(placing) : std::nullopt;
}

/// Draws a shape by dragging. The footer's options go on shaping the one drawn last.
class ShapeTool : public DragTool {
 public:
  ShapeTool(ToolCanvas& canvas, const Shape& shape) : DragTool(canvas), m_Shape(shape) {}

 private:
  void Track(ToolDrag& drag, const ToolMouse& mouse) override;
  void Finish(const ToolDrag& drag) override;
  void OnOptionsChanged() override;
  // Options set after coming back to the tool are for the next shape, not for an old one.
  void OnActivate() override { m_nLastId = 0; }
  void DrawOverlay(JOV_GfxContext2d& context) override;

  bool IsSpiral() const { return m_Shape.id == ToolId::kShapeSpiral; }
  std::unique_ptr<JOV_VektObject> Build(bool bFinal) const;

  /// What came of a drag, before it was placed anywhere else.
  struct Outline {
    ToolDrag span;
    Polygon nodes;
  };

  // Refers to a row of kShapes, which lives as long as the program.
  const Shape& m_Shape;
  ToolDrag m_Span;  // in document units
  std::optional<bool> m_bSquare;
  std::unique_ptr<JOV_VektObject> m_pPreview;
  int64_t m_nLastId = 0;
  std::vector<Outline> m_vOutlines;  // that it has had from here, for it is undone, too
};

std::unique_ptr<JOV_VektObject> ShapeTool::Build(bool bFinal) const {
  auto shape = std::make_unique<JOV_VektObjectShape>();
  JOV_VektPathList& paths = shape->GetOwnPaths();
  m_Shape.build(paths, {m_Span, m_bSquare, m_Workspace.GetSettings()});
  // BuildSpiralPath leaves a node at each degree. Only the shape for the page is refitted with
  // curves; the preview, built anew at each move, goes without.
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
  // Without Shift the choice stays open, and GetBox asks the setting.
  m_bSquare = mouse.HasShift() ? std::optional(true) : std::nullopt;
  // Zoomed in, a few units are a long way for the hand.
  const bool isClick = m_Span.IsWithin(kClick / std::max(1.0, m_Canvas.GetZoom()) - 1e-9);
  // An empty shape rather than null, since the status text, the overlay and Finish use the preview
  // unchecked. At a zoom of 4 the limit for a click is 1 unit; at 0.5 it is still 4.
  m_pPreview = isClick ? std::make_unique<JOV_VektObjectShape>() : Build(false);
  const JOV_Point<double> size =
      m_pPreview->GetSize() * GetUnitsPerInch(m_Workspace.GetCurrentData()->GetUnits());
  JOV_String text;
  if (m_pPreview->GetPathCount()) text.Format("%.2f × %.2f", size.x, size.y);
  m_Workspace.GetWindow().SetStatusText(text);
}

void ShapeTool::Finish(const ToolDrag& drag) {
  if (IsClick(drag) || m_pPreview->GetOwnPaths().IsEmpty()) return;
  const JOV_VektObject* added = AddNewShape(m_Workspace, m_Shape.name, Build(true),
                                            IsSpiral() ? NewShapeLook::kLine : NewShapeLook::kArea);
  if (!added) return;
  m_nLastId = added->GetObjectId();
  // The nodes are read from the added object, for FindPlacing compares them with that object's
  // later ones. Outlines of the shape before are dropped.
  m_vOutlines = {{m_Span, GetNodePositions(*added)}};
}

void ShapeTool::OnOptionsChanged() {
  JOV_VektObject* last = m_nLastId ? GetPage().FindObjectById(m_nLastId) : nullptr;
  if (!last || last->IsLocked() || GetPage().GetSelection().GetIds() != std::vector{m_nLastId})
    return;
  // It stays where it was moved and as large as it was made. One that has been turned or edited
  // would jump back, and copies stay as they are.
  const Polygon before = GetNodePositions(*last);
  // Stretched, a star of two points is like any other of them.
  const auto getStretch = [&before](const Outline& outline) {
    // Even scaling gives 0, and twice as wide counts like twice as high, about 0.69. An outline
    // that doesn't fit comes last.
    const std::optional<Matrix3x3> placing = FindPlacing(outline.nodes, before);
    return placing ? std::abs(std::log(placing->m11 / placing->m22)) : HUGE_VAL;
  };
  // Undo can bring back an outline older than the latest, so all are tried. There is at least one,
  // as Finish sets the id and the list together.
  const auto drawn = std::ranges::min_element(m_vOutlines, {}, getStretch);
  const std::optional<Matrix3x3> placing = FindPlacing(drawn->nodes, before);
  if (!placing) return;
  Matrix3x3 stretch;
  if (m_Shape.id == ToolId::kShapeRectRounded) {
    // Stretched, its corners would no longer be round.
    const JOV_Rect<double> box = polygons::GetBounds({before});
    // The present box serves as the drag, and false keeps the setting from squaring it.
    m_Span = {{box.left, box.top}, {box.right, box.bottom}};
    m_bSquare = false;
  } else {
    // Splits the placing into an even scale, which goes into the drag, and a stretch laid on
    // afterwards. With 4 across and 1 down, the scale is 2 and the stretch 2 by 0.5. The builder
    // thus sees the shape's present size, and a spiral's inner radius isn't scaled evenly along
    // with it.
    const double scale = std::sqrt(placing->m11 * placing->m22);
    const JOV_Point<double> centre = placing->Map(drawn->span.from);
    m_Span = {centre, centre + (drawn->span.to - drawn->span.from) * scale};
    stretch = Matrix3x3::Scale(placing->m11 / scale, placing->m22 / scale).About(centre);
  }
  const std::unique_ptr<JOV_VektObject> shape = Build(true);
  // Taken before the stretch, to match m_Span: the next change then finds the whole stretch again.
  Polygon nodes = GetNodePositions(*shape);
  // No undo step where the options leave no outline, as with an inner radius beyond the spiral's,
  // or change nothing.
  if (nodes.empty() || !shape->TransformPaths(stretch) || AreSame(GetNodePositions(*shape), before))
    return;
  UndoScope step(m_Workspace, kOptionsStep);
  last->SetPathsFrom(shape->GetOwnPaths());
  m_vOutlines.push_back({m_Span, std::move(nodes)});
  step.Commit(UndoScope::kJoinPrevious);
}

void ShapeTool::DrawOverlay(JOV_GfxContext2d& context) {
  if (!m_Drag) return;
  const DocumentDrawing drawing(m_Canvas, context);
  for (const auto& path : m_pPreview->GetOwnPaths().GetPaths()) path->AddTo(context);
  // A spiral is open, and a fill would join its ends.
  context.SetColorAlpha(overlay::kAccent, IsSpiral() ? 0 : 0.1);
  context.Fill(true);
  overlay::StrokeWithRim(context, overlay::kAccent, 1 / m_Canvas.GetZoom());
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

ToolInfo GetInfo(int place) {
  const Shape& shape = kShapes[place];
  // The maker may hold the row by reference because kShapes is static. A row with an empty icon,
  // the arrow's, gets 0 for its button.
  return {
      .id = shape.id,
      .make = [&shape](ToolCanvas& canvas) { return std::make_unique<ShapeTool>(canvas, shape); },
      .statusText = shape.status,
      .button = *shape.icon ? 'bShS' : 0,
      .place = place,
      .icon = shape.icon,
      .nameText = shape.name,
      .tipText = kShapesTip};
}

// Expands to one GetInfo call for each index of kShapes, so a row added there becomes a tool
// without a change here.
template <int... kPlaces>
ToolRow MakeRows(std::integer_sequence<int, kPlaces...>) {
  return {GetInfo(kPlaces)...};
}
const ToolRow s_tools = MakeRows(std::make_integer_sequence<int, std::size(kShapes)>());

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
       // At 1 the windings are evenly spaced. Above it they widen outwards, and below it they
       // narrow until GetSpiralRadii stops.
       fields.AddNumber('eDiv', settings.m_dSpiralDivergence, {0.1, 100, 0.1}, 2);
       fields.AddLength('eIrd', settings.m_dSpiralInnerRadius, {0, 100, 0.05});
       fields.AddFlag('cClk', settings.m_bSpiralClockwise);
     })},
};

}  // namespace

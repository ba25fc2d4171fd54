#include "workspace/canvas/canvas.h"

#include "document/data.h"
#include "document/pages/page.h"
#include "workspace/canvas/mat_drawing.h"
#include "workspace/canvas/page_drawing.h"
#include "workspace/settings/app_settings.h"
#include "workspace/tools/tool_table.h"
#include "workspace/workspace.h"

namespace {

constexpr double kAroundFit = 12;         // pixels beside a mat that fits
constexpr double kFarthestScroll = 2000;  // inches; objects of damaged files lie anywhere

/// Just inside what a document takes.
double LimitZoom(double zoom) { return std::clamp(zoom, 0.010001, 99.99999); }

}  // namespace

JOV_VektControlMatUI::JOV_VektControlMatUI(JOV_Dialog* dialog, long id, Workspace& workspace)
    : JOV_ControlScrollViewContent(dialog, id),
      m_Workspace(workspace),
      m_Tools(*this),
      m_Subscription(workspace.Subscribe(Workspace::kEverything,
                                         [this](unsigned changes) { OnChanged(changes); })) {
  workspace.SetCanvas(this);
}

JOV_VektControlMatUI::~JOV_VektControlMatUI() {
  m_Tools.Clear();
  m_Workspace.SetCanvas(nullptr);
}

void JOV_VektControlMatUI::OnCreate() {
  JOV_ControlScrollViewContent::OnCreate();
  AcceptDrops();
  for (const ToolInfo& tool : ToolRow::GetAll())
    if (tool.key) HearLetter(tool.key);
}

void JOV_VektControlMatUI::OnChanged(unsigned changes) {
  using enum Workspace::Changes;
  FollowDocument();
  JOV_VektToolUI* tool = ActivateTool();
  if (tool && (changes & (kObjects | kSelection))) tool->OnSelectionChanged();

  if (changes & (kMat | kPages | kSettings | kCutter)) m_bMatStale = true;
  const JOV_VektPage* page = m_Workspace.GetCurrentPage();
  const bool spared = (changes & kObjects) && page &&
                      std::exchange(m_nSparedChange, -1) == page->GetRoot().GetChangeNumber();
  if (changes &
      (kFonts | (m_bLifted || spared ? 0u : kObjects) | (LeavesOutSelection() ? kSelection : 0u)))
    m_bPageStale = true;
  Redraw();
}

void JOV_VektControlMatUI::FollowDocument() {
  const JOV_VektData* data = m_Workspace.GetCurrentData();
  const int64_t serial = data ? data->GetSerial() : 0;
  const Point size = data ? data->GetMatSizeOriented() : Point();
  const bool another = std::exchange(m_nDocument, serial) != serial;
  const bool resized = std::exchange(m_MatSize, size) != size && !another;
  if (another) m_bMatStale = true;
  if (data && m_Workspace.GetSettings().auto_scale_mat_to_fit_window &&
      (!data->GetViewCenter() || resized || (another && m_Fitted.contains(serial))))
    ZoomToFit();
  UpdateScrollBars();
}

void JOV_VektControlMatUI::OnSize(long, long) {
  if (m_Workspace.GetSettings().auto_scale_mat_to_fit_window && m_Fitted.contains(m_nDocument))
    ZoomToFit();
  UpdateScrollBars();
}

JOV_Rect<double> JOV_VektControlMatUI::GetViewRect() const {
  const double ruler = m_Workspace.GetSettings().show_rulers ? kRulerSize : 0;
  return {ruler, ruler, std::max(double(GetWidth()), ruler + 1),
          std::max(double(GetHeight()), ruler + 1)};
}

Viewport JOV_VektControlMatUI::GetViewport() const {
  Viewport view{.size = {double(GetWidth()), double(GetHeight())}};
  const JOV_VektData* data = m_Workspace.GetCurrentData();
  if (!data) return view;
  view.fZoom = data->GetZoom();
  const Rect room = GetViewRect();
  const Point centre = data->GetViewCenter().value_or(data->GetMatSizeOriented() * 0.5);
  Point origin = room.Center() - centre * view.PixelsPerInch();
  // A mat that isn't fitted is seen from its corner on, in a window of any size, until it is moved.
  if (!data->GetViewCenter() && !m_Workspace.GetSettings().auto_scale_mat_to_fit_window)
    origin = {room.left + kAroundFit, room.top + kAroundFit};
  view.origin = {std::floor(origin.x + 0.25), std::floor(origin.y + 0.25)};  // halves are common
  return view;
}

JOV_Point<double> JOV_VektControlMatUI::ViewToDocument(Point view) const {
  return GetViewport().ToDocument(view);
}

JOV_Point<double> JOV_VektControlMatUI::DocumentToView(Point inches) const {
  return GetViewport().ToView(inches);
}

void JOV_VektControlMatUI::ApplyViewTransform(JOV_GfxContext2d& context) const {
  ApplyViewport(context, GetViewport());
}

JOV_Point<double> JOV_VektControlMatUI::GetPointOfVisibleMat(double share) const {
  const JOV_VektData* data = m_Workspace.GetCurrentData();
  const Point size = data ? data->GetMatSizeOriented() : Point();
  Rect seen = Intersect(GetViewRect(), GetViewport().ToView(Rect(0, 0, size.x, size.y)));
  if (seen.IsEmpty()) seen = GetViewRect();
  return ViewToDocument({seen.left + seen.Width() * share, seen.top + seen.Height() * share});
}

JOV_Point<double> JOV_VektControlMatUI::GetVisibleMatCentre() const {
  return GetPointOfVisibleMat(0.5);
}

JOV_Point<double> JOV_VektControlMatUI::GetPlacementPoint() const {
  constexpr double kFromEdge = 0.3;
  const Point point = GetPointOfVisibleMat(0.25);
  return {std::max(point.x, kFromEdge), std::max(point.y, kFromEdge)};
}

// Any point of the mat, or of an object beside it, can be brought to the middle of the view. Where
// the mat needn't stay in sight there is another view's room around that.
JOV_Rect<double> JOV_VektControlMatUI::GetScrollExtent() const {
  const JOV_VektData* data = m_Workspace.GetCurrentData();
  if (!data) return {};
  const Point size = data->GetMatSizeOriented() * kDocumentUnitsPerInch;
  const Rect used =
      Unite(Rect(0, 0, size.x, size.y), data->GetCurrentPage()->GetRoot().GetBounds());
  const auto toPixels = [data](double units) {
    constexpr double kLimit = kFarthestScroll * kDocumentUnitsPerInch;
    return std::clamp(units, -kLimit, kLimit) * data->GetZoom();
  };
  const double share = m_Workspace.GetSettings().keep_mat_visible ? 0.5 : 1.5;
  const Point room(double(GetWidth()) * share + kRulerSize,
                   double(GetHeight()) * share + kRulerSize);
  return {std::floor(toPixels(used.left) - room.x), std::floor(toPixels(used.top) - room.y),
          std::ceil(toPixels(used.right) + room.x), std::ceil(toPixels(used.bottom) + room.y)};
}

void JOV_VektControlMatUI::GetContentSize(long& width, long& height) const {
  width = long(m_Extent.Width());
  height = long(m_Extent.Height());
}

void JOV_VektControlMatUI::UpdateScrollBars() {
  if (!GetScrollView() || m_bSettingBars) return;
  // What is in sight stays so, also when the last object out there has gone.
  const Viewport view = GetViewport();
  const Rect sight = Rect(0, 0, view.size.x, view.size.y).Moved(-view.origin.x, -view.origin.y);
  m_Extent = Unite(GetScrollExtent(), sight);
  m_BarsSize = view.size;
  m_bSettingBars = true;
  GetScrollView()->ScrollTo(long(sight.left - m_Extent.left), long(sight.top - m_Extent.top));
  m_bSettingBars = false;
}

void JOV_VektControlMatUI::OnScrollPosChanged() {
  // A view that grows while it is hidden moves its bars before the canvas has heard of it.
  if (m_bSettingBars || GetViewport().size != m_BarsSize) return;
  long x = 0, y = 0;
  GetScrollPos(x, y);
  const Point by =
      Point(m_Extent.left + double(x), m_Extent.top + double(y)) + GetViewport().origin;
  if (by != Point()) ScrollBy(by.x, by.y);
}

void JOV_VektControlMatUI::SetView(double zoom, Point centre) {
  JOV_VektData* data = m_Workspace.GetCurrentData();
  if (!data || !std::isfinite(centre.x + centre.y) || !data->SetZoom(LimitZoom(zoom))) return;
  data->SetViewCenter(centre);
  m_Fitted.erase(data->GetSerial());
  UpdateScrollBars();
  m_Workspace.Notify(Workspace::kView);
  Redraw();
}

void JOV_VektControlMatUI::ZoomAt(double zoom, Point centre) { SetView(zoom, centre); }

void JOV_VektControlMatUI::ZoomAround(double zoom, Point view) {
  const double pixelsPerInch = LimitZoom(zoom) * kDocumentUnitsPerInch;
  SetView(zoom, ViewToDocument(view) + (GetViewRect().Center() - view) * (1 / pixelsPerInch));
}

void JOV_VektControlMatUI::ZoomToRect(const Rect& inches) {
  const Rect room = GetViewRect();
  const double pixelsPerInch =
      std::min(room.Width() / std::abs(inches.Width()), room.Height() / std::abs(inches.Height()));
  SetView(std::isfinite(pixelsPerInch) ? pixelsPerInch / kDocumentUnitsPerInch : GetZoom(),
          inches.Center());
}

void JOV_VektControlMatUI::ZoomToFit() {
  const JOV_VektData* data = m_Workspace.GetCurrentData();
  if (!data) return;
  const Point size = data->GetMatSizeOriented();
  const auto fit = [](double room, double inches) {
    return (room - 2 * kAroundFit) / (inches * kDocumentUnitsPerInch + 2 * kMatRim);
  };
  const Rect room = GetViewRect();
  SetView(std::min(fit(room.Width(), size.x), fit(room.Height(), size.y)), size * 0.5);
  m_Fitted.insert(data->GetSerial());
}

void JOV_VektControlMatUI::ScrollBy(double dx, double dy) {
  const Viewport view = GetViewport();
  const Rect extent = Unite(m_Extent, GetScrollExtent());  // the page may just have grown
  const Point corner(std::clamp(dx - view.origin.x, extent.left,
                                std::max(extent.left, extent.right - view.size.x)),
                     std::clamp(dy - view.origin.y, extent.top,
                                std::max(extent.top, extent.bottom - view.size.y)));
  SetView(view.fZoom, (corner + GetViewRect().Center()) * (1 / view.PixelsPerInch()));
}

/*
 * Shows objects, a picture or tiles scaled into a control, and lets the user zoom and drag them.
 * While m_View is empty the view is fitted anew whenever it is needed; once set, it changes
 * through SetView, which keeps the area in sight and the scroll bars in step. Render keeps grid,
 * picture and objects in the bitmap m_Content and draws them again only when the view, the
 * bitmap's size or the content has changed. Tiles, highlight and overlay go on top each time, so
 * changing them leaves the bitmap valid.
 */
#include "workspace/preview/object_preview.h"

#include <algorithm>
#include <cmath>

#include "document/drawing/drawing_patience.h"
#include "document/drawing/ground.h"
#include "document/objects/object.h"
#include "document/pictures/picture.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

using Box = JOV_Rect<double>;
using Point = JOV_Point<double>;
using Preview = JOV_VektControlObjectPreview;

constexpr double kSmallestScale = 0.1, kLargestScale = 64;

Box ToBox(const JOV_Rect<int64_t>& rect) { return rect; }

// A group that does not clip is measured by its children, so that hidden ones do not widen the
// box. With a clip, or without children, the object's own bounds count.
Box GetVisibleBounds(const JOV_VektObject& object) {
  if (object.IsHiddenWithChildren()) return {};
  if (object.GetChildren().empty() || object.GetClipType() != JOV_VektObject::kNoClip)
    return object.GetBounds();
  Box box;
  for (const auto& child : object.GetChildren()) box = Unite(box, GetVisibleBounds(*child));
  return box;
}

void AddLine(JOV_GfxContext2d& context, double x1, double y1, double x2, double y2) {
  context.MoveTo(x1, y1);
  context.LineTo(x2, y2);
}

}  // namespace

// The smaller scale wins, so both sides fit, and the box is centred. A box of 200 by 100 at the
// origin, in a rect of 400 by 400, allows 2 and 4: the scale is 2 and the origin (0, 100). A side
// of zero counts as an inch, which avoids a division by zero.
JOV_VektObjectPreview JOV_VektObjectPreview::Fit(const Box& box, const Box& rect) {
  const auto getScale = [](double room, double side) {
    return std::max(room, 1.0) / (side > 0 ? side : kDocumentUnitsPerInch);
  };
  const double scale =
      std::min(getScale(rect.Width(), box.Width()), getScale(rect.Height(), box.Height()));
  return {scale, rect.Center() - box.Center() * scale};
}

void JOV_VektObjectPreview::ApplyTo(JOV_GfxContext2d& context) const {
  // Moving comes before zooming because the origin is in view pixels: a point lands at its
  // document position times scale, plus origin.
  context.Translate(origin.x, origin.y);
  context.Zoom(scale, scale);
  context.SetZoomFactor(scale);
  context.SetLineWidth(1 / scale);
}

void DrawTiles(JOV_GfxContext2d& context, const JOV_VektTilingData& tiling, long highlighted) {
  const auto& tiles = tiling.GetTiles();
  context.Save();
  for (const auto& tile : tiles)
    if (!tile.bActive) context.FillRect(ToBox(tile.rect), 0u, 0.85);
  // One view pixel in document units; it relies on the zoom factor that ApplyTo has set.
  const double pixel = 1 / context.GetZoomFactor();
  // White beside the red, for designs that are red themselves.
  context.SetLineWidth(3 * pixel);
  // All the white frames come before the first red one, or a neighbour's white would cover red
  // edges.
  for (const auto& tile : tiles) context.FrameRect(ToBox(tile.rect), 0xFFFFFFu);
  context.SetLineWidth(pixel);
  for (const auto& tile : tiles) context.FrameRect(ToBox(tile.rect), 0x0000FFu);
  // A negative number turns into a huge one here, so -1 highlights nothing.
  if (size_t(highlighted) < tiles.size())
    context.FrameRect(ToBox(tiles[size_t(highlighted)].rect), 0x00FF00u);

  const double dashes[] = {2 * pixel, 2 * pixel};
  context.SetDash(dashes, 2);
  context.SetColor(0xFF0000);
  const Box all = ToBox(tiling.GetTilesBounds());
  for (const auto& tile : tiles) {
    // A dashed line appears only where the cut reaches beyond the tile, and not past the outer
    // bounds. With tiles at 0 to 100 and 100 to 200, a cut of 90 to 210 for the second is trimmed
    // to 90 to 200 and gets a line at 90 alone.
    const Box own = ToBox(tile.rect), cut = Intersect(ToBox(tiling.GetTileCutRect(tile)), all);
    if (cut.IsEmpty()) continue;
    if (cut.top < own.top) AddLine(context, cut.left, cut.top, cut.right, cut.top);
    if (cut.bottom > own.bottom) AddLine(context, cut.left, cut.bottom, cut.right, cut.bottom);
    if (cut.left < own.left) AddLine(context, cut.left, cut.top, cut.left, cut.bottom);
    if (cut.right > own.right) AddLine(context, cut.right, cut.top, cut.right, cut.bottom);
  }
  context.Stroke();
  context.Restore();
}

// What is shown

Preview::Look Preview::Look::Artwork(std::span<const JOV_VektObject* const> objects) {
  const uint32_t ground = GetGround(objects);
  unsigned flags = GetArtworkFlags(ground);
  // In its own colour a line is as wide as on the canvas.
  if (!(flags & kDrawStrokeColor)) flags ^= kDrawHairline | kDrawThinLines;
  return {.drawFlags = flags,
          .stroke = kLineOnGrey,
          .background = ground,
          .gridColor = AdjustPackedBrightness(ground, -13)};
}

Preview::Look Preview::Look::Outlines(bool bNodes) {
  return {.drawFlags = kDrawStroke | kDrawStrokeColor | kDrawLayerColor |
                       (bNodes ? kDrawNodes | kDrawSmallNodes : 0u),
          .stroke = JOV_Color::kRed};
}

Preview::Look Preview::Look::Picture() { return {.background = 0xEEEEEE, .gridColor = 0xAAAAAA}; }

Preview::Look Preview::Look::Material(bool bDark) {
  return {.drawFlags = kDrawFill | kDrawFillColor | kDrawStrokeColor,
          .fill = bDark ? JOV_Color(255, 255, 255) : JOV_Color(136, 0, 0),
          .stroke = JOV_Color(221, 0, 0),
          .background = bDark ? 0x880000u : 0xFFFFFFu,
          .grid = kNoGrid,
          .realSize = true};
}

Preview::JOV_VektControlObjectPreview(JOV_Dialog* dialog, long id)
    : JOV_ControlScrollViewContent(dialog, id) {}

Preview::~JOV_VektControlObjectPreview() = default;

void Preview::SetLook(const Look& look) {
  m_Look = look;
  OnContentChanged();
}

void Preview::SetObjects(const std::vector<JOV_VektObject*>& objects) {
  std::vector<std::unique_ptr<JOV_VektObject>> copies;
  for (const JOV_VektObject* object : objects)
    if (object) copies.push_back(object->Clone(true));
  SetObjects(std::move(copies));
}

void Preview::SetObjects(std::vector<std::unique_ptr<JOV_VektObject>> objects) {
  m_vObjects = std::move(objects);
  // The loops here and in DrawContent dereference every entry.
  std::erase(m_vObjects, nullptr);
  m_rcObjects = {};
  for (const auto& object : m_vObjects) m_rcObjects = Unite(m_rcObjects, GetVisibleBounds(*object));
  // The highlight goes with the old objects, so HighlightPath has to be called after this.
  m_Highlight.reset();
  OnContentChanged();
}

void Preview::ShowPicture(JOV_Image picture) {
  // Must be read before the image is moved away.
  m_rcPicture = picture.GetRect();
  m_pPicture = JOV_VektPicture::FromImage(std::move(picture));
  OnContentChanged();
}

void Preview::SetTilingData(const JOV_VektTilingData* tiling, long highlighted) {
  m_Tiling = tiling ? std::optional(*tiling) : std::nullopt;
  m_nHighlightedTile = highlighted;
  // Tiles change the area, so a set view has to be brought back within it.
  m_View ? SetView(*m_View) : Redraw();
}

void Preview::SetArea(const Box& area) {
  m_rcArea = area;
  OnContentChanged();
}

void Preview::HighlightPath(const JOV_VektPath* path, uint32_t color) {
  m_Highlight = path ? std::optional(*path) : std::nullopt;
  m_nHighlightColor = color;
  Redraw();
}

void Preview::Clear() {
  // Goes first, so that the setters below do not adjust the old view to an empty area.
  m_View.reset();
  m_Tiling.reset();
  ShowPicture({});
  // The type is spelled out because bare braces would fit both overloads.
  SetObjects(std::vector<JOV_VektObject*>());
}

void Preview::OnContentChanged() {
  // Render compares only view and bitmap size, so new content has to invalidate the bitmap here.
  m_DrawnView.reset();
  if (m_View) return SetView(*m_View);
  if (GetScrollView()) GetScrollView()->UpdateContentSize();
  Redraw();
}

// The view

Box Preview::GetViewRect() const {
  JOV_Rect<long> rect;
  GetClientRect(rect);
  return rect;
}

Box Preview::GetArea() const {
  // An area that was set wins over the tiles, and tiles win over objects and picture.
  if (m_rcArea != Box()) return m_rcArea;
  const bool tiled = m_Tiling && !m_Tiling->GetTiles().empty();
  const Box shown = tiled ? ToBox(m_Tiling->GetTilesBounds()) : Unite(m_rcObjects, m_rcPicture);
  return m_bZoomable && !m_pPicture ? Grown(shown, kDocumentUnitsPerInch / 4) : shown;
}

JOV_VektObjectPreview Preview::GetFittedView() const {
  const Box rect = GetViewRect(), area = GetArea();
  double margin = m_pPicture ? 1 : 0;  // for the control's frame
  // A control of 400 by 200 gets a margin of 20, a flat one of 400 by 60 gets 15.
  if (!m_bZoomable && !m_pPicture)
    margin = std::floor(std::min(rect.Width() / 20, rect.Height() / 4));
  const auto fitted = JOV_VektObjectPreview::Fit(area, Grown(rect, -margin));
  // Pictures are shrunk to fit but not enlarged. At scale 1 the origin is rounded down to whole
  // pixels.
  if (!m_Look.realSize && !(m_pPicture && fitted.scale > 1)) return fitted;
  const Point origin = rect.Center() - area.Center();
  return {1, {std::floor(origin.x), std::floor(origin.y)}};
}

JOV_VektObjectPreview Preview::GetView() const { return m_View ? *m_View : GetFittedView(); }

void Preview::SetView(JOV_VektObjectPreview view) {
  const Box rect = GetViewRect(), area = GetArea();
  // How far the area's corner lies before the view's; an area that fits is centred.
  const auto keepInSight = [](double scrolled, double length, double room) {
    // The result is a scroll distance. A length of 300 in a room of 400 gives -50, which puts the
    // corner at 50; a length of 1000 is held between 0 and 600.
    return length <= room ? (length - room) / 2 : std::clamp(scrolled, 0.0, length - room);
  };
  const Point corner = view.DocumentToView({area.left, area.top});
  const Point scrolled(keepInSight(-corner.x, area.Width() * view.scale, rect.Width()),
                       keepInSight(-corner.y, area.Height() * view.scale, rect.Height()));
  // Moves the area's corner to minus the scroll distance.
  view.origin = view.origin - corner - scrolled;
  m_View = view;
  // The flag keeps OnScrollPosChanged from calling back into SetView while ScrollTo runs.
  if (GetScrollView() && !std::exchange(m_bScrolling, true)) {
    GetScrollView()->ScrollTo(std::lround(scrolled.x), std::lround(scrolled.y));
    m_bScrolling = false;
  }
  Redraw();
}

void Preview::EnableZoom(bool bEnable) {
  m_bZoomable = bEnable;
  Zoom(kFit);
}

void Preview::Zoom(ZoomMode mode, double step) {
  const Box rect = GetViewRect();
  switch (mode) {
    case kFit:
      // Without a stored view the fit follows later changes of size; the other modes store one.
      m_View.reset();
      return OnContentChanged();
    case kFitWidth:
      return ZoomTo(rect.Width() / std::max(GetArea().Width(), 1.0), rect.Center());
    case kZoomIn:
      return ZoomTo(GetView().scale + step, rect.Center());
    case kZoomOut:
      return ZoomTo(GetView().scale - step, rect.Center());
    case kRealSize:
      return ZoomTo(1, rect.Center());
  }
}

void Preview::ZoomToBox(const Box& box) {
  const Box rect = GetViewRect();
  // A box of 2 by 2 in a view of 400 by 400 would ask for 200 and gets 64.
  const double scale = std::min(JOV_VektObjectPreview::Fit(box, rect).scale, kLargestScale);
  SetView({scale, rect.Center() - box.Center() * scale});
}

void Preview::ZoomTo(double scale, Point fixed) {
  const double fitted = GetFittedView().scale;
  // The limits widen to include the fitted scale, so a huge area that fits only at 0.05 can still
  // be zoomed back to that.
  scale = std::clamp(scale, std::min(kSmallestScale, fitted), std::max(kLargestScale, fitted));
  // The document point under the fixed one stays there, unless SetView has to shift the area. From
  // scale 1 and origin 0, doubling around 100 gives the origin -100, and 100 * 2 - 100 is 100
  // again.
  SetView({scale, fixed - GetView().ViewToDocument(fixed) * scale});
}

void Preview::GetContentSize(long& width, long& height) const {
  // A fitted view has nothing to scroll, so its size is reported as zero.
  const double scale = m_View ? m_View->scale : 0;
  width = long(std::min(GetArea().Width() * scale, kFarthest));
  height = long(std::min(GetArea().Height() * scale, kFarthest));
}

void Preview::OnSize(long, long) {
  if (m_View) SetView(*m_View);
  m_EventSize.Fire(this);
}

void Preview::OnScrollPosChanged() {
  if (!m_View || m_bScrolling) return;
  long x = 0, y = 0;
  GetScrollPos(x, y);
  const Box area = GetArea();
  // The reverse of SetView: with the area's left at 50, scale 2 and a scroll position of 30, the
  // origin is -130 and the corner lands at -30.
  SetView(
      {m_View->scale, Point(-double(x), -double(y)) - Point(area.left, area.top) * m_View->scale});
}

void Preview::OnMouseDown(const JOV_MouseEvent& event) {
  if (m_bZoomable && event.nButton != JOV_MouseEvent::kRight)
    m_Grip = Point(double(event.x), double(event.y));
}

void Preview::OnMouseMove(const JOV_MouseEvent& event) {
  if (!m_Grip || !m_View) return;
  const Point pointer(double(event.x), double(event.y));
  SetView({m_View->scale, m_View->origin + pointer - *m_Grip});
  // Each move counts from the last one, so after pushing against an edge the view follows as soon
  // as the pointer turns back.
  m_Grip = pointer;
}

void Preview::OnMouseUp(const JOV_MouseEvent&) { m_Grip.reset(); }

bool Preview::OnWheel(const JOV_WheelEvent& event) {
  // In a scroll view the plain wheel is left unhandled here; only with Control does it zoom.
  const bool scrolls = GetScrollView() && !(event.nModifiers & kModifierControl);
  if (!m_bZoomable || scrolls) return false;
  // A power makes steps cancel out: 1 up and 1 down multiply by 1.2 and divide by it.
  ZoomTo(GetView().scale * std::pow(1.2, event.dy), {double(event.x), double(event.y)});
  return true;
}

// Drawing

void Preview::Render(JOV_GfxContext2d& context) {
  const JOV_VektObjectPreview view = GetView();
  const bool isCurrent =
      m_DrawnView && m_DrawnView->scale == view.scale && m_DrawnView->origin == view.origin &&
      m_Content.GetRect() == context.GetRect() && m_Content.GetScale() == context.GetScale();
  if (!isCurrent) {
    m_Content.Create(context.GetWidth(), context.GetHeight(), JOV_GfxContext2d::kRgb24,
                     context.GetScale());
    DrawContent(m_Content, view);
    m_DrawnView = view;
  }
  m_Content.BlitTo(context, 0, 0);

  context.Save();
  view.ApplyTo(context);
  if (m_Tiling) DrawTiles(context, *m_Tiling, m_nHighlightedTile);
  if (m_Highlight) {
    m_Highlight->AddTo(context);
    context.SetColor(m_nHighlightColor);
    // Divided by the scale, the line stays two view pixels wide at any zoom.
    context.SetLineWidth(2 / view.scale);
    context.Stroke();
  }
  context.Restore();
  context.SetLineWidth(1);
  DrawOverlay(context);
  if (!GetScrollView()) context.FrameRect(Grown(context.GetRect(), -0.5), 0xB8B8B8u);
}

void Preview::DrawContent(JOV_GfxContext2d& context, const JOV_VektObjectPreview& view) const {
  context.Erase(m_Look.background);
  DrawGrid(context, view);
  context.Save();
  view.ApplyTo(context);
  if (m_pPicture) m_pPicture->Paint(context, {}, 1);
  const DrawingPatience patience(DrawingPatience::kForView);
  for (const auto& object : m_vObjects)
    object->Draw(context, m_Look.drawFlags, &m_Look.fill, &m_Look.stroke);
  context.Restore();
}

void Preview::DrawGrid(JOV_GfxContext2d& context, const JOV_VektObjectPreview& view) const {
  constexpr double kFineStep = 16, kDensest = 4;
  const bool inches = m_Look.grid == kInchGrid;
  // The inch grid grows with the view, the other keeps 16 pixels. Lines closer than 4 pixels are
  // left out.
  const double step = inches ? kDocumentUnitsPerInch * view.scale : kFineStep;
  if (m_Look.grid == kNoGrid || step < kDensest) return;
  // The inch grid is tied to the area's corner and so moves along with it.
  const Point start = inches ? view.DocumentToView({GetArea().left, GetArea().top}) : Point();
  const Box rect = context.GetRect();
  // The remainder is less than a step from zero on either side, so no line in view is missed: a
  // start of -130 with a step of 72 begins at -58, then 14. The added half centres a line of one
  // pixel on its column.
  for (double x = std::fmod(start.x, step); x < rect.right; x += step)
    AddLine(context, std::floor(x) + 0.5, 0, std::floor(x) + 0.5, rect.bottom);
  for (double y = std::fmod(start.y, step); y < rect.bottom; y += step)
    AddLine(context, 0, std::floor(y) + 0.5, rect.right, std::floor(y) + 0.5);
  context.SetColor(m_Look.gridColor);
  context.SetLineWidth(1);
  context.Stroke();
}

#include "cutting/ui/scan/scan_preview.h"

#include <algorithm>
#include <cmath>

namespace {

using Preview = JOV_VektControlScanCutPreview;

/// Half of a handle, in the control's pixels.
constexpr double kReach = 7;

bool IsWithin(JOV_Point<double> way, double reach) {
  return std::abs(way.x) <= reach && std::abs(way.y) <= reach;
}

}  // namespace

void Preview::SetPreviewImage(const JOV_Image& photo, bool bMarks) {
  m_pPhoto = photo.IsEmpty() ? nullptr : &photo;
  m_bMarks = bMarks;
  m_Drag.reset();
  ShowPicture(photo);
  EnableZoom(true);
  const double width = double(photo.GetWidth()), height = double(photo.GetHeight());
  const double inset = std::floor(std::min(width, height) / 4);
  SetPoints({Point(inset, inset), Point(width - inset, inset), Point(width - inset, height - inset),
             Point(inset, height - inset)});
}

void Preview::SetPoints(const PhotoCorners& points) {
  m_Points = points;
  Redraw();
  m_EventPoint.Fire(this);
}

void Preview::OnMouseDown(const JOV_MouseEvent& event) {
  const Point pointer(double(event.x), double(event.y));
  for (size_t i = 0; m_pPhoto && i < m_Points.size(); ++i) {
    if (!IsWithin(pointer - GetView().DocumentToView(m_Points[i]), kReach)) continue;
    m_nPicked = i;
    m_Drag = {GetView().ViewToDocument(pointer) - m_Points[i], pointer, m_Points[i]};
    return SetPoints(m_Points);
  }
  JOV_VektControlObjectPreview::OnMouseDown(event);
}

void Preview::OnMouseMove(const JOV_MouseEvent& event) {
  if (!m_Drag) return JOV_VektControlObjectPreview::OnMouseMove(event);
  const Point pointer(double(event.x), double(event.y));
  if (!m_Drag->started && IsWithin(pointer - m_Drag->pointer, 1)) return;
  m_Drag->started = true;
  // With Shift the point goes by the photo's pixels, however small they are shown.
  if (!(event.nModifiers & kModifierShift)) {
    m_Drag->point = GetView().ViewToDocument(pointer) - m_Drag->offset;
    m_Drag->pointer = pointer;
  }
  const Point point = m_Drag->point + pointer - m_Drag->pointer;
  m_Points[m_nPicked] = {std::clamp(point.x, 0.0, double(m_pPhoto->GetWidth())),
                         std::clamp(point.y, 0.0, double(m_pPhoto->GetHeight()))};
  SetPoints(m_Points);
}

void Preview::OnMouseUp(const JOV_MouseEvent& event) {
  m_Drag.reset();
  JOV_VektControlObjectPreview::OnMouseUp(event);
}

void Preview::DrawPoints(JOV_GfxContext2d& context, const JOV_VektObjectPreview& view,
                         double reach) const {
  PhotoCorners at;
  for (size_t i = 0; i < at.size(); ++i) at[i] = view.DocumentToView(m_Points[i]);
  // A dark seam keeps the lines in sight on a photo of any colour.
  const auto stroke = [&](uint32_t color) {
    context.SetColorAlpha(0, 0.45);
    context.SetLineWidth(3);
    context.Stroke(true);
    context.SetColor(color);
    context.SetLineWidth(1);
    context.Stroke();
  };
  if (!m_bMarks) {
    context.MoveTo(at[3].x, at[3].y);
    for (const Point& corner : at) context.LineTo(corner.x, corner.y);
    stroke(0x00FF00);
    for (const Point& corner : at)
      context.AddRect(corner.x - reach, corner.y - reach, 2 * reach, 2 * reach);
    return stroke(0x0000FF);
  }
  for (size_t i = 0; i < at.size(); ++i) {
    context.MoveTo(at[i].x - reach, at[i].y);
    context.LineTo(at[i].x + reach, at[i].y);
    context.MoveTo(at[i].x, at[i].y - reach);
    context.LineTo(at[i].x, at[i].y + reach);
    stroke(kMarkColors[i]);
  }
}

void Preview::DrawOverlay(JOV_GfxContext2d& context) {
  if (m_pPhoto) DrawPoints(context, GetView(), kReach);
}

void Preview::DrawZoomPreview(JOV_GfxContext2d& context) const {
  const JOV_Rect<double> rect = context.GetRect();
  context.Erase(0xFFFFFF);
  if (m_pPhoto) {
    const Point corner = m_Points[m_nPicked] - rect.Center();
    const long x = std::lround(corner.x), y = std::lround(corner.y);
    const JOV_Rect<long> part = Intersect(
        JOV_Rect<long>(x, y, x + context.GetWidth(), y + context.GetHeight()), m_pPhoto->GetRect());
    context.DrawImageRect(*m_pPhoto, part, part.left - x, part.top - y);
    DrawPoints(context, {1, Point(double(-x), double(-y))}, 2 * kReach);
  }
  context.SetLineWidth(2);
  context.FrameRect(rect, 0xB8B8B8u);
}

JOV_VektControlScanCutZoomPreview::JOV_VektControlScanCutZoomPreview(JOV_Dialog* dialog, long id,
                                                                     Preview& preview)
    : JOV_DrawnControl(dialog, id), m_Preview(preview) {
  preview.m_EventPoint.Attach(this, &JOV_VektControlScanCutZoomPreview::OnPoint);
}

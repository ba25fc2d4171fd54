/*
 * Bends objects to a frame whose corners the user drags. ShowObjects keeps an unbent copy and its
 * box; SetCorners maps that box to a new frame, bends a fresh copy and gives it to the base class
 * to show. From press to release m_nDragged holds the corner being dragged, and while it is empty
 * presses and moves go to the base class.
 */
#include "workspace/preview/perspective_preview.h"

#include <algorithm>
#include <cmath>

#include "document/objects/group.h"
#include "geometry/plane.h"

namespace {

using Point = JOV_Point<double>;
using Preview = JOV_VektControlObjectPerspectivePreview;

constexpr double kHandle = 4;  // pixels from the middle to the edge

std::optional<Matrix3x3> MapBoxToCorners(const JOV_Rect<double>& box, const Preview::Corners& c) {
  const Point across = c[1] - c[0], down = c[3] - c[0], diagonal = c[2] - c[0];
  const auto cross = [](Point p, Point q) { return p.x * q.y - p.y * q.x; };
  // The far corner lies a times across and b times down.
  const double a = cross(diagonal, down) / cross(across, down);
  const double b = cross(across, diagonal) / cross(across, down);
  const double m = a + b - 1;
  constexpr double kFlattest = 0.02;
  // m is above 0 only where the far corner lies beyond the line through its two neighbours. The
  // negated test also refuses the NaN that 0 / 0 gives when corners coincide.
  if (box.IsEmpty() || !(a > kFlattest && b > kFlattest && m > kFlattest)) return {};
  // Points are rows, so the factors act from left to right: box to unit square, perspective, then
  // the frame's axes. With a = b = 0.75, m is 0.5 and the far corner (1, 1, 1) becomes (1.5, 1.5,
  // 2), which is (0.75, 0.75) after the division; (1, 0) and (0, 1) stay in place.
  const Matrix3x3 mapping = Matrix3x3::Translation(-box.left, -box.top) *
                            Matrix3x3::Scale(1 / box.Width(), 1 / box.Height()) *
                            Matrix3x3{a / m, 0, a / m - 1, 0, b / m, b / m - 1, 0, 0, 1} *
                            Matrix3x3::Affine(across.x, across.y, down.x, down.y, c[0].x, c[0].y);
  return mapping.IsInvertible() ? std::optional(mapping) : std::nullopt;
}

}  // namespace

void Preview::ShowObjects(const std::vector<JOV_VektObject*>& objects) {
  m_pUnbent = std::make_shared<JOV_VektObjectGroup>();
  for (const JOV_VektObject* object : objects) m_pUnbent->AddChild(object->Clone());
  SetObjects(objects);
  // Read while the objects are still unbent: SetCorners shows bent ones, whose bounds differ, but
  // its mapping must start from this box.
  m_rcSource = GetObjectsBounds();
  const auto [left, top, right, bottom] = m_rcSource;
  m_Corners = {Point(left, top), {right, top}, {right, bottom}, {left, bottom}};
  m_Mapping = {};
  // With room to pull outwards.
  SetArea(Grown(m_rcSource, std::max(m_rcSource.Width(), m_rcSource.Height()) / 5));
}

bool Preview::SetCorners(const Corners& corners) {
  const std::optional<Matrix3x3> mapping = MapBoxToCorners(m_rcSource, corners);
  if (!mapping) return false;
  std::vector<std::unique_ptr<JOV_VektObject>> bent;
  // Starting from the unbent copy keeps rounding from adding up over a drag. The members change
  // only after the bending has succeeded.
  bent.push_back(m_pUnbent->Clone());
  if (!bent[0]->TransformPathsInPlace(*mapping)) return false;
  m_Corners = corners;
  m_Mapping = *mapping;
  SetObjects(std::move(bent));
  return true;
}

void Preview::ApplyPerspective(const std::vector<JOV_VektObject*>& objects) const {
  if (m_Mapping.IsIdentity()) return;
  for (JOV_VektObject* object : objects) object->TransformPathsInPlace(m_Mapping);
}

void Preview::OnMouseDown(const JOV_MouseEvent& event) {
  // A handle can be grasped within 2.5 * 4 = 10 pixels of its middle; where several are in reach,
  // the last corner wins.
  for (size_t i = 0; i < m_Corners.size() && event.nButton == JOV_MouseEvent::kLeft; ++i) {
    const Point handle = GetView().DocumentToView(m_Corners[i]);
    if (std::hypot(handle.x - double(event.x), handle.y - double(event.y)) <= 2.5 * kHandle)
      m_nDragged = i;
  }
  if (!m_nDragged) JOV_VektControlObjectPreview::OnMouseDown(event);
}

void Preview::OnMouseMove(const JOV_MouseEvent& event) {
  if (!m_nDragged) return JOV_VektControlObjectPreview::OnMouseMove(event);
  Corners corners = m_Corners;
  corners[*m_nDragged] = GetView().ViewToDocument(
      {double(std::clamp(event.x, 0L, GetWidth())), double(std::clamp(event.y, 0L, GetHeight()))});
  // A refused frame leaves m_Corners alone, so the frame stands still until the pointer reaches an
  // acceptable place.
  SetCorners(corners);
}

void Preview::OnMouseUp(const JOV_MouseEvent& event) {
  JOV_VektControlObjectPreview::OnMouseUp(event);
  if (std::exchange(m_nDragged, std::nullopt)) ReportCommand();
}

void Preview::DrawOverlay(JOV_GfxContext2d& context) {
  if (m_rcSource.IsEmpty()) return;
  constexpr uint32_t kGrey = 0x888888;
  Corners pixels;
  std::ranges::transform(m_Corners, pixels.begin(),
                         [view = GetView()](Point corner) { return view.DocumentToView(corner); });
  context.Save();
  for (const Point pixel : pixels) context.LineTo(pixel.x, pixel.y);
  context.ClosePath();
  context.SetColor(kGrey);
  context.SetLineStyle(1);
  context.Stroke();
  for (const Point pixel : pixels)
    context.FillRect(JOV_Rect(-kHandle, -kHandle, kHandle, kHandle)
                         .Moved(std::round(pixel.x), std::round(pixel.y)),
                     kGrey);
  context.Restore();
}

/*
 * Keeps the latest camera frame as a picture and paints it with a cross on top. StartCamera
 * attaches OnCameraFrame to the camera's image event; a frame replaces m_Picture, puts the cross
 * back in the middle and asks for a redraw. Render works from that stored state alone, so a click
 * needs to change nothing but m_Crosshair.
 */
#include "cutting/ui/wizards/camera_view.h"

#include "platform/system.h"

namespace {

using View = JOV_VektControlHpglPrint2CutCamera;

enum Texts : unsigned { kNoCamera = 118003 };

constexpr double kDisplayFactor = 1.5, kCrossArm = 12, kCrossWidth = 5;
constexpr uint32_t kCrossColor = 0x4343FF;

}  // namespace

bool View::StartCamera(const char* name) {
  m_bMissing = !m_Camera.Init(name);
  if (!m_bMissing) m_Camera.m_ImageEvent.Attach(this, &View::OnCameraFrame);
  Redraw();
  return m_Camera.Start();
}

void View::OnCameraFrame(const CameraFrame* frame) {
  m_bMissing = !frame;
  m_Picture.Destroy();
  if (frame) m_Picture.Create32(frame->nWidth, frame->nHeight, 24, frame->vPixels.data());
  m_Crosshair = {};
  Redraw();
}

void View::OnMouseDown(const JOV_MouseEvent& event) {
  // Counted from the middle of the view, because Render moves its origin there first: in a view
  // 400 wide, a click at x = 250 is stored as 50.
  m_Crosshair = {double(event.x - GetWidth() / 2), double(event.y - GetHeight() / 2)};
  Redraw();
}

void View::Render(JOV_GfxContext2d& context) {
  using platform::SystemColor;
  context.Erase(platform::GetSystemColor(SystemColor::kTextBackground));
  if (m_bMissing) {
    context.SetColor(platform::GetSystemColor(SystemColor::kText));
    context.DrawTextInRect(JOV_String(kNoCamera).Std(),
                           {12, 0, double(context.GetWidth() - 12), double(context.GetHeight())},
                           1);
  }
  if (m_Picture.IsEmpty()) return;
  context.Translate(double(context.GetWidth() / 2), double(context.GetHeight() / 2));
  // Half the enlarged size, so that the picture lies evenly around the origin: 640 pixels give 640
  // * 1.5 / 2 = 480, painted from -480 to 480.
  const double x = double(m_Picture.GetWidth()) * kDisplayFactor / 2;
  const double y = double(m_Picture.GetHeight()) * kDisplayFactor / 2;
  context.PaintImage(m_Picture, {-x, -y, x, y});
  context.Translate(m_Crosshair.x, m_Crosshair.y);
  context.MoveTo(-kCrossArm, 0);
  context.LineTo(kCrossArm, 0);
  context.MoveTo(0, -kCrossArm);
  context.LineTo(0, kCrossArm);
  context.SetColor(kCrossColor);
  context.SetLineWidth(kCrossWidth);
  context.Stroke();
}

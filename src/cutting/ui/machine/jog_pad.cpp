/*
 * Draws a ring of four arrows around a centre button and turns mouse and keys into events for what
 * is pressed and let go. Painting and hit test share their radii, as parts of half the pad's
 * shorter side, so they agree at any size. m_nPressed holds the one button that is down: arrows go
 * down through PressArrow, and Release lets go of whatever is held.
 */
#include "cutting/ui/machine/jog_pad.h"

#include <cmath>
#include <numbers>

#include "platform/system.h"

namespace {

using Pad = JOV_VektControlBladeMover;
using Device = JOV_VektDevice;
using platform::GetSystemColor;
using platform::SystemColor;

// Radii, as parts of the pad's.
constexpr double kCentreRadius = 0.3, kInnerRadius = 0.38, kOuterRadius = 0.97;
constexpr double kDegrees[] = {-90, 90, 0, 180};  // by Direction

/// The right arrow's quarter of the ring, a little short of its neighbours.
void AddSector(JOV_GfxContext2d& context) {
  constexpr int kSteps = 16;
  constexpr double kGap = 0.035;
  for (const double radius : {kOuterRadius, kInnerRadius}) {
    // The gap is a length, so it is divided by the radius to get an angle: about 0.036 at the
    // outer edge and 0.092 at the inner one, which keeps it equally wide. The inner arc's negative
    // half makes it run backwards, so the outline doesn't cross itself.
    const double half = (std::numbers::pi / 4 - kGap / radius) * (radius == kOuterRadius ? 1 : -1);
    for (int i = -kSteps; i <= kSteps; ++i)
      context.LineTo(radius * std::cos(half * i / kSteps), radius * std::sin(half * i / kSteps));
  }
  context.ClosePath();
}

// Works on the path that the caller has laid, and leaves the colour set for the symbol that is
// drawn next.
void PaintButton(JOV_GfxContext2d& context, bool bPressed) {
  context.SetColor(GetSystemColor(bPressed ? SystemColor::kSelectedTextBackground
                                           : SystemColor::kTextBackground));
  context.Fill(true);
  context.SetColorAlpha(GetSystemColor(SystemColor::kText), 0.35);
  context.Stroke();
  context.SetColor(GetSystemColor(bPressed ? SystemColor::kSelectedText : SystemColor::kText));
}

// The longer part decides, and a tie goes to the vertical: (0.5, 0.5) is down, as y grows
// downwards.
Device::Direction GetDirection(double dx, double dy) {
  if (std::abs(dx) > std::abs(dy)) return dx > 0 ? Device::kRight : Device::kLeft;
  return dy > 0 ? Device::kDown : Device::kUp;
}

}  // namespace

void Pad::SetCentreMode(Centre centre) {
  m_nCentre = centre;
  Redraw();
}

void Pad::Enable(bool enable) {
  // Comes first, so that a head which runs while an arrow is held gets its stop.
  if (!enable) Release();
  JOV_DrawnControl::Enable(enable);
}

void Pad::Render(JOV_GfxContext2d& context) {
  const double radius = double(std::min(context.GetWidth(), context.GetHeight())) / 2;
  context.Translate(double(context.GetWidth()) / 2, double(context.GetHeight()) / 2);
  context.Zoom(radius, radius);
  // After the zoom a length of 1 is the pad's radius, so the width is divided by it.
  context.SetLineWidth((HasFocus() ? 2 : 1) / radius);
  for (int arrow = 0; arrow < kCentreButton; ++arrow) {
    context.Save();
    context.Rotate(kDegrees[arrow]);
    AddSector(context);
    PaintButton(context, m_nPressed == arrow);
    context.MoveTo(0.8, 0);
    context.LineTo(0.58, 0.15);
    context.LineTo(0.58, -0.15);
    context.Fill();
    context.Restore();
  }
  if (m_nCentre == Centre::kNone) return;
  context.AddCircle(0, 0, kCentreRadius);
  PaintButton(context, m_nPressed == kCentreButton);
  // A tick, or the cross that is cut.
  const bool bOk = m_nCentre == Centre::kOk;
  // The tick runs through (-0.14, 0), (-0.04, 0.1) and (0.14, -0.1); the cross has two lines from
  // -0.14 to 0.14.
  context.MoveTo(-0.14, 0);
  context.LineTo(bOk ? -0.04 : 0.14, bOk ? 0.1 : 0);
  if (!bOk) context.MoveTo(0, 0.14);
  context.LineTo(bOk ? 0.14 : 0, bOk ? -0.1 : -0.14);
  context.SetLineWidth(0.045);
  context.Stroke();
}

// A pad of 200 x 100 has the radius 50 around (100, 50), so (130, 50) lies at 0.6 and hits the
// right arrow. Between 0.3 and 0.38, and beyond 0.97, nothing is hit.
int Pad::HitTest(long x, long y) const {
  const double radius = double(std::min(GetWidth(), GetHeight())) / 2;
  const double dx = (double(x) - double(GetWidth()) / 2) / radius;
  const double dy = (double(y) - double(GetHeight()) / 2) / radius;
  const double distance = std::hypot(dx, dy);
  if (distance <= kCentreRadius) return m_nCentre == Centre::kNone ? kNoButton : kCentreButton;
  if (distance < kInnerRadius || distance > kOuterRadius) return kNoButton;
  return GetDirection(dx, dy);
}

void Pad::PressArrow(Direction direction, unsigned modifiers, bool bDoubleClick) {
  // A held key comes in again and again, but a head that is already running needs no second start.
  if (m_bContinuous && m_nPressed == direction) return;
  // Going from one arrow to another fires the first one's release before the new press.
  if (m_nPressed != direction) Release();
  const bool bShift = modifiers & kModifierShift, bControl = modifiers & kModifierControl;
  // Control and Shift together give 0, Control alone 1, neither 2 and Shift alone 3. For a
  // continuous pad, Control or a double click gives 3.
  int step = bShift ? 3 : 2;
  if (bControl) step = bShift ? 0 : 1;
  if (m_bContinuous && (bControl || bDoubleClick)) step = 3;
  m_nPressed = direction;
  Redraw();
  m_EventPress.Fire({direction, step});
}

void Pad::Release() {
  // Cleared before the event fires, so a handler that disables the pad doesn't cause a second
  // release.
  const int pressed = std::exchange(m_nPressed, kNoButton);
  Redraw();
  if (pressed != kNoButton && pressed != kCentreButton) m_EventRelease.Fire(Direction(pressed));
}

void Pad::OnMouseDown(const JOV_MouseEvent& event) {
  const int button = HitTest(event.x, event.y);
  if (event.nButton != JOV_MouseEvent::kLeft || button == kNoButton) return;
  if (button != kCentreButton)
    return PressArrow(Direction(button), event.nModifiers, event.bDoubleClick);
  // The first click has confirmed this place; the second would confirm the next one unseen.
  if (event.bDoubleClick) return;
  Release();
  m_nPressed = button;
  // A continuous pad only notes the press here; OnMouseUp confirms it if the button is let go over
  // the centre.
  if (!m_bContinuous) m_EventCentre.Fire(m_nCentre);
}

void Pad::OnMouseUp(const JOV_MouseEvent& event) {
  // Has to be worked out before Release, which forgets the pressed button.
  const bool bConfirmed =
      m_bContinuous && m_nPressed == kCentreButton && HitTest(event.x, event.y) == kCentreButton;
  Release();
  if (bConfirmed) m_EventCentre.Fire(m_nCentre);
}

bool Pad::OnKeyDown(const JOV_KeyEvent& event) {
  if (const auto [dx, dy] = event.GetArrow(); dx || dy) {
    PressArrow(GetDirection(dx, dy), event.nModifiers, false);
    return true;
  }
  if (event.nKey != JOV_KeyEvent::kReturn || m_nCentre == Centre::kNone) return false;
  // An arrow that is still held is let go first, so its release comes before the confirmation.
  Release();
  m_EventCentre.Fire(m_nCentre);
  return true;
}

void Pad::OnKeyUp(const JOV_KeyEvent& event) {
  const auto [dx, dy] = event.GetArrow();
  // When up is pressed while left is held, up takes over; letting go of left then changes nothing.
  if ((dx || dy) && GetDirection(dx, dy) == m_nPressed) Release();
}

#pragma once

#include "cutting/driver/device.h"
#include "foundation/event.h"
#include "ui/drawn_control.h"

/// Four arrows around a centre button, for moving a machine's head by mouse or keys. In a form it
/// is a square JOVNS_DrawnView with StrongFocus. It only reports; HeadSession::Connect makes it
/// move.
///
/// Whatever was pressed is released, also when the window loses the focus or the pad goes out of
/// use.
class JOV_VektControlBladeMover : public JOV_DrawnControl {
 public:
  using JOV_DrawnControl::JOV_DrawnControl;
  using Direction = JOV_VektDevice::Direction;

  enum class Centre { kNone, kCut, kOk };
  void SetCentreMode(Centre centre);
  /// The head moves while an arrow is held: a held key is one press, and the centre acts on
  /// release.
  void SetContinuous(bool bContinuous) { m_bContinuous = bContinuous; }

  struct Press {
    Direction direction;  // as the user sees it
    int nStep;            // as JOV_VektDevice::Jog takes it
  };
  JOT_Event<Press> m_EventPress;
  JOT_Event<Direction> m_EventRelease;
  JOT_Event<Centre> m_EventCentre;

  void Enable(bool enable) override;
  void Render(JOV_GfxContext2d& context) override;
  void OnMouseDown(const JOV_MouseEvent& event) override;
  void OnMouseUp(const JOV_MouseEvent& event) override;
  bool OnKeyDown(const JOV_KeyEvent& event) override;
  void OnKeyUp(const JOV_KeyEvent& event) override;

 private:
  // The arrows are numbered as their directions.
  static constexpr int kNoButton = -1, kCentreButton = 4;

  int HitTest(long x, long y) const;
  void PressArrow(Direction direction, unsigned modifiers, bool bDoubleClick);
  void Release();

  Centre m_nCentre = Centre::kNone;
  bool m_bContinuous = false;
  int m_nPressed = kNoButton;
};

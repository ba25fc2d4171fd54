#pragma once

#include "imaging/image.h"
#include "platform/camera.h"
#include "ui/drawn_control.h"

/// What the camera on a machine's head sees, enlarged, with a cross where the head is.
class JOV_VektControlHpglPrint2CutCamera : public JOV_DrawnControl {
 public:
  using JOV_DrawnControl::JOV_DrawnControl;

  /// False when there is no such camera; the view then says so.
  bool StartCamera(const char* name);
  void CloseCamera() { m_Camera.Kill(); }

  void Render(JOV_GfxContext2d& context) override;
  /// Moves the cross until the next frame.
  void OnMouseDown(const JOV_MouseEvent& event) override;

 private:
  void OnCameraFrame(const CameraFrame* frame);

  JOV_Image m_Picture;
  JOV_Point<double> m_Crosshair;  // from the middle
  bool m_bMissing = false;
  JOV_WebCamera m_Camera;
};

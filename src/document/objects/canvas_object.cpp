/*
 * Lays a canvas template on the page by its settings; a turn first works out new settings and then
 * applies them in full.
 */
#include "document/objects/canvas_object.h"

#include <cmath>

void JOV_VektObjectCanvas::ApplySettings(const JOV_VektCanvasSettings& settings) {
  // Size and position are those of the unturned template.
  Rotate(-m_Settings.angle, -m_Settings.angle, GetCenter());
  // The turn back above needs the old angle, so the settings change only now.
  m_Settings = settings;
  SetKeepAspectRatio(settings.keepRatio);
  SetSize(settings.width, settings.height);
  SetPosition(settings.x, settings.y);
  Rotate(settings.angle, settings.angle, GetCenter());
  SetFillType(settings.useFillColor ? FillType::kColor : FillType::kNone);
  if (settings.useFillColor) SetFillColor(settings.fillColor);
}

void JOV_VektObjectCanvas::Turn(double angle, const Matrix3x3& turn) {
  JOV_VektCanvasSettings turned = m_Settings;
  const JOV_Point<double> half(turned.width / 2, turned.height / 2);
  const JOV_Point<double> corner = turn.Map(JOV_Point(turned.x, turned.y) + half) - half;
  turned.x = corner.x;
  turned.y = corner.y;
  // Adding 360 keeps a turn back positive: 10 with -30 gives 340.
  turned.angle = std::fmod(turned.angle + angle + 360, 360);
  ApplySettings(turned);
}

#include "document/objects/canvas_object.h"

void JOV_VektObjectCanvas::ApplySettings(const JOV_VektCanvasSettings& settings) {
  // Size and position are those of the unturned template.
  Rotate(-m_Settings.angle, -m_Settings.angle, GetCenter());
  m_Settings = settings;
  SetKeepAspectRatio(settings.keepRatio);
  SetSize(settings.width, settings.height);
  SetPosition(settings.x, settings.y);
  Rotate(settings.angle, settings.angle, GetCenter());
  SetFillType(settings.useFillColor ? FillType::kColor : FillType::kNone);
  if (settings.useFillColor) SetFillColor(settings.fillColor);
}

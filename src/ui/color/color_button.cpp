/*
 * Keeps a native button in step with a stored colour and lets a click change that colour through a
 * modal picker.
 */
#include "ui/color/color_button.h"

#include <QPointer>

#include "ui/color/color_picker.h"
#include "ui/native/color_button_view.h"
#include "ui/native/control_impl.h"

void JOV_ControlColorButton::OnCreate() {
  // A colour set before there was a view was only stored; this shows it.
  SetColor(m_Color);
  auto* view = NativeView<JOVNS_NSColorButton>(*this);
  if (!view) return;
  // The dialog doesn't hear of the click but of the colour that comes of it.
  QObject::disconnect(view, &QPushButton::clicked, view, nullptr);
  QObject::connect(view, &QPushButton::clicked, GetImpl(), [this] { ChooseColor(); });
}

void JOV_ControlColorButton::SetColor(const JOV_Color& color) {
  m_Color = color;
  const uint32_t packed = color.GetPacked();
  // Red is in the lowest byte: 0x0080FF gives red 255, green 128 and blue 0.
  if (auto* view = NativeView<JOVNS_NSColorButton>(*this))
    view->SetColor(QColor(packed & 0xFF, packed >> 8 & 0xFF, packed >> 16 & 0xFF));
}

void JOV_ControlColorButton::ChooseColor() {
  if (m_bLocked) return ReportCommand();
  // The modal dialog runs events, which may destroy the control. The QPointer then turns null, so
  // it must be tested before members are used again.
  const QPointer<JOVNS_Control_Impl> bound = GetImpl();
  JOV_ColorPickerDialog picker;
  picker.GetDialogData().color = m_Color;
  const long result = picker.DoModal("JOVNS_ColorPickerWindowController", GetParentDialog());
  if (result != 'ok  ' || !bound) return;
  SetColor(picker.GetDialogData().color);
  ReportCommand();
}

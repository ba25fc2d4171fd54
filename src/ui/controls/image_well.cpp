/*
 * Hands pictures and colours to the native view in Qt's own types; without such a view the calls
 * do nothing, and nothing is kept for later.
 */
#include "ui/controls/image_well.h"

#include "ui/native/control_impl.h"
#include "ui/native/icon_image.h"
#include "ui/native/image_view.h"

namespace {

QColor ToQColor(const JOV_Color& color) {
  return QColor::fromRgbF(float(color.fRed), float(color.fGreen), float(color.fBlue));
}

}  // namespace

void JOV_ControlImage::SetImage(const JOV_Image& image, bool enlarge) {
  if (auto* view = NativeView<JOVNS_ControlImage>(*this)) view->SetImage(ToQImage(image), enlarge);
}

void JOV_ControlImage::FillColor(const JOV_Color& color) {
  // An empty picture first, so that the old one doesn't stay in front of the colour.
  SetImage({});
  SetBackgroundColor(color);
}

void JOV_ControlImage::SetBackgroundColor(const JOV_Color& color) {
  if (auto* view = NativeView<JOVNS_ControlImage>(*this)) view->SetBackground(ToQColor(color));
}

/*
 * Turns on the edit field's own clear button once the base's OnCreate has run.
 */
#include "ui/controls/search_box.h"

#include <QLineEdit>

#include "ui/native/control_impl.h"

void JOV_ControlSearchBox::OnCreate() {
  JOV_ControlEditBox::OnCreate();
  if (auto* field = NativeView<QLineEdit>(*this)) field->setClearButtonEnabled(true);
}

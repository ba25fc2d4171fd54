#include "ui/controls/search_box.h"

#include <QLineEdit>

#include "ui/native/control_impl.h"

void JOV_ControlSearchBox::OnCreate() {
  JOV_ControlEditBox::OnCreate();
  auto* field = NativeView<QLineEdit>(*this);
  if (!field) return;
  field->setClearButtonEnabled(true);
  QObject::connect(field, &QLineEdit::textEdited, GetImpl(), [this] { m_EventTyped.Fire(this); });
}

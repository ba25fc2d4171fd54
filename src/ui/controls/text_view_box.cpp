#include "ui/controls/text_view_box.h"

#include <QPlainTextEdit>

#include "ui/native/control_impl.h"

void JOV_ControlTextViewBox::SetText(const JOV_String& text) {
  if (auto* view = NativeView<QPlainTextEdit>(*this)) view->setPlainText(ToQString(text));
}

JOV_String JOV_ControlTextViewBox::GetText() const {
  const auto* view = NativeView<QPlainTextEdit>(*this);
  return view ? ToText(view->toPlainText()) : JOV_String();
}

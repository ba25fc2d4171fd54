#include "ui/controls/text_view_box.h"

#include <QPlainTextEdit>

#include "ui/native/control_impl.h"

std::unique_ptr<JOVNS_Control_Impl> JOV_ControlTextViewBox::MakeView() {
  return std::make_unique<JOVNS_Control_Impl>(new QPlainTextEdit);
}

void JOV_ControlTextViewBox::SetText(const JOV_String& text) {
  if (auto* view = NativeView<QPlainTextEdit>(*this)) view->setPlainText(ToQString(text));
}

JOV_String JOV_ControlTextViewBox::GetText() const {
  const auto* view = NativeView<QPlainTextEdit>(*this);
  return view ? ToText(view->toPlainText()) : JOV_String();
}

/*
 * Fills and reads a plain text view and keeps drags from elsewhere out of it.
 */
#include "ui/controls/text_view_box.h"

#include <QDragEnterEvent>
#include <QPlainTextEdit>

#include "ui/native/control_impl.h"

namespace {

/// Words can be dragged about in a text. Those of another program would be deleted there.
class StrangersRefuser : public QObject {
 public:
  using QObject::QObject;

  bool eventFilter(QObject* page, QEvent* event) override {
    if (event->type() != QEvent::DragEnter) return false;
    event->ignore();
    // True ends the event here, still ignored. A drag that began in this text goes on to the view.
    // For another program's drag source() is null.
    return static_cast<QDragEnterEvent*>(event)->source() != page;
  }
};

}  // namespace

// Drag events arrive at the viewport, so the filter sits there; the view owns and deletes it.
void JOV_ControlTextViewBox::OnCreate() {
  if (auto* view = NativeView<QPlainTextEdit>(*this))
    view->viewport()->installEventFilter(new StrangersRefuser(view));
}

void JOV_ControlTextViewBox::SetText(const JOV_String& text) {
  if (auto* view = NativeView<QPlainTextEdit>(*this)) view->setPlainText(ToQString(text));
}

JOV_String JOV_ControlTextViewBox::GetText() const {
  const auto* view = NativeView<QPlainTextEdit>(*this);
  return view ? ToText(view->toPlainText()) : JOV_String();
}

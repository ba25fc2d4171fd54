#include "ui/refused_edit.h"

#include <QApplication>
#include <QLineEdit>
#include <QTabWidget>

#include "ui/dialog.h"
#include "ui/dialogs/message_box.h"
#include "ui/native/dialog_impl.h"

namespace {

enum Texts : unsigned { kPleaseCheck = 10001 };

bool s_bRefused = false;

}  // namespace

void RefuseEdit(const JOV_Dialog& dialog, long id) {
  s_bRefused = true;
  // Later: they are still on their way to where the user has gone.
  const auto giveBackKeys = [view = QPointer(dialog.GetImpl()->FindView(id))] {
    s_bRefused = false;
    if (!view || !view->window()->isModal()) return;  // elsewhere the canvas has them
    for (QWidget* page = view; page->parentWidget(); page = page->parentWidget())
      if (auto* tabs = qobject_cast<QTabWidget*>(page->parentWidget()->parentWidget()))
        tabs->setCurrentWidget(page);
    if (QWidget* list = QApplication::activePopupWidget()) list->close();
    view->setFocus();
    if (QLineEdit* field = FocusedField(view->window())) field->selectAll();
  };
  QMetaObject::invokeMethod(qApp, giveBackKeys, Qt::QueuedConnection);
}

void RefuseInput(JOV_Dialog& dialog, long id, unsigned textId, double min, double max,
                 const char* unit) {
  JOV_MessageBox(&dialog, kPleaseCheck, textId, min, max, unit);
  RefuseEdit(dialog, id);
}

bool IsEditRefused() { return s_bRefused; }

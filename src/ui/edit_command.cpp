#include "ui/edit_command.h"

#include <QApplication>
#include <QKeyEvent>
#include <QKeySequence>
#include <QWidget>

bool EditFocusedField(EditCommand command) {
  constexpr QKeySequence::StandardKey kKeys[] = {
      QKeySequence::Undo,  QKeySequence::Redo,   QKeySequence::Cut,      QKeySequence::Copy,
      QKeySequence::Paste, QKeySequence::Delete, QKeySequence::SelectAll};
  QWidget* focus = QApplication::focusWidget();
  if (!focus) return false;
  const QKeyCombination key = QKeySequence(kKeys[int(command)])[0];

  // A text field claims the keys that it knows before they can be shortcuts of the menu.
  QKeyEvent claim(QEvent::ShortcutOverride, key.key(), key.keyboardModifiers());
  claim.ignore();
  QApplication::sendEvent(focus, &claim);
  if (!claim.isAccepted()) return false;
  QKeyEvent press(QEvent::KeyPress, key.key(), key.keyboardModifiers());
  QApplication::sendEvent(focus, &press);
  return press.isAccepted();
}

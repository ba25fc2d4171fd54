#include "ui/native/drops.h"

#include <QDropEvent>

void TakeCopy(QDropEvent& event) {
  // Of an action that isn't offered Qt would make the one that is.
  event.setDropAction(event.possibleActions() & Qt::CopyAction ? Qt::CopyAction : Qt::IgnoreAction);
  event.accept();
}

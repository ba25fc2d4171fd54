/*
 * Accepts first, because that call sets the proposed action, which the later ones must override.
 */
#include "ui/native/drops.h"

#include <QDropEvent>
#include <QMimeData>

void TakeCopy(QDropEvent& event) {
  event.acceptProposedAction();
  if (event.possibleActions() & Qt::CopyAction)
    event.setDropAction(Qt::CopyAction);
  else if (event.mimeData()->hasImage())
    event.setDropAction(Qt::IgnoreAction);
}

#pragma once

class QDropEvent;

/// The answer to what is dragged over a view, or dropped there. It stays where it comes from: a
/// program deletes what it is told has been moved. Only files can be taken from one that offers
/// nothing else, as file managers do while Shift is held: they leave the moving to who takes them.
void TakeCopy(QDropEvent& event);

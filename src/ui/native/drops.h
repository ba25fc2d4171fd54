#pragma once

class QDropEvent;

/// The answer to what is dragged over a view, or dropped there. It stays where it comes from: a
/// program deletes what it is told has been moved.
void TakeCopy(QDropEvent& event);

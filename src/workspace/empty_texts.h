#pragma once

class Workspace;

/// Deletes the current page's texts that have no letters, or spaces and line breaks alone, as the
/// text tool or the page is left. The shape that such a one ran along is an ordinary one again.
void DeleteEmptyTexts(Workspace& workspace);

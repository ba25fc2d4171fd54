#pragma once

class JOV_VektObject;
class Workspace;

/// It has no letters, or spaces and line breaks alone.
bool IsEmptyText(const JOV_VektObject& object);

/// Deletes the current page's empty texts, as the text tool or the page is left. The shape that
/// such a one ran along is an ordinary one again.
void DeleteEmptyTexts(Workspace& workspace);

#pragma once

class JOV_Control;
class JOV_Image;
class JOV_Path;

/// The pointer has come far enough from where the button was pressed for a drag to begin.
bool IsDragDistance(long dx, long dy);

/// Lets the user, who holds the button, drag a file out of a control, and returns when it is
/// dropped. It is offered for copying only. The picture goes with the pointer.
void DragFile(const JOV_Control& from, const JOV_Path& file, const JOV_Image* picture);

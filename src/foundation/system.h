#pragma once

#include <string>

#include "foundation/rect.h"

class JOV_Color;
class JOV_Path;

/// What platform/system.h tells of the machine and its desktop, in the program's own types.

/// The primary screen in logical pixels, y down, whole or without panels and docks; all zeros
/// without a display.
JOV_Rect<long> SysGetScreenFrame();
JOV_Rect<long> SysGetScreenWorkArea();

/// False, leaving the colour, for an index outside 0 to 7: text, selected text, text background,
/// selected text background, label, selected menu text, control, control background.
bool SysGetSystemColor(int index, JOV_Color& color);

long SysGetPhysicalMemoryMB();

/// Asks the desktop's program for this kind of file to open it.
bool SysOpenFileWithDefaultApp(const JOV_Path& path);

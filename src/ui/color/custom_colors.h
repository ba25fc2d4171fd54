#pragma once

#include <array>

#include "foundation/color.h"

class JOV_Path;

/// The colours that the user keeps in the colour picker. All pickers share them.
std::array<JOV_Color, 16>& GetCustomColors();

/// Where the file names no colour, white takes its place. False when it can't be read: all are
/// white then.
bool LoadCustomColors(const JOV_Path& path);
/// False, leaving the old file, when it can't be written.
bool SaveCustomColors(const JOV_Path& path);

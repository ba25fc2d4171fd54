#pragma once

#include <functional>

#include "foundation/string.h"

class JOV_Dialog;

// Windows that only ask one thing. They answer false when they were cancelled.

/// The name under which the window's layout is saved; `exists` tells whether it is taken.
bool AskForLayoutName(JOV_Dialog* owner, JOV_String& name,
                      std::function<bool(const JOV_String&)> exists);

/// What the preview of a cut shows, in the program's settings.
bool EditPreviewOptions(JOV_Dialog* owner);

enum class OriginAnswer : long { kCalibrate = 'bCal', kContinue = 'bCon', kCancel = 'not!' };
/// Warns that the cutter doesn't know where its mat begins.
OriginAnswer WarnMatOriginNotSet(JOV_Dialog* owner);

#pragma once

#include <functional>

#include "foundation/string.h"

class JOV_Dialog;

/// Has a thread do something that waits for a disk and touches nothing that the program shows, and
/// returns when it is done. Meanwhile windows are only repainted: what the user does, timers and
/// queued work come afterwards, so that the caller finds all as it was. After a second a window
/// tells what is going on, which takes no keys.
void WaitForDisk(JOV_Dialog* owner, const JOV_String& status, const std::function<void()>& work);

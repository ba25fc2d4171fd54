#pragma once

#include "foundation/debug_log.h"

/// The log of a start that the user wants recorded. Null at all other times, and on other threads.
inline thread_local JOV_DebugLog* g_pSupportLog = nullptr;

#pragma once

#include "foundation/files/path.h"

/// The name in the folder or, where that is taken, "Rose 2.svg", "Rose 3.svg" and so on.
JOV_Path FindFreeName(const JOV_Path& folder, std::string_view name);

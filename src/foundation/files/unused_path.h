#pragma once

#include <string_view>

#include "foundation/files/path.h"

/// For a new file that is called after something the user has named. Whatever the name, the path
/// leads neither out of the folder nor to a file that is there.
JOV_Path MakeUnusedFilePath(const JOV_Path& folder, std::string_view name,
                            std::string_view extension);

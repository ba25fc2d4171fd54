#pragma once

#include "foundation/files/path.h"

/// The file or folder of that name in a folder, whether it exists or not.
JOV_Path InFolder(const JOV_Path& folder, std::string_view name);

/// The name in the folder or, where that is taken, "Rose 2.svg", "Rose 3.svg" and so on.
JOV_Path FindFreeName(const JOV_Path& folder, std::string_view name);

/// For a new file that is called after something the user has named. Whatever the name, the path
/// leads neither out of the folder nor to a file that is there.
JOV_Path MakeUnusedFilePath(const JOV_Path& folder, std::string_view name,
                            std::string_view extension);

#pragma once

#include <string>

namespace platform {

/// Shows the file, selected, in the desktop's file manager; where there is none that can, its
/// folder is opened. Returns at once.
void RevealInFinder(const std::string& path);

}  // namespace platform

#pragma once

#include <optional>

#include "foundation/cancel.h"
#include "foundation/files/path.h"

/// Goes by the name alone.
bool IsDesignArchive(const JOV_Path& file);

/// Which of the two design sites a ZIP archive comes from, 0 or 1, by the key word in its name or
/// in that of a folder at its top. Nothing for any other file.
std::optional<int> FindDesignSite(const JOV_Path& archive);

/// Unpacks it below the site's folder, replacing nothing, and answers the folder that holds its
/// files. Empty, and nothing is left behind, when that fails or is cancelled.
JOV_Path UnpackDesignArchive(const JOV_Path& archive, const JOV_Path& siteFolder,
                             const Cancel& cancel = {});

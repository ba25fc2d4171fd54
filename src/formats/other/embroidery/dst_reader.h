#pragma once

#include <optional>

#include "formats/other/embroidery/embroidery_pattern.h"
#include "foundation/files/path.h"

/// Reads a Tajima DST file, as far as it goes. Nothing when it can't be opened, or has more
/// stitches than any machine sews.
std::optional<JOV_FileEmbroideryPattern> ReadDst(const JOV_Path& file);

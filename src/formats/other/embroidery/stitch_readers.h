#pragma once

#include <string_view>

#include "formats/other/embroidery/embroidery_pattern.h"

// The readers of stitch files, each from the whole file into an empty design. They are false for a
// file that shows to have been cut off, of which the stitches before the cut are there, and for a
// foreign one, of which there are none. HUS, VIP and XXX files keep apart what belongs together:
// cut off, they give nothing either.

bool ReadDst(std::string_view bytes, JOV_FileEmbroideryPattern& pattern);
bool ReadExp(std::string_view bytes, JOV_FileEmbroideryPattern& pattern);
bool ReadXxx(std::string_view bytes, JOV_FileEmbroideryPattern& pattern);

bool ReadJef(std::string_view bytes, JOV_FileEmbroideryPattern& pattern);
bool ReadSew(std::string_view bytes, JOV_FileEmbroideryPattern& pattern);

bool ReadHus(std::string_view bytes, JOV_FileEmbroideryPattern& pattern);
bool ReadVip(std::string_view bytes, JOV_FileEmbroideryPattern& pattern);

/// PES files and bare PEC ones. They alone count y downwards.
bool IsPes(std::string_view bytes);
bool ReadPes(std::string_view bytes, JOV_FileEmbroideryPattern& pattern);

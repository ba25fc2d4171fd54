#pragma once

#include <string_view>

#include "document/pictures/picture.h"

class JOV_Path;

/// The picture of an "image" element: from the address itself, or from a file at or below the
/// drawing's folder, so that no drawing can carry off another picture of the user's. Null when
/// there is none to be had.
JOV_VektPicture::Ptr LoadSvgImage(std::string_view address, const JOV_Path& folder);

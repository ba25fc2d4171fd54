#pragma once

#include "foundation/files/path.h"
#include "imaging/image.h"

class JOV_Dialog;

/// Lets the user choose a photo. False, leaving both, when he chooses none or has been told that it
/// can't be read.
bool ChoosePhoto(JOV_Dialog* owner, JOV_Path& path, JOV_Image& photo);

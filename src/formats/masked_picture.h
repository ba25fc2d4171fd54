#pragma once

#include "document/pictures/picture.h"

class JOV_VektObject;

/// Programs on the web write a see-through picture as an opaque one in a mask that holds a second
/// one, its opacity as lightness. This makes one picture of such a pair, cropped to the rectangles
/// around it. A mask that hides nothing goes. Any other stays as it is, and so do those for which
/// time or memory are short.
///
/// False when a picture is left in a mask, which then goes by where that lies.
bool TakeInMasks(JOV_VektObject& artwork);

/// For a mask that goes by opacity alone: as opaque, in whatever size.
JOV_VektPicture::Ptr MakeWhite(const JOV_VektPicture& picture);

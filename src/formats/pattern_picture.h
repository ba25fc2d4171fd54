#pragma once

#include "document/pictures/picture.h"
#include "geometry/matrix.h"

class JOV_VektObject;

struct PatternPicture {
  JOV_VektPicture::Ptr picture;  // null for a shape without a pattern
  Matrix3x3 matrix;              // from its pixels to the page
};

/// The tiles of a shape's pattern fill as one picture over its box, for formats to clip.
PatternPicture RenderPatternPicture(const JOV_VektObject& shape);

#pragma once

#include "formats/paint/color_space.h"
#include "imaging/gradient.h"

namespace paint {

/// The gradient of an axial or radial shading, in the shading's own coordinates. Nothing for the
/// other kinds, which objects can't carry.
std::optional<JOV_VektGradient> ReadShading(const Value& shading, const SharedColorSpace& space);

}  // namespace paint

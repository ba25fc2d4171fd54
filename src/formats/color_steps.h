#pragma once

#include <optional>

#include "foundation/color.h"
#include "foundation/rect.h"
#include "imaging/gradient.h"

class JOV_VektObject;

/// Programs without gradients fill a clip with hundreds of strips, each nearly in the colour of the
/// one before. The colour amid them, if a group holds nothing but such strips. A clip that hides
/// nothing may be the edge of a page, on which stripes and charts of colours stay what they are.
std::optional<JOV_Color> FindColorOfSteps(const JOV_VektObject& group, const JOV_Rect<double>& clip,
                                          bool bHidesNothing);

/// What a gradient comes to on the whole.
JOV_VektGradient::GRADIENT_RECORD GetMean(
    const std::vector<JOV_VektGradient::GRADIENT_RECORD>& stops);

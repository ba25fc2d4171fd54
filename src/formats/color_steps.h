#pragma once

#include <optional>

#include "foundation/color.h"

class JOV_VektObject;

/// Programs without gradients fill a clip with hundreds of strips, each nearly in the colour of the
/// one before. The colour amid them, if a group holds nothing but such strips.
std::optional<JOV_Color> FindColorOfSteps(const JOV_VektObject& group);

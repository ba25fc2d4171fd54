#pragma once

#include "cutting/job/color_groups.h"

namespace JOV_VektCutByColor {

/// Weeding lines are cut with what they free, which may have another colour by now. Without a
/// frame, nothing tells what that is. Colours that had nothing else are gone afterwards.
void MoveWeedingFrames(std::vector<CUT_COLOR>& colors);

}  // namespace JOV_VektCutByColor

#pragma once

#include <span>

#include "foundation/rect.h"

class JOV_VektObject;

/// Finds out whether the repeats near some places (JOV_VektAppearance::typeAlone) still have an
/// edge that they repeat. Those that do are only printed, the others get their own line types.
void FindRepeatsAnew(JOV_VektObject& root, std::span<const JOV_Rect<double>> places);

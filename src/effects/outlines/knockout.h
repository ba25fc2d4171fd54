#pragma once

#include "document/operations/operation.h"

struct JOV_VektKnockoutSettings {
  double fGap = 0;  // inches; above 0 the holes grow, below it the inlay shrinks
  bool operator==(const JOV_VektKnockoutSettings&) const = default;
};

namespace JOV_VektObjectUtilsKnockout {

/// Cuts the front object out of the others, and keeps what lay over them as an inlay. Pictures take
/// no part and stay.
OperationResult Execute(Sources sources, const JOV_VektKnockoutSettings& settings,
                        const Cancel& cancel = {});

}  // namespace JOV_VektObjectUtilsKnockout

#pragma once

#include "document/operations/sources.h"

namespace JOV_VektObjectUtilsStrokePath {

/// Puts each shape that has a stroke into a layer with a filled shape of that stroke, and takes the
/// stroke away. Texts are left alone.
OperationResult OutlineAll(Sources sources, const Cancel& cancel = {});

}  // namespace JOV_VektObjectUtilsStrokePath

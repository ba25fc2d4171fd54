#pragma once

#include "document/operations/sources.h"

namespace JOV_VektObjectUtilsStrokePath {

/// Puts each shape that has a stroke into a layer with a filled shape of that stroke, and takes the
/// stroke away. A shape of which nothing would be seen then is replaced. Texts are left alone.
OperationResult OutlineAll(Sources sources, const Cancel& cancel = {});

}  // namespace JOV_VektObjectUtilsStrokePath

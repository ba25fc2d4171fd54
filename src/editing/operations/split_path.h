#pragma once

#include "document/operations/sources.h"

/// Cuts each shape that has selected nodes in two there, at most two on a path: "Split 2" is what
/// follows the first of them, up to the second, and "Split 1" all the rest. Refused as a whole when
/// one can't be split, or none has such nodes.
OperationResult SplitPathObject(Sources sources);

#pragma once

#include "document/operations/sources.h"

/// Cuts each source in two at its selected nodes, at most two on a path: "Split 2" is what follows
/// the first of them, up to the second, and "Split 1" all the rest. Refused as a whole when one
/// source can't be split.
OperationResult SplitPathObject(Sources sources);

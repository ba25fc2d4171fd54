#pragma once

#include <vector>

#include "document/objects/group.h"

// The topmost of the objects cuts out what is seen of the others. One plain group of several
// objects becomes the clipping group itself; otherwise a new group takes the place of the lowest
// object. Null, changing nothing, for anything less than two objects.
JOV_VektObject* MakeClipPath(const std::vector<JOV_VektObject*>& objects);
JOV_VektObject* MakeClipMask(const std::vector<JOV_VektObject*>& objects);

/// Turns clipping groups back into plain ones. False when there is none.
bool ReleaseClip(const std::vector<JOV_VektObject*>& objects);

#pragma once

#include "document/operations/operation.h"

/// Shapes that are marked to be welded when they are cut, as the one outline that this would give.
/// Whatever opens outlines asks for it first: open ones can't be welded any more, and each would
/// be cut where it lies in another. Only the welds that it opens are made; it may mark their nodes.
ObjectChange MakeMarkedWelds(JOV_VektObject& root,
                             const std::function<bool(JOV_VektObject& weld)>& isOpened);

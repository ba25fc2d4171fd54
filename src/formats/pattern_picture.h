#pragma once

#include "document/operations/operation.h"

/// The tiles of a shape's pattern fill as one picture over its box, clipped to an outline of it.
ObjectPointer MakePatternPicture(const JOV_VektObject& shape, const JOV_VektObject& outline);

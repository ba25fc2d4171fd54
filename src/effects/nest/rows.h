#pragma once

#include <vector>

#include "foundation/rect.h"

/// Places for so many boxes of one size, or for as many as find room, in rows that take the least
/// of its width from the left. Where that gains something, some of them lie the other way.
std::vector<JOV_Rect<double>> LayInRows(const JOV_Rect<double>& room, JOV_Point<double> box,
                                        bool bMayTurn, size_t count);

/// The largest of the rooms on the four sides of a box that is taken.
JOV_Rect<double> GetLargestBeside(const JOV_Rect<double>& room, const JOV_Rect<double>& taken);

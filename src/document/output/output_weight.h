#pragma once

#include <cstdint>

class JOV_VektObject;

/// What the outlines that come of a file may weigh: a few bytes can ask for millions of lines,
/// stones or dashes, and each has to be drawn, saved and cut.
int64_t GetWeightAllowed(uint64_t fileSize);

constexpr int64_t kWeightOfAnOutline = 3;

/// The nodes that are cut of a leaf, and some for each outline. It works out what the leaf derives
/// from its paths, which later happens where nobody could stop it: so a reader calls this within
/// its budget (foundation/limits.h).
int64_t WeighOutput(const JOV_VektObject& leaf);

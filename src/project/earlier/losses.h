#pragma once

#include <vector>

class JOV_VektData;

/// What the document has that a project of this version can't hold: the ids of the texts that name
/// it. None for the current version.
std::vector<unsigned> FindLosses(const JOV_VektData& data, int version);

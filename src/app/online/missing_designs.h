#pragma once

#include <cstdint>
#include <set>

class JOV_VektData;
class Workspace;

// What comes from the store keeps its design's id, in the library and in every project.

/// Of the designs, patterns, templates and fonts that the user has. Waits for a look at the disk.
std::set<uint32_t> GetPresentDesigns(Workspace& workspace);
void CollectUsedDesigns(const JOV_VektData& data, std::set<uint32_t>& ids);

/// For the current document, just opened. If it is a project from the store and made of designs
/// that the user lacks, offers the store's page of them.
void ShowProjectRequirements(Workspace& workspace);

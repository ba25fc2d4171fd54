#pragma once

#include <vector>

struct Profile;
struct ToolHolder;

/// The holders of a new model: their lists with its built-in presets, and their tools with the
/// usual ones applied. A second holder starts with a pen.
std::vector<ToolHolder> CreateToolHolders(const Profile& profile);

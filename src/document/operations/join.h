#pragma once

#include <functional>

#include "document/operations/sources.h"

/// Ends meet that are nearer than this in x and in y, in document units.
inline constexpr double kJoinTolerance = 0.8;

enum class EndsToJoin {
  kAll,    // as the user wants it who asks for it
  kClear,  // only what has no other end about as near, so that close slits stay apart
};

/// Chains the open paths of shapes where their ends meet, nearest ends first, and closes what comes
/// back to its start. A chain has the direction of its first path and stays with that path's shape;
/// shapes left without a line are deleted. A chain that only repeats another is left out. No chain
/// leaves a clipping group, or runs on into a line that is cut in another way. An importer hands
/// the change to ReplaceInTree.
OperationResult JoinOpenPathEnds(Sources sources, double tolerance = kJoinTolerance,
                                 EndsToJoin which = EndsToJoin::kAll);

/// Open paths as one, in the direction of the path `through`, and closed where they come back to
/// their start. Of the ends, path i has 2i, its start, and 2i + 1; each has its partner, or kNoEnd.
/// Calls `visit` with the end at which the chain enters each path.
inline constexpr size_t kNoEnd = SIZE_MAX;
JOV_VektPath MakeChain(size_t through, const std::vector<const JOV_VektPath*>& paths,
                       const std::vector<size_t>& partners,
                       const std::function<void(size_t)>& visit);

/// The reverse of JoinOpenPathEnds: every line and curve of a shape becomes an open path of its own
/// in that shape. One without a stroke gets one in its fill colour, since no area is left to fill.
OperationResult UnjoinPaths(Sources sources);

#pragma once

#include <cstdint>

// Objects and pages are numbered from one row, so that undo steps and selections can name them. A
// number is never given out twice in a run of the program.

int64_t NewDocumentId();

/// Takes a number that was read from a file, so that later ones lie above it. False for one that
/// the program can't have given out.
bool ReuseDocumentId(int64_t id);

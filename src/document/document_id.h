#pragma once

#include <cstdint>

// Objects and pages are numbered from one row, so that undo steps and selections can name them. A
// number is never given out twice in a run of the program.

int64_t NewDocumentId();

/// Later numbers lie above this one, which was read from a file.
void KeepDocumentIdsAbove(int64_t id);

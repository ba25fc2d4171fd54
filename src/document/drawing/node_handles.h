#pragma once

#include <cstddef>
#include <cstdint>

class JOV_GfxContext2d;
class JOV_VektObject;
class JOV_VektPath;

// The nodes of outlines as the user edits them, of one size at every zoom: squares on the outline,
// circles for control points.

/// All nodes of an object, and the control points beside the selected ones, which are marked: only
/// those can be picked.
void DrawNodeHandles(JOV_GfxContext2d& context, const JOV_VektObject& object, bool small);

/// One node in a colour of its own.
void DrawNodeHandle(JOV_GfxContext2d& context, const JOV_VektPath& path, size_t index,
                    uint32_t color, bool small);

/// The control points of the curves on both sides of an on-curve node, in the context's colour.
void DrawControlHandles(JOV_GfxContext2d& context, JOV_VektPath& path, size_t index);

#pragma once

#include <cstddef>
#include <cstdint>

class JOV_GfxContext2d;
class JOV_VektObject;
class JOV_VektPath;

// The nodes of outlines as the user edits them, of one size at every zoom: squares on the outline,
// circles for control points.

/// The nodes of an object that aren't selected; or those that are, which come later, as they may
/// lie on each other, with the control points beside them. These are marked: only they can be
/// picked.
void DrawNodeHandles(JOV_GfxContext2d& context, const JOV_VektObject& object, bool small,
                     bool selected);

/// One node in a colour of its own.
void DrawNodeHandle(JOV_GfxContext2d& context, const JOV_VektPath& path, size_t index,
                    uint32_t color, bool small);

/// The control points of the curves on both sides of an on-curve node, in the context's colour.
void DrawControlHandles(JOV_GfxContext2d& context, JOV_VektPath& path, size_t index);

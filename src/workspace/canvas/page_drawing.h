#pragma once

#include "workspace/canvas/viewport.h"

class JOV_GfxContext2d;
class JOV_VektAppSettings;
class JOV_VektObject;

/// From now on the context draws in document units.
void ApplyViewport(JOV_GfxContext2d& context, const Viewport& view);

/// The flags with which objects are drawn while the user works on them.
unsigned GetWorkingDrawFlags(const JOV_VektAppSettings& settings);

/// Draws those parts of an object that can be in sight, on a context with the viewport applied.
void DrawObjectTree(JOV_GfxContext2d& context, const Viewport& view, const JOV_VektObject& object,
                    unsigned flags, const JOV_Rect<double>* part = nullptr);

#pragma once

#include <span>
#include <vector>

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

/// The same in two steps. A piece is what is drawn as a whole: a single object, or a group that
/// clips or leads a text along its line. Back to front, without what is hidden.
using Pieces = std::vector<const JOV_VektObject*>;
Pieces GetPieces(const JOV_VektObject& object);
void DrawPieces(JOV_GfxContext2d& context, const Viewport& view,
                std::span<const JOV_VektObject* const> pieces, unsigned flags,
                const JOV_Rect<double>* part = nullptr);

/// The object is selected, or something in it.
bool HoldsSelected(const JOV_VektObject& object);

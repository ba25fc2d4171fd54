#pragma once

#include <array>
#include <cstdint>

#include "foundation/point.h"
#include "foundation/rect.h"

class JOV_GfxContext2d;

/// What tools draw over the page, so that all of it looks alike. Everything is in the canvas's
/// pixels, and leaves the context as it was.
namespace overlay {

inline constexpr uint32_t kAccent = 0xE07A1E;
inline constexpr uint32_t kGrey = 0x888888;

void DrawLine(JOV_GfxContext2d& context, JOV_Point<double> from, JOV_Point<double> to,
              bool dotted = true, uint32_t color = kAccent);
/// The context's path, with a light rim: seen on dark designs as on light ones, and on those of its
/// own colour. Where the context is scaled, `pixel` is the size of one there.
void StrokeWithRim(JOV_GfxContext2d& context, uint32_t color, double pixel = 1);
/// A rectangle that is being dragged open, whichever way round.
void DrawRubberBand(JOV_GfxContext2d& context, const JOV_Rect<double>& rect);
/// A small square around a point.
void DrawHandle(JOV_GfxContext2d& context, JOV_Point<double> centre, uint32_t color = 0xFFFFFF);

/// The eight handles of a box, in the order in which they are tried.
enum Handle : int {
  kNoHandle = 0,
  kTopLeft,
  kTop,
  kTopRight,
  kRight,
  kBottomRight,
  kBottom,
  kBottomLeft,
  kLeft,
};
/// Which edges go with a handle: -1 for left and top, 1 for right and bottom, 0 for neither.
JOV_Point<int> GetHandleSides(Handle handle);

/// Small squares on the box, or large icons around it that tell what they do.
enum class GripStyle { kSquares, kIcons };
JOV_Rect<double> GetHandleRect(const JOV_Rect<double>& box, Handle handle, GripStyle style);

struct HandleHit {
  Handle handle = kNoHandle;
  bool inBand = false;  // just outside a square, where a drag turns or skews
};
HandleHit HitTestHandles(const JOV_Rect<double>& box, JOV_Point<double> point, GripStyle style);

/// The dotted box with a cross in its middle, and its handles.
void DrawSelectionBox(JOV_GfxContext2d& context, const JOV_Rect<double>& box);
void DrawGrips(JOV_GfxContext2d& context, const JOV_Rect<double>& box, GripStyle style);
/// Darkens all but the box.
void DrawCropOverlay(JOV_GfxContext2d& context, const JOV_Rect<double>& box, Handle active);
/// `active` is the index of a corner, or -1.
void DrawDistortOverlay(JOV_GfxContext2d& context, const std::array<JOV_Point<double>, 4>& corners,
                        int active);

}  // namespace overlay

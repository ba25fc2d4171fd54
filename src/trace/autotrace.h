#pragma once

#include "document/operations/sources.h"
#include "imaging/image.h"
#include "trace/trace_settings.h"

// The two steps from a picture to a design, between which the user may paint over the first one's
// result. The settings' crop is in pixels of the picture here, however it is enlarged. Any thread.

/// The picture may be enlarged by so many percent.
bool CanResample(const JOV_Image& source, long percent);

/// A picture of 8 bits, enlarged as the settings say: dark where it is to be traced, or for colour
/// layers with a palette. Empty when it failed or was cancelled.
JOV_Image PrepareImage(const JOV_Image& source, const JOV_TraceBitmapSettings& settings,
                       const Cancel& cancel = {});

/// Its outlines, coloured and treated as the settings say. The matrix leads from the picture's
/// pixels to the page. Null when it failed or was cancelled.
ObjectPointer RunTrace(const JOV_Image& prepared, JOV_TraceBitmapSettings settings,
                       const Matrix3x3& toPage, const Cancel& cancel = {});

/// For print and cut: outlines that are only cut, and a group of a picture and of those.
ObjectPointer MakeCutLines(ObjectPointer outlines);
ObjectPointer AddImageLayer(ObjectPointer outlines, ObjectPointer picture);
ObjectPointer MakeCroppedPicture(const JOV_Image& source, const JOV_Rect<long>& crop,
                                 const Matrix3x3& toPage);

/// Black and white would find next to nothing in it, as in a white logo on a clear background, or
/// lose far more of its outlines: those of light parts. Opacity loses those between light and dark.
bool IsBetterTracedByAlpha(const JOV_Image& source, long threshold);

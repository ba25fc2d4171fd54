#pragma once

#include "document/operations/sources.h"
#include "trace/trace_settings.h"

class JOV_Image;

// Pixels to objects, on any thread. A pixel becomes a document unit, counted from the corner of the
// settings' crop. The answer is null when it failed or was cancelled; where there is nothing to
// trace it has no paths. With bWriteSvg the outlines also go to the file, which then must succeed.

/// The dark pixels of the crop as one black shape. What is clear isn't dark.
namespace JOV_TraceBitmap4 {
ObjectPointer TraceImage(const JOV_Image& image, const JOV_TraceBitmapSettings& settings,
                         const Cancel& cancel = {}, const JOV_Path& svgFile = {});
}

/// A group with a shape for each enabled colour, the last of the palette at the bottom. The picture
/// has 8 bits and a palette (JOV_ImageFilterQuantize2::Quantize).
namespace JOV_TraceBitmap4Color {
ObjectPointer TraceImage(const JOV_Image& image, const JOV_TraceBitmapSettings& settings,
                         const Cancel& cancel = {}, const JOV_Path& svgFile = {});
}

/// All of a picture that is no lighter than the settings' threshold, whatever the crop.
namespace JOV_TraceBitmap {
ObjectPointer Trace(const JOV_Image& image, JOV_TraceBitmapSettings settings,
                    const Cancel& cancel = {});
/// The same as an SVG file. After a failure the file is as it was.
bool WriteSvg(const JOV_Image& image, const JOV_Path& path, JOV_TraceBitmapSettings settings);
}  // namespace JOV_TraceBitmap

/// Fill and stroke.
void PaintTraced(JOV_VektObject& object, uint32_t packed);
/// 8 bits for each pixel: how light it is on white paper.
JOV_Image MakeGreyImage(const JOV_Image& image);

#pragma once

#include "document/operations/sources.h"

class JOV_VektObjectImage;

// Outlines that are traced from objects, and lie where those do. Null when there is nothing to
// trace, or it was cancelled.

namespace JOV_VektObjectUtilsBlurTrace {

/// One soft silhouette of all sources: corners are rounded and narrow gaps closed.
ObjectPointer Execute(Sources sources, const Cancel& cancel = {});

}  // namespace JOV_VektObjectUtilsBlurTrace

/// All of a picture that isn't nearly white or clear: what stands for it among the sources of an
/// offset. An opaque one that the user has cropped stands for itself, by its frame, and so does a
/// photo, whose rim shows no paper.
ObjectPointer TraceImageObject(const JOV_VektObjectImage& picture, bool isCropped = false,
                               const Cancel& cancel = {});

/// The outline of all that is opaque in a picture, named after it. With `bKeepPicture` a group of
/// a copy of the picture to print and the outline to cut.
ObjectPointer MakePngCut(const JOV_VektObjectImage& picture, bool bKeepPicture,
                         const Cancel& cancel = {});

#pragma once

#include <array>

#include "imaging/image.h"

// Looking at photos. They have 24 or 32 bits for each pixel; any thread.

namespace cv {
class Mat;
}

/// The most pronounced corner, in whole pixels; of equal ones the first from the top. False,
/// leaving the point, for a picture without any.
bool FindStrongestCorner(const JOV_Image& picture, JOV_Point<double>& point);

/// Clockwise from the top left.
using PhotoCorners = std::array<JOV_Point<double>, 4>;

/// Whether they lie as the corners of a sheet can: clockwise, none crossed or turned inwards.
bool AreSheetCorners(const PhotoCorners& corners);

struct SCANCUT_WARP_PARAMS {
  PhotoCorners corners;
  double width = 1;  // what lies between them, in inches
  double height = 1;
  double resolution = 72;
};

/// What lies between the corners, as if it were seen from straight above. Empty for corners or a
/// size that can't be.
JOV_Image WarpScanCutImage(const JOV_Image& photo, const SCANCUT_WARP_PARAMS& params);

/// The picture's own pixels, red first, for as long as it has them.
cv::Mat ImageToMat(const JOV_Image& image);
/// A copy with 24 bits for each pixel.
JOV_Image MatToImage(const cv::Mat& colors);
cv::Mat ToGrayMat(const JOV_Image& image);

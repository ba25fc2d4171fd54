/*
 * Finds corners in photos and straightens a sheet seen at an angle, with OpenCV doing the
 * arithmetic. Pictures go in through ImageToMat, which shares their memory, and come back through
 * MatToImage, which copies. What can't be handled becomes an empty Mat or picture, and callers
 * test for that.
 */
#include "imaging/vision.h"

#include <cmath>

#include <opencv2/imgproc.hpp>

namespace {

/// OpenCV warps with 16-bit coordinates.
constexpr long kLongestSide = 32000;
// A sheet of 8.5 by 11 inches at 600 dots per inch has 33.66 million pixels and passes; at 1200 it
// has 134.64 million and is refused, though its sides are short enough.
constexpr double kMostPixels = 64e6;

bool CanBeLookedAt(const JOV_Image& photo) {
  return !photo.IsEmpty() && photo.GetBitsPerPixel() >= 24 &&
         std::max(photo.GetWidth(), photo.GetHeight()) <= kLongestSide;
}

}  // namespace

cv::Mat ImageToMat(const JOV_Image& image) {
  if (!CanBeLookedAt(image)) return {};
  return {int(image.GetHeight()), int(image.GetWidth()), CV_8UC(image.GetBytesPerPixel()),
          const_cast<uint8_t*>(image.GetData())};
}

JOV_Image MatToImage(const cv::Mat& colors) {
  JOV_Image image;
  if (!image.Create(colors.cols, colors.rows, 24)) return image;
  // Has the size and type of the result already, so OpenCV writes straight into the picture. That
  // holds for 8-bit input with 3 or 4 channels; another type would make copyTo allocate memory of
  // its own.
  cv::Mat pixels(colors.size(), CV_8UC3, image.GetData());
  if (colors.channels() == 4)
    cv::cvtColor(colors, pixels, cv::COLOR_RGBA2RGB);
  else
    colors.copyTo(pixels);
  return image;
}

cv::Mat ToGrayMat(const JOV_Image& image) {
  cv::Mat gray;
  if (CanBeLookedAt(image)) cv::cvtColor(ImageToMat(image), gray, cv::COLOR_RGB2GRAY);
  return gray;
}

bool FindStrongestCorner(const JOV_Image& picture, JOV_Point<double>& point) {
  const cv::Mat gray = ToGrayMat(picture);
  if (gray.empty()) return false;
  cv::Mat_<float> response;
  cv::cornerHarris(gray, response, 7, 5, 0.05);
  // Stretched to 0 to 255, so the limit is relative to the picture's own strongest response. A
  // flat picture becomes all 0 and has no corner.
  cv::normalize(response, response, 0, 255, cv::NORM_MINMAX);
  constexpr int kWeakest = 200;
  int best = kWeakest;
  for (int y = 0; y < response.rows; ++y)
    for (int x = 0; x < response.cols; ++x)
      if (int(response(y, x)) > best) {
        best = int(response(y, x));
        point = {double(x), double(y)};
      }
  return best > kWeakest;
}

bool AreSheetCorners(const PhotoCorners& corners) {
  for (size_t i = 0; i < 4; ++i) {
    // With y running down, the cross product of two successive edges is positive for a clockwise
    // turn: (10, 0) then (0, 10) gives 100. The negated test below also turns away NaN.
    const auto in = corners[(i + 1) % 4] - corners[i];
    const auto out = corners[(i + 2) % 4] - corners[(i + 1) % 4];
    if (!(in.x * out.y - in.y * out.x >= 1)) return false;
  }
  return true;
}

JOV_Image WarpScanCutImage(const JOV_Image& photo, const SCANCUT_WARP_PARAMS& params) {
  const double columns = std::floor(params.width * params.resolution);
  const double rows = std::floor(params.height * params.resolution);
  const bool fits = columns >= 1 && rows >= 1 && std::max(columns, rows) <= kLongestSide &&
                    columns * rows <= kMostPixels;
  if (!fits || !CanBeLookedAt(photo) || !AreSheetCorners(params.corners)) return {};

  // OpenCV counts from the middle of the first pixel, the corners from its edge.
  const auto at = [](double x, double y) { return cv::Point2f(float(x - 0.5), float(y - 0.5)); };
  std::vector<cv::Point2f> from;
  for (const auto& corner : params.corners) from.push_back(at(corner.x, corner.y));
  const std::vector to = {at(0, 0), at(columns, 0), at(columns, rows), at(0, rows)};
  cv::Mat upright;
  cv::warpPerspective(ImageToMat(photo), upright, cv::getPerspectiveTransform(from, to),
                      {int(columns), int(rows)});
  JOV_Image result = MatToImage(upright);
  result.SetResolution(std::lround(params.resolution), std::lround(params.resolution));
  return result;
}

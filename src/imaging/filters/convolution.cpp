/*
 * Reads blocks of pixels and runs square kernels over a picture. ConvolveImage fetches a strip of
 * rows through ReadPixelBlock for each row it writes, so it needs no edge cases of its own.
 * GaussianKernelWidth only finds a side; the weights come from the caller.
 */
#include "imaging/filters/convolution.h"

#include <algorithm>
#include <cmath>
#include <numeric>

#include "imaging/image.h"

std::vector<PixelCell> ReadPixelBlock(const JOV_Image& image, long left, long top, long width,
                                      long height) {
  if (image.IsEmpty()) return {};
  // With a step of 0 a grey pixel's single byte stands for all three colours.
  const int bytes = image.GetBytesPerPixel(), next = bytes == 1 ? 0 : 1;
  std::vector<PixelCell> cells;
  for (long y = top; y < top + height; ++y)
    for (long x = left; x < left + width; ++x) {
      const uint8_t* pixel = image.GetPixelPtr(std::clamp(x, 0L, image.GetWidth() - 1),
                                               std::clamp(y, 0L, image.GetHeight() - 1));
      cells.push_back(
          {pixel[0], pixel[next], pixel[2 * next], bytes == 4 ? pixel[3] : uint8_t(255)});
    }
  return cells;
}

int GaussianKernelWidth(double radius, double sigma) {
  constexpr double kFarthest = 1e6;
  if (radius > 0) return 2 * int(std::ceil(std::min(radius, kFarthest))) + 1;
  const auto bell = [sigma](int at) { return std::exp(-at * at / (2 * sigma * sigma)); };
  double sum = 1 + 2 * bell(1);
  int reach = 2;
  while (sum += 2 * bell(reach), 255 * bell(reach) >= sum) ++reach;
  return 2 * reach - 1;
}

bool ConvolveImage(JOV_Image& image, int side, std::span<const double> kernel) {
  const long width = image.GetWidth(), height = image.GetHeight();
  if (side % 2 != 1 || side > std::min(width, height) || std::ssize(kernel) != long(side) * side)
    return false;
  const double sum = std::accumulate(kernel.begin(), kernel.end(), 0.);
  const double factor = std::abs(sum) <= 1e-12 ? 1 : 1 / sum;
  // Rows already written would otherwise feed into those below them.
  const JOV_Image source = image;
  for (long y = 0; y < height; ++y) {
    // Column x + side / 2 of the strip is the picture's column x.
    const auto block = ReadPixelBlock(source, -(side / 2), y - side / 2, width + side, side);
    for (long x = 0; x < width; ++x)
      for (int c = 0; c < std::min(image.GetBytesPerPixel(), 3); ++c) {
        double value = 0;
        for (size_t i = 0; i < kernel.size(); ++i)
          value += kernel[i] * block[i / side * (width + side) + i % side + x][c];
        image.GetPixelPtr(x, y)[c] = uint8_t(std::clamp(value * factor, 0., 255.) + 0.5);
      }
  }
  return true;
}

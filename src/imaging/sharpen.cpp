#include "imaging/sharpen.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "imaging/image.h"

namespace {

/// The weighted sum of a value and its neighbours along a line of the picture, which goes on beyond
/// its ends with the outermost pixels.
float SumAlong(const float* line, size_t step, long at, long length, const float* weights,
               long reach) {
  float sum = 0;
  for (long i = -reach; i <= reach; ++i)
    sum += weights[std::abs(i)] * line[size_t(std::clamp(at + i, 0L, length - 1)) * step];
  return sum;
}

}  // namespace

// The picture less a blurred copy of itself. The blur is a bell curve over up to five pixels, which
// can be taken along rows and columns one after the other.
void SharpenImage(JOV_Image& image) {
  const long width = image.GetWidth(), height = image.GetHeight();
  const long window = std::min({5L, width, height});
  if (image.IsEmpty() || window % 2 == 0) return;
  const long reach = window / 2;
  const float weights[] = {1, std::exp(-1.f), std::exp(-4.f)};
  float total = 1;
  for (long i = 1; i <= reach; ++i) total += 2 * weights[i];
  total *= total;

  const size_t bytes = size_t(image.GetBytesPerPixel());
  const size_t colors = std::min<size_t>(bytes, 3);
  std::vector<float> plane(size_t(width) * size_t(height));
  std::vector<float> rows(plane.size());
  for (size_t c = 0; c < colors; ++c) {
    uint8_t* const data = image.GetData() + c;
    for (size_t i = 0; i < plane.size(); ++i) plane[i] = data[i * bytes];
    for (long y = 0; y < height; ++y)
      for (long x = 0; x < width; ++x)
        rows[size_t(y * width + x)] =
            SumAlong(&plane[size_t(y * width)], 1, x, width, weights, reach);
    for (long y = 0; y < height; ++y) {
      for (long x = 0; x < width; ++x) {
        const size_t i = size_t(y * width + x);
        const float blurred = SumAlong(&rows[size_t(x)], size_t(width), y, height, weights, reach);
        const float sharp = ((2 * total + 1) * plane[i] - blurred) / (total + 1);
        const float most = image.IsPremultiplied() ? data[i * bytes + 3 - c] : 255.f;
        data[i * bytes] = uint8_t(std::clamp(sharp, 0.f, most) + 0.5f);
      }
    }
  }
}

#include "imaging/resample.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace {

/// The weights of the input pixels from `first` on that make up one output pixel.
struct Taps {
  long first;
  long count;
  const float* weights;
};

class WeightTable {
 public:
  WeightTable(long outputs, long inputs) {
    const double scale = double(outputs) / double(inputs);
    const double support = std::max(1.0, 1 / scale);
    const double steepness = std::min(1.0, scale);
    const long most = 2 * long(std::ceil(support)) + 1;
    m_weights.resize(size_t(outputs) * size_t(most));
    m_taps.reserve(size_t(outputs));
    for (long i = 0; i < outputs; ++i) {
      const double center = double(i) / scale;
      long first = std::max(long(std::floor(center - support)), 0L);
      long last = std::min(long(std::ceil(center + support)), inputs - 1);
      if (last - first >= most) first < (inputs - 1) / 2 ? ++first : --last;
      float* weights = m_weights.data() + i * most;
      double sum = 0;
      for (long j = first; j <= last; ++j) sum += Weight(center, j, steepness);
      for (long j = first; j <= last; ++j)
        weights[j - first] = float(Weight(center, j, steepness) / (sum > 0 ? sum : 1));
      m_taps.push_back({first, last - first + 1, weights});
    }
  }

  const Taps& operator[](long output) const { return m_taps[size_t(output)]; }

 private:
  static double Weight(double center, long input, double steepness) {
    return std::max(0.0, 1 - std::abs(center - double(input)) * steepness);
  }

  std::vector<float> m_weights;
  std::vector<Taps> m_taps;
};

uint8_t Rounded(float sum) { return uint8_t(sum + 0.5f); }

template <int kBytes>
void ResampleRow(const uint8_t* source, uint8_t* target, long newWidth, const WeightTable& table) {
  for (long x = 0; x < newWidth; ++x, target += kBytes) {
    const Taps& taps = table[x];
    const uint8_t* input = source + taps.first * kBytes;
    float sums[kBytes] = {};
    for (long j = 0; j < taps.count; ++j, input += kBytes)
      for (int c = 0; c < kBytes; ++c) sums[c] += taps.weights[j] * float(input[c]);
    for (int c = 0; c < kBytes; ++c) target[c] = Rounded(sums[c]);
  }
}

}  // namespace

std::unique_ptr<uint8_t[]> ResampleImage(const uint8_t* pixels, long width, long height,
                                         int bytesPerPixel, long newWidth, long newHeight) {
  const size_t newRow = size_t(newWidth) * size_t(bytesPerPixel);
  std::unique_ptr<uint8_t[]> rows;
  if (newWidth != width) {
    const auto resampleRow = bytesPerPixel == 1   ? ResampleRow<1>
                             : bytesPerPixel == 3 ? ResampleRow<3>
                                                  : ResampleRow<4>;
    const WeightTable table(newWidth, width);
    rows = std::make_unique_for_overwrite<uint8_t[]>(newRow * size_t(height));
    for (long y = 0; y < height; ++y)
      resampleRow(pixels + y * width * bytesPerPixel, rows.get() + size_t(y) * newRow, newWidth,
                  table);
    if (newHeight == height) return rows;
    pixels = rows.get();
  }

  auto result = std::make_unique_for_overwrite<uint8_t[]>(newRow * size_t(newHeight));
  const WeightTable table(newHeight, height);
  std::vector<float> sums(newRow);
  for (long y = 0; y < newHeight; ++y) {
    const Taps& taps = table[y];
    std::fill(sums.begin(), sums.end(), 0.5f);
    for (long j = 0; j < taps.count; ++j) {
      const uint8_t* input = pixels + size_t(taps.first + j) * newRow;
      const float weight = taps.weights[j];
      for (size_t i = 0; i < newRow; ++i) sums[i] += weight * float(input[i]);
    }
    uint8_t* output = result.get() + size_t(y) * newRow;
    for (size_t i = 0; i < newRow; ++i) output[i] = uint8_t(sums[i]);
  }
  return result;
}

/*
 * Scales packed 8-bit pixels in up to two passes, one along the rows and one down the columns. For
 * each pass a WeightTable first works out which input positions make up an output position and how
 * much they count, so the passes just multiply and add. The second pass reads the finished bytes
 * of the first. Rows follow one another without padding, and all sizes must be at least 1.
 */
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
    // Shrinking widens the triangle. From 4 pixels to 2, scale is 0.5, support 2 and steepness
    // 0.5. Output 1 has its center at 2, so inputs 0 to 3 weigh 0, 0.5, 1 and 0.5, or 0, 0.25, 0.5
    // and 0.25 once divided by their sum.
    const double support = std::max(1.0, 1 / scale);
    const double steepness = std::min(1.0, scale);
    const long most = 2 * long(std::ceil(support)) + 1;
    m_weights.resize(size_t(outputs) * size_t(most));
    m_taps.reserve(size_t(outputs));
    for (long i = 0; i < outputs; ++i) {
      // What is enlarged stays in its place, to a part of a pixel.
      const double center = scale > 1 ? (double(i) + 0.5) / scale - 0.5 : double(i) / scale;
      long first = std::max(long(std::floor(center - support)), 0L);
      long last = std::min(long(std::ceil(center + support)), inputs - 1);
      // A center between two pixels can give one input more than there are slots: 2.25 with
      // support 1 reaches from 1 to 4, four inputs for three slots. Both ends then lie beyond the
      // triangle and weigh 0, so either can go.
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

  // The taps point into this, so it must not change its size once they are made.
  std::vector<float> m_weights;
  std::vector<Taps> m_taps;
};

using Buffer = std::unique_ptr<uint8_t[]>;

template <int kBytes>
void ResampleRow(const uint8_t* source, uint8_t* target, long newWidth, const WeightTable& table) {
  for (long x = 0; x < newWidth; ++x, target += kBytes) {
    const Taps& taps = table[x];
    const uint8_t* input = source + taps.first * kBytes;
    float sums[kBytes];
    // The cast below cuts off the fraction, so a start at 0.5 rounds to the nearest value.
    std::fill_n(sums, kBytes, 0.5f);
    for (long j = 0; j < taps.count; ++j, input += kBytes)
      for (int c = 0; c < kBytes; ++c) sums[c] += taps.weights[j] * float(input[c]);
    for (int c = 0; c < kBytes; ++c) target[c] = uint8_t(sums[c]);
  }
}

Buffer ChangeWidth(const uint8_t* pixels, long width, long height, int bytesPerPixel,
                   long newWidth) {
  const auto resampleRow = bytesPerPixel == 1   ? ResampleRow<1>
                           : bytesPerPixel == 3 ? ResampleRow<3>
                                                : ResampleRow<4>;
  const WeightTable table(newWidth, width);
  const long newRow = newWidth * bytesPerPixel;
  auto result = std::make_unique_for_overwrite<uint8_t[]>(size_t(newRow * height));
  for (long y = 0; y < height; ++y)
    resampleRow(pixels + y * width * bytesPerPixel, result.get() + y * newRow, newWidth, table);
  return result;
}

// All bytes of a row share one weight, so the size of a pixel doesn't matter here.
Buffer ChangeHeight(const uint8_t* pixels, long rowBytes, long height, long newHeight) {
  constexpr long kRun = 1024;  // bytes of a row whose sums stay close at hand
  float sums[kRun];
  const WeightTable table(newHeight, height);
  auto result = std::make_unique_for_overwrite<uint8_t[]>(size_t(rowBytes * newHeight));
  for (long y = 0; y < newHeight; ++y) {
    const Taps& taps = table[y];
    for (long begin = 0; begin < rowBytes; begin += kRun) {
      const long count = std::min(kRun, rowBytes - begin);
      const uint8_t* input = pixels + taps.first * rowBytes + begin;
      uint8_t* output = result.get() + y * rowBytes + begin;
      std::fill_n(sums, count, 0.5f);
      for (long j = 0; j < taps.count; ++j, input += rowBytes)
        for (long i = 0; i < count; ++i) sums[i] += taps.weights[j] * float(input[i]);
      for (long i = 0; i < count; ++i) output[i] = uint8_t(sums[i]);
    }
  }
  return result;
}

}  // namespace

Buffer ResampleImage(const uint8_t* pixels, long width, long height, int bytesPerPixel,
                     long newWidth, long newHeight) {
  // In the order that leaves less to do for the second step.
  if (newHeight < height) {
    Buffer lower = ChangeHeight(pixels, width * bytesPerPixel, height, newHeight);
    if (newWidth == width) return lower;
    return ChangeWidth(lower.get(), width, newHeight, bytesPerPixel, newWidth);
  }
  // With an unchanged width this is a plain copy: at scale 1 the center falls on the pixel itself
  // and its neighbours weigh 0.
  Buffer wider = ChangeWidth(pixels, width, height, bytesPerPixel, newWidth);
  if (newHeight == height) return wider;
  return ChangeHeight(wider.get(), newWidth * bytesPerPixel, height, newHeight);
}

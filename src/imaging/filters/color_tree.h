#pragma once

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <vector>

/// Some pixels that are to have one colour.
struct ColorCluster {
  uint64_t nPixels = 0;
  std::array<uint64_t, 3> sums{};  // of red, green and blue
  uint64_t squares = 0;            // of all three

  ColorCluster() = default;
  ColorCluster(uint32_t packed, uint64_t count) : nPixels(count) {
    for (size_t c = 0; c < 3; ++c) {
      const uint64_t value = packed >> 8 * c & 0xFF;
      sums[c] = count * value;
      squares += count * value * value;
    }
  }

  int GetMean(size_t channel) const { return int(sums[channel] / nPixels); }
  /// The mean of the pixels' squared distances from their mean.
  double GetVariance() const {
    double variance = double(squares) / double(nPixels);
    for (const uint64_t sum : sums) variance -= std::pow(double(sum) / double(nPixels), 2);
    return std::max(variance, 0.0);
  }
  void Add(const ColorCluster& other) {
    nPixels += other.nPixels;
    squares += other.squares;
    for (size_t c = 0; c < 3; ++c) sums[c] += other.sums[c];
  }
};

/// At most `count` clusters for the packed colours of a picture's pixels; exactly its colours where
/// it has no more. They are the leaves of a tree over the colours' bits, of which the one that
/// matters least, being rare or near another, is taken away until few enough are left.
std::vector<ColorCluster> FindColorClusters(std::vector<uint32_t> colors, size_t count);

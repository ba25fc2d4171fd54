#pragma once

#include <array>
#include <cstdint>
#include <vector>

/// Some pixels that are to have one colour.
struct ColorCluster {
  uint64_t nPixels = 0;
  std::array<uint64_t, 3> sums{};  // of red, green and blue

  int GetMean(size_t channel) const { return int(sums[channel] / nPixels); }
  void Add(const ColorCluster& other) {
    nPixels += other.nPixels;
    for (size_t c = 0; c < 3; ++c) sums[c] += other.sums[c];
  }
};

/// At most `count` clusters for the packed colours of a picture's pixels; exactly its colours where
/// it has no more. They are the leaves of a tree over the colours' bits, of which the one that
/// matters least, being rare or near another, is taken away until few enough are left.
std::vector<ColorCluster> FindColorClusters(std::vector<uint32_t> colors, size_t count);

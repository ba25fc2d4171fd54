#pragma once

#include <array>
#include <cstdint>
#include <span>
#include <vector>

class JOV_Image;

// For filters that weigh or sort the pixels around each one.

using PixelCell = std::array<uint8_t, 4>;  // red, green, blue, alpha

/// Row by row. Beyond its edges the picture goes on with its outermost pixels.
std::vector<PixelCell> ReadPixelBlock(const JOV_Image& image, long left, long top, long width,
                                      long height);

/// Negative where the first has less of it.
inline int CompareRed(const PixelCell& a, const PixelCell& b) { return a[0] - b[0]; }
inline int CompareGreen(const PixelCell& a, const PixelCell& b) { return a[1] - b[1]; }
inline int CompareBlue(const PixelCell& a, const PixelCell& b) { return a[2] - b[2]; }

/// The side of a kernel that reaches so far or, for a radius of 0, as far as a bell curve of this
/// width makes a difference.
int GaussianKernelWidth(double radius, double sigma);

/// Replaces the colours of each pixel by the weighted mean of those around it; weights that add up
/// to nothing count as they are. The kernel is a square, row by row. False, changing nothing, when
/// its side is even or longer than one of the picture's.
bool ConvolveImage(JOV_Image& image, int side, std::span<const double> kernel);

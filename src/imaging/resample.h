#pragma once

#include <cstdint>
#include <memory>

/// The pixels of a picture at another size: each is the mean of those it covers, weighted by a
/// triangle. Works on the bytes of pixels with 1, 3 or 4 of them, each for itself.
std::unique_ptr<uint8_t[]> ResampleImage(const uint8_t* pixels, long width, long height,
                                         int bytesPerPixel, long newWidth, long newHeight);

#pragma once

#include <cstddef>
#include <cstdint>

class JOV_Image;

/// The conversions between the pixels of pictures (bytes red, green, blue, alpha) and those of
/// drawing surfaces (native words 0xAARRGGBB, always premultiplied). Runs of pixels without gaps.
namespace pixels {

/// Of 8 bits (grey), 24 bits, or 32 bits with straight colours.
void ToSurface(const uint8_t* source, int bitsPerPixel, void* target, size_t count);
/// Red and blue change places, in either direction; premultiplied colours stay so.
void SwapRedAndBlue(const void* source, void* target, size_t count);

/// In place, with the bytes in any order that has alpha last.
void Premultiply(uint8_t* pixels, size_t count);
void Unpremultiply(uint8_t* pixels, size_t count);

/// Whether any of these 32-bit pixels is not fully opaque.
bool HasTransparency(const uint8_t* pixels, size_t count);

/// One row of any picture as straight red, green and blue, for files without alpha.
void ReadColors(const JOV_Image& image, long y, uint8_t* target);

}  // namespace pixels

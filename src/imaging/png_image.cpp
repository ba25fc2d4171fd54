/*
 * Reads and writes PNG data in memory through libpng; files are loaded or stored as a whole around
 * that. LoadStraight reads the header, makes a picture of the size found there, lets libpng fill
 * its rows and then takes the pixels over, and LoadMemory multiplies them by their alpha
 * afterwards. Encode goes the other way, row by row, with straight colours again. Reader and
 * Writer free libpng's structures on every way out.
 */
#include "imaging/png_image.h"

#include <algorithm>
#include <cstring>

#include <png.h>

#include "foundation/limits.h"
#include "imaging/pixels.h"

// libpng reports an error by a jump to where setjmp was called last. No object with a destructor
// may live between the two, so each function that calls setjmp has plain variables only.

namespace {

// libpng requires that this doesn't return. The jump makes the latest setjmp return 1, and the
// function there returns false.
void OnError(png_structp png, png_const_charp) { png_longjmp(png, 1); }
void OnWarning(png_structp, png_const_charp) {}

struct Reader {
  png_structp png = png_create_read_struct(PNG_LIBPNG_VER_STRING, nullptr, OnError, OnWarning);
  png_infop info = png_create_info_struct(png);
  ~Reader() { png_destroy_read_struct(&png, &info, nullptr); }
};

struct Writer {
  png_structp png = png_create_write_struct(PNG_LIBPNG_VER_STRING, nullptr, OnError, OnWarning);
  png_infop info = png_create_info_struct(png);
  ~Writer() { png_destroy_write_struct(&png, &info); }
};

void ReadBytes(png_structp png, png_bytep target, size_t size) {
  auto& rest = *static_cast<std::string_view*>(png_get_io_ptr(png));
  // png_error doesn't return, so nothing is copied beyond the end of the data. limits::Step can
  // end the reading as well.
  if (size > rest.size() || !limits::Step()) png_error(png, "");
  std::memcpy(target, rest.data(), size);
  rest.remove_prefix(size);
}

void WriteBytes(png_structp png, png_bytep bytes, size_t size) {
  static_cast<std::string*>(png_get_io_ptr(png))->append(reinterpret_cast<char*>(bytes), size);
}

/// Has every kind of file read as 8 bits of red, green, blue and, if it has any, alpha.
bool ReadHeader(const Reader& reader) {
  png_structp png = reader.png;
  png_infop info = reader.info;
  if (setjmp(png_jmpbuf(png))) return false;
  png_read_info(png, info);
  // These requests belong between png_read_info and png_read_update_info, which works them into
  // the info. Afterwards png_get_channels gives 3 or 4, also for palettes, greys and a transparent
  // colour.
  png_set_strip_16(png);
  png_set_expand(png);
  png_set_gray_to_rgb(png);
  double gamma;
  // A file gamma of 1/2.2, about 0.45455, cancels out against the 2.2 and leaves the colours
  // alone.
  if (png_get_gAMA(png, info, &gamma)) png_set_gamma(png, 2.2, gamma);
  png_set_interlace_handling(png);
  png_read_update_info(png, info);
  return true;
}

bool ReadPixels(const Reader& reader, png_bytepp rows) {
  // Set anew, since the place that ReadHeader marked is gone once that function has returned.
  if (setjmp(png_jmpbuf(reader.png))) return false;
  png_read_image(reader.png, rows);
  png_read_end(reader.png, nullptr);
  return true;
}

/// Dots per inch of the file's pixels per metre; 72 where it says nothing.
long Resolution(png_uint_32 perMeter) {
  // 2835 per metre gives 72.009 and so 72. One per metre would round to 0 and is raised to 1.
  return perMeter ? std::max(1L, long(perMeter * 0.0254 + 0.5)) : 72;
}

png_uint_32 PerMeter(long dotsPerInch) {
  // Divides by 0.0254 in whole numbers, to the nearest: 72 gives 720127 / 2 / 127 = 2835. The
  // upper limit keeps the product within a 32-bit long.
  return png_uint_32((std::clamp(dotsPerInch, 1L, 100'000L) * 10000 + 127) / 2 / 127);
}

/// `row` has room for one of the widest.
bool Write(const Writer& writer, const JOV_Image& image, bool bResolution, png_bytep row) {
  png_structp png = writer.png;
  png_infop info = writer.info;
  if (setjmp(png_jmpbuf(png))) return false;
  const JOV_ImagePalette& palette = image.GetPalette();
  const int bytes = image.GetBytesPerPixel();
  const bool indexed = bytes == 1 && !palette.empty();
  const auto width = png_uint_32(image.GetWidth()), height = png_uint_32(image.GetHeight());
  png_set_IHDR(png, info, width, height, 8,
               indexed      ? PNG_COLOR_TYPE_PALETTE
               : bytes == 4 ? PNG_COLOR_TYPE_RGBA
                            : PNG_COLOR_TYPE_RGB,
               PNG_INTERLACE_NONE, PNG_COMPRESSION_TYPE_DEFAULT, PNG_FILTER_TYPE_DEFAULT);
  if (indexed) {
    png_color colors[256];
    const int count = int(std::min<size_t>(palette.size(), 256));
    for (int i = 0; i < count; ++i)
      colors[i] = {palette[size_t(i)].cRed, palette[size_t(i)].cGreen, palette[size_t(i)].cBlue};
    png_set_PLTE(png, info, colors, count);
  }
  if (bResolution)
    png_set_pHYs(png, info, PerMeter(image.GetResolutionX()), PerMeter(image.GetResolutionY()),
                 PNG_RESOLUTION_METER);
  png_write_info(png, info);
  for (long y = 0; y < image.GetHeight(); ++y) {
    std::memcpy(row, image.GetPixelPtr(0, y), image.GetRowBytes());
    if (image.IsPremultiplied()) pixels::Unpremultiply(row, width);
    // Grey without a palette is written as RGB. From right to left, because each pixel grows to
    // three bytes and would otherwise overwrite greys not yet read.
    if (bytes == 1 && !indexed)
      for (size_t x = width; x-- > 0;) std::memset(row + 3 * x, row[x], 3);
    png_write_row(png, row);
  }
  png_write_end(png, info);
  return true;
}

std::string Encode(const JOV_Image& image, bool bResolution) {
  if (image.IsEmpty()) return {};
  std::string bytes;
  // Made here rather than in Write, where a jump could pass over its destructor. Four bytes a
  // pixel suffice for each depth.
  const auto row = std::make_unique<png_byte[]>(size_t(image.GetWidth()) * 4);
  const Writer writer;
  png_set_write_fn(writer.png, &bytes, WriteBytes, nullptr);
  return Write(writer, image, bResolution, row.get()) ? bytes : std::string();
}

}  // namespace

bool JOV_ImagePng::LoadFile(const JOV_Path& path, int wantedBitsPerPixel) {
  const std::optional<std::string> data = path.ReadFile();
  return data && LoadMemory(*data, wantedBitsPerPixel);
}

bool JOV_ImagePng::LoadMemory(std::string_view data, int wantedBitsPerPixel) {
  if (!LoadStraight(data, wantedBitsPerPixel)) return false;
  Premultiply();
  return true;
}

bool JOV_ImagePng::LoadStraight(std::string_view data, int wantedBitsPerPixel) {
  const Reader reader;
  png_set_read_fn(reader.png, &data, ReadBytes);
  if (!ReadHeader(reader)) return false;
  const long width = png_get_image_width(reader.png, reader.info);
  const long height = png_get_image_height(reader.png, reader.info);
  const int channels = png_get_channels(reader.png, reader.info);
  JOV_Image image;
  // A picture apart from this one, which so keeps its old contents if the pixels can't be read.
  if (!image.Create(width, height, channels * 8)) return false;
  std::vector<png_bytep> rows(static_cast<size_t>(height));
  for (long y = 0; y < height; ++y) rows[size_t(y)] = image.GetPixelPtr(0, y);
  if (!ReadPixels(reader, rows.data())) return false;

  // Only this widening follows the wish: a file with alpha stays at 32 bits even if 24 are wanted.
  if (channels == 3 && wantedBitsPerPixel == 32)
    Create32(width, height, 24, image.GetData());
  else
    Create(width, height, channels * 8, image.DetachData());
  // Not the same as the depth: a 24-bit file widened to 32 bits has no flag, and GetAlphaAt gives
  // 0 for it.
  SetFlag(channels == 4);
  png_uint_32 x = 0, y = 0;
  int unit = PNG_RESOLUTION_UNKNOWN;
  png_get_pHYs(reader.png, reader.info, &x, &y, &unit);
  // With an unknown unit the two numbers are only a ratio, so 72 is used.
  const bool known = unit == PNG_RESOLUTION_METER;
  SetResolution(Resolution(known ? x : 0), Resolution(known ? y : 0));
  return true;
}

uint8_t JOV_ImagePng::GetAlphaAt(long x, long y) const {
  // After DetachData the size remains without pixels, so the rectangle alone isn't enough.
  const bool inside = !IsEmpty() && GetRect().Contains({x, y});
  return inside && GetFlag() && GetBitsPerPixel() == 32 ? GetPixelPtr(x, y)[3] : 0;
}

bool JOV_ImagePng::WriteRawRgb(const JOV_Path& path) const {
  if (IsEmpty()) return false;
  std::string bytes(3 * size_t(GetWidth() * GetHeight()), '\0');
  for (long y = 0; y < GetHeight(); ++y)
    pixels::ReadColors(*this, y, reinterpret_cast<uint8_t*>(bytes.data()) + 3 * y * GetWidth());
  return path.WriteFile(bytes, true);
}

bool JOV_ImagePng::WritePngFile(const JOV_Image& image, const JOV_Path& path) {
  // Files get no resolution, unlike WritePngMemory. An empty result means failure, and nothing is
  // written.
  const std::string bytes = Encode(image, false);
  return !bytes.empty() && path.WriteFile(bytes, true);
}

std::string JOV_ImagePng::WritePngMemory(const JOV_Image& image) { return Encode(image, true); }

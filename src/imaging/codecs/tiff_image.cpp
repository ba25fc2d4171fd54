/*
 * Reads the first picture of TIFF data into a 32-bit image and writes images as TIFF, with libtiff
 * working on memory in place of a file. Memory supplies the callbacks, and Open ties them to a
 * TIFF handle and notes in cutOff when a tag's data could not be read. Loading adjusts the alpha
 * tag, decodes the rows as they are stored, then straightens colours and orientation before the
 * object changes. A Memory must outlive its handle, since closing may still write through it.
 */
#include "imaging/codecs/tiff_image.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <vector>

#include <tiffio.h>

#include "foundation/files/path.h"
#include "foundation/limits.h"
#include "imaging/codecs/exif.h"
#include "imaging/pixels.h"

namespace {

/// A file in memory, as the library wants to see one.
struct Memory {
  std::string_view bytes;
  std::string* written = nullptr;  // what `bytes` shows, when it is for writing
  toff_t position = 0;
  bool cutOff = false;

  static Memory& Of(thandle_t handle) { return *static_cast<Memory*>(handle); }

  static tmsize_t Read(thandle_t handle, void* target, tmsize_t size) {
    Memory& file = Of(handle);
    if (size < 0 || file.position >= file.bytes.size()) return 0;
    const size_t count = file.bytes.copy(static_cast<char*>(target), size_t(size), file.position);
    file.position += count;
    return tmsize_t(count);
  }
  static tmsize_t Write(thandle_t handle, void* source, tmsize_t size) {
    Memory& file = Of(handle);
    if (!file.written || size < 0) return -1;
    // Grows the string up to the end of the write and fills a gap left by a seek with zeros. A
    // write inside it keeps the length.
    file.written->resize(std::max<size_t>(file.written->size(), file.position + size_t(size)));
    std::memcpy(file.written->data() + file.position, source, size_t(size));
    // resize may have moved the characters, so the view is taken anew.
    file.bytes = *file.written;
    file.position += toff_t(size);
    return size;
  }
  static toff_t Seek(thandle_t handle, toff_t offset, int from) {
    Memory& file = Of(handle);
    // A negative offset arrives as a huge unsigned number and comes out right by wrapping: -4 from
    // position 10 gives 6.
    if (from == SEEK_CUR) offset += file.position;
    if (from == SEEK_END) offset += file.bytes.size();
    return file.position = offset;
  }
  static toff_t GetSize(thandle_t handle) { return Of(handle).bytes.size(); }
  static int Map(thandle_t handle, void** base, toff_t* size) {
    *base = const_cast<char*>(Of(handle).bytes.data());  // only read
    *size = GetSize(handle);
    return 1;
  }
};

using Tiff = std::unique_ptr<TIFF, decltype(&TIFFClose)>;

Tiff Open(Memory& file) {
  // The library goes on without a tag that lies beyond the end, be it the table of colours.
  const auto note = [](TIFF*, void* handle, const char*, const char* message, va_list) {
    // `message` is the format without its arguments, which is enough to tell by its start.
    // Warnings come here as well, because a tag that is skipped may raise no more than that.
    Memory::Of(handle).cutOff |= std::string_view(message).starts_with("IO error");
    return 1;
  };
  TIFFOpenOptions* options = TIFFOpenOptionsAlloc();
  TIFFOpenOptionsSetErrorHandlerExtR(options, note, &file);
  TIFFOpenOptionsSetWarningHandlerExtR(options, note, &file);
  TIFFOpenOptionsSetMaxSingleMemAlloc(options, tmsize_t(4 * limits::kPixels));
  Tiff tiff(TIFFClientOpenExt(
                "", file.written ? "w" : "r", &file, Memory::Read, Memory::Write, Memory::Seek,
                [](thandle_t) { return 0; }, Memory::GetSize, Memory::Map,
                [](thandle_t, void*, toff_t) {}, options),
            TIFFClose);
  TIFFOpenOptionsFree(options);
  return tiff;
}

long ReadResolution(TIFF* tiff, ttag_t tag) {
  uint16_t unit = RESUNIT_NONE;
  float value = 0;
  TIFFGetFieldDefaulted(tiff, TIFFTAG_RESOLUTIONUNIT, &unit);
  if (unit == RESUNIT_NONE || !TIFFGetField(tiff, tag, &value)) return 72;
  const double perInch = unit == RESUNIT_CENTIMETER ? value * 2.54 : value;
  // A comparison with NaN is false, so that ends at 72 as well, like values below 1. 118.11 per
  // centimetre gives 300.
  return perInch >= 1 && perInch < 1e6 ? std::lround(perInch) : 72;
}

/// Has straight colours handed out as they are, which the library would multiply by their alpha.
/// False when the file's own are multiplied.
bool KeepStraightColors(TIFF* tiff) {
  uint16_t count = 0;
  const uint16_t* kinds = nullptr;
  if (!TIFFGetField(tiff, TIFFTAG_EXTRASAMPLES, &count, &kinds) || count == 0) return true;
  if (kinds[0] == EXTRASAMPLE_ASSOCALPHA) return false;
  // A copy, because the pointer leads into the library's own array, which TIFFSetField replaces.
  std::vector<uint16_t> changed(kinds, kinds + count);
  // Once they are called multiplied, the library copies the colours through. Only the tag in
  // memory changes, not the file.
  if (kinds[0] == EXTRASAMPLE_UNASSALPHA) changed[0] = EXTRASAMPLE_ASSOCALPHA;
  return TIFFSetField(tiff, TIFFTAG_EXTRASAMPLES, count, changed.data());
}

/// What comes after the colours is a saved selection, which the library takes for their alpha.
bool HasSelection(TIFF* tiff) {
  uint16_t count = 0;
  const uint16_t* kinds = nullptr;
  return TIFFGetField(tiff, TIFFTAG_EXTRASAMPLES, &count, &kinds) && count > 0 &&
         kinds[0] == EXTRASAMPLE_UNSPECIFIED;
}

}  // namespace

bool JOV_ImageTiff::LoadFile(const JOV_Path& path) {
  const std::optional<std::string> data = path.ReadFile();
  return data && LoadMemory(*data);
}

bool JOV_ImageTiff::LoadMemory(std::string_view data) {
  Memory file{data};
  const Tiff tiff = Open(file);
  // The tags are read by now, so a colour table beyond the end shows here. Pixels that are cut off
  // stop the decoding below.
  if (!tiff || file.cutOff) return false;
  uint32_t width = 0, height = 0;
  uint16_t orientation = ORIENTATION_TOPLEFT;
  TIFFGetField(tiff.get(), TIFFTAG_IMAGEWIDTH, &width);
  TIFFGetField(tiff.get(), TIFFTAG_IMAGELENGTH, &height);
  TIFFGetField(tiff.get(), TIFFTAG_ORIENTATION, &orientation);
  JOV_Image image;
  if (!image.Create(width, height, 32)) return false;
  const bool straight = KeepStraightColors(tiff.get());
  // The library only mirrors, so it is asked for the rows as they lie.
  if (!TIFFReadRGBAImageOriented(tiff.get(), width, height,
                                 reinterpret_cast<uint32_t*>(image.GetData()), orientation, 1))
    return false;
  image.SetPremultiplied(!straight);
  image.Unpremultiply();
  if (HasSelection(tiff.get())) image.SetAlpha(1);
  image.SetResolution(ReadResolution(tiff.get(), TIFFTAG_XRESOLUTION),
                      ReadResolution(tiff.get(), TIFFTAG_YRESOLUTION));
  MakeUpright(image, orientation);
  // Only now does the object change, so every failure above leaves it as it was.
  JOV_Image::operator=(std::move(image));
  return true;
}

bool JOV_ImageTiff::IsForeignKind(std::string_view data) {
  Memory file{data};
  const Tiff tiff = Open(file);
  if (!tiff || file.cutOff) return false;
  TIFFRGBAImage image;
  char reason[1024];
  // Looks at the tags alone and refuses layouts it can't turn into RGBA, so no pixels are decoded
  // here.
  if (!TIFFRGBAImageBegin(&image, tiff.get(), 1, reason)) return true;
  TIFFRGBAImageEnd(&image);
  return false;
}

bool JOV_ImageTiff::SaveFile(const JOV_Image& image, const JOV_Path& path) {
  const std::string bytes = WriteTiffMemory(image);
  return !bytes.empty() && path.WriteFile(bytes, true);
}

std::string JOV_ImageTiff::WriteTiffMemory(const JOV_Image& image) {
  if (image.IsEmpty()) return {};
  std::string bytes;
  // Declared between the two it joins: the handle closes first, then this goes, then the string.
  Memory file{.written = &bytes};
  Tiff owner = Open(file);
  TIFF* tiff = owner.get();
  if (!tiff) return {};
  const bool hasAlpha = image.GetBitsPerPixel() == 32;
  TIFFSetField(tiff, TIFFTAG_IMAGEWIDTH, uint32_t(image.GetWidth()));
  TIFFSetField(tiff, TIFFTAG_IMAGELENGTH, uint32_t(image.GetHeight()));
  TIFFSetField(tiff, TIFFTAG_ORIENTATION, ORIENTATION_TOPLEFT);
  TIFFSetField(tiff, TIFFTAG_SAMPLESPERPIXEL, hasAlpha ? 4 : 3);
  TIFFSetField(tiff, TIFFTAG_BITSPERSAMPLE, 8);
  TIFFSetField(tiff, TIFFTAG_PLANARCONFIG, PLANARCONFIG_CONTIG);
  TIFFSetField(tiff, TIFFTAG_PHOTOMETRIC, PHOTOMETRIC_RGB);
  TIFFSetField(tiff, TIFFTAG_RESOLUTIONUNIT, RESUNIT_INCH);
  // Passed as double, which is what a variadic call makes of a float; a long would be misread.
  TIFFSetField(tiff, TIFFTAG_XRESOLUTION, double(image.GetResolutionX()));
  TIFFSetField(tiff, TIFFTAG_YRESOLUTION, double(image.GetResolutionX()));
  TIFFSetField(tiff, TIFFTAG_SAMPLEFORMAT, SAMPLEFORMAT_UINT);
  const uint16_t alpha = EXTRASAMPLE_UNASSALPHA;
  if (hasAlpha) TIFFSetField(tiff, TIFFTAG_EXTRASAMPLES, 1, &alpha);

  std::vector<uint8_t> row(4 * size_t(image.GetWidth()));
  for (long y = 0; y < image.GetHeight(); ++y) {
    if (hasAlpha)
      std::memcpy(row.data(), image.GetPixelPtr(0, y), row.size());
    else
      pixels::ReadColors(image, y, row.data());
    // The file's tag promises straight alpha, so the copy in `row` is divided back while the image
    // itself stays.
    if (image.IsPremultiplied()) pixels::Unpremultiply(row.data(), row.size() / 4);
    if (TIFFWriteScanline(tiff, row.data(), uint32_t(y), 0) < 0) return {};
  }
  // Reports a failed write, which TIFFClose has no result for.
  if (!TIFFFlush(tiff)) return {};
  // Closing can still write, so it comes before the string is returned.
  owner.reset();
  return bytes;
}

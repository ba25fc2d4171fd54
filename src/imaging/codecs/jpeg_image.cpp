/*
 * Decodes JPEG data into a picture and encodes pictures as JPEG through libjpeg, and finds a JPEG
 * stream among other bytes. Loading reads the header, checks the size it claims, reads the rows
 * straight into a new image, turns inks into RGB and only then moves the result into the object.
 * Errors holds the jump target and what the warnings told; the functions that drive the library
 * set the jump anew before their first call. Saved markers stay with the decompressor, for the
 * profile and the details.
 */
#include "imaging/codecs/jpeg_image.h"

#include <algorithm>
#include <cmath>
#include <csetjmp>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <vector>

#include <jerror.h>
#include <jpeglib.h>

#include "foundation/files/path.h"
#include "foundation/limits.h"
#include "imaging/codecs/exif.h"
#include "imaging/codecs/icc_transform.h"
#include "imaging/pixels.h"

// As with libpng, an error is a jump: functions that call setjmp have plain variables only.

namespace {

/// Later scans only add to those that the first one has.
long CountRows(const jpeg_decompress_struct& jpeg) {
  // An iMCU row is 8 lines times the largest vertical sampling factor: 5 of them at factor 2 make
  // 80 lines. The last one may reach below the picture, hence the minimum.
  const long rows = long(jpeg.input_iMCU_row) * jpeg.max_v_samp_factor * DCTSIZE;
  return jpeg.input_scan_number > 1 ? jpeg.image_height : std::min<long>(rows, jpeg.image_height);
}

struct Errors : jpeg_error_mgr {
  jmp_buf jump;
  bool endReached = false;
  // A scan ran out of data before its last block. Progressive scans that are absent altogether
  // leave no such trace.
  bool dataMissed = false;
  long rows = 0;  // read before the end

  Errors() {
    jpeg_std_error(this);
    error_exit = [](j_common_ptr codec) {
      std::longjmp(static_cast<Errors*>(codec->err)->jump, 1);
    };
    emit_message = [](j_common_ptr codec, int) {
      auto& errors = *static_cast<Errors*>(codec->err);
      // Only a decompressor's source gives this warning, so the cast holds though Writer uses
      // Errors too. The exchange keeps the count from the first time, since the library may warn
      // again as it goes on.
      if (errors.msg_code == JWRN_JPEG_EOF && !std::exchange(errors.endReached, true))
        errors.rows = CountRows(*reinterpret_cast<j_decompress_ptr>(codec));
      errors.dataMissed |= errors.msg_code == JWRN_HIT_MARKER;
    };
  }
};

struct Reader {
  Errors errors;
  jpeg_progress_mgr progress{};
  jpeg_decompress_struct jpeg{};
  ~Reader() { jpeg_destroy_decompress(&jpeg); }
};

/// Each scan of a progressive file goes over the whole picture, however few bytes it has.
void LimitScans(j_common_ptr codec) {
  // Scan 257 is the first refused. The jump out of ERREXIT1 ends in the setjmp of whichever
  // function is reading.
  constexpr int kMostScans = 256;
  if (reinterpret_cast<j_decompress_ptr>(codec)->input_scan_number > kMostScans || !limits::Step(0))
    ERREXIT1(codec, JERR_BAD_SCAN_SCRIPT, kMostScans);
}

bool ReadHeader(Reader& reader, std::string_view data) {
  jpeg_decompress_struct& jpeg = reader.jpeg;
  // Must be set before the decompressor is made, as that can fail already. The progress monitor
  // must come after, because creation clears its field.
  jpeg.err = &reader.errors;
  if (setjmp(reader.errors.jump)) return false;
  jpeg_create_decompress(&jpeg);
  reader.progress.progress_monitor = LimitScans;
  jpeg.progress = &reader.progress;
  jpeg_mem_src(&jpeg, reinterpret_cast<const unsigned char*>(data.data()), data.size());
  jpeg_save_markers(&jpeg, JPEG_APP0 + 1, 0xFFFF);  // EXIF
  jpeg_save_markers(&jpeg, JPEG_APP0 + 2, 0xFFFF);  // the ICC profile
  return jpeg_read_header(&jpeg, TRUE) == JPEG_HEADER_OK;
}

/// No Huffman code says a block of 64 pixels in less than a bit.
bool IsPlausible(const jpeg_decompress_struct& jpeg, size_t bytes) {
  const uint64_t pixels = uint64_t{jpeg.image_width} * jpeg.image_height;
  // At 8 codes a byte and 64 pixels a code, a byte covers 512 pixels, and the limit allows twice
  // that. A claim of 10000 by 10000 thus needs at least 97657 bytes before memory is set aside for
  // it. Arithmetic coding can spend less than a bit, so it is let through.
  return jpeg.arith_code || pixels <= bytes * 1024;
}

// Joins the profile's markers into one block from malloc, which the caller frees.
bool ReadProfile(Reader& reader, JOCTET*& profile, unsigned& length) {
  if (setjmp(reader.errors.jump)) return false;
  return jpeg_read_icc_profile(&reader.jpeg, &profile, &length);
}

bool ReadPixels(Reader& reader, JSAMPARRAY rows) {
  jpeg_decompress_struct& jpeg = reader.jpeg;
  if (setjmp(reader.errors.jump)) return false;
  jpeg_start_decompress(&jpeg);
  while (jpeg.output_scanline < jpeg.output_height)
    jpeg_read_scanlines(&jpeg, rows + jpeg.output_scanline,
                        jpeg.output_height - jpeg.output_scanline);
  // jpeg_finish_decompress is not called: it would drop the saved markers that ReadProfile and
  // ReadDetails still need.
  return true;
}

JOV_ImageJpg::Details ReadDetails(const jpeg_decompress_struct& jpeg) {
  JOV_ImageJpg::Details details;
  JOV_ExifReader exif;
  for (jpeg_saved_marker_ptr marker = jpeg.marker_list; marker; marker = marker->next)
    if (marker->marker == JPEG_APP0 + 1 &&
        exif.Open({reinterpret_cast<const char*>(marker->data), marker->data_length}))
      break;
  details.orientation = exif.GetOrientation();
  if (jpeg.density_unit == 1 || jpeg.density_unit == 2) {
    // Dots per centimetre become dots per inch: 118 * 2.54 = 299.72, rounded to 300.
    const double perInch = jpeg.density_unit == 1 ? 1 : 2.54;
    details.resolutionX = std::lround(jpeg.X_density * perInch);
    details.resolutionY = std::lround(jpeg.Y_density * perInch);
  } else {
    exif.GetResolution(details.resolutionX, details.resolutionY);
  }
  return details;
}

/// Four inks become red, green, blue and alpha in their place.
void ConvertInks(Reader& reader, JOV_Image& image, bool bInverted) {
  JOV_IccTransform transform;
  JOCTET* profile = nullptr;
  unsigned length = 0;
  if (ReadProfile(reader, profile, length))
    transform.OpenSourceProfile({reinterpret_cast<char*>(profile), length});
  // Little CMS works on its own copy of the bytes, so they can go before the transform is made.
  std::free(profile);
  transform.CreateTransform(JOV_IccTransform::kCmyk, JOV_IccTransform::kRgb);

  const auto width = size_t(image.GetWidth());
  std::vector<uint8_t> colors(3 * width);
  for (long y = 0; y < image.GetHeight(); ++y) {
    uint8_t* row = image.GetPixelPtr(0, y);
    if (bInverted)  // such files say how much paper is left
      for (size_t i = 0; i < 4 * width; ++i) row[i] = uint8_t(~row[i]);
    transform.Transform(row, colors.data(), width);
    for (size_t x = 0; x < width; ++x) {
      std::memcpy(row + 4 * x, &colors[3 * x], 3);
      row[4 * x + 3] = 255;
    }
  }
}

struct Writer {
  Errors errors;
  jpeg_compress_struct jpeg{};
  unsigned char* bytes = nullptr;
  unsigned long size = 0;
  // As the output grows, the library frees the buffer it outgrows but updates `bytes` only in
  // term_destination. Without that call, the old pointer would be freed a second time after an
  // error jump.
  ~Writer() {
    if (jpeg.dest) jpeg.dest->term_destination(&jpeg);  // tells where the bytes are by now
    jpeg_destroy_compress(&jpeg);
    std::free(bytes);
  }
};

/// `row` has room for one of the picture's, as red, green and blue.
bool Write(Writer& writer, const JOV_Image& image, const QV_IMAGE_SAVE_OPTIONS& options,
           JSAMPROW row) {
  jpeg_compress_struct& jpeg = writer.jpeg;
  jpeg.err = &writer.errors;
  if (setjmp(writer.errors.jump)) return false;
  jpeg_create_compress(&jpeg);
  jpeg_mem_dest(&jpeg, &writer.bytes, &writer.size);
  jpeg.image_width = JDIMENSION(image.GetWidth());
  jpeg.image_height = JDIMENSION(image.GetHeight());
  jpeg.input_components = 3;
  jpeg.in_color_space = JCS_RGB;
  jpeg_set_defaults(&jpeg);
  jpeg_set_quality(&jpeg, int(std::clamp(options.nQuality, 0L, 100L)), TRUE);
  // At 72 both ways the header is left without a unit, and ReadDetails then asks EXIF instead.
  if (options.nResolutionX != 72 || options.nResolutionY != 72) {
    jpeg.density_unit = 1;
    jpeg.X_density = UINT16(std::clamp(options.nResolutionX, 1L, 65535L));
    jpeg.Y_density = UINT16(std::clamp(options.nResolutionY, 1L, 65535L));
  }
  jpeg_start_compress(&jpeg, TRUE);
  for (long y = 0; y < image.GetHeight(); ++y) {
    pixels::ReadColors(image, y, row);
    jpeg_write_scanlines(&jpeg, &row, 1);
  }
  jpeg_finish_compress(&jpeg);
  return true;
}

}  // namespace

bool JOV_ImageJpg::LoadFile(const JOV_Path& path) {
  const std::optional<std::string> data = path.ReadFile();
  return data && LoadMemory(*data);
}

bool JOV_ImageJpg::LoadMemory(std::string_view data, bool bRawInks) {
  Reader reader;
  jpeg_decompress_struct& jpeg = reader.jpeg;
  const auto fail = [&] {
    m_nLastError = reader.errors.msg_code;
    return false;
  };
  m_nLastError = 0;
  if (!ReadHeader(reader, data) || !IsPlausible(jpeg, data.size())) return fail();
  const bool hasInks = jpeg.out_color_space == JCS_CMYK;
  if (!hasInks) jpeg.out_color_space = JCS_RGB;

  JOV_Image image;
  if (!image.Create(jpeg.image_width, jpeg.image_height, hasInks ? 32 : 24)) return fail();
  std::vector<JSAMPROW> rows(jpeg.image_height);
  for (size_t y = 0; y < rows.size(); ++y) rows[y] = image.GetPixelPtr(0, long(y));
  if (!ReadPixels(reader, rows.data())) return fail();
  if (hasInks && !bRawInks) ConvertInks(reader, image, jpeg.saw_Adobe_marker);

  Create(image.GetWidth(), image.GetHeight(), image.GetBitsPerPixel(), image.DetachData());
  m_Details = ReadDetails(jpeg);
  // A file that lacks nothing but its end marker is whole.
  m_Details.cutOff = reader.errors.endReached &&
                     (reader.errors.dataMissed || jpeg.progressive_mode || jpeg.arith_code);
  m_Details.rows = m_Details.cutOff ? reader.errors.rows : GetHeight();
  return true;
}

bool JOV_ImageJpg::SaveFile(const QV_IMAGE_SAVE_OPTIONS& options, const JOV_Image& image,
                            const JOV_Path& path) {
  const std::string bytes = WriteJpegMemory(image, options);
  return !bytes.empty() && path.WriteFile(bytes, true);
}

std::string JOV_ImageJpg::WriteJpegMemory(const JOV_Image& image,
                                          const QV_IMAGE_SAVE_OPTIONS& options) {
  if (image.IsEmpty()) return {};
  // Lives here and not in Write, where an error jump would skip its destructor.
  std::vector<JSAMPLE> row(3 * size_t(image.GetWidth()));
  Writer writer;
  if (!Write(writer, image, options, row.data())) return {};
  return {reinterpret_cast<char*>(writer.bytes), writer.size};
}

std::string_view FindJpegStream(std::string_view data) {
  const size_t first = data.find("\xFF\xD8");
  const size_t end = first == data.npos ? first : data.find("\xFF\xD9", first + 2);
  if (end == data.npos) return {};
  // Goes back to the last start before that end, which picks the inner of two nested streams: with
  // starts at 0 and 10 and an end at 50, the 42 bytes from 10 on are returned.
  const size_t start = data.rfind("\xFF\xD8", end);
  return data.substr(start, end + 2 - start);
}

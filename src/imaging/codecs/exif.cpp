/*
 * Reads the resolution and orientation of an EXIF block with libexif, and turns pictures upright
 * by such an orientation. Opening copies plain numbers out of the first directory, so the
 * library's data is freed before it returns. A resolution that can't be read becomes 0, and an
 * orientation outside 1 to 8 becomes 1.
 */
#include "imaging/codecs/exif.h"

#include <memory>

#include <libexif/exif-data.h>

#include "imaging/image.h"

bool JOV_ExifReader::Open(std::string_view block) {
  if (!block.starts_with(std::string_view("Exif\0\0", 6))) return false;
  const std::unique_ptr<ExifData, decltype(&exif_data_unref)> data(exif_data_new(),
                                                                   exif_data_unref);
  if (!data) return false;
  // Or the library would make up the tags that are missing.
  exif_data_unset_option(data.get(), EXIF_DATA_OPTION_FOLLOW_SPECIFICATION);
  exif_data_load_data(data.get(), reinterpret_cast<const unsigned char*>(block.data()),
                      unsigned(block.size()));
  const ExifByteOrder order = exif_data_get_byte_order(data.get());
  const auto read = [&](ExifTag tag) -> long {
    const ExifEntry* entry = exif_content_get_entry(data->ifd[EXIF_IFD_0], tag);
    if (!entry || !entry->data) return 0;
    // An entry that is too short or of another type counts as missing, since the library's getters
    // aren't told how many bytes there are.
    if (entry->format == EXIF_FORMAT_SHORT && entry->size >= 2)
      return exif_get_short(entry->data, order);
    if (entry->format != EXIF_FORMAT_RATIONAL || entry->size < 8) return 0;
    const ExifRational value = exif_get_rational(entry->data, order);
    // Fractions are cut off, and a denominator of 0 must not be divided by.
    return value.denominator ? value.numerator / value.denominator : 0;
  };
  m_nResolutionX = read(EXIF_TAG_X_RESOLUTION);
  m_nResolutionY = read(EXIF_TAG_Y_RESOLUTION);
  const long orientation = read(EXIF_TAG_ORIENTATION);
  m_nOrientation = orientation >= 1 && orientation <= 8 ? int(orientation) : 1;
  return true;
}

bool JOV_ExifReader::GetResolution(long& x, long& y) const {
  if (m_nResolutionX <= 0 || m_nResolutionY <= 0) return false;
  x = m_nResolutionX;
  y = m_nResolutionY;
  return true;
}

void MakeUpright(JOV_Image& image, int orientation) {
  if (orientation == 2) image.FlipHorizontal();
  if (orientation == 3) image.Rotate90(180);
  // 5 and 7 are mirrored before the quarter turn below; the other way round they would come out
  // upside down.
  if (orientation == 4 || orientation == 5 || orientation == 7) image.FlipVertical();
  if (orientation < 5 || orientation > 8) return;
  image.Rotate90(orientation <= 6 ? 90 : 270);
  // A quarter turn swaps the sides, so the two resolutions have to change places as well.
  image.SetResolution(image.GetResolutionY(), image.GetResolutionX());
}

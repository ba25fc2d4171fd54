/*
 * Pictures are recognised by their first bytes and decoded into a JOV_Image. A table gives each
 * format a probe and a decode function; FindFormat returns the first row whose probe agrees, and
 * an importer keeps a reference to that row. LoadMemory fills the importer's picture, which
 * ReadImage then copies in part or whole and TakeImage gives away, so loading has to come first.
 * LoadPictureData runs through these steps in one call.
 */
#include "imaging/media_importer.h"

#include <cstring>

#include "foundation/files/path.h"
#include "imaging/codecs/bmp_image.h"
#include "imaging/codecs/exif.h"
#include "imaging/codecs/gif_decoder.h"
#include "imaging/codecs/jpeg_image.h"
#include "imaging/codecs/tiff_image.h"
#include "imaging/png_image.h"

namespace {

template <class Codec>
bool Decode(std::string_view data, JOV_Image& image) {
  Codec decoded;
  if (!decoded.LoadMemory(data)) return false;
  image = std::move(decoded);
  return true;
}

bool DecodeGif(std::string_view data, JOV_Image& image) {
  return JOV_GifDecoder().DecodeMemory(data, image);
}

bool DecodeJpeg(std::string_view data, JOV_Image& image) {
  JOV_ImageJpg decoded;
  // Loading can succeed for a picture that is cut off, so that is asked separately and refused.
  if (!decoded.LoadMemory(data) || decoded.GetDetails().cutOff) return false;
  const JOV_ImageJpg::Details details = decoded.GetDetails();
  image = std::move(decoded);
  image.SetResolution(details.resolutionX, details.resolutionY);
  MakeUpright(image, details.orientation);
  return true;
}

/// What isn't seen is white, for those who drop the alpha.
bool DecodePng(std::string_view data, JOV_Image& image) {
  JOV_ImagePng decoded;
  if (!decoded.LoadStraight(data)) return false;
  image = std::move(decoded);
  // Without alpha bytes, steps of four would take a colour for the alpha.
  if (image.GetBitsPerPixel() != 32) return true;
  for (uint8_t *pixel = image.GetData(), *end = pixel + image.GetSize(); pixel < end; pixel += 4)
    if (pixel[3] == 0) std::memset(pixel, 255, 3);
  return true;
}

bool IsBmp(std::string_view start) { return start.size() >= 8 && start.starts_with("BM"); }
bool IsPng(std::string_view start) { return start.starts_with("\x89PNG\r\n\x1A\n"); }
bool IsJpeg(std::string_view start) { return start.starts_with("\xFF\xD8\xFF"); }
bool IsTiff(std::string_view start) {
  if (start.size() < 8) return false;
  // The first two letters tell the byte order: after II the low byte of the version comes first,
  // at 2, and after MM last, at 3. Plain TIFF has 42, BigTIFF 43.
  const char version = start.starts_with("II") ? start[2] : start.starts_with("MM") ? start[3] : 0;
  return version == 42 || version == 43;
}

/// As much of it as tells the format.
std::string ReadStart(const JOV_Path& path) {
  std::string start(64, 0);
  const JOV_File file = path.OpenFile("rb");
  start.resize(file ? std::fread(start.data(), 1, start.size(), file.get()) : 0);
  return start;
}

}  // namespace

const char* FindForeignFormat(const JOV_Path& path) {
  const std::string start = ReadStart(path);
  // Twelve bytes let the words at 0, 4 and 8 be compared; compare throws when it starts beyond the
  // end.
  if (start.size() < 12) return nullptr;
  const auto has = [&start](size_t at, std::string_view word) {
    return start.compare(at, word.size(), word) == 0;
  };
  if (has(0, "RIFF") && has(8, "WEBP")) return "WebP";
  if (!has(4, "ftyp")) return nullptr;
  // A video begins so, too, and the first of the names may only say that this is a picture.
  const size_t end = std::min<size_t>(start.size(), uint8_t(start[3]));
  // The box begins with its size, high byte first, so a size of 28 puts names at 8, 16, 20 and 24.
  // At 12 is a version number, which is compared along with them. The first known name decides.
  for (size_t at = 8; at < end; at += 4) {
    if (has(at, "avif") || has(at, "avis")) return "AVIF";
    if (has(at, "hei") || has(at, "hev")) return "HEIC";
  }
  return nullptr;
}

std::span<const JOV_MediaImporter::Format> JOV_MediaImporterManager::GetFormats() {
  using Importer = JOV_MediaImporter;
  // Static, because FindFormat hands out pointers into the table and importers keep references to
  // its rows.
  static const Importer::Format formats[] = {
      {Importer::kBmp, "BMP", {"bmp"}, IsBmp, Decode<JOV_ImageBmp>},
      {Importer::kGif, "GIF", {"gif"}, JOV_GifDecoder::Probe, DecodeGif},
      {Importer::kPng, "PNG", {"png"}, IsPng, DecodePng},
      {Importer::kJpeg, "Jpeg", {"jpg", "jpeg", "jfif"}, IsJpeg, DecodeJpeg},
      {Importer::kTiff, "TIFF", {"tif", "tiff"}, IsTiff, Decode<JOV_ImageTiff>},
  };
  return formats;
}

const JOV_MediaImporter::Format* JOV_MediaImporterManager::FindFormat(std::string_view start) {
  for (const auto& format : GetFormats())
    if (format.probe(start)) return &format;
  return nullptr;
}

std::unique_ptr<JOV_MediaImporter> JOV_MediaImporterManager::FindImporter(const JOV_Path& path) {
  const auto* format = FindFormat(ReadStart(path));
  return format ? std::make_unique<JOV_MediaImporter>(*format) : nullptr;
}

bool JOV_MediaImporter::LoadFile(const JOV_Path& path) {
  return LoadMemory(path.ReadFile().value_or(""));
}

bool JOV_MediaImporter::LoadMemory(std::string_view data) {
  // Dropped first, so that a failed load doesn't leave the previous picture to be read.
  m_Image = {};
  if (!m_Format.decode(data, m_Image)) return false;
  constexpr long kLeast = 10;  // some programs write 1 and mean nothing by it
  // Each direction is judged alone: 1 x 300 becomes 72 x 300, while 10 stays.
  const auto orUsual = [](long resolution) { return resolution >= kLeast ? resolution : 72; };
  m_Image.SetResolution(orUsual(m_Image.GetResolutionX()), orUsual(m_Image.GetResolutionY()));
  return true;
}

void JOV_MediaImporter::GetSize(long& width, long& height) const {
  width = m_Image.GetWidth();
  height = m_Image.GetHeight();
}

void JOV_MediaImporter::GetResolution(long& x, long& y) const {
  x = m_Image.GetResolutionX();
  y = m_Image.GetResolutionY();
}

bool JOV_MediaImporter::GetInfo(QV_MEDIA_INFO& info) const {
  if (m_Image.IsEmpty()) return false;
  info = {m_Image.GetWidth(), m_Image.GetHeight(), m_Image.GetBitsPerPixel(), m_Format.name};
  return true;
}

bool JOV_MediaImporter::ReadImage(JOV_Image& image, const JOV_Rect<long>* area,
                                  int bitsPerPixel) const {
  const JOV_Rect<long> part = area ? Intersect(*area, m_Image.GetRect()) : m_Image.GetRect();
  if (bitsPerPixel == 0) bitsPerPixel = m_Image.GetBitsPerPixel();
  JOV_Image copy;
  // The depth is settled by now, so an 8-bit picture is refused for a wish of 0 too.
  if (m_Image.IsEmpty() || bitsPerPixel < 24 ||
      !copy.Create(part.Width(), part.Height(), bitsPerPixel))
    return false;
  if (bitsPerPixel == m_Image.GetBitsPerPixel()) {
    for (long y = 0; y < part.Height(); ++y)
      std::memcpy(copy.GetPixelPtr(0, y), m_Image.GetPixelPtr(part.left, part.top + y),
                  copy.GetRowBytes());
  } else {
    // Create leaves the pixels undefined and Blit copies colours, so the opacity of a 32-bit copy
    // is set beforehand.
    copy.SetAlpha(1);
    m_Image.Blit(copy, -part.left, -part.top);
  }
  copy.SetFlag(m_Image.GetFlag());
  copy.SetResolution(m_Image.GetResolutionX(), m_Image.GetResolutionY());
  image = std::move(copy);
  return true;
}

bool JOV_MediaImporter::TakeImage(JOV_Image& image) {
  if (m_Image.IsEmpty()) return false;
  // A plain move would take the pixels but leave the old width and height for GetSize to report. A
  // second call returns false.
  image = std::exchange(m_Image, {});
  return true;
}

bool LoadPictureFile(const JOV_Path& path, JOV_Image& image, int bitsPerPixel) {
  // This looks at the first 64 bytes, so a file of another kind isn't read whole.
  return JOV_MediaImporterManager::FindImporter(path) &&
         LoadPictureData(path.ReadFile().value_or(""), image, bitsPerPixel);
}

bool LoadPictureData(std::string_view data, JOV_Image& image, int bitsPerPixel) {
  const JOV_MediaImporter::Format* format = JOV_MediaImporterManager::FindFormat(data);
  if (!format) return false;
  JOV_MediaImporter importer(*format);
  QV_MEDIA_INFO info;
  if (!importer.LoadMemory(data) || !importer.GetInfo(info)) return false;
  // A picture of the right depth is moved out without a copy. ReadImage converts the others and
  // refuses fewer than 24 bits.
  const bool asItIs = bitsPerPixel == 0 || bitsPerPixel == info.nBitsPerPixel;
  return asItIs ? importer.TakeImage(image) : importer.ReadImage(image, nullptr, bitsPerPixel);
}

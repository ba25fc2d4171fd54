/*
 * Keeps placed pictures as file bytes or decoded pixels, and draws them through cairo from copies
 * at halved sizes. FromFile and ReadBinary lead to FromData, which keeps uncropped JPEG and PNG
 * bytes and passes other pixels to FromImage. Those pixels stay in Contents until GetData has
 * encoded them, so readers ask GetImage first and turn to the data when it returns null. Paint
 * gets a fitting size from GetSurface and hands it to SetSourceSurface. The mutex guards the image
 * and the map of sizes, while encoding and resampling run outside it.
 */
#include "document/pictures/picture.h"

#include <algorithm>
#include <atomic>
#include <cmath>
#include <map>
#include <mutex>

#include <cairo.h>

#include "document/paths/path_polygons.h"
#include "foundation/binary/bit_reader.h"
#include "foundation/binary/bit_stream.h"
#include "geometry/plane.h"
#include "graphics/gfx_context2d.h"
#include "imaging/media_importer.h"
#include "imaging/pixels.h"
#include "imaging/png_image.h"
#include "imaging/resample.h"

namespace {

using Surface = JOV_VektPicture::Surface;
using SurfacePtr = std::shared_ptr<const Surface>;

/// Enough for a picture that fills the window; larger sizes are decoded when they are wanted.
constexpr long kFirstLongestSide = 2048;

// Never below 1, so a thin picture keeps a row: 3000 by 2 halved three times is 375 by 1.
long Halved(long length, int times) { return std::max(1L, length >> times); }

// Counts until the longer side fits: 5000 against 2048 goes 5000, 2500, 1250, which makes 2. The
// limit must be at least 1, since Halved goes no lower and the loop would not end.
int CountHalvings(JOV_Point<long> size, long longestSide) {
  int times = 0;
  while (Halved(std::max(size.x, size.y), times) > longestSide) ++times;
  return times;
}

// Null when there are no pixels, be it that the image came empty or that the reduction left
// nothing.
SurfacePtr MakeSurface(const JOV_Image& image, int halvings) {
  const long width = Halved(image.GetWidth(), halvings);
  const long height = Halved(image.GetHeight(), halvings);
  JOV_Image reduced;
  if (halvings > 0) image.ResizeInto(reduced, width, height, false);
  const JOV_Image& source = halvings > 0 ? reduced : image;
  if (source.IsEmpty()) return nullptr;
  const auto count = size_t(width * height);
  auto words = std::make_unique_for_overwrite<uint8_t[]>(4 * count);
  pixels::ToSurface(source.GetData(), source.GetBitsPerPixel(), words.get(), count);
  // Looked up once here, so that SetSourceSurface can pick a cairo format without alpha for opaque
  // pixels.
  const bool opaque = !pixels::HasTransparency(words.get(), count);
  return std::make_shared<Surface>(Surface{width, height, opaque, std::move(words)});
}

}  // namespace

struct JOV_VektPicture::Contents {
  std::once_flag encoded;
  std::string data;  // never changed once `image` is gone

  std::mutex mutex;                        // for the rest
  std::shared_ptr<const JOV_Image> image;  // until there are data
  std::map<int, SurfacePtr> surfaces;      // by how often the sides were halved

  // Hands out a share of the image, so a caller can go on reading the pixels without the lock
  // after GetData has let go of them.
  std::shared_ptr<const JOV_Image> GetImage() {
    const std::lock_guard lock(mutex);
    return image;
  }
};

JOV_VektPicture::JOV_VektPicture(const JOV_Image& image, DataType type)
    : m_Size(image.GetWidth(), image.GetHeight()),
      m_Resolution(image.GetResolutionX(), image.GetResolutionY()),
      m_nDataType(type),
      m_pContents(std::make_unique<Contents>()) {
  // Atomic, as pictures can be made on several threads at once. The first number is 1.
  static std::atomic<uint64_t> last = 0;
  m_nNumber = ++last;
  if (m_Resolution.x <= 0) m_Resolution.x = 72;
  if (m_Resolution.y <= 0) m_Resolution.y = 72;
}

JOV_VektPicture::~JOV_VektPicture() = default;

JOV_VektPicture::Ptr JOV_VektPicture::FromFile(const JOV_Path& path, const JOV_Rect<long>* crop) {
  if (!JOV_MediaImporterManager::FindImporter(path)) return nullptr;
  return FromData(path.ReadFile().value_or(""), crop);
}

JOV_VektPicture::Ptr JOV_VektPicture::FromData(std::string bytes, const JOV_Rect<long>* crop) {
  const JOV_MediaImporter::Format* format = JOV_MediaImporterManager::FindFormat(bytes);
  if (!format) return nullptr;
  JOV_MediaImporter importer(*format);
  JOV_Image image;
  if (!importer.LoadMemory(bytes) ||
      !(crop ? importer.ReadImage(image, crop, 0) : importer.TakeImage(image)))
    return nullptr;
  const bool isJpeg = format->kind == JOV_MediaImporter::kJpeg;
  if (crop || !(isJpeg || format->kind == JOV_MediaImporter::kPng))
    return FromImage(std::move(image));

  const Ptr picture(new JOV_VektPicture(image, isJpeg ? kJpeg : kPng));
  // The pixels are decoded at this point anyway, so the first size for drawing is made from them:
  // 6000 by 4000 becomes 1500 by 1000 after 2 halvings. Nobody else has the picture yet, so no
  // lock is needed.
  const int halvings = CountHalvings(picture->m_Size, kFirstLongestSide);
  picture->m_pContents->surfaces[halvings] = MakeSurface(image, halvings);
  // The image in Contents stays null, which tells GetData and Decode to go by these bytes.
  picture->m_pContents->data = std::move(bytes);
  return picture;
}

JOV_VektPicture::Ptr JOV_VektPicture::FromImage(JOV_Image image) {
  if (image.IsEmpty()) return nullptr;
  image.Unpremultiply();
  // Decode promises 24 or 32 bits, so 8-bit pixels are turned into colours row by row.
  if (image.GetBitsPerPixel() == 8) {
    JOV_Image colored;
    colored.Create(image.GetWidth(), image.GetHeight(), 24);
    for (long y = 0; y < image.GetHeight(); ++y)
      pixels::ReadColors(image, y, colored.GetPixelPtr(0, y));
    image.Create(colored.GetWidth(), colored.GetHeight(), 24, colored.DetachData());
  }
  const Ptr picture(new JOV_VektPicture(image, kPng));
  image.SetResolution(picture->m_Resolution.x, picture->m_Resolution.y);
  picture->m_pContents->image = std::make_shared<JOV_Image>(std::move(image));
  return picture;
}

const std::string& JOV_VektPicture::GetData() const {
  Contents& contents = *m_pContents;
  // The first caller encodes while others who want the data wait. Pictures that came as a file
  // have no image and leave at once.
  std::call_once(contents.encoded, [&contents] {
    const auto image = contents.GetImage();
    if (!image) return;
    contents.data = JOV_ImagePng::WritePngMemory(*image);  // while others go on drawing
    // The image goes only after the data are complete, so whoever finds it gone under the lock can
    // read them without one. If encoding gave nothing, the image stays for drawing and Decode.
    const std::lock_guard lock(contents.mutex);
    if (!contents.data.empty()) contents.image = nullptr;
  });
  return contents.data;
}

JOV_Image JOV_VektPicture::Decode() const {
  if (const auto image = m_pContents->GetImage()) return *image;
  JOV_Image image;
  LoadPictureData(m_pContents->data, image);
  return image;
}

void JOV_VektPicture::WriteBinary(JOV_BitStream& stream) const {
  stream.WriteUInt8(uint8_t(m_nDataType));
  stream.WriteUInt32(uint32_t(GetData().size()));
  stream.WriteBytes(GetData());
}

JOV_VektPicture::Ptr JOV_VektPicture::ReadBinary(JOV_BitReader& reader) {
  const uint8_t type = reader.ReadByte();
  // Read even for type 0, so that the reader ends up behind the picture. Other type values aren't
  // used, since FromData tells the format from the bytes.
  std::string bytes = reader.ReadBytes(reader.ReadUInt32());
  return type == 0 ? nullptr : FromData(std::move(bytes));
}

std::shared_ptr<const Surface> JOV_VektPicture::GetSurface(JOV_GfxContext2d& context,
                                                           const Matrix3x3& matrix,
                                                           long longestSide) const {
  const auto getDeviceLength = [&context](double dx, double dy) {
    cairo_user_to_device_distance(context.GetCairo(), &dx, &dy);
    return std::hypot(dx, dy) * context.GetScale();
  };
  // Device pixels to one pixel of the picture, along the axis that is stretched more, so that
  // neither gets too few.
  double scale =
      std::max(getDeviceLength(matrix.m11, matrix.m12), getDeviceLength(matrix.m21, matrix.m22));
  if (!context.GetData()) scale = 1;  // a printer or a file, which is looked at in any size
  // Halves on while a pixel still covers no more than one device pixel. At a scale of 0.2 that
  // gives 0.4, then 0.8, and stops before 1.6, so 2 halvings. The bound of a single pixel ends the
  // loop for a scale of 0.
  int halvings = CountHalvings(m_Size, longestSide);
  while (halvings < CountHalvings(m_Size, 1) && std::ldexp(scale, halvings + 1) <= 1) ++halvings;

  Contents& contents = *m_pContents;
  SurfacePtr larger;
  {
    const std::lock_guard lock(contents.mutex);
    // The entry before the first smaller size is the wanted one or the next larger. With 0 and 3
    // in the map, a wish for 2 finds 0 and is resampled from it, which saves decoding.
    auto next = contents.surfaces.upper_bound(halvings);
    if (next != contents.surfaces.begin()) {
      if ((--next)->first == halvings) return next->second;
      larger = next->second;
    }
  }
  SurfacePtr made;
  if (larger) {
    const long width = Halved(m_Size.x, halvings), height = Halved(m_Size.y, halvings);
    made = std::make_shared<Surface>(Surface{
        width, height, larger->opaque,
        ResampleImage(larger->pixels.get(), larger->width, larger->height, 4, width, height)});
  } else {
    const auto image = contents.GetImage();
    made = image ? MakeSurface(*image, halvings) : MakeSurface(Decode(), halvings);
  }
  // Two threads may have made the same size meanwhile; the first one stored is kept and both
  // return it. A failure isn't stored, so the next call tries again.
  const std::lock_guard lock(contents.mutex);
  return made ? contents.surfaces.emplace(halvings, made).first->second : nullptr;
}

void JOV_VektPicture::Paint(JOV_GfxContext2d& context, const Matrix3x3& matrix,
                            double alpha) const {
  // Only what is in sight, which also keeps a picture under a strong zoom within cairo's reach.
  cairo_t* cairo = context.GetCairo();
  JOV_Rect<double> sight;
  cairo_clip_extents(cairo, &sight.left, &sight.top, &sight.right, &sight.bottom);
  // A polygon, because a clip seen through a turned matrix lies aslant in the picture; its
  // bounding box, a pixel wider all round, is what gets painted.
  Polygons inPicture{RectToPolygon(sight)};
  polygons::Transform(inPicture, matrix.Inverse());
  const JOV_Rect<double> seen = Intersect(Grown(polygons::GetBounds(inPicture), 1),
                                          JOV_Rect<double>(JOV_Rect(0L, 0L, m_Size.x, m_Size.y)));
  if (sight.IsEmpty() || seen.IsEmpty()) return;

  context.Save();
  // From the unit square to the picture's full size and on to the context, so it doesn't matter
  // which of the sizes GetSurface returns.
  const Matrix3x3 whole = Matrix3x3::Scale(double(m_Size.x), double(m_Size.y)) * matrix;
  if (SetSourceSurface(context, GetSurface(context, matrix), whole, false)) {
    cairo_new_path(cairo);
    for (const JOV_Point<double> corner : RectToPolygon(seen))
      context.LineTo(matrix.Map(corner).x, matrix.Map(corner).y);
    context.ClosePath();
    // The source goes on beyond the picture with its edge pixels, and painting fills the whole
    // clip, so this clip is what ends the picture at its border.
    context.Clip();
    cairo_paint_with_alpha(cairo, alpha);
  }
  context.Restore();
}

bool SetSourceSurface(JOV_GfxContext2d& context, SurfacePtr surface, const Matrix3x3& matrix,
                      bool bRepeat) {
  if (!surface || !matrix.IsInvertible()) return false;
  const auto width = double(surface->width), height = double(surface->height);
  // A cairo pattern matrix leads from the context's coordinates to the source, hence the inverse:
  // back to the unit square, then up to the surface's pixels.
  const Matrix3x3 m = matrix.Inverse() * Matrix3x3::Scale(width, height);
  cairo_matrix_t toPixels{m.m11, m.m12, m.m21, m.m22, m.m31, m.m32};
  // cairo never draws again after it was given a source that shrinks beyond its numbers.
  for (JOV_Point<double> step : {JOV_Point(1.0, 0.0), JOV_Point(0.0, 1.0)}) {
    cairo_device_to_user_distance(context.GetCairo(), &step.x, &step.y);
    cairo_matrix_transform_distance(&toPixels, &step.x, &step.y);
    const double length = std::hypot(step.x, step.y);
    // The length is how many surface pixels one device pixel spans. A surface 2000 wide squeezed
    // into a quarter of a device pixel would span 8000 and is refused. Put this way round, the
    // test also turns away a length that is not a number.
    if (!(length < 4096 && length > 1e-6)) return false;
  }

  // cairo's own surfaces belong to one thread, so each drawing gets one around the shared pixels.
  cairo_surface_t* source = cairo_image_surface_create_for_data(
      surface->pixels.get(), surface->opaque ? CAIRO_FORMAT_RGB24 : CAIRO_FORMAT_ARGB32,
      int(surface->width), int(surface->height), int(4 * surface->width));
  static const cairo_user_data_key_t kOwner{};
  // Cairo doesn't copy the pixels, and the context may hold the source long after this returns. A
  // share of them is therefore tied to the cairo surface and released with it.
  auto owner = std::make_unique<SurfacePtr>(std::move(surface));
  const auto release = [](void* held) { delete static_cast<SurfacePtr*>(held); };
  // Success is zero. On failure the share stays with the unique_ptr, which frees it, and the
  // surface is not used as a source.
  const bool owned = !cairo_surface_set_user_data(source, &kOwner, owner.get(), release);
  if (owned) (void)owner.release();
  cairo_pattern_t* pattern = cairo_pattern_create_for_surface(source);
  cairo_pattern_set_matrix(pattern, &toPixels);
  cairo_pattern_set_extend(pattern, bRepeat ? CAIRO_EXTEND_REPEAT : CAIRO_EXTEND_PAD);
  cairo_pattern_set_filter(pattern, CAIRO_FILTER_BILINEAR);
  const bool usable = owned && !cairo_pattern_status(pattern);
  if (usable) cairo_set_source(context.GetCairo(), pattern);
  // Drops only this function's references; the context keeps its own to a source that was set.
  cairo_pattern_destroy(pattern);
  cairo_surface_destroy(source);
  return usable;
}

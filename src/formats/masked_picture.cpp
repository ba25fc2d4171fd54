#include "formats/masked_picture.h"

#include <cstring>
#include <map>
#include <optional>
#include <set>

#include "document/objects/artwork.h"
#include "document/paths/path_polygons.h"
#include "document/pictures/image_object.h"
#include "foundation/limits.h"
#include "geometry/plane.h"
#include "geometry/polygons.h"
#include "imaging/image.h"

namespace {

using Object = JOV_VektObject;
using Picture = JOV_VektObjectImage;
using Point = JOV_Point<double>;

/// A picture and all that hides some of it. The clips are rectangles, turned or not.
struct Layers {
  Picture* picture = nullptr;
  Polygons clips;
  std::vector<const Picture*> masks;
  Polygons maskClips;
};

/// Nothing for a clip that is more than one rectangle.
std::optional<Polygon> FindCorners(const Object& clip) {
  constexpr double kSlack = 0.1;
  Polygon corners;
  bool isPlain = clip.GetPathCount() == 1;
  clip.VisitTree([&](const Object& part) {
    isPlain &= part.GetClipType() == Object::kNoClip;
    for (const auto& path : part.GetOwnPaths().GetPaths())
      path->VisitSegments([&](const JOV_VektPath::Segment& side) {
        isPlain &= !side.IsCurve();
        const Point from = side.start->Position();
        if (!IsNear(from, side.end->Position(), kSlack)) corners.push_back(from);
      });
  });
  const bool isRectangle = isPlain && corners.size() == 4 &&
                           IsNear(corners[0] + corners[2], corners[1] + corners[3], kSlack);
  return isRectangle ? std::optional(corners) : std::nullopt;
}

Polygon GetFrame(const Picture& picture) {
  const JOV_VektPicture& pixels = *picture.GetPicture();
  Polygons frame{RectToPolygon(JOV_Rect(0L, 0L, pixels.GetWidth(), pixels.GetHeight()))};
  polygons::Transform(frame, picture.GetImageMatrix());
  return frame[0];
}

/// Nothing unless the object holds a single picture, and each mask in it too.
std::optional<Layers> FindLayers(Object& object) {
  limits::Check();
  if (!object.IsVisible()) return std::nullopt;
  if (Picture* picture = AsImage(object); picture && picture->GetPicture()) return Layers{picture};
  const Object::ClipType type = object.GetClipType();
  const auto& children = object.GetChildren();
  if (children.size() != (type == Object::kNoClip ? 1 : 2)) return std::nullopt;
  std::optional<Layers> layers = FindLayers(*children[0]);
  if (!layers || type == Object::kNoClip) return layers;
  if (type == Object::kClipPath) {
    const std::optional<Polygon> corners = FindCorners(*children[1]);
    if (!corners) return std::nullopt;
    layers->clips.push_back(*corners);
    return layers;
  }
  const std::optional<Layers> mask = FindLayers(*children[1]);
  if (!mask) return std::nullopt;
  layers->masks.push_back(mask->picture);
  layers->masks.insert(layers->masks.end(), mask->masks.begin(), mask->masks.end());
  polygons::Append(layers->maskClips, mask->clips);
  polygons::Append(layers->maskClips, mask->maskClips);
  return layers;
}

/// How much is seen of each pixel of a row.
using Shares = std::vector<float>;

/// The common part of some rectangles, in pixels.
class Area {
 public:
  Area(const Polygons& rectangles, JOV_Point<long> size) {
    const JOV_Rect<double> middles(0.5, 0.5, double(size.x) - 0.5, double(size.y) - 0.5);
    for (const Polygon& corners : rectangles) {
      const double turn = Cross(corners[1] - corners[0], corners[2] - corners[1]) < 0 ? -1 : 1;
      for (size_t i = 0; i < corners.size(); ++i) {
        const Point along = Unit(corners[(i + 1) % corners.size()] - corners[i]) * turn;
        const Side side{{-along.y, along.x}, corners[i]};
        const auto isOutside = [&side](Point at) { return side.GetDepth(at) < 0; };
        if (std::ranges::any_of(RectToPolygon(middles), isOutside)) m_vSides.push_back(side);
      }
    }
  }

  /// Hides what lies outside. The edge is as soft as half a pixel.
  void Dim(Shares& row, long y) const {
    for (const Side& side : m_vSides)
      for (size_t x = 0; x < row.size(); ++x) {
        const double depth = side.GetDepth({double(x) + 0.5, double(y) + 0.5});
        row[x] *= float(std::clamp(1 + 2 * depth, 0.0, 1.0));
      }
  }

 private:
  struct Side {
    Point inwards;
    Point start;
    double GetDepth(Point at) const { return Dot(inwards, at - start); }
  };
  std::vector<Side> m_vSides;  // that any pixel lies beyond
};

/// What a mask lets through, in one byte for each of its pixels.
class Light {
 public:
  Light(const Picture& mask, const Matrix3x3& toPage)
      : m_mToMask(toPage * mask.GetImageMatrix().Inverse()),
        m_fOpacity(float(mask.GetAppearance().fillAlpha)) {
    const JOV_Image pixels = mask.GetPicture()->Decode();
    if (pixels.IsEmpty() || !m_Pixels.Create(pixels.GetWidth(), pixels.GetHeight(), 8)) return;
    const int bytes = pixels.GetBytesPerPixel();
    const uint8_t* from = pixels.GetData();
    uint8_t* const end = m_Pixels.GetData() + m_Pixels.GetSize();
    for (uint8_t* to = m_Pixels.GetData(); to < end; ++to, from += bytes) {
      const unsigned lightness = 13'933u * from[0] + 46'871u * from[1] + 4'732u * from[2];
      *to = uint8_t(lightness >> 16);
      if (bytes == 4) *to = uint8_t(*to * from[3] / 255);
    }
  }

  /// Between the middles of its pixels the light changes evenly.
  void Dim(Shares& row, long y) const {
    if (m_Pixels.IsEmpty()) return;
    const long right = m_Pixels.GetWidth() - 1, bottom = m_Pixels.GetHeight() - 1;
    const Point first = m_mToMask.Map({0.5, double(y) + 0.5}) - Point{0.5, 0.5};
    for (size_t i = 0; i < row.size(); ++i) {
      const double x = std::clamp(first.x + m_mToMask.m11 * double(i), 0.0, double(right));
      const double y = std::clamp(first.y + m_mToMask.m12 * double(i), 0.0, double(bottom));
      const long column = long(x), line = long(y);
      const uint8_t* above = m_Pixels.GetPixelPtr(column, line);
      const uint8_t* below = line < bottom ? above + right + 1 : above;
      const bool next = column < right;
      const float across = float(x - double(column)), down = float(y - double(line));
      const float top = float(above[0]) + across * float(above[next] - above[0]);
      const float low = float(below[0]) + across * float(below[next] - below[0]);
      row[i] *= (top + down * (low - top)) * m_fOpacity / 255;
    }
  }

 private:
  Matrix3x3 m_mToMask;
  float m_fOpacity;
  JOV_Image m_Pixels;
};

/// The pixels of a picture that lie around the common part of some areas; one at least.
JOV_Rect<long> FindSeen(const JOV_VektPicture& picture, const Polygons& areas) {
  constexpr double kRounding = 0.05;
  const long width = picture.GetWidth(), height = picture.GetHeight();
  JOV_Rect<double> seen = JOV_Rect(0L, 0L, width, height);
  for (const Polygon& area : areas) seen = Intersect(seen, polygons::GetBounds({area}));
  const long left = std::min(long(seen.left + kRounding), width - 1);
  const long top = std::min(long(seen.top + kRounding), height - 1);
  return {left, top, std::max(long(std::ceil(seen.right - kRounding)), left + 1),
          std::max(long(std::ceil(seen.bottom - kRounding)), top + 1)};
}

/// The pixels that a part of the picture gets: more than it has where a mask is finer.
JOV_Point<long> FindSize(const JOV_Rect<long>& part, const Layers& layers) {
  constexpr double kFiner = 1.25, kMost = double(limits::kPixels) / 8;
  const Matrix3x3 matrix = layers.picture->GetImageMatrix();
  Point times{1, 1};
  for (const Picture* picture : layers.masks) {
    const Matrix3x3 mask = picture->GetImageMatrix();
    const double pixel = std::sqrt(std::abs(Cross({mask.m11, mask.m12}, {mask.m21, mask.m22})));
    times.x = std::max(times.x, Length({matrix.m11, matrix.m12}) / pixel);
    times.y = std::max(times.y, Length({matrix.m21, matrix.m22}) / pixel);
  }
  if (times.x < kFiner) times.x = 1;
  if (times.y < kFiner) times.y = 1;
  const double width = double(part.Width()), height = double(part.Height());
  const double share = std::min(1.0, std::sqrt(kMost / (width * height * times.x * times.y)));
  return {std::lround(width * std::max(times.x * share, 1.0)),
          std::lround(height * std::max(times.y * share, 1.0))};
}

JOV_Image CutOut(const JOV_VektPicture& picture, const JOV_Rect<long>& part, JOV_Point<long> size) {
  const JOV_Image whole = picture.Decode();
  JOV_Image pixels;
  if (whole.IsEmpty() || !pixels.Create(part.Width(), part.Height(), 32)) return {};
  const int bytes = whole.GetBytesPerPixel();
  uint8_t* to = pixels.GetData();
  for (long y = part.top; y < part.bottom; ++y) {
    const uint8_t* from = whole.GetPixelPtr(part.left, y);
    for (long x = part.left; x < part.right; ++x, from += bytes, to += 4) {
      std::memcpy(to, from, 3);
      to[3] = bytes == 4 ? from[3] : 255;
    }
  }
  pixels.Resize(size.x, size.y, false);
  pixels.SetFlag(true);
  return pixels;
}

/// What becomes of a picture and its masks.
struct Merged {
  JOV_VektPicture::Ptr picture;  // null when the masks hide nothing
  Matrix3x3 place;               // from its pixels to those of the former one
};

Merged Merge(const Layers& layers) {
  constexpr float kClear = 0.98F;
  const JOV_VektPicture& former = *layers.picture->GetPicture();
  const Matrix3x3 toPage = layers.picture->GetImageMatrix();
  Polygons clips = layers.clips, masks = layers.maskClips;
  for (const Picture* mask : layers.masks) masks.push_back(GetFrame(*mask));
  polygons::Transform(clips, toPage.Inverse());
  polygons::Transform(masks, toPage.Inverse());
  Polygons both = clips;
  polygons::Append(both, masks);
  const JOV_Rect<long> part = FindSeen(former, both);
  float darkest = part == FindSeen(former, clips) ? 1 : 0;
  const JOV_Point<long> size = FindSize(part, layers);
  const Matrix3x3 place = Matrix3x3::Scale(double(part.Width()) / double(size.x),
                                           double(part.Height()) / double(size.y)) *
                          Matrix3x3::Translation(double(part.left), double(part.top));
  polygons::Transform(clips, place.Inverse());
  polygons::Transform(masks, place.Inverse());
  const Area clipped(clips, size), masked(masks, size);
  std::vector<Light> lights;
  for (const Picture* mask : layers.masks) lights.emplace_back(*mask, place * toPage);

  JOV_Image pixels = CutOut(former, part, size);
  uint8_t* pixel = pixels.GetData();
  for (long y = 0; y < size.y; ++y) {
    limits::Check();  // it ends where there was no room for the pixels, too
    Shares seen(size.x, 1), light(size.x, 1);
    clipped.Dim(seen, y);
    masked.Dim(light, y);
    for (const Light& mask : lights) mask.Dim(light, y);
    for (size_t x = 0; x < light.size(); ++x, pixel += 4) {
      if (seen[x] == 1) darkest = std::min(darkest, light[x]);
      pixel[3] = uint8_t(float(pixel[3]) * seen[x] * light[x] + 0.5F);
    }
  }
  if (darkest > kClear) return {};
  return {JOV_VektPicture::FromImage(std::move(pixels)), place};
}

bool HoldsPicture(const Object& object) {
  bool holdsPicture = false;
  object.VisitLeaves([&](const Object& leaf) { holdsPicture |= AsImage(leaf) != nullptr; });
  return holdsPicture;
}

class MaskTaker {
 public:
  /// The clips lie around pictures alone.
  bool Run(Object& group, Polygons clips = {}) {
    bool isWhole = true;
    const std::optional<Polygon> corners = FindClipOfPictures(group);
    if (corners) clips.push_back(*corners);
    for (size_t i = 0; i < group.GetChildren().size(); ++i) {
      Object& child = *group.GetChildren()[i];
      if (IsClipFrame(child))
        isWhole &= group.GetClipType() != Object::kClipMask || !HoldsPicture(child);
      else if (!TakeIn(child, clips))
        isWhole &= Run(child, clips);
    }
    if (corners && HoldsOnlyMerged(group)) RemoveFrame(group);
    return isWhole;
  }

 private:
  static std::optional<Polygon> FindClipOfPictures(const Object& group) {
    if (group.GetClipType() != Object::kClipPath || !HoldsOnlyPictures(group)) return std::nullopt;
    return FindCorners(*GetClipFrame(group));
  }

  static void RemoveFrame(Object& group) {
    group.DeleteChild(GetClipFrame(group));
    group.SetClipType(Object::kNoClip);
  }

  bool HoldsOnlyMerged(const Object& group) const {
    bool areMerged = true;
    VisitLooks(group, [&](const Object& leaf) {
      areMerged &= m_Made.contains(AsImage(leaf)->GetPicture()->GetNumber());
    });
    return areMerged;
  }

  bool TakeIn(Object& group, const Polygons& clips) {
    if (group.GetClipType() == Object::kNoClip || m_nPixelsLeft < 0) return false;
    std::optional<Layers> layers = FindLayers(group);
    if (!layers || layers->masks.empty()) return false;
    polygons::Append(layers->clips, clips);
    Picture& picture = *layers->picture;
    const Merged& merged = MergeOnce(*layers);
    if (!merged.picture) {
      for (Object* at = picture.GetParent(); at != group.GetParent(); at = at->GetParent())
        if (at->GetClipType() == Object::kClipMask) RemoveFrame(*at);
      return true;
    }
    const Matrix3x3 toPage = merged.place * picture.GetImageMatrix();
    picture.SetPicture(merged.picture);
    picture.TransformPaths(picture.GetImageMatrix().Inverse() * toPage);
    group.GetParent()->ReplaceChild(&group, picture.RemoveFromParent());
    return true;
  }

  const Merged& MergeOnce(const Layers& layers) {
    constexpr double kSteps = 16;  // to a pixel
    std::vector<double> key{double(layers.picture->GetPicture()->GetNumber()),
                            double(layers.clips.size())};
    Polygons places = layers.clips;
    polygons::Append(places, layers.maskClips);
    for (const Picture* mask : layers.masks) {
      key.push_back(double(mask->GetPicture()->GetNumber()));
      key.push_back(mask->GetAppearance().fillAlpha);
      places.push_back(GetFrame(*mask));
    }
    polygons::Transform(places, layers.picture->GetImageMatrix().Inverse());
    for (const Polygon& place : places)
      for (const Point corner : place)
        key.insert(key.end(), {std::round(corner.x * kSteps), std::round(corner.y * kSteps)});

    const auto [entry, isNew] = m_merged.try_emplace(std::move(key));
    if (isNew) {
      entry->second = Merge(layers);
      if (const JOV_VektPicture::Ptr& picture = entry->second.picture) {
        m_nPixelsLeft -= picture->GetWidth() * picture->GetHeight();
        m_Made.insert(picture->GetNumber());
      }
    } else if (entry->second.picture) {
      // A project holds it as often as it lies on the page.
      m_nRepeatedBytes += entry->second.picture->GetData().size() * 4 / 3;
      limits::CheckRoom(m_nRepeatedBytes);
    }
    return entry->second;
  }

  std::map<std::vector<double>, Merged> m_merged;
  std::set<uint64_t> m_Made;                // numbers of pictures
  int64_t m_nPixelsLeft = limits::kPixels;  // in all; masks beyond that stay
  uint64_t m_nRepeatedBytes = 0;
};

}  // namespace

bool TakeInMasks(JOV_VektObject& artwork) {
  bool isWhole = false;
  return limits::RunBeside([&] { isWhole = MaskTaker().Run(artwork); }) && isWhole;
}

JOV_VektPicture::Ptr MakeWhite(const JOV_VektPicture& picture) {
  JOV_Image pixels = picture.Decode();
  if (pixels.GetBitsPerPixel() != 32) pixels.Create(1, 1, 24);
  for (size_t i = 0; i < pixels.GetSize(); ++i)
    if (i % 4 != 3) pixels.GetData()[i] = 255;
  return JOV_VektPicture::FromImage(std::move(pixels));
}

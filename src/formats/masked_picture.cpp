/*
 * Works masks into the pixels of the pictures that they hide, so that the masks themselves can go.
 * MaskTaker walks the tree; where a masked group comes down to one picture, FindLayers collects
 * its clips and masks, Merge paints them into the alpha of a new picture, and that picture takes
 * the group's place. Equal cases share one result through a map. Time, memory and the number of
 * new pixels are limited, and masks beyond the pixel limit stay as they are. MakeWhite stands
 * apart from this walk.
 */
#include "formats/masked_picture.h"

#include <map>
#include <optional>
#include <set>

#include "document/objects/artwork.h"
#include "document/paths/path_polygons.h"
#include "document/pictures/image_object.h"
#include "foundation/limits.h"
#include "geometry/plane.h"
#include "geometry/polygons.h"
#include "graphics/gfx_context2d.h"
#include "imaging/image.h"

namespace {

using Object = JOV_VektObject;
using Picture = JOV_VektObjectImage;
using Point = JOV_Point<double>;

/// A picture and all that hides some of it. The clips are rectangles, turned or not.
struct Layers {
  Picture* picture = nullptr;
  // Only what lies in all of them is seen.
  Polygons clips;
  std::vector<const Picture*> masks;
  // These cut the masks and not the picture; Merge draws each mask with all of them.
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
        // Sides shorter than the slack give no corner, so a closing side without length doesn't
        // make a fifth.
        if (!IsNear(from, side.end->Position(), kSlack)) corners.push_back(from);
      });
  });
  // Opposite corners with equal sums make a parallelogram at any angle: (0,0), (4,0), (4,2), (0,2)
  // gives (4,2) for both pairs.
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
  // A clipping group has to hold just its content and then its frame, a plain one a single child.
  // Anything more can't become one picture.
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
  // A mask's own masks join the same list, because Merge multiplies the light of all: nesting
  // makes no difference to the product.
  layers->masks.push_back(mask->picture);
  layers->masks.insert(layers->masks.end(), mask->masks.begin(), mask->masks.end());
  polygons::Append(layers->maskClips, mask->clips);
  polygons::Append(layers->maskClips, mask->maskClips);
  return layers;
}

/// Draws what all of the clips leave of a picture.
void Draw(JOV_GfxContext2d& context, const Picture& picture, const Polygons& clips,
          const Matrix3x3& toPixels, double opacity) {
  limits::Check();
  context.Clear();
  context.Save();
  const Polygons sight{RectToPolygon(context.GetRect())};
  for (const Polygon& clip : clips) {
    Polygons area{clip};
    polygons::Transform(area, toPixels);
    // Cut to the surface first, so that a huge clip doesn't bring in coordinates far outside it.
    area = polygons::Combine(polygons::Clean(area), sight, polygons::Operation::kIntersection);
    for (const Polygon& edge : area)
      for (const Point corner : edge) context.LineTo(corner.x, corner.y);
    context.Clip();
  }
  picture.GetPicture()->Paint(context, picture.GetImageMatrix() * toPixels, opacity);
  context.Restore();
  // Merge reads the surface's bytes right after this, so the drawing has to be finished.
  context.Flush();
}

/// The pixels of a picture that lie around the common part of some areas; one at least.
JOV_Rect<long> FindSeen(const Picture& picture, Polygons areas) {
  // Edges within 0.05 of a pixel's border count as lying on it: 2.98 to 7.03 gives the pixels from
  // 3 to 7, not from 2 to 8.
  constexpr double kRounding = 0.05;
  const long width = picture.GetPicture()->GetWidth(), height = picture.GetPicture()->GetHeight();
  polygons::Transform(areas, picture.GetImageMatrix().Inverse());
  JOV_Rect<double> seen = JOV_Rect(0L, 0L, width, height);
  // Goes by boxes, so a turned clip leaves more pixels than it shows; Draw cuts off the rest.
  for (const Polygon& area : areas) seen = Intersect(seen, polygons::GetBounds({area}));
  // In a picture 100 wide, left is at most 99 and the right edge at least one more, so the part is
  // never empty.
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
    // The side of a square with the area of one mask pixel, which also holds for turned masks.
    const double pixel = std::sqrt(std::abs(Cross({mask.m11, mask.m12}, {mask.m21, mask.m22})));
    // Counts the mask's pixels along one of the picture's: one 4 units wide over mask pixels of 1
    // unit gives 4.
    times.x = std::max(times.x, Length({matrix.m11, matrix.m12}) / pixel);
    times.y = std::max(times.y, Length({matrix.m21, matrix.m22}) / pixel);
  }
  if (times.x < kFiner) times.x = 1;
  if (times.y < kFiner) times.y = 1;
  const double width = double(part.Width()), height = double(part.Height());
  // Both sides shrink by the same factor, hence the root: four times too many pixels give a share
  // of 0.5.
  const double share = std::min(1.0, std::sqrt(kMost / (width * height * times.x * times.y)));
  // Only the added fineness is given up, never the picture's own pixels: 4 times at a share of 0.1
  // would be 0.4, and becomes 1.
  return {std::lround(width * std::max(times.x * share, 1.0)),
          std::lround(height * std::max(times.y * share, 1.0))};
}

/// What becomes of a picture and its masks.
struct Merged {
  JOV_VektPicture::Ptr picture;  // null when the masks hide nothing
  Matrix3x3 place;               // from its pixels to those of the former one
};

Merged Merge(const Layers& layers) {
  constexpr uint8_t kClear = 250;
  const Picture& former = *layers.picture;
  Polygons areas = layers.clips;
  // What the clips alone leave. If the masks' frames and clips narrow it further, the masks hide
  // something even where they are white.
  const JOV_Rect<long> clipped = FindSeen(former, areas);
  polygons::Append(areas, layers.maskClips);
  for (const Picture* mask : layers.masks) areas.push_back(GetFrame(*mask));
  const JOV_Rect<long> part = FindSeen(former, areas);
  const JOV_Point<long> size = FindSize(part, layers);
  // Scales first, then moves: for a part of 10 pixels from 5 on, drawn 20 wide, the new right edge
  // at 20 comes to 20 * 0.5 + 5 = 15.
  const Matrix3x3 place = Matrix3x3::Scale(double(part.Width()) / double(size.x),
                                           double(part.Height()) / double(size.y)) *
                          Matrix3x3::Translation(double(part.left), double(part.top));
  const Matrix3x3 toPixels = (place * former.GetImageMatrix()).Inverse();

  std::vector<uint8_t> shares(size_t(size.x * size.y), 255);  // that are seen of each pixel
  limits::CheckRoom(shares.size() * 12);  // the surface, a picture's own and the new picture
  JOV_GfxContext2d context;
  if (!context.Create(size.x, size.y)) throw limits::Exceeded();
  for (const Picture* mask : layers.masks) {
    Draw(context, *mask, layers.maskClips, toPixels, mask->GetAppearance().fillAlpha);
    const uint8_t* pixel = context.GetData();
    for (uint8_t& share : shares) {
      // The weights add up to 65536, so that white gives exactly 255.
      const unsigned light = (4'732u * pixel[0] + 46'871u * pixel[1] + 13'933u * pixel[2]) >> 16;
      // Each mask multiplies what the former ones left, and 127 rounds to the nearest: 128 under a
      // light of 128 becomes 64.
      share = uint8_t((share * light + 127) / 255);
      pixel += 4;
    }
  }
  // The shares cover only the part, so a small white mask would look harmless by them alone,
  // though it hides all around it. Comparing the boxes catches that.
  if (part == clipped && std::ranges::min(shares) >= kClear) return {};
  // The surface is used again, its masks having been read into the shares. Opacity is 1 because
  // the picture object keeps its own fillAlpha, which would count twice.
  Draw(context, former, layers.clips, toPixels, 1);
  JOV_Image pixels = context.CreateImage();
  limits::Check();
  pixels.SetFlag(true);
  uint8_t* alpha = pixels.GetData() + 3;
  for (const uint8_t share : shares) {
    *alpha = uint8_t((*alpha * share + 127) / 255);
    alpha += 4;
  }
  return {JOV_VektPicture::FromImage(std::move(pixels)), place};
}

bool HoldsPicture(const Object& object) {
  bool holdsPicture = false;
  object.VisitLeaves([&](const Object& leaf) { holdsPicture |= AsImage(leaf) != nullptr; });
  return holdsPicture;
}

// Walks one tree and keeps the merged pictures and the limits across all levels of it, so one
// taker serves a whole run.
class MaskTaker {
 public:
  /// The clips lie around pictures alone.
  bool Run(Object& group, Polygons clips = {}) {
    // Turns false when a mask with a picture in it has to stay; the walk still goes on to the
    // other children.
    bool isWhole = true;
    const std::optional<Polygon> corners = FindClipOfPictures(group);
    // Goes into a copy that this branch alone sees. The frame stays too until all pictures below
    // it have the clip in their pixels.
    if (corners) clips.push_back(*corners);
    // By index, because TakeIn replaces the child in this very list.
    for (size_t i = 0; i < group.GetChildren().size(); ++i) {
      Object& child = *group.GetChildren()[i];
      if (IsClipFrame(child))
        isWhole &= group.GetClipType() != Object::kClipMask || !HoldsPicture(child);
      else if (!TakeIn(child, clips))
        isWhole &= Run(child, clips);
    }
    // With even one picture left unmerged, removing the frame would show what it hides of that
    // one.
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
      // Takes each leaf for a picture without asking; Run calls this only after FindClipOfPictures
      // has found nothing else in the group.
      areMerged &= m_Made.contains(AsImage(leaf)->GetPicture()->GetNumber());
    });
    return areMerged;
  }

  bool TakeIn(Object& group, const Polygons& clips) {
    // Asked before merging, so the picture that goes over the limit is still made and the next one
    // is refused.
    if (group.GetClipType() == Object::kNoClip || m_nPixelsLeft < 0) return false;
    std::optional<Layers> layers = FindLayers(group);
    // Clips without a mask are not worked in here; Run goes on into the group instead.
    if (!layers || layers->masks.empty()) return false;
    polygons::Append(layers->clips, clips);
    Picture& picture = *layers->picture;
    const Merged& merged = MergeOnce(*layers);
    if (!merged.picture) {
      // The masks hide nothing, so the picture keeps its pixels, and only the mask frames from it
      // up to the group go. Clip paths stay.
      for (Object* at = picture.GetParent(); at != group.GetParent(); at = at->GetParent())
        if (at->GetClipType() == Object::kClipMask) RemoveFrame(*at);
      return true;
    }
    // Has to be worked out before SetPicture, while the image matrix still belongs to the former
    // pixels.
    const Matrix3x3 toPage = merged.place * picture.GetImageMatrix();
    picture.SetPicture(merged.picture);
    // Takes the page back to the new picture's pixels and from there to their right place.
    picture.TransformPaths(picture.GetImageMatrix().Inverse() * toPage);
    group.GetParent()->ReplaceChild(&group, picture.RemoveFromParent());
    return true;
  }

  const Merged& MergeOnce(const Layers& layers) {
    constexpr double kSteps = 16;  // to a pixel
    // The key holds what Merge depends on. The number of clips tells them apart from the mask
    // clips, which follow in the same list.
    std::vector<double> key{double(layers.picture->GetPicture()->GetNumber()),
                            double(layers.clips.size())};
    Polygons places = layers.clips;
    polygons::Append(places, layers.maskClips);
    for (const Picture* mask : layers.masks) {
      key.push_back(double(mask->GetPicture()->GetNumber()));
      key.push_back(mask->GetAppearance().fillAlpha);
      places.push_back(GetFrame(*mask));
    }
    // Measured in the picture's own pixels, so a masked picture that is repeated elsewhere on the
    // page gets the same key.
    polygons::Transform(places, layers.picture->GetImageMatrix().Inverse());
    for (const Polygon& place : places)
      for (const Point corner : place)
        key.insert(key.end(), {std::round(corner.x * kSteps), std::round(corner.y * kSteps)});

    // The entry exists before Merge fills it. Nothing in this class catches what Merge throws, so
    // a half-made entry, which would read as masks that hide nothing, is not met again.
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
      // Counts only the repeats, added up over the whole run.
      limits::CheckRoom(m_nRepeatedBytes);
    }
    return entry->second;
  }

  // Also remembers results without a picture, so masks that hide nothing are painted just once.
  std::map<std::vector<double>, Merged> m_merged;
  std::set<uint64_t> m_Made;                // numbers of pictures
  int64_t m_nPixelsLeft = limits::kPixels;  // in all; masks beyond that stay
  uint64_t m_nRepeatedBytes = 0;
};

}  // namespace

bool TakeInMasks(JOV_VektObject& artwork) {
  const limits::Budget budget = limits::Budget::ForSeconds(15);
  bool isWhole = false;
  // A run that ends early gives false, but what it has replaced by then stays replaced.
  return limits::RunBeside(budget, [&] { isWhole = MaskTaker().Run(artwork); }) && isWhole;
}

JOV_VektPicture::Ptr MakeWhite(const JOV_VektPicture& picture) {
  JOV_Image pixels = picture.Decode();
  // Other depths have no alpha to keep, so a single white pixel stands for the whole picture.
  if (pixels.GetBitsPerPixel() != 32) pixels.Create(1, 1, 24);
  for (size_t i = 0; i < pixels.GetSize(); ++i)
    if (i % 4 != 3) pixels.GetData()[i] = 255;
  return JOV_VektPicture::FromImage(std::move(pixels));
}

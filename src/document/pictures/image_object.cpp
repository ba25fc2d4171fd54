/*
 * Keeps a picture, the record of where it came from and the frame that places it on the page in
 * step. Loading, reloading and setting pixels all end in Take, which changes nothing without a
 * picture and otherwise stores the source before it adapts the frame. Drawing goes the other way:
 * it reads the corners of the frame to find where the pixels lie.
 */
#include "document/pictures/image_object.h"

#include <algorithm>
#include <cmath>

#include "document/drawing/draw_flags.h"
#include "document/objects/object_defaults.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"

bool JOV_VektObjectImage::LoadFromFile(const JOV_Path& path, const JOV_Rect<long>* crop) {
  Source source{JOV_VektPicture::FromFile(path, crop), path};
  // The stored crop begins inside the picture: a left edge of -5 is kept as 0, while right and
  // bottom stay as given.
  if (crop)
    source.crop = {std::max(crop->left, 0L), std::max(crop->top, 0L), crop->right, crop->bottom};
  if (!Take(std::move(source), kTrueSize)) return false;
  SetSourcePath(path);
  SetName(path.GetFileName());
  SetLabel(path.GetFileName());
  return true;
}

bool JOV_VektObjectImage::ReloadFromFile(const JOV_Path& path) {
  const auto& crop = m_Source.crop;
  return Take({JOV_VektPicture::FromFile(path, crop ? &*crop : nullptr), path, crop}, kSameFrame);
}

bool JOV_VektObjectImage::SetBitmap(JOV_Image bitmap, unsigned flags) {
  return SetPicture(JOV_VektPicture::FromImage(std::move(bitmap)), flags);
}

bool JOV_VektObjectImage::SetPicture(JOV_VektPicture::Ptr picture, unsigned flags,
                                     const JOV_Path& file) {
  return Take({std::move(picture), file}, flags);
}

// Size, resolution and isFromPath are worked out here from the picture and the path, so callers
// needn't fill them in.
bool JOV_VektObjectImage::Take(Source source, unsigned flags) {
  if (!source.picture) return false;
  source.size = {source.picture->GetWidth(), source.picture->GetHeight()};
  source.resolution = source.picture->GetResolution();
  source.isFromPath = !source.path.IsEmpty();
  // Must be read before SetSource overwrites it, since FitFrame compares the old size with the new
  // one.
  const JOV_Point<long> before = m_Source.size;
  SetSource(std::move(source));
  flags& kSameFrame ? FitFrame(before) : ResetOutline();
  // The new frame has one unit per pixel, so 300 pixels at a resolution of 300 become one inch, on
  // top of the transform that was there.
  if (flags & kTrueSize)
    ScaleBy(kDocumentUnitsPerInch / double(m_Source.resolution.x),
            kDocumentUnitsPerInch / double(m_Source.resolution.y));
  return true;
}

void JOV_VektObjectImage::SetSource(Source source) {
  m_Source = std::move(source);
  MarkModified();
}

void JOV_VektObjectImage::FitFrame(JOV_Point<long> before) {
  const auto [width, height] = m_Source.size;
  if (before == m_Source.size && !GetOwnPaths().IsEmpty()) return;
  // A picture that was never read has the size 1 by 1.
  if (GetOwnPaths().IsEmpty() || std::max(before.x, before.y) <= 1) return ResetOutline();
  // Pixels are rounded.
  const bool isSameShape = std::abs(before.x * height - before.y * width) <=
                           std::max({before.x, before.y, width, height});
  // The products compare proportions without dividing: for 1000 by 667 and then 500 by 333 they
  // differ by 500, which is within 1000, so the frame stays. Otherwise 400 pixels replaced by 800
  // get a pixel size of 0.5, and the new frame is 400 wide again.
  if (!isSameShape) ResetOutline(double(before.x) / double(width));
}

// The matrix is read before the paths are cleared and set again after the rectangle is added, so
// the new frame lies under the old transform.
void JOV_VektObjectImage::ResetOutline(double pixelSize) {
  const Matrix3x3 matrix = GetMatrix();
  const double width = double(m_Source.size.x) * pixelSize;
  const double height = double(m_Source.size.y) * pixelSize;
  GetOwnPaths().Clear();
  GetOwnPaths().AddRect({0, 0, width, height});
  SetMatrix(matrix);
}

// Without a picture the bitmap is left alone; when decoding fails it has been replaced by an empty
// one.
bool JOV_VektObjectImage::LoadImageFile(JOV_Image& bitmap) const {
  if (!GetPicture()) return false;
  bitmap = GetPicture()->Decode();
  bitmap.SetResolution(m_Source.resolution.x, m_Source.resolution.y);
  return !bitmap.IsEmpty();
}

Matrix3x3 JOV_VektObjectImage::GetImageMatrix() const {
  // The corners tell it even when a transform has been made part of the frame.
  const JOV_VektPath* frame = GetOwnPaths().GetPath(0);
  // The corners are read by number, so a frame with any other count of nodes falls back to the
  // object's transform.
  if (!GetPicture() || !frame || frame->GetNodeCount() < 4 || frame->GetNodeCount() > 5)
    return GetFullTransform();
  const auto& corners = frame->GetNodes();
  const JOV_Point<double> origin = corners[0].Position();
  // Corners 1 and 3 are the neighbours of corner 0 along the two sides. A side of 100 units for
  // 200 pixels makes a step of half a unit per pixel.
  const auto across = (corners[1].Position() - origin) * (1.0 / double(GetPicture()->GetWidth()));
  const auto down = (corners[3].Position() - origin) * (1.0 / double(GetPicture()->GetHeight()));
  return Matrix3x3::Affine(across.x, across.y, down.x, down.y, origin.x, origin.y);
}

bool JOV_VektObjectImage::Draw(JOV_GfxContext2d& context, unsigned flags, const JOV_Color* fill,
                               const JOV_Color* stroke) const {
  // In these modes the base class draws the frame as a plain outline, and the pixels are not
  // painted.
  if ((flags & (kDrawLayerColor | kDrawOutlineOnly)) ||
      (flags & (kDrawUnstroked | kDrawFill)) == kDrawUnstroked)
    return JOV_VektObject::Draw(context, flags & ~kDrawFill, fill, stroke);
  const bool isLeftOut = (!IsVisible() && !(flags & kDrawHidden)) ||
                         (flags & (IsSelected() ? kDrawUnselected : kDrawSelected));
  // An object that is filtered out counts as drawn, not as failed.
  if (isLeftOut) return true;
  if (!GetPicture()) {  // the frame shows where a picture is missing, but not in print
    if (flags & kDrawBareCuts) JOV_VektObject::Draw(context, kDrawUnstroked | kDrawHairline);
    return true;
  }
  const double fading = flags & kDrawFaded ? GetObjectDefaults().workspaceFillAlpha : 1;
  GetPicture()->Paint(context, GetImageMatrix(), GetAppearance().fillAlpha * fading);
  return true;
}

// The mask comes from Draw itself, so the object's opacity counts, and a hidden picture leaves
// nothing to erase.
void JOV_VektObjectImage::DrawSilhouette(JOV_GfxContext2d& context) const {
  context.DrawMasked([&] { Draw(context, kDrawFill); }, [&] { context.Erase(0xFFFFFF); });
}

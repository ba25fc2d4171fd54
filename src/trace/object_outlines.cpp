/*
 * Finds the outlines of objects by way of pixels. Execute draws its sources into a bitmap and
 * blurs their silhouette, while TraceImageObject and MakePngCut begin with the pixels of a picture
 * object. They share TraceInPlace, which traces an 8 bit mask or the picture itself and moves the
 * result to the page with the matrix that belongs to those pixels.
 */
#include "trace/object_outlines.h"

#include "document/drawing/draw_flags.h"
#include "document/objects/group.h"
#include "document/pictures/image_object.h"
#include "graphics/gfx_context2d.h"
#include "imaging/filters/smoothing.h"
#include "trace/tracer.h"

namespace {

// Used for the rim in ShowsPaper and, as 204 / 255 = 0.8, for the trace in TraceImageObject, so
// that both agree on what is pale.
constexpr int kPalestTraced = 204;  // of pictures without clear parts

ObjectPointer TraceInPlace(const JOV_Image& image, const JOV_TraceBitmapSettings& settings,
                           const Matrix3x3& toPage, const Cancel& cancel) {
  ObjectPointer shape = JOV_TraceBitmap::Trace(image, settings, cancel);
  if (!shape || shape->GetPathCount() == 0 || !shape->TransformPathsInPlace(toPage)) return nullptr;
  return shape;
}

/// Whether the rim of an opaque picture shows the paper that artwork was drawn on. Elsewhere it is
/// a photo: its sky may be as white, but there is none below.
bool ShowsPaper(const JOV_Image& picture) {
  constexpr int kWhite = 215;  // of every colour
  constexpr double kMuch = 0.2, kSomeBelow = 0.025, kNearlyAll = 0.95;
  const long right = picture.GetWidth() - 1, bottom = picture.GetHeight() - 1;
  const auto isWhite = [&picture](long x, long y) {
    const uint8_t* pixel = picture.GetPixelPtr(x, y);
    return std::min({pixel[0], pixel[1], pixel[2]}) > kWhite;
  };
  double all = 0, pale = 0, white = 0, whiteBelow = 0;
  const auto look = [&](long x, long y) {
    const uint8_t* pixel = picture.GetPixelPtr(x, y);
    ++all;
    pale += pixel[0] + pixel[1] + pixel[2] > 3 * kPalestTraced;
    white += isWhite(x, y);
    whiteBelow += isWhite(x, y) && 2 * y > bottom;
  };
  for (long x = 0; x <= right; ++x) look(x, 0), look(x, bottom);
  // Leaves out the first and last row, whose corners were counted above.
  for (long y = 1; y < bottom; ++y) look(0, y), look(right, y);
  // Of 400 pixels on the rim, 380 pale ones are enough, or 80 white ones with 10 of them in the
  // lower half, or else four white corners.
  return pale >= kNearlyAll * all || (white >= kMuch * all && whiteBelow >= kSomeBelow * all) ||
         (isWhite(0, 0) && isWhite(right, 0) && isWhite(0, bottom) && isWhite(right, bottom));
}

}  // namespace

ObjectPointer JOV_VektObjectUtilsBlurTrace::Execute(Sources sources, const Cancel& cancel) {
  constexpr double kMargin = 50, kRadius = 5, kMostPixels = 16e6, kLongestSide = 30'000;
  if (sources.empty()) return nullptr;
  const JOV_Rect<double> box = ComputeBounds(sources);
  const JOV_Point<double> corner(std::floor(box.left - kMargin), std::floor(box.top - kMargin));
  const double width = box.Width() + 2 * kMargin, height = box.Height() + 2 * kMargin;
  // Four pixels to a unit, unless that makes the bitmap too large: 8000 by 8000 units with margins
  // would be 64 million pixels at scale 1, so the scale falls to 0.5.
  const double scale = std::min(
      {4., std::sqrt(kMostPixels / (width * height)), kLongestSide / std::max(width, height)});
  JOV_GfxContext2d context;
  if (!context.Create(long(width * scale), long(height * scale))) return nullptr;
  context.Zoom(scale, scale);
  context.Translate(-corner.x, -corner.y);
  const JOV_Color black = JOV_Color::kBlack;
  // Drawn in black throughout, since only opacity is read from the bitmap.
  for (const JOV_VektObject* source : sources)
    source->Draw(context, kDrawStroke | kDrawFill | kDrawFillColor | kDrawStrokeColor, &black,
                 &black);

  // Translucent artwork is as solid as any.
  constexpr uint8_t kClearest = 204;
  JOV_Image image = context.CreateImage();
  image.MakeAlphaMask(8, image, nullptr, kClearest);
  // Leaves two values, so that the blur starts from hard edges: 204 becomes 0 and is artwork, 205
  // becomes 255 and is ground.
  for (uint8_t *pixel = image.GetData(), *end = pixel + image.GetSize(); pixel < end; ++pixel)
    *pixel = *pixel > kClearest ? 255 : 0;
  JOV_ImageFilterGaussianBlur blur;
  // Given in document units, so the rounding looks the same at any scale: 2.5 pixels at scale 0.5.
  blur.m_fRadius = kRadius * scale;
  blur.m_Cancel = cancel;
  if (!blur.Apply(image)) return nullptr;
  JOV_TraceBitmapSettings settings;
  // Halfway between artwork and ground. A straight edge keeps its place at this level, while
  // corners draw back and narrow gaps, darkened from both sides, fill up.
  settings.SetThreshold255(128);
  settings.SetCornerSmoothness(75);
  ObjectPointer shape = TraceInPlace(
      image, settings, Matrix3x3::Affine(1 / scale, 0, 0, 1 / scale, corner.x, corner.y), cancel);
  if (shape)
    for (const JOV_VektObject* source : sources) shape->MergeZList(*source);
  return shape;
}

ObjectPointer TraceImageObject(const JOV_VektObjectImage& picture, bool isCropped,
                               const Cancel& cancel) {
  JOV_Image image;
  if (!picture.LoadImageFile(image)) return nullptr;
  if (HasClearPixels(image))
    image.MakeAlphaMask(8, image, nullptr, 255);  // white is artwork there
  else if (isCropped || !ShowsPaper(image))
    return picture.Clone();
  return TraceInPlace(image, {.fThreshold = kPalestTraced / 255.}, picture.GetImageMatrix(),
                      cancel);
}

ObjectPointer MakePngCut(const JOV_VektObjectImage& picture, bool bKeepPicture,
                         const Cancel& cancel) {
  constexpr int kClearest = 120, kClearestOfPale = 204;  // where all of it is translucent
  JOV_Image image;
  if (!picture.LoadImageFile(image)) return nullptr;
  ObjectPointer result;
  // The second, more lenient pass runs only when the first found no outline.
  for (const int clearest : {kClearest, kClearestOfPale}) {
    if (result) break;
    JOV_Image mask;
    image.MakeAlphaMask(8, mask, nullptr, clearest);
    result = TraceInPlace(mask, {.fThreshold = 0.8}, picture.GetImageMatrix(), cancel);
  }
  if (!result) return nullptr;
  if (bKeepPicture) {
    result->SetName("Cut");
    result->SetFillType(FillType::kNone);
    result->SetCutDrawType(CutDrawType::kPrintCutCut);
    auto both = std::make_unique<JOV_VektObjectGroup>();
    both->AddChild(picture.Clone())->SetName("Print");
    both->AddChild(std::move(result));
    result = std::move(both);
  } else {
    PaintTraced(*result, 0);
  }
  // Set last, so that they go to whatever is returned: the group, whose children stay "Print" and
  // "Cut", or the outline alone.
  result->SetName(picture.GetName());
  result->SetSourcePath(picture.GetSourcePath());
  return result;
}

/*
 * Turns a picture into outlines in two steps. PrepareImage enlarges it, filters it and reduces it
 * to a mask or a few flat colours; RunTrace traces that, leads the result back to the page, and
 * then offsets, paints and breaks it apart as asked. Both need the same scale and mode, since
 * RunTrace works out from them how the prepared picture relates to the source. The other functions
 * pair outlines with a picture for print and cut, and judge whether opacity or brightness suits a
 * picture better.
 */
#include "trace/autotrace.h"

#include <cstring>

#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/operations/break_apart.h"
#include "document/operations/offset.h"
#include "document/pictures/image_object.h"
#include "geometry/units.h"
#include "imaging/filters/dither.h"
#include "imaging/filters/quantize.h"
#include "imaging/filters/smoothing.h"
#include "imaging/filters/tone.h"
#include "trace/tracer.h"

namespace {

using Settings = JOV_TraceBitmapSettings;

enum AutotraceTexts : unsigned { kCutLayerText = 1060, kPrintLayerText = 1148 };

template <class Filter>
Filter MakeFilter(const Cancel& cancel) {
  Filter filter;
  filter.m_Cancel = cancel;
  return filter;
}

// Asked by CleanUp and again by Separate, whose threshold depends on whether the filter ran. One
// colour is left out because the high pass works on a grey copy, in which the colour to look for
// would be gone.
bool HasHighPass(const Settings& settings) {
  return settings.bHighPass && settings.nFilterRadius != 0 && settings.nMode != Settings::kOneColor;
}

/// The picture as the mode's own filter is to see it.
bool CleanUp(JOV_Image& image, const Settings& settings, const Cancel& cancel) {
  if (settings.bFilter2) {
    auto blur = MakeFilter<JOV_ImageFilterGaussianBlur>(cancel);
    // Grows with the enlargement, so that the blur covers the same part of the picture: a radius
    // of 3 becomes 6 at 200 percent.
    blur.m_fRadius = double(settings.nFilterRadius2 * settings.nScale / 100);
    if (!blur.Apply(image)) return false;
  }
  if (!HasHighPass(settings)) return true;
  auto highPass = MakeFilter<JOV_ImageFilterHighPass>(cancel);
  highPass.m_fRadius = double(settings.nFilterRadius);
  return MakeFilter<JOV_ImageFilterGrayscale>(cancel).Convert(image, image) &&
         highPass.Apply(image);
}

JOV_Image Separate(const JOV_Image& image, const Settings& settings, const Cancel& cancel) {
  if (settings.nMode == Settings::kColors) {
    auto quantize = MakeFilter<JOV_ImageFilterQuantize2>(cancel);
    quantize.m_nColorCount = settings.nColors;
    quantize.m_bSmooth = settings.bSmoothColors;
    quantize.m_bFlatColors = true;
    return quantize.Quantize(image);
  }
  JOV_Image mask;
  mask.Create(image.GetWidth(), image.GetHeight(), 8);
  auto closest = MakeFilter<JOV_ImageFilterClosestColor>(cancel);
  closest.m_nColor = settings.nColor;
  closest.m_nThreshold = long(settings.fColorTolerance);
  // With a high pass a threshold of 200 is lowered to 127; without one it stays 200.
  auto threshold = MakeFilter<JOV_ImageFilterBlackWhite>(cancel);
  // The high pass leaves flat areas middle grey, and those are paper.
  threshold.m_nThreshold =
      std::min(settings.GetThreshold255(), HasHighPass(settings) ? 127L : 255L);
  const bool done = settings.nMode == Settings::kOneColor ? closest.Convert(image, mask)
                                                          : threshold.Convert(image, mask);
  return done ? std::move(mask) : JOV_Image();
}

ObjectPointer MakeContour(const JOV_VektObject& traced, const Settings& settings) {
  const int join = settings.nOffsetJoin;
  // The offset is given in inches and becomes negative to go inward. A join that is neither square
  // nor round falls to type 2, and a negative miter limit counts as 0.
  return JOV_VektObjectUtilsOffset::OffsetObject(
      traced,
      {.nJoinType = join == Settings::kSquare  ? 0
                    : join == Settings::kRound ? 1
                                               : 2,
       .fDistance = settings.fOffset * kDocumentUnitsPerInch * (settings.bOffsetInward ? -1 : 1),
       .fMiterLimit = std::max(settings.fMiterLimit, 0.)});
}

ObjectPointer BreakApart(ObjectPointer shape) {
  using namespace JOV_VektObjectUtilsBreakApart;
  // A shape of one path has nothing to be taken apart and is handed on without a folder around it.
  return shape->GetPathCount() > 1 ? BreakSingleToFolder(*shape) : std::move(shape);
}

}  // namespace

// The limit is on the enlarged pixels, so the factor counts twice: 4000 by 3000 pixels give 48
// million at 200 percent, which passes, but about 53 million at 210, which doesn't. At 100 percent
// any size passes, and below that none.
bool CanResample(const JOV_Image& source, long percent) {
  constexpr double kMostPixels = 50e6;
  const double factor = double(percent) / 100;
  return percent == 100 ||
         (percent > 100 &&
          double(source.GetWidth() * source.GetHeight()) * factor * factor <= kMostPixels);
}

JOV_Image PrepareImage(const JOV_Image& source, const Settings& settings, const Cancel& cancel) {
  // Only the modes that go by brightness can use opacity instead; the two that need colours ignore
  // that setting.
  const bool byTone = settings.nMode != Settings::kColors && settings.nMode != Settings::kOneColor;
  const bool byAlpha = byTone && settings.bAlphaMask;
  if (!CanResample(source, settings.nScale)) return {};
  JOV_Image image;
  if (byAlpha)
    source.MakeAlphaMask(8, image, nullptr, 255);
  else
    image = byTone ? MakeGreyImage(source) : JOV_Image(source);
  if (settings.nScale != 100 && !image.Resize(source.GetWidth() * settings.nScale / 100,
                                              source.GetHeight() * settings.nScale / 100, false))
    return {};
  // An alpha mask holds opacity, not brightness, so blur and high pass are left out for it.
  if (!byAlpha && !CleanUp(image, settings, cancel)) return {};
  image = Separate(image, settings, cancel);
  if (settings.bMedian && !MakeFilter<JOV_ImageFilterMedian2>(cancel).Apply(image)) return {};
  return image;
}

ObjectPointer RunTrace(const JOV_Image& prepared, Settings settings, const Matrix3x3& toPage,
                       const Cancel& cancel) {
  // The crop comes in pixels of the source, but the prepared picture is enlarged: at 200 percent a
  // left edge of 10 becomes 20. The settings are a copy, so the tracer sees the new crop while the
  // caller's stays as it was.
  const auto enlarged = [&settings](long pixels) { return pixels * settings.nScale / 100; };
  JOV_Rect<long>& crop = settings.rcCrop;
  crop = Intersect(prepared.GetRect(), {enlarged(crop.left), enlarged(crop.top),
                                        enlarged(crop.right), enlarged(crop.bottom)});
  const bool inColors = settings.nMode == Settings::kColors;
  ObjectPointer traced = inColors ? JOV_TraceBitmap4Color::TraceImage(prepared, settings, cancel)
                                  : JOV_TraceBitmap4::TraceImage(prepared, settings, cancel);
  if (!traced || traced->GetPathCount() == 0) return traced;
  if (!inColors && settings.bNormalizePaths) traced->GetOwnPaths().RemoveContainedPaths();
  // The order matters: the crop's corner is in enlarged pixels, so it is added before scaling
  // back. At 200 percent with a crop from 20, a point at 30 moves to 50 and then to 25 in the
  // source, from where `toPage` takes over.
  const double back = 100 / double(settings.nScale);
  if (!traced->TransformPathsInPlace(Matrix3x3::Translation(double(crop.left), double(crop.top)) *
                                     Matrix3x3::Scale(back, back) * toPage))
    return nullptr;
  const bool isContour = settings.nOffsetJoin != Settings::kNoOffset;
  if (isContour) traced = MakeContour(*traced, settings);
  // Colour layers keep the colours they were traced in and aren't broken apart. A contour is
  // painted even when it was made from them.
  if (!traced || (inColors && !isContour)) return traced;
  PaintTraced(*traced, settings.nMode == Settings::kOneColor ? settings.nColor : 0);
  return settings.bBreakApart ? BreakApart(std::move(traced)) : std::move(traced);
}

// Takes the outlines over, which must not be null. A layer is replaced by a group, so callers must
// go on with the returned object.
ObjectPointer MakeCutLines(ObjectPointer outlines) {
  if (outlines->IsLayer())
    outlines = static_cast<JOV_VektObjectGroupFolder&>(*outlines).ConvertToGroup();
  outlines->SetName(JOV_String(kCutLayerText));
  outlines->SetFillType(FillType::kNone);
  outlines->SetCutDrawType(CutDrawType::kPrintCutCut);
  return outlines;
}

ObjectPointer AddImageLayer(ObjectPointer outlines, ObjectPointer picture) {
  if (!picture) return nullptr;
  picture->SetName(JOV_String(kPrintLayerText));
  auto both = std::make_unique<JOV_VektObjectGroup>();
  both->AddChild(std::move(picture));
  both->AddChild(MakeCutLines(std::move(outlines)));
  return both;
}

ObjectPointer MakeCroppedPicture(const JOV_Image& source, const JOV_Rect<long>& crop,
                                 const Matrix3x3& toPage) {
  // Clipped to the source, so that the rows copied below stay inside it.
  const JOV_Rect<long> area = Intersect(crop, source.GetRect());
  JOV_Image part;
  if (!part.Create(area.Width(), area.Height(), source.GetBitsPerPixel())) return nullptr;
  part.SetResolution(source.GetResolutionX(), source.GetResolutionY());
  for (long y = 0; y < area.Height(); ++y)
    std::memcpy(part.GetPixelPtr(0, y), source.GetPixelPtr(area.left, area.top + y),
                part.GetRowBytes());
  auto picture = std::make_unique<JOV_VektObjectImage>();
  picture->SetBitmap(std::move(part));
  // The part's first pixel is shifted to where it lay in the whole picture before the matrix
  // applies, so the crop stays in place on the page.
  picture->TransformPaths(Matrix3x3::Translation(double(area.left), double(area.top)) * toPage);
  return picture;
}

bool IsBetterTracedByAlpha(const JOV_Image& source, long threshold) {
  if (!HasClearPixels(source)) return false;
  // Single bits, so that two neighbours joined by `|` name their border in either order: light and
  // clear give 5, light and dark 6.
  enum Kind : uint8_t { kClear = 1, kDark = 2, kLight = 4 };
  const auto getKind = [&](long x, long y) {
    const uint8_t* pixel = source.GetPixelPtr(x, y);
    if (pixel[3] < 128) return kClear;
    return (pixel[0] + pixel[1] + pixel[2]) / 3 <= threshold ? kDark : kLight;
  };
  size_t pixels[5] = {}, borders[8] = {};  // of each kind, and between each two
  // Starts at 1 so that there is a pixel to the left and one above. The first row and column count
  // only as neighbours.
  for (long y = 1; y < source.GetHeight(); ++y)
    for (long x = 1; x < source.GetWidth(); ++x) {
      const Kind kind = getKind(x, y);
      ++pixels[kind];
      for (const Kind beside : {getKind(x - 1, y), getKind(x, y - 1)}) ++borders[kind | beside];
    }
  // With 6000 light pixels, fewer than 60 dark ones are next to nothing. Otherwise 90 borders of
  // light with clear outweigh 20 of light with dark, as 90 is more than 4 times 20.
  return pixels[kDark] * 100 < pixels[kLight] ||
         borders[kLight | kClear] > 4 * borders[kLight | kDark];
}

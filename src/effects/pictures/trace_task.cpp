#include "effects/pictures/trace_task.h"

#include "geometry/units.h"
#include "graphics/gfx_context2d.h"
#include "imaging/filters/image_filter.h"
#include "trace/autotrace.h"

namespace {

constexpr long kLongestSide = 2048, kThumbnailSide = 128;
constexpr size_t kMostNodesDrawn = 60'000;

JOV_VektPicture::Ptr DrawOutlines(const JOV_VektObject& object, const JOV_Image& image,
                                  const Cancel& cancel) {
  const auto size =
      JOV_Image::FitSize(image.GetWidth(), image.GetHeight(), kLongestSide, kLongestSide);
  const double scale = double(size.x) / double(image.GetWidth());
  JOV_GfxContext2d context;
  context.Create(size.x, size.y);
  context.Zoom(scale, scale);
  context.SetLineWidth(1 / scale);
  context.SetColorValue(JOV_Color::kRed);
  object.VisitLeaves([&](const JOV_VektObject& leaf) {
    for (const auto& path : leaf.GetOwnPaths().GetPaths()) {
      if (cancel.IsCancelled()) return;
      path->AddTo(context);
      context.Stroke();
    }
  });
  return JOV_VektPicture::FromImage(context.CreateImage());
}

/// What the corners show, be it in shades of one colour, unless that is a mere frame or lies behind
/// an icon's rounded corners. Then it is the lightest colour.
std::bitset<256> FindPaper(const JOV_Image& prepared, const JOV_Rect<long>& area) {
  constexpr double kAlike = 64;
  const JOV_ImagePalette& palette = prepared.GetPalette();
  const auto lightest = std::bitset<256>().set(palette.size() - 1);
  if (area.IsEmpty()) return lightest;
  const QV_PALETTE_ENTRY first = palette[*prepared.GetPixelPtr(area.left, area.top)];
  std::bitset<256> paper;
  bool isAlike = true;
  for (const long x : {area.left, area.right - 1})
    for (const long y : {area.top, area.bottom - 1}) {
      const uint8_t index = *prepared.GetPixelPtr(x, y);
      const auto [red, green, blue, alpha] = palette[index];
      isAlike &= std::hypot(red - first.cRed, green - first.cGreen, blue - first.cBlue) < kAlike;
      paper.set(index);
    }
  long pixels = 0;
  for (long y = area.top; y < area.bottom; ++y)
    pixels += std::count_if(prepared.GetPixelPtr(area.left, y), prepared.GetPixelPtr(area.right, y),
                            [&paper](uint8_t index) { return paper[index]; });
  const long all = area.Width() * area.Height();
  return isAlike && pixels * 5 > all && pixels < all ? paper : lightest;
}

}  // namespace

std::shared_ptr<const TraceSource> TraceSource::Make(JOV_Image image, const Matrix3x3* toPage) {
  if (image.IsEmpty()) return nullptr;
  auto source = std::make_shared<TraceSource>();
  source->picture = JOV_VektPicture::FromImage(image);
  JOV_GfxContext2d none;
  source->picture->GetSurface(none, {}, kLongestSide);  // here, and not at the first drawing
  const JOV_Point<long> dpi = source->picture->GetResolution();
  source->toPage = toPage ? *toPage
                          : Matrix3x3::Scale(kDocumentUnitsPerInch / double(dpi.x),
                                             kDocumentUnitsPerInch / double(dpi.y));
  source->hasClearPixels = HasClearPixels(image);
  image.ResizeInto(source->thumbnail, kThumbnailSide, kThumbnailSide, true);
  source->image = std::move(image);
  return source;
}

void LeaveOutPaper(const TraceSource& source, const JOV_Image& prepared,
                   JOV_TraceBitmapSettings& settings) {
  settings.ResetColorFlags();
  if (prepared.GetPalette().size() < 2 || source.hasClearPixels) return;
  // The outermost pixels are white where a crop on the page goes through them.
  const auto [left, top, right, bottom] = settings.rcCrop;
  const JOV_Rect<long> whole(left + 1, top + 1, right - 1, bottom - 1);
  settings.abColorEnabled &=
      ~FindPaper(prepared, Intersect(prepared.GetRect(), whole * settings.nScale / 100));
}

void TraceTask::Run(const Cancel& cancel) {
  if (prepared.IsEmpty()) {
    prepared = PrepareImage(source->image, settings, cancel);
    LeaveOutPaper(*source, prepared, settings);
  }
  if (kind == kPrepare || prepared.IsEmpty()) return;

  JOV_TraceBitmapSettings run = settings;
  run.bDropLastColor = false;
  run.bBreakApart &= kind == kPlace;
  outlines.object = RunTrace(prepared, run, kind == kPlace ? source->toPage : Matrix3x3(), cancel);
  if (!outlines.object) return;
  outlines.nodes = outlines.object->GetNodeCount();
  if (kind == kPreview && outlines.nodes > kMostNodesDrawn)
    outlines.picture = DrawOutlines(*std::exchange(outlines.object, {}), source->image, cancel);
}

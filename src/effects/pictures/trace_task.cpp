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

using Colors = std::bitset<256>;

/// How much of the area has these colours. A few looks tell it while a crop is being dragged.
double GetShare(const JOV_Image& prepared, const JOV_Rect<long>& area, const Colors& colors) {
  constexpr long kLooks = 200;  // in each direction
  long found = 0;
  for (long y = 0; y < kLooks; ++y)
    for (long x = 0; x < kLooks; ++x)
      found += colors[*prepared.GetPixelPtr(area.left + x * area.Width() / kLooks,
                                            area.top + y * area.Height() / kLooks)];
  return double(found) / (kLooks * kLooks);
}

/// What most corners show, be it in shades of one colour; of two halves the lighter one. The fewer
/// they are, the more it has to fill: a fifth of the picture for all four, three fifths for two. A
/// frame doesn't, nor what lies behind an icon's round corners. Then it is the lightest colour, if
/// that comes near the edge.
Colors FindPaper(const JOV_Image& prepared, const JOV_Rect<long>& area) {
  constexpr double kAlike = 64;
  if (area.IsEmpty()) return {};
  const JOV_ImagePalette& palette = prepared.GetPalette();
  const long side = std::min(area.Width(), area.Height()), border = side / 150;
  std::vector<uint8_t> corners;
  for (const long x : {area.left + border, area.right - 1 - border})
    for (const long y : {area.top + border, area.bottom - 1 - border})
      corners.push_back(*prepared.GetPixelPtr(x, y));
  std::ranges::sort(corners, std::greater());
  Colors paper;
  int most = 0;
  for (const uint8_t corner : corners) {
    const auto [red, green, blue, alpha] = palette[corner];
    Colors shades;
    int alike = 0;
    for (const uint8_t other : corners) {
      const QV_PALETTE_ENTRY& shade = palette[other];
      if (std::hypot(red - shade.cRed, green - shade.cGreen, blue - shade.cBlue) > kAlike) continue;
      shades.set(other);
      ++alike;
    }
    if (alike <= most) continue;
    most = alike;
    paper = shades;
  }
  if ((most - 1) * GetShare(prepared, area, paper) > 0.6 && paper.count() < palette.size())
    return paper;
  const Colors lightest = Colors().set(palette.size() - 1);
  const long margin = 1 + side / 12;
  const long x = area.Width() - margin, y = area.Height() - margin;
  for (const auto& beside :
       {area.Moved(x, 0), area.Moved(-x, 0), area.Moved(0, y), area.Moved(0, -y)})
    if (GetShare(prepared, Intersect(area, beside), lightest) > 0) return lightest;
  return {};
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

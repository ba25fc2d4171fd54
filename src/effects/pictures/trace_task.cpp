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

void TraceTask::Run(const Cancel& cancel) {
  if (prepared.IsEmpty()) {
    prepared = PrepareImage(source->image, settings, cancel);
    settings.ResetColorFlags();
    // The paper is left out by its swatch, so that the user sees it and can have it after all.
    const size_t colors = prepared.GetPalette().size();
    if (settings.bDropLastColor && colors > 1 && !source->hasClearPixels)
      settings.abColorEnabled[colors - 1] = false;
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

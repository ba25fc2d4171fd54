#include "effects/pictures/trace_task.h"

#include <cstring>

#include "document/operations/refit.h"
#include "geometry/units.h"
#include "graphics/gfx_context2d.h"
#include "imaging/filters/image_filter.h"
#include "imaging/filters/quantize.h"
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

double GetDistance(const QV_PALETTE_ENTRY& a, const QV_PALETTE_ENTRY& b) {
  return std::hypot(a.cRed - b.cRed, a.cGreen - b.cGreen, a.cBlue - b.cBlue);
}

/// How much of the area's edge, or of a line so far inside, has these colours. It is quick enough
/// to be asked while a crop is dragged.
double GetShareOfEdge(const JOV_Image& prepared, const JOV_Rect<long>& area, long inset,
                      const Colors& colors) {
  constexpr long kLooks = 200;  // at each side
  const long left = area.left + inset, right = area.right - 1 - inset;
  const long top = area.top + inset, bottom = area.bottom - 1 - inset;
  long found = 0;
  for (long i = 0; i < kLooks; ++i) {
    const long x = left + i * (right - left) / kLooks, y = top + i * (bottom - top) / kLooks;
    for (const JOV_Point<long> at : {JOV_Point(x, top), {x, bottom}, {left, y}, {right, y}})
      found += colors[*prepared.GetPixelPtr(at.x, at.y)];
  }
  return double(found) / (4 * kLooks);
}

/// White, where it has over a fifth of the edge, since letters may fill the corners. Else what most
/// corners show, in its shades there; of two halves the lighter one, and behind a slanted or round
/// frame only white. The fewer corners show it, the more it has to go on further in: a sign's frame
/// doesn't, nor what lies behind an icon's round corners. Then it is the lightest colour, if that
/// comes near the edge, with any corners that are hardly darker.
Colors FindPaper(const JOV_Image& prepared, const JOV_Rect<long>& area) {
  constexpr double kAlike = 64, kHardlyDarker = 32;
  constexpr uint8_t kClear = JOV_ImageFilterQuantize2::kClear;  // not seen on the page
  if (area.IsEmpty()) return {};
  const JOV_ImagePalette& palette = prepared.GetPalette();
  const long side = std::min(area.Width(), area.Height()), border = side / 150, inside = side / 12;
  std::vector<uint8_t> corners;
  for (const long x : {area.left + border, area.right - 1 - border})
    for (const long y : {area.top + border, area.bottom - 1 - border})
      corners.push_back(*prepared.GetPixelPtr(x, y));
  std::ranges::sort(corners, std::greater());
  const auto lightest = uint8_t(palette.size() - 1);
  const double atEdge = GetShareOfEdge(prepared, area, border, Colors().set(lightest));
  const auto [red, green, blue, alpha] = palette[lightest];
  const bool isWhite = std::min({red, green, blue}) >= 255 - kAlike;
  // Whatever most of them show, and the lighter of two halves, the second lightest shows too.
  const uint8_t own = isWhite && (atEdge > 0.2 || corners[1] == kClear) ? lightest : corners[1];
  if (own == kClear) return {};
  const auto getShades = [&](uint8_t color, double farthest) {
    Colors shades = Colors().set(color);
    for (const uint8_t corner : corners)
      if (corner != kClear && GetDistance(palette[color], palette[corner]) <= farthest)
        shades.set(corner);
    return shades;
  };
  Colors paper = getShades(own, kAlike);
  const auto alike = std::ranges::count_if(corners, [&](uint8_t corner) { return paper[corner]; });
  if (double(alike - 1) * GetShareOfEdge(prepared, area, inside, paper) > 0.5 &&
      paper.count() < palette.size())
    return paper;
  paper = getShades(lightest, kHardlyDarker);
  if (paper.count() == palette.size()) paper = Colors().set(lightest);
  const auto isAt = [&](long inset) { return GetShareOfEdge(prepared, area, inset, paper) > 0; };
  return isAt(border) || isAt(inside) ? paper : Colors();
}

}  // namespace

std::shared_ptr<TraceSource> TraceSource::Make(JOV_Image image, const Matrix3x3* toPage) {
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
  // The outermost pixels are clear where a crop on the page goes through them.
  const auto [left, top, right, bottom] = settings.rcCrop;
  const JOV_Rect<long> whole(left + 1, top + 1, right - 1, bottom - 1);
  settings.abColorEnabled &=
      ~FindPaper(prepared, Intersect(prepared.GetRect(), whole * settings.nScale / 100));
}

void ColorChoice::Take(const JOV_ImagePalette& colors, const Colors& flags,
                       const Colors& unchanged) {
  // What was clicked before may be the paper of a crop by now, and stays so without it, too.
  Colors others = ~flags;
  ApplyTo(colors, others);
  *this = {colors, flags, (flags ^ unchanged) | ~(flags ^ others)};
}

void ColorChoice::ApplyTo(const JOV_ImagePalette& colors, std::bitset<256>& flags) const {
  for (size_t i = 0; i < colors.size(); ++i) {
    const bool isEnabled = flags[i];
    double nearest = 32;
    for (size_t former = 0; former < palette.size(); ++former)
      if (const double distance = GetDistance(colors[i], palette[former]); distance <= nearest)
        nearest = distance, flags[i] = changed[former] ? enabled[former] : isEnabled;
  }
}

JOV_Rect<long> GetBrush(JOV_Point<double> middle, double width) {
  const long left = std::lround(middle.x - width / 2), top = std::lround(middle.y - width / 2);
  const long side = std::max(std::lround(width), 1L);
  return {left, top, left + side, top + side};
}

void MaskStroke::PaintInto(JOV_Image& prepared, double enlargement) const {
  constexpr uint8_t kForeground = 50, kBackground = 240;
  const JOV_Rect<long> first = GetBrush(from * enlargement, width * enlargement);
  const JOV_Rect<long> last = GetBrush(to * enlargement, width * enlargement);
  const long dx = last.left - first.left, dy = last.top - first.top;
  const long steps = std::max({std::abs(dx), std::abs(dy), 1L});
  for (long i = 0; i <= steps; ++i) {
    const auto dab = Intersect(first.Moved(dx * i / steps, dy * i / steps), prepared.GetRect());
    for (long y = dab.top; y < dab.bottom; ++y)
      std::memset(prepared.GetPixelPtr(dab.left, y), isBackground ? kBackground : kForeground,
                  size_t(dab.Width()));
  }
}

void TraceTask::Run(const Cancel& cancel) {
  if (prepared.IsEmpty()) {
    prepared = PrepareImage(source->image, settings, cancel);
    LeaveOutPaper(*source, prepared, settings);
    chosen.ApplyTo(prepared.GetPalette(), settings.abColorEnabled);
    if (prepared.GetPalette().empty())  // else the colours are chosen by their swatches
      for (const MaskStroke& stroke : mask)
        stroke.PaintInto(prepared, double(prepared.GetWidth()) / double(source->image.GetWidth()));
  }
  if (kind == kPrepare || prepared.IsEmpty()) return;

  JOV_TraceBitmapSettings run = settings;
  run.bDropLastColor = false;
  run.bBreakApart &= kind == kPlace;
  outlines.object = RunTrace(prepared, run, kind == kPlace ? source->toPage : Matrix3x3(), cancel);
  if (!outlines.object) return;
  outlines.nodes = JOV_VektPathCollector::CountNodes(*outlines.object);
  if (kind == kPreview && outlines.object->GetNodeCount() > kMostNodesDrawn)
    outlines.picture = DrawOutlines(*std::exchange(outlines.object, {}), source->image, cancel);
}

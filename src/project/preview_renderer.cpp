/*
 * Draws two kinds of small picture: a page's objects scaled to a context, and an empty mat with
 * its lines, ticks and marks. MakeProjectPreview chooses one of them and encodes it. The page
 * drawing needs a context that already has its size, while the mat drawing creates the surface
 * itself.
 */
#include "project/preview_renderer.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "document/data.h"
#include "document/pages/page.h"
#include "graphics/gfx_context2d.h"

namespace {

using Point = JOV_Point<double>;

constexpr long kPreviewSize = 240;
constexpr uint32_t kWhite = 0xFFFFFFFF, kLightGrey = 0xFFEEEEEE;

void FillTriangle(JOV_GfxContext2d& context, const std::array<Point, 3>& corners) {
  for (const Point corner : corners) context.LineTo(corner.x, corner.y);
  context.Fill();
}

// The second point is an offset: from {x, 1} by {0, 6} ends at y = 7. Nothing shows until the path
// is stroked.
void AddLine(JOV_GfxContext2d& context, Point from, Point by) {
  context.MoveTo(from.x, from.y);
  context.LineTo(from.x + by.x, from.y + by.y);
}

}  // namespace

void JOV_VektPreviewRenderer::RenderPage(const JOV_VektData& data, int index,
                                         JOV_GfxContext2d& context) const {
  const auto width = double(context.GetWidth()), height = double(context.GetHeight());
  constexpr double kMargin = 4;
  const JOV_VektPage* page = data.GetPage(index);
  if (frame) {
    context.SetLineWidth(1);
    // Half a pixel in, a line of width 1 covers whole pixels instead of blurring over two.
    context.FrameRect({0.5, 0.5, width - 0.5, height - 0.5}, 0xDDDDDDu);
  } else {
    // On white no white shape would be seen.
    const uint32_t color = page ? page->GetColor().GetPacked() : kWhite;
    // A missing page counts as white and so gives plain light grey.
    context.Erase(color == kWhite ? kLightGrey : color);
  }
  if (page)
    page->GetRoot().DrawScaled(context, {kMargin, kMargin, width - kMargin, height - kMargin},
                               drawFlags, &fill, &stroke);
}

void JOV_VektThumbnailRenderer::Prepare(const JOV_VektData& data, JOV_GfxContext2d& context) {
  constexpr uint32_t kBackground = 0xDBF8FF, kLight = 0xEADAC3, kDark = 0xC5A272;
  const Point size = data.GetMatSizeOriented();
  const double columns = std::floor(size.x), rows = std::floor(size.y);
  // Pixels for one unit of the mat: 48, or fewer to keep the longer side within 1152. A mat of 12
  // by 24 becomes 576 by 1152; one of 12 by 48 gets 24 pixels and becomes 288 by 1152.
  const double inch = std::min(48.0, 1152 / std::max(columns, rows));
  const double width = std::ceil(columns * inch), height = std::ceil(rows * inch);
  context.Create(long(width), long(height));
  context.Save();
  context.Erase(kBackground);
  context.FillRoundRect({-1, -1, width + 1, height + 1}, 0u, 10);
  context.FillRoundRect({0, 0, width, height}, kLight, 10);

  context.SetLineWidth(1);
  context.SetColor(kDark);
  // Lines at the start, the middle and twice the middle. With 13 columns floor(13 / 2) is 6, so
  // they stand at 0, 6 and 12.
  for (int half = 0; half <= 2; ++half) {
    AddLine(context, {std::floor(half * std::floor(columns / 2) * inch) + 0.5, 0}, {0, height});
    AddLine(context, {0, std::floor(half * std::floor(rows / 2) * inch) + 0.5}, {width, 0});
  }
  context.Stroke();
  context.SetLineStyle(1);
  const double left = data.GetCutArea().left * inch, top = data.GetCutArea().top * inch;
  context.FrameRect({left, top, width - left, height - top}, kDark);
  // Four ticks to a unit: with 48 pixels they stand at 12, 24 and so on, none at 0.
  for (double x = inch / 4; x < width; x += inch / 4) AddLine(context, {x, 1}, {0, 6});
  for (double y = inch / 4; y < height; y += inch / 4) AddLine(context, {1, y}, {6, 0});
  context.SetColor(kLight);
  context.Stroke();

  // Where the mat goes into the machine, and where the machine counts from.
  const double half = inch / 2, x = width / 2, y = height / 2;
  context.SetColor(kDark);
  if (data.GetOrientation() == JOV_VektData::kVertical) {
    // The tip lies outside the surface and is cut off: with 48 pixels to a unit the mark is 48
    // wide at y = 4 and 36 at the edge.
    FillTriangle(context, {{{x - half, 4}, {x + half, 4}, {x, -12}}});
    FillTriangle(context, {{{0, height}, {half, height}, {0, height - half}}});
  } else {
    // Both marks move as a quarter turn anticlockwise takes them: top to left, bottom left to
    // bottom right.
    FillTriangle(context, {{{8, y - half}, {8, y + half}, {-8, y}}});
    FillTriangle(context, {{{width, height}, {width - half, height}, {width, height - half}}});
  }
  context.Restore();
}

std::string MakeProjectPreview(const JOV_VektData& data, bool bOfPage) {
  JOV_GfxContext2d context;
  if (bOfPage) {
    context.Create(kPreviewSize, kPreviewSize);
    JOV_VektPreviewRenderer().RenderPage(data, 0, context);
  } else {
    JOV_VektThumbnailRenderer::Prepare(data, context);
  }
  return context.EncodeImage(kPreviewSize, kPreviewSize);
}

/*
 * Turns the pixels of a picture into vector shapes. A set of pixel values says what is traced, an
 * OutlineTree finds the outlines around those pixels, and MakeShape puts them into a shape; the
 * point chain skips the tree and wraps black pixels in one line. The colour trace plans a layer
 * for each palette entry in use, traces the layers on several threads and then stacks them in a
 * group. Null means failure or cancelling at each stage, so callers must test for it before they
 * use a shape.
 */
#include "trace/tracer.h"

#include <atomic>
#include <thread>

#include "document/objects/group.h"
#include "document/objects/shape.h"
#include "document/operations/refit.h"
#include "foundation/system.h"
#include "geometry/concave_hull.h"
#include "imaging/filters/image_filter.h"
#include "trace/outline_tree.h"

namespace {

using Settings = JOV_TraceBitmapSettings;

// The set of the values 0 to `grey`: moving 256 set bits down by 255 - grey leaves the lowest grey
// + 1 of them. For 127 the shift is 128 and bits 0 to 127 stay; for 0 only black does. Above 255
// the shift count wraps to a huge number and the set is empty.
TracedValues UpTo(long grey) { return TracedValues().set() >> size_t(255 - grey); }

ObjectPointer MakeShape(const OutlineTree& outlines, const Cancel& cancel) {
  auto shape = std::make_unique<JOV_VektObjectShape>();
  if (!outlines.IsWhole() || !outlines.AddTo(shape->GetOwnPaths(), cancel)) return nullptr;
  return shape;
}

// Needs 8 bits for each pixel, and takes only those of value 0, whatever the threshold. Points
// count from the corner of the crop after it was clipped to the picture: with a left edge of 10, a
// pixel at 12 gets x = 2.
ObjectPointer TracePointChain(const JOV_Image& grey, const JOV_Rect<long>& crop) {
  constexpr double kConcavity = 5;
  const JOV_Rect<long> area = Intersect(crop, grey.GetRect());
  std::vector<JOV_Point<double>> points;
  for (long y = area.top; y < area.bottom; ++y)
    for (long x = area.left; x < area.right; ++x)
      if (*grey.GetPixelPtr(x, y) == 0)
        points.emplace_back(double(x - area.left), double(y - area.top));
  auto shape = std::make_unique<JOV_VektObjectShape>();
  // A line needs two points; with fewer the shape stays without paths, which isn't a failure.
  if (points.size() < 2) return shape;
  for (const JOV_Point<double>& point : ComputeConcaveHull(std::move(points), kConcavity))
    shape->GetOwnPaths().LineTo(point.x, point.y);
  shape->GetOwnPaths().EndPath();
  return shape;
}

// A worker writes only to the layer whose number it has drawn, so the fields need no lock.
struct Layer {
  uint32_t color;
  TracedValues indices;
  ObjectPointer shape;
  std::string svg;
};

/// One for each enabled colour that the crop holds, not yet traced.
std::vector<Layer> PlanLayers(const JOV_Image& image, const Settings& settings) {
  bool present[256] = {};
  const JOV_Rect<long> area = Intersect(settings.rcCrop, image.GetRect());
  for (long y = area.top; y < area.bottom; ++y)
    for (const uint8_t *index = image.GetPixelPtr(area.left, y), *end = index + area.Width();
         index < end; ++index)
      present[*index] = true;

  std::vector<Layer> layers;
  TracedValues indices;
  for (size_t i = 0; i < std::min<size_t>(image.GetPalette().size(), 256); ++i) {
    if (!present[i] || !settings.abColorEnabled[i]) continue;
    // When stacking, the set keeps growing. If 0, 2 and 5 are present and enabled, the layers
    // trace {0}, {0, 2} and {0, 2, 5}; otherwise {0}, {2} and {5}.
    if (!settings.bStackLayers) indices.reset();
    layers.push_back({image.GetPalette()[i].GetPacked(), indices.set(i)});
  }
  // This comes before the choice below, which keeps the last layer that is left. From {0}, {0, 2}
  // and {0, 2, 5} first the third goes, then {0, 2} alone stays and outlines both colours
  // together.
  if (settings.bDropLastColor && layers.size() > 1) layers.pop_back();
  // On a printed picture the lines between colours would be cut once for each of them.
  if (settings.bKeepImage && settings.bStackLayers && !layers.empty())
    layers.erase(layers.begin(), layers.end() - 1);
  return layers;
}

}  // namespace

void PaintTraced(JOV_VektObject& object, uint32_t packed) {
  object.SetFillType(FillType::kColor);
  object.SetFillColor(JOV_Color(packed));
  object.SetStrokeType(StrokeType::kColor);
  object.SetStrokeColor(JOV_Color(packed));
}

JOV_Image MakeGreyImage(const JOV_Image& image) {
  JOV_Image grey, onWhite;
  if (image.IsEmpty() || !grey.Create(image.GetWidth(), image.GetHeight(), 8)) return {};
  // The source is const, so a copy is laid on white. For other depths `onWhite` stays empty, which
  // tells the loop to read the source itself.
  if (image.GetBitsPerPixel() == 32) LayOnWhite(onWhite = image);
  for (long y = 0; y < image.GetHeight(); ++y)
    ReadGreyRow(onWhite.IsEmpty() ? image : onWhite, y, grey.GetPixelPtr(0, y));
  return grey;
}

ObjectPointer JOV_TraceBitmap4::TraceImage(const JOV_Image& image, const Settings& settings,
                                           const Cancel& cancel, const JOV_Path& svgFile) {
  if (image.IsEmpty()) return nullptr;
  // This calls itself once at most, since the grey picture has 8 bits. If that couldn't be made it
  // is empty, and the first check ends the second call.
  if (image.GetBitsPerPixel() != 8)
    return TraceImage(MakeGreyImage(image), settings, cancel, svgFile);
  if (settings.nMode == Settings::kPointChain) return TracePointChain(image, settings.rcCrop);
  const OutlineTree outlines(image, UpTo(settings.bExactMask ? 0 : 127), settings, cancel);
  ObjectPointer shape = MakeShape(outlines, cancel);
  // The file gets the outlines as they were traced, before the steps below change the shape.
  if (shape && settings.bWriteSvg && !svgFile.WriteFile(outlines.WriteSvg(), true)) return nullptr;
  // Round edges of an enlarged picture have a small step every few pixels. Colours keep theirs: the
  // edges that they share would come apart.
  constexpr double kStep = 0.12;  // pixels of the picture itself
  if (shape && settings.nScale > 100) {
    // The round ends of thin strokes are no larger than a pixel, where the fitter sees corners.
    constexpr double kLarge = 16;
    shape->TransformPathsInPlace(Matrix3x3::Scale(kLarge, kLarge));
    // The tolerance grows with both enlargements. At 400 percent and a resolution of 72 it is 16 *
    // 0.12 * 4 = 7.68, which is 0.48 once the shape is scaled back.
    JOV_VektPathCollector::Refit(
        *shape, kLarge * kStep * double(settings.nScale) / 100 * settings.fResolution / 72);
    shape->TransformPathsInPlace(Matrix3x3::Scale(1 / kLarge, 1 / kLarge));
  }
  if (shape && settings.nRemoveDoubleLines > 0)
    JOV_VektObjectUtilsRemoveDoubleLines::RemoveAll(*shape, double(settings.nRemoveDoubleLines));
  return shape;
}

ObjectPointer JOV_TraceBitmap4Color::TraceImage(const JOV_Image& image, const Settings& settings,
                                                const Cancel& cancel, const JOV_Path& svgFile) {
  if (image.IsEmpty() || image.GetBitsPerPixel() != 8 || image.GetPalette().empty()) return nullptr;
  std::vector<Layer> layers = PlanLayers(image, settings);
  std::atomic<size_t> next = 0;
  const auto work = [&] {
    // The atomic counter gives each layer to one worker. After a cancel the layers not yet drawn
    // keep a null shape, which makes the whole trace answer null below.
    for (size_t i; (i = next++) < layers.size() && !cancel.IsCancelled();) {
      const OutlineTree outlines(image, layers[i].indices, settings, cancel);
      layers[i].shape = MakeShape(outlines, cancel);
      if (settings.bWriteSvg) layers[i].svg = outlines.WriteSvgGroup(layers[i].color);
    }
  };
  {
    // The calling thread works too: 5 layers on 4 processors start 3 others. The end of this block
    // joins them, so it must close before the shapes are read.
    std::vector<std::jthread> others;
    while (others.size() + 1 < std::min(layers.size(), size_t(SysGetProcessorCount())))
      others.emplace_back(work);
    work();
  }

  auto group = std::make_unique<JOV_VektObjectGroup>();
  std::string svg;
  // Backwards, because the last layer belongs at the bottom; a stacked one would otherwise cover
  // those whose values it includes.
  for (auto layer = layers.rbegin(); layer != layers.rend(); ++layer) {
    if (!layer->shape) return nullptr;
    if (layer->shape->GetPathCount() == 0) continue;
    PaintTraced(*layer->shape, layer->color);
    // Names count only the layers that were kept, from 1 at the bottom.
    layer->shape->SetName(std::to_string(group->GetChildren().size() + 1));
    group->AddChild(std::move(layer->shape));
    svg += layer->svg;
  }
  const JOV_Rect<long> area = Intersect(settings.rcCrop, image.GetRect());
  if (settings.bWriteSvg &&
      !svgFile.WriteFile(OutlineTree::MakeSvg({area.Width(), area.Height()}, svg), true))
    return nullptr;
  return group;
}

ObjectPointer JOV_TraceBitmap::Trace(const JOV_Image& image, Settings settings,
                                     const Cancel& cancel) {
  if (image.IsEmpty()) return nullptr;
  settings.rcCrop = image.GetRect();
  // A threshold of 0.5 becomes 127.5, rounded to 128, so greys from 0 to 128 are traced.
  return MakeShape({MakeGreyImage(image), UpTo(settings.GetThreshold255()), settings, cancel},
                   cancel);
}

bool JOV_TraceBitmap::WriteSvg(const JOV_Image& image, const JOV_Path& path, Settings settings) {
  settings.rcCrop = image.GetRect();
  const OutlineTree outlines(MakeGreyImage(image), UpTo(settings.GetThreshold255()), settings, {});
  // The file comes last, so an empty picture or unfinished outlines never reach it.
  return !image.IsEmpty() && outlines.IsWhole() && path.WriteFile(outlines.WriteSvg(), true);
}

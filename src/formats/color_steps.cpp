#include "formats/color_steps.h"

#include <algorithm>
#include <cstdlib>

#include "document/objects/artwork.h"
#include "document/paths/path_polygons.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

/// A shape in one colour, which may follow the one before in a gradient.
bool IsStep(const JOV_VektObject& shape) {
  return shape.GetKind() == JOV_VektObject::kShape && !shape.HasStroke() &&
         shape.GetAppearance().fillType == FillType::kColor;
}

int GetDifference(uint32_t a, uint32_t b) {
  int most = 0;
  for (const int shift : {0, 8, 16})
    most = std::max(most, std::abs(int(a >> shift & 255) - int(b >> shift & 255)));
  return most;
}

/// The parts lie side by side and leave no gap.
bool Fill(const JOV_Rect<double>& box, const JOV_VektObject& parts) {
  double area = 0;
  for (const auto& part : parts.GetChildren()) area += polygons::GetArea(GetShownArea(*part));
  return std::abs(area / (box.Width() * box.Height()) - 1) < 0.01;
}

/// Each is 5 mm wide, or more.
bool AreWide(const JOV_VektObject& strips) {
  constexpr double kWide = 4.99 / 25.4 * kDocumentUnitsPerInch;
  return std::ranges::all_of(strips.GetChildren(), [](const auto& strip) {
    const JOV_Rect<double> box = strip->GetBounds();
    return polygons::GetArea(GetShownArea(*strip)) > kWide * std::max(box.Width(), box.Height());
  });
}

}  // namespace

// Drawings have many shapes in one colour, in colours that differ, or apart from each other;
// gradients have none of these, though some run to both sides at once.
std::optional<JOV_Color> FindColorOfSteps(const JOV_VektObject& group, const JOV_Rect<double>& clip,
                                          bool bHidesNothing) {
  constexpr size_t kFewest = 16;
  constexpr double kStray = 0.5, kGap = 0.05;
  const int widest = bHidesNothing ? 8 : 16;  // nobody sees a difference of 8
  const auto& steps = group.GetChildren();
  if (steps.size() == 1 && !GetClipFrame(*steps[0]))
    return FindColorOfSteps(*steps[0], clip, bHidesNothing);
  if (steps.size() < kFewest || !Grown(group.GetBounds(), kStray).Contains(clip)) return {};
  const auto getDifference = [&steps](size_t a, size_t b) {
    return GetDifference(steps[a]->GetAppearance().fillColor.GetPacked(),
                         steps[b]->GetAppearance().fillColor.GetPacked());
  };
  const auto touch = [&steps](size_t a, size_t b) {
    return Grown(steps[a]->GetBounds(), kGap).Touches(steps[b]->GetBounds());
  };
  size_t changes = 0, shades = 0;
  for (size_t i = 0; i < steps.size(); ++i) {
    if (!IsStep(*steps[i])) return {};
    if (i == 0) continue;
    const int difference = getDifference(i - 1, i);
    // What rings leave over within and around them comes last, in the first or last ring's colour.
    const bool isRest = i + 2 >= steps.size() && (getDifference(i, 0) <= widest ||
                                                  getDifference(i, steps.size() - 3) <= widest);
    if (difference > widest && !isRest) return {};
    if (!touch(i - 1, i) && !(i > 1 && touch(i - 2, i))) return {};
    changes += difference > 0;
    shades += difference > 3;
  }
  if (changes <= steps.size() / 3 || (bHidesNothing && !Fill(clip, group))) return {};
  // Where a large gradient has wide strips, hardly any two differ; stripes in shades do.
  if (bHidesNothing && shades > steps.size() / 3 && AreWide(group)) return {};
  return steps[steps.size() / 2]->GetAppearance().fillColor;
}

JOV_VektGradient::GRADIENT_RECORD GetMean(
    const std::vector<JOV_VektGradient::GRADIENT_RECORD>& stops) {
  double red = 0, green = 0, blue = 0, opacity = 0;
  for (size_t i = 0; i < stops.size(); ++i) {
    const double from = i == 0 ? 0 : (stops[i - 1].fOffset + stops[i].fOffset) / 2;
    const double to = i + 1 == stops.size() ? 1 : (stops[i].fOffset + stops[i + 1].fOffset) / 2;
    const double share = (to - from) * stops[i].fOpacity;
    red += stops[i].color.fRed * share;
    green += stops[i].color.fGreen * share;
    blue += stops[i].color.fBlue * share;
    opacity += share;
  }
  if (!(opacity > 0)) return {0, stops[0].color, 0};
  return {0, JOV_Color(JOV_Color(red / opacity, green / opacity, blue / opacity).GetPacked()),
          float(opacity)};
}

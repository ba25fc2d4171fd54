/*
 * Turns a linear or radial shading into an editable gradient. ReadShading checks the type and
 * coordinates, and FindStops evaluates the colour function densely over its domain. AddFewStops
 * then thins the result down to the stops that matter.
 */
#include "formats/paint/shading.h"

#include "formats/paint/function.h"

namespace paint {
namespace {

struct Stop {
  double offset;
  Rgb color;
};

/// Leaves out the stops that lie on the way between their neighbours, so that a plain blend of two
/// colours has two, which a user can edit.
void AddFewStops(std::span<const Stop> stops, std::vector<Stop>& few) {
  // Starts at the tolerance, one and a half of 255 levels, so that smaller errors don't split.
  double worst = 1.5 / 255;
  size_t split = 0;
  const Stop &first = stops.front(), &last = stops.back();
  for (size_t i = 1; i + 1 < stops.size(); ++i) {
    // The first and last offsets must differ, which FindStops ensures by removing duplicates.
    const double t = (stops[i].offset - first.offset) / (last.offset - first.offset);
    for (const auto channel : {&Rgb::red, &Rgb::green, &Rgb::blue}) {
      const double error = std::abs(std::lerp(first.color.*channel, last.color.*channel, t) -
                                    stops[i].color.*channel);
      if (error > worst) worst = error, split = i;
    }
  }
  // Each call adds its last stop and not its first, which the caller has added. For red 0, 1, 1 at
  // 0, 0.5, 1 the middle is off by 0.5; the halves then add 0.5 and 1.
  if (split == 0) return few.push_back(last);
  AddFewStops(stops.first(split + 1), few);
  AddFewStops(stops.subspan(split), few);
}

std::vector<Stop> FindStops(const Function& function, const Numbers& domain,
                            const ColorSpace& space) {
  constexpr int kSteps = 64;
  constexpr size_t kMostSeams = 512;
  constexpr double kBeside = 1e-5;  // the colour may jump at a seam
  const double from = NumberAt(domain, 0), to = NumberAt(domain, 1, 1);
  Numbers offsets;
  for (int i = 0; i <= kSteps; ++i) offsets.push_back(double(i) / kSteps);
  for (size_t i = 0; i < std::min(function.seams.size(), kMostSeams); ++i)
    for (const double side : {-kBeside, 0.0})
      offsets.push_back(Within((function.seams[i] - from) / (to - from) + side, 0, 1));
  // Sorted first, as unique drops equal neighbours alone; a seam may fall on one of the even
  // steps.
  std::ranges::sort(offsets);
  offsets.erase(std::unique(offsets.begin(), offsets.end()), offsets.end());
  std::vector<Stop> stops;
  for (const double offset : offsets)
    stops.push_back({offset, space.ToRgb(function.evaluate(Numbers{std::lerp(from, to, offset)}))});
  std::vector<Stop> few{stops.front()};
  AddFewStops(stops, few);
  return few;
}

}  // namespace

std::optional<JOV_VektGradient> ReadShading(const Value& shading, const SharedColorSpace& space) {
  const int type = shading.Get("ShadingType").GetInt();
  const Numbers at = shading.Get("Coords").GetNumbers();
  // Other types, or too few coordinates, give nothing, for which Painter::Shade paints grey.
  if (!space || !((type == 2 && at.size() >= 4) || (type == 3 && at.size() >= 6))) return {};
  const Function function = ReadFunction(shading.Get("Function"));
  if (!function) return {};

  JOV_VektGradient gradient;
  gradient.ClearStops();
  for (const auto& [offset, color] :
       FindStops(function, shading.Get("Domain").GetNumbers(), *space))
    gradient.SetStop(JOV_Color(color.red, color.green, color.blue), float(offset));
  gradient.SetKind(type == 2 ? JOV_VektGradient::kLinear : JOV_VektGradient::kRadial);
  // Type 2 has two points; type 3 has two circles, each with centre and radius. Both stay in the
  // shading's own coordinates.
  if (type == 2)
    gradient.SetLinearPoints(at[0], at[1], at[2], at[3]);
  else
    gradient.SetRadialPoints(at[0], at[1], at[2], at[3], at[4], at[5]);
  return gradient;
}

}  // namespace paint

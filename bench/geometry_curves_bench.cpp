#include <cmath>
#include <numbers>

#include <benchmark/benchmark.h>

#include "geometry/engine/curve_path.h"

namespace {

enum Outline { kSmooth, kCorners, kRough };

/// A closed outline whose polyline has about 50,000 points: a flower, a star, or a torn edge.
CurvePath MakeOutline(Outline outline, double tolerance) {
  const int points = outline == kSmooth ? 50'000 : outline == kCorners ? 500 : 25'000;
  const double radius = 50'000 * 4 * tolerance / (2 * std::numbers::pi) * 0.6;
  CurvePath path;
  for (int i = 0; i < points; ++i) {
    const double angle = 2 * std::numbers::pi * i / points;
    const double r = radius * (outline == kSmooth    ? 1 + 0.2 * std::sin(12 * angle)
                               : outline == kCorners ? 1 + 0.01 * (i % 2)
                                                     : 1 + 1e-4 * (i * 7919 % 13));
    path.LineTo(r * std::cos(angle), r * std::sin(angle));
  }
  path.Close();
  path.FlattenEven(tolerance);
  return path;
}

void Simplify(benchmark::State& state, Outline outline) {
  const double tolerance = 0.2;
  const CurvePath flattened = MakeOutline(outline, tolerance);
  for (auto _ : state) {
    CurvePath path = flattened;
    path.Simplify(tolerance);
    state.counters["segments"] = static_cast<double>(path.GetCommands().size());
  }
  state.counters["points"] = static_cast<double>(flattened.GetPoints().size());
}

BENCHMARK_CAPTURE(Simplify, flower, kSmooth)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Simplify, star, kCorners)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Simplify, torn_edge, kRough)->Unit(benchmark::kMillisecond);

/// A straight edge is the longest run there is.
void SimplifyLongLine(benchmark::State& state) {
  CurvePath flattened;
  flattened.MoveTo(0, 0);
  flattened.LineTo(40'000, 10);
  flattened.FlattenEven(0.2);
  for (auto _ : state) {
    CurvePath path = flattened;
    path.Simplify(0.2);
  }
  state.counters["points"] = static_cast<double>(flattened.GetPoints().size());
}
BENCHMARK(SimplifyLongLine)->Unit(benchmark::kMillisecond);

}  // namespace

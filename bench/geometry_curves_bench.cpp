/*
 * Times CurvePath::Simplify on a wavy, a jagged, a finely torn and a straight outline. Three of
 * them come from RoundOutline, which asks a function for the radius at each corner, and LongLine
 * is left open. Simplify then fits a fresh copy in each round and reports the size of the last
 * result.
 */
#include <cmath>
#include <numbers>

#include <benchmark/benchmark.h>

#include "geometry/engine/curve_path.h"

namespace {

constexpr double kTolerance = 0.2;

CurvePath RoundOutline(int corners, double (*radiusAt)(int corner, double angle)) {
  CurvePath path;
  for (int i = 0; i < corners; ++i) {
    const double angle = 2 * std::numbers::pi * i / corners;
    const double radius = 5000 * radiusAt(i, angle);
    path.LineTo(radius * std::cos(angle), radius * std::sin(angle));
  }
  path.Close();
  return path;
}

CurvePath Flower() {
  return RoundOutline(50'000, [](int, double angle) { return 1 + 0.2 * std::sin(12 * angle); });
}
CurvePath Star() {
  return RoundOutline(600, [](int corner, double) { return 1 + 0.01 * (corner % 2); });
}
// 7919 leaves 2 when divided by 13, so the radius runs 5000, 5001, 5002 up to 5006, then 5000.5:
// neighbours differ by more than kTolerance.
CurvePath TornEdge() {
  return RoundOutline(25'000, [](int corner, double) { return 1 + 1e-4 * (corner * 7919 % 13); });
}
CurvePath LongLine() {  // one run of points that never ends
  CurvePath path;
  path.MoveTo(0, 0);
  path.LineTo(40'000, 10);
  return path;
}

/// Each outline has about 50,000 points when it is fitted.
void Simplify(benchmark::State& state, CurvePath (*makeOutline)()) {
  const CurvePath outline = makeOutline();
  CurvePath path;
  for (auto _ : state) {
    // Simplify works in place, so without this copy later rounds would fit an outline already
    // fitted. The copying is timed too.
    path = outline;
    path.Simplify(kTolerance);
  }
  state.counters["points"] = static_cast<double>(path.GetPoints().size());
  state.counters["commands"] = static_cast<double>(path.GetCommands().size());
}

BENCHMARK_CAPTURE(Simplify, flower, Flower)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Simplify, star, Star)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Simplify, torn_edge, TornEdge)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Simplify, long_line, LongLine)->Unit(benchmark::kMillisecond);

}  // namespace

/*
 * Times classifying, smoothing, hit testing and shadows on lists of paths, nearly all of them
 * closed rings of short curves with a random radius at each point. AddTracedOutline makes these
 * before the timing starts. Its calls share one random generator, so the shapes in a benchmark
 * depend on what was built before it. Smoothing gets a fresh copy in each round, so that it never
 * meets a path already smoothed.
 */
#include <cmath>
#include <numbers>
#include <random>

#include <benchmark/benchmark.h>

#include "document/appearance/appearance.h"
#include "document/appearance/shadow.h"
#include "document/paths/path_list.h"

namespace {

/// An outline as tracing makes them: many short curves around a ragged blob.
void AddTracedOutline(JOV_VektPathList& list, double cx, double cy, double radius, int curves,
                      double raggedness = 2) {
  static std::mt19937 random(3);
  std::uniform_real_distribution<double> ragged(-raggedness, raggedness);
  const auto point = [&](double corner) {
    const double angle = corner / curves * 2 * std::numbers::pi, r = radius + ragged(random);
    return JOV_Point<double>{cx + r * std::cos(angle), cy + r * std::sin(angle)};
  };
  // The last point lies at the same angle as this one but gets a radius of its own. With a
  // raggedness of 2 the two are up to 4 apart, and closing the path joins them.
  const auto start = point(0);
  list.MoveTo(start.x, start.y);
  for (int curve = 0; curve < curves; ++curve) {
    const auto p1 = point(curve + 0.3), p2 = point(curve + 0.7), p3 = point(curve + 1);
    list.CurveTo(p1.x, p1.y, p2.x, p2.y, p3.x, p3.y);
  }
  list.EndPath(JOV_VektPathList::kClosed);
}

/// Ten thousand outlines within one of the whole picture, every other one in a hole. The outer one
/// has a smooth edge or thousands of long spikes.
void ClassifyTracedPicture(benchmark::State& state) {
  JOV_VektPathList list;
  // The farthest ring's centre is about 7000 from the middle, so even spikes that go 900 into the
  // radius of 9000 leave the rings inside.
  AddTracedOutline(list, 5000, 5000, 9000, 20'000, static_cast<double>(state.range(0)));
  for (int i = 0; i < 5000; ++i) {
    const double x = 50 + i % 100 * 100, y = 50 + i / 100 * 200;
    AddTracedOutline(list, x, y, 40, 16);
    AddTracedOutline(list, x, y, 20, 16);
  }
  for (auto _ : state) {
    // The nodes are asked for as if to edit them, though none is changed, so that no round
    // classifies a list left untouched since the one before.
    list.GetPath(0)->EditNodes();
    list.ClassifyPaths();
  }
}

/// The same without the frame: nothing but neighbours.
void ClassifyScatteredOutlines(benchmark::State& state) {
  JOV_VektPathList list;
  for (int i = 0; i < 10'000; ++i) AddTracedOutline(list, i % 100 * 100, i / 100 * 100, 70, 16);
  for (auto _ : state) {
    list.GetPath(0)->EditNodes();
    list.ClassifyPaths();
  }
}

void Smooth(benchmark::State& state) {
  JOV_VektPathList list;
  AddTracedOutline(list, 0, 0, static_cast<double>(state.range(0)), 200);
  for (auto _ : state) {
    JOV_VektPath path = *list.GetPath(0);
    path.Smooth();
    state.counters["nodes"] = static_cast<double>(path.GetNodeCount());
  }
}

void SmoothSquare(benchmark::State& state) {
  JOV_VektPathList list;
  const double side = static_cast<double>(state.range(0));
  list.AddRect({0, 0, side, side});
  for (auto _ : state) {
    JOV_VektPath path = *list.GetPath(0);
    path.Smooth();
    state.counters["nodes"] = static_cast<double>(path.GetNodeCount());
  }
}

void HitLargeOutline(benchmark::State& state) {
  JOV_VektPathList list;
  AddTracedOutline(list, 0, 0, 1000, 100'000);
  double x = 0;
  for (auto _ : state) {
    // The point moves outwards along a slant and starts again after 2000. It meets the edge near x
    // = 894, where x and x / 2 make a distance of 1000, so places inside, on the edge and outside
    // all come up.
    x = x < 2000 ? x + 1 : 0;
    benchmark::DoNotOptimize(list.HitTest({x, x / 2}, 4));
    benchmark::DoNotOptimize(list.HitTestOutline({x, x / 2}, 4));
  }
}

/// Around a thousand outlines close together, in hundredths of an inch.
void Shadow(benchmark::State& state) {
  JOV_VektPathList list;
  for (int i = 0; i < 1000; ++i) AddTracedOutline(list, i % 32 * 30, i / 32 * 30, 11, 16, 1);
  JOV_VektAppearance look;
  look.shadowType = static_cast<ShadowType>(state.range(0));
  // The arguments are whole numbers, so the cast comes before the division: 5 becomes 0.05 and not
  // 0.
  look.shadowSize = static_cast<double>(state.range(1)) / 100;
  for (auto _ : state) {
    JOV_VektPathList shadow;
    MakeShadow(list, look, shadow);
  }
}

BENCHMARK(ClassifyTracedPicture)->Arg(2)->Arg(900)->Unit(benchmark::kMillisecond);
BENCHMARK(ClassifyScatteredOutlines)->Unit(benchmark::kMillisecond);
BENCHMARK(Smooth)->Arg(100)->Arg(1000)->Unit(benchmark::kMillisecond);
BENCHMARK(SmoothSquare)->Arg(100)->Arg(1000)->Arg(10000)->Unit(benchmark::kMillisecond);
BENCHMARK(Shadow)->ArgsProduct({{0, 1}, {5, 50}})->Unit(benchmark::kMillisecond);
BENCHMARK(HitLargeOutline)->Unit(benchmark::kMillisecond);

}  // namespace

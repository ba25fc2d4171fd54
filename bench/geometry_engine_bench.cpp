/*
 * Times union and offset of wavy round outlines, once with Shape and once with Clipper. An Outline
 * holds the same points in both forms, and the benchmarks build it before their loops so that only
 * the operation is timed. Those for Shape also compare the areas of both results afterwards, which
 * turns a wrong result into an error.
 */
#include <cmath>
#include <numbers>

#include <benchmark/benchmark.h>
#include <polyclipping/clipper.hpp>

#include "geometry/engine/curve_path.h"
#include "geometry/engine/shape.h"

// Combining and offsetting outlines, each beside the Clipper library on the same points. The first
// argument is the number of edges, the second the number of bays in an outline: few make it smooth,
// many make it cross the other one often.

namespace {

struct Outline {
  Shape shape;
  ClipperLib::Path path;

  Outline(int edges, int bays, double offCenter) {
    Shape raw;
    const double radius = 500 + edges / 50.0;
    for (int i = 0; i < edges; ++i) {
      // The minus sign makes the points run clockwise where y points up.
      const double angle = -2 * std::numbers::pi * i / edges;
      const double distance = radius * (1 + 0.1 * std::sin(bays * angle));
      // Rounding comes first, so that both libraries get the very same points: the path counts
      // whole grid steps, and llround only removes what the division leaves over.
      const double x = Shape::RoundToGrid(offCenter * radius + distance * std::cos(angle));
      const double y = Shape::RoundToGrid(offCenter * radius / 2 + distance * std::sin(angle));
      raw.NewPoint(x, y);
      path.emplace_back(std::llround(x / kGridStep), std::llround(y / kGridStep));
    }
    // The remainder leads the last edge back to point 0 and so closes the outline.
    for (int i = 0; i < edges; ++i) raw.NewEdge(i, (i + 1) % edges);
    shape.BuildFromPolygon(raw, FillRule::NonZero);
  }
};

Shape Unite(const Outline& a, const Outline& b) {
  Shape result;
  result.Combine(a.shape, b.shape, BooleanOperation::Union);
  return result;
}

ClipperLib::Paths UniteWithClipper(const Outline& a, const Outline& b) {
  ClipperLib::Clipper clipper;
  clipper.AddPath(a.path, ClipperLib::ptSubject, true);
  clipper.AddPath(b.path, ClipperLib::ptClip, true);
  ClipperLib::Paths result;
  clipper.Execute(ClipperLib::ctUnion, result, ClipperLib::pftNonZero, ClipperLib::pftNonZero);
  return result;
}

constexpr double kDistance = 10;

Shape Widen(const Outline& outline) {
  Shape moved, result;
  // The moved outline can cross itself, so a second pass keeps only the areas with a winding
  // number above zero.
  moved.Offset(outline.shape, JoinKind::Round, kDistance, 160);
  result.BuildFromPolygon(moved, FillRule::Positive);
  return result;
}

ClipperLib::Paths WidenWithClipper(const Outline& outline) {
  // The 2 is the miter limit, which round joins don't use; the 1 is the arc tolerance, in grid
  // steps like the path and the distance.
  ClipperLib::ClipperOffset clipper(2, 1);
  clipper.AddPath(outline.path, ClipperLib::jtRound, ClipperLib::etClosedPolygon);
  ClipperLib::Paths result;
  clipper.Execute(result, kDistance / kGridStep);
  return result;
}

// Times say nothing unless both did the same work.
void ExpectSameArea(benchmark::State& state, const Shape& ours, const ClipperLib::Paths& theirs) {
  CurvePath edges;
  ours.ToPath(edges);
  double area = 0, theirArea = 0;
  const CurvePathCommand* last = nullptr;
  // Half the cross product of the two ends of each edge adds up to the signed area, with holes
  // counting against it. The square (0,0), (2,0), (2,2), (0,2) gives 0 + 2 + 2 + 0 = 4. A MoveTo
  // only sets the starting point, and it has to come first because last is still null.
  for (const CurvePathCommand& edge : edges.GetCommands()) {
    if (edge.kind != CurvePathCommand::Kind::MoveTo)
      area += (last->x * edge.y - edge.x * last->y) / 2;
    last = &edge;
  }
  for (const auto& path : theirs) theirArea += ClipperLib::Area(path) * kGridStep * kGridStep;
  // The inner abs allows for opposite directions. Written as a negated "less than", the test also
  // fails for the NaN of 0 / 0.
  if (!(std::abs(std::abs(area / theirArea) - 1) < 1e-3)) state.SkipWithError("The areas differ");
}

void Combine(benchmark::State& state) {
  const Outline a(state.range(0) / 2, state.range(1), 0);
  // Three more bays and a shift by half the radius keep the outlines from coinciding. Each has
  // half of the edges, so the first argument is the sum of both.
  const Outline b(state.range(0) / 2, state.range(1) + 3, 0.5);
  for (auto _ : state) benchmark::DoNotOptimize(Unite(a, b));
  ExpectSameArea(state, Unite(a, b), UniteWithClipper(a, b));
}

void CombineWithClipper(benchmark::State& state) {
  const Outline a(state.range(0) / 2, state.range(1), 0);
  const Outline b(state.range(0) / 2, state.range(1) + 3, 0.5);
  for (auto _ : state) benchmark::DoNotOptimize(UniteWithClipper(a, b));
}

void Offset(benchmark::State& state) {
  const Outline outline(state.range(0), state.range(1), 0);
  for (auto _ : state) benchmark::DoNotOptimize(Widen(outline));
  ExpectSameArea(state, Widen(outline), WidenWithClipper(outline));
}

void OffsetWithClipper(benchmark::State& state) {
  const Outline outline(state.range(0), state.range(1), 0);
  for (auto _ : state) benchmark::DoNotOptimize(WidenWithClipper(outline));
}

void Sizes(benchmark::internal::Benchmark* benchmark) {
  // The second number of bays grows with the edges, 10 for 1,000 and 1,000 for 100,000, so that a
  // bay keeps the same number of points.
  for (int edges : {1'000, 10'000, 100'000})
    for (int bays : {7, edges / 100}) benchmark->Args({edges, bays});
  benchmark->Unit(benchmark::kMillisecond);
}

BENCHMARK(Combine)->Apply(Sizes);
BENCHMARK(CombineWithClipper)->Apply(Sizes);
BENCHMARK(Offset)->Apply(Sizes);
BENCHMARK(OffsetWithClipper)->Apply(Sizes);

}  // namespace

/*
 * Times effects that take a list of objects as their source. Letters builds and owns the glyphs
 * and lends them as plain pointers. For the runs with Clipper alone, outlines are turned into its
 * whole-number points before the loop, so the conversion isn't timed. The scales hang together: an
 * inch is 96 units in the document and 9600 in Clipper's points, so kDistance is 9.6 in the one
 * and 960 in the other.
 */
#include <benchmark/benchmark.h>
#include <polyclipping/clipper.hpp>

#include "document/objects/shape.h"
#include "document/operations/offset.h"
#include "document/text/glyph.h"
#include "effects/nest/nest.h"
#include "effects/outlines/shadows.h"
#include "effects/warps/warps.h"

// The previews of effects on 200 letters. An offset stands beside the Clipper library's own over
// the same points, and nesting 100 parts beside one of its sums of two outlines.

namespace {

constexpr double kDistance = 0.1;  // inches

struct Letters {
  // Owns the glyphs that sources points to. Each is on the heap, so the pointers hold while this
  // list grows.
  ObjectChange::Objects owned;
  ObjectList sources;

  explicit Letters(int count = 200) {
    JOV_VektTextStyle style{.size = 1};
    style.font.SetSystemFont("Liberation Serif Italic");
    for (int i = 0; i < count; ++i) {
      auto glyph = std::make_unique<JOV_VektObjectGlyph>();
      // 7 and 26 have no common factor, so all the letters come up before one is repeated: a, h,
      // o, v, c and so on.
      glyph->BuildOutline(std::string(1, char('a' + i * 7 % 26)), style);
      glyph->Move(i % 20 * 0.5, i / 20 * 1.2);
      sources.push_back(owned.emplace_back(std::move(glyph)).get());
    }
  }
};

ClipperLib::Paths ToClipper(const Polygons& area) {
  ClipperLib::Paths paths;
  for (const Polygon& polygon : area) {
    ClipperLib::Path& path = paths.emplace_back();
    // Clipper works with whole numbers; a hundred to the unit keeps two decimals.
    for (const auto [x, y] : polygon)
      path.emplace_back(std::llround(x * 100), std::llround(y * 100));
  }
  return paths;
}

void OffsetByClipper(const ClipperLib::Paths& paths) {
  // The miter limit of 2 has no effect on round joins. The arc tolerance of 1 is a hundredth of a
  // unit in ToClipper's scale.
  ClipperLib::ClipperOffset offset(2, 1);
  ClipperLib::Paths result;
  offset.AddPaths(paths, ClipperLib::jtRound, ClipperLib::etClosedPolygon);
  offset.Execute(result, kDistance * 9600);
}

void ShadowLayer(benchmark::State& state) {
  const Letters letters;
  const JOV_VektShadowLayerSettings settings{kDistance, JOV_VektShadowLayerSettings::kRound};
  JOV_VektShadowLayerMaker maker;
  // One run ahead of the loop, on the same maker, so that what is timed is a repeated run and not
  // the first.
  maker.Run(letters.sources, settings);
  for (auto _ : state) benchmark::DoNotOptimize(maker.Run(letters.sources, settings));
}
BENCHMARK(ShadowLayer)->Unit(benchmark::kMillisecond);

void ShadowLayerByClipperAlone(benchmark::State& state) {
  // The union is made here, before the loop, so Clipper is timed for the offset alone.
  const auto paths = ToClipper(JOV_VektShapeClipper::UnionForOffset(Letters().sources).area);
  for (auto _ : state) OffsetByClipper(paths);
}
BENCHMARK(ShadowLayerByClipperAlone)->Unit(benchmark::kMillisecond);

/// The argument says whether curves are fitted: not for the preview, but after OK.
void OffsetEach(benchmark::State& state) {
  const Letters letters;
  for (auto _ : state)
    benchmark::DoNotOptimize(JOV_VektObjectUtilsOffset::Run(
        letters.sources,
        {.nJoinType = 1, .fDistance = kDistance * 96, .bFitCurves = state.range(0) != 0}));
}
BENCHMARK(OffsetEach)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void OffsetEachByClipperAlone(benchmark::State& state) {
  const Letters letters;
  std::vector<ClipperLib::Paths> outlines;
  for (const JOV_VektObject* letter : letters.sources)
    outlines.push_back(ToClipper(GetShownArea(*letter)));
  for (auto _ : state)
    for (const ClipperLib::Paths& paths : outlines) OffsetByClipper(paths);
}
BENCHMARK(OffsetEachByClipperAlone)->Unit(benchmark::kMillisecond);

void Bulge(benchmark::State& state) {
  const Letters letters;
  for (auto _ : state) benchmark::DoNotOptimize(RunBulge(letters.sources, {.top = {1}}));
}
BENCHMARK(Bulge)->Unit(benchmark::kMillisecond);

void Extrude(benchmark::State& state) {
  const Letters letters;
  for (auto _ : state)
    benchmark::DoNotOptimize(JOV_VektFxExtrudeMaker::BuildExtrusion(letters.sources, {}));
}
BENCHMARK(Extrude)->Unit(benchmark::kMillisecond);

/// The argument is the fit.
void NestLetters(benchmark::State& state) {
  const Letters letters(100);
  const JOV_VektNestSettings settings{
      .fSheetWidth = 12, .fSheetHeight = 12, .nQuality = state.range(0)};
  for (auto _ : state)
    benchmark::DoNotOptimize(JOV_VektObjectUtilsNest::Run(letters.sources, settings));
}
BENCHMARK(NestLetters)->Arg(10)->Arg(100)->Unit(benchmark::kMillisecond);

void NestCirclesOfAllSizes(benchmark::State& state) {
  // Made at its full length and never grown, as sources points into it.
  std::vector<JOV_VektObjectShape> circles(100);
  ObjectList sources;
  for (JOV_VektObjectShape& circle : circles) {
    // sources has the circles added so far, so its size is the index here: the diameters go from
    // 30 to 99.3.
    const double size = 30 + 0.7 * double(sources.size());
    circle.GetOwnPaths().AddOval({0, 0, size, size});
    sources.push_back(&circle);
  }
  const JOV_VektNestSettings settings{.fSheetWidth = 12, .fSheetHeight = 12};
  for (auto _ : state) benchmark::DoNotOptimize(JOV_VektObjectUtilsNest::Run(sources, settings));
}
BENCHMARK(NestCirclesOfAllSizes)->Unit(benchmark::kMillisecond);

void OneMinkowskiSumByClipper(benchmark::State& state) {
  Polygon circle;
  // 200 corners, 1.8 degrees apart, make the full turn; 96 is a radius of one inch.
  for (int i = 0; i < 200; ++i) circle.push_back(GetTurnMatrix(1.8 * i).Map({96, 0}));
  const ClipperLib::Path path = ToClipper({circle})[0];
  for (auto _ : state) {
    ClipperLib::Paths sum;
    // Clipper makes a quadrilateral for each pair of edges, 200 * 200 = 40,000 here, and unites
    // them. `true` says that the path is closed.
    ClipperLib::MinkowskiSum(path, path, sum, true);
  }
}
BENCHMARK(OneMinkowskiSumByClipper)->Unit(benchmark::kMillisecond);

}  // namespace

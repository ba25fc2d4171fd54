/*
 * Times operations on whole objects, from letters to rhinestones. Lettering supplies the
 * overlapping glyphs for the two welding benchmarks and for Refit, which prepares its area before
 * the loop to time only the way back to curves. The other two build plain ovals and rectangles.
 */
#include <benchmark/benchmark.h>
#include <polyclipping/clipper.hpp>

#include "document/attachments/rhinestones.h"
#include "document/objects/group.h"
#include "document/operations/boolean.h"
#include "document/operations/shape_clipper.h"
#include "document/output/cut_job_objects.h"
#include "document/text/glyph.h"

// Welding overlapping letters beside one run of the Clipper library over the same points, giving
// the result its curves back, welding shapes upon each other, and laying stones. The argument is
// the number of letters, shapes or stones.

namespace {

// Owns the glyphs in letters, while sources points to the same objects in the form the operations
// take; the pointers hold only as long as the Lettering does.
struct Lettering {
  std::vector<ObjectPointer> letters;
  ObjectList sources;

  explicit Lettering(int64_t count) {
    JOV_VektTextStyle style{.size = 1};
    style.font.SetSystemFont("Liberation Serif Italic");
    for (int64_t i = 0; i < count; ++i) {
      auto glyph = std::make_unique<JOV_VektObjectGlyph>();
      // As 7 and 26 have no common factor, all 26 letters appear before one repeats: a, h, o, v, c
      // and so on.
      glyph->BuildOutline(std::string(1, char('a' + i * 7 % 26)), style);
      // Rows of 50 letters: number 73 is in column 23 of row 1 and moves by 6.9 and 0.8.
      glyph->Move(double(i % 50) * 0.3, double(i / 50) * 0.8);
      sources.push_back(letters.emplace_back(std::move(glyph)).get());
    }
  }
};

void Weld(benchmark::State& state) {
  const Lettering text(state.range(0));
  for (auto _ : state)
    benchmark::DoNotOptimize(JOV_VektObjectUtilsBoolOp::Union(text.sources, {.fTolerance = 0}));
}
BENCHMARK(Weld)->Arg(2000)->Unit(benchmark::kMillisecond);

void WeldByClipperAlone(benchmark::State& state) {
  ClipperLib::Paths paths;
  const Lettering text(state.range(0));
  for (const JOV_VektObject* letter : text.sources)
    for (const JOV_VektPath* outline : GetOperandPaths(*letter)) {
      ClipperLib::Path& path = paths.emplace_back();
      // Clipper takes whole numbers, so the points are rounded to hundredths. Flattening the
      // curves here keeps it out of the timing.
      for (const auto [x, y] : PathToPolyline(*outline))
        path.emplace_back(std::llround(x * 100), std::llround(y * 100));
    }
  for (auto _ : state) {
    // A Clipper keeps the paths it was given, so each round needs a new one.
    ClipperLib::Clipper clipper;
    ClipperLib::Paths result;
    clipper.AddPaths(paths, ClipperLib::ptSubject, true);
    // Non-zero filling keeps the overlap of two letters filled, where the default, even-odd, would
    // cut a hole.
    clipper.Execute(ClipperLib::ctUnion, result, ClipperLib::pftNonZero);
  }
}
BENCHMARK(WeldByClipperAlone)->Arg(2000)->Unit(benchmark::kMillisecond);

void Refit(benchmark::State& state) {
  const Polygons area =
      JOV_VektShapeClipper::UnionForOffset(Lettering(state.range(0)).sources).area;
  for (auto _ : state) {
    // The list starts empty in each round; otherwise the paths would pile up.
    JOV_VektPathList paths;
    AddPolygons(paths, area, kRefitTolerance);
  }
}
BENCHMARK(Refit)->Arg(500)->Arg(2000)->Unit(benchmark::kMillisecond);

void CutWeldedShapesUponEachOther(benchmark::State& state) {
  JOV_VektObjectGroup group;
  for (int64_t i = 0; i < state.range(0); ++i) {
    JOV_VektObject* circle = group.AddChild(std::make_unique<JOV_VektObjectShape>());
    circle->GetOwnPaths().AddOval({0, 0, 500, 500});
    // The red value wraps after 255, so up to 256 circles have different colours.
    circle->SetFillColor(JOV_Color(uint8_t(i), 0, 0));
  }
  group.SetWeld(true);
  for (auto _ : state) {
    JOV_VektCutJobObjects objects;
    objects.AddCuttableObjects(group);
    objects.SetUp({});
  }
}
BENCHMARK(CutWeldedShapesUponEachOther)->Arg(100)->Unit(benchmark::kMillisecond);

void FillWithStones(benchmark::State& state) {
  const JOV_VektRhinestoneSettings settings{.bFillShape = true};
  // A square with room for about as many stones as asked for: 10,000 of them need 100 pitches on a
  // side.
  const double side = std::sqrt(double(state.range(0))) * settings.GetPitch();
  for (auto _ : state) {
    // The shape is built anew in each round, and that is timed too. It gets a pointer to the
    // settings, which outlive it.
    JOV_VektObjectShape shape;
    shape.GetOwnPaths().AddRect({0, 0, side, side});
    shape.SetRhinestoneSettings(&settings);
    benchmark::DoNotOptimize(GetStoneCount(shape));
  }
}
BENCHMARK(FillWithStones)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond);

}  // namespace

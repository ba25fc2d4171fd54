// The preview of the cut window, beside cairo alone stroking the same outlines.

#include <benchmark/benchmark.h>
#include <cairo.h>

#include "cutting/ui/preview/cut_preview.h"
#include "document/paths/path_list.h"

namespace {

constexpr long kSide = 800;
constexpr double kScale = 0.66;

JOV_VektControlCutPreviewData MakeTenThousandCircles() {
  JOV_VektControlCutPreviewData data;
  auto& part = data.vParts.emplace_back();
  part.vPlaces = {Matrix3x3::Translation(10, 10)};
  for (int i = 0; i < 10'000; ++i) {
    // Whole-number sums before they become double: i = 250 lies in column 50 of row 2, at 550, 22.
    // The circles are 9 wide and 11 apart, so they don't touch.
    const double x = i % 100 * 11, y = i / 100 * 11;
    JOV_VektPathList paths;
    part.vOutlines.push_back({*paths.AddCircle({x, y, x + 9, y + 9})});
  }
  return data;
}

void Draw(benchmark::State& state, const std::function<void(JOV_GfxContext2d&)>& draw) {
  JOV_GfxContext2d context;
  context.Create(kSide, kSide);
  JOV_VektObjectPreview{kScale}.ApplyTo(context);
  for (auto _ : state) {
    context.Erase(0xFFFFFF);
    draw(context);
  }
}

void CutPreview(benchmark::State& state) {
  const auto data = MakeTenThousandCircles();
  Draw(state, [&](JOV_GfxContext2d& context) {
    // The area covers the whole context in scaled units: 800 / 0.66 is about 1212, and the circles
    // end at 10 + 99 * 11 + 9 = 1108.
    DrawCutOutlines(context, data, {0, 0, kSide / kScale, kSide / kScale});
  });
}
BENCHMARK(CutPreview)->Unit(benchmark::kMillisecond);

void CairoAlone(benchmark::State& state) {
  std::vector<std::vector<JOV_Point<double>>> circles;
  // The loop's own variable keeps the data alive while its outlines are read; a temporary made
  // within the range itself could be gone too early.
  for (const auto data = MakeTenThousandCircles();
       const CutOutline& outline : data.vParts[0].vOutlines)
    for (auto& points = circles.emplace_back(); const JOV_VektPoint& node : outline.path.GetNodes())
      points.push_back(node.Position());
  Draw(state, [&](JOV_GfxContext2d& context) {
    cairo_t* cairo = context.GetCairo();
    cairo_set_source_rgb(cairo, 1, 0, 0);
    for (const auto& p : circles) {
      cairo_move_to(cairo, p[0].x, p[0].y);
      // After the first node come threes: two control points and an end. The last end may be the
      // first node itself, which the remainder finds: of 12 nodes, i = 10 takes 10, 11 and 0.
      for (size_t i = 1; i + 1 < p.size(); i += 3) {
        const JOV_Point<double> end = p[(i + 2) % p.size()];
        cairo_curve_to(cairo, p[i].x, p[i].y, p[i + 1].x, p[i + 1].y, end.x, end.y);
      }
      cairo_close_path(cairo);
      cairo_stroke(cairo);
    }
  });
}
BENCHMARK(CairoAlone)->Unit(benchmark::kMillisecond);

}  // namespace

// What a redraw of the canvas costs beside cairo alone, with many objects in and out of sight.
#include <numbers>
#include <random>

#include <benchmark/benchmark.h>
#include <cairo.h>

#include "document/drawing/draw_flags.h"
#include "document/objects/root.h"
#include "document/objects/shape.h"
#include "graphics/gfx_context2d.h"
#include "workspace/canvas/mat_drawing.h"
#include "workspace/canvas/page_drawing.h"

namespace {

constexpr int kInSight = 2000;
// The size is that of both contexts below, and CairoAlone adds the origin's 40 by hand, so these
// have to change together.
const Viewport kView{.fZoom = 1, .origin = {40, 40}, .size = {1200, 700}};

// The fixed seed gives the same boxes on each call, so CairoAlone gets the places that Redraw has
// in sight. With left at 0 a box ends at 1140 by 630 at most, or 1180 by 670 with the origin
// added, inside 1200 by 700. With left at 1300 it starts beyond the right edge, which lies at
// 1160.
std::vector<JOV_Rect<double>> MakeBoxes(long count, double left) {
  std::mt19937 random(1);
  std::uniform_real_distribution<double> x(left, left + 1100), y(0, 600);
  std::vector<JOV_Rect<double>> boxes;
  while (count-- > 0) boxes.push_back(JOV_Rect<double>(0, 0, 40, 30).Moved(x(random), y(random)));
  return boxes;
}

void AddOvals(JOV_VektObject& page, long count, double left) {
  for (const JOV_Rect<double>& box : MakeBoxes(count, left)) {
    auto shape = std::make_unique<JOV_VektObjectShape>();
    shape->GetOwnPaths().AddOval(box);
    shape->SetFillType(FillType::kColor);
    shape->SetStrokeType(StrokeType::kColor);
    shape->SetStrokeWidth(1);
    page.AddChild(std::move(shape));
  }
}

// The arguments: how many objects are in sight, and how many aren't.
void Redraw(benchmark::State& state) {
  JOV_VektObjectRoot page;
  AddOvals(page, state.range(0), 0);
  AddOvals(page, state.range(1), 1300);
  const MatPicture mat{.style = GetMatStyle(nullptr),
                       .size = {1200, 24},
                       .cutArea = {0, 0, 1200, 24},
                       .fGridSpacing = 6,
                       .nGridSubdivisions = 6};
  JOV_GfxContext2d context;
  context.Create(1200, 700, JOV_GfxContext2d::kRgb24);
  for (auto _ : state) {
    context.Erase(0xEEEEEE);
    DrawMat(context, kView, mat);
    // ApplyViewport changes the context, so Restore undoes it; otherwise the next round's mat
    // would be drawn through this round's view.
    context.Save();
    ApplyViewport(context, kView);
    DrawObjectTree(context, kView, page, kDrawFill | kDrawStroke);
    context.Restore();
  }
}
// With nothing in sight, the last two cases tell the cost of passing over 100,000 ovals from that
// of the mat and the erasing.
BENCHMARK(Redraw)
    ->Args({kInSight, 0})
    ->Args({kInSight, 100'000})
    ->Args({0, 100'000})
    ->Args({0, 0})
    ->Unit(benchmark::kMillisecond);

void CairoAlone(benchmark::State& state) {
  const std::vector<JOV_Rect<double>> boxes = MakeBoxes(kInSight, 0);
  JOV_GfxContext2d context;
  context.Create(1200, 700, JOV_GfxContext2d::kRgb24);
  cairo_t* cairo = context.GetCairo();
  cairo_set_line_width(cairo, 1);
  for (auto _ : state) {
    context.Erase(0xEEEEEE);
    for (const JOV_Rect<double>& box : boxes) {
      // Cairo transforms points as they are added, and the path isn't part of the saved state. So
      // the unit circle is stretched to 40 by 30, while the stroke after the restore keeps an even
      // width of 1.
      cairo_save(cairo);
      cairo_translate(cairo, box.Center().x + 40, box.Center().y + 40);
      cairo_scale(cairo, box.Width() / 2, box.Height() / 2);
      cairo_arc(cairo, 0, 0, 1, 0, 2 * std::numbers::pi);
      cairo_close_path(cairo);
      cairo_restore(cairo);
      cairo_set_source_rgb(cairo, 0.5, 0.5, 0.5);
      cairo_fill_preserve(cairo);
      cairo_stroke(cairo);
    }
  }
}
BENCHMARK(CairoAlone)->Unit(benchmark::kMillisecond);

}  // namespace

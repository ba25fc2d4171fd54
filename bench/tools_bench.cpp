// What the arrow costs among 5,000 objects: a frame of a drag beside cairo drawing what moves, the
// start of that drag, and a move of the pointer without one. Then pasting many, and a brush on a
// long way.

#include <cstdlib>
#include <numbers>

#include <benchmark/benchmark.h>
#include <cairo.h>

#include "document/data.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "platform/application.h"
#include "ui/dialog.h"
#include "workspace/canvas/canvas.h"
#include "workspace/workspace.h"

namespace {

constexpr long kWidth = 1200, kHeight = 700;
constexpr int kObjects = 5000;

// A hundred boxes make a row: index 250 is in column 50 of row 2 and so moves by 500 and 22. The
// steps are smaller than a box, so neighbours overlap.
JOV_Rect<double> GetBox(long index) {
  return JOV_Rect<double>(0, 0, 40, 30).Moved(double(index % 100) * 10, double(index / 100) * 11);
}

// A page of ovals, the first few of them selected, on a canvas in a window. The benchmarks build
// it before their loops, and its last step draws a frame, so the first drawing is not timed. No
// more may be selected than there are objects.
struct Scene {
  explicit Scene(long selected, long objects = kObjects) {
    auto data = std::make_unique<JOV_VektData>();
    JOV_VektPage& page = data->AppendNewPage();
    for (long i = 0; i < objects; ++i) {
      auto shape = std::make_unique<JOV_VektObjectShape>();
      shape->GetOwnPaths().AddOval(GetBox(i));
      page.AddObject(std::move(shape));
    }
    for (long i = 0; i < selected; ++i) page.GetSelection().Add(page.GetRoot().GetChild(size_t(i)));
    workspace.AddDocument(std::move(data));
    window.CreateWindow({0, 0, kWidth, kHeight}, 0);
    canvas.Create(window, 'uPgv', {0, 0, kWidth, kHeight});
    workspace.DeliverNotifications();
    canvas.ZoomAt(1, {5.5, 3});
    context.Create(kWidth, kHeight, JOV_GfxContext2d::kRgb24);
    Frame();
  }
  /// So many pixels from the middle of the first object.
  JOV_MouseEvent At(long dx, long dy) const {
    // The centre of the first box, (20, 15), is divided by 96 to get the document's units. It is
    // worked out from GetBox, not from where the object is now, so it misses an object that has
    // been moved away.
    const JOV_Point<double> view = canvas.DocumentToView(GetBox(0).Center() * (1.0 / 96));
    return {long(view.x) + dx, long(view.y) + dy, JOV_MouseEvent::kLeft, 0};
  }
  // Notifications go first, so that the canvas has heard of the changes before it draws.
  void Frame() {
    workspace.DeliverNotifications();
    canvas.Render(context);
  }

  // The order matters: the canvas is built from the window and the workspace and must be destroyed
  // before them.
  Workspace workspace;
  JOV_Dialog window;
  JOV_VektControlMatUI canvas{&window, 'uPgv', workspace};
  JOV_GfxContext2d context;
};

// The argument is the number of objects that move.
void DragFrame(benchmark::State& state) {
  Scene scene(state.range(0));
  scene.canvas.OnMouseDown(scene.At(0, 0));
  // The first small move and its frame carry the start of the drag, which stays out of the timed
  // loop.
  scene.canvas.OnMouseMove(scene.At(1, 1));
  scene.Frame();
  long way = 0;
  for (auto _ : state) {
    // The offset runs from 0 to 79 and around again, so each frame has a new place to show.
    scene.canvas.OnMouseMove(scene.At(++way % 80, 50));
    scene.Frame();
  }
  scene.canvas.OnMouseUp(scene.At(0, 50));
  // The top row starts at a y of 0, and the drag ends 50 pixels lower; a y that is still 0 shows
  // that the drag did not take hold.
  if (scene.workspace.GetSelection()->GetPosition().y == 0) state.SkipWithError("nothing moved");
}
BENCHMARK(DragFrame)->Arg(1)->Arg(100)->Arg(kObjects)->Unit(benchmark::kMillisecond);

// The same number of ovals with bare cairo calls, over a page that is copied in as a finished
// picture: the measure for DragFrame.
void CairoFrame(benchmark::State& state) {
  JOV_GfxContext2d page, context;
  for (auto* layer : {&page, &context}) layer->Create(kWidth, kHeight, JOV_GfxContext2d::kRgb24);
  page.Erase(0xFFFFFF);
  cairo_t* cairo = context.GetCairo();
  cairo_set_line_width(cairo, 1);
  for (auto _ : state) {
    page.BlitTo(context, 0, 0);
    cairo_set_source_rgb(cairo, 0.5, 0.5, 0.5);
    for (long i = 0; i < state.range(0); ++i) {
      cairo_save(cairo);
      cairo_translate(cairo, GetBox(i).Center().x + 60, GetBox(i).Center().y + 60);
      // The circle of radius 1 becomes 20 by 15, half of the 40 by 30 box.
      cairo_scale(cairo, 20, 15);
      cairo_arc(cairo, 0, 0, 1, 0, 2 * std::numbers::pi);
      // The path outlives the restore, but the scale does not; stroked before it, the line would
      // be 20 times as wide one way and 15 times the other.
      cairo_restore(cairo);
      // The fill keeps the path for the stroke, which then clears it for the next oval.
      cairo_fill_preserve(cairo);
      cairo_stroke(cairo);
    }
  }
}
BENCHMARK(CairoFrame)->Arg(1)->Arg(100)->Arg(kObjects)->Unit(benchmark::kMillisecond);

void PickAndGatherSnapLines(benchmark::State& state) {
  Scene scene(1);
  for (auto _ : state) {
    scene.canvas.OnMouseMove(scene.At(0, 0));
    scene.canvas.OnMouseDown(scene.At(0, 0));
    scene.canvas.OnMouseMove(scene.At(30, 30));
    // The cancel comes before the release, because a finished drag would carry the object 30
    // pixels further each round while At keeps pointing to its first place.
    scene.canvas.CancelToolActions();
    scene.canvas.OnMouseUp(scene.At(30, 30));
  }
}
BENCHMARK(PickAndGatherSnapLines)->Unit(benchmark::kMillisecond);

void Hover(benchmark::State& state) {
  Scene scene(0);
  long way = 0;
  // No frame is drawn, so this is the cost of the pointer's move alone.
  for (auto _ : state) scene.canvas.OnMouseMove(scene.At(++way % 900, 0));
}
BENCHMARK(Hover)->Unit(benchmark::kMillisecond);

void Paste(benchmark::State& state) {
  // All objects are selected, so the copy before the loop takes the whole page.
  Scene scene(state.range(0), state.range(0));
  scene.workspace.Run('copy');
  for (auto _ : state) {
    scene.workspace.Run('mPst');
    state.PauseTiming();
    // Undone with the clock stopped, so that the page has the same size before each paste.
    if (!scene.workspace.Run('undV')) state.SkipWithError("nothing pasted");
    state.ResumeTiming();
  }
}
BENCHMARK(Paste)->Arg(5000)->Arg(20000)->Unit(benchmark::kMillisecond);

// The argument is the number of points that the stroke has already.
void BrushFrame(benchmark::State& state) {
  Scene scene(0);
  scene.canvas.SetTool(ToolId::kDrawBrush);
  scene.canvas.OnMouseDown(scene.At(0, 0));
  long way = 0;
  // The stroke runs along rows of 900 pixels: point 1805 is 5 to the right and 2 down. After 400
  // rows it starts again at the top.
  const auto move = [&] { ++way, scene.canvas.OnMouseMove(scene.At(way % 900, way / 900 % 400)); };
  while (way < state.range(0)) move();
  scene.Frame();
  for (auto _ : state) {
    move();
    scene.Frame();
  }
}
BENCHMARK(BrushFrame)->Arg(10)->Arg(10000)->Unit(benchmark::kMillisecond);

}  // namespace

// The application has to exist before a Scene makes its window, and the platform has to be set
// before the application, since Qt reads it there. The 0 leaves a value that is already set.
// Initialize takes the benchmark's own arguments out before the application sees the rest.
int main(int argc, char** argv) {
  setenv("QT_QPA_PLATFORM", "offscreen", 0);
  benchmark::Initialize(&argc, argv);
  platform::Application application(argc, argv);
  benchmark::RunSpecifiedBenchmarks();
}

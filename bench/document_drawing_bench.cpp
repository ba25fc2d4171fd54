// Drawing a page of many small objects, against what the drawing library alone needs for the same
// outlines.

#include <benchmark/benchmark.h>
#include <cairo.h>

#include "document/drawing/draw_flags.h"
#include "document/objects/folder.h"
#include "document/objects/root.h"
#include "document/objects/shape.h"
#include "graphics/gfx_context2d.h"

namespace {

constexpr int kColumns = 100;  // and as many rows
constexpr double kCell = 10;

/// 10,000 objects of 5 nodes each: rectangles and drops.
void BuildPage(JOV_VektObjectRoot& root) {
  auto* layer = root.AddChild(std::make_unique<JOV_VektObjectGroupFolder>());
  for (int i = 0; i < kColumns * kColumns; ++i) {
    const double x = i % kColumns * kCell, y = i / kColumns * kCell;
    auto shape = std::make_unique<JOV_VektObjectShape>();
    JOV_VektPathList& paths = shape->GetOwnPaths();
    if (i % 2) {
      paths.AddRect({x + 1, y + 2, x + 9, y + 8});
    } else {
      paths.MoveTo(x + 5, y + 1);
      // The control points reach past the cell, but the curve stays in it: its largest y is y +
      // 9.25. It ends 1 to the left of its start, and closing the path joins the two.
      paths.CurveTo(x + 14, y + 12, x - 4, y + 12, x + 4, y + 1);
      paths.EndPath(JOV_VektPathList::kClosed);
    }
    shape->SetFillColor({i % 255, 100, 200});
    layer->AddChild(std::move(shape));
  }
}

JOV_GfxContext2d& GetContext() {
  static JOV_GfxContext2d context;
  context.Create(long(kColumns * kCell), long(kColumns * kCell));
  return context;
}

void DrawPage(benchmark::State& state) {
  JOV_VektObjectRoot root;
  BuildPage(root);
  JOV_GfxContext2d& context = GetContext();
  // Neither this loop nor cairo's erases, so each round draws over the one before and no erasing
  // is timed.
  for (auto _ : state) root.Draw(context, kDrawStroke | kDrawFill | kDrawFaded | kDrawBareCuts);
  state.counters["nodes"] = double(root.GetNodeCount());
}
BENCHMARK(DrawPage)->Unit(benchmark::kMillisecond);

void DrawSamePathsWithCairo(benchmark::State& state) {
  JOV_VektObjectRoot root;
  BuildPage(root);
  // Borrowed from the objects of root, which has to outlive the loop below. Collecting them here
  // keeps the walk through the tree out of the time.
  std::vector<const JOV_VektPath*> paths;
  root.VisitTree([&](const JOV_VektObject& object) {
    for (const auto& path : object.GetOwnPaths().GetPaths()) paths.push_back(path.get());
  });
  cairo_t* cairo = GetContext().GetCairo();
  for (auto _ : state) {
    int i = 0;
    for (const JOV_VektPath* path : paths) {
      const JOV_VektPoint* nodes = path->GetNodes().data();
      cairo_move_to(cairo, nodes[0].m_dX, nodes[0].m_dY);
      for (size_t node = 1; node < path->GetNodeCount(); ++node) {
        // A control point is the first of three nodes that make one curve, so two more must follow
        // it. The step of 2 and the loop's own move on to the node after the curve's end.
        if (nodes[node].IsControlPoint()) {
          cairo_curve_to(cairo, nodes[node].m_dX, nodes[node].m_dY, nodes[node + 1].m_dX,
                         nodes[node + 1].m_dY, nodes[node + 2].m_dX, nodes[node + 2].m_dY);
          node += 2;
        } else {
          cairo_line_to(cairo, nodes[node].m_dX, nodes[node].m_dY);
        }
      }
      cairo_close_path(cairo);
      // With one path in each shape, i runs as it does in BuildPage, and the colours come close to
      // the shapes' own: 100 / 255 is about 0.4.
      cairo_set_source_rgba(cairo, i++ % 255 / 255.0, 0.4, 0.8, 0.8);
      cairo_fill_preserve(cairo);
      cairo_set_source_rgba(cairo, 0.5, 0.5, 0.5, 1);
      cairo_set_line_width(cairo, 1);
      cairo_stroke(cairo);
    }
  }
}
BENCHMARK(DrawSamePathsWithCairo)->Unit(benchmark::kMillisecond);

}  // namespace

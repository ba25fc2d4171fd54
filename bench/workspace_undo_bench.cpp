// What a step costs must not grow with the page; the argument is the number of objects on it.

#include <benchmark/benchmark.h>

#include "document/data.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "workspace/selection_summary.h"
#include "workspace/undo_scope.h"
#include "workspace/workspace.h"

namespace {

// Opens a document with one page of ovals in rows of 300, the middle one selected. Object 750 lies
// at (1500, 20), and 9 wide at steps of 10 they do not touch. The count must be at least 1, or
// there is no child to select.
void OpenPageOf(Workspace& workspace, int64_t count) {
  auto data = std::make_unique<JOV_VektData>();
  JOV_VektPage& page = data->AppendNewPage();
  for (int64_t i = 0; i < count; ++i) {
    auto shape = std::make_unique<JOV_VektObjectShape>();
    shape->GetOwnPaths().AddOval(JOV_Rect<double>(0, 0, 9, 9).Moved(i % 300 * 10, i / 300 * 10));
    page.AddObject(std::move(shape));
  }
  page.GetSelection().Add(page.GetRoot().GetChild(size_t(count / 2)));
  workspace.AddDocument(std::move(data));
}

// The change comes in as a function, so different changes are timed by the same loop.
void ChangeAndUndo(benchmark::State& state, void (*change)(JOV_VektSelection&)) {
  Workspace workspace;
  OpenPageOf(workspace, state.range(0));
  for (auto _ : state) {
    UndoScope step(workspace, "Change");
    change(*workspace.GetSelection());
    // Undoing is part of the measured time and puts the page back, so that each round starts from
    // the same state.
    if (!step.Commit() || !workspace.Run('undV')) state.SkipWithError("no step");
  }
}

void Move(JOV_VektSelection& selection) { selection.Move(1, 1); }
void Fill(JOV_VektSelection& selection) {
  selection.Set(&JOV_VektObject::SetFillColor, JOV_Color(JOV_Color::kRed));
}
// One object is selected on either page, so the change itself is equally large and a longer time
// comes from the page.
BENCHMARK_CAPTURE(ChangeAndUndo, move, Move)->Arg(100)->Arg(100000);
BENCHMARK_CAPTURE(ChangeAndUndo, fill, Fill)->Arg(100)->Arg(100000);

void BringEveryOtherToFront(benchmark::State& state) {
  Workspace workspace;
  OpenPageOf(workspace, state.range(0));
  JOV_VektPage& page = *workspace.GetCurrentPage();
  // Takes the even children, so selected and unselected ones alternate. The middle one that
  // OpenPageOf has selected is even for both counts and belongs to them.
  for (int64_t i = 0; i < state.range(0); i += 2)
    page.GetSelection().Add(page.GetRoot().GetChild(size_t(i)));
  for (auto _ : state) {
    UndoScope step(workspace, "Restack");
    page.BringSelectionToFront();
    if (!step.Commit() || !workspace.Run('undV')) state.SkipWithError("no step");
  }
}
BENCHMARK(BringEveryOtherToFront)->Arg(10000)->Arg(100000)->Unit(benchmark::kMillisecond);

void SelectAllAndSummarize(benchmark::State& state) {
  Workspace workspace;
  OpenPageOf(workspace, state.range(0));
  for (auto _ : state) {
    // Nothing clears the selection between rounds, so from the second one on all objects are
    // selected already.
    workspace.Run('sall');
    size_t paths = workspace.GetSelectionSummary().paths;
    benchmark::DoNotOptimize(paths);
  }
}
BENCHMARK(SelectAllAndSummarize)->Arg(10000);

}  // namespace

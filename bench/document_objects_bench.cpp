// Editing a page of many objects.

#include <benchmark/benchmark.h>

#include "document/objects/folder.h"
#include "document/objects/group.h"
#include "document/objects/root.h"
#include "document/objects/shape.h"

namespace {

/// Ovals in rows, all in one layer.
struct Page {
  // Declared before layer, whose initializer calls it: members are set up in the order of
  // declaration. The root owns the layer, and layer just points to it.
  JOV_VektObjectRoot root;
  JOV_VektObject* layer = root.AddChild(std::make_unique<JOV_VektObjectGroupFolder>());

  explicit Page(int count) {
    for (int i = 0; i < count; ++i) {
      auto shape = std::make_unique<JOV_VektObjectShape>();
      const double x = i % 97 * 20, y = i / 97 * 20;
      shape->GetOwnPaths().AddOval({x, y, x + 15, y + 10});
      layer->AddChild(std::move(shape));
    }
  }

  /// `count` objects, spread over the layer.
  std::vector<JOV_VektObject*> Pick(size_t count) const {
    std::vector<JOV_VektObject*> objects;
    // Takes the middle of each of `count` equal stretches: 10 of 1,000 children gives a step of
    // 100 and the indexes 50, 150 and so on up to 950. `count` must be from 1 to the number of
    // children; with more, the step is 0 and the same child comes each time.
    const size_t step = layer->GetChildren().size() / count;
    for (size_t i = 0; i < count; ++i) objects.push_back(layer->GetChild(i * step + step / 2));
    return objects;
  }
};

/// Moves k of n siblings to and fro and asks for the page's box.
void MoveSome(benchmark::State& state) {
  const Page page(int(state.range(1)));
  const auto objects = page.Pick(size_t(state.range(0)));
  double distance = 0.01;
  for (auto _ : state) {
    for (JOV_VektObject* object : objects) object->Move(distance, 0);
    // Asked for in every round, so that work which a move may put off until the box is needed is
    // timed too.
    benchmark::DoNotOptimize(page.root.GetBounds());
    distance = -distance;
  }
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(MoveSome)
    ->ArgNames({"k", "n"})
    ->ArgsProduct({{10, 100, 1'000}, {1'000, 10'000, 100'000}})
    ->Unit(benchmark::kMicrosecond);

/// One step of dragging a selection: back to where it began, then to the new place.
void Drag(benchmark::State& state) {
  const Page page(10'000);
  const auto objects = page.Pick(size_t(state.range(0)));
  // Saved once, before the loop: each round starts from here, so that in the fifth round the
  // objects are 0.05 from their places and not 0.15, the sum of the moves.
  for (JOV_VektObject* object : objects) object->SaveTransformState();
  double distance = 0;
  for (auto _ : state) {
    distance += 0.01;
    for (JOV_VektObject* object : objects) {
      object->RestoreTransformState();
      object->Move(distance, distance);
    }
    benchmark::DoNotOptimize(page.root.GetBounds());
  }
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(Drag)->ArgName("k")->Arg(100)->Arg(10'000)->Unit(benchmark::kMicrosecond);

void GroupAndUngroup(benchmark::State& state) {
  const Page page(10'000);
  const auto objects = page.Pick(size_t(state.range(0)));
  for (auto _ : state) {
    auto group = std::make_unique<JOV_VektObjectGroup>();
    for (auto& object : JOV_VektObject::RemoveFromParents(objects))
      group->AddChild(std::move(object));
    JOV_VektObject* inserted = page.layer->AddChild(std::move(group));
    // The children have to leave the group before it is deleted, or they would go with it and
    // `objects` would dangle in the next round. Afterwards the layer has as many children as
    // before.
    page.layer->TakeChildrenOf(*inserted);
    page.layer->DeleteChild(inserted);
  }
  state.SetItemsProcessed(state.iterations() * state.range(0));
}
BENCHMARK(GroupAndUngroup)->ArgName("k")->Arg(100)->Arg(10'000)->Unit(benchmark::kMicrosecond);

void CopyPage(benchmark::State& state) {
  const Page page(10'000);
  for (auto _ : state) benchmark::DoNotOptimize(page.root.Clone());
}
BENCHMARK(CopyPage)->Unit(benchmark::kMillisecond);

}  // namespace

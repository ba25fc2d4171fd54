// What the catalogue of cutters adds to the program's start.

#include <benchmark/benchmark.h>

#include "cutting/models/user_cutters.h"
#include "foundation/localized_text.h"

static void BuildCatalogue(benchmark::State& state) {
  LoadEnglishBundle();
  for (auto _ : state) StartCutters(0);
}
BENCHMARK(BuildCatalogue)->Unit(benchmark::kMillisecond);

// From outlines to a machine's bytes, beside a program that only reads those; and their order.

#include <cmath>
#include <numbers>
#include <random>

#include <benchmark/benchmark.h>

#include "cutting/driver/device.h"
#include "cutting/job/cut_order.h"
#include "cutting/models/catalogue.h"
#include "platform/process.h"

namespace {

/// Strewn over ten inches by ten.
std::vector<CutOutline> MakeRings(long count, int corners, double radius, unsigned seed = 1) {
  std::mt19937 random(seed);
  std::uniform_real_distribution<double> place(96, 1056);
  std::vector<CutOutline> rings(count);
  for (CutOutline& ring : rings) {
    const double x = place(random), y = place(random);
    ring.path.MoveTo(x + radius, y);
    for (int i = 1; i < corners; ++i) {
      const double angle = 2 * std::numbers::pi * i / corners;
      ring.path.LineTo(x + radius * std::cos(angle), y + radius * std::sin(angle));
    }
    ring.path.Close();
  }
  return rings;
}

CutTask MakeTask(const JOV_VektCutter& cutter) {
  CutTask task{.cutter = cutter,
               .layout = {.matSize = {12, 12}},
               .vTools = {cutter.GetSettings().GetToolData(0)},
               .vParts = {MakeRings(10'000, 100, 80)}};
  task.layout.bounds = {16, 16, 1136, 1136};
  task.dBladeOffsetMm = cutter.GetSettings().GetBladeOffsetMm(task.vTools[0]);
  return task;
}

JOV_Path GetJobFile() {
  JOV_Path file;
  file.SetTempFilePath("marlune_bench.plt", false);
  return file;
}

const JOV_Path kJobFile = GetJobFile();

bool WriteMillionPoints() {
  static const CutTask task = [] {
    for (const BrandRow& brand : GetAllBrands())
      if (JOV_VektCutter cutter(brand);
          cutter.GetProfile().driver == Driver::kPlotterGeneric && cutter.SelectModelByName("HPGL"))
        return MakeTask(cutter);
    std::abort();
  }();
  const auto device = CreateDevice(task.cutter);
  device->SetDumpPath(&kJobFile);
  return device->Open(task, nullptr);
}

void MillionPointsToBytes(benchmark::State& state) {
  WriteMillionPoints();
  for (auto _ : state)
    if (!WriteMillionPoints()) state.SkipWithError("not written");
  kJobFile.DeleteFile();
}

void MillionPointsReadByHp2xx(benchmark::State& state) {
  WriteMillionPoints();
  for (auto _ : state) {
    const auto run = platform::RunProcess(
        "hp2xx", {"-q", "-m", "hpgl", "-f", "/dev/null", kJobFile.GetPathText()}, 120'000);
    if (!run || run->exitCode != 0) state.SkipWithError("not read");
  }
  kJobFile.DeleteFile();
}

/// At the same density, so that as few of them lie in each other. Each round takes another page:
/// a processor learns the branches of a small one by heart, which it can't in a real cut.
void Order(benchmark::State& state) {
  std::vector<std::vector<CutOutline>> pages;
  for (long all = 0; all < 100'000; all += state.range())
    pages.push_back(MakeRings(state.range(), 8, 200 / std::sqrt(state.range()), pages.size() + 1));
  size_t round = 0;
  for (auto _ : state)
    benchmark::DoNotOptimize(
        SortCutPaths(pages[round++ % pages.size()], {.matSize = {1152, 1152}}));
}

BENCHMARK(MillionPointsToBytes)->Unit(benchmark::kMillisecond);
BENCHMARK(MillionPointsReadByHp2xx)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(Order)->Arg(1000)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond);

}  // namespace

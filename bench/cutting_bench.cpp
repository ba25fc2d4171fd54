// From outlines to a machine's bytes, beside a program that only reads those; and their order.

#include <cmath>
#include <numbers>
#include <random>

#include <benchmark/benchmark.h>

#include "cutting/driver/device.h"
#include "cutting/job/cut_order.h"
#include "cutting/job/job_list.h"
#include "cutting/models/catalogue.h"
#include "document/data.h"
#include "document/objects/group.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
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

JOV_VektCutter GetPlotter() {
  for (const BrandRow& brand : GetAllBrands())
    if (JOV_VektCutter cutter(brand);
        cutter.GetProfile().driver == Driver::kPlotterGeneric && cutter.SelectModelByName("HPGL"))
      return cutter;
  std::abort();
}

bool WriteMillionPoints() {
  static const CutTask task = MakeTask(GetPlotter());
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

enum Design { kCircles, kCirclesInClip, kSquaresApart, kSquaresInGrid, kCoincidingCircles };

/// From the page to the cutter's bytes: 10,000 circles, also cut through by a round clip; as many
/// squares, apart or with common edges; and 300 circles that nearly coincide.
void PageToBytes(benchmark::State& state) {
  const auto design = Design(state.range());
  JOV_VektData document;
  JOV_VektPage& page = document.AppendNewPage();
  auto group = std::make_unique<JOV_VektObjectGroup>();
  const auto addShape = [&group](double x, double y, double radius, bool bSquare = false) {
    JOV_VektObject* shape = group->AddChild(std::make_unique<JOV_VektObjectShape>());
    const JOV_Rect<double> box{x - radius, y - radius, x + radius, y + radius};
    bSquare ? shape->GetOwnPaths().AddRect(box) : shape->GetOwnPaths().AddOval(box);
    return shape;
  };
  for (int i = 0; i < (design == kCoincidingCircles ? 300 : 10'000); ++i) {
    // Nearly all of them are seen, so that the clip saves no work.
    const double distance = 5 * std::sqrt(i), angle = i * 2.39996;
    if (design == kCoincidingCircles)
      addShape(576, 576, 300 + i * 0.01);
    else if (design == kSquaresApart || design == kSquaresInGrid)
      addShape(50 + i % 100 * 10, 50 + i / 100 * 10, design == kSquaresApart ? 4 : 5, true);
    else
      addShape(576 + distance * std::cos(angle), 576 + distance * std::sin(angle), 4);
  }
  if (design == kCirclesInClip) {
    addShape(576, 576, 495)->SetCutDrawType(CutDrawType::kPrintCutPrint);
    group->SetClipType(JOV_VektObject::kClipPath);
  }
  page.AddObject(std::move(group));
  const JOV_VektCutter cutter = GetPlotter();
  for (auto _ : state) {
    JOV_VektCutJobList jobs;
    jobs.Prepare(document, page, cutter, {});
    jobs.Build({}, cutter);
    const auto device = CreateDevice(cutter);
    device->SetDumpPath(&kJobFile);
    if (!device->Open(jobs.MakeTask(0, cutter), nullptr)) state.SkipWithError("not written");
  }
  kJobFile.DeleteFile();
}

BENCHMARK(PageToBytes)->DenseRange(kCircles, kCoincidingCircles)->Unit(benchmark::kMillisecond);
BENCHMARK(MillionPointsToBytes)->Unit(benchmark::kMillisecond);
BENCHMARK(MillionPointsReadByHp2xx)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(Order)->Arg(1000)->Arg(10'000)->Arg(100'000)->Unit(benchmark::kMillisecond);

}  // namespace

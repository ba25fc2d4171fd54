// A project of 10,000 objects: opening beside the XML parser alone, saving, and what an automatic
// save costs the main thread. And one of a traced drawing, with and without a clip that cuts into
// it.

#include <cmath>
#include <numbers>

#include <benchmark/benchmark.h>
#include <libxml/parser.h>

#include "document/data.h"
#include "document/objects/root.h"
#include "document/objects/shape.h"
#include "document/operations/results.h"
#include "document/pages/page.h"
#include "project/project_file.h"

namespace {

// A document of 10,000 ovals together with a temporary file that already contains it; the file
// goes when the project does. Write gets no version, only the file, so the name is all that
// differs between the versions measured below.
struct Project {
  explicit Project(const char* name = "marlune_bench.mlu5") {
    JOV_VektPage& page = data.AppendNewPage();
    for (int i = 0; i < 10'000; ++i) {
      auto shape = std::make_unique<JOV_VektObjectShape>();
      shape->GetOwnPaths().AddOval({0, 0, 8.1 + i % 7, 9.3});
      shape->RotateAboutCenter(i);
      // A hundred to a row, an eighth apart. The row number is a whole division: object 250 moves
      // by 6.25 and 0.25.
      shape->Move(i % 100 / 8.0, i / 100 / 8.0);
      page.AddObject(std::move(shape));
    }
    file.SetTempFilePath(name, false);
    JOV_VektDravoWriter().Write(file, data);
  }
  ~Project() { file.DeleteFile(); }

  JOV_VektData data;
  JOV_Path file;
};

/// An outline of many curves around many small ones.
std::unique_ptr<JOV_VektObject> MakeTraced(bool bClipped) {
  auto shape = std::make_unique<JOV_VektObjectShape>();
  JOV_VektPathList& paths = shape->GetOwnPaths();
  const auto addBlob = [&paths](double x, double y, double radius, int curves) {
    const auto getPoint = [&](double i) {
      // The angle follows the part of the turn, but the wave follows the number of the curve, so
      // it swings about once in three curves however many there are. The parameter is a double
      // because the control points lie at thirds and i / curves must not be cut to a whole number.
      const double angle = i / curves * 2 * std::numbers::pi, wave = 1 + 0.02 * std::sin(i * 2);
      return JOV_Point(x + radius * wave * std::cos(angle), y + radius * wave * std::sin(angle));
    };
    const auto [startX, startY] = getPoint(0);
    paths.MoveTo(startX, startY);
    for (int i = 0; i < curves; ++i) {
      // The control points lie on the wavy line themselves, so the curve runs close to it but not
      // through them.
      const auto a = getPoint(i + 1 / 3.0), b = getPoint(i + 2 / 3.0), end = getPoint(i + 1);
      paths.CurveTo(a.x, a.y, b.x, b.y, end.x, end.y);
    }
    // The last curve doesn't end exactly at the start, as the wave has moved on: with 16 curves
    // and radius 5 it ends at x + 5.055 instead of x + 5. Closing the path bridges the gap.
    paths.EndPath(JOV_VektPathList::kClosed);
  };
  addBlob(500, 500, 480, 20'000);
  // A grid of 50 by 50, 12 apart. The blobs are at most 10.2 wide, so they don't touch, and all
  // lie within the large one.
  for (int i = 0; i < 2'500; ++i) addBlob(200 + i % 50 * 12, 200 + i / 50 * 12, 5, 16);
  if (!bClipped) return shape;
  JOV_VektPathList frame;
  // The drawing begins near 10 and the oval at 250, so the clip really cuts through curves.
  return PutIntoFrame(std::move(shape), {*frame.AddOval({250, 250, 1100, 800})});
}

void OpenTraced(benchmark::State& state) {
  JOV_VektData data;
  data.AppendNewPage().AddObject(MakeTraced(state.range(0)));
  JOV_Path file;
  file.SetTempFilePath("marlune_bench.mlu5", false);
  JOV_VektDravoWriter().Write(file, data, kWriteNoPreview);
  for (auto _ : state) {
    JOV_VektData read;
    if (!JOV_VektDravoReader().Read(file, read)) state.SkipWithError("not read");
    // Asking for the bounds makes work count that reading may have put off until then.
    benchmark::DoNotOptimize(read.GetPage(0)->GetRoot().GetBounds());
  }
  file.DeleteFile();
}

void DragTraced(benchmark::State& state) {
  JOV_VektObjectRoot root;
  JOV_VektObject* drawing = root.AddChild(MakeTraced(state.range(0)));
  drawing->SaveTransformState();
  double distance = 0;
  for (auto _ : state) {
    // Each round starts from the saved position and moves a little further, 0.01, 0.02, 0.03, so
    // rounding errors don't add up and the bounds differ each time.
    drawing->RestoreTransformState();
    drawing->Move(distance += 0.01, 0);
    benchmark::DoNotOptimize(root.GetBounds());
  }
}

/// What "xmllint --noout" does.
void Parse(benchmark::State& state, const char* name) {
  const Project project(name);
  // Freeing the tree is part of the time, just as Open destroys its document in every round.
  for (auto _ : state)
    xmlFreeDoc(xmlReadFile(project.file.GetPathText().c_str(), nullptr, XML_PARSE_COMPACT));
}

void Open(benchmark::State& state, const char* name) {
  const Project project(name);
  for (auto _ : state)
    if (JOV_VektData read; !JOV_VektDravoReader().Read(project.file, read))
      state.SkipWithError("not read");
}

void Save(benchmark::State& state, unsigned flags) {
  const Project project;
  // Overwrites the file that the constructor of Project has written.
  for (auto _ : state) JOV_VektDravoWriter().Write(project.file, project.data, flags);
}

void ClonePage(benchmark::State& state) {
  const Project project;
  for (auto _ : state) benchmark::DoNotOptimize(project.data.GetPage(0)->Clone());
}

BENCHMARK_CAPTURE(Parse, Version5, "marlune_bench.dravo5")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Parse, Version4, "marlune_bench.dravo4")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Parse, Version2, "marlune_bench.dravo2")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Open, Version5, "marlune_bench.dravo5")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Open, Version4, "marlune_bench.dravo4")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Open, Version2, "marlune_bench.dravo2")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Save, WithPreview, kWritePagePreview)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Save, WithoutPreview, kWriteNoPreview)->Unit(benchmark::kMillisecond);
BENCHMARK(ClonePage)->Unit(benchmark::kMillisecond);
// The argument becomes the bClipped of MakeTraced.
BENCHMARK(OpenTraced)->ArgName("clipped")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
BENCHMARK(DragTraced)->ArgName("clipped")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

}  // namespace

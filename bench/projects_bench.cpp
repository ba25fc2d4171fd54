// A project of 10,000 objects: opening beside the XML parser alone, saving, and what an automatic
// save costs the main thread.

#include <benchmark/benchmark.h>
#include <libxml/parser.h>

#include "document/data.h"
#include "document/objects/shape.h"
#include "document/pages/page.h"
#include "project/project_file.h"

namespace {

struct Project {
  explicit Project(const char* name = "marlune_bench.mlu5") {
    JOV_VektPage& page = data.AppendNewPage();
    for (int i = 0; i < 10'000; ++i) {
      auto shape = std::make_unique<JOV_VektObjectShape>();
      shape->GetOwnPaths().AddOval({0, 0, 8.1 + i % 7, 9.3});
      shape->RotateAboutCenter(i);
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

/// What "xmllint --noout" does.
void Parse(benchmark::State& state, const char* name) {
  const Project project(name);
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

}  // namespace

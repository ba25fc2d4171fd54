// With the drawings of the package openclipart-svg as the library.

#include <cstdlib>

#include <benchmark/benchmark.h>

#include "library/data/manager.h"

namespace {

const JOV_Path kDrawings = "/usr/share/openclipart/svg";

// A manager with an index of its own in a new temporary folder, already scanned once when the
// constructor ends. The members depend on their order: mkdtemp fills in the pattern, folder copies
// the result, and manager builds its paths from folder.
struct Library {
  Library() { manager.RefreshAndWait(); }
  ~Library() { JOV_Path(folder).DeleteFolder(true); }

  char pattern[28] = "/tmp/marlune_library_XXXXXX";
  const std::string folder = mkdtemp(pattern);
  JOV_VektMyLibraryManager manager{
      LibraryKind::kDesigns, {{kDrawings}}, folder + "/index", folder + "/marks"};
};

void FirstScan(benchmark::State& state) {
  // The temporary Library lives for one round, so each scan starts without an index. Making and
  // deleting the folder is timed as well.
  for (auto _ : state) state.counters["files"] = double(Library().manager.GetEntries().size());
}
BENCHMARK(FirstScan)->Unit(benchmark::kMillisecond)->UseRealTime();

void SecondScan(benchmark::State& state) {
  Library library;
  for (auto _ : state) library.manager.RefreshAndWait();
}
BENCHMARK(SecondScan)->Unit(benchmark::kMillisecond)->UseRealTime();

void ScanAfterARestart(benchmark::State& state) {
  const Library library;
  // A new manager in each round has nothing in memory and finds only the index and marks that the
  // first one left in the folder.
  for (auto _ : state)
    JOV_VektMyLibraryManager(LibraryKind::kDesigns, {{kDrawings}}, library.folder + "/index",
                             library.folder + "/marks")
        .RefreshAndWait();
}
BENCHMARK(ScanAfterARestart)->Unit(benchmark::kMillisecond)->UseRealTime();

void PeerFind(benchmark::State& state) {
  const std::string command =
      "find -L " + kDrawings.GetPathText() + " -printf '%s %T@\\n' >/dev/null";
  // The work is done in a child process, which the CPU time of this one would miss; hence the real
  // time.
  for (auto _ : state) benchmark::DoNotOptimize(std::system(command.c_str()));
}
BENCHMARK(PeerFind)->Unit(benchmark::kMillisecond)->UseRealTime();

void Search(benchmark::State& state) {
  const Library library;
  for (auto _ : state) benchmark::DoNotOptimize(library.manager.Search("red heart"));
}
BENCHMARK(Search)->Unit(benchmark::kMillisecond);

}  // namespace

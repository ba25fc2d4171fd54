// Importing beside the programs that people would use otherwise: rsvg-convert, ezdxf, Ghostscript
// and pdftocairo. Times are processor times; "peer" is ours divided by theirs.

#include <cstdlib>
#include <filesystem>

#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include "formats/format_table.h"

namespace {

// User and system time together. For RUSAGE_CHILDREN the kernel counts just those processes that
// have ended and been waited for, which std::system does before it returns.
double GetSeconds(int who) {
  rusage usage;
  getrusage(who, &usage);
  return double(usage.ru_utime.tv_sec + usage.ru_stime.tv_sec) +
         double(usage.ru_utime.tv_usec + usage.ru_stime.tv_usec) / 1e6;
}

/// A folder that goes with all that is in it.
struct Scratch {
  std::string path = std::filesystem::temp_directory_path() / "marlune-bench-XXXXXX";
  Scratch() { path = mkdtemp(path.data()); }
  ~Scratch() { JOV_Path(path).DeleteFolder(true); }
};

void Race(benchmark::State& state, const std::function<bool()>& ours, const std::string& theirs) {
  // Both clocks are read before ours runs, so ours must not start processes: their time would
  // count as the peer's.
  const double start = GetSeconds(RUSAGE_SELF), before = GetSeconds(RUSAGE_CHILDREN);
  for (auto _ : state)
    if (!ours()) return state.SkipWithError("wrong result");
  // Ours is the mean of the rounds, theirs a single run that includes the start of the program: 6
  // seconds in 2 rounds against 1.5 give a peer of 2. If their command fails, the counter is left
  // out.
  const double own = (GetSeconds(RUSAGE_SELF) - start) / double(state.iterations());
  if (std::system(theirs.c_str()) == 0)
    state.counters["peer"] = own / (GetSeconds(RUSAGE_CHILDREN) - before);
}

constexpr int kSide = 200;

std::string MakeFlowers() {
  std::string text = "<svg xmlns='http://www.w3.org/2000/svg' width='2000' height='2000'>";
  for (int i = 0; i < kSide * kSide; ++i) {
    JOV_String path;
    // Cells of 10 fill the 2000 by 2000 of the picture. The last colour is 39,999 * 397 =
    // 15,879,603, below 0xffffff, so six hex digits are enough and no two flowers share a colour.
    path.Format(
        "<path style='fill:#%06x;stroke:#000;stroke-width:.4' d='m%d %dc1.25-3.5 4.75-3.5 6 0 "
        "3.5 1.25 3.5 4.75 0 6-1.25 3.5-4.75 3.5-6 0-3.5-1.25-3.5-4.75 0-6z'/>",
        i * 397, i % kSide * 10 + 2, i / kSide * 10 + 2);
    text += path.Std();
  }
  return text + "</svg>";
}

void ReadAndDrawSvg(benchmark::State& state) {
  const Scratch folder;
  const std::string file = folder.path + "/large.svg", picture = folder.path + "/large.png";
  JOV_Path(file).WriteFile(MakeFlowers(), true);
  const JOV_VektExportOptions options{
      .fPageWidth = 2000 / 72.0, .fPageHeight = 2000 / 72.0, .picture = {.resolution = 72}};
  const auto ours = [&] {
    const ImportResult result = ImportFile(file);
    // The order matters: object is used only once the import is known to be whole, and the picture
    // is drawn only if no flower is missing.
    return result.IsWhole() && result.object->GetPathCount() == kSide * kSide &&
           ExportByExtension(*result.object, picture, options);
  };
  Race(state, ours, "rsvg-convert -b white -o " + picture + ' ' + file);
}
BENCHMARK(ReadAndDrawSvg)->Unit(benchmark::kMillisecond)->Iterations(2);

void ReadPrintable(benchmark::State& state, const std::string& kind, const std::string& before,
                   const std::string& after) {
  const Scratch folder;
  const std::string drawing = folder.path + "/large.svg", file = folder.path + "/large." + kind;
  JOV_Path(drawing).WriteFile(MakeFlowers(), true);
  // The input is made before Race reads its clocks, so this run of rsvg-convert counts for neither
  // side.
  if (std::system(("rsvg-convert -f " + kind + " -o " + file + ' ' + drawing).c_str()) != 0)
    return state.SkipWithError("no rsvg-convert");
  const auto ours = [&] {
    const ImportResult result = ImportFile(file);
    return result.IsWhole() && result.object->GetPathCount() >= kSide * kSide;
  };
  Race(state, ours, before + file + after);
}
BENCHMARK_CAPTURE(ReadPrintable, Eps, "eps", "gs -q -dBATCH -dNOPAUSE -sDEVICE=nullpage ", "")
    ->Unit(benchmark::kMillisecond)
    ->Iterations(2);
BENCHMARK_CAPTURE(ReadPrintable, Pdf, "pdf", "pdftocairo -svg ", " /dev/null")
    ->Unit(benchmark::kMillisecond)
    ->Iterations(2);

void ReadAndJoinDxf(benchmark::State& state) {
  // Read in overlapping pairs: side 0 goes from 0,0 to 4,0, side 1 on to 4,4, side 2 to 0,4 and
  // side 3 back to 0,0.
  constexpr int kSquares = 25'000, kCorners[] = {0, 0, 4, 4, 0, 0};
  std::string text = "0\nSECTION\n2\nENTITIES\n";
  for (int side = 0; side < 4; ++side)
    for (int i = 0; i < kSquares; ++i) {
      // The sides are the outer loop, so the lines of a square lie 25,000 entities apart in the
      // file and have to be found again by their ends. Squares of 4 at a pitch of 5 don't touch,
      // so no line meets a neighbour's.
      const int x = i % 200 * 5, y = i / 200 * 5;
      JOV_String line;
      line.Format("0\nLINE\n8\n0\n10\n%d.0\n20\n%d.0\n11\n%d.0\n21\n%d.0\n", x + kCorners[side + 1],
                  y + kCorners[side], x + kCorners[side + 2], y + kCorners[side + 1]);
      text += line.Std();
    }
  const Scratch folder;
  const std::string file = folder.path + "/lines.dxf";
  JOV_Path(file).WriteFile(text + "0\nENDSEC\n0\nEOF\n", true);
  const auto ours = [&] {
    const ImportResult result = ImportFile(file);
    // 100,000 lines must come back as 25,000 paths, so an import that doesn't join them fails.
    return result.IsWhole() && result.object->GetPathCount() == kSquares;
  };
  Race(state, ours, "/usr/bin/python3 -c 'import ezdxf; ezdxf.readfile(\"" + file + "\")'");
}
BENCHMARK(ReadAndJoinDxf)->Unit(benchmark::kMillisecond)->Iterations(2);

void ReadPlotterFile(benchmark::State& state) {
  constexpr int kPaths = 10'000, kMoves = 100;
  // Each path begins with a move with the pen up and goes on with 99 with it down. It spans 99 by
  // at most 96 within a cell of 120, so no two paths touch.
  std::string text = "IN;SP1;";
  for (int path = 0; path < kPaths; ++path)
    for (int move = 0; move < kMoves; ++move)
      text += (move == 0 ? "PU" : "PD") + std::to_string(path % 100 * 120 + move) + ',' +
              std::to_string(path / 100 * 120 + move * move % 97) + ';';
  const Scratch folder;
  const std::string file = folder.path + "/large.plt";
  JOV_Path(file).WriteFile(text, true);
  const auto ours = [&] {
    const ImportResult result = ImportFile(file);
    return result.IsWhole() && result.object->GetPathCount() == kPaths;
  };
  Race(state, ours, "hp2xx -q -m pbm -f " + folder.path + "/large.pbm " + file);
}
BENCHMARK(ReadPlotterFile)->Unit(benchmark::kMillisecond)->Iterations(2);

}  // namespace

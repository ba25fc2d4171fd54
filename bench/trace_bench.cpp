/*
 * Times the steps of a trace on one large made-up photo that GetPhoto builds on first use and the
 * benchmarks share. PrepareImage turns it into what the tracers take; Prepare times that step,
 * while the three tracing benchmarks do it once ahead of their loops. Library and Program repack
 * the prepared pixels into potrace's own layouts first, also untimed. CancelColors runs both steps
 * with a cancel that comes due on the way.
 */
#include <chrono>
#include <cstdio>
#include <random>

#include <benchmark/benchmark.h>
#include <potracelib.h>

#include "imaging/image.h"
#include "trace/autotrace.h"

// Tracing 12 megapixels beside potrace on the same bit map, what comes before it, and how
// long a cancel takes.

namespace {

using Settings = JOV_TraceBitmapSettings;

/// Blobs of about 30 pixels.
const JOV_Image& GetPhoto() {
  static const JOV_Image photo = [] {
    // The generator starts from its default seed, so each run gets the same picture.
    std::minstd_rand random;
    JOV_Image image;
    // 4000 / 133 is about 30, the size that one random pixel grows to.
    image.Create(133, 100, 24);
    std::generate_n(image.GetData(), image.GetSize(), [&] { return uint8_t(random() >> 8); });
    image.Resize(4000, 3000, false);
    return image;
  }();
  return photo;
}

// This asks for the photo too, so it is already built when a timed loop starts.
Settings MakeSettings(int64_t mode) { return {.nMode = int(mode), .rcCrop = GetPhoto().GetRect()}; }

void Prepare(benchmark::State& state) {
  const Settings settings = MakeSettings(state.range());
  for (auto _ : state) benchmark::DoNotOptimize(PrepareImage(GetPhoto(), settings));
}

void Trace(benchmark::State& state) {
  const Settings settings = MakeSettings(state.range());
  const JOV_Image prepared = PrepareImage(GetPhoto(), settings);
  for (auto _ : state) benchmark::DoNotOptimize(RunTrace(prepared, settings, {}));
}

void Library(benchmark::State& state) {
  const JOV_Image prepared = PrepareImage(GetPhoto(), MakeSettings(0));
  // 4000 / 64 is 62.5, so a row takes 63 words of 64 bits, the last one half used.
  constexpr int kWords = 63;
  std::vector<potrace_word> words(kWords * 3000);
  // Potrace counts rows from the bottom and has the leftmost pixel in the highest bit: x = 70 is
  // bit 57 of word 1. A pixel of 0 is black and becomes a 1.
  for (long y = 0; y < 3000; ++y)
    for (long x = 0; x < 4000; ++x)
      words[size_t((2999 - y) * kWords + x / 64)] |= potrace_word(*prepared.GetPixelPtr(x, y) == 0)
                                                     << (63 - x % 64);
  const potrace_bitmap_t bitmap{4000, 3000, kWords, words.data()};
  potrace_param_t* param = potrace_param_default();
  for (auto _ : state) potrace_state_free(potrace_trace(param, &bitmap));
  potrace_param_free(param);
}

/// The potrace program, from a packed bit map to SVG, through pipes.
void Program(benchmark::State& state) {
  const JOV_Image prepared = PrepareImage(GetPhoto(), MakeSettings(0));
  std::string rows(prepared.GetSize() / 8, 0);
  // Pixel 10 is bit 0x20 of byte 1. The index can run on across rows because 4000 divides by 8, so
  // no row needs filling up.
  for (size_t i = 0; i < prepared.GetSize(); ++i)
    if (prepared.GetData()[i] == 0) rows[i / 8] |= char(0x80 >> i % 8);
  const std::string file = "P4 4000 3000\n" + rows;
  for (auto _ : state) {
    FILE* program = popen("potrace -s > /dev/null", "w");
    std::fwrite(file.data(), 1, file.size(), program);
    // This waits for the program to end, so the whole of its work is timed.
    if (pclose(program) != 0) return state.SkipWithError("potrace has failed");
  }
}

/// The time from the cancel, which comes after so many milliseconds, to the end.
void CancelColors(benchmark::State& state) {
  using Clock = std::chrono::steady_clock;
  const Settings settings = MakeSettings(Settings::kColors);
  for (auto _ : state) {
    const auto at = Clock::now() + std::chrono::milliseconds(state.range());
    const Cancel cancel([at] { return Clock::now() > at; });
    RunTrace(PrepareImage(GetPhoto(), settings, cancel), settings, {}, cancel);
    // Work that ends before the cancel is due gives a negative time, which counts as 0.
    state.SetIterationTime(std::max(std::chrono::duration<double>(Clock::now() - at).count(), 0.));
  }
}

BENCHMARK(Prepare)->DenseRange(0, 2)->Unit(benchmark::kMillisecond);
// The work happens in another process, so the clock is taken, not this process's own CPU time.
BENCHMARK(Program)->Unit(benchmark::kMillisecond)->UseRealTime();
BENCHMARK(Library)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
BENCHMARK(Trace)->DenseRange(0, 1)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();
// The cancel comes after 100, 500, 900 and 1300 ms. Times near 0 would make the library repeat the
// loop very often, hence the single round.
BENCHMARK(CancelColors)
    ->DenseRange(100, 1300, 400)
    ->Unit(benchmark::kMillisecond)
    ->UseManualTime()
    ->Iterations(1);

}  // namespace

// Reading the photo of a scanning mat with 12 megapixels, beside only decoding and warping it.

#include <benchmark/benchmark.h>

#include "../tests/support/mat_photo.h"
#include "cutting/printcut/sheet_reader.h"
#include "imaging/codecs/jpeg_image.h"
#include "imaging/media_importer.h"

namespace {

JOV_Image Decode() {
  // The photo is taken and encoded only once; each call then decodes it again.
  static const std::string file =
      JOV_ImageJpg::WriteJpegMemory(MatPhoto{.height = 4000, .noise = 4}.Take(), 90);
  JOV_Image photo;
  LoadPictureData(file, photo, 24);
  return photo;
}

void DecodeAndWarp(benchmark::State& state) {
  // Has the file made before the loop, so that the first round doesn't pay for it.
  Decode();
  for (auto _ : state)
    benchmark::DoNotOptimize(WarpScanCutImage(
        Decode(), {{{{300, 500}, {2700, 520}, {2680, 3400}, {310, 3420}}}, 12.09, 14.65}));
}
// Counts the processor time of all threads, so work handed to others isn't missed.
BENCHMARK(DecodeAndWarp)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

void ReadScan(benchmark::State& state) {
  Decode();
  // Decodes in each round like DecodeAndWarp, so the difference between the two is what the reader
  // adds.
  for (auto _ : state)
    if (!JOV_VektTovakPorvishReader().ReadScan(Decode())) state.SkipWithError("not read");
}
BENCHMARK(ReadScan)->Unit(benchmark::kMillisecond)->MeasureProcessCPUTime();

}  // namespace

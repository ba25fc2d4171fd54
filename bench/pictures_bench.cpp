// What stands between the user and a picture on the screen: of a photograph of 12 million pixels,
// where nothing else is said.

#include <benchmark/benchmark.h>

#include "graphics/gfx_context2d.h"
#include "imaging/png_image.h"

namespace {

JOV_Image MakePhoto(uint8_t alpha) {
  JOV_Image photo;
  photo.Create(4000, 3000, 32);
  // Every fourth byte is the alpha value. The others form a slope that repeats four times in a row
  // of 16,000 bytes and wraps after 255: byte 2000 is 0 + 125. They don't depend on alpha, so at
  // 100 a colour can be larger than its alpha.
  for (size_t i = 0; i < photo.GetSize(); ++i)
    photo.GetData()[i] = i % 4 == 3 ? alpha : uint8_t(i / 4000 + i % 4000 / 16);
  return photo;
}

void ToSurface(benchmark::State& state) {
  const JOV_Image photo = MakePhoto(uint8_t(state.range(0)));
  JOV_GfxContext2d context;
  context.Create(4000, 3000);
  for (auto _ : state) context.DrawImage(photo, 0, 0);
}
BENCHMARK(ToSurface)->ArgName("alpha")->Arg(255)->Arg(100)->Unit(benchmark::kMillisecond);

void FromSurface(benchmark::State& state) {
  JOV_GfxContext2d context;
  context.Create(4000, 3000);
  // Drawn once before the loop; only reading the surface back is timed.
  context.DrawImage(MakePhoto(uint8_t(state.range(0))), 0, 0);
  for (auto _ : state) benchmark::DoNotOptimize(context.CreateImage());
}
BENCHMARK(FromSurface)->ArgName("alpha")->Arg(255)->Arg(100)->Unit(benchmark::kMillisecond);

void ResizeToPreview(benchmark::State& state) {
  const JOV_Image photo = MakePhoto(255);
  JOV_Image preview;
  // Both sides shrink to a fifth, so a pixel of the preview stands for 25 of the photograph.
  for (auto _ : state) photo.ResizeInto(preview, 800, 600, true);
}
BENCHMARK(ResizeToPreview)->Unit(benchmark::kMillisecond);

void TurnUpright(benchmark::State& state) {
  JOV_Image photo = MakePhoto(255);
  // Each round turns the result of the one before, so the picture is by turns 4000 x 3000 and 3000
  // x 4000.
  for (auto _ : state) photo.Rotate90(90);
}
BENCHMARK(TurnUpright)->Unit(benchmark::kMillisecond);

void WritePng(benchmark::State& state) {
  JOV_Image picture = MakePhoto(255);
  picture.Resize(1000, 750, false);
  size_t size = 0;
  for (auto _ : state) size = JOV_ImagePng::WritePngMemory(picture).size();
  // The size belongs beside the time, since a faster writer may just compress less.
  state.counters["bytes"] = double(size);
}
BENCHMARK(WritePng)->Unit(benchmark::kMillisecond);

void CreateAgain(benchmark::State& state) {
  JOV_GfxContext2d context;
  // The same context is set up over and over, so replacing the previous surface is part of the
  // time.
  for (auto _ : state) context.Create(2000, 1000);
}
BENCHMARK(CreateAgain);

void DrawLabel(benchmark::State& state) {
  JOV_GfxContext2d context;
  context.Create(200, 20);
  for (auto _ : state) context.DrawText("Holographic vinyl 12 x 24", {0, 0, 200, 15}, 1);
}
BENCHMARK(DrawLabel);

}  // namespace

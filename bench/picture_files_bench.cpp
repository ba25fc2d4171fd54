// A photograph of 24 megapixels: reading it beside the libraries alone, and drawing it.

#include <cstdio>
#include <vector>

#include <benchmark/benchmark.h>
#include <jpeglib.h>
#include <tiffio.h>

#include "document/drawing/draw_flags.h"
#include "document/pictures/image_object.h"
#include "graphics/gfx_context2d.h"
#include "imaging/codecs/jpeg_image.h"
#include "imaging/codecs/tiff_image.h"
#include "imaging/media_importer.h"

namespace {

constexpr long kWidth = 6000, kHeight = 4000;

JOV_Image MakePhoto() {
  JOV_Image image;
  image.Create(kWidth, kHeight, 24);
  // Brightness rises from 0 to 199 along a row of 18,000 bytes and by up to 179 from top to
  // bottom, plus noise from 0 to 15 taken from the bits of a product. In the middle that is 100 +
  // 90 + noise. Sums above 255 wrap around.
  for (size_t i = 0; i < image.GetSize(); ++i)
    image.GetData()[i] = uint8_t(i % 18000 / 90 + i / 400000 + (i * 2654435761u >> 13 & 15));
  return image;
}

const std::string& GetJpeg() {
  // Encoded at the first call and then kept, since a benchmark function can be run several times
  // and several of them share these bytes.
  static const std::string bytes = JOV_ImageJpg::WriteJpegMemory(MakePhoto(), 90);
  return bytes;
}

const std::string& GetTiff() {
  static const std::string bytes = JOV_ImageTiff::WriteTiffMemory(MakePhoto());
  return bytes;
}

void Read(benchmark::State& state, const std::string& (*getBytes)()) {
  // Fetched before the loop, so that encoding isn't timed.
  const std::string& bytes = getBytes();
  for (auto _ : state) {
    JOV_Image image;
    if (!LoadPictureData(bytes, image)) state.SkipWithError("not read");
  }
}

void ReadJpegWithLibrary(benchmark::State& state) {
  const std::string& bytes = GetJpeg();
  for (auto _ : state) {
    jpeg_error_mgr errors;
    // The error handler has to be in place before the decompressor is created, as creating it can
    // already report errors.
    jpeg_decompress_struct jpeg{.err = jpeg_std_error(&errors)};
    jpeg_create_decompress(&jpeg);
    jpeg_mem_src(&jpeg, reinterpret_cast<const JOCTET*>(bytes.data()), bytes.size());
    jpeg_read_header(&jpeg, TRUE);
    jpeg_start_decompress(&jpeg);
    // Left uninitialized, as clearing 72 million bytes would be timed with the decoding.
    const auto pixels = std::make_unique_for_overwrite<JSAMPLE[]>(3 * kWidth * kHeight);
    // Each call reads one line and advances output_scanline, and row moves on by the 18,000 bytes
    // of a line.
    for (JSAMPROW row = pixels.get(); jpeg.output_scanline < kHeight; row += 3 * kWidth)
      jpeg_read_scanlines(&jpeg, &row, 1);
    jpeg_destroy_decompress(&jpeg);
  }
}

void ReadTiffWithLibrary(benchmark::State& state) {
  JOV_Path file;
  file.SetTempFilePath("marlune_bench.tif", false);
  // TIFFOpen wants a file name, so the bytes go to disk once, before the loop.
  file.WriteFile(GetTiff(), true);
  for (auto _ : state) {
    TIFF* tiff = TIFFOpen(file.GetPathText().c_str(), "r");
    const auto pixels = std::make_unique_for_overwrite<uint32_t[]>(kWidth * kHeight);
    // Gives four bytes for each pixel. Without the orientation, libtiff would put the bottom line
    // first.
    TIFFReadRGBAImageOriented(tiff, kWidth, kHeight, pixels.get(), ORIENTATION_TOPLEFT, 1);
    TIFFClose(tiff);
  }
  file.DeleteFile();
}

/// Into a window of 1200 x 800 pixels, at so many percent of the photograph's own.
void Redraw(benchmark::State& state) {
  JOV_VektObjectImage photo;
  photo.SetPicture(JOV_VektPicture::FromData(GetJpeg()));
  JOV_GfxContext2d context;
  context.Create(1200, 800);
  // At 20 percent the photograph just fills the window; at 800 only 150 x 100 of its pixels fit
  // in.
  context.Zoom(double(state.range()) / 100, double(state.range()) / 100);
  // Whatever only the first drawing has to do stays out of the timing.
  photo.Draw(context, kDrawFill);
  for (auto _ : state) photo.Draw(context, kDrawFill | kDrawFaded);
}

BENCHMARK_CAPTURE(Read, Jpeg, GetJpeg)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadJpegWithLibrary)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Read, Tiff, GetTiff)->Unit(benchmark::kMillisecond);
BENCHMARK(ReadTiffWithLibrary)->Unit(benchmark::kMillisecond);
BENCHMARK(Redraw)->Arg(2)->Arg(20)->Arg(90)->Arg(800)->Unit(benchmark::kMillisecond);

}  // namespace

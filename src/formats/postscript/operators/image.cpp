#include "document/pictures/picture.h"
#include "formats/paint/samples.h"
#include "formats/postscript/operators.h"

namespace ps {
namespace {

using paint::Rows, paint::SampleFormat;

struct ImageSource {
  SampleFormat format;
  Matrix3x3 matrix;          // from the program's coordinates to the samples
  std::vector<Object> data;  // one for all components, or one for each
};

std::string_view ReadMore(VM& vm, const Object& source, size_t wanted) {
  if (source.type == Object::kFile) return source.file->Read(wanted);
  if (!source.IsProcedure()) return source.GetText();
  const std::vector<Object> piece = vm.Call(source);
  return piece.empty() ? "" : piece.back().GetText();
}

// The sources take turns, a row at a time, since they may all read the same file.
std::vector<std::string> ReadPlanes(VM& vm, const ImageSource& source, size_t rowBytes,
                                    size_t size) {
  vm.Charge(size * source.data.size());
  std::vector<std::string> planes(source.data.size());
  for (bool goesOn = true; goesOn && planes[0].size() < size;)
    for (size_t i = 0; i < planes.size(); ++i) {
      const std::string_view more = ReadMore(vm, source.data[i], rowBytes);
      if (planes[i].size() < size) planes[i] += more.substr(0, size - planes[i].size());
      goesOn = goesOn && !more.empty();
    }
  return planes;
}

Rows ReadImage(VM& vm, const ImageSource& source) {
  const SampleFormat& format = source.format;
  if (!format.IsValid() || source.data.empty() || source.data.size() > 32) return {};
  if (source.data[0].type == Object::kFile && source.data[0].file->isJpeg)
    return paint::DecodeJpeg(format, ReadAll(vm, source.data[0]));
  const size_t rowBytes = format.GetRowBytes(source.data.size() > 1 ? 1 : format.space->components);
  return paint::DecodeSamples(format, ReadPlanes(vm, source, rowBytes, rowBytes * format.height));
}

ImageSource FromDict(VM& vm, const Object& dict, paint::SharedColorSpace space) {
  const paint::Value value = vm.ToValue(dict);
  const Object data = vm.Get(dict, "DataSource");
  ImageSource source{
      SampleFormat::Read(value, std::move(space)), value.Get("ImageMatrix").GetMatrix(), {data}};
  if (value.Get("MultipleDataSources").GetInt() && !data.IsProcedure())
    source.data.assign(data.GetElements().begin(), data.GetElements().end());
  const paint::Numbers key = value.Get("MaskColor").GetNumbers();
  const bool isRanges = key.size() > source.format.space->components;
  for (const double sample : key)
    source.format.colorKey.insert(source.format.colorKey.end(), isRanges ? 1 : 2, sample);
  return source;
}

// Width, height, one more operand, matrix, and the data.
ImageSource FromOperands(VM& vm, size_t components, size_t sources, Object& third) {
  ImageSource source{
      {.space = paint::GetDeviceColorSpace(components)}, {}, std::vector<Object>(sources)};
  for (size_t i = sources; i-- > 0;) source.data[i] = vm.Pop();
  source.matrix = ToMatrix(vm.Pop('m'));
  third = vm.Pop();
  source.format.bits = vm.ToValue(third).GetInt();
  source.format.height = vm.ToValue(vm.Pop('n')).GetInt();
  source.format.width = vm.ToValue(vm.Pop('n')).GetInt();
  return source;
}

void Place(VM& vm, Rows rows, const ImageSource& source) {
  const paint::State& look = vm.GetState().look;
  const Matrix3x3 placing =
      Matrix3x3::Scale(source.format.width, source.format.height * rows.GetShare()) *
      source.matrix.Inverse() * look.matrix;
  if (!rows.isWhole) vm.NoteGap(kGapParts);
  if (vm.GetPainter())
    vm.GetPainter()->Picture(JOV_VektPicture::FromImage(std::move(rows.image)), placing, look);
}

// The rows of the mask lie between those of the picture, as many of each as keeps them abreast.
void ReadInterleaved(VM& vm, const ImageSource& source, const SampleFormat& maskFormat, Rows& image,
                     Rows& mask) {
  const SampleFormat& format = source.format;
  if (!format.IsValid() || !maskFormat.IsValid() || source.data.size() != 1) return;
  const long blocks = std::min(format.height, maskFormat.height);
  const size_t maskBytes = maskFormat.GetRowBytes(1) * (maskFormat.height / blocks);
  const size_t blockBytes =
      maskBytes + format.GetRowBytes(format.space->components) * (format.height / blocks);
  const std::string all = ReadPlanes(vm, source, blockBytes, blockBytes * blocks)[0];
  std::string samples, maskSamples;
  for (size_t at = 0; at + blockBytes <= all.size(); at += blockBytes) {
    maskSamples.append(all, at, maskBytes);
    samples.append(all, at + maskBytes, blockBytes - maskBytes);
  }
  image = paint::DecodeSamples(format, {&samples, 1});
  mask = paint::DecodeSamples(maskFormat, {&maskSamples, 1});
}

void MaskedImage(VM& vm, const Object& dict) {
  constexpr int kByRow = 2, kApart = 3;
  const ImageSource source = FromDict(vm, vm.Get(dict, "DataDict"), vm.GetState().look.fill.space);
  const ImageSource maskSource =
      FromDict(vm, vm.Get(dict, "MaskDict"), paint::GetDeviceColorSpace(1));
  Rows image, mask;
  const int64_t interleave = vm.Get(dict, "InterleaveType").GetInt();
  if (interleave == kByRow) ReadInterleaved(vm, source, maskSource.format, image, mask);
  if (interleave == kApart) mask = ReadImage(vm, maskSource);
  if (interleave == kApart) image = ReadImage(vm, source);
  if (image.image.IsEmpty() && !source.data.empty() && source.data[0].type == Object::kFile)
    source.data[0].file->GetRest();
  if (mask.image.IsEmpty() && !image.image.IsEmpty()) vm.NoteGap(kGapLooks);
  paint::ApplyMask(image, mask, true);
  Place(vm, std::move(image), source);
}

void Image(VM& vm, Operands) {
  if (vm.Get(vm.Peek(), "ImageType").GetInt() == 3) return MaskedImage(vm, vm.Pop());
  Object bits;
  const ImageSource source = vm.Peek().type == Object::kDict
                                 ? FromDict(vm, vm.Pop(), vm.GetState().look.fill.space)
                                 : FromOperands(vm, 1, 1, bits);
  Place(vm, ReadImage(vm, source), source);
}

void ColorImage(VM& vm, Operands a) {
  const size_t components = a[1].GetInt();
  if (!paint::GetDeviceColorSpace(components)) Fail("rangecheck");
  Object bits;
  const ImageSource source = FromOperands(vm, components, a[0].integer ? components : 1, bits);
  Place(vm, ReadImage(vm, source), source);
}

void ImageMask(VM& vm, Operands) {
  Object polarity;
  ImageSource source = vm.Peek().type == Object::kDict
                           ? FromDict(vm, vm.Pop(), paint::GetDeviceColorSpace(1))
                           : FromOperands(vm, 1, 1, polarity);
  source.format.bits = 1;
  if (polarity.GetInt()) source.format.decode = {1, 0};
  const Rows stencil = ReadImage(vm, source);
  Place(vm, paint::PaintThroughStencil(stencil, vm.GetState().look.fill.color), source);
}

// Through the filters that the prologue has laid over the file, or else by the dictionary's own.
std::string ReadAnnouncedSamples(VM& vm, const Object& dict, size_t pixels) {
  constexpr size_t kMostBands = 8;
  if (const Object procedures = vm.Get(vm.Get(vm.m_SystemDict, "userdict"), "Adobe_AGM_Image");
      procedures.type == Object::kDict) {
    for (const char* key : {"AGMIMG_fl", "AGMIMG_filter"})
      if (const Object filter = vm.Get(procedures, key); filter.type == Object::kFile)
        return filter.file->isJpeg ? "" : ReadAll(vm, filter);
    return {};
  }
  const Object source = vm.Get(dict, "DataSource");
  const std::span<const Object> readers =
      source.IsProcedure() ? std::span(&source, 1) : source.GetElements();
  std::string samples;
  for (size_t had = SIZE_MAX; samples.size() != had && samples.size() < kMostBands * pixels;) {
    had = samples.size();
    for (const Object& reader : readers) {
      const std::string_view more = ReadMore(vm, Object(reader), 0);
      vm.Charge(more.size());
      samples += more;
    }
  }
  return samples;
}

// Each row has all of its first component, then all of the second, and so on.
Rows DecodeByRows(SampleFormat format, std::string_view samples) {
  const size_t width = format.width;
  size_t bands = format.space->components;
  if (format.space->family != paint::ColorSpace::kRgb &&
      format.space->family != paint::ColorSpace::kCmyk) {
    bands = samples.size() / (width * format.height);
    format.space = paint::GetDeviceColorSpace(std::min<size_t>(bands, 4));
  }
  if (!format.space) return {};
  std::vector<std::string> planes(format.space->components);
  for (size_t row = 0; row < samples.size(); row += bands * width)
    for (size_t i = 0; i < planes.size() && row + i * width < samples.size(); ++i)
      planes[i] += samples.substr(row + i * width, width);
  return paint::DecodeSamples(format, planes);
}

constexpr Operator kTable[] = {
    {"image", "", Image},
    {"colorimage", "bn", ColorImage},
    {"imagemask", "", ImageMask},
};

}  // namespace

constinit const OperatorTable kImageOperators = kTable;

void PaintAnnouncedImage(VM& vm) {
  const Object dict = vm.Pop('d');
  const auto get = [value = vm.ToValue(dict)](const char* shortKey, const char* key) {
    return value.Get(value.Get(shortKey) ? shortKey : key);
  };
  ImageSource source{{.width = get("W", "Width").GetInt(),
                      .height = get("H", "Height").GetInt(),
                      .bits = get("BC", "BitsPerComponent").GetInt(8),
                      .space = vm.GetState().look.fill.space}};
  const double width = source.format.width, height = source.format.height;
  const paint::Value matrix = get("M", "ImageMatrix");
  source.matrix = matrix ? matrix.GetMatrix() : Matrix3x3::Affine(width, 0, 0, -height, 0, height);
  if (source.format.bits != 8 || !source.format.IsValid()) Fail("rangecheck");
  const std::string samples = ReadAnnouncedSamples(vm, dict, size_t(width * height));
  Place(vm, DecodeByRows(source.format, samples), source);
}

}  // namespace ps

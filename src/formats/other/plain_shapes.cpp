#include "formats/other/plain_shapes.h"

#include "document/pictures/picture.h"
#include "foundation/binary/record_reader.h"
#include "imaging/image.h"

JOV_VektObject* PaintAsCut(ObjectBuilder& builder, const ImportPaint& stroke) {
  ObjectBuilder::Outline outline = builder.TakeOutline();
  for (JOV_VektPath& path : outline)
    if (!path.IsClosed()) path.CloseIfEndsMeet();
  builder.SetOutline(std::move(outline));
  return builder.Paint(stroke);
}

void FillIfClosed(JOV_VektObject& shape) {
  if (std::ranges::all_of(shape.GetOwnPaths().GetPaths(), &JOV_VektPath::IsClosed))
    shape.SetFillType(FillType::kColor);
}

bool StretchTo(JOV_VektObject& object, JOV_Point<double> inches) {
  const bool keepsProportions = object.GetKeepAspectRatio();
  object.SetKeepAspectRatio(false);
  const bool isDone = object.SetSize(inches.x, inches.y);
  object.SetKeepAspectRatio(keepsProportions);
  return isDone;
}

JOV_VektPicture::Ptr ReadBlueGreenRed(RecordReader& reader, uint32_t width, uint32_t height,
                                      uint32_t bitsPerPixel, uint32_t rowAlignment) {
  const uint64_t step = bitsPerPixel / 8;
  const uint64_t row = (step * width + rowAlignment - 1) / rowAlignment * rowAlignment;
  if (height > 0 && row > reader.GetRemaining() / height) reader.Fail();
  const std::string_view rows = reader.Bytes(row * height);
  JOV_Image image;
  if (!reader.IsGood() || (step != 3 && step != 4) || !image.Create(width, height, 24))
    return nullptr;
  for (uint32_t y = 0; y < height; ++y)
    for (uint32_t x = 0; x < width; ++x) {
      const char* pixel = &rows[y * row + x * step];
      std::reverse_copy(pixel, pixel + 3, image.GetPixelPtr(x, y));
    }
  return JOV_VektPicture::FromImage(std::move(image));
}

void PlacePicture(ObjectBuilder& builder, JOV_VektPicture::Ptr picture, JOV_Point<double> corner,
                  JOV_Point<double> opposite) {
  const JOV_Point<double> size = opposite - corner;
  builder.SetMatrix(Matrix3x3::Affine(size.x, 0, 0, size.y, corner.x, corner.y));
  if (!builder.Picture(std::move(picture))) builder.NoteGap(kGapPictures);
  builder.SetMatrix({});
}

JOV_String DecodeOldText(std::string_view bytes) {
  bytes = bytes.substr(0, bytes.find('\0'));
  const JOV_String text(bytes);
  if (text.CreateValidUtf8Copy() == bytes) return text;
  std::wstring wide;
  for (const char byte : bytes) wide += wchar_t(uint8_t(byte));
  return wide.c_str();
}

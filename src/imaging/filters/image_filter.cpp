/*
 * Holds what the filters share. Convert checks the source, makes a fresh result, lets the filter's
 * Process fill it and hands it over only on success. Cloning, saving and loading all walk the list
 * from GetParameters and reach the settings through member pointers, so a setting that is not
 * listed there is neither cloned nor saved. The free functions move rows of greys in and out of
 * pictures and deal with clear pixels.
 */
#include "imaging/filters/image_filter.h"

#include <cstring>

#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"

std::unique_ptr<JOV_ImageFilter> JOV_ImageFilter::Clone() const {
  std::unique_ptr<JOV_ImageFilter> clone = m_pMake();
  for (const Parameter& parameter : GetParameters())
    clone->SetParameter(parameter, this->*parameter.member);
  return clone;
}

void JOV_ImageFilter::SetParameter(const Parameter& parameter, long value) {
  // Clamped before the comparison, so a value out of range fires nothing if its limit is already
  // set.
  Change(this->*parameter.member, std::clamp(value, parameter.least, parameter.most));
}

void JOV_ImageFilter::WriteXml(JOV_XmlWriter& writer) const {
  (writer << "<filter name=\"").WriteEscaped(m_sName, false);
  writer << '"';
  for (const Parameter& parameter : GetParameters())
    writer.Attribute(parameter.attribute, this->*parameter.member);
  writer << " />\n";
}

void JOV_ImageFilter::ReadXml(const JOV_XmlNode& element) {
  for (const Parameter& parameter : GetParameters())
    if (long value = 0; element.GetAttribute(parameter.attribute, value))
      this->*parameter.member = std::clamp(value, parameter.least, parameter.most);
}

bool JOV_ImageFilter::Convert(const JOV_Image& source, JOV_Image& destination) const {
  // A 24-bit source thus stays 8-bit in a grey destination of its size.
  const bool keepsDepth =
      MakesGreys() && !destination.IsEmpty() && destination.GetRect() == source.GetRect();
  // Filled apart from both pictures, so they may be the same one and a failure leaves the
  // destination alone.
  JOV_Image result;
  if (source.IsEmpty() || !result.Create(source.GetWidth(), source.GetHeight(),
                                         (keepsDepth ? destination : source).GetBitsPerPixel()))
    return false;
  result.SetResolution(source.GetResolutionX(), source.GetResolutionY());
  // Process may stop early and still return true, so cancelling is checked again.
  if (!Process(source, result) || IsCancelled()) return false;
  destination = std::move(result);
  return true;
}

void ReadGreyRow(const JOV_Image& image, long y, uint8_t* greys) {
  const uint8_t* pixel = image.GetPixelPtr(0, y);
  const long width = image.GetWidth(), bytes = image.GetBytesPerPixel();
  if (bytes == 1) return void(std::memcpy(greys, pixel, size_t(width)));
  for (long x = 0; x < width; ++x, pixel += bytes)
    greys[x] = uint8_t((pixel[0] + pixel[1] + pixel[2]) / 3);
}

void WriteGreyRow(const uint8_t* greys, const JOV_Image& source, long y, JOV_Image& result) {
  uint8_t* pixel = result.GetPixelPtr(0, y);
  const long width = result.GetWidth(), bytes = result.GetBytesPerPixel();
  if (bytes == 1) return void(std::memcpy(pixel, greys, size_t(width)));
  // Without alpha in the source, a 32-bit result becomes opaque.
  const uint8_t* alpha = source.GetBitsPerPixel() == 32 ? source.GetPixelPtr(0, y) + 3 : nullptr;
  for (long x = 0; x < width; ++x, pixel += bytes) {
    pixel[0] = pixel[1] = pixel[2] = greys[x];
    if (bytes == 4) pixel[3] = alpha ? alpha[4 * x] : 255;
  }
}

// An alpha of 128 already counts as opaque.
bool HasClearPixels(const JOV_Image& image) {
  if (image.GetBitsPerPixel() != 32) return false;
  const uint8_t* data = image.GetData();
  for (size_t i = 3, size = image.GetSize(); i < size; i += 4)
    if (data[i] < 128) return true;
  return false;
}

// The mix needs straight colours, hence Unpremultiply first. Adding 127 rounds to the nearest:
// black with an alpha of 128 becomes 127.
void LayOnWhite(JOV_Image& image) {
  if (image.GetBitsPerPixel() != 32) return;
  image.Unpremultiply();
  for (uint8_t *pixel = image.GetData(), *end = pixel + image.GetSize(); pixel < end; pixel += 4)
    if (const int alpha = pixel[3]; alpha < 255)
      for (int c = 0; c < 3; ++c) pixel[c] = uint8_t(255 - ((255 - pixel[c]) * alpha + 127) / 255);
}

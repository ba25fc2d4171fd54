/*
 * Filters that work out a pixel from those around it. Blur and high pass copy the source into the
 * result and smooth it there through ChangeLines, which lifts one colour of a line into integers,
 * lets a callback change them and writes them back, rows first and then columns. High pass then
 * sets the smooth picture against the source.
 */
#include "imaging/filters/smoothing.h"

#include <opencv2/imgproc.hpp>

#include "imaging/sharpen.h"

namespace {

using Line = std::vector<int>;

/// Hands each row of each colour to `change`, and then each column.
template <class Change>
void ChangeLines(JOV_Image& image, const JOV_ImageFilter& filter, Change change) {
  const long bytes = image.GetBytesPerPixel(), rowBytes = long(image.GetRowBytes());
  const auto pass = [&](long lines, long lineStep, long length, long step) {
    // The callback may lengthen this buffer but must leave `length` values in it, as that many are
    // written back.
    Line line(size_t(length), 0);
    for (long n = 0; n < lines && !filter.IsCancelled(); ++n)
      for (long c = 0; c < std::min(bytes, 3L); ++c) {
        uint8_t* first = image.GetData() + n * lineStep + c;
        for (long i = 0; i < length; ++i) line[size_t(i)] = first[i * step];
        change(line);
        for (long i = 0; i < length; ++i) first[i * step] = uint8_t(line[size_t(i)]);
      }
  };
  pass(image.GetHeight(), rowBytes, image.GetWidth(), bytes);
  pass(image.GetWidth(), bytes, image.GetHeight(), rowBytes);
}

/// Replaces each value by the sum of `width` values from there on; the line gets shorter.
void SumWindows(Line& line, size_t width) {
  // A running sum: 1, 2, 3 with a width of 2 becomes 3, 5. The exchange stores the full sum and
  // hands back the old value, which then leaves the window.
  int sum = 0;
  for (size_t i = 0; i + 1 < width; ++i) sum += line[i];
  for (size_t i = 0; i + width <= line.size(); ++i) {
    sum += line[i + width - 1];
    sum -= std::exchange(line[i], sum);
  }
  line.resize(line.size() - width + 1);
}

}  // namespace

bool JOV_ImageFilterGaussianBlur::Process(const JOV_Image& source, JOV_Image& result) const {
  // Put this way round, the test refuses NaN too. At 1000 the sums reach 255 * 1001 * 1001, which
  // an int still holds.
  if (!(m_fRadius >= 0 && m_fRadius <= 1000)) return false;
  const auto radius = size_t(m_fRadius);
  // For a radius of 2 the weights are 1, 2, 3, 2, 1, together 9. Each of the two sums shortens the
  // line by `radius`, which uses up the padding.
  const int weight = int((radius + 1) * (radius + 1));
  result = source;
  ChangeLines(result, *this, [&](Line& line) {
    line.insert(line.begin(), radius, int(line.front()));
    line.insert(line.end(), radius, int(line.back()));
    SumWindows(line, radius + 1);  // two boxes make the triangle
    SumWindows(line, radius + 1);
    for (int& value : line) value /= weight;
  });
  return true;
}

bool JOV_ImageFilterMedian2::Process(const JOV_Image& source, JOV_Image& result) const {
  constexpr long kLargestRadius = 127;  // OpenCV counts with 16 bits
  if (m_nRadius < 0 || m_nRadius > kLargestRadius) return false;
  // Wraps the pixels without a copy, so the result must come in with the source's size and format.
  const auto pixels = [](const JOV_Image& image) {
    return cv::Mat(int(image.GetHeight()), int(image.GetWidth()), CV_8UC(image.GetBytesPerPixel()),
                   const_cast<uint8_t*>(image.GetData()));
  };
  cv::medianBlur(pixels(source), pixels(result), int(2 * m_nRadius + 1));
  result.SetPalette(source.GetPalette());
  return true;
}

bool JOV_ImageFilterHighPass::Process(const JOV_Image& source, JOV_Image& result) const {
  if (!(m_fRadius >= 0)) return false;
  result = source;
  if (m_fRadius == 0) return true;
  const double q = 2 / (m_fRadius * m_fRadius) + 1;
  // Between 0 and 1, and larger for a larger radius: 2 gives q = 1.5 and keeps about 0.38 of the
  // old value at each step.
  const double kept = q - std::sqrt(q * q - 1), taken = 1 - kept;
  // Two low passes in a row, there and back; what is left in them then runs out at the start.
  ChangeLines(result, *this, [&](Line& line) {
    double first = 0, second = 0;
    const auto feed = [&](int value) {
      first = first * kept + value * taken;
      return second = second * kept + first * taken;
    };
    for (int& value : line) value = int(feed(value));
    for (auto value = line.rbegin(); value != line.rend(); ++value) *value = int(feed(*value));
    for (int& value : line) {
      if (feed(0) + first < 1 / 255.) break;
      value = std::min(int(value + second), 255);
    }
  });
  const bool hasAlpha = source.GetBitsPerPixel() == 32;
  const uint8_t* sharp = source.GetData();
  uint8_t* data = result.GetData();
  // Equal values give 128, and 200 over a smooth 150 gives 178.
  for (size_t i = 0, size = result.GetSize(); i < size; ++i)
    if (!hasAlpha || i % 4 != 3) data[i] = uint8_t(std::clamp(sharp[i] - data[i] + 128, 0, 255));
  return true;
}

bool JOV_ImageFilterSharpen::Process(const JOV_Image& source, JOV_Image& result) const {
  SharpenImage(result = source);
  return true;
}

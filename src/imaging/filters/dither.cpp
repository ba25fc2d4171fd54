/*
 * Turns pictures into a few greys or into black and white, row by row. Each filter fills a table
 * that says what the 256 greys become, and Base::Reduce sends rows through it, with OrderedPattern
 * or ErrorDiffusion scattering dots on the way. OrderedPattern needs no more than the row's
 * number, but ErrorDiffusion carries errors downwards, so rows must come from top to bottom
 * without gaps. The halftone filter has no dithering of its own and runs a black and white filter
 * set up for it.
 */
#include "imaging/filters/dither.h"

namespace {

using Base = JOV_ImageFilterDitherBase;
using Row = std::vector<uint8_t>;

/// For each cell of a square, row by row, the level from which on it is lit.
using Orders = std::vector<uint8_t>;
// The first entry has a side of 2, so a side is looked up at side minus 2, as in kBayers.
const Orders kDots[] = {
    {1, 4, 2, 3},
    {7, 4, 6, 5, 1, 3, 8, 2, 9},
    {13, 5, 9, 16, 10, 1, 4, 8, 6, 2, 3, 12, 14, 11, 7, 15},
    {24, 19, 11, 15, 23, 16, 8, 4, 7, 18, 12, 5, 1, 3, 10, 20, 9, 2, 6, 14, 25, 17, 13, 21, 22},
    {34, 29, 25, 21, 17, 33, 18, 14, 9, 5,  13, 32, 22, 6,  1,  4,  12, 28,
     26, 10, 2,  3,  8,  24, 30, 15, 7, 11, 16, 20, 35, 19, 23, 27, 31, 36},
    {46, 38, 30, 26, 34, 42, 49, 43, 23, 14, 10, 18, 22, 41, 35, 19, 7,
     2,  6,  17, 33, 27, 11, 3,  1,  5,  13, 29, 31, 15, 8,  4,  9,  21,
     37, 39, 24, 20, 12, 16, 25, 45, 47, 44, 36, 28, 32, 40, 48},
    {61, 53, 45, 37, 41, 49, 57, 64, 58, 34, 25, 17, 21, 29, 33, 56, 50, 30, 13, 9,  5,  16,
     28, 48, 42, 22, 6,  1,  4,  12, 20, 40, 38, 18, 10, 2,  3,  8,  24, 44, 46, 26, 14, 7,
     11, 15, 32, 52, 54, 35, 31, 23, 19, 27, 36, 60, 62, 59, 51, 43, 39, 47, 55, 63},
};
const Orders kBayers[] = {
    {1, 3, 4, 2},
    {1, 8, 4, 6, 5, 7, 3, 9, 2},
    {1, 13, 4, 16, 9, 5, 12, 8, 3, 15, 2, 14, 11, 7, 10, 6},
    {1, 13, 4, 16, 21, 9, 5, 12, 8, 23, 3, 15, 2, 14, 19, 11, 7, 10, 6, 25, 20, 22, 18, 24, 17},
    {1,  16, 7,  19, 5,  24, 12, 8,  15, 11, 30, 28, 6,  18, 2,  17, 26, 33,
     14, 10, 13, 9,  32, 21, 4,  29, 25, 34, 3,  36, 23, 27, 31, 20, 35, 19},
    {1,  33, 6,  41, 10, 39, 16, 26, 17, 30, 21, 42, 25, 45, 5,  40, 2,
     34, 9,  38, 15, 29, 20, 27, 18, 43, 24, 47, 8,  37, 7,  36, 3,  35,
     14, 32, 23, 31, 22, 28, 19, 49, 13, 44, 12, 46, 11, 48, 4},
    {1,  31, 4,  34, 53, 45, 62, 49, 21, 5,  24, 8,  55, 54, 57, 64, 3,  33, 2,  32, 11, 48,
     37, 47, 23, 7,  22, 6,  27, 14, 62, 60, 50, 56, 10, 36, 9,  35, 17, 40, 41, 63, 26, 13,
     25, 12, 30, 20, 52, 44, 51, 58, 16, 39, 15, 38, 43, 59, 42, 61, 29, 19, 28, 18},
};
// Sides 4, 6, 8 and 10, looked up at side / 2 - 2. The lower half of each square is the upper one
// with its left and right halves swapped, so each number occurs twice and the highest is half the
// number of cells.
const Orders kDiagonals[] = {
    {8, 4, 1, 7, 3, 6, 5, 2, 1, 7, 8, 4, 5, 2, 3, 6},
    {18, 14, 6,  1,  11, 17, 13, 5, 9,  8,  2, 12, 4,  10, 16, 15, 7,  3,
     1,  11, 17, 18, 14, 6,  8,  2, 12, 13, 5, 9,  15, 7,  3,  4,  10, 16},
    {32, 28, 20, 8,  1,  15, 25, 31, 27, 19, 7,  12, 11, 2,  16, 26, 18, 6,  13, 23, 22, 10,
     3,  17, 5,  14, 24, 30, 29, 21, 9,  4,  1,  15, 25, 31, 32, 28, 20, 8,  11, 2,  16, 26,
     27, 19, 7,  12, 22, 10, 3,  17, 18, 6,  13, 23, 29, 21, 9,  4,  5,  14, 24, 30},
    {50, 46, 38, 26, 10, 1,  19, 33, 43, 49, 45, 37, 25, 9,  15, 14, 2,  20, 34, 44,
     36, 24, 8,  16, 30, 29, 13, 3,  21, 35, 23, 7,  17, 31, 41, 40, 28, 12, 4,  22,
     6,  18, 32, 42, 48, 47, 39, 27, 11, 5,  1,  19, 33, 43, 49, 50, 46, 38, 26, 10,
     14, 2,  20, 34, 44, 45, 37, 25, 9,  15, 29, 13, 3,  21, 35, 36, 24, 8,  16, 30,
     40, 28, 12, 4,  22, 23, 7,  17, 31, 41, 47, 39, 27, 11, 5,  6,  18, 32, 42, 48},
};

// Numbers the cells along the slanting lines from the top left corner, each line from its lower
// left end upwards. A size of 3 gives the rows 1 3 6, 2 5 8 and 4 7 9. The orders are bytes, so
// size * size must not exceed 255; the caller stops at 8.
Orders MakeCorner(long size) {
  Orders orders(size_t(size * size));
  uint8_t order = 0;
  for (long sum = 0; sum < 2 * size - 1; ++sum)
    for (long x = std::max(0L, sum - size + 1); x <= std::min(sum, size - 1); ++x)
      orders[size_t((sum - x) * size + x)] = ++order;
  return orders;
}

// Scales a grey to a level between 0 and the highest order, then lights the cells whose order is
// no greater. As orders start at 1, black lights no cell and white lights them all.
class OrderedPattern {
 public:
  OrderedPattern(int pattern, long size) {
    const bool diagonal = pattern == Base::kDiagonal;
    // Odd diagonal sizes go down to the even one below, so 7 becomes 6. The clamps also keep the
    // table lookups in range.
    m_nSize = diagonal ? std::clamp(size, 4L, 10L) / 2 * 2 : std::clamp(size, 2L, 8L);
    m_Orders = diagonal                   ? kDiagonals[m_nSize / 2 - 2]
               : pattern == Base::kCorner ? MakeCorner(m_nSize)
               : pattern == Base::kDot    ? kDots[m_nSize - 2]
                                          : kBayers[m_nSize - 2];
    const auto highest = double(m_Orders.size() / (diagonal ? 2 : 1));
    // For a corner pattern of side 8, grey 128 becomes level 32, which lights 32 of its 64 cells.
    for (size_t grey = 0; grey < 256; ++grey)
      m_Levels[grey] = uint8_t(double(grey) / 255 * highest + 0.5);
  }

  // The pattern is anchored at the picture's top left corner, so y must be the row's number in the
  // picture. Greys are replaced by 0 or 255.
  void Dither(Row& greys, long y) const {
    const uint8_t* orders = &m_Orders[size_t(y % m_nSize * m_nSize)];
    long cell = 0;
    for (uint8_t& grey : greys) {
      grey = m_Levels[grey] >= orders[cell] ? 255 : 0;
      if (++cell == m_nSize) cell = 0;
    }
  }

 private:
  long m_nSize;
  Orders m_Orders;
  std::array<uint8_t, 256> m_Levels;
};

/// Hands what each pixel is off by to the pixels that come after it.
class ErrorDiffusion {
 public:
  // The type must be kFloyd or later, since it picks the kernel by its distance from there. The
  // margins let weights reach past both ends of a row without a check; what lands in them is never
  // read.
  ErrorDiffusion(int type, size_t width) : m_Kernel(kKernels[type - Base::kFloyd]) {
    for (auto& row : m_Errors) row.resize(width + 2 * kReach);
  }

  // Call it once for each row, from the top. With Floyd's kernel, a grey of 100 that turns black
  // leaves a share of 6.25: the next pixel gets 43.75, and the three below get 18.75, 31.25 and
  // 6.25.
  void Reduce(Row& greys, const std::array<uint8_t, 256>& levels) {
    for (size_t x = 0; x < greys.size(); ++x) {
      // The clamp keeps this a valid index into the levels. Anything beyond black or white is
      // dropped, not passed on.
      const int wanted = std::clamp(int(greys[x] + m_Errors[0][x + kReach]), 0, 255);
      greys[x] = levels[size_t(wanted)];
      const float share = float(wanted - greys[x]) / m_Kernel.sum;
      if (share == 0) continue;
      for (size_t row = 0; row < 3; ++row)
        for (size_t i = 0; i < 5; ++i) m_Errors[row][x + i] += m_Kernel.weights[row][i] * share;
    }
    // Clear first, then rotate: the next row's errors move to the front and the emptied row
    // becomes the one two below. The other way round, the errors meant for the next row would be
    // lost.
    std::ranges::fill(m_Errors[0], 0.f);
    std::ranges::rotate(m_Errors, m_Errors.begin() + 1);
  }

 private:
  static constexpr size_t kReach = 2;
  struct Kernel {
    float sum;
    float weights[3][5];  // the pixel is the middle of the first row
  };
  // In the order of the types from kFloyd on. The weights of each kernel add up to its sum, so an
  // error is handed on in full.
  static constexpr Kernel kKernels[] = {
      {16, {{0, 0, 0, 7, 0}, {0, 3, 5, 1, 0}, {}}},
      {48, {{0, 0, 0, 7, 5}, {3, 5, 7, 5, 3}, {1, 3, 5, 3, 1}}},
      {42, {{0, 0, 0, 8, 4}, {2, 4, 8, 4, 2}, {1, 2, 4, 2, 1}}},
  };

  const Kernel& m_Kernel;
  std::array<std::vector<float>, 3> m_Errors;  // of this row and the next two, with margins
};

// Expects any method but kAverage, which the caller sends through Reduce instead.
uint8_t GetGrey(int method, uint8_t red, uint8_t green, uint8_t blue) {
  using enum JOV_ImageFilterGrayscale::Method;
  const uint8_t most = std::max({red, green, blue}), least = std::min({red, green, blue});
  switch (method) {
    case kMax:
      return most;
    case kMin:
      return least;
    case kDesaturation:
      return uint8_t((most + least) / 2);
    case kLuma:
      // The weights add up to 1000, so a pixel of three equal colours keeps its value.
      return uint8_t((587 * green + 299 * red + 114 * blue) / 1000);
    default:
      return method == kRed ? red : method == kGreen ? green : blue;
  }
}

}  // namespace

// Returns true even when cancelled halfway; Convert asks again afterwards and discards the result.
// An unknown pattern counts as kBayer.
bool Base::Reduce(const JOV_Image& source, JOV_Image& result, const LevelTable& levels) const {
  if (m_nDitherType < kNone || m_nDitherType > kStucki) return false;
  Row greys(size_t(source.GetWidth()));
  const OrderedPattern pattern(m_nPattern, m_nPatternSize);
  // Built even when it is not used, so the type is raised to one that has a kernel.
  ErrorDiffusion diffusion(std::max<int>(m_nDitherType, kFloyd), greys.size());
  for (long y = 0; y < source.GetHeight() && !IsCancelled(); ++y) {
    ReadGreyRow(source, y, greys.data());
    // Ordered rows are already 0 or 255 here and still go through the levels below.
    if (m_nDitherType == kOrdered) pattern.Dither(greys, y);
    if (m_nDitherType >= kFloyd)
      diffusion.Reduce(greys, levels);
    else
      for (uint8_t& grey : greys) grey = levels[grey];
    WriteGreyRow(greys.data(), source, y, result);
  }
  return true;
}

bool JOV_ImageFilterGrayscale::Process(const JOV_Image& source, JOV_Image& result) const {
  if (m_nMethod < kAverage || m_nMethod > kBlue) return false;
  // The lower limit of 2 avoids a division by zero.
  const long step = 255 / (std::clamp(m_nLevels, 2L, 255L) - 1);
  LevelTable levels;
  // Rounds to the nearest multiple of the step. Four levels make a step of 85, so 127 becomes 85
  // and 128 becomes 170. The cap is for steps that do not divide 255: a step of 2 would take 255
  // to 256.
  for (long grey = 0; grey < 256; ++grey)
    levels[size_t(grey)] = uint8_t(std::min((2 * grey + step) / (2 * step) * step, 255L));
  if (m_nMethod == kAverage) return Reduce(source, result, levels);

  const int bytes = source.GetBytesPerPixel();
  Row greys(size_t(source.GetWidth()));
  for (long y = 0; y < source.GetHeight() && !IsCancelled(); ++y) {
    const uint8_t* pixel = source.GetPixelPtr(0, y);
    for (uint8_t& grey : greys) {
      // A grey pixel has just one byte; the next two would belong to its neighbours.
      grey = levels[bytes == 1 ? *pixel : GetGrey(m_nMethod, pixel[0], pixel[1], pixel[2])];
      pixel += bytes;
    }
    WriteGreyRow(greys.data(), source, y, result);
  }
  return true;
}

bool JOV_ImageFilterBlackWhite::Process(const JOV_Image& source, JOV_Image& result) const {
  LevelTable levels;
  for (long grey = 0; grey < 256; ++grey) levels[size_t(grey)] = grey > m_nThreshold ? 255 : 0;
  return Reduce(source, result, levels);
}

bool JOV_ImageFilterGrayscale::Apply(JOV_Image& image) const {
  const int bytes = image.GetBytesPerPixel();
  if (bytes < 3) return !image.IsEmpty();
  // The sum is complete before any of the three bytes is written. Alpha is not touched.
  for (uint8_t *p = image.GetData(), *end = p + image.GetSize(); p < end; p += bytes)
    p[0] = p[1] = p[2] = uint8_t((3 * p[0] + 4 * p[1] + 2 * p[2]) / 9);
  return true;
}

// A new filter does not dither, so only the threshold and the cancelling are taken over.
bool JOV_ImageFilterBlackWhite::Apply(JOV_Image& image) const {
  JOV_ImageFilterBlackWhite plain;
  plain.m_nThreshold = m_nThreshold;
  plain.m_Cancel = m_Cancel;
  return plain.Convert(image, image);
}

// Goes through Convert, which keeps the depth of the result because it already has the source's
// size. m_nThreshold plays no part here, only in Apply.
bool JOV_ImageFilterHalftone::Process(const JOV_Image& source, JOV_Image& result) const {
  if (m_nMode != kDithering && m_nMode != kErrorDiffusion) return false;
  JOV_ImageFilterBlackWhite dots;  // at its own threshold, in the middle, they keep the tones best
  dots.m_nDitherType = m_nMode == kDithering ? Base::kOrdered : m_nDiffusion;
  dots.m_nPattern = m_nPattern;
  dots.m_nPatternSize = m_nPatternSize;
  dots.m_Cancel = m_Cancel;
  return dots.Convert(source, result);
}

bool JOV_ImageFilterHalftone::Apply(JOV_Image& image) const {
  JOV_ImageFilterBlackWhite plain;
  plain.m_nThreshold = m_nThreshold;
  return plain.Apply(image);
}

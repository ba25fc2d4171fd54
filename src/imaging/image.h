#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>
#include <utility>
#include <vector>

#include "foundation/color.h"
#include "foundation/point.h"
#include "foundation/rect.h"

/// One colour of a palette.
struct QV_PALETTE_ENTRY {
  uint8_t cRed = 0;
  uint8_t cGreen = 0;
  uint8_t cBlue = 0;
  uint8_t cAlpha = 0;

  uint32_t GetPacked() const { return 0xFF000000u | cBlue << 16 | cGreen << 8 | cRed; }
  friend bool operator==(const QV_PALETTE_ENTRY&, const QV_PALETTE_ENTRY&) = default;
};

using JOV_ImagePalette = std::vector<QV_PALETTE_ENTRY>;

/// A picture in memory: rows from top to bottom without gaps, 8 bits (a grey level or an index into
/// the palette), 24 bits (red, green, blue) or 32 bits (red, green, blue, alpha) for each pixel.
///
/// It is a value: copies have pixels of their own, and a picture that was moved from is empty. An
/// empty picture takes part in everything and stays empty.
class JOV_Image {
 public:
  JOV_Image() = default;
  JOV_Image(const JOV_Image& other);
  JOV_Image(JOV_Image&& other) noexcept = default;
  JOV_Image& operator=(const JOV_Image& other);
  JOV_Image& operator=(JOV_Image&& other) noexcept = default;
  virtual ~JOV_Image() = default;

  /// Makes a picture with a copy of the given pixels, or with undefined ones. The resolution stays.
  /// False, leaving it empty, for a size or depth that can't be (see foundation/limits.h).
  bool Create(long width, long height, int bitsPerPixel, const uint8_t* pixels = nullptr);
  /// The same, taking over the pixels.
  bool Create(long width, long height, int bitsPerPixel, std::unique_ptr<uint8_t[]> pixels);
  /// A 32-bit picture of 24-bit or 32-bit pixels.
  bool Create32(long width, long height, int sourceBitsPerPixel, const uint8_t* pixels);
  /// Frees the pixels and the palette.
  void Destroy();
  /// Hands the pixels over and leaves the picture empty; its size can still be asked for.
  std::unique_ptr<uint8_t[]> DetachData() { return std::move(m_pData); }

  bool IsEmpty() const { return !m_pData; }
  long GetWidth() const { return m_nWidth; }
  long GetHeight() const { return m_nHeight; }
  JOV_Rect<long> GetRect() const { return {0, 0, m_nWidth, m_nHeight}; }
  int GetBitsPerPixel() const { return m_nBitsPerPixel; }
  int GetBytesPerPixel() const { return m_nBitsPerPixel / 8; }
  size_t GetRowBytes() const { return size_t(GetBytesPerPixel()) * size_t(m_nWidth); }
  /// In bytes.
  size_t GetSize() const { return m_pData ? GetRowBytes() * size_t(m_nHeight) : 0; }
  uint8_t* GetData() { return m_pData.get(); }
  const uint8_t* GetData() const { return m_pData.get(); }
  /// The point must lie inside the picture.
  uint8_t* GetPixelPtr(long x, long y) { return m_pData.get() + Offset(x, y); }
  const uint8_t* GetPixelPtr(long x, long y) const { return m_pData.get() + Offset(x, y); }
  /// The packed colour of a 24-bit or 32-bit pixel. False outside the picture.
  bool GetPixel(long x, long y, uint32_t& packed) const;

  /// In dots per inch; 72 unless the picture's source says otherwise.
  long GetResolutionX() const { return m_nResolutionX; }
  long GetResolutionY() const { return m_nResolutionY; }
  void SetResolution(long x, long y);

  /// Whether the source of the picture had transparent parts.
  bool GetFlag() const { return m_bFlag; }
  void SetFlag(bool flag) { m_bFlag = flag; }

  /// Whether the colours of a 32-bit picture are already multiplied by their alpha, as in those
  /// that come from a drawing context or a PNG file. Everything that reads the pixels obeys it.
  bool IsPremultiplied() const { return m_bPremultiplied; }
  /// Says so of the pixels; changes none.
  void SetPremultiplied(bool premultiplied) { m_bPremultiplied = premultiplied; }
  /// Converts the pixels to one kind or the other.
  void Premultiply();
  void Unpremultiply();

  const JOV_ImagePalette& GetPalette() const { return m_palette; }
  void SetPalette(JOV_ImagePalette palette) { m_palette = std::move(palette); }

  /// Opaque; 8-bit pictures are left alone.
  void Fill(const JOV_Color& color) { Fill(color.GetPacked()); }
  void Fill(uint32_t packed);
  /// Gives every pixel of a 32-bit picture the same opacity, 0 to 1.
  void SetAlpha(double opacity);

  /// The largest size of the same shape that fits the box, at least 1 x 1.
  static JOV_Point<long> FitSize(long width, long height, long boxWidth, long boxHeight);
  /// Resamples to the size, or to the largest of the same shape that fits it. False, changing
  /// nothing, for an empty picture or an impossible size.
  bool Resize(long width, long height, bool bKeepAspect);
  bool ResizeToWidth(long width, bool bKeepAspect);
  bool ResizeToHeight(long height, bool bKeepAspect);
  /// The same, into another picture.
  bool ResizeInto(JOV_Image& destination, long width, long height, bool bKeepAspect) const;

  void FlipVertical();
  void FlipHorizontal();
  /// Clockwise by 90, 180 or 270 degrees, either sign; any other angle changes nothing.
  void Rotate90(int angle);
  /// Clockwise about the centre by any angle. The size stays, but for quarter turns; corners that
  /// leave it are lost and those that open are transparent, or black.
  void Rotate(double angle);

  /// Copies the colours to another picture with this one's corner at a point of it.
  void Blit(JOV_Image& destination, long x, long y) const;
  /// Lays another picture over a rectangle of this one, stretched to it.
  void DrawBlended(const JOV_Image& source, const JOV_Rect<long>& rect, double opacity);
  /// Makes the destination a grey picture of what is transparent here: opaque parts are 0, and
  /// whatever lies above the threshold 255. Without a rectangle it covers everything.
  void MakeAlphaMask(int bitsPerPixel, JOV_Image& destination, const JOV_Rect<long>* rect,
                     int threshold) const;

 private:
  size_t Offset(long x, long y) const {
    return size_t(GetBytesPerPixel()) * (size_t(x) + size_t(y) * size_t(m_nWidth));
  }

  /// Gives it another size, each pixel taken from where `sourceOf` points, or zero outside.
  template <class F>
  void TakePixels(long width, long height, F sourceOf);

  std::unique_ptr<uint8_t[]> m_pData;
  long m_nWidth = 0;
  long m_nHeight = 0;
  long m_nResolutionX = 72;
  long m_nResolutionY = 72;
  int m_nBitsPerPixel = 0;
  bool m_bFlag = false;
  bool m_bPremultiplied = false;
  JOV_ImagePalette m_palette;
};

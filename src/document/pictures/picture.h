#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "foundation/point.h"
#include "foundation/rect.h"

class JOV_BitReader;
class JOV_BitStream;
class JOV_GfxContext2d;
class JOV_Image;
class JOV_Path;
struct Matrix3x3;

/// The pixels of a placed picture or of a pattern.
///
/// A picture never changes. Objects, their copies, undo steps and workers share one and it lives as
/// long as any of them holds it; who wants other pixels makes another. It is kept as the bytes of a
/// JPEG or PNG file, and for drawing in the sizes that have been looked at. Any thread.
class JOV_VektPicture {
 public:
  using Ptr = std::shared_ptr<const JOV_VektPicture>;
  /// As project files number them.
  enum DataType : int { kJpeg = 1, kPng = 2 };

  /// Of whatever imaging/media_importer.h reads, or of a part of it. Null when that fails.
  static Ptr FromFile(const JOV_Path& path, const JOV_Rect<long>* crop = nullptr);
  static Ptr FromData(std::string bytes, const JOV_Rect<long>* crop = nullptr);
  /// Null for an empty one.
  static Ptr FromImage(JOV_Image image);
  ~JOV_VektPicture();

  /// Given out once in a run of the program.
  uint64_t GetNumber() const { return m_nNumber; }
  long GetWidth() const { return m_Size.x; }
  long GetHeight() const { return m_Size.y; }
  /// Dots per inch, as the file said.
  JOV_Point<long> GetResolution() const { return m_Resolution; }

  /// The picture as a file. JPEG and PNG files that weren't cropped keep their very bytes; anything
  /// else becomes a PNG file when it is first asked for.
  DataType GetDataType() const { return m_nDataType; }
  const std::string& GetData() const;
  /// All pixels, 24 or 32 bits each, with straight colours.
  JOV_Image Decode() const;

  /// The type in a byte, and the file behind its length.
  void WriteBinary(JOV_BitStream& stream) const;
  static Ptr ReadBinary(JOV_BitReader& reader);

  /// Lays it over what is there. The matrix leads from its pixels to the context's coordinates.
  void Paint(JOV_GfxContext2d& context, const Matrix3x3& matrix, double alpha) const;

  /// Pixels as a drawing surface holds them.
  struct Surface {
    long width = 0;
    long height = 0;
    bool opaque = false;
    std::unique_ptr<uint8_t[]> pixels;
  };
  /// The smallest of its sizes that looks sharp when it is drawn through the matrix, or the largest
  /// with no longer side.
  std::shared_ptr<const Surface> GetSurface(JOV_GfxContext2d& context, const Matrix3x3& matrix,
                                            long longestSide = 32000) const;

 private:
  JOV_VektPicture(const JOV_Image& image, DataType type);

  struct Contents;
  uint64_t m_nNumber;
  JOV_Point<long> m_Size;
  JOV_Point<long> m_Resolution;
  DataType m_nDataType;
  std::unique_ptr<Contents> m_pContents;
};

/// Makes a surface what the context paints with next, stretched over the unit square, which the
/// matrix lays into the context's coordinates; once, or repeated without end. False for a matrix
/// that can't be drawn through.
bool SetSourceSurface(JOV_GfxContext2d& context,
                      std::shared_ptr<const JOV_VektPicture::Surface> surface,
                      const Matrix3x3& matrix, bool bRepeat);

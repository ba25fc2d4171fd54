#pragma once

#include <string>
#include <string_view>

#include "imaging/image.h"

/// A small picture for buttons, menus and lists: one of the program's own, named like its file, or
/// one made of pixels. Named ones are drawn sharp at every size.
class JOV_Icon {
 public:
  /// Of 8, 16, 24, 32, 64, 96 or 128 pixels square, for an index from 0 to 6.
  explicit JOV_Icon(int sizeIndex = 1);
  JOV_Icon(long width, long height) : m_nWidth(width), m_nHeight(height) {}

  /// Shows the program's picture of this name (imaging/picture_table.h). False, showing a
  /// placeholder, when there is none.
  bool LoadFile(std::string_view name);
  void SetImage(JOV_Image image);
  void Release();

  bool IsEmpty() const { return m_sName.empty() && m_image.IsEmpty(); }
  long GetWidth() const { return m_nWidth; }
  long GetHeight() const { return m_nHeight; }
  const std::string& GetName() const { return m_sName; }
  const JOV_Image& GetImage() const { return m_image; }

 private:
  long m_nWidth = 0;
  long m_nHeight = 0;
  std::string m_sName;
  JOV_Image m_image;
};

/// A square of one colour, for lists and menus of colours.
JOV_Icon MakeColorSwatchIcon(uint32_t packed, long size);

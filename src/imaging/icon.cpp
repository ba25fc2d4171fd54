/*
 * Holds either a picture's name or pixels of its own: LoadFile and SetImage each drop what the
 * other left. Neither touches the width and height from the constructor.
 */
#include "imaging/icon.h"

#include <iterator>

#include "imaging/picture_table.h"

JOV_Icon::JOV_Icon(int sizeIndex) {
  constexpr long kSizes[] = {8, 16, 24, 32, 64, 96, 128};
  // Any other index leaves a size of 0 by 0.
  if (sizeIndex < 0 || sizeIndex >= int(std::size(kSizes))) return;
  m_nWidth = m_nHeight = kSizes[sizeIndex];
}

bool JOV_Icon::LoadFile(std::string_view name) {
  m_image.Destroy();
  m_sName = name;
  return FindPicture(name).has_value();
}

void JOV_Icon::SetImage(JOV_Image image) {
  m_sName.clear();
  m_image = std::move(image);
}

void JOV_Icon::Release() { SetImage({}); }

JOV_Icon MakeColorSwatchIcon(uint32_t packed, long size) {
  JOV_Image image;
  image.Create(size, size, 24);
  image.Fill(packed);
  JOV_Icon icon(size, size);
  icon.SetImage(std::move(image));
  return icon;
}

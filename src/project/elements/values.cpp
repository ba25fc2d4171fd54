/*
 * Turns matrices and packed colours into XML attributes and back, with one table of entries that
 * both the matrix writer and the matrix reader walk in step with the letters.
 */
#include "project/elements/values.h"

namespace {

// Row by row, so "a" is m11, "d" is m21 and "i" is m33. Another order would misread the files that
// exist.
constexpr double Matrix3x3::*kEntries[] = {&Matrix3x3::m11, &Matrix3x3::m12, &Matrix3x3::m13,
                                           &Matrix3x3::m21, &Matrix3x3::m22, &Matrix3x3::m23,
                                           &Matrix3x3::m31, &Matrix3x3::m32, &Matrix3x3::m33};

}  // namespace

bool ReadPackedColor(const JOV_XmlNode& element, std::string_view name, JOV_Color& color) {
  long packed = 0;
  if (!element.GetAttribute(name, packed)) return false;
  color = JOV_Color(uint32_t(packed));
  return true;
}

void WriteMatrixAttributes(const Matrix3x3& matrix, JOV_XmlWriter& writer, const char* prefix) {
  char letter = 'a';
  for (const auto entry : kEntries)
    writer << ' ' << prefix << letter++ << "=\"" << matrix.*entry << '"';
}

void WriteMatrix(const char* name, const Matrix3x3& matrix, JOV_XmlWriter& writer) {
  writer << '<' << name;
  WriteMatrixAttributes(matrix, writer);
  writer << " />\n";
}

Matrix3x3 ReadMatrix(const JOV_XmlNode& element) {
  Matrix3x3 matrix;
  char letter = 'a';
  for (const auto entry : kEntries) {
    element.GetAttribute({&letter, 1}, matrix.*entry);
    ++letter;
  }
  // Nine times -1 counts as no matrix and gives the default one.
  constexpr Matrix3x3 kNone{-1, -1, -1, -1, -1, -1, -1, -1, -1};
  return matrix == kNone ? Matrix3x3() : matrix;
}

Matrix3x3 ReadAffineMatrix(const JOV_XmlNode& element) {
  const Matrix3x3 m = ReadMatrix(element);
  // The letters "c", "f" and "i" are dropped here.
  return Matrix3x3::Affine(m.m11, m.m12, m.m21, m.m22, m.m31, m.m32);
}

#pragma once

#include <initializer_list>
#include <span>
#include <string_view>

#include "foundation/color.h"
#include "foundation/xml/xml_reader.h"
#include "foundation/xml/xml_writer.h"
#include "geometry/matrix.h"

// The forms of values that several elements share.

/// The words of an enumeration, in the order of their numbers.
using Words = std::span<const std::string_view>;

template <class T>
std::string_view ToWord(T value, Words words) {
  return size_t(value) < words.size() ? words[size_t(value)] : "";
}

/// False, leaving the value, for an attribute that is absent or none of the words.
template <class T>
bool ReadWord(const JOV_XmlNode& element, std::string_view name, Words words, T& value) {
  const std::string_view text = element.FindAttribute(name);
  for (size_t i = 0; i < words.size() && !text.empty(); ++i)
    if (text == words[i]) {
      value = T(i);
      return true;
    }
  return false;
}

/// The attribute's value, or else the given one.
template <class T>
T ReadOr(const JOV_XmlNode& element, std::string_view name, T value) {
  element.GetAttribute(name, value);
  return value;
}

/// 0xFFBBGGRR in decimal.
bool ReadPackedColor(const JOV_XmlNode& element, std::string_view name, JOV_Color& color);

/// The nine attributes "a" to "i", each behind a prefix.
void WriteMatrixAttributes(const Matrix3x3& matrix, JOV_XmlWriter& writer, const char* prefix = "");
/// An empty element of them.
void WriteMatrix(const char* name, const Matrix3x3& matrix, JOV_XmlWriter& writer);
/// The identity for no element.
Matrix3x3 ReadMatrix(const JOV_XmlNode& element);
/// Without the entries that take no part in placing points.
Matrix3x3 ReadAffineMatrix(const JOV_XmlNode& element);

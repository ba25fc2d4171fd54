#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <string_view>

#include "foundation/point.h"

/// Reads little-endian values from bytes in memory. Whoever asks for more than there is gets zeros,
/// and the reader has failed for good: one look after a record, or in each round of a loop, is
/// enough to tell a cut-off file.
class RecordReader {
 public:
  explicit RecordReader(std::string_view bytes) : m_bytes(bytes) {}

  bool IsGood() const { return !m_bFailed; }
  bool IsAtEnd() const { return m_nAt == m_bytes.size(); }
  size_t GetRemaining() const { return m_bytes.size() - m_nAt; }
  void Fail() {
    m_bFailed = true;
    m_nAt = m_bytes.size();
  }
  void Seek(uint64_t position) {
    if (m_bFailed || position > m_bytes.size()) return Fail();
    m_nAt = position;
  }

  std::string_view Bytes(uint64_t count) {
    if (count > GetRemaining()) return Fail(), std::string_view();
    m_nAt += count;
    return m_bytes.substr(m_nAt - count, count);
  }
  void Skip(uint64_t bytes) { Bytes(bytes); }
  void SkipWords(uint64_t count) { Bytes(4 * count); }

  uint8_t Byte() { return uint8_t(Unsigned(1)); }
  int8_t SignedByte() { return int8_t(Byte()); }
  uint16_t Short() { return uint16_t(Unsigned(2)); }
  uint32_t Word() { return uint32_t(Unsigned(4)); }
  int32_t SignedWord() { return int32_t(Word()); }
  double Float() { return std::bit_cast<float>(Word()); }
  double Double() { return std::bit_cast<double>(Unsigned(8)); }
  JOV_Point<double> FloatPoint() { return {Float(), Float()}; }
  JOV_Point<double> DoublePoint() { return {Double(), Double()}; }
  /// A text behind its length byte.
  std::string_view Text() { return Bytes(Byte()); }
  /// A text before its zero byte.
  std::string_view TextToZero() {
    const std::string_view text = Bytes(m_bytes.find('\0', m_nAt) - m_nAt);
    Skip(1);
    return text;
  }
  /// A word that counts records of at least this size; negative ones are none. Fails, answering 0,
  /// when so many can't follow.
  size_t Count(size_t leastBytes = 1) {
    const size_t count = size_t(std::max(SignedWord(), 0));
    return count <= GetRemaining() / leastBytes ? count : (Fail(), 0);
  }

 private:
  uint64_t Unsigned(size_t size) {
    const std::string_view bytes = Bytes(size);
    uint64_t value = 0;
    for (size_t i = bytes.size(); i-- > 0;) value = value << 8 | uint8_t(bytes[i]);
    return value;
  }

  std::string_view m_bytes;
  size_t m_nAt = 0;
  bool m_bFailed = false;
};

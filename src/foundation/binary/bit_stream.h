#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/string.h"

/// Puts binary data together in memory: bits, the first one on top of its byte, and whole values,
/// least significant byte first. A whole value begins a new byte. JOV_BitReader reads it back.
class JOV_BitStream {
 public:
  /// The lowest bits of the value, at most 32.
  void WriteBits(uint32_t value, int count);
  /// The next bit begins a new byte; what is left of the last one stays 0.
  void FlushBits() { m_nFreeBits = 0; }

  void WriteUInt8(uint8_t value) { WriteInteger(value); }
  void WriteUInt16(uint16_t value) { WriteInteger(value); }
  void WriteUInt32(uint32_t value) { WriteInteger(value); }
  void WriteFloat(float value);
  void WriteDouble(double value);
  void WriteBytes(std::string_view bytes);

  /// A text behind its length in bytes, which takes one or two bytes. One that is too long is cut
  /// after a whole character.
  void WriteString8(const JOV_String& text);
  void WriteString16(const JOV_String& text);

  /// All bits of the other stream, right behind the last one.
  void AppendStream(const JOV_BitStream& other);

  /// The bytes so far, the last one perhaps only begun.
  const std::string& GetData() const { return m_sData; }
  size_t GetSize() const { return m_sData.size(); }
  size_t GetBitCount() const { return 8 * m_sData.size() - static_cast<size_t>(m_nFreeBits); }
  void Reset() { *this = {}; }

 private:
  template <class T>
  void WriteInteger(T value) {
    m_nFreeBits = 0;
    for (size_t i = 0; i < sizeof value; ++i) m_sData += static_cast<char>(value >> 8 * i);
  }

  std::string m_sData;
  int m_nFreeBits = 0;  // in the last byte
};

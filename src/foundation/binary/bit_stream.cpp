/*
 * Appends bits and whole values to one string, with m_nFreeBits telling how much of the last byte
 * is still open. WriteBits fills that byte before it adds another, and whole values and bytes
 * close it first.
 */
#include "foundation/binary/bit_stream.h"

#include <algorithm>
#include <bit>

namespace {

std::string Cut(const JOV_String& text, size_t most) {
  std::string valid = text.CreateValidUtf8Copy();
  if (valid.size() <= most) return valid;
  while ((valid[most] & 0xC0) == 0x80) --most;
  // The loop has moved back to where a character begins: if one of two bytes starts at 254, a
  // limit of 255 becomes 254.
  valid.resize(most);
  return valid;
}

}  // namespace

void JOV_BitStream::WriteBits(uint32_t value, int count) {
  while (count > 0) {
    if (m_nFreeBits == 0) {
      m_sData += '\0';
      m_nFreeBits = 8;
    }
    const int taken = std::min(count, m_nFreeBits);
    count -= taken;
    m_nFreeBits -= taken;
    // Takes the highest bits not yet written: 5 in 3 bits, put into a new byte, makes it 0xA0.
    const uint32_t bits = value >> count & ((1u << taken) - 1);
    m_sData.back() = static_cast<char>(m_sData.back() | bits << m_nFreeBits);
  }
}

void JOV_BitStream::WriteFloat(float value) { WriteInteger(std::bit_cast<uint32_t>(value)); }

void JOV_BitStream::WriteDouble(double value) { WriteInteger(std::bit_cast<uint64_t>(value)); }

void JOV_BitStream::WriteBytes(std::string_view bytes) {
  // Otherwise the next WriteBits would put its bits into the last of these bytes.
  FlushBits();
  m_sData += bytes;
}

void JOV_BitStream::WriteString8(const JOV_String& text) {
  const std::string bytes = Cut(text, 0xFF);
  WriteUInt8(static_cast<uint8_t>(bytes.size()));
  WriteBytes(bytes);
}

void JOV_BitStream::WriteString16(const JOV_String& text) {
  const std::string bytes = Cut(text, 0xFFFF);
  WriteUInt16(static_cast<uint16_t>(bytes.size()));
  WriteBytes(bytes);
}

void JOV_BitStream::AppendStream(const JOV_BitStream& other) {
  if (m_nFreeBits == 0) {
    m_sData += other.m_sData;
    m_nFreeBits = other.m_nFreeBits;
    return;
  }
  const std::string bytes = other.m_sData;  // a copy: it may be this stream
  // Kept aside like the bytes, since WriteBits changes it when a stream is appended to itself.
  const int free = other.m_nFreeBits;
  for (const char& byte : bytes) {
    const bool last = &byte == &bytes.back();
    // The last byte gives only its used bits, which lie on top: 0xA0 with 5 free is written as 5
    // in 3 bits.
    WriteBits(static_cast<uint8_t>(byte) >> (last ? free : 0), last ? 8 - free : 8);
  }
}

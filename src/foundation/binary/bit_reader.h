#pragma once

#include <concepts>
#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/files/path.h"

/// Reads binary data as JOV_BitStream writes it, from memory or from a file, of which no more is
/// loaded than has been asked for.
///
/// Nothing here fails: past the end of the data every number is 0, and the position stays. Whoever
/// takes a count from the data checks it against GetRemaining before relying on it.
class JOV_BitReader {
 public:
  /// False when there is no such file.
  bool OpenFile(const JOV_Path& path);
  void OpenMemory(std::string bytes);
  /// More data behind what there is, for data that arrive in pieces. The position stays.
  void AppendData(std::string_view bytes);
  /// Ends the work with the file; what was loaded stays readable.
  void Close();

  size_t GetDataSize() const { return m_nSize; }
  size_t GetPosition() const { return m_nPosition; }
  size_t GetRemaining() const { return m_nSize - m_nPosition; }
  /// False, without moving, when the place lies beyond the end.
  bool Seek(size_t position);
  bool Skip(size_t bytes) { return bytes <= GetRemaining() && Seek(m_nPosition + bytes); }
  bool SkipBits(size_t bits);

  /// At most 32 bits.
  uint32_t ReadBits(int count);
  int32_t ReadSignedBits(int count);

  // Whole values begin at the next whole byte.
  uint8_t ReadByte() { return ReadInteger<uint8_t>(); }
  uint16_t ReadUInt16() { return ReadInteger<uint16_t>(); }
  uint32_t ReadUInt32() { return ReadInteger<uint32_t>(); }
  int32_t ReadInt32() { return static_cast<int32_t>(ReadUInt32()); }
  float ReadFloat();
  double ReadDouble();
  uint8_t PeekByte();
  /// As many as there are.
  std::string ReadBytes(size_t count);
  /// A text behind its length, up to the first zero byte in it.
  std::string ReadString8() { return ReadText(ReadByte()); }
  std::string ReadString16() { return ReadText(ReadUInt16()); }

 private:
  /// Whether so many bytes lie at the position; loads them.
  bool Have(size_t bytes) {
    return m_nPosition + bytes <= m_sData.size() || (bytes <= GetRemaining() && Load(bytes));
  }
  bool Load(size_t bytes);
  void AlignToByte() {
    if (m_nBit != 0) ++m_nPosition;
    m_nBit = 0;
  }
  std::string ReadText(size_t length);

  template <std::unsigned_integral T>
  T ReadInteger() {
    AlignToByte();
    if (!Have(sizeof(T))) return 0;
    T value = 0;
    for (size_t i = 0; i < sizeof(T); ++i)
      value = static_cast<T>(value | T{static_cast<uint8_t>(m_sData[m_nPosition + i])} << 8 * i);
    m_nPosition += sizeof(T);
    return value;
  }

  JOV_File m_pFile;
  std::string m_sData;     // what is loaded, from the beginning on
  size_t m_nSize = 0;      // of all there is
  size_t m_nPosition = 0;  // of the next byte, or of the one whose bits are being read
  int m_nBit = 0;          // bits already read of it
};

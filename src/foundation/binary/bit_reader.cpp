/*
 * Serves bits, numbers and bytes from a buffer that holds the data from the start on and grows
 * from the file as reads ask for more. Reads check with Have, which calls Load when the buffer is
 * too short. If the file ends early, Load calls Close, which brings size and position back to what
 * is there.
 */
#include "foundation/binary/bit_reader.h"

#include <algorithm>
#include <bit>

#include <sys/stat.h>

#include "foundation/limits.h"

namespace {

constexpr size_t kChunk = 1 << 16;

}  // namespace

bool JOV_BitReader::OpenFile(const JOV_Path& path) {
  // Clears what an earlier source left; after a failure the size is thus 0 and reads give nothing.
  OpenMemory({});
  m_pFile = path.OpenFile("rb");
  struct stat info;
  if (!m_pFile || fstat(fileno(m_pFile.get()), &info) != 0) return false;
  if (static_cast<uint64_t>(info.st_size) > limits::kFileBytes) return false;
  m_nSize = static_cast<size_t>(info.st_size);
  return true;
}

void JOV_BitReader::OpenMemory(std::string bytes) {
  *this = {};
  m_sData = std::move(bytes);
  m_nSize = m_sData.size();
}

void JOV_BitReader::AppendData(std::string_view bytes) {
  // The rest of the file must be in the buffer first, since the new bytes belong behind it and
  // Close gives up the file.
  Load(GetRemaining());
  Close();
  m_sData += bytes;
  m_nSize = m_sData.size();
}

void JOV_BitReader::Close() {
  m_pFile = nullptr;
  m_nSize = m_sData.size();
  // A Seek may have gone beyond what is loaded; without this GetRemaining would wrap around to a
  // huge number.
  if (m_nPosition >= m_nSize) Seek(m_nSize);
}

bool JOV_BitReader::Load(size_t bytes) {
  if (!m_pFile) return false;
  const size_t loaded = m_sData.size();
  // Loads at least kChunk more, so that small reads don't each go to the file: the first byte
  // asked for brings 65536, if there are as many.
  const size_t wanted = std::min(std::max(m_nPosition + bytes, loaded + kChunk), m_nSize);
  m_sData.reserve(m_nSize);  // takes no memory yet, and spares copying what is there
  m_sData.resize(wanted);
  m_sData.resize(loaded + std::fread(m_sData.data() + loaded, 1, wanted - loaded, m_pFile.get()));
  if (m_sData.size() < wanted) Close();  // shorter than it said
  return m_nPosition + bytes <= m_sData.size();
}

bool JOV_BitReader::Seek(size_t position) {
  if (position > m_nSize) return false;
  m_nPosition = position;
  m_nBit = 0;
  return true;
}

bool JOV_BitReader::SkipBits(size_t bits) {
  // The first test keeps the sum in the second from overflowing. The byte in use counts as
  // remaining in full, hence m_nBit on the other side.
  if (bits / 8 > GetRemaining() || static_cast<size_t>(m_nBit) + bits > 8 * GetRemaining())
    return false;
  const size_t target = static_cast<size_t>(m_nBit) + bits;
  m_nPosition += target / 8;
  m_nBit = static_cast<int>(target % 8);
  return true;
}

uint32_t JOV_BitReader::ReadBits(int count) {
  // Counts the byte in use too: 5 bits after 6 used ones need 18 / 8 = 2 bytes. If they aren't
  // there, nothing is consumed.
  if (count <= 0 || count > 32 || !Have(static_cast<size_t>(m_nBit + count + 7) / 8)) return 0;
  uint32_t value = 0;
  while (count > 0) {
    const int taken = std::min(count, 8 - m_nBit);
    const uint32_t byte = static_cast<uint8_t>(m_sData[m_nPosition]);
    // Earlier bits move up, so the first bit read ends on top; here 2 bits come from the first
    // byte and 3 from the next.
    value = value << taken | (byte >> (8 - m_nBit - taken) & ((1u << taken) - 1));
    count -= taken;
    m_nBit += taken;
    if (m_nBit == 8) AlignToByte();
  }
  return value;
}

int32_t JOV_BitReader::ReadSignedBits(int count) {
  const uint32_t value = ReadBits(count);
  if (count <= 0 || count > 32) return 0;
  // Brings the sign bit to the top and back down, which repeats it: the 3 bits 110 become -2.
  return static_cast<int32_t>(value << (32 - count)) >> (32 - count);
}

float JOV_BitReader::ReadFloat() { return std::bit_cast<float>(ReadUInt32()); }

double JOV_BitReader::ReadDouble() { return std::bit_cast<double>(ReadInteger<uint64_t>()); }

uint8_t JOV_BitReader::PeekByte() {
  // Looks past a begun byte, as ReadByte would, but leaves the position alone.
  const size_t begun = m_nBit != 0 ? 1 : 0;
  return Have(begun + 1) ? static_cast<uint8_t>(m_sData[m_nPosition + begun]) : 0;
}

std::string JOV_BitReader::ReadBytes(size_t count) {
  AlignToByte();
  count = std::min(count, GetRemaining());
  // Have fails here if the file proves shorter than its size said; Load has then corrected the
  // size.
  if (!Have(count)) count = GetRemaining();
  std::string bytes = m_sData.substr(m_nPosition, count);
  m_nPosition += count;
  return bytes;
}

std::string JOV_BitReader::ReadText(size_t length) {
  std::string text = ReadBytes(length);
  // Only the text is cut: the position is already behind the full length, where the next value
  // begins.
  text.resize(std::min(text.find('\0'), text.size()));
  return text;
}

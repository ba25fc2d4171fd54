/*
 * Unpacks Huffman-coded bytes and back references into a string. Each block brings a count of
 * symbols, a character code and a position code, then the symbols themselves, all drawn in this
 * order from one BitInput. Errors travel through its hasFailed, which is never cleared: the codes
 * set it when their tables make no sense, and HusExpand stops on it with the output so far.
 */
#include "formats/other/embroidery/hus_expand.h"

#include <array>
#include <cstdint>
#include <vector>

namespace {

constexpr unsigned kCharacterCodes = 511, kEndCode = 510, kLengthCodes = 19, kPositionCodes = 15;
constexpr unsigned kLongestCode = 16, kWindow = 1024;

/// The highest bit of each byte first. Past the end there are zeros, and the input has failed.
struct BitInput {
  std::string_view bytes;
  size_t position = 0;
  bool hasFailed = false;

  unsigned Get(unsigned count) {
    unsigned value = 0;
    for (; count > 0; --count, ++position) {
      hasFailed |= position / 8 >= bytes.size();
      // After a failure of any kind the bits are 0, even inside the input, so loops that wait for
      // a 0 bit end.
      value = value << 1 | (hasFailed ? 0 : bytes[position / 8] >> (7 - position % 8) & 1);
    }
    return value;
  }
};

/// A canonical Huffman code, or a single symbol that takes no bits.
class Code {
 public:
  Code(BitInput& input, unsigned only, unsigned symbols) : m_vSymbols{only}, m_bSingle(true) {
    input.hasFailed |= only >= symbols;
  }
  // Symbols are sorted by code length, then by number. Lengths {2, 1, 2} give the symbols 1, 0, 2
  // with the codes 0, 10, 11. A length of 0 gives a symbol no code.
  Code(BitInput& input, const std::vector<unsigned>& lengths, unsigned symbols) {
    uint32_t room = 0;
    for (unsigned length = 1; length <= kLongestCode; ++length)
      for (unsigned symbol = 0; symbol < lengths.size(); ++symbol) {
        if (lengths[symbol] != length) continue;
        input.hasFailed |= symbol >= symbols;
        m_vSymbols.push_back(symbol);
        ++m_Counts[length];
        room += 1 << (kLongestCode - length);
      }
    // The codes must fill the 16-bit space exactly: 32,768 + 16,384 + 16,384 = 65,536 in the
    // example. Read relies on this to find a match by length 16 and stay within m_Counts.
    input.hasFailed |= room != 1 << kLongestCode;
  }

  unsigned Read(BitInput& input) const {
    if (input.hasFailed) return 0;
    if (m_bSingle) return m_vSymbols[0];
    unsigned rank = 0, shorter = 0;
    for (unsigned length = 1;; ++length) {
      rank = rank << 1 | input.Get(1);
      if (rank < m_Counts[length]) return m_vSymbols[shorter + rank];
      rank -= m_Counts[length];
      shorter += m_Counts[length];
    }
  }

 private:
  std::vector<unsigned> m_vSymbols;  // in the order of their codes
  std::array<unsigned, kLongestCode + 1> m_Counts = {};
  bool m_bSingle = false;
};

/// The code of the code lengths, which may leave out some after its third, or that of positions.
Code ReadSmallCode(BitInput& input, unsigned symbols, bool bSkipsAfterThird) {
  const unsigned count = input.Get(5);
  if (count == 0) return {input, input.Get(5), symbols};
  std::vector<unsigned> lengths;
  while (lengths.size() < count) {
    // From 7 on, each 1 bit adds one: 111 10 is 8.
    unsigned length = input.Get(3);
    while (length >= 7 && input.Get(1)) ++length;
    lengths.push_back(length);
    if (bSkipsAfterThird && lengths.size() == 3) lengths.resize(3 + input.Get(2));
  }
  return {input, lengths, symbols};
}

Code ReadCharacterCode(BitInput& input) {
  const Code lengthCode = ReadSmallCode(input, kLengthCodes, true);
  const unsigned count = input.Get(9);
  if (count == 0) return {input, input.Get(9), kCharacterCodes};
  std::vector<unsigned> lengths;
  while (lengths.size() < count) {
    const unsigned symbol = lengthCode.Read(input);
    if (symbol > 2) {
      lengths.push_back(symbol - 2);
      continue;
    }
    // Runs of symbols without a code: 1, 3 to 18, or 20 to 531 of them.
    const unsigned unused = symbol == 0 ? 1 : symbol == 1 ? input.Get(4) + 3 : input.Get(9) + 20;
    lengths.resize(lengths.size() + unused);
  }
  return {input, lengths, kCharacterCodes};
}

void Repeat(std::string& output, unsigned length, const Code& positions, BitInput& input) {
  const unsigned bits = positions.Read(input);
  // Bits 0 means distance 1, bits 1 means 2, and bits 5 reads four more for 17 to 32.
  const size_t back = (bits == 0 ? 0 : (1u << (bits - 1)) + input.Get(bits - 1)) % kWindow + 1;
  // The distance may be shorter than the length: distance 1 repeats the last byte throughout.
  for (; length > 0 && !input.hasFailed; --length)
    output += back <= output.size() ? output[output.size() - back] : '\0';
}

}  // namespace

std::string HusExpand(std::string_view bytes, size_t count) {
  BitInput input{bytes};
  std::string output;
  for (bool hasEnded = false; !hasEnded && !input.hasFailed && output.size() < count;) {
    uint16_t left = input.Get(16);  // 0 stands for 65,536
    const Code characters = ReadCharacterCode(input);
    const Code positions = ReadSmallCode(input, kPositionCodes, false);
    // The count is lowered after a symbol is taken, so 0 wraps to 65,535 and goes on.
    do {
      const unsigned symbol = characters.Read(input);
      // Read answers 0 on failure, which must not be taken for a zero byte.
      hasEnded = input.hasFailed || symbol == kEndCode;
      if (hasEnded) break;
      if (symbol < 256)
        output += char(symbol);
      else
        Repeat(output, symbol - 253, positions, input);
    } while (--left > 0 && output.size() < count);
  }
  // The last repeat may overshoot by up to 255 bytes.
  if (output.size() > count) output.resize(count);
  return output;
}

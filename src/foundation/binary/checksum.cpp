/*
 * Wraps zlib's CRC-32 and Crypto++'s SHA-256 for bytes in memory; the hexadecimal form is built
 * from the raw digest.
 */
#include "foundation/binary/checksum.h"

#include <cryptopp/sha.h>
#include <zlib.h>

uint32_t Crc32Text(std::string_view bytes) {
  return static_cast<uint32_t>(
      crc32_z(0, reinterpret_cast<const Bytef*>(bytes.data()), bytes.size()));
}

std::string Sha256Digest(std::string_view bytes) {
  // Sized beforehand, because the library writes straight into the string's buffer.
  std::string digest(CryptoPP::SHA256::DIGESTSIZE, '\0');
  CryptoPP::SHA256().CalculateDigest(reinterpret_cast<CryptoPP::byte*>(digest.data()),
                                     reinterpret_cast<const CryptoPP::byte*>(bytes.data()),
                                     bytes.size());
  return digest;
}

std::string Sha256Hex(std::string_view bytes) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string text;
  for (const unsigned char byte : Sha256Digest(bytes)) {
    // The high half comes first, so a byte 0x3F gives "3F".
    text += kDigits[byte >> 4];
    text += kDigits[byte & 15];
  }
  return text;
}

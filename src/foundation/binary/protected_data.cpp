/*
 * Encrypts bytes with AES in counter mode and appends a tag computed over the counter and the
 * ciphertext. EncryptData lays out the block from front to back; DecryptData cuts off the tag and
 * compares it before it deciphers anything. The same key serves the cipher and, as a salt, the
 * tag. Tags and keys from pass phrases come out of one PBKDF2 routine.
 */
#include "foundation/binary/protected_data.h"

#include <algorithm>

#include <cryptopp/aes.h>
#include <cryptopp/misc.h>
#include <cryptopp/modes.h>
#include <cryptopp/osrng.h>
#include <cryptopp/pwdbased.h>
#include <cryptopp/sha.h>

#include "foundation/files/path.h"

namespace {

using CryptoPP::byte;

constexpr size_t kCounterSize = 16;
// Part of the block format: with another number, blocks written earlier would no longer open.
constexpr unsigned kTagIterations = 1000;

const byte* Bytes(std::string_view text) { return reinterpret_cast<const byte*>(text.data()); }
byte* Bytes(std::string& text) { return reinterpret_cast<byte*>(text.data()); }

ProtectionKey Derive(std::string_view password, std::string_view salt, unsigned iterations) {
  ProtectionKey key;
  // A count of 0 is raised to 1, so both give the same key.
  CryptoPP::PKCS5_PBKDF2_HMAC<CryptoPP::SHA256>().DeriveKey(
      key.data(), key.size(), 0, Bytes(password), password.size(), Bytes(salt), salt.size(),
      std::max(iterations, 1u));
  return key;
}

// The block's own bytes are the password here, and the key is the salt.
ProtectionKey Tag(const ProtectionKey& key, std::string_view counterAndData) {
  return Derive(counterAndData, {reinterpret_cast<const char*>(key.data()), key.size()},
                kTagIterations);
}

// Counter mode XORs the input with a key stream, so this one call both enciphers and deciphers,
// and the output is as long as the input.
void ApplyCipher(const ProtectionKey& key, const byte* counter, byte* out, std::string_view in) {
  CryptoPP::CTR_Mode<CryptoPP::AES>::Encryption cipher(key.data(), key.size(), counter);
  cipher.ProcessData(out, Bytes(in), in.size());
}

}  // namespace

ProtectionKey DeriveKey(std::string_view passPhrase, std::string_view salt, unsigned iterations) {
  return Derive(passPhrase, salt, iterations);
}

std::string EncryptData(const ProtectionKey& key, std::string_view data) {
  std::string block;
  block.reserve(kCounterSize + data.size() + key.size());
  block.resize(kCounterSize + data.size());
  CryptoPP::AutoSeededRandomPool().GenerateBlock(Bytes(block), kCounterSize);
  ApplyCipher(key, Bytes(block), Bytes(block) + kCounterSize, data);
  const ProtectionKey tag = Tag(key, block);
  block.append(tag.begin(), tag.end());
  return block;
}

std::optional<std::string> DecryptData(const ProtectionKey& key, std::string_view block) {
  const size_t tagSize = key.size();
  // Without this check the subtractions below could wrap around. A block of exactly 48 bytes
  // passes and holds empty data.
  if (block.size() < kCounterSize + tagSize) return {};
  const std::string_view tag = block.substr(block.size() - tagSize);
  block.remove_suffix(tagSize);
  if (!CryptoPP::VerifyBufsEqual(Tag(key, block).data(), Bytes(tag), tagSize)) return {};
  std::string data(block.size() - kCounterSize, '\0');
  ApplyCipher(key, Bytes(block), Bytes(data), block.substr(kCounterSize));
  return data;
}

bool EncryptFileTo(const ProtectionKey& key, const JOV_Path& source, const JOV_Path& destination) {
  const auto content = source.ReadFile();
  // A source that can't be read ends the work here, before the destination is touched.
  return content && destination.WriteFile(EncryptData(key, *content), true);
}

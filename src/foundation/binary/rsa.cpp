/*
 * Enciphers and deciphers one short piece of data with RSA. Both directions load the key from its
 * DER bytes through LoadKey, then check the length of their input against the key before they call
 * Crypto++. An unreadable key, an unfit length or a broken padding gives an empty optional.
 */
#include "foundation/binary/rsa.h"

#include <cryptopp/filters.h>
#include <cryptopp/osrng.h>
#include <cryptopp/rsa.h>

namespace {

using CryptoPP::byte;

constexpr size_t kPadding = 11;  // bytes at least; the library forgets it for the smallest keys

const byte* Bytes(std::string_view text) { return reinterpret_cast<const byte*>(text.data()); }

// Reads a key in the one form or the other and checks it.
template <class Key, class Bare>
bool LoadKey(Key& key, std::string_view der, Bare readBare) {
  CryptoPP::AutoSeededRandomPool random;
  for (const bool wrapped : {true, false}) {
    try {
      // Each try needs a fresh source, since a failed one may have consumed some of the bytes.
      CryptoPP::ArraySource source(Bytes(der), der.size(), true);
      if (wrapped) {
        // This form names the algorithm around the key. Other bytes make it throw, which leads to
        // the second round.
        key.Load(source);
      } else {
        readBare(source);
      }
      // A key that can be read but is not sound ends the search here; the other form is not tried.
      return key.Validate(random, 3);
    } catch (const CryptoPP::Exception&) {
      // Not in this form.
    }
  }
  return false;
}

}  // namespace

std::optional<std::string> RsaEncrypt(std::string_view data, std::string_view publicKey) {
  CryptoPP::RSA::PublicKey key;
  if (!LoadKey(key, publicKey, [&](auto& source) { key.BERDecodePublicKey(source, false, 0); }))
    return {};
  const CryptoPP::RSAES_PKCS1v15_Encryptor encryptor(key);
  std::string cipher(encryptor.FixedCiphertextLength(), '\0');
  // A 2048-bit key gives 256 bytes of cipher, so the data may have 245 at most.
  if (data.size() + kPadding > cipher.size()) return {};
  CryptoPP::AutoSeededRandomPool random;
  encryptor.Encrypt(random, Bytes(data), data.size(), reinterpret_cast<byte*>(cipher.data()));
  return cipher;
}

std::optional<std::string> RsaDecrypt(std::string_view cipher, std::string_view privateKey) {
  CryptoPP::RSA::PrivateKey key;
  if (!LoadKey(key, privateKey, [&](auto& source) { key.BERDecodePrivateKey(source, false, 0); }))
    return {};
  const CryptoPP::RSAES_PKCS1v15_Decryptor decryptor(key);
  if (cipher.size() != decryptor.FixedCiphertextLength()) return {};
  CryptoPP::AutoSeededRandomPool random;
  std::string data(decryptor.FixedMaxPlaintextLength(), '\0');
  try {
    const auto result = decryptor.Decrypt(random, Bytes(cipher), cipher.size(),
                                          reinterpret_cast<byte*>(data.data()));
    if (!result.isValidCoding) return {};
    // The buffer was sized for the longest possible text.
    data.resize(result.messageLength);
    return data;
  } catch (const CryptoPP::Exception&) {
    return {};
  }
}

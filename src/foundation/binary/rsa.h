#pragma once

#include <optional>
#include <string>
#include <string_view>

/// RSA with the padding of PKCS #1 v1.5, for data no longer than a key. Keys are DER bytes: a
/// public key in the form of PKCS #1 or X.509, a private one in that of PKCS #1 or PKCS #8.

/// Nothing when the key is not sound, or the data is longer than the key's modulus less 11 bytes.
std::optional<std::string> RsaEncrypt(std::string_view data, std::string_view publicKey);
std::optional<std::string> RsaDecrypt(std::string_view cipher, std::string_view privateKey);

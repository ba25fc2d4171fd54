#pragma once

#include <array>
#include <optional>
#include <string>
#include <string_view>

class JOV_Path;

using ProtectionKey = std::array<unsigned char, 32>;

/// The key that belongs to a pass phrase, a salt and a number of iterations (PBKDF2-HMAC-SHA256).
ProtectionKey DeriveKey(std::string_view passPhrase, std::string_view salt, unsigned iterations);

/// Encrypts data into a block that only the key opens, and only unchanged. Each call gives another
/// block, 48 bytes longer than the data: a random counter (16 bytes), the data under AES-256 in
/// counter mode, and a tag over both (32 bytes).
std::string EncryptData(const ProtectionKey& key, std::string_view data);
/// Nothing for another key or a damaged block.
std::optional<std::string> DecryptData(const ProtectionKey& key, std::string_view block);

/// Writes a file's block into another. False, leaving that one as it was, when one can't be read or
/// the other not written.
bool EncryptFileTo(const ProtectionKey& key, const JOV_Path& source, const JOV_Path& destination);

/*
 * Stores secrets as enciphered blocks under a key derived from 32 random bytes in a file and the
 * owner's name. ReadSecret and WriteSecret both get it from GetKey, but only writing may create
 * the file, so a read without it simply yields an empty string.
 */
#include "workspace/settings/secrets.h"

#include <fcntl.h>
#include <unistd.h>

#include "foundation/binary/protected_data.h"
#include "foundation/files/path.h"
#include "foundation/settings.h"

namespace {

std::optional<ProtectionKey> GetKey(const JOV_String& owner, bool create) {
  constexpr size_t kLength = 32;
  JOV_Path file;
  if (!file.SetSystemFolderFilePath("secrets.key", platform::Folder::kTemporary)) return {};
  std::string random = file.ReadFile().value_or("");
  // Any other length counts as no key. Reading then gives up, while writing makes new random
  // bytes, under which blocks written with earlier bytes can't be read.
  if (random.size() != kLength) {
    if (!create) return {};
    // Made for the user alone before anything is in it; writing keeps a file's permissions.
    const int handle = open(file.GetPathText().c_str(), O_CREAT | O_WRONLY | O_CLOEXEC, 0600);
    random.resize(kLength);
    if (handle < 0 || close(handle) != 0 || getentropy(random.data(), kLength) != 0 ||
        !file.WriteFile(random, true))
      return {};
  }
  return DeriveKey(random, "owner:" + owner.Std(), 550);
}

}  // namespace

JOV_String ReadSecret(const JOV_Settings& store, const char* key, const JOV_String& owner) {
  platform::Bytes block;
  const auto protection = store.GetData(key, block) ? GetKey(owner, false) : std::nullopt;
  if (!protection) return {};
  return DecryptData(*protection, std::string(block.begin(), block.end())).value_or("");
}

void WriteSecret(JOV_Settings& store, const char* key, const JOV_String& owner,
                 const JOV_String& secret) {
  // Without protection the stored block is removed, so an older secret never stays behind in place
  // of the new one.
  const auto protection = secret.IsEmpty() ? std::nullopt : GetKey(owner, true);
  if (!protection) return store.Remove(key);
  const std::string block = EncryptData(*protection, secret.Std());
  store.SetData(key, {block.begin(), block.end()});
}

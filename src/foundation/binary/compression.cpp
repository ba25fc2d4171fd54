/*
 * Runs zlib's one-shot calls over a buffer whose size is chosen beforehand, and turns a zlib error
 * into an empty optional.
 */
#include "foundation/binary/compression.h"

#include <zlib.h>

namespace {

using Coder = int(Bytef*, uLongf*, const Bytef*, uLong);

std::optional<std::string> Convert(Coder* coder, std::string_view data, uLongf room) {
  std::string result(room, '\0');
  if (coder(reinterpret_cast<Bytef*>(result.data()), &room,
            reinterpret_cast<const Bytef*>(data.data()), data.size()) != Z_OK)
    return std::nullopt;
  // The coder has replaced room by the number of bytes it wrote.
  result.resize(room);
  return result;
}

}  // namespace

std::optional<std::string> CompressBuffer(std::string_view data) {
  return Convert(compress, data, compressBound(data.size()));
}

std::optional<std::string> UncompressBuffer(std::string_view data) {
  // The data don't tell their unpacked size: 100 bytes get room for 800, then for 6400.
  auto result = Convert(uncompress, data, 8 * data.size());
  return result ? result : Convert(uncompress, data, 64 * data.size());
}

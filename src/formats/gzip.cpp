/*
 * Packs and unpacks gzip data in memory with zlib. Both ways go through Pump, which grows the
 * result piece by piece until zlib answers something other than Z_OK, the limit is reached or the
 * budget ends it. The callers set up the stream, judge the last status and free the stream.
 */
#include "formats/gzip.h"

#define ZLIB_CONST
#include <zlib.h>

#include "foundation/limits.h"

namespace {

// The added 16 makes zlib use a gzip header and trailer.
constexpr int kGzipWindow = MAX_WBITS + 16;

/// Runs all bytes through one of zlib's two machines. Answers its last status.
int Pump(z_stream& stream, int (*step)(z_stream*, int), int flush, std::string_view bytes,
         size_t most, std::string& result) {
  stream.next_in = reinterpret_cast<const Bytef*>(bytes.data());
  stream.avail_in = uInt(bytes.size());
  int status = Z_OK;
  while (status == Z_OK && result.size() < most && limits::Step()) {
    // With most = 100000, a full first round of 65536 bytes leaves room for 34464.
    const size_t had = result.size(), room = std::min<size_t>(1 << 16, most - had);
    result.resize(had + room);
    stream.next_out = reinterpret_cast<Bytef*>(result.data() + had);
    stream.avail_out = uInt(room);
    status = step(&stream, flush);
    result.resize(result.size() - stream.avail_out);
  }
  return status;
}

}  // namespace

Unpacked Gunzip(std::string_view bytes, size_t most) {
  Unpacked result;
  z_stream stream = {};
  if (inflateInit2(&stream, kGzipWindow) != Z_OK) return result;
  const int status = Pump(stream, inflate, Z_NO_FLUSH, bytes, most, result.bytes);
  if (status == Z_STREAM_END) result.end = Unpacked::kWhole;
  // Z_OK means that the loop stopped before zlib did; Z_BUF_ERROR, that zlib could get no further,
  // as when the input ends too soon.
  if (status == Z_OK || status == Z_BUF_ERROR) result.end = Unpacked::kEarly;
  inflateEnd(&stream);
  return result;
}

std::string Gzip(std::string_view bytes) {
  std::string result;
  z_stream stream = {};
  if (bytes.size() > UINT_MAX || deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED,
                                              kGzipWindow, 8, Z_DEFAULT_STRATEGY) != Z_OK)
    return result;
  if (Pump(stream, deflate, Z_FINISH, bytes, SIZE_MAX, result) != Z_STREAM_END) result.clear();
  deflateEnd(&stream);
  return result;
}

/*
 * Packs an SVG drawing into comment lines of a PostScript program and finds it again. Both sides
 * hash the program with the data lines in and the mark line out, so a later change to either
 * yields an empty string.
 */
#include "formats/postscript/enclosed_drawing.h"

#include "formats/gzip.h"
#include "foundation/binary/base64.h"
#include "foundation/binary/checksum.h"

namespace {

constexpr std::string_view kMark = "%Marlune_Drawing ";  // and the digest of all but this line

}  // namespace

void EncloseDrawing(std::string& program, std::string_view svg) {
  constexpr size_t kLine = 200;
  const std::string text = Base64Encode(Gzip(svg));
  // Without that comment rfind gives npos, which min turns into the end of the program.
  const size_t end = std::min(program.rfind("%%EOF"), program.size());
  std::string lines;
  for (size_t at = 0; at < text.size(); at += kLine) lines += '%' + text.substr(at, kLine) + '\n';
  program.insert(end, lines);
  program.insert(end, std::string(kMark) + Sha256Hex(program) + '\n');
}

std::string FindEnclosedDrawing(std::string_view program) {
  const size_t mark = program.rfind(kMark), end = program.find('\n', mark);
  if (mark == program.npos || end == program.npos) return {};
  const std::string_view digest = program.substr(mark + kMark.size(), end - mark - kMark.size());
  std::string rest(program);
  // What followed the mark line now starts at mark.
  rest.erase(mark, end + 1 - mark);
  return Sha256Hex(rest) == digest ? Base64Decode(std::string_view(rest).substr(mark)) : "";
}

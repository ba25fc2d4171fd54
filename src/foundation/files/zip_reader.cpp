#include "foundation/files/zip_reader.h"

#include <algorithm>
#include <utility>
#include <vector>

#include <minizip/unzip.h>
#include <utf8.h>

#include "foundation/binary/record_reader.h"

namespace {

// Names are UTF-8 these days; old programs wrote them in the characters of DOS.
std::string ToUtf8(const std::string& name) {
  if (utf8::is_valid(name.begin(), name.end())) return name;
  constexpr char16_t kUpperHalf[] =
      u"ÇüéâäàåçêëèïîìÄÅÉæÆôöòûùÿÖÜ¢£¥₧ƒáíóúñÑªº¿⌐¬½¼¡«»░▒▓│┤╡╢╖╕╣║╗╝╜╛┐"
      u"└┴┬├─┼╞╟╚╔╩╦╠═╬╧╨╤╥╙╘╒╓╫╪┘┌█▄▌▐▀αßΓπΣσµτΦΘΩδ∞φε∩≡±≥≤⌠⌡÷≈°∙·√ⁿ²■\u00A0";
  static_assert(std::size(kUpperHalf) == 128 + 1);
  std::string text;
  for (const char c : name)
    utf8::unchecked::append(c & 0x80 ? kUpperHalf[c & 0x7F] : c, std::back_inserter(text));
  return text;
}

std::string ReadBytes(FILE* file, size_t count) {
  std::string bytes(count, '\0');
  bytes.resize(std::fread(bytes.data(), 1, count, file));
  return bytes;
}

std::string_view FindZip64Field(std::string_view bytes) {
  RecordReader fields(bytes);
  while (fields.IsGood()) {
    const bool isWanted = fields.Short() == 1;
    const std::string_view field = fields.Bytes(fields.Short());
    if (isWanted) return field;
  }
  return {};
}

// Some programs put an entry's sizes and its place into a zip64 field however small they are, and
// the library overlooks that field on 64-bit systems. This is the fixed part of the entry's line in
// the directory with them moved back; the file is left behind it.
std::string ReadPlainHeader(FILE* file) {
  constexpr size_t kLength = 46, kPackedSize = 20, kSize = 24, kNameLength = 28, kPlace = 42;
  constexpr std::string_view kMoved = "\xFF\xFF\xFF\xFF", kFits{"\0\0\0\0", 4};
  std::string header = ReadBytes(file, kLength);
  if (header.size() < kLength || header.find(kMoved) == header.npos) return header;
  const off_t end = ftello(file);
  RecordReader lengths(std::string_view(header).substr(kNameLength));
  ReadBytes(file, lengths.Short());
  const std::string fields = ReadBytes(file, lengths.Short());
  fseeko(file, end, SEEK_SET);

  RecordReader values(FindZip64Field(fields));
  for (const size_t at : {kSize, kPackedSize, kPlace}) {
    if (header.compare(at, 4, kMoved) != 0) continue;
    const std::string_view value = values.Bytes(8);
    if (value.ends_with(kFits)) header.replace(at, 4, value.substr(0, 4));
  }
  return header;
}

/// Without what leads nowhere: "./a\b" is "a/b".
std::string MakePlain(std::string name) {
  std::ranges::replace(name, '\\', '/');
  std::string plain;
  for (size_t begin = 0; begin < name.size();) {
    const size_t end = std::min(name.find('/', begin), name.size() - 1) + 1;
    const std::string part = name.substr(begin, end - begin);
    if (part != "/" && part != "./" && part != ".") plain += part;
    begin = end;
  }
  return plain;
}

}  // namespace

ZipReader::ZipReader(JOV_File file) : m_pFile(std::move(file)) {
  if (!m_pFile) return;
  zlib_filefunc64_def functions;
  fill_fopen64_filefunc(&functions);
  functions.opaque = this;
  functions.zopen64_file = [](void* self, const void*, int) -> void* {
    return static_cast<ZipReader*>(self)->m_pFile.get();
  };
  functions.zclose_file = [](void*, void*) { return 0; };
  functions.zseek64_file = [](void* self, void*, ZPOS64_T offset, int origin) {
    return static_cast<ZipReader*>(self)->Seek(offset, origin);
  };
  functions.zread_file = [](void* self, void*, void* target, uLong size) -> uLong {
    return static_cast<ZipReader*>(self)->Read(static_cast<char*>(target), size);
  };
  m_pArchive = unzOpen2_64("", &functions);
  unz_global_info64 all;
  if (m_pArchive && unzGetGlobalInfo64(m_pArchive, &all) == UNZ_OK) m_nCount = all.number_entry;
}

ZipReader::~ZipReader() {
  if (m_pArchive) unzClose(m_pArchive);
}

long ZipReader::Seek(uint64_t offset, int origin) {
  static_assert(ZLIB_FILEFUNC_SEEK_SET == SEEK_SET && ZLIB_FILEFUNC_SEEK_CUR == SEEK_CUR &&
                ZLIB_FILEFUNC_SEEK_END == SEEK_END);
  m_sHeader.clear();
  if (fseeko(m_pFile.get(), off_t(offset), origin) != 0) return -1;
  if (m_bInDirectory && origin == SEEK_SET) m_sHeader = ReadPlainHeader(m_pFile.get());
  return 0;
}

size_t ZipReader::Read(char* target, size_t size) {
  const size_t ahead = m_sHeader.copy(target, size);
  m_sHeader.erase(0, ahead);
  return ahead + std::fread(target + ahead, 1, size - ahead, m_pFile.get());
}

std::optional<ZipReader::Entry> ZipReader::NextEntry() {
  m_bInDirectory = true;
  const auto advance = std::exchange(m_bBegun, true) ? unzGoToNextFile : unzGoToFirstFile;
  unz_file_info64 info;
  if (m_nCount == 0 || advance(m_pArchive) != UNZ_OK ||
      unzGetCurrentFileInfo64(m_pArchive, &info, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK ||
      info.uncompressed_size >= UINT32_MAX)
    return {};
  std::string name(info.size_filename, '\0');
  if (unzGetCurrentFileInfo64(m_pArchive, nullptr, name.data(), name.size(), nullptr, 0, nullptr,
                              0) != UNZ_OK ||
      name.find('\0') != std::string::npos)
    return {};
  return Entry{MakePlain(ToUtf8(name)), info.uncompressed_size};
}

bool ZipReader::ReadContent(const std::function<bool(std::string_view)>& take) {
  unz_file_info64 info;
  if (unzGetCurrentFileInfo64(m_pArchive, &info, nullptr, 0, nullptr, 0, nullptr, 0) != UNZ_OK)
    return false;
  // Of other methods the library hands out the packed bytes, as if all were well.
  if (info.compression_method != 0 && info.compression_method != Z_DEFLATED) return false;
  m_bInDirectory = false;
  if (unzOpenCurrentFile(m_pArchive) != UNZ_OK) return false;
  std::vector<char> buffer(1 << 16);
  uint64_t left = info.uncompressed_size;
  while (left > 0) {
    const int size = unzReadCurrentFile(m_pArchive, buffer.data(), unsigned(buffer.size()));
    if (size <= 0 || uint64_t(size) > left || !take({buffer.data(), size_t(size)})) break;
    left -= size;
  }
  return unzCloseCurrentFile(m_pArchive) == UNZ_OK && left == 0;  // it compares the checksum
}

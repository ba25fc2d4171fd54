#include "foundation/files/zip_archive.h"

#include <algorithm>
#include <ctime>

#include <minizip/zip.h>
#include <sys/stat.h>

#include "foundation/binary/bit_stream.h"
#include "foundation/files/zip_reader.h"
#include "foundation/limits.h"
#include "foundation/string.h"
#include "platform/file_replace.h"

namespace {

constexpr int kLevel = 8;
constexpr uLong kMadeBy = 0x0B17;
constexpr uLong kUtf8Name = 0x800;

using Entry = ZipReader::Entry;

bool IsFile(const JOV_Path& path) { return path.FileExists() && !path.FolderExists(); }

bool IsPackedAlready(const std::string& name) {
  const JOV_String extension(name.substr(std::min(name.rfind('.'), name.size())));
  return std::ranges::any_of(
      std::to_array({".Z", ".zip", ".zoo", ".arc", ".lzh", ".arj", ".gz", ".tgz"}),
      [&](const char* packed) { return extension.EqualsText(packed, false); });
}

// Two-second steps, and no year before 1980 or after 2107.
uLong DosTime(time_t seconds) {
  tm time = {};
  gmtime_r(&seconds, &time);
  if (time.tm_year < 80) return 1 << 21 | 1 << 16;
  const int year = std::min(time.tm_year - 80, 127);
  const int date = year << 9 | (time.tm_mon + 1) << 5 | time.tm_mday;
  const int clock = time.tm_hour << 11 | time.tm_min << 5 | time.tm_sec / 2;
  return static_cast<uLong>(date) << 16 | static_cast<uLong>(clock);
}

// The times to the second, as an extra field of the entry's local or central header.
std::string Timestamp(const struct stat& info, bool local) {
  JOV_BitStream field;
  field.WriteBytes("UT");
  field.WriteUInt16(local ? 13 : 5);
  field.WriteUInt8(7);
  field.WriteUInt32(static_cast<uint32_t>(info.st_mtime));
  if (local) {
    field.WriteUInt32(static_cast<uint32_t>(info.st_atime));
    field.WriteUInt32(static_cast<uint32_t>(info.st_ctime));
  }
  return field.GetData();
}

bool AddFile(zipFile zip, const JOV_Path& file, size_t& packed) {
  struct stat info;
  const auto content = file.ReadFile();
  std::string name = file.GetFileName();
  std::ranges::replace(name, '\\', '/');  // the format allows no other
  if (!content || name.empty() || stat(file.GetPathText().c_str(), &info) != 0) return true;
  ++packed;
  const bool ascii = std::ranges::none_of(name, [](char c) { return c & 0x80; });
  const bool stored = IsPackedAlready(name);
  const std::string local = Timestamp(info, true), central = Timestamp(info, false);
  zip_fileinfo header = {};
  header.dosDate = DosTime(info.st_mtime);
  header.external_fa = static_cast<uLong>(info.st_mode) << 16 | (info.st_mode & S_IWUSR ? 0 : 1);
  if (zipOpenNewFileInZip4_64(zip, name.c_str(), &header, local.data(), local.size(),
                              central.data(), central.size(), nullptr, stored ? 0 : Z_DEFLATED,
                              stored ? 0 : kLevel, 0, -MAX_WBITS, MAX_MEM_LEVEL, Z_DEFAULT_STRATEGY,
                              nullptr, 0, kMadeBy, ascii ? 0 : kUtf8Name, 0) != ZIP_OK)
    return false;
  return zipWriteInFileInZip(zip, content->data(), static_cast<unsigned>(content->size())) ==
             ZIP_OK &&
         zipCloseFileInZip(zip) == ZIP_OK;
}

// Calls `visit` for each entry. False when there is none, the archive is damaged or a call was.
template <class F>
bool ForEachEntry(const JOV_Path& archive, ZipAllowance& left, F visit) {
  ZipReader zip(archive.OpenFile("rb"));
  if (zip.GetCount() == 0 || zip.GetCount() > left.entries) return false;
  left.entries -= zip.GetCount();
  // Counted here: with 65,535 entries the library doesn't see the end.
  for (uint64_t i = 0; i < zip.GetCount(); ++i) {
    const std::optional<Entry> entry = zip.NextEntry();
    if (!entry || entry->size > left.bytes) return false;
    left.bytes -= entry->size;
    if (entry->name.starts_with("__MACOSX/")) continue;  // what a Mac remembers of the others
    if (!visit(zip, *entry)) return false;
  }
  return true;
}

bool ExtractContent(ZipReader& zip, const std::string& target) {
  platform::FileReplace file(target);
  return file.IsOpen() &&
         zip.ReadContent([&](std::string_view piece) { return file.Write(piece); }) &&
         file.Commit(false);
}

bool IsLink(const JOV_Path& path) {
  struct stat info;
  return lstat(path.GetPathText().c_str(), &info) == 0 && S_ISLNK(info.st_mode);
}

bool ExtractEntry(ZipReader& zip, const Entry& entry, const JOV_Path& folder, bool overwrite) {
  const std::string& name = entry.name;
  JOV_Path place = folder;
  for (size_t begin = 0; begin < name.size();) {
    const size_t end = std::min(name.find('/', begin), name.size());
    const std::string part = name.substr(begin, end - begin);
    begin = end + 1;
    if (part == "..") return false;
    place.SetFolderAndFileName(part, place);
    const bool isLast = end == name.size();
    if (isLast && !overwrite && IsFile(place)) return true;
    if (IsLink(place)) return false;  // it may lead anywhere
    if (isLast) return ExtractContent(zip, place.GetPathText());
    if (!place.CreateFolder()) return false;
  }
  return true;
}

}  // namespace

bool ZipFiles(const JOV_PathList& files, const JOV_Path& archive) {
  platform::FileReplace target(archive.GetPathText());
  if (!target.IsOpen()) return false;
  // The library writes to our stream, and leaves it open.
  zlib_filefunc64_def stream;
  fill_fopen64_filefunc(&stream);
  stream.opaque = target.Stream();
  stream.zopen64_file = [](void* opaque, const void*, int) { return opaque; };
  stream.zclose_file = [](void*, void*) { return 0; };
  const zipFile zip = zipOpen2_64("", APPEND_STATUS_CREATE, nullptr, &stream);
  if (!zip) return false;
  size_t packed = 0;
  const bool added =
      std::ranges::all_of(files, [&](const JOV_Path& file) { return AddFile(zip, file, packed); });
  return zipClose(zip, nullptr) == ZIP_OK && added && packed > 0 && target.Commit();
}

bool ListZipEntries(const JOV_Path& archive, std::vector<std::string>& names) {
  names.clear();
  ZipAllowance left;
  const bool read = ForEachEntry(archive, left, [&](ZipReader&, const Entry& entry) {
    if (!entry.name.empty()) names.push_back(entry.name);
    return true;
  });
  if (!read) names.clear();
  return read;
}

std::optional<std::string> GetZipCommonFolder(const std::vector<std::string>& names) {
  std::optional<std::string> folder;
  for (const std::string& name : names) {
    const size_t slash = name.find('/');
    if (slash == std::string::npos || (folder && name.compare(0, slash, *folder) != 0)) return {};
    folder = name.substr(0, slash);
  }
  return folder;
}

bool UnzipArchive(const JOV_Path& archive, const JOV_Path& folder, bool bOverwrite,
                  const Cancel& cancel, ZipAllowance* shared) {
  ZipAllowance own;
  const auto extract = [&](ZipReader& zip, const Entry& entry) {
    return !cancel.IsCancelled() && ExtractEntry(zip, entry, folder, bOverwrite);
  };
  return folder.FolderExists() && ForEachEntry(archive, shared ? *shared : own, extract);
}

std::optional<std::string> ReadFirstZipEntry(std::string_view archive, uint64_t mostBytes) {
  if (archive.empty()) return {};
  ZipReader zip(JOV_File(fmemopen(const_cast<char*>(archive.data()), archive.size(), "rb")));
  const std::optional<Entry> entry = zip.NextEntry();
  std::string content;
  const auto append = [&](std::string_view piece) {
    content += piece;
    return true;
  };
  if (!entry || entry->size > mostBytes || !zip.ReadContent(append)) return {};
  return content;
}

#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "foundation/files/path_list.h"
#include "foundation/limits.h"

/// Packs files into a new archive, each under its own name; one that can't be read is left out.
/// False, leaving no archive, when none could be read or it could not be written whole.
bool ZipFiles(const JOV_PathList& files, const JOV_Path& archive);

/// The names of an archive's entries in its order, with '/' between folders. False, leaving none,
/// when it is damaged or no archive.
bool ListZipEntries(const JOV_Path& archive, std::vector<std::string>& names);

/// The content of the first entry of an archive in memory. Nothing when it is damaged, no archive,
/// or would be larger than allowed.
std::optional<std::string> ReadFirstZipEntry(std::string_view archive, uint64_t mostBytes);

/// The one folder that all entries lie in.
std::optional<std::string> GetZipCommonFolder(const std::vector<std::string>& names);

/// What may still be unpacked. Archives within one another share it.
struct ZipAllowance {
  uint64_t entries = limits::kArchiveEntries;
  uint64_t bytes = limits::kArchiveBytes;
};

/// Unpacks an archive into an existing folder, and never beside it. Without bOverwrite the files
/// that are there stay. False when anything is missing in the end, also after a cancel; what was
/// unpacked by then is whole and stays.
bool UnzipArchive(const JOV_Path& archive, const JOV_Path& folder, bool bOverwrite = false,
                  const Cancel& cancel = {}, ZipAllowance* shared = nullptr);

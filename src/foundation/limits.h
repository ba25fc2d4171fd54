#pragma once

#include <cstddef>
#include <cstdint>

/// How much the program takes from files, devices and peers that it doesn't know. Whatever goes
/// beyond is refused as damaged, so what the program itself makes and keeps stays within them too.
namespace limits {

/// Elements, groups or records within each other. Deep enough for any drawing, and shallow enough
/// that code may follow the nesting by calling itself.
constexpr int kNesting = 512;

/// A file that is held in memory as a whole.
constexpr uint64_t kFileBytes = INT32_MAX;

/// Pixels of a picture.
constexpr uint64_t kPixels = uint64_t{1} << 28;

/// Archives: entries, and bytes unpacked in all.
constexpr uint64_t kArchiveEntries = 65'535;
constexpr uint64_t kArchiveBytes = uint64_t{4} << 30;

}  // namespace limits

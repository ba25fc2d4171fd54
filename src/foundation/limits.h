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

/// One import: what it may make, and what a compressed drawing may unpack to. Its pictures have
/// kPixels in all.
constexpr uint64_t kImportObjects = 1'000'000;
constexpr uint64_t kImportNodes = 20'000'000;
constexpr uint64_t kImportBytes = uint64_t{512} << 20;  // also what a file's program may hold

/// Files that are programs, or refer to their own parts: steps, with more for each byte of the
/// file; time; and values on a stack.
constexpr uint64_t kImportSteps = 50'000'000;
constexpr uint64_t kImportStepsPerByte = 100;
constexpr int kImportSeconds = 60;
constexpr uint64_t kImportOperands = 1'000'000;

}  // namespace limits

#pragma once

#include <cmath>
#include <cstddef>
#include <cstdint>
#include <functional>

#include "foundation/cancel.h"

/// How much the program takes from files, devices and peers that it doesn't know. Whatever goes
/// beyond is refused as damaged, so what the program itself makes and keeps stays within them too.
namespace limits {

/// Elements, groups or records within each other. Deep enough for any drawing, and shallow enough
/// that code may follow the nesting by calling itself.
constexpr int kNesting = 512;

/// A file that is held in memory as a whole.
constexpr uint64_t kFileBytes = INT32_MAX;

/// Pixels of a picture: a photo of 108 megapixels, or a mat of 12 by 24 inches at 600 to the inch.
constexpr uint64_t kPixels = 110'000'000;

/// Archives: entries, and bytes unpacked in all.
constexpr uint64_t kArchiveEntries = 65'535;
constexpr uint64_t kArchiveBytes = uint64_t{4} << 30;

/// One import: what it may make, and what a compressed drawing may unpack to.
constexpr uint64_t kImportObjects = 1'000'000;
constexpr uint64_t kImportNodes = 20'000'000;
constexpr uint64_t kImportBytes = uint64_t{256} << 20;
/// Values on the stack of a file that is a program.
constexpr uint64_t kImportOperands = 1'000'000;

/// The points that curves become, in one job for a cutter or one plotter file.
constexpr uint64_t kPlottedPoints = 10'000'000;

/// What one piece of work may take: an import, an export, the plan of a cut. Time, memory and the
/// depth of the stack are measured and not declared, so they hold for all that the work calls,
/// libraries too. All that a long loop has to do is to call Step or Check.
struct Budget {
  double seconds = HUGE_VAL;           // of the thread's own time: a busy machine refuses nothing
  uint64_t bytes = uint64_t{1} << 30;  // by which the program may grow meanwhile
  uint64_t steps = UINT64_MAX;         // these end an endless loop long before its time is up
  Cancel cancel = {};

  /// For reading a file; a large one may take more.
  static Budget ForFile(uint64_t size);
  /// For what the user waits for and can't cancel.
  static Budget ForSeconds(double seconds);
};

enum class Outcome { kDone, kExceeded, kCancelled };

/// Does the work within the budget, and within those of the runs around it on this thread.
Outcome Run(const Budget& budget, const std::function<void()>& work);

/// Does what the run around it can do without, within a budget that isn't counted there. False when
/// it was left unfinished.
bool RunBeside(Budget budget, const std::function<void()>& work);

/// Ends the innermost run. Who keeps what it computes keeps it only when it is complete.
struct Exceeded {};

// Outside a run there is no limit: these answer true and throw nothing.

/// False from when the budget is spent or the work is cancelled.
bool Step(uint64_t steps = 1);
/// The same before so much memory is taken at once.
bool HasRoom(uint64_t bytes);
/// For a limit that isn't the budget's: the run counts as exceeded.
void Refuse();

inline void Check(uint64_t steps = 1) {
  if (!Step(steps)) throw Exceeded();
}
inline void CheckRoom(uint64_t bytes) {
  if (!HasRoom(bytes)) throw Exceeded();
}

}  // namespace limits

#pragma once

// The frames of the keyed cutter: a length, 0x40, and three words under the key of their kind. The
// words are a counter, x and y. This layout is ours, and no machine on sale is known to share it.

namespace keyed {
/// Positions among the command keys of the settings.
enum Key { kMoveKey, kLineKey, kCurveKey };
constexpr int kFrameSize = 14, kReplySize = 5;
}  // namespace keyed

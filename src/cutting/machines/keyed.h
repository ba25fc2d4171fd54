#pragma once

#include <cstdint>

// The frames of the keyed cutter: a length, 0x40, and three words under the key of their kind. The
// words are a counter, x and y. These keys and this layout are ours, and no machine on sale is
// known to share them.

namespace keyed {
using Key = uint32_t[4];
constexpr Key kMoveKey = {0x4d6f7665, 0x00000001, 0x00000002, 0x00000003};
constexpr Key kLineKey = {0x4c696e65, 0x00000011, 0x00000012, 0x00000013};
constexpr Key kCurveKey = {0x43757276, 0x00000021, 0x00000022, 0x00000023};
constexpr int kFrameSize = 14, kReplySize = 5;
}  // namespace keyed

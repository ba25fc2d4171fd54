#pragma once

#include <string>
#include <string_view>

/// Unpacks a stream of a HUS or VIP file: repeats within the last 1024 bytes, in blocks that each
/// bring their Huffman codes. Answers at most `count` bytes, and of a damaged stream fewer.
std::string HusExpand(std::string_view input, size_t count);

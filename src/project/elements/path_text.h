#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/point.h"

class JOV_VektPath;

/// The numbers in the text of a path are its coordinates plus whole offsets, which follow from keys
/// that stand beside it.
struct PathKeys {
  uint32_t list = 0;   // "emx"
  uint32_t path = 0;   // "s"
  uint32_t index = 0;  // "i"

  /// For the node with this number, from 1. With keys of all zeros there are none, and only then do
  /// coordinates come back to their last bit.
  JOV_Point<double> GetOffset(uint32_t node) const;
};

/// "Mp:10,20 Lp:12,20 Cs:12,25,18,25,20,20 Z;", of the untransformed nodes.
void AppendPathText(const JOV_VektPath& path, const PathKeys& keys, std::string& text);
/// False at a damaged place; the path has the nodes before it then.
bool ParsePathPoints(std::string_view text, const PathKeys& keys, JOV_VektPath& path);

#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/point.h"

class JOV_VektPath;
class JOV_XmlNode;
class JOV_XmlWriter;

/// By JOV_VektPath::Place.
inline constexpr std::string_view kPathPlaces[] = {"u", "e", "i"};

/// The numbers in the text of a path are its coordinates plus whole offsets, which follow from keys
/// that stand beside it.
struct PathKeys {
  uint32_t list = 0;   // "emx"
  uint32_t path = 0;   // "s"
  uint32_t index = 0;  // "i"
  /// Without there are no offsets, and only then do coordinates come back to their last bit.
  bool isUsed = false;

  /// For the node with this number, from 1.
  JOV_Point<double> GetOffset(uint32_t node) const;
};

PathKeys ReadPathKeys(const JOV_XmlNode& list, const JOV_XmlNode& path);

/// "Mp:10,20 Lp:12,20 Cs:12,25,18,25,20,20 Z;", of the untransformed nodes.
void WritePathText(const JOV_VektPath& path, const PathKeys& keys, JOV_XmlWriter& writer);
/// False at a damaged place; the paths have the nodes before it then. The versions of the format
/// differ in which paths they close.
bool ParsePathPoints(std::string_view text, const PathKeys& keys, int version,
                     std::vector<JOV_VektPath>& paths);

// The same in the form of the first versions, an element "pt" for each node. Such a path is closed
// when its ends meet.

void WritePathPoints(const JOV_VektPath& path, const PathKeys& keys, JOV_XmlWriter& writer);
bool ReadPathPoints(const JOV_XmlNode& element, const PathKeys& keys,
                    std::vector<JOV_VektPath>& paths);

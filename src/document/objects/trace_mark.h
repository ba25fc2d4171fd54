#pragma once

#include "document/objects/object.h"

// Outlines that were traced from a page's scanned mat are marked as such. They come from no file,
// so the mark takes the place of their source, and goes wherever that does: to copies, and to what
// operations make of them.

inline constexpr char kScannedMatSource[] = "scanned-mat:";

inline void SetTraceMark(JOV_VektObject& object) {
  object.SetSourcePath(JOV_Path(kScannedMatSource));
  for (const auto& child : object.GetChildren()) SetTraceMark(*child);
}

inline bool HasTraceMark(const JOV_VektObject& object) {
  return object.GetSourcePath().GetPathText() == kScannedMatSource;
}

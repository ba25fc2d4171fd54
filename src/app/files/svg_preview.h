#pragma once

#include "formats/format_table.h"
#include "workspace/preview/object_preview.h"

/// Shows what a drawing's file holds.
class JOV_VektControlSvgPreview : public JOV_VektControlObjectPreview {
 public:
  using JOV_VektControlObjectPreview::JOV_VektControlObjectPreview;

  /// False, showing nothing, for a file that gives nothing.
  bool LoadFile(const JOV_Path& path, bool bOutlinesOnly = false) {
    std::vector<std::unique_ptr<JOV_VektObject>> objects;
    objects.push_back(ImportFile(path).object);
    SetLook({.drawFlags = bOutlinesOnly ? kDrawStroke : kDrawStroke | kDrawFill});
    SetObjects(std::move(objects));
    return !GetObjects().empty();
  }
};

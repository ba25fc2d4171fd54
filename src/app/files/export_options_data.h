#pragma once

#include "formats/exporter.h"

class JOV_VektAppSettings;

/// What the export windows show and the program remembers of them.
struct JOV_VektExportImageOptionsData {
  static constexpr int kResolutions[] = {72, 90, 96, 150, 172, 300, 600};

  bool isSvg = false;  // it keeps a resolution of its own, which pictures have no say in
  int dpi = 72;
  bool registrationMarks = false;
  bool selectionOnly = false;
  bool designSpaceCompatible = false;
  JOV_VektRenderSettings picture{.shadowOffset = {0.1, 0.1}};

  void Load(const JOV_VektAppSettings& settings);
  void Store(JOV_VektAppSettings& settings) const;
  /// Into options that hold the page and its marks.
  void CopyTo(JOV_VektExportOptions& options) const;
};

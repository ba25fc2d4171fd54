#pragma once

#include <functional>

#include "formats/exporter.h"

/// For files that go to a cutter: they hold the objects as they would be cut.
class CutFileExporter : public JOV_VektObjectExporter {
 protected:
  /// `piece` is what the path's object is part of: the outermost thing around it that is no layer.
  using VisitCut = std::function<void(const JOV_VektPath& path, const JOV_VektObject& object,
                                      const JOV_VektObject& piece)>;
  /// For Finish: clipped, welded, dashed, and cropped to the page. Pieces that can be moved apart
  /// later each keep their whole outline.
  void VisitCutPaths(const VisitCut& visit, bool bPiecesApart = false);
};

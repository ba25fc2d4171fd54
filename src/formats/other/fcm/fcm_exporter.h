#pragma once

#include "formats/other/cut_file_exporter.h"

/// Writes objects as they would be cut: welded, dashed, and cropped to the page. Each child of the
/// container becomes one piece, so a container with one group in it gives a file of one piece.
class JOV_VektObjectExporterFcm : public CutFileExporter {
 private:
  std::optional<std::string> Finish() override;
};

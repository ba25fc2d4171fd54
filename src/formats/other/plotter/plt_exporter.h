#pragma once

#include "formats/other/cut_file_exporter.h"

/// Writes objects as they would be cut, as straight moves of an HP-GL pen.
class JOV_VektObjectExporterPlt : public CutFileExporter {
 public:
  static constexpr long kMostUnits = 100'000;  // to the inch

 private:
  std::optional<std::string> Finish() override;
};

#pragma once

#include "formats/importer.h"

/// Reads SVG drawings, plain or compressed: shapes with their paints, groups, clips, masks and
/// pictures. Texts, markers and filters are left out.
class JOV_VektObjectImporterSvg : public JOV_VektObjectImporter {
 public:
  JOV_VektObjectImporterSvg() : JOV_VektObjectImporter(kIsArtwork) {}

  /// Also for drawings that lie in files of other formats.
  ImportFailure Read(std::string_view bytes, const ImportOptions& options,
                     ObjectBuilder& builder) override;
};

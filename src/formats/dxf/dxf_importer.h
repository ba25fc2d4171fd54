#pragma once

#include "formats/importer.h"

/// Reads the geometry of DXF drawings as black outlines, with loose ends joined. Layers, colours
/// and line types are not used; texts and dimensions are left out, and hatches beside outlines.
class JOV_VektObjectImporterDxf : public JOV_VektObjectImporter {
 public:
  JOV_VektObjectImporterDxf() : JOV_VektObjectImporter(kSingleAlone) {}

 protected:
  ImportFailure Read(std::string_view bytes, const ImportOptions& options,
                     ObjectBuilder& builder) override;
};

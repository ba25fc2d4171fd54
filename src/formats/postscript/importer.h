#pragma once

#include "formats/importer.h"

/// Reads EPS and PostScript files, and those of Illustrator that are no PDF, by running them.
class JOV_VektObjectImporterPs : public JOV_VektObjectImporter {
 public:
  JOV_VektObjectImporterPs() : JOV_VektObjectImporter(kIsArtwork) {}

  /// Also for drawings that lie in files of other formats.
  ImportFailure Read(std::string_view bytes, const ImportOptions& options,
                     ObjectBuilder& builder) override;

 protected:
  int CountPages(std::string_view bytes) override;
};

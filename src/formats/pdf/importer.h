#pragma once

#include "formats/importer.h"

/// Reads one page of a PDF file, or of a newer Illustrator file. Text is left out.
class JOV_VektObjectImporterPdf : public JOV_VektObjectImporter {
 public:
  JOV_VektObjectImporterPdf() : JOV_VektObjectImporter(kIsArtwork) {}

  int CountPages(std::string_view bytes) override;

 protected:
  ImportFailure Read(std::string_view bytes, const ImportOptions& options,
                     ObjectBuilder& builder) override;

 private:
  ImportFailure ReadAsPicture(std::string_view bytes, ImportOptions options,
                              ObjectBuilder& builder);
};

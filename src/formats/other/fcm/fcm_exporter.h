#pragma once

#include <memory>

#include "formats/exporter.h"

/// Writes objects as they would be cut: welded, dashed, and cropped to the page. Each child of the
/// container becomes one piece, so a container with one group in it gives a file of one piece.
class JOV_VektObjectExporterFcm : public JOV_VektObjectExporter {
 public:
  JOV_VektObjectExporterFcm();
  ~JOV_VektObjectExporterFcm() override;

 private:
  void Begin() override;
  void BeginGroup(const JOV_VektObject& group, const JOV_VektObject* clip) override;
  void EndGroup(const JOV_VektObject& group, const JOV_VektObject* clip) override;
  void Shape(const JOV_VektObject& shape) override;
  std::optional<std::string> Finish() override;

  std::unique_ptr<JOV_VektObject> m_pCopies;  // a group of leaves for each piece
  int m_nDepth = 0;
};

#pragma once

#include "formats/exporter.h"

/// Writes objects as they would be cut, as straight moves of an HP-GL pen.
class JOV_VektObjectExporterPlt : public JOV_VektObjectExporter {
 public:
  static constexpr long kMostUnits = 100'000;  // to the inch

 private:
  std::optional<std::string> Finish() override;
  void Shape(const JOV_VektObject& shape) override { m_vShapes.push_back(&shape); }

  std::vector<const JOV_VektObject*> m_vShapes;
};

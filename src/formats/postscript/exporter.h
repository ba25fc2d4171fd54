#pragma once

#include "formats/exporter.h"

/// Writes the page as an EPS file. The language knows no transparency: a see-through shape has the
/// colour that is seen where it lies on one colour, and becomes a picture on several. A mask is a
/// clip. The drawing comes along as SVG, for this program alone.
class JOV_VektObjectExporterEps : public JOV_VektObjectExporter {
 protected:
  void BeginGroup(const JOV_VektObject& group, const JOV_VektObject* clip) override;
  void EndGroup(const JOV_VektObject& group, const JOV_VektObject* clip) override;
  void Shape(const JOV_VektObject& shape) override;
  void Picture(const JOV_VektObject& picture) override { Shape(picture); }
  bool TakesPatterns() const override { return true; }
  std::optional<std::string> Finish() override;

 private:
  std::vector<std::unique_ptr<JOV_VektObject>> m_vGroups;  // copies; those that are open
};

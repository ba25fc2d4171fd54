#pragma once

#include "formats/exporter.h"
#include "formats/svg/svg_writer.h"

/// Writes SVG drawings, compressed where the file's name ends in ".svgz". Texts go out as their
/// outlines.
class JOV_VektObjectExporterSvg : public JOV_VektObjectExporter {
 protected:
  void BeginGroup(const JOV_VektObject& group, const JOV_VektObject* clip) override;
  void EndGroup(const JOV_VektObject& group, const JOV_VektObject* clip) override;
  void Shape(const JOV_VektObject& shape) override;
  void Picture(const JOV_VektObject& picture) override;
  bool TakesPatterns() const override { return IsPlain(); }
  std::optional<std::string> Finish() override;

 private:
  bool IsPlain() const { return GetOptions().bDesignSpaceCompatible; }
  std::string GetId(const JOV_VektObject& object);
  /// These answer a part of a style.
  std::string WriteFill(const JOV_VektObject& shape);
  std::string GetStroke(const JOV_VektObject& shape) const;
  /// Answers the reference to it.
  std::string WriteGradient(JOV_VektGradient gradient);

  std::optional<svgwriter::JOV_SvgWriter> m_writer;
  double m_fScale = 1;  // from document units to the file's
};

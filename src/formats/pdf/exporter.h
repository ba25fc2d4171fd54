#pragma once

#include "formats/exporter.h"
#include "formats/pdf/writer.h"

class JOV_VektPicture;

/// Writes the page as a PDF file that prints as the canvas shows it. Text goes out as outlines.
class JOV_VektObjectExporterPdf : public JOV_VektObjectExporter {
 protected:
  void BeginGroup(const JOV_VektObject& group, const JOV_VektObject* clip) override;
  void EndGroup(const JOV_VektObject& group, const JOV_VektObject* clip) override;
  void Shape(const JOV_VektObject& shape) override;
  void Picture(const JOV_VektObject& picture) override;
  std::optional<std::string> Finish() override;

 private:
  void SetOpacity(double fill, double stroke);
  /// Answers the reference of a form as large as the page, which is see-through as a whole.
  std::string AddGroup(const std::string& content);
  /// What follows is seen through these contents: through their "Luminosity" or their "Alpha".
  void SetMask(const std::string& content, const std::string& kind);
  /// Of the stops' colours, or their opacities as grey.
  std::string Shade(const JOV_VektGradient& gradient, bool bOpacity);
  /// Paints all of the clip.
  void WriteGradient(const JOV_VektGradient& gradient);
  std::string Embed(const JOV_VektPicture& picture);

  std::optional<JOV_VektPdfWriter> m_writer;
  std::string m_sContent;
  /// For each clipping group that is open: with a mask, the contents before it.
  std::vector<std::optional<std::string>> m_vAround;
  std::map<uint64_t, std::string> m_images;  // the names of pictures, by their numbers
};

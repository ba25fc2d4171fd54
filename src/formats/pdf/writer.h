#pragma once

#include <map>
#include <memory>
#include <optional>
#include <string>

namespace PoDoFo {
class PdfMemDocument;
}

/// Makes a PDF file of one page, in memory. Objects are given as they are written in such files.
/// After a failure it takes everything and Finish answers nothing.
class JOV_VektPdfWriter {
 public:
  JOV_VektPdfWriter();
  ~JOV_VektPdfWriter();

  /// These answer the reference, "7 0 R". A stream is packed unless its dictionary names a filter.
  std::string AddObject(const std::string& dictionary);
  std::string AddStream(const std::string& dictionary, const std::string& data);
  /// Answers the name by which contents call it; the same value keeps its name.
  std::string AddResource(const std::string& category, const std::string& value);
  /// The resources, which the page and its forms share.
  const std::string& GetResources() const { return m_sResources; }

  /// The size is in points.
  std::optional<std::string> Finish(double width, double height, const std::string& content);

  /// Numbers as contents have them, each followed by a blank.
  static std::string Numbers(std::initializer_list<double> numbers);

 private:
  std::string Add(const std::string& dictionary, const std::string* data);

  std::unique_ptr<PoDoFo::PdfMemDocument> m_pDocument;
  std::map<std::string, std::map<std::string, std::string>> m_names;  // by category and value
  std::string m_sResources;
  bool m_bFailed = false;
};

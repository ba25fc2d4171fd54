#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

/// Which character each code of a font stands for.
class JOV_PDFParser_CMap {
 public:
  /// These add to what it holds; later entries win. What fits no rule is passed over.
  void ParseText(std::string_view text);
  /// The map of one of Adobe's character collections, such as "Japan1", where the system has it.
  bool LoadPredefinedCMap(std::string_view ordering);

  bool IsEmpty() const { return m_vRanges.empty(); }
  size_t GetCodeBytes() const { return m_nCodeBytes; }
  /// A code that it doesn't know stands for itself.
  uint32_t Map(uint32_t code) const;

 private:
  struct Range {
    uint32_t low, high, first;
  };

  size_t m_nCodeBytes = 1;
  std::vector<Range> m_vRanges;
};

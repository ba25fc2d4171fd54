#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

struct SvgElement;

/// The rules of a drawing's "style" elements. Selectors name elements, classes and ids, and what
/// these lie in; rules with anything else are passed over.
class JOV_SvgStyleSheet {
 public:
  /// Adds to the rules there are. An unclosed comment or rule ends the text.
  void Parse(std::string_view text);
  /// The declarations of the rules that fit, the weakest first. `work` grows with the effort.
  std::vector<std::string_view> Lookup(const SvgElement& element, uint64_t& work) const;

 private:
  /// What one element has to be: "rect", ".a", "#b".
  struct Compound {
    std::vector<std::string> tests;
    bool isChild = false;  // of the one before, and not just somewhere in it
  };
  struct Rule {
    std::vector<Compound> selector;
    size_t weight = 0;
    size_t block = 0;  // in m_vBlocks
  };

  void AddRule(std::string_view selector);

  std::vector<std::string> m_vBlocks;
  /// By the last test of their selector.
  std::multimap<std::string, Rule, std::less<>> m_mapRules;
};

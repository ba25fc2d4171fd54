#pragma once

#include <cstdint>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

struct SvgElement;

/// Without comments. Addresses are taken as they are: encoded data has slashes of its own.
std::string DropCssComments(std::string_view text);

/// The rules of a drawing's "style" elements. Selectors name elements, classes, ids and
/// attributes, and what these lie in; rules with anything else are passed over.
class JOV_SvgStyleSheet {
 public:
  /// Adds to the rules there are. An unclosed comment or rule ends the text.
  void Parse(std::string_view text);
  /// The declarations of the rules that fit, the weakest first. `work` grows with the effort.
  std::vector<std::string_view> Lookup(const SvgElement& element, uint64_t& work) const;
  /// Some of those could have changed what is drawn.
  bool HasPassedOverRules() const { return m_bHasPassedOver; }

 private:
  /// What one element has to be: "rect", ".a", "#b", "[c]", "[c=d]".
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
  void PassOver(std::string_view selector);
  /// Every test that the element passes.
  std::vector<std::string> GetTests(const SvgElement& element) const;

  std::vector<std::string> m_vBlocks;
  /// By the last test of their selector.
  std::multimap<std::string, Rule, std::less<>> m_mapRules;
  std::set<std::string> m_attributes;  // that rules ask for
  bool m_bHasPassedOver = false;
};

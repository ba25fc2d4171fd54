#include "formats/svg/svg_style_sheet.h"

#include "formats/svg/svg_document.h"
#include "formats/svg/svg_values.h"
#include "foundation/limits.h"

namespace {

/// Without comments. Addresses are taken as they are: encoded data has slashes of its own.
std::string DropComments(std::string_view text) {
  std::string plain;
  while (!text.empty() && limits::Step(0)) {
    if (text.starts_with("/*")) {
      const size_t end = text.find("*/", 2);
      text.remove_prefix(end == text.npos ? text.size() : end + 2);
      continue;
    }
    const size_t length = text.starts_with("url(") ? std::min(text.find(')'), text.size()) : 1;
    plain += text.substr(0, length);
    text.remove_prefix(length);
  }
  return plain;
}

/// Every test that the element passes.
std::vector<std::string> GetTests(const SvgElement& element) {
  std::vector<std::string> tests = {"*", element.name};
  if (const std::string_view id = element.FindAttribute("id"); !id.empty())
    tests.push_back('#' + std::string(id));
  std::string_view classes = TrimSvgText(element.FindAttribute("class"));
  while (!classes.empty() && limits::Step(0)) {
    const std::string_view name = classes.substr(0, classes.find_first_of(kSvgBlanks));
    tests.push_back('.' + std::string(name));
    classes = TrimSvgText(classes.substr(name.size()));
  }
  std::ranges::sort(tests);
  return tests;
}

}  // namespace

void JOV_SvgStyleSheet::Parse(std::string_view source) {
  constexpr uint64_t kStepsOfARule = 64;
  const std::string plain = DropComments(source);
  std::string_view text = plain;
  for (size_t open; (open = text.find('{')) != text.npos && limits::Step();) {
    size_t end = open + 1;
    for (int depth = 1; depth > 0; ++end) {
      if (end == text.size()) return;
      depth += (text[end] == '{') - (text[end] == '}');
    }
    std::string_view selectors = text.substr(0, open);
    selectors = TrimSvgText(selectors.substr(selectors.rfind(';') + 1));  // after an @import
    m_vBlocks.emplace_back(text.substr(open + 1, end - open - 2));
    text.remove_prefix(end);
    while (!selectors.empty() && selectors[0] != '@' && limits::Step(kStepsOfARule)) {
      const std::string_view selector = selectors.substr(0, selectors.find(','));
      AddRule(TrimSvgText(selector));
      selectors.remove_prefix(std::min(selector.size() + 1, selectors.size()));
    }
  }
}

void JOV_SvgStyleSheet::AddRule(std::string_view selector) {
  if (selector.empty() || selector.find_first_of(":[+~") != selector.npos) return;
  Rule rule{.selector = {{}}, .block = m_vBlocks.size() - 1};
  while (!selector.empty() && limits::Step()) {
    if (selector[0] == '>' || kSvgBlanks.find(selector[0]) != kSvgBlanks.npos) {
      if (!rule.selector.back().tests.empty()) rule.selector.emplace_back();
      rule.selector.back().isChild |= selector[0] == '>';
      selector.remove_prefix(1);
      continue;
    }
    const std::string_view test = selector.substr(0, selector.find_first_of(".#> \t\n\r\f", 1));
    rule.weight += test[0] == '#' ? 1'000'000 : test[0] == '.' ? 1'000 : test != "*";
    rule.selector.back().tests.emplace_back(test);
    selector.remove_prefix(test.size());
  }
  if (rule.selector.back().tests.empty()) return;
  const std::string key = rule.selector.back().tests.back();
  m_mapRules.emplace(key, std::move(rule));
}

std::vector<std::string_view> JOV_SvgStyleSheet::Lookup(const SvgElement& element,
                                                        uint64_t& work) const {
  if (m_mapRules.empty()) return {};
  // The tests of the element and of those around it, as far out as a rule has asked.
  std::vector<std::vector<std::string>> passed = {GetTests(element)};
  const SvgElement* outer = element.parent;
  const auto fits = [&](const Rule& rule) {
    size_t level = 0;
    bool mayPass = false;
    for (auto part = rule.selector.rbegin(); part != rule.selector.rend(); ++level) {
      if (level == passed.size()) {
        if (!outer) return false;
        passed.push_back(GetTests(*std::exchange(outer, outer->parent)));
        work += passed.back().size();
      }
      work += part->tests.size();
      if (std::ranges::all_of(part->tests, [&](const std::string& test) {
            return std::ranges::binary_search(passed[level], test);
          }))
        mayPass = !(part++)->isChild;
      else if (!mayPass)
        return false;
    }
    return true;
  };
  std::vector<std::pair<size_t, size_t>> found;
  std::vector<std::string> own = passed[0];
  own.erase(std::unique(own.begin(), own.end()), own.end());
  for (const std::string& test : own)
    for (auto [at, end] = m_mapRules.equal_range(test); at != end && limits::Step(0); ++at)
      if (fits(at->second)) found.emplace_back(at->second.weight, at->second.block);
  std::ranges::sort(found);
  std::vector<std::string_view> blocks;
  for (const auto& [weight, block] : found) {
    blocks.push_back(m_vBlocks[block]);
    work += blocks.back().size() / 16;
  }
  return blocks;
}

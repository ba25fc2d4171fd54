/*
 * Reads style rules and finds those that fit an element. Parse splits the text into blocks of
 * declarations, and AddRule breaks each selector into tests, which are plain strings. GetTests
 * writes what an element is in the same spelling, so that Lookup can compare strings, from the
 * element outwards. Lookup returns views into the stored blocks, so parsing has to be over before
 * its results are kept.
 */
#include "formats/svg/svg_style_sheet.h"

#include "formats/svg/svg_document.h"
#include "formats/svg/svg_values.h"
#include "foundation/limits.h"

namespace {

bool HasAny(std::string_view text, std::initializer_list<std::string_view> words) {
  return std::ranges::any_of(words, [text](auto word) { return text.find(word) != text.npos; });
}

/// [a = "b"] as [a=b].
std::string Unquote(std::string_view test) {
  const size_t sign = test.find('=');
  if (sign == test.npos) return std::string(test);
  // Loses the "]" first, so that the quotes stand at both ends. The outcome has to match the
  // spelling of GetTests to the letter.
  std::string_view value = TrimSvgText(test.substr(0, test.size() - 1).substr(sign + 1));
  if (value.size() > 1 && (value[0] == '"' || value[0] == '\''))
    value = value.substr(1, value.size() - 2);
  return std::string(TrimSvgText(test.substr(0, sign))) + '=' + std::string(value) + ']';
}

}  // namespace

std::string DropCssComments(std::string_view text) {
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

std::vector<std::string> JOV_SvgStyleSheet::GetTests(const SvgElement& element) const {
  std::vector<std::string> tests = {"*", element.name};
  if (!element.parent) tests.push_back(":root");
  // Only attributes that some rule asks for, which keeps the list short. AddRule has to have
  // collected their names before.
  for (const auto& [name, value] : element.attributes)
    if (m_attributes.contains(name))
      tests.insert(tests.end(), {'[' + name + ']', '[' + name + '=' + value + ']'});
  if (const std::string_view id = element.FindAttribute("id"); !id.empty())
    tests.push_back('#' + std::string(id));
  std::string_view classes = TrimSvgText(element.FindAttribute("class"));
  while (!classes.empty() && limits::Step(0)) {
    const std::string_view name = classes.substr(0, classes.find_first_of(kSvgBlanks));
    tests.push_back('.' + std::string(name));
    classes = TrimSvgText(classes.substr(name.size()));
  }
  // In order, as Lookup searches the tests by halves and drops equal neighbours.
  std::ranges::sort(tests);
  return tests;
}

void JOV_SvgStyleSheet::Parse(std::string_view source) {
  constexpr uint64_t kStepsOfARule = 64;
  const std::string plain = DropCssComments(source);
  std::string_view text = plain;
  for (size_t open; (open = text.find('{')) != text.npos && limits::Step();) {
    size_t end = open + 1;
    for (int depth = 1; depth > 0; ++end) {
      if (end == text.size()) return;
      depth += (text[end] == '{') - (text[end] == '}');
    }
    std::string_view selectors = text.substr(0, open);
    selectors = TrimSvgText(selectors.substr(selectors.rfind(';') + 1));  // after an @import
    // Stored before the selectors are read, as AddRule and PassOver take the last block for
    // theirs. Of "a{b}" it is "b": `open` is 1, and `end` is 4, past the brace.
    m_vBlocks.emplace_back(text.substr(open + 1, end - open - 2));
    text.remove_prefix(end);
    // The rules inside aren't read; their block as a whole counts as passed over. The "@" then
    // keeps it out of the loop below.
    if (selectors.starts_with("@media") || selectors.starts_with("@supports")) PassOver(selectors);
    while (!selectors.empty() && selectors[0] != '@' && limits::Step(kStepsOfARule)) {
      const std::string_view selector = selectors.substr(0, selectors.find(','));
      AddRule(TrimSvgText(selector));
      selectors.remove_prefix(std::min(selector.size() + 1, selectors.size()));
    }
  }
}

void JOV_SvgStyleSheet::PassOver(std::string_view selector) {
  // What depends on the pointer or on the viewer's taste is not the drawing as it lies.
  m_bHasPassedOver = m_bHasPassedOver ||
                     (!HasAny(selector, {":hover", ":focus", ":active", ":visited", ":target",
                                         "::", "prefers-"}) &&
                      HasAny(m_vBlocks.back(),
                             {"fill", "stroke", "display", "visibility", "opacity", "transform"}));
}

void JOV_SvgStyleSheet::AddRule(std::string_view selector) {
  const std::string_view whole = selector;
  Rule rule{.selector = {{}}, .block = m_vBlocks.size() - 1};
  while (!selector.empty() && limits::Step()) {
    if (selector[0] == '>' || kSvgBlanks.find(selector[0]) != kSvgBlanks.npos) {
      // This way "g > rect" gives two parts and not three: the first blank opens a part, which the
      // ">" and the second blank find still empty.
      if (!rule.selector.back().tests.empty()) rule.selector.emplace_back();
      rule.selector.back().isChild |= selector[0] == '>';
      selector.remove_prefix(1);
      continue;
    }
    const bool isAttribute = selector[0] == '[';
    // An attribute without "]" gives npos + 1, which is 0, so the test is empty and the selector
    // is passed over. Other tests are searched from 1, past their own "." or "#".
    const std::string_view test = selector.substr(
        0, isAttribute ? selector.find(']') + 1 : selector.find_first_of(".#[:+~> \t\n\r\f", 1));
    if (test.empty() || test[0] == '+' || test[0] == '~' || (test[0] == ':' && test != ":root") ||
        (isAttribute && HasAny(test, {"~=", "|=", "^=", "$=", "*="})))
      return PassOver(whole);
    // An id outweighs classes, attributes and ":root", these outweigh names, and "*" adds nothing:
    // "g rect.a#b" weighs 1'001'002.
    rule.weight += test[0] == '#'                       ? 1'000'000
                   : HasAny(".[:", {test.substr(0, 1)}) ? 1'000
                                                        : test != "*";
    const std::string& kept =
        rule.selector.back().tests.emplace_back(isAttribute ? Unquote(test) : std::string(test));
    if (isAttribute) m_attributes.insert(kept.substr(1, kept.find_first_of("=]") - 1));
    selector.remove_prefix(test.size());
  }
  if (rule.selector.back().tests.empty()) return;
  // An element that fits passes this test too, so Lookup need only search under the element's own
  // tests. It is a copy, as the rule is moved away next.
  const std::string key = rule.selector.back().tests.back();
  m_mapRules.emplace(key, std::move(rule));
}

std::vector<std::string_view> JOV_SvgStyleSheet::Lookup(const SvgElement& element,
                                                        uint64_t& work) const {
  if (m_mapRules.empty()) return {};
  // The tests of the element and of those around it, as far out as a rule has asked.
  std::vector<std::vector<std::string>> passed = {GetTests(element)};
  const SvgElement* outer = element.parent;
  // Walks the selector from its last part outwards, going one element further out each round. The
  // last part has to fit the element itself. After a part marked as a child, the next has to fit
  // at once; otherwise elements may be skipped until one fits. For "g > rect" the parent has to be
  // the "g", for "g rect" it may lie further out.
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
  // A copy, as `fits` may move the contents of `passed` during the loop. Unless equal tests are
  // dropped, a class of "a a" would find its rules twice.
  std::vector<std::string> own = passed[0];
  own.erase(std::unique(own.begin(), own.end()), own.end());
  for (const std::string& test : own)
    for (auto [at, end] = m_mapRules.equal_range(test); at != end && limits::Step(0); ++at)
      if (fits(at->second)) found.emplace_back(at->second.weight, at->second.block);
  // By weight, then by place in the text: of equally strong rules the later one comes last and
  // overwrites the other in Cascade.
  std::ranges::sort(found);
  std::vector<std::string_view> blocks;
  for (const auto& [weight, block] : found) {
    blocks.push_back(m_vBlocks[block]);
    work += blocks.back().size() / 16;
  }
  return blocks;
}

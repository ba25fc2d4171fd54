/*
 * Reads the headers and sources below src and searches them as text, without parsing the language.
 * SourceTree loads them once and keeps a copy without comments next to the full text; FindCalls
 * and FindMatches then search whichever string they are given. Stripping comments and splitting
 * arguments both rely on BeginsLiteral and SkipLiteral, so that signs inside a literal do not
 * count as code.
 */
#include "house/source_tree.h"

#include <QRegularExpression>
#include <filesystem>
#include <fstream>

#include "support/source_folder.h"

namespace fs = std::filesystem;

namespace {

// Where a string or character literal that begins here ends.
size_t SkipLiteral(std::string_view code, size_t at) {
  const char quote = code[at];
  // An open literal ends at the line break, so it cannot swallow the rest of the file. A backslash
  // takes the next character with it, which keeps "a\"b" in one piece.
  for (++at; at < code.size() && code[at] != quote && code[at] != '\n'; ++at)
    if (code[at] == '\\') ++at;
  // A backslash at the very end moves past the text, hence the limit.
  return std::min(at + 1, code.size());
}

// A quote between two digits or letters separates digits.
bool BeginsLiteral(std::string_view code, size_t at) {
  return code[at] == '"' ||
         (code[at] == '\'' && (at == 0 || !std::isalnum(static_cast<unsigned char>(code[at - 1]))));
}

std::string WithoutComments(std::string_view text) {
  std::string code;
  for (size_t at = 0; at < text.size();) {
    size_t next = at + 1;
    if (text.substr(at, 2) == "//") {
      // Stops at the line break and not behind it, so that the next line stays a line of its own.
      at = std::min(text.find('\n', at), text.size());
      continue;
    }
    if (text.substr(at, 2) == "/*") {
      const size_t end = text.find("*/", at);
      at = end == text.npos ? text.size() : end + 2;
      continue;
    }
    // Literals are copied whole; otherwise "a//b" would lose its second half as a comment.
    if (BeginsLiteral(text, at)) next = SkipLiteral(text, at);
    code += text.substr(at, next - at);
    at = next;
  }
  return code;
}

std::string Trimmed(std::string_view text) {
  const size_t first = text.find_first_not_of(" \n\t");
  if (first == text.npos) return {};
  return std::string(text.substr(first, text.find_last_not_of(" \n\t") - first + 1));
}

// From behind the opening bracket.
std::vector<std::string> SplitArguments(std::string_view code, size_t at) {
  std::vector<std::string> arguments;
  int depth = 0;
  size_t begin = at;
  while (at < code.size()) {
    const char c = code[at];
    if (BeginsLiteral(code, at)) {
      at = SkipLiteral(code, at);
      continue;
    }
    if (c == '(' || c == '{' || c == '[') ++depth;
    // A comma counts outside inner brackets, so "a, {b, c})" gives "a" and "{b, c}". The decrement
    // runs for closing brackets of inner pairs too; at depth 0 the bracket is the one that ends
    // the call.
    if ((c == ',' && depth == 0) || ((c == ')' || c == '}' || c == ']') && depth-- == 0)) {
      // Empty pieces are dropped, so a call without arguments gives an empty list.
      if (const std::string argument = Trimmed(code.substr(begin, at - begin)); !argument.empty())
        arguments.push_back(argument);
      if (c != ',') break;
      begin = at + 1;
    }
    ++at;
  }
  return arguments;
}

bool IsNamePart(char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; }

}  // namespace

const std::vector<SourceFile>& SourceTree() {
  static const std::vector<SourceFile> s_tree = [] {
    std::vector<SourceFile> tree;
    const fs::path root = InSourceTree("src");
    for (const auto& entry : fs::recursive_directory_iterator(root)) {
      const fs::path& path = entry.path();
      if (path.extension() != ".h" && path.extension() != ".cpp") continue;
      std::ifstream in(path);
      const std::string text{std::istreambuf_iterator<char>(in), {}};
      tree.push_back({path.lexically_relative(root).string(), text, WithoutComments(text)});
    }
    // The directory iterator promises no order; sorting makes reports come out alike on each
    // machine.
    std::sort(tree.begin(), tree.end(),
              [](const SourceFile& a, const SourceFile& b) { return a.path < b.path; });
    return tree;
  }();
  return s_tree;
}

std::vector<std::vector<std::string>> FindCalls(std::string_view code, std::string_view name) {
  std::vector<std::vector<std::string>> calls;
  for (size_t at = 0; (at = code.find(name, at)) != code.npos;) {
    // "Format" must not be found within "FormatDate" or "m_Format". A declaration of the name does
    // match, and its parameters are returned as arguments.
    const bool whole = at == 0 || !IsNamePart(code[at - 1]);
    at += name.size();
    if (!whole || at == code.size() || IsNamePart(code[at])) continue;
    // "Type name(arguments)" constructs too.
    size_t open = at;
    while (open < code.size() && (code[open] == ' ' || IsNamePart(code[open]))) ++open;
    if (open < code.size() && (code[open] == '(' || code[open] == '{'))
      calls.push_back(SplitArguments(code, open + 1));
  }
  return calls;
}

std::vector<std::vector<std::string>> FindMatches(std::string_view code, const char* expression) {
  const QString text = QString::fromUtf8(code.data(), static_cast<qsizetype>(code.size()));
  std::vector<std::vector<std::string>> matches;
  auto it = QRegularExpression(QString::fromUtf8(expression)).globalMatch(text);
  while (it.hasNext()) {
    const QStringList texts = it.next().capturedTexts();
    auto& groups = matches.emplace_back();
    // Text 0 is the whole match and is left out, so groups[0] is the first bracket of the
    // expression.
    for (qsizetype i = 1; i < texts.size(); ++i) groups.push_back(texts[i].toStdString());
  }
  return matches;
}

std::string LiteralText(std::string_view argument) {
  // The length is checked because a lone quote is both first and last character. Escapes stay as
  // they are written.
  if (argument.size() < 2 || argument.front() != '"' || argument.back() != '"') return {};
  return std::string(argument.substr(1, argument.size() - 2));
}

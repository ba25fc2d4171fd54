/*
 * Program text becomes objects, one for each call of NextObject, which moves `text` past what it
 * has read so that the caller can go on from there. NextObject gathers procedures itself, with a
 * list of open braces in place of recursion, and leaves the rest to ReadPlain, which goes by the
 * first character. What is no string, bracket or literal name is tried as a short number, then as
 * any number, and is otherwise an executable name.
 */
#include "formats/postscript/scanner.h"

#include <charconv>

#include "formats/paint/decoders.h"
#include "formats/paint/literals.h"
#include "formats/postscript/vm.h"
#include "foundation/limits.h"
#include "foundation/number_text.h"

namespace ps {
namespace {

using Text = std::string_view;

// Moves `text` only on a match, so calls can be chained as alternatives.
bool Skip(Text& text, Text start) {
  if (!text.starts_with(start)) return false;
  text.remove_prefix(start.size());
  return true;
}

// Names and numbers may come packed, and nothing has to stand before them.
bool IsBinary(char first) { return uint8_t(first) >= 128 && uint8_t(first) < 160; }

// The blank after a word belongs to it: data for `currentfile` begins behind it.
Text TakeWord(Text& text) {
  const Text word = paint::TakeWord(text);
  // A packed token may follow a word directly. The word ends there and `text` is set back to that
  // byte, with no blank to take.
  if (const auto binary = std::ranges::find_if(word, IsBinary); binary != word.end()) {
    text = {binary, text.end()};
    return {word.begin(), binary};
  }
  // Just one blank goes, with CR LF counting as one; a second may already be data.
  if (!text.empty() && paint::IsWhite(text[0]))
    text.remove_prefix(text.starts_with("\r\n") ? 2 : 1);
  return word;
}

Object ReadEncoded(VM& vm, Text& text, Text filter) {
  const char* const start = text.data();
  const std::string bytes = paint::Decode(filter, {}, text, limits::kImportBytes)->bytes;
  // Decode has to have moved on and stopped behind a '>', otherwise the string was never closed.
  // The first test also makes sure that there is a character to look back at.
  if (text.data() == start || text.data()[-1] != '>') Fail("syntaxerror");
  return vm.NewString(bytes);
}

// What drawing programs know of their file, in XML.
Object ReadPacket(VM& vm, Text& text) {
  const Text all = text;
  // Without an end mark, find gives npos and the packet runs to the end of the text.
  text.remove_prefix(std::min(text.find("<?xpacket end"), text.size()));
  TakeLine(text);
  return vm.NewString(all.substr(0, all.size() - text.size()));
}

Object ReadName(VM& vm, Text& text) {
  // One slash is gone already. A second one asks for the value at once: `//name` becomes what the
  // name stands for now, or an executable name if it has no value yet.
  if (!Skip(text, "/")) return vm.Name(TakeWord(text));
  const Object name = vm.Name(TakeWord(text));
  const Object* value = vm.FindValue(name);
  return value ? *value : name.Executable();
}

// Nearly all numbers of a drawing: few digits, perhaps with a point. A double holds the digits and
// the power of ten exactly, so their quotient is rounded as any other reader would.
std::optional<Object> TakeShortNumber(Text& text) {
  // Fifteen digits stay below 2^53, and 10^15 is exact in a double as well.
  constexpr size_t kMostDigits = 15;
  const bool isNegative = text[0] == '-';
  int64_t digits = 0, scale = 0;  // no scale before the point
  size_t at = isNegative, count = 0;
  for (; at < text.size() && count < kMostDigits; ++at) {
    if (text[at] >= '0' && text[at] <= '9') {
      digits = digits * 10 + (text[at] - '0');
      // Stays 0 until the point sets it to 1, then counts the decimals: "-12.5 " ends with digits
      // 125 and scale 10, which gives -12.5.
      scale *= 10;
      ++count;
    } else if (text[at] == '.' && scale == 0) {
      scale = 1;
    } else {
      break;
    }
  }
  // Whatever else follows, be it a second point, an exponent, a sixteenth digit or the end of the
  // text, is left to ParseNumber. `text` hasn't moved yet, so the caller can start over.
  if (count == 0 || at == text.size() || (text[at] != ' ' && text[at] != '\n')) return {};
  text.remove_prefix(at + 1);
  if (isNegative) digits = -digits;
  return scale == 0 ? Integer(digits) : Real(double(digits) / double(scale));
}

// All but procedures.
Object ReadPlain(VM& vm, Text& text) {
  if (IsBinary(text[0])) return ReadBinaryToken(vm, text);
  switch (text[0]) {
    case '(': {
      const std::optional<std::string> bytes = paint::TakeString(text);
      if (!bytes) Fail("syntaxerror");
      return vm.NewString(*bytes);
    }
    case '/':
      text.remove_prefix(1);
      return ReadName(vm, text);
    case '<':
      if (text.starts_with("<?xpacket")) return ReadPacket(vm, text);
      if (Skip(text, "<~")) return ReadEncoded(vm, text, "ASCII85Decode");
      // "<<" opens a dictionary and must not be taken for a hex string, so it falls through to the
      // brackets.
      if (!text.starts_with("<<") && Skip(text, "<"))
        return ReadEncoded(vm, text, "ASCIIHexDecode");
      [[fallthrough]];
    case '>':
    case '[':
    case ']':
      static constexpr Text kBrackets[] = {"<<", ">>", "[", "]"};
      for (const Text bracket : kBrackets)
        if (Skip(text, bracket)) return vm.Name(bracket).Executable();
  }
  if (const std::optional<Object> number = TakeShortNumber(text)) return *number;
  const Text word = TakeWord(text);
  if (word.empty()) {
    // The character is dropped before failing; otherwise reading on from here would meet it again
    // and again.
    text.remove_prefix(1);
    Fail("syntaxerror");
  }
  const std::optional<Object> number = ParseNumber(word);
  return number ? *number : vm.Name(word).Executable();
}

}  // namespace

// Ends at LF, CR or both together. The line end is taken off the text but isn't part of the line.
std::string_view TakeLine(Text& text) {
  size_t length = 0;
  while (length < text.size() && text[length] != '\n' && text[length] != '\r') ++length;
  const Text line = text.substr(0, length);
  text.remove_prefix(length);
  if (!Skip(text, "\r\n") && !text.empty()) text.remove_prefix(1);
  return line;
}

std::optional<Object> ParseNumber(Text word) {
  // Turns away most names by their first character, before any number is tried.
  if (word.empty() || word[0] > '9' || word[0] < '+') return {};
  const char* const end = word.data() + word.size();
  int64_t integer = 0;
  // from_chars knows '-' but not '+', so a plus sign is stepped over.
  auto read = std::from_chars(word.data() + (word[0] == '+'), end, integer);
  // A base before '#': "16#FF" first reads 16, then FF in base 16, giving 255.
  if (read.ptr != end && *read.ptr == '#' && integer >= 2 && integer <= 36)
    read = std::from_chars(read.ptr + 1, end, integer, int(integer));
  if (read.ec == std::errc() && read.ptr == end) return Integer(integer);
  double real = 0;
  size_t length = 0;
  // Also reached by whole numbers too large for 64 bits, which become reals. The entire word has
  // to be used up, so "12abc" remains a name.
  if (TextToDoubleC(word, real, &length) && length == word.size()) return Real(real);
  return {};
}

// Gives nothing at the end of the text. If `comment` is passed, a comment outside procedures ends
// the call too, with its line stored there and a null object returned; elsewhere comments are
// skipped.
std::optional<Object> NextObject(VM& vm, Text& text, Text* comment) {
  std::vector<Object> elements;
  std::vector<size_t> starts;  // of the procedures that are open, among the elements
  for (;;) {
    while (!text.empty() && paint::IsWhite(text[0])) text.remove_prefix(1);
    if (text.empty()) {
      // The text ended inside a procedure.
      if (!starts.empty()) Fail("syntaxerror");
      return {};
    }
    // Most are numbers, and those fill up the stack or a procedure before they take long.
    if (text[0] < '0' || text[0] > '9') vm.Step();
    Object object;
    if (text[0] == '%') {
      const Text line = TakeLine(text);
      if (!comment || !starts.empty()) continue;
      *comment = line;
    } else if (text[0] == '{') {
      if (starts.size() >= limits::kNesting) throw Halt();
      text.remove_prefix(1);
      // Remembers where the procedure's elements begin, since those of its outer procedures stand
      // before them in the same list.
      starts.push_back(elements.size());
      continue;
    } else if (text[0] == '}' && !starts.empty()) {
      text.remove_prefix(1);
      // The elements since the matching brace become one object, which then joins the outer
      // procedure. In {1 {2} 3} the list is 1 2 at the first closing brace and 1 {2} after it.
      object = vm.NewArray(std::span(elements).subspan(starts.back())).Executable();
      elements.resize(starts.back());
      starts.pop_back();
    } else {
      object = ReadPlain(vm, text);
    }
    if (starts.empty()) return object;
    if (elements.size() >= limits::kImportBytes / sizeof object) throw Halt();
    elements.push_back(object);
  }
}

}  // namespace ps

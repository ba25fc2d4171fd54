/*
 * Cuts a text into the characters a reader sees and converts between code points and UTF-8. The
 * splitter copies the text to valid UTF-8, which the unchecked decoding needs, then takes one code
 * point at a time: it unifies line ends, hyphens and blanks, drops unseen marks, and either starts
 * a new character or adds to the last one. The small tests at the top decide which of these
 * happens. No state outlives a call.
 */
#include "graphics/characters.h"

#include <hb.h>
#include <utf8.h>

#include "foundation/string.h"

namespace {

constexpr char32_t kJoiner = 0x200D;

// A flag is a pair of these letters, so one alone doesn't make a character complete.
bool IsFlagLetter(char32_t code) { return code >= 0x1F1E6 && code <= 0x1F1FF; }
bool IsPictogram(char32_t code) { return (code >= 0x2190 && code <= 0x2BFF) || code >= 0x1F000; }

bool BelongsToPrevious(char32_t code) {
  switch (hb_unicode_general_category(hb_unicode_funcs_get_default(), code)) {
    case HB_UNICODE_GENERAL_CATEGORY_NON_SPACING_MARK:
    case HB_UNICODE_GENERAL_CATEGORY_SPACING_MARK:
    case HB_UNICODE_GENERAL_CATEGORY_ENCLOSING_MARK:
      return true;
    default:
      return code == kJoiner || (code >= 0x1160 && code <= 0x11FF) ||  // rest of a Korean syllable
             (code >= 0x1F3FB && code <= 0x1F3FF) ||                   // skin tones
             (code >= 0xE0020 && code <= 0xE007F);                     // regions of flags
  }
}

/// Marks for directions, for hyphens and for where a line may end. A font that lacks them would
/// draw, and cut, a box for each.
bool IsUnseen(char32_t code) {
  return code < ' ' || (code >= 0x7F && code < 0xA0) || code == 0xAD || code == 0x61C ||
         code == 0x180E || (code >= 0x200B && code <= 0x200F && code != kJoiner) ||
         (code >= 0x202A && code <= 0x202E) || (code >= 0x2060 && code <= 0x206F) || code == 0xFEFF;
}

bool IsBlank(char32_t code) {
  constexpr char32_t kAsWideAsAnIdeograph = 0x3000, kEmptyBraille = 0x2800, kKoreanFiller = 0x3164;
  return code == '\t' || code == kEmptyBraille || code == kKoreanFiller ||
         (code != kAsWideAsAnIdeograph &&
          hb_unicode_general_category(hb_unicode_funcs_get_default(), code) ==
              HB_UNICODE_GENERAL_CATEGORY_SPACE_SEPARATOR);
}

}  // namespace

std::vector<std::string> SplitCharacters(std::string_view text) {
  const std::string valid = JOV_String(text).CreateValidUtf8Copy();
  std::vector<std::string> characters;
  char32_t previous = 0;
  for (auto at = valid.begin(); at != valid.end();) {
    const char32_t read = utf8::unchecked::next(at);
    // Kept as it was read, even if it is then dropped: "\r\n" gives one line end, and an unseen
    // mark between two flag letters keeps them apart.
    const char32_t before = std::exchange(previous, read);
    if (read == '\n' && before == '\r') continue;
    const bool endsLine =
        (read >= '\n' && read <= '\r') || read == 0x85 || read == 0x2028 || read == 0x2029;
    // Most fonts have but one hyphen.
    const bool isHyphen = read == 0x2010 || read == 0x2011;
    const char32_t code = endsLine ? U'\n' : isHyphen ? U'-' : IsBlank(read) ? U' ' : read;
    if (!endsLine && IsUnseen(code)) continue;

    // Nothing joins a line end, so an accent after one stands alone. A flag letter takes four
    // bytes: at size 4 the last character holds one letter and takes a second, at 8 the flag is
    // full and a third letter starts the next.
    const bool joins =
        !characters.empty() && characters.back() != "\n" &&
        (BelongsToPrevious(code) || (before == kJoiner && IsPictogram(code)) ||
         (IsFlagLetter(code) && IsFlagLetter(before) && characters.back().size() == 4));
    if (!joins) characters.emplace_back();
    characters.back() += CodePointToText(code);
  }
  return characters;
}

char32_t GetFirstCodePoint(std::string_view text) {
  const std::string valid = JOV_String(text).CreateValidUtf8Copy();
  return valid.empty() ? 0 : utf8::unchecked::peek_next(valid.begin());
}

std::string CodePointToText(char32_t code) {
  // Surrogates, 0xD800 to 0xDFFF, are no characters and have no valid UTF-8 form.
  const bool isValid = code <= 0x10FFFF && (code < 0xD800 || code > 0xDFFF);
  std::string text;
  utf8::unchecked::append(isValid ? code : 0xFFFD, std::back_inserter(text));
  return text;
}

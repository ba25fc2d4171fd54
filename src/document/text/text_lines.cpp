// How a plain text stands in lines. Lengths are document units.

#include "document/text/text_object.h"
#include "geometry/units.h"

namespace {

using Line = std::span<JOV_VektObjectGlyph* const>;
using Settings = JOV_VektTextJustifySettings;
constexpr double kInch = kDocumentUnitsPerInch;

/// Each with the break that ends it; the last one has none, and may be empty.
std::vector<Line> SplitLines(Line glyphs) {
  // The lines together hold each glyph once and in order, which GetPens relies on to give one pen
  // per glyph. "ab\n" gives "ab\n" and an empty line.
  std::vector<Line> lines;
  size_t start = 0;
  for (size_t i = 0; i < glyphs.size(); ++i) {
    if (!glyphs[i]->IsLineBreak()) continue;
    lines.push_back(glyphs.subspan(start, i + 1 - start));
    start = i + 1;
  }
  lines.push_back(glyphs.subspan(start));
  return lines;
}

Line WithoutBreak(Line line) {
  return !line.empty() && line.back()->IsLineBreak() ? line.first(line.size() - 1) : line;
}

// A break is no blank here, unlike in the editing code's IsSpace.
bool IsBlank(const JOV_VektObjectGlyph* glyph) { return glyph->GetCharacter().Std() == " "; }

/// The room beside the last letter doesn't count.
double GetWidth(Line line, const std::vector<double>& pens) {
  const Line letters = WithoutBreak(line);
  if (letters.empty()) return 0;
  const JOV_VektObjectGlyph& last = *letters.back();
  // With the last pen at 10, an advance of 9 and ink 7 wide, the width is 17 and not 19. A blank
  // at the end has no outline and adds nothing beyond its pen.
  return pens[letters.size() - 1] + (last.GetOwnPaths().IsEmpty() ? 0 : last.GetInkBox().Width());
}

/// What is added after each letter and each blank to make a line wider by `room`.
struct Gaps {
  double letter = 0;
  double blank = 0;
};

// Expects the line without its break. `room` may be negative where a custom width is narrower than
// the line.
Gaps GetGaps(Line line, double room, bool bSpreadLetters) {
  // Letters are spread to three times their advance before blanks grow beyond five times theirs.
  constexpr double kLetterGrowth = 2, kBlankGrowth = 4;
  double letters = 0, blanks = 0, words = 0, letterAdvances = 0, blankAdvances = 0;
  for (size_t i = 0; i < line.size(); ++i) {
    const bool isBlank = IsBlank(line[i]);
    // A word starts with a letter at the line's start or behind a blank.
    words += !isBlank && (i == 0 || IsBlank(line[i - 1]));
    // Behind the last character there is no gap, so it counts for the words but not for the gaps.
    if (i + 1 == line.size()) break;
    ++(isBlank ? blanks : letters);
    (isBlank ? blankAdvances : letterAdvances) += line[i]->GetRecord().advance_width * kInch;
  }
  // A single word has no blank between words to widen, so its letters share the room, or move
  // closer if that is negative. Two letters at least mean at least one gap to divide by.
  if (words == 1 && bSpreadLetters && std::ranges::count(line, false, IsBlank) > 1)
    return {room / letters, 0};
  if (words < 2 || room <= 0) return {};
  // Blanks grow first, then letters, then blanks again. With a room of 100, blanks of 10 and
  // letters of 20 in all, the blanks could take 40. Of the other 60 the letters get their limit of
  // 40, and the blanks end up with 60.
  const double forLetters = bSpreadLetters
                                ? std::min(std::max(room - blankAdvances * kBlankGrowth, 0.0),
                                           letterAdvances * kLetterGrowth)
                                : 0;
  // Two words have a letter and a blank between their starts, so neither divisor is 0.
  return {forLetters / letters, (room - forLetters) / blanks};
}

const JOV_VektObjectGlyph::Record& GetTallest(Line line) {
  // The line must not be empty, or there is nothing to point to.
  return (*std::ranges::max_element(line, {}, &JOV_VektObjectGlyph::GetLineHeight))->GetRecord();
}

TextJustify GetJustifyOfLastLine(const Settings& settings) {
  // Apart from kLastFull the settings are numbered one above the TextJustify they stand for, so
  // the two enumerations must stay in step.
  return settings.nLastLine == Settings::kLastFull ? TextJustify::kFull
                                                   : TextJustify(settings.nLastLine - 1);
}

}  // namespace

std::vector<double> JOV_VektObjectGroupText::GetAdvances(Line glyphs) {
  std::vector<double> pens;
  pens.reserve(glyphs.size() + 1);
  double x = 0, sizeBefore = 0;
  for (const JOV_VektObjectGlyph* glyph : glyphs) {
    const JOV_VektObjectGlyph::Record& record = glyph->GetRecord();
    // Kerning is a share of the smaller of both sizes: -0.1 between sizes 0.5 and 0.25 moves by
    // -0.025 inches. The size before the first glyph is 0, so kerning doesn't shift a line's
    // start.
    x += record.kerning * std::min(record.font_size, sizeBefore) * kInch;
    pens.push_back(x);
    x += record.advance_width * kInch;
    sizeBefore = record.font_size;
  }
  pens.push_back(x);
  return pens;
}

Matrix3x3 JOV_VektObjectGroupText::GetLift(const JOV_VektObjectGlyph& glyph) {
  // Up is negative, so a positive offset raises the glyph.
  return Matrix3x3::Translation(0, -glyph.GetRecord().font_voffset * kInch);
}

double JOV_VektObjectGroupText::GetLongestLineWidth() const {
  const Glyphs glyphs = GetGlyphs();
  double longest = 0;
  for (const Line line : SplitLines(glyphs))
    longest = std::max(longest, GetWidth(line, GetAdvances(line)));
  return longest / kInch;
}

std::vector<Matrix3x3> JOV_VektObjectGroupText::GetPens(const Glyphs& glyphs) const {
  if (glyphs.empty()) return {Matrix3x3{}};
  const Settings& settings = m_JustifySettings;
  const bool isFull = m_nJustify == TextJustify::kFull;
  // Stays 0 for a text aligned left, which doesn't use the room.
  const double target = m_nJustify == TextJustify::kLeft ? 0
                        : isFull && settings.nWidthMode == Settings::kCustom
                            ? settings.fWidth * kInch
                            : GetLongestLineWidth() * kInch;
  std::vector<Matrix3x3> pens;
  pens.reserve(glyphs.size() + 1);
  const std::vector<Line> lines = SplitLines(glyphs);
  double top = 0;  // of the next line
  for (const Line& line : lines) {
    // Told by address, so `line` has to remain a reference into `lines`.
    const bool isLast = &line == &lines.back();
    const TextJustify justify = isFull && isLast ? GetJustifyOfLastLine(settings) : m_nJustify;
    const std::vector<double> advances = GetAdvances(line);
    const double width = GetWidth(line, advances), room = target - width;

    double x = justify == TextJustify::kCenter  ? room / 2
               : justify == TextJustify::kRight ? room
                                                : 0;
    double sx = 1, sy = 1;
    Gaps gaps;
    // An empty line has no width to divide by.
    if (justify == TextJustify::kFull && width > 0 && target > 0) {
      if (settings.nAdjust == Settings::kCharWidth || settings.nAdjust == Settings::kCharSize)
        sx = target / width;
      else
        gaps = GetGaps(WithoutBreak(line), room, settings.nAdjust == Settings::kCharAndWord);
      if (settings.nAdjust == Settings::kCharSize) sy = sx;
    }

    // Just the last line can be empty, since the others hold their breaks. It then takes the
    // height of the break before it.
    const auto& tallest = line.empty() ? glyphs.back()->GetRecord() : GetTallest(line);
    // The first baseline is the text's origin, whatever its ascent. With an ascent of 0.8, a
    // descent of 0.2 and a leading of 0.1 the second lies 1.1 inches below it, plus the line
    // spacing.
    const double baseline = &line == lines.data() ? 0 : top + tallest.ascent * sy * kInch;
    top = baseline + ((tallest.descent + tallest.leading) * sy + m_dLineSpacing) * kInch;
    for (size_t i = 0; i < line.size(); ++i) {
      const double lift = line[i]->GetRecord().font_voffset * kInch;
      pens.push_back(Matrix3x3::Affine(sx, 0, 0, sy, x + advances[i] * sx, baseline - lift));
      // The gaps add up in x and shift what follows. None is added behind the last letter, so the
      // break stands right after it.
      if (i + 1 < WithoutBreak(line).size()) x += IsBlank(line[i]) ? gaps.blank : gaps.letter;
    }
    // The place for a glyph typed at the end, which makes one pen more than glyphs.
    if (isLast) pens.push_back(Matrix3x3::Affine(sx, 0, 0, sy, x + advances.back() * sx, baseline));
  }
  return pens;
}

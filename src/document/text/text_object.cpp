/*
 * Holds the settings and styles of a text and brings its glyphs into place after a change. A
 * change of style or font notes the gradients, alters the glyphs, kerns those with new outlines,
 * lays out and lets the gradients follow, in that order. Relayout is the short form of this for
 * settings that leave the outlines alone. GetPens supplies the places, so LayOut serves the other
 * kinds of text as well.
 */
#include "document/text/text_object.h"

#include <cmath>

#include "document/text/letter_gradients.h"
#include "geometry/plane.h"
#include "graphics/font_face.h"

// Other children are passed over, so a glyph's index needn't be its index as a child. The pointers
// own nothing, and the list doesn't follow later changes.
JOV_VektObjectGroupText::Glyphs JOV_VektObjectGroupText::GetGlyphs() const {
  Glyphs glyphs;
  glyphs.reserve(GetChildren().size());
  for (const auto& child : GetChildren())
    if (JOV_VektObjectGlyph* glyph = AsGlyph(child.get())) glyphs.push_back(glyph);
  return glyphs;
}

JOV_String JOV_VektObjectGroupText::GetText() const {
  JOV_String text;
  for (const JOV_VektObjectGlyph* glyph : GetGlyphs()) text.AppendString(glyph->GetCharacter());
  return text;
}

void JOV_VektObjectGroupText::SetJustify(TextJustify value) {
  // The same value again neither marks the text as modified nor moves a glyph.
  if (std::exchange(m_nJustify, value) == value) return;
  MarkModified();
  Relayout();
}

bool JOV_VektObjectGroupText::SetLineSpacing(double inches) {
  // The limits are those of a style's line spacing, asked of a style made for the purpose.
  if (!JOV_VektTextStyle{.lineSpacing = inches}.IsValid()) return false;
  if (std::exchange(m_dLineSpacing, inches) == inches) return true;
  MarkModified();
  Relayout();
  return true;
}

bool JOV_VektObjectGroupText::SetJustifySettings(const JOV_VektTextJustifySettings& settings) {
  // The width is held to the limits of a letter size.
  if (!JOV_VektTextStyle{.size = settings.fWidth}.IsValid()) return false;
  if (std::exchange(m_JustifySettings, settings) == settings) return true;
  MarkModified();
  Relayout();
  return true;
}

void JOV_VektObjectGroupText::Relayout() {
  const Glyphs glyphs = GetGlyphs();
  // Has to come before the glyphs move, as the gradients are noted together with the letters'
  // present places.
  const LetterGradients gradients = FindGradients(glyphs);
  LayOut(true);
  FollowLetters(gradients, glyphs);
}

// When a layout is adopted, with bMove false, the custom width that was read stays as it is.
void JOV_VektObjectGroupText::LayOut(bool bMove) {
  const Glyphs glyphs = GetGlyphs();
  if (glyphs.empty()) return;
  const std::vector<Matrix3x3> pens = GetPens(glyphs);
  int64_t line = 1;
  for (size_t i = 0; i < glyphs.size(); ++i) {
    JOV_VektObjectGlyph& glyph = *glyphs[i];
    // Lines count from 1, and a break belongs to the line it ends.
    glyph.m_Record.line = line;
    glyph.Place(pens[i], bMove);
    if (m_nTextKind == TextKind::kPlain && glyph.IsLineBreak()) ++line;
  }
  // The custom width starts out as the one that is seen.
  if (bMove && m_nJustify == TextJustify::kFull &&
      m_JustifySettings.nWidthMode == JOV_VektTextJustifySettings::kLongestLine)
    if (const double width = GetLongestLineWidth(); width > 0.001) m_JustifySettings.fWidth = width;
}

void JOV_VektObjectGroupText::UpdateKerning(const Glyphs& glyphs, size_t index) {
  // One past the end is allowed, so callers can include the glyph behind a change without asking
  // whether there is one.
  if (m_nTextKind == TextKind::kVertical || index >= glyphs.size()) return;
  JOV_VektObjectGlyph& glyph = *glyphs[index];
  const JOV_VektObjectGlyph* before = index > 0 ? glyphs[index - 1] : nullptr;
  const bool isPair = before && before->GetFont() == glyph.GetFont() && !before->IsLineBreak() &&
                      !glyph.IsLineBreak() && !glyph.GetFont().IsMissing();
  const auto face = isPair ? glyph.GetFont().GetFace() : nullptr;
  // Where the two are no pair, 0 clears the kerning that was left from a former neighbour.
  const double kerning = face ? face->GetKerning(before->GetCharacter(), glyph.GetCharacter()) : 0;
  if (std::exchange(glyph.m_Record.kerning, kerning) != kerning) glyph.MarkModified();
}

void JOV_VektObjectGroupText::KernNewOutlines(const Glyphs& glyphs) {
  bool wasNew = false;
  for (size_t i = 0; i < glyphs.size(); ++i) {
    const bool isNew = !glyphs[i]->IsPlaced();
    // Kerning is kept with the second glyph of a pair, so the one behind a new outline is due as
    // well: a new glyph 2 means kerning 2 and 3.
    if (isNew || wasNew) UpdateKerning(glyphs, i);
    wasNew = isNew;
  }
}

JOV_Point<double> JOV_VektObjectGroupText::GetStretch() const {
  constexpr double kFinest = 1e-6;  // a turn is no stretch
  const Matrix3x3 matrix = GetFullTransform();
  const JOV_Point<double> along = matrix.Map({1, 0}) - matrix.Map({0, 0});
  const double x = Length(along);
  // The area of the mapped unit square divided by its base is its height across the lines, also
  // when the text is slanted. Scaled by 2 and 3 and turned, it is 6 / 2 = 3.
  const double y = std::abs(Cross(along, matrix.Map({0, 1}) - matrix.Map({0, 0}))) / x;
  const auto round = [](double value) {
    // Rounding makes 1 of the 0.9999999999 that a turn may leave. A text pressed flat also gets 1,
    // so callers can divide by the result.
    return value > kFinest ? std::round(value / kFinest) * kFinest : 1;
  };
  return {round(x), round(y)};
}

bool JOV_VektObjectGroupText::ApplyStyle(const JOV_VektTextStyle& onPage, unsigned values,
                                         bool bAll) {
  using Style = JOV_VektTextStyle;
  const Style style = onPage.Scaled(1 / GetStretch().y);
  // Tried on a spare style first, so that a refused value leaves the text untouched.
  if (!Style().Take(style, values)) return false;
  const Glyphs glyphs = GetGlyphs();
  auto [first, end] = bAll ? std::pair(size_t(0), glyphs.size()) : GetSelectionRange();
  // A whole line includes its break, which would else keep the line as high as it was.
  if (end < glyphs.size() && glyphs[end]->IsLineBreak()) {
    // Goes back to the line's start, but not beyond the range. In "ab\ncd" the range 0 to 2 grows
    // to 3, while 1 to 2 stays, as it misses the "a".
    size_t start = end;
    while (start > first && !glyphs[start - 1]->IsLineBreak()) --start;
    const bool isWhole = start == 0 || glyphs[start - 1]->IsLineBreak();
    if (start < end && isWhole) ++end;
  }
  if (values & Style::kLineSpacing) {
    SetLineSpacing(style.lineSpacing);
  } else if ((values & Style::kSize) && end - first == glyphs.size() && !glyphs.empty()) {
    // Lines that were brought closer would lie on each other once the letters are smaller.
    double size = 0;
    // The largest size so far, read before the glyphs take the new one. From 1 to 0.5, a spacing
    // of -0.2 becomes -0.1.
    for (const JOV_VektObjectGlyph* glyph : glyphs)
      size = std::max(size, glyph->GetRecord().font_size);
    SetLineSpacing(m_dLineSpacing * style.size / size);
  }
  if (values & Style::kJustify) SetJustify(style.justify);
  // Noted just now, because the setters above may have moved the letters already.
  const LetterGradients gradients = FindGradients(glyphs);
  bool taken = true;
  // A glyph that refuses doesn't stop the others; the answer is then false, though they have
  // changed.
  for (size_t i = first; i < end; ++i) taken &= glyphs[i]->TakeStyle(style, values);
  KernNewOutlines(glyphs);
  LayOut(true);
  FollowLetters(gradients, glyphs);
  return taken;
}

bool JOV_VektObjectGroupText::SetFont(const JOV_VektFontRef& font, bool bAll) {
  using Style = JOV_VektTextStyle;
  // Bold and italic are set to a fresh style's values along with the font. ApplyFontTable gives
  // the font alone.
  return ApplyStyle({.font = font}, Style::kFont | Style::kBold | Style::kItalic, bAll);
}

void JOV_VektObjectGroupText::ApplyFontTable(const std::map<JOV_String, JOV_VektFontRef>& table) {
  const Glyphs glyphs = GetGlyphs();
  const LetterGradients gradients = FindGradients(glyphs);
  bool isNamed = false;
  for (JOV_VektObjectGlyph* glyph : glyphs) {
    const auto entry = table.find(glyph->GetFont().GetName());
    if (entry == table.end()) continue;
    glyph->TakeStyle({.font = entry->second}, JOV_VektTextStyle::kFont);
    isNamed = true;
  }
  // Without a match nothing is laid out again.
  if (!isNamed) return;
  KernNewOutlines(glyphs);
  LayOut(true);
  FollowLetters(gradients, glyphs);
}

void JOV_VektObjectGroupText::CollectSelectionStyle(JOV_VektTextStyle& style) const {
  const Glyphs glyphs = GetGlyphs();
  auto [first, end] = GetSelectionRange();
  if (first == end && !glyphs.empty()) {
    // At the start of a line its own first letter counts, if it has one.
    const bool isInLine = first > 0 && (first == glyphs.size() || glyphs[first]->IsLineBreak() ||
                                        !glyphs[first - 1]->IsLineBreak());
    // In "ab\ncd" the cursor at 2 takes the "b", at 3 the "c" and at 5 the "d". At the very end it
    // has to step back, as no glyph follows.
    if (isInLine) --first;
    end = first + 1;
  }
  style.Summarize(std::span(glyphs).subspan(first, end - first));
}

void JOV_VektObjectGroupText::CopyMembersFrom(const JOV_VektObject& source) {
  // The source must be a text, as the cast doesn't check it. The kind isn't copied and stays as it
  // was constructed.
  const auto& text = static_cast<const JOV_VektObjectGroupText&>(source);
  m_nJustify = text.m_nJustify;
  m_dLineSpacing = text.m_dLineSpacing;
  m_JustifySettings = text.m_JustifySettings;
  // Undo puts a copy in the text's place, and typing goes on there.
  m_nAnchor = text.m_nAnchor;
  m_nCursor = text.m_nCursor;
  // Both texts share this letter, which neither can change through the pointer.
  m_pFormerLetter = text.m_pFormerLetter;
}

/*
 * Merges, scales and compares letter styles, using bit masks to say which values are meant.
 * VisitValues pairs each bit with its member, so Take and Compare share one table; font, bold and
 * italic live in one font member and are handled apart. Summarize builds on Scaled and Compare to
 * describe many glyphs by one style.
 */
#include "document/text/text_style.h"

#include <cmath>

#include "document/text/text_object.h"

namespace {

using Style = JOV_VektTextStyle;

/// Calls `visit` with every value but the font's, and the member that holds it.
template <class Visit>
void VisitValues(Visit visit) {
  visit(Style::kSize, &Style::size);
  visit(Style::kTracking, &Style::tracking);
  visit(Style::kLineSpacing, &Style::lineSpacing);
  visit(Style::kVOffset, &Style::vOffset);
  visit(Style::kWidth, &Style::width);
  visit(Style::kRotateType, &Style::separateSkew);
  visit(Style::kRotate, &Style::rotate);
  visit(Style::kSkew, &Style::skew);
  visit(Style::kJustify, &Style::justify);
  visit(Style::kFixMode, &Style::fixMode);
}

/// What was scaled there and back has been rounded on the way.
bool IsSame(double a, double b) { return std::abs(a - b) < 1e-5; }
template <class Choice>
bool IsSame(Choice a, Choice b) {
  return a == b;
}

}  // namespace

bool JOV_VektTextStyle::IsValid() const {
  constexpr double kLargest = 100'000, kSmallest = 1e-4;
  // Written as a negated comparison so that NaN is refused too.
  for (const double value : {size, tracking, vOffset, width, rotate, skew, lineSpacing})
    if (!(std::abs(value) < kLargest)) return false;
  return size >= kSmallest && width >= kSmallest;
}

bool JOV_VektTextStyle::Take(const JOV_VektTextStyle& other, unsigned values) {
  Style next = *this;
  if (values & kFont) next.font = other.font;
  // Replacing the font brought the other's bold and italic along. Unless those were asked for,
  // they are put back from this style, whose own font is still untouched.
  next.font.SetBold((values & kBold ? other.font : font).IsBold());
  next.font.SetItalic((values & kItalic ? other.font : font).IsItalic());
  VisitValues([&](Value value, auto member) {
    if (values & value) next.*member = other.*member;
  });
  // Comes after the copying, so a skew of 5 taken with a rotation of 15 and no separate skew ends
  // up as 15.
  if (!next.separateSkew) next.skew = next.rotate;
  if (!next.IsValid()) return false;
  next.mixed &= ~values;
  *this = std::move(next);
  return true;
}

JOV_VektTextStyle JOV_VektTextStyle::Scaled(double factor) const {
  constexpr double kFinest = 1e-9;  // so that a size comes back as it was typed
  Style scaled = *this;
  // Tracking and width are factors and the angles don't depend on size, so only lengths change. A
  // factor of 1 skips the rounding too.
  if (factor != 1)
    for (const auto member : {&Style::size, &Style::vOffset, &Style::lineSpacing})
      scaled.*member = std::round(this->*member * factor / kFinest) * kFinest;
  return scaled;
}

unsigned JOV_VektTextStyle::Compare(const JOV_VektTextStyle& other) const {
  unsigned values = 0;
  if (!font.IsSameFont(other.font)) values |= kFont;
  if (font.IsBold() != other.font.IsBold()) values |= kBold;
  if (font.IsItalic() != other.font.IsItalic()) values |= kItalic;
  VisitValues([&](Value value, auto member) {
    if (!IsSame(this->*member, other.*member)) values |= value;
  });
  return values;
}

void JOV_VektTextStyle::Summarize(std::span<JOV_VektObjectGlyph* const> glyphs) {
  const auto getStyle = [](const JOV_VektObjectGlyph& glyph) {
    const JOV_VektObjectGroupText* text = AsText(glyph.GetParent());
    return glyph.GetTextStyle().Scaled(text ? text->GetStretch().y : 1);
  };
  if (!glyphs.empty()) *this = getStyle(*glyphs.front());
  mixed = 0;
  // Comparing with the first glyph is enough: sizes 1, 1 and 2 set kSize through the third.
  for (const JOV_VektObjectGlyph* glyph : glyphs) mixed |= Compare(getStyle(*glyph));
}

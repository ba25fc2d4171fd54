/*
 * Draws a font's row in a list: its name, then a ready picture of the font or some of its
 * characters as outlines. DrawRow picks the characters, gets each outline from the face and moves
 * a pen along by the advances. DrawOutline turns such an outline into a path, and other code can
 * use it at any size.
 */
#include "editing/text/font_samples.h"

#include "document/fonts/font_ref.h"
#include "graphics/characters.h"
#include "graphics/gfx_context2d.h"
#include "ui/menu.h"

namespace {

/// A font of signs or of another script shows what it has.
std::vector<char32_t> GetSampleCharacters(const JOV_VektFontFace& face, bool isFile) {
  const std::u32string_view usual = isFile ? U"abcdeABCDE" : U"ABCDEabcde";
  // The first letter stands for all ten; a font that has it isn't searched further.
  if (face.HasCharacter(usual.front())) return {usual.begin(), usual.end()};
  std::vector<char32_t> codes = face.GetCharacterList();
  // Leaves out the basic Latin signs that fonts of other scripts often carry too, so that the
  // script itself is shown.
  if (!codes.empty() && codes.back() >= 0x200)
    std::erase_if(codes, [](char32_t code) { return code < 0x100; });
  codes.resize(std::min(codes.size(), usual.size()));
  return codes;
}

}  // namespace

void DrawOutline(JOV_GfxContext2d& context, const JOV_VektFontFace::Outline& outline,
                 JOV_Point<double> pen, double em, bool bSingleLine) {
  using Step = JOV_VektFontFace::Step;
  JOV_Point<double> at;
  for (const Step& step : outline.steps) {
    const JOV_Point<double> end = pen + step.end * em;
    JOV_Point<double> c1 = pen + step.control1 * em, c2 = pen + step.control2 * em;
    // The context draws cubic curves, whose control points lie two thirds of the way from each end
    // to the quadratic one: from 0 over 3 to 6 gives 2 and 4. c2 is set first, because it needs c1
    // before that changes.
    if (step.kind == Step::kQuad) {
      c2 = end + (c1 - end) * (2.0 / 3);
      c1 = at + (c1 - at) * (2.0 / 3);
    }
    if (step.kind == Step::kMove)
      context.MoveTo(end.x, end.y);
    else if (step.kind == Step::kLine)
      context.LineTo(end.x, end.y);
    else
      context.CurveTo(c1.x, c1.y, c2.x, c2.y, end.x, end.y);
    at = end;
  }
  context.SetFillRule(0);
  context.SetLineWidth(1);
  bSingleLine ? context.Stroke() : context.Fill();
}

void JOV_VektFontSampleList::DrawRow(const QV_DRAWITEM& item, const JOV_VektFontRef& font) {
  constexpr double kMargin = 8;
  JOV_GfxContext2d& context = item.context;
  const double width = double(item.rcItem.Width()), height = double(item.rcItem.Height());
  context.SetFont({.dSize = 13});
  context.TextOut(font.GetName(), kMargin, height / 2 + 4.5);
  long nameWidth = 0, nameHeight = 0;
  context.GetTextExtent(font.GetName(), nameWidth, nameHeight);
  // Samples line up at 58% of the width, 220.4 of 380, unless a long name pushes them further
  // right.
  JOV_Point<double> pen(std::max(double(nameWidth) + 2 * kMargin, width * 0.58), height * 0.72);

  // With a picture the face isn't opened at all.
  if (const JOV_Image* picture = font.GetPreview(); picture && picture->GetHeight() > 0) {
    const double shown = height * double(picture->GetWidth()) / double(picture->GetHeight());
    return context.PaintImage(*picture, {pen.x, 0, pen.x + shown, height});
  }
  const auto face = font.GetFace(m_Cache);
  if (!face) return;
  const double em = height * 0.68;
  for (const char32_t code : GetSampleCharacters(*face, font.IsFileBased())) {
    const auto outline = face->GetOutline(CodePointToText(code), font.IsSingleLine());
    // Stops before a character that would cross the right edge, so none is cut off.
    if (!outline || pen.x + outline->advance * em > width) return;
    DrawOutline(context, *outline, pen, em, font.IsSingleLine());
    pen.x += outline->advance * em;
  }
}

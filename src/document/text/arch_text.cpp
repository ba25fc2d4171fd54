/*
 * Bends a line of text onto a circle. SetArch checks and stores the shape and has the letters laid
 * out again, and GetPens turns distances along the line into angles, giving a matrix for each
 * letter and one for the line's end.
 */
#include "document/text/arch_text.h"

#include "geometry/units.h"

bool JOV_VektObjectGroupTextArch::SetArch(TextArch arch) {
  if (!JOV_VektTextStyle{.size = arch.radius}.IsValid()) return false;
  // Keeps the sign: 730 becomes 10 and -450 becomes -90.
  arch.angle %= 360;
  if (std::exchange(m_Arch, arch) == arch || GetChildren().empty()) return true;
  MarkModified();
  Relayout();
  return true;
}

std::vector<Matrix3x3> JOV_VektObjectGroupTextArch::GetPens(const Glyphs& glyphs) const {
  const std::vector<double> advances = GetAdvances(glyphs);
  const bool isOutside =
      m_Arch.type == TextArch::kOutsideBase || m_Arch.type == TextArch::kOutsideTop;
  const double radius = m_Arch.radius * kDocumentUnitsPerInch;
  // Y points down, so the centre lies below the origin for outside text and above it for inside
  // text.
  const double centre = isOutside ? radius : -radius;

  double atAngle = 0, drop = 0;
  if (!glyphs.empty()) {
    const double left = glyphs.front()->GetInkBox().left;
    const double right = advances[glyphs.size() - 1] + glyphs.back()->GetInkBox().right;
    if (GetJustify() == TextJustify::kCenter) atAngle = (left + right) / 2;
    if (GetJustify() == TextJustify::kRight) atAngle = right;
  }
  // Lowers the letters by the tallest ascent, so their tops rather than the baseline follow the
  // circle.
  if (m_Arch.type == TextArch::kOutsideTop || m_Arch.type == TextArch::kInsideTop)
    for (const JOV_VektObjectGlyph* glyph : glyphs)
      drop = std::max(drop, glyph->GetRecord().ascent * kDocumentUnitsPerInch);

  // A letter stands upright on the circle at the middle of its outline.
  const auto getPen = [&](double advance, double middle) {
    // Arc length over radius, in radians: 1 inch along a 2 inch radius turns by 0.5.
    const double along = m_Arch.angle * kDegree + (advance + middle - atAngle) / radius;
    const double c = std::cos(along), s = std::sin(isOutside ? along : -along);
    return Matrix3x3::Translation(-middle, drop) *
           Matrix3x3::Affine(c, s, -s, c, 0, 0).About({0, centre});
  };
  std::vector<Matrix3x3> pens;
  for (size_t i = 0; i < glyphs.size(); ++i)
    pens.push_back(GetLift(*glyphs[i]) * getPen(advances[i], glyphs[i]->GetInkBox().Center().x));
  pens.push_back(getPen(advances.back(), 0));
  return pens;
}

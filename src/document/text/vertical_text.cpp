/*
 * Stacks letters in a column by giving each a shift of its own, with no rotation.
 */
#include "document/text/vertical_text.h"

#include "geometry/units.h"

std::vector<Matrix3x3> JOV_VektObjectGroupTextVertical::GetPens(const Glyphs& glyphs) const {
  const std::vector<double> tops = GetAdvances(glyphs);
  std::vector<Matrix3x3> pens;
  for (size_t i = 0; i < glyphs.size(); ++i) {
    const JOV_VektObjectGlyph::Record& record = glyphs[i]->GetRecord();
    // Centres the ink on the column, so ink centred at 40 moves by -40; the vertical offset then
    // acts sideways.
    pens.push_back(Matrix3x3::Translation(
        record.font_voffset * kDocumentUnitsPerInch - glyphs[i]->GetInkBox().Center().x,
        tops[i] + (record.ascent + record.GetGrowth()) * kDocumentUnitsPerInch));
  }
  pens.push_back(Matrix3x3::Translation(0, tops.back()));
  return pens;
}

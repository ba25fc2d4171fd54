/*
 * Keeps the one paper that the whole program shares and works out how a mat lies on it. Both
 * functions for a document rest on Paper::GetMatToPaper, so the turn of the page and the printable
 * area agree.
 */
#include "document/output/printed_sheet.h"

#include "document/data.h"
#include "geometry/plane.h"
#include "geometry/units.h"

namespace {

Paper s_Paper;

bool IsVertical(const JOV_VektData& document) {
  return document.GetOrientation() == JOV_VektData::kVertical;
}

}  // namespace

Matrix3x3 Paper::GetMatToPaper(JOV_Point<double> mat, bool bVertical) const {
  const bool bUpright = size.x <= size.y;
  // Square paper counts as upright, but a square mat is like neither, so there bVertical alone
  // decides.
  const bool bLiesAlike = mat.x != mat.y && (mat.x < mat.y) == bUpright;
  if (bUpright == bVertical || bLiesAlike) return {};
  // A quarter turn. With paper of 8.5 by 11 and a horizontal mat of 12 by 8, the mat's bottom left
  // corner (0, 8) comes to the paper's corner (0, 0).
  return bUpright ? Matrix3x3::Affine(0, 1, -1, 0, mat.y, 0)
                  : Matrix3x3::Affine(0, -1, 1, 0, 0, size.y);
}

JOV_Rect<double> Paper::GetPrintableArea(JOV_Point<double> mat, bool bVertical) const {
  const Matrix3x3 toMat = GetMatToPaper(mat, bVertical).Inverse();
  const JOV_Point<double> a = toMat.Map({margins.left, margins.top});
  const JOV_Point<double> b = toMat.Map({size.x - margins.right, size.y - margins.bottom});
  // After a turn the two corners are no longer top left and bottom right, so the box is built from
  // them in any order.
  return BoxBetween(a, b);
}

const Paper& GetPaper() { return s_Paper; }

void SetPaper(const Paper& paper) { s_Paper = paper; }

Matrix3x3 GetPageToSheet(const JOV_VektData& document) {
  Matrix3x3 turn = s_Paper.GetMatToPaper(document.GetMatSizeOriented(), IsVertical(document));
  // Only the shift is a length; scaling the other elements would enlarge the page.
  turn.m31 *= kDocumentUnitsPerInch;
  turn.m32 *= kDocumentUnitsPerInch;
  return turn;
}

JOV_Rect<double> GetPrintableArea(const JOV_VektData& document) {
  return s_Paper.GetPrintableArea(document.GetMatSizeOriented(), IsVertical(document));
}

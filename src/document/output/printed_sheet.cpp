#include "document/output/printed_sheet.h"

#include "document/data.h"
#include "geometry/units.h"

Matrix3x3 GetPageToSheet(const JOV_VektData& document) {
  if (document.GetOrientation() == JOV_VektData::kVertical) return {};
  return Matrix3x3::Affine(0, 1, -1, 0, document.GetMatSizeOriented().y * kDocumentUnitsPerInch, 0);
}

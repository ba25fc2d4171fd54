#pragma once

#include "foundation/point.h"
#include "foundation/rect.h"
#include "geometry/matrix.h"

class JOV_VektData;

/// What is in the printer, as the page setup has turned it. Inches.
struct Paper {
  JOV_Point<double> size = {8.5, 11};
  JOV_Rect<double> margins = {0.25, 0.25, 0.25, 0.25};  // what stays unprinted

  /// From a mat of this size, as it is shown, to the paper, which lies in the top left corner.
  /// Where both are upright or both are wide, so they stay. Else the paper's long side lies along
  /// the feed; but upright paper turns with a horizontal mat.
  Matrix3x3 GetMatToPaper(JOV_Point<double> mat, bool bVertical) const;
  /// Where on such a mat it can be printed on.
  JOV_Rect<double> GetPrintableArea(JOV_Point<double> mat, bool bVertical) const;
  bool operator==(const Paper&) const = default;
};

/// The one that printing, the canvas and the registration marks go by.
const Paper& GetPaper();
void SetPaper(const Paper& paper);

/// From the page to that paper, in document units.
Matrix3x3 GetPageToSheet(const JOV_VektData& document);
/// What of the page can be printed on it, in inches.
JOV_Rect<double> GetPrintableArea(const JOV_VektData& document);

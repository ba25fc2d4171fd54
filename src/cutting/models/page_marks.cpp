#include "cutting/models/page_marks.h"

#include <cmath>
#include <numbers>

#include "cutting/models/cutter.h"
#include "document/data.h"
#include "document/objects/seen.h"
#include "document/pages/page.h"
#include "geometry/units.h"

namespace {

bool WasPrintedWith(const MarkSheet& sheet, const JOV_VektPage& page,
                    const JOV_VektCutter& cutter) {
  JOV_VektRegMarks marks = *cutter.GetSettings().GetRegMarks();
  // On a file that was exported with them beyond its page they are missing.
  const JOV_Rect<double> room = Unite({0, 0, sheet.mat.x, sheet.mat.y},
                                      sheet.paper.GetPrintableArea(sheet.mat, sheet.landscape));
  return page.GetPrintedLayout().size > 0 && marks.CreateMarks(sheet) && marks.FitsInside(room) &&
         page.GetPrintedLayout().IsLike(GetPrintedLayout(page, marks));
}

}  // namespace

MarkSheet GetMarkSheet(const JOV_VektPage& page, const JOV_VektCutter& cutter) {
  MarkSheet sheet = {.page = page.GetRegistration(),
                     .paper = GetPaper(),
                     .fromFarEnd = cutter.GetOriginConvention() == 3,
                     .placedByCamera = page.GetScanImage() != nullptr};
  if (const JOV_VektData* data = page.GetData()) {
    sheet.landscape = data->GetOrientation() == JOV_VektData::kVertical;
    sheet.mat = data->GetMatSizeOriented();
    sheet.material = data->GetMaterialSizeOriented();
  }
  // The user aims at scanned marks wherever they stand, but a sensor goes round a rectangle.
  if (JOV_VektRegistrationArea& area = sheet.page;
      area.mode == area.kCorners &&
      cutter.GetSettings().GetPrintCutKind() != PrintCutKind::kByHand) {
    const JOV_Rect<double> r = area.rect.IsEmpty() ? area.GetBounds() : area.rect;
    area = {area.kCorners,     r, {r.left, r.top}, {r.right, r.top}, {r.right, r.bottom},
            {r.left, r.bottom}};
  }

  // In the artwork no mark would be found. The margins of a file are those around what is cut. What
  // is selected makes no difference: the sheet may have been printed before that was chosen.
  const bool bPrinted = sheet.page.mode != sheet.page.kRectangle;
  JOV_Rect<double> onMat, all;
  VisitSeen(
      page.GetRoot(), kCollectVisible | kWithPictures | kWithCutFrames, [&](const auto& seen) {
        if (!seen.leaf.CanBeCut() && !(bPrinted && !seen.isFrameLine && seen.leaf.IsPrinted()))
          return;
        const JOV_Rect<double> box = seen.area.GetBounds(seen.leaf) / kDocumentUnitsPerInch;
        all = Unite(all, box);
        if (box.right > 0 && box.bottom > 0 && box.left < sheet.mat.x && box.top < sheet.mat.y)
          onMat = Unite(onMat, box);
      });
  if (all != JOV_Rect<double>{}) sheet.design = all;
  // What is parked beside the mat isn't cut, but a sheet may have been printed with marks around
  // it, as that of a file was.
  if (onMat == all || !bPrinted || WasPrintedWith(sheet, page, cutter)) return sheet;
  sheet.design.reset();
  if (onMat != JOV_Rect<double>{}) sheet.design = onMat;
  return sheet;
}

bool HasMarksOnPrint(const JOV_VektPage& page, const JOV_VektCutter& cutter) {
  return page.GetPrintedLayout().isLatest &&
         WasPrintedWith(GetMarkSheet(page, cutter), page, cutter);
}

PrintedLayout GetPrintedLayout(const JOV_VektPage& page, const JOV_VektRegMarks& marks) {
  const JOV_Rect<double>& area = marks.GetMarkArea();
  PrintedLayout layout{.size = area.Width() + area.Height()};
  double weight = 0;
  // A part that was hidden since then is on the sheet all the same.
  VisitSeen(page.GetRoot(), kWithPictures, [&](const auto& seen) {
    if (!seen.leaf.GetAppearance().GetLineType().isPrinted) return;
    const JOV_Rect<double> box = seen.area.GetBounds(seen.leaf);
    if (box == JOV_Rect<double>{}) return;
    weight = std::fmod(weight + std::numbers::phi, 1);
    layout.places =
        layout.places + (box.Center() * (1 / kDocumentUnitsPerInch) - area.Center()) * (1 + weight);
    layout.size += (box.Width() + box.Height()) / kDocumentUnitsPerInch * (1 + weight);
  });
  return layout;
}

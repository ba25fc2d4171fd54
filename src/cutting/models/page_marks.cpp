#include "cutting/models/page_marks.h"

#include "cutting/models/cutter.h"
#include "document/data.h"
#include "document/objects/clip_area.h"
#include "document/pages/page.h"
#include "geometry/units.h"

namespace {
JOV_Point<double> s_Paper = {8.5, 11};
JOV_Rect<double> s_PaperMargins = {0.25, 0.25, 0.25, 0.25};
}  // namespace

MarkSheet GetMarkSheet(const JOV_VektPage& page, const JOV_VektCutter& cutter) {
  MarkSheet sheet = {.page = page.GetRegistration(),
                     .paper = s_Paper,
                     .paperMargins = s_PaperMargins,
                     .fromFarEnd = cutter.GetOriginConvention() == 3,
                     .placedByCamera = page.GetScanImage() != nullptr};
  if (const JOV_VektData* data = page.GetData()) {
    sheet.landscape = data->GetOrientation() == JOV_VektData::kVertical;
    sheet.mat = data->GetMatSizeOriented();
    sheet.material = data->GetMaterialSizeOriented();
  }

  std::vector<JOV_VektObject*> objects;
  const_cast<JOV_VektObjectRoot&>(page.GetRoot()).CollectCuttable(objects);
  if (cutter.GetSettings().m_bCutSelection)
    std::erase_if(objects, [](const JOV_VektObject* object) {
      while (object && !object->IsSelected()) object = object->GetParent();
      return !object;
    });
  const JOV_Rect<double> box = GetSeenBounds(objects);
  constexpr double inch = kDocumentUnitsPerInch;
  if (box != JOV_Rect<double>{})
    sheet.design = {box.left / inch, box.top / inch, box.right / inch, box.bottom / inch};
  return sheet;
}

void SetMarkPaper(JOV_Point<double> size, const JOV_Rect<double>& margins) {
  s_Paper = size;
  s_PaperMargins = margins;
}

#include "cutting/ui/form_rows.h"

#include "document/data.h"
#include "foundation/localized_text.h"
#include "ui/controls/drop_list.h"
#include "ui/dialog.h"

namespace {

enum Texts : unsigned { kCuttersOwn = 130402 };

long GetRowId(long control) { return long('r') << 24 | (control & 0xffffff); }

}  // namespace

void ShowView(JOV_Dialog& dialog, long id, bool bShow) {
  JOV_Control view;
  dialog.AttachControl(id, view);
  view.Show(bShow);
}

void ShowRow(JOV_Dialog& dialog, long control, bool bShow) {
  ShowView(dialog, GetRowId(control), bShow);
}

void HeedRow(JOV_Dialog& dialog, long control, bool bHeeded) {
  JOV_Control row;
  dialog.AttachControl(GetRowId(control), row);
  row.Enable(bHeeded);
  row.SetToolTip(bHeeded ? JOV_String() : JOV_String(kCuttersOwn));
}

void FillList(JOV_ControlDropList& list, std::initializer_list<unsigned> textIds) {
  list.ResetContent();
  for (const unsigned id : textIds) list.AddStringById(id);
}

int GetDecimals(DocumentUnits units) { return units == DocumentUnits::kMillimeter ? 2 : 3; }

JOV_String FormatSize(double width, double height, DocumentUnits units, const char* times) {
  constexpr const char* kUnits[] = {"inch", "mm", "cm"};
  const double factor = GetUnitsPerInch(units);
  return FormatString("%.2f %s %.2f %s", width * factor, times, height * factor,
                      TranslateName(kUnits[int(units)]).c_str());
}

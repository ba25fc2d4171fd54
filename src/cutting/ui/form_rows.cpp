/*
 * Helps dialogs to show or disable the row around a control, to fill lists, and to convert sizes
 * and limits to the units the user sees.
 */
#include "cutting/ui/form_rows.h"

#include "document/data.h"
#include "foundation/localized_text.h"
#include "ui/controls/drop_list.h"
#include "ui/controls/edit_box.h"
#include "ui/dialog.h"
#include "ui/refused_edit.h"

namespace {

enum Texts : unsigned { kOutOfRange = 111001, kCuttersOwn = 130402 };

// Replaces the first of the id's four letters by r, so 'mCmp' becomes 'rCmp'. Controls that share
// the last three letters would share a row.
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
  // In the order of DocumentUnits, whose value is the index. Width and height are in inches: 12
  // becomes 304.80 in millimetres.
  constexpr const char* kUnits[] = {"inch", "mm", "cm"};
  const double factor = GetUnitsPerInch(units);
  return FormatString("%.2f %s %.2f %s", width * factor, times, height * factor,
                      TranslateName(kUnits[int(units)]).c_str());
}

std::optional<double> ReadWithin(const JOV_ControlEditBox& field, double min, double max,
                                 double factor) {
  // A limit that is typed as it is shown may lie a hair outside.
  constexpr double kHair = 1e-9;
  // The limits are in stored units and the typed number in shown ones. With limits 1 and 2 and a
  // factor of 10, typing 20 gives 2, while 25 is refused with the range 10 to 20 and gives no
  // value. The clamp takes the hair off again.
  if (double typed = 0; field.GetDoubleChecked(typed) && typed >= min * factor - kHair &&
                        typed <= max * factor + kHair)
    return std::clamp(typed / factor, min, max);
  RefuseInput(*field.GetParentDialog(), field.GetId(), kOutOfRange, min * factor, max * factor);
  return std::nullopt;
}

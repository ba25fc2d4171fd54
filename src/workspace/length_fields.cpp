/*
 * Converts lengths between inches, as callers keep them, and the units that a field shows; a unit
 * other than millimetres or centimetres counts as inches.
 */
#include "workspace/length_fields.h"

#include "ui/controls/measure_edit_box.h"

const char* GetUnitName(DocumentUnits units) {
  return units == DocumentUnits::kMillimeter   ? "mm"
         : units == DocumentUnits::kCentimeter ? "cm"
                                               : "in";
}

void ShowLength(JOV_ControlEditBoxMeasure& field, DocumentUnits units, double inches,
                int decimals) {
  using enum JOV_ControlEditBoxMeasure::Unit;
  field.SetUnit(units == DocumentUnits::kMillimeter   ? kMillimetres
                : units == DocumentUnits::kCentimeter ? kCentimetres
                                                      : kInches,
                false);
  field.SetDecimals(decimals);
  field.SetDouble(inches * GetUnitsPerInch(units), decimals);
}

bool ReadLength(const JOV_ControlEditBoxMeasure& field, DocumentUnits units, double& inches) {
  double value = 0;
  if (!field.GetDoubleChecked(value)) return false;
  // Multiplying and dividing need not give back the same double, so a number equal to the
  // converted one leaves the caller's inches untouched.
  if (value != inches * GetUnitsPerInch(units))
    inches = value / GetUnitsPerInch(units);  // else as it was
  return true;
}

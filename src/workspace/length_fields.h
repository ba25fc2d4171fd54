#pragma once

#include "document/data.h"

class JOV_ControlEditBoxMeasure;

/// "in", "mm" or "cm".
const char* GetUnitName(DocumentUnits units);

/// Shows a length in inches in the units.
void ShowLength(JOV_ControlEditBoxMeasure& field, DocumentUnits units, double inches,
                int decimals = 2);
/// False, leaving the inches, when the field holds no length.
bool ReadLength(const JOV_ControlEditBoxMeasure& field, DocumentUnits units, double& inches);

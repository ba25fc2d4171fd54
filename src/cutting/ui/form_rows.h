#pragma once

#include <initializer_list>
#include <optional>

#include "foundation/string.h"

class JOV_ControlDropList;
class JOV_ControlEditBox;
class JOV_Dialog;
enum class DocumentUnits : int;

// What the cut windows do alike with their forms.

void ShowView(JOV_Dialog& dialog, long id, bool bShow);
/// A control's row, with its label, is a view whose id is the control's with an 'r' in front:
/// 'rMat' for 'mMat'. A hidden one takes no room.
void ShowRow(JOV_Dialog& dialog, long control, bool bShow);
/// Greys the row of a control that would change nothing, with a tip that tells why.
void HeedRow(JOV_Dialog& dialog, long control, bool bHeeded);
void FillList(JOV_ControlDropList& list, std::initializer_list<unsigned> textIds);

/// With which the lengths of a cut are shown.
int GetDecimals(DocumentUnits units);
/// "6.00 x 4.00 inch", of inches.
JOV_String FormatSize(double width, double height, DocumentUnits units, const char* times = "x");

/// What was typed into a field, when it lies within the limits; else it is refused. The field shows
/// the number and its limits times the factor.
std::optional<double> ReadWithin(const JOV_ControlEditBox& field, double min, double max,
                                 double factor = 1);

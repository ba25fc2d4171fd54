#pragma once

#include "cutting/printcut/reg_marks.h"

class JOV_VektCutter;
class JOV_VektPage;

/// What a cutter's marks for a page of a document depend on:
///
///     cutter.GetRegMarks()->CreateMarks(GetMarkSheet(page, cutter));
MarkSheet GetMarkSheet(const JOV_VektPage& page, const JOV_VektCutter& cutter);
/// The last sheet that was printed of the page has the cutter's marks, where they would be now.
bool HasMarksOnPrint(const JOV_VektPage& page, const JOV_VektCutter& cutter);
PrintedLayout GetPrintedLayout(const JOV_VektPage& page, const JOV_VektRegMarks& marks);

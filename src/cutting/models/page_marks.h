#pragma once

#include "cutting/printcut/reg_marks.h"

class JOV_VektCutter;
class JOV_VektPage;

/// What a cutter's marks for a page of a document depend on:
///
///     cutter.GetRegMarks()->CreateMarks(GetMarkSheet(page, cutter));
MarkSheet GetMarkSheet(const JOV_VektPage& page, const JOV_VektCutter& cutter);

/// The printer's paper and what stays unprinted of it, in inches: to be told whenever the page
/// setup changes. Until then it is Letter with a quarter of an inch all round.
void SetMarkPaper(JOV_Point<double> size, const JOV_Rect<double>& margins);

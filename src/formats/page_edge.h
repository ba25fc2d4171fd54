#pragma once

#include "foundation/rect.h"

class JOV_VektObject;

/// Leaves of artwork what a viewer shows of it on the page: what lies beside it goes, and what goes
/// on beyond it is clipped. What only misses the edge, as strokes and rounded numbers do, stays
/// whole.
void ClipToPage(JOV_VektObject& artwork, const JOV_Rect<double>& page);

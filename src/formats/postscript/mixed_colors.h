#pragma once

#include "foundation/point.h"

class JOV_VektObject;

/// For a language that knows no transparency: see-through fills and lines that lie on one colour
/// all over become opaque, in the colour that is seen. Those on several colours stay as they are.
/// The page's size is in inches.
void MixColors(JOV_VektObject& drawing, JOV_Point<double> page);

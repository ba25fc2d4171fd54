#pragma once

#include "foundation/rect.h"

class JOV_VektObject;

/// The box of an object, or of an output tree, with all that its strokes paint. In document units;
/// empty where nothing is seen.
JOV_Rect<double> GetDrawnBox(const JOV_VektObject& object);

#pragma once

#include <vector>

#include "foundation/rect.h"

class JOV_VektObject;

/// The room that objects take on the material, in inches: their box, and the frames in them that
/// are cut, which may reach beyond what is seen. Whatever fits, aligns or spaces objects goes by
/// it. All zeros for nothing.
JOV_Rect<double> GetRoom(const JOV_VektObject& object);
JOV_Rect<double> GetRoom(const std::vector<JOV_VektObject*>& objects);
